import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import type { TextStyleValues } from '#database/styles/textStyles.ts'

/** Letters of a preview look like those of what comes of it only once their fonts are there. Answers whether any came. */
export async function bringFonts({ fontStore }: DbDrawing, style: Partial<TextStyleValues>): Promise<boolean> {
  const fonts = fontStore as DbFontStore | undefined
  if (!fonts?.loadsByItself) return false
  await fonts.loadFontByFontInfo(fonts.loadFontInfoByTextStyle([style]), false)
  return true
}
