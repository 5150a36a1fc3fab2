/*
 * Checks in two windows that the parts of a stair in section act as one: moving or turning the
 * lowest flight takes the others and the landing along. The places of the parts are read before
 * and after a change and sorted by height, so index 0 is the lowest flight and the last entry the
 * topmost part. Both edits are undone, because the clicks after them expect the stair where it
 * first stood.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Point } from '#geometry/base/types.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let id: string

beforeAll(async () => {
  program = await startProgram()
  const { body } = await program.server.ask(drawingEndpoints.drawings)
  id = body.find(({ name }) => name === 'Sample architecture')?.id ?? ''
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })

const picked = async (user: EditorWindow, at: Point) => {
  await user.page.keyboard.press('Escape')
  await user.click(at)
  return user.page.evaluate(() => window.VelmoraApp?.drawing?.selectSet.data.map(({ typeName }) => typeName))
}
/** Where the flights of the second stair begin, from below, and its landing. */
const places = ({ page }: EditorWindow) =>
  page.evaluate(() => {
    const { drawing } = window.VelmoraApp ?? {}
    const parts = ['sectionStaircase', 'sectionPanel'].flatMap((type) => drawing?.getModelsByTypeName(type) ?? [])
    // The limit at x = 65,000 leaves out the parts of the stair further left.
    return parts
      .map(({ attrs }) => attrs.customedProps.position as { x: number; y: number })
      .filter(({ x }) => x > 65_000)
      .map(({ x, y }) => [x, y].map(Math.round))
      .sort(([, a], [, b]) => a - b)
  })

test('a stair in section is picked by its flights, and follows the one that is changed or moved', async () => {
  const user = await program.open(id, { width: 1100, height: 1000 })
  const other = await program.open(id, { width: 500, height: 400 })
  await user.page.evaluate(() => {
    const view = window.VelmoraApp?.drawingView
    const scale = Math.abs(view?.getTransform().a ?? 1)
    view?.zoomToPoint({ x: 68_000, y: 3300 }, 0.11 / scale)
  })
  await user.rendered()
  await user.frames()
  const found: [Point, string][] = [
    [p(66_300, 0), 'sectionStaircase'],
    [p(67_000 + 135, 150), 'sectionStaircase'],
    [p(69_430 - 135, 1680), 'sectionStaircase'],
    [p(66_300, 6000), 'sectionPanel'],
  ]
  for (const [at, typeName] of found) expect([at, await picked(user, at)]).toEqual([at, [typeName]])
  const before = await places(user)
  expect(before).toHaveLength(5)

  const drag = async (start: Point, end: Point) => {
    const [from, to] = [await user.at(start), await user.at(end)]
    // A drag is two clicks with moves in between, not a held button. It takes hold of the stair
    // that is selected, so picked has to run before it.
    await user.page.mouse.click(from.x, from.y)
    await user.page.mouse.move(to.x, to.y, { steps: 3 })
    await user.page.mouse.click(to.x, to.y)
  }
  // By its foot the lowest flight carries all of them.
  await picked(user, p(67_000 + 135, 150))
  await drag(p(67_000, 0), p(71_500, 900))
  await expect.poll(async () => (await places(other))[0][0]).toBeGreaterThan(71_000)
  const moved = await places(other)
  // Each part gives its shift as a text; a single value in the set means that all of them moved
  // alike, wherever exactly the foot came down.
  expect(new Set(moved.map(([x, y], i) => `${x - before[i][0]} ${y - before[i][1]}`)).size).toBe(1)
  await user.page.keyboard.press('Control+z')
  await expect.poll(() => places(other)).toEqual(before)

  // The arrow turns the flight round, and the whole stair with it.
  await picked(user, p(67_000 + 135, 150))
  // The arrow sits halfway along the run of 2430, at 1215. Turned round, the flight begins at its
  // other end: 67,000 + 2430 = 69,430.
  const arrow = await user.at(p(67_000 + 1215, 750))
  await user.page.mouse.click(arrow.x, arrow.y)
  await expect.poll(async () => (await places(other))[0]).toEqual([69_430, 0])
  expect((await places(other)).at(-1)).toEqual([69_430, 6000])
  await user.page.keyboard.press('Control+z')
  await expect.poll(() => places(other)).toEqual(before)
  expect([...user.errors, ...other.errors]).toEqual([])
})
