/*
 * Turns what the unit jig submits into a stored entity. The jig hands over a record whose typeName
 * tells indoor from outdoor, and onEnd takes the first of the list and commits it under a matching
 * label. An empty or absent list commits nothing.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { HvacType, PipelineLayerCategories, PiplelineSmallCategories } from '../../names.ts'
import { pipeLayerId } from '../../settings/pipelineSetting.ts'
import { UnitJig } from './unitJig.ts'

/** Places indoor or outdoor units. Each click is a step. */
export default class PlaceUnitCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    const jig = new UnitJig(attrs)
    // The params may come with the switch already on, and then the jig would begin by asking for a
    // window instead of holding a unit.
    if (jig.params.addUnits) jig.changeParams({ addUnits: false })
    return jig
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    const [unit] = placed ?? []
    if (!unit) return undefined
    const { typeName, ...record } = unit
    const label = typeName === HvacType.INDOORUNIT ? 'IndoorUnitCmd' : 'OutdoorUnitCmd'
    return commitChanges(this, label, [], (transaction) => {
      const { REFRIGERATION_PIPE } = PiplelineSmallCategories
      const layerId = pipeLayerId(REFRIGERATION_PIPE, transaction, PipelineLayerCategories.EQUIPMENT)
      // The jig's record is spread last and wins over the defaults. Without a layer id the key is
      // left out altogether.
      transaction.newEntity(typeName, {
        ...newEntityAttrs(transaction.drawing),
        ...(layerId && { layerId }),
        ...record,
      })
    })
  }
}
