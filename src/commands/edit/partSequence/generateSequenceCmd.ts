import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { GenerateSequenceJig, type SequenceData } from './generateSequenceJig.ts'

export class GenerateSequenceCmd extends BaseCmd<SequenceData> {
  override initJig(attrs: this['attrs']) {
    const canBeDrawn = this.drawing.classes.isRegisteredClass(ObjectNameEnum.PartSequence)
    return canBeDrawn ? new GenerateSequenceJig(attrs) : undefined
  }

  override onEnd(result?: SequenceData): void {
    if (!result) return
    void commitChanges(this, 'GenerateSequenceCmd', [], (transaction) => {
      transaction.newEntity(ObjectNameEnum.PartSequence, result.data)
    })
  }
}
