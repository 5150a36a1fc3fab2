/*
 * Writes an edited tray setting into the drawing. Layers that exist are changed first, which also
 * fills in their ids, and then the rows are stored with these ids in the same transaction.
 */
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbLayer } from '#database/core/tables/layer.ts'
import { getUDO, setUDO } from '#database/core/tables/udo.ts'
import type { Redrawn } from '#database/styles/tables.ts'
import { ElecObjectNameEnum } from '../../names.ts'
import type { BridgeHatchSetting, BridgeSystem } from './bridgeSetting.ts'

interface More {
  view?: Redrawn
  hatch?: BridgeHatchSetting
}

/** Gives the drawing's layers what the rows say, and stores these, in one step. It makes no layers. */
export function updateBridgeSetting(settingInfo: BridgeSystem[], drawing: DbDrawing, { view, hatch }: More = {}): void {
  const transaction = new BatchRequestTransaction(drawing, view)
  for (const row of settingInfo) {
    const { system: desc, layerName: name, color, lineType } = row
    // The name goes first: a row given the name of an existing layer takes over that layer.
    // Otherwise the layer known by its id is renamed.
    const layer = drawing.drawingLayers.find((one) => one.name === name) ?? drawing.getObject(row.layerId)
    if (!(layer instanceof DbLayer)) continue
    row.layerId = layer.selId
    layer.updateAttrs((draft) => void Object.assign(draft, { name, color, lineType, desc }))
    if (layer.isChanged) transaction.updateLayer(layer)
  }
  const setting = getUDO(drawing, ElecObjectNameEnum.BRIDGED_SETTING)
  // Without a hatch the spread adds nothing, so the stored fills stay as they are.
  setting.updateProperties((properties) => ({ ...properties, settingInfo, ...hatch }))
  setUDO(setting, transaction)
  void transaction.commit('updateBridgeSetting')
}
