/*
 * Exchanges the symbols of devices and leads their wires to the new edges. It goes in three passes
 * within the caller's transaction: find the wires, replace the symbols, move the wire ends.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { entitiesNear } from '../wires/crossings.ts'
import { type Ends, isWithin, leadTo } from '../wires/wiredEntity.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from '../wires/planeWiring.ts'
import { replaceSymbol } from './deviceRecord.ts'
import { type DbSensation, isDbSensation } from './sensation.ts'

const startOf = (items: readonly PolylineItem[]) => items[0].startPoint
const endOf = (items: readonly PolylineItem[]) => items[items.length - 1].endPoint

function wiresAt(devices: readonly DbDevice[], transaction: BatchRequestTransaction): Map<DbPlaneWiring, Ends> {
  const wires = new Map<DbPlaneWiring, Ends>()
  // The box is widened by 1, because wires stop right at the edge.
  for (const device of devices)
    for (const wire of entitiesNear(expandBbox(device.bbox(), 1), device.parentId, transaction)) {
      if (!isDbPlaneWiring(wire) || wire.locked || !wire.pieces.length) continue
      // A wire between two of the devices is met twice and needs both ends in one entry.
      const ends = wires.get(wire) ?? {}
      if (isWithin(device, startOf(wire.pieces))) ends.start = device
      if (isWithin(device, endOf(wire.pieces))) ends.end = device
      if (ends.start || ends.end) wires.set(wire, ends)
    }
  return wires
}

/** Gives devices another symbol. Their wires end at its edge. */
export function replaceDevices(
  devices: readonly DbDevice[],
  symbolId: string,
  transaction: BatchRequestTransaction,
): void {
  // Has to come first: a smaller symbol may no longer reach the wire ends by which they are found.
  const wires = wiresAt(devices, transaction)
  for (const device of devices) {
    // Read before the replacement, because the kind follows the symbol.
    const former = isDbSensation(device) ? device.kind : undefined
    replaceSymbol(device, symbolId, transaction)
    if (former !== undefined) (device as DbSensation).followPicture(former)
  }
  for (const [wire, ends] of wires) {
    leadTo(wire, ends)
    transaction.updateEntity(wire)
  }
}
