import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { entitiesNear } from '../wires/crossings.ts'
import { layOver, layUnder } from '../wires/layering.ts'
import { findNearestPoint, isWithin, withEnds } from '../wires/meetingDevices.ts'
import { type DbPlaneWiring, isDbPlaneWiring } from '../wires/planeWiring.ts'
import { WiringPosition } from '../wires/props.ts'
import { replaceSymbol } from './deviceRecord.ts'

/** The devices at the ends of a wire that get another symbol. */
interface Ends {
  start?: DbDevice
  end?: DbDevice
}

const startOf = (items: readonly PolylineItem[]) => items[0].startPoint
const endOf = (items: readonly PolylineItem[]) => items[items.length - 1].endPoint

function wiresAt(devices: readonly DbDevice[], transaction: BatchRequestTransaction): Map<DbPlaneWiring, Ends> {
  const wires = new Map<DbPlaneWiring, Ends>()
  for (const device of devices)
    for (const wire of entitiesNear(expandBbox(device.bbox(), 1), device.parentId, transaction)) {
      if (!isDbPlaneWiring(wire) || wire.locked || !wire.pieces.length) continue
      const ends = wires.get(wire) ?? {}
      if (isWithin(device, startOf(wire.pieces))) ends.start = device
      if (isWithin(device, endOf(wire.pieces))) ends.end = device
      if (ends.start || ends.end) wires.set(wire, ends)
    }
  return wires
}

/** Leads a wire to the places where the new symbols take it, each to the one that is nearest to the other end. */
function leadTo(wire: DbPlaneWiring, { start, end }: Ends): void {
  const items = [...wire.pieces]
  // Both of its ends in one device: it belongs to what is drawn there.
  if (start === end) return
  if (start) {
    const place = findNearestPoint(endOf(items), start.getTightPoints())
    if (place) items[0] = withEnds(items[0], place, items[0].endPoint)
  }
  if (end) {
    const last = items[items.length - 1]
    const place = findNearestPoint(startOf(items), end.getTightPoints())
    if (place) items[items.length - 1] = withEnds(last, last.startPoint, place)
  }
  wire.setPieces(items)
}

/** Gives devices another symbol. Their wires end at its edge, and are cut again where they now cross others. */
export function replaceDevices(
  devices: readonly DbDevice[],
  symbolId: string,
  transaction: BatchRequestTransaction,
): void {
  const wires = wiresAt(devices, transaction)
  for (const device of devices) replaceSymbol(device, symbolId, transaction)
  for (const [wire, ends] of wires) {
    leadTo(wire, ends)
    transaction.updateEntity(wire)
  }
  for (const wire of wires.keys()) {
    const { wiringPosition } = wire.customedProps
    if (wiringPosition === WiringPosition.over) layOver(wire, transaction)
    else if (wiringPosition === WiringPosition.under) layUnder(wire, transaction)
  }
}
