/*
 * Moves valves along with the upright ducts named in their `ends`. For each changed duct it
 * compares the position with the original one, looks for valves about the old place, moves them by
 * what is still missing and adds them to the same pending changes.
 */
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { add, samePoint, sub } from '#geometry/base/vec.ts'
import { entitiesIn } from '#plugins/shared/lines/beside.ts'
import { isNamed } from '#plugins/shared/lines/contacts.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { HvacType } from '../../names.ts'
import { isDbStandAirDuct } from '../ducts/standAirDuct.ts'
import type { DbAirValve } from './airValve.ts'

/**
 * Goes by the type name because airValve.ts imports this module; importing its class here as a
 * value would close a circle.
 */
const isDbAirValve = (entity: DbEntity): entity is DbAirValve => entity.typeName === HvacType.AIR_VALVE

/** Runs before every commit: caps go with the upright ducts on which they stand. */
export function followUprightDucts(changes: PendingChanges): void {
  // The items are copied into an array before the loop, so entries added by `updateEntity` do not
  // disturb it.
  const { updateItems, drawing } = changes
  for (const duct of [...updateItems.values()].filter(isDbStandAirDuct)) {
    const before = duct.originAttrs?.position
    const offset = before && sub(duct.attrs.position, before)
    if (duct.isDestroyed() || !offset || (!offset.x && !offset.y)) continue
    // The search is about the old position, where a cap that has not moved yet still stands. If
    // the duct went 100 to the right and the cap already went 40, the rest is 60.
    for (const cap of entitiesIn(drawing, duct.parentId, boxAbout(before, 1))) {
      if (!isDbAirValve(cap) || cap.locked) continue
      if (!cap.props.ends.some(({ airDuctId }) => airDuctId && isNamed([airDuctId], duct))) continue
      // The step may have moved it already, if not as far.
      const rest = sub(add(cap.originAttrs?.position ?? cap.attrs.position, offset), cap.attrs.position)
      if (samePoint(rest, { x: 0, y: 0 })) continue
      cap.translate(rest)
      changes.updateEntity(cap)
    }
  }
}
