/*
 * Keeps named closed outlines as one entity and derives from them what is drawn, their areas in
 * square metres and the values of the formulas. Moving, dragging and stretching compute new items
 * and store them in the custom properties, from which outlines and names are built again. Grips
 * and corners are addressed by running numbers across the lines, so the lines must keep their
 * order between listing and moving. A follower carries changed values into the tables before a
 * commit.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, SelectPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { atOrigin, combined, type Placement } from '#database/entities/block/placement.ts'
import type { DbPolyline } from '#database/entities/polyline/polyline.ts'
import { stretchItems } from '#database/entities/polyline/edit.ts'
import { centerPos, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { samePoint, sub } from '#geometry/base/vec.ts'
import { closingItem, copyItems, gripPoints, transformItems, vertices } from '#geometry/polyline/items.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { moveGripPointsAt } from '#geometry/polyline/vertexEdit.ts'
import { edgeRecord } from '#geometry/region/record.ts'
import { simpleCurves } from '#geometry/region/track.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../../shared/layers.ts'
import { ArchObjectNameEnum } from '../../../shared/names.ts'
import { squareMetre } from '../../../shared/units.ts'
import { Territory } from '../loops.ts'
import { followAreaLines } from './following.ts'
import { type FormulaTab, formulaValues } from './formulas.ts'

/**
 * The name is also the key by which areas and formulas find the line, so it has to be unique
 * within the group.
 */
export interface AreaLine {
  name: string
  /** Always closed: its last end joins its first start. */
  dataArray: PolylineItem[]
}

export interface AreaLineProps {
  areaLines: AreaLine[]
  showName: boolean
  /** The tables that show it. */
  tableIds: string[]
  customFormulas: FormulaTab[]
  /**
   * Scales the height of the names; missing or 0 counts as 100.
   */
  drawingRatio?: number
}

/** On paper. */
const NAME_SIZE = 3.5
/** The frame stands a little off its lines. */
const FRAME = 1.05

const isInside = (point: Point, rect: Rect | undefined) => !rect || GeoPoint.isPointInRect(point, rect)

/**
 * Corners for which the test holds move by the offset; their numbers count within this one line.
 */
const stretched = (items: PolylineItem[], isPicked: (vertex: number) => boolean, offset: Point): PolylineItem[] =>
  stretchItems(items, new Set([...vertices(items).keys()].filter(isPicked)), offset)

/** The outlines from which the areas of a building are counted, with the formulas that put them together. */
export class DbArchAreaLineGroup extends DbCustomBlockEntity<AreaLineProps> {
  static override readonly typeName: string = ArchObjectNameEnum.AreaLine
  static override readonly refs = [{ path: 'customedProps.tableIds[]', lone: 'drop' as const }]
  static override readonly defaultProps: object = { areaLines: [], showName: true, tableIds: [], customFormulas: [] }

  override onInitialized(): void {
    this._drawing.followers.add(followAreaLines, 'areas')
  }

  override beforeSetAttrs(record: CustomAttrs<AreaLineProps>): CustomAttrs<AreaLineProps> {
    const filled = super.beforeSetAttrs(record)
    const { areaLines, tableIds, customFormulas } = filled.customedProps
    // Missing lists become empty ones, since the other methods loop over them unchecked.
    filled.customedProps = {
      ...filled.customedProps,
      areaLines: areaLines ?? [],
      tableIds: tableIds ?? [],
      customFormulas: customFormulas ?? [],
    }
    return filled
  }
  override getDefaultLayer(): LayerAttrs {
    return getLayerAttrsByType(LayerTranslateKeyEnum.ARCH_AREA_TABLE, this._drawing)
  }

  private get lines(): readonly AreaLine[] {
    return this.customedProps.areaLines
  }
  private writeLines(change: (line: AreaLine, index: number) => PolylineItem[]): void {
    const areaLines = this.lines.map((line, i) => ({ ...line, dataArray: change(line, i) }))
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, areaLines } })
  }

  // ----- what it shows and counts -----

  getPolyLines(): DbPolyline[] {
    return this.lines.map(({ dataArray }) =>
      this._drawing.createTempEntity<DbPolyline>(ObjectNameEnum.PolylinePlus, { dataArray, closed: true }),
    )
  }
  getPolyLinesBbox(): Bbox {
    return mergeBboxArray(this.getPolyLines().map((line) => line.bbox()))
  }
  /** Square metres by name. */
  getAreas(): Map<string, number> {
    // An outline of 4000 by 4000 millimetres gives 16. Of two lines with the same name the map
    // keeps the later one.
    const areas = this.getPolyLines().map((line) => line.getArea() / squareMetre(this._drawing))
    return new Map(this.lines.map(({ name }, i) => [name, areas[i]]))
  }
  /** Of the formulas of a tab, in square metres by name. */
  getFormulaValues(tagName: string): Map<string, number> {
    const tab = this.customedProps.customFormulas.find((one) => one.tagName === tagName)
    return formulaValues(tab?.formulas ?? [], this.getAreas())
  }

  /** Those of the lines by name, those of the formulas by their numbers. */
  getAllValues(): Map<string, number> {
    const areas = this.getAreas()
    const all = new Map(areas)
    // Each tab is computed by itself, as its formulas find only each other and the lines. Ids
    // serve as keys because newFormula numbers them across all tabs, while names may repeat from
    // tab to tab.
    for (const { formulas } of this.customedProps.customFormulas) {
      const values = formulaValues(formulas, areas)
      for (const { id, name } of formulas) all.set(id, values.get(name) ?? 0)
    }
    return all
  }

  override buildTemplateEntitiesAttributes({ areaLines, showName, drawingRatio }: AreaLineProps): TemplateRecord[] {
    const drawn = areaLines.filter(({ dataArray }) => dataArray?.length)
    const outlines = drawn.map(
      ({ dataArray }): TemplateRecord => ({
        typeName: ObjectNameEnum.PolylinePlus,
        dataArray,
        closed: true,
      }),
    )
    if (!showName) return outlines
    const names = drawn.map(({ name, dataArray }): TemplateRecord => {
      // The place of the name is sought within a closed loop, so a closing piece is added where
      // one is needed; the stored items stay as they are.
      const closing = closingItem(true, dataArray)
      const curves = simpleCurves(new GeoPolyline(closing ? [...dataArray, closing] : dataArray))
      // At a ratio of 100 the height is 3.5 * 100 = 350. In the square from (0, 0) to (4000, 4000)
      // the text is centred on (2000, 2000).
      return {
        typeName: ObjectNameEnum.MultiText,
        delta: JSON.stringify([{ insert: name }]),
        fontSize: NAME_SIZE * (drawingRatio || 100),
        position: new Territory([curves.map(edgeRecord)]).innermost(),
        alignment: 'middle',
        verticalMode: 2,
      }
    })
    return [...outlines, ...names]
  }

  // ----- moving: the lines keep the place -----

  protected override writePlacement(
    _place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // The new movement and the present placement are worked into the items, and the placement goes
    // back to the origin; if it stayed, it would count twice. The corner (4000, 0), turned by 90°
    // and then moved by (0, 100), ends at (0, 4100).
    const whole = combined(tf(), this.getTransformMatrix())
    const areaLines = this.lines.map((line) => ({ ...line, dataArray: transformItems(line.dataArray, whole) }))
    const customedProps = { ...this.customedProps, areaLines }
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }
  override drawingRatioChange(drawingRatio: number): void {
    if (drawingRatio > 0) this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, drawingRatio } })
  }

  // ----- grips: those of each line, then the frame, which moves all of them -----

  /** Behind each grip the line that it belongs to and its number there. */
  private lineGrips(): { point: Point; line: number; index: number }[] {
    return this.lines.flatMap(({ dataArray }, line) =>
      gripPoints(dataArray).map((point, index) => ({ point: this.toDrawing(point), line, index })),
    )
  }
  override getGripPoints(): GripPoint[] {
    const grips = this.lineGrips().map(({ point }): GripPoint => ({ ...point }))
    if (!grips.length) return []
    const box = this.getPolyLinesBbox()
    const [scaleX, scaleY] = [box.maxX - box.minX, box.maxY - box.minY].map((size) => size * FRAME)
    // The frame must stay last, since moveGripPointsAt looks for it behind all line grips. Two
    // squares that together span 6000 get a frame of 6000 * 1.05 = 6300.
    return [...grips, { ...this.toDrawing(centerPos(box)), type: 'border', scaleX, scaleY }]
  }
  /**
   * Offsets and items are taken from originEntity, so repeated calls during one drag don't add up
   * as long as it stays unchanged.
   */
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbArchAreaLineGroup
    const grips = origin.lineGrips()
    const dragged = grips[index]
    if (!dragged) {
      const frame = origin.getGripPoints()[index]
      if (!frame) return
      const offset = sub(newPos, frame)
      this.writeLines((_, i) => stretched(origin.lines[i].dataArray, () => true, offset))
      return
    }
    // A closed line has its first start and last end at one point, so both grips must move or the
    // outline would open. Other lines with a corner there stay: dragging (4000, 4000) of the
    // larger square to (5000, 5000) takes it from 16 to 20, its neighbour keeps 4.
    const same = grips.filter(({ line, point }) => line === dragged.line && samePoint(point, dragged.point))
    const place = this.toOwnFrame(newPos)
    this.writeLines((line, i) => {
      if (i !== dragged.line) return line.dataArray
      // Several grips may be applied in turn, so each reads the untouched items and writes to the
      // copy; the origin keeps its own for the next call.
      const before = { dataArray: origin.lines[i].dataArray, closed: true }
      const after = { dataArray: copyItems(before.dataArray), closed: true }
      for (const grip of same) {
        // Grip 0 is the start of item 0, and each item then adds two. Grip 4 gives item ceil(4 /
        // 2) - 1 = 1 and number 4 - 2 * 1 = 2 there.
        const item = grip.index ? Math.ceil(grip.index / 2) - 1 : 0
        if (after.dataArray[item]) moveGripPointsAt(after, before, item, grip.index - 2 * item, place)
      }
      return after.dataArray
    })
  }

  // ----- stretching: the corners, numbered across all lines -----

  override getEndPoints(): Point[] {
    // The last end repeats the start and is numbered too, so a square takes five numbers.
    return this.lines.flatMap(({ dataArray }) => vertices(dataArray).map((point) => this.toDrawing(point)))
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getEndPoints().flatMap((point, index) => (isInside(point, rect) ? [{ index, point }] : []))
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    const { lines } = originEntity as DbArchAreaLineGroup
    let first = 0
    this.writeLines((_, i) => {
      const { dataArray } = lines[i]
      // Turns running numbers into those of this line, counted as in getEndPoints. Of two squares
      // the second starts at 5, so 6 and 7 become 1 and 2 there, while in the first they match no
      // corner.
      const from = first
      first += vertices(dataArray).length
      const picked = new Set(points.map(({ index }) => index - from))
      return stretched(dataArray, (vertex) => picked.has(vertex), offset)
    })
  }

  override getProperty(): PropertyGroup[] {
    const items: PropertyGroup['items'] = [
      { name: 'showName', intlId: 'arch.areaLine.showName', kind: 'select', options: YES_OR_NO_OPTIONS },
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    return key === 'showName' ? this.customedProps.showName : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // Whatever comes in for showName is stored as true or false.
    if (key !== 'showName') super.setProperty(key, value)
    else this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, showName: Boolean(value) } })
  }
}
