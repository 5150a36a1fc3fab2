import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { lengthItem, sizeItem, styleOptions } from '#database/entities/base/propertyRows.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point, PolylineItem } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { transformItems, vertices } from '#geometry/polyline/items.ts'
import { modifyItem, paramPoint } from '#geometry/polyline/params.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { type BesideLine, longestPiece, textBesideLine, type TextPlace } from '#plugins/shared/leaders/textPlaces.ts'
import { DbDimensionWithArchText } from '../../../shared/annotation/archTextDimension.ts'
import { GeoSymbolDimension } from '../../../shared/annotation/geoSymbolDimension.ts'
import type { SymbolDimensionAttrs } from '../../../shared/annotation/symbolDimension.ts'
import { LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'

/** Where on the longest piece of the path the texts stand. */
export const ArrowDimensionAlignment = {
  LINE_START_DOUBLE_TEXT: 'LINE_START_DOUBLE_TEXT',
  LINE_MIDDLE_DOUBLE_TEXT: 'LINE_MIDDLE_DOUBLE_TEXT',
  LINE_END_DOUBLE_TEXT: 'LINE_END_DOUBLE_TEXT',
} as const
export type ArrowDimensionAlignment = keyof typeof ArrowDimensionAlignment

export const ARCH_ARROW_DIMENSION_ALIGN_METHODS: readonly { name: ArrowDimensionAlignment; intlKey: string }[] = [
  { name: 'LINE_START_DOUBLE_TEXT', intlKey: 'arch.arrowDimension.atStart' },
  { name: 'LINE_MIDDLE_DOUBLE_TEXT', intlKey: 'arch.arrowDimension.atMiddle' },
  { name: 'LINE_END_DOUBLE_TEXT', intlKey: 'arch.arrowDimension.atEnd' },
]

const places: Readonly<Record<string, BesideLine['at']>> = {
  LINE_START_DOUBLE_TEXT: 'start',
  LINE_END_DOUBLE_TEXT: 'end',
}

export interface ArrowDimensionAttrs extends SymbolDimensionAttrs {
  /** The path, to the tip of the arrow. */
  dataArray: PolylineItem[]
  arrow1: string
  /** On paper. */
  arrowSize: number
  upText: string
  downText: string
  alignment: ArrowDimensionAlignment
  /** How far texts stand off, relative to their height. */
  distRatio: number
  /** Of what its text tells, for whoever keeps it true. */
  toldOf?: { id: string; [detail: string]: unknown }
}

export const DEFAULT_ARROW_DIMENSION_ATTRS = {
  ...{ dataArray: [], arrow1: 'closedFilled', arrowSize: 3, upText: '', downText: '', bgMark: false },
  ...{ alignment: ArrowDimensionAlignment.LINE_MIDDLE_DOUBLE_TEXT, distRatio: 0.3, textColor: '7' },
}

export class GeoArrowDimension extends GeoSymbolDimension<ArrowDimensionAttrs> {
  /** Above and below the path as one reads it. */
  static calculateMultiTextPosition(attrs: ArrowDimensionAttrs): { upAttrs: TextPlace; downAttrs?: TextPlace } {
    const { dataArray, alignment, distRatio, fontSize, drawingRatio, drawingRotate: layout, downText } = attrs
    const points = vertices(dataArray)
    const [start, end] = points.length > 1 ? longestPiece(points) : [points[0], points[0]]
    const look = { at: places[alignment] ?? 'middle', gap: distRatio * fontSize * drawingRatio, layout } as const
    const beside = (isBelow: boolean) =>
      textBesideLine(start ?? { x: 0, y: 0 }, end ?? { x: 1, y: 0 }, { ...look, isBelow })
    return { upAttrs: beside(false), ...(downText && { downAttrs: beside(true) }) }
  }

  getPolyline(): DbEntity {
    return this.make('polylinePlus', { dataArray: structuredClone(this.attrs.dataArray), closed: false })
  }
  /** Its back lies on the path, also where that is bent. */
  getArrows(): DbEntity[] {
    const { dataArray, arrow1, arrowSize, drawingRatio } = this.attrs
    const last = dataArray.slice(-1)
    const length = last.length ? new GeoPolyline(last).getLength() : 0
    if (!length) return []
    const size = arrowSize * drawingRatio
    const [{ endPoint: tip }] = last
    const back = paramPoint(last, Math.max(0, 1 - size / length))
    return this.createArrowModel(tip, directionAngle(back, tip), size, arrow1)
  }
  override get entities(): DbEntity[] {
    return this.attrs.dataArray.length ? [this.getPolyline(), ...this.getArrows()] : []
  }
}

/** An arrow along a path, such as the way up a stair, with a text above it and one below. */
export class DbArrowDimension extends DbDimensionWithArchText<ArrowDimensionAttrs> {
  static override readonly typeName: string = ArchObjectNameEnum.ArrowDimension
  static override readonly layerKey = LayerTranslateKeyEnum.ARROW_DIMENSION
  static override readonly refs: readonly RefPath[] = [
    ...DbDimensionWithArchText.refs,
    { path: 'toldOf.id', lone: 'drop' },
  ]
  static override readonly defaultAttrs = DEFAULT_ARROW_DIMENSION_ATTRS
  static override readonly sizes = ['fontSize', 'arrowSize']
  static override readonly looks = ['arrow1', 'arrowSize', 'alignment', 'distRatio']
  static override readonly writings = [{ content: 'upText' }, { content: 'downText' }]

  override toGeoSymbolDimension(): GeoArrowDimension {
    return new GeoArrowDimension(this.attrs, this._drawing)
  }
  protected override textPlaces(): TextPlace[] {
    const { upAttrs, downAttrs } = GeoArrowDimension.calculateMultiTextPosition(this.attrs)
    return downAttrs ? [upAttrs, downAttrs] : [upAttrs]
  }
  hasDownText(): boolean {
    return Boolean(this.attrs.downText)
  }

  /** Bends of the path need more than their ends. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    super.transformBy(tf, skipChangedKeys)
    this.replaceAttrs({ ...this.attrs, dataArray: transformItems(this.attrs.dataArray, tf) }, skipChangedKeys)
    // Also for the copies that a turned block shows, which don't count as changed.
    this.updateMultiTextsPosition()
  }
  updateMultiTextsPosition(): void {
    const [upper, lower = upper] = this.textPlaces()
    for (const [i, text] of this.getArchTexts().entries()) {
      const { position, rotate, ...anchor } = i ? lower : upper
      text.replaceAttrs({ ...text.attrs, position, rotate, customedProps: { ...text.customedProps, ...anchor } })
    }
    this.clearCaches()
  }

  override getGripPoints(): GripPoint[] {
    return vertices(this.attrs.dataArray).map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const dataArray = this.attrs.dataArray.map((item, i) => {
      if (i !== index && i !== index - 1) return item
      return modifyItem(item, i === index ? newPos : item.startPoint, i === index ? item.endPoint : newPos)
    })
    this.replaceAttrs({ ...this.attrs, dataArray })
  }

  override getProperty(): PropertyGroup[] {
    const items: PropertyGroup['items'] = [
      sizeItem('associatedTextHeight', 'wsd.common.textHeight'),
      {
        name: 'textStyleId',
        intlId: 'word.textStyle',
        kind: 'select',
        options: styleOptions(this._drawing.textStyles),
      },
      {
        name: 'alignment',
        intlId: 'arch.arrowDimension.alignMethod',
        kind: 'select',
        options: ARCH_ARROW_DIMENSION_ALIGN_METHODS.map(({ name, intlKey }) => ({ value: name, labelIntlId: intlKey })),
      },
      { name: 'upText', intlId: 'arch.arrowDimension.upText', kind: 'string' },
      ...(this.hasDownText()
        ? [{ name: 'downText', intlId: 'arch.arrowDimension.downText', kind: 'string' as const }]
        : []),
      lengthItem('arrowSize', 'noun.arrowsSize', { min: 0 }),
      { name: 'associatedTextColor', intlId: 'arch.arrowDimension.textColor', kind: 'color' },
      { name: 'distRatio', intlId: 'arch.arrowDimension.gap', kind: 'number', min: 0 },
    ]
    return [...super.getProperty(), { groupIntlId: 'noun.property.data', items }]
  }
  override setProperty(key: string, value: unknown): void {
    if (key !== 'arrowSize' && key !== 'distRatio') super.setProperty(key, value)
    else if (Number.isFinite(Number(value)) && Number(value) >= 0)
      this.replaceAttrs({ ...this.attrs, [key]: Number(value) })
  }
}

export const isDbArrowDimension = (object: unknown): object is DbArrowDimension => object instanceof DbArrowDimension
