/*
 * Represents a circular arc by two ends, a radius and two flags, and works out centre, angles and
 * points from these on demand. Much of the calculation is handed to `arcMath`, and plain records
 * are made by `arcRecords`; `toGeo` turns such a record into an object with methods. `center()`
 * may raise a radius that is too short for the chord, so methods that read `this.radius` along
 * with the centre ask for the centre first. The static changes rewrite the record they are given,
 * whereas offsets, trims and extensions describe new arcs.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ANGLE_TOL, DEFAULT_TOL, dcmp, numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle, normalizeRadian, toDegree, toRadian, TWO_PI } from '../base/angle.ts'
import * as math from './arcMath.ts'
import * as build from './arcRecords.ts'
import {
  type EntityDescription,
  type FilletResult,
  type GeoCurve,
  GeoType,
  type HatchHits,
  type OnCurveOptions,
  type Perpendicular,
} from '../curve/curve.ts'
import { arcPiece, type Round } from '../intersect/meet.ts'
import { PieceCurve } from '../curve/meetingCurve.ts'
import type { CornerOptions } from '../fillet/corner.ts'
import { emptyFillet, type FilletCurve, joinCurves, swapFilletIndexes } from '../fillet/result.ts'
import { asSpans, type Mark, remains } from '../curve/remains.ts'
import { getTrimPathTwoPoints } from '../curve/select.ts'
import type {
  ArcRecord,
  Bbox,
  CircleRecord,
  LineRecord,
  MatrixRecord,
  Point,
  PolylineArcItem,
  SnapResult,
} from '../base/types.ts'
import { mirrorInLine } from '../line/lineMath.ts'
import { Matrix } from '../base/matrix.ts'
import {
  add,
  copyPoint,
  distance,
  lerp,
  pointTowards,
  rotateAbout,
  rotateVector,
  samePoint,
  side,
  transform,
} from '../base/vec.ts'

/** An arc by its ends; `isSweep` is true when it runs clockwise. */
export class GeoArc extends PieceCurve implements ArcRecord {
  start: Point
  end: Point
  /**
   * May be less than half the chord until `center()` has been called.
   */
  radius: number
  /**
   * More than half a turn. Two circles of the same radius pass through both ends, and this flag
   * together with `isSweep` picks one: changing one flag switches the centre to the other side of
   * the chord.
   */
  isLargeArc: boolean
  isSweep: boolean

  constructor(start: Point, end: Point, radius: number, isLargeArc: boolean, isSweep: boolean) {
    super()
    // The points are kept, not copied, so changing a coordinate of the point passed in changes the
    // arc as well.
    this.start = start
    this.end = end
    this.radius = radius
    this.isLargeArc = isLargeArc
    this.isSweep = isSweep
  }

  override get geoType() {
    return GeoType.Arc
  }

  // Making arcs

  static getArcBySEA = build.getArcBySEA
  /**
   * Can be null, as for an angle of 0. The result is a plain record without methods.
   */
  static getArcBySCA = build.getArcBySCA
  static getArcBySCE = build.getArcBySCE
  static getArcBySEC = build.getArcBySEC
  static getArcBySCL = build.getArcBySCL
  static getArcBySAR = build.getArcBySAR
  static getArcBySER = build.getArcBySER
  static getArcBySED = build.getArcBySED
  static getArcByThreePoint = build.getArcByThreePoint
  static getArcBySSC = build.getArcBySSC
  /**
   * Continues from the direction given by the last points; a straight continuation gives a result
   * of type 'config' instead of 'arc'.
   */
  static changeArcD = build.changeArcD
  static getVerticalPoints = build.getVerticalPoints
  static savePreDirectPoints = build.savePreDirectPoints

  static toGeo({ start, end, radius, isLargeArc, isSweep }: ArcRecord): GeoArc {
    return new GeoArc(start, end, radius, isLargeArc, isSweep)
  }

  static fromArctoGeoArc(record: ArcRecord): GeoArc {
    return GeoArc.toGeo(record)
  }

  static fromPolylineItem(item: PolylineArcItem): GeoArc {
    // Shares its end points with the item and drops the widths, so a way there and back needs the
    // widths passed to `toPolylineItem` again.
    return new GeoArc(item.startPoint, item.endPoint, item.radius, item.isLargeArc, item.isSweep)
  }

  toPolylineItem({ startWidth = 0, endWidth = 0 }: { startWidth?: number; endWidth?: number } = {}): PolylineArcItem {
    const { start, end, radius, isLargeArc, isSweep } = this
    return {
      type: ObjectNameEnum.Arc,
      startPoint: copyPoint(start),
      endPoint: copyPoint(end),
      startWidth,
      endWidth,
      radius,
      isLargeArc,
      isSweep,
    }
  }

  reverse(): ArcRecord {
    return math.reverseArc(this)
  }

  // Flags and angles

  static isLargeArc(start: Point, center: Point, end: Point, isClockWise = false): boolean {
    // The centre moves to the front here: callers pass it between the two ends.
    return math.isLargeSweep(center, start, end, isClockWise)
  }

  static getIsLargeArcByThreePoint(p1: Point, p2: Point, p3: Point, center = math.circumcenter(p1, p2, p3)): boolean {
    // The middle point serves to find the direction; the size is then measured from the first
    // point to the last.
    return math.isLargeSweep(center, p1, p3, GeoArc.getIsSweepByThreePoint(p1, p2, p3))
  }

  static getIsSweepByThreePoint(p1: Point, p2: Point, p3: Point): boolean {
    // For (0, 0), (1, 1), (2, 0) the third point lies right of the line through the first two, so
    // the arc is clockwise.
    return side(p1, p2, p3) < 0
  }

  /** Whether the shorter way from `start` to `end` is clockwise. */
  static isSweep(center: Point, start: Point, end: Point): boolean {
    return side(center, start, end) < 0
  }

  static getCenterByThreePoint = math.circumcenter

  static getRadiusByThreePoint(p1: Point, p2: Point, p3: Point): number {
    return distance(math.circumcenter(p1, p2, p3), p1)
  }

  /** The unsigned sweep in radians. */
  static getStartEndAngle(center: Point, start: Point, end: Point, isLargeArc: boolean): number {
    const sweep = normalizeRadian(directionAngle(center, end) - directionAngle(center, start))
    // The comparison with π is evaluated before `===`. From 0 to 90 degrees with the large flag,
    // the sweep of π/2 doesn't fit the flag and becomes 3π/2.
    return isLargeArc === sweep < Math.PI ? TWO_PI - sweep : sweep
  }

  static getPointByAngle(center: Point, angle: number, point: Point): Point {
    return rotateAbout(center, point, angle)
  }

  /** Whether a direction lies in the range between two others, both bounds widened a little. */
  checkAngleBetweenArc(angle: number, startAngle: number, endAngle: number, isSweep: boolean): boolean {
    // A hundredth of the range at most, so that a very short arc isn't widened out of proportion.
    const tol = Math.min(Math.abs(endAngle - startAngle) / 100, toRadian(ANGLE_TOL))
    // Swapped for a clockwise arc, so that the range runs counterclockwise from low to high in
    // both cases.
    const [low, high] = isSweep ? [endAngle, startAngle] : [startAngle, endAngle]
    const wraps = isSweep ? low >= high : low > high
    // A range through 0, such as 350 to 10 degrees, has low above high. An angle then fits when it
    // is past one bound or before the other, not both.
    return wraps ? angle > low - tol || angle < high + tol : angle > low - tol && angle < high + tol
  }

  // Measuring

  /** A chord longer than the diameter makes the radius half the chord. */
  center(): Point {
    const { cx, cy, radius } = math.arcCircle(this)
    // Stored on the arc, so a radius read after this call agrees with the centre returned.
    if (radius !== this.radius) this.radius = radius
    return { x: cx, y: cy }
  }

  angle(inDegrees = false): number {
    const sweep = math.arcSweep(this)
    return inDegrees ? toDegree(sweep) : sweep
  }

  getLength(): number {
    return math.arcLength(this)
  }

  static getLength(start: Point, end: Point, radius: number, isLargeArc: boolean): number {
    // The direction has no influence on the length, so either value would do here.
    return math.arcLength({ start, end, radius, isLargeArc, isSweep: false })
  }

  /** Between the arc and its chord. */
  getArea(): number {
    const sweep = math.arcSweep(this)
    // Sector less triangle. Past half a turn the sine is negative and the triangle is added:
    // radius 1 and 270 degrees give 3π/4 + 0.5.
    return (math.arcRadius(this) ** 2 / 2) * (sweep - Math.sin(sweep))
  }

  mid(): Point {
    return math.arcMiddle(this)
  }

  override getEndPoints(): Point[] {
    return [this.start, this.end]
  }

  getBbox(): Bbox {
    return math.arcBox(this)
  }

  getQuadrantPoints(): Point[] {
    return math.arcQuadrants(this)
  }

  getTessellationPoints(num: number): Point[] {
    // The number is for a whole circle: 36 gives a quarter 9 pieces and so 10 points. Very large
    // radii can get more.
    return math.arcPoints(this, num)
  }

  /** The end asked for and a point just inside the arc from there. */
  getCurvatureByPos(type: string): { startPoint: Point; nextPoint: Point } {
    // Any other value than 'start' means the end.
    const atStart = type === 'start'
    const startPoint = atStart ? this.start : this.end
    // Inwards is clockwise from the start of a clockwise arc and from the end of a
    // counterclockwise one, the two cases in which both sides of the comparison agree.
    const nextPoint = rotateAbout(this.center(), startPoint, atStart === this.isSweep ? -math.PROBE : math.PROBE)
    return { startPoint, nextPoint }
  }

  /** Direction of travel at a point of the arc. */
  getTangentAngleAtPoint(point: Point): number {
    // At right angles to the radius: a quarter turn ahead when counterclockwise, a quarter turn
    // back when clockwise.
    return normalizeRadian(directionAngle(this.center(), point) + (this.isSweep ? -Math.PI / 2 : Math.PI / 2))
  }

  /** Whether the point lies left of the chord. */
  toward(point: Point): boolean {
    return side(this.start, this.end, point) > 0
  }

  // Points on and near the arc

  isPointInArc(point: Point, tol?: number): boolean {
    return math.isOnArc(this, point, tol)
  }

  isPtOn(point: Point | null | undefined, { tol = DEFAULT_TOL, extend = false }: OnCurveOptions = {}): boolean {
    if (!point) return false
    // Extended, the distance from the centre decides and the ends play no part.
    return extend
      ? numberEqual(distance(this.center(), point), math.arcRadius(this), tol)
      : math.isOnArc(this, point, tol)
  }

  getNearest(pt: Point): SnapResult {
    // Comes first because it may raise the radius that the next line uses.
    const center = this.center()
    const onCircle = pointTowards(center, pt, this.radius)
    // A point at the centre has no direction to project along, so it is left to the comparison of
    // the ends. A tie there gives the end.
    if (math.isInArcRange(this, onCircle) && !samePoint(center, pt)) {
      return { snapPos: onCircle, minDist: distance(onCircle, pt) }
    }
    const toStart = distance(pt, this.start)
    const toEnd = distance(pt, this.end)
    return toStart < toEnd
      ? { snapPos: copyPoint(this.start), minDist: toStart }
      : { snapPos: copyPoint(this.end), minDist: toEnd }
  }

  getNearestPoint(pt: Point, { extend = false }: OnCurveOptions = {}): Point {
    return extend ? pointTowards(this.center(), pt, this.radius) : this.getNearest(pt).snapPos
  }

  getPerpendicularPointAndExtendLine(pt: Point): Perpendicular {
    const point = pointTowards(this.center(), pt, this.radius)
    // With the foot on the arc no extension line is needed, and `start` is left out.
    if (this.isPtOn(point)) return { point }
    const nearer = distance(point, this.start) > distance(point, this.end) ? this.end : this.start
    return { point, start: copyPoint(nearer) }
  }

  /** From the first to the second point in the arc's direction; 0 when one is off the arc. */
  getSubArcLength(start: Point, end: Point): number {
    // Equal points mean no length, not a whole turn.
    if (samePoint(start, end) || !this.isPointInArc(start) || !this.isPointInArc(end)) return 0
    const center = this.center()
    const turned = directionAngle(center, end) - directionAngle(center, start)
    // Measured along the arc, then brought into [0, 2π): from 45 back to 0 degrees on a
    // counterclockwise arc, -π/4 becomes 7π/4.
    return normalizeRadian(this.isSweep ? -turned : turned) * this.radius
  }

  getPointFromStartByDistance(along: number): Point | null {
    const length = this.getLength()
    // Lengths within the tolerance of 0 or of the full length still count, and give the end point
    // objects themselves. The caller must not change those.
    if (dcmp(along) < 0 || dcmp(along - length) > 0) return null
    if (dcmp(along) === 0) return this.start
    if (dcmp(along - length) === 0) return this.end
    // Length over radius is the turn in radians from the start.
    return math.arcPointAtTurn(this, along / math.arcRadius(this))
  }

  static getPointFromDistance(
    point: Point,
    along: number,
    geo: { center(): Point; radius: number },
    isSweep: boolean,
  ): Point {
    // The ends aren't checked, so the point may leave the arc. The centre is evaluated before the
    // radius is read, which matters for an arc whose radius gets corrected.
    return rotateAbout(geo.center(), point, ((isSweep ? -1 : 1) * along) / geo.radius)
  }

  // Meeting other curves

  get piece(): Round {
    return arcPiece(this)
  }

  /** Every crossing inside the arc is listed with the points just before and after it, one at an end with the next. */
  override getHatchXLineIntersect(line: LineRecord & { start: Point }): HatchHits {
    // A crossing at the start of the line itself is left out.
    const crossings = this.lineIntersection(line).filter((p) => !samePoint(p, line.start))
    return math.probeCrossings(crossings, this.center(), (p, clockwise) => {
      // Tells whether the arc goes on from the crossing in the direction asked for. Running
      // clockwise along a clockwise arc leads to its end, so a crossing there has no next point
      // that way; against the direction the same holds for the start.
      return !samePoint(p, clockwise === this.isSweep ? this.end : this.start)
    })
  }

  // Arcs on one circle

  isColinear(arc: ArcRecord, tol?: number): boolean {
    // Compares the circles alone; the arcs needn't touch each other.
    return math.onOneCircle(math.arcCircle(this), math.arcCircle(arc), tol)
  }

  static equal(a: ArcRecord, b: ArcRecord, tol?: number): boolean {
    return math.sameArc(a, b, tol)
  }

  static isArcBOverlapArcA(arcA: ArcRecord, arcB: ArcRecord, tol?: number): boolean {
    // `coversArc` takes the covering arc first, so the arguments change places.
    return math.coversArc(arcB, arcA, tol)
  }

  overlapArcIntersect(arc: ArcRecord, tol?: number): Point[] {
    // Full cover is tried first because it needs just two points. What remains is decided by the
    // circle, so arcs on one circle that lie apart also give four points.
    if (math.coversArc(arc, this, tol)) return [this.start, this.end]
    if (math.coversArc(this, arc, tol)) return [arc.start, arc.end]
    return this.isColinear(arc, tol) ? [this.start, this.end, arc.start, arc.end] : []
  }

  isArcOverlapCircle(circle: CircleRecord, tol?: number): boolean {
    return math.onOneCircle(math.arcCircle(this), circle, tol)
  }

  overlapCircleIntersect(circle: CircleRecord, tol?: number): Point[] {
    return this.isArcOverlapCircle(circle, tol) ? [this.start, this.end] : []
  }

  // Changing

  /** Outwards for a positive distance; the arc itself when nothing changes or nothing would be left. */
  getOffsetCurves(d: number): GeoArc {
    const center = this.center()
    const radius = this.radius + d
    // The arc itself is returned and not a copy, so a caller that changes the result would change
    // the original.
    if (!d || radius <= 0) return this
    const moved = (p: Point) => pointTowards(center, p, radius)
    // Arcs about one centre sweep the same angle, so both flags carry over.
    return new GeoArc(moved(this.start), moved(this.end), radius, this.isLargeArc, this.isSweep)
  }

  getOffsetPlusOrMinus(point: Point): boolean {
    // True outside the circle, where the offset distance is positive. A point on the circle gives
    // false.
    return distance(this.center(), point) > this.radius
  }

  /** In place, or on a copy. Uneven scaling makes an elliptical arc of it and isn't handled here. */
  static transformBy<T extends ArcRecord>(arc: T, tf: MatrixRecord, cloned = false): T {
    // Spreading copies the fields but not the methods: a copy of a `GeoArc` is a plain record.
    const target = cloned ? { ...arc } : arc
    const { scaleX, scaleY } = Matrix.create(tf).extract()
    target.start = transform(arc.start, tf)
    target.end = transform(arc.end, tf)
    target.radius = arc.radius * Math.abs(scaleX)
    // One negative factor mirrors and turns the direction round; two amount to half a turn and
    // leave it.
    if (scaleX * scaleY < 0) target.isSweep = !arc.isSweep
    return target
  }

  /** In place. */
  static translate(arc: ArcRecord, offset: Point): void {
    // Moving and rotating leave the radius and both flags as they are.
    moveEnds(arc, (p) => add(p, offset))
  }

  /** In place, about the origin. */
  static rotate(arc: ArcRecord, angle: number): void {
    moveEnds(arc, (p) => rotateVector(p, angle))
  }

  /** In place. */
  static mirror(arc: ArcRecord, p1: Point, p2: Point): void {
    moveEnds(arc, (p) => mirrorInLine(p1, p2, p))
    // The mirrored arc is as large as before but runs the other way, so `isLargeArc` stays.
    arc.isSweep = !arc.isSweep
  }

  /** In place. */
  static scale(arc: ArcRecord, base: Point, factor: number): void {
    moveEnds(arc, (p) => lerp(base, p, factor))
    // A negative factor puts the arc on the other side of the base, which is half a turn and no
    // mirroring. That is why the radius takes the absolute value and `isSweep` stays.
    arc.radius *= Math.abs(factor)
  }

  // Trimming and extending

  /** The ends of the piece to cut away: the one that holds `pos`, between two crossings or ends. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    // Without crossings there is nothing to trim up to; `quickMode` accepts the whole arc as the
    // piece.
    if (!intersections.length && !quickMode) return []
    if (samePoint(pos, this.start) || samePoint(pos, this.end)) return []
    // The ends take part as bounds, so a pick between an end and the first crossing finds its
    // piece too.
    const pair = getTrimPathTwoPoints(pos, [...intersections, this.start, this.end], this.center())
    if (!pair) return []
    const isWhole = pair.every((p) => samePoint(p, this.start) || samePoint(p, this.end))
    // Crossings that leave the whole arc as the piece don't divide it at the pick, so nothing is
    // cut.
    return isWhole && intersections.length ? [] : pair
  }

  getTrimResult(points: readonly (Point | readonly Point[])[]): EntityDescription[] {
    // The end gets the full sweep directly, which places it exactly on the upper bound. `sweep` is
    // declared below, but this function first runs after that.
    const mark = (point: Point) => ({ at: samePoint(point, this.end) ? sweep : math.turnAlong(this, point), point })
    const sweep = math.arcSweep(this)
    // Accepts a bare pair of points as well as a list of pairs, and places each point by its turn
    // from the start.
    const removed = asSpans(points).map(([a, b]) => [mark(a), mark(b)] as [Mark, Mark])
    const kept = remains({ at: 0, point: this.start }, { at: sweep, point: this.end }, removed)
    // What is left keeps the direction of the arc. For a half circle without its part from 60 to
    // 120 degrees, two arcs of 60 degrees remain.
    return kept.map(([from, to]) => ({
      type: ObjectNameEnum.Arc,
      attrs: math.arcBetween(this.center(), from.point, to.point, this.isSweep),
    }))
  }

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
        return getArcAndArcChamferResult(this, curve as FilletCurve, firstPos, secondPos, radius, options)
      case GeoType.Line:
      case GeoType.Polyline:
      case GeoType.Ray:
      case GeoType.XLine:
        // The other curve does the work with itself as the first one, so the picks are swapped on
        // the way in and the indexes on the way out.
        return swapFilletIndexes(curve.getCurveChamferResult(this, secondPos, firstPos, radius, options, viewBbox))
      default:
        return emptyFillet()
    }
  }

  /** From the nearer end to a point beyond it on the circle; nothing for a point of the arc. */
  getExtendArc(point: Point): GeoArc | null {
    if (this.isPointInArc(point)) return null
    // The nearer end is reached across the gap of the arc in at most half a turn, which is why the
    // new arc isn't large.
    const backwards = distance(point, this.start) < distance(point, this.end)
    const from = backwards ? this.start : this.end
    // Runs away from the arc: in its direction from the end, against it from the start. The point
    // is taken as it is and has to lie on the circle.
    return new GeoArc(copyPoint(from), copyPoint(point), this.radius, false, this.isSweep !== backwards)
  }
}

/**
 * Replaces both ends and nothing else; a change that affects the radius or the direction has to
 * set these itself.
 */
function moveEnds(arc: ArcRecord, move: (p: Point) => Point): void {
  arc.start = move(arc.start)
  arc.end = move(arc.end)
}

/** For arcs and circles. */
export const getArcAndArcChamferResult = (
  first: FilletCurve,
  second: FilletCurve,
  firstPos: Point,
  secondPos: Point,
  radius: number,
  options?: CornerOptions,
): FilletResult =>
  joinCurves(first, second, firstPos, secondPos, radius, options, (shape) => GeoArc.toGeo(shape as ArcRecord))
