import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { IntersectOptions, OnCurveOptions } from '../curve/curve.ts'
import { distanceFromEllipse, ellipseDirection, feetOnEllipse, isOutsideEllipse, tangentPoints } from './ellipseMath.ts'
import type { Piece } from '../intersect/meet.ts'
import { type Oval, ovalHolds, ovalMeets } from '../intersect/ovals.ts'
import { MeetingCurve } from '../curve/meetingCurve.ts'
import type { Point } from '../base/types.ts'
import { toDegree } from '../base/angle.ts'

/** What ellipses and elliptical arcs answer alike. */
export abstract class OvalCurve extends MeetingCurve {
  protected abstract get oval(): Oval

  center(): Point {
    const { cx, cy } = this.oval.ellipse
    return { x: cx, y: cy }
  }

  isPtOn(point: Point | null | undefined, { tol = DEFAULT_TOL, extend = false }: OnCurveOptions = {}): boolean {
    if (!point) return false
    const { oval } = this
    return extend ? distanceFromEllipse(oval.ellipse, point) <= tol : ovalHolds(oval, point, tol)
  }

  /** On the ellipse or outside it, where a positive offset goes. */
  getOffsetPlusOrMinus(point: Point): boolean {
    return isOutsideEllipse(this.oval.ellipse, point)
  }

  /** Degrees, clockwise along the ellipse. */
  getTangentAngleAtPoint(point: Point): number {
    const { x, y } = ellipseDirection(this.oval.ellipse, point)
    return toDegree(Math.atan2(-y, -x))
  }

  /** Where a perpendicular from the point stands on the curve. */
  getPerpendicularPoints(point: Point): Point[] {
    return this.onCurve(feetOnEllipse(this.oval.ellipse, point))
  }

  /** Where a tangent from the point touches the curve. */
  getTangentPoints(point: Point): Point[] {
    return this.onCurve(tangentPoints(this.oval.ellipse, point))
  }

  private onCurve(points: Point[]): Point[] {
    return points.filter((p) => this.isPtOn(p))
  }

  protected meets(other: Piece | Oval, options?: IntersectOptions | null): Point[] {
    return ovalMeets(this.oval, other, options)
  }
}
