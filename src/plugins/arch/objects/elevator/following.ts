import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { isOpening } from '../opening/openingProps.ts'
import type { DbPlacedOpening } from '../opening/placedOpening.ts'
import type { DbElevator } from './elevator.ts'

/** The label of lift doors, by which they are numbered as well. */
export const LIFT_DOOR = '电梯门'

/** From the car to the middle of its door, at most. */
const REACH = 700
const SAME = 1

const isLiftDoor = (object: unknown): object is DbPlacedOpening =>
  isOpening(object) && (object as DbPlacedOpening).customedProps.type === LIFT_DOOR
const isLift = (object: unknown): object is DbElevator => (object as DbEntity | undefined)?.typeName === 'elevator'

/** The way out of the car leads through the middle of its door. */
function isBefore(lift: DbElevator, door: DbPlacedOpening): boolean {
  const { x, y } = lift.toOwnFrame(door.attrs.position)
  const away = -y - lift.customedProps.elevatorDepth / 2
  return Math.abs(x) < Math.max(SAME, door.openingWidth / 4) && away > 0 && away < REACH
}

export function doorOf(lift: DbElevator): DbPlacedOpening | undefined {
  const front = -lift.customedProps.elevatorDepth / 2
  const way = [0, -REACH].map((beyond) => lift.toDrawing({ x: 0, y: front + beyond }))
  const near = entitiesIn(lift.drawing, lift.parentId, getBboxFromPoints(way))
  return near.find((one): one is DbPlacedOpening => isLiftDoor(one) && !one.isDestroyed() && isBefore(lift, one))
}
function liftBehind(door: DbPlacedOpening): DbElevator | undefined {
  const { x, y } = door.attrs.position
  // Its middle may lie as far away as the car is deep.
  const far = 10 * REACH
  const box = { minX: x - far, maxX: x + far, minY: y - far, maxY: y + far }
  const near = entitiesIn(door.drawing, door.parentId, box)
  return near.find((one): one is DbElevator => isLift(one) && !one.isDestroyed() && isBefore(one, door))
}

const isSame = (a: number, b: number) => Math.abs(a - b) < SAME

/** A car and the door before it are equally wide: as the one says that was changed, else as the door is. */
function matchDoors(changes: PendingChanges): void {
  const queued = [changes.createItems, changes.updateItems].flatMap((items) => [...items.values()] as unknown[])
  const lifts = new Set(queued.filter(isLift))
  for (const door of queued.filter(isLiftDoor)) {
    const lift = door.isDestroyed() ? undefined : liftBehind(door)
    if (lift) lifts.add(lift)
  }
  for (const lift of lifts) {
    const door = lift.isDestroyed() ? undefined : doorOf(lift)
    const { doorWidth } = lift.customedProps
    if (!door || isSame(doorWidth, door.openingWidth)) continue
    const former = lift.originAttrs?.customedProps.doorWidth ?? doorWidth
    const formerDoor = door.originAttrs?.customedProps.width ?? door.customedProps.width
    if (former !== doorWidth && formerDoor === door.customedProps.width) {
      door.setProperty('width', doorWidth)
      changes.updateEntity(door)
    } else {
      lift.updateCustomedProps((props) => void (props.doorWidth = Math.round(door.openingWidth)))
      changes.updateEntity(lift)
    }
  }
}

/** Entered by every lift; their walls follow the doors afterwards. */
export const followLiftDoors = ({ followers }: DbDrawing): void => followers.add(matchDoors, 'joints')
