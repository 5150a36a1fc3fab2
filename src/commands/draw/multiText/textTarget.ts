import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { type DbAnnotation, isDbAnnotation } from '#database/entities/annotation/annotation.ts'
import { type DbMultiText, isDbMultiText } from '#database/entities/multiText/multiText.ts'
import type { DbTableCell } from '#database/entities/table/cell.ts'
import { cellAt } from '#database/entities/table/cellContent.ts'
import type { DbTable } from '#database/entities/table/table.ts'
import { isDbTable } from '#database/entities/table/table.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { deltaOf, deltaText, getDelta } from '#database/entities/text/delta.ts'
import { isPointInBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { midPoint } from '#geometry/base/vec.ts'
import { removeRedundantFontSize } from './fontSizes.ts'

/** A text that can be written anew where it stands, whatever holds it. */
export interface TextTarget {
  readonly isSimpleText: boolean
  /** Which of the texts that the entity offers. */
  readonly index: number
  /** The record of the text as the editor takes it. */
  readonly attrs: ObjectAttrs
  /** What becomes of the entity and of what belongs to it when this text is written there; each with its record. */
  changed(attrs: ObjectAttrs): ChangedRecord[]
  /** The text in a preview of the entity. */
  textIn(preview: DbEntity): DbBaseText
  /** A point of the next text, or of another one so many further on; nothing behind the last. */
  beside?(step: number): Point | undefined
}

export type ChangedRecord = [object: DbEntity, record: ObjectAttrs]

/** An entity with texts in it that can be written anew. A text may belong to the entity itself, to a child, or to both. */
export type TextHolder = DbEntity & {
  /** Set while one of them is being written. */
  editingTextIndex?: number
  getEditTexts(): DbMultiText[]
  /** The record of the entity with the text in it; nothing when it can't take it. */
  getAttrsAfterChangingText?(attrs: ObjectAttrs, index: number): ObjectAttrs | null | undefined
  /** The record of the child that the text names as its own; nothing when it names none. */
  getChildrenAttrsChangingText?(attrs: ObjectAttrs): ObjectAttrs | null | undefined
}

const isTextHolder = (entity?: DbEntity): entity is TextHolder =>
  entity !== undefined &&
  'getEditTexts' in entity &&
  ('getAttrsAfterChangingText' in entity || 'getChildrenAttrsChangingText' in entity)

const ofMultiText = (text: DbMultiText): TextTarget => ({
  isSimpleText: false,
  index: 0,
  attrs: { ...text.attrs, fontSize: text.getFontSize() },
  changed: ({ inEdit, ...attrs }) => {
    const styleSize = text.getTextStyleById(attrs.textStyleId).attrs.textSize
    // The caret needs the last line, though nothing stands there yet.
    return [[text, inEdit ? { ...attrs, inEdit } : removeRedundantFontSize(attrs, attrs.fontSize, styleSize)]]
  },
  textIn: (preview) => preview as DbMultiText,
})

const ofAnnotation = (text: DbAnnotation): TextTarget => ({
  isSimpleText: true,
  index: 0,
  attrs: { ...text.attrs, delta: deltaOf(text.attrs.format) },
  changed: ({ delta }) => [[text, { ...text.attrs, format: deltaText(delta) }]],
  textIn: (preview) => preview as DbAnnotation,
})

/** While it is being written. The holder drops a last line on which nothing stands yet, but the caret is there. */
export function withLastLine({ inEdit, ...attrs }: ObjectAttrs): ObjectAttrs {
  const runs = getDelta(attrs.delta)
  const last = runs.at(-1)
  return inEdit && last?.insert.endsWith('\n')
    ? { ...attrs, delta: JSON.stringify([...runs, { ...last, insert: ' ' }]) }
    : attrs
}

/** All that is written in the cell at the point. */
function ofCell(table: DbTable, point: Point): TextTarget | undefined {
  const textsIn = (one: DbTable) => one.getEditTexts().filter((text) => one.isIntersectedWithEditText(text, point))
  const texts = textsIn(table)
  if (!texts.length) return undefined
  const cellIndex = table.tableCells.indexOf(cellAt(table, point) as DbTableCell)
  const runs = texts.flatMap((text, i) => [...(i ? [{ insert: '\n' }] : []), ...getDelta(text.attrs.delta)])
  return {
    isSimpleText: false,
    index: table.getEditTexts().indexOf(texts[0]),
    attrs: { ...texts[0].attrs, delta: JSON.stringify(runs) },
    changed(attrs) {
      // The table remembers the cell that it was asked for last.
      textsIn(table)
      return [[table, table.getAttrsAfterChangingText(withLastLine(attrs))]]
    },
    textIn: (preview) => textsIn(preview as DbTable)[0],
    beside(step) {
      const next = table.tableCells[cellIndex + step]
      return next && midPoint(next.points[0], next.points[2])
    },
  }
}

/** The text at the point; the only one also when something else of the entity was picked. */
function ofHolder(holder: TextHolder, point?: Point): TextTarget | undefined {
  const texts = holder.getEditTexts()
  const at = point ? texts.findIndex((text) => isPointInBbox(text.bbox(), point)) : -1
  const index = at < 0 && texts.length === 1 ? 0 : at
  const text = texts[index]
  if (!text) return undefined
  return {
    isSimpleText: false,
    index,
    attrs: { ...text.attrs, fontSize: text.getFontSize() },
    changed(edited) {
      const { id, cid } = text.attrs
      const attrs = { ...withLastLine(edited), ...(id && { id }), ...(cid && { cid }) }
      const own = holder.getAttrsAfterChangingText?.(attrs, index)
      const inner = holder.getChildrenAttrsChangingText?.(attrs)
      const child = inner && holder.childEntities().find((one) => one.id === (id ?? '') || one.cid === cid)
      return [...(own ? [[holder, own] as ChangedRecord] : []), ...(child ? [[child, inner] as ChangedRecord] : [])]
    },
    textIn: (preview) => (preview as TextHolder).getEditTexts()[index],
  }
}

/** Nothing for an entity without a text there. */
export function textTargetOf(entity: DbEntity | undefined, point?: Point): TextTarget | undefined {
  if (isDbMultiText(entity)) return ofMultiText(entity)
  if (isDbAnnotation(entity)) return ofAnnotation(entity)
  if (isDbTable(entity)) return point && ofCell(entity, point)
  return isTextHolder(entity) ? ofHolder(entity, point) : undefined
}

/** Whether something is written just there that can be written anew. */
export const isWritingAt = (entity: DbEntity, point: Point): boolean =>
  isTextHolder(entity) && !isDbTable(entity)
    ? entity.getEditTexts().some((text) => isPointInBbox(text.bbox(), point))
    : textTargetOf(entity, point) !== undefined
