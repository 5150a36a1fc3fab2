/*
 * Turns the fan that was placed by FanJig into entities: the fan itself and a soft connection at
 * each of its two ports. The fan is made first, because the connections take their places from it
 * and keep its id. It is all done in one transaction, so one undo takes it back. The duct isn't
 * cut here; the fan names it in its ends.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { spaceHere } from '#plugins/shared/lines/beside.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { HvacType, LayerCategory, type LayerCategoryName } from '../../names.ts'
import { ductLayerIds } from '../../objects/ducts/look.ts'
import { fanLines } from '../../objects/fans/content.ts'
import type { DbFan, FanProps } from '../../objects/fans/fan.ts'
import { createLayer, getPipelineLayer } from '../../settings/ductSetting.ts'
import type { PlacedValve } from '../airValves/airValveJig.ts'
import { FanJig } from './fanJig.ts'

/** Sets fans into ducts, with a soft connection on each side. Each click is a step. */
export default class PipeFanCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new FanJig(attrs)
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    // A click places one fan, so the first record is the one that counts. If the command ends
    // without one, nothing is committed.
    const [record] = (placed ?? []) as (PlacedValve & { sx: number; customedProps: FanProps })[]
    if (!record) return undefined
    return commitChanges(this, 'PipeFanCmd', [], (transaction) => {
      const { drawing } = transaction
      const { typeName, customedProps: props, ...place } = record
      // The layer depends on the system of the fan and on the category, so the fan and its
      // connections may get different ones. Without a layer id the usual attributes of a new
      // entity stand.
      const look = (category: LayerCategoryName) => {
        const layerId = createLayer(drawing, getPipelineLayer(props.system, category, drawing), transaction)
        return { ...newEntityAttrs(drawing), ...(layerId && { layerId }) }
      }
      const { layerId } = ductLayerIds(props.system, LayerCategory.side, transaction)
      // A negative sx means that the fan is mirrored, which its lines are told by a flag of their
      // own.
      const nestedEntities = fanLines(drawing, props, place, place.sx < 0, layerId, spaceHere(drawing))
      const customedProps = { ...props }
      const fan = transaction.newEntity<DbFan>(typeName, {
        ...{ ...look(LayerCategory.device), ...place, customedProps, nestedEntities },
      })
      // If no fan was made, the list of ports is empty and no connections are made either.
      for (const port of fan ? [0, 1] : []) {
        const { customedProps: values, ...connection } = (fan as DbFan).connectionAt(port)
        // fanId ties the connection to its fan. The height is that of the fan, and goes over any
        // that connectionAt() gives.
        transaction.newEntity(HvacType.AIR_VALVE, {
          ...{ ...look(LayerCategory.AirValve), ...connection },
          customedProps: { ...values, height: props.height, fanId: fan?.selId },
        })
      }
    })
  }
}
