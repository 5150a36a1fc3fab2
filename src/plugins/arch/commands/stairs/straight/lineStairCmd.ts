/*
 * Lets the user hold a straight stair at the pointer and place it. The command creates the jig,
 * whose fields fill the params, and the jig turns these into the object to be placed. The cut is
 * computed at that last moment.
 */
import type { LineStairProps } from '../../../objects/stairs/straight/geoLineStair.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { PlacingCmd, type Placed } from '../../shared/archCmd.ts'
import { ArchHeldJig } from '../../shared/archHeldJig.ts'
import { lineStairFields, withCut } from './lineStairParams.ts'

export class LineStairJig extends ArchHeldJig<LineStairProps> {
  readonly fields = lineStairFields
  protected readonly layerFunction = LayerTranslateKeyEnum.STAIR
  protected override readonly panelKey = 'DRAW_LINE_STAIR'

  protected override get storageKey(): string {
    return 'lineStairParam'
  }
  /**
   * `withCut` puts the ratios into a new object, so the params stay without them and a changed
   * step count gets a fresh cut.
   */
  protected sample(): Placed {
    return { typeName: ArchObjectNameEnum.LineStair, customedProps: withCut(this.params) }
  }
}

/** Places straight stairs until it is left, each as one step. */
export default class LineStairCmd extends PlacingCmd {
  protected readonly label = 'LineStairCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.STAIR

  override initJig(attrs: this['attrs']) {
    return new LineStairJig(attrs)
  }
}
