/*
 * Draws walls in two windows on one drawing and checks both what the drawing holds and what the
 * canvas shows. The walls are read as rounded end points of their axes, while the pixels on a face
 * tell whether it is open or closed at a joint. Each step builds on the walls the one before left,
 * so the order of clicks and undos matters. One program serves the file.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestObject } from '#testing/server.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program

beforeAll(async () => {
  program = await startProgram()
})
afterAll(() => program?.close())

const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Gives the view its size. */
const frame = [line(0, 0, 10_000, 0), line(0, 7000, 10_000, 7000)]

/**
 * Runs inside the page and gives a list of start x, start y, end x, end y per wall, or an empty
 * list while no drawing is open. The order is that of the entities, and the expected lists below
 * rely on it.
 */
const wallsOf = (user: EditorWindow) =>
  user.page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'wall')
      .map(({ attrs }) => {
        const { start, end } = attrs.customedProps
        return [start.x, start.y, end.x, end.y].map(Math.round)
      }),
  )
const clicks = async (user: EditorWindow, ...points: [number, number][]) => {
  for (const [x, y] of points) await user.click({ x, y })
}
/**
 * The brightest of the three channels decides, so a line of any strong colour counts as lit.
 */
const isLit = async (user: EditorWindow, x: number, y: number) => Math.max(...(await user.color({ x, y }))) > 150

test('joints close and open by themselves, in a second window as well, and one undo takes all of it back', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id)
  await user.command('wa')
  await user.page.getByLabel('Width on the left').waitFor()
  await clicks(user, [4000, 1000], [9000, 1000], [9000, 5000])
  await user.page.keyboard.press('Escape')
  await clicks(user, [6000, 1000], [6000, 5000])
  await user.page.keyboard.press('Escape')
  await user.page.keyboard.press('Escape')
  // The partition starts on the axis of the first wall and splits it at x 6000. The first wall
  // keeps the left piece, and the right piece, 6000 to 9000, comes last as a new wall.
  const joined = [
    [4000, 1000, 6000, 1000],
    [9000, 1000, 9000, 5000],
    [6000, 1000, 6000, 5000],
    [6000, 1000, 9000, 1000],
  ]
  expect(await wallsOf(user)).toEqual(joined)
  await expect.poll(() => wallsOf(other)).toEqual(joined)
  // The upper face is open where the partition meets it.
  for (const window of [user, other])
    expect([await isLit(window, 5000, 1100), await isLit(window, 6000, 1100)]).toEqual([true, false])

  // Erased by a click on its face.
  await clicks(user, [6100, 3000])
  await user.page.keyboard.press('Delete')
  // Without the partition the two pieces are one wall again, so four walls become two.
  const whole = [
    [4000, 1000, 9000, 1000],
    [9000, 1000, 9000, 5000],
  ]
  expect(await wallsOf(user)).toEqual(whole)
  await expect.poll(() => wallsOf(other)).toEqual(whole)
  await expect.poll(() => isLit(other, 6000, 1100)).toBe(true)
  await user.page.keyboard.press('Control+z')
  await expect.poll(() => wallsOf(user)).toHaveLength(4)
  await expect.poll(() => isLit(other, 6000, 1100)).toBe(false)

  // Its end is dragged to the other wall, whose joint closes.
  await clicks(user, [6100, 3000])
  // The first click takes the grip at the partition's end, the second sets it down on the axis of
  // the upright wall. That wall is split at y 3000, which makes five walls.
  const [from, to] = [await user.at({ x: 6000, y: 5000 }), await user.at({ x: 9000, y: 3000 })]
  await user.page.mouse.click(from.x, from.y)
  await user.page.mouse.move(to.x, to.y, { steps: 3 })
  await user.page.mouse.click(to.x, to.y)
  await expect.poll(() => wallsOf(user)).toHaveLength(5)
  expect((await wallsOf(user))[2].slice(0, 3)).toEqual([6000, 1000, 9000])
  // After a reload the walls come from what the server has kept.
  await user.page.reload()
  await user.rendered()
  expect(await wallsOf(user)).toHaveLength(5)
  // Links that were made before the server had named the walls lead to them as well.
  const lost = await user.page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    // Each joined end has a left and a right link; free ends have none and are filtered out. Two
    // joints of three ends and a corner of two make 8 ends, hence 16 links.
    const links = drawing
      ?.entities()
      .flatMap(({ attrs: { customedProps: own = {} } }) =>
        [own.startLeftId, own.startRightId, own.endLeftId, own.endRightId].filter(Boolean),
      )
    return [links?.length, links?.filter((id) => !drawing?.getObject(id)).length]
  })
  expect(lost).toEqual([16, 0])
  expect([...user.errors, ...other.errors]).toEqual([])
})
