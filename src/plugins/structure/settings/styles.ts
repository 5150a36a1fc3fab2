import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbDimensionStyle, DimensionStyleAttrs } from '#database/entities/dimension/dimensionStyle.ts'
import { _VCH_ARCH } from '#database/styles/archDimensions.ts'
import { queueDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { previewTextStyle, queueTextStyle, type TextStyleValues } from '#database/styles/textStyles.ts'
import { makeNewDimensionStyleConfigs } from '../../arch/shared/dimensionStyles.ts'
import { MayjorConfig } from '../../arch/shared/names.ts'
import type { TextUsed } from '../names.ts'
import { STRUCTURE_TEXT_STYLES, type TextStyleItem } from './defaults.ts'
import { getStructureTextStyle } from './settings.ts'

const textStyleFor = (drawing: DbDrawing, func: TextUsed): TextStyleItem => {
  const serves = (item: TextStyleItem) => item.func === func
  const found = getStructureTextStyle(drawing).properties.items.find(serves) ?? STRUCTURE_TEXT_STYLES.find(serves)
  return found as TextStyleItem
}

/** The drawing's text style that an item names; none when it was never made, or is gone. */
const existingStyle = (drawing: DbDrawing, { textStyleId }: TextStyleItem): string | undefined =>
  textStyleId && drawing.textStyles.find(({ selId }) => selId === textStyleId)?.selId

export const textStyleValues = (item: TextStyleItem): TextStyleValues => ({
  name: item.textStyleName,
  fileName: item.shxFileName,
  bigFontFileName: item.bigFontFileName,
  textSize: 0,
  widthFactor: item.ratio,
})

/** The text style of labels or of dimensions. A drawing without it gets it, in the same step as what uses it. */
export function queueStructureTextStyle(transaction: BatchRequestTransaction, func: TextUsed): string {
  const item = textStyleFor(transaction.drawing, func)
  return existingStyle(transaction.drawing, item) ?? queueTextStyle(transaction, textStyleValues(item)).selId
}

/** For previews, which make none. */
export function previewStructureTextStyle(drawing: DbDrawing, func: TextUsed): string {
  const item = textStyleFor(drawing, func)
  return existingStyle(drawing, item) ?? previewTextStyle(drawing, textStyleValues(item))
}

/** The dimensions of buildings with the letters of the structure. */
export function queueStructureDimensionStyle(transaction: BatchRequestTransaction): DbDimensionStyle {
  const textStyleId = queueStructureTextStyle(transaction, 'DIMENSION')
  const { allDim } = _VCH_ARCH
  return queueDimensionStyle(transaction, {
    ..._VCH_ARCH,
    name: '_VCH_STRU',
    allDim: { ...allDim, text: { ...allDim?.text, textStyleId } },
  })
}

/** The style of a radius or diameter at a scale; the caller creates it. Its text style may come in the same step. */
export function getDimensionStyleConfigs(
  functionKey: string,
  ratio: number,
  drawing: DbDrawing,
  module?: string,
  transaction?: BatchRequestTransaction,
): Pick<DimensionStyleAttrs, 'name' | 'standard' | 'current' | 'allDim'> {
  const config = makeNewDimensionStyleConfigs(drawing, ratio, functionKey)
  if (module !== MayjorConfig.STRUCTURE) return config
  const textStyleId = transaction
    ? queueStructureTextStyle(transaction, 'DIMENSION')
    : existingStyle(drawing, textStyleFor(drawing, 'DIMENSION'))
  const { allDim } = config
  return {
    ...config,
    name: `VMDS_DIM_${ratio}`,
    allDim: { ...allDim, text: { ...allDim?.text, textStyleId } },
  }
}
