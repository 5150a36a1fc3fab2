/*
 * Runs the break jig and then replaces the broken entity by its pieces in one commit. Without data
 * or pieces nothing is committed.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { addToGroupsOf } from '../trimBase/pieces.ts'
import { type BreakData, BreakJig, piecesOf } from './breakJig.ts'

export class BreakCmd extends BaseCmd<BreakData> {
  protected readonly commitName: string = 'BreakCmd'

  override initJig(attrs: this['attrs']) {
    return new BreakJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: BreakData): void {
    const pieces = data ? piecesOf(data) : []
    if (!data || !pieces.length) return
    const { model } = data
    void commitChanges(this, this.commitName, [model], (transaction) => {
      // The pieces join the groups of the model while it still exists; it is destroyed last.
      for (const piece of pieces) transaction.newEntityByDbModel(piece)
      addToGroupsOf(transaction, model, pieces)
      transaction.destroyEntity(model)
    })
  }
}
