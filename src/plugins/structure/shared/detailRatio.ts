import { paperRatio } from '#commands/draw/paperRatio.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LEAST_RATIO } from '#database/styles/drawingRatio.ts'

/** For which the sizes of tables and labels are written down. */
export const USUAL_RATIO = 100

/** How large a millimetre of paper is beside columns. Drawings that don't say it are made for the usual scale. */
export function detailRatio(drawing: DbDrawing): number {
  const ratio = paperRatio(drawing)
  return ratio >= LEAST_RATIO ? ratio : USUAL_RATIO
}

/** By how much letters differ from those of the usual scale. */
export const letterScale = (drawing: DbDrawing): number => detailRatio(drawing) / USUAL_RATIO
