import { directionAngle, sweepBetween } from '../base/angle.ts'
import { isBetween, isInLine } from '../line/lineMath.ts'
import type { Point } from '../base/types.ts'
import { distanceSquared, samePoint } from '../base/vec.ts'

/** Which of the crossings on a curve bound the piece that the user points at. */

/** Crossings at this squared distance from the pick point or beyond are never chosen. */
const MAX_PICK_DISTANCE_SQUARED = 100000
/** How far beside the box of two crossings the pick point may lie. */
const PICK_TOL = 0.1

/** The points on the infinite line through `a` and `b`. */
export function getIntersectPointsInLine(a: Point, b: Point, points: readonly Point[]): Point[] {
  return points.filter((p) => isInLine(a, b, p))
}

export function getMinLenIntersectPoint(points: readonly Point[], pick: Point): Point | undefined {
  return nearest(points, pick, MAX_PICK_DISTANCE_SQUARED)
}

function nearest(points: readonly Point[], to: Point, limit = Infinity): Point | undefined {
  let best: Point | undefined
  for (const p of points) {
    const d = distanceSquared(p, to)
    if (d < limit) {
      limit = d
      best = p
    }
  }
  return best
}

/** The crossing on the line through `a` and `b` that lies beyond the pick point, seen from the first crossing. */
export function getAnotherIntersect(
  a: Point,
  b: Point,
  crossings: readonly Point[],
  pick: Point,
  first: Point,
): Point | undefined {
  const beyond = getIntersectPointsInLine(a, b, crossings).filter(
    (p) => !samePoint(p, first) && isBetween(p, first, pick, PICK_TOL),
  )
  return getMinLenIntersectPoint(beyond, pick)
}

/** The crossing on the line through `a` and `b` that is nearest to the pick point, or to `a` without one. */
export function getRectPolygonIntersectPoint(
  a: Point,
  b: Point,
  crossings: readonly Point[],
  pick: Point = a,
): Point | undefined {
  return nearest(getIntersectPointsInLine(a, b, crossings), pick)
}

/** Whether the pick point is seen in the sector counter-clockwise from `start` to `end`, bounds included. */
export function isPointInClockSector(center: Point, end: Point, start: Point, pick: Point): boolean {
  return isInSector(directionAngle(center, end), directionAngle(center, start), directionAngle(center, pick))
}

function isInSector(end: number, start: number, angle: number): boolean {
  return end >= start ? start <= angle && angle <= end : angle <= end || angle >= start
}

/** The crossings on either side of the pick point on a straight curve, the nearer one first. */
export function getTrimLineTwoPoints(pick: Point, candidates: readonly Point[]): Point[] {
  const [first, ...others] = [...candidates].sort((a, b) => distanceSquared(a, pick) - distanceSquared(b, pick))
  if (!first) return []
  const second = others.find((p) => isBetween(first, p, pick))
  return second ? [first, second] : [first]
}

/** The end and the start of the smallest counter-clockwise span between two candidates that holds the pick point. */
export function getTrimPathTwoPoints(
  pick: Point,
  candidates: readonly Point[],
  center: Point,
): [Point, Point] | undefined {
  const angle = directionAngle(center, pick)
  const angles = candidates.map((p) => directionAngle(center, p))
  let smallest = Infinity
  let best: [Point, Point] | undefined
  for (let i = 0; i < candidates.length; i++) {
    for (let j = 0; j < candidates.length; j++) {
      if (i === j || !isInSector(angles[i], angles[j], angle)) continue
      const sweep = sweepBetween(angles[j], angles[i])
      if (sweep < smallest) {
        smallest = sweep
        best = [candidates[i], candidates[j]]
      }
    }
  }
  return best
}
