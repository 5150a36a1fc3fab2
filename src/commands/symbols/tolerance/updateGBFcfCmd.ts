/*
 * Edits the text of an existing tolerance frame, either a plain one or one with leader and
 * surrounding texts. The jig splits the stored text into values and shows the fields that suit the
 * kind of frame. The jig and the final commit build the record with the same function, so both
 * come to the same result for the same params.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { isDbFcf } from '#database/entities/tolerance/fcf.ts'
import { isDbGBFcf } from '#database/entities/tolerance/gbFcf.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { type EditedParams, EditParamsJig } from '../editParamsJig.ts'
import { frameFields, paramsOfText, textOf, toleranceFields, type ToleranceParams } from './toleranceText.ts'

/** The record of either kind of frame with these values; plain frames have no texts around them. */
function changedFrame(frame: DbEntity, params: ToleranceParams): DbEntity['attrs'] {
  const text = textOf(params)
  const { attrs } = frame
  if (!isDbGBFcf(frame)) return { ...attrs, text } as DbEntity['attrs']
  const { topText, bottomText } = params
  // The other custom properties, the leader among them, are carried over; only the frame's text
  // and the two texts around it are exchanged.
  return { ...attrs, customedProps: { ...frame.customedProps, fcf: frame.withText(text), topText, bottomText } }
}

export class UpdateGBFcfJig extends EditParamsJig<ToleranceParams> {
  /**
   * A getter, as the list depends on which entity is being edited.
   */
  get fields() {
    return isDbGBFcf(this.entity) ? toleranceFields : frameFields
  }
  protected isMeant(entity: DbEntity): boolean {
    return isDbGBFcf(entity) || isDbFcf(entity)
  }
  protected paramsOf(entity: DbEntity): ToleranceParams {
    // Plain frames store no surrounding texts, so empty ones fill up the params.
    if (!isDbGBFcf(entity)) return { ...paramsOfText(entity.attrs.text), topText: '', bottomText: '' }
    const { fcf, topText, bottomText } = entity.customedProps
    return { ...paramsOfText(fcf.text), topText, bottomText }
  }
  protected changed(entity: DbEntity, params: ToleranceParams): object {
    return changedFrame(entity, params)
  }
  protected override get words(): Keyword[] {
    const ask = (field: 'value' | 'first') => () =>
      this.askFor({
        ask: `cmd.tolerance.${field}`,
        present: this.params[field],
        take: (text) => this.changeParams({ [field]: text }),
      })
    return [
      { intlId: 'noun.tolerance.value', abbreviation: 'V', handle: ask('value') },
      { intlId: 'noun.tolerance.first', abbreviation: 'D', handle: ask('first') },
    ]
  }
}

export class UpdateGBFcfCmd extends BaseCmd<EditedParams<ToleranceParams>> {
  override initJig(attrs: this['attrs']): UpdateGBFcfJig {
    return new UpdateGBFcfJig(attrs)
  }
  override onEnd(edited?: EditedParams<ToleranceParams>): void {
    const frame = this.drawing.getObject(edited?.entityId) as DbEntity | undefined
    // Nothing is written when the edit gave no result or the frame is gone by now.
    if (!edited || !frame || frame.isDestroyed()) return
    void commitChanges(this, 'updateGbFcf', [frame], (transaction) => {
      // The record is built from the frame's present attrs, not from a copy taken when the edit
      // began.
      frame.replaceAttrs(changedFrame(frame, edited.params))
      transaction.updateEntity(frame)
    })
  }
}
