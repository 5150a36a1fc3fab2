import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** Whether the user draws on a sheet, and not in the model. */
export const isOnSheet = ({ activeLayout }: DbDrawing): boolean => Boolean(activeLayout && !activeLayout.activeViewport)

/** How large a millimetre of the printed sheet is where the user draws now. On the sheet itself it is one. */
export const paperRatio = (drawing: DbDrawing): number =>
  isOnSheet(drawing) ? 1 : drawing.systemVariable.drawingRatio || 1
