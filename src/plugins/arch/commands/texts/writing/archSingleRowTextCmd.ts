/*
 * Lets the user place a text of one line with a chosen alignment. The jig adds the alignment to
 * the fields shared by the text commands and translates it into properties, while the base classes
 * build and store the text.
 */
import { alignmentOptions } from '#database/entities/text/alignments.ts'
import { ArchType } from '../../../shared/names.ts'
import type { ArchTextProps } from '../../../shared/texts/layout.ts'
import { textField } from '../../marks/fields.ts'
import { TextCmd, TextJig, type TextParams } from './textJig.ts'

type Params = TextParams & { textAlign: string }

class ArchSingleRowTextJig extends TextJig<Params> {
  protected readonly kind = ArchType.ARCH_TEXT
  readonly fields = [
    textField('textContent', 'wsd.common.textContent', this.text('arch.singleRowText')),
    ...this.lookFields,
    {
      ...{ field: 'textAlign', message: 'arch.multiText.textAlign', kind: 'select', default: 'leftDown' },
      options: alignmentOptions.map(({ value, labelIntlId }) => ({ value, message: labelIntlId })),
    },
  ] as TextJig<Params>['fields']

  protected propsOf({ textAlign }: Params): Partial<ArchTextProps> {
    // One choice in the list stands for two properties, horizontal and vertical. A value that
    // matches no option falls back to the first, so the list must not be empty.
    const { alignment, verticalMode } = alignmentOptions.find(({ value }) => value === textAlign) ?? alignmentOptions[0]
    return { alignment: alignment as ArchTextProps['alignment'], verticalMode }
  }
}

/** One line of text. */
export default class ArchSingleRowTextCmd extends TextCmd {
  protected readonly label = 'ArchSingleRowTextCmd'

  override initJig(attrs: this['attrs']) {
    return new ArchSingleRowTextJig(attrs)
  }
}
