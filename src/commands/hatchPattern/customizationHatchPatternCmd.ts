/*
 * Stores the pattern that the jig has put together in the drawing and tells the user its name in
 * the history.
 */
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { messageText } from '../framework/input/text.ts'
import { customizationHatchPatternJig, type HatchPatternData } from './customizationHatchPatternJig.ts'

export class customizationHatchPatternCmd extends BaseCmd<HatchPatternData> {
  override initJig(attrs: this['attrs']) {
    return new customizationHatchPatternJig(attrs)
  }

  override onEnd(data?: HatchPatternData): void {
    // A cancelled jig brings no data, and without pattern lines there is nothing to repeat. Either
    // way nothing is stored or announced.
    if (!data?.patternLines.length) return
    const { patternName: name, patternLines } = data
    void commitChanges(this, 'customizationHatchPatternCmd', [], (transaction) =>
      transaction.newHatchPattern({ name, patternLines, parent_id: this.drawing.id }),
    )
    const { intl, inputViewController } = this.editor
    const done = 'noun.customizationHatchPattern.createPatternComplete'
    inputViewController.addHistroy(messageText(intl, done, { A: name }))
  }
}
