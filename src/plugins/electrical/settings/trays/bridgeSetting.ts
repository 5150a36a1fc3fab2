import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO } from '#database/core/tables/udo.ts'
import { getLayerId, type LayerTransaction, type LayerValues, upsertLayerByAttrs } from '#database/layers/layers.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/** A system of trays with its layer. */
export interface BridgeSystem {
  system: string
  layerName: string
  /** The layer that it drives, once the drawing has one. */
  layerId?: string
  color: string
  lineType: string
}

/** How the trays of a system are filled. */
export interface BridgeFill {
  patternName: string
  /** On paper. */
  patternScale: number
  /** Degrees. */
  patternAngle: number
}
export interface BridgeHatchSetting {
  showHatch: boolean
  /** In the order of the systems; the last one is for all others. */
  hatchData: readonly BridgeFill[]
}

const row = (system: string, color: string): BridgeSystem => ({
  ...{ system, layerName: `TRAY-${system}`, color, lineType: 'Continuous' },
})
const systems: readonly BridgeSystem[] = [
  row('强电', '1'),
  row('照明', '2'),
  row('动力', '30'),
  row('弱电', '3'),
  row('通信', '4'),
  row('消防', '230'),
  row('安防', '200'),
  row('控制', '140'),
]
/** The names of the systems, as trays store them. */
export const bridgeSystems: readonly string[] = systems.map(({ system }) => system)

const OTHERS = 8
const fill = (patternName: string, patternAngle = 0, patternScale = 0.5): BridgeFill => ({
  ...{ patternName, patternScale, patternAngle },
})
const usualFills: readonly BridgeFill[] = [
  fill('ANSI31'),
  fill('ANSI31', 90),
  fill('ANSI37'),
  fill('DOTS'),
  fill('LINE'),
  fill('ANSI32', 0, 0.3),
  fill('DASH'),
  fill('LINE', 90),
  fill('ANSI31', 15, 1),
]

/** Where the fills lie, so that one layer hides them all. */
const fillLayer: LayerValues = {
  name: 'TRAY-填充',
  color: '8',
  lineType: 'Continuous',
  lineWeight: 5,
  desc: '桥架填充',
}
export const fillLayerId = (transaction: LayerTransaction): string | undefined =>
  upsertLayerByAttrs(transaction, fillLayer)

const stored = (drawing: DbDrawing) => findUDO(drawing, ElecObjectNameEnum.BRIDGED_SETTING)?.properties

/** The systems with their layers as these are now, whoever has changed them. They may be written into. */
export function getBridgeSetting(drawing: DbDrawing): BridgeSystem[] {
  const rows: readonly BridgeSystem[] = stored(drawing)?.settingInfo ?? systems
  const layers = drawing.drawingLayers.filter((layer) => !layer.isDestroyed())
  return rows.map((one) => {
    const layer = layers.find(({ selId }) => selId === one.layerId) ?? layers.find(({ name }) => name === one.layerName)
    if (!layer) return { ...one }
    const { color = one.color, lineType = one.lineType } = layer.attrs
    return { ...one, layerId: layer.selId, layerName: layer.name, color, lineType }
  })
}

export const getBridgeHatchSetting = (drawing: DbDrawing): BridgeHatchSetting => ({
  showHatch: stored(drawing)?.showHatch ?? true,
  hatchData: stored(drawing)?.hatchData ?? usualFills,
})

export function getBridgeHatchSettingItemBySystem(
  system: string,
  drawing: DbDrawing,
): { hatchVisible: boolean; hatchData: BridgeFill } {
  const { showHatch, hatchData } = getBridgeHatchSetting(drawing)
  const place = (stored(drawing)?.settingInfo ?? systems).findIndex((one: BridgeSystem) => one.system === system)
  return { hatchVisible: showHatch, hatchData: hatchData[place < 0 ? OTHERS : place] ?? hatchData[OTHERS] }
}

/** The layer of a system, which the drawing may not have yet. */
export function bridgeLayer(system: string, drawing: DbDrawing): LayerValues & { name: string } {
  const {
    layerName: name,
    color,
    lineType,
  } = getBridgeSetting(drawing).find((one) => one.system === system) ?? row(system, '7')
  return { name, color, lineType, lineWeight: -3, desc: system }
}
export const bridgeLayerId = (system: string, transaction: LayerTransaction): string | undefined =>
  getLayerId(transaction.drawing, bridgeLayer(system, transaction.drawing), transaction)
