/*
 * Runs the jig that places a part number and stores its result as a new entity.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { GenerateSequenceJig, type SequenceData } from './generateSequenceJig.ts'

export class GenerateSequenceCmd extends BaseCmd<SequenceData> {
  override initJig(attrs: this['attrs']) {
    return new GenerateSequenceJig(attrs)
  }

  override onEnd(result?: SequenceData): void {
    if (!result) return
    // No existing entity is changed, so the list is empty; the transaction creates the number from
    // the jig's record.
    void commitChanges(this, 'GenerateSequenceCmd', [], (transaction) => {
      transaction.newEntity(ObjectNameEnum.PartSequence, result.data)
    })
  }
}
