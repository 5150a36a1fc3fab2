/*
 * Checks rays and construction lines side by side, mostly on one ray and one line that both start
 * at the origin and point along positive x. The pairs of expectations bring out where the two
 * differ: the side of a positive offset, the form of a trimmed piece and the search for splines.
 * The shared curves are only read; the test that changes a record in place builds its own.
 */
import { describe, expect, test } from 'vitest'
import { GeoBbox } from '../base/bbox.ts'
import { GeoCircle } from '../arc/circle.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoLine } from './line.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import { GeoRay } from './ray.ts'
import { GeoSpline } from '../spline/spline.ts'
import type { Point } from '../base/types.ts'
import { GeoXLine } from './xline.ts'

const p = (x: number, y: number): Point => ({ x, y })
const close = ({ x, y }: Point) => ({ x: expect.closeTo(x, 9), y: expect.closeTo(y, 9) })
const ray = new GeoRay(p(0, 0), p(1, 0))
const xline = new GeoXLine(p(0, 0), p(1, 0))
/**
 * The far cut comes first, so the trimming results depend on the cuts being sorted along the line.
 */
const cuts = [p(7, 0), p(3, 0)]

test('nominal points and boxes', () => {
  expect(xline.endPoints).toEqual([p(10, 0), p(-10, 0)])
  expect(GeoXLine.gripPoints(xline)).toEqual([p(1000, 0), p(-1000, 0)])
  expect(xline.getBbox()).toEqual({ minX: -5, minY: 0, maxX: 5, maxY: 0 })
  expect(ray.getBbox()).toEqual({ minX: 0, minY: 0, maxX: 10, maxY: 0 })
})

test.each([
  { q: p(50, 0), onRay: true, onLine: true },
  { q: p(-50, 0), onRay: false, onLine: true },
  { q: p(0, 0), onRay: true, onLine: true },
  { q: p(1000, 0.15), onRay: true, onLine: true },
  { q: p(1000, -0.15), onRay: true, onLine: true },
  { q: p(1000, 1), onRay: false, onLine: false },
])('($q.x, $q.y) is on the ray: $onRay, on the line: $onLine', ({ q, onRay, onLine }) => {
  expect([ray.isPtOn(q), ray.isPtOn(q, { extend: true }), xline.isPtOn(q)]).toEqual([onRay, onLine, onLine])
})

test('a construction line finds no splines, but they find it', () => {
  const arch = new GeoSpline('controlPoint', [p(0, -5), p(0, 5), p(10, 5), p(10, -5)])
  expect(xline.intersectWith(arch)).toEqual([])
  const found = arch.intersectWith(xline)
  // The spline starts and ends below the axis and arches over it in between, hence two crossings.
  expect(found).toHaveLength(2)
  for (const { y } of found) expect(y).toBeCloseTo(0, 9)
})

test('a positive offset moves a ray to its left and a construction line to its right', () => {
  expect(ray.getOffsetCurves(2).basePoint).toEqual(p(0, 2))
  expect(xline.getOffsetCurves(2).basePoint).toEqual(p(0, -2))
  // The sign has to agree with `getOffsetCurves`, so that an offset goes towards the given point.
  expect([ray.getOffsetPlusOrMinus(p(0, 5)), xline.getOffsetPlusOrMinus(p(0, 5))]).toEqual([true, false])
  expect([xline.getPos(3), xline.getPos(-3)]).toEqual([p(0, 3), p(0, -3)])
})

describe('trimming', () => {
  // Before the first cut a ray still has a stretch, from its base point to 3, while the
  // construction line has no end there and needs "-" to tell the side.
  test.each([
    { pick: 5, onRay: [p(3, 0), p(7, 0)], onLine: [p(3, 0), p(7, 0)] },
    { pick: 9, onRay: [p(7, 0)], onLine: [{ x: 7, y: 0, type: '+' }] },
    { pick: 1, onRay: [p(0, 0), p(3, 0)], onLine: [{ x: 3, y: 0, type: '-' }] },
    { pick: 3, onRay: undefined, onLine: undefined },
  ])('the piece at $pick', ({ pick, onRay, onLine }) => {
    expect(ray.getTrimTwoPoints(p(pick, 0), cuts)).toEqual(onRay)
    expect(xline.getTrimTwoPoints(p(pick, 0), cuts)).toEqual(onLine)
  })

  test('without cuts only quick mode takes a ray, whole', () => {
    expect(ray.getTrimTwoPoints(p(5, 0), [])).toEqual([])
    // With no cut to stop at, the base point alone comes back, which means everything from there
    // on.
    expect(ray.getTrimTwoPoints(p(5, 0), [], true)).toEqual([p(0, 0)])
    expect(ray.getTrimResult([[p(0, 0)]])).toEqual([])
  })

  test('what remains', () => {
    const segment = { type: 'line', attrs: { x1: 0, y1: 0, x2: 3, y2: 0 } }
    const rest = { type: 'ray', attrs: { basePoint: p(7, 0), unitDir: p(1, 0) } }
    expect(ray.getTrimResult([[p(3, 0), p(7, 0)]])).toEqual([segment, rest])
    expect(ray.getTrimResult([[p(3, 0)]])).toEqual([segment])
    // What lies before 3 becomes a ray pointing backwards; its y is matched loosely because
    // negating 0 can give -0, which `toEqual` tells apart from 0.
    expect(xline.getTrimResult([[p(3, 0), p(7, 0)]])).toEqual([
      { type: 'ray', attrs: { basePoint: p(3, 0), unitDir: { x: -1, y: expect.closeTo(0) } } },
      rest,
    ])
    expect(xline.getTrimResult([[{ x: 7, y: 0, type: '-' }]])).toEqual([rest])
  })
})

test('directions between points', () => {
  expect(GeoRay.getToPointVector(p(0, 0), p(0, -5))).toEqual(p(0, -1))
  expect(GeoRay.getToPointVector(p(0, 0), p(3, 4))).toEqual(p(0.6, 0.8))
  // The slope of -1e-7 has to count as 0: a plain unit vector would keep a y of about 1e-7 and
  // fail here.
  expect(GeoRay.getToPointVector(p(0, 0), p(-5, 5e-7))).toEqual(p(-1, 0))
})

test('turning and mirroring records in place', () => {
  const record = { basePoint: p(1, 0), unitDir: p(1, 0) }
  const { unitDir } = record
  GeoRay.rotate(record, Math.PI / 2)
  expect(record).toEqual({ basePoint: close(p(0, 1)), unitDir: close(p(0, 1)) })
  GeoXLine.mirror(record, p(0, 0), p(1, 1))
  expect(record).toEqual({ basePoint: close(p(1, 0)), unitDir: close(p(1, 0)) })
  // The direction object is written into, not replaced, so a reference taken before the turn stays
  // valid; `basePoint` gets a new object.
  expect(record.unitDir).toBe(unitDir)
})

test('meeting other curves', () => {
  const box = new GeoBbox(-5, -5, 5, 5)
  expect(ray.intersectWith(box)).toEqual([p(5, 0)])
  expect(xline.intersectWith(box)).toHaveLength(2)
  // The diagonal leaves through two corners, each shared by two edges, and each corner may be
  // reported just once.
  expect(new GeoXLine(p(0, 0), p(1, 1)).intersectWith(box)).toHaveLength(2)
  expect(ray.intersectWith(new GeoCircle(0, 0, 2))).toEqual([p(2, 0)])
  expect(ray.intersectWith(new GeoCircle(0, 0, 2), { extended: true })).toHaveLength(2)
  // The quarter turn puts the half-axis of length 1 on the x axis.
  expect(ray.intersectWith(new GeoEllipse(0, 0, 2, 1, Math.PI / 2))).toEqual([close(p(1, 0))])
  expect(ray.intersectWith(GeoPolyline.fromPoints([p(3, 1), p(3, -1), p(-3, -1), p(-3, 1)]))).toEqual([p(3, 0)])
  expect(ray.intersectWith(new GeoRay(p(0, -4), p(0, 1)))).toEqual([p(0, 0)])
  expect(ray.intersectWith(new GeoLine(p(0, 0), p(-3, 3)))).toEqual([p(0, 0)])
})

test('the visible part', () => {
  const box = { minX: -5, minY: -5, maxX: 5, maxY: 5 }
  expect(ray.rayToLineByBbox()).toBeUndefined()
  expect(ray.rayToLineByBbox(box)!.getEndPoints()).toEqual([p(0, 0), p(5, 0)])
  // This ray starts outside the box and crosses it twice, so the base point is not an end of the
  // visible part.
  expect(new GeoRay(p(-9, 1), p(1, 0)).rayToLineByBbox(box)!.getEndPoints()).toEqual([p(-5, 1), p(5, 1)])
  expect(xline.xlineToLineByBbox(box)!.getEndPoints()).toEqual([p(-5, 0), p(5, 0)])
  expect(xline.xlineToLineByBbox({ minX: -5, minY: 1, maxX: 5, maxY: 5 })).toBeUndefined()
})
