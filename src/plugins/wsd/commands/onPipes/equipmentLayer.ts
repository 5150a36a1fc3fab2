/*
 * Turns a system into the layer for equipment on its pipes, once for writing within a transaction
 * and once for the preview, which needs only the drawing. Both start from the same setting, and
 * both give undefined when there is none.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { pipelineLayerId, previewLayerId } from '../../../shared/settings/settingLayers.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'

/**
 * The category is fixed here, so that preview and committed object can't drift apart.
 */
const layerOf = (system: string, drawing: DbDrawing) =>
  getPipelineLayer(PipelineLayerCategories.EQUIPMENT, system, drawing)

/** The layer for what stands on the pipes of a system. */
export function equipmentLayerId(system: string, transaction: BatchRequestTransaction): string | undefined {
  const layer = layerOf(system, transaction.drawing)
  return layer && pipelineLayerId(layer, transaction)
}
export function equipmentPreviewLayer(system: string, drawing: DbDrawing): string | undefined {
  const layer = layerOf(system, drawing)
  return layer && previewLayerId(layer, drawing)
}
