import { GeoSpline } from '#geometry/spline/spline.ts'
import { cleanSplineAttrs, type KnotParameterization, type SplineRecord } from '#geometry/spline/splineFit.ts'
import type { SplinePiece } from '#geometry/spline/splineTrim.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'

/**
 * A spline is given by its fit points or by its control points. One that was fitted and then cut keeps its control
 * points and knots, and is edited by the points at its knots.
 */

export const FIT = 'fitPoint'
export const CONTROL = 'controlPoint'
export const CUSTOM = 'CustomParameterization'

export const isCustom = ({ type, knotParameterization }: SplineRecord) =>
  type === FIT && knotParameterization === CUSTOM
export const isFitForm = (record: SplineRecord): boolean => record.type === FIT && !isCustom(record)

export const definingPoints = (record: SplineRecord): Point[] =>
  (isFitForm(record) ? record.fitPoints : record.controlPoints) ?? []

/** With other values, its lists made to fit each other. */
export function changedSpline<A extends SplineRecord>(record: A, changes: Partial<SplineRecord>): A {
  const next = { ...record, ...changes }
  cleanSplineAttrs(next)
  return next
}

export const withDefiningPoints = <A extends SplineRecord>(
  record: A,
  points: Point[],
  more?: Partial<SplineRecord>,
): A => changedSpline(record, { [isFitForm(record) ? 'fitPoints' : 'controlPoints']: points, ...more })

export function splineGeometry(record: SplineRecord): GeoSpline {
  const { type, degree = 3, closed, knots, weights, controlPoints } = record
  const parameterization = record.knotParameterization as KnotParameterization | undefined
  const points = definingPoints(record)
  if (!points.length) return new GeoSpline(CONTROL, [{ x: 0, y: 0 }])
  // Straight sides close by going back to the first point.
  const isRing = !!closed && degree === 1
  const chain = isRing && !samePoint(points[0], points[points.length - 1]) ? [...points, points[0]] : points
  const geo = new GeoSpline(
    type,
    chain,
    degree,
    isRing ? [] : knots,
    isRing ? [] : weights,
    !!closed && !isRing,
    parameterization,
    undefined,
    controlPoints,
  )
  try {
    // Built here, so that a record whose lists don't fit shows as the chain of its points and breaks nothing later.
    void geo.nurbsCurve
    return geo
  } catch {
    return new GeoSpline(CONTROL, chain, 1)
  }
}

/** What makes a part of a spline out of the record of the whole: its own curve in place of the points. */
export const pieceValues = (piece: SplinePiece, type: string): Partial<SplineRecord> => ({
  type,
  controlPoints: piece.controlPoints,
  knots: piece.knots,
  degree: piece.degree,
  weights: piece.weights ?? [],
  fitPoints: [],
  closed: false,
  ...(type === FIT && { knotParameterization: CUSTOM }),
})
