/*
 * Leads wires after the devices at which they ended, once a step has changed those devices. Wires
 * that were rerouted or erased in the step have their gaps closed first. Then the connection
 * points of each updated device are compared with its former ones, and the wires found at the
 * former places are gathered with the ends that have to move. Only after that are these wires
 * joined and led.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { formerShapes } from '#database/entities/base/formerShapes.ts'
import { expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { besides } from '#plugins/shared/lines/beside.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import type { DbPlaneWiring } from './planeWiring.ts'
import { closeGapsOf, joinParts } from './partedWires.ts'
import { ConnectionType } from './props.ts'
import { type Ends, isWired, leadTo, type WiredEntity } from './wiredEntity.ts'

/** Drawing units. */
const AT = 1

const isOneOf = (points: readonly Point[], point: Point) => points.some((one) => distance(one, point) <= AT)

const tightPointsOf = (device: DbObject): Point[] => (isWired(device) ? device.getTightPoints() : [])

/** Where wires ended at the device before the step; nothing when they still do. */
function formerPlaces(device: WiredEntity, former: DbEntity | undefined): Point[] {
  // Without a former shape there is nothing to compare, so no wire is led.
  if (!former || !isWired(former)) return []
  const [before, now] = [former, device].map((one) => one.getTightPoints())
  // One lost point is enough to return all former points. A device moved by 500 returns them; one
  // shifted by 0.5 stays within AT and returns none.
  return before.some((point) => !isOneOf(now, point)) ? before : []
}

/** Whether it ends where devices take it, and nobody has led it elsewhere in this step. */
function isLeft(entity: DbEntity): entity is DbPlaneWiring {
  if (entity.typeName !== ElecObjectNameEnum.PLANE_WIRING || entity.isDestroyed() || entity.locked) return false
  const { attrs, originAttrs: before, customedProps } = entity as DbPlaneWiring
  // The array is compared by identity, so writing new pieces counts as rerouting even if their
  // coordinates are equal.
  const isSame =
    !before || (before.customedProps.dataArray === customedProps.dataArray && before.position === attrs.position)
  return isSame && customedProps.connectionType === ConnectionType.atDevices && customedProps.dataArray.length > 0
}

/**
 * A wire that was only moved keeps its array and is not meant here; an erased one is, whatever its
 * pieces.
 */
const isRerouted = (entity: DbObject): entity is DbPlaneWiring =>
  entity.typeName === ElecObjectNameEnum.PLANE_WIRING &&
  (entity.isDestroyed() || entity.originAttrs?.customedProps.dataArray !== entity.attrs.customedProps.dataArray)

/** Wires that end at a device go with it when it alone is moved, turned or gets another size. */
export function followDevices(changes: PendingChanges): void {
  if (changes.isStep === false) return
  const formerOf = formerShapes(changes)
  const changed = [...changes.updateItems.values(), ...changes.destroyItems.values()]
  // Tests against where a changed device stood before the step, or where it stands if it has no
  // former shape.
  const isAtDevice = (point: Point) =>
    changed.some((one) => isWired(one) && isOneOf(tightPointsOf(formerOf(one) ?? one), point))
  for (const wire of changed.filter(isRerouted)) closeGapsOf(wire, changes, isAtDevice)
  // A wire between two changed devices is found once for each; its single entry collects both
  // ends.
  const wires = new Map<DbPlaneWiring, Ends>()
  for (const device of changes.updateItems.values()) {
    if (!isWired(device) || device.isDestroyed()) continue
    const places = formerPlaces(device, formerOf(device))
    if (!places.length) continue
    // The wires still lie where the device was, so the search goes around its former places.
    for (const wire of besides(device, expandBbox(getBboxFromPoints(places), AT)).filter(isLeft)) {
      const [start, end] = wire.getEndPoints()
      const ends = wires.get(wire) ?? {}
      if (isOneOf(places, start)) ends.start = device
      if (isOneOf(places, end)) ends.end = device
      if (ends.start || ends.end) wires.set(wire, ends)
    }
  }
  for (const [wire, ends] of wires) {
    joinParts(wire, changes, isAtDevice)
    leadTo(wire, ends)
    // The other end has gone as well since the start was led.
    if (ends.start && ends.end) leadTo(wire, { start: ends.start })
    changes.updateEntity(wire)
  }
}
