import { ANGLE_TOL, DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { toDegree, toRadian, TWO_PI } from './angle.ts'
import { type GeoCurve, GeoEntity, GeoType, type IntersectOptions, isExtended } from '../curve/curve.ts'
import {
  distanceToLine,
  distanceToSegment,
  footOnLine,
  isOnSegment,
  linesCrossing,
  mirrorInLine,
  perpendicularSlopeLine,
  type SlopeLine,
  slopeLine,
  slopeLinesCrossing,
} from '../line/lineMath.ts'
import { rectEdges } from '../polygon/rectMath.ts'
import type { Bbox, MatrixRecord, Point, Rect, SnapResult } from './types.ts'
import { Vector } from './vector.ts'
import {
  add,
  along,
  cross,
  distance,
  distanceSquared,
  distinct,
  dot,
  lerp,
  midPoint,
  mul,
  pointTowards,
  polar,
  rotateAbout,
  samePoint,
  sub,
  transform,
} from './vec.ts'

type MaybePoint = Point | null | undefined

function equal(p1: MaybePoint, p2: MaybePoint, tol: number = DEFAULT_TOL): boolean {
  return !!p1 && !!p2 && samePoint(p1, p2, tol)
}

function moveTo<T extends Point>(point: T, { x, y }: Point): T {
  point.x = x
  point.y = y
  return point
}

/** The best point by a score of which less is better; of equals the first, or the last when `last` is set. */
function bestPoint<T extends Point>(points: readonly T[], score: (p: T) => number, last = false): T {
  let best = points[0]
  let lowest = Infinity
  for (const p of points) {
    const s = score(p)
    if (s < lowest || (last && s === lowest)) {
      best = p
      lowest = s
    }
  }
  return best
}

/** Whether the direction between two points is within the angular tolerance of an axis, or their difference across it within `tol`. */
const runsAlong = (run: number, offset: number, tol?: number) =>
  Math.abs(offset) < (tol || DEFAULT_TOL) || Math.abs(Math.atan(offset / run)) < toRadian(ANGLE_TOL)

/** A point; its statics are the toolbox for point records and return new ones unless they are said to work in place. */
export class GeoPoint extends GeoEntity implements Point {
  x: number
  y: number

  constructor(x: number, y: number) {
    super()
    this.x = x
    this.y = y
  }

  override get geoType() {
    return GeoType.Point
  }

  /** In place. */
  rotateWithPoint(angle: number, center: Point): this {
    return moveTo(this, rotateAbout(center, this, angle))
  }

  getBbox(): Bbox {
    return { minX: this.x, minY: this.y, maxX: this.x, maxY: this.y }
  }

  bbox(): Bbox {
    return this.getBbox()
  }

  getEndPoints(): Point[] {
    return [{ x: this.x, y: this.y }]
  }

  isPtOn(point: MaybePoint, options?: { tol?: number }): boolean {
    return equal(this, point, options?.tol)
  }

  getNearest(point: Point): SnapResult {
    return { snapPos: { x: this.x, y: this.y }, minDist: distance(this, point) }
  }

  /** Whether the point lies on the outline of the rectangle. */
  isIntersectedWith(rect: Rect): boolean {
    return rectEdges(rect).some(({ p1, p2 }) => isOnSegment(p1, p2, this))
  }

  private onCurve(curve: GeoCurve, options?: IntersectOptions): Point[] {
    const on = curve.isPtOn(this, { tol: options?.tol, extend: isExtended(options) })
    return on ? [{ x: this.x, y: this.y }] : []
  }

  override arcIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override circleIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override ellipseIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override ellipseArcIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override lineIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override splineIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override polylineIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, options)
  }
  override rayIntersection(curve: GeoCurve, options?: IntersectOptions): Point[] {
    return this.onCurve(curve, { extended: isExtended(options) })
  }
  override xlineIntersection(curve: GeoCurve): Point[] {
    return this.onCurve(curve)
  }
  override pointIntersection(point: Point, options?: IntersectOptions): Point[] {
    return equal(this, point, options?.tol) ? [{ x: this.x, y: this.y }] : []
  }

  static equal = equal
  static pointEqual = equal
  static distance = distance
  static transform = transform
  static midPoint = midPoint
  static getMiddlePoint = midPoint
  static ratioPoint = lerp
  static lerp = lerp

  static defaultPoint(): Point {
    return { x: 0, y: 0 }
  }

  // Comparisons

  static equalX(p1: Point, p2: Point, tol?: number): boolean {
    return numberEqual(p1.x, p2.x, tol)
  }

  static equalY(p1: Point, p2: Point, tol?: number): boolean {
    return numberEqual(p1.y, p2.y, tol)
  }

  static pointXEqual = GeoPoint.equalX
  static pointYEqual = GeoPoint.equalY

  static equalXorY(p1: Point, p2: Point): boolean {
    return GeoPoint.equalX(p1, p2) || GeoPoint.equalY(p1, p2)
  }

  static pointArrayEqual(a: readonly Point[], b: readonly Point[]): boolean {
    return a.length === b.length && a.every((p, i) => equal(p, b[i]))
  }

  static isHorizontal(p1: Point, p2: Point, tol?: number): boolean {
    return runsAlong(p2.x - p1.x, p2.y - p1.y, tol)
  }

  static isVertical(p1: Point, p2: Point, tol?: number): boolean {
    return runsAlong(p2.y - p1.y, p2.x - p1.x, tol)
  }

  /** Whether the second point moved horizontally from the first; with the flag a vertical move counts too. */
  static isHorizontalOrVerticalMove(p1: Point, p2: Point, orVertical = false): boolean {
    const sameX = GeoPoint.equalX(p1, p2)
    const sameY = GeoPoint.equalY(p1, p2)
    return (sameY && !sameX) || (orVertical && sameX && !sameY)
  }

  static threePointsInLine(p1: Point, p2: Point, p3: Point, tol: number = DEFAULT_TOL): boolean {
    const [a, b, c] = [
      [p1, p2, p3],
      [p2, p3, p1],
      [p3, p1, p2],
    ].reduce((longest, next) =>
      distanceSquared(next[0], next[1]) > distanceSquared(longest[0], longest[1]) ? next : longest,
    )
    return distanceToLine(a, b, c) <= tol
  }

  /** Whether an outline loses nothing without its middle point. */
  static isColinear(previous: Point, middle: Point, next: Point, epsilon: number = DEFAULT_TOL): boolean {
    return distanceToLine(previous, next, middle) <= epsilon
  }

  static checkPointBetweenTwoPoint(p1: Point, p2: Point, target: Point, tol = 0.1): boolean {
    return (
      target.x >= Math.min(p1.x, p2.x) - tol &&
      target.x <= Math.max(p1.x, p2.x) + tol &&
      target.y >= Math.min(p1.y, p2.y) - tol &&
      target.y <= Math.max(p1.y, p2.y) + tol
    )
  }

  /** Negative sizes reach to the other side of the corner, about which the angle has turned the rectangle. */
  static isPointInRect(point: Point, { x, y, width, height, angle }: Rect): boolean {
    const own = angle ? rotateAbout({ x, y }, point, -angle) : point
    return GeoPoint.checkPointBetweenTwoPoint({ x, y }, { x: x + width, y: y - height }, own, DEFAULT_TOL)
  }

  // Moving

  static offset(p1: Point, p2: Point): Point {
    return sub(p2, p1)
  }

  /** In place, or a transformed copy. */
  static transformBy<T extends Point>(point: T, matrix: MatrixRecord, cloned = false): T {
    return moveTo(cloned ? { ...point } : point, transform(point, matrix))
  }

  /** In place, on the first two of every `stride` numbers before `end`. */
  static transformBuffer(
    buffer: { [i: number]: number; length: number },
    m: MatrixRecord,
    stride = 2,
    end = buffer.length,
  ): void {
    for (let i = 0; i + 1 < end; i += stride) {
      const x = buffer[i]
      const y = buffer[i + 1]
      buffer[i] = m.a * x + m.c * y + m.tx
      buffer[i + 1] = m.b * x + m.d * y + m.ty
    }
  }

  /** In place, or a moved copy. */
  static translate<T extends Point>(point: T, offset: Point, cloned = false): T {
    return moveTo(cloned ? { ...point } : point, add(point, offset))
  }

  static rotate(point: Point, center: Point, angle: number): Point {
    return rotateAbout(center, point, angle)
  }

  static getRotatedPoint(base: Point, point: Point, angle = 0): Point {
    return rotateAbout(base, point, angle)
  }

  /** In place. */
  static scale<T extends Point>(point: T, base: Point, factor: number): T {
    return moveTo(point, lerp(base, point, factor))
  }

  static getScalePoint(base: Point, point: Point, factor: number): Point {
    return lerp(base, point, factor)
  }

  static getSymmetryPoint(center: Point, point: Point): Point {
    return lerp(point, center, 2)
  }

  static getMirror(point: Point, p1: Point, p2: Point): Point {
    return mirrorInLine(p1, p2, point)
  }

  /** In place. */
  static mirror<T extends Point>(point: T, p1: Point, p2: Point): T {
    return moveTo(point, mirrorInLine(p1, p2, point))
  }

  static getPointByVectorAndDistance(point: Point, direction: Point, d: number): Point {
    return along(point, direction, d)
  }

  static extendPoint(p1: Point, p2: Point, d: number): Point {
    return pointTowards(p1, p2, d)
  }

  // Angles

  /** Degrees in (-180, 180]. */
  static angle(p1: Point, p2: Point): number {
    return toDegree(Math.atan2(p2.y - p1.y + 0, p2.x - p1.x))
  }

  /** Between the two directions at the vertex, in [0, π]. */
  static getThreePointAngle(vertex: Point, p1: Point, p2: Point): number {
    const v = sub(p1, vertex)
    const w = sub(p2, vertex)
    return Math.atan2(Math.abs(cross(v, w)), dot(v, w))
  }

  /** Counter-clockwise from `base` to `vector`, rounded to 10 decimals. */
  static getSweepAngle(vector: Point, base: Point = { x: 1, y: 0 }): number {
    const angle = Math.round(Math.atan2(Math.abs(cross(base, vector)), dot(base, vector)) * 1e10) / 1e10
    return cross(base, vector) < 0 ? TWO_PI - angle : angle
  }

  /** Where the bisector of the angle at the vertex meets the opposite side. */
  static angularBisector(vertex: Point, side1: Point, side2: Point): Point {
    const l1 = distance(vertex, side1)
    const l2 = distance(vertex, side2)
    return lerp(side1, side2, l1 / (l1 + l2))
  }

  /** The point that `start` becomes after moving by `arcLength` along the circle. */
  static pointInArcMoveLength(
    center: Point,
    start: Point,
    radius: number,
    arcLength: number,
    clockwise: boolean,
  ): Point {
    const angle = Math.atan2(start.y - center.y, start.x - center.x)
    return polar(center, radius, angle + ((clockwise ? -1 : 1) * arcLength) / radius)
  }

  // Lines through two points

  /** `angle` in degrees; vertical directions have an infinite slope. */
  static getKByAngle(angle: number): number {
    return Math.abs(angle % 180) === 90 ? Infinity : Math.tan(toRadian(angle))
  }

  static getKByTwoPoint(p1: Point, p2: Point): number {
    return (p2.y - p1.y) / (p2.x - p1.x)
  }

  /** Differences below 1e-3 across an axis direction are taken for inaccuracy. */
  static getLine(p1: Point, p2: Point): SlopeLine {
    return slopeLine(p1, p2, 1e-3)
  }

  static getVerticalLine(p1: Point, p2: Point, foot: Point): SlopeLine {
    return perpendicularSlopeLine(p1, p2, foot)
  }

  static getTwoLineIntersectPoint = slopeLinesCrossing

  static getFourPointInterset(p1: Point, p2: Point, p3: Point, p4: Point): Point | undefined {
    return linesCrossing(p1, p2, p3, p4)
  }

  static getDropFeet(p1: Point, p2: Point, point: Point): Point {
    return footOnLine(p1, p2, point)
  }

  /** The point beyond `p2` that is as far from it as the foot of the perpendicular. */
  static getDropFeetInPositiveDirection(p1: Point, p2: Point, point: Point): Point {
    return pointTowards(p1, p2, distance(p1, p2) + distance(footOnLine(p1, p2, point), p2))
  }

  static getMinDistanceToTwoPoints(start: Point, end: Point, point: Point): number {
    return distanceToSegment(start, end, point)
  }

  /** The point of the line at the height of `base`. */
  static getPointInLineWhereY(p1: Point, p2: Point, base: Point): Point | undefined {
    const tol = Math.min(0.1, distance(p1, p2) * 1e-3)
    if (Math.abs(p1.x - p2.x) < tol) return { x: p2.x, y: base.y }
    if (Math.abs(p1.y - p2.y) < tol) return Math.abs(p2.y - base.y) < 0.1 ? base : undefined
    const x = p1.x + ((base.y - p1.y) * (p2.x - p1.x)) / (p2.y - p1.y)
    return Number.isFinite(x) ? { x, y: base.y } : undefined
  }

  /** The foot of the cursor on the parallel to the line through `start`, when it is nearer than `tol`. */
  static getPosWithParallelSnap(
    p1: Point,
    p2: Point,
    start: Point,
    cursor: Point,
    tol: number,
  ): SnapResult | undefined {
    if (samePoint(p1, p2)) return undefined
    const snapPos = footOnLine(start, add(start, sub(p2, p1)), cursor)
    const minDist = distance(snapPos, cursor)
    return minDist < tol ? { snapPos, minDist } : undefined
  }

  /** Towards `end` for a positive distance, away from it for a negative one. */
  static getPointInLineWithLengthSymbol(start: Point, end: Point, d: number): Point {
    return pointTowards(start, end, d)
  }

  /** Of the two points at half the length on either side of `onLine`, the one farther from `reference`. */
  static getFarOnePointByTwoPoint(p1: Point, p2: Point, onLine: Point, total: number, reference: Point): Point {
    const first = along(onLine, sub(p1, p2), total / 2 / distance(p1, p2))
    const second = along(onLine, sub(p2, p1), total / 2 / distance(p1, p2))
    return distanceSquared(first, reference) > distanceSquared(second, reference) ? first : second
  }

  static paramPoint(p1: Point, p2: Point, t: number): GeoPoint {
    // The difference is exactly 0 on axis-parallel lines, so their common coordinate stays as it is.
    return new GeoPoint(p1.x + (p2.x - p1.x) * t, p1.y + (p2.y - p1.y) * t)
  }

  // Choosing among points

  static sortArrayByDistance<T extends Point>(points: readonly T[], base: Point): T[] {
    return points.toSorted((a, b) => distanceSquared(a, base) - distanceSquared(b, base))
  }

  static getNearestPoint<T extends Point>(points: readonly T[], target: Point): T {
    return bestPoint(points, (p) => distanceSquared(p, target))
  }

  static getExtremeDisPoint<T extends Point>(points: readonly T[], target: Point, nearest = true): T {
    return bestPoint(points, (p) => (nearest ? 1 : -1) * distanceSquared(p, target), true)
  }

  /** The point nearest to (with `reverse` farthest from) the foot of `pos` on the line through the first two points. */
  static getMinDistancePos<T extends Point>(pos: Point, points: readonly T[], reverse = false): T {
    if (equal(points[0], points[1])) return points[0]
    const foot = footOnLine(points[0], points[1], pos)
    return bestPoint(points, (p) => (reverse ? -1 : 1) * distanceSquared(p, foot))
  }

  static findClosestPoints<T extends Point>(a: readonly T[], b: readonly T[], reverse = false): T[] {
    let best: T[] = []
    let lowest = Infinity
    for (const p of a) {
      for (const q of b) {
        const score = (reverse ? -1 : 1) * distanceSquared(p, q)
        if (score < lowest) {
          best = [p, q]
          lowest = score
        }
      }
    }
    return best
  }

  static getTwoFarthestPoints<T extends Point>(points: readonly T[]): [T, T] | undefined {
    let best: [T, T] | undefined
    let farthest = 0
    for (let i = 0; i < points.length; i++) {
      for (let j = i + 1; j < points.length; j++) {
        const d = distanceSquared(points[i], points[j])
        if (d >= farthest) {
          best = [points[i], points[j]]
          farthest = d
        }
      }
    }
    return best
  }

  /** First the points of least x, least y, greatest x and greatest y, then the others from the fifth on. */
  static getExtremePoints<T extends Point>(points: readonly T[]): T[] {
    const result = [...points]
    for (const p of points) {
      if (p.x < result[0].x) result[0] = p
      if (p.x > result[2].x) result[2] = p
      if (p.y < result[1].y) result[1] = p
      if (p.y > result[3].y) result[3] = p
    }
    return result
  }

  static getUniqPoints<T extends Point>(points: readonly T[]): T[] {
    return distinct(points)
  }

  static duplicate = GeoPoint.getUniqPoints

  static getPointWhichLeftOrTop<T extends Point>(p1: T, p2: T): T {
    const first = GeoPoint.equalX(p1, p2) ? p1.y >= p2.y : p1.x < p2.x
    return first ? p1 : p2
  }

  static getPointWhichRightOrBottom<T extends Point>(p1: T, p2: T): T {
    return GeoPoint.getPointWhichLeftOrTop(p1, p2) === p1 ? p2 : p1
  }

  /** The lowest point, of several the leftmost: always a corner of the hull. */
  static getLeftBottomPoint<T extends Point>(points: readonly T[]): T {
    return points.reduce((best, p) => (p.y < best.y || (p.y === best.y && p.x < best.x) ? p : best))
  }

  /** The corners, in order around, of the rectangle with this diagonal and sides along `angle`. */
  static getRectPointsByAngle(p1: Point, p2: Point, angle: number): [Point, Point, Point, Point] {
    const direction = Vector.angleToVector(angle)
    const diagonal = sub(p2, p1)
    const width = mul(direction, dot(diagonal, direction))
    return [{ x: p1.x, y: p1.y }, add(p1, width), { x: p2.x, y: p2.y }, sub(p2, width)]
  }

  /** A text key; equal coordinates give equal keys. */
  static getStrByPoint({ x, y }: Point): string {
    return `${x + 0},${y + 0}`
  }
}
