/*
 * Intersects an ellipse or elliptical arc with a straight piece, a circle, an arc or another oval.
 * The unbounded carriers are crossed first, and the crossings are then cut down to the ranges of
 * both curves unless `extended` is set. Ends common to both curves can replace crossings that
 * rounding pushed out of range.
 */
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { isInArcRange } from '../arc/arcMath.ts'
import type { IntersectOptions } from '../curve/curve.ts'
import { distanceFromEllipse, ellipseMeetsEllipse } from '../ellipse/ellipseMath.ts'
import type { EllipseArcRecord, EllipseRecord, Point } from '../base/types.ts'
import { along } from '../base/vec.ts'
import { lineMeetsEllipse } from './carriers.ts'
import { ends, holds, inRange, keep, type Piece } from './meet.ts'

/** An ellipse, or with `arc` the part of it that the arc covers. */
export interface Oval {
  ellipse: EllipseRecord
  arc?: EllipseArcRecord
}

/** Where an ellipse or its arc meets another curve: the crossings that lie on both, or all of the carriers' crossings. */
export function ovalMeets(oval: Oval, other: Piece | Oval, options?: IntersectOptions | null): Point[] {
  const tol = options?.tol ?? DEFAULT_TOL
  const points = carriersMeet(oval.ellipse, other, tol)
  if (options?.extended) return points
  const inside = (p: Point) => inOval(oval, p, tol) && (isOval(other) ? inOval(other, p, tol) : inRange(other, p, tol))
  // Also true for an empty list, so common ends are never tried when the carriers don't meet.
  if (points.every(inside)) return points
  const onOther = (p: Point) => (isOval(other) ? ovalHolds(other, p, tol) : holds(other, p, tol))
  const shared = [
    ...ovalEnds(oval).filter(onOther),
    ...(isOval(other) ? ovalEnds(other) : ends(other)).filter((p) => ovalHolds(oval, p, tol)),
  ]
  // `keep` searches farther for an end the flatter the ellipse is: radii 10 and 2 give 50, which
  // at a `tol` of 1e-6 reaches about 0.02.
  return keep(points, inside, (isNear) => shared.find(isNear), flattestRadius(oval.ellipse), tol)
}

export const isOval = (curve: Piece | Oval): curve is Oval => 'ellipse' in curve

function carriersMeet(ellipse: EllipseRecord, other: Piece | Oval, tol: number): Point[] {
  if (isOval(other)) return ellipseMeetsEllipse(ellipse, other.ellipse, tol)
  if ('circle' in other) {
    const { cx, cy, radius } = other.circle
    return ellipseMeetsEllipse(ellipse, { cx, cy, rx: radius, ry: radius }, tol)
  }
  return lineMeetsEllipse(other.a, other.v, ellipse, tol).map((t) => along(other.a, other.v, t))
}

/**
 * The largest radius of curvature, found at the ends of the short axis.
 */
const flattestRadius = ({ rx, ry }: EllipseRecord) => Math.max(rx, ry) ** 2 / Math.min(rx, ry)

/**
 * Tests the arc's range only, so `p` must already lie on the ellipse; `ovalHolds` checks that too.
 */
const inOval = ({ arc }: Oval, p: Point, tol: number) => !arc || isInArcRange(arc, p, tol)

export const ovalHolds = (oval: Oval, p: Point, tol: number): boolean =>
  distanceFromEllipse(oval.ellipse, p) <= tol && inOval(oval, p, tol)

const ovalEnds = ({ arc }: Oval): Point[] => (arc ? [arc.start, arc.end] : [])
