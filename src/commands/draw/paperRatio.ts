import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** Whether the user draws on a sheet, and not in the model. */
export const isOnSheet = ({ activeLayout }: DbDrawing): boolean => Boolean(activeLayout && !activeLayout.activeViewport)

/** How large a millimetre of the printed sheet is where the user draws now. On the sheet itself it is one. */
export const paperRatio = (drawing: DbDrawing): number =>
  isOnSheet(drawing) ? 1 : drawing.systemVariable.drawingRatio || 1

/** From here on a scale is the ratio at which a model is printed; letters on paper are never so much enlarged. */
const LEAST_RATIO = 10

/** Whether a style of this scale has the sizes that it names only once the model is printed. */
export const isForPrintedModel = ({ systemVariable }: DbDrawing, scale = 1): boolean =>
  scale === systemVariable.drawingRatio || scale >= LEAST_RATIO
