import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { ValveData } from '#plugins/shared/pipes/valveJig.ts'
import { isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import type { DbValve } from '../../objects/valve/valve.ts'
import { PipelineLayerCategories } from '../../settings/kinds.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import { getPipelineLayer } from '../../settings/pipelineSetting.ts'
import { ValveAssemblyJig } from './valveAssemblyJig.ts'

/** Each valve is a step of its own, and so is each exchange. Pipes and valves find each other at the commit. */
export default class ValveAssemblyCmd extends BaseCmd<ValveData> {
  override initJig(attrs: this['attrs']) {
    return new ValveAssemblyJig(attrs)
  }

  override onEnd(data?: ValveData): Promise<unknown> | undefined {
    if (!data?.devices.length) return undefined
    const { drawing } = this
    const { pipeLine } = data
    const devices = data.devices as DbValve[]
    return commitChanges(
      this,
      'PlacedVentCmd',
      pipeLine ? [] : devices.flatMap((one) => [one, ...one.childEntities()]),
      (transaction) => {
        const system = isDbWaterPipe(pipeLine) ? pipeLine.getCategory() : ''
        const layer = getPipelineLayer(PipelineLayerCategories.VALVE, system, drawing)
        for (const device of devices) {
          device.takeOwnLength()
          for (const text of device.takeTexts()) transaction.destroyEntity(text)
          if (pipeLine) {
            const look = { ...newEntityAttrs(drawing), ...(layer && { layerId: pipelineLayerId(layer, transaction) }) }
            device.replaceAttrs({ ...device.attrs, ...look })
            transaction.newEntityByDbModel(device)
          } else transaction.updateEntity(device)
        }
      },
    )
  }
}
