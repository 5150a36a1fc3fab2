import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type ChangeData, ChangeJig } from './changeJig.ts'

export class ChangeCmd extends BaseCmd<ChangeData> {
  private dimensions?: ChangeJig['associatedDimensions']

  override initJig(attrs: this['attrs']) {
    const jig = new ChangeJig({ ...attrs, ableToEditLocked: false })
    this.dimensions = jig.associatedDimensions
    return jig
  }

  override onEnd(data?: ChangeData): void {
    if (!data?.models.length) return
    const { models, edits } = data
    const dimensions = this.dimensions?.all ?? []
    void commitChanges(this, 'ChangeCmd', [...models, ...dimensions], (transaction) => {
      transaction.addPassiveModelsBeforeOperation(models)
      for (const model of models) {
        const before = model.attrs
        for (const edit of edits) edit(model, model)
        if (model.attrs !== before) transaction.updateEntity(model)
      }
      this.dimensions?.update(transaction)
      transaction.disconnectRefModel()
      transaction.updateConnectedModels()
    })
  }
}
