import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from './layers.ts'

/** The layer of axis nets. */
export const DOTE = 'DOTE'

export const doteLayer: Partial<LayerAttrs> = {
  name: DOTE,
  color: '10',
  lineType: DOTE,
  lineWeight: -3,
  visible: true,
  printing: true,
  isDefault: false,
  desc: '此图层的直线和弧认为是平面轴线',
  frozen: false,
  vpFrozen: false,
  locked: false,
  transparency: '0',
  isWireLayer: false,
}

const shapes = new Set(['line', 'arc', 'circle'])

/** Lines, arcs and circles are axes by their layer: that of nets, or the one that the drawing's standard has for axes. */
export function axisTest(drawing: DbDrawing): (entity: DbEntity) => boolean {
  const names = new Set([DOTE, getLayerAttrsByType(LayerTranslateKeyEnum.AXIS, drawing).name])
  return (entity) => shapes.has(entity.typeName) && names.has(entity.layer?.name ?? '')
}
