import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbDevice } from '#database/entities/device/device.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, sub } from '#geometry/base/vec.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'
import { itemsThrough } from '#geometry/polyline/items.ts'
import { isPillar } from '#plugins/arch/shared/contacts.ts'
import { itemsOf, Territory } from '#plugins/arch/objects/spaces/loops.ts'
import type { DbRoom } from '#plugins/arch/objects/spaces/room.ts'
import type { DbDoubleRunStair } from '#plugins/arch/objects/stairs/doubleRun/doubleRunStair.ts'
import type { DbPlacedOpening } from '#plugins/arch/objects/opening/placedOpening.ts'
import { isBay } from '#plugins/arch/objects/opening/openingProps.ts'
import { ArchObjectNameEnum, ArchType } from '#plugins/arch/shared/names.ts'
import { doorWindowTypes } from '#plugins/arch/shared/openingKinds.ts'
import { outlineOf } from '#plugins/arch/objects/wall/pillars.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { rectangleAround } from '#plugins/shared/placing/arranging.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { facing, type Fixture, type Obstacle, type RoomPlan, type Side } from './lightRules.ts'

/** What a plan says to whoever lights it. */

export const isRoom = (one: DbEntity): one is DbRoom => one.typeName === ArchObjectNameEnum.Room
export const isStair = (one: DbEntity): one is DbDoubleRunStair => one.typeName === ArchType.DOUBLE_RUN_STAIR
/** Doors, and holes through which one walks. */
export function isDoor(one: DbEntity): one is DbPlacedOpening {
  if (one.typeName !== ArchType.DOOR_WINDOW) return false
  const { name, specialDoor } = (one as DbPlacedOpening).customedProps
  return name !== doorWindowTypes.window && !isBay(specialDoor)
}
/** A cabinet, or a device of the folder for boxes. */
export const isDistributionBox = (one: DbEntity): boolean =>
  one.typeName === ElecObjectNameEnum.ELECTRICAL_CABINET ||
  (isDbDevice(one) && one.attrs.customedProps.deviceType === '箱柜')

/** Where water or weather reaches the lamps. */
export const isWet = ({ customedProps: { name = '' } }: DbRoom): boolean =>
  /卫|衛|厨|廚|阳台|陽[台臺]|kitchen|bath|toilet|balcony|кухн|ванн|туалет|балкон/i.test(name)

export function planOf(room: DbRoom): RoomPlan | undefined {
  const { border } = room
  if (!border) return undefined
  const territory = new Territory(border.loops)
  const { txtPos } = room.customedProps
  return {
    border: itemsOf(border.loops[0] ?? []),
    holds: (point) => territory.holds(point),
    middle: txtPos && territory.holds(txtPos) ? txtPos : territory.innermost(),
  }
}

/** The ends of the opening. */
export function endsOf(door: DbPlacedOpening): Side {
  const [, from, to] = door.getGripPoints()
  return [from, to]
}

/**
 * The doors at which a room needs a switch: those in its walls. One that opens into another of the rooms is left to that
 * room, unless there is no other way in.
 */
export function doorsOf(room: DbRoom, doors: readonly DbPlacedOpening[], rooms: readonly DbRoom[]): DbPlacedOpening[] {
  const walls = new Set(room.customedProps.contoursIds.flat())
  const own = doors.filter(({ hostWall }) => hostWall && (walls.has(hostWall.selId) || walls.has(hostWall.cid)))
  const others = rooms.filter((one) => one !== room)
  const opensHere = own.filter((door) => !others.some((other) => other.isPtInside(door.absoluteTowardPoint())))
  return opensHere.length ? opensHere : own
}

export const pillarsOf = (room: DbRoom, drawing: DbDrawing): Obstacle[] =>
  entitiesIn(drawing, room.parentId, expandBbox(room.bbox(), 1))
    .filter(isPillar)
    .map((pillar) => {
      const outline = outlineOf(pillar)
      const [corner, beside, , across] = rectangleAround(itemsThrough(outline, true))
      return {
        holds: (point: Point) => isPointInPoly(point, outline),
        half: Math.max(distance(corner, beside), distance(corner, across)) / 2,
      }
    })

/** From the wall behind a landing to what hangs on it, and to its switch. */
const LAMP_DEPTH = 250
const SWITCH_DEPTH = 150

/** The lamps of a landing and their switch. On the lowest floor there is none. */
export function landingOf(stair: DbDoubleRunStair): { flush: Fixture; emergency: Fixture; test: Fixture } | undefined {
  if (!stair.getPlatformAttrs().length) return undefined
  const { ladderRoomWidth: width, platformWidth: depth } = stair.customedProps
  const rotate = facing(sub(stair.toDrawing({ x: 0, y: -1 }), stair.toDrawing({ x: 0, y: 0 })))
  const at = (x: number, y: number): Fixture => ({ point: stair.toDrawing({ x, y }), rotate })
  return {
    flush: at(width / 2, -depth / 2),
    emergency: at((3 * width) / 4, -LAMP_DEPTH),
    test: at(width / 4, -SWITCH_DEPTH),
  }
}
