/*
 * Lets the user place a text of several lines with a chosen alignment, width and line spacing. The
 * jig adds these fields to the ones shared by the text commands and turns them into properties;
 * the base classes do the pointing, building and storing.
 */
import { ArchType } from '../../../shared/names.ts'
import { ArchMultiTextAlign, type ArchMultiTextProps } from '../../../shared/texts/archMultiText.ts'
import { numberField } from '../../marks/fields.ts'
import { TextCmd, TextJig, type TextParams } from './textJig.ts'

type Params = TextParams & { textAlign: ArchMultiTextAlign; width: number; lineSpacingFactor: number }

class ArchMultiTextJig extends TextJig<Params> {
  protected readonly kind = ArchType.ARCH_MULTILINE_TEXT
  /**
   * Built during construction, once the base constructor has run, because the default text and
   * lookFields read from the jig.
   */
  readonly fields = [
    {
      ...{ field: 'textContent', message: 'wsd.common.textContent', kind: 'signedRows' },
      default: this.text('arch.multiLineText'),
    },
    ...this.lookFields,
    {
      ...{ field: 'textAlign', message: 'arch.multiText.textAlign', kind: 'select', default: ArchMultiTextAlign.LEFT },
      options: Object.values(ArchMultiTextAlign).map((value) => ({ value, message: `arch.multiText.align.${value}` })),
    },
    { ...numberField('width', 'arch.text.width', 0), unit: 'mm' },
    { ...numberField('lineSpacingFactor', 'arch.multiText.lineSpacingFactor', 0.5), step: 0.1, max: 10 },
  ] as TextJig<Params>['fields']

  protected propsOf({ textAlign, width, lineSpacingFactor }: Params): Partial<ArchMultiTextProps> {
    // A width of 0 means none was set, so adapteText becomes true; with 1200 it is false.
    return { textAlign, width, lineSpacingFactor, adapteText: !width }
  }
}

/** A text of many lines. */
export default class ArchMultiTextCmd extends TextCmd {
  protected readonly label = 'ArchMultiTextCmd'

  override initJig(attrs: this['attrs']) {
    return new ArchMultiTextJig(attrs)
  }
}
