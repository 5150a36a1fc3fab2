import { EditObjectCmd } from '#plugins/shared/objects/editObject.ts'
import { HvacType, WsdDlgKeyEnum } from '../../names.ts'
import { type DuctPanelParams, ductFields } from '../../objects/ducts/fields.ts'

/** Changes a duct that is there. Its layers, its fittings and the ducts behind them follow. */
export default class UpdateAirDuctCmd extends EditObjectCmd<DuctPanelParams> {
  protected readonly label = 'UpdateAirDuctCmd'
  protected readonly kind = {
    ...{ typeName: HvacType.AIR_DUCT, panelKey: WsdDlgKeyEnum.AIR_DUCT_PANEL, fields: ductFields },
  }
}
