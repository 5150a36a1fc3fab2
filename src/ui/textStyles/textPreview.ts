import { formatMessage } from '#common/program/messages.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { drawPreview } from '#database/entities/block/previewImage.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import type { TextStyleAttrs } from '#database/entities/text/textStyle.ts'
import { VerticalMode } from '#database/entities/text/layoutTypes.ts'

/** Pictures of texts in styles that need not be stored. */

/** As wide and high as the frames in which they are shown, and twice as fine. */
const SIZE = { width: 504, height: 152 }
/** Light on the ground of drawings. */
const COLOR = '7'
/** For fonts that nobody has. */
const spare = { fileName: 'simsun', bigFontFileName: 'gbcbig.shx' } as const

export type TextLook = Partial<Omit<TextStyleAttrs, keyof ObjectAttrs>> & ObjectAttrs

export const getPreviewTextData = (textStyleId: string, layerId?: string): ObjectAttrs => ({
  textStyleId,
  layerId,
  color: COLOR,
  alignment: 'start',
  verticalMode: VerticalMode.top,
  fontSize: 3,
  rotate: 0,
  width: 0,
  lineSpacingFactor: 1,
  position: { x: 0, y: 0 },
  delta: JSON.stringify([{ insert: formatMessage('noun.defaultText') }]),
})

const plainText = (drawing: DbDrawing, textStyleId: string): DbEntity =>
  drawing.createTempEntity(ObjectNameEnum.MultiText, getPreviewTextData(textStyleId, drawing.currentLayer?.selId))

/** A text in the style with these values. Empty where nobody draws. */
export async function getTextPreview(drawing: DbDrawing, values: TextLook, write = plainText): Promise<string> {
  const fonts = drawing.fontStore as DbFontStore
  const { id: _id, cid: _cid, ...look } = values
  for (const key of ['fileName', 'bigFontFileName'] as const)
    if (look[key] && !fonts.canLoadFont(look[key])) look[key] = spare[key]
  await Promise.all([look.fileName, look.bigFontFileName].map((font) => font && fonts.addFontFamily(font)))
  const style = drawing.createTempTextStyle(look)
  try {
    return drawPreview(drawing, [write(drawing, style.cid)], SIZE)
  } finally {
    drawing.tempTextStyleMap.delete(style.cid)
  }
}

/** The same in another font. */
export const getTextPreviewUrlByFontName = (drawing: DbDrawing, fileName: string, bigFontFileName?: string) =>
  getTextPreview(drawing, { ...drawing.currentTextStyle?.attrs, fileName, bigFontFileName })
