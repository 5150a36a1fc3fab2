import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, sub, transform } from '#geometry/base/vec.ts'
import { scaling, turning } from '../base/motions.ts'
import { GeoMultiText } from '../text/placement.ts'
import { movedPicture } from './picture.ts'
import type { DimensionAttrs } from './record.ts'
import type { DbDimensionStyleInfo } from './styleInfo.ts'

/** Steps that change the record of a dimension, or a record built like one. The given record is written into. */

/** Points are named by their keys; those that a record lacks are passed over. */
export function transformPointByKeys(attrs: ObjectAttrs, keys: readonly string[], map: (point: Point) => Point): void {
  for (const key of keys) if (attrs[key]) Object.assign(attrs, { [key]: map(attrs[key] as Point) })
}
export const transformByKeys = (attrs: ObjectAttrs, keys: readonly string[], tf: MatrixRecord): void =>
  transformPointByKeys(attrs, keys, (point) => transform(point, tf))
export const translateByKeys = (attrs: ObjectAttrs, keys: readonly string[], offset: Point): void =>
  transformPointByKeys(attrs, keys, (point) => add(point, offset))

/** Texts that the record only names are objects of the drawing and move by themselves. */
export function updateMultiText(attrs: DimensionAttrs, change: (text: ObjectAttrs) => ObjectAttrs): void {
  if (attrs.multiTexts?.length)
    attrs.multiTexts = attrs.multiTexts.map((text) => (typeof text === 'string' ? text : change(text)))
}

const moveText = (offset: Point) => (text: ObjectAttrs) =>
  GeoMultiText.translate(text as ObjectAttrs & { position: Point }, offset)

export function transformPreview(attrs: DimensionAttrs, tf: MatrixRecord, drawing: DbDrawing): void {
  Object.assign(attrs, movedPicture(attrs, drawing, tf))
}

export function translateDimension(attrs: DimensionAttrs, offset: Point, drawing: DbDrawing): void {
  translateByKeys(attrs, ['textPt'], offset)
  updateMultiText(attrs, moveText(offset))
  transformPreview(attrs, { a: 1, b: 0, c: 0, d: 1, tx: offset.x, ty: offset.y }, drawing)
}

/** The sizes grow with it, a stored picture doesn't. */
export function scaleDimension(
  attrs: DimensionAttrs,
  style: DbDimensionStyleInfo,
  basePoint: Point,
  factor: number,
): void {
  const tf = scaling(basePoint, factor)
  style.scale(factor)
  attrs.dimensionInfo = style.toJSON()
  transformByKeys(attrs, ['textPt'], tf)
  updateMultiText(attrs, (text) => ({
    ...text,
    position: transform(text.position, tf),
    fontSize: text.fontSize * factor,
  }))
}

/** Answers the matrix, by which a kind turns its own points. */
export function rotateDimension(attrs: DimensionAttrs, angle: number, drawing: DbDrawing): MatrixRecord {
  const tf = turning(angle)
  transformByKeys(attrs, ['textPt'], tf)
  updateMultiText(attrs, (text) => ({ ...text, ...GeoMultiText.rotate(text.position, text.rotate ?? 0, angle) }))
  transformPreview(attrs, tf, drawing)
  return tf
}

/** Puts the text somewhere else by hand. */
export function translateText(attrs: DimensionAttrs, newTextPt: Point, oldTextPt?: Point | null): void {
  if (newTextPt && oldTextPt) updateMultiText(attrs, moveText(sub(newTextPt, oldTextPt)))
  attrs.textPt = newTextPt
  attrs.defaultTextPt = false
}
