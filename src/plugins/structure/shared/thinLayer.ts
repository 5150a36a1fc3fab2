import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { getLayerAttrsByType } from '../../arch/shared/layers.ts'

const THIN = 'THIN'

/** The layer of thin lines beside what is drawn: breaks, and dimensions in details. */
export const thinLayer = (drawing: DbDrawing): LayerAttrs => ({
  ...getLayerAttrsByType(THIN, drawing),
  ...{ name: THIN, desc: '细线符号' },
})
