import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

/** Which text style a text, a cell or a dimension of a drawing has. */

/** Styles of referenced drawings stand in the same table and are never this drawing's own standard. */
const isOwn = (drawing: DbDrawing, style: DbObject) =>
  !drawing.externalReferenceManager?.externalReferenceDrawing.has(style.attrs.parent_id ?? '')

export function getTextStyleById(drawing: DbDrawing, id: string | undefined): DbObject | undefined {
  if (!id) return undefined
  const found = drawing.getObject(id)
  if (found?.typeName === ObjectNameEnum.TextStyle) return found
  return drawing.textStyles.find((style) => style.selId === id)
}

export const getStandardTextStyle = (drawing: DbDrawing): DbObject | undefined =>
  drawing.textStyles.find((style) => style.attrs.standard && isOwn(drawing, style))

export const getCurrentTextStyle = (drawing: DbDrawing): DbObject | undefined =>
  drawing.textStyles.find((style) => drawing.choices.isCurrent(style) && isOwn(drawing, style)) ??
  getStandardTextStyle(drawing)

/** A style that is never stored, for previews. Texts find it by its client identifier. */
export function createTempTextStyle(drawing: DbDrawing, attrs: ObjectAttrs): DbObject {
  const style = drawing.createTempEntity<DbObject>(ObjectNameEnum.TextStyle, attrs)
  drawing.tempTextStyleMap.set(style.cid, style)
  return style
}

export function addTextStyle(drawing: DbDrawing, style: DbObject): void {
  if (!drawing.textStyles.includes(style)) drawing.textStyles.push(style)
  if (style.attrs.fileName) drawing.textStyleMap.set(style.attrs.fileName, style.attrs)
  drawing.events.onTextStyleUpdate.dispatch()
}

export function destroyTextStyle(drawing: DbDrawing, style: DbObject): void {
  drawing.textStyles = drawing.textStyles.filter((s) => s !== style)
  drawing.events.onTextStyleUpdate.dispatch()
}

/** Without an identifier: whether something takes the standard style by naming none. */
export const checkUsingTextStyle = (drawing: DbDrawing, id = ''): boolean =>
  [drawing, ...drawing.layouts].some((space) => space.entities().some((entity) => entity.checkUsingTextStyle(id)))
