import type { Parts } from '#common/slices.ts'
import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { hasOnlyNewLook } from '#database/entities/base/formerShapes.ts'
import { boxesMeet, expandBbox, mergeBboxArray, translateBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { add, samePoint, sub } from '#geometry/base/vec.ts'
import type { WallProps } from '../../shared/contacts.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'
import { axisOf } from '../wall/wallAxis.ts'
import { isWall } from '../wall/wallProps.ts'
import { type Bounding, borderAlong, borderAround, isBounding, type SpaceBorder, type Surroundings } from './border.ts'
import { boxOfPoint, type Loop, Territory } from './loops.ts'
import type { DbRoom, RoomProps } from './room.ts'
import type { DbRoomGroup } from './roomGroup.ts'
import type { DbZone } from './zone.ts'

const groupTypes: readonly string[] = [ArchObjectNameEnum.Suite, ArchObjectNameEnum.Floor]
const isRoom = (object: DbObject): object is DbRoom => object.typeName === ArchObjectNameEnum.Room
const isRoomGroup = (object: DbObject): object is DbRoomGroup => groupTypes.includes(object.typeName)
const isZone = (object: DbObject): object is DbZone => isRoom(object) || isRoomGroup(object)

const shape = ['type', 'start', 'end', 'radius', 'largeArc', 'sweep', 'leftWidth', 'rightWidth', 'material'] as const
const formerProps = (object: DbObject): WallProps | undefined => object.originAttrs?.customedProps

/** Where a wall or pillar was before the step and where it is now; nothing when rooms see no change. */
function placesOf(one: Bounding): Bbox[] {
  const now = one.isDestroyed() ? [] : [one.bbox()]
  if (isWall(one)) {
    const former = formerProps(one)
    if (!former) return now
    const own = one.customedProps
    if (!one.isDestroyed() && shape.every((key) => former[key] === own[key])) return []
    return [...now, expandBbox(axisOf(former).getBbox(), Math.max(former.leftWidth, former.rightWidth))]
  }
  const { originAttrs, attrs } = one
  return originAttrs ? [one.bbox(), translateBbox(one.bbox(), sub(originAttrs.position, attrs.position))] : now
}

/** How far all walls of a room were moved, when they were moved alike. */
function commonOffset(boundings: readonly Bounding[]): Point | undefined {
  let common: Point | undefined
  for (const wall of boundings.filter(isWall)) {
    const former = formerProps(wall)
    if (!former) return undefined
    const offset = sub(wall.customedProps.start, former.start)
    common ??= offset
    if (!samePoint(offset, common, 1e-3) || !samePoint(add(former.end, offset), wall.customedProps.end, 1e-3))
      return undefined
  }
  return common && (common.x || common.y) ? common : undefined
}

/** So much of a space has to be a room's former one to be its own without further search. */
const OWN_SHARE = 0.5
/** Places of the former space at which a room whose title was overrun looks for what is left of it. */
const MOST_TRIES = 4

const shareOf = (space: Territory, former: Territory): number => {
  const points = space.samples()
  return points.length ? points.filter((point) => former.holds(point)).length / points.length : 0
}

/** Of the spaces that now lie where the room was, the one that holds most of it. */
function inFormer(former: Territory, around: (point: Point) => SpaceBorder | undefined): SpaceBorder | undefined {
  const points = [former.innermost(), ...former.samples()]
  const found: { border: SpaceBorder; space: Territory }[] = []
  for (const point of points) {
    if (found.some(({ space }) => space.holds(point))) continue
    if (found.length === MOST_TRIES) break
    const border = around(point)
    if (border) found.push({ border, space: new Territory(border.loops) })
  }
  const [best] = found
    .map(({ border, space }) => ({
      border,
      isOwn: shareOf(space, former) >= OWN_SHARE,
      held: points.filter((point) => space.holds(point)).length,
    }))
    .sort((a, b) => Number(b.isOwn) - Number(a.isOwn) || b.held - a.held)
  return best?.border
}

interface Found {
  border?: SpaceBorder
  txtPos?: Point
}

/** The space of a room after a step: round its title, unless the step has put that into a neighbour's or into a wall. */
function spaceOf(room: DbRoom, near: Surroundings, added: readonly Bounding[]): Found {
  const { txtPos, contoursIds } = room.customedProps
  const walls = room.boundings()
  if (!txtPos) return { border: borderAlong(walls, contoursIds[0] ?? []) }
  const known = walls.length ? [...new Set([...walls, ...added])] : []
  const around = (point: Point) => borderAround(point, near, { known })
  const before: Partial<RoomProps> | undefined = room.originAttrs?.customedProps
  const isPlaced = !before?.txtPos || !samePoint(before.txtPos, txtPos)
  const offset = isPlaced ? undefined : commonOffset(walls)
  if (offset) {
    const moved = add(txtPos, offset)
    return { border: around(moved), txtPos: moved }
  }
  const border = around(txtPos)
  // A title that was dragged out goes back, when its space was closed.
  if (!border && isPlaced && before?.area) {
    const along = borderAlong(walls, contoursIds[0] ?? [])
    // Other walls and pillars may stand there now.
    return { border: along && (around(new Territory(along.loops).innermost()) ?? along) }
  }
  const loops: readonly Loop[] | undefined = room.shownLoops
  if (!loops || (before && isPlaced)) return { border }
  const former = new Territory(loops)
  // A new room that shows its space already is looked at again, since a colleague has built there. A copy shows its source's.
  if (!before && !former.holds(txtPos)) return { border }
  if (border && shareOf(new Territory(border.loops), former) >= OWN_SHARE) return { border }
  const isOverrun = border || near(boxOfPoint(txtPos)).some(isBounding)
  return { border: isOverrun ? inFormer(former, around) : undefined }
}

/** How far from an open room a wall may close it, and how many of them are looked at. */
const CLOSING = 20_000
const MOST_OPEN = 10

/** Open rooms may be closed by a wall beyond those that they had. */
function openRooms(drawing: DbDrawing, places: readonly Bbox[]): DbRoom[] {
  if (!places.length) return []
  const { minX, minY, maxX, maxY } = mergeBboxArray(places)
  const away = ({ txtPos }: RoomProps) =>
    txtPos ? Math.max(minX - txtPos.x, txtPos.x - maxX, minY - txtPos.y, txtPos.y - maxY, 0) : Number.POSITIVE_INFINITY
  return drawing
    .getModelsByTypeName(ArchObjectNameEnum.Room)
    .filter((one): one is DbRoom => isRoom(one) && !one.isDestroyed() && !one.customedProps.boundaryArea)
    .map((room) => ({ room, away: away(room.customedProps) }))
    .filter((one) => one.away < CLOSING)
    .sort((a, b) => a.away - b.away)
    .slice(0, MOST_OPEN)
    .map(({ room }) => room)
}

/** Rooms, suites and floors among some objects build their content anew. */
export function handleConnectRelationZone(objects: Iterable<DbObject>): DbZone[] {
  const zones = [...objects].filter(isZone)
  for (const zone of zones) zone.needUpdateAnonymous = true
  return zones
}

/** The walls and pillars in a box as they will be after the step. Others in the queue are never measured. */
function boundingsAfter({ drawing, createItems, updateItems }: PendingChanges): Surroundings {
  const queued = new Set([...createItems.values(), ...updateItems.values()].filter(isBounding))
  const moved = [...queued].filter((one) => !one.isDestroyed() && one.parentId === drawing.id)
  return (box) => [
    ...drawing.searchEntities(box).filter((one) => isBounding(one) && !one.isDestroyed() && !queued.has(one)),
    ...moved.filter((one) => boxesMeet(one.bbox(), box)),
  ]
}

/**
 * Runs before every commit in drawings with rooms. Those near changed walls and pillars get their new border, and what
 * sums them its new areas, in the same step.
 */
export function* followZones(changes: PendingChanges): Parts<void> {
  const { drawing, createItems, updateItems, destroyItems } = changes
  const present = [...createItems.values(), ...updateItems.values()].filter((object) => !object.isDestroyed())
  const gone = [...destroyItems.values()]
  for (const object of createItems.values())
    if (isZone(object) && object.parentId === drawing.id) object.takePlacement()
  const changed = present.filter((object) => !hasOnlyNewLook(object))
  const places = [...changed, ...gone].filter(isBounding).flatMap(placesOf)
  const rooms = new Set(changed.filter(isRoom))
  for (const place of places) {
    yield
    for (const entity of drawing.searchEntities(expandBbox(place, 1)))
      if (isRoom(entity) && !entity.isDestroyed()) rooms.add(entity)
  }

  for (const room of openRooms(drawing, places)) rooms.add(room)

  const near = boundingsAfter(changes)
  const added = [...createItems.values()].filter(isBounding)
  for (const room of rooms) {
    yield
    if (room.parentId !== drawing.id) continue
    const box = room.bbox()
    const close = added.filter((one) => boxesMeet(one.bbox(), box))
    const { border, txtPos } = spaceOf(room, near, close)
    if (room.settle(border, txtPos)) changes.updateEntity(room)
  }

  const members = [...rooms, ...present.filter(isRoomGroup), ...gone.filter(isZone)]
  const touched = new Set(members.flatMap(({ id, cid }) => (id ? [id, cid] : cid)))
  const queued = new Set<DbObject>(present)
  // Floors sum what suites sum.
  for (const type of groupTypes)
    for (const group of new Set([...drawing.getModelsByTypeName(type), ...present]))
      if (isRoomGroup(group) && group.typeName === type && !group.isDestroyed())
        if ((queued.has(group) || group.memberNames().some((id) => touched.has(id))) && group.follow())
          changes.updateEntity(group)
}
