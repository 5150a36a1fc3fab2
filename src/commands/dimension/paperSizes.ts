import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import type { DbDimensionStyleInfo } from '#database/entities/dimension/styleInfo.ts'
import { isForPrintedModel, paperRatio } from '../draw/paperRatio.ts'

/** What a new dimension stores of the letters that are current. Another window may have others, and later this one. */
export function currentLetters(drawing: DbDrawing): { textStyleId?: string } {
  const textStyleId = drawing.getCurrentTextStyleId()
  return textStyleId && textStyleId !== drawing.getStandardTextStyleId() ? { textStyleId } : {}
}

/**
 * What new dimensions lay over their style. One that is made for a ratio at which the model is printed would write
 * letters as high as the sheet on the sheet itself, and in a viewport of another scale larger or smaller ones.
 */
export function paperSizes(drawing: DbDrawing, styleId: string | undefined, own: StyleOverrides): StyleOverrides {
  if (!drawing.activeLayout) return own
  const { dimScale } = drawing.getDimensionInfoById<DbDimensionStyleInfo>(styleId).replace(own).getFit()
  return isForPrintedModel(drawing, dimScale) ? { ...own, fit: { ...own.fit, dimScale: paperRatio(drawing) } } : own
}
