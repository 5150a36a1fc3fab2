import { NurbsCurve } from '#common/nurbs/curve.ts'
import { type CurveData, clampedKnots, pointObjToPointArray } from '#common/nurbs/data.ts'
import { closedFit, openFit } from '#common/nurbs/fit.ts'
import { clamped, splitAt } from '#common/nurbs/refine.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { Point } from '../base/types.ts'

export type KnotParameterization = 'Uniform' | 'Chord' | 'SqrtChord' | 'CustomParameterization'

/** What fitting and conversion hand on: points as coordinate lists, no weights when all are 1. */
export interface SplineParameters {
  degree: number
  knots: number[]
  points: number[][]
  weights?: number[]
}

/** The attributes of a spline. Empty knots are derived from the points, empty weights are all 1. */
export interface SplineRecord {
  type: string
  fitPoints?: Point[]
  controlPoints?: Point[]
  degree?: number
  knots?: number[]
  weights?: number[]
  closed?: boolean
  knotParameterization?: string
}

/** What the curve of a spline is made from. */
export interface SplineShape {
  type: string
  degree: number
  knots?: number[]
  weights?: number[]
  closed: boolean
  knotParameterization: KnotParameterization
  /** The stored control points of a fit-point spline that is edited by them. */
  controlPoints?: Point[]
  getPoints(): Point[]
}

/** So many points are not fitted: they stand dense enough to be taken as they are. */
const MANY_POINTS = 2000
export const isMorePoint = (count: number): boolean => count > MANY_POINTS

const toData = ({ points, ...rest }: SplineParameters): CurveData => ({ ...rest, controlPoints: points })
const fromData = ({ controlPoints, ...rest }: CurveData): SplineParameters => ({ ...rest, points: controlPoints })

export const toCurve = (parameters: SplineParameters): NurbsCurve => new NurbsCurve(toData(parameters))

/** The given knots, else those of a curve that begins and ends at its outer control points. */
export function clampedCPKnots(count: number, degree = 3, knots?: number[]): number[] {
  return knots?.length ? knots : clampedKnots(count, degree)
}

/** In place: end knots that differ by rounding only become equal. */
export function fixKnotsArray(knots: number[] | null | undefined, degree: number): void {
  if (!knots || knots.length < degree + 1) return
  const last = knots.length - 1
  const snap = (i: number, to: number) => {
    if (Math.abs(knots[i] - to) < DEFAULT_TOL) knots[i] = to
  }
  for (let i = 1; i <= degree; i++) snap(i, knots[0])
  for (let i = last - 1; i >= last - degree; i--) snap(i, knots[last])
}

/** In place: weights that differ by rounding only become equal. */
export function fixWeightArray(weights: number[] | null | undefined): void {
  if (!weights || weights.length < 2) return
  const pairs = weights.length - 1
  for (let i = 0; i < pairs; i++) if (weights[i + 1] === 1 && Math.abs(weights[i] - 1) < 0.01) weights[i] = 1
  for (let i = 0; i < pairs; i++) {
    if (Math.abs(weights[i] - weights[i + 1]) < DEFAULT_TOL / 100) weights[i + 1] = weights[i]
  }
}

/**
 * In place: missing lists become empty, knots and weights are freed from rounding, and knots that are not as many as
 * the points need are dropped, to be derived anew.
 */
export function cleanSplineAttrs(attrs: SplineRecord): void {
  const degree = attrs.degree || 3
  attrs.fitPoints ??= []
  attrs.controlPoints ??= []
  const isCustom = attrs.type === 'fitPoint' && attrs.knotParameterization === 'CustomParameterization'
  if (isCustom && !attrs.controlPoints.length) attrs.knotParameterization = 'Chord'
  const { length } = attrs.type === 'controlPoint' || isCustom ? attrs.controlPoints : attrs.fitPoints
  const fits = attrs.knots?.length === length + degree + 1
  attrs.knots = fits ? [...attrs.knots!] : []
  attrs.weights = [...(attrs.weights ?? [])]
  fixKnotsArray(attrs.knots, degree)
  fixWeightArray(attrs.weights)
}

const gap = (p: number[], q: number[]) => Math.hypot(...p.map((c, k) => c - q[k]))

/** A point that repeats the last one has no parameter of its own. */
const withoutRepeats = (points: number[][]) => points.filter((p, i) => i === 0 || gap(p, points[i - 1]) > DEFAULT_TOL)

/** How far the parameter runs from each point to the next. */
function stepsOf(points: number[][], parameterization: KnotParameterization): number[] {
  return points.slice(1).map((p, i) => {
    if (parameterization === 'Uniform') return 1
    const chord = gap(p, points[i])
    return parameterization === 'SqrtChord' ? Math.sqrt(chord) : chord
  })
}

/** Without any point at the origin. */
const stillAt = (point = [0, 0]): SplineParameters => ({ degree: 1, knots: [0, 0, 1, 1], points: [point, point] })

/** The open curve through the points; stored control points with their knots are the curve themselves. */
export function Clamped_FitPoint_to_ControlPoint(
  points: number[][],
  parameterization: KnotParameterization = 'Uniform',
  knots: number[] = [],
  controlPoints: number[][] = [],
): SplineParameters {
  if (parameterization === 'CustomParameterization' && controlPoints.length && knots.length > controlPoints.length) {
    return { degree: knots.length - controlPoints.length - 1, knots, points: controlPoints }
  }
  const fitted = withoutRepeats(points)
  return fitted.length < 2 ? stillAt(fitted[0]) : fromData(openFit(fitted, stepsOf(fitted, parameterization)))
}

/** As above, with points at equal parameters spaced by the root of their distance instead. */
export function Clamped_FitPoint_to_ControlPoint_SqrtChord(
  points: number[][],
  parameterization: KnotParameterization = 'Uniform',
): SplineParameters {
  return Clamped_FitPoint_to_ControlPoint(points, parameterization === 'Uniform' ? 'SqrtChord' : parameterization)
}

/** The closed curve through at least three points, in periodic form. */
export function Closed_Spline_Interpolation(
  points: number[][],
  parameterization: KnotParameterization = 'Uniform',
): SplineParameters {
  return fromData(closedFit(points, stepsOf([...points, points[0]], parameterization)))
}

/** The closed curve through the points. A last point that repeats the first is taken off the list. */
export function Closed_FitPoint_to_ControlPoint(
  points: number[][],
  parameterization: KnotParameterization = 'Uniform',
): SplineParameters {
  if (!points.length) return stillAt()
  const last = points[points.length - 1]
  if (points.length > 1 && last[0] === points[0][0] && last[1] === points[0][1]) points.pop()
  const fitted = withoutRepeats([...points, points[0]]).slice(0, -1)
  if (!fitted.length) return stillAt(points[0])
  // Two points are joined by the way there and back.
  return fitted.length < 3
    ? Clamped_FitPoint_to_ControlPoint([...fitted, fitted[0]], parameterization)
    : Closed_NUBS_to_Clamped(Closed_Spline_Interpolation(fitted, parameterization))
}

/** The curves before and after a parameter; at an end of the curve one of them doesn't exist. */
export function Deg3_NUBS_Subdivide(
  curve: SplineParameters,
  u: number,
): [before: SplineParameters | undefined, after: SplineParameters | undefined] {
  const [before, after] = splitAt(toData(curve), u)
  return [before && fromData(before), after && fromData(after)]
}
/** As above, with the weights. */
export const Deg3_NURBS_Subdivide = Deg3_NUBS_Subdivide

/** From the periodic form of a closed curve to the one that runs round it once. */
export const Closed_NUBS_to_Clamped = (periodic: SplineParameters): SplineParameters =>
  fromData(clamped(toData(periodic)))
export const Closed_NURBS_to_Clamped = Closed_NUBS_to_Clamped

/** The closed curve of control points; given knots say that they stand in periodic form already. */
export function Closed_NUBS_to_Clamped_NUBS(points: number[][], degree = 3, knots: number[] = []): SplineParameters {
  if (knots.length) return Closed_NUBS_to_Clamped({ degree, knots, points })
  return Closed_NUBS_to_Clamped({
    degree,
    knots: periodicKnots(points.length, degree),
    points: round(points, degree, 0),
  })
}

/** As above with weights. Without knots this curve begins one control point later. */
export function Closed_NURBS_to_Clamped_NURBS(
  points: number[][],
  weights: number[],
  degree = 3,
  knots: number[] = [],
): SplineParameters {
  if (knots.length) return Closed_NURBS_to_Clamped({ degree, knots, points, weights })
  return Closed_NURBS_to_Clamped({
    degree,
    knots: periodicKnots(points.length, degree),
    points: round(points, degree, 1),
    weights: round(weights, degree, 1),
  })
}

const periodicKnots = (count: number, degree: number) => Array.from({ length: count + 2 * degree + 1 }, (_, i) => i)
const round = <T>(list: T[], degree: number, first: number): T[] =>
  Array.from({ length: list.length + degree }, (_, i) => list[(i + first) % list.length])

export function getFitNurbsCurve(
  fitPoints: Point[],
  closed = false,
  parameterization: KnotParameterization = 'Uniform',
  initialisation = 'UniformInit',
): NurbsCurve {
  const points = pointObjToPointArray(fitPoints)
  if (closed) return toCurve(Closed_FitPoint_to_ControlPoint(points, parameterization))
  return initialisation === 'SqrtChordInit'
    ? toCurve(Clamped_FitPoint_to_ControlPoint_SqrtChord(points, parameterization))
    : toCurve(Clamped_FitPoint_to_ControlPoint(points, parameterization))
}

/** The curve of a spline. Stored knots and weights count when there are as many as the points need. */
export function buildNurbsSpline(spline: SplineShape): NurbsCurve {
  const { type, closed, knotParameterization } = spline
  const points = pointObjToPointArray(spline.getPoints())
  if (type !== 'fitPoint') return toCurve(byControlPoints(points, spline, closed))
  if (knotParameterization === 'CustomParameterization' && spline.controlPoints?.length) {
    return toCurve(byControlPoints(pointObjToPointArray(spline.controlPoints), spline, false))
  }
  if (isMorePoint(points.length / 2)) return toCurve(byControlPoints(points, spline, false))
  return toCurve(
    closed
      ? Closed_FitPoint_to_ControlPoint(points, knotParameterization)
      : Clamped_FitPoint_to_ControlPoint(points, knotParameterization),
  )
}

export function byControlPoints(
  points: number[][],
  stored: Pick<SplineShape, 'degree' | 'knots' | 'weights'>,
  closed: boolean,
): SplineParameters {
  const weights = stored.weights?.length === points.length ? stored.weights : undefined
  const hasKnots = stored.knots?.length === points.length + (stored.degree || 3) + 1
  const knots = hasKnots ? stored.knots! : []
  if (points.length < 2) return stillAt(points[0])
  // While a spline is drawn it has fewer points than its degree needs.
  const degree = closed ? stored.degree || 3 : Math.min(stored.degree || 3, points.length - 1)
  if (!closed) return { degree, knots: clampedCPKnots(points.length, degree, knots), points, weights }
  return weights
    ? Closed_NURBS_to_Clamped_NURBS(points, weights, degree, knots)
    : Closed_NUBS_to_Clamped_NUBS(points, degree, knots)
}
