import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { isDbValve } from '../../objects/valve/valve.ts'
import type { ObjectEdit } from '../../../shared/objects/editObject.ts'
import EditFieldsCmd from '../../../shared/objects/editFieldsCmd.ts'
import { valveChoice } from './symbolGroups.ts'

export default class UpdateValveAssemblyCmd extends EditFieldsCmd {
  protected override readonly label = 'UpdateValveAssemblyCmd'

  protected override get kind() {
    const { fields, ...kind } = super.kind
    return { ...kind, fields: [...fields.filter(({ field }) => field !== 'symbolId'), ...valveChoice] }
  }
  /** Looking into another folder changes nothing. */
  override onEnd(edit?: ObjectEdit): Promise<unknown> | undefined {
    const { group: _folder, ...changes } = edit?.changes ?? {}
    return edit && Object.keys(changes).length ? super.onEnd({ ...edit, changes }) : undefined
  }

  protected override change(
    valve: ObjectEdit['original'],
    changes: object,
    transaction: BatchRequestTransaction,
  ): void {
    super.change(valve, changes, transaction)
    if ('symbolId' in changes && isDbValve(valve)) for (const text of valve.takeTexts()) transaction.destroyEntity(text)
  }
}
