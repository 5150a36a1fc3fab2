import { lastUsed } from '#commands/framework/lastUsed.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO, getUDO, setUDO } from '#database/core/tables/udo.ts'
import { getLayerId, type LayerTransaction } from '#database/layers/layers.ts'
import type { Redrawn } from '#database/styles/tables.ts'
import { entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { asyncToDrawingLayer } from '#plugins/shared/settings/settingLayers.ts'
import { diff, getUDOFullData } from '#plugins/shared/settings/settingsDiff.ts'
import { ElecObjectNameEnum } from '../names.ts'
import { isDbPlaneWiring } from '../objects/wires/planeWiring.ts'
import { dimToStr, getCustomedPropsBySetWireDimension } from '../objects/wires/props.ts'
import { defaultWireLayers, isLayerOf, type WireLayerAttrs, type WireSettingTable } from './wireLayers.ts'

const TYPE = ElecObjectNameEnum.WIRE_SETTING

/** What this browser keeps of wires for whoever draws in it, in any drawing. */
export const LocalWireSettingKeys = {
  checkedWireLayers: 'checkedWireLayers',
  currentWireLayerName: 'currentWireLayerName',
  wireSpecs: 'wireSpecs',
  wireTypes: 'wireTypes',
  wiringModes: 'wiringModes',
  wireConduits: 'wireConduits',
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

// ----- changing it -----

/** As the drawing has its layers now, whoever changed them. Line weights go from the setting to layers, never back. */
export function withLayersOf(drawing: DbDrawing, table: WireSettingTable): WireSettingTable {
  const layers = new Map(drawing.drawingLayers.map((layer) => [layer.name, layer]))
  for (const { attrs } of table.flat()) {
    const { color, lineType } = layers.get(attrs.name)?.attrs ?? {}
    if (color) attrs.color = color
    if (lineType) attrs.lineType = lineType
  }
  return table
}

/**
 * Stores what an edited table has of its own. In the same step the drawing's layers get their new look, and wires that
 * have the label of their layer the new one.
 */
export function setWireSettingDiff(drawing: DbDrawing, view: Redrawn | undefined, edited: WireSettingTable): void {
  const former = new Map(allWireLayers(drawing).map((layer) => [layer.name, dimToStr(layer.dimesion)]))
  const transaction = new BatchRequestTransaction(drawing, view)
  const setting = getUDO(drawing, TYPE)
  setting.updateProperties(() => diff(defaultWireLayers, edited))
  setUDO(setting, transaction)
  const layers = edited.flat().map(({ attrs }) => attrs)
  asyncToDrawingLayer(
    layers.map(({ name, lineWeight, ...look }) => ({
      ...{ ...look, layerName: name, lineWeight: lineWeight > 0 ? lineWeight / 100 : lineWeight },
    })),
    transaction,
  )
  const changed = new Map(
    layers.filter(({ name, dimesion }) => former.get(name) !== dimToStr(dimesion)).map((layer) => [layer.name, layer]),
  )
  for (const wire of changed.size ? entitiesOfType(drawing, ElecObjectNameEnum.PLANE_WIRING) : []) {
    const layer = isDbPlaneWiring(wire) && !wire.locked ? changed.get(wire.layer?.name ?? '') : undefined
    if (!layer || !isDbPlaneWiring(wire) || !wire.customedProps.wireFollowLayer) continue
    wire.write(getCustomedPropsBySetWireDimension(wire.customedProps, layer.dimesion, true))
    transaction.updateEntity(wire)
  }
  void transaction.commit()
}
