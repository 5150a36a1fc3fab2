/*
 * Checks the static helpers and instance methods of GeoPoint against small cases worked out by
 * hand. Plain records go into the statics, while real GeoLine and GeoCircle objects serve the
 * intersection cases. Each test builds its own inputs, so order between tests is irrelevant. Exact
 * matchers stand where the arithmetic stays exact, and `toBe` on objects also pins which instance
 * comes back.
 */
import { describe, expect, test } from 'vitest'
import { GeoCircle } from '../arc/circle.ts'
import { GeoLine } from '../line/line.ts'
import { GeoPoint } from './point.ts'
import type { Point } from './types.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Yields matchers instead of numbers, so rotated or trigonometric results may carry rounding error
 * inside `toEqual` and `toMatchObject`.
 */
const close = ({ x, y }: Point) => ({ x: expect.closeTo(x, 9), y: expect.closeTo(y, 9) })

test('equality within a tolerance', () => {
  expect(GeoPoint.equal(p(0, 0), p(5e-7, 0))).toBe(true)
  expect(GeoPoint.equal(p(0, 0), p(2e-6, 0))).toBe(false)
  expect(GeoPoint.equal(p(0, 0), p(2e-6, 0), 0.01)).toBe(true)
  expect(GeoPoint.equal(undefined, p(0, 0))).toBe(false)
  expect(GeoPoint.equal(p(Number.NaN, 0), p(Number.NaN, 0))).toBe(false)
})

describe('slope-intercept lines', () => {
  // The first two ends are both 5e-4 off the vertical, yet only the longer line counts as
  // vertical: the size of the offset alone does not decide.
  test.each([
    { to: p(5e-4, 5), expected: { k: Infinity, x: 0 } },
    { to: p(5e-4, 0.05), expected: { k: expect.closeTo(100, 9), b: 0 } },
    { to: p(0.05, 5e-4), expected: { k: expect.closeTo(0.01, 9), b: 0 } },
  ])('through the origin and ($to.x, $to.y)', ({ to, expected }) => {
    expect(GeoPoint.getLine(p(0, 0), to)).toMatchObject(expected)
  })

  test('a line taken for horizontal still passes through its first point', () => {
    // The true slope of 9e-4 would give an intercept near -895 at x = 1e6. Once the slope is
    // flattened to 0, the intercept has to be the first point's own y.
    expect(GeoPoint.getLine(p(1e6, 5), p(1e6 + 1, 5 + 9e-4))).toMatchObject({ k: 0, b: 5 })
  })

  test('perpendiculars and crossings', () => {
    expect(GeoPoint.getVerticalLine(p(0, 0), p(9, 0), p(3, 4))).toMatchObject({ k: -Infinity, x: 3 })
    expect(GeoPoint.getVerticalLine(p(0, 0), p(0, 9), p(3, 4))).toEqual({ k: 0, b: 4 })
    // A vertical line is located by `x`, since its `b` says nothing. Infinite slopes of opposite
    // sign still count as parallel, and the crossing with y = x + 1 is at 3 + 1 = 4.
    const vertical = { k: Infinity, b: 0, x: 3 }
    expect(GeoPoint.getTwoLineIntersectPoint(vertical, { k: -Infinity, b: 0, x: 5 })).toBeNull()
    expect(GeoPoint.getTwoLineIntersectPoint(vertical, { k: 1, b: 1 })).toEqual(p(3, 4))
  })
})

test.each([
  { line: [p(0, 10), p(20, 10)], base: p(7, 10.05), expected: p(7, 10.05) },
  { line: [p(0, 10), p(20, 10)], base: p(7, 10.2), expected: undefined },
  { line: [p(3, 0), p(3, 20)], base: p(7, 5), expected: p(3, 5) },
  { line: [p(0, 0), p(20, 10)], base: p(7, 5), expected: p(10, 5) },
])('the point of $line.0 – $line.1 at the height $base.y', ({ line, base, expected }) => {
  expect(GeoPoint.getPointInLineWhereY(line[0], line[1], base)).toEqual(expected)
})

test('boxes and rectangles with their tolerance', () => {
  expect(GeoPoint.checkPointBetweenTwoPoint(p(0, 0), p(10, 0), p(10.05, 0.05))).toBe(true)
  expect(GeoPoint.checkPointBetweenTwoPoint(p(0, 0), p(10, 0), p(10.05, 0.05), 0.01)).toBe(false)
  // `y` is the upper edge, so this covers y from 0 to 10. With both sizes negative it covers x
  // from -5 to 0 and y from 10 to 20.
  const rect = { x: 0, y: 10, width: 5, height: 10 }
  expect([p(5, 0), p(0, 10), p(5.1, 5)].map((q) => GeoPoint.isPointInRect(q, rect))).toEqual([true, true, false])
  expect(GeoPoint.isPointInRect(p(-2, 12), { ...rect, width: -5, height: -10 })).toBe(true)
  // Turned by a quarter about its corner it reaches to the right and up.
  expect([p(9, 14), p(4, 5)].map((q) => GeoPoint.isPointInRect(q, { ...rect, angle: Math.PI / 2 }))).toEqual([
    true,
    false,
  ])
})

test('horizontal and vertical within 0.01 degrees', () => {
  // The offset of 0.1 is far above the distance tolerance, so the angle decides: about 0.0057
  // degrees here, against 0.057 in the next case.
  expect(GeoPoint.isHorizontal(p(0, 0), p(-1000, 0.1))).toBe(true)
  expect(GeoPoint.isHorizontal(p(0, 0), p(1000, 1))).toBe(false)
  expect(GeoPoint.isVertical(p(0, 0), p(0.1, 1000))).toBe(true)
})

describe('choosing points', () => {
  const pair = [p(1, 0), p(-1, 0)]

  test('the first or the last of equals', () => {
    expect(GeoPoint.getNearestPoint(pair, p(0, 0))).toBe(pair[0])
    // Both points are at distance 1. This method lets a later equal replace the earlier one,
    // whereas `getNearestPoint` keeps the first.
    expect(GeoPoint.getExtremeDisPoint(pair, p(0, 0))).toBe(pair[1])
    expect(GeoPoint.getExtremeDisPoint(pair, p(0.5, 0), false)).toBe(pair[1])
    const square = [p(0, 0), p(1, 0), p(1, 1), p(0, 1)]
    // Both diagonals have squared length 2, and the later pair wins the tie. `findClosestPoints`
    // keeps the earlier pair instead.
    expect(GeoPoint.getTwoFarthestPoints(square)).toEqual([p(1, 0), p(0, 1)])
    expect(GeoPoint.findClosestPoints(square, [p(2, 0), p(2, 1)])).toEqual([p(1, 0), p(2, 0)])
    expect(GeoPoint.findClosestPoints([], square)).toEqual([])
  })

  test('by distance, by foot, without repetition', () => {
    expect(GeoPoint.sortArrayByDistance([p(2, 0), p(0, 1), p(1, 0)], p(0, 0))).toEqual([p(0, 1), p(1, 0), p(2, 0)])
    const points = [p(0, 0), p(10, 0), p(6, 1)]
    // Distances are measured from the foot (7, 0), not from the cursor: squared they are 49, 9 and
    // 2, so the third point is nearest and the first farthest.
    expect(GeoPoint.getMinDistancePos(p(7, 50), points)).toBe(points[2])
    expect(GeoPoint.getMinDistancePos(p(7, 50), points, true)).toBe(points[0])
    expect(GeoPoint.getUniqPoints([p(0, 0), p(1, 0), p(5e-7, 0)])).toEqual([p(0, 0), p(1, 0)])
  })

  test('extreme points keep an entry that is extreme already', () => {
    // Slots 0 to 3 stand for left, lowest, right and highest. Left and right are in place already,
    // while the other two must change places.
    const tips = [p(0, 0), p(1, 1), p(2, 0), p(1, -1)]
    expect(GeoPoint.getExtremePoints(tips)).toEqual([p(0, 0), p(1, -1), p(2, 0), p(1, 1)])
  })
})

test('angles', () => {
  // The cross product with the x axis is negative, so the quarter turn is subtracted from a full
  // one.
  expect(GeoPoint.getSweepAngle(p(0, -1))).toBeCloseTo((3 * Math.PI) / 2, 9)
  expect(GeoPoint.getSweepAngle(p(1, 0))).toBe(0)
  expect(GeoPoint.angle(p(0, 0), p(-1, 0))).toBe(180)
  expect(GeoPoint.getThreePointAngle(p(0, 0), p(1, 0), p(0, -3))).toBeCloseTo(Math.PI / 2)
  // The sides measure 3 and 1, so the bisector divides the opposite side at 3/4 of the way from
  // (3, 0) to (0, 1).
  expect(GeoPoint.angularBisector(p(0, 0), p(3, 0), p(0, 1))).toEqual(close(p(0.75, 0.75)))
})

test('points at a distance', () => {
  expect(GeoPoint.pointInArcMoveLength(p(0, 0), p(1, 0), 1, Math.PI / 2, false)).toEqual(close(p(0, 1)))
  expect(GeoPoint.pointInArcMoveLength(p(0, 0), p(1, 0), 1, Math.PI / 2, true)).toEqual(close(p(0, -1)))
  expect(GeoPoint.getPointInLineWithLengthSymbol(p(1, 1), p(4, 5), -5)).toEqual(close(p(-2, -3)))
  // The foot (7, 0) lies 3 before the second point, so the result lies 3 beyond it.
  expect(GeoPoint.getDropFeetInPositiveDirection(p(0, 0), p(10, 0), p(7, 5))).toEqual(p(13, 0))
  // Half of 4 on either side of (5, 0) gives (7, 0) and (3, 0); the former is farther from the
  // reference.
  expect(GeoPoint.getFarOnePointByTwoPoint(p(10, 0), p(0, 0), p(5, 0), 4, p(0, 9))).toEqual(p(7, 0))
  expect(GeoPoint.paramPoint(p(2, 0), p(2, 8), 0.25)).toMatchObject(p(2, 2))
})

test('the parallel snap reaches as far as its tolerance', () => {
  const snap = (tol: number) => GeoPoint.getPosWithParallelSnap(p(0, 0), p(10, 0), p(3, 5), p(9, 6), tol)
  expect(snap(2)).toEqual({ snapPos: p(9, 5), minDist: 1 })
  // The distance is exactly 1, and the limit itself no longer snaps.
  expect(snap(1)).toBeUndefined()
})

test('changes in place and copies', () => {
  const point = new GeoPoint(2, 0)
  expect(point.rotateWithPoint(Math.PI / 2, p(1, 0))).toBe(point)
  expect(point).toMatchObject(close(p(1, 1)))
  const marked = { x: 1, y: 1, u: 0.5 }
  // The copy keeps extra fields such as `u`, and the source stays untouched; `scale` below changes
  // its argument.
  expect(GeoPoint.translate(marked, p(1, 2), true)).toEqual({ x: 2, y: 3, u: 0.5 })
  expect(marked.x).toBe(1)
  expect(GeoPoint.scale(marked, p(0, 0), 3)).toBe(marked)
  expect(marked).toEqual({ x: 3, y: 3, u: 0.5 })
  const buffer = new Float32Array([1, 2, 9, 3, 4, 9])
  // With a stride of 3 the third number of each group is skipped, so both nines survive.
  GeoPoint.transformBuffer(buffer, { a: 2, b: 0, c: 0, d: 2, tx: 1, ty: 0 }, 3)
  expect([...buffer]).toEqual([3, 4, 9, 7, 8, 9])
})

test('a point meets the curves that it lies on', () => {
  const point = new GeoPoint(5, 0)
  expect(point.intersectWith(new GeoLine(p(0, 0), p(10, 0)))).toEqual([p(5, 0)])
  expect(point.intersectWith(new GeoLine(p(0, 0), p(4, 0)))).toEqual([])
  expect(point.intersectWith(new GeoLine(p(0, 0), p(4, 0)), { extended: true })).toEqual([p(5, 0)])
  expect(point.intersectWith(new GeoCircle(0, 0, 5))).toEqual([p(5, 0)])
  expect(point.isIntersectedWith({ x: 5, y: 1, width: 4, height: 4 })).toBe(true)
  // The rectangle now spans x from 4 to 8 and y from -3 to 1. The point is inside, but only the
  // outline counts.
  expect(point.isIntersectedWith({ x: 4, y: 1, width: 4, height: 4 })).toBe(false)
})
