/*
 * A layer as an object of the drawing, with getters that supply defaults for attributes a record
 * may lack. Its create, update and destroy hooks pass each change on to the drawing, which is told
 * only after the layer's own state has been brought up to date. A helper builds the complete
 * record for a new layer.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from './drawing.ts'
import { DbObject } from './object.ts'
import type { ObjectAttrs } from './record.ts'

export interface LayerAttrs extends ObjectAttrs {
  name: string
  color?: string
  lineType?: string
  lineWeight?: number
  visible?: boolean
  printing?: boolean
  isDefault?: boolean
  desc?: string
  frozen?: boolean
  vpFrozen?: boolean
  locked?: boolean
  /** Percent, as text. */
  transparency?: string
  isCurrentLayer?: boolean
  isWireLayer?: boolean
}

export class DbLayer extends DbObject<LayerAttrs> {
  static override readonly typeName = ObjectNameEnum.Layer
  static override readonly drawingAttributeName = 'layers'

  get name(): string {
    return this.attrs.name
  }
  get visible(): boolean {
    // Compared with false, so a missing value means visible; printing works the same way. Frozen,
    // locked and default need an explicit true.
    return this.attrs.visible !== false
  }
  get frozen(): boolean {
    return this.attrs.frozen === true
  }
  get locked(): boolean {
    return this.attrs.locked === true
  }
  get printing(): boolean {
    return this.attrs.printing !== false
  }
  get opacity(): number {
    // '30' gives 30; missing, empty or non-numeric text gives 0, never NaN.
    return Number(this.attrs.transparency ?? 0) || 0
  }
  isDefault(): boolean {
    return this.attrs.isDefault === true
  }
  /** The layer of a referenced drawing cannot be changed from here. */
  isChangeLocked(): boolean {
    // Without a parent, or in a drawing without a reference manager, the answer is false.
    const parentId = this.attrs.parent_id
    return Boolean(parentId && this._drawing.externalReferenceManager?.externalReferenceDrawing.has(parentId))
  }

  override onCreate(attrs?: LayerAttrs): void {
    this.reset(attrs)
    this._drawing.addLayer(this)
  }
  override onUpdate(attrs?: LayerAttrs): void {
    this.reset(attrs)
    this._drawing.updateLayer(this)
  }
  override onDestroy(): void {
    super.onDestroy()
    this._drawing.destroyLayer(this)
  }
}

/** The record of a new layer; `template` may come from a layer standard, which spells "lineweight". */
export function getNewLayerAttrs(
  template: Partial<LayerAttrs> & { lineweight?: number } = {},
  drawing: Pick<DbDrawing, 'layerParent'>,
): LayerAttrs {
  // Only name, colour, line type, line weight and description come from the template; a locked or
  // hidden template still gives an unlocked, visible layer. The spelling "lineweight" wins over
  // lineWeight, and a weight of 0 is kept, since only null or undefined falls through to -3.
  return {
    parent_id: drawing.layerParent,
    name: template.name ?? '',
    color: template.color ?? '7',
    lineType: template.lineType ?? 'Continuous',
    lineWeight: template.lineweight ?? template.lineWeight ?? -3,
    visible: true,
    printing: true,
    isDefault: false,
    ...(template.desc === undefined ? {} : { desc: template.desc }),
    frozen: false,
    vpFrozen: false,
    locked: false,
    transparency: '0',
    isCurrentLayer: false,
    isWireLayer: false,
  }
}
