/*
 * Looks up the layer and text style that the settings give to pipe texts of one system, and
 * resolves both within the caller's transaction.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer, getTextStyleByType, textStyleValues } from '../../settings/pipelineSetting.ts'

/** Layer and style of what is written beside the pipes of a system. */
export function pipeTextLooks(system: string, transaction: BatchRequestTransaction) {
  const { drawing } = transaction
  const layer = getPipelineLayer(PipelineLayerCategories.TEXT, system, drawing)
  const style = getTextStyleByType(DimensionCategories.PIPE_TEXT, drawing)
  // Either value is undefined when the settings hold no match, so callers check layerId before
  // they let it replace a default.
  return {
    layerId: layer && pipelineLayerId(layer, transaction),
    textStyleId: style && queueTextStyle(transaction, textStyleValues(style)).selId,
  }
}
