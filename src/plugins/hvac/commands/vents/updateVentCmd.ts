/*
 * Edits the fields of a vent in the inherited way and then moves it to the layer that goes with
 * its system and parent. The move happens within the same transaction, and only if parent is among
 * the changes.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import EditFieldsCmd from '#plugins/shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import type { VentProps } from '../../objects/vents/vent.ts'
import { createLayer, getPipelineLayer } from '../../settings/ductSetting.ts'

/** Changes a vent. One of another kind lies on another layer. */
export default class UpdateVentCmd extends EditFieldsCmd {
  protected override change(
    original: ObjectEdit['original'],
    changes: Partial<VentProps>,
    transaction: BatchRequestTransaction,
  ): void {
    super.change(original, changes, transaction)
    if (!changes.parent) return
    const { drawing } = transaction
    // Read after the inherited change, so that values it has set on the original count for the
    // layer.
    const { system, parent } = original.customedProps as VentProps
    const layerId = createLayer(drawing, getPipelineLayer(system, parent, drawing), transaction)
    // Without a layer id the vent stays on its layer.
    if (layerId) original.replaceAttrs({ ...original.attrs, layerId })
  }
}
