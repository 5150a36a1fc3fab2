/*
 * Represents a polyline as a list of line and arc items and answers questions about its geometry:
 * measure, places along it, cuts, offsets, crossings and hits on its band. Most of the arithmetic
 * is in functions over plain item lists, which the class passes its list to and whose results it
 * wraps in polylines or descriptions. For crossings with other curves the items are first turned
 * into line and arc objects, which are built once and kept. Results therefore hold only as long as
 * the items are left unchanged. Joining with another curve goes through
 * getChamferResultByGeoPolyline, which decides what is updated, created or removed.
 */
import { equal } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle } from '../base/angle.ts'
import { GeoArc } from '../arc/arc.ts'
import {
  type EntityDescription,
  type FilletArguments,
  type FilletResult,
  GeoCurve,
  type GeoEntity,
  GeoType,
  type HatchHits,
  type IntersectOptions,
  isExtended,
  type OnCurveOptions,
} from '../curve/curve.ts'
import { isIntersected } from '../base/bboxMath.ts'
import type { CornerOptions } from '../fillet/corner.ts'
import { joinEveryCorner, joinPolylines, joinWithin } from '../fillet/polyline.ts'
import { emptyFillet, refusal } from '../fillet/result.ts'
import { GeoLine } from '../line/line.ts'
import { Matrix } from '../base/matrix.ts'
import { getPolygonGeoCenter } from '../polygon/polygonMath.ts'
import { enclosedArea } from './area.ts'
import * as crossings from './intersect.ts'
import * as list from './items.ts'
import { offsetItems, offsetTowards } from './offset.ts'
import * as params from './params.ts'
import { itemLength, nearestOnItem } from './segments.ts'
import { isLeftOfItems } from './side.ts'
import { splitAtPoints, trimRemains, trimSpan } from './trim.ts'
import { moveGripPointsAt } from './vertexEdit.ts'
import * as widths from './widths.ts'
import { asSpans } from '../curve/remains.ts'
import type {
  Bbox,
  MatrixRecord,
  Point,
  PolylineArcItem,
  PolylineItem,
  PolylineLineItem,
  Rect,
  SnapResult,
} from '../base/types.ts'
import { distinct, samePoint } from '../base/vec.ts'

export type { PolylineRecord, PolylineVertex } from './items.ts'
export { isLargeArcAfterTrim } from './params.ts'

type Segment = GeoLine | GeoArc

/** A polyline over an item list, which it keeps and never changes. */
export class GeoPolyline extends GeoCurve {
  /**
   * These are the module functions themselves, offered under the class so that callers can work on
   * plain item lists without building a polyline.
   */
  static readonly polylineVerticesToDataArray = list.itemsFromVertices
  static readonly polylineDataArrayToVertices = list.itemsToVertices
  static readonly getPolylineItemBulge = list.itemBulge
  static readonly getClosedPolylineLastLine = list.closingItem
  static readonly equal = list.equalPolylines
  /**
   * Scales the items it is given in place. Passing the list of a live polyline would change that
   * polyline behind its kept segments, so pass a copy.
   */
  static readonly scale = list.scaleItems
  static readonly getGripPoints = list.gripPoints
  static readonly getRectPolyline = list.rectangleItems
  static readonly getRectByPoints = list.rectangleOf
  static readonly getPolygonGeoCenter = getPolygonGeoCenter
  static readonly reversePolylineLineType = list.readForward
  static readonly reversePolylineItem = list.reverseItems
  static readonly moveGripPointsAt = moveGripPointsAt
  static readonly modifyPolylineItem = params.modifyItem
  static readonly getPolylinePartBetweenTwoPoints = params.partBetween
  static readonly pointInItem = params.isPointInItem
  static readonly trimPreview = params.trimPreview
  static readonly getBboxByDataArray = widths.getBboxByDataArray
  static readonly getBboxOfLine = widths.getBboxOfLine
  static readonly getBboxOfArc = widths.getBboxOfArc
  static readonly noNeedFix = widths.noNeedFix
  static readonly countObtuseAngleFixPoint = widths.countObtuseAngleFixPoint
  static readonly countTwoLineFixPoint = widths.countTwoLineFixPoint
  static readonly countCircleAndLineIntersect = crossings.countCircleAndLineIntersect
  static readonly countUnaryQuadraticEquation = crossings.countUnaryQuadraticEquation
  static readonly tranPLArc = list.arcItem

  static fromPoints(points: readonly Point[], isClosed = false): GeoPolyline {
    return new GeoPolyline(list.itemsThrough(points, isClosed))
  }

  static polylineItemToGeo(item: PolylineItem): Segment {
    if (item.type === 'line') return GeoLine.fromPolylineItem(item)
    if (item.type === 'arc') return GeoArc.fromPolylineItem(item)
    // The types allow only lines and arcs, so the compiler sees nothing left here and the cast is
    // needed to read the name. Stored data can still arrive with another type, and the message
    // names it.
    const { type } = item as { type: string }
    throw new Error(`polyline item type is not support, only "line" and "arc" and your type is "${type}"`)
  }

  static tranArcModel(item: PolylineArcItem): GeoArc {
    return GeoArc.fromPolylineItem(item)
  }

  static hasOverlap(pl1: GeoPolyline, pl2: GeoPolyline): boolean {
    return GeoPolyline.hasOverlapPoints(pl1.getPoints(), pl2.getPoints())
  }

  /** Whether chords of the two chains lie on one line and share a stretch of it. */
  static hasOverlapPoints(points1: readonly Point[], points2: readonly Point[]): boolean {
    // Works on chords, so an arc counts as the straight line between its ends.
    return crossings.chainsOverlap(points1, points2)
  }

  /** Half the width at a point of the arc. */
  static getArcRealWidth(_geo: GeoArc, item: PolylineArcItem, pos: Point): number {
    // The arc model is not read. The half width follows from the item and the position alone.
    return widths.arcHalfWidth(item, pos)
  }

  static transformBy<T extends list.PolylineRecord>(record: T, matrix: MatrixRecord, clone = false): T {
    const dataArray = list.transformItems(record.dataArray, matrix)
    // Without clone the record itself receives the new list and is returned, so everyone who holds
    // that record sees the change. With clone a shallow copy carries the new list and the record
    // keeps its old one.
    return clone ? { ...record, dataArray } : Object.assign(record, { dataArray })
  }

  /** In place, about the origin. */
  static rotate(record: list.PolylineRecord, angle: number): void {
    // There is no translation around the rotation, so the origin stays fixed. To turn about
    // another point the record has to be moved there and back.
    GeoPolyline.transformBy(record, new Matrix().rotate(angle))
  }

  /** In place. */
  static mirror(record: list.PolylineRecord, p1: Point, p2: Point): void {
    const angle = directionAngle(p1, p2)
    // Brings the axis onto the x axis: p1 goes to the origin and the direction to p2 is turned
    // flat. Then the sign of y is flipped and both steps are undone in reverse order. For an axis
    // from 0, 0 to 0, 1 the point 1, 0 goes to 0, −1, is flipped to 0, 1 and turned back to −1, 0.
    const flat = new Matrix().translate(-p1.x, -p1.y).rotate(-angle)
    GeoPolyline.transformBy(record, flat.scale(1, -1).rotate(angle).translate(p1))
  }

  /**
   * The array is the caller's own, not a copy, and readonly only prevents replacing it. Changing
   * its items afterwards would leave the segments below out of date.
   */
  readonly dataArray: PolylineItem[]
  /**
   * Filled on the first call of segments() and never reset, which relies on the items staying as
   * they are.
   */
  #segments?: Segment[]

  constructor(dataArray: PolylineItem[]) {
    super()
    // Tolerates null or undefined from untyped callers, so the other methods can rely on having an
    // array.
    this.dataArray = dataArray ?? []
  }

  override get geoType(): GeoType {
    return GeoType.Polyline
  }

  get closed(): boolean {
    // Worked out from the items on each call. There is no flag to keep in step with the list.
    return list.isClosed(this.dataArray)
  }

  /** The first start and every end; of a closed polyline, with `deduplicate`, the ends alone. */
  getPoints(deduplicate = false): Point[] {
    const points = list.vertices(this.dataArray)
    // A closed polyline names its seam twice, first and last. Dropping the first of them turns the
    // five points of a square into four and leaves the seam at the end of the list.
    return deduplicate && this.closed ? points.slice(1) : points
  }

  override getEndPoints(): Point[] {
    return this.getPoints()
  }

  toSegments(): Segment[] {
    // Items of any other type are skipped here, whereas polylineItemToGeo alone would throw. After
    // such a skip the index of a segment no longer matches that of its item. The static method can
    // be passed on unbound because it does not use this.
    return this.dataArray.filter(({ type }) => type === 'line' || type === 'arc').map(GeoPolyline.polylineItemToGeo)
  }

  getGeoItem(item: PolylineItem): Segment {
    return GeoPolyline.polylineItemToGeo(item)
  }

  getLength(): number {
    return this.dataArray.reduce((sum, item) => sum + itemLength(item), 0)
  }

  getArea(): number {
    return enclosedArea(this.dataArray)
  }

  getBbox(): Bbox {
    return widths.getBboxByDataArray(this.dataArray, this.closed)
  }

  reverse(): PolylineItem[] {
    return list.reverseItems(this.dataArray)
  }

  getNearest(pt: Point): SnapResult & { minIndex: number } {
    // This is also the answer for an empty polyline: an infinite distance, the origin and index 0.
    // Check minDist before using the point.
    const best = { minDist: Infinity, snapPos: { x: 0, y: 0 }, minIndex: 0 }
    this.dataArray.forEach((item, minIndex) => {
      const { point, distance } = nearestOnItem(item, pt)
      // The strict comparison keeps the earlier item when two are equally near, as happens at a
      // shared vertex.
      if (distance < best.minDist) Object.assign(best, { minDist: distance, snapPos: point, minIndex })
    })
    return best
  }

  // Places along the polyline

  override isPtOn(point: Point | null | undefined, { tol, extend = false }: OnCurveOptions = {}): boolean {
    if (!point) return false
    // The items themselves are asked first. Only with extend are the kept segments tried as well,
    // each continued beyond its own ends.
    return (
      params.isOnItems(this.dataArray, point, tol) ||
      (extend && this.segments().some((s) => s.isPtOn(point, { tol, extend })))
    )
  }

  pointParam(pt: Point, escape?: number, tol?: number): number | undefined {
    // A parameter is the item's index plus the fraction within it, so 1.25 is a quarter along the
    // second item. A point off the polyline gives undefined, which has to be told apart from the
    // valid 0.
    return params.pointParam(this.dataArray, pt, escape, tol)
  }

  paramPoint(param: number): Point {
    // Throws for a negative parameter, so pass on only what pointParam found.
    return params.paramPoint(this.dataArray, param)
  }

  nearestPointContaineExtend(pt: Point, options?: { extend?: boolean }): Point | undefined {
    return params.nearestOnItems(this.dataArray, pt, options?.extend)
  }

  getTrimPtInfos(points: readonly Point[]): params.TrimPointInfo[] {
    return params.trimPointInfos(this.dataArray, points)
  }

  isLargeArcAfterExtend(item: PolylineArcItem, startPoint: Point, endPoint: Point): boolean {
    return params.isLargeArcAfterExtend(item, startPoint, endPoint)
  }

  checkTwoArcCenter(
    item: PolylineArcItem,
    point1: Point,
    point2: Point,
    isStart: string,
    center: Point,
  ): number | undefined {
    // Only the exact word 'isStart' means that the start of the arc is the end that moves. Any
    // other string, the empty one included, means the end.
    return params.extendedArcAngle(item, point1, point2, isStart === 'isStart', center)
  }

  // Cutting

  splitByPoints(points: readonly Point[]): GeoPolyline[] {
    const parts = splitAtPoints(this.dataArray, points)
    // The same array coming back as the only part means that nothing was cut. The polyline itself
    // is then returned with its widths, whereas real parts are new polylines with their widths set
    // to 0.
    return parts.length === 1 && parts[0] === this.dataArray ? [this] : parts.map(thin)
  }

  splitByPoint(point: Point): GeoPolyline[] {
    const [cut] = params
      .allPointParams(this.dataArray, point)
      .filter((param) => param > 0 && param < this.dataArray.length)
    // Compared with undefined, so the meaning is plainly that no inner parameter was found. If the
    // polyline passes the point several times, only the first parameter listed is used.
    if (cut === undefined) return [this]
    return [
      thin(params.sliceItems(this.dataArray, 0, cut)),
      thin(params.sliceItems(this.dataArray, cut, this.dataArray.length)),
    ]
  }

  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    // Finds the stretch to remove around the pick, and getTrimResult then takes it away. An empty
    // list means there is nothing to trim. In quick mode a polyline without crossings is given up
    // whole.
    return trimSpan(this.dataArray, pos, intersections, quickMode)
  }

  getTrimResult(spans: readonly (Point | readonly Point[])[]): EntityDescription[] {
    // asSpans lets callers pass either plain points or lists of points. Each remaining stretch
    // becomes a description, not a GeoPolyline, and unlike the parts of splitByPoints it keeps its
    // widths. Nothing left gives an empty list.
    return trimRemains(this.dataArray, asSpans(spans)).map((dataArray) => ({
      type: ObjectNameEnum.PolylinePlus,
      attrs: { dataArray },
    }))
  }

  // Offsetting

  /** Whether the point lies on the plus side: left of the polyline, or outside a single arc. */
  getOffsetPlusOrMinus(point: Point): boolean {
    const [item, second] = this.dataArray
    // With no items there is no side to tell, and plus is the answer by convention.
    if (!item) return true
    // A single item answers by its own rule, which for an arc is inside or outside and not left or
    // right. From two items on, the side is judged along the whole list.
    return second ? isLeftOfItems(this.dataArray, point) : this.getGeoItem(item).getOffsetPlusOrMinus(point)
  }

  /** The first piece of the offset towards a point or, without one, to the left for a positive distance. */
  getOffsetCurves(distance: number, sidePoint?: Point): GeoPolyline {
    // An offset may leave no piece at all, and the default then gives a polyline without items
    // instead of a failure. Callers that need every piece use getPolylineOffsetCurves.
    const [first = []] = sidePoint
      ? offsetTowards(this.dataArray, distance, sidePoint)
      : offsetItems(this.dataArray, distance)
    return new GeoPolyline(first)
  }

  // Meeting itself and others

  selfIntersection(): Point[] {
    return crossings.selfIntersection(this.dataArray)
  }

  override getSelfIntersection(): Point[] {
    // The cached list is copied so that a caller can sort or extend the result without spoiling it
    // for the next one. The point objects are still shared.
    return [...crossings.cachedSelfIntersection(this.dataArray)]
  }

  /** Between the vertex chains of both polylines. */
  intersect(other: GeoPolyline): crossings.ChordCrossing[] {
    // Arcs take part as their chords. Besides the point, each crossing carries its place on this
    // polyline as p1 and on the other as p2.
    return crossings.chainCrossings(this.getPoints(), other.getPoints())
  }

  selfIntersect(): crossings.ChordCrossing[] {
    return crossings.chainSelfCrossings(this.getPoints())
  }

  /** With each item in turn; a crossing at a joint is listed for both of its items. */
  segmentIntersection(geo: GeoEntity, options?: IntersectOptions): Point[] {
    // Boxes may only be compared when both shapes end where their boxes do. Rays and construction
    // lines have no end, and extended shapes meet outside their boxes, so in these cases every
    // segment is tried.
    const isUnbounded = geo.geoType === GeoType.Ray || geo.geoType === GeoType.XLine || isExtended(options)
    const box = isUnbounded ? undefined : boxOf(geo)
    // A shape that offers no box skips the comparison too: the filter saves work and must not drop
    // a crossing.
    return this.segments()
      .filter((segment) => !box || isIntersected(segment.bbox(), box))
      .flatMap((segment) => segment.intersectWith(geo, options))
  }

  override polylineIntersection(other: GeoPolyline, options?: IntersectOptions): Point[] {
    // Equality is by content, so a separate copy with the same items counts as well. Such
    // polylines coincide everywhere, and only the places where one meets itself are useful as
    // points.
    if (equal(other.dataArray, this.dataArray)) return this.getSelfIntersection()
    const theirs = other.segments()
    // Extended segments can meet although their boxes are far apart, so each of theirs is tried
    // against all of these.
    if (isExtended(options)) return theirs.flatMap((segment) => this.segmentIntersection(segment, options))
    // Both lists are joined so that one search over boxes serves for all. Theirs come first, and
    // the condition below admits only pairs of one from each side. With 3 of theirs and 4 here,
    // the pair 2 and 5 is kept, while 1 and 2 both belong to the other polyline and are dropped.
    const all = [...theirs, ...this.segments()]
    const pairs = crossings.overlappingPairs(
      all.map((segment) => segment.bbox()),
      (i, j) => i < theirs.length && j >= theirs.length,
    )
    // The index j is on this polyline's side, so its segment asks and the options are seen from
    // here.
    return pairs.flatMap(([i, j]) => all[j].intersectWith(all[i], options))
  }

  /**
   * This and the following methods exist because the base class has one for each kind of curve. A
   * polyline treats them all alike, segment by segment, and only another polyline gets a method of
   * its own above.
   */
  override lineIntersection(line: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(line, options)
  }
  override arcIntersection(arc: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(arc, options)
  }
  override circleIntersection(circle: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(circle, options)
  }
  override ellipseIntersection(ellipse: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(ellipse, options)
  }
  override ellipseArcIntersection(ellipseArc: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(ellipseArc, options)
  }
  override pointIntersection(point: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(point, options)
  }
  override rayIntersection(ray: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(ray, options)
  }
  override xlineIntersection(xline: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(xline, options)
  }
  override rectIntersection(box: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(box, options)
  }
  override splineIntersection(spline: GeoEntity, options?: IntersectOptions): Point[] {
    return this.segmentIntersection(spline, options)
  }

  /** Whether the polyline touches the pick rectangle, its widths included. */
  override isIntersectedWith(rect: Rect): boolean {
    return widths.isPolylineHit(this.dataArray, this.closed, rect)
  }

  isIntersectedWithLine(item: PolylineLineItem, rect: Rect): boolean {
    // The single-item tests expect a prepared probe instead of the rectangle, so the conversion
    // must come first. isPolylineHit above takes the rectangle as it is.
    return widths.isLineHit(item, widths.probeOf(rect))
  }

  isIntersectedWithArc(item: PolylineArcItem, rect: Rect): boolean {
    return widths.isArcHit(item, widths.probeOf(rect))
  }

  isIntersectWithDataArrayCorner(item: PolylineItem, next: PolylineItem, pos: Point): boolean {
    return widths.isIntersectWithDataArrayCorner(item, next, pos)
  }

  getFixArcWithLine_arc(line: PolylineItem, arc: PolylineArcItem): PolylineArcItem {
    return widths.joinLineToArc(line, arc)
  }

  /** A polyline is crossed in passing: none of its points has a next one. */
  override getHatchXLineIntersect(line: GeoLine): HatchHits {
    // The start of the test line is where the search already stands and must not be found again. A
    // crossing at a joint is reported by both of its items, so repeated points are merged.
    const points = distinct(this.intersectWith(line).filter((p) => !samePoint(p, line.start)))
    // Both lists have to stay equally long, since an entry in one belongs to the entry at the same
    // index in the other.
    return { points, nextPoints: points.map(() => null) }
  }

  override getCurveChamferResult(...fillet: FilletArguments): FilletResult {
    return getChamferResultByGeoPolyline(this, ...fillet)
  }

  /** Every corner between straight segments that has room for it. */
  getPolylineCurveChamferResult(radius: number, options?: CornerOptions): FilletResult {
    const joined = joinEveryCorner(this.dataArray, radius, options)
    // A string is the reason why no corner could be joined. Anything else holds the new items.
    return typeof joined === 'string' ? refusal(joined) : asResult(joined)
  }

  private segments(): Segment[] {
    // Built on first need, because many polylines are never intersected with anything.
    return (this.#segments ??= this.toSegments())
  }
}

/**
 * Joins a polyline with a line, an arc or another polyline, which becomes part of it, or two segments of one polyline
 * with each other.
 */
export function getChamferResultByGeoPolyline(
  polyline: GeoPolyline,
  ...[curve, polylinePos, pos, radius, options]: FilletArguments
): FilletResult {
  const other = asItems(curve)
  // Curves other than lines, arcs and polylines have no items and cannot become part of a
  // polyline. They and empty lists give an empty result, not a refusal.
  if (!other?.length || !polyline.dataArray.length) return emptyFillet()
  // Compared by content, because both picks on one polyline may arrive as two objects. A different
  // polyline with identical items is treated as the same one.
  const isSame = equal(other, polyline.dataArray)
  const joined = isSame
    ? joinWithin(polyline.dataArray, polylinePos, pos, radius, options)
    : joinPolylines(polyline.dataArray, other, polylinePos, pos, radius, options)
  // Nothing was joined and no reason was given. The flag sets this apart from the plain empty
  // result above.
  if (!joined) return { ...emptyFillet(), isContinuePolyline: true }
  // Has to come before asResult, whose in operator throws on a string.
  if (typeof joined === 'string') return refusal(joined)
  const result = asResult(joined)
  // The other curve is listed for removal only when its items went into the polyline. If it is the
  // same polyline, or only joints were made, it has to stay. Index 2 is the second curve, as index
  // 1 is the polyline.
  return isSame || 'joint' in joined ? result : { ...result, destroyGeos: [{ index: 2, geo: curve }] }
}

/** The polyline with its new items, or the joints as curves of their own. */
function asResult(joined: { items: PolylineItem[] } | { joint: PolylineItem[] }): FilletResult {
  if ('items' in joined) return { ...emptyFillet(), updateGeos: [{ index: 1, geo: new GeoPolyline(joined.items) }] }
  // Joints are new curves that replace neither input, hence the index −1.
  const createGeos = joined.joint.map((item) => ({ index: -1, geo: GeoPolyline.polylineItemToGeo(item) }))
  return { ...emptyFillet(), createGeos }
}

function asItems(curve: GeoCurve): PolylineItem[] | undefined {
  // Hands out the polyline's own list without copying, so the joining code must treat it as
  // read-only. A line or an arc becomes a list of one item.
  if (curve instanceof GeoPolyline) return curve.dataArray
  return curve instanceof GeoLine || curve instanceof GeoArc ? [curve.toPolylineItem()] : undefined
}

/** The polylines at the distance on the side of the pick point, normally one. */
export function getPolylineOffsetCurves(polyline: GeoPolyline, distance: number, pick: Point): GeoPolyline[] {
  // Gives every piece, while getOffsetCurves keeps only the first. An offset that vanishes gives
  // an empty list.
  return offsetTowards(polyline.dataArray, distance, pick).map((items) => new GeoPolyline(items))
}

/** Outlines that are split have no widths. */
const thin = (items: PolylineItem[]): GeoPolyline =>
  new GeoPolyline(items.map((item) => ({ ...item, startWidth: 0, endWidth: 0 })))

function boxOf(geo: GeoEntity & { bbox?(): Bbox; getBbox?(): Bbox }): Bbox | undefined {
  // Shapes offer their box under either name, and bbox is tried first. With neither the result is
  // undefined, which segmentIntersection takes as no box to compare.
  return geo.bbox?.() ?? geo.getBbox?.()
}
