/*
 * Places stairs and bath fittings through the editor's commands and checks where they stand, how
 * they are turned and which values they carry. What a window holds is reduced to short rows, so
 * the same list can be compared with the user's window and a colleague's. The colleague's window
 * is polled, because changes reach it with a delay. Undo is pressed one step at a time to show
 * what counts as a step.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

/** Gives the view its size. */
const frame: TestObject[] = [0, 14_000].map((y) => ({ typeName: 'line', x1: 0, y1: y, x2: 20_000, y2: y }))
const p = (x: number, y: number): Point => ({ x, y })

/** What was placed on the frame, with its place and some of its parameters. */
const placed = (user: EditorWindow, ...params: string[]) =>
  user.page.evaluate(
    (names) =>
      (window.VelmoraApp?.drawing?.entities() ?? []).slice(2).map(({ typeName, attrs }) => {
        // The defaults let an entity without position or rotation take part with zeros. The slice
        // above drops the two lines of the frame, so row 0 is the first thing the test itself
        // placed.
        const { position = { x: 0, y: 0 }, rotate = 0, customedProps = {} } = attrs
        const numbers = [position.x, position.y, rotate].map((value) => Math.round(value))
        return [typeName, ...numbers, ...names.map((name) => customedProps[name])]
      }),
    params,
  )
const open = async (user: EditorWindow, at: Point) => {
  const { x, y } = await user.at(at)
  await user.page.mouse.dblclick(x, y)
}
const type = async ({ page }: EditorWindow, label: string, value: string) => {
  const field = page.getByLabel(label, { exact: true })
  await field.fill(value)
  await field.press('Enter')
}

test('stairs stand as they were turned under the pointer; their values open with a double click', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1300, height: 900 })
  const other = await program.open(id, { width: 500, height: 400 })
  const { keyboard } = user.page

  await user.command('st2')
  await user.page.getByLabel('Stairwell width').waitFor()
  await user.move(p(9000, 8000))
  // The key turns the stair that hangs on the pointer, so the pointer has to be in the drawing
  // first. Turned by 180, the stair has its origin on the opposite side: clicked at 9000 and 2600
  // wide, it is stored at 11,600. The next one is unturned again.
  await keyboard.press('d')
  await user.click(p(9000, 8000))
  await user.click(p(13_000, 8000))
  await keyboard.press('Escape')
  // Upside down it still climbs from the same side, so it is turned and its first run is the other one.
  const stairs = [
    ['doubleRunStair', 11_600, 8000, 180, true, 1200],
    ['doubleRunStair', 13_000, 8000, 0, false, 1200],
  ]
  const params = ['upStairPosition', 'benchWidth']
  expect(await placed(user, ...params)).toEqual(stairs)
  await expect.poll(() => placed(other, ...params)).toEqual(stairs)

  await open(user, p(14_000, 8000))
  await user.page.getByLabel('Stairwell width').waitFor()
  // Two flights of 1301 need 2602, just more than the 2600 there are, so nothing is stored. Escape
  // drops the value but leaves the panel open: the next value goes in without another double
  // click.
  await type(user, 'Flight width', '1301')
  await user.page.getByText('don’t fit into the stairwell').waitFor()
  await keyboard.press('Escape')
  expect(await placed(user, ...params)).toEqual(stairs)
  await type(user, 'Flight width', '1000')
  await expect.poll(async () => (await placed(other, ...params))[1].at(-1)).toBe(1000)
  await keyboard.press('Escape')
  // The first undo takes back the width, the second the whole second stair, since each placed
  // stair is a step of its own.
  await keyboard.press('Control+z')
  await expect.poll(() => placed(user, ...params)).toEqual(stairs)
  await keyboard.press('Control+z')
  await expect.poll(() => placed(user, ...params)).toEqual(stairs.slice(0, 1))

  await user.command('stl')
  await user.page.getByLabel('Tread depth').waitFor()
  await user.click(p(16_000, 1000))
  await keyboard.press('Escape')
  await open(user, p(16_600, 1000))
  await user.page.getByLabel('Tread depth').waitFor()
  await type(user, 'Total rise', '1500')
  // A key that was pressed for the value doesn't end the command; the next Enter keeps what one sees.
  await user.page.keyboard.press('Enter')
  // Ten steps of 150 make up the rise of 1500.
  await expect.poll(async () => (await placed(other, 'stepNum')).at(-1)?.at(-1)).toBe(10)
  expect([...user.errors, ...other.errors]).toEqual([])
})

test('a stair in section comes and goes with all that belongs to it', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1300, height: 900 })
  await user.command('sts')
  await user.page.getByLabel('Number of flights').waitFor()
  await type(user, 'Number of flights', '3')
  await user.click(p(8000, 3000))
  await user.page.keyboard.press('Escape')
  const flights = async () => (await placed(user, 'stepCount')).filter(([kind]) => kind === 'sectionStaircase')
  expect(await flights()).toHaveLength(3)

  // The others rise as the lowest one does.
  await open(user, p(8600, 3000))
  await user.page.getByLabel('Flight', { exact: true }).waitFor()
  await type(user, 'Steps', '8')
  // Sorting without a comparison function goes by text, so 10 comes before 8. Only the flight that
  // was opened has 8 steps; the two others keep their 10.
  await expect.poll(async () => (await flights()).map((flight) => flight.at(-1)).sort()).toEqual([10, 10, 8])
  await user.page.keyboard.press('Escape')
  await user.page.keyboard.press('Control+z')
  // One undo was for the steps, this one is for the stair with all its parts.
  await user.page.keyboard.press('Control+z')
  await expect.poll(() => placed(user)).toEqual([])
  expect(user.errors).toEqual([])
})

test('bath fittings line up along a wall with their backs to it', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id, { width: 1300, height: 900 })
  await user.command('wa')
  await user.page.getByLabel('Width on the left').waitFor()
  await user.click(p(8000, 3000))
  await user.click(p(9300, 3000))
  await user.page.keyboard.press('Escape')
  await user.page.keyboard.press('Escape')

  await user.command('bf')
  await user.page.getByRole('option', { name: 'Toilet' }).click()
  await user.page.getByLabel('Arrangement').click()
  await user.page.getByText('Evenly along a wall').last().click()
  await user.click(p(8300, 3110))
  // Three times 400 in 1300, turned so that they reach up into the room.
  const face =
    3000 +
    (await user.page.evaluate(() => {
      // The wall was drawn to the right, so its left side is the upper one. Reading the width from
      // the wall keeps the expected face independent of the default.
      const [wall] = window.VelmoraApp?.drawing?.getModelsByTypeName('wall') ?? []
      return wall.attrs.customedProps.leftWidth as number
    }))
  // Each third of the 1300 has its fitting in the middle, at 1/6, 3/6 and 5/6 of the length: 8217,
  // 8650 and 9083.
  const row = [1, 3, 5].map((sixth) => ['blockReference', Math.round(8000 + (sixth * 1300) / 6), face, 180])
  expect((await placed(user)).slice(1)).toEqual(row)
  await user.page.keyboard.press('Escape')
  await user.page.keyboard.press('Control+z')
  // The three fittings go in one step, and the wall stays.
  await expect.poll(() => placed(user)).toHaveLength(1)
  expect(user.errors).toEqual([])
})
