/*
 * Places angle, radius, diameter and jogged radius dimensions on a small drawing, then checks that
 * they follow when the measured lines, circle and arc are moved, scaled, rotated, resized or
 * copied. `run` feeds a command its clicks and typed texts, and `dimensions` reduces each
 * dimension to its text and rounded points for comparison. The list `placed` is the common
 * starting state, so each change has to be undone before the next begins. At the end a second
 * window must show the same dimensions.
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

/** Two lines with a right angle, a circle, and an arc whose centre is far below. */
const objects: TestObject[] = [
  { typeName: 'dimensionStyle', name: 'Standard', standard: true, current: true, allDim: {} },
  { typeName: 'line', x1: 0, y1: 0, x2: 60, y2: 0 },
  { typeName: 'line', x1: 0, y1: 0, x2: 0, y2: 60 },
  { typeName: 'circle', cx: 120, cy: 30, radius: 20 },
  { typeName: 'arc', start: p(120, 100), end: p(0, 100), radius: 100, isLargeArc: false, isSweep: true },
  { typeName: 'point', x: 0, y: -25 },
]

type Act = string | Point

/** Texts are typed with Enter, points clicked. The code of a command comes when it first runs. */
async function run(user: EditorWindow, command: string, acts: Act[]): Promise<void> {
  await user.command(command)
  // Clicks sent before the command has its jig would not reach it, so the input waits for that.
  await user.page.waitForFunction(() => (window.VelmoraApp?.editor?.activeCmd as any)?.jig)
  for (const act of acts) await (typeof act === 'string' ? user.command(act) : user.click(act))
}

/** What each dimension says, and its points. */
const dimensions = (user: EditorWindow) =>
  user.page.evaluate(() => {
    const entities = (window.VelmoraApp?.drawing?.entities() ?? []) as any[]
    // The order here is the order of the points in the result. A dimension lacks some of these
    // keys, and those are left out: the angle gives just its text and 25,25.
    const keys = ['arcPoint', 'chordPoint', 'overrideCenter', 'textPt']
    return entities
      .filter(({ typeName }) => typeName.endsWith('imension'))
      .map((one) => [
        one.getEditTexts()[0].parseText(),
        ...keys.flatMap((key) => {
          const point = one.attrs[key]
          return point ? [Math.round(point.x), Math.round(point.y)].join() : []
        }),
      ])
  })

test('angles, radii and diameters are placed by mouse and by typing, and follow what they measure', async () => {
  const { id } = await program.server.newDrawing(objects)
  const user = await program.open(id)
  const { page } = user
  await run(user, 'DAN', [p(30, 0), p(0, 30), p(25, 25)])
  // `<>` stands for the measured value, so the text becomes "R20 inside". The text is placed
  // straight above the centre, which puts the point on the circle at 120,50 (30 + 20).
  await run(user, 'DRA', [p(140, 30), 't', '<> inside', p(120, 75)])
  await run(user, 'DDI', [p(100, 30), '#112,30'])
  // The arc has its centre at 60,20. The points are one on the arc, a substitute centre at 70,60
  // and the text place; the click at 65,90 further down completes the command.
  await run(user, 'DJO', [p(60, 120), p(70, 60), p(60, 105)])
  await user.move(p(65, 90))
  // The preview is there before the click, and the same line afterwards.
  const shown = await user.color(p(70, 70))
  expect(Math.max(...shown)).toBeGreaterThan(100)
  await user.click(p(65, 90))
  expect(await user.color(p(70, 70))).toEqual(shown)
  const placed = [
    ['90°', '25,25'],
    ['R20 inside', '120,50', '120,75'],
    ['∅40', '100,30', '112,30'],
    ['R100', '60,120', '70,60', '60,105'],
  ]
  expect(await dimensions(user)).toEqual(placed)

  /** Changes something, looks, and takes it back. */
  const change = async (command: string, acts: Act[], expected: (string[] | undefined)[]) => {
    // A missing or undefined entry in `expected` means that this dimension must stay as placed.
    await run(user, command, acts)
    expect(await dimensions(user)).toEqual(placed.map((one, i) => expected[i] ?? one))
    await page.keyboard.press('Control+z')
    // Undo is awaited here, since the next change is calculated from the placed state.
    await expect.poll(() => dimensions(user)).toEqual(placed)
  }
  const circle = p(120, 10)
  // The move is 10 right and 10 down, so the radius point goes from 120,50 to 130,40. Only the
  // circle is selected; its two dimensions come along by themselves.
  await change(
    'm',
    [circle, '', p(0, -10), p(10, -20)],
    [undefined, ['R20 inside', '130,40', '130,65'], ['∅40', '110,20', '122,20']],
  )
  // At half size about the centre the outside text keeps its distance of 25 from the circle (40 +
  // 25 = 65), while the inside text scales with it: 8 left of the centre becomes 4, giving 116.
  await change(
    'sc',
    [circle, '', '#120,30', '0.5'],
    [undefined, ['R10 inside', '120,40', '120,65'], ['∅20', '110,30', '116,30']],
  )
  // The upright line turns from 90° to 135°. The text stays on the bisector at about 35.4 from the
  // corner, now at 67.5°, which rounds to 14,33.
  await change('ro', [p(0, 50), '', '#0,0', '45'], [['135°', '14,33']])
  // A quarter turn about the arc's own centre: 60,120 lies 100 above it and ends 100 to its left,
  // at -40,20.
  await change(
    'ro',
    [p(10, 106.6), '', '#60,20', '90'],
    [undefined, undefined, undefined, ['R100', '-40,20', '20,30', '-25,20']],
  )

  // The circle is made larger by one of its grips.
  for (const point of [circle, p(140, 30), p(150, 30)]) await user.click(point)
  await page.keyboard.press('Escape')
  // The grip went from 140 to 150, so the radius is 30. The outside text again keeps its 25 (60 +
  // 25), and the inside text goes to 120 - 8 × 1.5 = 108.
  expect((await dimensions(user)).slice(1, 3)).toEqual([
    ['R30 inside', '120,60', '120,85'],
    ['∅60', '90,30', '108,30'],
  ])
  await page.keyboard.press('Control+z')
  await expect.poll(() => dimensions(user)).toEqual(placed)

  // Copied together; the copy follows the copied circle.
  await run(user, 'co', [circle, p(120, 56), '', '#0,0', '#0,60', ''])
  // The copy lies 60 higher, so 120,70 is the lowest point of the copied circle. Moving it by 5
  // must shift the copied dimension and leave the original where it was.
  await run(user, 'm', [p(120, 70), '', '#0,0', '#5,0'])
  const all = await dimensions(user)
  expect(all).toEqual([...placed, ['R20 inside', '125,110', '125,135']])

  // The second window loads the drawing afresh, so pending operations have to be settled first.
  await page.evaluate(() => window.VelmoraApp?.drawing?.operationHistory.whenSettled())
  const colleague = await program.open(id)
  expect(await dimensions(colleague)).toEqual(all)
  expect([...user.errors, ...colleague.errors]).toEqual([])
}, 120_000)
