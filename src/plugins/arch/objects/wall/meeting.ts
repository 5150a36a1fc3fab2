import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import {
  type Axis,
  type End,
  between,
  carrierCrossings,
  endPoint,
  goesOn,
  isArc,
  leaving,
  otherEnd,
  positionOn,
  SAME_WAY,
} from '#plugins/shared/joints/axis.ts'
import { sharedSpan } from '#plugins/shared/joints/doubled.ts'
import { JOINT, NearbyLines, type Spoke } from '#plugins/shared/joints/nearby.ts'
import { openingsOf, pillarsOf } from './links.ts'
import { axisOf, writeAxis } from './wallAxis.ts'
import { isWall, type Wall } from './wallProps.ts'

interface Moved {
  wall: Wall
  former: Axis
}

/** Straight walls that this step has only put elsewhere, as a whole. */
function movedWalls({ updateItems }: PendingChanges): Moved[] {
  return [...updateItems.values()].filter(isWall).flatMap((wall) => {
    const own = wall.originAttrs?.customedProps
    if (!own || own === wall.customedProps || wall.isDestroyed()) return []
    const [former, now] = [axisOf(own), wall.axis]
    const offset = sub(now.start, former.start)
    const isWhole = samePoint(offset, sub(now.end, former.end), JOINT) && !samePoint(offset, { x: 0, y: 0 }, JOINT)
    return isWhole && !isArc(former) && !isArc(now) ? [{ wall, former }] : []
  })
}

/** Whether this step has made it, or has changed where it begins or ends. */
function isElsewhere({ originAttrs, axis }: Wall): boolean {
  const own = originAttrs?.customedProps
  return !own || !samePoint(own.start, axis.start, JOINT) || !samePoint(own.end, axis.end, JOINT)
}

/** Where a wall that ended at another one meets it now. */
function meetingPlace({ line, end }: Spoke<Wall>, { wall, former }: Moved): Point | undefined {
  const { axis } = line
  const joint = endPoint(axis, end)
  if (isArc(axis) || Math.abs(cross(leaving(axis, end), leaving(wall.axis, 'start'))) < SAME_WAY) return undefined
  const [place] = carrierCrossings(axis, wall.axis)
  if (!place || samePoint(place, joint, JOINT)) return undefined
  const slack = JOINT / wall.axis.getLength()
  const at = positionOn(wall.axis, place)
  if (at < -slack || at > 1 + slack) return undefined
  // Farther away than either is long it was put to another place.
  return distance(place, joint) < Math.max(axis.getLength(), former.getLength()) ? place : undefined
}

/** Whether one leaves a point on a moved wall along that. */
function liesAlong({ line, end }: Spoke<Wall>, moved: Wall, point: Point): boolean {
  if (line === moved || isArc(line.axis)) return false
  const way = leaving(line.axis, end)
  return moved.axis
    .getEndPoints()
    .some(
      (other) =>
        dot(way, sub(other, point)) > distance(other, point) * (1 - SAME_WAY) && !samePoint(other, point, JOINT),
    )
}

/**
 * A wall that was moved sideways goes on meeting those that ended at it: they become longer as long as nothing stands in
 * between, and shorter where nothing else ends with them. Comes before the joints are made.
 */
export function keepMeeting(changes: PendingChanges): void {
  const moved = movedWalls(changes)
  if (!moved.length) return
  const lines = new NearbyLines(changes, isWall)
  for (const one of changes.updateItems.values()) if (isWall(one) && !one.isDestroyed()) lines.put(one)
  const settled = new Set<unknown>(moved.map(({ wall }) => wall))
  // A wall may go on meeting others with both.
  const followed = new Map<Wall, Set<End>>()
  const isChanged = (wall: Wall, end: End) => followed.get(wall)?.has(end) ?? isElsewhere(wall)

  for (const one of moved)
    for (const joint of [one.former.start, one.former.end]) {
      const there = lines.at(joint, one.wall.parentId).filter(({ line }) => !settled.has(line))
      for (const spoke of there) {
        const { line, end } = spoke
        const place = isChanged(line, end) ? undefined : meetingPlace(spoke, one)
        if (!place) continue
        const others = there.filter((other) => other !== spoke)
        const far = endPoint(line.axis, otherEnd(end))
        const isShorter = dot(sub(place, joint), leaving(line.axis, end)) > 0
        if (isShorter ? !canGive(line, others, place, far) : !isFree(line, others, joint, place)) continue
        if (samePoint(place, far, JOINT)) {
          const rest = lines.at(far, line.parentId).filter((other) => other.line !== line)
          // It was put on another one, and the room between them is gone.
          if (rest.some((other) => liesAlong(other, one.wall, far))) continue
          const next = rest.filter((other) => goesOn(line.axis, otherEnd(end), other.line.axis, other.end))
          settled.add(line)
          changes.heirs.set(line, new Set(next.map((other) => other.line)))
          changes.destroyEntity(line)
          continue
        }
        followed.set(line, (followed.get(line) ?? new Set()).add(end))
        line.write(writeAxis(end === 'start' ? between(line.axis, place, far) : between(line.axis, far, place)))
        changes.updateEntity(line)
        lines.put(line)
      }
    }

  /** Nothing else ends with it, and it has no opening and no pillar where it goes. */
  function canGive(line: Wall, others: readonly Spoke<Wall>[], place: Point, far: Point): boolean {
    const { axis } = line
    const at = positionOn(axis, place)
    if (others.length || at < -JOINT || at > 1 + JOINT) return false
    const isKept = (point: Point) => positionOn(axis, far) > at === positionOn(axis, point) > at
    return [...openingsOf(line), ...pillarsOf(line)].every(({ attrs }) => isKept(attrs.position))
  }

  /** No other wall runs or stands where it becomes longer. */
  function isFree(line: Wall, others: readonly Spoke<Wall>[], joint: Point, place: Point): boolean {
    const added = between(line.axis, joint, place)
    return lines
      .search(expandBbox(added.getBbox(), JOINT), line.parentId)
      .filter((other) => other !== line && !moved.some(({ wall }) => wall === other))
      .every((other) => {
        const known = others.find((spoke) => spoke.line === other)
        if (known) return dot(leaving(other.axis, known.end), leaving(added, 'start')) < 1 - SAME_WAY
        return !other.axis.intersectWith(added).length && !sharedSpan(other.axis, added)
      })
  }
}
