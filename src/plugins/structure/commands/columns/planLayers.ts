import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { type LayerFunc, LayerFuncEnum } from '../../names.ts'
import type { WallColumnLayers } from '../../settings/defaults.ts'
import { getLayerAttrsByType } from '../../settings/layers.ts'
import { getWallColLayerSetting, layerNames } from '../../settings/settings.ts'

type PlanPart = keyof WallColumnLayers['floorPlanLayer']

const { PILLAR, PUB_DIM, PUB_TEXT, WALL_LINE } = LayerFuncEnum
/** Our own tools draw on the layers of the standard, which may be called otherwise than usual. */
const ownLayers: Readonly<Record<PlanPart, readonly LayerFunc[]>> = {
  wallNumber: [PUB_TEXT],
  wallLead: [PUB_TEXT, PUB_DIM],
  wallOutline: [PILLAR, WALL_LINE],
  wallLine: [WALL_LINE],
  columnLine: [PILLAR],
}

/** The layers on which plans have a part of their wall columns. */
export function planLayers(drawing: DbDrawing, part: PlanPart): string[] {
  const own = ownLayers[part].map((purpose) => getLayerAttrsByType(purpose, drawing).name as string)
  const { floorPlanLayer } = getWallColLayerSetting(drawing).properties
  return [...new Set([...layerNames(floorPlanLayer[part]), ...own])]
}

/** Where a plan has the numbers of its columns, with what leads to them. */
export const numberLayers = (drawing: DbDrawing) => ({
  numberLayers: planLayers(drawing, 'wallNumber'),
  leaderLayers: planLayers(drawing, 'wallLead'),
  outlineLayers: planLayers(drawing, 'wallOutline'),
})
