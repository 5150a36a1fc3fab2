/*
 * Turns the regions collected by the jig into hatch entities of the drawing, all in one
 * transaction.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../../framework/commitChanges.ts'
import { HatchJig, type HatchRecord } from './hatchJig.ts'

export default class InsertHatchCmd extends BaseCmd<HatchRecord[]> {
  override initJig(attrs: this['attrs']) {
    return new HatchJig(attrs)
  }

  override onEnd(hatches: HatchRecord[] = []): void {
    // Ending without a region commits nothing.
    if (!hatches.length) return
    void commitChanges(this, 'InsertHatchCmd', [], (transaction) => {
      // The record is spread last, so its own values win over the general ones for new entities.
      for (const hatch of hatches)
        transaction.newEntity(ObjectNameEnum.Hatch, { ...newEntityAttrs(this.drawing), ...hatch })
    })
  }
}
