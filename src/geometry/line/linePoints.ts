import { centerByTangent } from '../arc/arcMath.ts'
import { direction, lineDirection, type SlopeLine, type TwoPoints } from './lineMath.ts'
import { isInSegment, type OnLineOptions } from './lineSides.ts'
import type { Point } from '../base/types.ts'
import { along, distanceSquared, lerp, pointTowards, samePoint } from '../base/vec.ts'

/** Points found along a straight line. */

const halves = (point: Point, towards: Point, total: number): [Point, Point] => [
  along(point, towards, total / 2),
  along(point, towards, -total / 2),
]

/** From `from` towards `point1`; to the other side when the segment is shorter. */
export function towardsWithin(point1: Point, from: Point, d: number, options?: OnLineOptions): Point {
  if (!d) return from
  const towards = pointTowards(from, point1, d)
  return isInSegment(point1, from, towards, options) ? towards : pointTowards(from, point1, -d)
}

/** The points at half the total length from `point`, first the one on the side of `p1`. */
export function halvesAbout(p1: Point, p2: Point, point: Point, total: number): [Point, Point] {
  return halves(point, direction(p2, p1), total)
}

/** The points at half the total length from `point`, first the one of greater x, on a vertical line the upper one. */
export function halvesOnSlope({ k }: SlopeLine, point: Point, total: number): [Point, Point] {
  const vertical = Math.abs(k) === Infinity
  return halves(point, vertical ? { x: 0, y: 1 } : { x: 1 / Math.hypot(1, k), y: k / Math.hypot(1, k) }, total)
}

/** The inner points that divide the segment into equal parts. */
export function dividing(start: Point, end: Point, num: number): Point[] {
  return Array.from({ length: Math.max(0, num - 1) }, (_, i) => lerp(start, end, (i + 1) / num))
}

/**
 * The centre of the arc from `start` to `end` that touches the line at its start. A line within `tol` of an axis
 * direction counts as parallel to the axis.
 */
export function tangentArcCenter(
  p1: Point,
  p2: Point,
  start: Point,
  end: Point,
  options?: { tol?: number; eqTol?: number },
): Point {
  return samePoint(start, end, options?.eqTol)
    ? start
    : centerByTangent(start, lineDirection(p1, p2, options?.tol), end)
}

/** The candidate whose points lie nearest to the two positions. */
export function nearestPair<T extends TwoPoints>(
  tangentPos: Point | null | undefined,
  nearestPos: Point | null | undefined,
  tangentPoints: readonly T[],
): T | null {
  if (!tangentPos || !nearestPos) return null
  let best: T | null = null
  let lowest = Infinity
  for (const pair of tangentPoints) {
    const misfit = distanceSquared(tangentPos, pair.p1) + distanceSquared(nearestPos, pair.p2)
    if (misfit < lowest) {
      best = pair
      lowest = misfit
    }
  }
  return best
}
