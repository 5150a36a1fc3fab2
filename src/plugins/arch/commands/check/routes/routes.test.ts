/*
 * Tests the geometry behind the check of escape routes on small outlines whose results can be
 * worked out by hand. It covers the longest way to a door, which corners see each other, the
 * crossing of segments, the thinning of outlines and the sorting of points by the side of a line.
 */
import { describe, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { filterClosePoints, filterUnnecessaryGeos, filterUnnecessaryPoints, findLongestDistance } from './outlines.ts'
import { buildVisibilityGraph, getLineIntersection, getPointId, longestWay } from './visibility.ts'
import { dividePointsByLine } from './wallPoints.ts'

/**
 * Pairs up a flat list of numbers: `ring(0, 0, 5, 1)` gives the points (0, 0) and (5, 1).
 */
const ring = (...flat: number[]): Point[] =>
  Array.from({ length: flat.length / 2 }, (_, i) => ({ x: flat[2 * i], y: flat[2 * i + 1] }))
const square = (from: number, to: number) => ring(from, from, to, from, to, to, from, to)
/**
 * An L whose inner corner, number 3, lies at (4000, 4000); the notch is beyond it, up to the
 * right.
 */
const corner = ring(0, 0, 10_000, 0, 10_000, 4000, 4000, 4000, 4000, 10_000, 0, 10_000)

describe('the longest way to a door', () => {
  // From the far corner (0, 10000) to the inner corner and on to the door at (10000, 2000), about
  // 7211 + 6325 = 13536.
  const aroundCorner = Math.hypot(4000, 6000) + Math.hypot(6000, 2000)
  // From the door at (0, 5000) to the core's corner (2000, 2000). The same length leads from
  // (8000, 2000) to the middle of the opposite side, with 6000 along the core between them.
  const toCore = Math.hypot(2000, 3000)
  // The farthest start needn't be a corner: between the two doors it is (20000, 0), in the middle
  // of a long side.
  test.each<[string, Point[], Point[], Point[][], number | undefined]>([
    ['goes straight in a plain room', square(0, 5000), ring(0, 0), [], Math.hypot(5000, 5000)],
    ['turns at the inner corner of an angled one', corner, ring(10_000, 2000), [], aroundCorner],
    [
      'begins half way between two doors',
      ring(0, 0, 40_000, 0, 40_000, 2000, 0, 2000),
      ring(0, 1000, 40_000, 1000),
      [],
      Math.hypot(20_000, 1000),
    ],
    ['leads around a core', square(0, 10_000), ring(0, 5000), [square(2000, 8000)], 2 * toCore + 6000],
    ['is unknown without a door', square(0, 5000), [], [], undefined],
  ])('%s', (_name, vertices, escapeDoors, cores, expected) => {
    const way = longestWay({ vertices, escapeDoors }, cores)
    if (expected === undefined) expect(way).toBeUndefined()
    else expect(way).toBeCloseTo(expected, 3)
  })
})

test('corners see each other along walls and inside, not across a notch', () => {
  const graph = buildVisibilityGraph({ escapeDoors: [], vertices: corner })
  // The graph maps the id of a point to its visible neighbours and their distances, so `undefined`
  // means that there is no direct way.
  const sees = (a: number, b: number) => graph.get(getPointId(corner[a]))?.get(getPointId(corner[b]))
  expect([sees(0, 1), sees(1, 0), sees(0, 3)]).toEqual([10_000, 10_000, Math.hypot(4000, 4000)])
  // The straight line between these two passes (7000, 7000), which lies outside, in the notch.
  expect(sees(2, 4)).toBeUndefined()
})

test('segments that touch cross, and parallel ones never do', () => {
  const line = (...flat: number[]) => new GeoLine(...(ring(...flat) as [Point, Point]))
  expect(getLineIntersection(line(0, 0, 10, 0), line(10, 0, 10, 9))).toEqual({ x: 10, y: 0 })
  // These two even overlap from 5 to 10, and still there is no single point to give.
  expect(getLineIntersection(line(0, 0, 10, 0), line(5, 0, 15, 0))).toBeUndefined()
})

test('outlines are thinned to the corners that count', () => {
  const row = Array.from({ length: 9 }, (_, i) => ({ x: 4 * i, y: 0 }))
  // Distances count from the last point that was kept, not from the neighbour: 4 and 8 are too
  // close to 0, 12 is not. The end of the row at 32 goes too, being 8 from 24.
  expect(filterClosePoints(row).map(({ x }) => x)).toEqual([0, 12, 24])
  // A pilaster of 60 doesn't count, one of 300 does.
  expect(filterUnnecessaryPoints(ring(0, 0, 3000, 60, 6000, 0, 6000, 5000))).toEqual(ring(0, 0, 6000, 0, 6000, 5000))
  expect(filterUnnecessaryPoints(ring(0, 0, 3000, 300, 6000, 0))).toHaveLength(3)
  expect(() => findLongestDistance(ring(0, 0, 1, 1, 2, 2))).toThrow('必须提供恰好4个点')
})

test('halves of a wall become one, also where the outline closes', () => {
  // Begins in the middle of the lower side.
  const way = ring(500, 0, 1000, 0, 1000, 500, 1000, 1000, 500, 1000, 0, 1000, 0, 500, 0, 0, 500, 0)
  // Eight halves, 'a' to 'h'; the first and the last both lie on the lower side.
  const items = way.slice(1).map((to, i) => ({ id: 'abcdefgh'[i], geo: new GeoLine(way[i], to) }))
  const merged = new Map<string, string[]>()
  const sides = filterUnnecessaryGeos(items, merged)
  expect(sides.map(({ id, geo }) => [id, (geo as GeoLine).getLength()])).toEqual([
    ['a', 1000],
    ['b', 1000],
    ['d', 1000],
    ['f', 1000],
  ])
  // The first of two halves keeps its id. 'h' joins 'a' only at the end, when the outline is
  // closed.
  expect(Object.fromEntries(merged)).toEqual({ a: ['h'], b: ['c'], d: ['e'], f: ['g'] })
})

test('points on a line count as left of it', () => {
  const { leftSide, rightSide } = dividePointsByLine(
    [
      { x: 0, y: 0 },
      { x: 10, y: 0 },
    ],
    ring(5, 1, 5, 0, 5, -1),
  )
  expect([leftSide, rightSide]).toEqual([ring(5, 1, 5, 0), ring(5, -1)])
})
