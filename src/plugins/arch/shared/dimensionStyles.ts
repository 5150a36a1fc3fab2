/*
 * Derives a style's settings from the drawing's current one, overriding colours, arrowheads, scale
 * and text movement.
 */
import { objectReplaceForRead } from '#common/objects.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DimensionStyleAttrs } from '#database/entities/dimension/dimensionStyle.ts'
import { findCurrentDimensionStyle } from '#database/styles/dimensionStyles.ts'

/** The style in which disciplines write radii ("RADIA") and diameters ("DIAME") at a scale; the caller creates it. */
export function makeNewDimensionStyleConfigs(
  drawing: DbDrawing,
  ratio: number,
  type: string,
): Pick<DimensionStyleAttrs, 'name' | 'standard' | 'current' | 'allDim'> {
  // Works on a deep copy, which keeps the overrides away from the current style's own record;
  // without a current style it starts from an empty object.
  const current = structuredClone(findCurrentDimensionStyle(drawing)?.attrs.allDim ?? {})
  const allDim = objectReplaceForRead(current, {
    line: { dimensionLine: { color: '3' } },
    fit: { dimScale: ratio, dimtmove: type === 'DIAME' ? 2 : 0 },
    arrow: { first: 'closedFilled', second: 'closedFilled', size: 4 },
    text: { textColor: '7' },
  })
  // Type and scale make the name: 'DIAME' at 100 gives MAJOR_DIAME_100, with dimtmove 2.
  return { name: `MAJOR_${type}_${ratio}`, standard: false, current: false, allDim }
}
