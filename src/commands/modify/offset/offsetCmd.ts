/*
 * Starts the offset jig and stores each result it submits in a transaction of its own, erasing the
 * source when that was chosen.
 */
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type OffsetData, OffsetJig } from './offsetJig.ts'

/** Every copy is a step of its own. */
export class OffsetCmd extends BaseCmd<OffsetData> {
  override initJig(attrs: this['attrs']) {
    return new OffsetJig(attrs)
  }

  override onEnd(data?: OffsetData): void {
    if (!data) return
    const { source, results, eraseSource } = data
    // The source is listed only when it is about to be destroyed.
    void commitChanges(this, 'OffsetCmd', eraseSource ? [source] : [], (transaction) => {
      for (const result of results) transaction.newEntityByDbModel(result)
      if (eraseSource) transaction.destroyEntity(source)
    })
  }
}
