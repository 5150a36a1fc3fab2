import { asList } from '#common/objects.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import { entitiesIn } from './beside.ts'
import { type Device, isConnectionLine, isDevice } from './contacts.ts'
import { boxAbout } from './nearbyDevices.ts'

/**
 * Somebody may have put a device on a line while a colleague erased that line: neither step knew of the other. Every
 * window that sees such a device lets it go with its line. What several of them erase is gone once.
 */

/** Lines that a command has only marked as erased are still there. */
const isStranded = (device: Device): boolean =>
  !device.isLikePillar() &&
  device.lineIds.length > 0 &&
  device.drawing.getObject(device.selId) === device &&
  device.lineIds.every((id) => !device.drawing.getObject(id))

/** The line may have become one with its neighbour. */
const hasOtherLine = (device: Device): boolean =>
  entitiesIn(device.drawing, device.parentId, boxAbout(device.position, device.reach)).some(
    (line) => isConnectionLine(line) && !line.isDestroyed() && line.isMyDevice(device) && device.standsOn(line),
  )

function settle(drawing: DbDrawing, devices: readonly Device[]): void {
  const isOthers = drawing.mode === DrawingMode.read || drawing.lock || drawing.parentDrawing
  if (isOthers || drawing.editingBlockRef) return
  const stranded = devices.filter(isStranded)
  if (!stranded.length) return
  const transaction = new BatchRequestTransaction(drawing)
  transaction.isStep = false
  for (const device of stranded)
    if (hasOtherLine(device)) transaction.updateEntity(device)
    else transaction.destroyEntity(device)
  void transaction.commit('FollowLines')
}

/** Once everything has been done that belongs to the change. */
function settleSoon(devices: readonly Device[]): void {
  if (devices.some(isStranded)) queueMicrotask(() => settle(devices[0].drawing, devices))
}

const followAdded = (added: DbEntity | DbEntity[]): void =>
  settleSoon(asList(added).filter((one): one is Device & DbEntity => isDevice(one) && Boolean(one.id)))

const followErased = (actions: readonly ActionItem[]): void =>
  settleSoon(
    actions.flatMap(({ action, entity }) =>
      action === 'destroy' && isConnectionLine(entity) && entity.isDestroyed() ? entity.getDevices() : [],
    ),
  )

/** Entered by each device; the drawing keeps one. */
export function followErasedLines({ events }: DbDrawing): void {
  events.onAddEntity.addEventListener(followAdded)
  events.onCompleteCommit.addEventListener(followErased)
}
