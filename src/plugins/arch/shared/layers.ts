import { disciplineNamed, disciplines } from '#common/disciplines.ts'
import { architectureStandard } from '#common/layerStandards/architecture.ts'
import { electricalStandard } from '#common/layerStandards/electrical.ts'
import { hvacStandard } from '#common/layerStandards/hvac.ts'
import { waterStandard } from '#common/layerStandards/water.ts'
import type { LayerStandardItem } from '#common/protocol/standards.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { FindLayerByFunction } from '#database/core/drawing/drawingTypes.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import { getLayerAttrs, type LayerTransaction, upsertLayerByAttrs } from '#database/layers/layers.ts'
import { layerStandardManager } from '#database/layers/standards.ts'
import { MayjorConfig } from './names.ts'

/** What architecture layers are for. A drawing's layer standard names the layer of each, else the list below does. */
export const LayerTranslateKeyEnum = {
  AXIS: 'AXIS',
  AXIS_DIMENSION: 'AXIS_DIMENSION',
  WALL_LINE: 'WALL_LINE',
  WALL_HATCH: 'WALL_HATCH',
  CURTWALL: 'CURTWALL',
  PILLAR: 'PILLAR',
  PILLAR_HATCH: 'PILLAR_HATCH',
  DOOR: 'DOOR',
  WINDOW: 'WINDOW',
  ELEVATOR: 'ELEVATOR',
  STAIR: 'STAIR',
  LVTRY: 'LVTRY',
  RAIN_WATER_PIPE: 'RAIN_WATER_PIPE',
  BUILDING_SECTION_SURFACE: 'BUILDING_SECTION_SURFACE',
  BUILDING_SECTION_FLOOR: 'BUILDING_SECTION_FLOOR',
  BUILDING_SECTION_STAIRCASE: 'BUILDING_SECTION_STAIRCASE',
  BUILDING_STANDING_STAIRCASE: 'BUILDING_STANDING_STAIRCASE',
  BUILDING_STANDING_RAILING: 'BUILDING_STANDING_RAILING',
  BUILDING_STANDING_HANDRAILS: 'BUILDING_STANDING_HANDRAILS',
  DIMENSION: 'DIMENSION',
  COORDINATION: 'COORDINATION',
  LEAD_DIMENSION: 'LEAD_DIMENSION',
  ARROW_DIMENSION: 'ARROW_DIMENSION',
  INDEX_SYMBOL: 'INDEX_SYMBOL',
  SYMBOL: 'SYMBOL',
  CLOUD_LINE: 'CLOUD_LINE',
  PUB_TEXT: 'PUB_TEXT',
  PUB_TAB: 'PUB_TAB',
  PARKING_SPACE: 'PARKING_SPACE',
  PARKING_SIGN: 'PARKING_SIGN',
  ARCH_AREA_TABLE: 'ARCH_AREA_TABLE',
} as const
export type LayerTranslateKey = keyof typeof LayerTranslateKeyEnum

/** The layers of a drawing without a standard of its own; every server offers the same list. */
export const T_ARCH_LAYER_STANDARD: readonly LayerStandardItem[] = architectureStandard.items

const ARCH_PREFIX = disciplines.arch.layerPrefix
const prefixOf = (major = ''): string => disciplineNamed(major)?.layerPrefix ?? ARCH_PREFIX
const { wsd, hvac, electrical } = disciplines

/** A layer has the same end of its name in every discipline. */
const tailOf = ({ name }: LayerStandardItem): string => name.slice(ARCH_PREFIX.length)
export const KeyTailMap: ReadonlyMap<string, string> = new Map(
  T_ARCH_LAYER_STANDARD.map((item) => [item.funcName, tailOf(item)]),
)
export const LayerTailEnum = { DIM: 'DIM', TEXT: 'TEXT', SYMBOL: 'SYMBOL', TABLE: 'TABLE' } as const

const ownLayers = [waterStandard, hvacStandard, electricalStandard].flatMap(({ items }) => items)
const borrowedLayers = [wsd, hvac, electrical].flatMap(({ layerPrefix }) =>
  T_ARCH_LAYER_STANDARD.map((item) => ({ ...item, name: layerPrefix + tailOf(item) })),
)
/** Layers of all disciplines by name. Where one has no layer of its own for a purpose, it is that of architecture. */
export const layerListAttr: ReadonlyMap<string, LayerStandardItem> = new Map(
  [...T_ARCH_LAYER_STANDARD, ...borrowedLayers, ...ownLayers].map((item) => [item.name, item]),
)

const serving = (items: readonly LayerStandardItem[] | undefined, key: string) =>
  items?.find(({ funcName }) => funcName === key)

/** The record of a new layer for a purpose. Its name is empty when no standard knows the purpose. */
export function getLayerAttrsByType(type: string, drawing: DbDrawing): LayerAttrs {
  const item = serving(drawing.layerStandards.current?.items, type) ?? serving(T_ARCH_LAYER_STANDARD, type)
  const { name = '', color, lineType, lineweight, desc = '' } = item ?? {}
  const { lineWeight = lineweight } = (item ?? {}) as Partial<LayerAttrs>
  return getLayerAttrs(drawing, { name, color, lineType, lineWeight, desc })
}

/** Storeys are drawn for counting: their outlines run along the axes of the walls, and nobody wants them on paper. */
export const storeyLayer = {
  name: `${ARCH_PREFIX}STOREY`,
  color: '7',
  lineType: 'Continuous',
  desc: '楼层',
  printing: false,
}

/** For the preview of a running command. Nothing is sent: what is committed on the layer creates it. */
export function createPreviewLayerByFunction(functionKey: string, drawing: DbDrawing): DbLayer {
  const attrs = getLayerAttrsByType(functionKey, drawing)
  const known = [...drawing.layers, ...drawing.layerMap.values()].find(({ name }) => name === attrs.name)
  if (known) return known
  const layer = drawing.createLayer(attrs)
  drawing.layerMap.set(layer.selId, layer)
  return layer
}

/** The layer of a discipline by the end of its name; empty when there is no such layer. */
export function getLayerIdFromMajor(transaction: LayerTransaction, major: string | undefined, tail: string): string {
  const own = layerStandardManager.dispatcherOf(transaction.drawing, major)
  const key = own && [...KeyTailMap].find(([, end]) => end === tail)?.[0]
  if (key) return own.findLayerIdByFunction(key, transaction.drawing, transaction, major) ?? ''
  const item = layerListAttr.get(prefixOf(major) + tail)
  return (item && upsertLayerByAttrs(transaction, item)) ?? ''
}

const isForeign = (origin: string | undefined) => origin !== undefined && origin !== MayjorConfig.ARCH

/** What the layer for a purpose is called, whether the drawing has it or not. */
export function layerNameFor(key: LayerTranslateKey, drawing: DbDrawing, origin?: string): string {
  const own = layerStandardManager.dispatcherOf(drawing, origin)?.getLayerAttrsByType?.(key, drawing)
  const { name } = getLayerAttrsByType(key, drawing)
  if (own?.name) return own.name
  return isForeign(origin) || !name ? prefixOf(origin) + (KeyTailMap.get(key) ?? key) : name
}

/**
 * The layer for what an architecture command draws, made in the transaction when it is missing. On behalf of another
 * discipline it is that discipline's, whatever the drawing's standard says; one with a standard of its own is asked.
 */
export const findLayerIdByFunction: FindLayerByFunction = (key, drawing, transaction, origin): string => {
  const own = layerStandardManager.dispatcherOf(drawing, origin)
  if (own) return own.findLayerIdByFunction(key, drawing, transaction, origin) ?? ''
  const attrs = getLayerAttrsByType(key, drawing)
  if (isForeign(origin) || !attrs.name) return getLayerIdFromMajor(transaction, origin, KeyTailMap.get(key) ?? key)
  return upsertLayerByAttrs(transaction, attrs) ?? ''
}
