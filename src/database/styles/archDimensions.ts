import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDimensionStyle, DimensionStyleAttrs } from '#database/entities/dimension/dimensionStyle.ts'
import { queueDimensionStyle } from './dimensionStyles.ts'
import { _VCH_DIM, queueTextStyle } from './textStyles.ts'

/** Of the narrow letters in dimensions of buildings. */
export const WIDTH_FACTOR = 0.7

/** Dimensions of buildings. Sizes are millimetres on the sheet: who makes a dimension multiplies them by its ratio. */
export const _VCH_ARCH: Readonly<DimensionStyleAttrs & { name: string }> = Object.freeze({
  name: '_VCH_ARCH',
  standard: false,
  current: false,
  allDim: {
    line: { extendLine: { originOffset: 3, beyondLength: 2 } },
    arrow: { first: 'architecturalTick', second: 'architecturalTick', size: 1 },
    text: { height: 3.5, offsetToLine: 1 },
  },
}) as Readonly<DimensionStyleAttrs & { name: string }>

/** The style of that name with its text style. A drawing without it gets both, in the same step as what uses them. */
export function queueArchDimensionStyle(transaction: BatchRequestTransaction): DbDimensionStyle {
  const { selId: textStyleId } = queueTextStyle(transaction, {
    ..._VCH_DIM,
    name: '_VCH_DIM_C',
    widthFactor: WIDTH_FACTOR,
  })
  const { allDim } = _VCH_ARCH
  // Each drawing has a text style of its own.
  return queueDimensionStyle(transaction, {
    ..._VCH_ARCH,
    allDim: { ...allDim, text: { ...allDim?.text, textStyleId } },
  })
}
