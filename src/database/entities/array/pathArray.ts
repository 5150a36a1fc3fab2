/*
 * Places items at equal distances along a curve, with further rows beside it. The curve is stored
 * as JSON text; the path is read from it and a walk is made along the path, both cached, and the
 * walk turns a distance into the point and heading that placements, grips and row offsets start
 * from. Dragging, moving and following work out partial attributes from the present state before
 * change writes them back. Before a commit, followPaths brings arrays that name an associateId in
 * line with that entity.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { PropertyItem } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { eccentricAngle, ellipsePoint } from '#geometry/ellipse/ellipseMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { EllipseRecord, MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, leftNormal, mul, polar, transform } from '#geometry/base/vec.ts'
import { place } from '../block/copies.ts'
import { readCurve, writeCurve } from '../base/curveJson.ts'
import { type DbCurve, isDbCurve } from '../base/curve.ts'
import { mirroring, mirrors, moving, scaling, turning } from '../base/motions.ts'
import { lengthItem } from '../base/propertyRows.ts'
import { DbRoundCurve } from '../base/roundCurve.ts'
import { DbOval } from '../ellipse/oval.ts'
import { gaps } from './arrayData.ts'
import { type ArrayAttrs, DbBaseArray } from './baseArray.ts'
import {
  getArcRowOffset,
  getPathArrayItemsByPathEntityAndItemSpacing as itemsThatFit,
  setPathArrayRowsForArc,
  updatePathArrayRowSpacingForArc,
  updatePathArrayRowSpacingForLine,
  updatePathArrayRowsForLine,
  wayTo,
} from './measure.ts'
import { getNewPathEntityAngle, type Walk, walkAlong } from './walk.ts'

export interface PathArrayAttrs extends ArrayAttrs {
  /** JSON text of the curve along which the items stand. */
  pathEntity: string
  /** The entity whose changes the path follows. */
  associateId?: string
  /**
   * Measured along the path from where the walk starts; with zero the array has no items.
   */
  itemSpacing: number
  /**
   * In one row, so the array holds rows times items.
   */
  items: number
  rows: number
  /** Positive to the left of the path, and away from the centre of an arc. */
  rowSpacing: number
  /** From the path's end to its start. */
  negative?: boolean
  /** Items turn with the path. */
  alignItem?: boolean
  /** "equalNum" keeps the number of items when the path changes, otherwise their distance is kept. */
  method?: string
}

/** Mirrored they keep their sense of rotation, so the way along them turns round. */
const isRound = (path: DbCurve) => path instanceof DbRoundCurve || path instanceof DbOval

/** Along a curve. */
export class DbPathArray extends DbBaseArray<PathArrayAttrs> {
  static override readonly typeName: string = ObjectNameEnum.PathArray
  /**
   * The inherited references are spread in because this override replaces the whole list.
   */
  static override readonly refs: readonly RefPath[] = [...DbBaseArray.refs, { path: 'associateId' }]

  override beforeSetAttrs(record: PathArrayAttrs): PathArrayAttrs {
    const filled = super.beforeSetAttrs(record)
    // Only missing values are filled in; a given 0 stays.
    filled.rows ??= 1
    filled.rowSpacing ??= 0
    if (filled.associateId) this._drawing.followers.add(followPaths, 'hosted')
    return filled
  }

  // ----- the path -----

  get path(): DbCurve | undefined {
    // Parsing the JSON text is done once and the curve kept. Text that doesn't give a curve leaves
    // the path undefined, and callers have to cope with that.
    const known = this.getCache<DbCurve>('path')
    if (known) return known
    const curve = readCurve(this._drawing, this.attrs.pathEntity)
    return (isDbCurve(curve) && this.setCache('path', curve)) || undefined
  }

  private get walk(): Walk | undefined {
    const { path } = this
    const { base, negative } = this.attrs
    // Without a path there is no walk and nothing is cached.
    return this.getCache<Walk>('walk') ?? (path && this.setCache('walk', walkAlong(path, base, negative))) ?? undefined
  }

  /**
   * Set for arcs and circles only, whose rows are counted from the centre. Other paths, ellipses
   * and polylines with arcs included, take their rows along the left normal.
   */
  private get arcCenter(): Point | undefined {
    const { path } = this
    const isArc = path?.typeName === ObjectNameEnum.Arc || path?.typeName === ObjectNameEnum.Circle
    return isArc ? (path.center() as Point) : undefined
  }

  // ----- items -----

  protected count(): number {
    const { rows, items, itemSpacing } = this.attrs
    // Zero without a spacing, a path or any length to walk. The cast of the walk in placement
    // relies on this.
    return itemSpacing && this.walk?.length ? rows * items : 0
  }

  protected placement(index: number): Matrix {
    const { items, itemSpacing, alignItem } = this.attrs
    const walk = this.walk as Walk
    // The index runs through one row after the other. With 4 items at a spacing of 10, index 6 is
    // item 2 of row 1: it stands 20 along the path, moved aside by one row spacing.
    const { point, angle } = walk.at((index % items) * itemSpacing)
    const placement = new Matrix()
    // The turn is relative to the heading at the start, so the first item of a row keeps the
    // orientation it was given.
    if (alignItem) placement.rotate(angle - walk.at(0).angle)
    return placement.translate(add(point, this.rowOffset(point, angle, Math.floor(index / items))))
  }

  private rowOffset(point: Point, angle: number, row: number): Point {
    const { rowSpacing } = this.attrs
    const { arcCenter } = this
    return arcCenter
      ? getArcRowOffset(point, arcCenter, rowSpacing, row)
      : mul(leftNormal(this.forward(angle)), row * rowSpacing)
  }
  /** The path's own direction where one is heading for `angle`. */
  private forward(angle: number): Point {
    // Walking backwards turns the heading round; the factor -1 undoes that, so rows stay on the
    // same side of the path whichever way the items run.
    return polar({ x: 0, y: 0 }, this.attrs.negative ? -1 : 1, angle)
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { base, rows, itemSpacing, items } = this.attrs
    const { walk } = this
    const start = walk?.at(0)
    // The base grip stands where the walk starts, which moveTo measures from too. It is the only
    // grip when the path can't be read.
    const grips: GripPoint[] = [{ ...(start?.point ?? { x: base.x, y: base.y }), kind: 'base' }]
    if (!walk || !start) return grips
    const arrow = (point: Point, angle: number, kind: string) =>
      grips.push({ ...point, type: 'vertexArrow', rotate: toDegree(angle) - 90, kind })
    if (items > 1 && itemSpacing) {
      const second = walk.at(itemSpacing)
      arrow(second.point, second.angle, 'item spacing')
    }
    // The arrow points the way the rows grow: a negative row spacing turns the offset, and with it
    // the arrow, to the other side.
    const rowAt = (row: number, kind: string) => {
      const offset = this.rowOffset(start.point, start.angle, row)
      arrow(add(start.point, offset), Math.atan2(offset.y, offset.x), kind)
    }
    if (rows > 1) rowAt(1, 'row spacing')
    // With two rows the last row is also the one that carries the spacing grip, so the count grip
    // appears from three rows on.
    if (rows > 2) rowAt(rows - 1, 'row count')
    return grips
  }

  /**
   * Values are read from the origin and written to this array, so a drag that passes the same
   * origin at each step doesn't add up its own results.
   */
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    const origin = originEntity as DbPathArray
    const { walk, path } = origin
    // The index alone is ambiguous, as grips are left out by case: index 1 is the item spacing
    // with several items, but may be the row spacing with a single one.
    const type = kind ?? origin.getGripPoints()[index]?.kind
    if (type === 'base' || type === 'move') this.moveTo(newPos)
    else if (walk && path) this.dragItems(type, newPos, origin, walk, path)
  }

  private dragItems(type: unknown, newPos: Point, origin: DbPathArray, walk: Walk, path: DbCurve): void {
    const { arcCenter } = origin
    const { point: base, angle } = walk.at(0)
    const { rows, rowSpacing, negative = false, itemSpacing } = origin.attrs
    if (type === 'item spacing') {
      const spacing = wayTo(path, base, newPos, negative, itemSpacing)
      // A spacing of zero would empty the array, so a pointer at the start changes nothing.
      if (spacing > 0) this.change({ itemSpacing: spacing, items: origin.itemsAfter(path, spacing) })
      return
    }
    // A scratch record that the row functions alter in place; the origin's attributes stay
    // untouched.
    const next = { base, rows, rowSpacing }
    const radius = (path.attrs as { radius?: number }).radius ?? 0
    // A second point that gives the line its direction, taken along the path's own way so that
    // left means the same here as in rowOffset.
    const ahead = add(base, origin.forward(angle))
    // The spacing keeps its size and the count follows the pointer. With a spacing of 10 and the
    // pointer 32 to the right of a line, there are round(3.2) + 1 = 4 rows and the spacing becomes
    // -10.
    if (type === 'row count') {
      if (arcCenter) setPathArrayRowsForArc(arcCenter, radius, next, newPos)
      else updatePathArrayRowsForLine(base, ahead, next, newPos)
    } else if (type === 'row spacing') {
      if (arcCenter) updatePathArrayRowSpacingForArc(arcCenter, radius, next, newPos)
      else updatePathArrayRowSpacingForLine(base, ahead, next, newPos)
    }
    this.change({ rows: next.rows, rowSpacing: next.rowSpacing })
  }

  /** A path that was full stays full; otherwise there are at most as many as before. */
  private itemsAfter(path: DbCurve, itemSpacing: number): number {
    const { items } = this.attrs
    // Judged by the old path and the old spacing, so this has to run before the new ones are
    // written. On an open path of length 100 a spacing of 10 fits 10 items. Narrowed to 5, a full
    // array grows to 20 items, while one with 6 items keeps its 6; widened to 25, both drop to 4.
    const wasFull = this.path !== undefined && items >= itemsThatFit(this.path, this.attrs.itemSpacing)
    const fitting = itemsThatFit(path, itemSpacing)
    return wasFull ? fitting : Math.min(items, fitting)
  }

  /**
   * Keys given as undefined overwrite too, which is how associateId is dropped.
   */
  private change(changes: Partial<PathArrayAttrs>, skipChangedKeys?: boolean): void {
    this.replaceAttrs({ ...this.attrs, ...changes }, skipChangedKeys)
  }

  // ----- following an entity -----

  isAlong(path: DbCurve): boolean {
    // Compares JSON text, so it has to be written with the same arguments as in followPath and
    // moved; otherwise an unchanged path would look changed.
    return writeCurve(path, 'typeName') === this.attrs.pathEntity
  }

  /** Fits the array to a path that changed. */
  followPath(path: DbCurve): void {
    const { attrs, path: old } = this
    const { alignItem, negative = false, method, items } = attrs
    // The base has to be carried over to the new curve first, since the walk starts from it.
    const base = old ? sameStart(old, path, attrs.base) : attrs.base
    const walk = walkAlong(path, base, negative)
    const next: Partial<PathArrayAttrs> = { base: walk.at(0).point, pathEntity: writeCurve(path, 'typeName') }
    // On a closed path the way from the last item back to the first counts as well: 4 items on a
    // length of 100 stand 25 apart. An open path is divided by the gaps between its items only.
    if (method === 'equalNum') next.itemSpacing = walk.length / (path.closed() ? items : gaps(items))
    else next.items = this.itemsAfter(path, attrs.itemSpacing)
    // The old walk is still the cached one here because change comes last. Placements turn items
    // relative to the start, so a turn of the start itself has to go into the items' own data.
    if (alignItem && old && this.walk) {
      const turned = path.closed()
        ? walk.at(0).angle - this.walk.at(0).angle
        : getNewPathEntityAngle(old, path, negative)
      next.dataArray = this.turnedData(turned)
    }
    this.change(next)
  }

  // ----- moving -----

  private moved(tf: MatrixRecord): Partial<PathArrayAttrs> {
    const { attrs, path } = this
    const base = transform(attrs.base, tf)
    if (!path) return { base }
    const isMirrored = mirrors(tf)
    const next: Partial<PathArrayAttrs> = { base, pathEntity: writeCurve(movedPath(path, tf), 'typeName') }
    // A mirrored round path keeps its sense of rotation, so the items have to run the other way
    // along it. On other paths left and right change places, which the sign of the row spacing
    // makes up for.
    if (isMirrored && isRound(path)) next.negative = !attrs.negative
    else if (isMirrored) next.rowSpacing = -attrs.rowSpacing
    return next
  }

  override translate(offset: Point): void {
    // Moved on its own, the array lets go of the entity; still linked, it would be fitted to that
    // entity again at its next change.
    this.change({ ...this.moved(moving(offset)), associateId: undefined })
  }
  override rotate(angle: number, base?: Point): void {
    this.change({ ...this.moved(turning(angle, base)), dataArray: this.turnedData(angle) })
  }
  /**
   * Both distances grow with the path, so the same number of items still fits: length 100 at
   * spacing 10 becomes 200 at 20.
   */
  private grown(factor: number): Partial<PathArrayAttrs> {
    return { itemSpacing: this.attrs.itemSpacing * factor, rowSpacing: this.attrs.rowSpacing * factor }
  }
  override scale(basePoint: Point, factor: number): void {
    const moved = this.moved(scaling(basePoint, factor))
    this.change({ ...moved, ...this.grown(factor), dataArray: this.scaledData(factor) })
  }
  override mirror(p1: Point, p2: Point): void {
    const next = this.moved(mirroring(p1, p2))
    // Needs the base from before and after the mirroring, so it is worked out before the
    // attributes are replaced.
    const dataArray = this.mirroredData(p1, p2, this.attrs.base, next.base as Point)
    this.change({ ...next, dataArray, associateId: undefined })
  }
  /** Distances between items and rows stay. */
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.change({ ...this.moved(tf), dataArray: this.placedData(tf), associateId: undefined }, skipChangedKeys)
  }
  override placeBy(tf: MatrixRecord): void {
    this.transformBy(tf)
    // Reads the attributes after transformBy, so a sign that mirroring gave the row spacing is
    // kept: 5 becomes -5 and, at double size, -10.
    this.change(this.grown(Matrix.calcScaleValue(tf)))
  }

  protected override moveTo(newPos: Point): void {
    // Measured from the start of the walk, where the base grip is drawn; the stored base serves
    // only when there is no walk.
    const { x, y } = this.walk?.at(0).point ?? this.attrs.base
    this.translate({ x: newPos.x - x, y: newPos.y - y })
  }

  // ----- properties -----

  protected shapeItems(): PropertyItem[] {
    return [
      lengthItem('pathLength', 'noun.array.pathLength', { disabled: true }),
      { name: 'items', intlId: 'noun.array.items', kind: 'number', reload: true },
      lengthItem('itemSpacing', 'noun.array.itemSpacing', { reload: true }),
      lengthItem('allItemSpacing', 'noun.array.allItemSpacing', { disabled: true }),
      { name: 'rows', intlId: 'noun.array.rows', kind: 'number', reload: true },
      lengthItem('rowSpacing', 'noun.array.rowSpacing', { reload: true }),
      lengthItem('allRowSpacing', 'noun.array.allRowSpacing', { disabled: true }),
      { name: 'alignItem', intlId: 'noun.array.alignItem', kind: 'switch' },
    ]
  }
  protected override isCountKey(key: string): boolean {
    return key === 'rows' || key === 'items'
  }
  /**
   * The path length and the totals are worked out on request and never stored, which is why their
   * rows are disabled.
   */
  override getPropertyByKey(key: string): unknown {
    const { items, itemSpacing, rows, rowSpacing } = this.attrs
    if (key === 'pathLength') return this.path?.getLength() ?? 0
    if (key === 'allItemSpacing') return itemSpacing * gaps(items)
    return key === 'allRowSpacing' ? rowSpacing * gaps(rows) : super.getPropertyByKey(key)
  }
}

/** A mirrored arc is turned round, so that it runs the same way about its centre as before. */
function movedPath(path: DbCurve, tf: MatrixRecord): DbEntity {
  const isMirrored = mirrors(tf)
  if (isMirrored && path.typeName === ObjectNameEnum.Rect) {
    // The first corner of a rectangle is the one at the top left, that of a polygon the first that is listed.
    const points = path.getEndPoints().map((p) => transform(p, tf))
    // A polygon keeps the corners in their listed order, so the walk still begins at the image of
    // the same corner.
    return path.drawing.createTempEntity(ObjectNameEnum.Polygon, { points, closed: true })
  }
  // The clone is what gets moved; the path passed in may be the cached one.
  const next = place(path.clone(), tf)
  if (!isMirrored || (next.typeName !== ObjectNameEnum.Arc && next.typeName !== ObjectNameEnum.EllipseArc)) return next
  const { start, end, isSweep } = next.attrs
  // Swapping the ends and the sweep together leaves the same points on the curve and reverses only
  // the direction.
  next.replaceAttrs({ ...next.attrs, start: end, end: start, isSweep: !isSweep })
  return next
}

/** Circles and ellipses have no start of their own: the array goes on at the same side. */
function sameStart(old: DbCurve, path: DbCurve, base: Point): Point {
  const ellipseOf = ({ typeName, attrs }: DbEntity): EllipseRecord | undefined => {
    if (typeName === ObjectNameEnum.Circle) return { cx: attrs.cx, cy: attrs.cy, rx: attrs.radius, ry: attrs.radius }
    return typeName === ObjectNameEnum.Ellipse ? (attrs as unknown as EllipseRecord) : undefined
  }
  const [before, after] = [ellipseOf(old), ellipseOf(path)]
  // The base keeps its eccentric angle. On a circle of radius 10 about (0, 0) with the base at (0,
  // 10), a change to radius 20 about (5, 0) takes the base to (5, 20). If either curve is neither
  // circle nor ellipse, the base stays as it is.
  return before && after ? ellipsePoint(after, eccentricAngle(before, base)) : base
}

/** Runs before every commit. */
function followPaths(changes: PendingChanges): void {
  const { drawing, updateItems, destroyItems } = changes
  // Arrays on layouts are gathered separately and join those of the model.
  const onSheets = drawing.layouts.flatMap((layout) => layout.entities())
  for (const array of [...drawing.getModelsByTypeName(ObjectNameEnum.PathArray), ...onSheets]) {
    if (!isDbPathArray(array) || array.isDestroyed()) continue
    const path = drawing.getObject(array.attrs.associateId)
    // Whoever changes the array as well knows where it belongs.
    if (!path || updateItems.has(array.cid) || destroyItems.has(array.cid)) continue
    // When the entity goes, the array stays where it is, since it holds its own copy of the path,
    // and only the link is cleared.
    if (destroyItems.has(path.cid)) array.replaceAttrs({ ...array.attrs, associateId: undefined })
    else if (!updateItems.has(path.cid) || !isDbCurve(path) || array.isAlong(path)) continue
    else array.followPath(path)
    // Reached only by arrays altered just above; it enters them into the same set of changes as
    // the entity they follow.
    changes.updateEntity(array)
  }
}

export const isDbPathArray = (object: unknown): object is DbPathArray => object instanceof DbPathArray
