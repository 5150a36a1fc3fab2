import type { DbEntity } from '#database/core/entity.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { type DbAnnotation, isDbAnnotation } from '#database/entities/annotation/annotation.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import type { DbTable } from '#database/entities/table/table.ts'
import { isDbTable } from '#database/entities/table/table.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { deltaOf, deltaText, getDelta } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/types.ts'
import { removeRedundantFontSize } from './fontSizes.ts'

/** A text that can be written anew where it stands, whatever holds it. */
export interface TextTarget {
  readonly isSimpleText: boolean
  /** The record of the text as the editor takes it. */
  readonly attrs: ObjectAttrs
  /** The record of the entity with this text in it. */
  changed(attrs: ObjectAttrs): ObjectAttrs
  /** The text in a preview of the entity. */
  textIn(preview: DbEntity): DbBaseText
}

const ofMultiText = (text: DbMultiText): TextTarget => ({
  isSimpleText: false,
  attrs: { ...text.attrs, fontSize: text.getFontSize() },
  changed: ({ inEdit, ...attrs }) => {
    const styleSize = text.getTextStyleById(attrs.textStyleId).attrs.textSize
    // The caret needs the last line, though nothing stands there yet.
    return inEdit ? { ...attrs, inEdit } : removeRedundantFontSize(attrs, attrs.fontSize, styleSize)
  },
  textIn: (preview) => preview as DbMultiText,
})

const ofAnnotation = (text: DbAnnotation): TextTarget => ({
  isSimpleText: true,
  attrs: { ...text.attrs, delta: deltaOf(text.attrs.format) },
  changed: ({ delta }) => ({ ...text.attrs, format: deltaText(delta) }),
  textIn: (preview) => preview as DbAnnotation,
})

/** All that is written in the cell at the point. */
function ofCell(table: DbTable, point: Point): TextTarget | undefined {
  const textsIn = (one: DbTable) => one.getEditTexts().filter((text) => one.isIntersectedWithEditText(text, point))
  const texts = textsIn(table)
  if (!texts.length) return undefined
  const runs = texts.flatMap((text, i) => [...(i ? [{ insert: '\n' }] : []), ...getDelta(text.attrs.delta)])
  return {
    isSimpleText: false,
    attrs: { ...texts[0].attrs, delta: JSON.stringify(runs) },
    changed({ inEdit: _inEdit, ...attrs }) {
      // The table remembers the cell that it was asked for last.
      textsIn(table)
      // Its block shows the old text.
      const { extractId, ...changed } = table.getAttrsAfterChangingText(attrs)
      return changed
    },
    textIn: (preview) => textsIn(preview as DbTable)[0],
  }
}

/** Nothing for an entity without a text there. */
export function textTargetOf(entity: DbEntity | undefined, point?: Point): TextTarget | undefined {
  if (isDbMultiText(entity)) return ofMultiText(entity)
  if (isDbAnnotation(entity)) return ofAnnotation(entity)
  return isDbTable(entity) && point ? ofCell(entity, point) : undefined
}
