/*
 * Checks geometry classes in two table-driven tests. The first changes plain records through each
 * class's own `rotate` and `mirror`, rebuilds a curve from the result and expects a probe point,
 * moved by the separate vector and line helpers, to lie on it. The second gives degenerate curves
 * to the length, nearest-point, intersection and chamfer methods and expects no NaN or unbounded
 * result.
 */
import { expect, test } from 'vitest'
import { GeoArc } from './arc/arc.ts'
import { GeoCircle } from './arc/circle.ts'
import type { GeoCurve } from './curve/curve.ts'
import { GeoEllipse } from './ellipse/ellipse.ts'
import { GeoEllipseArc } from './ellipse/ellipseArc.ts'
import { GeoLine } from './line/line.ts'
import { GeoPolyline } from './polyline/polyline.ts'
import { GeoRay } from './line/ray.ts'
import { GeoSpline } from './spline/spline.ts'
import type { Point } from './base/types.ts'
import { mirrorInLine } from './line/lineMath.ts'
import { rotateVector } from './base/vec.ts'
import { GeoXLine } from './line/xline.ts'

const p = (x: number, y: number): Point => ({ x, y })

interface Kind {
  of: { rotate(record: any, angle: number): void; mirror(record: any, p1: Point, p2: Point): void }
  record: object
  /**
   * Called detached from its class, so a static method given here can't rely on `this`.
   */
  toGeo(record: any): GeoCurve
  /** Near one end, so that only the right part of a circle or ellipse holds it. */
  on: Point
}

/**
 * Centred on the origin, as the probe shows: 8² + 6² = 10².
 */
const arc = { start: p(10, 0), end: p(0, 10), radius: 10, isLargeArc: false, isSweep: false }
/**
 * The direction has length 1 (0.36 + 0.64), and five units along it lead from (1, 2) to the probe
 * (4, 6).
 */
const endless = { basePoint: p(1, 2), unitDir: p(0.6, 0.8) }

test.each<Kind>([
  { of: GeoLine, record: { x1: 1, y1: 2, x2: 5, y2: 6 }, toGeo: GeoLine.toGeo, on: p(2, 3) },
  { of: GeoArc, record: arc, toGeo: GeoArc.toGeo, on: p(8, 6) },
  {
    of: GeoCircle,
    record: { cx: 3, cy: 4, radius: 5 },
    toGeo: ({ cx, cy, radius }) => new GeoCircle(cx, cy, radius),
    on: p(8, 4),
  },
  {
    of: GeoEllipse,
    record: { cx: 3, cy: 4, rx: 5, ry: 2, angle: 0 },
    toGeo: ({ cx, cy, rx, ry, angle }) => new GeoEllipse(cx, cy, rx, ry, angle),
    on: p(8, 4),
  },
  {
    of: GeoEllipseArc,
    record: { start: p(10, 0), end: p(0, 5), rx: 10, ry: 5, isLargeArc: false, isSweep: false, angle: 0 },
    // The probe fulfils the ellipse equation: 8²/10² + 3²/5² = 0.64 + 0.36 = 1.
    toGeo: ({ start, end, rx, ry, isLargeArc, isSweep, angle }) =>
      new GeoEllipseArc(start, end, rx, ry, isLargeArc, isSweep, angle),
    on: p(8, 3),
  },
  {
    of: GeoSpline,
    record: { type: 'fitPoint', fitPoints: [p(0, 0), p(3, 4), p(9, 1)] },
    toGeo: ({ type, fitPoints }) => new GeoSpline(type, fitPoints),
    on: p(3, 4),
  },
  {
    of: GeoRay,
    record: endless,
    toGeo: ({ basePoint, unitDir }) => new GeoRay(basePoint, unitDir),
    on: p(4, 6),
  },
  {
    of: GeoXLine,
    record: endless,
    toGeo: ({ basePoint, unitDir }) => new GeoXLine(basePoint, unitDir),
    on: p(4, 6),
  },
  {
    of: GeoPolyline,
    record: { dataArray: [GeoArc.toGeo(arc).toPolylineItem()] },
    toGeo: ({ dataArray }) => new GeoPolyline(dataArray),
    on: p(8, 6),
  },
])('$of.name: records are turned and mirrored', ({ of, record, toGeo, on }) => {
  // `rotate` and `mirror` change the record in place, and rows share `endless`, so each works on
  // its own copy.
  const turned = structuredClone(record)
  of.rotate(turned, 2)
  expect(toGeo(turned).isPtOn(rotateVector(on, 2))).toBe(true)
  const mirrored = structuredClone(record)
  // The mirror line is slanted and misses the origin, so swapping signs or coordinates alone can't
  // pass.
  of.mirror(mirrored, p(20, 0), p(23, 7))
  expect(toGeo(mirrored).isPtOn(mirrorInLine(p(20, 0), p(23, 7), on))).toBe(true)
})

/**
 * Tests for finite bounds, not size: a box shrunk to a point passes, one with NaN or Infinity
 * fails.
 */
const hasExtent = (geo: GeoCurve) => Object.values(geo.getBbox()).every(Number.isFinite)

/** They come up while something is drawn, and in old drawings. */
test.each<[string, GeoCurve & { getLength?(): number }]>([
  ['an arc', new GeoArc(p(5, 5), p(5, 5), 1, false, false)],
  ['an arc of radius 0', new GeoArc(p(5, 5), p(5, 5), 0, false, false)],
  ['a polyline with such an arc', new GeoPolyline([new GeoArc(p(5, 5), p(5, 5), 1, false, false).toPolylineItem()])],
  ['a polyline without items', new GeoPolyline([])],
  ['a fitted spline without points', new GeoSpline('fitPoint', [])],
  ['a spline without control points', new GeoSpline('controlPoint', [])],
  ['a ray without a direction', new GeoRay(p(5, 5), p(0, 0))],
])('%s that leads nowhere gives no broken numbers', (_, curve) => {
  const wall = new GeoLine(p(100, -9), p(100, 90))
  // Curves without `getLength` count as 0, while a NaN length still fails, since `??` replaces
  // only null and undefined.
  expect(curve.getLength?.() ?? 0).toBe(0)
  expect(Number.isNaN(curve.getNearest(p(5, 9)).minDist)).toBe(false)
  // No crossings at all passes too; a crossing with NaN fails the comparison.
  expect(curve.intersectWith(wall).every(({ x }) => x === 100)).toBe(true)
  const { createGeos } = curve.getCurveChamferResult(wall, p(5, 5), p(100, 50), 1)
  expect(createGeos.every(({ geo }) => hasExtent(geo as GeoCurve))).toBe(true)
})
