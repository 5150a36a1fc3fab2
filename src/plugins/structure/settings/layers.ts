import type { LayerStandardItem } from '#common/protocol/standards.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { FindLayerByFunction } from '#database/core/drawing/drawingTypes.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { getLayerAttrs, type LayerValues, upsertLayerByAttrs } from '#database/layers/layers.ts'
import { findLayerIdByFunction as findArchLayer, type LayerTranslateKey } from '../../arch/shared/layers.ts'
import { MayjorConfig } from '../../arch/shared/names.ts'
import { type LayerFunc, LayerFuncEnum } from '../names.ts'
import { getStructureLayerStandard, STRUTURE_LAYER_STANDARD } from './settings.ts'

const { AXIS, COLU_HATCH, PILLAR, PUB_DIM, PUB_TEXT, WALL_HATCH, WALL_LINE } = LayerFuncEnum

/** What tools of architecture ask for when a structure is drawn with them. */
const funcNameMap: Readonly<Partial<Record<LayerTranslateKey, LayerFunc>>> = {
  AXIS,
  AXIS_DIMENSION: PUB_DIM,
  WALL_LINE,
  WALL_HATCH,
  PILLAR,
  PILLAR_HATCH: COLU_HATCH,
  DIMENSION: PUB_DIM,
  COORDINATION: PUB_DIM,
  LEAD_DIMENSION: PUB_DIM,
  ARROW_DIMENSION: PUB_DIM,
  INDEX_SYMBOL: PUB_DIM,
  SYMBOL: PUB_DIM,
  PUB_TEXT,
  PUB_TAB: PUB_TEXT,
}

function standardItem(type: string, drawing: DbDrawing): LayerStandardItem | undefined {
  const funcName = funcNameMap[type as LayerTranslateKey] ?? type
  const serves = (item: LayerStandardItem) => item.funcName === funcName
  // A stored standard may hold its identifier alone.
  return getStructureLayerStandard(drawing).properties.items?.find(serves) ?? STRUTURE_LAYER_STANDARD.find(serves)
}

/** The record of a new layer for a purpose. Its name is empty when no structure standard knows the purpose. */
export function getLayerAttrsByType(type: string, drawing: DbDrawing): LayerAttrs {
  const item: LayerValues = standardItem(type, drawing) ?? {}
  const { name = '', desc = '', color, lineType, lineweight, lineWeight } = item
  return getLayerAttrs(drawing, { name, desc, color, lineType, lineweight, lineWeight })
}

/** The layer for what a structure command draws, made in the transaction when the drawing lacks it. */
export const findLayerIdByFunction: FindLayerByFunction = (key, drawing, transaction, origin) => {
  if (origin !== undefined && origin !== MayjorConfig.STRUCTURE) return findArchLayer(key, drawing, transaction, origin)
  const attrs = getLayerAttrsByType(key, drawing)
  return attrs.name ? upsertLayerByAttrs(transaction, attrs) : findArchLayer(key, drawing, transaction)
}
