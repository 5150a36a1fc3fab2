/*
 * Finds devices by place during a commit, filed under the box that their reach spans round their
 * position, with those just created or updated put in too.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import { createByCenterAndDistance as boxAbout, expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { JOINT, Nearby } from '../joints/nearby.ts'
import { type ConnectionLine, type Device, isDevice } from './contacts.ts'

export { boxAbout }

export class NearbyDevices extends Nearby<Device> {
  constructor({ drawing, createItems, updateItems }: PendingChanges) {
    super(drawing, isDevice, ({ position, reach }) => boxAbout(position, reach))
    for (const items of [createItems, updateItems])
      for (const device of items.values()) if (isDevice(device)) this.put(device)
  }

  on(line: ConnectionLine): Device[] {
    // The box of a slanted line also covers places far from it, so this search merely gathers
    // candidates, and `standsOn` then measures the distance.
    const found = this.search(expandBbox(line.axis.getBbox(), (line.halfWidth ?? 0) + JOINT), line.parentId)
    return found.filter((device) => line.isMyDevice(device) && device.standsOn(line))
  }
  at(point: Point, parentId: string | undefined): Device[] {
    return this.around(point, JOINT, parentId)
  }
}
