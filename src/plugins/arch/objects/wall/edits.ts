import type { DbEntity, SelectPoint } from '#database/core/objects/entity.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { type Axis, isArc, pointOn, positionOn } from '#plugins/shared/joints/axis.ts'
import { axisEntity, brokenAxes } from '#plugins/shared/joints/axisEdits.ts'
import type { HostedOpening } from '../../shared/contacts.ts'
import { joinFields } from '#plugins/shared/joints/links.ts'
import { openingsOf, pillarFields } from './links.ts'
import { writeAxis } from './wallAxis.ts'
import type { Wall, WallParams } from './wallProps.ts'

export { axisEntity, brokenAxes }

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

export function stretch(wall: Wall, points: SelectPoint[], offset: Point, origin: Wall): void {
  const axis = axisEntity(wall, origin.axis)
  axis.updateStretchModel(points, offset, axis)
  takeAxis(wall, axis)
}

/** Trimming: the first piece goes on being the wall, so it keeps what is linked to it. */
export function trimmedPieces(
  { axis, customedProps, typeName }: Wall,
  spans: (Point | Point[])[],
): EntityDescription[] {
  return axis.getTrimResult(spans).map(({ attrs }, i) => {
    const piece = isArc(axis) ? writeArc(attrs) : writeLine(attrs)
    const props = i ? freeProps(customedProps) : customedProps
    return { type: typeName, attrs: { customedProps: { ...props, ...piece } } } as unknown as EntityDescription
  })
}
const writeLine = ({ x1, y1, x2, y2 }: any) => ({ start: { x: x1, y: y1 }, end: { x: x2, y: y2 } })
const writeArc = ({ start, end, radius, isLargeArc, isSweep }: any) => ({
  start,
  end,
  radius,
  largeArc: isLargeArc,
  sweep: isSweep,
})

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
