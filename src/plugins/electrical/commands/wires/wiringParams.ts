import type { ParamField } from '#common/program/paramFields.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { ConnectionType, type WireProps, WiringPosition } from '../../objects/wires/props.ts'
import type { WireLayerAttrs } from '../../settings/wireLayers.ts'
import { loopNumberField } from '../../settings/dimensionFields.ts'
import { getWireSetting } from '../../settings/wireSetting.ts'

export interface WiringParams extends Required<Pick<WireProps, 'loopNumber' | 'wiringPosition' | 'connectionType'>> {
  /** The list whose layers are offered: "1", "2" or "3". */
  wiringCategory: string
  /** The layer by its name. */
  wireLayer: string
  /** The loop number that the layer had when it was chosen. */
  layerLoop?: string
}

const options = (values: readonly number[], name: string) =>
  values.map((value) => ({ value, message: `electrical.${name}.${value}` }))

export const wiringCategories = ['1', '2', '3'].map((value) => ({ value, message: `electrical.wires.kind.${value}` }))

export const wiringFields: readonly ParamField<WiringParams>[] = [
  {
    ...{ field: 'wiringCategory', message: 'electrical.wires.kind', kind: 'select', default: '1' },
    options: wiringCategories,
  },
  { field: 'wireLayer', message: 'electrical.wires.layer', kind: 'wireLayer', default: '' },
  { ...loopNumberField, default: 'WL1' },
  {
    ...{ field: 'wiringPosition', message: 'electrical.wiringPosition', kind: 'select', default: WiringPosition.over },
    options: options(Object.values(WiringPosition), 'wiringPosition'),
  },
  {
    ...{ field: 'connectionType', message: 'electrical.connectionType', kind: 'select' },
    ...{ default: ConnectionType.atDevices, options: options([1, 0], 'connectionType') },
  },
]

/** The layers that are offered in a list, with the present one whether it is offered or not. */
export function offeredLayers(drawing: DbDrawing, { wiringCategory, wireLayer }: WiringParams): WireLayerAttrs[] {
  const rows = getWireSetting(drawing)[Number(wiringCategory) - 1] ?? []
  return rows.map(({ attrs }) => attrs).filter(({ checked, name }) => checked || name === wireLayer)
}

export function categoryOf(layer: string, drawing: DbDrawing): string {
  const at = getWireSetting(drawing).findIndex((rows) => rows.some(({ attrs }) => attrs.name === layer))
  return String(Math.max(0, at) + 1)
}

/** What else changes with a value: another list begins with its first layer, and a layer has its loop number. */
export function withFollowing(params: WiringParams, changes: Partial<WiringParams>, drawing: DbDrawing): WiringParams {
  const next = { ...params, ...changes }
  if (next.wiringCategory !== params.wiringCategory && !changes.wireLayer)
    next.wireLayer = offeredLayers(drawing, { ...next, wireLayer: '' })[0]?.name ?? next.wireLayer
  if (next.wireLayer === params.wireLayer) return next
  const layer = getWireSetting(drawing)
    .flat()
    .find(({ attrs }) => attrs.name === next.wireLayer)
  const layerLoop = layer?.attrs.loopNumber
  return { ...next, loopNumber: changes.loopNumber ?? layerLoop ?? next.loopNumber, layerLoop }
}

/** The layer after the present one, or before it, round the list. */
export function nextLayer(params: WiringParams, step: 1 | -1, drawing: DbDrawing): string {
  const names = offeredLayers(drawing, params).map(({ name }) => name)
  const at = names.indexOf(params.wireLayer)
  return at < 0 ? params.wireLayer : names[(at + step + names.length) % names.length]
}
