import type { NurbsCurve } from '#common/nurbs/curve.ts'
import { DEFAULT_TOL } from '#common/tolerance.ts'
import { isInArcRange } from '../arcMath.ts'
import type { IntersectOptions } from '../curve.ts'
import type { EllipseArcRecord, EllipseRecord, Point } from '../types.ts'
import { midPoint, samePoint } from '../vec.ts'
import { ends, inRange, type Piece } from './meet.ts'

/** A point of a spline with its parameter. */
export interface SplinePoint extends Point {
  u: number
}

/** Where a spline meets a piece of a line or circle, or all of the line or circle when `extended`. */
export function splineMeets(curve: NurbsCurve, piece: Piece, options?: IntersectOptions | null): SplinePoint[] {
  const tol = options?.tol ?? DEFAULT_TOL
  const points =
    'circle' in piece
      ? curve.meetEllipse({ ...piece.circle, rx: piece.circle.radius, ry: piece.circle.radius }, tol)
      : curve.meetLine([piece.a.x, piece.a.y], [piece.v.x, piece.v.y], tol)
  return options?.extended
    ? withoutSeam(curve, points)
    : onBoth(curve, points, ends(piece), (p) => inRange(piece, p, tol), tol)
}

/** Where a spline meets an ellipse, or with `arc` the part of it that the arc covers. */
export function splineMeetsEllipse(
  curve: NurbsCurve,
  ellipse: EllipseRecord,
  arc?: EllipseArcRecord,
  options?: IntersectOptions | null,
): SplinePoint[] {
  const tol = options?.tol ?? DEFAULT_TOL
  const points = curve.meetEllipse(ellipse, tol)
  return !arc || options?.extended
    ? withoutSeam(curve, points)
    : onBoth(curve, points, [arc.start, arc.end], (p) => isInArcRange(arc, p, tol), tol)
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
