/*
 * Checks the geometry of straight segments: their slope and general forms, points on and beside
 * them, crossings, overlaps, distances, offsets, hatch hits and trimming, and then rectangles.
 * Inputs come from the small builders at the top, and many cases reuse one horizontal segment of
 * length 10, so expected values can be worked out by hand. Tables put one case per row, with
 * inputs just inside or just outside a tolerance where a limit matters. Plain points are compared
 * exactly; results that pass through a root or a sine are compared to nine decimals.
 */
import { describe, expect, test } from 'vitest'
import { GeoArc } from '../arc/arc.ts'
import { GeoComparison } from '../curve/comparison.ts'
import { GeoLine } from './line.ts'
import { GeoRect } from '../polygon/rect.ts'
import type { Point } from '../base/types.ts'

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number) => new GeoLine(p(x1, y1), p(x2, y2))
/**
 * Builds an expected point whose coordinates may differ by less than 5e-10, for results that
 * rounding keeps from being exact.
 */
const close = ({ x, y }: Point) => ({ x: expect.closeTo(x, 9), y: expect.closeTo(y, 9) })
const base = line(0, 0, 10, 0)
/**
 * The rows at 0.9 and 1.1 times this value enclose the default tolerance of isPtOn, so changing
 * that default breaks them.
 */
const tol = 1e-6

describe('forms of a line', () => {
  test.each([
    { from: p(3, 2), to: p(3 + tol / 2, 12), expected: { k: Infinity, x: 3 } },
    { from: p(3, 2), to: p(1003, 2 + tol / 2), expected: { k: 0, b: 2 } },
    { from: p(0, 0), to: p(tol / 2, 50 * tol), expected: { k: expect.closeTo(100, 6) } },
  ])('slope and intercept from ($from.x, $from.y) to ($to.x, $to.y)', ({ from, to, expected }) => {
    // Matching only the listed fields lets a row leave out an intercept. The first and third rows
    // both run 5e-7 in x, but only the first, which rises by 10, counts as vertical. The third
    // rises 5e-5 and must keep its slope of 5e-5 / 5e-7 = 100.
    expect(GeoLine.getLine(from, to)).toMatchObject(expected)
  })

  test('general form', () => {
    // The form is ax + by + c = 0, so y = 5 becomes 0, 1, -5. A sloping line carries its slope in
    // a and -1 in b, as in 2x - y = 0 below.
    expect(GeoLine.getNormalLine(p(0, 5), p(7, 5))).toEqual({ a: 0, b: 1, c: -5 })
    expect(GeoLine.getNormalLine(p(2, 0), p(2, 9))).toEqual({ a: 1, b: 0, c: -2 })
    expect(GeoLine.getNormalLine(p(0, 0), p(1, 2))).toEqual({ a: 2, b: -1, c: 0 })
    // The angle is in degrees: 270 through (1, 1) is the vertical x - 1 = 0.
    expect(GeoLine.normalLine(1, 1, 270)).toEqual({ a: 1, b: 0, c: -1 })
    expect(GeoLine.normalLine(0, 3, 45)).toEqual({ a: expect.closeTo(1), b: -1, c: 3 })
    expect(GeoLine.createFromGeneralFormLine({ a: 0, b: 2, c: -4 }).getEndPoints()).toEqual([p(0, 2), p(1, 2)])
    // x + y - 2 = 0 is drawn between its intercepts, (0, 2) and (2, 0).
    expect(GeoLine.createFromGeneralFormLine({ a: 1, b: 1, c: -2 }).getEndPoints()).toEqual([p(0, 2), p(2, 0)])
    // With c = 0 both intercepts fall on the origin, so a second point has to come from the slope.
    // Here it is (1, 0.5), and (4, 2) is reached only by extending.
    const through = GeoLine.createFromGeneralFormLine({ a: 1, b: -2, c: 0 })
    expect(through.getLength()).toBeGreaterThan(0)
    expect(through.isPtOn(p(4, 2), { extend: true })).toBe(true)
    const perpendicular = GeoLine.getPerpendicular(p(3, 4), { a: 1, b: 2, c: 7 })
    // The foot of (3, 4) on the perpendicular is (3, 4) itself, which proves that the
    // perpendicular passes through that point.
    expect(GeoLine.normalLineFeet(perpendicular, p(3, 4))).toEqual(close(p(3, 4)))
  })

  test.each([
    { g1: { k: Infinity, b: 0, x: 3 }, g2: { k: 1, b: 1 }, expected: p(3, 4) },
    { g1: { k: 2, b: 0 }, g2: { k: 2 + tol / 2, b: 1 }, expected: p(Number.NaN, Number.NaN) },
  ])('crossing of slopes $g1.k and $g2.k', ({ g1, g2, expected }) => {
    // The vertical at x = 3 meets y = x + 1 at height 4. Slopes that differ by half a tolerance
    // count as parallel and give NaN in both coordinates, which toEqual accepts as equal.
    expect(GeoLine.getIntersectPointFromOblique(g1, g2)).toEqual(expected)
  })
})

test('angles in degrees', () => {
  const to = [p(0, -5), p(-3, 0), p(1, -1), p(-1, 1), p(0, 0)]
  // The angle is unsigned, so straight down is 90 rather than -90 or 270, and two equal points
  // give 0.
  expect(to.map((q) => GeoLine.getTwoPointAngleWithX(p(0, 0), q))).toEqual(
    [90, 180, 45, 135, 0].map((a) => expect.closeTo(a)),
  )
  const clockwise = [p(0, -1), p(-1, 0), p(0, 1), p(1, 0)]
  // Here the sense of turning counts: with y pointing up, straight down comes first at 90 and
  // straight up at 270.
  expect(clockwise.map((q) => GeoLine.getTwoPointAngleWithXPositiveDirect(p(0, 0), q))).toEqual([90, 180, 270, 0])
})

describe('on the line', () => {
  test.each([
    { q: p(5, 0.9 * tol), on: true, extended: true },
    { q: p(5, 1.1 * tol), on: false, extended: false },
    { q: p(-1, 0), on: false, extended: true },
    { q: p(10, 0), on: true, extended: true },
  ])('($q.x, $q.y)', ({ q, on, extended }) => {
    expect(base.isPtOn(q)).toBe(on)
    expect(base.isPtOn(q, { extend: true })).toBe(extended)
    // A line passed as the second argument replaces the receiver, so the segment from (7, 7) to
    // (8, 8) has no influence.
    expect(line(7, 7, 8, 8).isPtOn(q, base, { extend: true })).toBe(extended)
  })

  test('segments hold their ends, segments without length nothing', () => {
    const inSegment = (q: Point, options?: object) => GeoLine.pointInLineSegment(p(0, 0), p(10, 0), q, options)
    // The option is called extended here, while isPtOn calls it extend.
    expect([inSegment(p(10 + tol / 2, 0)), inSegment(p(11, 0)), inSegment(p(11, 0), { extended: true })]).toEqual([
      true,
      false,
      true,
    ])
    // Two equal points give no direction. The test for the infinite line then accepts a point
    // elsewhere, while both segment tests refuse even the shared point itself.
    expect(GeoLine.pointInLine(p(1, 1), p(1, 1), p(5, 9))).toBe(true)
    expect(GeoLine.pointInLineSegment(p(1, 1), p(1, 1), p(1, 1))).toBe(false)
    expect(line(1, 1, 1, 1).isPtOn(p(1, 1))).toBe(false)
  })

  test('the position of a point', () => {
    // The position has to come from y here, since the line has no extent in x to divide by.
    expect(line(0, 0, 0, 10).pointParam(p(0, 5))).toBe(0.5)
    expect(() => base.pointParam(p(5, 5))).toThrow('The point is not on the line!')
  })
})

test('feet of perpendiculars', () => {
  // The computed foot (1e-7, 0) lies within the tolerance of the start, so the exact start is
  // returned. Below, a foot at 15 stays beyond the end at 10.
  expect(base.ptProjection(p(tol / 10, 3))).toEqual(p(0, 0))
  expect(base.ptProjection(p(15, 3))).toEqual(p(15, 0))
  // Half a millimetre beside the start of a long wall is not the start.
  expect(line(0, 0, 1e6, 0).ptProjection(p(0.5, 3))).toEqual(close(p(0.5, 0)))
  // A foot off the segment comes with the nearer end, from which the line would be extended. A
  // foot on the segment has no such entry.
  expect(base.getPerpendicularPointAndExtendLine(p(15, 3))).toEqual({ point: p(15, 0), start: p(10, 0) })
  expect(base.getPerpendicularPointAndExtendLine(p(-4, 1))).toEqual({ point: p(-4, 0), start: p(0, 0) })
  expect(base.getPerpendicularPointAndExtendLine(p(4, 1))).toEqual({ point: p(4, 0) })
  // The nearest point stops at the end (10, 0); from there to (13, 4) is 3 across and 4 up, hence
  // 5.
  expect(base.getNearest(p(13, 4))).toEqual({ snapPos: p(10, 0), minDist: 5 })
})

test('points at a distance', () => {
  const within = (d: number) => GeoLine.getPointInLineSegmentWithLength(p(0, 0), p(10, 0), d)
  // The distance counts back from the second point: 4 gives 10 - 4 = 6. A distance longer than the
  // segment goes outwards instead, 10 + 12 = 22.
  expect([within(4), within(12), within(0)]).toEqual([p(6, 0), p(22, 0), p(10, 0)])
  expect(GeoLine.getPointInLineWithLength(p(0, 0), p(10, 0), 3, { notInLine: true })).toEqual(p(-3, 0))
  const pair = (x: number, y: number, length: number) =>
    GeoLine.getVerticalLineTwoPoints(p(0, 0), p(x, y), p(0, 0), length)
  // The length is shared between both sides, 2 each. The first point has the lower x, or the lower
  // y when x is equal, which is not the left in each case: seen along (0, -9), the left is (2, 0).
  expect(pair(0, -9, 4)).toEqual([p(-2, 0), p(2, 0)])
  expect(pair(-9, 0, 4)).toEqual([p(0, -2), p(0, 2)])
  expect(pair(1, 1, 2)).toEqual([close(p(-Math.SQRT1_2, Math.SQRT1_2)), close(p(Math.SQRT1_2, -Math.SQRT1_2))])
  // Dividing into 3 parts gives the 2 inner points without the ends.
  expect(GeoLine.getEqualPoints(p(0, 0), p(9, 3), 3)).toEqual([close(p(3, 1)), close(p(6, 2))])
  // Half of 2√2 is √2, which is one step in x and one in y at slope 1.
  expect(GeoLine.getLineTwoPoints({ k: 1, b: 0 }, p(2, 2), Math.SQRT2 * 2)).toEqual([close(p(3, 3)), close(p(1, 1))])
})

describe('two lines', () => {
  test.each([
    { other: line(5, -5, 5, 5), met: [p(5, 0)], extended: [p(5, 0)] },
    { other: line(5, 1, 5, 5), met: null, extended: [p(5, 0)] },
    { other: line(10, 0, 10, 5), met: [p(10, 0)], extended: [p(10, 0)] },
    { other: line(0, 3, 10, 3), met: null, extended: null },
  ])('crossing $other.p1 – $other.p2', ({ other, met, extended }) => {
    // The second row misses the base by 1 and meets it only when extended; the parallel row gives
    // null both ways. Touching an end counts as meeting.
    expect(base.lineIntersection(other)).toEqual(met)
    expect(base.lineIntersection(other, { extended: true })).toEqual(extended)
  })

  test('a crossing has its position on both', () => {
    // p1 and p2 are positions along each line, not points: 4 of 10 is 0.4, and the middle of the
    // other is 0.5.
    expect(GeoLine.intersect(base, line(4, -1, 4, 1))).toEqual({ point: p(4, 0), p1: 0.4, p2: 0.5 })
    expect(GeoLine.intersect(base, line(0, 1, 10, 1), { extend: true })).toBeUndefined()
  })

  test.each([
    { l1: base, l2: line(10, 0, 20, 0), overlaps: false, shares: false, at: p(10, 0) },
    { l1: base, l2: line(5, 0, 20, 0), overlaps: true, shares: true, at: null },
    { l1: line(0, 0, 5, 0), l2: line(5, 0, 2, 0), overlaps: true, shares: true, at: null },
    { l1: base, l2: line(5, 1, 20, 1), overlaps: false, shares: false, at: null },
  ])('overlap of $l1.p1 – $l1.p2 and $l2.p1 – $l2.p2', ({ l1, l2, overlaps, shares, at }) => {
    // Lines that share just an end, running on from 10 to 20, are joined and do not overlap. In
    // the third row the second line folds back from 5 to 2, so the shared end is no joint.
    expect(GeoLine.isOverlap(l1, l2)).toBe(overlaps)
    expect(GeoLine.hasOverlap(l1, l2)).toBe(shares)
    expect(GeoLine.twoParallelLineConnectPoint(l1, l2)).toEqual(at)
  })

  test('where overlapping lines are split', () => {
    expect(line(2, 0, 4, 0).overlapLineIntersect(base)).toEqual([p(2, 0), p(4, 0)])
    expect(base.overlapLineIntersect(line(2, 0, 4, 0))).toEqual([p(2, 0), p(4, 0)])
    // With a partial overlap all four ends come back, the receiver's first, not sorted along the
    // line.
    expect(line(0, 0, 5, 0).overlapLineIntersect(line(3, 0, 8, 0))).toEqual([p(0, 0), p(5, 0), p(3, 0), p(8, 0)])
  })

  test('the shortest distance', () => {
    expect(GeoLine.countLineAndLineMinLen(p(0, 0), p(10, 0), p(0, 3), p(10, 3))).toBe(3)
    expect(GeoLine.countLineAndLineMinLen(p(0, 0), p(10, 0), p(5, -3), p(5, 3))).toBe(0)
    // This is the half with x of 0 or more. From x = -2 the nearest places are therefore its ends,
    // at distance 2, where a full circle would give 1.
    const half = new GeoArc(p(0, -1), p(0, 1), 1, false, false)
    expect(GeoLine.getMinLenThatLineToArc(line(2, 0, 5, 0), half)).toBeCloseTo(1)
    expect(GeoLine.getMinLenThatLineToArc(line(3, -9, 3, 9), half)).toBeCloseTo(2)
    expect(GeoLine.getMinLenThatLineToArc(line(-2, -9, -2, 9), half)).toBeCloseTo(2)
  })

  test('collinear and parallel within a tolerance', () => {
    expect(GeoLine.isCollinear(base, line(20, 50, 30, 60))).toBe(false)
    // The tolerance is a distance: the other line's ends lie 50 and 60 away, so 100 accepts it
    // although it leans at 45 degrees.
    expect(GeoLine.isCollinear(base, line(20, 50, 30, 60), 100)).toBe(true)
    // The lean is 0.1 over 1000, or 1e-4, which 0.01 accepts and the default refuses.
    expect(GeoLine.isParallel(base, line(0, 0, 1000, 0.1), 0.01)).toBe(true)
    expect(GeoLine.isParallel(base, line(0, 0, 1000, 0.1))).toBe(false)
    expect(GeoLine.isVertical(base, line(3, 0, 3, 4))).toBe(true)
    // Equality ignores the direction in which a line is drawn.
    expect(GeoComparison.lineEqual(base, line(10, 0, 0, 0))).toBe(true)
  })
})

test('offsets go to the left', () => {
  expect([base.getPos(2), base.getPos(-2)]).toEqual([p(0, 2), p(0, -2)])
  expect(base.getOffsetCurves(2).getEndPoints()).toEqual([p(0, 2), p(10, 2)])
  expect(line(1, 1, 1, 1).getOffsetCurves(2).getEndPoints()).toEqual([p(1, 1), p(1, 1)])
  expect([base.getOffsetPlusOrMinus(p(5, 3)), base.getOffsetPlusOrMinus(p(5, -3))]).toEqual([true, false])
  // Reversing the line swaps its sides, so the point that was on the left is now on the right.
  expect(line(10, 0, 0, 0).getOffsetPlusOrMinus(p(5, 3))).toBe(false)
})

test.each([
  { tangent: p(0, 1), end: p(2, 0), center: p(1, 0) },
  { tangent: p(1, 0), end: p(0, 2), center: p(0, 1) },
  { tangent: p(1, 1), end: p(0, 0), center: p(0, 0) },
])('centre of the arc along ($tangent.x, $tangent.y) to ($end.x, $end.y)', ({ tangent, end, center }) => {
  // The centre lies at right angles to the tangent and equally far from start and end: for an
  // upward tangent and an end at (2, 0) that is (1, 0). Equal start and end give that point
  // itself.
  expect(GeoLine.getArcCenterByTangent(p(0, 0), tangent, p(0, 0), end)).toEqual(close(center))
})

test('a tolerance takes a line near an axis for parallel to it', () => {
  const [start, leaning] = [p(0, 0), p(0.05, 1)]
  expect(GeoLine.getArcCenterByTangent(start, leaning, start, p(2, 0), { tol: 0.1 })).toEqual(close(p(1, 0)))
  // At the default tolerance the lean counts: the centre must lie along (1, -0.05), which is
  // perpendicular to (0.05, 1).
  expect(GeoLine.getArcCenterByTangent(start, leaning, start, p(2, 0)).y).toBeCloseTo(-0.05, 9)
  // Straight across to the place of the line at that height, or at right angles to the line.
  expect(GeoLine.countDistancePointToLine(start, leaning, p(3, 20), { tol: 0.1 })).toBeCloseTo(2, 9)
  expect(GeoLine.countDistancePointToLine(start, leaning, p(3, 20))).toBeCloseTo(2 / Math.hypot(0.05, 1), 9)
  expect(GeoLine.countDistancePointToLine(start, start, p(3, 4))).toBe(0)
})

test.each([
  { edge: line(0, -1, 0, 1), points: [p(0, 0)], nextPoints: [null] },
  { edge: line(0, 0, 0, 1), points: [p(0, 0)], nextPoints: [p(0, 1)] },
  { edge: line(-2, 0, 2, 0), points: [p(-2, 0), p(2, 0)], nextPoints: [p(2, 0), p(-2, 0)] },
  { edge: line(-5, -1, -5, 1), points: [p(-5, -1)], nextPoints: [null] },
])('the hatch test line crosses $edge.p1 – $edge.p2', ({ edge, points, nextPoints }) => {
  // A crossing inside an edge has no next point, while one at a corner names the edge's other end.
  // An edge along the test line lists both ends, and an edge holding the tested point answers with
  // its own start.
  expect(edge.getHatchXLineIntersect(line(-5, 0, 5, 0))).toEqual({ points, nextPoints })
})

describe('trimming', () => {
  test('the piece around the pick', () => {
    const cuts = [p(3, 0), p(7, 0)]
    expect(base.getTrimTwoPoints(p(5, 0), cuts)).toEqual(cuts)
    expect(base.getTrimTwoPoints(p(9, 0), cuts)).toEqual([p(7, 0), p(10, 0)])
    // Without crossings nothing is offered for trimming, unless quick mode asks for the whole
    // line.
    expect(base.getTrimTwoPoints(p(9, 0), [])).toEqual([])
    expect(base.getTrimTwoPoints(p(9, 0), [], true)).toEqual([p(0, 0), p(10, 0)])
  })

  test('what remains', () => {
    const rest = (...spans: Parameters<GeoLine['getTrimResult']>[0]) =>
      base.getTrimResult(spans).map(({ attrs }) => [attrs.x1, attrs.x2])
    // The spans are passed out of order, yet the remains run along the line, and no empty piece
    // appears before the span that begins at the start.
    expect(rest([p(7, 0), p(8, 0)], [p(0, 0), p(3, 0)])).toEqual([
      [3, 7],
      [8, 10],
    ])
    // Two bare points form one span, here from 3 to the end.
    expect(rest(p(3, 0), p(10, 0))).toEqual([[0, 3]])
  })
})

describe('rectangles', () => {
  // x and y name the upper left corner, so the rectangle reaches from y = 10 down to 0.
  const rect = { x: 0, y: 10, width: 4, height: 10 }

  test('only their outline is met', () => {
    expect(line(1, 1, 2, 2).isIntersectedWith(rect)).toBe(false)
    expect(line(1, 1, 5, 2).isIntersectedWith(rect)).toBe(true)
    expect(line(0, 1, 0, 1).isIntersectedWith(rect)).toBe(false)
    expect(GeoRect.intersectPoints(rect, [p(1, 1), p(2, 1), p(2, 2), p(1, 2)])).toBe(false)
  })

  test('corners', () => {
    expect(GeoRect.toPoints(rect)).toEqual([p(0, 10), p(0, 0), p(4, 0), p(4, 10)])
    // The angle is in radians, counterclockwise about the corner (x, y): (0, 0) lies 10 below that
    // corner and turns to 10 right of it, (10, 10).
    const turned = GeoRect.toPoints({ ...rect, angle: Math.PI / 2 })
    expect(turned).toEqual([p(0, 10), p(10, 10), p(10, 14), p(0, 14)].map(close))
    // The ring repeats its first point at the end. With a matrix given, here the identity, the
    // rectangle's own angle of 1 has no effect.
    const ring = GeoRect.getAllPoints({ ...rect, angle: 1 }, { a: 1, b: 0, c: 0, d: 1, tx: 0, ty: 0 })
    expect(ring).toEqual([p(0, 0), p(0, 10), p(4, 10), p(4, 0), p(0, 0)])
  })

  test.each([
    { corners: [p(4, 0), p(0, 10), p(4, 10), p(0, 0)], expected: { ...rect, angle: 0 } },
    {
      corners: [p(0, 0), p(1, 1), p(2, 0), p(1, -1)],
      expected: {
        x: 0,
        y: 0,
        width: expect.closeTo(Math.SQRT2),
        height: expect.closeTo(Math.SQRT2),
        angle: Math.PI / 4,
      },
    },
    {
      // Stands on its tip, so two corners share their x.
      corners: [p(1, 1), p(2, 0), p(1, -1), p(0, 0)],
      expected: {
        x: 0,
        y: 0,
        width: expect.closeTo(Math.SQRT2),
        height: expect.closeTo(Math.SQRT2),
        angle: Math.PI / 4,
      },
    },
  ])('from the corners $corners', ({ corners, expected }) => {
    // The corners may come in any order. For the square on its tip the leftmost corner becomes x
    // and y, and the width runs up to the right at 45 degrees.
    expect(GeoRect.getRectByFourPoints(corners)).toEqual(expected)
  })

  test('from opposite corners and by moving', () => {
    const upright = { x: 2, y: 4, width: 3, height: 3, angle: 0 }
    // An angle as small as 5e-7 is set to 0, and the two corners need not include the upper left
    // one.
    expect(GeoRect.getRectByTwoPoints(p(5, 1), p(2, 4), 5e-7)).toEqual(upright)
    const tilted = GeoRect.getRectByTwoPoints(p(0, 0), p(2, 0), Math.PI / 4)
    expect(GeoRect.toPoints(tilted)).toContainEqual(close(p(1, 1)))
    const flipped = { x: 0, y: 0, width: 2, height: 1, angle: Math.PI }
    // Moving changes the rectangle in place and returns the same object. Even a move by nothing
    // rewrites a half turn as an upright rectangle, whose upper left corner is then (-2, 1).
    expect(GeoRect.translate(flipped, p(0, 0))).toBe(flipped)
    expect(flipped).toEqual({ ...close(p(-2, 1)), width: expect.closeTo(2), height: expect.closeTo(1), angle: 0 })
  })

  test('containment', () => {
    expect(GeoRect.rectContainPolygon(rect, [p(1, 1), p(3, 9)])).toBe(true)
    expect(GeoRect.rectContainPolygon(rect, [p(1, 1), p(5, 9)])).toBe(false)
    // An empty list of points counts as contained.
    expect(GeoRect.containPoints([p(0, 0), p(1, 0), p(0, 1)], [])).toBe(true)
  })
})
