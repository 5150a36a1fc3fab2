import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ENDS } from '#plugins/shared/fittings/links.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { bridgeLayerId } from '../../settings/trays/bridgeSetting.ts'
import type { DbBridge } from './bridge.ts'
import type { DbBridgeCorner } from './bridgeCorner.ts'

const isTray = (entity: unknown): entity is DbBridge =>
  (entity as DbEntity | undefined)?.typeName === ElecObjectNameEnum.bridge
const isCorner = (entity: unknown): entity is DbBridgeCorner =>
  (entity as DbEntity | undefined)?.typeName === ElecObjectNameEnum.bridgeCorner

const isOther = ({ attrs, originAttrs: before }: DbBridge | DbBridgeCorner): boolean =>
  before !== undefined && attrs.customedProps.system !== before.customedProps.system

/**
 * A tray that gets another system lies on the layer of that, unless it was put on a layer in the same step. So does a
 * fitting, which goes along once all its trays are of one other system.
 */
export function followSystems(changes: PendingChanges): void {
  if (changes.isStep === false) return
  const changed = [...changes.updateItems.values()].filter((one) => isTray(one) || isCorner(one)).filter(isOther)
  const corners = changed.filter(isTray).flatMap((tray) => ENDS.map((end) => linked(tray, tray.partnerId(end))))
  for (const corner of new Set(corners.filter(isCorner))) {
    if (changed.includes(corner) || corner.locked) continue
    const [system, ...others] = new Set(corner.getPartners().flatMap((tray) => tray?.customedProps.system ?? []))
    if (others.length || system === corner.customedProps.system) continue
    corner.updateCustomedProps((props) => void (props.system = system))
    changes.updateEntity(corner)
    changed.push(corner)
  }
  for (const one of changed) {
    const { attrs, originAttrs: before } = one
    if (one.isDestroyed() || attrs.layerId !== before?.layerId) continue
    one.replaceAttrs({ ...attrs, layerId: bridgeLayerId(attrs.customedProps.system, changes) })
  }
}
