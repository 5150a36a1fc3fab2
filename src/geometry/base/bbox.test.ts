/*
 * Checks the box functions on plain records and the behaviour of a `GeoBbox` as a closed outline
 * that can be measured, crossed and trimmed. Small helpers build the records and flatten points
 * into number lists, so an expectation pins the order of the points as well as their places.
 * Computed coordinates are mostly compared to nine decimals, copied bounds exactly. The trimming
 * cases feed the span found for a pick into the call that returns what remains.
 */
import { describe, expect, test } from 'vitest'
import { GeoBbox } from './bbox.ts'
import { GeoCircle } from '../arc/circle.ts'
import { GeoLine } from '../line/line.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import type { Bbox, Point } from './types.ts'

const box = (minX: number, minY: number, maxX: number, maxY: number): Bbox => ({ minX, minY, maxX, maxY })

/**
 * An undefined `actual` throws at the first key, so a missing box fails the test too.
 */
function expectBox(actual: Bbox | undefined, expected: Bbox) {
  for (const key of ['minX', 'minY', 'maxX', 'maxY'] as const) expect(actual![key]).toBeCloseTo(expected[key], 9)
}

describe('merging', () => {
  const good = box(5, 5, 10, 10)
  // An all-zero box widens the union only at index 0. The ray's 2e36 exceeds the limit of 1e36,
  // and NaN fails each comparison with it, so both are skipped even when they come first.
  test.each([
    { of: 'no boxes', boxes: [], expected: box(0, 0, 0, 0) },
    { of: 'a box and one without extent', boxes: [good, box(0, 0, 0, 0)], expected: good },
    { of: 'a point at the origin first', boxes: [box(0, 0, 0, 0), good], expected: box(0, 0, 10, 10) },
    { of: 'a box and a ray', boxes: [good, box(0, 0, 2e36, 1)], expected: good },
    { of: 'a ray first', boxes: [box(0, 0, 2e36, 1), good], expected: good },
    { of: 'a box that is no number first', boxes: [box(0, Number.NaN, 1, 1), good], expected: good },
    { of: 'a box that is no number later', boxes: [good, box(0, 0, Number.NaN, 1)], expected: good },
  ])('$of', ({ boxes, expected }) => {
    expect(GeoBbox.mergeBboxArray(boxes)).toEqual(expected)
  })
})

test('boxes that touch meet within the tolerance only, and share no area', () => {
  const left = box(0, 0, 10, 10)
  const right = box(10, 0, 20, 10)
  expect(GeoBbox.isIntersected(left, right)).toBe(true)
  // With tolerance 0 the comparisons are strict: 10 < 10 fails, so the shared edge no longer
  // counts.
  expect(GeoBbox.isIntersected(left, right, 0)).toBe(false)
  expect(GeoBbox.getIntersection(left, right)).toBeUndefined()
  expect(GeoBbox.isIntersected(left, box(2, 2, 3, 3), 0)).toBe(true)
  // Neither end of 0..10 lies within 2..3, so only the clause for a range that covers the other
  // one can answer here.
  expect(GeoBbox.isIntersected(box(2, 2, 3, 3), left, 0)).toBe(true)
  expect(GeoBbox.isIntersected(left, box(2, 11, 3, 12))).toBe(false)
})

test('the sensing area of a thin entity has some height, and the cached box stays as it was', () => {
  // Balancing a box writes to its argument; freezing makes such a write throw if the source box
  // were ever passed on directly.
  const thin = Object.freeze(box(0, 0, 100, 0))
  // Half the width is 50 · 1.05 + 1 = 53.5 about x = 50. The height of 2 is below 0.2 · 107 =
  // 21.4, hence 10.7 to either side.
  expectBox(GeoBbox.modifyBBox(thin, 1.05, 1, 0.2), box(-3.5, -10.7, 103.5, 10.7))
  expectBox(
    GeoBbox.modifyBBox(() => thin, 1.05, 1),
    box(-3.5, -1, 103.5, 1),
  )
  expect(GeoBbox.modifyBBox(undefined, 1, 1)).toBeUndefined()
  expectBox(GeoBbox.adjustBoundingBox(box(0, 0, 10, 0)), box(0, -1, 10, 1))
  expectBox(GeoBbox.adjustBoundingBox(box(0, 0, 4, 4)), box(0, 0, 4, 4))
})

test('moving scales first, then turns, then shifts', () => {
  // The quarter turn maps (x, y) to (-y, x), giving x from -1 to 0 and y from 0 to 2, before 10 is
  // added to x.
  expectBox(GeoBbox.translateBbox(box(0, 0, 2, 1), { x: 10, y: 0 }, 1, 1, 90), box(9, 0, 10, 2))
  // Scaling gives 6 by 1 below the x axis, which the turn stands upright. Turning first would
  // stretch the other side.
  expectBox(GeoBbox.translateBbox(box(0, 0, 2, 1), { x: 0, y: 0 }, 3, -1, 90), box(0, 0, 1, 6))
})

// The top and bottom sides exclude their ends, so a diagonal yields each corner once and a line
// along the left side yields nothing.
test.each([
  { of: 'horizontal', start: { x: 0, y: 5 }, angle: 0, expected: [0, 5, 10, 5] },
  { of: 'through two corners', start: { x: 0, y: 0 }, angle: 45, expected: [0, 0, 10, 10] },
  { of: 'vertical inside', start: { x: 4, y: 50 }, angle: 270, expected: [4, 0, 4, 10] },
  { of: 'along the left side', start: { x: 0, y: 3 }, angle: 90, expected: [] },
  { of: 'beside', start: { x: 0, y: 11 }, angle: 180, expected: [] },
])('line $of against a box', ({ start, angle, expected }) => {
  const found = GeoBbox.countLineBboxIntersect(start, angle, box(0, 0, 10, 10)).flatMap(({ x, y }) => [x, y])
  expect(found).toHaveLength(expected.length)
  found.forEach((value, i) => {
    expect(value).toBeCloseTo(expected[i], 9)
  })
})

test('a turned box turns about its top left corner', () => {
  const turned = new GeoBbox(0, 0, 2, 1, Math.PI / 2)
  // The pivot is (0, 1): the corner (2, 0) lies at (2, -1) from it, turns to (1, 2) and lands on
  // (1, 3). The first corner closes the list.
  const expected = [0, 1, 1, 1, 1, 3, 0, 3, 0, 1]
  turned
    .getPoints()
    .flatMap(({ x, y }) => [x, y])
    .forEach((value, i) => {
      expect(value).toBeCloseTo(expected[i], 9)
    })
  expectBox(turned.getBbox(), box(0, 1, 1, 3))
})

test('rectangles and boxes of points', () => {
  expect(GeoBbox.rectToBbox(GeoBbox.bboxToRect(box(1, 2, 5, 4)))).toEqual(box(1, 2, 5, 4))
  expect(GeoBbox.countPointsBbox([])).toEqual(box(0, 0, 0, 0))
  // Unlike the zero box above, the inverted one leaves a union by minima and maxima unchanged.
  expect(GeoBbox.getBboxFromPoints([])).toEqual(box(Infinity, Infinity, -Infinity, -Infinity))
  expect(GeoBbox.isPointInBbox(box(0, 0, 10, 0), { x: 5, y: 0 })).toBe(true)
  const sample = GeoBbox.bboxToManyPoints(box(0, 0, 10, 10))
  expect(sample).toHaveLength(8)
  // The radius is 0.2 of the diagonal 10·√2, that is 2·√2; index 2 lies a quarter turn further.
  expect(sample[0].x).toBeCloseTo(5 + 2 * Math.SQRT2)
  expect(sample[2].y).toBeCloseTo(5 + 2 * Math.SQRT2)
})

const p = (x: number, y: number): Point => ({ x, y })

function expectPoints(actual: readonly Point[], ...expected: number[]) {
  const flat = actual.flatMap(({ x, y }) => [x, y])
  expect(flat).toHaveLength(expected.length)
  flat.forEach((value, i) => {
    expect(value).toBeCloseTo(expected[i], 9)
  })
}

describe('a box as a geometry', () => {
  const square = new GeoBbox(0, 0, 10, 10)

  // At (-3, -4) the gaps are 3 and 4 and the smaller one is reported, not the true distance 5.
  // Inside, the distance is that to the closest side.
  test.each([
    { at: p(-3, 5), snapPos: p(0, 5), minDist: 3 },
    { at: p(-3, -4), snapPos: p(0, 0), minDist: 3 },
    { at: p(2, 5), snapPos: p(2, 5), minDist: 2 },
    { at: p(0, 5), snapPos: p(0, 5), minDist: 0 },
  ])('nearest to $at', ({ at, snapPos, minDist }) => {
    expect(square.getNearest(at)).toEqual({ snapPos, minDist, minIndex: undefined })
  })

  test('shares of its area', () => {
    expect(square.overlapAreaRatio(box(5, 0, 15, 10))).toBe(0.5)
    expect(square.overlapAreaRatio(box(0, 8, 10, 9))).toBe(0.1)
    expect(square.overlapAreaRatio(box(10, 0, 15, 10))).toBe(0)
    expect(square.overlapAreaRatioOfSelf([p(0, 0), p(10, 0), p(0, 10)])).toBeCloseTo(0.5)
    expect(square.overlapAreaRatioOfSelf([p(-1, -1), p(-1, 20), p(20, 20), p(20, -1)])).toBeCloseTo(1)
    expect(square.overlapAreaRatioOfSelf([p(20, 0), p(30, 0), p(20, 9)])).toBe(0)
  })

  test('crossings with its sides', () => {
    // The line passes through the corner (0, 0), which the left and the bottom side each report.
    expectPoints(square.segmentIntersection(new GeoLine(p(-5, 5), p(5, -5))), 0, 0, 0, 0)
    expectPoints(square.intersectWith(new GeoCircle(10, 5, 2)), 10, 3, 10, 7)
    expectPoints(square.intersectWith(GeoPolyline.fromPoints([p(5, 5), p(5, 20), p(15, 20)])), 5, 10)
    expect(square.isPtOn(p(10, 4))).toBe(true)
    expect(square.isPtOn(p(9, 4))).toBe(false)
  })

  test('inside a lasso, or only its corners', () => {
    const lasso = (...xy: number[]) =>
      GeoPolyline.fromPoints(
        Array.from({ length: xy.length / 2 }, (_, i) => p(xy[2 * i], xy[2 * i + 1])),
        true,
      )
    // The slanted side runs along x + y = 26 - 5 = 21, so the corner (10, 10) with its sum of 20
    // is just inside.
    expect(GeoBbox.isBboxInPolyline(square, lasso(-5, -5, 26, -5, -5, 26))).toBe(true)
    // The vertex (5, 3) dips into the box, so the lasso does not hold all of it.
    expect(GeoBbox.isBboxInPolyline(square, lasso(-5, -5, 15, -5, 15, 15, 5, 3, -5, 15))).toBe(false)
    expect(GeoBbox.isBboxInPolyline(square, lasso(20, 20, 30, 20, 30, 30))).toBe(false)
  })
})

describe('trimming an outline', () => {
  test('the stretch under the pick goes', () => {
    const outline = new GeoBbox(0, 0, 10, 10)
    const span = outline.getTrimTwoPoints(p(10, 5), [p(5, 0), p(5, 10)])
    expectPoints(span, 5, 0, 5, 10)
    // The pair goes in as it was found: a piece is dropped only if its first and last points match
    // the pair in that order.
    const [rest, ...others] = outline.getTrimResult([span])
    expect(others).toEqual([])
    expect(rest.type).toBe('polylinePlus')
    // The rest runs on through (0, 10), where the outline starts, as one polyline instead of two.
    expectPoints(new GeoPolyline(rest.attrs.dataArray).getPoints(), 5, 10, 0, 10, 0, 0, 5, 0)
  })

  test('nothing without crossings, everything in quick mode', () => {
    const outline = new GeoBbox(0, 0, 10, 10)
    expect(outline.getTrimTwoPoints(p(10, 5), [])).toEqual([])
    // Without crossings the whole outline is a single piece that starts and ends at the top left
    // corner.
    expectPoints(outline.getTrimTwoPoints(p(10, 5), [], true), 0, 10, 0, 10)
    expect(outline.getTrimResult([])).toEqual([])
    expect(outline.getTrimResult([[p(0, 10), p(0, 10)]])).toEqual([])
  })

  test('a turned box is cut where it is drawn', () => {
    const turned = new GeoBbox(0, 0, 2, 1, Math.PI / 2)
    // This test ignores the angle: (2, 0.5) is on the right side of the unturned box, while
    // trimming below uses the turned corners.
    expect(turned.isPtOn(p(2, 0.5))).toBe(true)
    expectPoints(turned.getTrimTwoPoints(p(0.5, 3), [p(1, 2), p(0, 2)]), 1, 2, 0, 2)
  })
})
