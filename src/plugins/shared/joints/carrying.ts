import type { DbEntity } from '#database/core/objects/entity.ts'
import { cross, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { type Axis, isArc, leaving, offsetFrom, pointOn, positionOn } from './axis.ts'
import { JOINT } from './nearby.ts'

/**
 * What stands on a line goes with it when it was turned or pushed aside, at its distance from the end that stayed. A line
 * that was only made longer or shorter leaves it where it is. Answers what was moved.
 */
export function carryAlong<E extends DbEntity>(former: Axis, now: Axis, standing: readonly E[]): E[] {
  if (isArc(former) !== isArc(now)) return []
  const length = former.getLength()
  const [isStartKept, isEndKept] = [samePoint(former.start, now.start), samePoint(former.end, now.end)]
  const isMoved = !isStartKept && !isEndKept && Math.abs(length - now.getLength()) < JOINT
  const [v, w] = [leaving(former, 'start'), leaving(now, 'start')]
  return standing.filter((entity) => {
    const { position } = entity.attrs
    const isAside = Math.abs(offsetFrom(former, position) - offsetFrom(now, position)) > JOINT
    if (!isMoved && !isAside) return false
    const at = positionOn(former, position)
    const reached = isStartKept || isMoved ? (at * length) / now.getLength() : 1 - ((1 - at) * length) / now.getLength()
    const [from, to] = [pointOn(former, at), pointOn(now, reached)]
    entity.rotate?.(Math.atan2(cross(v, w), dot(v, w)), from)
    entity.translate?.(sub(to, from))
    return true
  })
}
