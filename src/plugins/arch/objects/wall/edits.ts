import type { DbEntity, SelectPoint } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, samePoint } from '#geometry/base/vec.ts'
import { type Axis, isArc, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import type { HostedOpening } from '../../shared/contacts.ts'
import { joinFields } from '#plugins/shared/joints/links.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { openingsOf, pillarFields } from './links.ts'
import { writeAxis } from './wallAxis.ts'
import type { Wall, WallParams } from './wallProps.ts'

/** Links to others mean nothing in a piece or a copy: they are made when it is stored. */
export function freeProps(props: WallParams): WallParams {
  const free: WallParams = { ...props, partnerIds: [], unitDoorWindowIds: [] }
  for (const field of [...joinFields, ...pillarFields]) delete free[field]
  return free
}

/** The wall with another axis, on its own. */
export const pieceProps = (props: WallParams, axis: Axis): WallParams => ({ ...freeProps(props), ...writeAxis(axis) })

/** An arc that turns into a line under the pointer stays what it was. */
export function takeAxis(wall: Wall, moved: DbEntity): void {
  const geo = moved.toGeo() as Axis | undefined
  if (geo && isArc(geo) === isArc(wall.axis) && !samePoint(geo.start, geo.end)) wall.write(writeAxis(geo))
}

/** Whether a stretch takes one end of a wall to the other one. It stays with what stands in it. */
export function isPushedTogether(wall: Wall, points: readonly SelectPoint[], offset: Point): boolean {
  const { axis } = wall
  const [start, end] = axis
    .getEndPoints()
    .map((one) => (points.some(({ point }) => samePoint(point, one, JOINT)) ? add(one, offset) : one))
  return samePoint(start, end, JOINT) && !openingsOf(wall).length
}

/** Copies of the openings for a parallel wall, at the same place along it. */
export function offsetWithOpenings(source: Wall, copy: Wall): DbEntity[] {
  const openings = openingsOf(source).map((opening) => {
    const own = opening.clone() as HostedOpening
    const at = positionOn(source.axis, opening.attrs.position)
    const [from, to] = [pointOn(source.axis, at), pointOn(copy.axis, at)]
    own.translate?.({ x: to.x - from.x, y: to.y - from.y })
    own.setWall(copy.selId)
    return own
  })
  if (openings.length) copy.write({ partnerIds: openings.map(({ selId }) => selId) })
  return [copy, ...openings]
}
