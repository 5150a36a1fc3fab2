/*
 * Stores an air valve placed by the jig as a single entity with its drawn content nested inside
 * it. The jig's record is split into type name, custom properties and the rest; layer, text style
 * and nested shapes are then worked out within the same transaction, so one commit holds them
 * together.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { LayerCategory } from '../../names.ts'
import { valveContent } from '../../objects/valves/content.ts'
import { createLayer, getPipelineLayer } from '../../settings/ductSetting.ts'
import { AirValveJig, type PlacedValve } from './airValveJig.ts'

const LETTERS = 2.5

/** Sets dampers into ducts and caps on upright ones. Each click is a step. */
export default class ArrangeAirValveCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new AirValveJig(attrs)
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    // One valve is taken from the submitted list; an empty or absent list commits nothing.
    const [valve] = (placed ?? []) as PlacedValve[]
    if (!valve) return undefined
    return commitChanges(this, 'ArrangeAirValveCmd', [], (transaction) => {
      const { drawing } = transaction
      const { typeName, customedProps: props, ...record } = valve
      const layerId = createLayer(drawing, getPipelineLayer(props.system, LayerCategory.AirValve, drawing), transaction)
      // A missing layer id adds no key, so it can't overwrite what newEntityAttrs gave.
      const look = { ...newEntityAttrs(drawing), ...(layerId && { layerId }) }
      const textStyleId = queueTextStyle(transaction, _VCH_DIM).selId
      const letters = { ...look, textStyleId, fontSize: LETTERS * symbolRatio(this) }
      const nestedEntities = valveContent(props, valve, letters, transaction)
      // The record is spread after the look, so its own values win where keys coincide.
      transaction.newEntity(typeName, { ...look, ...record, customedProps: props, nestedEntities })
    })
  }
}
