import { ObjectNameEnum } from '#common/objectTypes.ts'
import { ANGLE_TOL, CIRCLE_SPLIT_NUM, DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle, sweepBetween, toRadian, TWO_PI } from '../base/angle.ts'
import { isLargeSweep } from '../arc/arcMath.ts'
import { type EntityDescription, GeoType, type HatchHits } from '../curve/curve.ts'
import { GeoEllipse } from './ellipse.ts'
import * as arcs from './ellipseArcMath.ts'
import { eccentricAngle, ellipsePoint, radialPoint, transformedAxes } from './ellipseMath.ts'
import type { Oval } from '../intersect/ovals.ts'
import { mirrorInLine } from '../line/lineMath.ts'
import { Matrix } from '../base/matrix.ts'
import { OvalCurve } from './ovalCurve.ts'
import { asSpans, type Mark, remains } from '../curve/remains.ts'
import { getTrimPathTwoPoints } from '../curve/select.ts'
import type { Bbox, EllipseArcRecord, LineRecord, MatrixRecord, Point, SnapResult } from '../base/types.ts'
import { cross, dot, samePoint, sub, transform } from '../base/vec.ts'
import { Vector } from '../base/vector.ts'

/** Radians of eccentric angle between an end and the point that shows in which direction the arc leaves there. */
const PROBE = 2e-3
/** How far the ellipse's equation may be off 1 for a point that counts as on the arc. */
const PATH_BAND = 0.01

/** A part of an ellipse by its ends; `isSweep` is true when it runs clockwise. */
export class GeoEllipseArc extends OvalCurve implements EllipseArcRecord {
  start: Point
  end: Point
  rx: number
  ry: number
  isLargeArc: boolean
  isSweep: boolean
  angle: number

  constructor(start: Point, end: Point, rx: number, ry: number, isLargeArc: boolean, isSweep: boolean, angle = 0) {
    super()
    this.start = start
    this.end = end
    this.rx = rx
    this.ry = ry
    this.isLargeArc = isLargeArc
    this.isSweep = isSweep
    this.angle = angle
  }

  override get geoType() {
    return GeoType.EllipseArc
  }

  protected get oval(): Oval {
    return { ellipse: arcs.arcEllipse(this), arc: this }
  }

  /** The centre of the arc that begins at `p2` and ends at `p1`. */
  static convert(
    p2: Point,
    p1: Point,
    isSweep: boolean,
    isLargeArc: boolean,
    rx: number,
    ry: number,
    angle = 0,
  ): Point {
    const { cx, cy } = arcs.arcEllipse({ start: p2, end: p1, rx, ry, isLargeArc, isSweep, angle })
    return { x: cx, y: cy }
  }

  static isLargeArc(center: Point, start: Point, end: Point, isSweep = false): boolean {
    return isLargeSweep(center, start, end, isSweep)
  }

  /** In place, or on a copy. */
  static transformBy<T extends EllipseArcRecord>(ellipseArc: T, tf: MatrixRecord, cloned = false): T {
    const target = cloned ? { ...ellipseArc } : ellipseArc
    const { start, end, isSweep } = ellipseArc
    const mirrors = tf.a * tf.d - tf.b * tf.c < 0
    return Object.assign(target, transformedAxes(ellipseArc, tf), {
      start: transform(start, tf),
      end: transform(end, tf),
      isSweep: isSweep !== mirrors,
    })
  }

  /** In place, about the origin. */
  static rotate(ellipseArc: EllipseArcRecord, angle: number): void {
    GeoEllipseArc.transformBy(ellipseArc, new Matrix().rotate(angle))
  }

  /** In place. The ends change places, so that the arc keeps its sense. */
  static mirror(ellipseArc: EllipseArcRecord, p1: Point, p2: Point): void {
    const { start, end, angle = 0 } = ellipseArc
    ellipseArc.angle = 2 * directionAngle(p1, p2) - angle
    ellipseArc.start = mirrorInLine(p1, p2, end)
    ellipseArc.end = mirrorInLine(p1, p2, start)
  }

  /** Whether the records agree; the same arc may also be written in other ways. */
  static equal(a: EllipseArcRecord, b: EllipseArcRecord, tol: number = DEFAULT_TOL): boolean {
    return (
      a.isLargeArc === b.isLargeArc &&
      a.isSweep === b.isSweep &&
      numberEqual(a.angle ?? 0, b.angle ?? 0, tol) &&
      numberEqual(a.rx, b.rx, tol) &&
      numberEqual(a.ry, b.ry, tol) &&
      samePoint(a.start, b.start, tol) &&
      samePoint(a.end, b.end, tol)
    )
  }

  toEllipse(): GeoEllipse {
    const { cx, cy, rx, ry, angle } = arcs.arcEllipse(this)
    return new GeoEllipse(cx, cy, rx, ry, angle)
  }

  override getEndPoints(): Point[] {
    return [this.start, this.end]
  }

  /** The eccentric angle of a point; `dRx` is the direction of the axis of `rx`. */
  getCentrifugalAngle(center: Point, point: Point, dRx: Point, rx: number): number {
    const offset = sub(point, center)
    return directionAngle({ x: 0, y: 0 }, { x: dot(dRx, offset) / rx, y: cross(dRx, offset) / this.ry })
  }

  /** Within about half a percent of the radius and the angular tolerance at the ends. */
  isPointInEllipseArc(pos: Point): boolean {
    const center = this.center()
    const [s, e, a] = [this.start, this.end, pos].map((p) => Vector.angle(center, p))
    if (!this.isAngleInRange(s, e, a)) return false
    const offset = sub(pos, center)
    const axis = Vector.angleToVector(this.angle)
    const equation = (dot(axis, offset) / this.rx) ** 2 + (cross(axis, offset) / this.ry) ** 2
    return Math.abs(equation - 1) < PATH_BAND
  }

  isAngleInRange(startAngle: number, endAngle: number, angle: number): boolean {
    const tol = toRadian(ANGLE_TOL)
    const [low, high] = this.isSweep ? [endAngle - tol, startAngle + tol] : [startAngle - tol, endAngle + tol]
    return endAngle < startAngle === this.isSweep ? angle > low && angle < high : angle > low || angle < high
  }

  /** The start moved along its ray from the centre onto an ellipse with other semi-axes. */
  getStartPos(rx: number, ry: number): Point {
    return radialPoint({ ...arcs.arcEllipse(this), rx, ry }, this.start)
  }

  getEndPos(rx: number, ry: number): Point {
    return radialPoint({ ...arcs.arcEllipse(this), rx, ry }, this.end)
  }

  /** Halfway in eccentric angle. */
  getMidPoints(): Point {
    if (samePoint(this.start, this.end)) return this.start
    const [from, to] = arcs.arcAngles(this)
    return ellipsePoint(arcs.arcEllipse(this), (from + to) / 2)
  }

  getTessellationPoints(totalNum?: number): Point[] {
    return arcs.ellipseArcPoints(this, totalNum || CIRCLE_SPLIT_NUM)
  }

  /** Degrees; from both ends into the arc. */
  getEndPointsTanget(): { startTanget: number; endTanget: number } {
    const ellipse = this.toEllipse()
    const [atStart, atEnd] = [this.start, this.end].map((p) => ellipse.getTangentAngleAtPoint(p))
    return {
      startTanget: (atStart + (this.isSweep ? 360 : 540)) % 360,
      endTanget: (atEnd + (this.isSweep ? 540 : 360)) % 360,
    }
  }

  /** The end asked for and a point just inside the arc from there. */
  getCurvatureByPos(type: string): { startPoint: Point; nextPoint: Point } {
    const { start, end } = this
    if (samePoint(start, end)) return { startPoint: start, nextPoint: end }
    const startPoint = type === 'start' ? start : end
    return { startPoint, nextPoint: this.beside(startPoint, type === 'start' ? PROBE : -PROBE) }
  }

  /** The point reached from one of the arc by turning in its direction. */
  private beside(point: Point, turn: number): Point {
    const ellipse = arcs.arcEllipse(this)
    return ellipsePoint(ellipse, eccentricAngle(ellipse, point) + (this.isSweep ? -turn : turn))
  }

  getBbox(): Bbox {
    return arcs.ellipseArcBox(this)
  }

  getNearest(pt: Point): SnapResult {
    return arcs.nearestOnEllipseArc(this, pt)
  }

  getLength(): number {
    return arcs.ellipseArcLength(this)
  }

  /** Between the arc and its chord. */
  getArea(): number {
    const [from, to] = arcs.arcAngles(this)
    const sweep = Math.abs(to - from)
    return ((this.rx * this.ry) / 2) * (sweep - Math.sin(sweep))
  }

  /** Every crossing inside the arc is listed with the points just before and after it, one at an end with the next. */
  override getHatchXLineIntersect(line: LineRecord & { start: Point }): HatchHits {
    const hits: HatchHits = { points: [], nextPoints: [] }
    const list = (point: Point, turn: number) => {
      hits.points.push(point)
      hits.nextPoints.push(this.beside(point, turn))
    }
    for (const p of this.lineIntersection(line)) {
      if (samePoint(p, line.start)) continue
      if (!samePoint(p, this.start)) list(p, -PROBE)
      if (!samePoint(p, this.end)) list(p, PROBE)
    }
    return hits
  }

  /** Both semi-axes grow by the distance, which gives no true parallel; the arc itself when nothing would be left. */
  getOffsetCurves(d: number): GeoEllipseArc {
    const [rx, ry] = [this.rx + d, this.ry + d]
    if (rx <= 0 || ry <= 0) return this
    const { isLargeArc, isSweep, angle } = this
    return new GeoEllipseArc(this.getStartPos(rx, ry), this.getEndPos(rx, ry), rx, ry, isLargeArc, isSweep, angle)
  }

  // Trimming and extending

  /** The ends of the piece to cut away: the one that holds `pos`, between two crossings or ends. */
  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] {
    if (!intersections.length && !quickMode) return []
    if (samePoint(pos, this.start) || samePoint(pos, this.end)) return []
    const pair = getTrimPathTwoPoints(pos, [...intersections, this.start, this.end], this.center())
    if (!pair) return []
    const isWhole = pair.every((p) => samePoint(p, this.start) || samePoint(p, this.end))
    return isWhole && intersections.length ? [] : pair
  }

  getTrimResult(points: readonly (Point | readonly Point[])[]): EntityDescription[] {
    const ellipse = arcs.arcEllipse(this)
    const start = eccentricAngle(ellipse, this.start)
    const [from, to] = arcs.arcAngles(this, ellipse)
    const sweep = Math.abs(to - from)
    const mark = (point: Point): Mark => {
      if (samePoint(point, this.start)) return { at: 0, point }
      if (samePoint(point, this.end)) return { at: sweep, point }
      return { at: sweepBetween(start, eccentricAngle(ellipse, point), this.isSweep), point }
    }
    const removed = asSpans(points).map(([a, b]) => [mark(a), mark(b)] as [Mark, Mark])
    return remains(mark(this.start), mark(this.end), removed).map(([a, b]) => ({
      type: ObjectNameEnum.EllipseArc,
      attrs: arcs.ellipseArcBetween(ellipse, a.point, b.point, this.isSweep),
    }))
  }

  /** Both ends once the one nearer to the pick is extended to the first candidate beyond it. */
  get2PathPt(pick: Point, points: readonly Point[]): [Point, Point] | undefined {
    const ellipse = arcs.arcEllipse(this)
    const angle = (p: Point) => eccentricAngle(ellipse, p)
    const [from, to] = arcs.arcAngles(this, ellipse)
    const sweep = Math.abs(to - from)
    const gap = TWO_PI - sweep
    const picked = sweepBetween(angle(this.start), angle(pick), this.isSweep)
    // A pick at the start may lie a rounding error behind it.
    const backwards = picked < sweep / 2 || picked > sweep + gap / 2
    const end = backwards ? this.start : this.end
    const clockwise = backwards !== this.isSweep
    let nearest = gap
    let found: Point | undefined
    for (const p of points) {
      const turn = sweepBetween(angle(end), angle(p), clockwise)
      if (turn >= nearest || samePoint(p, end)) continue
      nearest = turn
      found = { x: p.x, y: p.y }
    }
    if (!found) return undefined
    return backwards ? [found, this.end] : [this.start, found]
  }
}
