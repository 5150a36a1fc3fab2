import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO } from '#database/core/tables/udo.ts'
import { getLayerId, type LayerTransaction } from '#database/layers/layers.ts'
import { getUDOFullData } from '#plugins/shared/settings/settingsDiff.ts'
import { ElecObjectNameEnum } from '../names.ts'
import { defaultWireLayers, isLayerOf, type WireLayerAttrs, type WireSettingTable } from './wireLayers.ts'

const TYPE = ElecObjectNameEnum.WIRE_SETTING

/** What this browser keeps of wires for whoever draws in it, in any drawing. */
export const LocalWireSettingKeys = {
  checkedWireLayers: 'checkedWireLayers',
  currentWireLayerName: 'currentWireLayerName',
  wireSpecs: 'wireSpecs',
  wireTypes: 'wireTypes',
  wiringModes: 'wiringModes',
  wireLayPositions: 'wireLayPositions',
  wireLoopNumbers: 'wireLoopNumbers',
  wireDimesions: 'wireDimesions',
  isFollowLayer: 'isFollowLayer',
} as const

/** The drawing's table as a copy, which a dialog may write into. */
export const getWireSettingFullData = (drawing: DbDrawing): WireSettingTable =>
  getUDOFullData(drawing, defaultWireLayers, TYPE)

/** What is in force in a drawing. Nobody writes into it. */
export function getWireSetting(drawing: DbDrawing): Readonly<WireSettingTable> {
  const stored = findUDO(drawing, TYPE)
  if (!stored) return defaultWireLayers
  const known = stored.getCache<{ from: object; full: WireSettingTable }>('full')
  if (known?.from === stored.properties) return known.full
  const full = getWireSettingFullData(drawing)
  stored.setCache('full', { from: stored.properties, full })
  return full
}

export const allWireLayers = (drawing: DbDrawing): WireLayerAttrs[] =>
  getWireSetting(drawing)
    .flat()
    .map(({ attrs }) => attrs)

/** The layer on which wires are drawn at present. Only its name is kept: the rest is each drawing's own. */
export function currentWireLayer(drawing: DbDrawing): WireLayerAttrs {
  const layers = allWireLayers(drawing)
  const name = lastUsed.get<string>(LocalWireSettingKeys.currentWireLayerName, '')
  return layers.find((layer) => layer.name === name) ?? layers[0]
}
export const setCurrentWireLayer = (name: string): void => lastUsed.set(LocalWireSettingKeys.currentWireLayerName, name)

/** Of a category such as "照明"; what is none is "其他". */
export function wireLayerOf(category: string, drawing: DbDrawing): WireLayerAttrs {
  const rows = getWireSetting(drawing).flat()
  const row = rows.find((one) => isLayerOf(one, category)) ?? rows.find((one) => isLayerOf(one, '其他')) ?? rows[0]
  return row.attrs
}

/** The drawing's layer for such a row; it is made in the transaction when it is missing. */
export const wireLayerId = (
  { name, color, lineType, lineWeight, desc }: WireLayerAttrs,
  transaction: LayerTransaction,
): string | undefined => getLayerId(transaction.drawing, { name, color, lineType, lineWeight, desc }, transaction)

export interface WireLayerInfo {
  wirelayerAttr: WireLayerAttrs
  dimesion: WireLayerAttrs['dimesion']
  wireLayerId: string | undefined
}

/** All that whoever lays wires of a category needs to know. */
export function getWirelayerAttr(category: string, drawing: DbDrawing, transaction: LayerTransaction): WireLayerInfo {
  const wirelayerAttr = wireLayerOf(category, drawing)
  return { wirelayerAttr, dimesion: wirelayerAttr.dimesion, wireLayerId: wireLayerId(wirelayerAttr, transaction) }
}

/** Whether new wires have the label of their layer, and follow when it changes. */
export const followsLayer = (): boolean => lastUsed.get<boolean>(LocalWireSettingKeys.isFollowLayer, true)
