import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { OnCurveOptions } from '../curve/curve.ts'
import { segment, straightsMeet } from '../intersect/meet.ts'
import {
  areCollinear,
  areParallel,
  distanceToSegment,
  footRatio,
  isOnSegment,
  linesCrossing,
  type SlopeLine,
  slopeLinesCrossing,
  type TwoPoints,
} from './lineMath.ts'
import { GeoPoint } from '../base/point.ts'
import type { Point } from '../base/types.ts'
import { distance, samePoint } from '../base/vec.ts'

/** How two straight lines lie to each other. */

/** The same segment, in either direction. */
export function areEqual(a: TwoPoints, b: TwoPoints, tol?: number): boolean {
  return haveEqualEnds(a.p1, a.p2, b.p1, b.p2, tol)
}

export function haveEqualEnds(a: Point, b: Point, c: Point, d: Point, tol?: number): boolean {
  return (samePoint(a, c, tol) && samePoint(b, d, tol)) || (samePoint(a, d, tol) && samePoint(b, c, tol))
}

export function shareEnd(a: TwoPoints, b: TwoPoints): boolean {
  return [a.p1, a.p2].some((p) => samePoint(p, b.p1) || samePoint(p, b.p2))
}

/** Whether the second line contains the first. */
export function isCovered(lineA: TwoPoints, lineB: TwoPoints, tol: number = DEFAULT_TOL): boolean {
  const { p1, p2 } = lineB
  return [lineA.p1, lineA.p2].every((p) => distanceToSegment(p1, p2, p) <= tol)
}

/** Whether an end of the shorter line lies inside the longer one and both run the same way. */
export function endsInside(first: TwoPoints, second: TwoPoints): boolean {
  const firstIsLonger = distance(first.p1, first.p2) >= distance(second.p1, second.p2)
  const [a, b] = firstIsLonger ? [first, second] : [second, first]
  return (
    areParallel(a, b) &&
    [b.p1, b.p2].some((p) => isOnSegment(a.p1, a.p2, p) && !samePoint(p, a.p1) && !samePoint(p, a.p2))
  )
}

/** Whether two collinear lines share more than `tol` of their length. */
export function shareLength(l1: TwoPoints, l2: TwoPoints, tol: number = DEFAULT_TOL): boolean {
  if (!areCollinear(l1, l2)) return false
  const span = Math.max(...[l1.p1, l1.p2].flatMap((p) => [distance(p, l2.p1), distance(p, l2.p2)]))
  return distance(l1.p1, l1.p2) + distance(l2.p1, l2.p2) - span > tol
}

/** The end at which two lines meet and from which they run in opposite directions. */
export function straightJoint(l1: TwoPoints, l2: TwoPoints): Point | null {
  const ends = [
    [l1.p1, l1.p2],
    [l1.p2, l1.p1],
  ]
  const others = [
    [l2.p1, l2.p2],
    [l2.p2, l2.p1],
  ]
  for (const [shared, far] of ends) {
    for (const [p, otherFar] of others) {
      if (samePoint(shared, p) && GeoPoint.checkPointBetweenTwoPoint(far, otherFar, shared)) return shared
    }
  }
  return null
}

/** The shortest distance between two segments. */
export function segmentDistance(p11: Point, p12: Point, p21: Point, p22: Point): number {
  if (straightsMeet(segment(p11, p12), segment(p21, p22), false, DEFAULT_TOL)) return 0
  return Math.min(
    distanceToSegment(p21, p22, p11),
    distanceToSegment(p21, p22, p12),
    distanceToSegment(p11, p12, p21),
    distanceToSegment(p11, p12, p22),
  )
}

/** Where two lines cross, with its positions along both. */
export function crossing(
  l1: TwoPoints,
  l2: TwoPoints,
  { extend = false, tol = DEFAULT_TOL }: OnCurveOptions = {},
): { point: Point; p1: number; p2: number } | undefined {
  const point = straightsMeet(segment(l1.p1, l1.p2), segment(l2.p1, l2.p2), extend, tol)
  if (!point) return undefined
  return { point, p1: footRatio(l1.p1, l1.p2, point), p2: footRatio(l2.p1, l2.p2, point) }
}

export function pointsCrossing(
  a1: Point | null | undefined,
  a2: Point | null | undefined,
  b1: Point | null | undefined,
  b2: Point | null | undefined,
): Point | null {
  if (!a1 || !a2 || !b1 || !b2 || areParallel({ p1: a1, p2: a2 }, { p1: b1, p2: b2 })) return null
  return linesCrossing(a1, a2, b1, b2) ?? null
}

export function slopesCrossing(line1: SlopeLine, line2: SlopeLine): Point {
  const parallel = Math.abs(line1.k - line2.k) <= DEFAULT_TOL
  const point = parallel ? null : slopeLinesCrossing(line1, line2)
  return point ?? { x: Number.NaN, y: Number.NaN }
}
