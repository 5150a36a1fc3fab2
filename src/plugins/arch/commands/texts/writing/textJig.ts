/*
 * Holds what the commands for writing texts share: the jig that shows a text at the pointer and
 * the command that stores it. The parameters of the panel and one clicked point go through build,
 * which makes the record to be placed, and onEnd hands that to place. Subclasses supply the type
 * name, their fields and, through propsOf, the properties of their own kind.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import type { Point } from '#geometry/base/types.ts'
import type { ArchTextProps } from '../../../shared/texts/layout.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { heightField, textStyleField } from '../../marks/fields.ts'
import { ArchCmd, type Placed, type StyleOf } from '../../shared/archCmd.ts'
import { MarkJig } from '../../shared/markJig.ts'

export interface TextParams {
  textContent: string
  textStyleId: string
  /** On paper. */
  textHeight: number
  /** Degrees, as the user sees the drawing. */
  textRotate: number
}

/** A text hangs on the pointer until a click leaves it there. */
export abstract class TextJig<P extends TextParams> extends MarkJig<P> {
  /** Type name of what is written. */
  protected abstract readonly kind: string
  /**
   * These are spread last in build, so a key returned here replaces a shared one such as fontSize.
   */
  protected abstract propsOf(params: P): Partial<ArchTextProps>

  /**
   * A getter, so each jig reads the standard text style of its own drawing when it sets up its
   * fields.
   */
  protected get lookFields(): ParamField<any>[] {
    return [
      { ...textStyleField, default: this.drawing.getStandardTextStyleId() ?? '' },
      heightField('textHeight'),
      { field: 'textRotate', message: 'arch.archText.textRotate', kind: 'number', default: 0, step: 15, unit: '°' },
    ]
  }

  /**
   * One point is enough: at count 0 it is asked for, after that undefined ends the asking.
   */
  protected nextPoint(count: number): string | undefined {
    return count ? undefined : 'arch.text.position'
  }
  /**
   * Blank content gives nothing to place. The typed angle is added to the rotation of the frame:
   * 30 there and 15 typed make 45. If no style is chosen, that of the frame is used.
   */
  protected build([position]: readonly Point[]): Placed | undefined {
    const { params, frame } = this
    const { textContent: content, textStyleId, textHeight: fontSize, textRotate } = params
    if (!content.trim()) return undefined
    const { drawingRatio, drawingRotate } = frame
    const look = { content, fontSize, drawingRatio, textStyleId: textStyleId || frame.textStyleId }
    return {
      typeName: this.kind,
      position,
      rotate: drawingRotate + textRotate,
      customedProps: { ...look, ...this.propsOf(params) },
    }
  }
  /**
   * Applies the same test for blank content as build, and adds a hint that tells the user why the
   * click was refused.
   */
  protected override accepts(): boolean {
    const isWritten = this.params.textContent.trim() !== ''
    if (!isWritten) this.setHint(this.text('arch.text.empty'))
    return isWritten
  }
}

export abstract class TextCmd extends ArchCmd<Placed> {
  protected override readonly layerFunction = LayerTranslateKeyEnum.PUB_TEXT
  protected override readonly textStyle = _VCH_DIM

  /**
   * Texts keep their style id within customedProps, so it is replaced there, in copies that leave
   * the given attributes untouched.
   */
  protected override withStyle({ customedProps, ...attrs }: ObjectAttrs, style: StyleOf): ObjectAttrs {
    return { ...attrs, customedProps: { ...customedProps, textStyleId: style(customedProps.textStyleId) } }
  }
  /**
   * Without a text, as after cancelling, nothing is placed.
   */
  override onEnd(text?: Placed): Promise<unknown> | undefined {
    return text && this.place([text])
  }
}
