/*
 * Turns one finished numbering into one commit. The jig hands over a function instead of finished
 * records, because the ids of the text and dimension styles are known only once both styles are
 * queued in the transaction. The records that the function returns are then adjusted to the axes
 * they stand on, created as entities and named in those axes, so one undo takes them back
 * together.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { queueArchDimensionStyle } from '#database/styles/archDimensions.ts'
import { _VCH_AXIS, queueTextStyle } from '#database/styles/textStyles.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { nameInAxes, onAxes } from '../axisTies.ts'
import { AxisDimensionJig, type Build } from './axisDimensionJig.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

/** Numbers axes until it is left. Each numbering is one step, with the dimensions and styles that come with it. */
export default class AxisDimensionCmd extends ArchCmd<Build> {
  protected readonly label = 'AxisDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.AXIS_DIMENSION

  override initJig(attrs: this['attrs']) {
    return new AxisDimensionJig(attrs)
  }
  override onEnd(build?: Build): Promise<unknown> | undefined {
    if (!build) return undefined
    const { drawing, editor, view } = this
    return this.commit((transaction, layerOf) => {
      const placed = build({
        drawingRatio: symbolRatio({ drawing, editor }),
        rotate: view.coordinate.currentRotate,
        textStyleId: queueTextStyle(transaction, _VCH_AXIS).selId,
        dimensionStyleId: queueArchDimensionStyle(transaction).selId,
      })
      for (const { typeName, customedProps, ...attrs } of placed) {
        // A record without custom properties, such as the plain text of a `singleType3` numbering,
        // has nothing to adjust and is created as built.
        const props = customedProps ? { customedProps: onAxes(drawing, editor, customedProps as object) } : {}
        const record = { ...newEntityAttrs(drawing), ...attrs, ...props, layerId: layerOf() }
        nameInAxes(transaction, transaction.newEntity(typeName, record))
      }
    })
  }
}
