import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle, isAngleInSweep, normalizeRadian, sweepBetween, toRadian, TWO_PI } from '../base/angle.ts'
import { getArcAndArcChamferResult } from './arc.ts'
import { arcBetween, probeCrossings } from './arcMath.ts'
import {
  type EntityDescription,
  type FilletResult,
  type GeoCurve,
  GeoType,
  type HatchHits,
  type OnCurveOptions,
  type Perpendicular,
} from '../curve/curve.ts'
import { circleMeetsCircle } from '../intersect/carriers.ts'
import type { Round } from '../intersect/meet.ts'
import { PieceCurve } from '../curve/meetingCurve.ts'
import { mirrorInLine } from '../line/lineMath.ts'
import { Matrix } from '../base/matrix.ts'
import type { CornerOptions } from '../fillet/corner.ts'
import { emptyFillet, type FilletCurve, swapFilletIndexes } from '../fillet/result.ts'
import { asSpans, type Mark, remains } from '../curve/remains.ts'
import { getTrimPathTwoPoints } from '../curve/select.ts'
import * as tangent from './tangentCircles.ts'
import type { Bbox, CircleRecord, LineRecord, MatrixRecord, Point, SnapResult } from '../base/types.ts'
import { distance, distanceSquared, pointTowards, polar, rotateAbout, samePoint, transform } from '../base/vec.ts'

/** What the test for a whole turn found out about the points. */
export interface TurnReport {
  pointsAndAngles?: { point: Point; angle: number }[]
  startIndex?: number
  endIndex?: number
  endPoint?: Point
  /** Where a clockwise arc has to start to cover all arcs; not the given point when another one lies before it. */
  startPoint?: Point
}

/** A circle; lengths along it run clockwise from its top point. */
export class GeoCircle extends PieceCurve implements CircleRecord {
  cx: number
  cy: number
  radius: number

  constructor(cx: number, cy: number, radius: number) {
    super()
    this.cx = cx
    this.cy = cy
    this.radius = radius
  }

  override get geoType() {
    return GeoType.Circle
  }

  static getAllCircleWithOneCircleOneLineAndR = tangent.getAllCircleWithOneCircleOneLineAndR
  static countCircleAndLineCenterFun = tangent.countCircleAndLineCenterFun
  static getCircleWithOneCircleOneLineAndR = tangent.getCircleWithOneCircleOneLineAndR
  static getAllCenterByThreeLine = tangent.getAllCenterByThreeLine
  static getThreeLineCenter = tangent.getThreeLineCenter
  static getCenterWidthThreeLineTangent = tangent.getCenterWidthThreeLineTangent
  static getMaxSuitCircleDifference = tangent.getMaxSuitCircleDifference
  static getCircleCirclePublicLines = tangent.commonTangents

  // Measuring

  center(): Point {
    return { x: this.cx, y: this.cy }
  }

  getLength(): number {
    return TWO_PI * this.radius
  }

  getArea(): number {
    return Math.PI * this.radius * this.radius
  }

  getBbox(): Bbox {
    const { cx, cy, radius } = this
    return { minX: cx - radius, minY: cy - radius, maxX: cx + radius, maxY: cy + radius }
  }

  /** Counter-clockwise from the rightmost point, which is also the last. */
  getTessellationPoints(num: number): Point[] {
    return Array.from({ length: num + 1 }, (_, i) => this.pointByAngle((TWO_PI * i) / num))
  }

  pointByAngle(angle: number): Point {
    return polar(this.center(), this.radius, angle)
  }

  static getPointByAngle(angle: number, center: Point, radius: number): Point {
    return polar(center, radius, angle)
  }

  /** Where the ray from the centre through `pos` meets the circle. */
  static getCrossPointWithCircle(center: Point, radius: number, pos: Point): Point {
    return pointTowards(center, pos, radius)
  }

  /** The central angle of a chord from `p1`, or its rest to a whole turn; nothing when no chord is so long. */
  static getAngleByCircle(p1: Point, center: Point, chord: number, isSweep = false): number | null {
    const ratio = chord / 2 / distance(p1, center)
    if (ratio > 1) return null
    return isSweep ? TWO_PI - 2 * Math.asin(ratio) : 2 * Math.asin(ratio)
  }

  // Points on, in and near the circle

  isPtOnCircle(point: Point, tol?: number): boolean {
    return numberEqual(distance(this.center(), point), this.radius, tol)
  }

  isPtOn(point: Point | null | undefined, options?: OnCurveOptions): boolean {
    return !!point && this.isPtOnCircle(point, options?.tol)
  }

  isPointInCircle(point: Point): boolean {
    return distanceSquared(this.center(), point) < this.radius * this.radius
  }

  getNearest(pt: Point): SnapResult {
    const d = distance(this.center(), pt)
    return { snapPos: this.getNearestPoint(pt), minDist: Math.abs(this.radius - d) }
  }

  getNearestPoint(pt: Point): Point {
    return pointTowards(this.center(), pt, this.radius)
  }

  getPerpendicularPointAndExtendLine(pt: Point): Perpendicular {
    return { point: this.getNearestPoint(pt) }
  }

  getLineAndCircleTangents(point: Point): Point[] {
    return tangent.tangentsFromPoint(this, point)
  }

  /** Clockwise from the first to the second point; 0 when one is off the circle. */
  getSubArcLength(start: Point, end: Point): number {
    if (samePoint(start, end) || !this.isPtOnCircle(start) || !this.isPtOnCircle(end)) return 0
    const center = this.center()
    return sweepBetween(directionAngle(center, start), directionAngle(center, end), true) * this.radius
  }

  getPointFromStartByDistance(along: number): Point | null {
    const length = this.getLength()
    if (along < 0 || along > length) return null
    if (along === 0 || along === length) return { x: this.cx, y: this.cy + this.radius }
    return this.pointByAngle(Math.PI / 2 - along / this.radius)
  }

  /** Whether `pos` is seen from the centre in the smaller sector between two points, widened by 0.1 degrees. */
  static isPointInSectorArea(center: Point, p1: Point, p2: Point, pos: Point): boolean {
    const [low, high] = [directionAngle(center, p1), directionAngle(center, p2)].sort((a, b) => a - b)
    const wraps = high - low > Math.PI
    const [start, end] = wraps ? [high, low] : [low, high]
    return isAngleInSweep(directionAngle(center, pos), start, sweepBetween(start, end), false, toRadian(0.1))
  }

  /**
   * Whether arcs of one circle close a whole turn. `points` holds both ends of each arc; the first arc runs clockwise
   * from `startPoint` and the others don't overlap it. When they leave gaps, all but the widest count as bridged.
   */
  static isCircleByPoints(
    points: readonly Point[],
    startPoint: Point,
    centerPoint: Point,
    outParams: TurnReport = {},
  ): boolean {
    const from = directionAngle(centerPoint, startPoint)
    const mark = (point: Point, isFirst: boolean): Mark => {
      const atStart = samePoint(point, startPoint)
      return {
        point,
        at: atStart ? (isFirst ? 0 : TWO_PI) : sweepBetween(from, directionAngle(centerPoint, point), true),
      }
    }
    const stretches: Mark[][] = []
    for (let i = 0; i + 1 < points.length; i += 2) {
      stretches.push([mark(points[i], i === 0), mark(points[i + 1], i === 0)].sort((a, b) => a.at - b.at))
    }
    stretches.sort((a, b) => a[0].at - b[0].at)
    let last: Mark = { at: 0, point: startPoint }
    let gap = { width: -1, before: startPoint, after: startPoint }
    for (const [start, end] of [...stretches, [{ at: TWO_PI, point: startPoint }, last]]) {
      const width = start.at - last.at
      if (width > gap.width) gap = { width, before: last.point, after: start.point }
      if (end.at > last.at) last = end
    }
    const sorted = points
      .map((point) => ({ point, angle: directionAngle(centerPoint, point) }))
      .sort((a, b) => a.angle - b.angle)
    const closed = samePoint(gap.before, gap.after)
    outParams.pointsAndAngles = sorted
    outParams.startPoint = closed ? startPoint : gap.after
    outParams.endPoint = closed ? startPoint : gap.before
    outParams.startIndex = sorted.findIndex(({ point }) => samePoint(point, outParams.startPoint!))
    outParams.endIndex = sorted.findIndex(({ point }) => samePoint(point, outParams.endPoint!))
    return closed
  }

  // Meeting other curves

  get piece(): Round {
    return { circle: this }
  }

  static getTwoCircleIntersectionPoints(a: CircleRecord, b: CircleRecord): Point[] {
    return circleMeetsCircle(a, b, DEFAULT_TOL)
  }

  /** From two centres and squared radii, without tolerance; the upper point first, above each other the left one. */
  static getTwoCircleFunDetail(center1: Point, center2: Point, dis1: number, dis2: number): Point[] {
    const dx = center2.x - center1.x
    const dy = center2.y - center1.y
    const squared = dx * dx + dy * dy
    const t = (squared + dis1 - dis2) / (2 * squared)
    const half = dis1 / squared - t * t
    if (!(half >= 0)) return []
    const foot = { x: center1.x + dx * t, y: center1.y + dy * t }
    if (half === 0 && dx !== 0) return [foot]
    const s = Math.sqrt(half) * (dx === 0 ? Math.sign(dy) : Math.sign(dx))
    return [
      { x: foot.x - dy * s, y: foot.y + dx * s },
      { x: foot.x + dy * s, y: foot.y - dx * s },
    ]
  }

  override getHatchXLineIntersect(line: LineRecord & { start: Point }): HatchHits {
    const crossings = this.lineIntersection(line).filter((p) => !samePoint(p, line.start))
    return probeCrossings(crossings, this.center(), () => true)
  }

  override getCurveChamferResult(
    curve: GeoCurve,
    firstPos: Point,
    secondPos: Point,
    radius: number,
    options?: CornerOptions,
  ): FilletResult {
    switch (curve.geoType) {
      case GeoType.Arc:
      case GeoType.Circle:
        return getArcAndArcChamferResult(this, curve as FilletCurve, firstPos, secondPos, radius, options)
      case GeoType.Line:
        return swapFilletIndexes(curve.getCurveChamferResult(this, secondPos, firstPos, radius, options))
      default:
        return emptyFillet()
    }
  }

  // Changing

  /** Outwards for a positive distance; the circle itself when nothing changes or nothing would be left. */
  getOffsetCurves(d: number): GeoCircle {
    const radius = this.radius + d
    return !d || radius <= 0 ? this : new GeoCircle(this.cx, this.cy, radius)
  }

  getOffsetPlusOrMinus(point: Point): boolean {
    return distance(this.center(), point) > this.radius
  }

  /** In place, or as a new record. */
  static transformBy(circle: CircleRecord, tf: MatrixRecord, cloned = false): CircleRecord {
    const { x: cx, y: cy } = transform({ x: circle.cx, y: circle.cy }, tf)
    const moved = { cx, cy, radius: circle.radius * Math.abs(Matrix.create(tf).extract().scaleX) }
    return cloned ? moved : Object.assign(circle, moved)
  }

  /** In place, about the origin. */
  static rotate(circle: CircleRecord, angle: number): void {
    GeoCircle.rotateByBasePoint(circle, { x: 0, y: 0 }, angle)
  }

  /** In place. */
  static rotateByBasePoint(circle: CircleRecord, base: Point, angle: number): void {
    moveCenter(circle, (center) => rotateAbout(base, center, angle))
  }

  /** In place. */
  static mirror(circle: CircleRecord, p1: Point, p2: Point): void {
    moveCenter(circle, (center) => mirrorInLine(p1, p2, center))
  }

  /**
   * The ends of the piece to cut away, which runs counter-clockwise from the second to the first; twice the same point
   * for the whole circle.
   */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    const pair = getTrimPathTwoPoints(pos, intersections, this.center())
    if (pair && !samePoint(pair[0], pair[1])) return pair
    const start = this.pointByAngle(0)
    return quickMode && !intersections.length ? [start, start] : []
  }

  getTrimResult(points: readonly (Point | readonly Point[])[]): EntityDescription[] {
    const spans = asSpans(points)
    if (!spans.length) return []
    const center = this.center()
    // The circle is opened where the first piece ends, and every piece is measured counter-clockwise from there.
    const [open] = spans[0]
    const from = directionAngle(center, open)
    const position = (p: Point) => normalizeRadian(directionAngle(center, p) - from)
    const removed = spans.map(([end, start]): [Mark, Mark] => {
      const at = samePoint(start, open) ? 0 : position(start)
      return [
        { at, point: start },
        { at: samePoint(end, open) ? TWO_PI : position(end), point: end },
      ]
    })
    const kept = remains({ at: 0, point: open }, { at: TWO_PI, point: open }, removed)
    return kept.map(([a, b]) => ({
      type: ObjectNameEnum.Arc,
      attrs: arcBetween(center, a.point, b.point, false),
    }))
  }
}

function moveCenter(circle: CircleRecord, move: (center: Point) => Point): void {
  const { x, y } = move({ x: circle.cx, y: circle.cy })
  circle.cx = x
  circle.cy = y
}
