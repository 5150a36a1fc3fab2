import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { EditObjectCmd, type ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { HvacType, LayerCategory, WsdDlgKeyEnum } from '../../names.ts'
import { ductLayerIds } from '../../objects/ducts/look.ts'
import { type DuctPanelParams, ductFields } from './ductFields.ts'

const kind = { typeName: HvacType.AIR_DUCT, panelKey: WsdDlgKeyEnum.AIR_DUCT_PANEL, fields: ductFields }

/** Changes a duct that is there. Its fittings and the ducts behind them follow. */
export default class UpdateAirDuctCmd extends EditObjectCmd<DuctPanelParams> {
  protected readonly label = 'UpdateWallCmd'
  protected readonly kind = kind

  protected override change(
    original: ObjectEdit['original'],
    changes: Partial<DuctPanelParams>,
    transaction: BatchRequestTransaction,
  ): void {
    if (!changes.lineType) {
      super.change(original, changes, transaction)
      return
    }
    const { layerId, ...lines } = ductLayerIds(changes.lineType, LayerCategory.side, transaction)
    super.change(original, { ...changes, ...lines }, transaction)
    original.replaceAttrs({ ...original.attrs, layerId })
  }
}
