import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** Of the model. */
export const SCALE = 100

/** What has a size on paper is drawn so many times as large in the model, which is taken to be printed at 1:100. */
export const scaleIn = (parentId: string | undefined, { layouts }: DbDrawing): number =>
  layouts.some(({ selId }) => selId === parentId) ? 1 : SCALE

/** How large a millimetre of paper is there: what letters and widths of lines go by. */
export const paperIn = (parentId: string | undefined, { layouts, systemVariable }: DbDrawing): number =>
  layouts.some(({ selId }) => selId === parentId) ? 1 : systemVariable.drawingRatio || SCALE
