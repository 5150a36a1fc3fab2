/*
 * Lets the fields of a placed pipe be edited, passing each change to `changePipe` within the given
 * transaction.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import EditFieldsCmd from '../../../shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '../../../shared/objects/editObject.ts'
import type { WaterPipeProps } from '../../objects/pipe/props.ts'
import { isDbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { changePipe } from './changePipe.ts'

/** Shows the values of a pipe beside the drawing. */
export default class UpdateWaterPipeCmd extends EditFieldsCmd {
  protected override readonly label = 'UpdateWaterPipeCmd'

  protected override change(
    pipe: ObjectEdit['original'],
    changes: Partial<WaterPipeProps>,
    transaction: BatchRequestTransaction,
  ): void {
    // Anything that is not a water pipe is left as it is. The current rotation of the view goes
    // along so that the label is read upright in it.
    if (isDbWaterPipe(pipe)) changePipe(pipe, changes, transaction, this.view.coordinate.currentRotate)
  }
}
