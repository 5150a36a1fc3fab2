/*
 * Places an upright duct and writes it to the drawing. The jig shows a sample with the panel's
 * values until it is placed; onEnd then takes position, rotation and values from it and creates
 * the entity in one transaction.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { getLayerId } from '#database/layers/layers.ts'
import { HeldJig } from '#plugins/shared/placing/heldJig.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'
import { HvacType, LayerCategory } from '../../names.ts'
import { ductLayer } from '../../objects/ducts/look.ts'
import type { StandAirDuctParams, StandAirDuctValues } from '../../objects/ducts/standAirDuct.ts'
import { initAirDuctSetting } from '../../settings/ductSetting.ts'
import { sectionFields } from '../../objects/ducts/fields.ts'

class StandAirDuctJig extends HeldJig<StandAirDuctValues> {
  readonly fields = sectionFields

  override onPrepare(): void {
    // Not waited for, so the preparation goes on at once.
    void initAirDuctSetting(this.drawing)
    super.onPrepare()
  }
  protected previewLayer(): string | undefined {
    // The preview lies on the zero layer; the duct's own layers are asked for only in the
    // transaction of onEnd.
    return this.drawing.zeroLayer?.selId
  }
  protected sample(): Placed {
    // A copy, so a later change of the parameters makes a new sample and leaves this one alone.
    return { typeName: HvacType.STAND_AIR_DUCT, customedProps: { entityProps: { ...this.params } } }
  }
}

/** Places ducts that run up or down. Their borders come by themselves. */
export default class StandAirDuctCmd extends BaseCmd<Placed[]> {
  override initJig(attrs: this['attrs']) {
    return new StandAirDuctJig(attrs)
  }
  override onEnd([placed]: Placed[] = []): Promise<unknown> | undefined {
    // Ended without a placed duct, nothing is committed.
    if (!placed) return undefined
    const { typeName, position, rotate } = placed
    const { entityProps } = placed.customedProps as StandAirDuctParams
    return commitChanges(this, 'StandAirDuctCmd', [], (transaction) => {
      const { drawing } = transaction
      // One layer for the duct and one for its end lines, both chosen by its line type.
      const [layerId, endLineLayerId] = [LayerCategory.standDuct, LayerCategory.end].map((part) =>
        getLayerId(drawing, ductLayer(entityProps.lineType, part, drawing), transaction),
      )
      const customedProps = { entityProps, endLineLayerId }
      transaction.newEntity(typeName, { ...newEntityAttrs(drawing), position, rotate, layerId, customedProps })
    })
  }
}
