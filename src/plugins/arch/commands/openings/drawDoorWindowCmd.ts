/*
 * Places new doors, windows and holes in the drawing. The jig hands over the finished records, and
 * one commit turns them into entities on the window layer or, for doors and holes alike, the door
 * layer. An empty result commits nothing.
 */
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchCmd } from '../shared/archCmd.ts'
import { DoorWindowJig } from './doorWindowJig.ts'
import { isWindow, makeOpening, type NewOpening } from './newOpenings.ts'

/** Every placing is one step, with the gaps that it leaves in its wall. */
export default class DrawDoorWindowCmd extends ArchCmd<NewOpening[]> {
  protected readonly label = 'DrawDoorWindowCmd'
  /** Shift turns the hinge. */
  override pressShiftToSwitchOrtho = false

  override initJig(attrs: this['attrs']) {
    return new DoorWindowJig(attrs)
  }
  override onEnd(openings?: NewOpening[]): Promise<unknown> | undefined {
    if (!openings?.length) return undefined
    return this.commit((transaction, layerOf) => {
      const isNumbered = openings.some(({ customedProps }) => customedProps.tag)
      // Queued once for all openings, and just when one has a number, so unnumbered ones bring no
      // text style along.
      const textStyleId = isNumbered ? queueTextStyle(transaction, _VCH_DIM).selId : undefined
      for (const opening of openings) {
        const layerId = layerOf(isWindow(opening) ? LayerTranslateKeyEnum.WINDOW : LayerTranslateKeyEnum.DOOR)
        transaction.newEntityByDbModel(makeOpening(this.drawing, opening, { layerId, textStyleId }))
      }
    })
  }
}
