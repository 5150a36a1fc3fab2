/*
 * Commits the construction lines that the jig has gathered, all in one transaction.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { type XLineData, XLineJig } from './xlineJig.ts'
import { drawnAttrs } from '../drawnLook.ts'

export class DrawXLineCmd extends BaseCmd<XLineData> {
  override initJig(attrs: this['attrs']) {
    return new XLineJig(attrs)
  }

  override undo(): void {
    // Undo goes to the jig, which drops its last line.
    this.jig?.undo?.()
  }

  /**
   * The default covers an end without data, which commits nothing, like an empty list.
   */
  override onEnd({ Xlines }: XLineData = { Xlines: [] }): void {
    if (!Xlines.length) return
    void commitChanges(this, 'DrawXLineCmd', [], (transaction) => {
      // Spread last, the line's own values win over the drawn look.
      for (const line of Xlines) transaction.newEntity(ObjectNameEnum.XLine, { ...drawnAttrs(this.drawing), ...line })
    })
  }
}
