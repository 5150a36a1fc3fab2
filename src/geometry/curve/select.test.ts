/*
 * Checks which crossings are chosen as the bounds of a picked piece on straight lines, around a
 * centre and on polygon outlines. Points are mostly placed on the x axis or on a circle around the
 * origin, so the expected choice can be read off from single numbers. The order within a result
 * matters too: straight lines give the nearer crossing first, spans around a centre give their end
 * before their start.
 */
import { describe, expect, test } from 'vitest'
import * as select from './select.ts'
import { TrimUtil } from './trimUtil.ts'
import type { Point } from '../base/types.ts'
import { polar } from '../base/vec.ts'

const p = (x: number, y = 0): Point => ({ x, y })
const origin = p(0)

// The limit applies to the squared distance, 100000: 316² = 99856 is within reach, 317² = 100489
// is not.
test.each([
  { points: [p(400), p(10)], expected: p(10) },
  { points: [p(400)], expected: undefined },
  { points: [p(0, 316)], expected: p(0, 316) },
  { points: [p(0, 317)], expected: undefined },
])('the nearest of $points within reach is $expected', ({ points, expected }) => {
  expect(select.getMinLenIntersectPoint(points, origin)).toEqual(expected)
})

// The nearest candidate comes first, then the nearest one for which the pick lies between the two.
// For pick 5 and 0, 4, 10 that is 4, then 10, as 0 lies on the same side as 4. Past the last
// candidate only one bound is left.
test.each([
  { pick: 5, candidates: [0, 4, 7, 10], expected: [4, 7] },
  { pick: 5, candidates: [0, 4, 10], expected: [4, 10] },
  { pick: 12, candidates: [0, 4, 7, 10], expected: [10] },
  { pick: 4, candidates: [0, 4, 10], expected: [4, 0] },
  { pick: 4, candidates: [], expected: [] },
])('trimming a line at $pick between $candidates', ({ pick, candidates, expected }) => {
  const found = select.getTrimLineTwoPoints(
    p(pick),
    candidates.map((x) => p(x)),
  )
  expect(found).toEqual(expected.map((x) => p(x)))
})

describe('around a centre', () => {
  const east = p(1)
  const north = p(0, 1)
  const west = p(-1)
  const at = (degrees: number) => polar(origin, 1, (degrees * Math.PI) / 180)

  // At 45° the span from east to north is the smallest that holds the pick, 90° wide. At 225° it
  // is the one from west through direction 0 to east, 180° wide.
  test.each([
    { degrees: 45, expected: [north, east] },
    { degrees: 225, expected: [east, west] },
  ])('the span at $degrees°', ({ degrees, expected }) => {
    expect(select.getTrimPathTwoPoints(at(degrees), [east, north, west], origin)).toEqual(expected)
  })

  test('one candidate bounds nothing', () => {
    // A span needs two different candidates, as no candidate is paired with itself.
    expect(select.getTrimPathTwoPoints(at(45), [east], origin)).toBeUndefined()
  })

  test('crossings close to the x axis stay apart on a large circle', () => {
    // Dividing the arc length by the radius gives the angle, so the argument is the distance along
    // the circle from the x axis.
    const onCircle = (mm: number) => polar(origin, 1e6, mm / 1e6)
    const candidates = [onCircle(-50), onCircle(50), onCircle(90), p(-1e6)]
    // The bounds at 50 and 90 are only 0.00004 radians apart, so directions compared too coarsely
    // would merge them.
    expect(select.getTrimPathTwoPoints(onCircle(70), candidates, origin)).toEqual([candidates[2], candidates[1]])
  })

  test('a sector runs counter-clockwise and may pass direction 0', () => {
    expect(select.isPointInClockSector(origin, north, east, p(1, 1))).toBe(true)
    expect(select.isPointInClockSector(origin, north, east, p(-1, -1))).toBe(false)
    // The end comes before the start in the arguments. From north to east the sector covers 90° to
    // 360°, which leaves out 45° but holds 225°.
    expect(select.isPointInClockSector(origin, east, north, p(1, 1))).toBe(false)
    expect(select.isPointInClockSector(origin, east, north, p(-1, -1))).toBe(true)
  })
})

test('crossings on one line of an outline', () => {
  const crossings = [p(3), p(5, 7), p(8), p(20)]
  // Both 8 and 20 lie beyond the pick, and the nearer one wins; (5, 7) is not on the line.
  expect(select.getAnotherIntersect(origin, p(10), crossings, p(5), p(3))).toEqual(p(8))
  expect(select.getAnotherIntersect(origin, p(10), crossings, p(25), p(3))).toBeUndefined()
  // The line counts as infinite, so 20 is found although the second point lies at 10.
  expect(select.getRectPolygonIntersectPoint(origin, p(10), crossings, p(19))).toEqual(p(20))
  expect(select.getRectPolygonIntersectPoint(origin, p(10), crossings)).toEqual(p(3))
  expect(select.getRectPolygonIntersectPoint(origin, p(0, 9), crossings)).toBeUndefined()
})

// A corner serves as a bound where a side has no crossing, as with 3 and 10. A pick 0.05 beside a
// side still counts, whereas one 1 away, or exactly on a corner, gives an empty list.
test.each([
  { of: 'between crossings', pick: p(5), crossings: [p(3), p(8), p(10, 5)], expected: [p(3), p(8)] },
  { of: 'between corners', pick: p(5), crossings: [], expected: [p(0), p(10)] },
  { of: 'on the closing edge', pick: p(0, 5), crossings: [], expected: [p(0), p(0, 10)] },
  { of: 'a hair beside a side', pick: p(5, -0.05), crossings: [p(3)], expected: [p(3), p(10)] },
  { of: 'on a corner', pick: p(10), crossings: [], expected: [] },
  { of: 'beside the outline', pick: p(5, -1), crossings: [], expected: [] },
])('trimming a polygon $of', ({ pick, crossings, expected }) => {
  expect(TrimUtil.getTrimPolygonTwoPoints(pick, crossings, [p(0), p(10), p(10, 10), p(0, 10)])).toEqual(expected)
})
