import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, dcmp } from '#common/tolerance.ts'
import { directionAngle, normalizeDegrees, toDegree, toRadian } from './angle.ts'
import { GeoArc } from './arc.ts'
import { centerByTangent } from './arcMath.ts'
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
} from './curve.ts'
import { type Straight, segment, straightsMeet } from './intersect/meet.ts'
import { PieceCurve } from './meetingCurve.ts'
import * as math from './lineMath.ts'
import type { GeneralLine, SlopeLine, TwoPoints } from './lineMath.ts'
import type { CornerOptions, Shape } from './fillet/corner.ts'
import { emptyFillet, type FilletCurve, joinCurves, swapFilletIndexes } from './fillet/result.ts'
import { GeoPoint } from './point.ts'
import { asSpans, type Mark, remains } from './remains.ts'
import type { ArcRecord, Bbox, LineRecord, MatrixRecord, Point, PolylineLineItem, SnapResult } from './types.ts'
import { Vector } from './vector.ts'
import {
  add,
  along,
  clamp,
  distance,
  distanceSquared,
  dot,
  lerp,
  midPoint,
  pointTowards,
  rotateAbout,
  rotateVector,
  samePoint,
  side,
  sub,
  transform,
} from './vec.ts'

interface OnLineOptions {
  tol?: number
  extended?: boolean
}

const copy = ({ x, y }: Point): Point => ({ x, y })

/** A straight segment; its statics are the toolbox for straight lines in all their forms. */
export class GeoLine extends PieceCurve<null> implements LineRecord, TwoPoints {
  x1: number
  y1: number
  x2: number
  y2: number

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

  get p1(): Point {
    return { x: this.x1, y: this.y1 }
  }

  get p2(): Point {
    return { x: this.x2, y: this.y2 }
  }

  get start(): Point {
    return this.p1
  }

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

  static fromPolylineItem(item: PolylineLineItem): GeoLine {
    return new GeoLine(item.startPoint, item.endPoint)
  }

  toPolylineItem({ startWidth = 0, endWidth = 0 }: { startWidth?: number; endWidth?: number } = {}): PolylineLineItem {
    return { type: ObjectNameEnum.Line, startPoint: this.p1, endPoint: this.p2, startWidth, endWidth }
  }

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
    return { minX: Math.min(x1, x2), minY: Math.min(y1, y2), maxX: Math.max(x1, x2), maxY: Math.max(y1, y2) }
  }

  /** Direction in degrees, for comparing. */
  orientation(): number {
    return toDegree(Vector.angle(this.p1, this.p2))
  }

  // Feet and nearest points

  getNearestPointRatio(pt: Point, { extend = false }: OnCurveOptions = {}): number {
    const t = math.footRatio(this.p1, this.p2, pt)
    return extend ? t : clamp(t, 0, 1)
  }

  getNearestPoint(pt: Point, { extend = false }: OnCurveOptions = {}): Point {
    return extend ? math.footOnLine(this.p1, this.p2, pt) : math.nearestOnSegment(this.p1, this.p2, pt)
  }

  getNearest(pt: Point): SnapResult {
    const snapPos = math.nearestOnSegment(this.p1, this.p2, pt)
    return { snapPos, minDist: distance(snapPos, pt) }
  }

  ptLineDist(pt: Point, { p1, p2 }: TwoPoints = this): number {
    return math.distanceToLine(p1, p2, pt)
  }

  /** A foot within `tol` of the first point is that point. */
  ptProjection(pt: Point, { p1, p2 }: TwoPoints = this, tol: number = DEFAULT_TOL): Point {
    const foot = math.footOnLine(p1, p2, pt)
    return samePoint(foot, p1, tol) ? copy(p1) : foot
  }

  /** Lines within 0.01 of an axis direction count as exactly so. */
  pointVertical(pt: Point): Point {
    if (Math.abs(this.y1 - this.y2) <= 0.01) return { x: pt.x, y: this.y1 }
    if (Math.abs(this.x1 - this.x2) <= 0.01) return { x: this.x1, y: pt.y }
    return math.footOnLine(this.p1, this.p2, pt)
  }

  getPerpendicularPointAndExtendLine(pt: Point): Perpendicular {
    const point = math.footOnLine(this.p1, this.p2, pt)
    if (this.isPtOn(point)) return { point }
    return { point, start: distance(point, this.p2) < distance(point, this.p1) ? this.p2 : this.p1 }
  }

  // On the line and beside it

  isPtOn(pt: Point | null | undefined, options?: OnCurveOptions): boolean
  isPtOn(pt: Point | null | undefined, line: TwoPoints | undefined, options?: OnCurveOptions): boolean
  isPtOn(pt: Point | null | undefined, second?: TwoPoints | OnCurveOptions, third?: OnCurveOptions): boolean {
    if (!pt) return false
    const { p1, p2 } = second && 'p1' in second ? second : this
    const { tol = DEFAULT_TOL, extend = false } = third ?? (second && !('p1' in second) ? second : {})
    // Not a number for a line without length, which so holds no point.
    const away = Math.abs(side(p1, p2, pt)) / distance(p1, p2)
    return away <= tol && (extend || GeoPoint.checkPointBetweenTwoPoint(p1, p2, pt, tol))
  }

  ptPointOnLine(pt: Point): boolean {
    return this.isPtOn(pt)
  }

  /** Position of a point of the line: 0 at its start, 1 at its end. */
  pointParam(pt: Point, options?: OnCurveOptions): number {
    if (!this.isPtOn(pt, options)) throw new Error('The point is not on the line!')
    if (samePoint(this.p1, this.p2)) throw new Error('Invalid line data!')
    const { x1, y1, x2, y2 } = this
    return Math.abs(x2 - x1) > Math.abs(y2 - y1) ? (pt.x - x1) / (x2 - x1) : (pt.y - y1) / (y2 - y1)
  }

  /** Whether the point lies on the left. */
  toward(pt: Point): boolean {
    return GeoLine.pointInLineSide(this.p1, this.p2, pt)
  }

  /** The points of the infinite line at this distance from the end. */
  pointsMove(d: number): [Point, Point] {
    return GeoLine.getTwoPointsByTwoPoints(this.p1, this.p2, this.p2, 2 * d)
  }

  /** The points at this distance to the left and to the right of `point`. */
  otherPointsVertical(point: Point, d: number): [Point, Point] {
    return math.besideLine(this.p1, this.p2, point, d)
  }

  static pointInLineSide(p1: Point, p2: Point, pt: Point): boolean {
    return side(p1, p2, pt) > 0
  }

  static pointInSameSide(l1: Point, l2: Point, a: Point, b: Point): boolean {
    return side(l1, l2, a) * side(l1, l2, b) >= 0
  }

  /** Above the line; left of a vertical one. */
  static pointInLineTop(start: Point, end: Point, pt: Point): boolean {
    const rising = start.x === end.x ? start.y <= end.y : start.x < end.x
    return rising ? side(start, end, pt) > 0 : side(end, start, pt) > 0
  }

  /** Below the line; right of a vertical one. */
  static pointInLineSideUndirected(p1: Point, p2: Point, target: Point): boolean {
    if (Math.abs(p1.x - p2.x) <= 0.1) return target.x > p1.x
    return p1.x < p2.x ? side(p1, p2, target) < 0 : side(p2, p1, target) < 0
  }

  /** Whether both points lie in the same direction from `base`. */
  static checkPointWardByPoint(point: Point, base: Point, target: Point): boolean {
    return dot(sub(point, base), sub(target, base)) > 0
  }

  static pointInLine(p1: Point, p2: Point, point: Point, options?: OnLineOptions): boolean {
    return math.isInLine(p1, p2, point, options?.tol)
  }

  static pointInLineSegment(p1: Point, p2: Point, point: Point, options?: OnLineOptions): boolean {
    if (!options?.extended) return math.isOnSegment(p1, p2, point, options?.tol)
    return !samePoint(p1, p2, options.tol) && math.isInLine(p1, p2, point, options.tol)
  }

  static checkPointBetweenTwoPoint = math.isBetween

  /** The first two neighbours of `points` in whose line the position lies. */
  static checkPointInWhichLine(points: readonly Point[], pos: Point): [Point, Point] | undefined {
    for (let i = 0; i + 1 < points.length; i++) {
      if (math.isInLine(points[i], points[i + 1], pos)) return [copy(points[i]), copy(points[i + 1])]
    }
    return undefined
  }

  // Forms of a line

  toGeneralFormLine(): GeneralLine {
    return math.generalLine(this.p1, this.p2)
  }

  static getNormalLine = math.generalLine
  static normalLineFeet = math.footOnGeneralLine

  /** Through a point at an angle in degrees. */
  static normalLine(x: number, y: number, angle: number): GeneralLine {
    const turn = normalizeDegrees(angle) % 180
    if (dcmp(turn - 90) === 0) return { a: 1, b: 0, c: 0 - x }
    if (dcmp(turn) === 0 || dcmp(turn - 180) === 0) return { a: 0, b: 1, c: 0 - y }
    const k = Math.tan(toRadian(angle))
    return { a: k, b: -1, c: y - k * x }
  }

  static getPerpendicular(point: Point, { a, b }: GeneralLine): GeneralLine {
    return { a: b, b: 0 - a, c: a * point.y - b * point.x }
  }

  static createFromGeneralFormLine({ a, b, c }: GeneralLine): GeoLine {
    if (dcmp(a) === 0) return new GeoLine({ x: 0, y: -c / b }, { x: 1, y: -c / b })
    if (dcmp(b) === 0) return new GeoLine({ x: -c / a, y: 0 }, { x: -c / a, y: 1 })
    // Through the origin both intercepts are the same point.
    return c === 0
      ? new GeoLine({ x: 0, y: 0 }, { x: 1, y: -a / b })
      : new GeoLine({ x: 0, y: -c / b }, { x: -c / a, y: 0 })
  }

  /** Without `assertPrecision` nearly axis-parallel lines keep their slope. */
  static getLine(p1: Point, p2: Point, options?: { assertPrecision?: boolean }): SlopeLine {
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
  static countDistancePointToLine(p1: Point, p2: Point, point: Point): number {
    return samePoint(p1, p2, 0) ? 0 : math.distanceToLine(p1, p2, point)
  }

  static getDistByPointToLine(point: Point, { p1, p2 }: TwoPoints): number {
    return math.distanceToLine(p1, p2, point)
  }

  static getPointVerticalInLineVector({ p1, p2 }: TwoPoints, point: Point): Point {
    return math.footOnLine(p1, p2, point)
  }

  static getPerpendicularPt(start: Point, end: Point, pos: Point): Point {
    return math.footOnLine(start, end, pos)
  }

  /** The unsigned angle with the positive x axis, in degrees up to 180. */
  static getTwoPointAngleWithX(p1: Point, p2: Point, tol: number = DEFAULT_TOL): number {
    if (samePoint(p1, p2, tol)) return 0
    if (Math.abs(p1.x - p2.x) <= tol) return 90
    if (Math.abs(p1.y - p2.y) <= tol) return p1.x > p2.x ? 180 : 0
    return toDegree(Math.abs(Math.atan2(p2.y - p1.y, p2.x - p1.x)))
  }

  /** Clockwise from the positive x axis, in degrees below 360. */
  static getTwoPointAngleWithXPositiveDirect(p1: Point, p2: Point): number {
    return normalizeDegrees(-toDegree(directionAngle(p1, p2)))
  }

  /** At `p1` between the directions to the other two, in degrees up to 180. */
  static calculateAngleBetweenThreePoints(p1: Point, p2: Point, p3: Point): number {
    return toDegree(GeoPoint.getThreePointAngle(p1, p2, p3))
  }

  /** The shortest distance between two segments. */
  static countLineAndLineMinLen(p11: Point, p12: Point, p21: Point, p22: Point): number {
    if (straightsMeet(segment(p11, p12), segment(p21, p22), false, DEFAULT_TOL)) return 0
    return Math.min(
      math.distanceToSegment(p21, p22, p11),
      math.distanceToSegment(p21, p22, p12),
      math.distanceToSegment(p11, p12, p21),
      math.distanceToSegment(p11, p12, p22),
    )
  }

  /** The shortest distance between a segment and an arc. */
  static getMinLenThatLineToArc(
    line: GeoLine,
    arc: ArcRecord & { center(): Point; getNearest(pt: Point): SnapResult },
  ): number {
    if (line.arcIntersection(arc).length) return 0
    const { p1, p2 } = line
    const foot = math.nearestOnSegment(p1, p2, arc.center())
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
    return Math.abs(d) < DEFAULT_TOL ? start : pointTowards(start, end, d)
  }

  static getPointInLineWithLength(start: Point, end: Point, d: number, options?: { notInLine?: boolean }): Point {
    return pointTowards(start, end, options?.notInLine ? -Math.abs(d) : Math.abs(d))
  }

  /** From `from` towards `point1`; to the other side when the segment is shorter. */
  static getPointInLineSegmentWithLength(point1: Point, from: Point, d: number, options?: OnLineOptions): Point {
    if (!d) return from
    const towards = pointTowards(from, point1, d)
    return GeoLine.pointInLineSegment(point1, from, towards, options) ? towards : pointTowards(from, point1, -d)
  }

  /** `angle` in degrees. */
  static getPointInLineWithLengthAndAngle(start: Point, d: number, angle: number): Point {
    return along(start, Vector.angleToVector(toRadian(angle)), d)
  }

  /** The points at half the total length from `point`, first the one on the side of `p1`. */
  static getTwoPointsByTwoPoints(p1: Point, p2: Point, point: Point, total: number): [Point, Point] {
    const direction = math.direction(p2, p1)
    return [along(point, direction, total / 2), along(point, direction, -total / 2)]
  }

  /** The points at half the total length from `point`, first the one of greater x, on a vertical line the upper one. */
  static getLineTwoPoints({ k }: SlopeLine, point: Point, total: number): [Point, Point] {
    const vertical = Math.abs(k) === Infinity
    const direction = vertical ? { x: 0, y: 1 } : { x: 1 / Math.hypot(1, k), y: k / Math.hypot(1, k) }
    return [along(point, direction, total / 2), along(point, direction, -total / 2)]
  }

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

  /** The inner points that divide the segment into equal parts. */
  static getEqualPoints(start: Point, end: Point, num: number): Point[] {
    return Array.from({ length: Math.max(0, num - 1) }, (_, i) => lerp(start, end, (i + 1) / num))
  }

  /** The centre of the arc from `start` to `end` that touches the line at its start. */
  static getArcCenterByTangent(p1: Point, p2: Point, start: Point, end: Point, options?: { eqTol?: number }): Point {
    return samePoint(start, end, options?.eqTol) ? start : centerByTangent(start, sub(p2, p1), end)
  }

  /** The candidate whose points lie nearest to the two positions. */
  static getTangentLineDifference<T extends TwoPoints>(
    tangentPos: Point | null | undefined,
    nearestPos: Point | null | undefined,
    tangentPoints: readonly T[],
  ): T | null {
    if (!tangentPos || !nearestPos) return null
    let best: T | null = null
    let lowest = Infinity
    for (const pair of tangentPoints) {
      const misfit = distanceSquared(tangentPos, pair.p1) + distanceSquared(nearestPos, pair.p2)
      if (misfit < lowest) {
        best = pair
        lowest = misfit
      }
    }
    return best
  }

  // Two lines

  static isParallel = math.areParallel
  static isVertical = math.arePerpendicular
  static isCollinear = math.areCollinear

  isColinear(other: TwoPoints, tol?: number): boolean {
    return math.areCollinear(this, other, tol)
  }

  /** The same segment, in either direction. */
  static equal(a: TwoPoints, b: TwoPoints, tol?: number): boolean {
    return GeoLine.equalWithPoints(a.p1, a.p2, b.p1, b.p2, tol)
  }

  static equalWithPoints(a: Point, b: Point, c: Point, d: Point, tol?: number): boolean {
    return (samePoint(a, c, tol) && samePoint(b, d, tol)) || (samePoint(a, d, tol) && samePoint(b, c, tol))
  }

  static isEndPointConcact(a: TwoPoints, b: TwoPoints): boolean {
    return [a.p1, a.p2].some((p) => samePoint(p, b.p1) || samePoint(p, b.p2))
  }

  /** Whether the second line contains the first. */
  static islineBOverlapLineA(lineA: TwoPoints, lineB: TwoPoints, tol: number = DEFAULT_TOL): boolean {
    const { p1, p2 } = lineB
    return [lineA.p1, lineA.p2].every((p) => math.distanceToSegment(p1, p2, p) <= tol)
  }

  /** Whether an end of the shorter line lies inside the longer one and both run the same way. */
  static isOverlap(first: TwoPoints, second: TwoPoints): boolean {
    const firstIsLonger = distance(first.p1, first.p2) >= distance(second.p1, second.p2)
    const [a, b] = firstIsLonger ? [first, second] : [second, first]
    return (
      math.areParallel(a, b) &&
      [b.p1, b.p2].some((p) => math.isOnSegment(a.p1, a.p2, p) && !samePoint(p, a.p1) && !samePoint(p, a.p2))
    )
  }

  /** Whether two collinear lines share more than `tol` of their length. */
  static hasOverlap(l1: TwoPoints, l2: TwoPoints, tol: number = DEFAULT_TOL): boolean {
    if (!math.areCollinear(l1, l2)) return false
    const span = Math.max(...[l1.p1, l1.p2].flatMap((p) => [distance(p, l2.p1), distance(p, l2.p2)]))
    return distance(l1.p1, l1.p2) + distance(l2.p1, l2.p2) - span > tol
  }

  /** The ends at which two collinear lines have to be split where they overlap. */
  overlapLineIntersect(line: GeoLine, tol: number = DEFAULT_TOL): Point[] {
    if (GeoLine.islineBOverlapLineA(this, line, tol)) return [this.p1, this.p2]
    if (GeoLine.islineBOverlapLineA(line, this, tol)) return [line.p1, line.p2]
    return this.isColinear(line, tol) ? [this.p1, this.p2, line.p1, line.p2] : []
  }

  /** The end at which two lines meet and from which they run in opposite directions. */
  static twoParallelLineConnectPoint(l1: TwoPoints, l2: TwoPoints): Point | null {
    const ends = [
      [l1.p1, l1.p2],
      [l1.p2, l1.p1],
    ]
    const others = [
      [l2.p1, l2.p2],
      [l2.p2, l2.p1],
    ]
    for (const [shared, far] of ends) {
      for (const [p, otherFar] of others) {
        if (samePoint(shared, p) && GeoPoint.checkPointBetweenTwoPoint(far, otherFar, shared)) return shared
      }
    }
    return null
  }

  // Meeting other curves

  get piece(): Straight {
    return segment(this.p1, this.p2)
  }

  /** Where two lines cross, with its positions along both. */
  static intersect(
    l1: TwoPoints,
    l2: TwoPoints,
    { extend = false, tol = DEFAULT_TOL }: OnCurveOptions = {},
  ): { point: Point; p1: number; p2: number } | undefined {
    const point = straightsMeet(segment(l1.p1, l1.p2), segment(l2.p1, l2.p2), extend, tol)
    if (!point) return undefined
    return { point, p1: math.footRatio(l1.p1, l1.p2, point), p2: math.footRatio(l2.p1, l2.p2, point) }
  }

  static twoLineIntersectPoint(l1: TwoPoints, l2: TwoPoints): Point | undefined {
    return math.linesCrossing(l1.p1, l1.p2, l2.p1, l2.p2)
  }

  static getFourPointIntersectPoint(
    a1: Point | null | undefined,
    a2: Point | null | undefined,
    b1: Point | null | undefined,
    b2: Point | null | undefined,
  ): Point | null {
    if (!a1 || !a2 || !b1 || !b2 || math.areParallel({ p1: a1, p2: a2 }, { p1: b1, p2: b2 })) return null
    return math.linesCrossing(a1, a2, b1, b2) ?? null
  }

  static getIntersectPointFromOblique(line1: SlopeLine, line2: SlopeLine): Point {
    const parallel = Math.abs(line1.k - line2.k) <= DEFAULT_TOL
    const point = parallel ? null : math.slopeLinesCrossing(line1, line2)
    return point ?? { x: Number.NaN, y: Number.NaN }
  }

  static getTwoGeneralFormLinesIntersectionPoint = math.generalLinesCrossing

  /** Null when the lines don't meet. */
  override lineIntersection(line: LineRecord, options?: IntersectOptions): Point[] | null {
    const extended = isExtended(options)
    const tol = options?.tol ?? DEFAULT_TOL
    if (!extended && boxesApart(this, line, tol)) return null
    const other = segment({ x: line.x1, y: line.y1 }, { x: line.x2, y: line.y2 })
    const point = straightsMeet(this.piece, other, extended, tol)
    return point ? [point] : null
  }

  /** Null when the point is off the line. */
  override pointIntersection(point: Point, options?: IntersectOptions): Point[] | null {
    return this.isPtOn(point, { tol: options?.tol, extend: isExtended(options) }) ? [copy(point)] : null
  }

  /** `line` is the test line, which starts at the tested point. */
  override getHatchXLineIntersect(line: GeoLine): HatchHits {
    const { start, end } = this
    if (this.isPtOn(line.start) || this.isPtOn(line.end)) return { points: [start], nextPoints: [null] }
    const hits: HatchHits = { points: [], nextPoints: [] }
    const list = (point: Point, next: Point | null) => {
      hits.points.push(point)
      hits.nextPoints.push(next)
    }
    if (math.areParallel(this, line)) {
      if (line.isPtOn(start)) list(start, end)
      if (line.isPtOn(end)) list(end, start)
      return hits
    }
    for (const p of this.intersectWith(line)) {
      if (!samePoint(p, line.start)) list(p, samePoint(p, start) ? end : samePoint(p, end) ? start : null)
    }
    return hits
  }

  // Offset

  /** The point beside the start, on the left for a positive distance. */
  getPos(d: number): Point {
    return math.besideLine(this.p1, this.p2, this.p1, d)[0]
  }

  /** To the left for a positive distance; a line without length stays where it is. */
  getOffsetCurves(d: number): GeoLine {
    if (samePoint(this.p1, this.p2)) return new GeoLine(this.p1, this.p2)
    const { p1, p2 } = this
    return new GeoLine(math.besideLine(p1, p2, p1, d)[0], math.besideLine(p1, p2, p2, d)[0])
  }

  getOffsetPlusOrMinus(point: Point): boolean {
    return side(this.p1, this.p2, point) >= 0
  }

  // Trimming

  /** The neighbours of `pos` among the crossings and the ends, in the line's direction. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    if (!intersections.length && !quickMode) return []
    const at = this.getNearestPointRatio(pos)
    let before: Mark = { at: 0, point: this.p1 }
    let after: Mark = { at: 1, point: this.p2 }
    for (const point of intersections) {
      const t = math.footRatio(this.p1, this.p2, point)
      if (t <= at && t > before.at) before = { at: t, point }
      if (t > at && t < after.at) after = { at: t, point }
    }
    return [before.point, after.point]
  }

  /** What remains without the pieces between pairs of points. */
  getTrimResult(pts: readonly (Point | readonly Point[])[]): EntityDescription[] {
    const mark = (point: Point): Mark => ({ at: this.getNearestPointRatio(point), point })
    const removed = asSpans(pts).map(([a, b]): [Mark, Mark] => [mark(a), mark(b)])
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
    switch (curve.geoType) {
      case GeoType.Arc:
      case GeoType.Circle:
        return getLineAndArcChamferResult(this, curve as FilletCurve, firstPos, secondPos, radius, options)
      case GeoType.Line:
        return getLineAndLineChamferResult(this, curve as GeoLine, firstPos, secondPos, radius, options)
      case GeoType.Ray:
      case GeoType.XLine:
        return swapFilletIndexes(curve.getCurveChamferResult(this, secondPos, firstPos, radius, options, viewBbox))
      default:
        return emptyFillet()
    }
  }

  // Changing line records

  /** In place, or as a new record. */
  static transformBy(line: LineRecord, tf: MatrixRecord, cloned = false): LineRecord {
    return setEnds(cloned ? { x1: 0, y1: 0, x2: 0, y2: 0 } : line, line, (p) => transform(p, tf))
  }

  /** In place, about the origin. */
  static rotate(line: LineRecord, angle: number): void {
    setEnds(line, line, (p) => rotateVector(p, angle))
  }

  /** In place. */
  static rotateBybasePoint(line: LineRecord, base: Point, angle: number): void {
    setEnds(line, line, (p) => rotateAbout(base, p, angle))
  }

  /** In place. */
  static mirror(line: LineRecord, p1: Point, p2: Point): void {
    setEnds(line, line, (p) => math.mirrorInLine(p1, p2, p))
  }

  /** In place. */
  static translate(line: LineRecord, offset: Point): void {
    setEnds(line, line, (p) => add(p, offset))
  }

  /** In place. */
  static scale(line: LineRecord, base: Point, factor: number): void {
    setEnds(line, line, (p) => lerp(base, p, factor))
  }
}

function setEnds<T extends LineRecord>(target: T, { x1, y1, x2, y2 }: LineRecord, move: (p: Point) => Point): T {
  const start = move({ x: x1, y: y1 })
  const end = move({ x: x2, y: y2 })
  target.x1 = start.x
  target.y1 = start.y
  target.x2 = end.x
  target.y2 = end.y
  return target
}

const boxesApart = (l: LineRecord, m: LineRecord, tol: number) =>
  Math.max(l.x1, l.x2) < Math.min(m.x1, m.x2) - tol ||
  Math.min(l.x1, l.x2) > Math.max(m.x1, m.x2) + tol ||
  Math.max(l.y1, l.y2) < Math.min(m.y1, m.y2) - tol ||
  Math.min(l.y1, l.y2) > Math.max(m.y1, m.y2) + tol

export const lineEntity = (p1: Point, p2: Point): EntityDescription => ({
  type: ObjectNameEnum.Line,
  attrs: { x1: p1.x, y1: p1.y, x2: p2.x, y2: p2.y },
})

export const shapeToSegment = (shape: Shape): GeoLine | GeoArc =>
  'radius' in shape ? GeoArc.toGeo(shape) : new GeoLine(shape.start!, shape.end!)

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
