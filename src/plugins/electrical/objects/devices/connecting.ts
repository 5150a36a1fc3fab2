import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDevice } from '#database/entities/device/device.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { entitiesNear } from '../wires/crossings.ts'
import { createWires, meetDevices } from '../wires/createWires.ts'
import { isDbPlaneWiring } from '../wires/planeWiring.ts'
import { ConnectionType, type WiringPosition } from '../wires/props.ts'

export interface Connection {
  /** The layer of the wires by its name. */
  wireLayer: string
  loopNumber: string
  wiringPosition?: WiringPosition
  /** The way between two devices where it is no line. */
  pieceBetween?(from: Point, to: Point): PolylineItem
}

/** Joins each device with the next one. */
export function connect(
  devices: readonly (DbDevice | undefined)[],
  { wireLayer: category, loopNumber, wiringPosition, pieceBetween }: Connection,
  transaction: BatchRequestTransaction,
): void {
  const places = devices.flatMap((device) => device?.attrs.position ?? [])
  const segments = places.slice(1).map((to, i) => {
    const path = pieceBetween ? [pieceBetween(places[i], to)] : ([places[i], to] as const)
    return { path, category, loopNumber, wiringPosition }
  })
  createWires(segments, transaction)
}

/** The device, unless its step was taken back. */
export const stillThere = (device: DbDevice | undefined): DbDevice | undefined =>
  device && device.drawing.getObject(device.selId) === device ? device : undefined

/** Wires end at a device that is put onto them. */
export function partWires(device: DbDevice, transaction: BatchRequestTransaction): void {
  for (const wire of entitiesNear(device.bbox(), device.parentId, transaction)) {
    if (!isDbPlaneWiring(wire) || wire.locked || wire.customedProps.connectionType !== ConnectionType.atDevices)
      continue
    const { attrs, pieces } = wire
    const isWhole = meetDevices(wire, transaction).length === 1
    if (isWhole && JSON.stringify(wire.pieces) === JSON.stringify(pieces)) wire.replaceAttrs(attrs)
    else transaction.updateEntity(wire)
  }
}
