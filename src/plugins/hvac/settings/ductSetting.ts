import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO, getUDO, setUDO } from '#database/core/tables/udo.ts'
import { getLayerId, type LayerTransaction, type LayerValues } from '#database/layers/layers.ts'
import type { Redrawn } from '#database/styles/tables.ts'
import { asyncToDrawingLayer } from '../../shared/settings/settingLayers.ts'
import { diff, getUDOFullData, keptFullData } from '../../shared/settings/settingsDiff.ts'
import { HvacType } from '../names.ts'
import { DEFAULT_AIR_DUCT_SETTING, type DuctLayer, type DuctSetting } from './defaults.ts'
import { drawnTypes } from './settingObjects.ts'

const TYPE = HvacType.AIR_DUCT_SETTING

/** What is in force in a drawing. Nobody writes into it. */
export const getAirDuctSetting = (drawing: DbDrawing): Readonly<DuctSetting> =>
  keptFullData(drawing, DEFAULT_AIR_DUCT_SETTING, TYPE)

/** The same, or one branch of it, as a copy that a dialog may write into. */
export function getAirDuctSettingByKey(drawing: DbDrawing): DuctSetting
export function getAirDuctSettingByKey<K extends keyof DuctSetting>(drawing: DbDrawing, key: K): DuctSetting[K]
export function getAirDuctSettingByKey(drawing: DbDrawing, key?: keyof DuctSetting): unknown {
  return getUDOFullData(drawing, DEFAULT_AIR_DUCT_SETTING, TYPE, key)
}

const isSignedIn = () => Boolean(DbUser.instance.account) && !DbUser.instance.isAnonymous

/**
 * Stores one branch of the setting, or several at once without a key. The drawing's layers take their new look in the
 * same step, and the user's next drawings begin like this one.
 */
export function setAirDuctSettingDiff<K extends keyof DuctSetting>(
  drawing: DbDrawing,
  view: Redrawn | undefined,
  key: K | undefined,
  value: K extends keyof DuctSetting ? DuctSetting[K] | Partial<DuctSetting> : Partial<DuctSetting>,
): void {
  const changes = (key ? { [key]: value } : value) as Partial<DuctSetting>
  const transaction = new BatchRequestTransaction(drawing, view)
  const setting = getUDO(drawing, TYPE)
  const next = { ...getAirDuctSettingByKey(drawing), ...changes }
  setting.updateProperties(() => diff(DEFAULT_AIR_DUCT_SETTING, next, 'lineTypePreview'))
  setUDO(setting, transaction)
  if (changes.systemLayers)
    asyncToDrawingLayer(
      next.systemLayers.flatMap(({ layers }) => layers.map(lookOf)),
      transaction,
    )
  void transaction.commit()
  // The drawing has it already.
  if (isSignedIn()) ApiService.instance.setUserDuctSetting(JSON.stringify(setting.properties)).catch(() => {})
}

/** The widths of lines are no matter of the layer. */
const lookOf = ({ layerName, color, lineType }: DuctLayer) => ({ layerName, color, lineType })

/**
 * A drawing without ducts begins as its user had the last one. It is stored with the first object; a server that is slow
 * or fails holds nobody up.
 */
export async function initAirDuctSetting(drawing: DbDrawing): Promise<void> {
  const isBegun = () => findUDO(drawing, TYPE) || drawnTypes.some((type) => drawing.getModelsByTypeName(type).length)
  if (!isSignedIn() || isBegun()) return
  try {
    const { result } = await ApiService.instance.getUserDuctSetting()
    const { data } = JSON.parse(result?.ductSetting ?? '{}')
    if (!data || typeof data !== 'object' || isBegun()) return
    const { dimensionSetting: _ofThatDrawing, ...properties } = data
    if (Object.keys(properties).length) getUDO(drawing, TYPE, properties)
  } catch {
    // The usual values do as well.
  }
}

// ----- layers -----

/** The drawing's layer of that name, made in the transaction when it is missing. */
export const createLayer = (
  drawing: DbDrawing,
  attrs: LayerValues,
  transaction: Pick<LayerTransaction, 'newLayer'>,
): string | undefined => getLayerId(drawing, attrs, transaction)

/** Layers of the setting as those of a drawing are made. */
export interface LayerLook {
  name: string
  color: string
  lineType: string
  lineWeight: number
}
const DEFAULT_WEIGHT = -3

/** The layer of a part of an air system. */
export function getLayerAttr(system: string, category: string, drawing: DbDrawing): LayerLook | undefined {
  const group = getAirDuctSetting(drawing).systemLayers.find((one) => one.category === system)
  const layer = group?.layers.find((one) => one.category === category)
  return layer && { name: layer.layerName, color: layer.color, lineType: layer.lineType, lineWeight: DEFAULT_WEIGHT }
}

const fallback: LayerLook = {
  name: 'DUCT-加压送风管',
  color: 'red',
  lineType: 'Continuous',
  lineWeight: DEFAULT_WEIGHT,
}
/** The same; what the setting doesn't know lies with the ducts for pressurisation. */
export const getPipelineLayer = (system: string, category: string, drawing: DbDrawing): LayerLook =>
  getLayerAttr(system, category, drawing) ?? fallback
