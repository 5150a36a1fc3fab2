/*
 * Reduces intersections with lines, rays, circles, arcs, ellipses and boxes to a single question
 * that a subclass answers in meets. Each public method turns the other entity's record into a
 * piece or an oval and passes the options along. Polylines and boxes are asked piece by piece, and
 * points found twice are merged. Splines are the exception: the question is handed to the spline
 * with the roles swapped. PieceCurve answers meets for curves that can be described by one piece.
 */
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { GeoCurve, type GeoEntity, type IntersectOptions, isExtended } from './curve.ts'
import { arcEllipse } from '../ellipse/ellipseArcMath.ts'
import {
  arcPiece,
  boxPieces,
  inRange,
  isNear,
  itemPiece,
  meet,
  type Piece,
  rayPiece,
  segment,
  xlinePiece,
} from '../intersect/meet.ts'
import { isOval, type Oval, ovalMeets } from '../intersect/ovals.ts'
import { rectEdges } from '../polygon/rectMath.ts'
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
} from '../base/types.ts'
import { distinct } from '../base/vec.ts'

/**
 * A curve that meets every other kind by answering one question. `Missed` is what it gives beside a list for a line or a
 * point that it doesn't meet.
 */
export abstract class MeetingCurve<P extends Point = Point, Missed extends null = never> extends GeoCurve {
  /**
   * Has to return an empty list, not null, when nothing is met, since callers read its length or
   * flatten it.
   */
  protected abstract meets(other: Piece | Oval, options?: IntersectOptions | null): P[]

  /** Straight items of a polyline that lie beside this box are left out; none for a curve without an end. */
  protected get reach(): Bbox | undefined {
    return undefined
  }

  override isIntersectedWith(rect: Rect): boolean {
    // Asks only the edges, without options, and stops at the first one met; a curve that lies
    // wholly inside touches no edge and gives false.
    return rectEdges(rect).some(({ p1, p2 }) => this.meets(segment(p1, p2)).length > 0)
  }

  override lineIntersection({ x1, y1, x2, y2 }: LineRecord, options?: IntersectOptions): P[] | Missed {
    return this.meets(segment({ x: x1, y: y1 }, { x: x2, y: y2 }), options)
  }

  override rayIntersection(ray: RayRecord, options?: IntersectOptions): P[] {
    return this.meets(rayPiece(ray), options)
  }

  override xlineIntersection(xline: RayRecord, options?: IntersectOptions): P[] {
    return this.meets(xlinePiece(xline), options)
  }

  override circleIntersection({ cx, cy, radius }: CircleRecord, options?: IntersectOptions): P[] {
    return this.meets({ circle: { cx, cy, radius } }, options)
  }

  override arcIntersection(arc: ArcRecord, options?: IntersectOptions): P[] {
    return this.meets(arcPiece(arc), options)
  }

  override ellipseIntersection(ellipse: EllipseRecord, options?: IntersectOptions): P[] {
    return this.meets({ ellipse }, options)
  }

  override ellipseArcIntersection(arc: EllipseArcRecord, options?: IntersectOptions): P[] {
    // The arc record travels beside its full ellipse; its presence is what sets this oval apart
    // from a whole ellipse.
    return this.meets({ ellipse: arcEllipse(arc), arc }, options)
  }

  override splineIntersection(spline: GeoEntity, options?: IntersectOptions): Point[] {
    // The result is typed as plain points because the spline builds them, not this curve's meets.
    return spline.intersectWith(this, options)
  }

  override polylineIntersection(polyline: { dataArray: PolylineItem[] }, options?: IntersectOptions): P[] {
    // An extended curve can meet items far outside its own box, so the box must not filter
    // anything then.
    const box = isExtended(options) ? undefined : this.reach
    const items = box ? polyline.dataArray.filter((item) => isNear(item, box, options?.tol)) : polyline.dataArray
    const points = items.flatMap((item) => this.meets(itemPiece(item), options))
    // A crossing at a corner is found on both items that share it.
    return distinct(points, options?.tol)
  }

  /** The box is never extended. */
  override rectIntersection(box: Bbox, options?: IntersectOptions): P[] {
    const tol = options?.tol ?? DEFAULT_TOL
    // With extending options a side may be met beyond its ends. For a box from 0 to 10, a crossing
    // with the bottom line at x = 12 is dropped here.
    const points = boxPieces(box).flatMap((side) => this.meets(side, options).filter((p) => inRange(side, p, tol)))
    return distinct(points, tol)
  }

  override pointIntersection(point: Point, options?: IntersectOptions): Point[] | Missed {
    const isOn = this.isPtOn(point, { tol: options?.tol, extend: isExtended(options) })
    // Gives a new object with the coordinates asked for, not the closest position on the curve,
    // which may differ within the tolerance.
    return isOn ? [{ x: point.x, y: point.y }] : []
  }
}

/** A curve that is itself a piece of a line or a circle. */
export abstract class PieceCurve<Missed extends null = never> extends MeetingCurve<Point, Missed> {
  abstract get piece(): Piece

  protected override get reach(): Bbox | undefined {
    // Covers the curve without extension, which suffices because polylineIntersection ignores it
    // for extended curves.
    return this.getBbox()
  }

  protected meets(other: Piece | Oval, options?: IntersectOptions | null): Point[] {
    // The argument order differs: ovalMeets takes the oval first, while meet takes this curve's
    // own piece first.
    return isOval(other) ? ovalMeets(other, this.piece, options) : meet(this.piece, other, options)
  }
}
