/*
 * Checks the geometry behind wells and gullies without an editor: runs beside lines, arcs and
 * polylines, the spacing along them, gullies at a kerb, and the counting of numbers.
 */
import { expect, test } from 'vitest'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { placesAlong } from '../../../shared/placing/arranging.ts'
import { inletBeside, squareInlet } from './inletPlaces.ts'
import { runAlong, type Way } from './runs.ts'
import { nextNumber } from '../../../shared/numbers.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which toEqual would tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]
const single = (piece: GeoLine | GeoArc): Way => ({ pieces: [piece], piece })
const places = (way: Way, from: Point, to: Point, spacing: number) =>
  placesAlong(runAlong(way, from, to), spacing).map(({ point }) => round(point))

test('a run keeps its distance from the line, goes on beyond it, and backwards', () => {
  const line = single(new GeoLine(p(0, 0), p(1000, 0)))
  expect(places(line, p(0, 200), p(2500, -900), 1000)).toEqual([
    [1000, 200],
    [2000, 200],
  ])
  // The run is exactly two spacings long, so a place falls on its very end.
  expect(places(line, p(2000, 200), p(0, 0), 1000)).toEqual([
    [1000, 200],
    [0, 200],
  ])
  const arc = single(new GeoArc(p(1000, 0), p(0, 1000), 1000, false, false))
  // The run lies on a circle of radius 2000. The place is 60 degrees on, where the straight
  // distance from the start is 2000; measured along the arc it would be about 57 degrees.
  expect(places(arc, p(2000, 0), p(0, 9), 2000)).toEqual([[1000, 1732]])
})

test('along a polyline the spacing goes on round the corner, also beside it', () => {
  const pieces = [new GeoLine(p(0, 0), p(1000, 0)), new GeoLine(p(1000, 0), p(1000, 1000))]
  const way = { pieces, piece: pieces[1] }
  // After 600 there are 400 left to the corner, so the next place lies 200 beyond it.
  expect(places(way, p(0, 0), p(1000, 900), 600)).toEqual([
    [600, 0],
    [1000, 200],
    [1000, 800],
  ])
  // To the right, so the corner lies further out.
  const [first, second] = runAlong(way, p(0, -100), p(1010, 900))
  expect([first.end, second.start, second.end].map(round)).toEqual([
    [1100, -100],
    [1100, -100],
    [1100, 900],
  ])
})

test('a gully touches its kerb, and stands square to its well: before the line, behind it, or nowhere', () => {
  const kerb = new GeoLine(p(0, 0), p(5000, 0))
  // At scale 2 the centre lies 500 from the kerb, at scale 1 below it is 250.
  expect(inletBeside(kerb, p(1000, 0), p(1000, -1), 2)).toEqual({ position: p(1000, -500), rotate: 0 })
  const at = (location: number) => squareInlet(single(kerb), p(2000, 3000), { location, scale: 1 })?.position
  expect([1, 2, 0].map((location) => round(at(location) as Point))).toEqual([
    [2000, 250],
    [2000, -250],
    [2000, 0],
  ])
  // The kerb ends at x 5000, so a well at 9000 has no square foot on it.
  expect(squareInlet(single(kerb), p(9000, 3000), { location: 1, scale: 1 })).toBeUndefined()
})

test('numbers of wells go on by their last digits', () => {
  // The width of the digits is kept, and a text without digits comes back unchanged.
  expect(['Y1', 'W-09', 'A', ''].map(nextNumber)).toEqual(['Y2', 'W-10', 'A', ''])
})
