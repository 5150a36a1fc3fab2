import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import EditFieldsCmd from '#plugins/shared/objects/editFieldsCmd.ts'
import { bridgeLayerId } from '../../settings/trays/bridgeSetting.ts'

/** Shows the values of a tray or a fitting beside the drawing. One of another system lies on the layer of that. */
export default class UpdateBridgeCmd extends EditFieldsCmd {
  protected override change(
    original: ObjectEdit['original'],
    changes: Record<string, unknown>,
    transaction: BatchRequestTransaction,
  ): void {
    super.change(original, changes, transaction)
    if (!changes.system) return
    const layerId = bridgeLayerId(changes.system as string, transaction)
    original.replaceAttrs({ ...original.attrs, layerId })
  }
}
