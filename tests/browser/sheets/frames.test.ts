/*
 * Inserts title blocks, symbols, blocks, stamps and signatures as a user would and checks where
 * they end up and how large they are. For title blocks, stamps and signatures OK in a dialog
 * starts the placing, and a typed point or a click then answers; that answer has to wait until the
 * program asks for it. The tests share the program, but each works in a new drawing. Most results
 * are read as rounded boxes of the entities.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DbFrame } from '#database/entities/block/reference.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/**
 * A folder for pictures of the steps; when it is not set, `shot` saves nothing.
 */
const shots = process.env.SHOTS
const shot = async (window: EditorWindow, name: string) => shots && window.screenshot(`${shots}/${name}.png`)
const boxes = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    window.VelmoraApp?.drawing?.entities().map((entity) => {
      const { minX, minY, maxX, maxY } = entity.bbox()
      // Rounded to whole units, so that a box can be compared exactly, as in ['frame', 0, 0,
      // 42000, 29700].
      return [entity.typeName, ...[minX, minY, maxX, maxY].map(Math.round)]
    }),
  )

test('title blocks of the library and plain rectangles stand in the drawing at its scale; symbols are inserted by picture', async () => {
  const line = { typeName: 'line' as const, x1: 0, y1: 0, x2: 40_000, y2: 25_000 }
  const { id } = await program.server.newDrawing([line])
  const anna = await program.open(id)
  const { page } = anna
  const dialog = page.getByRole('dialog', { name: 'Title block' })
  // OK in the dialog starts the placing; a point typed before the jig exists could miss the
  // question.
  const running = () =>
    page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)

  await anna.command('if')
  await dialog.getByRole('option', { name: 'A3 landscape' }).click()
  await dialog.getByText('420 × 297 mm').waitFor()
  await shot(anna, 'frames')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await running()
  await anna.command('0,0')
  // A3 is 420 by 297 mm; with no scale entered here the result is 100 times that, laid from the
  // typed corner 0, 0.
  await expect.poll(() => boxes(anna)).toContainEqual(['frame', 0, 0, 42_000, 29_700])
  /** The library stores them by names of its own. */
  const labels = await page.evaluate(() => {
    // The labels belong to the definition of the frame and not to the entities of the drawing, so
    // they are read through the frame.
    const frame = window.VelmoraApp?.drawing?.entities().find(({ typeName }) => typeName === 'frame') as DbFrame
    const texts = frame.definitionEntities().filter(({ typeName }) => typeName === 'multiText')
    return texts.map((text) => (text as DbMultiText).getTextContent())
  })
  expect(labels).toEqual(['Drawing no.', 'Scale', 'Date', 'Project', 'Title', 'Client'])

  await anna.command('if')
  await dialog.getByText('Plain rectangle').click()
  await dialog.getByLabel('Paper').click()
  await page.keyboard.type('A4')
  await page.keyboard.press('Enter')
  await dialog.getByText('Portrait').click()
  await dialog.getByLabel('Scale').fill('50')
  await shot(anna, 'rectangle')
  await dialog.getByRole('button', { name: 'OK' }).click()
  await running()
  await anna.command('1000,2000')
  // A4 upright is 210 by 297 mm; times 50 that is 10 500 by 14 850.
  await expect.poll(() => boxes(anna)).toContainEqual(['rect', 1000, 2000, 1000 + 10_500, 2000 + 14_850])

  await anna.command('i')
  await page.getByRole('tab', { name: 'Library' }).click()
  const symbols = page.getByRole('listbox', { name: 'Symbols' }).getByRole('option')
  await symbols.first().waitFor()
  await shot(anna, 'library')
  await symbols.first().click()
  // The favorites are changed between picking the symbol and placing it; the click in the drawing
  // must still place the symbol.
  await page.getByRole('button', { name: 'Add to the favorites' }).click()
  await page.getByRole('button', { name: 'Take out of the favorites' }).waitFor()
  await anna.click({ x: 30_000, y: 5000 })
  await expect.poll(async () => (await boxes(anna))?.map(([type]) => type)).toContain('blockReference')
  expect(anna.errors).toEqual([])
}, 120_000)

test('title blocks and typed base points of blocks go by the axes of the user', async () => {
  const line = { typeName: 'line' as const, x1: 0, y1: 0, x2: 20_000, y2: 15_000 }
  const { id } = await program.server.newDrawing([line])
  const anna = await program.open(id)
  const { page } = anna
  // Its x axis points up.
  for (const text of ['ucs', '2000,3000']) await anna.command(text)
  // Straight above the origin at 2000, 3000, which points the x axis up and the y axis to the
  // left.
  await anna.click({ x: 2000, y: 9000 })
  await anna.command('')

  await anna.command('if')
  const frames = page.getByRole('dialog', { name: 'Title block' })
  await frames.getByText('Plain rectangle').click()
  await frames.getByRole('button', { name: 'OK' }).click()
  await page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as { jig?: unknown } | undefined)?.jig)
  await anna.command('0,0')
  // The 42 000 along the x axis of the user go up from 3000, and the 29 700 along the y axis go
  // left from 2000.
  await expect.poll(() => boxes(anna)).toContainEqual(['rect', 2000 - 29_700, 3000, 2000, 3000 + 42_000])

  // This point lies on the line, as 8000 * 15 000 / 20 000 = 6000, so the click selects it for the
  // block.
  await anna.click({ x: 8000, y: 6000 })
  await anna.command('b')
  const blocks = page.getByRole('dialog', { name: 'Create block' })
  await blocks.getByLabel('Name').fill('Slope')
  await blocks.getByText('Pick it in the drawing').click()
  await blocks.getByRole('button', { name: 'OK' }).click()
  const places = () =>
    page.evaluate(() => window.VelmoraApp?.drawing?.entities().flatMap(({ attrs }) => attrs.position ?? []))
  // No point was picked, so the base point is 0, 0 in the axes of the user, which is 2000, 3000 in
  // the drawing.
  await expect.poll(places).toEqual([{ x: 2000, y: 3000 }])
  expect(anna.errors).toEqual([])
})

test('a stamp is added, chosen and placed; a signature stays with its owner', async () => {
  const { id } = await program.server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1000, y2: 600 }])
  const anna = await program.open(id)
  const { page } = anna
  const picture = (color: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="100"><rect width="200" height="100" fill="${color}"/></svg>`
  const choose = async (button: string, color: string) => {
    // Waiting starts before the click, as the event could otherwise pass unnoticed.
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: button }).click()
    const buffer = Buffer.from(picture(color))
    await (await chooser).setFiles({ name: 'office.svg', mimeType: 'image/svg+xml', buffer })
  }
  const place = async (x: number, y: number) => {
    await page.getByText('Specify the middle').first().waitFor()
    // The click gives the middle; the empty answer after it accepts what is asked next.
    await anna.click({ x, y })
    await anna.command('')
  }
  await anna.tool('Insert', 'Stamp')
  await choose('Add a stamp', 'red')
  await page.getByRole('dialog', { name: 'Add a stamp' }).getByRole('button', { name: 'OK' }).click()
  await page.getByRole('option', { name: 'office' }).click()
  await shot(anna, 'stamp')
  await page.getByRole('dialog', { name: 'Stamp' }).getByRole('button', { name: 'OK' }).click()
  await place(300, 400)
  // The 200 by 100 pixels become as many units: 300 plus and minus 100, 400 plus and minus 50.
  await expect.poll(() => boxes(anna)).toContainEqual(['oleImage', 200, 350, 400, 450])

  await anna.tool('Insert', 'Signature')
  await choose('Choose a picture', 'blue')
  await page.getByRole('img', { name: 'Signature' }).waitFor()
  await page.getByRole('dialog', { name: 'Signature' }).getByRole('button', { name: 'OK' }).click()
  await place(700, 100)
  await expect.poll(() => boxes(anna)).toContainEqual(['oleImage', 600, 50, 800, 150])
  await shot(anna, 'signed')
  expect(anna.errors).toEqual([])
}, 120_000)
