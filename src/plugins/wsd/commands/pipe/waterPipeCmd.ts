/*
 * Draws water pipes and gives them their layer from the pipeline settings. The jig made here
 * gathers the props of a pipe, and looksOf then turns its type into a layer id within the
 * transaction that it is handed.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { BasePipeCmd } from '#plugins/shared/pipes/drawing/basePipeCmd.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import { waterPipes } from '../../objects/pipe/searching.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { beginPipelineSetting, getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { WaterPipeJig } from './waterPipeJig.ts'

export default class WaterPipeCmd extends BasePipeCmd<WaterPipeProps> {
  protected readonly label = 'WaterPipeCmd'
  protected readonly kind = waterPipes

  override initJig(attrs: this['attrs']) {
    return new WaterPipeJig(attrs)
  }
  protected override prepareDrawing(transaction: BatchRequestTransaction): void {
    beginPipelineSetting(transaction)
  }
  protected looksOf({ type }: WaterPipeProps, transaction: BatchRequestTransaction) {
    // A type without a layer in the settings yields an empty object, so the result has no layerId
    // key at all.
    const layer = getPipelineLayer(PipelineLayerCategories.PIPELINE, type, this.drawing)
    return layer ? { layerId: pipelineLayerId(layer, transaction) } : {}
  }
}
