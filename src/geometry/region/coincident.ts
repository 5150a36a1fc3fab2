import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { GeoArc } from '../arc/arc.ts'
import { GeoCircle } from '../arc/circle.ts'
import { GeoComparison } from '../curve/comparison.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { GeoLine } from '../line/line.ts'
import { GeoSpline } from '../spline/spline.ts'
import type { Point } from '../base/types.ts'
import { cross, distance, sub } from '../base/vec.ts'
import type { SimpleCurve } from './track.ts'

/** Curves that lie on top of each other, as they do wherever a wall was drawn twice. */

/** Whether two curves are the same, in whichever direction they run. */
export function isEdgeDup(a: SimpleCurve, b: SimpleCurve, tol: number = HATCH_TOL): boolean {
  if (a instanceof GeoLine && b instanceof GeoLine) return GeoComparison.lineEqual(a, b, undefined, tol)
  if (a instanceof GeoArc && b instanceof GeoArc) return GeoComparison.arcEqual(a, b, undefined, tol)
  if (a instanceof GeoCircle && b instanceof GeoCircle) return GeoComparison.circleEqual(a, b, undefined, tol)
  if (a instanceof GeoEllipse && b instanceof GeoEllipse) return GeoComparison.ellipseEqual(a, b, undefined, tol)
  if (a instanceof GeoEllipseArc && b instanceof GeoEllipseArc)
    return GeoComparison.ellipseArcEqual(a, b, undefined, tol)
  return a instanceof GeoSpline && b instanceof GeoSpline && GeoSpline.ifOverlaps(a.nurbsCurve, b.nurbsCurve)
}

/** Whether the first curve is the second one or lies on it. */
export function isEntPathDup(a: SimpleCurve, b: SimpleCurve, tol: number = HATCH_TOL): boolean {
  if (a instanceof GeoLine && b instanceof GeoLine)
    return mayOverlap(a, b, tol) && GeoLine.islineBOverlapLineA(a, b, tol)
  if (a instanceof GeoArc && b instanceof GeoArc) return GeoArc.isArcBOverlapArcA(a, b, tol)
  if (a instanceof GeoArc && b instanceof GeoCircle) return a.isArcOverlapCircle(b, tol)
  return isEdgeDup(a, b, tol)
}

/** The points at which two overlapping curves have to be split. */
export function handleOverLapIntersection(a: SimpleCurve, b: SimpleCurve, tol: number = HATCH_TOL): Point[] {
  if (a instanceof GeoLine && b instanceof GeoLine) return mayOverlap(a, b, tol) ? a.overlapLineIntersect(b, tol) : []
  if (a instanceof GeoArc && b instanceof GeoArc) return a.overlapArcIntersect(b, tol)
  if (a instanceof GeoArc && b instanceof GeoCircle) return a.overlapCircleIntersect(b, tol)
  if (a instanceof GeoCircle && b instanceof GeoArc) return b.overlapCircleIntersect(a, tol)
  return []
}

/** Cheap, since nearly all pairs of lines are told apart here. */
function mayOverlap(a: GeoLine, b: GeoLine, tol: number): boolean {
  const [v, w] = [sub(a.p2, a.p1), sub(b.p2, b.p1)]
  const longer = Math.max(Math.abs(v.x), Math.abs(v.y), Math.abs(w.x), Math.abs(w.y))
  return Math.abs(cross(v, w)) <= 3 * tol * longer
}

/** The true length; of a spline that of its control polygon, which costs less. */
export function getAboutGeoLength(geo: SimpleCurve): number {
  if (!(geo instanceof GeoSpline)) return geo.getLength()
  const points = geo.nurbsCurve.controlPoints.map(([x, y]) => ({ x, y }))
  return points.slice(1).reduce((sum, p, i) => sum + distance(points[i], p), 0)
}

/** The places of the curves that don't lie on an earlier one. `near` are the places of the earlier ones around each. */
export function getAfterRemoveEntsByMap(
  curves: readonly SimpleCurve[],
  near: readonly (readonly number[])[],
  tol?: number,
): number[] {
  const kept = new Set<number>()
  curves.forEach((geo, place) => {
    const isCovered = near[place].some((other) => kept.has(other) && isEntPathDup(geo, curves[other], tol))
    if (!isCovered) kept.add(place)
  })
  return [...kept]
}

/**
 * The places of arcs by their radius, written with so many decimals, the longer ones first. `byLength` are the places of
 * all curves by their length.
 */
export function getArcRadiusMap(
  byLength: ReadonlyMap<number, readonly number[]>,
  curves: readonly SimpleCurve[],
  decimals: number,
): Map<string, number[]> {
  const byRadius = new Map<string, number[]>()
  for (const [, places] of [...byLength].sort(([a], [b]) => b - a)) {
    for (const place of places) {
      const geo = curves[place]
      if (!(geo instanceof GeoArc)) continue
      const key = geo.radius.toFixed(decimals)
      byRadius.set(key, [...(byRadius.get(key) ?? []), place])
    }
  }
  return byRadius
}
