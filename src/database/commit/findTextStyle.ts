import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { DbFontStore } from '#database/entities/text/fontStore.ts'
import type { TextStyleAttrs } from '#database/entities/text/textStyle.ts'
import { BatchRequestTransaction } from './requestTransaction.ts'

type TextStyleValues = Pick<TextStyleAttrs, 'name'> & Partial<TextStyleAttrs>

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

/** The identifier of the text style of a name. A drawing without it gets it, with its fonts. */
export async function findTextStyle(
  drawing: DbDrawing,
  view: ConstructorParameters<typeof BatchRequestTransaction>[1],
  attrs: TextStyleValues,
  isAddToDrawing = false,
): Promise<string> {
  const known = drawing.textStyles.find((style) => style.attrs.name === attrs.name)
  if (known) return known.selId
  const transaction = new BatchRequestTransaction(drawing, view)
  const style = transaction.newTextStyle(getTextStyleAttrs(drawing, attrs), isAddToDrawing)
  const fonts = (drawing.fontStore as DbFontStore | undefined) ?? DbFontStore.getInstance()
  // The style is there at once: who asks again meanwhile finds it.
  const stored = transaction.commit('findTextStyle')
  for (const family of [attrs.fileName, attrs.bigFontFileName]) if (family) await fonts.addFontFamily(family)
  await stored
  return style.selId
}
