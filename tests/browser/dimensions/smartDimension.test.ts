/*
 * Creates an arc length, a coordinate dimension and several results of the smart command, then
 * changes the measured objects and compares the dimensions with their calculated new state. `run`
 * starts a command and plays its input, and `dimensions` writes each dimension as its text and one
 * rounded point. The changes start from `placed` and are undone afterwards. A copied arc and a
 * second window complete the check.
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

/** Half a circle, a slanted line and a circle. */
const objects: TestObject[] = [
  { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: {} },
  { typeName: 'arc', start: p(60, 20), end: p(0, 20), radius: 30, isLargeArc: false, isSweep: true },
  { typeName: 'line', x1: 100, y1: 0, x2: 160, y2: 30 },
  { typeName: 'circle', cx: 130, cy: 80, radius: 15 },
  { typeName: 'point', x: 200, y: -20 },
]

type Act = string | Point

/** Texts are typed with Enter, points clicked. The code of a command comes when it first runs. */
async function run(user: EditorWindow, command: string, acts: Act[]): Promise<void> {
  await user.command(command)
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig)
  for (const act of acts) await (typeof act === 'string' ? user.command(act) : user.click(act))
}

/** What each dimension says, and where it stands. */
const dimensions = (user: EditorWindow) =>
  user.page.evaluate(() => {
    const entities = (window.VelmoraApp?.drawing?.entities() ?? []) as any[]
    // The first of these that a dimension has is taken as its place, so the order matters if one
    // has several.
    const keys = ['arcPoint', 'leaderEndPoint', 'dimLinePoint', 'chordPoint']
    return entities
      .filter(({ typeName }) => typeName.endsWith('imension'))
      .map((one) => {
        const { x, y } = one.attrs[keys.find((key) => one.attrs[key]) as string]
        return `${one.getEditTexts()[0].parseText()} at ${Math.round(x)},${Math.round(y)}`
      })
  })

test('arc lengths and what the smart command offers follow what they measure; coordinates stay at their place', async () => {
  const { id } = await program.server.newDrawing(objects)
  const user = await program.open(id)
  const { page } = user
  const prompt = page.locator('.commandLineBox')
  await run(user, 'DAR', [p(30, 50), p(30, 62)])
  await run(user, 'DOR', [p(160, 30), p(180, 38)])
  await run(user, 'DIM', [])
  await user.move(p(130, 15))
  // The command decides by what lies under the mouse. The prompt shows that it has recognised the
  // line, and the click comes after that.
  await expect.poll(() => prompt.textContent()).toContain('Length')
  for (const point of [p(130, 15), p(120, 35)]) await user.click(point)
  await run(user, 'DIM', [])
  await user.move(p(145, 80))
  await expect.poll(() => prompt.textContent()).toContain('Diameter')
  for (const point of [p(145, 80), p(160, 80)]) await user.click(point)
  // Here the points lie on no object, so the smart command measures between them: from y = 60 to
  // 100 is 40.
  await run(user, 'DIM', [p(80, 60), p(80, 100), p(75, 80)])
  // Half a circle of radius 30 is 94.2 long, the slanted line √(60² + 30²) = 67.1. The coordinate
  // dimension shows the height 30 of its point.
  const placed = ['94 at 30,62', '30 at 180,38', '67 at 150,50', '∅30 at 145,80', '40 at 75,100']
  expect(await dimensions(user)).toEqual(placed)

  /** Changes something, looks, and takes it back. */
  const change = async (command: string, acts: Act[], expected: (string | undefined)[]) => {
    await run(user, command, acts)
    // Entries left undefined, or missing at the end, are expected to be unchanged.
    expect(await dimensions(user)).toEqual(placed.map((one, i) => expected[i] ?? one))
    await page.keyboard.press('Control+z')
    await expect.poll(() => dimensions(user)).toEqual(placed)
  }
  const [arc, line] = [p(30, 50), p(130, 15)]
  await change('m', [arc, '', '#0,0', '#10,5'], ['94 at 40,67'])
  // The radius shrinks to 15 and the length to 47.1. The dimension keeps its distance of 12 from
  // the arc: 20 + 15 + 12 = 47.
  await change('sc', [arc, '', '#30,20', '0.5'], ['47 at 30,47'])
  // The coordinate dimension was placed on the end of this line but does not go with it; the
  // aligned one rises by 5.
  await change('m', [line, '', '#0,0', '#0,5'], [undefined, undefined, '67 at 150,55'])

  // Copied together; the copy follows the copied arc.
  await run(user, 'co', [arc, p(59.7, 49.7), '', '#0,0', '#40,40', ''])
  // The copied arc has its top at 70,90. Its dimension goes from 30,62 by 40,40 and then 5 to the
  // right, ending at 75,102.
  await run(user, 'm', [p(70, 90), '', '#0,0', '#5,0'])
  const all = [...placed, '94 at 75,102']
  expect(await dimensions(user)).toEqual(all)

  // Pending operations must be settled before the second window loads the drawing.
  await page.evaluate(() => window.VelmoraApp?.drawing?.operationHistory.whenSettled())
  const colleague = await program.open(id)
  expect(await dimensions(colleague)).toEqual(all)
  expect([...user.errors, ...colleague.errors]).toEqual([])
}, 120_000)
