/*
 * Checks flights and bent stairs by their numbers: ratios of a cut, parameters set by name, grips,
 * scaling and mirroring. The ratio tests call plain functions, and the others build an entity in a
 * new drawing, act on it and read `customedProps`, grips or exploded lines. Setters, grips,
 * `scale` and `mirror` change the entity in place, so whatever is compared with the earlier state
 * has to be read before the call. Inside the longer tests each step starts from what the step
 * before left behind, so their order matters.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { mirroring } from '#database/entities/base/motions.ts'
import block from '#database/entities/block/feature.ts'
import line from '#database/entities/line/feature.ts'
import polyline from '#database/entities/polyline/feature.ts'
import type { Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { testDrawing } from '#testing/drawing.ts'
import { adjustedRatios, ratiosAtStep } from './cut.ts'
import multiRun from './multiRun/feature.ts'
import { GeoMultiRunStair, type MultiRunProps } from './multiRun/geoMultiRunStair.ts'
import { DEFAULT_MULTIRUNSTAIR_DATA, type DbMultiRunStair } from './multiRun/multiRunStair.ts'
import straight from './straight/feature.ts'
import { defaultLineStair, GeoLineStair } from './straight/geoLineStair.ts'
import type { DbNewLineStair } from './straight/lineStair.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Each call makes a new drawing with both stair features in it, so no test sees the entities of
 * another.
 */
const drawing = () => testDrawing([core, line, polyline, block, straight, multiRun])
const flight = (customedProps: object, place: object = {}) =>
  drawing().createNormalEntity<DbNewLineStair>('lineStair', { ...place, customedProps })
/**
 * The third value tells whether a run begins at the point; false starts a landing.
 */
const item = (x: number, y: number, isStairOrPlatFormTags = true) => ({ point: p(x, y), isStairOrPlatFormTags })
/** A run upwards, a landing round a corner to the left, and a run to the left. */
const bent: MultiRunProps = {
  ...DEFAULT_MULTIRUNSTAIR_DATA,
  ...{ stairWidth: 1000, baselineDirection: 1, stepNum: 17, stepWidth: 300, numberOfCuttingSteps: 4 },
  drawData: [item(0, 0), item(0, 2700, false), item(0, 3700), item(-3100, 3700)],
}
const multi = (props: object = {}) =>
  drawing().createNormalEntity<DbMultiRunStair>('multiRunStair', { customedProps: { ...bent, ...props } })

/** Lines however deep they lie, without their direction and order. */
function linesOf(stair: DbEntity & { deepExplodeModel(): DbEntity[] }, change = (point: Point) => point): string[] {
  // Rounding to whole units hides the noise of turning by 30 degrees; the change is applied before
  // it, so that both sides of a comparison are rounded alike.
  const text = ({ x, y }: Point) => `${Math.round(x) + 0},${Math.round(y) + 0}`
  const lines = stair.deepExplodeModel().map(({ attrs }) => [p(attrs.x1, attrs.y1), p(attrs.x2, attrs.y2)])
  return lines.map((ends) => ends.map(change).map(text).sort().join(' ')).sort()
}

// Ten steps have nine treads, so step 5 is cut at the middle of tread 5, half of the run: the two
// ratios cancel out. The middle of tread 1 lies at 0.5 / 9 of the length, which as a ratio is 2 ×
// 0.5 / 9 − 1 = −0.889. A single step has no length to cut and gives zeros.
test.each([
  [10, 5, -0.3, 0.3],
  [10, 1, -0.889, -0.889],
  [10, 12, 0.449, 0.884],
  [10, 10, 0.889, 0.889],
  [1, 1, 0, 0],
  [3, 9, -0.5, -0.5],
])('a run of %i steps cut at step %i', (steps, at, left, right) => {
  const { leftCutRatio, rightCutRatio } = ratiosAtStep(steps, at, 270)
  expect([leftCutRatio, rightCutRatio].map((ratio) => Math.round(ratio * 1000) / 1000)).toEqual([left, right])
})

// The mean of both ratios has to survive. With a middle of 0.6 the right end stops at 0.93, so the
// left one is 2 × 0.6 − 0.93 = 0.27, although −0.5 was asked for. With `false` the right end is
// the one drawn, and 2 × 0.1 − 0.93 = −0.73 is left for the other.
test('the middle of a cut stays when one end is drawn too far', () => {
  const { leftRatio, rightRatio } = adjustedRatios(-0.5, 0.6)
  expect([leftRatio, rightRatio].map((ratio) => ratio.toFixed(2))).toEqual(['0.27', '0.93'])
  expect(adjustedRatios(1.2, 0.1, false).leftRatio).toBeCloseTo(-0.73)
})

// Two step lines enclose one tread, which leaves two edges and two wall lines. A ramp without
// strips has no step lines, and walls on both sides take its side lines away.
test('a flight shows its steps between its edges, and nothing behind the cut of a first floor', () => {
  expect(GeoLineStair.explode({ ...defaultLineStair, stepNum: 2 })).toHaveLength(4)
  expect(GeoLineStair.explode({ ...defaultLineStair, ramp: true, againstWall: 'both' })).toHaveLength(2)
  const cut = { ...defaultLineStair, leftCutRatio: 0, rightCutRatio: 0 }
  const highest = (type: number) => Math.max(...GeoLineStair.explode({ ...cut, type }).map(({ y2 }) => y2))
  // Half of nine treads, and the zigzag above it.
  expect([highest(0), highest(1), highest(2)]).toEqual([1215 + 150, 2430, 2430])
  // The upper part begins at the lowest point of the zigzag, as far below the middle as its peak
  // is above it.
  const top = GeoLineStair.explode({ ...cut, type: 0, keptPart: 'top' })
  expect(Math.min(...top.map(({ y1, y2 }) => Math.min(y1, y2)))).toBe(1215 - 150)
})

// An empty object means that the value is turned down and nothing changes. A step height of 175
// keeps the height: 3000 / 175 = 17.1 gives 18 steps, and 175 stays as typed. A new height takes
// its count from the old step height, 3200 / 150 = 21.3 and so 22, and then shares the height out
// evenly.
test.each<[string, unknown, object]>([
  ['stepHeight', 0, {}],
  ['stepHeight', 3000, {}],
  ['stepHeight', 1e-9, {}],
  ['stepHeight', 175, { stepNum: 18, stepHeight: 175 }],
  ['height', 3200, { height: 3200, stepNum: 22, stepHeight: 3200 / 22 }],
  ['height', 'x', {}],
  ['width', -1, {}],
  ['stepNum', 1, {}],
])('the parameter %s becomes %s', (key, value, changes) => {
  const stair = flight({ height: 3000, stepNum: 20 })
  const before = stair.customedProps
  stair.setProperty(key, value)
  expect(stair.customedProps).toEqual({ ...before, ...changes })
})

test('grips of a turned flight', () => {
  const stair = flight({ leftCutRatio: -0.2, rightCutRatio: 0.2 }, { position: p(1000, 0), rotate: 90 })
  // Its left edge lies along the x axis, towards minus x, and its right edge above it.
  stair.moveGripPointsAt(5, p(0, 1500))
  // The width is 1500 by now, and the left edge goes 300 further out, so the width becomes 1800
  // and the origin moves along to y = −300.
  stair.moveGripPointsAt(4, p(0, -300))
  expect([stair.customedProps.width, stair.attrs.position.y]).toEqual([1800, expect.closeTo(-300)])
  // Nine treads over 2700 make 300 each.
  stair.moveGripPointsAt(2, p(1000 - 9 * 300, 0))
  expect(stair.customedProps.stepWidth).toBeCloseTo(300)
  // The point lies 675 along a run of 2700, thus (675 − 1350) / 1350 = −0.5. The middle was at 0,
  // so the right end goes to 0.5.
  stair.moveGripPointsAt(6, p(1000 - 1350 * 0.5, 0))
  expect([stair.customedProps.leftCutRatio, stair.customedProps.rightCutRatio]).toEqual([
    expect.closeTo(-0.5),
    expect.closeTo(0.5),
  ])
  // The box is read first, because scaling changes the stair itself. The picture doubles through
  // its parameters while the block factor `sx` stays 1.
  const { minX, maxX } = stair.bbox()
  stair.scale(p(0, 0), 2)
  expect([stair.customedProps.width, stair.attrs.sx]).toEqual([3600, 1])
  expect([stair.bbox().minX, stair.bbox().maxX]).toEqual([expect.closeTo(2 * minX), expect.closeTo(2 * maxX)])
})

// Without `firstSteps` the first run gets 6 steps and the second 12, which are 5 + 11 = 16 treads.
// Grip 4 is the one for the width, after the four points of the line.
test('a landing divides a flight into runs of the told steps', () => {
  const props = { ...defaultLineStair, stepNum: 18, showLanding: true }
  const stair = flight(props)
  expect(stair.getGripPoints()[4]).toEqual(p(1200, 0))
  expect(stair.bbox().maxY).toBeCloseTo(270 * 16 + 1200.1)
  const runs = stair.entities().filter(({ typeName }) => typeName === 'lineStair')
  expect(runs.map(({ attrs }) => attrs.customedProps.stepNum)).toEqual([6, 12])
})

test.each<[string, () => DbNewLineStair | DbMultiRunStair]>([
  ['straight', () => flight({}, { rotate: 30 })],
  ['with one string', () => flight({ leftBoundary: true }, { rotate: 30 })],
  ['with a landing', () => flight({ stepNum: 18, showLanding: true }, { rotate: 30 })],
  // Without a cut, whose zigzag always turns the same way.
  ['along a polyline', () => multi({ leftCutRatio: null, rightCutRatio: null })],
])('a stair %s becomes its mirror image', (_, make) => {
  const stair = make()
  const axis = [p(500, 100), p(900, 400)] as const
  // Taken before `mirror`, which would otherwise change the lines it is compared with.
  const expected = linesOf(stair, (point) => transform(point, mirroring(...axis)))
  stair.mirror(...axis)
  expect(linesOf(stair)).toEqual(expected)
})

// The line is the right edge here, so each run starts 1000 to the left of it. The second one loses
// the width of the stair to the corner: (3100 − 1000) / 300 = 7 steps. A line too long by a
// rounding error must not gain a tenth step.
test('runs of a bent stair begin behind the corner and share its steps', () => {
  const layout = new GeoMultiRunStair(bent)
  expect(layout.getStairStepNums()).toEqual([
    { index: 0, stepNums: 9 },
    { index: 2, stepNums: 7 },
  ])
  expect(layout.runs().map(({ position }) => [position.x, position.y].map(Math.round))).toEqual([
    [-1000, 0],
    [-1000, 2700],
  ])
  const exact = { ...bent, drawData: [item(0, 0), item(0, 2700.0000001)] }
  expect(new GeoMultiRunStair(exact).getTotalStepNums()).toBe(9)
})

// `toBe` demands the same object, so a refused value writes nothing at all. A width of 1600 leaves
// 1500 behind the corner, 5 steps, and 9 + 5 = 14. Half of the first run is 4.5 treads and counts
// as 5.
test('a stair along a polyline has no more steps than its line has room for', () => {
  const stair = multi({ stepNum: 16 })
  const before = stair.customedProps
  stair.setProperty('stepNum', 24)
  expect(stair.customedProps).toBe(before)
  expect(stair.whyNot('stepNum', 24)).toEqual({ refused: 'arch.stair.lineTooShort', values: { count: 16 } })
  // Behind the corner a wider run is shorter.
  expect(stair.whyNot('stairWidth', 1600)).toEqual({ refused: 'arch.stair.lineTooShort', values: { count: 14 } })
  // On half of its first run it climbs the storey in fewer ones.
  stair.moveGripPointsAt(0, p(0, 1350))
  expect(stair.customedProps).toMatchObject({ stepNum: 5 + 7, stepHeight: 250 })
})

test('the cut of a bent stair goes where its middle is drawn', () => {
  const stair = multi()
  const { drawData } = stair.customedProps
  // Three and a half treads into the second run is its fourth step, and 9 + 4 = 13 over the whole
  // stair.
  stair.moveGripPointsAt(6, p(-1000 - 3.5 * 300, 3200))
  expect(stair.customedProps).toMatchObject({ numberOfCuttingSteps: 13, drawData })
  expect(stair.getCuttingStair()?.customedProps.stepNum).toBe(7)
  const [left, , middle] = stair.getGripPoints().slice(4)
  expect([middle.x, middle.y]).toEqual([expect.closeTo(-2050), expect.closeTo(3200)])
  // Drawing the left end alone must leave the middle, grip 6, where it was.
  stair.moveGripPointsAt(4, p(left.x - 100, left.y))
  expect(stair.getGripPoints()[6].x).toBeCloseTo(-2050)
  stair.scale(p(0, 0), 2)
  expect([stair.customedProps.stairWidth, stair.getTotalStepNums()]).toEqual([2000, 16])
  const { leftCutRatio, rightCutRatio } = stair.customedProps
  stair.mirror(p(0, 0), p(0, 1))
  // Left and right change places in a mirror, and with them the side of the line on which the
  // stair lies.
  const swapped = { leftCutRatio: rightCutRatio, rightCutRatio: leftCutRatio }
  expect(stair.customedProps).toMatchObject({ ...swapped, baselineDirection: 0 })
})
