/*
 * Checks with numbers worked out by hand how places are spread along a way and how grids of points
 * fill a rectangle, turned or not. The first tests cover distances on a straight length, then
 * points along lines and arcs; the last ones build corners, spread rows and columns between them
 * and ask for the links between neighbours.
 */
import { expect, test } from 'vitest'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import {
  gridIn,
  jumperNear,
  linesOf,
  placesAlong,
  placesByCount,
  placesByInterval,
  spreadByCount,
  spreadByDistance,
  turnedRectangle,
} from './arranging.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Coordinates that come from roots, sines or cosines carry rounding errors, so they are compared
 * with a tolerance.
 */
const close = ({ x, y }: Point) => ({ x: expect.closeTo(x), y: expect.closeTo(y) })

// The margin counts in steps, not in units of length: four places with half a step at each end
// make 3 + 1 steps of 250 in 1000, so the first is at 125.
test.each([
  { of: 'four with half a step at each end', places: placesByCount(1000, 4, 0.5), at: [125, 375, 625, 875] },
  { of: 'a single one', places: placesByCount(1000, 1, 2), at: [500] },
  { of: 'from end to end', places: placesByCount(900, 3), at: [0, 450, 900] },
  { of: 'none', places: placesByCount(1000, 0), at: [] },
  { of: 'an interval, none at the end', places: placesByInterval(900, 300), at: [0, 300, 600] },
  { of: 'an interval with a margin', places: placesByInterval(1000, 300, 0.5), at: [150, 450, 750] },
  { of: 'an interval longer than the way', places: placesByInterval(200, 300), at: [] },
  { of: 'an interval of 0', places: placesByInterval(900, 0), at: [] },
  { of: 'far too many', places: placesByInterval(1e6, 0.1), at: [] },
])('along a way: $of', ({ places, at }) => expect(places).toEqual(at))

test('a spacing goes on round corners, and on arcs it is measured straight', () => {
  const corner = [new GeoLine(p(0, 0), p(2500, 0)), new GeoLine(p(2500, 0), p(2500, 1500))]
  // The way is 4000 long. The place at 3000 lies 500 past the corner, the end counts and the start
  // is left out.
  const points = placesAlong(corner, 1000).map(({ point }) => point)
  expect(points).toEqual([p(1000, 0), p(2000, 0), p(2500, 500), p(2500, 1500)].map(close))
  expect(placesAlong(corner, 1000)[3].travel).toEqual(p(0, 1))

  // A third of a turn holds two chords as long as the radius.
  const third = new GeoArc(p(1000, 0), p(-500, 500 * Math.sqrt(3)), 1000, false, false)
  // With false as the third argument the start is a place too.
  const onArc = placesAlong([third], 1000, false).map(({ point }) => point)
  expect(onArc).toEqual([p(1000, 0), p(500, 500 * Math.sqrt(3)), p(-500, 500 * Math.sqrt(3))].map(close))
  // The arc is about 2094 long and 1732 from end to end, so 2100 fits neither way.
  expect(placesAlong([third], 2100)).toEqual([])

  // At a slant a length is never exact.
  const slant = new GeoLine(p(0.1, 0.2), p(0.1 + 3000 * Math.cos(0.7), 0.2 + 3000 * Math.sin(0.7)))
  // A length that comes out a hair under 3000 must not cost the last place.
  expect(placesAlong([slant], 1000)).toHaveLength(3)
})

test('a turned rectangle keeps its size wherever its second corner is', () => {
  expect(turnedRectangle(p(0, 0), p(300, -200), 0)).toEqual([p(0, 0), p(300, 0), p(300, -200), p(0, -200)])
  // Level with the first corner: at 45 degrees both sides are as long.
  const [corner, beside, opposite, across] = turnedRectangle(p(0, 0), p(1000, 0), Math.PI / 4)
  // The diagonal of 1000 belongs to a square with sides of about 707, whose other corners lie 500
  // to either side of its middle.
  expect([beside, across]).toEqual([p(500, 500), p(500, -500)].map(close))
  expect(distance(corner, beside)).toBeCloseTo(distance(across, opposite))
})

test('rows and columns fill a rectangle, whichever way it was drawn', () => {
  const corners = turnedRectangle(p(0, 0), p(-4000, -3000), 0)
  // Columns are 1000 apart with 500 at the edges. A third row would need 2400 and two margins of
  // 600, more than the 3000 there are.
  const grid = gridIn(corners, spreadByCount(4000, 4, 0.5), spreadByDistance(3000, 1200, 0.5))
  expect(grid).toMatchObject({ rows: 2, columns: 4 })
  // Two rows 1200 apart leave 900 at each edge.
  expect(grid.points[0]).toEqual(p(-500, -900))
  expect(grid.points[7]).toEqual(p(-3500, -2100))
  expect(linesOf(grid, 'row')).toEqual([
    [0, 1, 2, 3],
    [4, 5, 6, 7],
  ])
  expect(jumperNear(grid, 'row', p(-1400, 0))).toEqual([1, 5])
  // Here x is midway between the columns at -500 and -1500, and the second one is taken.
  expect(jumperNear(grid, 'row', p(-1000, -1500))).toEqual([1, 5])
  expect(jumperNear(grid, 'column', p(0, 0))).toEqual([0, 1, 2, 3])

  // Where not even one spacing fits, a single place in the middle remains; a spacing of 0 gives no
  // points at all.
  expect(spreadByDistance(500, 1200, 0.5)).toEqual({ count: 1, spacing: 0, edge: 250 })
  expect(gridIn(corners, spreadByDistance(4000, 0, 0.5), spreadByCount(3000, 2, 0)).points).toEqual([])
})
