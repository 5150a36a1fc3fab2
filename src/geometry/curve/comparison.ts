/*
 * Compares two records of one kind, mostly by passing them with the tolerance to that kind's own
 * equality function. The methods for points and curves take the tolerance fourth, so they can be
 * called alike; the third argument matters for points only.
 */
import { numberEqual } from '#common/numbers/tolerance.ts'
import { onOneCircle, sameArc } from '../arc/arcMath.ts'
import { arcEllipse } from '../ellipse/ellipseArcMath.ts'
import { sameEllipse } from '../ellipse/ellipseMath.ts'
import { GeoLine } from '../line/line.ts'
import type { TwoPoints } from '../line/lineMath.ts'
import { GeoPoint } from '../base/point.ts'
import type { ArcRecord, CircleRecord, EllipseArcRecord, EllipseRecord, MatrixRecord, Point } from '../base/types.ts'
import { transform } from '../base/vec.ts'

/** Whether two things of one kind coincide within a tolerance; curves may run in opposite directions. */
export class GeoComparison {
  static numberEqual = numberEqual

  /** The first point is carried by `tf` before it is compared. */
  static pointEqual(
    a: Point | null | undefined,
    b: Point | null | undefined,
    tf?: MatrixRecord | null,
    tol?: number,
  ): boolean {
    // A missing first point can't be transformed and goes on as it is, leaving `GeoPoint.equal` to
    // decide.
    return GeoPoint.equal(a && tf ? transform(a, tf) : a, b, tol)
  }

  static lineEqual(a: TwoPoints, b: TwoPoints, _options?: unknown, tol?: number): boolean {
    return GeoLine.equal(a, b, tol)
  }

  static circleEqual(a: CircleRecord, b: CircleRecord, _options?: unknown, tol?: number): boolean {
    return onOneCircle(a, b, tol)
  }

  static arcEqual(a: ArcRecord, b: ArcRecord, _options?: unknown, tol?: number): boolean {
    return sameArc(a, b, tol)
  }

  static ellipseEqual(a: EllipseRecord, b: EllipseRecord, _options?: unknown, tol?: number): boolean {
    return sameEllipse(a, b, tol)
  }

  static ellipseArcEqual(a: EllipseArcRecord, b: EllipseArcRecord, _options?: unknown, tol?: number): boolean {
    // Arcs running opposite ways are matched start to end.
    const [start, end] = a.isSweep === b.isSweep ? [b.start, b.end] : [b.end, b.start]
    // Shared ends don't suffice, since different ellipses can pass through both, so the carriers
    // are compared too.
    return (
      GeoPoint.equal(a.start, start, tol) &&
      GeoPoint.equal(a.end, end, tol) &&
      sameEllipse(arcEllipse(a), arcEllipse(b), tol)
    )
  }
}
