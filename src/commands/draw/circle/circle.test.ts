/*
 * Draws circles in a fake editor in each of the ways the command offers and checks centre and
 * radius. Steps are given as a list in which strings are typed and pairs are clicked. The tangent
 * cases check the geometry itself: how far the new circle is from touching each entity, and
 * whether it passes near the picks, since several circles may touch the same things. Other cases
 * cover the preview, the offered radius and refused input.
 */
import { beforeEach, expect, test } from 'vitest'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { sessionTexts } from '#common/page/storage.ts'
import arcClass from '#database/entities/arc/feature.ts'
import circleClass from '#database/entities/circle/feature.ts'
import ellipseClass from '#database/entities/ellipse/feature.ts'
import lineClass from '#database/entities/line/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import circle from './feature.ts'

let editor: FakeEditor

beforeEach(() => {
  // The last radius outlives an editor, so without this a test would be offered the radius of the
  // one before.
  sessionTexts.removeItem('circleRadius')
  editor = new FakeEditor([arcClass, circleClass, ellipseClass, lineClass, circle])
})

/** Texts are typed, points clicked. */
function act(steps: (string | [number, number])[]): void {
  for (const step of steps) {
    if (typeof step === 'string') editor.type(step)
    else editor.click(...step)
  }
}

/**
 * The latest circle, because tangent cases store circles of their own before the command draws
 * one.
 */
const drawn = () => editor.drawing.entities().findLast(({ typeName }) => typeName === ObjectNameEnum.Circle)?.attrs
/**
 * Six decimals hide rounding errors. If no circle was drawn, the default gives three NaN, which
 * match no expected numbers.
 */
const rounded = ({ cx, cy, radius }: any = {}) => [cx, cy, radius].map((v) => Math.round(v * 1e6) / 1e6)

test.each([
  {
    of: 'centre and radius',
    steps: [
      [100, 100],
      [130, 140],
    ],
    expected: [100, 100, 50],
  },
  { of: 'a typed radius, though the pointer has not moved', steps: ['100,100', '50'], expected: [100, 100, 50] },
  { of: 'a diameter', steps: [[100, 100], 'd', '50'], expected: [100, 100, 25] },
  { of: 'two ends of a diameter', steps: ['2p', [100, 100], [200, 100]], expected: [150, 100, 50] },
  { of: 'three points', steps: ['3p', [150, 200], [100, 150], [150, 100]], expected: [150, 150, 50] },
] as { of: string; steps: (string | [number, number])[]; expected: number[] }[])(
  'a circle by $of, in one batch',
  async ({ steps, expected }) => {
    // The first case clicks 30 right and 40 up or down from the centre, hence the radius 50. In
    // the diameter case the centre is clicked before 'd' is typed, so it has to survive the change
    // of way.
    editor.triggerCmd('drawCircle')
    act(steps)
    expect(rounded(drawn())).toEqual(expected)
    expect(editor.activeCmd).toBeUndefined()
    expect(editor.previews.size).toBe(0)
    await editor.settled()
    expect(editor.batches).toEqual(['DrawCircleCmd'])
  },
)

test('the circle under the pointer is shown; Esc takes it away; the last radius is offered for the next', () => {
  editor.triggerCmd('drawCircle')
  editor.click(100, 100)
  editor.move(100, 180)
  // From (100, 100) to (100, 180) the radius is 80.
  expect([...editor.previews].map(({ attrs }) => attrs.radius)).toContain(80)
  editor.key('Escape')
  expect(editor.previews.size).toBe(0)
  expect(drawn()).toBeUndefined()

  // This circle gets radius 70, and Enter accepts that as the proposal for the circle after it.
  editor.triggerCmd('drawCircle')
  act([
    [100, 100],
    [100, 170],
  ])
  editor.triggerCmd('drawCircle')
  editor.click(300, 300)
  editor.key('Enter')
  expect(rounded(drawn())).toEqual([300, 300, 70])
})

test('points that give no circle are refused, and the step goes on', () => {
  // The three points lie on one line, so no circle passes through them.
  editor.triggerCmd('drawCircle', { subType: '3p' })
  act([
    [0, 0],
    [50, 0],
    [100, 0],
  ])
  expect(editor.inputViewController.hint).toBe('tips.draw.impossible')
  expect(drawn()).toBeUndefined()
  // Replaces only the refused third point. The circle through (0, 0), (50, 0) and (0, 50) has its
  // centre at (25, 25).
  editor.click(0, 50)
  expect(rounded(drawn())).toEqual([25, 25, Math.round(Math.hypot(25, 25) * 1e6) / 1e6])
})

/**
 * The id is computed from the coordinates, as it is for circles below, so the entities of one case
 * need coordinates that give different ids.
 */
const line = (x1: number, y1: number, x2: number, y2: number) =>
  editor.store(ObjectNameEnum.Line, y1 + x2, { x1, y1, x2, y2 })
const round = (cx: number, cy: number, radius: number) => editor.store(ObjectNameEnum.Circle, cx, { cx, cy, radius })

/** How far the drawn circle is from touching each line or circle. */
function gaps(): number[] {
  const c = drawn() as { cx: number; cy: number; radius: number }
  // The last entity is the drawn circle itself and is left out.
  return editor.drawing
    .entities()
    .slice(0, -1)
    .map(({ typeName, attrs }) => {
      if (typeName === ObjectNameEnum.Circle) {
        // Two circles touch from outside when their centres are as far apart as the sum of the
        // radii, and from inside when it is the difference. The smaller deviation counts.
        const d = Math.hypot(attrs.cx - c.cx, attrs.cy - c.cy)
        return Math.min(Math.abs(d - attrs.radius - c.radius), Math.abs(d - Math.abs(attrs.radius - c.radius)))
      }
      const { x1, y1, x2, y2 } = attrs
      return Math.abs(
        Math.abs((x2 - x1) * (c.cy - y1) - (y2 - y1) * (c.cx - x1)) / Math.hypot(x2 - x1, y2 - y1) - c.radius,
      )
    })
}

test.each([
  {
    of: 'two lines',
    // This has to be a function: the table is read before any editor exists. Four circles of
    // radius 50 touch both axes, and the picks on their positive halves choose the one at (50,
    // 50).
    draw: () => [line(0, 0, 900, 0), line(0, 0, 0, 900)],
    picks: [
      [300, 0],
      [0, 300],
    ],
    expected: { x: 50, y: 50 },
  },
  {
    of: 'a line and a circle',
    draw: () => [line(0, 100, 900, 100), round(400, 200, 50)],
    picks: [
      [500, 100],
      [450, 200],
    ],
    // Right of the circle, on the line: 50 above it, and 100 away from the centre that is 50 higher.
    expected: { x: 400 + Math.sqrt(7500), y: 150 },
  },
  {
    of: 'two circles',
    // The new centre is 50 + 50 = 100 away from both centres, which are 120 apart. It therefore
    // lies at x = 260 and √(100² − 60²) = 80 above or below 500; the picks at 535 choose 580.
    draw: () => [round(200, 500, 50), round(320, 500, 50)],
    picks: [
      [235, 535],
      [285, 535],
    ],
    expected: { x: 260, y: 580 },
  },
] as { of: string; draw(): unknown; picks: [number, number][]; expected: Point }[])(
  'a circle of given radius touches $of on the side that was picked',
  ({ draw, picks, expected }) => {
    draw()
    editor.triggerCmd('drawCircle', { subType: 'ttr' })
    act([...picks, '50'])
    expect(rounded(drawn())).toEqual([expected.x, expected.y, 50].map((v) => Math.round(v * 1e6) / 1e6))
    expect(Math.max(...gaps())).toBeLessThan(1e-6)
  },
)

test.each([
  {
    of: 'three slanting lines',
    draw: () => [line(100, 100, 700, 150), line(700, 150, 300, 600), line(300, 600, 100, 100)],
    picks: [
      [400, 125],
      [500, 375],
      [200, 350],
    ],
  },
  {
    of: 'parallel lines and one across',
    // The parallels fix the radius at 100 and the height at 200. The line across leaves x = 400 or
    // x = 600, and the picks lie at 400.
    draw: () => [line(0, 100, 900, 100), line(0, 300, 900, 300), line(500, 0, 500, 900)],
    picks: [
      [400, 100],
      [400, 300],
      [500, 200],
    ],
    expected: [400, 200, 100],
  },
  {
    of: 'two lines and a circle',
    // Again radius 100 at height 200. Touching the circle from outside puts the centres 100 + 40 =
    // 140 apart, so x is 360 on the picked side.
    draw: () => [line(0, 100, 900, 100), line(0, 300, 900, 300), round(500, 200, 40)],
    picks: [
      [360, 100],
      [360, 300],
      [460, 200],
    ],
    expected: [360, 200, 100],
  },
  {
    of: 'a line and two circles',
    draw: () => [line(0, 100, 900, 100), round(300, 200, 50), round(600, 200, 50)],
    picks: [
      [450, 100],
      [350, 200],
      [550, 200],
    ],
  },
  {
    of: 'three circles',
    draw: () => [round(300, 300, 50), round(600, 300, 60), round(450, 550, 70)],
    picks: [
      [335, 335],
      [560, 345],
      [450, 480],
    ],
  },
] as { of: string; draw(): unknown; picks: [number, number][]; expected?: number[] }[])(
  'a circle touches $of',
  ({ draw, picks, expected }) => {
    draw()
    editor.triggerCmd('drawCircle')
    act(['ttt', ...picks])
    expect(Math.max(...gaps())).toBeLessThan(1e-6)
    if (expected) expect(rounded(drawn())).toEqual(expected)
    // Between what was picked, not around it.
    const { cx, cy, radius } = drawn() as { cx: number; cy: number; radius: number }
    // A circle that encloses the entities could also touch them all, so its edge must pass within
    // 60 of each pick.
    for (const [x, y] of picks) expect(Math.abs(Math.hypot(x - cx, y - cy) - radius)).toBeLessThan(60)
  },
)

test('what is no line and no circle is not taken for a tangent', () => {
  editor.store(ObjectNameEnum.Ellipse, 1, { cx: 300, cy: 300, rx: 100, ry: 50, angle: 0 })
  editor.triggerCmd('drawCircle', { subType: 'ttt' })
  // The first click lies on the right end of the ellipse, the second on empty ground; neither may
  // complete the first step.
  act([
    [400, 300],
    [700, 700],
  ])
  expect(editor.activeCmd.jig.currentStage).toBe(0)
})
