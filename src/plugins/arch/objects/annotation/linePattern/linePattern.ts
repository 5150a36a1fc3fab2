/*
 * Repeats a symbol along a path of lines and arcs and lets the whole be edited by that path. The
 * stored props hold the path and the way cells are laid; the cells are derived from them and the
 * symbol's box, and a bare polyline stands in when there are none. Moving, gripping and stretching
 * compute a new path in drawing coordinates and store it with the placement reset to the origin.
 * Offset and trimming work on the path too and yield patterns with the same look. The palette
 * changes the remaining props without touching the path.
 */
import { aboveZero } from '#database/entities/base/propertyRows.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint, IntersectOptions, SelectPoint } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { atOrigin, combined, type Placement } from '#database/entities/block/placement.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { trimmedStretch } from '#database/entities/polyline/edit.ts'
import type { DbPolyline } from '#database/entities/polyline/polyline.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { MatrixRecord, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import type { EntityDescription, GeoCurve } from '#geometry/curve/curve.ts'
import { transformItems } from '#geometry/polyline/items.ts'
import { GeoPolyline, getPolylineOffsetCurves } from '#geometry/polyline/polyline.ts'
import { itemPointAt } from '#geometry/polyline/segments.ts'
import { ArchType } from '../../../shared/names.ts'
import { cellsAlong, type LinePatternProps, PatternAlignment, PatternBaseline, scaleOf } from './laying.ts'

/**
 * An empty path yields no entities, and a pattern takes up a symbol only once symbolId names one
 * in the drawing.
 */
export const DEFAULT_LINE_PATTERN_DATA: Readonly<LinePatternProps> = {
  dataArray: [],
  symbolId: '',
  patternWidth: 100,
  hatchRatio: 1,
  alignment: PatternAlignment.selfAdjusting,
  baselineLocation: PatternBaseline.middle,
}

/**
 * The keys that this class reads and writes itself as numbers. Other keys go to the base class.
 */
const numbers: readonly string[] = ['patternWidth', 'hatchRatio', 'alignment', 'baselineLocation']
/**
 * These two must stay above 0, since their product is the height a symbol is scaled to. The other
 * two number keys are choices for which 0 is a valid value.
 */
const sizes: readonly string[] = ['patternWidth', 'hatchRatio']

/** A symbol of the library repeated along a path, such as insulation or a hedge. */
export class DbLinePattern extends DbCustomBlockEntity<LinePatternProps> {
  static override readonly typeName: string = ArchType.LINE_PATTERN
  static override readonly defaultProps: object = DEFAULT_LINE_PATTERN_DATA

  private get path(): PolylineItem[] {
    // This is the path in drawing coordinates, with the entity's own matrix applied. Whoever
    // stores it again must reset the placement, or the matrix would act twice.
    return transformItems(this.customedProps.dataArray, this.getTransformMatrix())
  }
  override toGeo(): GeoPolyline {
    return new GeoPolyline(this.path)
  }
  /** The path as a polyline, which knows how to be stretched. */
  private toPolyline(): DbPolyline {
    // The flag stays false for rings as well, because a closed path is recognised by its last item
    // ending where the first begins.
    const attrs = { dataArray: this.path, closed: false }
    return this._drawing.createTempEntity<DbPolyline>(ObjectNameEnum.PolylinePlus, attrs)
  }
  private propsWith(dataArray: PolylineItem[]): LinePatternProps {
    return { ...this.customedProps, dataArray }
  }
  private writePath(dataArray: PolylineItem[]): void {
    // Expects items in drawing coordinates. The placement is set back to the origin in the same
    // step, so path and matrix never disagree between two writes.
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps: this.propsWith(dataArray) })
  }
  /** A pattern of its own along another path. */
  private copyAlong(dataArray: PolylineItem[], status: 'temp' | 'preview'): DbEntity {
    // The copy must not share the identity of this pattern, so the three identifiers are left out
    // and the remaining attributes, such as the look, are carried over.
    const { id: _id, cid: _cid, extractId: _extractId, ...attrs } = this.attrs
    const record = { ...attrs, ...atOrigin(), customedProps: this.propsWith(dataArray) }
    return status === 'temp'
      ? this._drawing.createTempEntity(this.typeName, record)
      : this._drawing.createPreviewEntity(this.typeName, record)
  }

  // ----- content -----

  private get symbolBox() {
    // The box is read anew on each call and is undefined as long as the drawing has no such
    // symbol.
    const symbol = this._drawing.getSymbol(this.customedProps.symbolId) as DbEntity | undefined
    return symbol?.bbox()
  }
  /** The symbol in its size; nothing without a path or before the symbol is there. */
  get baseblock(): DbBlockReference | undefined {
    const { customedProps, symbolBox } = this
    if (!customedProps.dataArray.length || !symbolBox) return undefined
    // The same scale is used in both directions here. In the laid cells sx may differ, since a
    // cell is stretched or shortened to its chord: 104 instead of 100 units gives an sx of 1.04
    // with an sy of 1.
    const scale = scaleOf(customedProps, symbolBox)
    const { symbolId } = customedProps
    const attrs = { symbolId, position: { x: 0, y: 0 }, sx: scale, sy: scale, sz: 1 }
    return this._drawing.createTempEntity<DbBlockReference>(ObjectNameEnum.BlockReference, attrs)
  }

  override buildTemplateEntitiesAttributes(props: LinePatternProps): TemplateRecord[] {
    const { dataArray, symbolId } = props
    if (!dataArray.length) return []
    // Color and line type are taken from the pattern itself, so changing them on the pattern
    // changes its cells.
    const look = { color: 'ByBlock', lineType: 'ByBlock' }
    const { symbolBox } = this
    // The list is also empty when the scale is 0 or the path would need too many cells, so these
    // cases end in the same fallback as a symbol that isn't there.
    const cells = symbolBox ? cellsAlong(props, symbolBox) : []
    // Without its symbol the path stands for the pattern, so that it can still be seen and picked.
    if (!cells.length) return [{ typeName: ObjectNameEnum.PolylinePlus, dataArray, closed: false, ...look }]
    // Each cell brings its position, both scales and its rotation in degrees; the symbol and the
    // look are common to them.
    return cells.map((cell) => ({ typeName: ObjectNameEnum.BlockReference, symbolId, sz: 1, ...cell, ...look }))
  }

  // ----- moving: the path keeps the place -----

  protected override writePlacement(
    _place: Partial<Placement>,
    tf: () => MatrixRecord,
    skipChangedKeys?: boolean,
  ): void {
    // The motion and the present matrix go into the path together. Size and ratio are left alone,
    // so a path scaled from 1040 to 2080 gets more cells of the same height and not larger ones.
    const whole = combined(tf(), this.getTransformMatrix())
    const customedProps = this.propsWith(transformItems(this.customedProps.dataArray, whole))
    this.replaceAttrs({ ...this.attrs, ...atOrigin(), customedProps }, skipChangedKeys)
  }
  /**
   * The height of the cells depends on patternWidth and hatchRatio alone, so a change of the
   * drawing ratio leaves nothing to do.
   */
  override drawingRatioChange(): void {}

  // ----- grips and stretching -----

  /** An arc keeps its angle and its sense, so its radius grows with its chord. */
  modifyPolylineItem(item: PolylineItem, position: Point, isStart: boolean): PolylineItem {
    // Just the coordinates are taken over, so other fields of the given point don't end up in the
    // stored path.
    const { x, y } = position
    const moved = { ...item, [isStart ? 'startPoint' : 'endPoint']: { x, y } }
    if (moved.type !== 'arc') return moved
    // With an unchanged angle, the radius is proportional to the chord. A chord that grows from
    // 100 to 150 turns a radius of 80 into 120.
    const factor = distance(moved.startPoint, moved.endPoint) / distance(item.startPoint, item.endPoint)
    // The factor is 0 when both ends fall together, and it isn't finite when the chord had no
    // length before. Either way the item is returned as it was.
    return factor > 0 && Number.isFinite(factor) ? { ...moved, radius: moved.radius * factor } : item
  }

  /** Starts of items, middles of arcs, and the end of an open path. */
  private grips(): { point: Point; item: number; isMiddle?: boolean }[] {
    const { path } = this
    // An arc adds a second grip, so the index of a grip differs from that of its item. Each grip
    // therefore carries its item: an arc followed by a line has grips for the items 0, 0, 1 and 2.
    const grips = path.flatMap((one, item) => [
      { point: one.startPoint, item },
      ...(one.type === 'arc' ? [{ point: itemPointAt(one, 0.5), item, isMiddle: true }] : []),
    ])
    // The end grip names an item one past the last, which moveGripPointsAt relies on. On a ring it
    // is left out because it would cover the first grip, and an empty path has no grips.
    const end = path.at(-1)?.endPoint
    return end && !samePoint(end, grips[0].point) ? [...grips, { point: end, item: path.length }] : grips
  }
  override getGripPoints(): GripPoint[] {
    return this.grips().map(({ point: { x, y } }) => ({ x, y }))
  }
  override getRelativeGripPoints(): GripPoint[] {
    // The grips come from the path with the matrix already applied, so both methods give the same
    // points.
    return this.getGripPoints()
  }
  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, originEntity: DbEntity = this): void {
    // Path and grips are read from the origin entity and the result is written to this one. During
    // a drag each step thus starts from the same state, and moves don't add up.
    const origin = originEntity as DbLinePattern
    const { path } = origin
    const grip = origin.grips()[index]
    if (!grip) return
    const { item: at, isMiddle, point } = grip
    // The ends of the arc stay and the pointer becomes its third point, from which radius and both
    // flags follow.
    if (isMiddle) {
      const { startPoint, endPoint } = path[at]
      const { radius, isLargeArc, isSweep } = GeoArc.getArcByThreePoint(startPoint, newPos, endPoint)
      // A radius that isn't finite, as for three points in a row, describes no arc, so the path is
      // left as it was.
      if (Number.isFinite(radius))
        this.writePath(path.with(at, { ...path[at], type: 'arc', radius, isLargeArc, isSweep }))
      return
    }
    // On a ring the first grip is also the end of the last item.
    const isRing = samePoint(path[0].startPoint, path[path.length - 1].endPoint)
    this.writePath(
      path.map((item, i) => {
        // A grip is the start of its own item and the end of the one before. For the end grip of
        // an open path no item starts there, so just the last item changes.
        if (i === at) return this.modifyPolylineItem(item, newPos, true)
        const endsThere =
          i === at - 1 || (isRing && at === 0 && i === path.length - 1 && samePoint(item.endPoint, point))
        return endsThere ? this.modifyPolylineItem(item, newPos, false) : item
      }),
    )
  }

  override getEndPoints(): Point[] {
    return this.toGeo().getEndPoints()
  }
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.toPolyline().getSelectPoints(rect)
  }
  override updateStretchModel(points: SelectPoint[], offset: Point, originEntity: DbEntity = this): void {
    // The stretching is done on a temporary polyline made from the origin entity. Its items are
    // already in drawing coordinates and can be written back as they are.
    const path = (originEntity as DbLinePattern).toPolyline()
    path.updateStretchModel(points, offset)
    this.writePath(path.attrs.dataArray)
  }

  // ----- cutting and offset -----

  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    // The path is what counts for intersections, not the outlines of the cells.
    const path = this.toGeo()
    return [other].flat().flatMap((entity) => {
      // An entity without geometry adds no points, so a mixed list can be passed.
      const geo = entity.toGeo() as GeoCurve | undefined
      return geo ? path.intersectWith(geo, options) : []
    })
  }
  override getOffsetCurves(away: number, point?: Point): DbEntity[] {
    const path = this.toGeo()
    // With a point the distance loses its sign and the point picks the side; without one the
    // signed distance goes through as given.
    const found = point ? getPolylineOffsetCurves(path, Math.abs(away), point) : [path.getOffsetCurves(away)]
    // Offsets that come back without items are dropped, so no pattern without a path is made.
    return found.flatMap(({ dataArray }) => (dataArray.length ? this.copyAlong(dataArray, 'temp') : []))
  }
  getTrimTwoPoints(pos: Point, meetings: readonly Point[], quickMode = false): Point[] {
    const path = this.toGeo()
    // The position is replaced by its nearest point on the path, since a pick may land on a cell
    // well beside it.
    return path.getTrimTwoPoints(path.getNearest(pos).snapPos, meetings, quickMode)
  }
  override createTrimPreviewEntity(points: Point[]): DbEntity | undefined {
    // A stretch needs two points, so with fewer there is nothing to preview.
    return points.length > 1 ? this.copyAlong(trimmedStretch(this.path, points), 'preview') : undefined
  }
  override getTrimResult(spans: (Point | Point[])[]): EntityDescription[] {
    // The pieces are in drawing coordinates already. They are described by their props alone,
    // without this pattern's placement, which would move them a second time.
    return this.toGeo()
      .getTrimResult(spans)
      .map(({ attrs }) => ({
        type: this.typeName,
        attrs: { customedProps: this.propsWith(attrs.dataArray) },
      }))
  }

  // ----- palette and painter -----

  override getProperty(): PropertyGroup[] {
    // The names are the keys that getPropertyByKey and setProperty look up in the list of number
    // keys. A row added here needs its key there as well, or it goes to the base class.
    const items: PropertyGroup['items'] = [
      {
        name: 'alignment',
        intlId: 'arch.linePattern.cellAlignment',
        kind: 'select',
        options: [
          { value: PatternAlignment.selfAdjusting, labelIntlId: 'arch.linePattern.selfAdjusting' },
          { value: PatternAlignment.bothSides, labelIntlId: 'arch.linePattern.alignBothSides' },
          { value: PatternAlignment.middle, labelIntlId: 'arch.linePattern.alignInTheMiddle' },
        ],
      },
      {
        name: 'baselineLocation',
        intlId: 'arch.linePattern.baselineLocation',
        kind: 'select',
        options: [
          { value: PatternBaseline.middle, labelIntlId: 'arch.linePattern.middle' },
          { value: PatternBaseline.left, labelIntlId: 'arch.linePattern.left' },
          { value: PatternBaseline.right, labelIntlId: 'arch.linePattern.right' },
        ],
      },
      { name: 'patternWidth', intlId: 'arch.linePattern.patternLength', kind: 'number', ...aboveZero },
      { name: 'hatchRatio', intlId: 'arch.linePattern.hatchPatternRatio', kind: 'number', ...aboveZero },
    ]
    return [...super.getProperty({ withShapes: false }), { groupIntlId: 'noun.property.data', items }]
  }
  override getPropertyByKey(key: string): unknown {
    // These values live in customedProps, not among the attributes of the entity.
    return numbers.includes(key) ? this.customedProps[key as keyof LinePatternProps] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    // The value may come as text, so it is converted first: "2" is stored as the number 2.
    const number = Number(value)
    // What can't be read as a finite number changes nothing. An alignment of 0 is accepted,
    // whereas a hatchRatio of 0 is ignored and the former ratio stays.
    if (!numbers.includes(key)) super.setProperty(key, value)
    else if (Number.isFinite(number) && (number > 0 || !sizes.includes(key)))
      this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, [key]: number } })
  }
  override format(baseModel: DbEntity, options?: Parameters<DbCustomBlockEntity['format']>[1]): void {
    super.format(baseModel, options)
    if (baseModel.typeName !== this.typeName) return
    // The path is taken out, so the pattern gets the other's symbol, sizes, alignment and baseline
    // but stays in its own place.
    const { dataArray: _, ...look } = (baseModel as DbLinePattern).customedProps
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...look } })
  }
}
