/*
 * Places valves on water pipes, each on the valve layer that belongs to the type of its pipe. The
 * jig does the picking; this command supplies the layer.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbBaseWaterPipe } from '#plugins/shared/pipes/baseWaterPipe.ts'
import { PlacedValveCmd } from '#plugins/shared/pipes/valves/placedValveCmd.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { ValveAssemblyJig } from './valveAssemblyJig.ts'

export default class ValveAssemblyCmd extends PlacedValveCmd {
  override initJig(attrs: this['attrs']) {
    return new ValveAssemblyJig(attrs)
  }
  protected layerIdOn({ customedProps }: DbBaseWaterPipe, transaction: BatchRequestTransaction): string | undefined {
    const layer = getPipelineLayer(PipelineLayerCategories.VALVE, customedProps.type, this.drawing)
    // Without a valve layer for the type the id is undefined, and nothing is asked of the
    // transaction.
    return layer && pipelineLayerId(layer, transaction)
  }
}
