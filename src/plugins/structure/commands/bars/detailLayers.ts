import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LayerFuncEnum } from '../../names.ts'
import type { WallColumnLayers } from '../../settings/defaults.ts'
import { getLayerAttrsByType } from '../../settings/layers.ts'
import { getWallColLayerSetting, layerNames, setWallColLayerSetting } from '../../settings/settings.ts'

/** On which layers the details of columns have their parts. */
export type DetailLayers = WallColumnLayers['detailLayer']
export type DetailPart = keyof DetailLayers

const { DETAIL_HOOP_BARS, DETAIL_LONGTITUDINAL_BARS, PILLAR, WALL_LINE } = LayerFuncEnum
/** Our own tools draw on the layers of the standard, which may be called otherwise than usual. */
const ownLayers: Readonly<Record<DetailPart, readonly string[]>> = {
  wallColProfile: [PILLAR, WALL_LINE],
  verticalTendons: [DETAIL_LONGTITUDINAL_BARS],
  hoopTendons: [DETAIL_HOOP_BARS],
  table: [],
}

export function layersFor(
  part: DetailPart,
  drawing: DbDrawing,
  layers: DetailLayers = getWallColLayerSetting(drawing).properties.detailLayer,
): ReadonlySet<string> {
  const own = ownLayers[part].map((purpose) => getLayerAttrsByType(purpose, drawing).name as string)
  return new Set([...layerNames(layers[part]), ...own])
}

/** The fields of `layer` that there are, in place of those in `detailLayer`. */
export const restoreLayer = (layer: Partial<DetailLayers>, detailLayer: DetailLayers): DetailLayers => ({
  ...detailLayer,
  ...Object.fromEntries(Object.entries(layer).filter(([key, item]) => item && Object.hasOwn(detailLayer, key))),
})

/** In the step that takes over what the user has picked. The setting is one of its models. */
export function storeDetailLayers(transaction: BatchRequestTransaction, layers: DetailLayers): void {
  const setting = getWallColLayerSetting(transaction.drawing)
  setting.replaceAttrs({ ...setting.attrs, properties: { ...setting.properties, detailLayer: layers } })
  setWallColLayerSetting(setting, transaction)
}
