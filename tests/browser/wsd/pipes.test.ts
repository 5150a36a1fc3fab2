/*
 * Checks on the canvas that a drain shows a gap where a main crosses above it, and that the gap
 * follows when either pipe is moved. Two windows share one drawing, so each step is checked for
 * the one who makes it and for the other. Gaps are found by looking at single points just beside
 * the crossing, after moves, a reload, an undo and a spell without a connection.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let id: string

beforeAll(async () => {
  program = await startProgram()
  id = newHeap(program.server, 'water')
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const size = { width: 1500, height: 1000 }

/** Whether a pipe is seen at a point. */
const isDrawn = async (user: EditorWindow, at: Point) => (await user.color(at)).some((value) => value > 120)
/** Of the drain that runs upright at x = 7000, where the main above it is, and beside it. */
const drain = (user: EditorWindow, y: number) =>
  Promise.all([isDrawn(user, p(7000, y + 50)), isDrawn(user, p(7000, y + 120))])

async function move(user: EditorWindow, picked: Point, from: Point, to: Point): Promise<void> {
  // Escape first ends whatever was running or selected, so that only the picked pipe is moved. The
  // way is the difference of the two points, which needn't lie on the pipe.
  await user.page.keyboard.press('Escape')
  await user.click(picked)
  await user.command('M')
  for (const at of [from, to]) await user.click(at)
}

test('a drain is interrupted under the mains, wherever they are moved, in every window and after a reload', async () => {
  const user = await program.open(id, size)
  const other = await program.open(id, size)
  for (const window of [user, other]) expect(await drain(window, 0)).toEqual([false, true])

  // The whole stretch of the main, which leaves its branches.
  await move(user, p(6300, 0), p(6300, 1500), p(6300, 2500))
  // The main went up by 1000, so the gap has to open at y = 1000 and close at y = 0.
  for (const window of [user, other]) {
    await expect.poll(() => drain(window, 1000)).toEqual([false, true])
    await expect.poll(() => drain(window, 0)).toEqual([true, true])
  }
  await other.page.reload()
  await other.rendered()
  await expect.poll(() => drain(other, 1000)).toEqual([false, true])

  await user.page.keyboard.press('Control+z')
  for (const window of [user, other]) await expect.poll(() => drain(window, 0)).toEqual([false, true])

  // Both pipes at once, one of them without a connection.
  await other.page.context().setOffline(true)
  // The drain goes 300 to the left, from x = 7000 to 6700, while the other window moves the main
  // up to y = 1000. Neither window has seen both moves, so the gap at (6700, 1050) can only be
  // right after they are joined.
  await move(other, p(7000, -1400), p(6000, 1500), p(5700, 1500))
  await move(user, p(6300, 0), p(6300, 1500), p(6300, 2500))
  await other.page.context().setOffline(false)
  const moved = (window: EditorWindow) =>
    Promise.all([isDrawn(window, p(6700, 1050)), isDrawn(window, p(6700, 1120)), isDrawn(window, p(6700, 50))])
  for (const window of [user, other])
    await expect.poll(() => moved(window), { timeout: 20_000 }).toEqual([false, true, true])
  expect(user.errors).toEqual([])
})
