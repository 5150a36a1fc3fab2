import { lastUsed } from '#commands/framework/lastUsed.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { findUDO, getUDO, setUDO } from '#database/core/tables/udo.ts'
import { getLayerId, type LayerTransaction } from '#database/layers/layers.ts'
import type { Redrawn } from '#database/styles/tables.ts'
import { findTextStyle, type TextStyleValues } from '#database/styles/textStyles.ts'
import { asyncToDrawingLayer } from '../../shared/settings/settingLayers.ts'
import { diff, getUDOFullData, keptFullData } from '../../shared/settings/settingsDiff.ts'
import { WaterType } from '../names.ts'
import {
  defaultPipelineSetting,
  type PipelineLayer,
  type PipelineLayerGroup,
  type PipelineProps,
  type PipelineRecord,
  type PipelineSetting,
  type PipelineTextStyle,
} from './defaults.ts'
import { PipelineLayerCategories } from './kinds.ts'

const TYPE = WaterType.WSD_PIPELINE_SETTING
/** As somebody had it last. */
export const SHOWS_WIDTH = 'wsd.isShowPipeWidth'

/** The drawing's setting as a copy, which a dialog may write into. */
export const getPipelineSettingFullData = (drawing: DbDrawing): PipelineSetting =>
  getUDOFullData(drawing, defaultPipelineSetting, TYPE)

/** What is in force in a drawing. Nobody writes into it. */
export const getPipelineSetting = (drawing: DbDrawing): Readonly<PipelineSetting> =>
  keptFullData(drawing, defaultPipelineSetting, TYPE)

const withoutDisplay = ({ lineTypePreview: _picture, displayName: _name, ...layer }: PipelineLayer): PipelineLayer =>
  layer

/** Stores what an edited setting has of its own, and gives the drawing's layers their new look in the same step. */
export function setPipelineSettingDiff(
  drawing: DbDrawing,
  view: Redrawn | undefined,
  edited: PipelineSetting,
  label?: string,
): void {
  const pipelineLayers = edited.pipelineLayers.map((group) => ({ ...group, layers: group.layers.map(withoutDisplay) }))
  const transaction = new BatchRequestTransaction(drawing, view)
  keep({ ...edited, pipelineLayers }, transaction)
  asyncToDrawingLayer(pipelineLayers.flatMap(getPipelinesLayers), transaction)
  void transaction.commit(label)
}

function keep(edited: PipelineSetting, transaction: BatchRequestTransaction): void {
  const setting = getUDO(transaction.drawing, TYPE)
  setting.updateProperties(() => diff(defaultPipelineSetting, edited))
  setUDO(setting, transaction)
}

/** Whether pipes are drawn as wide as they are begins as whoever draws the first one had it last. */
export function beginPipelineSetting(transaction: BatchRequestTransaction): void {
  const { drawing } = transaction
  const isShowPipeWidth = lastUsed.get(SHOWS_WIDTH, defaultPipelineSetting.isShowPipeWidth)
  const isUsual = isShowPipeWidth === defaultPipelineSetting.isShowPipeWidth
  if (isUsual || findUDO(drawing, TYPE) || drawing.getModelsByTypeName(WaterType.WATER_PIPE).length) return
  keep({ ...getPipelineSettingFullData(drawing), isShowPipeWidth }, transaction)
}

export const getPipelineChildren = (drawing: DbDrawing): readonly PipelineRecord[] =>
  getPipelineSetting(drawing).pipelines

export const getPipelineByName = (kind: string, drawing: DbDrawing): PipelineRecord | undefined =>
  getPipelineChildren(drawing).find(({ category }) => category === kind.trim())

export const getPipelineProps = (kind: string, drawing: DbDrawing): PipelineProps | undefined =>
  getPipelineByName(kind, drawing)?.props[0]

export const getTextStyleChildren = (drawing: DbDrawing): readonly PipelineTextStyle[] =>
  getPipelineSetting(drawing).dimensionTextStyles

export const getTextStyleByType = (category: string, drawing: DbDrawing): PipelineTextStyle | undefined =>
  getTextStyleChildren(drawing).find((style) => style.category === category)

export const getPipelinesLayers = ({ layers }: PipelineLayerGroup): PipelineLayer[] => [...layers]

/** The layer of a group for a system, or the one of that name. Kinds with something added count as what they begin with. */
export function getPipelineLayer(group: string, kind: string, drawing: DbDrawing): PipelineLayer | undefined {
  const layers = getPipelineSetting(drawing).pipelineLayers.find(({ category }) => category === group)?.layers
  const wanted = kind.trim()
  return (
    layers?.find(({ category, layerName }) => category === wanted || layerName === wanted) ??
    layers?.find(({ category }) => category.startsWith(wanted) || wanted.startsWith(category.trim()))
  )
}

/** By its name, such as "TEXT_给水". */
export const gettextLayer = (name: string, drawing: DbDrawing): PipelineLayer | undefined =>
  getPipelineLayer(PipelineLayerCategories.TEXT, name, drawing)

export const pipelineTextLayer = (
  kind: string,
  drawing: DbDrawing,
  transaction: Pick<LayerTransaction, 'newLayer'>,
  prefix: string,
  color = '7',
): string | undefined =>
  getLayerId(drawing, { name: prefix + kind, color, lineType: 'Continuous', lineWeight: 0 }, transaction)

/** As the drawing's text styles have it. */
export const textStyleValues = ({ category: _kind, ...style }: PipelineTextStyle): TextStyleValues => ({
  ...style,
  fileName: `${style.fileName.toLowerCase()}.shx`,
  bigFontFileName: `${style.bigFontFileName.toLowerCase()}.shx`,
  obliquingAngle: 0,
  current: false,
  standard: false,
})

/** The text style for a kind of annotation; a drawing without it gets it. */
export async function addTextSyleId(drawing: DbDrawing, view: Redrawn, category: string): Promise<string | undefined> {
  const style = getTextStyleByType(category, drawing)
  return style && findTextStyle(drawing, view, textStyleValues(style))
}
