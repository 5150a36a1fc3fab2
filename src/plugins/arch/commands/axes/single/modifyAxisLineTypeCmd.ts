/*
 * Switches the line type of the axis layers between dashed and solid in one commit. The axes
 * themselves are not changed, and layers that the drawing doesn't have are passed over.
 */
import { EmptyCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import { findLayer } from '#database/layers/layers.ts'
import { DOTE } from '../../../shared/axisLayers.ts'
import { layerNameFor, LayerTranslateKeyEnum } from '../../../shared/layers.ts'

const SOLID = 'Continuous'

/** Axes are drawn dashed, and solid while somebody measures from them. Those of nets lie on a layer of their own. */
export default class ModifyAxisLineTypeCmd extends EmptyCmd {
  override onInitJig(): void {
    this.drawing.selectSet.reset()
  }
  override onEnd(): void {
    const { drawing, attrs } = this
    const names = [layerNameFor(LayerTranslateKeyEnum.AXIS, drawing, attrs.subType), DOTE]
    const layers = names.map((name) => findLayer(drawing, name)).filter((layer) => layer !== undefined)
    if (!layers.length) return
    // The first layer found decides for both, so they end up alike even if they differed before. A
    // layer without a line type counts as solid.
    const isSolid = [SOLID, 'solid'].includes(layers[0].attrs.lineType ?? SOLID)
    void commitChanges(this, 'ModifyAxisLineTypeCmd', layers, (transaction) => {
      for (const layer of layers) {
        layer.updateAttrs((draft) => {
          draft.lineType = isSolid ? DOTE : SOLID
        })
        transaction.updateLayer(layer)
      }
    })
  }
}
