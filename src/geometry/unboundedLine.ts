import { GeoCurve, type IntersectOptions, isExtended } from './curve.ts'
import {
  arcPiece,
  boxPieces,
  meet,
  meetAny,
  meetItems,
  rayPiece,
  type Straight,
  segment,
  straightMeetsEllipse,
  unbounded,
  xlinePiece,
} from './intersect/meet.ts'
import { mirrorInLine } from './lineMath.ts'
import { rectEdges } from './rectMath.ts'
import type {
  ArcRecord,
  Bbox,
  CircleRecord,
  EllipseRecord,
  LineRecord,
  Point,
  PolylineItem,
  RayRecord,
  Rect,
} from './types.ts'
import { along, cross, leftNormal, rotateVector, sub, unit } from './vec.ts'

interface EllipseArcLike {
  toEllipse(): EllipseRecord
  isPointInEllipseArc(pos: Point): boolean
}

/** What rays and construction lines have in common. Their boxes are nominal and never hold the whole curve. */
export abstract class UnboundedLine extends GeoCurve implements RayRecord {
  basePoint: Point
  unitDir: Point

  constructor(basePoint: Point, direction: Point) {
    super()
    this.basePoint = { x: basePoint.x, y: basePoint.y }
    this.unitDir = unit(direction)
  }

  abstract get piece(): Straight

  /** In place, about the origin. */
  static rotate(record: RayRecord, angle: number): void {
    place(record, rotateVector(record.basePoint, angle), rotateVector(record.unitDir, angle))
  }

  /** In place. */
  static mirror(record: RayRecord, p1: Point, p2: Point): void {
    const direction = mirrorInLine({ x: 0, y: 0 }, sub(p2, p1), record.unitDir)
    place(record, mirrorInLine(p1, p2, record.basePoint), direction)
  }

  override getEndPoints(): Point[] {
    return [this.basePoint]
  }

  /** The point beside the base point, on the left for a positive distance. */
  getPos(d: number): Point {
    return along(this.basePoint, leftNormal(this.unitDir), d)
  }

  /** Position along the curve in the direction of `unitDir`. */
  getParam({ x, y }: Point): number {
    return (x - this.basePoint.x) * this.unitDir.x + (y - this.basePoint.y) * this.unitDir.y
  }

  protected isLeft(point: Point): boolean {
    return cross(this.unitDir, sub(point, this.basePoint)) >= 0
  }

  /** The ends of the part inside the box, in the direction of `unitDir`. */
  protected crossingsOf(box: Bbox): Point[] {
    return this.rectIntersection(box).sort((a, b) => this.getParam(a) - this.getParam(b))
  }

  override isIntersectedWith(rect: Rect): boolean {
    return rectEdges(rect).some(({ p1, p2 }) => meet(this.piece, segment(p1, p2)).length > 0)
  }

  override lineIntersection({ x1, y1, x2, y2 }: LineRecord, options?: IntersectOptions): Point[] {
    return meet(this.piece, segment({ x: x1, y: y1 }, { x: x2, y: y2 }), options)
  }

  override rayIntersection(ray: RayRecord, options?: IntersectOptions): Point[] {
    return meet(this.piece, rayPiece(ray), options)
  }

  override xlineIntersection(xline: RayRecord, options?: IntersectOptions): Point[] {
    return meet(this.piece, xlinePiece(xline), options)
  }

  override circleIntersection({ cx, cy, radius }: CircleRecord, options?: IntersectOptions): Point[] {
    return meet(this.piece, { circle: { cx, cy, radius } }, options)
  }

  override arcIntersection(arc: ArcRecord, options?: IntersectOptions): Point[] {
    return meet(this.piece, arcPiece(arc), options)
  }

  override ellipseIntersection(ellipse: EllipseRecord, options?: IntersectOptions): Point[] {
    return straightMeetsEllipse(this.piece, ellipse, options)
  }

  override ellipseArcIntersection(ellipseArc: EllipseArcLike, options?: IntersectOptions): Point[] {
    const points = straightMeetsEllipse(this.piece, ellipseArc.toEllipse(), options)
    return isExtended(options) ? points : points.filter((p) => ellipseArc.isPointInEllipseArc(p))
  }

  override polylineIntersection(polyline: { dataArray: PolylineItem[] }, options?: IntersectOptions): Point[] {
    return meetItems(this.piece, polyline.dataArray, options)
  }

  /** The box is never extended. */
  override rectIntersection(box: Bbox, options?: IntersectOptions): Point[] {
    return meetAny(isExtended(options) ? unbounded(this.piece) : this.piece, boxPieces(box), { tol: options?.tol })
  }

  override pointIntersection(point: Point, options?: IntersectOptions): Point[] {
    return this.isPtOn(point, { extend: isExtended(options) }) ? [{ x: point.x, y: point.y }] : []
  }
}

function place(record: RayRecord, basePoint: Point, direction: Point): void {
  const { x, y } = unit(direction)
  record.unitDir.x = x
  record.unitDir.y = y
  record.basePoint = basePoint
}
