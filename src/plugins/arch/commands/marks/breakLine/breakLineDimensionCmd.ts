import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { BreakLineDimensionJig, type BreakLines } from './breakLineJig.ts'

/** Says that what is drawn goes on behind a line, or around a shape. */
export default class BreakLineDimensionCmd extends ArchCmd<BreakLines> {
  protected readonly label = 'BreakLineDimensionCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.SYMBOL

  override initJig(attrs: this['attrs']) {
    return new BreakLineDimensionJig(attrs)
  }
  override onEnd(lines?: BreakLines): Promise<unknown> | undefined {
    if (!lines?.attrs.length) return undefined
    return this.commit((transaction, layerOf) => {
      for (const { typeName, ...attrs } of lines.attrs)
        transaction.newEntity(typeName, { ...newEntityAttrs(this.drawing), layerId: layerOf(), ...attrs })
      for (const shape of lines.delModels) transaction.destroyEntity(shape)
    })
  }
}
