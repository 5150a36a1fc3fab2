import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { type Axis, isArc, leaving, offsetFrom, pointOn, positionOn, travelAt } from './axis.ts'
import { JOINT } from './nearby.ts'

const turnBetween = (v: Point, w: Point): number => Math.atan2(cross(v, w), dot(v, w))

/** A turn about a place of a line, and the way of that place. */
export interface Carried {
  /** Radians. */
  turn: number
  from: Point
  by: Point
}

/**
 * What stands on a line goes with it when it was turned or pushed aside, at its distance from the end that stayed; on an
 * arc that only bulges more or less it keeps its share of both sides. A line that was only made longer or shorter leaves
 * it where it is.
 */
export function carriedAt(former: Axis, now: Axis, position: Point): Carried | undefined {
  if (isArc(former) !== isArc(now)) return undefined
  const length = former.getLength()
  const [isStartKept, isEndKept] = [samePoint(former.start, now.start), samePoint(former.end, now.end)]
  const isMoved = !isStartKept && !isEndKept && Math.abs(length - now.getLength()) < JOINT
  const isAside = Math.abs(offsetFrom(former, position) - offsetFrom(now, position)) > JOINT
  if (!isMoved && !isAside) return undefined
  const at = positionOn(former, position)
  const from = pointOn(former, at)
  if (isStartKept && isEndKept) {
    const to = pointOn(now, at)
    return { turn: turnBetween(travelAt(former, from), travelAt(now, to)), from, by: sub(to, from) }
  }
  const reached = isStartKept || isMoved ? (at * length) / now.getLength() : 1 - ((1 - at) * length) / now.getLength()
  const turn = turnBetween(leaving(former, 'start'), leaving(now, 'start'))
  return { turn, from, by: sub(pointOn(now, reached), from) }
}

/** Answers what was moved. */
export function carryAlong<E extends DbEntity>(former: Axis, now: Axis, standing: readonly E[]): E[] {
  return standing.filter((entity) => {
    const carried = carriedAt(former, now, entity.attrs.position)
    if (!carried) return false
    entity.rotate?.(carried.turn, carried.from)
    entity.translate?.(carried.by)
    return true
  })
}
