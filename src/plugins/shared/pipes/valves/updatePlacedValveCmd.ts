import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import EditFieldsCmd from '../../objects/editFieldsCmd.ts'
import type { ObjectEdit } from '../../objects/editObject.ts'
import { DbPlacedValve } from './placedValve.ts'

/** Shows the values of a valve beside the drawing. With another symbol it has the texts of that one. */
export default class UpdatePlacedValveCmd extends EditFieldsCmd {
  protected override readonly label: string = 'UpdateValveAssemblyCmd'

  protected override change(
    valve: ObjectEdit['original'],
    changes: object,
    transaction: BatchRequestTransaction,
  ): void {
    super.change(valve, changes, transaction)
    if ('symbolId' in changes && valve instanceof DbPlacedValve)
      for (const text of valve.takeTexts()) transaction.destroyEntity(text)
  }
}
