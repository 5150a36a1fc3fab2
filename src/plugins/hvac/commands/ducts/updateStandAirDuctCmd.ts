/*
 * Changes an upright duct through the shared edit command, with the fields of its section in the
 * general parameter panel.
 */
import { EditObjectCmd, EditObjectJig, type ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { HvacType } from '../../names.ts'
import { isDbStandAirDuct, type StandAirDuctValues } from '../../objects/ducts/standAirDuct.ts'
import { sectionFields } from './ductFields.ts'

class UpdateStandAirDuctJig extends EditObjectJig {
  /**
   * The panel gets a copy, so the entity changes only through change below. Anything but an
   * upright duct gives no values.
   */
  protected override valuesOf(entity: ObjectEdit['original']): Record<string, unknown> {
    return isDbStandAirDuct(entity) ? { ...entity.values } : {}
  }
}

/** Changes an upright duct that is there, and its border with it. */
export default class UpdateStandAirDuctCmd extends EditObjectCmd<StandAirDuctValues> {
  protected readonly label = 'UpdateStandAirDuctCmd'
  protected readonly kind = {
    ...{ typeName: HvacType.STAND_AIR_DUCT, panelKey: 'paramPanel', fields: sectionFields },
  }
  override initJig(attrs: this['attrs']) {
    return new UpdateStandAirDuctJig(attrs, this.kind)
  }
  /**
   * Holds only the changed fields; changeValues puts them into the duct.
   */
  protected override change(duct: ObjectEdit['original'], changes: Partial<StandAirDuctValues>): void {
    if (isDbStandAirDuct(duct)) duct.changeValues(changes)
  }
}
