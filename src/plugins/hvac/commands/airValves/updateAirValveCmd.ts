import { tell } from '#common/program/notify.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import EditFieldsCmd from '#plugins/shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { type AirValveValues, isCapName, isDbAirValve } from '../../objects/valves/airValve.ts'
import { createLayer, getPipelineLayer } from '../../settings/ductSetting.ts'

/** Changes a damper or cap. Of another system it lies on another layer. */
export default class UpdateAirValveCmd extends EditFieldsCmd {
  protected override change(
    original: ObjectEdit['original'],
    changes: Partial<AirValveValues>,
    transaction: BatchRequestTransaction,
  ): void {
    if (!isDbAirValve(original)) return
    const { name, symbolId, ...others } = changes
    const isOtherKind = name !== undefined && isCapName(name) !== original.isAirCap()
    if (isOtherKind) tell('hvac.airValve.selectStandDuct', {}, 'warning')
    super.change(original, isOtherKind ? others : changes, transaction)
    if (!changes.system) return
    const { drawing } = transaction
    const layerId = createLayer(drawing, getPipelineLayer(changes.system, original.layerCategory, drawing), transaction)
    if (layerId) original.replaceAttrs({ ...original.attrs, layerId })
  }
}
