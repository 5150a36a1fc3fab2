/*
 * Draws a small water plan command by command in one window and counts the results in a second
 * one, so a passing count also shows that the step reached the colleague. The counts are totals
 * for the whole drawing, and each builds on the steps before. At the end a system diagram is made
 * from the plan and taken back with one undo, which has to bring back the earlier counts.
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

test('sprinklers, taps, labels and the diagram of a plan are drawn, and a colleague sees them', async () => {
  // The two lines mark out an area of 40,000 by 28,000, and all later clicks fall inside it.
  const frame = [line(0, 0, 40_000, 0), line(0, 28_000, 40_000, 28_000)]
  const { id } = await program.server.newDrawing(frame)
  const size = { width: 1500, height: 1000 }
  const user = await program.open(id, size)
  const other = await program.open(id, size)
  const { page } = user

  const clicks = async (...points: Point[]) => {
    // One after the other, since the order of the points matters to the commands.
    for (const point of points) await user.click(point)
  }
  const leave = () => page.keyboard.press('Escape')
  const counts = (who: EditorWindow, ...kinds: string[]) =>
    who.page.evaluate(
      (asked) =>
        asked.map((kind) => window.VelmoraApp?.drawing?.entities().filter(({ typeName }) => typeName === kind).length),
      kinds,
    )
  const start = async (name: string, title: string) => {
    await user.command(name)
    await page.getByText(title, { exact: true }).first().waitFor()
  }
  // Looks in the other window, not in the one that draws.
  const placed = (kinds: string[], wanted: number[]) => expect.poll(() => counts(other, ...kinds)).toEqual(wanted)

  await start('PTR', 'Sprinklers in a rectangle')
  await page.getByText('Closed sprinkler', { exact: true }).waitFor()
  await clicks(p(16_000, 18_000), p(36_000, 26_000))
  await leave()
  await placed(['nozzle', 'waterPipe'], [18, 15])

  await start('SG', 'Water pipe')
  await clicks(p(16_000, 14_000), p(36_000, 14_000))
  await leave()
  await start('JSFJ', 'Taps and showers')
  // The symbol may still be on its way.
  const hasBegun = page.getByText('Specify where the branch ends').first()
  // Clicks again until the command asks for the end of the branch, waiting up to three seconds
  // each time. The two callbacks turn the wait into true or false, so a timeout leads to another
  // click instead of an error.
  do await clicks(p(26_000, 14_000))
  while (
    !(await hasBegun.waitFor({ timeout: 3000 }).then(
      () => true,
      () => false,
    ))
  )
  await clicks(p(26_000, 11_000))
  // Twice at the end of a pipe: it stands there without a branch.
  await hasBegun.waitFor({ state: 'hidden' })
  await clicks(p(36_000, 14_000))
  await hasBegun.waitFor()
  // What comes sooner is a double click, and counts as one.
  await page.waitForTimeout(300)
  await clicks(p(36_000, 14_000))
  // 15 pipes from the sprinklers, the long one and two more that came with the first tap make 18.
  // The tap at the end of the pipe adds none.
  await placed(['waterPipe', 'JLattachments'], [18, 2])
  await leave()

  // The first well is taken back and stands anew, with its number, for everybody.
  await start('BZJ', 'Wells')
  await page.getByText('Round manhole', { exact: true }).waitFor()
  await page.getByLabel('Number', { exact: true }).fill('W1')
  await clicks(p(8000, 6000))
  await placed(['layoutWell'], [1])
  await page.keyboard.press('Control+z')
  await placed(['layoutWell'], [0])
  // Moves the pointer after the undo, before the well is placed anew.
  await user.move(p(8000, 9000))
  await clicks(p(9000, 9000))
  await placed(['layoutWell'], [1])
  await leave()
  // Reads the labels from the wells' child entities. A single `W1` shows that the number typed
  // once was kept and that the undone well left nothing behind.
  const numbers = () =>
    other.page.evaluate(() =>
      window.VelmoraApp?.drawing
        ?.entities()
        .flatMap((one) => (one.typeName === 'layoutWell' ? one.childEntities().map(({ attrs }) => attrs.format) : [])),
    )
  await expect.poll(numbers).toEqual(['W1'])

  await start('GCBZ', 'Length of a pipe')
  // The first point lies on the long pipe; the second is 1000 above it, where the dimension goes.
  await clicks(p(31_000, 14_000), p(31_000, 15_000))
  await leave()
  await placed(['pipeLengthDimension'], [1])

  // The plan again, at a slant; one undo takes all of it away.
  await start('XTSC', 'System diagram')
  await page.keyboard.press('Enter')
  await page.getByText('Select again?').waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('Select again?').waitFor({ state: 'hidden' })
  await page.getByText('Select the pipes of the plan').first().waitFor()
  // These corners take in the sprinklers, the long pipe and the branch, but not the well at
  // 9000,9000.
  await clicks(p(15_000, 27_500), p(38_000, 10_000))
  await page.keyboard.press('Enter')
  await clicks(p(26_000, 6000))
  // Pipes and taps double, from 18 to 36 and from 2 to 4. The sprinklers stay at 18, and the
  // diagram has 18 `wsdDevice` entities instead of further ones.
  await placed(['waterPipe', 'nozzle', 'wsdDevice', 'JLattachments'], [36, 18, 18, 4])
  await leave()
  await page.keyboard.press('Control+z')
  await placed(['waterPipe', 'wsdDevice', 'JLattachments'], [18, 0, 2])
  expect([...user.errors, ...other.errors]).toEqual([])
})
