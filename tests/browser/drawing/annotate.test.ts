/*
 * Drives hatches, multi-line texts and a table through a browser and checks them by pixel colours
 * and by the attributes the page holds. One program serves both tests, while each test makes its
 * own drawing and opens its own windows. Points are given in drawing coordinates. An edit may
 * finish later than the key that ends it, so the tests wait until no command is active, or poll,
 * before they compare.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { DbTable } from '#database/entities/table/table.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
beforeAll(async () => {
  program = await startProgram()
})
// If startProgram fails, program is still undefined; without the question mark a TypeError here
// would come on top of the real failure.
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number) => ({ typeName: 'line' as const, x1, y1, x2, y2 })
/** A room whose wall on the right ends 100 below the corner. */
const walls = [line(0, 0, 6000, 0), line(6000, 0, 6000, 3900), line(6000, 4000, 0, 4000), line(0, 4000, 0, 0)]

const attrsOf = ({ page }: EditorWindow, typeName: string) =>
  page.evaluate((name) => window.VelmoraApp?.drawing?.getModelsByTypeName(name).map(({ attrs }) => attrs), typeName)
const idle = ({ page }: EditorWindow) => page.waitForFunction(() => !window.VelmoraApp?.editor?.hasActiveCmd)
const doubleClick = async (user: EditorWindow, x: number, y: number) => {
  const place = await user.at({ x, y })
  await user.page.mouse.dblclick(place.x, place.y)
}
/** Until what is typed arrives in the text. */
const editor = ({ page }: EditorWindow) => page.waitForSelector('.text-editor-field:focus', { state: 'attached' })

test('a room is filled once its gap is closed, and the panel changes the filling later', async () => {
  const { id } = await program.server.newDrawing(walls)
  const user = await program.open(id)
  const { keyboard } = user.page
  await user.command('h')
  await user.page.getByRole('option', { name: 'Solid' }).click()
  await user.page.getByRole('radio', { name: '3', exact: true }).first().click()
  await user.click({ x: 3000, y: 2000 })
  // A circle with a hundredth of the view as its radius lies round the gap.
  const radius = await user.page.evaluate(() => {
    const { minX, minY, maxX, maxY } = window.VelmoraApp!.drawingView!.viewBbox
    return Math.max(maxX - minX, maxY - minY) / 100
  })
  // Samples the right edge of that circle. In a view 8000 wide the radius is 80 and the point lies
  // at x = 6080, clear of the wall at x = 6000.
  const [red, green, blue] = await user.color({ x: 6000 + radius, y: 3950 })
  // Thin lines have soft edges.
  expect(red > 100 && green < 60 && blue < 60).toBe(true)
  expect(await attrsOf(user, 'hatch')).toEqual([])
  await keyboard.press('Enter')

  await user.command('l')
  await user.click({ x: 6000, y: 3900 })
  await user.click({ x: 6000, y: 4000 })
  await keyboard.press('Enter')
  // Pattern and colour aren't chosen again: the second hatch takes over 'Solid' and '3' from the
  // attempt that failed at the gap, and 3 shows as pure green.
  await user.command('h')
  await user.click({ x: 3000, y: 2000 })
  await keyboard.press('Enter')
  // Under the pointer an entity has another colour.
  await user.move({ x: -200, y: 2000 })
  await expect.poll(() => user.color({ x: 3000, y: 2000 })).toEqual([0, 255, 0])

  await doubleClick(user, 3000, 2000)
  await user.page.getByRole('radio', { name: '1', exact: true }).first().click()
  await user.page.keyboard.press('Enter')
  await idle(user)
  // A fresh window loads the drawing from the server, so red here means that the changed hatch was
  // stored, not merely repainted in the first window.
  const other = await program.open(id)
  expect(await other.color({ x: 3000, y: 2000 })).toEqual([255, 0, 0])
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('a room gets its name in two languages and another one later; a table is written in its cells', async () => {
  // The table hangs below y = -500. Its first row reaches down to -1300 and the second cell spans
  // x from 2000 to 4000, so the double click at (3000, -900) meets the middle of that cell.
  const attrs = DbTable.buildTableAttributes({ rows: 2, cols: 2, colWidth: 2000, rowHeight: 800 }, 400)
  const table = { ...attrs, position: { x: 0, y: -500 }, typeName: 'table' } as TestObject
  const { id } = await program.server.newDrawing([...walls, table])
  const user = await program.open(id)
  const { keyboard } = user.page
  const texts = async () => (await attrsOf(user, 'multiText'))?.map(({ delta }) => JSON.parse(delta))

  await user.command('t')
  await user.command('h')
  await user.command('500')
  await user.click({ x: 1000, y: 3000 })
  await editor(user)
  await keyboard.insertText('卧室')
  await keyboard.press('Enter')
  await keyboard.press('Control+b')
  await keyboard.type('Bedroom')
  // Beside the text.
  await user.click({ x: 4000, y: 500 })
  await idle(user)
  const bold = { bold: true }
  expect(await texts()).toEqual([[{ insert: '卧室\n' }, { insert: 'Bedroom', attributes: bold }]])

  await doubleClick(user, 1300, 2750)
  await editor(user)
  await keyboard.press('Control+End')
  await keyboard.type(' 1')
  await keyboard.press('Control+Enter')
  await idle(user)
  const renamed = [[{ insert: '卧室\n' }, { insert: 'Bedroom 1', attributes: bold }]]
  expect(await texts()).toEqual(renamed)
  await doubleClick(user, 1300, 2750)
  await editor(user)
  // Without Control+End the plus sign is still expected at the end, in bold. Escape keeps what was
  // typed, just as Control+Enter does.
  await keyboard.type('+')
  await keyboard.press('Escape')
  await idle(user)
  expect(await texts()).toEqual([[{ insert: '卧室\n' }, { insert: 'Bedroom 1+', attributes: bold }]])
  await keyboard.press('Control+z')
  await expect.poll(texts).toEqual(renamed)

  await doubleClick(user, 3000, -900)
  // Nobody waits for the editor.
  await keyboard.type('12 m')
  await editor(user)
  await keyboard.press('Shift+Tab')
  await keyboard.type('Flur')
  await keyboard.press('Control+Enter')
  await idle(user)
  const written = (await attrsOf(user, 'table'))?.[0].cells[0].map(({ contents }: any) => contents[0].content)
  expect(written).toEqual(['[{"insert":"Flur"}]', '[{"insert":"12 m"}]'])
  // The two cells are separate steps of undo; the third press takes back the ' 1' added to the
  // name.
  await keyboard.press('Control+z')
  await keyboard.press('Control+z')
  await keyboard.press('Control+z')
  await expect.poll(texts).toEqual([[{ insert: '卧室\n' }, { insert: 'Bedroom', attributes: bold }]])
  expect(user.errors).toEqual([])
})
