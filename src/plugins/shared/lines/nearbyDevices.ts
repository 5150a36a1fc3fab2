import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { JOINT } from '../joints/nearby.ts'
import { entitiesIn } from './beside.ts'
import { type ConnectionLine, type Device, isDevice } from './contacts.ts'

interface Place extends Indexed {
  device: Device
}

export const boxAbout = ({ x, y }: Point, reach: number): Bbox => ({
  minX: x - reach,
  minY: y - reach,
  maxX: x + reach,
  maxY: y + reach,
})

/** The devices near a place as they will be after the step. Those that it changes are in an index of their own. */
export class NearbyDevices {
  private readonly areas = new AreaIndex<Place>()
  private readonly changed = new Set<DbObject>()

  constructor(private readonly changes: PendingChanges) {
    const { createItems, updateItems, destroyItems } = changes
    for (const items of [createItems, updateItems, destroyItems])
      for (const device of items.values())
        if (isDevice(device)) {
          this.changed.add(device)
          if (!device.isDestroyed()) this.areas.add({ device }, boxAbout(device.position, device.reach))
        }
  }

  private search(box: Bbox, parentId: string | undefined): Device[] {
    const known = this.areas.search(box).map(({ device }) => device)
    const others = entitiesIn(this.changes.drawing, parentId, box).filter(isDevice)
    return [...known, ...others.filter((device) => !this.changed.has(device))].filter(
      (device) => !device.isDestroyed() && device.parentId === parentId,
    )
  }

  on(line: ConnectionLine): Device[] {
    const found = this.search(expandBbox(line.axis.getBbox(), (line.halfWidth ?? 0) + JOINT), line.parentId)
    return found.filter((device) => line.isMyDevice(device) && device.standsOn(line))
  }
  at(point: Point, parentId: string | undefined): Device[] {
    return this.search(boxAbout(point, JOINT), parentId)
  }
}
