import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import { drawLine, getPatternLength, LINE_TYPE } from './lineTypes.ts'
import { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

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

const PREVIEW = { width: 120, height: 30 }

export class DbLayer extends DbObject<LayerAttrs> {
  static override readonly typeName = ObjectNameEnum.Layer
  static override readonly drawingAttributeName = 'layers'

  /** The picture that selectors show. */
  declare lineImgSrc?: string

  /** The record with which everything on the layer was last shown. */
  private shownAs = this.attrs

  /** Whether only a lock has come or gone since everything was last shown, which can't be seen. */
  showsOnlyLock(): boolean {
    const { shownAs: before, attrs: now } = this
    this.shownAs = now
    const isSame = (key: string) => before[key] === now[key]
    return !isSame('locked') && Object.keys({ ...before, ...now }).every((key) => key === 'locked' || isSame(key))
  }

  get name(): string {
    return this.attrs.name
  }
  get visible(): boolean {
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
    return Number(this.attrs.transparency ?? 0) || 0
  }
  isDefault(): boolean {
    return this.attrs.isDefault === true
  }
  /** The layer of a referenced drawing cannot be changed from here. */
  isOfReference(): boolean {
    const parentId = this.attrs.parent_id
    return Boolean(parentId && this._drawing.externalReferenceManager?.externalReferenceDrawing.has(parentId))
  }

  /** Whether anything lies on the layer, in the model or on a sheet. */
  isHaveEntity(): boolean {
    const { layouts } = this._drawing
    const lists = [this._drawing.entities(), ...layouts.map((layout) => layout.entities())]
    return lists.some((list) => list.some((entity) => !entity.isDestroyed() && entity.layer === this))
  }

  /** A picture of a line on this layer, drawn once unless `isUpdate` asks for another. */
  toPreview(width = PREVIEW.width, height = PREVIEW.height, isUpdate = false, drawing = this._drawing): string {
    if (this.lineImgSrc && !isUpdate) return this.lineImgSrc
    const { color, lineType = LINE_TYPE.default, lineWeight } = this.attrs
    const length = getPatternLength(lineType, drawing.getLineTypeMap(), drawing.systemVariable.lineFileType) || 30
    this.lineImgSrc = drawLine(drawing, length, { color, lineType, lineWeight }, width, height)
    return this.lineImgSrc
  }
  /** After the look of the layer has changed. */
  updatePreivew(): void {
    this.toPreview(undefined, undefined, true)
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
  return {
    parent_id: drawing.layerParent,
    name: template.name ?? '',
    color: template.color ?? '7',
    lineType: template.lineType ?? 'Continuous',
    lineWeight: template.lineweight ?? template.lineWeight ?? -3,
    visible: true,
    printing: template.printing ?? true,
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
