import type { NurbsCurve } from '#common/nurbs/curve.ts'
import { type CurveData, isRational } from '#common/nurbs/data.ts'
import { insertKnot } from '#common/nurbs/refine.ts'
import { getControlPointsByt, pointObjToPointArray, throughParams, toPoint } from '../curve/curveUtil.ts'
import type { Point } from '../base/types.ts'
import { clamp, distance, samePoint } from '../base/vec.ts'

/**
 * A spline that is edited by its fit points although its control points are stored: the fit points lie on the curve at
 * the knots.
 */

export interface EditedSpline {
  controlPoints: Point[]
  knots: number[]
  /** Only when not all are equal. */
  weights?: number[]
}

const fitParams = ({ knots, degree }: CurveData) => knots.slice(degree, knots.length - degree)

function fitPointsOf(curve: NurbsCurve): Point[] {
  return fitParams(curve).map((u) => toPoint(curve.pointAt(u)))
}

/** The control points once a fit point has moved; the curve keeps its form elsewhere as far as it can. */
export function withMovedPoint(curve: NurbsCurve, index: number, position: Point): Point[] {
  const points = fitPointsOf(curve)
  if (!points[index] || samePoint(points[index], position)) return curve.controlPoints.map(toPoint)
  const moved = points.map((p) => (samePoint(p, points[index], 0) ? position : p))
  return throughParams(curve, fitParams(curve), pointObjToPointArray(moved)).map(toPoint)
}

/** The last knot between the ends becomes the end. */
export function withoutPoint(curve: NurbsCurve, index: number): EditedSpline {
  const { degree, knots } = curve
  const points = fitPointsOf(curve).filter((_, i) => i !== index)
  const shorter = knots.slice(0, knots.length - degree - 1)
  const end = shorter[shorter.length - 1]
  const fewer = [...shorter, ...Array<number>(degree).fill(end)]
  return { controlPoints: through(points, fewer, degree), knots: fewer }
}

/** After the last point the curve grows, elsewhere it gets a knot between those of the neighbours. */
export function withAddedPoint(curve: NurbsCurve, index: number, position: Point): EditedSpline {
  const { degree } = curve
  const points = fitPointsOf(curve)
  const params = fitParams(curve)
  const before = distance(points[index], position)
  const added = [...points.slice(0, index + 1), position, ...points.slice(index + 1)]
  if (index + 1 < points.length) {
    const after = distance(position, points[index + 1])
    const share = clamp(before / (before + after), 0.1, 0.9)
    const u = params[index] + share * (params[index + 1] - params[index])
    const refined = insertKnot(curve, u)
    const moved = throughParams(refined, fitParams(refined), pointObjToPointArray(added))
    const { knots, weights } = refined
    return { controlPoints: moved.map(toPoint), knots, ...(isRational(refined) && { weights }) }
  }
  const last = distance(points[index - 1], points[index])
  const end = params[index] + (params[index] - params[index - 1]) * (last ? before / last : 1)
  const knots = [...curve.knots.slice(0, curve.knots.length - degree), ...Array<number>(degree + 1).fill(end)]
  return { controlPoints: through(added, knots, degree), knots }
}

function through(points: Point[], knots: number[], degree: number): Point[] {
  const count = knots.length - degree - 1
  // Of the parameters only those at the ends and at the knots count, which are known from the knots.
  return getControlPointsByt(pointObjToPointArray(points), knots, Array<number>(count).fill(0)).map(toPoint)
}
