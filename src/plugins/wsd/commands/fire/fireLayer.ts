/*
 * Looks up the layer for fire devices in the pipeline settings, under the category OTHER and the
 * kind fireHydrant; without such a setting the result is undefined, and the callers choose what to
 * use instead.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { PipelineKind, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'

/** For hydrants and extinguishers. */
export function fireLayerId(transaction: BatchRequestTransaction): string | undefined {
  const layer = getPipelineLayer(PipelineLayerCategories.OTHER, PipelineKind.fireHydrant, transaction.drawing)
  return layer && pipelineLayerId(layer, transaction)
}
