import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { newEntityAttrs } from '../framework/commitChanges.ts'
import { paperRatio } from './paperRatio.ts'

/** Line types are written down for paper, and with long dashes: a quarter of them suits a plan. */
const DASHES = 0.25

/** Whoever has set a scale for all line types of the drawing wants no other one for single objects. */
function dashScale(drawing: DbDrawing): { lineTypeScale?: number } {
  const { ltscale = 1 } = drawing.systemVariable
  return ltscale === 1 ? { lineTypeScale: DASHES * paperRatio(drawing) } : {}
}

/** What lines and curves get from the drawing. Their dashes are seen once they have some, at its ratio. */
export const drawnLook = (drawing: DbDrawing) => ({
  ...drawing.defaultAttrsManager.getDefaultAttrs(),
  ...dashScale(drawing),
})

export const drawnAttrs = (drawing: DbDrawing) => ({ ...newEntityAttrs(drawing), ...dashScale(drawing) })
