/*
 * Models a straight segment as four mutable coordinates and gathers the functions for lines in one
 * class. Points, bounding box and intersection piece are built from the coordinates on each read,
 * so a change through the setters shows in the next call. Most of the arithmetic is handed to the
 * helper modules, some of whose functions are exposed directly as statics. Crossings with another
 * line go through a box check and then a general routine for straight pieces. Corners are chosen
 * by the type of the other curve and end in joinCurves, which receives a function here to turn
 * shapes back into segments. The direction from first to second point matters throughout: it sets
 * left and right, and positions from 0 to 1.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, dcmp } from '#common/numbers/tolerance.ts'
import { directionAngle, normalizeDegrees, toDegree, toRadian } from '../base/angle.ts'
import { GeoArc } from '../arc/arc.ts'
import {
  type EntityDescription,
  type FilletResult,
  type GeoCurve,
  GeoType,
  type HatchHits,
  type IntersectOptions,
  isExtended,
  type OnCurveOptions,
  type Perpendicular,
} from '../curve/curve.ts'
import { type Straight, segment, straightsMeet } from '../intersect/meet.ts'
import { PieceCurve } from '../curve/meetingCurve.ts'
import * as math from './lineMath.ts'
import type { GeneralLine, SlopeLine, TwoPoints } from './lineMath.ts'
import * as pairs from './linePairs.ts'
import * as points from './linePoints.ts'
import * as records from './lineRecords.ts'
import * as sides from './lineSides.ts'
import type { CornerOptions, Shape } from '../fillet/corner.ts'
import { emptyFillet, type FilletCurve, joinCurves, swapFilletIndexes } from '../fillet/result.ts'
import { GeoPoint } from '../base/point.ts'
import { asSpans, type Mark, remains } from '../curve/remains.ts'
import type { ArcRecord, Bbox, LineRecord, Point, PolylineLineItem, SnapResult } from '../base/types.ts'
import { Vector } from '../base/vector.ts'
import { along, clamp, copyPoint, distance, lerp, midPoint, pointTowards, samePoint, side } from '../base/vec.ts'

/** A straight segment; its statics are the toolbox for straight lines in all their forms. */
export class GeoLine extends PieceCurve<null> implements LineRecord, TwoPoints {
  x1: number
  y1: number
  x2: number
  y2: number

  /**
   * Copies the numbers, so later changes to the passed points don't reach the line. Equal points
   * are accepted; methods that need a direction handle that case themselves.
   */
  constructor(p1: Point, p2: Point) {
    super()
    this.x1 = p1.x
    this.y1 = p1.y
    this.x2 = p2.x
    this.y2 = p2.y
  }

  override get geoType() {
    return GeoType.Line
  }

  /**
   * Each read makes a new object, so writing to line.p1.x changes nothing in the line. Assign
   * start or end to move it.
   */
  get p1(): Point {
    return { x: this.x1, y: this.y1 }
  }

  get p2(): Point {
    return { x: this.x2, y: this.y2 }
  }

  get start(): Point {
    return this.p1
  }

  /**
   * Moves this end alone; the other stays, so length and direction change with it.
   */
  set start({ x, y }: Point) {
    this.x1 = x
    this.y1 = y
  }

  get end(): Point {
    return this.p2
  }

  set end({ x, y }: Point) {
    this.x2 = x
    this.y2 = y
  }

  static toGeo({ x1, y1, x2, y2 }: LineRecord): GeoLine {
    return new GeoLine({ x: x1, y: y1 }, { x: x2, y: y2 })
  }

  /**
   * The item's widths are not kept. They have to be passed again to toPolylineItem, which
   * otherwise writes 0 for both.
   */
  static fromPolylineItem(item: PolylineLineItem): GeoLine {
    return new GeoLine(item.startPoint, item.endPoint)
  }

  toPolylineItem({ startWidth = 0, endWidth = 0 }: { startWidth?: number; endWidth?: number } = {}): PolylineLineItem {
    return { type: ObjectNameEnum.Line, startPoint: this.p1, endPoint: this.p2, startWidth, endWidth }
  }

  /**
   * Gives a plain record, not a GeoLine, and leaves this line as it is.
   */
  reverse(): LineRecord {
    return { x1: this.x2, y1: this.y2, x2: this.x1, y2: this.y1 }
  }

  // Measuring

  getLength(): number {
    return distance(this.p1, this.p2)
  }

  mid(): Point {
    return midPoint(this.p1, this.p2)
  }

  paramPoint(t: number): Point {
    return lerp(this.p1, this.p2, t)
  }

  override getEndPoints(): Point[] {
    return [this.p1, this.p2]
  }

  getBbox(): Bbox {
    const { x1, y1, x2, y2 } = this
    // The ends may be drawn in either order, so each limit has to be picked from both.
    return { minX: Math.min(x1, x2), minY: Math.min(y1, y2), maxX: Math.max(x1, x2), maxY: Math.max(y1, y2) }
  }

  /** Direction in degrees, for comparing. */
  orientation(): number {
    return toDegree(Vector.angle(this.p1, this.p2))
  }

  // Feet and nearest points

  getNearestPointRatio(pt: Point, { extend = false }: OnCurveOptions = {}): number {
    const t = math.footRatio(this.p1, this.p2, pt)
    // On a line from (0, 0) to (10, 0) the point (15, 3) has the ratio 1.5 when extended, and 1
    // when held to the segment.
    return extend ? t : clamp(t, 0, 1)
  }

  getNearestPoint(pt: Point, { extend = false }: OnCurveOptions = {}): Point {
    return extend ? math.footOnLine(this.p1, this.p2, pt) : math.nearestOnSegment(this.p1, this.p2, pt)
  }

  getNearest(pt: Point): SnapResult {
    const snapPos = math.placeOnSegment(this.p1, this.p2, pt)
    return { snapPos, minDist: distance(snapPos, pt) }
  }

  /**
   * Measures to the infinite line, so a point beyond an end can be nearer here than in getNearest.
   * Another pair of points may stand in for this line.
   */
  ptLineDist(pt: Point, { p1, p2 }: TwoPoints = this): number {
    return math.distanceToLine(p1, p2, pt)
  }

  /** A foot within `tol` of the first point is that point. */
  ptProjection(pt: Point, { p1, p2 }: TwoPoints = this, tol: number = DEFAULT_TOL): Point {
    const foot = math.footOnLine(p1, p2, pt)
    // Gives back the exact coordinates of the first point instead of a foot off by rounding, as a
    // copy so that the caller's point isn't shared. The second point gets no such treatment.
    return samePoint(foot, p1, tol) ? copyPoint(p1) : foot
  }

  /** Lines within 0.01 of an axis direction count as exactly so. */
  pointVertical(pt: Point): Point {
    // The limit is a difference in coordinates, not an angle, so a short line passes more easily
    // than a long one. The horizontal case comes first and so takes a line shorter than 0.01 both
    // ways. The result keeps the coordinate of the first point: from (0, 0) to (10, 0.005), the
    // point (5, 3) gives (5, 0).
    if (Math.abs(this.y1 - this.y2) <= 0.01) return { x: pt.x, y: this.y1 }
    if (Math.abs(this.x1 - this.x2) <= 0.01) return { x: this.x1, y: pt.y }
    return math.footOnLine(this.p1, this.p2, pt)
  }

  getPerpendicularPointAndExtendLine(pt: Point): Perpendicular {
    const point = math.footOnLine(this.p1, this.p2, pt)
    if (this.isPtOn(point)) return { point }
    // Reached only when the foot lies off the segment. For (15, 3) beside the line from (0, 0) to
    // (10, 0) the foot is (15, 0) and the nearer end, (10, 0), is where an extension begins.
    return { point, start: distance(point, this.p2) < distance(point, this.p1) ? this.p2 : this.p1 }
  }

  // On the line and beside it

  isPtOn(pt: Point | null | undefined, options?: OnCurveOptions): boolean
  isPtOn(pt: Point | null | undefined, line: TwoPoints | undefined, options?: OnCurveOptions): boolean
  isPtOn(pt: Point | null | undefined, second?: TwoPoints | OnCurveOptions, third?: OnCurveOptions): boolean {
    if (!pt) return false
    // A line and an options object are told apart by the key p1. The `in` operator also finds
    // inherited getters, so a GeoLine passes as well as a plain pair of points.
    const { p1, p2 } = second && 'p1' in second ? second : this
    // Options in third place win. The second argument serves as options only when it isn't a line;
    // otherwise the defaults apply.
    const { tol = DEFAULT_TOL, extend = false } = third ?? (second && !('p1' in second) ? second : {})
    // Not a number for a line without length, which so holds no point.
    const away = Math.abs(side(p1, p2, pt)) / distance(p1, p2)
    // The cross product divided by the length is the distance from the infinite line: for (5, 3)
    // and the line from (0, 0) to (10, 0), 30 / 10 = 3. Unless extended, the point must also lie
    // between the ends, with the same tolerance.
    return away <= tol && (extend || GeoPoint.checkPointBetweenTwoPoint(p1, p2, pt, tol))
  }

  ptPointOnLine(pt: Point): boolean {
    return this.isPtOn(pt)
  }

  /** Position of a point of the line: 0 at its start, 1 at its end. */
  pointParam(pt: Point, options?: OnCurveOptions): number {
    // A point off the line is refused rather than projected. A line of exactly no length already
    // fails here, because it holds no point.
    if (!this.isPtOn(pt, options)) throw new Error('The point is not on the line!')
    if (samePoint(this.p1, this.p2)) throw new Error('Invalid line data!')
    const { x1, y1, x2, y2 } = this
    // Dividing by the larger extent avoids a zero divisor on axis-parallel lines and loses less to
    // rounding. On the line from (0, 0) to (0, 10) the point (0, 5) gives 5 / 10 = 0.5. With
    // extend the result may lie outside 0 to 1.
    return Math.abs(x2 - x1) > Math.abs(y2 - y1) ? (pt.x - x1) / (x2 - x1) : (pt.y - y1) / (y2 - y1)
  }

  /** Whether the point lies on the left. */
  toward(pt: Point): boolean {
    return GeoLine.pointInLineSide(this.p1, this.p2, pt)
  }

  /** The points of the infinite line at this distance from the end. */
  pointsMove(d: number): [Point, Point] {
    // The helper takes the full length between its two points, hence the doubling: d = 3 asks for
    // 6 and gets 3 on each side of the end.
    return GeoLine.getTwoPointsByTwoPoints(this.p1, this.p2, this.p2, 2 * d)
  }

  /** The points at this distance to the left and to the right of `point`. */
  otherPointsVertical(point: Point, d: number): [Point, Point] {
    return math.besideLine(this.p1, this.p2, point, d)
  }

  static pointInLineSide(p1: Point, p2: Point, pt: Point): boolean {
    // A point exactly on the line is not on its left, whereas getOffsetPlusOrMinus counts it as
    // positive.
    return side(p1, p2, pt) > 0
  }

  static pointInSameSide(l1: Point, l2: Point, a: Point, b: Point): boolean {
    // Two cross products of equal sign have a positive product, those of opposite sign a negative
    // one. A point on the line makes it 0 and so counts as on the same side as any other point.
    return side(l1, l2, a) * side(l1, l2, b) >= 0
  }

  /**
   * Static fields like this one take their function when the class is evaluated, not when they are
   * called. The helper modules have to be ready by then, which matters if an import cycle is
   * introduced.
   */
  static pointInLineTop = sides.isAbove
  static pointInLineSideUndirected = sides.isBelow
  static checkPointWardByPoint = sides.areSameWay

  static pointInLine(p1: Point, p2: Point, point: Point, options?: sides.OnLineOptions): boolean {
    return math.isInLine(p1, p2, point, options?.tol)
  }

  static pointInLineSegment = sides.isInSegment
  static checkPointBetweenTwoPoint = math.isBetween
  static checkPointInWhichLine = sides.neighboursAround

  // Forms of a line

  toGeneralFormLine(): GeneralLine {
    return math.generalLine(this.p1, this.p2)
  }

  static getNormalLine = math.generalLine
  static normalLineFeet = math.footOnGeneralLine
  static normalLine = math.generalLineAtAngle
  static getPerpendicular = math.perpendicularGeneralLine

  /**
   * The two ends are merely sample points of an infinite line, so tests against the result usually
   * need the extend option. At least one of a and b must differ from 0.
   */
  static createFromGeneralFormLine({ a, b, c }: GeneralLine): GeoLine {
    // Without a the line is y = -c / b: 0, 2, -4 gives the points (0, 2) and (1, 2). This check
    // has to come before the divisions by a further down.
    if (dcmp(a) === 0) return new GeoLine({ x: 0, y: -c / b }, { x: 1, y: -c / b })
    // Without b the line is x = -c / a, and two heights, 0 and 1, give it its points.
    if (dcmp(b) === 0) return new GeoLine({ x: -c / a, y: 0 }, { x: -c / a, y: 1 })
    // Through the origin both intercepts are the same point.
    return c === 0
      ? new GeoLine({ x: 0, y: 0 }, { x: 1, y: -a / b })
      : new GeoLine({ x: 0, y: -c / b }, { x: -c / a, y: 0 })
  }

  /** Without `assertPrecision` nearly axis-parallel lines keep their slope. */
  static getLine(p1: Point, p2: Point, options?: { assertPrecision?: boolean }): SlopeLine {
    // Only an explicit false switches the tolerance off; a missing option keeps the default.
    return math.slopeLine(p1, p2, options?.assertPrecision === false ? 0 : DEFAULT_TOL)
  }

  static getK(p1: Point, p2: Point): number {
    return GeoPoint.getKByTwoPoint(p1, p2)
  }

  static getLineByKAndPoint = math.slopeLineThrough
  static getVerticalLine = math.perpendicularSlopeLine

  // Distances and angles

  static size = distance

  /** From the infinite line; 0 when the two points give no line. */
  static countDistancePointToLine = math.distanceAcross

  static getDistByPointToLine(point: Point, { p1, p2 }: TwoPoints): number {
    return math.distanceToLine(p1, p2, point)
  }

  /**
   * The foot may lie beyond the two points, since they only define the infinite line.
   */
  static getPointVerticalInLineVector({ p1, p2 }: TwoPoints, point: Point): Point {
    return math.footOnLine(p1, p2, point)
  }

  static getPerpendicularPt(start: Point, end: Point, pos: Point): Point {
    return math.footOnLine(start, end, pos)
  }

  /** The unsigned angle with the positive x axis, in degrees up to 180. */
  static getTwoPointAngleWithX(p1: Point, p2: Point, tol: number = DEFAULT_TOL): number {
    // The order matters: equal points would also pass the vertical check below and come out as 90
    // instead of 0.
    if (samePoint(p1, p2, tol)) return 0
    // Up and down both give 90, since the angle carries no sign.
    if (Math.abs(p1.x - p2.x) <= tol) return 90
    if (Math.abs(p1.y - p2.y) <= tol) return p1.x > p2.x ? 180 : 0
    // From (0, 0) to (1, -1) the arc tangent is -45 degrees, and the absolute value makes it 45.
    return toDegree(Math.abs(Math.atan2(p2.y - p1.y, p2.x - p1.x)))
  }

  /** Clockwise from the positive x axis, in degrees below 360. */
  static getTwoPointAngleWithXPositiveDirect(p1: Point, p2: Point): number {
    // The negation turns the counterclockwise angle into a clockwise one, and normalizing brings
    // it into range: straight up is 90, becomes -90 and ends as 270.
    return normalizeDegrees(-toDegree(directionAngle(p1, p2)))
  }

  /** At `p1` between the directions to the other two, in degrees up to 180. */
  static calculateAngleBetweenThreePoints(p1: Point, p2: Point, p3: Point): number {
    return toDegree(GeoPoint.getThreePointAngle(p1, p2, p3))
  }

  static countLineAndLineMinLen = pairs.segmentDistance

  /** The shortest distance between a segment and an arc. */
  static getMinLenThatLineToArc(
    line: GeoLine,
    arc: ArcRecord & { center(): Point; getNearest(pt: Point): SnapResult },
  ): number {
    // Has to come first, because the distances below are taken at a few chosen places and can all
    // be positive even where the two cross.
    if (line.arcIntersection(arc).length) return 0
    const { p1, p2 } = line
    // Of all points of the segment this one is closest to the centre, so it is the candidate where
    // the line passes the bulge of the arc.
    const foot = math.nearestOnSegment(p1, p2, arc.center())
    // The minimum is taken in both directions: from the arc's ends to the segment, and from the
    // segment's ends and the foot to the arc. For the right half of a unit circle and a line at x
    // = 3 the foot (3, 0) gives 2; for a line at x = -2 the arc's ends do.
    return Math.min(
      math.distanceToSegment(p1, p2, arc.start),
      math.distanceToSegment(p1, p2, arc.end),
      ...[p1, p2, foot].map((p) => arc.getNearest(p).minDist),
    )
  }

  // Points at a distance

  static getPointByDistance({ p1, p2 }: TwoPoints, d: number): Point {
    return pointTowards(p1, p2, d)
  }

  static getPointInLineDistance(start: Point, end: Point, d: number): Point {
    // For a distance below the tolerance the caller's own start object is returned, not a copy, so
    // changing the result would change the start as well.
    return Math.abs(d) < DEFAULT_TOL ? start : pointTowards(start, end, d)
  }

  static getPointInLineWithLength(start: Point, end: Point, d: number, options?: { notInLine?: boolean }): Point {
    // The sign of d is ignored and the option alone sets the direction. From (0, 0) towards (10,
    // 0), 3 gives (3, 0), or (-3, 0) with notInLine.
    return pointTowards(start, end, options?.notInLine ? -Math.abs(d) : Math.abs(d))
  }

  static getPointInLineSegmentWithLength = points.towardsWithin

  /** `angle` in degrees. */
  static getPointInLineWithLengthAndAngle(start: Point, d: number, angle: number): Point {
    // The angle fixes the direction by itself, so no second point is needed; it is converted
    // because the vector is built from radians.
    return along(start, Vector.angleToVector(toRadian(angle)), d)
  }

  static getTwoPointsByTwoPoints = points.halvesAbout
  static getLineTwoPoints = points.halvesOnSlope

  static getNearestPtFromOffsetPts(a: Point, b: Point, d: number): Point {
    return pointTowards(a, b, Math.abs(d))
  }

  /** The points at half the length from `foot` on the perpendicular through it. */
  static getVerticalLineTwoPoints(
    p1: Point,
    p2: Point,
    foot: Point,
    length: number,
    options?: { tol?: number },
  ): [Point, Point] {
    return math.perpendicularPair(p1, p2, foot, length / 2, options?.tol)
  }

  static getEqualPoints = points.dividing
  static getArcCenterByTangent = points.tangentArcCenter
  static getTangentLineDifference = points.nearestPair

  // Two lines

  static isParallel = math.areParallel
  static isVertical = math.arePerpendicular
  static isCollinear = math.areCollinear

  isColinear(other: TwoPoints, tol?: number): boolean {
    return math.areCollinear(this, other, tol)
  }

  static equal = pairs.areEqual
  static equalWithPoints = pairs.haveEqualEnds
  static isEndPointConcact = pairs.shareEnd
  static islineBOverlapLineA = pairs.isCovered
  static isOverlap = pairs.endsInside
  static hasOverlap = pairs.shareLength

  /** The ends at which two collinear lines have to be split where they overlap. */
  overlapLineIntersect(line: GeoLine, tol: number = DEFAULT_TOL): Point[] {
    // Full cover is tested before the general case, as then only the ends of the inner line
    // matter: 2 to 4 within 0 to 10 gives 2 and 4. When both lines are the same, this line's ends
    // are returned.
    if (GeoLine.islineBOverlapLineA(this, line, tol)) return [this.p1, this.p2]
    if (GeoLine.islineBOverlapLineA(line, this, tol)) return [line.p1, line.p2]
    // A partial overlap gives all four ends, own ones first: 0 to 5 with 3 to 8 yields 0, 5, 3, 8.
    // Callers that need them in order along the line have to sort them.
    return this.isColinear(line, tol) ? [this.p1, this.p2, line.p1, line.p2] : []
  }

  static twoParallelLineConnectPoint = pairs.straightJoint

  // Meeting other curves

  get piece(): Straight {
    // Built anew on each read, so it follows the current coordinates after an end has been moved.
    return segment(this.p1, this.p2)
  }

  static intersect = pairs.crossing

  static twoLineIntersectPoint(l1: TwoPoints, l2: TwoPoints): Point | undefined {
    return math.linesCrossing(l1.p1, l1.p2, l2.p1, l2.p2)
  }

  static getFourPointIntersectPoint = pairs.pointsCrossing
  static getIntersectPointFromOblique = pairs.slopesCrossing
  static getTwoGeneralFormLinesIntersectionPoint = math.generalLinesCrossing

  /** Null when the lines don't meet. */
  override lineIntersection(line: LineRecord, options?: IntersectOptions): Point[] | null {
    const extended = isExtended(options)
    const tol = options?.tol ?? DEFAULT_TOL
    // A cheap way out before the real calculation, valid only for lines held to their ends.
    // Extended ones may meet far outside both boxes: the line from (5, 1) to (5, 5) is apart from
    // the one from (0, 0) to (10, 0), yet extended it meets it at (5, 0).
    if (!extended && boxesApart(this, line, tol)) return null
    const other = segment({ x: line.x1, y: line.y1 }, { x: line.x2, y: line.y2 })
    const point = straightsMeet(this.piece, other, extended, tol)
    // Other methods here answer with an empty list, but this one uses null, so callers must check
    // before reading the length.
    return point ? [point] : null
  }

  /** Null when the point is off the line. */
  override pointIntersection(point: Point, options?: IntersectOptions): Point[] | null {
    // A missing tolerance is passed on as undefined, for which isPtOn takes its default. The copy
    // keeps the result independent of the caller's point.
    return this.isPtOn(point, { tol: options?.tol, extend: isExtended(options) }) ? [copyPoint(point)] : null
  }

  /** `line` is the test line, which starts at the tested point. */
  override getHatchXLineIntersect(line: GeoLine): HatchHits {
    const { start, end } = this
    // An edge that holds either end of the test line is answered at once with its own start and no
    // next point, whatever else it might cross.
    if (this.isPtOn(line.start) || this.isPtOn(line.end)) return { points: [start], nextPoints: [null] }
    const hits: HatchHits = { points: [], nextPoints: [] }
    // Both lists grow together, so a point and its next point share the same index.
    const list = (point: Point, next: Point | null) => {
      hits.points.push(point)
      hits.nextPoints.push(next)
    }
    // Parallel lines have no single crossing, so they are settled before the general search. An
    // edge lying along the test line lists each end that the test line covers, with the opposite
    // end as its next point; a parallel edge beside it lists nothing.
    if (math.areParallel(this, line)) {
      if (line.isPtOn(start)) list(start, end)
      if (line.isPtOn(end)) list(end, start)
      return hits
    }
    for (const p of this.intersectWith(line)) {
      // A hit at the tested point itself is left out. A hit at a corner names the edge's other
      // end, which shows to which side of the test line the edge runs; a hit between the ends has
      // null.
      if (!samePoint(p, line.start)) list(p, samePoint(p, start) ? end : samePoint(p, end) ? start : null)
    }
    return hits
  }

  // Offset

  /** The point beside the start, on the left for a positive distance. */
  getPos(d: number): Point {
    // The helper returns the left point first, which is why index 0 is taken. A negative distance
    // moves it to the right: -2 at (0, 0) on a line towards +x gives (0, -2).
    return math.besideLine(this.p1, this.p2, this.p1, d)[0]
  }

  /** To the left for a positive distance; a line without length stays where it is. */
  getOffsetCurves(d: number): GeoLine {
    // Without a direction there is no left or right. The result is still a new line, so callers
    // may change it without touching this one.
    if (samePoint(this.p1, this.p2)) return new GeoLine(this.p1, this.p2)
    const { p1, p2 } = this
    return new GeoLine(math.besideLine(p1, p2, p1, d)[0], math.besideLine(p1, p2, p2, d)[0])
  }

  getOffsetPlusOrMinus(point: Point): boolean {
    // Points on the line itself count as positive, so each point has an answer.
    return side(this.p1, this.p2, point) >= 0
  }

  // Trimming

  /** The neighbours of `pos` among the crossings and the ends, in the line's direction. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    // No crossings means nothing to trim to, unless quick mode accepts the line's own ends.
    if (!intersections.length && !quickMode) return []
    // The pick may lie beside or beyond the line; its ratio is held to 0 to 1.
    const at = this.getNearestPointRatio(pos)
    // The search starts from the two ends, so an end remains wherever no crossing lies on that
    // side of the pick.
    let before: Mark = { at: 0, point: this.p1 }
    let after: Mark = { at: 1, point: this.p2 }
    for (const point of intersections) {
      const t = math.footRatio(this.p1, this.p2, point)
      // A crossing replaces the mark only when it is closer to the pick, and one at or beyond an
      // end never does. With crossings at 3 and 7 on a line of length 10, a pick at 9 has the
      // ratio 0.9 and gets 7 and the end. A crossing exactly at the pick counts as before it, so
      // the piece after it is taken.
      if (t <= at && t > before.at) before = { at: t, point }
      if (t > at && t < after.at) after = { at: t, point }
    }
    return [before.point, after.point]
  }

  /** What remains without the pieces between pairs of points. */
  getTrimResult(pts: readonly (Point | readonly Point[])[]): EntityDescription[] {
    // The ratio is held to the segment, so a cut point beyond an end counts as lying at that end.
    const mark = (point: Point): Mark => ({ at: this.getNearestPointRatio(point), point })
    const removed = asSpans(pts).map(([a, b]): [Mark, Mark] => [mark(a), mark(b)])
    // On a line from 0 to 10, taking out 7 to 8 and 0 to 3 leaves 3 to 7 and 8 to 10. The pieces
    // are plain descriptions; this line itself stays unchanged.
    return remains(mark(this.p1), mark(this.p2), removed).map(([from, to]) => lineEntity(from.point, to.point))
  }

  // Fillet and chamfer

  override getCurveChamferResult(
    curve: GeoCurve,
    firstPos: Point,
    secondPos: Point,
    radius: number,
    options?: CornerOptions,
    viewBbox?: Bbox,
  ): FilletResult {
    // The type tag decides which casts below are valid, so a curve class must report the tag that
    // fits its shape.
    switch (curve.geoType) {
      case GeoType.Arc:
      case GeoType.Circle:
        return getLineAndArcChamferResult(this, curve as FilletCurve, firstPos, secondPos, radius, options)
      case GeoType.Line:
        return getLineAndLineChamferResult(this, curve as GeoLine, firstPos, secondPos, radius, options)
      case GeoType.Ray:
      case GeoType.XLine:
        // These curves do the work themselves with the line as the second partner. The picks are
        // therefore passed in reverse order, and the indexes in the result are swapped back so
        // that the caller still finds this line first.
        return swapFilletIndexes(curve.getCurveChamferResult(this, secondPos, firstPos, radius, options, viewBbox))
      default:
        // Other kinds of curve give an empty result instead of an error.
        return emptyFillet()
    }
  }

  // Changing line records

  static transformBy = records.transformBy
  static rotate = records.rotate
  static rotateBybasePoint = records.rotateAboutPoint
  static mirror = records.mirror
  static translate = records.translate
  static scale = records.scale
}

/**
 * True as soon as the boxes are separated along one axis. Each gap has to exceed the tolerance, so
 * that lines which just touch still reach the exact calculation. With tolerance 0, x ranges of 0
 * to 4 and 5 to 9 are apart because 4 < 5.
 */
const boxesApart = (l: LineRecord, m: LineRecord, tol: number) =>
  Math.max(l.x1, l.x2) < Math.min(m.x1, m.x2) - tol ||
  Math.min(l.x1, l.x2) > Math.max(m.x1, m.x2) + tol ||
  Math.max(l.y1, l.y2) < Math.min(m.y1, m.y2) - tol ||
  Math.min(l.y1, l.y2) > Math.max(m.y1, m.y2) + tol

/**
 * Keeps only the coordinates, so the points passed in may be changed or reused afterwards.
 */
export const lineEntity = (p1: Point, p2: Point): EntityDescription => ({
  type: ObjectNameEnum.Line,
  attrs: { x1: p1.x, y1: p1.y, x2: p2.x, y2: p2.y },
})

/**
 * The presence of a radius marks an arc. A shape without one must bring both start and end,
 * because the constructor reads their coordinates at once.
 */
export const shapeToSegment = (shape: Shape): GeoLine | GeoArc =>
  'radius' in shape ? GeoArc.toGeo(shape) : new GeoLine(shape.start!, shape.end!)

/**
 * The order of the lines matches the order of the picks, and both have to be swapped together. The
 * converter is passed along so that shapes can be turned into the segment classes used here.
 */
export const getLineAndLineChamferResult = (
  first: GeoLine,
  second: GeoLine,
  firstPos: Point,
  secondPos: Point,
  radius: number,
  options?: CornerOptions,
): FilletResult => joinCurves(first, second, firstPos, secondPos, radius, options, shapeToSegment)

/** With an arc or a circle. */
export const getLineAndArcChamferResult = (
  line: GeoLine,
  arc: FilletCurve,
  linePos: Point,
  arcPos: Point,
  radius: number,
  options?: CornerOptions,
): FilletResult => joinCurves(line, arc, linePos, arcPos, radius, options, shapeToSegment)
