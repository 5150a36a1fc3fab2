/*
 * Draws radii and diameters in a style that depends on a discipline and on the scale of the
 * drawing. The command works out the style's values for the jig, which lays them over the current
 * style while the dimension is being placed. At the end the style is worked out again inside the
 * transaction, queued there, and used by a dimension nested in a container entity. The two
 * commands at the end differ only in kind, style and container type.
 */
import { DimensionJig, type NewDimension } from '#commands/dimension/dimensionJig.ts'
import type { DimensionKind } from '#commands/dimension/kind.ts'
import { diametric, radial } from '#commands/dimension/radial/radial.ts'
import { newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import { layerStandardManager } from '#database/layers/standards.ts'
import { queueDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { makeNewDimensionStyleConfigs } from '../../shared/dimensionStyles.ts'
import { getLayerIdFromMajor, LayerTailEnum } from '../../shared/layers.ts'
import { ArchCmd } from '../shared/archCmd.ts'
import { symbolRatio } from '#plugins/shared/placing/symbolRatio.ts'

/** The style that the dimension will have may not be there yet, so its values are shown. */
class MajorDimensionJig extends DimensionJig {
  protected override get style() {
    const usual = super.style
    const dimensionInfo = (this.attrs.config.allDim ?? {}) as StyleOverrides
    // Both ways of reading the style get the same values: the overrides themselves, and the info
    // for a type with the overrides put in.
    return { ...usual, dimensionInfo, infoOf: (typeName: string) => usual.infoOf(typeName).replace(dimensionInfo) }
  }
}

/** Radii and diameters in the style of a discipline, at the scale of the drawing. */
abstract class MajorDimensionCmd extends ArchCmd<NewDimension> {
  protected abstract readonly kind: DimensionKind
  protected abstract readonly styleKind: 'RADIA' | 'DIAME'
  protected abstract readonly containerType: string

  /**
   * Called without a transaction for the preview and with one for the commit. The discipline's own
   * configuration comes first; the general one serves where there is no dispatcher, no such method
   * or no result.
   */
  private configFor(transaction?: BatchRequestTransaction) {
    const { drawing, editor, origin, styleKind } = this
    const ratio = symbolRatio({ drawing, editor })
    const own = layerStandardManager.dispatcherOf(drawing, origin)
    return (
      own?.getDimensionStyleConfigs?.(styleKind, ratio, drawing, origin, transaction) ??
      makeNewDimensionStyleConfigs(drawing, ratio, styleKind)
    )
  }
  override initJig(attrs: this['attrs']) {
    return new MajorDimensionJig({ ...attrs, config: this.configFor() }, this.kind)
  }
  override onEnd(made?: NewDimension): Promise<unknown> | undefined {
    if (!made) return undefined
    const { drawing } = this
    return this.commit((transaction) => {
      const layerId = getLayerIdFromMajor(transaction, this.origin, LayerTailEnum.DIM)
      const styleId = queueDimensionStyle(transaction, this.configFor(transaction)).selId
      // The overrides served the preview. The stored dimension refers to its style by styleId, so
      // they are left out of the record.
      const { dimensionInfo: _shown, ...dimension } = made.record
      const common = { ...newEntityAttrs(drawing), layerId }
      transaction.newEntity(this.containerType, {
        ...common,
        customedProps: { drawingRatio: symbolRatio(this) },
        nestedEntities: [{ ...common, ...dimension, styleId, defaultTextPt: false }],
      })
    })
  }
}

export class MajorRadialDimensionCmd extends MajorDimensionCmd {
  protected readonly label = 'majorRadialDimensionCmd'
  protected readonly kind = radial
  protected readonly styleKind = 'RADIA'
  protected readonly containerType = 'majorRadialDimension'
}
export class MajorDiametricDimensionCmd extends MajorDimensionCmd {
  protected readonly label = 'majorDiametricDimensionCmd'
  protected readonly kind = diametric
  protected readonly styleKind = 'DIAME'
  protected readonly containerType = 'majorDiametricDimension'
}
