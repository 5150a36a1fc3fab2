import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import type { TextStyleAttrs } from '#database/entities/text/textStyle.ts'
import { TextUsed } from '../../names.ts'
import { previewStructureTextStyle } from '../../settings/styles.ts'

/** Has the signs of steel grades, for every other font. */
const STEEL_SIGNS = 'tggj'

/** Letters of a new table look as they will, once their fonts are there. */
export async function bringTableFonts(drawing: DbDrawing): Promise<void> {
  const fonts = drawing.fontStore as DbFontStore | undefined
  if (!fonts?.loadsByItself) return
  const id = previewStructureTextStyle(drawing, TextUsed.LABEL)
  const style = drawing.tempTextStyleMap.get(id) ?? drawing.getTextStyleById(id)
  if (style) await fonts.loadFontByFontInfo(fonts.loadFontInfoByTextStyle([style.attrs as TextStyleAttrs]), false)
  await fonts.addFontFamily(STEEL_SIGNS)
}
