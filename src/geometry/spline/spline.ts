import type { NurbsCurve } from '#common/nurbs/curve.ts'
import { type CurveData, clampedKnots } from '#common/nurbs/data.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { dcmp, DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import {
  type EntityDescription,
  GeoType,
  type HatchHits,
  type IntersectOptions,
  type OnCurveOptions,
} from '../curve/curve.ts'
import {
  buildNurbsSpline,
  isMorePoint,
  type KnotParameterization,
  NurbsUtil,
  pointObjToPointArray,
  type SplineRecord,
  SplineUtil,
  splinePoint,
  toPoint,
} from '../curve/curveUtil.ts'
import type { Piece } from '../intersect/meet.ts'
import { type SplinePoint, splineMeets, splineMeetsSpline } from '../intersect/splines.ts'
import { GeoLine } from '../line/line.ts'
import { linesCrossing, mirrorInLine } from '../line/lineMath.ts'
import type { Oval } from '../intersect/ovals.ts'
import { MeetingCurve } from '../curve/meetingCurve.ts'
import { type EditedSpline, withAddedPoint, withMovedPoint, withoutPoint } from './splineEdit.ts'
import { type Cut, partBetween, pieceAround, remainingParts, type SplinePiece, toPiece } from './splineTrim.ts'
import type { Bbox, LineRecord, MatrixRecord, Point, SnapResult } from '../base/types.ts'
import { add, cross, distance, leftNormal, mul, rotateVector, samePoint, sub, transform, unit } from '../base/vec.ts'

const FIT = 'fitPoint'
const CUSTOM = 'CustomParameterization'

/** Share of the parameters between a crossing and the points that show in which direction the curve goes on. */
const PROBE = 1e-4

/** In place, every point that the curve of the record follows from. */
function movePoints(record: SplineRecord, move: (p: Point) => Point): void {
  const isCustom = record.type === FIT && record.knotParameterization === CUSTOM
  // Both lists may be the same one.
  const lists = new Set([record.type === FIT ? record.fitPoints : record.controlPoints])
  if (isCustom) lists.add(record.controlPoints)
  for (const list of lists) {
    list?.forEach((p, i) => {
      list[i] = { ...p, ...move(p) }
    })
  }
}

/** A smooth curve through fit points or along control points. It never changes, so that what it derives is kept. */
export class GeoSpline extends MeetingCurve<SplinePoint> {
  readonly fitPoints?: Point[]
  readonly controlPoints?: Point[]
  #curve?: NurbsCurve
  #crossings?: SplinePoint[]
  #area?: number

  constructor(
    readonly type: string,
    points: Point[] = [],
    readonly degree = 3,
    readonly knots: number[] = [],
    readonly weights: number[] = [],
    readonly closed = false,
    readonly knotParameterization: KnotParameterization = 'Uniform',
    nurbsCurve?: NurbsCurve,
    controlPoints: Point[] = [],
  ) {
    super()
    if (type === FIT) {
      this.fitPoints = points
      this.controlPoints = controlPoints
    } else this.controlPoints = points
    this.#curve = nurbsCurve
  }

  override get geoType() {
    return GeoType.Spline
  }

  /** Built on first use. */
  get nurbsCurve(): NurbsCurve {
    this.#curve ??= buildNurbsSpline(this)
    return this.#curve
  }

  isFitPoint(): boolean {
    return this.type === FIT
  }

  getPoints(): Point[] {
    return (this.isFitPoint() ? this.fitPoints : this.controlPoints) ?? []
  }

  getWeights(): number[] {
    return this.weights
  }

  // Records

  static isMorePoint = isMorePoint

  /** The highest degree that the points allow. */
  static degree(points: readonly Point[]): number {
    return Math.max(points.length - 1, 1)
  }

  /** The record's own list, to which drawing adds points. */
  static getTessellationPointsFromAttrs(attrs: SplineRecord): Point[] {
    return (attrs.type === FIT ? attrs.fitPoints : attrs.controlPoints) ?? []
  }

  /** In place, or on a copy. */
  static transformBy<T extends SplineRecord>(record: T, tf: MatrixRecord, cloned = false): T {
    const target = cloned
      ? { ...record, fitPoints: [...(record.fitPoints ?? [])], controlPoints: [...(record.controlPoints ?? [])] }
      : record
    movePoints(target, (p) => transform(p, tf))
    return target
  }

  /** In place, about the origin. */
  static rotate(record: SplineRecord, angle: number): void {
    movePoints(record, (p) => rotateVector(p, angle))
  }

  /** In place. */
  static mirror(record: SplineRecord, p1: Point, p2: Point): void {
    movePoints(record, (p) => mirrorInLine(p1, p2, p))
  }

  /** Whether the defining points agree, forwards or backwards. */
  static equal(a: SplineRecord, b: SplineRecord, tol: number = DEFAULT_TOL): boolean {
    const [p, q] = [a, b].map(GeoSpline.getTessellationPointsFromAttrs)
    if (a.type !== b.type || p.length !== q.length) return false
    const last = q.length - 1
    return (
      p.every((point, i) => samePoint(point, q[i], tol)) || p.every((point, i) => samePoint(point, q[last - i], tol))
    )
  }

  /** Whether nearly all control points of the shorter curve are among those of the longer one. */
  static ifOverlaps(curve1: CurveData, curve2: CurveData, decimals = 3): boolean {
    const keys = (curve: CurveData) =>
      curve.controlPoints.map(([x, y]) => `${x.toFixed(decimals)}:${y.toFixed(decimals)}`)
    const [first, second] = [keys(curve1), keys(curve2)]
    const [short, long] = first.length <= second.length ? [first, second] : [second, first]
    const known = new Set(long)
    return short.filter((key) => !known.has(key)).length <= Math.ceil(0.1 * first.length)
  }

  // Points on and near the curve

  override getEndPoints(): Point[] {
    const { start, end } = this.nurbsCurve
    return [start, end].map((u) => toPoint(this.nurbsCurve.pointAt(u)))
  }

  /** Halfway in length. */
  mid(): Point {
    return splinePoint(this.nurbsCurve, this.nurbsCurve.divide(2)[1])
  }

  getBbox(): Bbox {
    const { low, high } = this.nurbsCurve.extent()
    return { minX: low[0], minY: low[1], maxX: high[0], maxY: high[1] }
  }

  getLength(): number {
    return this.nurbsCurve.length()
  }

  /** Between the curve and the chord that closes it. */
  getArea(): number {
    this.#area ??= Math.abs(this.nurbsCurve.area())
    return this.#area
  }

  isPtOn(point: Point | null | undefined, { tol = DEFAULT_TOL }: OnCurveOptions = {}): boolean {
    return !!point && this.nurbsCurve.nearest([point.x, point.y]).distance <= tol
  }

  getNearest(pt: Point): SnapResult & { snapPos: SplinePoint } {
    const { u, distance: minDist } = this.nurbsCurve.nearest([pt.x, pt.y])
    return { snapPos: splinePoint(this.nurbsCurve, u), minDist }
  }

  /** The points that draw the spline. */
  getSamplePoints(sampleCount?: number): Point[] {
    const points = this.getPoints()
    if (points.length < 3 || isMorePoint(points.length) || isDense(points)) return points
    const { closed, knots, weights, degree, knotParameterization, controlPoints = [] } = this
    const isFitted = this.isFitPoint() && !(knotParameterization === CUSTOM && controlPoints.length)
    try {
      return isFitted
        ? SplineUtil.getNurbsViewByFitPoints(points, sampleCount, closed, knotParameterization)
        : SplineUtil.getNurbsViewByControlPoints(
            controlPoints,
            sampleCount,
            closed && !this.isFitPoint(),
            weights,
            knots,
            degree,
          )
    } catch {
      return []
    }
  }

  /** The drawn curve as segments. */
  getLines(): GeoLine[] {
    const points = this.getSamplePoints()
    return points.slice(1).map((p, i) => new GeoLine(points[i], p))
  }

  /** The end asked for and a point towards the inside, both a little inside for the end. */
  getCurvatureByPos(type: string): { startPoint: Point; nextPoint: Point } {
    const { start, end } = this.nurbsCurve
    const step = (end - start) / 100
    const [from, to] = type === 'start' ? [start, start + step] : [end - step, end - 2 * step]
    return { startPoint: toPoint(this.nurbsCurve.pointAt(from)), nextPoint: toPoint(this.nurbsCurve.pointAt(to)) }
  }

  /** Every multiple of the distance along the curve, without its start and end. */
  getEqualDistancePoints(step: number): SplinePoint[] {
    const { end } = this.nurbsCurve
    const inner = this.nurbsCurve.divideByLength(step).slice(1)
    return inner.filter((u) => dcmp(u - end) < 0).map((u) => splinePoint(this.nurbsCurve, u))
  }

  // Meeting other curves

  protected meets(other: Piece | Oval, options?: IntersectOptions | null): SplinePoint[] {
    return splineMeets(this.nurbsCurve, other, options)
  }

  override splineIntersection(spline: GeoSpline, options?: IntersectOptions): SplinePoint[] {
    return splineMeetsSpline(this.nurbsCurve, spline.nurbsCurve, options)
  }

  override pointIntersection(point: Point, options?: IntersectOptions): SplinePoint[] {
    return this.isPtOn(point, options) ? [{ x: point.x, y: point.y, u: this.getNearest(point).snapPos.u }] : []
  }

  isintersectWithPolyline(points: Point[]): boolean {
    if (points.length < 2) return false
    const controlPoints = pointObjToPointArray(points)
    const chain = { degree: 1, knots: clampedKnots(points.length, 1), controlPoints }
    return NurbsUtil.intersectPts(this.nurbsCurve, chain).length > 0
  }

  /** Every crossing twice, once for each of its parameters. */
  getSplineSelfIntersection(): SplinePoint[] {
    this.#crossings ??= this.nurbsCurve.meetItself(DEFAULT_TOL).flatMap(({ x, y, u, v }) => [
      { x, y, u },
      { x, y, u: v },
    ])
    return this.#crossings
  }

  override getSelfIntersection(): SplinePoint[] {
    return this.getSplineSelfIntersection()
  }

  /** Every crossing is listed with the points just before and after it, one at an end with the next. */
  override getHatchXLineIntersect(line: LineRecord & { start: Point }): HatchHits {
    const hits: HatchHits = { points: [], nextPoints: [] }
    const { start, end } = this.nurbsCurve
    const step = (end - start) * PROBE
    for (const { u, x, y } of this.lineIntersection(line)) {
      if (samePoint({ x, y }, line.start)) continue
      const besides = this.closed && (u === start || u === end) ? [end - step, start + step] : [u - step, u + step]
      for (const beside of besides.filter((v) => v > start && v < end)) {
        hits.points.push({ x, y })
        hits.nextPoints.push(toPoint(this.nurbsCurve.pointAt(beside)))
      }
    }
    return hits
  }

  // Offset

  /** Whether the point lies left of the curve's direction, where a positive offset goes. */
  getOffsetPlusOrMinus(point: Point): boolean {
    const { u } = this.getNearest(point).snapPos
    const foot = toPoint(this.nurbsCurve.pointAt(u))
    const { start, end } = this.nurbsCurve
    const step = (end - start) * 1e-6
    // At a corner the side is that of the branch from whose line the point lies farther away.
    const [before, after] = [u - step, u].map((v) => {
      const { first } = this.nurbsCurve.derivativesAt(Math.min(Math.max(v, start), end))
      return cross(unit(toPoint(first)), sub(point, foot))
    })
    return (Math.abs(before) > Math.abs(after) ? before : after) >= 0
  }

  /** One spline whose control polygon runs beside this one's, on the side of the point. */
  getOffsetCurves(d: number, sidePoint: Point): GeoSpline {
    const { nurbsCurve: curve, type, degree, knots, weights, closed, knotParameterization } = this
    const signed = this.getOffsetPlusOrMinus(sidePoint) ? Math.abs(d) : -Math.abs(d)
    const points = besidePolygon(evenPolygon(curve), signed)
    const [sameKnots, sameWeights] = [knots, weights].map((list, i) => {
      return list.length === points.length + (i ? 0 : degree + 1) ? list : []
    })
    return new GeoSpline(type, points, degree, sameKnots, sameWeights, closed, knotParameterization)
  }

  // Trimming and splitting

  getTrimTwoPoints(pos: Point & { u?: number }, intersections: readonly Cut[], quickMode = false): SplinePoint[] {
    if (!intersections.length && !quickMode) return []
    const pick = pos.u ?? this.nurbsCurve.closestParam([pos.x, pos.y])
    const cuts = [...intersections, ...this.getSplineSelfIntersection()]
    return pieceAround(this.nurbsCurve, pick, cuts, this.closed)
  }

  /** What remains without the given spans, which are sorted in place. */
  getTrimResult(spans: SplinePoint[][]): EntityDescription[] {
    spans.sort(([a], [b]) => a.u - b.u)
    return remainingParts(this.nurbsCurve, spans, this.closed).map(([from, to]) => ({
      type: ObjectNameEnum.Spline,
      attrs: toPiece(partBetween(this.nurbsCurve, from, to, this.closed)),
    }))
  }

  /** The part between two points; on a closed spline across the seam when the first has the larger parameter. */
  getTrimPreviewByTwoPoints([a, b]: readonly (Point & { u?: number })[]): SplinePiece {
    const [from, to] = [a, b].map((p) => p.u ?? this.nurbsCurve.closestParam([p.x, p.y]))
    return toPiece(partBetween(this.nurbsCurve, from, to, this.closed))
  }

  getTrimAttributes1(pieces?: { pts: Point[]; knots: number[]; degree: number }[] | null): EntityDescription[] {
    return (pieces ?? []).map(({ pts, knots, degree }) => ({
      type: ObjectNameEnum.Spline,
      attrs: {
        controlPoints: pts,
        fitPoints: [],
        knots,
        degree,
        type: 'controlPoint',
        typeName: ObjectNameEnum.Spline,
      },
    }))
  }

  /** The parts before and after a position; at an end of the curve one of them doesn't exist. */
  splitFitPointSpline(pos: Point & { u?: number }): [before: SplinePiece | undefined, after: SplinePiece | undefined] {
    const [before, after] = this.nurbsCurve.split(pos.u ?? this.nurbsCurve.closestParam([pos.x, pos.y]))
    return [before && toPiece(before), after && toPiece(after)]
  }

  /** The same spline run backwards. */
  reverse(): SplinePiece {
    const { knots, degree } = this
    const last = knots.length - 1
    const mirrored = knots.map((k, i) =>
      i <= degree || i >= last - degree ? k : knots[0] + knots[last] - knots[last - i],
    )
    return { controlPoints: [...this.getPoints()].reverse(), knots: mirrored, degree }
  }

  // Editing by the points at the knots

  /** The curve's points at its stored knots. */
  convertToFitPoint(): Point[] {
    const { knots, degree } = this
    return knots.slice(degree, Math.max(knots.length - degree, 0)).map((u) => toPoint(this.nurbsCurve.pointAt(u)))
  }

  getNewControlPointsByMove(index: number, position: Point): Point[] {
    const { nurbsCurve, knots } = this
    return knots.length ? withMovedPoint(nurbsCurve, index, position) : nurbsCurve.controlPoints.map(toPoint)
  }

  getNewControlPointsByDelPoint(index: number): EditedSpline {
    return withoutPoint(this.nurbsCurve, index)
  }

  getNewControlPointsByAddPoint(index: number, position: Point): EditedSpline {
    return withAddedPoint(this.nurbsCurve, index, position)
  }
}

/** The control polygon, or points of the curve when one of its sides is much longer than the others. */
function evenPolygon(curve: NurbsCurve): Point[] {
  const points = curve.controlPoints.map(toPoint)
  const gaps = points.slice(1).map((p, i) => distance(points[i], p))
  const total = gaps.reduce((sum, gap) => sum + gap, 0)
  if (Math.max(...gaps) <= 0.2 * total) return points
  return curve.divide(4 * points.length).map((u) => toPoint(curve.pointAt(u)))
}

/** Where the sides of a polygon meet once each is moved to its left. */
function besidePolygon(polygon: Point[], d: number): Point[] {
  const points = polygon.filter((p, i) => i === 0 || !samePoint(p, polygon[i - 1]))
  if (points.length < 2) return points
  const sides = points.slice(1).map((p, i) => {
    const offset = mul(leftNormal(unit(sub(p, points[i]))), d)
    return [add(points[i], offset), add(p, offset)] as const
  })
  const corners = sides.slice(1).map(([a, b], i) => linesCrossing(...sides[i], a, b) ?? a)
  return [sides[0][0], ...corners, sides[sides.length - 1][1]]
}

/** So many points so close together are drawn as they are. */
function isDense(points: Point[]): boolean {
  if (points.length <= 100) return false
  const total = points.slice(1).reduce((sum, p, i) => sum + distance(points[i], p), 0)
  return total / (points.length - 1) < 0.4
}
