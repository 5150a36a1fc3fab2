/*
 * Runs the corner pillar jig and writes its result in one transaction. Without a pillar to update
 * it creates a new entity with its own layer and hatch layer; otherwise it changes the existing
 * one in place. A cancelled jig gives no result and commits nothing.
 */
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchType } from '../../../shared/names.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { CornerPillarJig, type CornerPillarResult } from './cornerPillarJig.ts'

/** Fills a corner of walls, or changes a pillar that does. */
export default class DrawCornerPillarCmd extends ArchCmd<CornerPillarResult> {
  protected readonly label = 'DrawCornerPillarCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.PILLAR

  override initJig(attrs: this['attrs']) {
    return new CornerPillarJig(attrs)
  }
  override onEnd(result?: CornerPillarResult): Promise<unknown> | undefined {
    if (!result) return undefined
    const { pillarAttrs, updatePillar } = result
    return this.commit(
      (transaction, layerOf) => {
        if (updatePillar) {
          const { material, dataArray } = pillarAttrs
          // Only the material and the legs come from the jig. Position, walls and hatch layer are
          // taken from the pillar as it is now, so changes made to them while the panel was open
          // survive.
          const customedProps = { ...updatePillar.customedProps, material, dataArray }
          updatePillar.replaceAttrs({ ...updatePillar.attrs, customedProps })
          transaction.updateEntity(updatePillar)
          return
        }
        transaction.newEntity(ArchType.CORNER_PILLAR, {
          ...newEntityAttrs(this.drawing),
          layerId: layerOf(),
          customedProps: { ...pillarAttrs, hatchLayerId: layerOf(LayerTranslateKeyEnum.PILLAR_HATCH) },
        })
      },
      updatePillar ? [updatePillar] : [],
    )
  }
}
