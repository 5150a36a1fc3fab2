import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import { getLayerId, type LayerTransaction } from '#database/layers/layers.ts'
import { paperIn } from '#plugins/shared/placing/scaleIn.ts'
import { LayerCategory, type LayerCategoryName } from '../../names.ts'
import { getAirDuctSetting, getPipelineLayer } from '../../settings/ductSetting.ts'
import { isShowHvacPipeWidth } from '../../settings/pipelineSetting.ts'

/** The layer of a part of an air system, as the drawing's setting has it. */
export const ductLayer = (system: string, category: LayerCategoryName, drawing: DbDrawing): LayerAttrs =>
  getPipelineLayer(system, category, drawing) as LayerAttrs

/** How wide the lines on a layer are drawn; 0 while widths aren't shown. */
export function getLineWidthByLayerFormDuctSetting(
  layerId: string | undefined,
  system: string | undefined,
  drawing: DbDrawing,
  parentId?: string,
): number {
  const name =
    isShowHvacPipeWidth(drawing) && layerId ? (drawing.getObject(layerId) as DbLayer | undefined)?.name : undefined
  if (!name) return 0
  const groups = getAirDuctSetting(drawing).systemLayers.filter(({ category }) => !system || category === system)
  const layer = groups.flatMap(({ layers }) => layers).find(({ layerName }) => layerName === name)
  return (layer?.lineWeight ?? 0) * paperIn(parentId, drawing)
}

/** The layers of a new duct or fitting. A drawing without them gets them in the same step. */
export function ductLayerIds(
  system: string,
  own: typeof LayerCategory.side | typeof LayerCategory.airDuct,
  transaction: LayerTransaction,
): { layerId?: string; midLineLayerId?: string; endLineLayerId?: string } {
  const { drawing } = transaction
  const idOf = (category: LayerCategoryName) => getLayerId(drawing, ductLayer(system, category, drawing), transaction)
  return {
    layerId: idOf(own),
    midLineLayerId: idOf(LayerCategory.mid),
    endLineLayerId: idOf(LayerCategory.end),
  }
}

export const onLayer = (layerId: string | undefined, strokes: readonly TemplateRecord[]): TemplateRecord[] =>
  strokes.map((stroke) => ({ ...stroke, ...(layerId && { layerId }) }))

/** Of the usual line type, so that a long one is 8 mm on paper: between two fittings there are several. */
const CENTRE_DASHES = 0.25
/** Lines and arcs along the middle; `parentId` is where they lie. */
export function centreLines(
  layerId: string | undefined,
  strokes: readonly TemplateRecord[],
  drawing: DbDrawing,
  parentId?: string,
): TemplateRecord[] {
  const lineTypeScale = (CENTRE_DASHES * paperIn(parentId, drawing)) / (drawing.systemVariable.ltscale || 1)
  return onLayer(layerId, strokes).map((stroke) => ({ ...stroke, lineTypeScale }))
}

/** Lines and arcs as polylines, which are as wide as the drawing shows their layer; `parentId` is where they lie. */
export const toPlLine = (
  strokes: readonly TemplateRecord[],
  layerId: string | undefined,
  system: string | undefined,
  drawing: DbDrawing,
  parentId?: string,
): TemplateRecord[] =>
  strokes.map(({ typeName: type, x1, y1, x2, y2, start, end, radius, isLargeArc, isSweep, ...look }) => {
    const width = getLineWidthByLayerFormDuctSetting(look.layerId ?? layerId, system, drawing, parentId)
    const widths = { startWidth: width, endWidth: width }
    const item =
      type === ObjectNameEnum.Line
        ? { type, startPoint: { x: x1, y: y1 }, endPoint: { x: x2, y: y2 }, ...widths }
        : { type, startPoint: start, endPoint: end, radius, isLargeArc, isSweep, ...widths }
    return { ...look, typeName: ObjectNameEnum.PolylinePlus, closed: false, dataArray: [item] }
  })
