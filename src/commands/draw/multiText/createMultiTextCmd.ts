/*
 * Turns a finished text into a stored entity: the jig gathers the attributes, and when it ends
 * with them, `onEnd` drops blank content, remembers the height for the next text, removes
 * redundant sizes and creates the entity in one transaction.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { MultiTextAttrs } from '#database/entities/multiText/multiText.ts'
import { deltaText } from '#database/entities/text/delta.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { CreateMultiTextJig } from './createMultiTextJig.ts'
import { keepTextHeight } from './editing.ts'
import { removeRedundantFontSize } from './fontSizes.ts'

export class CreateMultiTextCmd extends BaseCmd<Partial<MultiTextAttrs>> {
  override initJig(attrs: this['attrs']) {
    return new CreateMultiTextJig(attrs)
  }

  override onEnd(data?: Partial<MultiTextAttrs>): void {
    // A text that nobody can see could never be found again.
    if (!data || !deltaText(data.delta).trim()) return
    const { drawing } = this
    // A missing size becomes 0, which `keepTextHeight` ignores, so the height remembered before
    // survives.
    const { fontSize = 0 } = data
    keepTextHeight(drawing, fontSize)
    const attrs = removeRedundantFontSize(data, fontSize, drawing.currentTextStyle?.attrs.textSize)
    void commitChanges(this, 'CreateMultiTextCmd', [], (transaction) =>
      transaction.newEntity(ObjectNameEnum.MultiText, attrs),
    )
  }
}
