/*
 * Changes existing air units through the same panel and fields that place new ones. The jig turns
 * the entity into panel values and remembers its look for the next new unit; the command merges
 * the changed values back into the entity.
 */
import { lastUsed } from '#commands/framework/lastUsed.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { HvacType, WsdDlgKeyEnum } from '../../names.ts'
import { isDbAirUnit } from '../../objects/airUnits/airUnit.ts'
import { AIR_UNIT_KEY, type AirUnitValues, lookFields, propsOf, valuesOf } from './unitParams.ts'

class UpdateAirUnitJig extends EditObjectJig {
  protected override valuesOf(entity: ObjectEdit['original']): Record<string, unknown> {
    return isDbAirUnit(entity) ? { ...valuesOf(entity.customedProps) } : {}
  }
  /** The next new unit is shown like this one. */
  override fillOptionsByEntity(entity: DbEntity): Record<string, unknown> {
    const options = super.fillOptionsByEntity(entity)
    const { symbolData: _its, ...look } = options.params as AirUnitValues
    // The sections are left out, so the remembered ones stay, while the look of this unit replaces
    // the stored look.
    lastUsed.set(AIR_UNIT_KEY, { ...lastUsed.get(AIR_UNIT_KEY, {}), ...look })
    return options
  }
}

/** Changes an air handling unit that is there. */
export default class UpdateAirUnitCmd extends EditObjectCmd<AirUnitValues> {
  protected readonly label = 'UpdateAirUnitCmd'
  protected readonly kind = {
    ...{ typeName: HvacType.AIR_UNIT, panelKey: WsdDlgKeyEnum.AIR_UNIT_PANEL, fields: lookFields },
  }
  override initJig(attrs: this['attrs']) {
    return new UpdateAirUnitJig(attrs, this.kind)
  }
  protected override change(unit: ObjectEdit['original'], changes: Partial<AirUnitValues>): void {
    if (!isDbAirUnit(unit)) return
    const { customedProps } = unit
    // Changes are partial, so they are laid over the unit's present values before these become
    // properties again. Spreading customedProps first keeps what propsOf does not return, such as
    // isMirror.
    unit.replaceAttrs({
      ...unit.attrs,
      customedProps: { ...customedProps, ...propsOf({ ...valuesOf(customedProps), ...changes }) },
    })
  }
}
