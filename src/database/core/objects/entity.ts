import { getTypeCode } from '#common/ids.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import type { GeoArc } from '#geometry/arc/arc.ts'
import type { GeoCircle } from '#geometry/arc/circle.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { GeoLine } from '#geometry/line/line.ts'
import type { CurveRecord } from '#geometry/region/graph.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem, Rect, SnapResult } from '#geometry/base/types.ts'
import type {
  CommandGripPoint,
  EntityAttrs,
  ExplodedPart,
  Geometry,
  GripPoint,
  IntersectOptions,
  OsnapPoint,
  SelectPoint,
  VertexEditorEntry,
} from './entityTypes.ts'
import type { CmdTypeEnum, OsnapKind, PrecisionLevel, RefIdType } from './enums.ts'
import type { DbLayer } from '../tables/layer.ts'
import * as ids from './identifiers.ts'
import { crossingsOf, gripsAtSamePlace, lassoMeetsParts } from './meeting.ts'
import { modelOrderOf } from './modelOrder.ts'
import type { DbObject } from './object.ts'
import { geometryOfPart } from './partGeometry.ts'
import * as props from './properties.ts'
import type { IdMap } from '../references/refs.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from './renderer.ts'
import { DbStyledObject } from './styledObject.ts'

export { boxesMeet } from '#geometry/base/bboxMath.ts'
export type * from './entityTypes.ts'

/** With what belongs to it, and the name by which other pieces know it. */
function partOf(piece: DbEntity): ExplodedPart {
  const attributes: EntityAttrs = piece.childEntities().length ? piece.toJSON() : piece.attrs
  return { typeName: piece.typeName, attributes: piece.hasCid ? { ...attributes, cid: piece.cid } : attributes }
}

/** The matrix of an entity that stands where its record says. */
export const IDENTITY: readonly number[] = [1, 0, 0, 1, 0, 0]

/** The base of everything that can be drawn. Operations with a question mark exist only where a class has them. */
export class DbEntity<A extends EntityAttrs = EntityAttrs> extends DbStyledObject<A> {
  declare private _display?: boolean
  declare private _locked?: boolean
  declare private _tfMatrix?: readonly number[]
  declare isGeometry?: boolean
  declare isSystemEntity?: boolean
  /** The box under which the spatial index knows the entity, while a caller changes it outside a transaction. */
  declare oldBbox?: Bbox
  declare extractGeoIds?: Set<string | number>
  declare drawScale?: number
  declare focusPropertyKey?: string
  declare cachedAssistantEntityIfHovering?: DbEntity
  declare cachedAssistantEntityIfSelected?: DbEntity[]

  // ----- what the entity classes supply -----

  draw(renderer: EntityRenderer, _options: RenderOptions, _style?: DrawStyle): RenderGeometry {
    return renderer.drawSubGeometries([])
  }
  calculateBbox(): Bbox {
    return { minX: 0, minY: 0, maxX: 0, maxY: 0 }
  }
  toGeo(): Geometry | undefined {
    return undefined
  }
  polygonBorder(): Point[] {
    const { minX, minY, maxX, maxY } = this.bbox()
    return [
      { x: minX, y: maxY },
      { x: minX, y: minY },
      { x: maxX, y: minY },
      { x: maxX, y: maxY },
    ]
  }
  getGripPoints(_option?: unknown): GripPoint[] {
    return []
  }
  moveGripPointsAt(_index: number, _newPos: Point, _kind?: unknown, _originEntity?: DbEntity, _idMap?: unknown): void {}
  /** Grips that start a command in place of moving something. */
  getCommandGripPoints(): CommandGripPoint[] {
    return []
  }
  /** From where the length and the angle of a dragged grip are measured. */
  getStartGripPoint(_index: number, _originEntity: DbEntity, _isDynamic: boolean): Point | undefined {
    return undefined
  }
  /** Message to show while the grip moves. */
  moveGripPointSetInfo(_index: number): string | undefined {
    return undefined
  }
  getSelectPoints(_rect?: Rect): SelectPoint[] {
    return []
  }
  getOsnapPoints(
    _mode: OsnapKind,
    _mousePos: Point,
    _tol: number,
    _startPos?: Point,
    _options?: Record<string, unknown>,
  ): OsnapPoint[] {
    return []
  }
  getNearest(_mousePos: Point, _tol: number, _options?: Record<string, unknown>): SnapResult | undefined {
    return undefined
  }
  getPerpendicular(_startPos: Point, _mousePos: Point, _tol: number, _flag?: boolean): OsnapPoint | undefined {
    return undefined
  }
  getQuadrantPoints(_noVisible?: boolean): Point[] {
    return []
  }
  getExtensionWithStartPoints(_pos: Point, _tol: number, _startPoints: Point[]): OsnapPoint | undefined {
    return undefined
  }
  getEqualDistancePoints(_distance: number): Point[] {
    return []
  }
  getTessellationPoints(_precision?: PrecisionLevel): Point[] {
    return []
  }
  getEndPoints(): Point[] {
    return []
  }
  getMidPoints(): Point[] {
    return []
  }
  /** A polyline answers the centres of its arcs. */
  center(): Point | Point[] | undefined {
    return undefined
  }
  /** What an array repeats, in its own frame. */
  getEntities?(): DbEntity[]
  translate?(offset: Point): void
  rotate?(angle: number, base?: Point): void
  scale?(basePoint: Point, factor: number): void
  mirror?(p1: Point, p2: Point): void
  explodeModel?(): DbEntity[]
  getExtendCurve?(points: Point[]): DbEntity | undefined
  /** May answer an entity that takes this one's place: a circle scaled unevenly becomes an ellipse. */
  transformBy(_tf: MatrixRecord, _skipChangedKeys?: boolean): DbEntity | void {}
  /** Everything that the matrix does, for classes whose `transformBy` leaves a size or a direction as it was. */
  placeBy?(tf: MatrixRecord): DbEntity | void
  /** Out of the block that had placed it: from now on its own values alone say where it stands. */
  takePlacement?(): void
  /** What it writes of its place is that of the drawing again, after a block had carried it elsewhere. */
  tellPlace?(): void
  translateByTfMatrix(offset: Point): void {
    this.translate?.(offset)
  }
  isIntersectedWith(_rect: Rect): boolean {
    return false
  }
  isPointOutside(_pos: Point): boolean {
    return true
  }
  /** Whether the entity goes its own way in a kind of command; for hatches, whether it bounds them though it's no curve. */
  isSpecialCmd(_kind: CmdTypeEnum): boolean {
    return false
  }
  /** The curves that bound hatches and rooms here; lines without an end as far as the view reaches. */
  getHatchGeo(_viewBox?: Bbox): GeoCurve[] {
    return []
  }
  explode(): ExplodedPart[] {
    return this.explodeModel?.().map(partOf) ?? []
  }
  getIfIntersectEnts(): DbEntity[] {
    return []
  }
  getExplodesToSnap(): ExplodedPart[] {
    return []
  }
  /** Parallel copies at a distance: towards the side of the point, or on the side that the sign says. */
  getOffsetCurves?(distance: number, point?: Point): DbEntity[]
  /** A parallel copy with all that it needs to stand alone, such as the openings of a wall; the copy comes first. */
  trimOffsetResult?(result: DbEntity): DbEntity[]
  getBreakCurves(_pos1: Point, _pos2: Point): DbEntity[] {
    return []
  }
  getTrimResult(_pts: Point[], _quickMode?: boolean, _trimPts?: Point[]): any {
    return undefined
  }
  createTrimPreviewEntity(_points: Point[], _quickMode?: boolean): DbEntity | undefined {
    return undefined
  }
  getExtendTwoPoints(_pts: Point[], _models?: DbEntity[], _cache?: unknown, _extend?: boolean): Point[] {
    return []
  }
  getSplitCurves(_pos: Point): DbEntity[] {
    return []
  }
  getPointAtParam(_param: number): Point | undefined {
    return undefined
  }
  getParamAtPoint(_point: Point): number | undefined {
    return undefined
  }
  toPolylineItem(_params?: unknown): PolylineItem[] | PolylineItem | undefined {
    return undefined
  }
  checkSimilar?(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean
  validAttrs(): string[] {
    return []
  }
  childEntities(): DbEntity[] {
    return []
  }
  setChildEntities(_list: DbEntity[]): void {}
  addChildEntities(list: DbEntity[]): void {
    this.setChildEntities([...this.childEntities(), ...list])
  }
  updateRefEntities(_models: DbEntity[]): DbEntity[] {
    return []
  }
  /** What is linked to this entity and not among the models. */
  getRefEntities(_models: DbEntity[]): DbEntity[] {
    return []
  }
  /** What sits on this entity and goes along when it is moved by the command of that name. */
  getPassiveModels?(source?: string): DbEntity[]
  /** What stands on this entity only to tell something about it: trimming doesn't stop there. */
  getMarks?(): DbEntity[]
  /** Whether its links have to be made anew after it was pasted into another drawing. */
  needUpdateRefWhenCopyAcrossPages(): boolean {
    return false
  }
  updateRelationShipAtrerClone?(map: ReadonlyMap<DbEntity, DbEntity>): void
  /** Links that follow a change; `creatItems` is spelled as its callers spell it. */
  updateConnectRelationship?(
    entities: DbObject[],
    oldNewEntityMap: ReadonlyMap<DbEntity, { entity: DbEntity; isReplace: boolean }>,
    createModels?: DbEntity[],
  ):
    | {
        creatItems: Set<DbEntity>
        updateItems: Set<DbEntity>
        destroyItems: Set<DbEntity>
        /** What the class notes for itself. */
        initialItems?: Set<DbEntity>
      }
    | undefined
  createAssistantEntityIfHovering?(): DbEntity | undefined
  createAssistantEntityIfSelected?(): DbEntity[]
  getVertexEditorInfo(_index: number): VertexEditorEntry[] {
    return []
  }
  get editable(): boolean {
    return true
  }
  editableInOwnDialog(): boolean {
    return false
  }
  existBlock(): boolean {
    return false
  }
  checkUsingTextStyle(_id: string): boolean {
    return false
  }

  // ----- what the entity is -----

  /** Without an end, and so without a box: tests by box let it pass. */
  get isUnbounded(): boolean {
    return false
  }
  /** It writes something, and a hatch may keep off it. */
  get isText(): boolean {
    return false
  }
  /** Nothing but its record says where it stands, so that every window moves it alike by the same offset. */
  get standsByRecord(): boolean {
    return false
  }
  /** It tells a measure of others; who looks for these under the pointer passes it over. */
  get isDimension(): boolean {
    return false
  }

  /** It is drawn as seen from above: places beside it have no height. */
  get isSeenFromAbove(): boolean {
    return false
  }
  /** Of a mark that tells how high it lies: among what is seen from above it keeps what it says. */
  translateInPlan?(offset: Point): void

  // ----- state -----

  get visible(): boolean {
    return this.layer?.visible ?? true
  }

  setCustomDisplay(value?: boolean | null): void {
    this._display = value ?? undefined
  }

  setTempDisplay(value?: boolean): void {
    this._tempDisplay = value
  }

  setLocked(value?: boolean | null): void {
    this._locked = value ?? undefined
  }

  get display(): boolean {
    if (this._display !== undefined) return this._display
    if (this._tempDisplay !== undefined && !this._drawing.selectSet?.selectAll) return this._tempDisplay
    if (this.attrs.opacity === 100 || this.attrs.visibility === false) return false
    this._tempDisplay = this.visible && !this.frozen
    return this._tempDisplay
  }

  get selectable(): boolean {
    if (this.isDestroyed() || !this.display || this.isGeometry === false) return false
    const frozenIds = this._drawing.activeLayout?.activeViewport?.frozenLayerIdSet
    return !(frozenIds && this.attrs.layerId && frozenIds.has(this.attrs.layerId))
  }

  get locked(): boolean {
    if (this._locked !== undefined) return this._locked
    if (this._drawing.blockEditing?.shuts(this)) return true
    if (this._parentStyle) return this._parentStyle.layer?.locked ?? this.layer?.locked ?? false
    return this.parent === this._drawing ? (this.layer?.locked ?? false) : false
  }

  get frozen(): boolean {
    const layer = this.layer
    const parent = this.parent as (DbObject & { entityIsFrozen?(layer?: DbLayer): boolean }) | undefined
    if (parent?.typeName === ObjectNameEnum.Layout) return parent.entityIsFrozen?.(layer) ?? false
    if (this._parentStyle && (!layer || layer.isDefault())) return this._parentStyle.layer?.frozen ?? false
    return layer?.frozen ?? false
  }

  canSelect(mode: string): boolean {
    switch (mode) {
      case 'block':
        return true
      case 'move':
        return this.translate !== undefined
      case 'rotate':
      case 'mirror':
      case 'scale':
        return this[mode] !== undefined
      case 'explode':
        return this.explodeModel !== undefined
      case 'extend':
        return this.getExtendCurve !== undefined
      default:
        return this.editable
    }
  }

  canOperate(mode: string): boolean {
    return this.canSelect(mode)
  }

  /** Higher numbers lie on top; what is not committed yet lies above everything. */
  get order(): number {
    if (this._modelOrder !== undefined) return this._modelOrder
    const order = this.getModelOrderIndex()
    if (Number.isNaN(order)) return Number.MAX_VALUE
    this._modelOrder = order
    return order
  }

  getModelOrderIndex(): number {
    return modelOrderOf(this)
  }

  /** After a layer or a sort table changed. */
  clearStyleCaches(): void {
    this._tempDisplay = undefined
    this._modelOrder = undefined
    this._layer = undefined
  }

  override clearCaches(): void {
    super.clearCaches()
    this._tempDisplay = undefined
    this._modelOrder = undefined
    this._layer = undefined
    this._bbox = undefined
    // Few have any.
    if (this.cachedAssistantEntityIfHovering) this.cachedAssistantEntityIfHovering = undefined
    if (this.cachedAssistantEntityIfSelected) this.cachedAssistantEntityIfSelected = undefined
  }

  override onAttrsChanged(keys: readonly string[]): void {
    super.onAttrsChanged(keys)
    this.clearCaches()
  }

  override replaceAttrs(next: A, skipNotifyChanged?: boolean): void {
    super.replaceAttrs(next, skipNotifyChanged)
    // Quiet updates run no hooks, but a box must never outlive its record.
    if (skipNotifyChanged) this.clearCaches()
  }

  bbox(): Bbox {
    this._bbox ??= this.calculateBbox()
    return this._bbox
  }

  /** Of what is seen of it: its box may also hold places at which it can be taken hold of. */
  shownBbox(): Bbox {
    return this.bbox()
  }

  setCacheBbox(box?: Bbox): void {
    this._bbox = box
  }

  // ----- assistant graphics -----

  getAssistantEntityIfHovering(): DbEntity | undefined {
    this.cachedAssistantEntityIfHovering ??= this.createAssistantEntityIfHovering?.()
    return this.cachedAssistantEntityIfHovering
  }

  getAssistantEntityIfSelected(): DbEntity[] | undefined {
    if (!this.cachedAssistantEntityIfSelected) {
      const made = this.createAssistantEntityIfSelected?.() ?? []
      if (!made.length) return undefined
      this.cachedAssistantEntityIfSelected = made
    }
    return this.cachedAssistantEntityIfSelected
  }

  // ----- geometry -----

  get tfMatrix(): readonly number[] | undefined {
    return this._tfMatrix
  }

  /** Stored matrices hold moves only; a second one counts from the first. */
  setEntityMatrix(matrix: readonly number[]): void {
    const [, , , , tx, ty] = matrix
    const before = this._tfMatrix
    this.translateByTfMatrix({ x: tx - (before?.[4] ?? 0), y: ty - (before?.[5] ?? 0) })
    this._tfMatrix = matrix
  }

  /** After a commit: the matrix beside the stored record. Without one the record holds the whole position. */
  noteStored(matrix?: readonly number[]): void {
    if (matrix || this._tfMatrix) this._tfMatrix = matrix
  }

  intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    return crossingsOf(this, Array.isArray(other) ? other : [other], options)
  }

  /** Whether it is there to be read: hatches keep off it, and go on doing so where it is moved. */
  get isLettering(): boolean {
    return this.isText || this.isDimension
  }
  hatchGeo(viewBox?: Bbox): GeoCurve[] {
    if (this.isUnbounded) return this.getHatchGeo(viewBox)
    return this.getCache<GeoCurve[]>('hatchGeo') ?? (this.setCache('hatchGeo', this.getHatchGeo(viewBox)) as GeoCurve[])
  }
  clearHatchGeo(): void {
    this.setCache('hatchGeo', null)
  }
  getHatchGeoObject(viewBox?: Bbox): CurveRecord[] {
    return this.hatchGeo(viewBox).map((geo) => ({ id: this.selId, geo }))
  }

  /** Whether a lasso touches or holds a part; classes of one piece test themselves. */
  isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    return lassoMeetsParts(polyline, this.getIfIntersectEnts())
  }

  /** The curve of one part, for symbols that sit on it. */
  getSnapGeoLineOrArcOrCircle(snapIndex?: number): GeoLine | GeoArc | GeoCircle | undefined {
    return snapIndex === undefined ? undefined : geometryOfPart(this.getExplodesToSnap()[snapIndex])
  }

  getSameGripPointIndices(targetIndex: number): number[] {
    return gripsAtSamePlace(this.getGripPoints(), targetIndex)
  }

  /** Whether points of it can be moved by themselves. What has none moves whole or not at all when it is stretched. */
  get hasStretchPoints(): boolean {
    return this.updateStretchModel !== DbEntity.prototype.updateStretchModel
  }

  updateStretchModel(points: SelectPoint[], offset: Point, originEntity?: DbEntity): void {
    if (!points.length) return
    if (points.length === this.getGripPoints().length) {
      this.translate?.(offset)
      return
    }
    const [first] = [...points].sort((a, b) => a.index - b.index)
    this.moveGripPointsAt(
      first.index,
      { x: first.point.x + offset.x, y: first.point.y + offset.y },
      undefined,
      originEntity,
    )
  }

  // ----- identifiers -----

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    const named = ids.withGivenIds(this.attrs, createItems, (cid) => this._drawing.getObject(cid))
    if (named) this.updateAttrs((draft) => void Object.assign(draft, named), true)
  }

  override updateRefIds(idMap: IdMap): void {
    super.updateRefIds(idMap)
    const named = ids.withOtherIds(this.attrs, idMap)
    if (named) this.replaceAttrs({ ...this.attrs, ...named })
  }

  static readonly getTypeIndexById = getTypeCode
  static readonly getDataFromId = ids.partsOfId
  static readonly getTypeNameByAttrs = ids.typeNameOfRecord

  // ----- properties, painter, print, references -----

  getProperty(): props.PropertyGroup[] {
    return props.baseGroups(this)
  }
  getPropertyByKey(key: string): unknown {
    return props.readProperty(this, key)
  }
  setProperty(key: string, value: unknown): void {
    props.writeProperty(this, key, value)
  }
  focusProperty(key: string): void {
    this.focusPropertyKey = key
  }
  format(baseModel: DbEntity, options?: props.FormatOptions): void {
    props.format(this, baseModel, options)
  }
  cloneComputedStyle(target: EntityAttrs): void {
    props.cloneComputedStyle(this, target)
  }
  getPrintStyleColor(style: props.PenRecord): string {
    return props.getPrintStyleColor(this, style)
  }
  updatePrintPreviewAttrs(style: props.PenRecord, hasLineweight: boolean, lineType: string): void {
    props.updatePrintPreviewAttrs(this, style, hasLineweight, lineType)
  }
  getRefIds(): { type: RefIdType; value: string }[] {
    return props.getRefIds(this)
  }
  cloneStyleAttrs(): EntityAttrs {
    const { layerId, color, lineType, lineWeight, lineTypeScale, opacity } = this.attrs
    return Object.fromEntries(
      Object.entries({ layerId, color, lineType, lineWeight, lineTypeScale, opacity }).filter(
        ([, v]) => v !== undefined,
      ),
    )
  }

  // ----- commit callbacks -----

  override get hasShape(): boolean {
    return true
  }

  override objectNeedRender(): boolean {
    const { parent } = this
    return parent?.typeName === ObjectNameEnum.Layout || (parent?.id?.startsWith(`${TypeEnum.drawing}:`) ?? false)
  }

  private hideBehindParametricParent(): void {
    // Drawings have such fields as well.
    if (this.parent instanceof DbEntity && this.parent.attrs.customedProps) this.setCustomDisplay(false)
  }

  /** The record is now one that was committed, and so is what belongs to it. */
  protected onCommitted(): void {}

  override onCreate(attrs?: A, noRender?: boolean): void {
    this.reset(attrs)
    // It may have been hidden when it was deleted, and is there again.
    this.setCustomDisplay()
    this.onCommitted()
    if (!this.objectNeedRender()) return
    this.hideBehindParametricParent()
    this._drawing.addEntity(this, noRender)
  }

  override onUpdate(attrs?: A, noRender?: boolean): void {
    this.reset(attrs)
    this.onCommitted()
    if (!this.objectNeedRender()) return
    this.hideBehindParametricParent()
    if (!noRender) this._drawing.updateEntity(this)
  }

  override onDestroy(noRender?: boolean): void {
    super.onDestroy(noRender)
    this.hideBehindParametricParent()
    if (!noRender) this._drawing.destroyEntity(this)
  }
}

export const isDbEntity = (value: unknown): value is DbEntity => value instanceof DbEntity
