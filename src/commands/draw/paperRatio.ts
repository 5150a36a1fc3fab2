import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbViewport } from '#database/entities/viewport/viewport.ts'
import { LEAST_RATIO } from '#database/styles/drawingRatio.ts'

/** Whether the user draws on a sheet, and not in the model. */
export const isOnSheet = ({ activeLayout }: DbDrawing): boolean => Boolean(activeLayout && !activeLayout.activeViewport)

/**
 * How large a millimetre of the printed sheet is where the user draws now. On the sheet itself it is one, and in a viewport
 * the scale of that counts.
 */
export function paperRatio({ activeLayout, systemVariable }: DbDrawing): number {
  const viewport = activeLayout?.activeViewport
  if (viewport instanceof DbViewport) return viewport.ratio
  return activeLayout ? 1 : systemVariable.drawingRatio || 1
}

/** Whether a style of this scale has the sizes that it names only once the model is printed. */
export const isForPrintedModel = ({ systemVariable }: DbDrawing, scale = 1): boolean =>
  scale === systemVariable.drawingRatio || scale >= LEAST_RATIO
