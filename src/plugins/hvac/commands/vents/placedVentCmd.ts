/*
 * Stores the vents that the jig submits, one or a whole row in a single commit. The jig's records
 * are laid over the shared layer and default attributes, and their texts are built again. The jig
 * made those texts with preview layers and styles; here they get the stored layer and a text style
 * queued in the same transaction.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { ventTexts } from '../../objects/vents/texts.ts'
import { createLayer, getPipelineLayer } from '../../settings/ductSetting.ts'
import { LETTERS, type PlacedVent, VentJig } from './ventJig.ts'

/** Places vents singly or in rows. Each click or row is a step; all of a row lie on the layer of the first. */
export default class PlacedVentCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    const { subType } = attrs
    const jig = new VentJig(attrs)
    // Other subtypes leave the arrangement of the params as it is.
    if (subType === 'alongLine' || subType === 'free') jig.changeParams({ arrangement: subType })
    return jig
  }
  override onEnd(placed?: Placed[]): Promise<unknown> | undefined {
    const vents = (placed ?? []) as PlacedVent[]
    if (!vents.length) return undefined
    // A row is made from one sample, so the first vent can speak for all.
    const { system, parent } = vents[0].customedProps
    return commitChanges(this, 'PlacedVentCmd', [], (transaction) => {
      const { drawing } = transaction
      const layerId = createLayer(drawing, getPipelineLayer(system, parent, drawing), transaction)
      const look = { ...newEntityAttrs(drawing), ...(layerId && { layerId }) }
      const textStyleId = queueTextStyle(transaction, _VCH_DIM).selId
      // The same size as in the preview: at a ratio of 100 the letters are 250 high.
      const letters = { ...look, textStyleId, fontSize: LETTERS * symbolRatio(this) }
      for (const { typeName, ...vent } of vents) {
        const nestedEntities = ventTexts(drawing, vent.customedProps, vent, letters)
        // nestedEntities comes last, because the vent still carries the jig's preview texts under
        // that name.
        transaction.newEntity(typeName, { ...look, ...vent, nestedEntities })
      }
    })
  }
}
