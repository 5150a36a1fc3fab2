import { ObjectNameEnum } from '#common/objectTypes.ts'
import * as math from './bboxMath.ts'
import { type EntityDescription, GeoCurve, type GeoEntity, GeoType, type IntersectOptions } from '../curve/curve.ts'
import { GeoLine } from '../line/line.ts'
import { clipPolygon, polygonArea } from '../polygon/polygonMath.ts'
import { isBoxInsideItems } from '../polyline/area.ts'
import { copyItems, itemsThrough, vertices } from '../polyline/items.ts'
import { isOnItems } from '../polyline/params.ts'
import { splitAtPoints } from '../polyline/trim.ts'
import { asSpans } from '../curve/remains.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem, Rect, SnapResult } from './types.ts'
import { samePoint } from './vec.ts'

/** Kinds of geometry that meet the sides one by one; others answer for the whole outline. */
const SIMPLE_KINDS: ReadonlySet<GeoType> = new Set([
  GeoType.Arc,
  GeoType.Circle,
  GeoType.Ellipse,
  GeoType.EllipseArc,
  GeoType.Line,
  GeoType.Point,
])

/**
 * An axis-aligned box. An instance may carry an `angle` (radians) and then stands for the rectangle turned about its
 * top left corner; the static operations work on plain box records.
 */
export class GeoBbox extends GeoCurve implements Bbox {
  static readonly defaultBbox = math.defaultBbox
  static readonly isDefaultBbox = math.isDefaultBbox
  static readonly bboxToRect = math.bboxToRect
  static readonly rectToBbox = math.rectToBbox
  static readonly countPointsBbox = math.countPointsBbox
  static readonly getBboxFromPoints = math.getBboxFromPoints
  static readonly createByCenterAndDistance = math.createByCenterAndDistance
  static readonly genRect = math.genRect
  static readonly genRectByHeightAndWidth = math.genRectByHeightAndWidth
  static readonly bboxToPoints = math.bboxToPoints
  static readonly bboxToManyPoints = math.bboxToManyPoints
  static readonly getLeftBottomPoint = math.getLeftBottomPoint
  static readonly centerPos = math.centerPos
  static readonly getArea = math.bboxArea
  static readonly countBboxMaxLength = math.countBboxMaxLength
  static readonly equal = math.bboxEqual
  static readonly isPointInBbox = math.isPointInBbox
  static readonly bboxContain = math.bboxContain
  static readonly isIntersected = math.isIntersected
  static readonly getIntersection = math.getIntersection
  static readonly bboIntersect = math.bboIntersect
  static readonly countLineBboxIntersect = math.countLineBboxIntersect
  static readonly mergeBboxArray = math.mergeBboxArray
  static readonly mergeRectArray = math.mergeRectArray
  static readonly expand = math.expandBbox
  static readonly modifyBBox = math.modifyBBox
  static readonly adjustBoundingBox = math.adjustBoundingBox
  static readonly transformBbox = math.transformBbox
  static readonly translateBbox = math.translateBbox

  static bboxToGeoBbox(box: Bbox): GeoBbox {
    return new GeoBbox(box.minX, box.minY, box.maxX, box.maxY)
  }

  static rectToGeoBbox(rect: Rect): GeoBbox {
    return GeoBbox.bboxToGeoBbox(math.rectToBbox(rect))
  }

  static transformBy<T extends Bbox>(box: T, matrix: MatrixRecord, clone = false): T {
    const moved = math.transformBbox(box, matrix)
    return clone ? (moved as T) : Object.assign(box, moved)
  }

  /** Whether the box lies inside the closed polyline, which does not enter it. */
  static isBboxInPolyline(box: Bbox, polyline: { dataArray: PolylineItem[] }): boolean {
    return isBoxInsideItems(polyline.dataArray, box)
  }

  constructor(
    public minX: number,
    public minY: number,
    public maxX: number,
    public maxY: number,
    public angle?: number,
  ) {
    super()
  }

  override get geoType(): GeoType {
    return GeoType.Bbox
  }

  get width(): number {
    return this.maxX - this.minX
  }

  get height(): number {
    return this.maxY - this.minY
  }

  center(): Point {
    return math.centerPos(this)
  }

  getArea(): number {
    return math.bboxArea(this)
  }

  /** The length of the outline. */
  getLength(): number {
    return 2 * (this.width + this.height)
  }

  override getClosedLength(): number {
    return this.getLength()
  }

  /** The corners counter-clockwise from the top left one, which ends the list too, turned about it or the centre. */
  getPoints(aboutCenter = false): Point[] {
    const corners = this.getCorners(aboutCenter)
    return [...corners, { ...corners[0] }]
  }

  override getEndPoints(): Point[] {
    return this.getCorners(false)
  }

  getBbox(): Bbox {
    return math.getBboxFromPoints(this.getCorners(false))
  }

  /** Computed anew each time, since the bounds may be changed. */
  override bbox(): Bbox {
    return this.getBbox()
  }

  contain(box: Bbox): boolean {
    return math.bboxContain(this, box)
  }

  toSegments(): GeoLine[] {
    const corners = this.getCorners(false)
    return corners.map((corner, i) => new GeoLine(corner, corners[(i + 1) % 4]))
  }

  /** On the outline of the unturned box. */
  isPtOn(point: Point | null | undefined): boolean {
    return !!point && isOnItems(itemsThrough(math.bboxToPoints(this), true), point)
  }

  /**
   * The nearest place of the unturned box, which for a point inside is the point itself. Beside a corner the distance is
   * the smaller of the two gaps: a lower bound that is cheap to compare.
   */
  getNearest({ x, y }: Point): SnapResult {
    const snapPos = {
      x: Math.min(Math.max(x, this.minX), this.maxX),
      y: Math.min(Math.max(y, this.minY), this.maxY),
    }
    const gaps = [Math.abs(x - snapPos.x), Math.abs(y - snapPos.y)].filter((gap) => gap > 0)
    const toSides = [x - this.minX, this.maxX - x, y - this.minY, this.maxY - y]
    return { snapPos, minDist: Math.min(...(gaps.length ? gaps : toSides)), minIndex: undefined }
  }

  // Overlaps

  /** The share of this box that the other covers, from 0 to 1. */
  overlapAreaRatio(box: Bbox): number {
    const common = math.getIntersection(this, box)
    return common ? math.bboxArea(common) / this.getArea() : 0
  }

  /** The share of this box that the polygon covers. */
  overlapAreaRatioOfSelf(polygon: readonly Point[]): number {
    const covered = polygonArea(clipPolygon(polygon, math.bboxToPoints(this)))
    return covered > 0 ? covered / this.getArea() : 0
  }

  // Meeting other geometry

  /** Side by side: a curve through a corner yields it twice. */
  segmentIntersection(geo: GeoEntity, options?: IntersectOptions): Point[] {
    return SIMPLE_KINDS.has(geo.geoType) ? this.meetSides(geo, options) : []
  }

  private meetSides(geo: GeoEntity, options?: IntersectOptions): Point[] {
    return this.toSegments().flatMap((segment) => segment.intersectWith(geo, options))
  }

  override intersectWith(geo: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(geo, options)
  }
  override lineIntersection(line: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(line, options)
  }
  override arcIntersection(arc: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(arc, options)
  }
  override circleIntersection(circle: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(circle, options)
  }
  override ellipseIntersection(ellipse: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(ellipse, options)
  }
  override ellipseArcIntersection(ellipseArc: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(ellipseArc, options)
  }
  override pointIntersection(point: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(point, options)
  }
  override polylineIntersection(polyline: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(polyline, options)
  }
  override rectIntersection(box: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(box, options)
  }
  override splineIntersection(spline: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(spline, options)
  }
  override rayIntersection(ray: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(ray, options)
  }
  override xlineIntersection(xline: GeoEntity, options?: IntersectOptions): Point[] {
    return this.meetSides(xline, options)
  }

  override isIntersectedWith(rect: Rect): boolean {
    return this.toSegments().some((segment) => segment.isIntersectedWith(rect))
  }

  // Trimming the outline, which is turned by the angle

  /** The ends of the stretch between two crossings on which the pick point lies. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    if (!intersections.length && !quickMode) return []
    const part = this.cutOutline(intersections).find((items) => isOnItems(items, pos))
    return part ? [part[0].startPoint, part[part.length - 1].endPoint] : []
  }

  /** The polylines that remain of the outline without the stretches between the pairs of points. */
  getTrimResult(pairs: readonly (Point | readonly Point[])[]): EntityDescription[] {
    const unused = asSpans(pairs)
    if (!unused.length) return []
    const remaining = this.cutOutline(unused.flat()).filter((items) => {
      const chain = vertices(items)
      const found = unused.findIndex(
        ([from, to]) => samePoint(from, chain[0]) && samePoint(to, chain[chain.length - 1]),
      )
      if (found >= 0) unused.splice(found, 1)
      return found < 0
    })
    return remaining.map((items) => ({ type: ObjectNameEnum.PolylinePlus, attrs: { dataArray: copyItems(items) } }))
  }

  private cutOutline(points: readonly Point[]): PolylineItem[][] {
    return splitAtPoints(itemsThrough(this.getEndPoints(), true), points)
  }

  private getCorners(aboutCenter: boolean): Point[] {
    const corners = math.bboxToPoints(this)
    if (!this.angle) return corners
    const pivot = aboutCenter ? this.center() : corners[0]
    const cos = Math.cos(this.angle)
    const sin = Math.sin(this.angle)
    return corners.map(({ x, y }) => ({
      x: pivot.x + (x - pivot.x) * cos - (y - pivot.y) * sin,
      y: pivot.y + (x - pivot.x) * sin + (y - pivot.y) * cos,
    }))
  }
}
