import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { SingleAxisJig } from './singleAxisJig.ts'

/** Dashes of axes are a metre long, whatever the drawing multiplies line types by. */
const DASH_SCALE = 1000

export default class DrawSingleAxisCmd extends ArchCmd<Placed> {
  protected readonly label = 'drawSingleAxis'
  protected override readonly layerFunction = LayerTranslateKeyEnum.AXIS

  override initJig(attrs: this['attrs']) {
    return new SingleAxisJig(attrs)
  }
  override onEnd(axis?: Placed): Promise<unknown> | undefined {
    if (!axis) return undefined
    const lineTypeScale = this.drawing.systemVariable.ltscale === DASH_SCALE ? 1 : DASH_SCALE
    return this.place([{ ...axis, lineTypeScale }])
  }
}
