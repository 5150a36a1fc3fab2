/*
 * Places a lift together with its door, from what the jig returns. Both entities are created in
 * the same commit, so one undo removes both. They lie on different layers: the lift on the
 * command's own, the door on the layer for doors.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { makeOpening } from '../openings/newOpenings.ts'
import { ArchCmd } from '../shared/archCmd.ts'
import { ElevatorJig, type NewElevator } from './elevatorJig.ts'

/** A lift and its door are one step. */
export default class CreateElevatorCmd extends ArchCmd<NewElevator> {
  protected readonly label = 'CreateElevatorCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.ELEVATOR

  override initJig(attrs: this['attrs']) {
    return new ElevatorJig(attrs)
  }
  override onEnd(made?: NewElevator): Promise<unknown> | undefined {
    if (!made) return undefined
    const { typeName, ...elevator } = made.elevator
    return this.commit((transaction, layerOf) => {
      // The elevator's own attributes are spread after these, so they win where both name the same
      // one.
      const look = { ...newEntityAttrs(this.drawing), color: DEFAULT_COLOR.byLayer, layerId: layerOf() }
      transaction.newEntity(typeName, { ...look, ...elevator })
      const layerId = layerOf(LayerTranslateKeyEnum.DOOR)
      // Queued before the door is made, because the opening needs the id of its text style.
      const { selId: textStyleId } = queueTextStyle(transaction, _VCH_DIM)
      transaction.newEntityByDbModel(makeOpening(this.drawing, made.door, { layerId, textStyleId }))
    })
  }
}
