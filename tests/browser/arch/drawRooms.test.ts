/*
 * Drives the editor in a browser to draw rooms, measured areas and rows of bays, then reads the
 * entities back from the page and compares names, areas and table texts. One program serves all
 * tests here, while a drawing of its own keeps each of them apart. A drawing starts with two long
 * lines, so that clicks given in drawing units fall inside the view. Each test ends by checking
 * that its windows reported no errors.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Gives the view its size. */
const frame = [-1000, 9000].map((y): TestObject => ({ typeName: 'line', x1: 0, y1: y, x2: 14_000, y2: y }))

/** Two rooms side by side, 5000 by 5000 along the axes of their walls. */
async function openPlan(): Promise<{ id: string; user: EditorWindow }> {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1300, height: 850 })
  // The five points close the outline: (3000, 1000), (13,000, 1000), (13,000, 6000), (3000, 6000)
  // and back to the first. The second pass draws the partition at x = 8000 between the two long
  // walls.
  const corners = [3000, 13_000, 13_000, 3000, 3000].map((x, i) => ({ x, y: i === 2 || i === 3 ? 6000 : 1000 }))
  for (const points of [corners, [1000, 6000].map((y) => ({ x: 8000, y }))]) {
    await user.command('wa')
    await user.page.getByLabel('Width on the left').waitFor()
    for (const point of points) await user.click(point)
    await user.page.keyboard.press('Escape')
    await user.page.keyboard.press('Escape')
  }
  return { id, user }
}

/** Until the command runs. */
async function start(user: EditorWindow, name: string): Promise<void> {
  await user.command(name)
  // A command counts as running once it has a jig, so the clicks that follow are not lost on an
  // idle editor.
  await user.page.waitForFunction(() => (self.VelmoraApp?.editor?.activeCmd as { jig?: object } | undefined)?.jig)
}

/** Names with areas in square metres. */
const spaces = (user: EditorWindow, ...types: string[]): Promise<string[]> =>
  user.page.evaluate(
    (wanted) =>
      (window.VelmoraApp?.drawing?.entities() ?? [])
        .filter(({ typeName }) => wanted.includes(typeName))
        .map(({ attrs: { customedProps: own } }) => {
          // A name or number that isn't set leaves no gap in the text. Areas come in square
          // millimetres: 23,040,000 is 23.04 m² and is written 23.0.
          const name = [own.name, own.number].filter((part) => part !== undefined).join(' ')
          return `${name} ${(own.area / 1e6).toFixed(1)}`
        }),
    types,
  )
/** The texts of the table that was placed last, each cell once. */
const tableTexts = (user: EditorWindow): Promise<string[][]> =>
  user.page.evaluate(() => {
    const tables = window.VelmoraApp?.drawing?.entities().filter(({ typeName }) => typeName === 'table') ?? []
    type Cell = { contents: { content: string }[] }
    // The content of a cell is JSON text, and its first insert holds the words. Merged cells make
    // a row shorter.
    return ((tables.at(-1)?.attrs.cells ?? []) as Cell[][]).map((row) =>
      row.flatMap(({ contents }) => contents.map(({ content }) => JSON.parse(content)[0].insert.trim())),
    )
  })

test('clicks make rooms, which become a suite, a floor and a table; a colleague sees them', async () => {
  const { id, user } = await openPlan()
  await start(user, 'room')
  await user.click({ x: 5000, y: 3000 })
  // A second click in a space that already has its room adds none, so three clicks make two rooms.
  // Each is 4800 by 4800 between the wall faces, thus 23.04 m².
  await user.click({ x: 5000, y: 3000 })
  await user.click({ x: 10_000, y: 3000 })
  await user.page.keyboard.press('Escape')
  const rooms = ['Room 1001 23.0', 'Room 1002 23.0']
  expect(await spaces(user, 'room')).toEqual(rooms)

  const place = { x: 5500, y: 3700 }
  // A title is there for the pointer once its font has come.
  await user.page.waitForFunction((at) => self.VelmoraApp?.drawingView?.getSelectUtil().getEntityByPos(at), place)
  const title = await user.at(place)
  // Typed without waiting for the dialog: some letters come while it opens, or all of them and Enter before.
  for (const [name, delay] of [
    ['Living', 45],
    ['Bath', 0],
  ] as const) {
    await user.page.mouse.dblclick(title.x, title.y)
    await user.page.keyboard.type(name, { delay })
    await user.page.keyboard.press('Enter')
    await expect.poll(() => spaces(user, 'room')).toEqual([`${name} 1001 23.0`, rooms[1]])
  }

  await start(user, 'suite')
  await user.click({ x: 5000, y: 2000 })
  await user.page.keyboard.press('Enter')
  await user.page.keyboard.press('Escape')
  await start(user, 'floor')
  await user.click({ x: 5000, y: 2000 })
  await user.click({ x: 10_000, y: 2000 })
  await user.page.keyboard.press('Enter')
  await user.page.keyboard.press('Escape')
  // This window opens after the work is done and is read without a poll, so it has to show suite
  // and floor from the start. The floor reads 46.1, not 46.0, because 2 × 23.04 = 46.08 is rounded
  // only once.
  const other = await program.open(id)
  expect(await spaces(other, 'suite', 'floor')).toEqual(['Suite 1 23.0', 'Floor 1 46.1'])

  await start(user, 'rmt')
  await user.page.keyboard.press('Enter')
  await user.click({ x: 4000, y: 9000 })
  // The cell of the floor spans both rooms, so the row of 1002 has one text fewer. Its empty first
  // text is the suite, to which only room 1001 belongs.
  expect(await tableTexts(user)).toEqual([
    ['Floor', 'Suite', 'Number', 'Room', 'Area (m²)'],
    ['Floor 1', 'Suite 1', '1001', 'Bath', '23.04'],
    ['', '1002', 'Room', '23.04'],
    ['Total', '46.08'],
  ])
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('areas are picked, counted by formulas and placed as a table with merged cells', async () => {
  const { user } = await openPlan()
  const { page } = user
  await start(user, 'areal')
  await page.getByRole('button', { name: 'Pick areas' }).click()
  // One click in each room; the two areas join into one outline that takes in the partition as
  // well.
  await user.click({ x: 10_000, y: 2000 })
  await user.click({ x: 6000, y: 1700 })
  await page.mouse.move(900, 700)
  await page.keyboard.press('Enter')
  // 10,200 by 5200 with the outer halves of the walls.
  await page.getByText('53.04 m²').waitFor()

  await page.getByRole('tab', { name: 'Formulas' }).click()
  await page.getByRole('button', { name: 'Add a formula' }).click()
  await page.getByRole('combobox', { name: 'Area lines' }).click()
  await page.keyboard.press('Enter')
  await page.getByRole('spinbutton', { name: 'Factor' }).fill('0.5')
  await page.getByText('26.52 m²').waitFor()

  await page.getByRole('tab', { name: 'Table' }).click()
  const cells = page.locator('.area-table td')
  await cells.nth(0).dragTo(cells.nth(1))
  await page.getByRole('button', { name: 'Merge' }).click()
  await cells.nth(0).click()
  await page.getByRole('textbox', { name: 'Text', exact: true }).fill('Areas')
  await page.getByRole('button', { name: 'Place in the drawing' }).click()
  await user.click({ x: 4000, y: 500 })
  // The button shows again once the table is placed; reading earlier could find no table.
  await page.getByRole('button', { name: 'Place in the drawing' }).waitFor()
  const [heading, ...rows] = await tableTexts(user)
  expect([heading, rows.map(([, value]) => value)]).toEqual([['Areas'], ['53.04', '26.52']])
  await page.keyboard.press('Escape')

  // A dragged side of the line shows in the table at once, and one undo takes back both.
  const values = async () => (await tableTexts(user)).slice(1).map(([, value]) => value)
  // The first click selects the line at its right side, x = 13,000 + 100. The second takes that
  // side at its middle, halfway between y = 900 and 6100, and the third sets it down 1000 further
  // right: 11.2 × 5.2 = 58.24.
  await user.click({ x: 13_100, y: 2000 })
  await user.click({ x: 13_100, y: 3500 })
  await user.click({ x: 14_100, y: 3500 })
  await expect.poll(values).toEqual(['58.24', '29.12'])
  await page.keyboard.press('Escape')
  await page.keyboard.press('Control+z')
  await expect.poll(values).toEqual(['53.04', '26.52'])

  // Lines, formulas and table are two steps.
  const count = () =>
    page.evaluate(() => {
      const all = window.VelmoraApp?.drawing?.entities() ?? []
      return all.filter(({ typeName }) => typeName === 'areaLine' || typeName === 'table').length
    })
  expect(await count()).toBe(2)
  await page.keyboard.press('Control+z')
  await expect.poll(count).toBe(1)
  await page.keyboard.press('Control+z')
  await expect.poll(count).toBe(0)
  expect(user.errors).toEqual([])
})

test('bays stand side by side with their numbers, which go on in the next row', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1300, height: 850 })
  await start(user, 'pks')
  // The command is started once for both rows, so the second goes on with 004 instead of beginning
  // at 001. Two clicks give the ends of a row, 7900 apart, which yields three bays.
  for (const y of [0, 6000]) {
    await user.click({ x: 5000, y })
    await user.click({ x: 12_900, y })
  }
  const texts = await user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'archText')
      .map(({ attrs }) => attrs.customedProps.content),
  )
  expect(texts).toEqual(['001', '002', '003', '004', '005', '006'])
  expect(user.errors).toEqual([])
})
