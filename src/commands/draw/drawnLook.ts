import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { dashesFor } from '#database/core/tables/lineTypes.ts'
import { newEntityAttrs } from '../framework/commitChanges.ts'
import { paperRatio } from './paperRatio.ts'

function dashScale(drawing: DbDrawing): { lineTypeScale?: number } {
  const lineTypeScale = dashesFor(drawing, paperRatio(drawing))
  return lineTypeScale === undefined ? {} : { lineTypeScale }
}

/** What lines and curves get from the drawing. Their dashes are seen once they have some, at its ratio. */
export const drawnLook = (drawing: DbDrawing) => ({
  ...drawing.defaultAttrsManager.getDefaultAttrs(),
  ...dashScale(drawing),
})

export const drawnAttrs = (drawing: DbDrawing) => ({ ...newEntityAttrs(drawing), ...dashScale(drawing) })
