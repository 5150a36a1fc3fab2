import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { transformModels } from '../../framework/previews/motion.ts'
import { type MoveData, MoveJig } from './moveJig.ts'

export class MoveCmd extends BaseCmd<MoveData> {
  private dimensions?: MoveJig['associatedDimensions']

  override initJig(attrs: this['attrs']) {
    const jig = new MoveJig({ ...attrs, ableToEditLocked: false })
    this.dimensions = jig.associatedDimensions
    return jig
  }

  override onEnd(data?: MoveData): void {
    if (!data?.models.length) return
    const { models, offset } = data
    const dimensions = this.dimensions?.all ?? []
    void commitChanges(this, 'MoveCmd', [...models, ...dimensions], (transaction) => {
      transaction.addPassiveModelsBeforeOperation(models)
      transformModels(transaction, models, [{ translate: offset }])
      this.dimensions?.update(transaction)
      transaction.disconnectRefModel()
      transaction.updateConnectedModels()
    })
  }
}
