import type { NurbsCurve } from '#common/nurbs/curve.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { isInArcRange } from '../arc/arcMath.ts'
import type { IntersectOptions } from '../curve/curve.ts'
import type { Point } from '../base/types.ts'
import { midPoint, samePoint } from '../base/vec.ts'
import { ends, inRange, type Piece } from './meet.ts'
import { isOval, type Oval } from './ovals.ts'

/** A point of a spline with its parameter. */
export interface SplinePoint extends Point {
  u: number
}

/** Where a spline meets another curve; all of the line, circle or ellipse that the other belongs to when `extended`. */
export function splineMeets(curve: NurbsCurve, other: Piece | Oval, options?: IntersectOptions | null): SplinePoint[] {
  const tol = options?.tol ?? DEFAULT_TOL
  if (isOval(other)) {
    const { ellipse, arc } = other
    const points = curve.meetEllipse(ellipse, tol)
    return !arc || options?.extended
      ? withoutSeam(curve, points)
      : onBoth(curve, points, [arc.start, arc.end], (p) => isInArcRange(arc, p, tol), tol)
  }
  const points =
    'circle' in other
      ? curve.meetEllipse({ ...other.circle, rx: other.circle.radius, ry: other.circle.radius }, tol)
      : curve.meetLine([other.a.x, other.a.y], [other.v.x, other.v.y], tol)
  return options?.extended
    ? withoutSeam(curve, points)
    : onBoth(curve, points, ends(other), (p) => inRange(other, p, tol), tol)
}

export function splineMeetsSpline(a: NurbsCurve, b: NurbsCurve, options?: IntersectOptions | null): SplinePoint[] {
  const points = a.meetCurve(b, options?.tol ?? DEFAULT_TOL)
  return withoutSeam(
    a,
    points.filter((p, i) => !points.slice(0, i).some((q) => q.u === p.u)),
  )
}

/** A closed curve is met once where its end and its start lie. */
function withoutSeam(curve: NurbsCurve, points: SplinePoint[]): SplinePoint[] {
  const first = points.find(({ u }) => u === curve.start)
  return first ? points.filter((p) => p.u !== curve.end || !samePoint(p, first)) : points
}

/**
 * The meeting points within the other curve's piece, and its ends where they only touch the spline: there a rounding
 * error moves the carrier's meeting point far along and out of the piece.
 */
function onBoth(
  curve: NurbsCurve,
  points: SplinePoint[],
  pieceEnds: Point[],
  inside: (p: Point) => boolean,
  tol: number,
): SplinePoint[] {
  const kept = withoutSeam(curve, points.filter(inside))
  for (const { x, y } of pieceEnds) {
    const isOn = (p: Point) => curve.nearest([p.x, p.y]).distance <= tol
    if (!isOn({ x, y }) || kept.some((p) => samePoint(p, { x, y }, tol) || isOn(midPoint(p, { x, y })))) continue
    kept.push({ x, y, u: curve.closestParam([x, y]) })
  }
  return kept
}
