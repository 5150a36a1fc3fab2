/*
 * Runs the change jig and applies the edits it collected to the stored models, in one commit.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type ChangeData, ChangeJig } from './changeJig.ts'

export class ChangeCmd extends BaseCmd<ChangeData> {
  override initJig(attrs: this['attrs']) {
    return new ChangeJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: ChangeData): void {
    if (!data?.models.length) return
    const { models, edits } = data
    void commitChanges(this, 'ChangeCmd', models, (transaction) => {
      transaction.addPassiveModelsBeforeOperation(models)
      for (const model of models) {
        const before = model.attrs
        for (const edit of edits) edit(model, model)
        // An edit that doesn't concern a model, such as a radius for a line, leaves its attrs
        // object in place, and the model isn't updated.
        if (model.attrs !== before) transaction.updateEntity(model)
      }
      transaction.disconnectRefModel()
    })
  }
}
