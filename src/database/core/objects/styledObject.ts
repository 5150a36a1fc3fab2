import { TypeEnum } from '#common/objectTypes.ts'
import type { EntityAttrs, ParentStyle } from './entityTypes.ts'
import type { DbLayer } from '../tables/layer.ts'
import { getLineTypeOf, getScaledLineTypeOf, getStrokeWidth } from '../tables/lineTypes.ts'
import { DbObject } from './object.ts'
import type { DrawStyle, LineTypeRecord } from './renderer.ts'

/**
 * The look in force: what the record says itself, else the block around it or the layer. These getters run for every
 * entity that is drawn, so they make no objects.
 */
export abstract class DbStyledObject<A extends EntityAttrs = EntityAttrs> extends DbObject<A> {
  declare protected _parentStyle?: ParentStyle
  declare private _lineTypeName?: string
  declare inPreview?: boolean
  declare isShowOutline?: boolean

  /** Whether a block around it changes nothing in its look. */
  fixedSelfStyle(): boolean {
    return false
  }

  // ----- style in force -----

  /** Whether it names no layer and is seen on one that its kind has. */
  get isOnLayerOfKind(): boolean {
    return false
  }
  /** Pieces that are made to be shown name no layer: theirs is that of what they belong to. */
  private get isPiece(): boolean {
    return this._parentStyle?.layer !== undefined && !this.attrs.layerId && !this.attrs.parent_id
  }
  get layer(): DbLayer | undefined {
    if (this.isPiece && !this.isOnLayerOfKind) return this._parentStyle?.layer
    if (this._layer) return this._layer
    const { layerId, parent_id } = this.attrs
    const drawing = this._drawing
    let layer = layerId ? drawing.layerMap.get(layerId) : undefined
    const parent = parent_id
      ? (this.parent as (DbObject & { getLayerFromParent?(id: string): DbLayer | undefined }) | undefined)
      : undefined
    if (!layer && layerId) layer = parent?.getLayerFromParent?.(layerId)
    if (!layer && parent_id && parent !== drawing && !parent_id.startsWith(`${TypeEnum.layout}:`))
      layer = drawing.zeroLayer
    layer ??= drawing.fallbackLayer()
    this._layer = layer
    return layer
  }

  /** Whether the test holds for one of the layers on which it shows something. Asked for everything after layers changed. */
  someLayer(test: (layer: DbLayer | undefined) => boolean): boolean {
    return test(this.layer)
  }
  getLayers(): (DbLayer | undefined)[] {
    const found: (DbLayer | undefined)[] = []
    this.someLayer((layer) => found.push(layer) === 0)
    return found
  }

  private get underParentLayer(): boolean {
    if (this._parentStyle === undefined) return false
    const { layer } = this
    return !layer || layer.attrs.name === '0' || (layer === this._parentStyle.layer && this.isPiece)
  }

  /** Whose look counts "by layer": what lies on layer "0" of a block is seen on the layer of the block. */
  get shownLayer(): DbLayer | undefined {
    return (this.underParentLayer && this._parentStyle?.layer) || this.layer
  }

  get color(): string {
    const own = this.attrs.color
    if (own && own !== 'ByLayer' && own !== 'ByBlock') return own
    // What says nothing at all, such as generated content, looks like what it belongs to.
    if (own === 'ByBlock' || (!own && this.underParentLayer && this._parentStyle?.color))
      return this._parentStyle?.color ?? '7'
    return this.shownLayer?.attrs.color ?? '7'
  }

  get lineTypeName(): string {
    if (this._lineTypeName) return this._lineTypeName
    const own = this.attrs.lineType
    if (own && own !== 'ByLayer' && own !== 'ByBlock') return own
    if (own === 'ByBlock' || (!own && this.underParentLayer && this._parentStyle?.lineType))
      return this._parentStyle?.lineType ?? 'Continuous'
    return this.shownLayer?.attrs.lineType ?? 'Continuous'
  }

  set lineTypeName(name: string | undefined) {
    this._lineTypeName = name
  }

  get lineWeight(): number {
    const own = this.attrs.lineWeight
    if (own !== undefined && own !== -1 && own !== -2) return own
    if (own === -2 || (own === undefined && this.underParentLayer && this._parentStyle?.lineWeight !== undefined))
      return this._parentStyle?.lineWeight ?? -3
    return this.shownLayer?.attrs.lineWeight ?? -3
  }

  get opacity(): number {
    return this.parseOpacity(this.attrs.opacity, this.layer, this._parentStyle)
  }

  parseOpacity(opacity?: number, layer?: DbLayer, parent?: ParentStyle): number {
    if (opacity !== undefined && opacity >= 0) return opacity
    const onZero = layer?.attrs.name === '0'
    if (opacity === -2 || (parent && onZero)) return parent ? this.parseOpacity(parent.opacity, parent.layer) : 0
    if (opacity === -1 || opacity === undefined) {
      if (opacity === undefined && parent?.opacity && !layer?.opacity)
        return parent.opacity === -1 ? (parent.layer?.opacity ?? 0) : parent.opacity
      if (!onZero || !parent?.layer) return layer?.opacity ?? 0
      return parent.layer.opacity ?? 0
    }
    return 0
  }

  /** The drawing's scale of all line types counts as well. */
  getLineTypeScale(): number {
    const { lineType, lineTypeScale } = this.attrs
    const isOwn = lineType && lineType !== 'ByLayer' && lineType !== 'ByBlock'
    const scale = lineTypeScale || (isOwn ? 1 : this._parentStyle?.lineTypeScale) || 1
    return scale * (this._drawing.systemVariable.ltscale || 1)
  }

  get lineWeightValue(): number {
    if (this.inPreview) return getStrokeWidth(this.lineWeight)
    if (this.isShowOutline || this._drawing.systemVariable.lwdisplay) return this.adjustLineWeight()
    return 0
  }

  adjustLineWeight(): number {
    const weight = this.lineWeight
    if (weight <= 0) return 0
    const scale = this._drawing.systemVariable.lineWeightScale ?? 1
    const width = getStrokeWidth(weight)
    if (scale > 5) return width
    const scaled = width * scale
    return scaled > 1 && scaled < 3 ? 3 : scaled
  }

  /** Scaled by the entity's own factor; a copy where anything differs from the table. */
  get lineType(): LineTypeRecord {
    return getScaledLineTypeOf(this)
  }

  /** The shared record, without scaling: what drawing uses. */
  getOriginLineType(): LineTypeRecord {
    return getLineTypeOf(this)
  }

  getDrawStyle(style?: DrawStyle): Required<DrawStyle> {
    return {
      color: style?.color ?? this.color,
      lineType: style?.lineType ?? this.getOriginLineType(),
      lineWeightValue: style?.lineWeightValue ?? this.lineWeightValue,
      lineWeight: style?.lineWeight ?? this.lineWeight,
      opacity: style?.opacity ?? this.opacity,
      lineTypeScale: style?.lineTypeScale ?? this.getLineTypeScale(),
    }
  }

  getRenderStyle(): ParentStyle {
    const layer = this.shownLayer
    return {
      layer,
      color: this.color,
      lineType: this.lineTypeName,
      lineWeight: this.lineWeight,
      opacity: this.opacity,
    }
  }

  get parentStyle(): ParentStyle | undefined {
    return this._parentStyle
  }

  setParentStyle(style: ParentStyle | null): void {
    this._parentStyle = style ?? undefined
  }

  checkSameInParentStyle(parentStyle?: ParentStyle): boolean {
    if (parentStyle?.layer?.locked) return false
    if (this.fixedSelfStyle()) return true
    const look = () => [this.color, this.opacity, this.lineTypeName.toLowerCase(), this.lineWeightValue].join('|')
    this.setParentStyle(null)
    const alone = look()
    this.setParentStyle(parentStyle ?? null)
    const inside = look()
    this.setParentStyle(null)
    return alone === inside
  }
}
