/*
 * Applies edited values to an air valve, but keeps a cap from becoming something else and the
 * reverse, because the two need different ducts.
 */
import { tell } from '#common/program/notify.ts'
import EditFieldsCmd from '#plugins/shared/objects/editFieldsCmd.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { type AirValveValues, isCapName, isDbAirValve } from '../../objects/valves/airValve.ts'

/** Changes a damper, a cap or a fan. */
export default class UpdateAirValveCmd extends EditFieldsCmd {
  protected override change(
    original: ObjectEdit['original'],
    changes: Partial<AirValveValues>,
    transaction: BatchRequestTransaction,
  ): void {
    if (!isDbAirValve(original)) return
    const { name, symbolId, ...others } = changes
    // An absent name means the kind stays. On a refused change name and symbolId are dropped
    // together, while the other values still go in.
    const isOtherKind = name !== undefined && isCapName(name) !== original.isAirCap()
    if (isOtherKind) tell('hvac.airValve.selectStandDuct', {}, 'warning')
    super.change(original, isOtherKind ? others : changes, transaction)
  }
}
