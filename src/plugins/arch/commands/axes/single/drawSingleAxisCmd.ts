/*
 * Draws single axes: the jig collects the points and hands over a finished record, and the command
 * places it with the dash settings of the drawing, which win over equal fields of the record.
 */
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { axisDashes } from '../axisRecord.ts'
import { SingleAxisJig } from './singleAxisJig.ts'

export default class DrawSingleAxisCmd extends ArchCmd<Placed> {
  protected readonly label = 'drawSingleAxis'
  protected override readonly layerFunction = LayerTranslateKeyEnum.AXIS

  override initJig(attrs: this['attrs']) {
    return new SingleAxisJig(attrs)
  }
  override onEnd(axis?: Placed): Promise<unknown> | undefined {
    if (!axis) return undefined
    return this.place([{ ...axis, ...axisDashes(this.drawing) }])
  }
}
