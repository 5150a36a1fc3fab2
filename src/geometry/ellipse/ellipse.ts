import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle, toRadian, TWO_PI } from '../base/angle.ts'
import { type EntityDescription, GeoType } from '../curve/curve.ts'
import { ellipseArcBetween } from './ellipseArcMath.ts'
import * as math from './ellipseMath.ts'
import {
  countEllipseArcLength,
  getSuitableAngleInEllipseArc,
  getSuitableAngleInEllipseArcReverse,
} from './ellipseSteps.ts'
import * as search from './ellipseTangent.ts'
import { lineMeetsEllipse } from '../intersect/carriers.ts'
import { meet, segment } from '../intersect/meet.ts'
import type { Oval } from '../intersect/ovals.ts'
import { mirrorInLine } from '../line/lineMath.ts'
import { Matrix } from '../base/matrix.ts'
import { OvalCurve } from './ovalCurve.ts'
import { rectEdges } from '../polygon/rectMath.ts'
import { asSpans } from '../curve/remains.ts'
import { getTrimPathTwoPoints } from '../curve/select.ts'
import type { Bbox, CircleRecord, EllipseRecord, MatrixRecord, Point, Rect, SnapResult } from '../base/types.ts'
import { add, along, distance, rotateAbout, samePoint, sub, transform } from '../base/vec.ts'

/** A full ellipse. `angle` is the direction of the axis of `rx`, which may be the shorter one. */
export class GeoEllipse extends OvalCurve implements EllipseRecord {
  cx: number
  cy: number
  rx: number
  ry: number
  angle: number

  constructor(cx: number, cy: number, rx: number, ry: number, angle = 0) {
    super()
    this.cx = cx
    this.cy = cy
    this.rx = rx
    this.ry = ry
    this.angle = angle
  }

  override get geoType() {
    return GeoType.Ellipse
  }

  protected get oval(): Oval {
    return { ellipse: this }
  }

  /** The rotation in a transform text, in radians; a number of radians in degrees, as everywhere. */
  static override getAngle(radians: number): number
  static override getAngle(transform?: string | null): number | undefined
  static override getAngle(text?: number | string | null): number | undefined {
    if (typeof text === 'number') return super.getAngle(text)
    if (!text) return 0
    if (text.includes('matrix')) {
      const numbers = /matrix\(([^)]*)\)/.exec(text)?.[1]
      if (numbers === undefined) throw new Error(`invalid matrix:${text}`)
      const [a, b] = numbers
        .trim()
        .split(/[\s,]+/)
        .map(Number)
      return b > 0 ? Math.acos(a) : TWO_PI - Math.acos(a)
    }
    const degrees = /rotate\((.*)/.exec(text)?.[1]
    return degrees === undefined ? undefined : toRadian(Number.parseFloat(degrees))
  }

  /** The positive ends of both axes, were the centre at the given point. */
  static ellipseAxisPoints(
    entity: { rx: number; ry: number; angle?: number },
    center: Point,
  ): { rxPt: Point; ryPt: Point } {
    const [a, b] = math.ellipseAxes(entity)
    return { rxPt: add(center, a), ryPt: add(center, b) }
  }

  /** In place, or on a copy. */
  static transformBy<T extends EllipseRecord>(ellipse: T, tf: MatrixRecord, cloned = false): T {
    const target = cloned ? { ...ellipse } : ellipse
    const { x: cx, y: cy } = transform(math.ellipseCenter(ellipse), tf)
    return Object.assign(target, { cx, cy }, math.transformedAxes(ellipse, tf))
  }

  /** Axes of the image of an ellipse whose axes end at the two points; `center` is already transformed. */
  static ellipseAffineTransform(tf: MatrixRecord, center: Point, rxPt: Point, ryPt: Point): math.Axes {
    return math.axesOfDiameters(sub(transform(rxPt, tf), center), sub(transform(ryPt, tf), center))
  }

  /** In place, about the origin. */
  static rotate(ellipse: EllipseRecord, angle: number): void {
    GeoEllipse.transformBy(ellipse, new Matrix().rotate(angle))
  }

  /** In place. */
  static mirror(ellipse: EllipseRecord, p1: Point, p2: Point): void {
    const { x, y } = mirrorInLine(p1, p2, math.ellipseCenter(ellipse))
    ellipse.angle = 2 * directionAngle(p1, p2) - (ellipse.angle ?? 0)
    ellipse.cx = x
    ellipse.cy = y
  }

  /** Where the ray from the centre towards `pos` meets the ellipse. */
  static getCrossPointWithEllipse(center: Point, rx: number, ry: number, angle: number, pos: Point): Point {
    return math.radialPoint({ cx: center.x, cy: center.y, rx, ry, angle }, pos)
  }

  /** Into the frame turned with the ellipse about its centre, or back out of it. */
  static getTransformedPt(ellipse: Omit<EllipseRecord, 'rx' | 'ry'>, pt: Point, inverse = false): Point {
    const { cx, cy, angle = 0 } = ellipse
    return rotateAbout({ x: cx, y: cy }, pt, inverse ? angle : -angle)
  }

  /**
   * Where a line meets an ellipse or circle whose angle is not read. `mode` 0 takes the line as infinite, 1 as the ray
   * from `p1`, anything else as the segment.
   */
  static lineEllipseIntersects(
    ellipse: Omit<EllipseRecord, 'angle'> | CircleRecord,
    p1: Point,
    p2: Point,
    mode?: number,
  ): Point[] {
    const [rx, ry] = 'radius' in ellipse ? [ellipse.radius, ellipse.radius] : [ellipse.rx, ellipse.ry]
    const { cx, cy } = ellipse
    const direction = sub(p2, p1)
    const slack = 1e-6 / distance(p1, p2)
    return lineMeetsEllipse(p1, direction, { cx, cy, rx, ry }, 1e-6)
      .filter((t) => mode === 0 || (t >= -slack && (mode === 1 || t <= 1 + slack)))
      .map((t) => along(p1, direction, t))
  }

  /** The eccentric angle of a point in the turned frame. */
  static getCentrifugalAngle(center: Point, pt: Point, a: number, b: number): number {
    return math.eccentricAngle({ cx: center.x, cy: center.y, rx: a, ry: b }, pt)
  }

  getBbox(): Bbox {
    return math.ellipseBox(this)
  }

  /** Counter-clockwise from the positive end of the first axis, which the last point repeats. */
  getTessellationPoints(num: number): Point[] {
    return Array.from({ length: num + 1 }, (_, i) => math.ellipsePoint(this, (TWO_PI * i) / num))
  }

  /** The nearest point, the ellipse's angle not read. */
  ptProjectionInEllipse(pos: Point): Point {
    return math.nearestOnEllipse({ cx: this.cx, cy: this.cy, rx: this.rx, ry: this.ry }, pos)
  }

  getNearest(pt: Point): SnapResult {
    const snapPos = math.nearestOnEllipse(this, pt)
    return { snapPos, minDist: distance(snapPos, pt) }
  }

  /** Whether a new value leaves the longer semi-axis the longer one. */
  checkAxis(key: string, value: number): boolean | undefined {
    if (key !== 'rx' && key !== 'ry') return undefined
    const long = this.rx < this.ry ? 'ry' : 'rx'
    const other = key === 'rx' ? this.ry : this.rx
    return key === long ? value >= other : value > 0 && value <= other
  }

  /** Whether the outline of the rectangle is met. */
  override isIntersectedWith(rect: Rect): boolean {
    if (this.rx && this.ry) return super.isIntersectedWith(rect)
    const [a, b] = math.ellipseAxes(this)
    const axis = this.ry ? b : a
    const flat = segment(along(this.center(), axis, -1), add(this.center(), axis))
    return rectEdges(rect).some(({ p1, p2 }) => meet(flat, segment(p1, p2)).length > 0)
  }

  /** Radians: the direction a quarter turn past that of the point, seen from the centre. */
  getAngleInEllipsePoint(point: Point): number {
    const local = GeoEllipse.getTransformedPt(this, point)
    return (directionAngle(this.center(), local) + Math.PI / 2 + this.angle) % TWO_PI
  }

  getLength(): number {
    return countEllipseArcLength(0, TWO_PI, this.rx, this.ry)
  }

  getArea(): number {
    return Math.PI * this.rx * this.ry
  }

  isPointInEllipse(point: Point): boolean {
    return !math.isOutsideEllipse(this, point)
  }

  /** Both semi-axes grow by the distance; the ellipse itself when nothing would be left. */
  getOffsetCurves(d: number): GeoEllipse {
    const [rx, ry] = [this.rx + d, this.ry + d]
    return !d || rx <= 0 || ry <= 0 ? this : new GeoEllipse(this.cx, this.cy, rx, ry, this.angle)
  }

  // Steps along the ellipse

  /** The point at that length along the ellipse, counter-clockwise with `negative`, else clockwise. */
  getNextPointInEllipse(startPoint: Point, itemSpacing: number, negative = false): Point {
    const from = math.eccentricAngle(this, startPoint)
    const to = from + TWO_PI - 0.001
    const middle = (from + to) / 2
    const u = negative
      ? getSuitableAngleInEllipseArc(from, from, middle, to, this.rx, this.ry, itemSpacing)
      : getSuitableAngleInEllipseArcReverse(from + TWO_PI, from, middle, to, this.rx, this.ry, itemSpacing)
    return math.ellipsePoint(this, u)
  }

  // Tangents

  static getPositiveDefiniteMatrix = search.getPositiveDefiniteMatrix
  static createPointsInCircleByDivide = search.createPointsInCircleByDivide
  static findIndexOfTangentSection = search.findIndexOfTangentSection
  static findAccurateTangent = search.findAccurateTangent

  /** The touching points of the tangents from `pt` to an unturned ellipse. */
  static countPointCrossPointAndTangentEllipse(center: Point, rx: number, ry: number, pt: Point): Point[] {
    return math.tangentPoints({ cx: center.x, cy: center.y, rx, ry }, pt)
  }

  // Trimming

  /** End and start, counter-clockwise, of the piece that holds `pos`; twice the same point for the whole ellipse. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    if (!intersections.length) return quickMode ? Array<Point>(2).fill(math.ellipsePoint(this, 0)) : []
    return getTrimPathTwoPoints(pos, intersections, this.center()) ?? [intersections[0], intersections[0]]
  }

  /** The elliptical arcs that remain without the given pieces. */
  getTrimResult(points: readonly (Point | readonly Point[])[]): EntityDescription[] {
    const spans = asSpans(points)
    if (spans.some(([end, start]) => samePoint(end, start))) return []
    const angle = (p: Point) => math.eccentricAngle(this, p)
    const sorted = spans.sort((s, t) => angle(s[1]) - angle(t[1]))
    return sorted
      .map(([end], i) => [end, sorted[(i + 1) % sorted.length][1]])
      .filter(([from, to]) => !samePoint(from, to))
      .map(([from, to]) => ({
        type: ObjectNameEnum.EllipseArc,
        attrs: ellipseArcBetween(this, from, to, false),
      }))
  }
}
