/*
 * Draws double-run stairs with the values from the panel. The jig describes the stair it holds as
 * a type name with properties, and the command receives the placed ones as a list. It stores them
 * in a single transaction, after making sure that the text style they refer to is there.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import type { DoubleRunProps } from '../../../objects/stairs/doubleRun/geoDoubleRunStair.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { ArchHeldJig } from '../../shared/archHeldJig.ts'
import { doubleRunFields } from './doubleRunParams.ts'

export class DoubleRunStairJig extends ArchHeldJig<DoubleRunProps> {
  readonly fields = doubleRunFields
  protected readonly layerFunction = LayerTranslateKeyEnum.STAIR
  protected override readonly panelKey = 'DRAW_DOUBLE_RUN_STAIR'

  /**
   * UpdateDoubleRunStairCmd names the same key, so a change here has to be made there as well.
   */
  protected override get storageKey(): string {
    return 'DoubleRunStairDrawParamsJson'
  }
  protected sample(): Placed {
    // A drawing without the style gives undefined, and the spread below then adds no textStyleId
    // at all.
    const textStyleId = this.drawing.textStyles.find(({ attrs }) => attrs.name === _VCH_DIM.name)?.selId
    return {
      typeName: ArchType.DOUBLE_RUN_STAIR,
      customedProps: {
        ...this.params,
        drawingRatio: symbolRatio(this),
        drawingRotate: this.view.coordinate.currentRotate,
        ...(textStyleId && { textStyleId }),
      },
    }
  }
}

/** Places stairs of two runs until it is left, each as one step. */
export default class DoubleRunStairCmd extends ArchCmd<Placed[]> {
  protected readonly label = 'DoubleRunStairCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.STAIR

  override initJig(attrs: this['attrs']) {
    return new DoubleRunStairJig(attrs)
  }
  override onEnd(stairs?: Placed[]): Promise<unknown> | undefined {
    if (!stairs?.length) return undefined
    const { drawing } = this
    return this.commit((transaction, layerOf) => {
      // The first stair brings the style of its texts.
      const { selId: textStyleId } = queueTextStyle(transaction, _VCH_DIM)
      // The id from the transaction replaces the one from the sample, which may be absent. In the
      // new entity the stair's own attributes come after the defaults and win over them, and the
      // completed customedProps come last.
      for (const { typeName, ...attrs } of stairs) {
        const customedProps = { ...(attrs.customedProps as object), textStyleId }
        transaction.newEntity(typeName, { ...newEntityAttrs(drawing), layerId: layerOf(), ...attrs, customedProps })
      }
    })
  }
}
