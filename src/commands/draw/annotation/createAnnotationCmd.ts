/*
 * Creates texts of one line in one of two ways. Usually a jig lets the user write the text where
 * it stands; when an annotation is passed in, only its position is asked for. Both end with a
 * record that the command cleans and stores as a new entity, with the same fixed attributes that
 * the writing jig uses for its own records.
 */
import { ColorMethod } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { MultiTextAttrs } from '#database/entities/multiText/multiText.ts'
import { type Alignment, deltaText } from '#database/entities/text/delta.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { CreateMultiTextJig } from '../multiText/createMultiTextJig.ts'
import type { TextWay } from '../multiText/createMultiTextStages.ts'
import { keepTextHeight } from '../multiText/editing.ts'
import { PlaceAnnotationJig } from './placeAnnotation.ts'

/** What every new text of one line has in common, whatever was asked for. */
export const fixedAttrs = (drawing: DbDrawing, alignment?: Alignment) => ({
  widthFactor: 1,
  oblique: 0,
  layerId: drawing.zeroLayer?.selId,
  backwards: false,
  upsideDown: false,
  verticalMode: alignment === 'middle' ? VerticalMode.middle : VerticalMode.bottom,
  lineWeight: -1,
  lineType: ColorMethod.ByLayer,
  direction: 0,
})

/** A text of one line, written where it is to stand. */
export class CreateAnnotationJig extends CreateMultiTextJig {
  override readonly typeName = ObjectNameEnum.Annotation
  override readonly isSimpleText = true
  override readonly ways: readonly TextWay[] = ['height', 'alignment']

  /**
   * The formatted delta is reduced to plain text, and the rotation is left out. The fixed
   * attributes come after the text's own and win over them.
   */
  override entityRecord({ delta, rotate: _rotate, ...text }: Partial<MultiTextAttrs>): ObjectAttrs {
    return { ...text, ...fixedAttrs(this.drawing, text.alignment), format: deltaText(delta) }
  }
}

export class CreateAnnotationCmd extends BaseCmd<ObjectAttrs> {
  override initJig(attrs: this['attrs']) {
    return attrs.annotation ? new PlaceAnnotationJig(attrs) : new CreateAnnotationJig(attrs)
  }

  override onEnd(data?: ObjectAttrs): void {
    if (!data) return
    // The new entity must not take over an identifier. The delta is used only if no format was
    // given, so a placed annotation keeps its own.
    const { id: _id, cid: _cid, delta, rotate: _rotate, format = deltaText(delta), ...attrs } = data
    // The attribute of a block may be empty until somebody fills it in.
    if (!format.trim() && !attrs.name) return
    const { drawing } = this
    keepTextHeight(drawing, Number(attrs.fontSize))
    // No existing entity changes, hence the empty list.
    void commitChanges(this, 'CreateAnnotationCmd', [], (transaction) =>
      transaction.newEntity(ObjectNameEnum.Annotation, { ...attrs, format, ...fixedAttrs(drawing, attrs.alignment) }),
    )
  }
}
