import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { transformModels } from '../../framework/previews/motion.ts'
import { type MoveData, MoveJig } from './moveJig.ts'

export class MoveCmd extends BaseCmd<MoveData> {
  override initJig(attrs: this['attrs']) {
    return new MoveJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: MoveData): void {
    if (!data?.models.length) return
    const { models, offset } = data
    void commitChanges(this, 'MoveCmd', models, (transaction) => {
      transaction.addPassiveModelsBeforeOperation(models)
      transformModels(transaction, models, [{ translate: offset }])
      transaction.disconnectRefModel()
    })
  }
}
