import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { WithFields } from '../../objects/devices/withFields.ts'
import { isDbValve } from '../../objects/valve/valve.ts'
import UpdateWaterObjectCmd from '../editObject/updateWaterObjectCmd.ts'

export default class UpdateValveAssemblyCmd extends UpdateWaterObjectCmd {
  protected override readonly label = 'UpdateValveAssemblyCmd'

  protected override change(valve: WithFields, changes: object, transaction: BatchRequestTransaction): void {
    super.change(valve, changes, transaction)
    if ('symbolId' in changes && isDbValve(valve)) for (const text of valve.takeTexts()) transaction.destroyEntity(text)
  }
}
