/*
 * Connects the elevation jig with the storing of its marks: the jig is created with the command's
 * attributes, and a mark given to `onEnd` goes to `place` as a list of one. Without a mark nothing
 * is placed.
 */
import { _VCH_DIM } from '#database/styles/textStyles.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { ElevationDimensionJig } from './elevationJig.ts'

/** Places levels until it is left, each as one step. */
export default class ElevationDimensionCmd extends ArchCmd<Placed> {
  protected readonly label = 'ElevationDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.DIMENSION
  protected override readonly textStyle = _VCH_DIM

  override initJig(attrs: this['attrs']) {
    return new ElevationDimensionJig(attrs)
  }
  override onEnd(mark?: Placed): Promise<unknown> | undefined {
    return mark && this.place([mark])
  }
}
