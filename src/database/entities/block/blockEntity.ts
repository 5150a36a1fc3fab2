import { guid, isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/tolerance.ts'
import type {
  DbEntity,
  EntityAttrs,
  GripPoint,
  IntersectOptions,
  OsnapPoint,
  SelectPoint,
} from '#database/core/entity.ts'
import { OsnapEnum, type OsnapKind, RefIdType } from '#database/core/enums.ts'
import type { DbLayer } from '#database/core/layer.ts'
import type { DbObject } from '#database/core/object.ts'
import type { TemplateRecord } from '#database/core/parametric.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/renderer.ts'
import { type IdMap, idLookup } from '#database/core/refs.ts'
import { toDegree, toRadian } from '#geometry/angle.ts'
import { isDefaultBbox, mergeBboxArray, transformBbox } from '#geometry/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve.ts'
import type { Matrix } from '#geometry/matrix.ts'
import { GeoPoint } from '#geometry/point.ts'
import { convexHull } from '#geometry/polygonMath.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/types.ts'
import { add, samePoint, sub, transform } from '#geometry/vec.ts'
import { mirroring, scaling, turning } from '../motions.ts'
import { type BlockContent, contentOf, isField, optionsInside } from './content.ts'
import { type CloneOptions, cloneBlockEntities, freedEntities, placedEntities } from './copies.ts'
import type { DbBaseExtract, DefinitionAttrs } from './definition.ts'
import { contentMeetsRect, hatchPieces, meetsRect } from './hits.ts'
import { entityOf } from './nestedRecords.ts'
import { combined, isIdentity, mirroredPlacement, type Placement, placementMatrix, placementOf } from './placement.ts'
import { checkBlockSimilar } from './similar.ts'
import { getBlockEntitiesOsnapPoints, getExtractEntitiesOsnapPoints, pointsToMinDistRes } from './snap.ts'
import { DbWithChildren, type WithChildrenAttrs } from './withChildren.ts'

export interface BlockEntityAttrs extends WithChildrenAttrs {
  /** Where the block's origin stands. */
  position: Point
  sx: number
  sy: number
  sz: number
  /** Degrees. */
  rotate: number
  /** The definition that is shown, mostly one that belongs to this entity alone. */
  extractId?: string
  /** A library symbol in its place. */
  symbolId?: string
  annos?: unknown[]
  customType?: string
  customedProps?: Record<string, any>
}

/** Who asks for new entities: the record that is being set, or the block that is being generated. */
export type EntitySource = 'beforeSetAttrs' | 'getAnonymousBlockEntities'

const DEFAULT_RATIO = 100

/**
 * An entity whose look is a block that it generates from its own record. It places that block like a reference, and may
 * own entities beside it that stand in the drawing's coordinates.
 */
export abstract class DbBaseBlockEntity<A extends BlockEntityAttrs = BlockEntityAttrs> extends DbWithChildren<A> {
  declare private _extract?: DbBaseExtract
  /** Content that was asked for although nothing in the record changed. */
  declare private _isStale?: boolean
  /** The record from which the present content was made, when that is not the one last committed. */
  declare private _builtFrom?: A
  /** The content stands where a stored matrix moved it, and its records don't know. */
  declare private _isMoved?: boolean
  declare private _hasReported?: boolean
  /** Set while a lost definition is being replaced. */
  declare isRepairing?: boolean

  // ----- what a class may add -----

  /** The content in the block's own frame; nothing when the class doesn't generate any. */
  protected getTemplateEntitiesAttributes(): TemplateRecord[] | undefined {
    return undefined
  }
  protected get generatesContent(): boolean {
    return this.getTemplateEntitiesAttributes !== DbBaseBlockEntity.prototype.getTemplateEntitiesAttributes
  }
  /** The layer of an object that names none, as a record, or by its name among the registered ones. */
  getDefaultLayer?(): (Partial<EntityAttrs> & { name: string }) | undefined
  getLayerName?(): string | undefined
  onAfterEntityCreated?(entity: DbEntity, source: EntitySource): void
  onAfterEntitiesCreated?(entities: DbEntity[], source: EntitySource): void

  /** Whether the format painter puts new entities of this kind in place of the target, as pipes do with lines. */
  formatNeedDeleteTarget(_target: DbEntity): boolean {
    return false
  }
  specialFormat(_target: DbEntity): DbEntity[] {
    return []
  }

  // ----- record -----

  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    filled.position ??= { x: 0, y: 0 }
    filled.sx ||= 1
    filled.sy ||= 1
    filled.sz ||= 1
    filled.rotate ??= 0
    filled.annos ??= []
    return filled
  }

  protected override makeChildren(records: ObjectAttrs[]): DbEntity[] {
    const made = super.makeChildren(records)
    for (const entity of made) this.onAfterEntityCreated?.(entity, 'beforeSetAttrs')
    this.onAfterEntitiesCreated?.(made, 'beforeSetAttrs')
    return made
  }

  override onAttrsChanged(keys: readonly string[]): void {
    super.onAttrsChanged(keys)
    const isRebuilt = keys.some((key) => key === 'layerId' || key.split('.', 1)[0] === 'customedProps')
    if (isRebuilt || (this._isMoved && this.tfMatrix)) this.onAttrsChangedGeometry()
    if (keys.includes('symbolId')) this._extract = undefined
    if (!keys.includes('extractId')) return
    const own = this._extract
    const { extractId } = this.attrs
    // An old copy of the record must not part the entity from the block that was stored for it.
    if (isCid(extractId) && own?.id && own.attrs.anonymous && !isCid(own.id))
      this.replaceAttrs({ ...this.attrs, extractId: own.id }, true)
    else if (extractId !== own?.selId) this._extract = undefined
  }

  /** The generated content no longer fits; it is made anew when somebody asks, and stored with the next commit. */
  onAttrsChangedGeometry(): void {
    this.needUpdateAnonymous = true
  }

  get needUpdateAnonymous(): boolean {
    return this.generatesContent && (this._isMoved === true || this.isOutdated)
  }

  /** Quiet changes count as well: records are never written into, so another one is another object. */
  private get isOutdated(): boolean {
    if (this._isStale) return true
    const built = this._builtFrom ?? this._originAttrs
    const { customedProps, layerId } = this.attrs
    return built !== undefined && (built.customedProps !== customedProps || built.layerId !== layerId)
  }

  set needUpdateAnonymous(isNeeded: boolean) {
    this._isStale = isNeeded || undefined
    this._builtFrom = isNeeded ? undefined : this.attrs
    if (!isNeeded) this._isMoved = undefined
    this.dropPlaced()
  }

  /** A committed record comes with the content that belongs to it. */
  private contentFits(): void {
    this._isStale = undefined
    this._builtFrom = undefined
    this._isMoved = undefined
    this._hasReported = undefined
    this.dropPlaced()
  }
  override onCreate(attrs?: A, noRender?: boolean): void {
    super.onCreate(attrs, noRender)
    this.contentFits()
  }
  override onUpdate(attrs?: A, noRender?: boolean): void {
    super.onUpdate(attrs, noRender)
    this.contentFits()
  }
  override clearTempAttrs(): void {
    super.clearTempAttrs()
    this.contentFits()
  }

  private dropPlaced(): void {
    this.setCache('placed', null)
    this.setCache('fresh', null)
    this.setCache('border', null)
    this.setCacheBbox(undefined)
  }

  // ----- the block -----

  override existBlock(): boolean {
    return true
  }

  extract(): DbBaseExtract {
    const { extractId, symbolId } = this.attrs
    const stored = extractId ? this._drawing.getObject(extractId) : this._drawing.getSymbol(symbolId)
    if (stored) return stored as DbBaseExtract
    if (this._extract) return this.renewed(this._extract)
    if (this.isRepairing) return this.keep(this.newBlock([]))
    const isLost = isCid(extractId) && this.generatesContent
    if ((!extractId && !symbolId) || isLost) return this.keep(this.createAnonymousBlock())
    if (!this._hasReported) this._drawing.events.drawingRenderError.dispatch()
    this._hasReported = true
    throw new Error('Not found extract or symbol')
  }

  /** A block that nobody has queued yet follows the record at once. */
  private renewed(block: DbBaseExtract): DbBaseExtract {
    if (block.attrs.anonymous && this.needUpdateAnonymous) {
      block.setEntities(this.getAnonymousBlockEntities(block))
      this.needUpdateAnonymous = false
    }
    return block
  }

  private keep(block: DbBaseExtract): DbBaseExtract {
    this._extract = block
    this._isStale = undefined
    this._builtFrom = this.attrs
    // Of a stored entity the next commit writes it: looking at a drawing changes nothing in it.
    if (!this.id && !this.attrs.symbolId) this.replaceAttrs({ ...this.attrs, extractId: block.selId }, true)
    return block
  }

  setExtract(definition: DbBaseExtract | undefined): void {
    this._extract = definition
    this._hasReported = undefined
    this.dropPlaced()
  }

  isAnonymous(): boolean {
    return this.definition?.attrs.anonymous === true
  }

  /** The block, or nothing when it is missing. */
  protected get definition(): DbBaseExtract | undefined {
    try {
      return this.extract()
    } catch {
      return undefined
    }
  }

  private newBlock(entities: DbEntity[]): DbBaseExtract {
    const attrs: DefinitionAttrs = { parent_id: this._drawing.id, name: guid(), anonymous: true }
    const block = this._drawing.createTempExtract<DbBaseExtract>(attrs)
    block.setEntities(entities)
    return block
  }

  createAnonymousBlock(): DbBaseExtract {
    const block = this.newBlock([])
    block.setEntities(this.getAnonymousBlockEntities(block))
    return block
  }

  getAnonymousBlockEntities(definition?: { selId: string }): DbEntity[] {
    const parent_id = definition?.selId
    const made = (this.getTemplateEntitiesAttributes() ?? []).flatMap((record) => {
      const entity = entityOf(this._drawing, { ...record, ...(parent_id && { parent_id }) }, 'temp')
      if (entity) this.onAfterEntityCreated?.(entity, 'getAnonymousBlockEntities')
      return entity ?? []
    })
    this.onAfterEntitiesCreated?.(made, 'getAnonymousBlockEntities')
    return made
  }

  deleteAnonymousBlock(): void {
    if (!this._extract?.attrs.anonymous && !this.isAnonymous()) return
    this._extract = undefined
    const { extractId: _own, ...rest } = this.attrs
    this.replaceAttrs(rest as unknown as A, true)
  }

  clearExtractCaches(): void {
    this.definition?.clearCaches()
    this.dropPlaced()
  }
  clearEntities(): void {
    this.dropPlaced()
  }

  // ----- content in place -----

  getTransformMatrix(): Matrix {
    return placementMatrix(this.attrs)
  }
  /** From the block's own frame to the drawing. */
  get transform(): Matrix {
    return this.getTransformMatrix()
  }

  /** In the block's own frame, as the record has it now. */
  protected blockContent(): DbEntity[] {
    const block = this.definition
    if (!block) return []
    if (!block.attrs.anonymous) return block.entities().filter((entity) => !isField(entity))
    if (!this.generatesContent || !this.isOutdated) return block.entities()
    return this.getCache<DbEntity[]>('fresh') ?? this.setCache('fresh', this.getAnonymousBlockEntities(block)) ?? []
  }

  /** The block's entities where they are seen, then the own ones. */
  entities(): DbEntity[] {
    const known = this.getCache<DbEntity[]>('placed')
    if (known) return [...known, ...this.childEntities()]
    const placed = placedEntities(this.blockContent(), this.getTransformMatrix())
    this.setCache('placed', placed)
    return [...placed, ...this.childEntities()]
  }
  getAllEntities(): DbEntity[] {
    return this.entities()
  }

  /** What is drawn, picked and measured: without copies where the block stands as it was made. */
  protected shown(): DbEntity[] {
    return isIdentity(this.getTransformMatrix()) ? [...this.blockContent(), ...this.childEntities()] : this.entities()
  }

  getChildrenSize(): number {
    return this.blockContent().length + this.childEntities().length
  }

  /** Of a symbol or a named block, which is drawn once for all who show it and searched where it is. */
  private get sharedContent(): BlockContent | undefined {
    const block = this.definition
    return block && !block.attrs.anonymous ? contentOf(block) : undefined
  }

  // ----- drawing and hits -----

  /** All that the entity shows, or some of it, in the entity's own look. */
  drawChildEntities(
    renderer: EntityRenderer,
    options: RenderOptions,
    style?: DrawStyle,
    children: readonly DbEntity[] = this.shown(),
  ): RenderGeometry[] {
    const parentStyle = this.getRenderStyle()
    return children.flatMap((child) => {
      child.setParentStyle(parentStyle)
      child.setTempDisplay(undefined)
      return child.display ? [child.draw(renderer, options, style)] : []
    })
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const { sharedContent, attrs } = this
    if (!sharedContent) return renderer.drawSubGeometries(this.drawChildEntities(renderer, options, style))
    const key = sharedContent.drawn(renderer, optionsInside(options, attrs), this.getRenderStyle())
    return renderer.newBlockGeometry(key, attrs, this.drawChildEntities(renderer, options, style, this.childEntities()))
  }

  override calculateBbox(): Bbox {
    const { x, y } = this.attrs.position
    const { sharedContent } = this
    const inner = sharedContent && !isDefaultBbox(sharedContent.bbox())
    const own = sharedContent ? this.childEntities() : this.shown()
    const boxes = own.filter((entity) => entity.display).map((entity) => entity.bbox())
    if (inner) boxes.push(transformBbox(sharedContent.bbox(), this.getTransformMatrix()))
    return mergeBboxArray(boxes, { minX: x, minY: y, maxX: x, maxY: y })
  }

  override polygonBorder(): Point[] {
    const known = this.getCache<Point[]>('border')
    if (known) return known
    const matrix = this.getTransformMatrix()
    const points = this.blockContent().flatMap((entity) => entity.polygonBorder().map((p) => transform(p, matrix)))
    return this.setCache('border', convexHull(points)) ?? []
  }

  override isIntersectedWith(rect: Rect): boolean {
    const { sharedContent } = this
    if (!sharedContent) return this.shown().some((entity) => meetsRect(entity, rect))
    return (
      this.childEntities().some((entity) => meetsRect(entity, rect)) ||
      contentMeetsRect(sharedContent, this.getTransformMatrix(), rect, this.getRenderStyle())
    )
  }
  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return this.shown().some((entity) => entity.display && entity.isIntersectedWithPolyline(polyline))
  }

  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    return this.shown().flatMap((entity) => entity.intersectWith(other, options))
  }

  override getHatchGeo(viewBox?: Bbox): GeoCurve[] {
    return this.getHatchGeoObject(viewBox).map(({ geo }) => geo)
  }
  override getHatchGeoObject(viewBox?: Bbox): CurveRecord[] {
    return this.locked || !this.display ? [] : hatchPieces(this.shown(), viewBox)
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    if (mode === OsnapEnum.insert) return pointsToMinDistRes([this.attrs.position], pos)
    const { sharedContent } = this
    if (!sharedContent) return getExtractEntitiesOsnapPoints(this.shown(), mode, pos, tol, startPos)
    const scale = Math.min(Math.abs(this.attrs.sx), Math.abs(this.attrs.sy))
    return [
      ...getExtractEntitiesOsnapPoints(this.childEntities(), mode, pos, tol, startPos),
      ...getBlockEntitiesOsnapPoints(sharedContent.owner, this.getTransformMatrix(), scale, mode, pos, tol, startPos),
    ]
  }

  getTextsBySearch(text: string): Record<string, unknown>[] {
    return this.entities().flatMap((entity) => {
      const found = (entity as Searched).getTextsBySearch?.(text) ?? []
      return found.map((hit) => ({ ...hit, canEdit: false, objectId: this.selId, objectType: 'dimension' }))
    })
  }

  // ----- grips -----

  override getGripPoints(): GripPoint[] {
    const { x, y } = this.attrs.position
    return [{ x, y }]
  }

  override moveGripPointsAt(index: number, newPos: Point, _kind?: unknown, _originEntity?: DbEntity): void {
    const grip = this.getGripPoints()[index]
    if (grip) this.translate(sub(newPos, grip))
  }

  override getSelectPoints(rect?: Rect): SelectPoint[] {
    return this.getGripPoints().flatMap(({ x, y }, index) =>
      !rect || GeoPoint.isPointInRect({ x, y }, rect) ? [{ index, point: { x, y } }] : [],
    )
  }

  // ----- moving -----

  override translate(offset: Point): void {
    this.eachChild((child) => child.translate?.(offset))
    this.replaceAttrs({ ...this.attrs, position: add(this.attrs.position, offset) })
  }

  /** About the origin when no base point is given. */
  override rotate(angle: number, base?: Point): void {
    const tf = turning(angle, base)
    const { position, rotate } = this.attrs
    this.eachChild((child) => child.rotate?.(angle, base))
    this.replaceAttrs({ ...this.attrs, position: transform(position, tf), rotate: rotate + toDegree(angle) })
  }

  override scale(basePoint: Point, factor: number): void {
    const { position, sx, sy } = this.attrs
    this.eachChild((child) => child.scale?.(basePoint, factor))
    const place = transform(position, scaling(basePoint, factor))
    this.replaceAttrs({ ...this.attrs, position: place, sx: sx * factor, sy: sy * factor })
  }

  override mirror(p1: Point, p2: Point): void {
    this.eachChild((child) => {
      if (child.typeName !== ObjectNameEnum.Annotation) return child.mirror?.(p1, p2)
      // Writing stays as it reads.
      const position = transform(child.attrs.position, mirroring(p1, p2))
      child.replaceAttrs({ ...child.attrs, position })
    })
    this.replaceAttrs({ ...this.attrs, ...mirroredPlacement(this.attrs, p1, p2) })
  }

  protected placementAfter(tf: MatrixRecord): Placement {
    return placementOf(combined(tf, this.getTransformMatrix()), this.attrs.sx)
  }
  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): DbEntity | void {
    this.eachChild((child) => child.transformBy(tf, skipChangedKeys))
    this.replaceAttrs({ ...this.attrs, ...this.placementAfter(tf) }, skipChangedKeys)
  }

  /** A class may keep its place in its parameters and leave `position` alone: then the content itself has to move. */
  override translateByTfMatrix(offset: Point): void {
    const { position } = this.attrs
    super.translateByTfMatrix(offset)
    if (!samePoint(position, this.attrs.position, 0) || (!offset.x && !offset.y)) return
    const block = this.definition
    if (!block?.attrs.anonymous) return
    for (const entity of block.entities()) {
      entity.translate?.(offset)
      if (entity.id) entity.setAttrsToOrigin()
    }
    block.clearCaches()
    this.dropPlaced()
    this._isStale = undefined
    this._isMoved = true
  }

  drawingRatioChange(ratio: number): void {
    const { customedProps, sx, sy } = this.attrs
    if (!customedProps || !(ratio > 0)) return
    const factor = ratio / (customedProps.drawingRatio || DEFAULT_RATIO)
    const props = { ...customedProps, drawingRatio: ratio }
    this.replaceAttrs({ ...this.attrs, sx: sx * factor, sy: sy * factor, customedProps: props })
  }

  // ----- copies and pieces -----

  override clone(options: CloneOptions = {}): this {
    const copy = super.clone(options)
    const { extractId } = this.attrs
    const block = (this._drawing.getObject(extractId) as DbBaseExtract | undefined) ?? this._extract
    if (!block?.attrs.anonymous) return copy
    if (options.retainExtractId) {
      copy._extract = block
      // Changed and not committed yet: the copy shows what its source shows.
      if (this.needUpdateAnonymous) copy._isStale = true
      else copy._builtFrom = copy.attrs
      return copy
    }
    const { extractId: _shared, ...own } = copy.attrs
    copy.replaceAttrs(own as unknown as A, true)
    // Nobody here can generate the content of a class that isn't loaded, so the copy gets one of its own.
    if (!this.generatesContent) copy.takeContentOf(block)
    return copy
  }

  private takeContentOf(block: DbBaseExtract): void {
    const own = this.newBlock([])
    own.setEntities(
      block.entities().map((entity) => {
        const inner = entity.clone()
        inner.status = 'temp'
        inner.setParentId(own.selId, true)
        return inner
      }),
    )
    this.keep(own)
  }

  /** Down to the entities that show no block themselves. */
  deepExplodeModel(tf?: MatrixRecord): DbEntity[] {
    const matrix = tf ? combined(tf, this.getTransformMatrix()) : this.getTransformMatrix()
    const inner = this.blockContent().flatMap((entity) =>
      entity instanceof DbBaseBlockEntity ? entity.deepExplodeModel(matrix) : placedEntities([entity], matrix),
    )
    return [...inner, ...this.childEntities().map((child) => cloneBlockEntities(child, false, tf))]
  }

  override explodeModel(): DbEntity[] {
    return freedEntities(this.entities(), this)
  }

  override toJSON(onlyChangedKeys = false, delAnonymousId = false): A {
    const record = super.toJSON(onlyChangedKeys)
    if (!record.annos?.length) delete record.annos
    if (delAnonymousId && this.isAnonymous()) delete record.extractId
    return record
  }

  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = DEFAULT_TOL): boolean {
    const other = target as DbBaseBlockEntity
    const place = tf ? transform(other.attrs.position, tf) : other.attrs.position
    if (!samePoint(this.attrs.position, place, tol)) return false
    const [own, its] = [this.attrs, other.attrs]
    if (own.symbolId && own.symbolId === its.symbolId) return true
    if (own.extractId && own.extractId === its.extractId) return true
    if (Boolean(own.symbolId) !== Boolean(its.symbolId)) return false
    const [first, second] = [this.blockContent(), other.blockContent()]
    return first.length === second.length && checkBlockSimilar(first, second, undefined, tol)
  }

  // ----- properties -----

  override setProperty(key: string, value: unknown): void {
    const { position, rotate } = this.attrs
    const number = Number(value)
    // What the entity owns beside its block goes with it.
    if (key === 'rotate') this.rotate(toRadian(number - rotate), position)
    else if (key === 'position.x') this.translate({ x: number - position.x, y: 0 })
    else if (key === 'position.y') this.translate({ x: 0, y: number - position.y })
    else super.setProperty(key, value)
  }

  // ----- layer and references -----

  /** Objects of a discipline have layers of their own, which the drawing gets with the first of them. */
  override get layer(): DbLayer | undefined {
    if (this.attrs.layerId || this._layer) return super.layer
    const record = this.getDefaultLayer?.() ?? this._drawing.layerAttrsMap.get(this.getLayerName?.() ?? '')
    if (!record?.name) return super.layer
    this._layer =
      this._drawing.drawingLayers.find(({ name }) => name === record.name) ??
      this._drawing.createTempEntity<DbLayer>(ObjectNameEnum.Layer, {
        ...structuredClone(record),
        parent_id: this._drawing.layerParent,
      })
    return this._layer
  }

  private nameBlockBy(look: (id: string) => string | undefined): void {
    const { extractId } = this.attrs
    const next = extractId ? look(extractId) : undefined
    if (next && next !== extractId) this.replaceAttrs({ ...this.attrs, extractId: next }, true)
  }
  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    this.nameBlockBy((id) => (isCid(id) ? createItems.get(id)?.id : undefined))
  }
  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    this.nameBlockBy(idLookup(idMap))
  }

  override getRefIds(): { type: RefIdType; value: string }[] {
    const { extractId, symbolId } = this.attrs
    const found = [...super.getRefIds(), ...this.childEntities().flatMap((child) => child.getRefIds())]
    const block = this.definition
    // The content of a block that is copied as a whole comes with it.
    if (block?.attrs.anonymous) found.push(...this.blockContent().flatMap((entity) => entity.getRefIds()))
    else if (extractId) found.push({ type: RefIdType.Extract, value: extractId })
    if (symbolId) found.push({ type: RefIdType.Symbol, value: symbolId })
    return found
  }
}

type Searched = DbEntity & { getTextsBySearch?(text: string): Record<string, unknown>[] }
