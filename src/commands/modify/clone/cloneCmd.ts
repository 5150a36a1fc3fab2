import { cloneDimAssocInTransaction } from '#database/entities/dimension/association.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { copyModels } from '../../framework/previews/motion.ts'
import { type CloneData, CloneJig } from './cloneJig.ts'

/** Every placement is a step of its own. */
export class CloneCmd extends BaseCmd<CloneData> {
  override initJig(attrs: this['attrs']) {
    return new CloneJig(attrs)
  }

  override onEnd(data?: CloneData): void {
    if (!data?.models.length) return
    const { models, offsets } = data
    void commitChanges(this, 'CloneCmd', [], (transaction) => {
      for (const translate of offsets) {
        const copies = copyModels(transaction, models, [{ translate }])
        const idMap = new Map(models.map((model, i) => [model.selId, copies[i].cid]))
        cloneDimAssocInTransaction(copies, transaction, idMap)
      }
    })
  }
}
