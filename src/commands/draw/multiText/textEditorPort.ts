import type { DbBaseText } from '#database/entities/text/baseText.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { ExternalUIAttrs } from '#editor/ports.ts'

/**
 * What the in-place editor of texts is opened with, by whichever command writes into the drawing. It answers the record
 * with "apply" when the user is done, or "cancel".
 */
export interface TextEditorRequest extends ExternalUIAttrs {
  isCreatingText: boolean
  /** One line, and all letters alike. */
  isSimpleText: boolean
  /** An object by itself, whose style may change too, and which is shown larger where it would be too small to read. */
  isOwnText?: boolean
  /** The record of the text; `delta` holds its content, whatever the entity calls it. */
  attrs: ObjectAttrs
  /** Shows the text as this record says; the answer has its letters in place. */
  updatePreview(attrs: ObjectAttrs): DbBaseText
  /** Only for texts that stand in a row: when the user is done, the next one is opened, or the one before. */
  goOn?(step: 1 | -1): void
}
