/*
 * Places valves on HVAC pipes by filling in what the shared valve command and jig leave open. The
 * jig contributes the symbol field, the valve type and the pipes that can carry a valve. The
 * command derives the layer from the kind of the pipe under the valve, so valves on different
 * kinds can lie on different layers.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbBaseWaterPipe } from '#plugins/shared/pipes/baseWaterPipe.ts'
import { PlacedValveCmd } from '#plugins/shared/pipes/valves/placedValveCmd.ts'
import { PlacedValveJig } from '#plugins/shared/pipes/valves/placedValveJig.ts'
import { HvacType, PipelineLayerCategories } from '../../names.ts'
import { hvacPipes } from '../../objects/pipes/searching.ts'
import { valveSymbolField } from '../../objects/pipes/valve.ts'
import { pipeLayerId } from '../../settings/pipelineSetting.ts'

class PipeValveAssemblyJig extends PlacedValveJig<{ symbolId: string }> {
  override readonly fields = [valveSymbolField]
  protected readonly valveType = HvacType.HVAC_VALVE
  protected readonly kind = hvacPipes
}

export default class PipeValveAssemblyCmd extends PlacedValveCmd {
  override initJig(attrs: this['attrs']) {
    return new PipeValveAssemblyJig(attrs)
  }
  protected layerIdOn({ customedProps }: DbBaseWaterPipe, transaction: BatchRequestTransaction): string | undefined {
    return pipeLayerId(customedProps.type, transaction, PipelineLayerCategories.VALVE)
  }
}
