import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity, OsnapPoint, SelectPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind, RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type FormatOptions, type PropertyGroup, readPath, writePath } from '#database/core/objects/properties.ts'
import { applyRecipe, type ObjectAttrs, type Recipe } from '#database/core/objects/record.ts'
import { type IdMap, idLookup, type RefPath } from '#database/core/references/refs.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { normalizeDegrees } from '#geometry/base/angle.ts'
import { bboxContain, expandBbox, getBboxFromPoints, translateBbox } from '#geometry/base/bboxMath.ts'
import type { Perpendicular } from '#geometry/curve/curve.ts'
import type { Bbox, MatrixRecord, Point, Rect, SnapResult } from '#geometry/base/types.ts'
import { add, distance, samePoint, transform } from '#geometry/base/vec.ts'
import { scaling, similarityOf } from '../base/motions.ts'
import { isDbMultiText } from '../multiText/multiText.ts'
import type { TextSearchResult } from '../text/baseText.ts'
import { deltaOf, deltaText, getDelta } from '../text/delta.ts'
import { placeText } from '../text/placement.ts'
import { snapTo, snapToEach } from '../base/snapResults.ts'
import type { OsnapPointRef } from './association.ts'
import { heldGrips, type PresentNames, type Tie, watchMeasured } from './following.ts'
import { MEASURED } from './formatting.ts'
import type { GeoDimension } from './geoDimension.ts'
import type { DimensionContext } from './geoValue.ts'
import { type AssociationOption, measuredItself, measuredNames, placesOn } from './holds.ts'
import { areAllHeld, entitiesNamed, handedRefs, heldRefs, linksTo, type MeasuredPoints } from './links.ts'
import { arrowBlocks, hasPicture, movedPicture, withoutPicture } from './picture.ts'
import { footOn, nearestLinePoint, nearestOn, nearestOnLines, type Piece, perpendicularOn } from './pieceSnaps.ts'
import { associateRow, DimensionProperty, isStyleKey } from './properties.ts'
import type { DimensionAttrs } from './record.ts'
import { lookKeys } from '#database/core/objects/lookKeys.ts'
import { transformByKeys } from './recordSteps.ts'
import type { StyleGroups, StyleOverrides } from './style.ts'
import { type DbDimensionStyleInfo, meanFactor, scaledSizes, unitAfterGrowth } from './styleInfo.ts'
import { DbEntityWithText } from './withTexts.ts'

export interface GripInfo {
  /** -1 for kinds whose grips come and go. */
  count: number
  textIndex: number
}

export interface DimensionLink {
  dimension: DbDimension
  options: AssociationOption[]
}

const pictureStays: ReadonlySet<string> = new Set([...lookKeys, 'customedProps', 'associate'])

/** The base of all dimensions. What they show is built from their record when somebody asks, and never stored. */
export abstract class DbDimension<A extends DimensionAttrs = DimensionAttrs> extends DbEntityWithText<A> {
  static override readonly refs: readonly RefPath[] = [
    ...DbEntityWithText.refs,
    { path: 'styleId', type: RefIdType.DimensionStyle },
    { path: 'extractId', type: RefIdType.Extract },
    { path: 'dimensionInfo.text.textStyleId', type: RefIdType.TextStyle },
    { path: 'startEntId' },
    { path: 'endEntId' },
    { path: 'partnerId' },
  ]
  /** The points of the record, which every transform takes along. */
  static readonly pointKeys: readonly string[] = []
  /**
   * The measured points by the grips that move them, a record for each place of an association. Kinds that take their
   * points anew from a curve have none.
   */
  static readonly measuredPoints: MeasuredPoints = []

  /** The next change leaves the stored picture as it is: only the look changes. */
  declare skipClearMultiText?: boolean
  /** A loaded dimension is found by a guessed box until it was drawn; then this is false. */
  declare private _isGuessed?: boolean

  // ----- what the kinds supply -----

  abstract toGeoDimension(): GeoDimension
  abstract getGripPointsInfo(): GripInfo
  /** Changes of attributes beyond the points. */
  protected turnedAttrs(_tf: MatrixRecord): Partial<A> {
    return {}
  }

  // ----- record -----

  override get isDimension(): boolean {
    return true
  }
  /** False while `bbox` only says about where it lies. */
  get hasExactBox(): boolean {
    return !this._isGuessed
  }

  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    for (const key of ['lines', 'hatches', 'blockReferences'] as const)
      if (filled[key] && !Array.isArray(filled[key])) filled[key] = []
    if (Array.isArray(filled.dimensionInfo) || !filled.dimensionInfo) filled.dimensionInfo = {}
    if (filled.reactorIds?.length) watchMeasured(this._drawing, false)
    else if (measuredItself(filled).length) watchMeasured(this._drawing, true)
    return filled
  }

  /** A changed dimension draws itself: what another program drew no longer fits. */
  override updateAttrs(recipe: Recipe<A>, skipNotifyChanged?: boolean): void {
    const { attrs } = this
    const next = applyRecipe(attrs, recipe)
    const keepsPicture = skipNotifyChanged || this.skipClearMultiText || !hasPicture(attrs)
    this.skipClearMultiText = undefined
    const isSame = keepsPicture || Object.keys(next).every((key) => pictureStays.has(key) || next[key] === attrs[key])
    if (isSame) this.replaceAttrs(next, skipNotifyChanged)
    else this.redraw(next)
  }

  /** Takes a record whose picture has to be made anew. */
  protected redraw(next: A): void {
    if (this._children?.length) this._drawing.followers.add(deleteUnlistedTexts, 'notes')
    this.replaceAttrs(hasPicture(next) ? withoutPicture(next) : next)
  }

  clearPreviewAttrs(): void {
    this.replaceAttrs(withoutPicture(this.attrs), true)
  }

  // ----- style -----

  protected get styleTypeName(): string {
    return this.typeName
  }

  /** Inside a library symbol the styles of the symbol come first. */
  private baseStyleInfo(): DbDimensionStyleInfo {
    const { styleId, parent_id } = this.attrs
    type Owner = DbObject & {
      ownDimensionStyle?(
        id?: string,
      ): { getDimensionStyleInfoByType(typeName: string): DbDimensionStyleInfo } | undefined
    }
    const parent = parent_id && parent_id !== this._drawing.id ? (this.parent as Owner | undefined) : undefined
    const own = parent?.ownDimensionStyle?.(styleId)
    return (
      own?.getDimensionStyleInfoByType(this.styleTypeName) ??
      this._drawing.getDimensionInfoById<DbDimensionStyleInfo>(styleId, this.styleTypeName)
    )
  }
  getDimensionStyleInfo(): DbDimensionStyleInfo {
    const { dimensionInfo, tempDimensionInfo, textStyleId } = this.attrs
    return this.baseStyleInfo().replace(dimensionInfo, tempDimensionInfo).withLetters(textStyleId)
  }
  getDefaultStyleInfo(): StyleGroups {
    return this.getDimensionStyleInfo().getGroups()
  }
  getDimStyleIdKey(): string {
    return 'styleId'
  }
  getUsedDimensionStyleIds(): string[] {
    return this.attrs.styleId ? [this.attrs.styleId] : []
  }

  /** Whether a style with this record would put the text somewhere else. */
  needUpdateDimensionByStyle(newStyle: { attrs: { allDim?: StyleOverrides | null } }): boolean {
    const { vertical } = this.getDimensionStyleInfo().getText()
    return (newStyle.attrs.allDim?.text?.vertical ?? vertical) !== vertical
  }
  /** After the dimension was given another style. */
  updateDimensionByStyle(): void {
    this.redraw({ ...this.attrs })
    this.clearCaches()
  }

  override checkUsingTextStyle(id: string): boolean {
    if (super.checkUsingTextStyle(id)) return true
    const { textStyleId } = this.getDimensionStyleInfo().getText()
    return id ? textStyleId === id : !textStyleId
  }

  protected get context(): DimensionContext {
    return {
      drawing: this._drawing,
      style: this.getDimensionStyleInfo(),
      isOnSheet: this.parent?.typeName === ObjectNameEnum.Layout,
      texts: [...this.getMultiTexts(), ...this.getAnnotations()],
    }
  }

  // ----- content -----

  protected get geo(): GeoDimension {
    return this.getCache<GeoDimension>('geo') ?? (this.setCache('geo', this.toGeoDimension()) as GeoDimension)
  }

  protected makePieces(): DbEntity[] {
    return this.geo.entities
  }

  override setChildEntities(list: DbEntity[]): void {
    super.setChildEntities(list)
    this.clearCaches()
  }

  /** What is written, a new line as "\\n". */
  getDimensionText(): string {
    return getDelta(this.attrs.dimensionText)
      .map(({ insert }) => (insert === '\n' ? '\\n' : insert))
      .join('')
  }

  private get shownTexts(): DbEntity[] {
    return this.geo.getTextModels()
  }
  /** The texts that the in-place editor can take. */
  getEditTexts(): DbEntity[] {
    return this.shownTexts
  }

  /** The record after the text was written anew. Where the measured value still stands in it, it goes on following. */
  getAttrsAfterChangingText({ delta, fontSize, inEdit }: ObjectAttrs): A {
    const value = deltaText(this.geo.getMeasureTextDeltas())
    const given = getDelta(delta)
    // An equation that nobody has changed is still one.
    const isAsShown = deltaText(given) === deltaText(this.geo.getAllTextDeltas())
    const runs =
      isAsShown && this.attrs.dimensionText && !given.some(({ attributes }) => attributes)
        ? getDelta(this.attrs.dimensionText)
        : given.map((run) => ({ ...run, insert: run.insert.replace(value || MEASURED, MEASURED) }))
    const text = deltaText(runs)
    const isMeasured = text === MEASURED && !runs.some(({ attributes }) => attributes)
    // While it is being written, nothing is shown for nothing.
    const dimensionText = inEdit && !text ? deltaOf(' ') : text.trim() && !isMeasured ? JSON.stringify(runs) : ''
    const growth = Number(fontSize) / this.geo.getFontSize()
    const { dimensionInfo } = this.attrs
    const height = this.getDimensionStyleInfo().getText().height * growth
    const isLarger = Math.abs(growth - 1) > 1e-6
    if (this._children?.length) this._drawing.followers.add(deleteUnlistedTexts, 'notes')
    return withoutPicture({
      ...this.attrs,
      dimensionText,
      ...(isLarger && { dimensionInfo: { ...dimensionInfo, text: { ...dimensionInfo?.text, height } } }),
    })
  }

  override getTextsBySearch(searchText: string): TextSearchResult[] {
    if (this.childEntities().length) return super.getTextsBySearch(searchText)
    return this.shownTexts.filter(isDbMultiText).flatMap((text) =>
      text.getTextsBySearch(searchText).map((hit) => ({
        ...hit,
        canEdit: false,
        objectId: this.selId,
        textId: this.selId,
        objectType: 'dimension' as const,
      })),
    )
  }

  // ----- drawing and hits -----

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const geometry = super.draw(renderer, options, style)
    this.settle()
    return geometry
  }

  /** Drawings hold thousands of these, and few are ever touched: the pieces go when they were drawn. */
  private settle(): void {
    if (!this.isAsLoaded) return
    if (this._isGuessed) {
      const guessed = this.bbox()
      this._isGuessed = false
      this.setCacheBbox()
      if (!bboxContain(guessed, this.bbox())) this._drawing.dataStore.reindexEntity(this)
    }
    this.setCache('entities', null)
    this.setCache('geo', null)
  }
  private get isAsLoaded(): boolean {
    const { id, parent_id } = this.attrs
    return this.status === 'normal' && Boolean(id) && parent_id === this._drawing.id && this.originAttrs === this.attrs
  }

  override calculateBbox(): Bbox {
    const points = this.ownPoints()
    if (this.isAsLoaded && this._isGuessed === undefined && points.length && !hasPicture(this.attrs)) {
      this._isGuessed = true
      return expandBbox(getBboxFromPoints(points), this.geo.reach)
    }
    return super.calculateBbox()
  }
  private ownPoints(): Point[] {
    const { pointKeys } = this.constructor as typeof DbDimension
    return [...pointKeys, 'textPt'].flatMap((key) => (this.attrs[key] as Point | undefined) ?? [])
  }
  // ----- snapping -----

  override getEndPoints(): Point[] {
    return this.geo.getEndPoints()
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    const listOf = (result: OsnapPoint | undefined) => (result ? [result] : [])
    const byDistance = (points: Point[]) => snapToEach(points, pos).sort((a, b) => a.minDist - b.minDist)
    switch (mode) {
      case OsnapEnum.end:
        return byDistance(this.getEndPoints())
      case OsnapEnum.mid:
        return byDistance(this.getMidPoints())
      case OsnapEnum.perpendicular:
        return listOf((startPos && this.getPerpendicular(startPos, pos, tol)) ?? this.nearestOnLines(pos, tol))
      case OsnapEnum.nearest:
        return listOf(this.nearestOnLines(pos, tol))
      default:
        return []
    }
  }

  /** The pieces, or those of the block that stands for them. */
  private get pieces(): DbEntity[] {
    const [first] = this.entities() as Piece[]
    return first?.existBlock() ? (first.entities?.() ?? []) : this.entities()
  }
  private nearestOnLines(pos: Point, tol: number): OsnapPoint | undefined {
    const grip = this.getGripPoints()[this.getGripPointsInfo().textIndex]
    if (grip && distance(grip, pos) < tol) return snapTo({ x: grip.x, y: grip.y }, pos)
    return nearestOnLines(this.pieces, pos, tol)
  }
  override getPerpendicular(startPos: Point, pos: Point, tol: number): OsnapPoint | undefined {
    return perpendicularOn(this.pieces, startPos, pos, tol)
  }
  override getNearest(pos: Point, tol: number): SnapResult | undefined {
    const found = nearestOn(this.pieces, pos, tol)
    const end = found ? undefined : this.getEndPoints().find((point) => distance(point, pos) <= tol)
    return end ? snapTo(end, pos) : found
  }
  getPerpendicularPointAndExtendLine(point: Point): Perpendicular | undefined {
    return footOn(this.pieces, point)
  }
  getNearestLinePoint(point: Point): SnapResult {
    return nearestLinePoint(this.pieces, point)
  }

  // ----- grips -----

  override updateStretchModel(points: SelectPoint[], offset: Point): void {
    const { count, textIndex } = this.getGripPointsInfo()
    if (!points.length) return
    if (count === -1 || points.length === this.getGripPoints().length) {
      this.translate(offset)
      return
    }
    // The text goes with the points that it stands between.
    const moved = points.length > 1 ? points.filter(({ index }) => index !== textIndex) : points
    for (const { index, point } of moved) this.moveGripPointsAt(index, add(point, offset))
  }

  // ----- measured entities -----

  get isTied(): boolean {
    const { reactorIds } = this.attrs
    return reactorIds ? reactorIds.length > 0 : measuredItself(this.attrs).length > 0
  }

  private get measuredNames(): readonly (readonly string[])[] {
    return measuredNames(this._drawing, this.attrs)
  }

  get tieNames(): readonly string[] {
    return this.attrs.reactorIds ?? []
  }

  getAssociatedEntities(withGone = false): DbEntity[] {
    return entitiesNamed(this._drawing, this.measuredNames.flat(), withGone).filter((entity) => entity !== this)
  }

  measuresOne(names: ReadonlySet<string>): boolean {
    return this.measuredNames.some((place) => place.some((name) => names.has(name)))
  }

  /** In which it measures a distance. */
  get measuredWay(): Point | undefined {
    return undefined
  }

  /** `former` is the entity as it was when the dimension sat on it. */
  getDimensionsByEntity(entity: DbEntity, former: DbEntity = entity): DimensionLink[] {
    const { measuredPoints } = this.constructor as typeof DbDimension
    return linksTo(this._drawing, this.attrs, measuredPoints, entity, former, this.measuredWay).map((options) => ({
      dimension: this,
      options,
    }))
  }

  /** Whether all its measured points go along when these entities are moved. */
  isCarriedBy(ties: readonly Tie[]): boolean {
    return areAllHeld((this.constructor as typeof DbDimension).measuredPoints, ties)
  }

  hasMoved(grip: number): boolean {
    const { measuredPoints } = this.constructor as typeof DbDimension
    const key = measuredPoints.map((place) => place[grip]).find(Boolean)
    const [was, is] = [this.originAttrs, this.attrs].map((record) => key && (record?.[key] as Point | undefined))
    return !was || !is || !samePoint(was, is)
  }
  /** Of an association of its own. */
  renewTies(present: PresentNames, isKept = false): DbObject[] {
    const { measuredPoints } = this.constructor as typeof DbDimension
    return this.tieNames.flatMap((id) => {
      const association = this._drawing.getObject(id)
      const refs = association?.attrs.osnapPointRefs as OsnapPointRef[] | undefined
      if (!association || refs?.length !== measuredPoints.length) return []
      const osnapPointRefs = heldRefs(this._drawing, refs, measuredPoints, this.attrs, present, this.measuredWay).map(
        (ref, i) => (isKept && !ref.assocIds.length ? refs[i] : ref),
      )
      if (osnapPointRefs.every((ref, i) => ref === refs[i])) return []
      association.replaceAttrs({ ...association.attrs, osnapPointRefs })
      return [association]
    })
  }
  /** What goes with something measured isn't pulled away from it. */
  override getSelectPoints(rect?: Rect): SelectPoint[] {
    const found = super.getSelectPoints(rect)
    if (!rect || !this.isTied) return found
    const held = heldGrips(this)
    return found.filter(({ index }) => !held.has(index))
  }

  /** Follows all that has changed at once. Answers the association objects that changed too. */
  followEntities(ties: readonly Tie[]): DbObject[] {
    for (const [grip, point] of ties.flatMap(placesOn)) this.moveGripPointsAt(grip, point)
    return []
  }
  updateByAssociatedEntity(entity: DbEntity, options: AssociationOption[] = []): DbObject[] {
    return this.followEntities([{ entity, options }])
  }

  /** The association names the other one first at the places of these grips. */
  handOver(from: DbEntity, to: DbEntity, grips: readonly number[]): DbObject[] {
    const { measuredPoints } = this.constructor as typeof DbDimension
    return this.tieNames.flatMap((id) => {
      const association = this._drawing.getObject(id)
      const refs = association?.attrs.osnapPointRefs as OsnapPointRef[] | undefined
      if (!association || !refs) return []
      const osnapPointRefs = handedRefs(refs, measuredPoints, from, to, grips)
      association.replaceAttrs({ ...association.attrs, osnapPointRefs })
      return [association]
    })
  }

  /** The dimension stays as it is and follows nothing any more. */
  dissociate(): void {
    const { startEntId: _start, endEntId: _end, partnerId: _partner, reactorIds: _reactors, ...rest } = this.attrs
    this.replaceAttrs(rest as unknown as A)
  }

  /** Whether all measured points lie on entities that are there, or only some of them. */
  isAssociated(): boolean | 'partial' {
    const { measuredPoints } = this.constructor as typeof DbDimension
    const places = this.measuredNames.filter((names) => names.some((id) => this._drawing.hasObject(id)))
    const isWhole = places.length >= Math.max(1, measuredPoints.length) || this.getAssociatedEntities().length > 1
    return places.length > 0 && (isWhole || 'partial')
  }

  // ----- transformations -----

  private placed(tf: MatrixRecord, changes: Partial<A> = {}): A {
    const { attrs } = this
    const { pointKeys } = this.constructor as typeof DbDimension
    const next: DimensionAttrs = { ...attrs, ...changes }
    transformByKeys(next, [...pointKeys, 'textPt'], tf)
    if (attrs.textRotate) {
      // Zero would mean that the style decides.
      const turned = normalizeDegrees(placeText({ x: 0, y: 0 }, attrs.textRotate, tf).rotate)
      next.textRotate = turned || 360
    }
    return { ...(next as A), ...this.turnedAttrs(tf) }
  }
  /** A stored picture goes along. */
  private place(tf: MatrixRecord, changes: Partial<A> = {}, skipChangedKeys?: boolean): void {
    const next = { ...this.placed(tf, changes), ...movedPicture(this.attrs, this._drawing, tf) }
    this.eachChild((child) => child.transformBy(tf, skipChangedKeys))
    this.replaceAttrs(next, skipChangedKeys)
  }

  override transformBy(tf: MatrixRecord, skipChangedKeys?: boolean): void {
    this.place(tf, {}, skipChangedKeys)
  }

  /** What another program has drawn has places of its own. */
  override get standsByRecord(): boolean {
    return !hasPicture(this.attrs)
  }
  /** The box goes along: measuring it again would take all the pieces. */
  override translate(offset: Point): void {
    const box = this._bbox
    super.translate(offset)
    if (box) this.setCacheBbox(translateBbox(box, offset))
  }

  private scaledInfo(factor: number): StyleOverrides {
    return scaledSizes(this.getDimensionStyleInfo(), factor, { ...this.attrs.dimensionInfo })
  }

  /** It measures what there is now, so the value changes too. */
  override scale(basePoint: Point, factor: number): void {
    const size = Math.abs(factor)
    const dimensionInfo = size === 1 || !size ? this.attrs.dimensionInfo : this.scaledInfo(size)
    this.redraw({ ...this.placed(scaling(basePoint, factor)), dimensionInfo })
  }

  /** Keeps the value that it showed before. */
  proportionalScale(basePoint: Point, factor: number): void {
    if (!this.attrs.dimensionText) {
      const [text] = this.getEditTexts()
      const shown = isDbMultiText(text) ? text.attrs.delta : text && deltaOf(String(text.attrs.format ?? ''))
      if (shown) this.replaceAttrs({ ...this.attrs, dimensionText: shown })
    }
    this.scale(basePoint, factor)
  }

  /** In a scaled block everything is larger but the written value, also where it stretches lengths unevenly. */
  override placeBy(tf: MatrixRecord): void {
    const even = similarityOf(tf)?.factor
    const factor = even ?? meanFactor(tf)
    if (even === 1 || !factor) {
      this.place(tf)
      return
    }
    const unit = this.getDimensionStyleInfo().getPrimaryUnit()
    const before = this.geo.getMeasurement()
    this.place(tf, { dimensionInfo: this.scaledInfo(factor) } as Partial<A>)
    const growth = even ?? Math.abs(this.geo.getMeasurement() / before)
    if (!growth || !Number.isFinite(growth)) return
    const dimensionInfo = { ...this.attrs.dimensionInfo, primaryUnit: unitAfterGrowth(unit, growth) }
    this.replaceAttrs({ ...this.attrs, dimensionInfo })
  }

  // ----- painter and references -----

  override format(baseModel: DbEntity, options?: FormatOptions): void {
    this.skipClearMultiText = true
    super.format(baseModel, options)
    if (baseModel instanceof DbDimension && options?.setDimension !== false) {
      const { dimensionInfo, styleId } = baseModel.attrs as DimensionAttrs
      this.skipClearMultiText = true
      this.updateAttrs((draft) => {
        draft.dimensionInfo = dimensionInfo
        draft.styleId = styleId
      })
    }
    this.skipClearMultiText = undefined
  }

  override getRefIds(): { type: RefIdType; value: string }[] {
    const found = super.getRefIds()
    const { textStyleId } = this.getDimensionStyleInfo().getText()
    const blocks = arrowBlocks(this.attrs).flatMap(({ extractId }) => extractId ?? [])
    const all = [
      ...found,
      ...(textStyleId ? [{ type: RefIdType.TextStyle, value: textStyleId }] : []),
      ...blocks.map((value) => ({ type: RefIdType.Extract, value })),
    ]
    return all.filter((one, i) => all.findIndex((o) => o.type === one.type && o.value === one.value) === i)
  }
  override updateRefIds(idMap: IdMap): void {
    this.skipClearMultiText = true
    super.updateRefIds(idMap)
    this.skipClearMultiText = undefined
    const { blockReferences } = this.attrs
    if (!blockReferences?.length) return
    const look = idLookup(idMap)
    const renamed = arrowBlocks(this.attrs).map((record, i) => {
      const extractId = record.extractId && look(record.extractId)
      return extractId ? JSON.stringify({ ...record, extractId }) : blockReferences[i]
    })
    this.replaceAttrs({ ...this.attrs, blockReferences: renamed })
  }

  /** The points of the kind under the transform; their order counts. */
  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol = 1e-6): boolean {
    if (target.typeName !== this.typeName) return false
    const { pointKeys } = this.constructor as typeof DbDimension
    const [own, its] = [this.attrs, target.attrs]
    if ((own.dimensionText || '') !== (its.dimensionText || '')) return false
    return pointKeys.every((key) => {
      const [a, b] = [own[key] as Point | undefined, its[key] as Point | undefined]
      if (!a || !b) return !a && !b
      return samePoint(a, tf ? transform(b, tf) : b, tol)
    })
  }

  // ----- properties -----

  /** Only kinds that measure lengths show what belongs to lengths. */
  protected get measuresLength(): boolean {
    return true
  }

  override getProperty(): PropertyGroup[] {
    const [first, ...rest] = super.getProperty()
    return [
      { ...first, items: [...first.items, associateRow] },
      ...rest,
      ...DimensionProperty.getProperty(this._drawing, this.measuresLength),
    ]
  }

  override getPropertyByKey(key: string): unknown {
    if (key === 'associate') return this.isAssociated()
    if (key === 'measurement') return this.geo.getTransformMeasurement()
    if (key === 'dimensionText') return this.getDimensionText()
    if (key === 'styleId')
      return this.attrs.styleId || this._drawing.dimensionStyles.find((s) => s.attrs.standard)?.selId
    return isStyleKey(key) ? readPath(this.getDefaultStyleInfo(), key) : super.getPropertyByKey(key)
  }

  override setProperty(key: string, value: unknown): void {
    if (key === 'associate' || key === 'measurement') return
    if (key === 'dimensionText') {
      const text = String(value ?? '').replaceAll('\\n', '\n')
      this.updateAttrs((draft) => {
        draft.dimensionText = text ? deltaOf(text) : ''
      })
      return
    }
    if (!isStyleKey(key)) {
      super.setProperty(key, value)
      return
    }
    const place = key === 'text.vertical' ? this.placeInStyle(value as never) : undefined
    this.updateAttrs((draft) => {
      draft.dimensionInfo ??= {}
      writePath(draft.dimensionInfo, key, value)
      if (place) draft.textPt = place
    })
  }

  private placeInStyle(vertical: StyleGroups['text']['vertical']): Point | undefined {
    const { textPt } = this.attrs
    if (!textPt || this.geo.isDefaultTextPt()) return undefined
    return this.geo.verticalNewTextPos(textPt, vertical, this.geo.textStyle().vertical)
  }
}

export const isDbDimension = (object: unknown): object is DbDimension => object instanceof DbDimension

/** Texts whose dimension writes its value itself again would come back when it is gone. */
function deleteUnlistedTexts(changes: PendingChanges): void {
  for (const object of changes.updateItems.values())
    if (object instanceof DbDimension) for (const text of object.unlistedTexts()) changes.destroyEntity(text)
}
