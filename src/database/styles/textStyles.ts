import { ObjectNameEnum } from '#common/objectTypes.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import type { DbTextStyle, TextStyleAttrs } from '#database/entities/text/textStyle.ts'
import { queueStyleChange } from './dimensionStyles.ts'
import {
  checkDeletable,
  checkName,
  deleteStyle,
  findQueued,
  isStyleNamed,
  makeCurrent,
  ownStyles,
  type Redrawn,
} from './tables.ts'

/** The same services as for dimension styles. */

const STEP = 'textStyle'

export type TextStyleValues = Pick<TextStyleAttrs, 'name'> & Partial<TextStyleAttrs>

const drafting = { fileName: 'complex.shx', bigFontFileName: 'gbcbig.shx', textSize: 0, widthFactor: 1 } as const

/** Of dimensions, of labels, and of the axes of buildings. */
export const _VCH_DIM: Readonly<TextStyleValues> = Object.freeze({ ...drafting, name: '_VCH_DIM' })
export const _VCH_LABEL: Readonly<TextStyleValues> = Object.freeze({ ...drafting, name: '_VCH_LABEL' })
export const _VCH_AXIS: Readonly<TextStyleValues> = Object.freeze({ ...drafting, name: '_VCH_AXIS' })

const stylesOf = (drawing: DbDrawing) => ownStyles<DbTextStyle>(drawing, drawing.textStyles)

/** The record of a new style, which nobody uses yet. */
export const getTextStyleAttrs = (
  drawing: DbDrawing,
  { name, fileName, bigFontFileName, textSize, widthFactor, obliquingAngle }: TextStyleValues,
): ObjectAttrs => ({
  parent_id: drawing.id,
  name,
  fileName,
  bigFontFileName,
  textSize,
  widthFactor,
  ...(obliquingAngle && { obliquingAngle }),
  current: false,
  standard: false,
})

/** The style of that name. A drawing without it gets it, in the same step as what uses it. */
export function queueTextStyle(
  transaction: BatchRequestTransaction,
  attrs: TextStyleValues,
  isAddToDrawing = false,
): DbTextStyle {
  const { drawing } = transaction
  const known = findQueued(transaction, stylesOf(drawing), ObjectNameEnum.TextStyle, attrs.name)
  return (known ?? transaction.newTextStyle(getTextStyleAttrs(drawing, attrs), isAddToDrawing)) as DbTextStyle
}

/**
 * For previews: the style of that name, or one that only this window has. What is stored names that of `queueTextStyle`
 * in its place.
 */
export function previewTextStyle(drawing: DbDrawing, attrs: TextStyleValues): string {
  const isMeant = (style: DbObject) => style.attrs.name === attrs.name
  const known = stylesOf(drawing).find(isMeant)
  const made = known ?? [...drawing.tempTextStyleMap.values()].find(isMeant)
  if (made) return made.selId
  return drawing.createTempTextStyle(getTextStyleAttrs(drawing, attrs)).cid
}

/** The identifier of the text style of a name. A drawing without it gets it, with its fonts. */
export async function findTextStyle(
  drawing: DbDrawing,
  view: Redrawn,
  attrs: TextStyleValues,
  isAddToDrawing = false,
): Promise<string> {
  const transaction = new BatchRequestTransaction(drawing, view)
  const style = queueTextStyle(transaction, attrs, isAddToDrawing)
  if (!transaction.createItems.size) return style.selId
  // The style is there at once: who asks again meanwhile finds it.
  void transaction.commit(STEP)
  const fonts = (drawing.fontStore as DbFontStore | undefined) ?? DbFontStore.getInstance()
  for (const family of [attrs.fileName, attrs.bigFontFileName]) if (family) await fonts.addFontFamily(family)
  return style.selId
}

export async function createTextStyle(drawing: DbDrawing, view: Redrawn, attrs: TextStyleValues): Promise<DbTextStyle> {
  const styles = stylesOf(drawing)
  checkName(styles, attrs.name)
  const transaction = new BatchRequestTransaction(drawing, view)
  if (attrs.current) makeCurrent(transaction, styles, undefined)
  const { id: _id, cid: _cid, ...record } = attrs as ObjectAttrs
  const made = transaction.newTextStyle({ ...record, parent_id: drawing.id })
  void transaction.commit(STEP)
  return made as DbTextStyle
}

/** For drawings that come without any. */
export async function createDefaultTextStyle(drawing: DbDrawing, view?: Redrawn): Promise<DbTextStyle> {
  const styles = stylesOf(drawing)
  const known = styles.find(({ attrs }) => attrs.standard)
  const values = { name: 'STANDARD', standard: true, current: !styles.some(({ attrs }) => attrs.current) }
  return known ?? createTextStyle(drawing, view, { ...drawing.options.defaultTextStyleAttrs?.(), ...values })
}

export async function setCurrentTextStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbTextStyle | undefined,
): Promise<void> {
  if (!style) return
  const transaction = new BatchRequestTransaction(drawing, view)
  makeCurrent(transaction, stylesOf(drawing), style)
  if (transaction.updateItems.size) void transaction.commit(STEP)
}

/** Dimension styles with this text style are written as high as it says; 0 says nothing. */
function handHeightOn(transaction: BatchRequestTransaction, { attrs, selId }: DbTextStyle): void {
  const { name, textSize: height } = attrs
  if (!(height > 0)) return
  for (const style of ownStyles<DbDimensionStyle>(transaction.drawing, transaction.drawing.dimensionStyles)) {
    const { allDim } = style.attrs
    const text = allDim?.text as ObjectAttrs | null | undefined
    // Old records name the text style.
    const isMeant = text?.textStyleId ? text.textStyleId === selId : text?.style === name
    if (text && isMeant && text.height !== height)
      queueStyleChange(transaction, style, { allDim: { ...allDim, text: { ...text, height } } })
  }
}

export async function modifyTextStyle(
  drawing: DbDrawing,
  view: Redrawn,
  style: DbTextStyle,
  attrs: Partial<TextStyleAttrs>,
): Promise<void> {
  if (attrs.name !== undefined) checkName(stylesOf(drawing), attrs.name, style)
  const transaction = new BatchRequestTransaction(drawing, view)
  const { id, cid, parent_id, current } = style.attrs
  style.replaceAttrs(style.beforeSetAttrs({ ...style.attrs, ...attrs, id, cid, parent_id, current } as TextStyleAttrs))
  transaction.updateTextStyle(style)
  if (attrs.textSize !== undefined) handHeightOn(transaction, style)
  void transaction.commit(STEP)
}

export const renameTextStyle = (drawing: DbDrawing, view: Redrawn, style: DbTextStyle, name: string): Promise<void> =>
  modifyTextStyle(drawing, view, style, { name })

export async function deleteTextStyle(drawing: DbDrawing, view: Redrawn, style: DbTextStyle): Promise<void> {
  const styles = stylesOf(drawing)
  const isUsed = drawing.checkUsingTextStyle(style.selId) || isStyleNamed(drawing, style)
  checkDeletable(styles, style, isUsed || Boolean(style.attrs.standard && drawing.checkUsingTextStyle()))
  deleteStyle(view, styles, style, STEP)
}
