import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { WithFields } from '../../objects/devices/withFields.ts'
import { isDbValve } from '../../objects/valve/valve.ts'
import type { StairEdit } from '../../../arch/commands/stairs/editStair.ts'
import UpdateWaterObjectCmd from '../editObject/updateWaterObjectCmd.ts'
import { valveChoice } from './symbolGroups.ts'

export default class UpdateValveAssemblyCmd extends UpdateWaterObjectCmd {
  protected override readonly label = 'UpdateValveAssemblyCmd'

  protected override get kind() {
    const { fields, ...kind } = super.kind
    return { ...kind, fields: [...fields.filter(({ field }) => field !== 'symbolId'), ...valveChoice] }
  }
  /** Looking into another folder changes nothing. */
  override onEnd(edit?: StairEdit): Promise<unknown> | undefined {
    const { group: _folder, ...changes } = edit?.changes ?? {}
    return edit && Object.keys(changes).length ? super.onEnd({ ...edit, changes }) : undefined
  }

  protected override change(valve: WithFields, changes: object, transaction: BatchRequestTransaction): void {
    super.change(valve, changes, transaction)
    if ('symbolId' in changes && isDbValve(valve)) for (const text of valve.takeTexts()) transaction.destroyEntity(text)
  }
}
