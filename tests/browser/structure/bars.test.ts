/*
 * Draws reinforcement with typed commands and judges it by the number of objects on certain
 * layers. `added` subtracts a count taken at the start of a test, so what was drawn earlier
 * doesn't disturb it. The tests share one window and click at drawing coordinates, which is why
 * `look` brings the place into view first. The first test undoes what it has drawn.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { newHeap } from '#testing/heaps.ts'
import { type EditorWindow, type Program, startProgram } from '../helper.ts'

let program: Program
let user: EditorWindow

beforeAll(async () => {
  program = await startProgram()
  const id = newHeap(program.server, 'structure')
  user = await program.open(id, { width: 1400, height: 900 })
})
afterAll(() => program?.close())

const p = (x: number, y: number): Point => ({ x, y })
const look = async (box: Bbox) => {
  await user.page.evaluate((region) => window.VelmoraApp?.drawingView?.zoomByBbox(region), box)
  await user.rendered()
}
/** How many objects lie on the layers of stirrups, bars and dimensions. */
const drawn = () =>
  user.page.evaluate(() => {
    const names = window.VelmoraApp?.drawing?.entities().map(({ layer }) => layer?.name) ?? []
    return ['S-DETL-REINL', 'VST_BARS', 'VST_DIM'].map((layer) => names.filter((name) => name === layer).length)
  })
/** Since then. */
const added = async (before: readonly number[]) => (await drawn()).map((count, i) => count - before[i])
/** What was asked before stands in the history, which is hidden. */
const asked = (prompt: string) => user.page.getByText(prompt).filter({ visible: true }).first().waitFor()
/**
 * Waiting for the prompt keeps the clicks that follow from arriving before the command is ready
 * for them.
 */
const start = async (command: string, prompt: string) => {
  await user.command(command)
  await asked(prompt)
}

test('outlines of any shape get ties, bars and dimensions, and the next command finds them', async () => {
  const { keyboard } = user.page
  await look({ minX: 5500, minY: -7500, maxX: 14_000, maxY: -3500 })
  const before = await drawn()
  await start('awc', 'Select the outlines')
  // An L and a circle.
  await user.click(p(6000, -4600))
  await user.click(p(12_000, -4650))
  // Giving up with the outlines already chosen must leave nothing in the drawing.
  await keyboard.press('Escape')
  expect(await added(before)).toEqual([0, 0, 0])

  await start('awc', 'Select the outlines')
  await user.click(p(6000, -4600))
  await user.click(p(12_000, -4650))
  await keyboard.press('Enter')
  // Of the L 8 bars in corners of its two ties and 10 between them, and of the circle 10: 1960 round.
  await expect.poll(() => added(before)).toEqual([3, 28, 8])

  // Drawn again with other bars, a detail takes the place of the first one.
  await start('awc', 'Select the outlines')
  await user.page.getByLabel('Greatest spacing').fill('2000')
  await keyboard.press('Tab')
  await user.click(p(12_000, -4650))
  await keyboard.press('Enter')
  // Only the circle is drawn again: its 10 bars become 6, and 28 - 10 + 6 is 24. A spacing of 2000
  // exceeds the 1960 round, so the spacing alone would not ask for that many. Had the old detail
  // stayed, there would be 4 stirrups and 34 bars.
  await expect.poll(() => added(before)).toEqual([3, 24, 8])
  await keyboard.press('Control+z')
  await expect.poll(() => added(before)).toEqual([3, 28, 8])

  await start('hbl', 'Select the outlines')
  await user.click(p(6000, -4600))
  await keyboard.press('Enter')
  await asked('Specify insertion point')
  await user.click(p(8000, -7000))
  // The two ties of the L appear a second time, without bars or dimensions.
  await expect.poll(() => added(before)).toEqual([5, 28, 8])
  await keyboard.press('Control+z')
  await keyboard.press('Control+z')
  // One undo takes back the ties just placed, the other both details, since one command drew them
  // together.
  await expect.poll(() => added(before)).toEqual([0, 0, 0])
  expect(user.errors).toEqual([])
})

test('bars, ties between them and stirrups are drawn point by point', async () => {
  const { page } = user
  const { keyboard } = page
  await look({ minX: 4000, minY: -8200, maxX: 5800, maxY: -7000 })
  const before = await drawn()
  await start('lbd', 'middle of the bar')
  for (const at of [p(4500, -7200), p(5000, -7200)]) await user.click(at)
  await keyboard.press('Enter')
  await start('tbs', 'Select two longitudinal bars')
  // The clicks lie 6 beside the middles given above, to meet the bars themselves.
  for (const at of [p(4506, -7200), p(5006, -7200)]) await user.click(at)
  await expect.poll(() => added(before)).toEqual([1, 2, 0])
  await keyboard.press('Escape')
  // Too close to each other for a tie; then another end is asked for.
  await start('tbp', 'first bar of the tie')
  await user.click(p(4500, -7400))
  await user.click(p(4510, -7400))
  await asked('There is no room')
  await user.click(p(5000, -7400))
  // The refused end at 4510 left nothing behind, and the first end was kept: one tie and two bars
  // have come, not more.
  await expect.poll(() => added(before)).toEqual([2, 4, 0])
  await keyboard.press('Escape')

  await user.command('stu')
  const legs = page.getByRole('spinbutton', { name: 'Legs' })
  await legs.fill('4')
  await legs.press('Enter')
  await user.click(p(4500, -8100))
  await user.click(p(5100, -7600))
  await expect.poll(() => added(before)).toEqual([3, 4, 0])
  await keyboard.press('Escape')
  const others = await page.evaluate(
    () => window.VelmoraApp?.drawing?.entities().filter(({ layer }) => layer?.name === 'S-DETL-REIND').length,
  )
  // With four legs, one object went to the layer counted by `added` and two to this one. This
  // count is absolute, so anything drawn here by an earlier test would break it.
  expect(others).toBe(2)
  expect(user.errors).toEqual([])
})
