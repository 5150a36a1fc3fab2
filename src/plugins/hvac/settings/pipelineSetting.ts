import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { getUDO, setUDO } from '#database/core/tables/udo.ts'
import type { LayerTransaction } from '#database/layers/layers.ts'
import type { Redrawn } from '#database/styles/tables.ts'
import { asyncToDrawingLayer, pipelineLayerId } from '../../shared/settings/settingLayers.ts'
import { diff, getUDOFullData, keptFullData } from '../../shared/settings/settingsDiff.ts'
import { HvacType, PipelineLayerCategories, type PipelineLayerCategory } from '../names.ts'
import {
  defaultPipelineSetting,
  type HvacLayer,
  type HvacPipelineSetting,
  type PipeKindProps,
  type PipeKindRecord,
  type PipelineGroup,
} from './defaults.ts'

const TYPE = HvacType.PIPELINE_SETTING

/** The drawing's setting as a copy, which a dialog may write into. */
export const getPipelineSettingFullData = (drawing: DbDrawing): HvacPipelineSetting =>
  getUDOFullData(drawing, defaultPipelineSetting, TYPE)

/** What is in force in a drawing. Nobody writes into it. */
const setting = (drawing: DbDrawing): Readonly<HvacPipelineSetting> =>
  keptFullData(drawing, defaultPipelineSetting, TYPE)

/** Stores what an edited setting has of its own, and gives the drawing's layers their new look in the same step. */
export function setPipelineSettingDiff(
  drawing: DbDrawing,
  view: Redrawn | undefined,
  edited: HvacPipelineSetting,
  label = '',
): void {
  const transaction = new BatchRequestTransaction(drawing, view)
  const stored = getUDO(drawing, TYPE)
  stored.updateProperties(() => diff(defaultPipelineSetting, edited, 'lineTypePreview'))
  setUDO(stored, transaction)
  asyncToDrawingLayer(edited.pipelines.flatMap(getPipelinesLayers), transaction)
  void transaction.commit(label)
}

/** Whether pipes and ducts are drawn as wide as they are. */
export const isShowHvacPipeWidth = (drawing: DbDrawing): boolean => setting(drawing).isShowPipeWidth

/** One step, in which everything is drawn anew. */
export const setIsShowHvacPipeWidth = (drawing: DbDrawing, view: Redrawn | undefined, isShowPipeWidth: boolean): void =>
  setPipelineSettingDiff(
    drawing,
    view,
    { ...getPipelineSettingFullData(drawing), isShowPipeWidth },
    'HvacPipeThicknessCmd',
  )

export const getPipelinesLayers = ({ layers }: PipelineGroup): HvacLayer[] => layers.flatMap((kind) => kind.layers)

export const getPipelineKinds = (drawing: DbDrawing): readonly PipeKindRecord[] =>
  setting(drawing).pipelines.flatMap(({ props }) => props)

export const getPipelineSetting = (kind: string, drawing: DbDrawing): PipeKindRecord | undefined =>
  getPipelineKinds(drawing).find(({ category }) => category === kind.trim())

export const getPipelineProps = (kind: string, drawing: DbDrawing): PipeKindProps | undefined =>
  getPipelineSetting(kind, drawing)?.props[0]

/** The layer of a part of a kind of pipes. */
export function getPipelineLayerSetting(
  kind: string,
  category: PipelineLayerCategory,
  drawing: DbDrawing,
): HvacLayer | undefined {
  const groups = setting(drawing).pipelines.flatMap(({ layers }) => layers)
  const group = groups.find((one) => one.category === kind.trim())
  return group?.layers.find((one) => one.category === category)
}

/** The drawing's layer for it, made in the transaction when it is missing. */
export function pipeLayerId(
  kind: string,
  transaction: LayerTransaction,
  category: PipelineLayerCategory = PipelineLayerCategories.PIPELINE,
): string | undefined {
  const record = getPipelineLayerSetting(kind, category, transaction.drawing)
  return record && pipelineLayerId(record, transaction)
}
