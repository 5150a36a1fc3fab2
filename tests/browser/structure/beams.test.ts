/*
 * Draws beams in one window and expects the same parts in a second window on the same drawing.
 * `beamsOf` turns the beams into sorted lines of text, so both windows can be compared with one
 * list whatever the order of their entities. The changes reach the second window with a delay,
 * hence the polling. Drawing, deleting, undoing and copying build on each other within the single
 * test.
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

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TestObject => ({ typeName: 'line', x1, y1, x2, y2 })
/** Gives the view its size. */
const frame = [line(0, 0, 10_000, 0), line(0, 7000, 10_000, 7000)]

const beamsOf = ({ page }: EditorWindow) =>
  page.evaluate(() =>
    (window.VelmoraApp?.drawing?.entities() ?? [])
      .filter(({ typeName }) => typeName === 'beam')
      .map(({ attrs, layer }) => {
        // Ends are rounded to tens because a click lands on a pixel and can miss the wanted
        // coordinate by a little.
        const { start, end } = attrs.customedProps as { start: Point; end: Point }
        const ends = [start, end].map(({ x, y }) => `${Math.round(x / 10) * 10} ${Math.round(y / 10) * 10}`)
        return `${layer?.name}: ${ends.join(' – ')}`
      })
      .sort(),
  )
const clicks = async (user: EditorWindow, ...points: Point[]) => {
  for (const point of points) await user.click(point)
}
const choose = async ({ page }: EditorWindow, label: string, option: string) => {
  await page.getByLabel(label, { exact: true }).click()
  await page.locator('.ant-select-item-option').getByText(option, { exact: true }).click()
}
const isLit = async (user: EditorWindow, x: number, y: number) => Math.max(...(await user.color(p(x, y)))) > 120

test('beams join in every window, also those that are copied; without its branch one is whole, and undo parts it again', async () => {
  const { id } = await program.server.newDrawing(frame)
  const user = await program.open(id)
  const other = await program.open(id)
  await user.page.getByRole('tab', { name: 'Structure' }).click()
  await user.page.getByRole('button', { name: 'Beam', exact: true }).click()
  await choose(user, 'Lines', 'Solid')
  // Two points make a beam: one from 1000 to 9000, then a branch upwards at 4000. The branch parts
  // the first beam at 4000, and the secondary beam drawn next parts it again at 7000 and is itself
  // parted at y = 3000.
  await clicks(user, p(1000, 3000), p(9000, 3000), p(4000, 3000), p(4000, 6000))
  await choose(user, 'Kind', 'Secondary beam')
  await clicks(user, p(7000, 1500), p(7000, 4500))
  await user.page.keyboard.press('Escape')
  const all = [
    'S-BEAM-CON: 1000 3000 – 4000 3000',
    'S-BEAM-CON: 4000 3000 – 4000 6000',
    'S-BEAM-CON: 4000 3000 – 7000 3000',
    'S-BEAM-CON: 7000 3000 – 9000 3000',
    'VST_BEAM_SE_CON: 7000 1500 – 7000 3000',
    'VST_BEAM_SE_CON: 7000 3000 – 7000 4500',
  ]
  for (const window of [user, other]) {
    await expect.poll(() => beamsOf(window)).toEqual(all)
    // The upper edge is open where a main beam joins, and runs through where a secondary one ends.
    const edge = () => Promise.all([3000, 4000, 7000].map((x) => isLit(window, x, 3150)))
    await expect.poll(edge).toEqual([true, false, true])
  }

  // Without its branch the beam is whole again up to the next one.
  await user.click(p(3850, 5000))
  await user.page.keyboard.press('Delete')
  // The list is sorted, so `slice(3)` drops the branch and the two parts on either side of it,
  // which the one long beam replaces.
  const whole = ['S-BEAM-CON: 1000 3000 – 7000 3000', ...all.slice(3)]
  for (const window of [user, other]) await expect.poll(() => beamsOf(window)).toEqual(whole)
  await user.page.keyboard.press('Control+z')
  for (const window of [user, other]) await expect.poll(() => beamsOf(window)).toEqual(all)

  await user.click(p(3850, 5000))
  await user.command('CO')
  // Base point and target differ by -2000 in x, so the copy stands at 2000. It must also reach
  // down to the main beam in the window that didn't copy it.
  await clicks(user, p(4000, 6000), p(2000, 6000))
  await user.page.keyboard.press('Escape')
  await expect.poll(() => beamsOf(other)).toContain('S-BEAM-CON: 2000 3000 – 2000 6000')
  expect([...user.errors, ...other.errors]).toEqual([])
})
