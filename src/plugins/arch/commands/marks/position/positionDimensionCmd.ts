/*
 * Hands the marks that the jig submits to place as one list, which is why a single mark also
 * arrives in an array. When the jig ends without marks, nothing is placed.
 */
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { PositionDimensionJig } from './positionJig.ts'

/** Places coordinates until it is left. Those of a whole selection are one step. */
export default class PositionDimensionCmd extends ArchCmd<Placed[]> {
  protected readonly label = 'PositionDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.COORDINATION
  protected override readonly textStyle = _VCH_DIM

  override initJig(attrs: this['attrs']) {
    return new PositionDimensionJig(attrs)
  }
  override onEnd(marks?: Placed[]): Promise<unknown> | undefined {
    return marks && this.place(marks)
  }
}
