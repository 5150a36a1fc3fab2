/*
 * Resolves the ids that walls keep of their neighbours, openings and pillars into living objects,
 * and changes those lists. Neighbours at an end form a ring: each wall names the next and the
 * previous one there, and the ring is walked from wall to wall as long as the walls really end at
 * that joint. What is gone or stands elsewhere is passed over, so callers may ask while links are
 * out of date. Changes go through the wall's `write`, and only where there is something to change.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type End, endPoint } from '#plugins/shared/joints/axis.ts'
import { joinFields, nextField, previousField } from '#plugins/shared/joints/links.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import type { HostedOpening, JointPillar } from '../../shared/contacts.ts'
import type { Leg } from './corners.ts'
import { isWall, type Wall, type WallParams } from './wallProps.ts'

/**
 * Typed as literals, so that these names can index the wall's properties and be walked in a loop.
 */
export const pillarFields = ['startPillarId', 'endPillarId'] as const

/** What a link names, as long as it is there. */
export function linked<T extends DbEntity>({ drawing }: DbEntity, id: string | null | undefined): T | undefined {
  // The type is only asserted here. Callers that depend on the kind of object must check it, as
  // `linkedWall` does.
  const found = id ? (drawing.getObject(id) as T | undefined) : undefined
  // An object can still be found by its id after it was destroyed; it counts as absent then.
  return found?.isDestroyed() ? undefined : found
}
export function linkedWall(wall: DbEntity, id: string | null | undefined): Wall | undefined {
  const found = linked(wall, id)
  return isWall(found) ? found : undefined
}

/**
 * Both ends are returned if both lie within the tolerance of the joint, as with a very short wall,
 * and none if the wall has moved away.
 */
export const endsAt = ({ axis }: Wall, joint: Point): End[] =>
  (['start', 'end'] as const).filter((end) => samePoint(endPoint(axis, end), joint, JOINT))

/**
 * The other walls at an end, counter-clockwise. The last one is known from the start, so that copies, which no other
 * wall names, are joined like their sources.
 */
export function around(wall: Wall, end: End): Wall[] {
  const { customedProps } = wall
  const joint = endPoint(wall.axis, end)
  const last = linkedWall(wall, customedProps[previousField(end)])
  const found = new Set<Wall>()
  let next = linkedWall(wall, customedProps[nextField(end)])
  // Three things end the walk: a missing link, the wall itself when the ring closes, and a wall
  // met before, without which a ring that bypasses this wall would never end.
  while (next && next !== wall && !found.has(next)) {
    // The next link must be read at the end that lies here, since a neighbour may start or end at
    // the joint.
    const [at] = endsAt(next, joint)
    if (!at) break
    found.add(next)
    // Going on would lead a copy to its source. If a copy of W names A first and B last, and B
    // goes on to W, the walk stops at B and yields A and B.
    if (next === last) break
    next = linkedWall(next, next.customedProps[nextField(at)])
  }
  // If the ring broke off early, the last wall is still added, provided that it ends here.
  if (last && last !== wall && endsAt(last, joint).length) found.add(last)
  return [...found]
}

/**
 * The order of `around` is kept. A wall with both ends at the joint gives two legs.
 */
export const legsAround = (wall: Wall, end: End, isSeen: (other: Wall) => boolean = () => true): Leg[] => {
  const joint = endPoint(wall.axis, end)
  return around(wall, end)
    .filter(isSeen)
    .flatMap((other) => endsAt(other, joint).map((at) => ({ wall: other.customedProps, end: at })))
}

/** Every object that the wall names, once. */
export function linkedIds({ customedProps: own }: Wall): string[] {
  // Optional fields may hold undefined, null or an empty string; none of these names an object.
  const ids = [...joinFields, ...pillarFields].map((field) => own[field])
  return [
    ...new Set([...ids, ...(own.partnerIds ?? [])].filter((id) => id !== undefined && id !== null && id !== '')),
  ] as string[]
}

/**
 * A list may name an object by either of its ids, so both are compared.
 */
const without = (ids: readonly string[] | undefined, { id, cid }: DbEntity) =>
  (ids ?? []).filter((one) => one !== id && one !== cid)

/**
 * Ids that lead nowhere are dropped, so the result can be shorter than the list.
 */
export const openingsOf = (wall: Wall): HostedOpening[] =>
  (wall.customedProps.partnerIds ?? []).flatMap((id) => linked<HostedOpening>(wall, id) ?? [])

export const pillarsOf = (wall: Wall): JointPillar[] =>
  pillarFields.flatMap((field) => linked<JointPillar>(wall, wall.customedProps[field]) ?? [])

export function addOpening(wall: Wall, opening: DbEntity): void {
  const { partnerIds } = wall.customedProps
  // Either id counts as already named, which keeps an opening from being listed twice. A wall that
  // has no list is left as it is.
  if (!Array.isArray(partnerIds) || partnerIds.some((id) => id === opening.id || id === opening.cid)) return
  wall.write({ partnerIds: [...partnerIds, opening.selId] })
}

export function removeOpening(wall: Wall, opening: DbEntity): void {
  const partnerIds = without(wall.customedProps.partnerIds, opening)
  // Filtering never adds anything, so an equal length means that the opening wasn't listed and no
  // write is needed.
  if (partnerIds.length !== wall.customedProps.partnerIds?.length) wall.write({ partnerIds })
}

export function removePillar(wall: Wall, { id, cid }: DbEntity): void {
  const changes: Partial<WallParams> = {}
  for (const field of pillarFields) {
    const held = wall.customedProps[field]
    // An empty field is skipped first; otherwise a pillar without a `cid` would match a field that
    // is undefined.
    if (held && (held === id || held === cid)) changes[field] = null
  }
  if (Object.keys(changes).length) wall.write(changes)
}

/** What a wall shows depends on what meets it and stands in it. */
export function redrawWall(wall: Wall, changes: PendingChanges): void {
  wall.needUpdateAnonymous = true
  changes.updateEntity(wall)
}

/** What goes along when the wall is moved: openings and others that name it as theirs. */
export function followersOf(wall: Wall): DbEntity[] {
  const { partnerIds, unitDoorWindowIds } = wall.customedProps
  const naming = (ids: readonly string[] | undefined, field: 'wallId' | 'associateWallId') =>
    (ids ?? []).flatMap((id) => {
      const found = linked(wall, id)
      // The link must hold in both directions: an object that is listed here but names another
      // wall as its own stays where it is.
      const isOwn = found && linked(wall, found.attrs.customedProps?.[field]) === wall
      // Objects under another parent aren't taken along either.
      return isOwn && found.parentId === wall.parentId ? found : []
    })
  return [...naming(partnerIds, 'wallId'), ...naming(unitDoorWindowIds, 'associateWallId')]
}
