import { isInLine, isOnSegment } from './lineMath.ts'
import type { Point } from '../base/types.ts'
import { copyPoint, dot, samePoint, side, sub } from '../base/vec.ts'

/** Where a point lies about a straight line. */

export interface OnLineOptions {
  tol?: number
  extended?: boolean
}

/** Above the line; left of a vertical one. */
export function isAbove(start: Point, end: Point, pt: Point): boolean {
  const rising = start.x === end.x ? start.y <= end.y : start.x < end.x
  return rising ? side(start, end, pt) > 0 : side(end, start, pt) > 0
}

/** Below the line; right of a vertical one. */
export function isBelow(p1: Point, p2: Point, target: Point): boolean {
  if (Math.abs(p1.x - p2.x) <= 0.1) return target.x > p1.x
  return p1.x < p2.x ? side(p1, p2, target) < 0 : side(p2, p1, target) < 0
}

/** Whether both points lie in the same direction from `base`. */
export function areSameWay(point: Point, base: Point, target: Point): boolean {
  return dot(sub(point, base), sub(target, base)) > 0
}

export function isInSegment(p1: Point, p2: Point, point: Point, options?: OnLineOptions): boolean {
  if (!options?.extended) return isOnSegment(p1, p2, point, options?.tol)
  return !samePoint(p1, p2, options.tol) && isInLine(p1, p2, point, options.tol)
}

/** The first two neighbours of `points` in whose line the position lies. */
export function neighboursAround(points: readonly Point[], pos: Point): [Point, Point] | undefined {
  for (let i = 0; i + 1 < points.length; i++) {
    if (isInLine(points[i], points[i + 1], pos)) return [copyPoint(points[i]), copyPoint(points[i + 1])]
  }
  return undefined
}
