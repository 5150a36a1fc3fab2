import { NurbsCurve } from '#common/nurbs/curve.ts'
import { type CurveData, pointObjToPointArray } from '#common/nurbs/data.ts'
import { openFit, pulledThrough } from '#common/nurbs/fit.ts'
import { dcmp, DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { bezierCurveTo, fixedSegmentCount, quadraticCurveTo, segmentCount } from '../spline/bezier.ts'
import {
  byControlPoints,
  Clamped_FitPoint_to_ControlPoint,
  Closed_FitPoint_to_ControlPoint,
  isMorePoint,
  type KnotParameterization,
  type SplineParameters,
  toCurve,
} from '../spline/splineFit.ts'
import type { SplinePoint } from '../intersect/splines.ts'
import type { Point } from '../base/types.ts'
import { distance } from '../base/vec.ts'

export { pointObjToPointArray } from '#common/nurbs/data.ts'
export type { SplinePoint } from '../intersect/splines.ts'
export * from '../spline/bezier.ts'
export * from '../spline/splineFit.ts'

export const toPoint = ([x, y]: readonly number[]): Point => ({ x, y })

export function splinePoint(curve: NurbsCurve, u: number): SplinePoint {
  const [x, y] = curve.pointAt(u)
  return { x, y, u }
}

// The drawn view

/** Whether the curve can be drawn by Bézier pieces of the second or third degree. */
export function checkCanToBezier(degree: number, weights?: number[]): boolean {
  return (degree === 2 || degree === 3) && !weights?.some((w) => w !== weights[0])
}

export function renderBezier(points: number[][], knots: number[]): Point[] {
  const curve = new NurbsCurve({ degree: knots.length - points.length - 1, knots, controlPoints: points })
  const drawn = [toPoint(curve.controlPoints[0])]
  for (const { controlPoints } of curve.bezierPieces()) {
    const [, c1, c2, end] = controlPoints
    if (end) bezierCurveTo(c1[0], c1[1], c2[0], c2[1], end[0], end[1], drawn, points)
    else quadraticCurveTo(c1[0], c1[1], c2[0], c2[1], drawn)
  }
  return drawn
}

/** The drawn view of any curve, each polynomial piece in at least `least` steps unless it is straight. */
function drawnPoints(curve: NurbsCurve, least: number): Point[] {
  const { degree, controlPoints } = curve
  if (degree === 1) return controlPoints.map(toPoint)
  const drawn = [toPoint(controlPoints[0])]
  for (const { knots } of curve.bezierPieces()) {
    const [from, to] = [knots[0], knots[knots.length - 1]]
    const count = fixedSegmentCount(controlPoints) || Math.max(segmentCount(curve.length(from, to)), least)
    for (let i = 1; i <= count; i++) drawn.push(toPoint(curve.pointAt(from + (i * (to - from)) / count)))
  }
  return drawn
}

export function getNurbsViewByControlPoints(
  controlPoints: Point[],
  sampleCount = 10,
  closed = false,
  weights: number[] = [],
  knots: number[] = [],
  degree = 3,
): Point[] {
  const spline = byControlPoints(pointObjToPointArray(controlPoints), { degree, knots, weights }, closed)
  return checkCanToBezier(spline.degree, spline.weights)
    ? renderBezier(spline.points, spline.knots)
    : drawnPoints(toCurve(spline), sampleCount)
}

/** The sample count changes nothing: how densely a fitted curve is drawn follows from its points. */
export function getNurbsViewByFitPoints(
  fitPoints: Point[],
  _sampleCount = 10,
  closed = false,
  parameterization: KnotParameterization = 'Uniform',
  knots: number[] = [],
  controlPoints: Point[] = [],
): Point[] {
  if (fitPoints.length === 2) return fitPoints
  const points = pointObjToPointArray(fitPoints)
  const fitted: SplineParameters = closed
    ? Closed_FitPoint_to_ControlPoint(points, parameterization)
    : Clamped_FitPoint_to_ControlPoint(points, parameterization, knots, pointObjToPointArray(controlPoints))
  return checkCanToBezier(fitted.degree, fitted.weights)
    ? renderBezier(fitted.points, fitted.knots)
    : splitCurvePoints(toCurve(fitted), fitPoints)
}

/** Evenly spaced parameters, more of them the wider the fit points stand apart. */
export function splitCurvePoints(curve: NurbsCurve, fitPoints: Point[]): Point[] {
  const nearby = fitPoints.slice(0, 5)
  const length = nearby.slice(1).reduce((sum, p, i) => sum + distance(nearby[i], p), 0)
  const spacing = length / nearby.length
  const perPoint = spacing > 500 ? 20 : spacing < 20 || isMorePoint(fitPoints.length) ? 2 : 10
  const { start, end } = curve
  const step = (end - start) / (fitPoints.length * perPoint)
  const points = []
  for (let u = start; u < end; u += step) points.push(toPoint(curve.pointAt(u)))
  points.push(toPoint(curve.pointAt(end - DEFAULT_TOL)))
  return points
}

// Numeric tools

/** The first knot from position 1 that equals `u`, else the end of the span that holds it. */
export function getKnotIndex(u: number, knots: readonly number[]): { flag: boolean; targetUIndex: number } {
  for (let i = 1; i < knots.length; i++) {
    if (dcmp(knots[i] - u) === 0) return { flag: true, targetUIndex: i }
    if (knots[i - 1] < u && u < knots[i]) return { flag: false, targetUIndex: i }
  }
  return { flag: false, targetUIndex: -1 }
}

/** All levels of de Boor's evaluation; the last one is the curve point. */
export function de_Door_Algorithm(
  controlPoints: readonly number[][],
  knots: readonly number[],
  degree: number,
  u: number,
): number[][][] | null {
  const k = getKnotIndex(u, knots).targetUIndex - 1
  if (k < degree) return null
  const levels = [controlPoints.slice(k - degree, k + 1).map(([x, y]) => [x, y])]
  for (let r = 1; r <= degree; r++) {
    const last = levels[r - 1]
    levels.push(
      last.slice(1).map((point, j) => {
        const i = k - degree + r + j
        const share = (u - knots[i]) / (knots[i + degree - r + 1] - knots[i])
        return point.map((c, axis) => (1 - share) * last[j][axis] + share * c)
      }),
    )
  }
  return levels
}

/** Value of the cubic basis function `i0` at `t0`; `h` bounds the search for the span. */
export function Deg3_NUBS_Basic_Func(k: readonly number[], h: number, t0: number, i0: number): number {
  let lo = 0
  while (h > lo + 1) {
    const middle = Math.floor((h + lo) / 2)
    if (k[middle] > t0) h = middle
    else lo = middle
  }
  const shares: number[] = [-3, -2, -1, 0].map((j) => (lo + j === i0 ? 1 : 0))
  for (let round = 1; round <= 3; round++) {
    for (let j = 0; j > round - 4; j--) {
      const from = k[lo + j]
      const share = (t0 - from) / (k[lo + j + 4 - round] - from)
      shares[j + 3] = (1 - share) * shares[j + 2] + share * shares[j + 3]
    }
  }
  return shares[3]
}

/** Whether all steps go the same way in x, or all in y, as the first one. */
export function judgeMonotonicity(points: readonly Point[]): boolean {
  const steps = points.slice(1).map((p, i) => ({ x: dcmp(p.x - points[i].x), y: dcmp(p.y - points[i].y) }))
  return steps.every(({ x }) => x === steps[0].x) || steps.every(({ y }) => y === steps[0].y)
}

/** Real roots of a·x² + b·x + c. */
export function quadraticEquation(a: number, b: number, c: number): number[] {
  const discriminant = b * b - 4 * a * c
  if (dcmp(discriminant) === 0) return [-b / (2 * a)]
  if (discriminant < 0) return []
  const root = Math.sqrt(discriminant)
  return [(-b + root) / (2 * a), (-b - root) / (2 * a)]
}

/** Real roots of a·x³ + b·x² + c·x + d. */
export function cubicEquation(a: number, b: number, c: number, d: number): number[] {
  const shift = b / (3 * a)
  const p = c / a - 3 * shift * shift
  const q = 2 * shift ** 3 - (shift * c) / a + d / a
  const discriminant = (q / 2) ** 2 + (p / 3) ** 3
  if (discriminant > 0) {
    const root = Math.sqrt(discriminant)
    return [Math.cbrt(-q / 2 + root) + Math.cbrt(-q / 2 - root) - shift]
  }
  const radius = 2 * Math.sqrt(-p / 3)
  const angle = radius ? Math.acos(Math.min(Math.max((3 * q) / (p * radius), -1), 1)) / 3 : 0
  return [0, 1, 2].map((k) => radius * Math.cos(angle - (2 * Math.PI * k) / 3) - shift)
}

export class BSpline {
  private readonly order = 4
  private readonly dimension = 2
  private degree = 3
  private controlPoints: number[][] = []
  private knots: number[] = []

  constructor(record?: { controlPoints?: number[][]; knots: number[]; degree: number }) {
    if (!record?.controlPoints) return
    this.controlPoints = record.controlPoints
    this.knots = record.knots
    this.degree = record.degree
  }

  getOrder(): number {
    return this.order
  }
  getDimension(): number {
    return this.dimension
  }
  getDegree(): number {
    return this.degree
  }
  setDegree(degree: number): void {
    this.degree = degree
  }
  getKnots(): number[] {
    return this.knots
  }
  setKnots(knots: number[]): void {
    this.knots = knots
  }
  getControlPoints(): number[][] {
    return this.controlPoints
  }
  setControlPoints(controlPoints: number[][]): void {
    this.controlPoints = controlPoints
  }
}

export class Spline {
  static readonly TS_KNOT_EPSILON = 1e-10

  /** Index of the last knot not after `u`, and how many knots equal it. */
  static findU(holder: Pick<BSpline, 'getDegree' | 'getKnots'>, u: number): [span: number, multiplicity: number] {
    const knots = holder.getKnots()
    const degree = holder.getDegree()
    let multiplicity = 0
    let k = degree + 1
    for (; k < Math.min(knots.length - degree + multiplicity, knots.length); k++) {
      if (Math.abs(knots[k] - u) < Spline.TS_KNOT_EPSILON) multiplicity++
      else if (u < knots[k]) break
    }
    return [k - 1, multiplicity]
  }
}

// Curves with given knots

/** Control points of the fit points' polygon, read at the middle of the knots that each control point reaches. */
function alongPolygon(
  points: number[][],
  params: number[],
  knots: number[],
  degree: number,
  count: number,
): number[][] {
  return Array.from({ length: count }, (_, i) => {
    const u = knots.slice(i + 1, i + degree + 1).reduce((sum, k) => sum + k, 0) / degree
    const next = Math.max(
      params.findIndex((t) => t >= u),
      1,
    )
    const share = (u - params[next - 1]) / (params[next] - params[next - 1])
    return points[next].map((c, k) => points[next - 1][k] + share * (c - points[next - 1][k]))
  })
}

/**
 * Control points of the curve with these knots that passes through the points. `params` has one entry for each control
 * point; with fewer points than that, they lie at the ends and the knots between.
 */
export function getControlPointsByt(points: number[][], knots: number[], params: number[]): number[][] {
  const degree = knots.length - params.length - 1
  const at = points.length === params.length ? params : knots.slice(degree, knots.length - degree)
  const steps = at.slice(1).map((u, i) => u - at[i])
  if (degree === 3 && at !== params && steps.every((step) => step > 0)) return openFit(points, steps).controlPoints
  return throughParams(
    { degree, knots, controlPoints: alongPolygon(points, at, knots, degree, params.length) },
    at,
    points,
  )
}

/** Moves the control points as little as possible so that the curve passes through the points, one for each parameter. */
export function throughParams(curve: CurveData, params: number[], points: number[][]): number[][] {
  const isFirst = params.map((u, i) => i === 0 || u > params[i - 1])
  return pulledThrough(
    curve,
    params.filter((_, i) => isFirst[i]),
    points.filter((_, i) => isFirst[i]),
  )
}

/** The curve's point nearest to a point, with its parameter. */
export const closestPoint = (point: Point, curve: NurbsCurve): SplinePoint =>
  splinePoint(curve, curve.closestParam([point.x, point.y]))

export const SplineUtil = { getNurbsViewByFitPoints, getNurbsViewByControlPoints, getControlPointsByt, getKnotIndex }

export const NurbsUtil = {
  closestPoint,
  /** Where two curves meet; `u` is the parameter on the first, `v` that on the second. */
  intersectPts(a: CurveData, b: CurveData, tol: number = DEFAULT_TOL) {
    const curveOf = (data: CurveData) => (data instanceof NurbsCurve ? data : new NurbsCurve(data))
    return curveOf(a).meetCurve(curveOf(b), tol)
  },
}
