/**
 * A NURBS curve as plain data. Points are lists of two or three coordinates; no weights means that all are 1.
 * There is one knot more than control points and degree together.
 */
export interface CurveData {
  degree: number
  knots: number[]
  controlPoints: number[][]
  weights?: number[]
}

/** Knots of a curve that begins at its first control point and ends at its last, in steps of 1. */
export function clampedKnots(count: number, degree: number): number[] {
  const last = count - degree
  return Array.from({ length: count + degree + 1 }, (_, i) => Math.min(Math.max(i - degree, 0), last))
}

/** The stretch of parameters over which the curve is defined. */
export function domainOf({ knots, degree }: CurveData): [start: number, end: number] {
  return [knots[degree], knots[knots.length - degree - 1]]
}

export function isRational({ weights }: CurveData): boolean {
  return !!weights?.some((w) => w !== weights[0])
}

/** Throws when the lists don't make a curve. */
export function checkCurve({ degree, knots, controlPoints, weights }: CurveData): void {
  const count = controlPoints.length
  if (!(degree >= 1) || count <= degree) {
    throw new Error(`A curve of degree ${degree} can't be made from ${count} control points`)
  }
  if (knots.length !== count + degree + 1) {
    throw new Error(
      `A curve of degree ${degree} with ${count} control points needs ${count + degree + 1} knots, not ${knots.length}`,
    )
  }
  if (knots.some((k, i) => !(k >= knots[Math.max(i - 1, 0)]))) throw new Error('The knots of a curve must not decrease')
  if (!(knots[count] > knots[degree])) throw new Error('The knots of a curve must span a stretch of parameters')
  if (weights?.length && (weights.length !== count || weights.some((w) => !(w > 0)))) {
    throw new Error('A curve needs one positive weight for each control point')
  }
}

interface SpacePoint {
  x: number
  y: number
  z?: number
}

/** Point records as coordinate lists, in three dimensions when the first point has a `z`. */
export function pointObjToPointArray(points: readonly SpacePoint[]): number[][] {
  const inSpace = points[0]?.z != null
  return points.map(({ x, y, z }) => (inSpace ? [x, y, z ?? 0] : [x, y]))
}
