/*
 * Asks for DIMASSOC as 1 or 2 and hands it to the regular settings as a boolean. The prompt shows
 * the present value, and Enter reads what was typed.
 */
import { associativeDimensionsIsOpen } from '#database/entities/dimension/association.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'

const values: Readonly<Record<string, boolean>> = { 1: false, 2: true }

/** Asks whether new dimensions follow what they measure. */
export class DimensionAssociationJig extends BaseJig {
  override onStartStage(): void {
    this.setUserInputControls({ ReserveMessageOnly: true, DrawAcquireInputLine: false })
    const value = associativeDimensionsIsOpen(this.editor) ? 2 : 1
    this.setMessage(this.text('cmd.dimensionAssociation.inputNewValueOf', { A: 'DIMASSOC', B: `<${value}>` }))
  }

  /**
   * An empty Enter updates nothing and ends the stage. Unknown text, such as 3, is reported and
   * the stage stays open for another try. Object.hasOwn keeps inherited names like 'constructor'
   * from being found in the table.
   */
  override onEnter(): void {
    const text = this.acquireString(true, true)
    const associativeDimensions = Object.hasOwn(values, text) ? values[text] : undefined
    if (text && associativeDimensions === undefined) {
      this.addHistroy(this.text('noun.inputErr'))
      return
    }
    if (text) void this.editor.systemSetting.updateBasicSystemSetting({ regular: { associativeDimensions } })
    this.addHistroy(`DIMASSOC ${associativeDimensionsIsOpen(this.editor) ? 2 : 1}`)
    this.end()
  }
}

export default class DimensionAssociationCmd extends BaseCmd {
  override initJig(attrs: this['attrs']): BaseJig {
    return new DimensionAssociationJig(attrs)
  }
}
