import type { NurbsCurve } from '#common/nurbs/curve.ts'
import { type CurveData, isRational } from '#common/nurbs/data.ts'
import { joined, partOf } from '#common/nurbs/refine.ts'
import { splinePoint, toPoint } from '../curve/curveUtil.ts'
import type { SplinePoint } from '../intersect/splines.ts'
import type { Point } from '../base/types.ts'

/** A part of a spline; with weights when not all are equal. */
export interface SplinePiece {
  controlPoints: Point[]
  knots: number[]
  degree: number
  weights?: number[]
}

export function toPiece(curve: CurveData): SplinePiece {
  const { controlPoints, knots, degree, weights } = curve
  return { controlPoints: controlPoints.map(toPoint), knots, degree, ...(isRational(curve) && { weights }) }
}

/** The part from one parameter to another; on a closed curve it may run across the seam. */
export function partBetween(curve: NurbsCurve, from: number, to: number, closed: boolean): CurveData {
  const { start, end } = curve
  if (from < to) return partOf(curve, from, to)
  if (!closed) return partOf(curve, to, from)
  if (from >= end) return partOf(curve, start, to > start ? to : end)
  return to <= start ? partOf(curve, from, end) : joined(partOf(curve, from, end), partOf(curve, start, to))
}

/** A crossing may tell which curve it comes from; those of source "2" never bound a piece. */
export type Cut = Point & { u?: number; sourceId?: string }

/** Both ends of the piece that holds the parameter of the pick. */
export function pieceAround(curve: NurbsCurve, pick: number, cuts: readonly Cut[], closed: boolean): SplinePoint[] {
  const bounds = new Set(closed ? [] : [curve.start, curve.end])
  for (const { u, sourceId } of cuts) if (u !== undefined && sourceId !== '2') bounds.add(u)
  const params = (bounds.size ? [...bounds] : [curve.start, curve.end]).sort((a, b) => a - b)
  const next = params.findIndex((u, i) => i > 0 && params[i - 1] <= pick && pick <= u)
  const [from, to] = next < 0 ? [params[params.length - 1], params[0]] : [params[next - 1], params[next]]
  return [splinePoint(curve, from), splinePoint(curve, to)]
}

/** Parameters of the pieces that remain without the given spans. */
export function remainingParts(
  curve: NurbsCurve,
  spans: readonly (readonly { u: number }[])[],
  closed: boolean,
): [from: number, to: number][] {
  const cuts = spans.flat().map(({ u }) => u)
  const { start, end } = curve
  const last = cuts[cuts.length - 1]
  const bounds = closed ? [last, ...cuts] : [start, ...cuts, end]
  const tol = (end - start) * 1e-10
  const isNothing = (from: number, to: number) => {
    const gap = Math.abs(to - from)
    return gap <= tol || (closed && from > to && gap >= end - start - tol)
  }
  const parts: [number, number][] = []
  for (let i = 0; i + 1 < bounds.length; i += 2) {
    if (!isNothing(bounds[i], bounds[i + 1])) parts.push([bounds[i], bounds[i + 1]])
  }
  return parts
}
