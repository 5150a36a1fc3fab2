import type { ParamsJig } from '#commands/framework/panels/paramsJig.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { LayerFuncEnum } from '../../names.ts'
import type { WallColumnLayers } from '../../settings/defaults.ts'
import { getLayerAttrsByType } from '../../settings/layers.ts'
import { getWallColLayerSetting, layerNames, setWallColLayerSetting } from '../../settings/settings.ts'
import { layersField } from '../../shared/layersField.ts'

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
  layers: DetailLayers = detailLayersOf(drawing),
): ReadonlySet<string> {
  const own = ownLayers[part].map((purpose) => getLayerAttrsByType(purpose, drawing).name as string)
  return new Set([...layerNames(layers[part]), ...own])
}

const detailLayersOf = (drawing: DbDrawing): DetailLayers => getWallColLayerSetting(drawing).properties.detailLayer

// ----- panels in which the user changes them -----

export type LayerParams<K extends DetailPart = DetailPart> = Record<K, string>

export const detailLayerFields = <K extends DetailPart, P extends LayerParams<K>>(
  jig: ParamsJig<P>,
  parts: readonly K[],
) =>
  parts.map((part) => layersField(jig, part as string as Extract<keyof P, string>, detailLayersOf(jig.drawing)[part]))

/** Panels begin with the layers of the drawing, not with those that were used last in another one. */
export function withDetailLayers<A extends object>(attrs: A, drawing: DbDrawing): A {
  const values = Object.entries(detailLayersOf(drawing)).map(([part, { value }]) => [part, value])
  const shownLayers = Object.fromEntries(values)
  return { ...attrs, params: { ...shownLayers, ...(attrs as { params?: object }).params, shownLayers } }
}

/** The fields of `layer` that there are, in place of those in `detailLayer`. */
export const restoreLayer = (layer: Partial<DetailLayers>, detailLayer: DetailLayers): DetailLayers => ({
  ...detailLayer,
  ...Object.fromEntries(Object.entries(layer).filter(([key, item]) => item && Object.hasOwn(detailLayer, key))),
})

interface ShownLayers {
  /** With which the panel began. */
  shownLayers?: Readonly<Record<string, string>>
}

/** The layers with what the panel says of them. */
export function layersFrom(params: Partial<LayerParams> & ShownLayers, drawing: DbDrawing): DetailLayers {
  const layers = detailLayersOf(drawing)
  const said = Object.entries(layers).flatMap(([key, item]) => {
    const value = params[key as DetailPart]
    // A colleague may have stored other layers while the panel is open.
    const shown = params.shownLayers?.[key] ?? item.value
    return value === undefined || value === shown ? [] : [[key, { ...item, value }]]
  })
  return said.length ? restoreLayer(Object.fromEntries(said), layers) : layers
}

/** The models of a step that takes them over: none when the user has changed nothing. */
export const settingToChange = (layers: DetailLayers, drawing: DbDrawing) =>
  layers === detailLayersOf(drawing) ? [] : [getWallColLayerSetting(drawing)]

export function storeDetailLayers(transaction: BatchRequestTransaction, layers: DetailLayers): void {
  for (const setting of settingToChange(layers, transaction.drawing)) {
    setting.replaceAttrs({ ...setting.attrs, properties: { ...setting.properties, detailLayer: layers } })
    setWallColLayerSetting(setting, transaction)
  }
}
