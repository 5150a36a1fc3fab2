/*
 * Turns a short list of source entities and a list of placement matrices into the images an array
 * shows. Subclasses say how many items there are and where each stands; drawing reuses the
 * geometry of a source under those matrices, while hits, trimming and exploding work on real
 * copies that are built on demand and cached by index. The sources are stored relative to `base`,
 * so moving changes only `base`, whereas scaling, turning and mirroring rewrite `dataArray`. The
 * list of sources is tied to the identity of the `dataArray` object, so a change has to store a
 * new object and never edit the old one.
 */
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import {
  boxesMeet,
  DbEntity,
  type EntityAttrs,
  type IntersectOptions,
  type OsnapPoint,
  type SelectPoint,
} from '#database/core/objects/entity.ts'
import { type CmdTypeEnum, OsnapEnum, type OsnapKind, type RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { IdMap, RefPath } from '#database/core/references/refs.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { boxOfRect } from '#database/core/objects/geoSelect.ts'
import { bboxContain, createByCenterAndDistance, mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { EntityDescription, GeoCurve } from '#geometry/curve/curve.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { convexHull } from '#geometry/polygon/polygonMath.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { add, negate, samePoint, sub, transform } from '#geometry/base/vec.ts'
import type { AttachedProps } from '../base/attached.ts'
import { keepLinks } from '../block/connectedCopies.ts'
import { inStyle, isDrawn, isEndless } from '../block/content.ts'
import { freedEntities, place, placedEntities } from '../block/copies.ts'
import { hatchPieces, meetsRect } from '../block/hits.ts'
import { checkSimilar } from '../block/similar.ts'
import { carried, getExtractEntitiesOsnapPoints } from '../block/snap.ts'
import { type DbCurve, isDbCurve } from '../base/curve.ts'
import { mirroring } from '../base/motions.ts'
import { shapeGroup } from '../base/propertyRows.ts'
import { type ArrayData, writeArrayData } from './arrayData.ts'
import { changedSources, type Source, sourcesOf } from './sources.ts'

export interface ArrayAttrs extends EntityAttrs {
  /** Where the first item stands; the sources are stored as they are seen from here. */
  base: Point
  /**
   * Replaced as a whole when a source changes; `sources` recognises a change by the object, not by
   * its contents.
   */
  dataArray: ArrayData
  /**
   * May list centre marks that belong to the array; see `getPassiveModels`.
   */
  customedProps?: AttachedProps
}

/** A typing error in a count must not hold the program up. */
const MAX_ITEMS = 100_000
const ORIGIN: Point = { x: 0, y: 0 }

/**
 * Rounds before it compares, so 0.5 counts as 1 and 0.3 does not count. Text that is no number
 * becomes NaN, which fails the comparison.
 */
export const isCount = (value: unknown): boolean => Math.round(Number(value)) >= 1

/**
 * Methods that only some kinds of entity have, hence the optional calls.
 */
type Counted = DbEntity & { getChildrenSize?(): number; refreshContent?(): void }

/** Entities repeated in a pattern. The sources are kept once; what is drawn, picked and measured are their images. */
export abstract class DbBaseArray<A extends ArrayAttrs = ArrayAttrs> extends DbEntity<A> {
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.centerMarkIds[]' }]

  /**
   * Declared only, so no field is set up here that would reset the value after the parent's
   * constructor has run.
   */
  declare private _sources?: { data: ArrayData; list: Source[] }

  /** How many items there are. */
  protected abstract count(): number
  /** From the sources' own frame to where an item stands. None of them changes a size. */
  protected abstract placement(index: number): Matrix
  /**
   * The rows that `getProperty` appends as the shape group.
   */
  protected abstract shapeItems(): PropertyItem[]

  // ----- sources and items -----

  private sources(): Source[] {
    const { dataArray: data } = this.attrs
    // Compared by identity, which is cheap enough for every call. `changedData` and
    // `renamedSources` fill in the pair beforehand, so storing their result doesn't build the
    // sources again.
    if (!this._sources || this._sources.data !== data) this._sources = { data, list: sourcesOf(this._drawing, data) }
    return this._sources.list
  }

  /** What is repeated, in its own frame. */
  override getEntities(): DbEntity[] {
    // A record may have no entity. It is skipped here but stays in the list of sources.
    return this.sources().flatMap(({ entity }) => entity ?? [])
  }

  placements(): Matrix[] {
    const known = this.getCache<Matrix[]>('placements')
    if (known) return known
    // NaN and negative counts become 0, fractions are cut off (2.9 gives 2) and anything above the
    // limit is held at the limit.
    const count = Math.min(Math.max(0, Math.floor(this.count()) || 0), MAX_ITEMS)
    return this.setCache(
      'placements',
      Array.from({ length: count }, (_, i) => this.placement(i)),
    ) as Matrix[]
  }

  /** Copies of the sources where an item is seen. They are linked to each other as the sources are. */
  private itemAt(placement: MatrixRecord): DbEntity[] {
    const sources = this.getEntities()
    const item = placedEntities(sources, placement)
    // Has to see the sources and their copies together, as links among the copies are made after
    // those among the sources.
    keepLinks(sources, item)
    // The copies take what they inherit from the array's present style, which is why
    // `clearStyleCaches` throws them away.
    const style = this.getRenderStyle()
    for (const entity of item) entity.setParentStyle(style)
    return item
  }

  /**
   * Builds just the items asked for, so a click near one item of a large array doesn't copy the
   * others. Later calls return the same entities until the cache is cleared, so callers must not
   * change them; `freedEntities` stands between them and those who hand pieces out.
   */
  private items(indexes: readonly number[]): DbEntity[] {
    const known = this.getCache<Map<number, DbEntity[]>>('items') ?? new Map<number, DbEntity[]>()
    // The map is cached before it is filled, and the entries added below land in the cached one.
    this.setCache('items', known)
    const placements = this.placements()
    return indexes.flatMap((i) => {
      const item = known.get(i) ?? this.itemAt(placements[i])
      known.set(i, item)
      return item
    })
  }

  getAllEntities(): DbEntity[] {
    return this.items([...this.placements().keys()])
  }
  get allEntities(): DbEntity[] {
    return this.getAllEntities()
  }

  override existBlock(): boolean {
    return this.getEntities().some((entity) => entity.existBlock())
  }
  /**
   * If one source has no bounds, boxes can't rule out any item, and `near` returns them all.
   */
  infinityBboxEntities(): boolean {
    return this.getEntities().some(isEndless)
  }
  /**
   * Counts what the sources hold, not the items: one line repeated twelve times has size 1.
   */
  getChildrenSize(): number {
    const known = this.getCache<number>('size')
    // Compared with null because 0 is a valid size for an array without sources.
    if (known !== null) return known
    const sizes = (this.getEntities() as Counted[]).map((entity) => entity.getChildrenSize?.() ?? 1)
    return this.setCache(
      'size',
      sizes.reduce((sum, size) => sum + size, 0),
    ) as number
  }

  override clearCaches(): void {
    super.clearCaches()
    // The sources keep caches of their own. Reading the field instead of calling `sources` avoids
    // building them just to clear them.
    for (const { entity } of this._sources?.list ?? []) entity?.clearCaches()
  }
  override clearStyleCaches(): void {
    super.clearStyleCaches()
    this.setCache('items', null)
    for (const { entity } of this._sources?.list ?? []) entity?.clearStyleCaches()
  }
  /**
   * The array passes if its own layer or that of any source does.
   */
  override someLayer(test: (layer: DbLayer | undefined) => boolean): boolean {
    return test(this.layer) || this.getEntities().some((entity) => entity.someLayer(test))
  }
  refreshContent(): void {
    for (const entity of this.getEntities() as Counted[]) entity.refreshContent?.()
  }
  override checkUsingTextStyle(id: string): boolean {
    return this.getEntities().some((entity) => entity.checkUsingTextStyle(id))
  }

  // ----- changes of the sources -----

  /** The record's list after a change of every source. */
  protected changedData(change: (copy: DbEntity) => DbEntity | void): ArrayData {
    const list = changedSources(this.sources(), change)
    const data = writeArrayData(list.map(({ record }) => record))
    this._sources = { data, list }
    return data
  }
  protected scaledData(factor: number): ArrayData {
    // The sources are seen from the base, so the origin of their frame is the point to scale
    // about.
    return this.changedData((entity) => entity.scale?.(ORIGIN, factor))
  }
  protected turnedData(angle: number): ArrayData {
    // Without a turn the same object is returned, and the sources needn't be built again.
    return angle ? this.changedData((entity) => entity.rotate?.(angle)) : this.attrs.dataArray
  }
  /**
   * The mirror line is given in the drawing, so each source is moved there by the old base,
   * mirrored, and brought back by the new one. With the line x = 0, old base (10, 20) and new base
   * (-10, 20), the source point (1, 0) goes to (11, 20), then to (-11, 20), and ends as (-1, 0).
   */
  protected mirroredData(p1: Point, p2: Point, oldBase: Point, newBase: Point): ArrayData {
    return this.changedData((entity) => {
      entity.translate?.(oldBase)
      const mirrored = entity.mirror ? entity.mirror(p1, p2) : entity.transformBy(mirroring(p1, p2))
      // `mirror` may change the entity itself or return another one; whichever holds the result is
      // moved on.
      const seen = (mirrored as DbEntity | undefined) ?? entity
      seen.translate?.(negate(newBase))
      return seen
    })
  }
  /** By the matrix as far as it doesn't move. */
  protected placedData({ a, b, c, d }: MatrixRecord): ArrayData {
    // The shift is left out because it belongs to the base. Keeping it here would move the items
    // twice.
    return this.changedData((entity) => place(entity, { a, b, c, d, tx: 0, ty: 0 }))
  }

  dataArrayScale(scale: number): void {
    this.replaceAttrs({ ...this.attrs, dataArray: this.scaledData(scale) })
  }
  /**
   * Without a new base the sources are mirrored and then read from the present one, so the caller
   * must pass it if the base moves as well.
   */
  dataArrayMirror(p1: Point, p2: Point, oldBase: Point, newBase: Point = this.attrs.base): void {
    this.replaceAttrs({ ...this.attrs, dataArray: this.mirroredData(p1, p2, oldBase, newBase) })
  }

  // ----- drawing -----

  /** Every source is drawn once, however many items there are. */
  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const look = this.getRenderStyle()
    // The view is given in the drawing, but a source is drawn in its own frame and shared by all
    // items. Clipping it to the view would cut off parts that other items need.
    const inside = { ...options, viewBbox: undefined }
    const drawn = this.getEntities().flatMap((source) =>
      inStyle(source, look, () => (isDrawn(source, options) ? [source.draw(renderer, inside, style)] : [])),
    )
    const placements = this.placements()
    return renderer.drawSubGeometries(
      drawn.flatMap((geometry) => placements.map((placement) => renderer.useGeometry(geometry, placement))),
    )
  }

  // ----- measures -----

  /** The box of every item. Those that are turned alike have boxes alike. */
  private boxes(): Bbox[] {
    const known = this.getCache<Bbox[]>('boxes')
    if (known) return known
    const byTurn = new Map<string, Bbox>()
    const boxes = this.placements().map(({ a, b, c, d, tx, ty }) => {
      // The first two entries settle the turn only because placements neither scale nor mirror.
      // Twelve decimals let equal turns meet in spite of rounding.
      const turn = `${a.toFixed(12)} ${b.toFixed(12)}`
      let box = byTurn.get(turn)
      if (!box) {
        // Hidden and endless entities would spoil the box. `near` deals with endless ones before
        // it asks for boxes.
        const item = this.itemAt({ a, b, c, d, tx: 0, ty: 0 }).filter((entity) => entity.display && !isEndless(entity))
        byTurn.set(turn, (box = mergeBboxArray(item.map((entity) => entity.bbox()))))
      }
      return { minX: box.minX + tx, minY: box.minY + ty, maxX: box.maxX + tx, maxY: box.maxY + ty }
    })
    return this.setCache('boxes', boxes) as Bbox[]
  }

  override calculateBbox(): Bbox {
    const { x, y } = this.attrs.base
    return mergeBboxArray(this.boxes(), { minX: x, minY: y, maxX: x, maxY: y })
  }

  /**
   * Takes the hull of the sources first and sends only its corners through the placements: a
   * source of 100 points whose hull has 4 gives 48 points for 12 items instead of 1200. The outer
   * hull is the same either way.
   */
  override polygonBorder(): Point[] {
    const known = this.getCache<Point[]>('border')
    if (known) return known
    const border = convexHull(this.getEntities().flatMap((entity) => (isEndless(entity) ? [] : entity.polygonBorder())))
    const points = this.placements().flatMap((placement) => border.map((p) => transform(p, placement)))
    return this.setCache('border', convexHull(points)) ?? []
  }

  /** The items that a box may meet. */
  private near(box: Bbox): number[] {
    const all = [...this.placements().keys()]
    if (this.infinityBboxEntities()) return all
    const boxes = this.boxes()
    return all.filter((i) => boxesMeet(boxes[i], box))
  }
  private itemsNear(box: Bbox): DbEntity[] {
    return this.items(this.near(box))
  }

  // ----- hits -----

  override isIntersectedWith(rect: Rect): boolean {
    // The boxes narrow the choice, and the exact test then runs on the copies.
    return this.itemsNear(boxOfRect(rect)).some((entity) => meetsRect(entity, rect))
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.itemsNear(polyline.getBbox()).some(
      (entity) => entity.display && entity.isIntersectedWithPolyline(polyline),
    )
  }
  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    const others = Array.isArray(other) ? other : [other]
    // Extended curves and endless ones can meet an item far outside their own box, so then no item
    // may be left out.
    const isAnywhere = options?.extended || others.some(isEndless)
    const items = isAnywhere ? this.getAllEntities() : this.itemsNear(mergeBboxArray(others.map((o) => o.bbox())))
    return items.flatMap((entity) => entity.intersectWith(other, options))
  }

  /**
   * Searches in the sources instead of copying items: the position is taken into the frame of the
   * sources, and what is found there is carried back. The tolerance holds in both frames because
   * placements keep sizes.
   */
  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number): OsnapPoint[] {
    const isCenter = mode === OsnapEnum.center
    if (!isCenter && mode !== OsnapEnum.end && mode !== OsnapEnum.mid && mode !== OsnapEnum.nearest) return []
    const sources = this.getEntities()
    // Centres may lie outside the boxes of their arcs.
    const all = this.placements()
    const placements = isCenter ? all : this.near(createByCenterAndDistance(pos, tol)).map((i) => all[i])
    const found = placements.flatMap((placement) => {
      // Works on a clone, as the placements are cached and used by everything else here.
      const inside = transform(pos, placement.clone().inverse())
      return getExtractEntitiesOsnapPoints(sources, mode, inside, tol).map((p) => carried(p, placement, 1))
    })
    // Ends and midpoints are all returned. Of centres and nearest points only the closest is kept;
    // one without a distance loses to any that has one, and the earlier wins a tie.
    if ((!isCenter && mode !== OsnapEnum.nearest) || found.length < 2) return found
    const away = ({ minDist = Number.POSITIVE_INFINITY }: OsnapPoint) => minDist
    return [found.reduce((best, point) => (away(point) < away(best) ? point : best))]
  }

  override isSpecialCmd(kind: CmdTypeEnum): boolean {
    return kind === 'HATCH'
  }
  override getHatchGeo(viewBox?: Bbox): GeoCurve[] {
    return this.getHatchGeoObject(viewBox).map(({ geo }) => geo)
  }
  override getHatchGeoObject(viewBox?: Bbox): CurveRecord[] {
    return this.display ? hatchPieces(this.getAllEntities(), viewBox) : []
  }

  // ----- trimming -----

  getTrimTwoPoints(pos: Point, intersections: readonly Point[], quickMode = false): Point[] | undefined {
    // A position right on an intersection doesn't say which side to cut, so there is no answer.
    // Without intersections the result is an empty list, unless quick mode lets the curve decide.
    if (intersections.some((point) => samePoint(point, pos))) return undefined
    if (!intersections.length && !quickMode) return []
    const curve = this.itemsNear(createByCenterAndDistance(pos, DEFAULT_TOL)).find(
      (entity): entity is DbCurve => isDbCurve(entity) && entity.isPtOnCurve(pos),
    )
    // Intersections with other items must not limit the cut, so only those on the picked curve are
    // passed on.
    const own = intersections.filter((point) => curve?.isPtOnCurve(point))
    return curve?.getTrimTwoPoints(pos, own, quickMode)
  }

  /** Of the curve that would be cut. */
  override createTrimPreviewEntity(points: Point[], quickMode?: boolean): DbEntity | undefined {
    return this.itemsNear(mergeBboxArray(points.map((p) => createByCenterAndDistance(p, DEFAULT_TOL))))
      .filter(isDbCurve)
      .find((curve) => points.every((point) => curve.isPtOnCurve(point)))
      ?.createTrimPreviewEntity(points, quickMode)
  }

  /** What remains are plain entities: the trimmed curve in pieces, everything else as it was seen. */
  override getTrimResult(pts: Point[] | Point[][]): EntityDescription[] {
    // Accepts one pair of points or a list of pairs, and goes on with a list.
    const pairs = (Array.isArray(pts[0]) ? pts : [pts]) as Point[][]
    return freedEntities(this.getAllEntities(), this).flatMap((entity): EntityDescription[] => {
      const own = isDbCurve(entity) ? pairs.filter((pair) => pair.every((point) => entity.isPtOnCurve(point))) : []
      if (own.length) return (entity as DbCurve).getTrimResult(own)
      // Entities with children are written out whole, as their attributes alone would lose the
      // children.
      return [{ type: entity.typeName, attrs: entity.childEntities().length ? entity.toJSON() : entity.attrs }]
    })
  }

  // ----- pieces, likeness, references -----

  override explodeModel(): DbEntity[] {
    return freedEntities(this.getAllEntities(), this)
  }

  /**
   * Compares what is seen, item by item in order, so the attributes of the two arrays may differ.
   * The target has to be an array.
   */
  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const [own, others] = [this.getAllEntities(), (target as DbBaseArray).getAllEntities()]
    return own.length === others.length && own.every((entity, i) => checkSimilar(entity, others[i], tf, tol))
  }

  /** The centre marks that go along when the array is moved alone. */
  override getPassiveModels(source?: string): DbEntity[] {
    if (source === 'cloneCmd') return []
    return (this.attrs.customedProps?.centerMarkIds ?? []).flatMap((id) => {
      const mark = this._drawing.getObject(id) as DbEntity | undefined
      const target: string | undefined = mark?.attrs.customedProps?.targetId
      // The mark must name this array in return, by stored or client identifier. A listed mark
      // that belongs to another target stays where it is.
      return mark && target && (target === this.id || target === this.cid) ? [mark] : []
    })
  }

  /** Only a change of what a source says makes a new list. */
  private renamedSources(change: (copy: DbEntity) => void): void {
    // The untouched records go through the same copying as the changed ones, so a difference in
    // the text can only come from the change itself.
    const before = JSON.stringify(changedSources(this.sources(), () => {}).map(({ record }) => record))
    const list = changedSources(this.sources(), change)
    // Leaving here keeps the attributes object as it was, so an array without renamed references
    // isn't replaced.
    if (JSON.stringify(list.map(({ record }) => record)) === before) return
    const data = writeArrayData(list.map(({ record }) => record))
    this._sources = { data, list }
    this.replaceAttrs({ ...this.attrs, dataArray: data }, true)
  }
  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    // References inside the sources lie within `dataArray`, out of reach of the paths in `refs`,
    // so the sources have to rename them on their own.
    this.renamedSources((source) => source.updateAssociateCidToId(createItems))
  }
  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    this.renamedSources((source) => source.updateRefIds(idMap))
  }
  override getRefIds(): { type: RefIdType; value: string }[] {
    // An identifier used by several sources appears several times.
    return [...super.getRefIds(), ...this.getEntities().flatMap((entity) => entity.getRefIds())]
  }

  // ----- moving -----

  override translate(offset: Point): void {
    this.replaceAttrs({ ...this.attrs, base: add(this.attrs.base, offset) })
  }

  /** The window has to hold the first item's place. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const { x, y } = this.attrs.base
    // A window that holds the whole array will do too, even if the base lies outside the array's
    // box.
    const isInside = !rect || GeoPoint.isPointInRect({ x, y }, rect) || bboxContain(boxOfRect(rect), this.bbox())
    return isInside ? [{ index: 0, point: { x, y } }] : []
  }
  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    // An array isn't stretched: once its base is selected, it moves as a whole.
    if (points.length) this.translate(offset)
  }

  protected moveTo(newPos: Point): void {
    this.translate(sub(newPos, this.attrs.base))
  }

  // ----- properties -----

  override getProperty(): PropertyGroup[] {
    return [...super.getProperty(), shapeGroup(this.shapeItems())]
  }

  /** The keys that hold how often something is repeated. */
  protected isCountKey(key: string): boolean {
    return key === 'rows'
  }
  /**
   * Counts are rounded, so 2.6 becomes 3, and a value that gives less than 1 is dropped without a
   * message. Other keys go straight to the parent.
   */
  override setProperty(key: string, value: unknown): void {
    if (!this.isCountKey(key)) super.setProperty(key, value)
    else if (isCount(value)) super.setProperty(key, Math.round(Number(value)))
  }
}

export const isDbBaseArray = (object: unknown): object is DbBaseArray => object instanceof DbBaseArray
