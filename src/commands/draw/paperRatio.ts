import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** How large a millimetre of the printed sheet is where the user draws now. On the sheet itself it is one. */
export function paperRatio(drawing: DbDrawing): number {
  const { activeLayout, systemVariable } = drawing
  const isOnSheet = activeLayout && !activeLayout.activeViewport
  return isOnSheet ? 1 : systemVariable.drawingRatio || 1
}
