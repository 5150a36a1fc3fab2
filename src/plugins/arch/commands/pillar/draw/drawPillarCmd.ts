/*
 * Turns what the pillar jig hands over into entities, whether one placed pillar or many made from
 * outlines. The new pillars and the removal of their outlines share one transaction, so neither
 * happens without the other.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { PillarJig, type PlacedPillars } from './pillarJig.ts'

/** Every placing is a step of its own. */
export default class DrawPillarCmd extends ArchCmd<PlacedPillars> {
  protected readonly label = 'DrawPillarCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PILLAR

  override initJig(attrs: this['attrs']) {
    return new PillarJig(attrs)
  }
  override onEnd(placed?: PlacedPillars): Promise<unknown> | undefined {
    // The list is empty when every selected outline was erased before Enter.
    if (!placed?.pillars.length) return undefined
    const { pillars, deleteItems } = placed
    const { drawing, editor } = this
    return this.commit((transaction, layerOf) => {
      // The layers and the drawing ratio come after the pillar's own fields and so win over any of
      // the same name.
      for (const pillar of pillars)
        transaction.newEntity(ArchObjectNameEnum.Pillar, {
          ...newEntityAttrs(drawing),
          ...pillar,
          layerId: layerOf(),
          hatchLayerId: layerOf(LayerTranslateKeyEnum.PILLAR_HATCH),
          drawingRatio: editor.systemSetting.globalScale,
        })
      for (const outline of deleteItems) transaction.destroyEntity(outline)
    }, deleteItems)
  }
}
