import { sizesOf } from '#commands/dimension/continue/continueDimensionJig.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbDimensionStyle } from '#database/entities/dimension/dimensionStyle.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import { _VCH_ARCH } from '#database/styles/archDimensions.ts'
import { ownStyles } from '#database/styles/tables.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import { queueStructureDimensionStyle } from '../../settings/styles.ts'

/** Dimensions in a style of the drawing, or in that of the structure, which comes with the first of them. */

const stylesOf = (drawing: DbDrawing) => ownStyles<DbDimensionStyle>(drawing, drawing.dimensionStyles)

/** Styles are remembered by their names: another drawing may have them too. */
export const styleField = <P extends object>(drawing: DbDrawing, field: ParamField<P>['field']): ParamField<P> => ({
  field,
  message: 'structure.dimensions.style',
  kind: 'select',
  default: '',
  options: [
    { value: '', message: 'structure.dimensions.ownStyle' },
    ...stylesOf(drawing).map(({ attrs: { name } }) => ({ value: name })),
  ],
})

export interface DimensionLook {
  styleId?: string
  dimensionInfo: StyleOverrides
  readAxis?: number
}

/** Sizes for a scale, with extension lines that begin so far from what is measured. */
export function lookOf(drawing: DbDrawing, styleName: string, ratio: number, originOffset: number): DimensionLook {
  const style = stylesOf(drawing).find(({ attrs }) => attrs.name === styleName)
  const allDim = style?.attrs.allDim ?? _VCH_ARCH.allDim
  const sizes = sizesOf(allDim, ratio)
  const dimensionInfo = {
    ...sizes,
    line: { extendLine: { ...sizes.line?.extendLine, originOffset: Math.max(originOffset, 0) } },
    arrow: { ...allDim?.arrow, ...sizes.arrow },
  }
  return { ...(style && { styleId: style.selId }), dimensionInfo }
}

/**
 * Texts stand beyond the line, seen from what is measured: several rows of them would run into a column. They are read
 * along an axis, in degrees.
 */
export function textsOutside({ dimensionInfo, ...look }: DimensionLook, away: Point, readAxis = 0): DimensionLook {
  // Letters stand upright there, or on their right side.
  const { x, y } = rotateVector(away, -toRadian(readAxis))
  const isUp = Math.abs(y) > Math.abs(x) * 1e-6 ? y > 0 : x < 0
  return {
    ...look,
    ...(readAxis && { readAxis }),
    dimensionInfo: { ...dimensionInfo, text: { ...dimensionInfo.text, vertical: isUp ? 'top' : 'bottom' } },
  }
}

/** For those that name no style. */
export const styleIn = (transaction: BatchRequestTransaction, styleId: string | undefined): string =>
  styleId ?? queueStructureDimensionStyle(transaction).selId
