import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import { bridgeLayerId } from '../../settings/trays/bridgeSetting.ts'

const trayTypes: readonly string[] = [ElecObjectNameEnum.bridge, ElecObjectNameEnum.bridgeCorner]

/** A tray that gets another system lies on the layer of that, unless it was put on a layer in the same step. */
export function followSystems(changes: PendingChanges): void {
  if (changes.isStep === false) return
  for (const tray of [...changes.updateItems.values()] as DbEntity[]) {
    const { attrs, originAttrs: before } = tray
    if (!trayTypes.includes(tray.typeName) || tray.isDestroyed() || !before) continue
    const { system } = attrs.customedProps
    if (system === before.customedProps?.system || attrs.layerId !== before.layerId) continue
    tray.replaceAttrs({ ...attrs, layerId: bridgeLayerId(system, changes) })
  }
}
