/*
 * Answers questions about points and crossings for whole ellipses and elliptical arcs alike,
 * working from the `oval` that a subclass supplies: an ellipse, with an arc if the curve is
 * limited. Most intersection methods turn the other curve into a piece and let the oval functions
 * find the common points. With splines the roles are swapped, and the spline does the search. Feet
 * and tangent points are found on the full ellipse first and then reduced to those on the curve.
 */
import { DEFAULT_TOL } from '#common/tolerance.ts'
import { GeoCurve, type IntersectOptions, isExtended, type OnCurveOptions } from './curve.ts'
import { distanceFromEllipse, ellipseDirection, feetOnEllipse, isOutsideEllipse, tangentPoints } from './ellipseMath.ts'
import { arcEllipse } from './ellipseArcMath.ts'
import { arcPiece, boxPieces, itemPiece, rayPiece, segment, xlinePiece } from './intersect/meet.ts'
import { type Oval, ovalHolds, ovalMeets, ovalMeetsAny } from './intersect/ovals.ts'
import { rectEdges } from './rectMath.ts'
import type {
  ArcRecord,
  Bbox,
  CircleRecord,
  EllipseArcRecord,
  EllipseRecord,
  LineRecord,
  Point,
  PolylineItem,
  RayRecord,
  Rect,
} from './types.ts'
import { toDegree } from './angle.ts'

/**
 * The part of a spline needed here; a spline has separate methods for a whole ellipse and for an
 * arc.
 */
interface MeetsOvals {
  ellipseIntersection(ellipse: EllipseRecord, options?: IntersectOptions): Point[]
  ellipseArcIntersection(arc: EllipseArcRecord, options?: IntersectOptions): Point[]
}

/** What ellipses and elliptical arcs answer alike. */
export abstract class OvalCurve extends GeoCurve {
  protected abstract get oval(): Oval

  center(): Point {
    const { cx, cy } = this.oval.ellipse
    return { x: cx, y: cy }
  }

  isPtOn(point: Point | null | undefined, { tol = DEFAULT_TOL, extend = false }: OnCurveOptions = {}): boolean {
    if (!point) return false
    const { oval } = this
    // With `extend` the distance to the full ellipse decides and the limits of an arc don't
    // matter.
    return extend ? distanceFromEllipse(oval.ellipse, point) <= tol : ovalHolds(oval, point, tol)
  }

  /** On the ellipse or outside it, where a positive offset goes. */
  getOffsetPlusOrMinus(point: Point): boolean {
    // The full ellipse decides for an arc too, even beside the part that the arc leaves out.
    return isOutsideEllipse(this.oval.ellipse, point)
  }

  /** Degrees, clockwise along the ellipse. */
  getTangentAngleAtPoint(point: Point): number {
    const { x, y } = ellipseDirection(this.oval.ellipse, point)
    // Negating both components turns the direction round: (0, 1) becomes (0, -1), an angle of -π/2
    // before the conversion to degrees.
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

  /**
   * Drops points on the part of the ellipse that an arc doesn't cover, within the default
   * tolerance of `isPtOn`.
   */
  private onCurve(points: Point[]): Point[] {
    return points.filter((p) => this.isPtOn(p))
  }

  override isIntersectedWith(rect: Rect): boolean {
    const { oval } = this
    // Crossings with the four sides are what counts, so an oval lying wholly inside the rectangle
    // gives false.
    return rectEdges(rect).some(({ p1, p2 }) => ovalMeets(oval, segment(p1, p2)).length > 0)
  }

  override lineIntersection({ x1, y1, x2, y2 }: LineRecord, options?: IntersectOptions): Point[] {
    return ovalMeets(this.oval, segment({ x: x1, y: y1 }, { x: x2, y: y2 }), options)
  }

  override rayIntersection(ray: RayRecord, options?: IntersectOptions): Point[] {
    return ovalMeets(this.oval, rayPiece(ray), options)
  }

  override xlineIntersection(xline: RayRecord, options?: IntersectOptions): Point[] {
    return ovalMeets(this.oval, xlinePiece(xline), options)
  }

  override circleIntersection({ cx, cy, radius }: CircleRecord, options?: IntersectOptions): Point[] {
    return ovalMeets(this.oval, { circle: { cx, cy, radius } }, options)
  }

  override arcIntersection(arc: ArcRecord, options?: IntersectOptions): Point[] {
    return ovalMeets(this.oval, arcPiece(arc), options)
  }

  override ellipseIntersection(ellipse: EllipseRecord, options?: IntersectOptions): Point[] {
    return ovalMeets(this.oval, { ellipse }, options)
  }

  override ellipseArcIntersection(arc: EllipseArcRecord, options?: IntersectOptions): Point[] {
    // The arc goes along with its ellipse so that its limits hold as well; `ellipseIntersection`
    // passes the ellipse alone.
    return ovalMeets(this.oval, { ellipse: arcEllipse(arc), arc }, options)
  }

  override polylineIntersection(polyline: { dataArray: PolylineItem[] }, options?: IntersectOptions): Point[] {
    return ovalMeetsAny(this.oval, polyline.dataArray.map(itemPiece), options)
  }

  /** The box is never extended. */
  override rectIntersection(box: Bbox, options?: IntersectOptions): Point[] {
    const { ellipse, arc } = this.oval
    // Extension is applied by leaving the arc out, which makes the oval a full ellipse. Just `tol`
    // is passed on, because the whole `options` would carry the extension to the box edges too.
    return ovalMeetsAny({ ellipse, arc: isExtended(options) ? undefined : arc }, boxPieces(box), { tol: options?.tol })
  }

  override pointIntersection(point: Point, options?: IntersectOptions): Point[] {
    // An undefined `tol` falls back to the default in `isPtOn`. The result is a new point, not the
    // caller's object.
    const on = this.isPtOn(point, { tol: options?.tol, extend: isExtended(options) })
    return on ? [{ x: point.x, y: point.y }] : []
  }

  override splineIntersection(spline: MeetsOvals, options?: IntersectOptions): Point[] {
    const { ellipse, arc } = this.oval
    // The presence of `arc` picks the method, so an arc's limits reach the spline's search.
    return arc ? spline.ellipseArcIntersection(arc, options) : spline.ellipseIntersection(ellipse, options)
  }
}
