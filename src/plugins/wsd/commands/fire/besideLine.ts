import { toDegree } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, leftNormal, negate, pointTowards, sub } from '#geometry/base/vec.ts'
import { type Axis, directionOf, endPoint, travelAt } from '#plugins/shared/joints/axis.ts'

/** With its back to a line. */
export interface BackToLine {
  position: Point
  /** Degrees, along the line. */
  rotate: number
  /** On the other side of the line it is mirrored, not turned. */
  isMirrored: boolean
}

/** On the side of the pointer, so far off the line. */
export function backToLine(axis: Axis, foot: Point, pointer: Point, away: number): BackToLine {
  const travel = travelAt(axis, foot)
  const normal = leftNormal(travel)
  const isMirrored = dot(sub(pointer, foot), normal) < 0
  const out = isMirrored ? negate(normal) : normal
  return { position: along(foot, out, away), rotate: toDegree(directionOf(travel)), isMirrored }
}

/** At a distance from what stands nearest: an end of the line, or another hydrant along it. May lie beyond the line. */
export function footAtDistance(axis: Axis, pointer: Point, others: readonly Point[], spacing: number): Point {
  const foot = axis.getNearest(pointer).snapPos
  const marks = [endPoint(axis, 'start'), endPoint(axis, 'end'), ...others.map((one) => axis.getNearest(one).snapPos)]
  const from = marks.reduce((best, one) => (distance(one, foot) < distance(best, foot) ? one : best))
  return distance(from, foot) ? pointTowards(from, foot, spacing) : foot
}
