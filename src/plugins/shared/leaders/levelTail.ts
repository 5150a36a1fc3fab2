import { directionAngle, normalizeDegrees, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along, distance, dot, sub } from '#geometry/base/vec.ts'

/**
 * A leader runs from what it names to its turn, and from there its tail carries the writing. Whatever happens to the
 * leader, the tail stays level: it lies along the layout angle, in degrees, to the right or to the left of the turn.
 */

export const RIGHT = 1
export const LEFT = -1
export type Side = typeof RIGHT | typeof LEFT

const level = (layout: number): Point => unitAt(toRadian(layout))
const isBetween = (angle: number, from: number, to: number) => angle > from && angle < to

export const tailSide = (turn: Point, end: Point, layout = 0): Side =>
  dot(sub(end, turn), level(layout)) < 0 ? LEFT : RIGHT

/** The end of a tail of this length. */
export const levelEnd = (turn: Point, length: number, side: Side, layout = 0): Point =>
  along(turn, level(layout), length * side)

/** The end of a tail that is dragged: only the way along it counts. */
export function draggedEnd(turn: Point, pointer: Point, layout = 0): Point {
  const direction = level(layout)
  return along(turn, direction, dot(sub(pointer, turn), direction))
}

/** Direction in which the leader leaves the turn, 0 to 360 degrees. */
export const leaderAngle = (turn: Point, start: Point): number => toDegree(directionAngle(turn, start))

/**
 * To which side the tail goes once the leader was turned, by the direction from the turn to what it names. Marks of
 * sections and leaders change sides at 45 and 235 degrees; the others point away from what they name.
 */
export const sideAfterTurn = {
  lead: (angle: number): Side => (angle >= 45 && angle <= 235 ? RIGHT : LEFT),
  cutIndex: (angle: number): Side => (isBetween(angle, 45, 235) ? RIGHT : LEFT),
  position: (angle: number): Side => (angle < 90 || angle > 270 ? LEFT : RIGHT),
  method: (angle: number): Side => (isBetween(angle, 90, 270) ? RIGHT : LEFT),
} as const

/** Marks that point to a detail keep their side until they are turned over, by radians. */
export const sideAfterTurningBy = (side: Side, angle: number): Side =>
  isBetween(normalizeDegrees(toDegree(angle)), 90, 270) ? (-side as Side) : side

/** A line that stands rather than lies exchanges right and left. One at 45 degrees does so for leaders alone. */
export function sideAfterMirror(side: Side, [p1, p2]: readonly [Point, Point], isLeader = false): Side {
  const slope = toDegree(directionAngle(p1, p2)) % 180
  const stands = isLeader ? slope >= 45 && slope <= 135 : isBetween(slope, 45, 135)
  return stands ? (-side as Side) : side
}

/** The tail of a leader whose turn is somewhere else now; its length stays. */
export const movedTail = (
  before: { turn: Point; end: Point },
  turn: Point,
  side: Side = tailSide(before.turn, before.end),
  layout = 0,
): Point => levelEnd(turn, distance(before.turn, before.end), side, layout)
