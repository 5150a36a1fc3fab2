import type { Point } from '#geometry/base/types.ts'
import { cross, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { type Axis, isArc, leaving, pointOn, positionOn } from '../joints/axis.ts'
import { JOINT } from '../joints/nearby.ts'
import type { ConnectionLine, Device } from './contacts.ts'

const besideBy = (axis: Axis, point: Point): number => distance(point, pointOn(axis, positionOn(axis, point)))

/**
 * Devices go with a line that was turned or pushed aside, at their distance from the end that stayed. One that was only
 * made longer or shorter leaves them where they are. Answers those that were moved.
 */
export function carryDevices(line: ConnectionLine, former: Axis, devices: readonly Device[]): Device[] {
  const now = line.axis
  if (isArc(former) !== isArc(now)) return []
  const length = former.getLength()
  const [isStartKept, isEndKept] = [samePoint(former.start, now.start), samePoint(former.end, now.end)]
  const isMoved = !isStartKept && !isEndKept && Math.abs(length - now.getLength()) < JOINT
  const turn = [leaving(former, 'start'), leaving(now, 'start')]
  return devices.filter((device) => {
    const { position } = device
    const isAside = Math.abs(besideBy(former, position) - besideBy(now, position)) > JOINT
    if (!isMoved && !isAside) return false
    const at = positionOn(former, position)
    const reached = isStartKept || isMoved ? (at * length) / now.getLength() : 1 - ((1 - at) * length) / now.getLength()
    const [from, to] = [pointOn(former, at), pointOn(now, reached)]
    const [v, w] = turn
    device.rotate?.(Math.atan2(cross(v, w), dot(v, w)), from)
    device.translate?.(sub(to, from))
    return true
  })
}
