/*
 * Cuts a spline at its crossings with other curves and returns the pieces as plain spline data.
 * `getSplitSpline` uses `isGeoEqual` to find the spline in the list, gathers the crossing
 * parameters of the rest, and cuts between neighbouring ones.
 */
import type { GeoCurve } from '../../../geometry/curve/curve.ts'
import { GeoSpline } from '../../../geometry/spline/spline.ts'
import { partBetween, toPiece } from '../../../geometry/spline/splineTrim.ts'
import type { Point } from '../../../geometry/base/types.ts'
import { samePoint } from '../../../geometry/base/vec.ts'

export interface SplitPiece {
  /** Control points. */
  pts: Point[]
  degree: number
  knots: number[]
  weights?: number[]
}

/** Whether two splines are defined alike. */
export function isGeoEqual(a: GeoSpline, b: GeoSpline): boolean {
  const [points, others] = [a.getPoints(), b.getPoints()]
  return (
    a.type === b.type &&
    a.closed === b.closed &&
    a.degree === b.degree &&
    points.length === others.length &&
    points.every((p, i) => samePoint(p, others[i]))
  )
}

/** The pieces of a spline between the places where the other curves cross it; none when it isn't among the curves. */
export function getSplitSpline(curves: readonly GeoCurve[], spline: GeoSpline): SplitPiece[] {
  // Every curve defined like the spline is left out, duplicates too, so it isn't cut by itself. If
  // nothing was left out, the spline isn't in the list.
  const cutters = curves.filter((geo) => !(geo instanceof GeoSpline && isGeoEqual(geo, spline)))
  if (cutters.length === curves.length) return []
  const { nurbsCurve: curve } = spline
  const cuts = cutters.flatMap((geo) => (spline.intersectWith(geo) as (Point & { u: number })[]).map(({ u }) => u))
  const bounds = [...new Set([curve.start, ...cuts, curve.end])].sort((a, b) => a - b)
  const shortest = (curve.end - curve.start) * 1e-9
  // Drops bounds that would give a sliver: over a range of 0 to 1, cuts at 0.5 and 0.5 + 1e-10
  // count as one, giving two pieces.
  const kept = bounds.filter((u, i) => i === 0 || u - bounds[i - 1] > shortest)
  return kept.slice(1).map((to, i) => {
    const { controlPoints: pts, ...rest } = toPiece(partBetween(curve, kept[i], to, false))
    return { pts, ...rest }
  })
}
