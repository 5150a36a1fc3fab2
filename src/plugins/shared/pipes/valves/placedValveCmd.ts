import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'
import type { ValveData } from '../valveJig.ts'
import type { DbPlacedValve } from './placedValve.ts'

/** Each valve is a step of its own, and so is each exchange. Pipes and valves find each other at the commit. */
export abstract class PlacedValveCmd extends BaseCmd<ValveData> {
  /** The layer for valves on a pipe; without one the current layer. */
  protected abstract layerIdOn(pipe: DbBaseWaterPipe, transaction: BatchRequestTransaction): string | undefined

  override onEnd(data?: ValveData): Promise<unknown> | undefined {
    if (!data?.devices.length) return undefined
    const { drawing } = this
    const { pipeLine } = data
    const devices = data.devices as DbPlacedValve[]
    return commitChanges(
      this,
      'PlacedVentCmd',
      pipeLine ? [] : devices.flatMap((one) => [one, ...one.childEntities()]),
      (transaction) => {
        const layerId = pipeLine && this.layerIdOn(pipeLine, transaction)
        for (const device of devices) {
          device.takeOwnLength()
          for (const text of device.takeTexts()) transaction.destroyEntity(text)
          if (pipeLine) {
            device.replaceAttrs({ ...device.attrs, ...newEntityAttrs(drawing), ...(layerId && { layerId }) })
            transaction.newEntityByDbModel(device)
          } else transaction.updateEntity(device)
        }
      },
    )
  }
}
