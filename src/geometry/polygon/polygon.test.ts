/*
 * Checks polygon operations on small rings whose results can be worked out by hand: holding a
 * point, clipping, covered share, convex hull, mirroring, centre of area and the corners between
 * two positions. Rings are written as flat lists of coordinates and run counterclockwise with y
 * upwards, unless a case reverses them to show that the direction doesn't matter. Three shapes are
 * shared by the tests, and reversed copies are made by spreading first, since `reverse` works in
 * place.
 */
import { describe, expect, test } from 'vitest'
import { filterPoints, GeoPolygon, sutherlandHodgman } from './polygon.ts'
import { getPolygonGeoCenter, isPointInPoly } from './polygonMath.ts'
import type { Point } from '../base/types.ts'

/**
 * Takes x and y in turn, so the count of numbers must be even.
 */
const ring = (...xy: number[]): Point[] => {
  const points = []
  for (let i = 0; i < xy.length; i += 2) points.push({ x: xy[i], y: xy[i + 1] })
  return points
}
const square = ring(0, 0, 10, 0, 10, 10, 0, 10)
const lShape = ring(0, 0, 10, 0, 10, 5, 5, 5, 5, 10, 0, 10)
const diamond = ring(0, -5, 5, 0, 0, 5, -5, 0)

describe('point in polygon', () => {
  // Points on the outline are not all treated alike: the square holds its left, lower and upper
  // sides, but not the right one at x = 10.
  test.each([
    { at: [5, 5], inside: true },
    { at: [5, 0], inside: true },
    { at: [5, 10], inside: true },
    { at: [0, 5], inside: true },
    { at: [0, 0], inside: true },
    { at: [10, 5], inside: false },
    { at: [10, 10], inside: false },
  ])('square holds $at: $inside', ({ at: [x, y], inside }) => {
    expect(isPointInPoly({ x, y }, square)).toBe(inside)
  })

  test('at the height of corners', () => {
    // Each of these points is level with a corner, where a test that counts crossed edges could
    // count the shared corner twice or miss it.
    expect(isPointInPoly({ x: 2, y: 5 }, lShape)).toBe(true)
    expect(isPointInPoly({ x: 0, y: 0 }, diamond)).toBe(true)
    expect(isPointInPoly({ x: 7, y: 5 }, diamond)).toBe(false)
    expect(isPointInPoly({ x: -6, y: 0 }, diamond)).toBe(false)
  })

  test('both tests agree with the shape on every inner point of a grid', () => {
    // Steps from 0.25 keep x off the upright edges at 0, 5 and 10, while whole values of y meet
    // the height of every corner.
    for (let x = 0.25; x < 10; x += 0.5) {
      for (let y = 0; y <= 10; y++) {
        const inside = y > 0 && y < 10 && (x < 5 || y < 5)
        const onOutline = y === 0 || y === 10 || (y === 5 && x > 5)
        // Points on level edges are left out, as the agreement is required for inner and outer
        // points alone.
        if (onOutline) continue
        expect(isPointInPoly({ x, y }, lShape), `${x}, ${y}`).toBe(inside)
        expect(GeoPolygon.pointInPolygon({ x, y }, lShape), `${x}, ${y}`).toBe(inside)
      }
    }
  })

  test('a repeated first point changes nothing, and two points hold none', () => {
    const closed = [...square, square[0]]
    expect(GeoPolygon.pointInPolygon({ x: 5, y: 5 }, closed)).toBe(true)
    expect(GeoPolygon.pointInPolygon({ x: 15, y: 5 }, closed)).toBe(false)
    expect(isPointInPoly({ x: 1, y: 1 }, ring(0, 0, 2, 2))).toBe(false)
  })
})

describe('clipping', () => {
  const clip = (subject: Point[], box: Point[]) => sutherlandHodgman(new GeoPolygon(subject), new GeoPolygon(box))

  test('keeps the common part', () => {
    expect(clip(ring(0, 0, 2, 0, 2, 2, 0, 2), ring(1, 1, 3, 1, 3, 3, 1, 3))?.getArea()).toBeCloseTo(1)
    expect(clip(ring(0, 0, 10, 0, 0, 10), square)?.getArea()).toBeCloseTo(50)
    const inner = ring(1, 1, 3, 2, 2, 4)
    // A subject wholly inside keeps its corners, their order and its starting point.
    expect(clip(inner, square)?.points).toEqual(inner)
    expect(clip(ring(20, 0, 30, 0, 30, 10), square)).toBeUndefined()
  })

  // The region for nothing shares just the side x = 10 with the square, and contact without area
  // counts as 0. The L lacks a quarter of the square, which leaves 75.
  test.each([
    { of: 'half', region: ring(5, -1, 20, -1, 20, 11, 5, 11), percent: 50 },
    { of: 'everything', region: ring(-1, -1, 20, -1, 20, 11, -1, 11), percent: 100 },
    { of: 'itself', region: [...square].reverse(), percent: 100 },
    { of: 'nothing', region: ring(10, 0, 20, 0, 20, 10), percent: 0 },
    { of: 'what a clockwise L covers', region: [...lShape].reverse(), percent: 75 },
  ])('a region covers $of', ({ region, percent }) => {
    const ratio = new GeoPolygon(square).overlapAreaRatioOfSelf(region)
    // 0 and 100 must come out exactly; the shares in between may carry rounding errors.
    if (percent % 100 === 0) expect(ratio).toBe(percent)
    else expect(ratio).toBeCloseTo(percent)
  })
})

// A hull starts at the lowest corner, the left one of equals, and runs counterclockwise. Points on
// its edges are dropped, even one 1e-15 off, and a row of points shrinks to its two ends.
test.each([
  { of: 'corners and centre', points: ring(10, 10, 5, 5, 0, 10, 0, 0, 10, 0), hull: square },
  { of: 'points on an edge', points: ring(0, 0, 4, 0, 3, 1, 2, 1.5, 0, 4), hull: ring(0, 0, 4, 0, 0, 4) },
  { of: 'points on the lowest edge', points: ring(4, 0, 2, 0, 0, 0, 0, 4, 4, 4), hull: ring(0, 0, 4, 0, 4, 4, 0, 4) },
  { of: 'one a hair above it', points: ring(0, 0, 4, 0, 2, 1e-15, 4, 4), hull: ring(0, 0, 4, 0, 4, 4) },
  { of: 'points in a row', points: ring(3, 3, 0, 0, 1, 1, 2, 2), hull: ring(0, 0, 3, 3) },
])('convex hull of $of', ({ points, hull }) => {
  expect(GeoPolygon.convexHull(points)).toEqual(hull)
})

test('the hull of three points is the list itself', () => {
  const points = ring(0, 0, 5, 5, 1, 1)
  // The same array comes back, uncopied and unsorted, even though these three points lie in a row.
  expect(GeoPolygon.convexHull(points)).toBe(points)
})

test('a mirrored ring keeps its turning direction', () => {
  const polygon = new GeoPolygon(ring(0, 0, 1, 0, 0, 1))
  GeoPolygon.mirror(polygon, { x: 0, y: 0 }, { x: 0, y: 1 })
  // Mirroring alone would give (0, 0), (-1, 0), (0, 1), which runs clockwise; the order after the
  // first point is reversed to make up for it.
  const expected = ring(0, 0, 0, 1, -1, 0)
  polygon.points.forEach((p, i) => {
    expect(p.x).toBeCloseTo(expected[i].x)
    expect(p.y).toBeCloseTo(expected[i].y)
  })
})

test('centre of the enclosed area', () => {
  // Products of such coordinates are about 2.5e17, beyond the whole numbers a double holds
  // exactly, so an area of 4 is easily lost unless the sums use differences from a nearby point.
  const far = 5e8
  const moved = ring(far, far, far + 2, far, far + 2, far + 2, far, far + 2)
  expect(getPolygonGeoCenter(moved)).toEqual({ x: far + 1, y: far + 1 })
  expect(getPolygonGeoCenter([...moved, moved[0]].reverse())).toEqual({ x: far + 1, y: far + 1 })
  // Without an area to divide by, the middle of the two points is expected.
  expect(getPolygonGeoCenter(ring(0, 0, 4, 0))).toEqual({ x: 2, y: 0 })
})

// Each corner's value is its own index, so results read as positions. A start after the end takes
// the way across corner 0, listed from the end backwards: 0.5, 0, 3, 2.5. Position 4 wraps round
// to corner 0.
test.each([
  { start: 0.5, end: 2.5, expected: [0.5, 1, 2, 2.5] },
  { start: 2.5, end: 0.5, expected: [0.5, 0, 3, 2.5] },
  { start: 1.5, end: 4, expected: [1.5, 2, 3, 0] },
  { start: 1.5, end: 1.5, expected: [1.5, 1.5] },
])('corners of a square between $start and $end', ({ start, end, expected }) => {
  expect(filterPoints([0, 1, 2, 3], start, end)).toEqual(expected)
})
