/*
 * Plays through the writing of texts, the filling and printing of title blocks, and the placing of
 * marks and symbols, each in a drawing of its own. One window does the work, and a second one on
 * the same drawing is mostly what gets read, so a result counts only once it has passed through
 * the server. Undo then shows how many steps a command left behind. The program is shared by the
 * tests and closed after the last.
 */
import { readFileSync } from 'node:fs'
import { buildId } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { symbolIdOf } from '#server/library/systemLibrary.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Gives the view its size. */
const frame = [0, 9000].map((y): TestObject => ({ typeName: 'line', x1: 0, y1: y, x2: 14_000, y2: y }))

/**
 * Entities without a content, such as the two lines of the frame, give an empty list and drop out,
 * so only real texts are compared, in the order of the drawing.
 */
const textsOf = (user: EditorWindow): Promise<string[]> =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? []).flatMap(({ attrs }) => attrs.customedProps?.content ?? []),
  )

test('texts are written, count on while they are copied, and are merged; each is one step', async () => {
  const { id } = await program.server.newDrawing(frame)
  const [user, other] = [await program.open(id), await program.open(id)]
  const { page } = user
  await user.command('wz')
  const content = page.getByRole('textbox', { name: 'Text', exact: true })
  await content.fill('Room A-09')
  await user.click({ x: 7000, y: 7000 })
  await expect.poll(() => textsOf(other)).toEqual(['Room A-09'])

  // The box of the text just written is needed to hit its end: the click 60 inside the right edge,
  // at half the height, lands on the digits that are to count on.
  const last = await page.evaluate(() => window.VelmoraApp?.drawing?.entities().at(-1)?.bbox())
  if (!last) throw new Error('There is no text')
  await user.command('dz')
  await page.getByLabel('Step', { exact: true }).waitFor()
  await user.click({ x: last.maxX - 60, y: (last.minY + last.maxY) / 2 })
  // The first point is where the copying starts from, the next two each set down a copy. The
  // pointer then rests at 3500 when Enter comes, and no fourth text may appear there.
  await user.click({ x: 7000, y: 7000 })
  await user.click({ x: 7000, y: 6000 })
  await user.click({ x: 7000, y: 5000 })
  await user.move({ x: 7000, y: 3500 })
  await page.keyboard.press('Enter')
  await expect.poll(() => textsOf(other)).toEqual(['Room A-09', 'Room A-10', 'Room A-11'])

  await user.command('wzh')
  // The window spans y 4000 to 8000 and so takes the texts at 7000, 6000 and 5000, but neither
  // line of the frame at 0 and 9000.
  await user.click({ x: 6000, y: 8000 })
  await user.click({ x: 11_000, y: 4000 })
  await page.keyboard.press('Enter')
  await page.keyboard.press('m')
  await user.move({ x: 9000, y: 3000 })
  await user.click({ x: 9000, y: 3000 })
  await expect.poll(() => textsOf(other)).toEqual(['Room A-09\nRoom A-10\nRoom A-11'])
  // The first undo takes back the merging, the second both copies together, which leaves the text
  // as first written.
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+z')
  await expect.poll(() => textsOf(other)).toEqual(['Room A-09'])
  expect(user.errors).toEqual([])
})

test('the title blocks of several sheets are filled at once and leave as one PDF', async () => {
  const symbolId = symbolIdOf('frame', '标准图框', 'A3 横式')
  const sheet = (x: number): TestObject => ({
    ...{ typeName: 'blockReference', symbolId, position: { x, y: 0 }, sx: 100, sy: 100, sz: 100, rotate: 0 },
  })
  const { server } = program
  // The right sheet is created first on purpose: the numbers must follow the place, so the one at
  // 0 gets A-01 and the one at 45000 gets A-02.
  const { id, layerId } = await server.newDrawing([sheet(45_000), sheet(0)])
  // The third one is a sheet of its own.
  const { body: indexes } = await server.ask(batchEndpoints.nextIds, { body: { drawingId: id, num: 4 } })
  const types = [TypeEnum.layout, TypeEnum.blockReference, TypeEnum.layout, TypeEnum.rect]
  const [plan, titleBlock, detail, outline] = types.map((type, i) => buildId(type, id, indexes.result[i]))
  // On a layout the title block stands at scale 1, whereas those in the model are enlarged 100
  // times.
  const onSheet = { id: titleBlock, parent_id: plan, layerId, symbolId, position: { x: 0, y: 0 }, rotate: 0 }
  // Each layout comes before the object that names it as its parent.
  await server.commit(id, [
    { action: 'create', type: TypeEnum.layout, payload: { id: plan, parent_id: id, name: 'Plan' } },
    { action: 'create', type: TypeEnum.blockReference, payload: { ...onSheet, sx: 1, sy: 1, sz: 1 } },
    // The fourth has but an outline, as large as an A4.
    { action: 'create', type: TypeEnum.layout, payload: { id: detail, parent_id: id, name: 'Detail' } },
    {
      action: 'create',
      type: TypeEnum.rect,
      payload: { id: outline, parent_id: detail, layerId, x: 0, y: 210, width: 297, height: 210 },
    },
  ])
  const [user, other] = [await program.open(id), await program.open(id)]
  const { page } = user
  // One row for each title block of the model and then of the layouts: its x, number and project.
  // A missing value becomes empty when joined, so an unfilled block at 45000 reads "45000" and two
  // spaces.
  const numbers = () =>
    other.page.evaluate(() => {
      const drawing = window.VelmoraApp?.drawing
      return [drawing, ...(drawing?.layouts ?? [])]
        .flatMap((space) => space?.entities() ?? [])
        .filter(({ typeName }) => typeName === 'frame')
        .map(({ attrs }) => [attrs.position.x, attrs.edit?.['图号'], attrs.edit?.['工程名称']].join(' '))
    })
  await user.command('tq')
  await page.getByLabel('Sheet numbers').click()
  await page.getByText('Count up').click()
  await page.getByLabel('Begin with').fill('A')
  await page.getByLabel('Project', { exact: true }).fill('City hall')
  await page.getByRole('button', { name: 'Fill in', exact: true }).click()
  // The rows keep the order of creation, while the counting goes from left to right in the model
  // and then on to the layout.
  await expect.poll(numbers).toEqual(['45000 A-02 City hall', '0 A-01 City hall', '0 A-03 City hall'])
  await user.frames()

  await user.command('lxp')
  await page.getByLabel('Paper', { exact: true }).waitFor()
  // The waiting starts before Enter is pressed, or a quick download could be over before anyone
  // listens.
  const download = page.waitForEvent('download')
  await page.keyboard.press('Enter')
  const file = await (await download).path()
  // Latin-1 turns every byte into one character, so the patterns can search a file that is partly
  // binary.
  const pdf = readFileSync(file, 'latin1')
  // The word boundary keeps the page tree, "/Pages", from being counted. Four pages are two sheets
  // of the model and two layouts.
  expect(pdf.match(/\/Type\s*\/Page\b/g)).toHaveLength(4)
  // A PDF measures in 1/72 inch: 297 mm are 841.89 and 210 mm are 595.28, so only the sheet with
  // the bare outline matches.
  expect(pdf.match(/MediaBox \[0 0 841\.\d+ 595\.\d+\]/g)).toHaveLength(1)

  // A single undo has to empty all three title blocks, those in the model and the one on the
  // layout.
  await page.keyboard.press('Control+z')
  await expect.poll(numbers).toEqual(['45000  ', '0  ', '0  '])

  // From a sheet nobody writes over what is out of sight.
  await page.getByRole('tab', { name: 'Plan', exact: true }).click()
  await user.rendered()
  await user.command('tq')
  await page.getByLabel('Project', { exact: true }).fill('Library')
  await page.getByRole('button', { name: 'Fill in', exact: true }).click()
  // Filled in from the Plan tab, only the block of that layout gets the project; the two in the
  // model stay empty.
  await expect.poll(numbers).toEqual(['45000  ', '0  ', '0  Library'])
  expect(user.errors).toEqual([])
})

test('clouds, patterns, section marks, north arrow, wind rose and legend stand as they were shown', async () => {
  const { id } = await program.server.newDrawing(frame)
  const [user, other] = [await program.open(id), await program.open(id)]
  const { page } = user
  // The first two entities are the lines of the frame and are left out, so the list begins with
  // what the commands placed.
  const kinds = ({ page: shown }: EditorWindow) =>
    shown.evaluate(() => (window.VelmoraApp?.drawing?.entities() ?? []).slice(2).map(({ typeName }) => typeName))
  // The points are clicked strictly one after the other, since their order gives them their
  // meaning to the command.
  const clicks = async (...points: [number, number][]) => {
    for (const [x, y] of points) await user.click({ x, y })
  }
  await user.command('yx')
  await page.getByLabel('Size of the arcs').waitFor()
  await clicks([5500, 5000], [8500, 8500])

  await user.command('xta')
  // A symbol must be chosen in the list before the first click, and the list is filled only after
  // the panel opens.
  await page.getByRole('option', { selected: true }).waitFor()
  await page.getByLabel('Height of the symbol').fill('300')
  await clicks([5500, 1000], [9000, 1000], [9000, 3000])
  await user.move({ x: 7000, y: 3000 })
  await page.keyboard.press('Enter')
  await page.keyboard.press('Escape')

  await user.command('pqf')
  await page.getByRole('combobox', { name: 'Cut', exact: true }).waitFor()
  await clicks([5500, 4000], [8800, 4000], [7000, 3000])
  await page.keyboard.press('Escape')

  await user.command('zbz')
  await page.getByLabel('Radius').waitFor()
  await clicks([12_000, 6500], [12_500, 7500])

  await user.command('fmg')
  await page.getByRole('option', { selected: true }).waitFor()
  await page.getByLabel('Scale', { exact: true }).fill('0.7')
  await clicks([12_000, 2500])
  await page.keyboard.press('Escape')

  await user.command('tl')
  const symbols = page.getByRole('listbox', { name: 'Symbols' }).getByRole('option')
  await symbols.first().click()
  await symbols.nth(1).click()
  await clicks([9500, 8700])

  // The first five come from one command each, in the order they were run. The legend adds the
  // last four: a symbol and its text for each of the two entries chosen.
  const placed = [
    ...['polylinePlus', 'linePattern', 'cutIndexSymbol', 'northThumb', 'blockReference'],
    ...['blockReference', 'archText', 'blockReference', 'archText'],
  ]
  await expect.poll(() => kinds(other)).toEqual(placed)
  await user.frames()
  // The first undo removes the whole legend, 9 down to 5; the next two take one object each, the
  // wind rose and then the north arrow.
  for (const left of [5, 4, 3]) {
    await page.keyboard.press('Control+z')
    await expect.poll(() => kinds(other)).toEqual(placed.slice(0, left))
  }
  expect(user.errors).toEqual([])
})
