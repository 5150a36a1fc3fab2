/*
 * Runs the axis net jig and writes what it submits into the drawing. The records of one net share
 * a single transaction, together with the layer they go on.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { doteLayer } from '../../../shared/axisLayers.ts'
import { ArchCmd, type Placed } from '../../shared/archCmd.ts'
import { axisDashes } from '../axisRecord.ts'
import { AxisJig } from './axisJig.ts'

/** Places nets of axes until it is left, each as one step. */
export default class DrawAxisCmd extends ArchCmd<Placed[]> {
  protected readonly label = 'DrawAxisCmd'

  override initJig(attrs: this['attrs']) {
    return new AxisJig(attrs)
  }
  override onEnd(axes?: Placed[]): Promise<unknown> | undefined {
    if (!axes?.length) return undefined
    return this.commit((transaction) => {
      const layerId = upsertLayerByAttrs(transaction, doteLayer)
      const common = { ...newEntityAttrs(this.drawing), ...axisDashes(this.drawing) }
      // Later spreads win: a record's own attributes override the common ones, and the axis layer
      // overrides both.
      for (const { typeName, ...attrs } of axes) transaction.newEntity(typeName, { ...common, ...attrs, layerId })
    })
  }
}
