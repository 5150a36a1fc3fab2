/*
 * Base for held jigs whose preview lies on the layer of an architectural purpose, which each
 * subclass names in `layerFunction`.
 */
import { HeldJig } from '../../../shared/placing/heldJig.ts'
import { createPreviewLayerByFunction, type LayerTranslateKey } from '../../shared/layers.ts'

export abstract class ArchHeldJig<P extends object> extends HeldJig<P> {
  /** What its layer is for. */
  protected abstract readonly layerFunction: LayerTranslateKey

  protected previewLayer(): string {
    return createPreviewLayerByFunction(this.layerFunction, this.drawing).selId
  }
}
