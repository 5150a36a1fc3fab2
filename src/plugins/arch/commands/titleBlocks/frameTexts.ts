import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import { systemValues } from '#database/entities/annotation/systemMarks.ts'
import { getVariableByFormat, parseFormat } from '#database/entities/annotation/template.ts'
import { type DbFrame, isDbFrame } from '#database/entities/block/reference.ts'

/** A text of a title block. */
export interface FrameText {
  name: string
  /** As it is stored; it may hold a variable. */
  format: string
  /** As it is shown. */
  value: string
}

/** The model, and the sheets that have a space of their own. */
export const spacesOf = (drawing: DbDrawing) => [drawing, ...drawing.layouts]
export const spaceOf = ({ attrs }: DbEntity, drawing: DbDrawing) =>
  drawing.layouts.find(({ selId }) => selId === attrs.parent_id) ?? drawing

/** Title blocks of the model and of all sheets. */
export const framesOf = (drawing: DbDrawing): DbFrame[] =>
  spacesOf(drawing)
    .flatMap((space) => space.entities())
    .filter(isDbFrame)

type Fields = { fields?: { name?: string; format?: string }[] }
const templatesOf = (frame: DbFrame) =>
  new Map(
    ((definitionOf(frame) as Fields | undefined)?.fields ?? []).map(({ name = '', format = '' }) => [name, format]),
  )

/** All that is written in the frame: its own texts, and those of its block that it fills in. */
export function _getFrameAnnos(frame: DbFrame): FrameText[] {
  const values = { ...systemValues(frame.drawing, frame), ...frame.attrs.edit }
  const templates = templatesOf(frame)
  const own = frame.annotations().map(({ attrs }) => ({ name: String(attrs.name), format: String(attrs.format) }))
  const filledIn = frame.blockFields().map(({ name, format }) => {
    const template = templates.get(name) ?? ''
    return { name: String(name), format: format || (getVariableByFormat(template) ? template : '') }
  })
  return [...own, ...filledIn]
    .filter(({ name }) => name)
    .map(({ name, format }) => ({ name, format, value: parseFormat(format, values) }))
}

/** Writes texts into a frame by their names. Nothing is queued for those that say so already. */
export function writeFrameTexts(
  transaction: BatchRequestTransaction,
  frame: DbFrame,
  texts: readonly Pick<FrameText, 'name' | 'format'>[],
): void {
  const templates = templatesOf(frame)
  const own = new Map<unknown, DbObject>(frame.annotations().map((text) => [text.attrs.name, text]))
  const edit = { ...frame.attrs.edit }
  for (const { name, format } of texts) {
    const text = own.get(name)
    if (text && text.attrs.format !== format) {
      text.replaceAttrs({ ...text.attrs, format })
      transaction.updateEntity(text as DbFrame)
    }
    if (text) continue
    // The block asks for what the drawing knows itself as long as nobody writes anything.
    const isByBlock = getVariableByFormat(format) && getVariableByFormat(templates.get(name))
    edit[name] = isByBlock ? '' : parseFormat(format, systemValues(frame.drawing, frame))
  }
  const isChanged = Object.entries(edit).some(([name, value]) => value !== (frame.attrs.edit?.[name] ?? ''))
  if (!isChanged) return
  frame.replaceAttrs({ ...frame.attrs, edit })
  transaction.updateEntity(frame)
}
