import { guid, isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, IntersectOptions, OsnapPoint } from '#database/core/objects/entity.ts'
import { OsnapEnum, type OsnapKind } from '#database/core/objects/enums.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { toRadian } from '#geometry/base/angle.ts'
import {
  bboxContain,
  getBboxFromPoints,
  isDefaultBbox,
  mergeBboxArray,
  transformBbox,
} from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { Matrix } from '#geometry/base/matrix.ts'
import type { Bbox, MatrixRecord, Point, PolylineItem, Rect } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import { systemValues } from '../annotation/systemMarks.ts'
import { getVariableByFormat, parseFormat } from '../annotation/template.ts'
import type { BlockEntityAttrs } from './blockEntity.ts'
import { around, type Clip, type ClipAttrs, clippedBox, clipOf, isSeen, outlineItems, seenPart } from './clip.ts'
import {
  type BlockContent,
  contentOf,
  inStyle,
  isDrawn,
  isEndless,
  isField,
  NO_EXTENT,
  optionsInside,
} from './content.ts'
import { placedEntities } from './copies.ts'
import type { DbBaseExtract } from './definition.ts'
import { contentMeetsPolyline, contentMeetsRect, meetsRect, meetsThrough } from './hits.ts'
import { entityOf, splitFields } from './nestedRecords.ts'
import { combined, fillPlacement, placementMatrix, placementOf } from './placement.ts'
import { getBlockEntitiesOsnapPoints, getExtractEntitiesOsnapPoints, pointsToMinDistRes } from './snap.ts'
import { checkBlockSimilar, sameAttrs } from './similar.ts'
import { DbWithChildren } from './withChildren.ts'

export interface ReferenceAttrs extends BlockEntityAttrs, ClipAttrs {
  annos?: ObjectAttrs[]
  /** Values of the fields by name. */
  edit: Record<string, string>
  boundaryType?: 'rect' | 'polygon'
  /** The dynamic block whose state the shown one was made for. */
  dynExtractId?: string
}

/** Below this number of entities each of them is carried into place by itself. */
const MANY_ENTITIES = 300
const TEXT_PER_ENT_LIMIT = 1000
/** How far around a point something has to be, for the point to count as inside. */
const NEAR = 10

const isRecord = (value: unknown): value is Record<string, any> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

type Searched = DbEntity & { getTextsBySearch?(text: string): ({ textBBox?: Bbox } & Record<string, unknown>)[] }

/**
 * The base of what inserts a block or another drawing. The content is held and drawn once for all references; fields and
 * whatever else the reference owns stand in the block's coordinates.
 */
export abstract class DbInsertedBlock<A extends ReferenceAttrs = ReferenceAttrs> extends DbWithChildren<A> {
  declare protected _extract?: DbBaseExtract
  /** The object among whose internal definitions the block is. */
  declare internalExtractId?: string
  declare isRepairing?: boolean
  declare private _hasReported?: boolean
  /** Of the block that `_bbox` belongs to. */
  private measuredVersion = -1

  // ----- record -----

  static splitNestedEntities(attrs: { nestedEntities?: ObjectAttrs[] }): {
    fields: ObjectAttrs[]
    others: ObjectAttrs[]
  } {
    return splitFields(attrs.nestedEntities)
  }

  override beforeSetAttrs(record: A): A {
    const { annos } = record
    // Fields of older drawings stand in the record; with the next change they become objects like the others.
    if (annos?.length && !this._children?.length) {
      const known = new Set(record.nestedEntities?.map(({ name }) => name))
      const fields = annos.filter(({ name }) => !known.has(name))
      record.nestedEntities = [
        ...(record.nestedEntities ?? []),
        ...fields.map((field) => {
          const format = record.edit?.[field.name] || field.format
          return { ...field, format, typeName: ObjectNameEnum.Annotation }
        }),
      ]
    }
    const filled = super.beforeSetAttrs(record)
    fillPlacement(filled)
    filled.annos = []
    filled.boundary ??= []
    if (!isRecord(filled.edit)) filled.edit = {}
    if (!isRecord(filled.customedProps)) filled.customedProps = {}
    return filled
  }

  override onAttrsChanged(keys: readonly string[]): void {
    super.onAttrsChanged(keys)
    if (keys.includes('extractId') || keys.includes('symbolId')) {
      const { extractId } = this.attrs
      if (!isCid(extractId) || extractId !== this._extract?.selId) this._extract = undefined
    }
  }

  /** Definitions of other drawings have other names, and the same one may have been changed. */
  override checkSimilar(target: DbEntity, tf?: MatrixRecord, tol?: number): boolean {
    const [own, its] = [this.content, (target as DbInsertedBlock).content]
    if (!sameAttrs(this, target, tf, tol) || !own !== !its) return false
    return !own || !its || own === its || own.isLike(its, (a, b) => checkBlockSimilar(a, b))
  }

  // ----- the block -----

  override existBlock(): boolean {
    return true
  }

  extract(): DbBaseExtract {
    const { extractId, symbolId } = this.attrs
    const found =
      (extractId ? this._drawing.getObject(extractId) : this._drawing.getSymbol(symbolId)) ??
      this._extract ??
      this.internalDefinition(extractId ?? symbolId)
    if (found) {
      this._hasReported = undefined
      return found as DbBaseExtract
    }
    if (this.isRepairing) {
      this._extract = this._drawing.createTempExtract<DbBaseExtract>({ name: guid(), anonymous: true })
      return this._extract
    }
    // What was erased may lose its block.
    if (!this._hasReported && !this.isDestroyed()) this._drawing.events.drawingRenderError.dispatch()
    this._hasReported = true
    throw new Error(`Not found extract or symbol: ${this.selId}`)
  }

  private internalDefinition(name: string | undefined): DbBaseExtract | undefined {
    const owner = (this._drawing.getSymbol(this.internalExtractId) ??
      this._drawing.getObject(this.internalExtractId)) as DbBaseExtract | undefined
    return owner?.internalExtracts?.().find((inner) => inner.selId === name || inner.attrs.name === name)
  }

  /** The block, or nothing when it is missing. */
  protected get definition(): DbBaseExtract | undefined {
    try {
      return this.extract()
    } catch {
      return undefined
    }
  }
  protected get content(): BlockContent | undefined {
    const { definition } = this
    return definition && contentOf(definition)
  }

  /** The entities of the block in its own frame. */
  definitionEntities(): DbEntity[] {
    return this.definition?.entities() ?? []
  }

  /** Bound to a definition, or with none to whatever the record names. */
  setExtract(definition: DbBaseExtract | undefined): void {
    this._extract = definition
    this._hasReported = undefined
    this.clearCaches()
  }
  clearEntities(): void {
    this.clearCaches()
  }
  clearExtractCaches(): void {
    this.content?.changed()
    this.clearCaches()
  }
  override someLayer(test: (layer: DbLayer | undefined) => boolean): boolean {
    return super.someLayer(test) || (this.content?.someLayer(test) ?? false)
  }
  refreshContent(): void {
    this.content?.refresh()
  }
  someLettered(test: (entity: DbEntity) => boolean): boolean {
    return this.childEntities().some(test) || (this.content?.someLettered(test) ?? false)
  }
  override checkUsingTextStyle(id: string): boolean {
    return this.someLettered((entity) => entity.checkUsingTextStyle(id))
  }

  /** What is kept here was measured on the block as it was then. */
  private kept<T>(key: string, make: () => T, scale = ''): T {
    const version = `${this.content?.version ?? ''}${scale}`
    const known = this.getCache<{ version: string; value: T }>(key)
    if (known?.version === version) return known.value
    const value = make()
    this.setCache(key, { version, value })
    return value
  }
  override bbox(): Bbox {
    const version = this.content?.version ?? -1
    if (!this._bbox || this.measuredVersion !== version) {
      this._bbox = this.calculateBbox()
      this.measuredVersion = version
    }
    return this._bbox
  }

  // ----- placement -----

  /** The scales that apply: those of the units are part of them. */
  get calculateSx(): number {
    return this.attrs.sx || 1
  }
  get calculateSy(): number {
    return this.attrs.sy || 1
  }
  getTransformMatrix(): Matrix {
    const { position, rotate } = this.attrs
    return placementMatrix({ position, rotate, sx: this.calculateSx, sy: this.calculateSy })
  }
  getBlockMatrix(): { position: Matrix; normal: Matrix } {
    const normal = { sx: Math.sign(this.calculateSx), sy: Math.sign(this.calculateSy), rotate: this.attrs.rotate }
    return { position: this.getTransformMatrix(), normal: placementMatrix(normal) }
  }

  /** The placement seen from outside another block that is placed by these. */
  getTransformParams(basePoint: Point, sx: number, sy: number, rotate: number) {
    const outer = placementMatrix({ position: basePoint, sx, sy, rotate })
    return placementOf(combined(outer, this.getTransformMatrix()), this.calculateSy * sy)
  }

  protected get clip(): Clip | undefined {
    return clipOf(this.attrs)
  }

  /** The block's entities alone, one for each, for editing them in place. */
  extractEntities(basePoint: Point, sx: number, sy: number, rotate: number, deleteExtractId = false): DbEntity[] {
    const all = this.getTransformParams(basePoint, sx, sy, rotate)
    const copies = this.definition?.toBlockEntities?.(all.position, all.sx, all.sy, all.rotate, deleteExtractId) ?? []
    if (this.status === 'preview') for (const copy of copies) copy.status = 'preview'
    return copies
  }

  /** All that the reference shows, as entities in the drawing's coordinates. */
  entities(basePoint: Point = { x: 0, y: 0 }, sx = 1, sy = 1, rotate = 0): DbEntity[] {
    const matrix = combined(placementMatrix({ position: basePoint, sx, sy, rotate }), this.getTransformMatrix())
    const key = `placed:${[basePoint.x, basePoint.y, sx, sy, rotate].join()}`
    const place = () => {
      const { content, definition } = this
      const inner =
        content?.enter<DbEntity[]>([], () => (definition?.entities() ?? []).filter((entity) => !isField(entity))) ?? []
      const placed = content?.enter<DbEntity[]>([], () => placedEntities(inner, matrix)) ?? []
      const own = placedEntities([...this.ownEntities(), ...this.fieldEntities()], matrix)
      const all = [...placed, ...own]
      if (this.status === 'preview') for (const entity of all) entity.status = 'preview'
      return all
    }
    return this.kept(key, place, this.shownScale)
  }

  // ----- fields and other entities of its own -----

  private ownEntities(): DbEntity[] {
    return this.childEntities().filter((child) => !isField(child))
  }
  /** Puts entities made from records in place of the own ones of that kind. */
  setChildEntityByJson(records: readonly ObjectAttrs[], kind: string = ObjectNameEnum.Annotation): void {
    const made = records.flatMap((record) => entityOf(this._drawing, { ...record, typeName: kind }, 'temp') ?? [])
    this.setChildEntities([...this.childEntities().filter(({ typeName }) => typeName !== kind), ...made])
  }
  /** The texts that this reference writes itself. */
  annotations(): DbEntity[] {
    return this.childEntities().filter(isField)
  }

  /** The block's fields that this reference fills in by name (`edit`). */
  blockFields(): ObjectAttrs[] {
    const own = new Set(this.annotations().map(({ attrs }) => attrs.name))
    const fields = (this.definition as { fields?: ObjectAttrs[] } | undefined)?.fields ?? []
    return fields
      .filter(({ name }) => name && name !== 'drawing' && !own.has(name))
      .map((field) => ({ ...field, format: this.attrs.edit[field.name] ?? '' }))
  }

  /**
   * The fields with their values. The reference's own say theirs themselves and stand in place of the block's, which take
   * the reference's values by name. A field without a value isn't shown; a text without a name is none and always is.
   */
  replaceAnnos(extractAnnos: ObjectAttrs[], blockAnnos: ObjectAttrs[], edit: Record<string, string>): ObjectAttrs[] {
    const own = new Set(blockAnnos.map(({ name }) => name))
    const values: Record<string, string> = { ...edit, drawing: this._drawing.attrs.name ?? '' }
    // What the drawing knows itself stands in fields that ask for it, until somebody writes something else.
    const filledIn = (format = '') => parseFormat(format, { ...systemValues(this._drawing, this), ...values })
    const valueOf = ({ name, format = '' }: ObjectAttrs): string | undefined =>
      name && (values[name as string] || !getVariableByFormat(format)) ? values[name as string] : filledIn(format)
    const shown = (record: ObjectAttrs, value: string | undefined) =>
      value && record.isVisible !== false ? [{ ...record, format: value, isVisible: true }] : []
    return [
      ...extractAnnos.filter(({ name }) => !name || !own.has(name)).flatMap((record) => shown(record, valueOf(record))),
      ...blockAnnos.flatMap((record) =>
        shown(record, record.name === 'drawing' ? values.drawing : filledIn(record.format)),
      ),
    ]
  }

  /** The records of the fields that are shown, in the block's coordinates. */
  protected fields(): ObjectAttrs[] {
    const own = this.annotations().map((child) => child.attrs)
    const stored = own.length ? this : (this._drawing.getObject(this.id) as DbInsertedBlock | undefined)
    const written = own.length || !stored?.annotations ? own : stored.annotations().map((child) => child.attrs)
    const { definition } = this
    return this.replaceAnnos((definition as { fields?: ObjectAttrs[] })?.fields ?? [], written, this.attrs.edit)
  }
  private fieldEntities(): DbEntity[] {
    return this.fields().flatMap((record) => {
      const { id: _id, cid: _cid, parent_id: _parent, ...attrs } = record
      return entityOf(this._drawing, { ...structuredClone(attrs), typeName: ObjectNameEnum.Annotation }, 'temp') ?? []
    })
  }
  /** Most references write nothing, and a drawing may hold tens of thousands of them. */
  private get hasFields(): boolean {
    const { content, definition, id } = this
    return Boolean(
      this.childEntities().length ||
        content?.hasFields ||
        definition?.attrs.annos?.length ||
        (id && this._drawing.getObject(id) !== this),
    )
  }
  /** That of the view beside it, which may come later than the block, and go. */
  private get shownScale(): string {
    return this.hasFields ? String(systemValues(this._drawing, this).scale) : ''
  }
  /** The fields as texts in the drawing's coordinates. */
  handleRenderAnnos(): DbEntity[] {
    if (!this.hasFields) return []
    const place = () => placedEntities(this.fieldEntities(), this.getTransformMatrix())
    return this.kept('fields', place, this.shownScale)
  }
  private shownOwn(): DbEntity[] {
    if (!this.childEntities().length) return []
    return this.kept('own', () => placedEntities(this.ownEntities(), this.getTransformMatrix()))
  }

  // ----- measures -----

  override calculateBbox(): Bbox {
    const { content, definition } = this
    const { position, rotate } = this.attrs
    const matrix = this.getTransformMatrix()
    const box = (definition?.attrs.bbox ? definition.bbox() : content?.bbox()) ?? NO_EXTENT
    const texts = [...this.handleRenderAnnos(), ...this.shownOwn()].map((entity) => entity.bbox())
    const point = { minX: position.x, minY: position.y, maxX: position.x, maxY: position.y }
    let result: Bbox
    if (!definition || isDefaultBbox(box))
      result = definition && !texts.length ? point : mergeBboxArray([point, ...texts])
    else {
      const border = rotate && !definition.attrs.bbox ? (content?.border() ?? []) : []
      const own = border.length
        ? getBboxFromPoints(border.map((p) => transform(p, matrix)))
        : transformBbox(box, matrix)
      result = mergeBboxArray([own, ...texts])
    }
    const { clip } = this
    return clip ? clippedBox(result, clip) : result
  }

  override polygonBorder(): Point[] {
    const { clip, content } = this
    if (clip && !clip.isInverted) return clip.points
    return this.kept('border', () => {
      const matrix = this.getTransformMatrix()
      const border = (content?.border() ?? []).map((p) => transform(p, matrix))
      return border.length ? border : super.polygonBorder()
    })
  }

  getChildrenSize(): number {
    return this.kept('size', () => (this.content?.size ?? 0) + this.childEntities().length)
  }
  infinityBboxEntities(): boolean {
    return this.content?.isUnbounded ?? false
  }

  // ----- drawing -----

  /** Whether the block looks the same in this reference as by itself, judged by its first and last entity. */
  extractNotChangeByBlockStyle(): boolean {
    const entities = this.definition?.entities() ?? []
    const style = this.getRenderStyle()
    return [entities[0], entities.at(-1)].every((entity) => !entity || entity.checkSameInParentStyle(style))
  }

  /** Whether nothing in the block takes the look of its references. */
  checkUseSelfStyle(): boolean {
    return !this.content?.takesStyle
  }

  checkChildBlockStyle(block: DbEntity, parentStyle: { [key: string]: any }): boolean {
    const { content } = block as DbInsertedBlock
    if (!content || (block as DbInsertedBlock).checkUseSelfStyle()) return true
    const { layer, color, lineType } = parentStyle
    if (layer?.attrs.name === '0' && color === 'ByLayer' && lineType === 'ByLayer') return true
    const style = block.getRenderStyle()
    return content.owner.entities().every((entity) => entity.checkSameInParentStyle(style))
  }

  createPreviewBorder(boundary: Point[] = []): PolylineItem[] {
    return outlineItems(boundary)
  }

  drawChildEntitiesGeometry(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry[] {
    const look = this.getRenderStyle()
    return [...this.shownOwn(), ...this.handleRenderAnnos()].flatMap((child) =>
      inStyle(child, look, () => (isDrawn(child, options) ? [child.draw(renderer, options, style)] : [])),
    )
  }

  private optionsInside(options: RenderOptions): RenderOptions {
    return optionsInside(options, { sx: this.calculateSx, sy: this.calculateSy })
  }

  /** For a block that nobody else shows, and for outlines that keep the outside: nothing is shared. */
  drawSingleUsedGeometry(
    renderer: EntityRenderer,
    options: RenderOptions,
    maskBoundary?: Point[],
    maskHoles?: Point[],
  ): RenderGeometry {
    const { position, normal } = this.getBlockMatrix()
    const inner = this.content?.draw(renderer, this.optionsInside(options), this.getRenderStyle()) ?? []
    const own = this.drawChildEntitiesGeometry(renderer, options)
    const { x, y } = this.attrs.position
    const placed =
      this.getChildrenSize() < MANY_ENTITIES
        ? inner.map((geometry) => renderer.transformGeometry(geometry, position, normal, true))
        : [
            renderer.drawSubGeometries(inner, {
              scale: { x: this.calculateSx, y: this.calculateSy },
              rotate: toRadian(this.attrs.rotate),
              translate: { x, y },
            }),
          ]
    return renderer.drawSubGeometries([...placed, ...own], null, maskBoundary, maskHoles)
  }

  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const { clip, content, definition } = this
    if (!content || !definition) return renderer.drawSubGeometries([])
    const usedNum = (definition as { usedNum?: number }).usedNum ?? 0
    if (clip?.isInverted) return this.drawSingleUsedGeometry(renderer, options, around(this.bbox()), clip.points)
    if (usedNum === 1 && !this.checkUseSelfStyle()) return this.drawSingleUsedGeometry(renderer, options, clip?.points)
    const key = content.drawn(renderer, this.optionsInside(options), this.getRenderStyle())
    const { position, rotate } = this.attrs
    const own = this.drawChildEntitiesGeometry(renderer, options, style)
    const insertion = { sx: this.calculateSx, sy: this.calculateSy, position, rotate }
    return renderer.newBlockGeometry(key, insertion, own, clip?.points)
  }

  // ----- hits -----

  override isIntersectedWith(rect: Rect): boolean {
    const { clip, content } = this
    const part = clip ? seenPart(rect, clip) : rect
    if (!part) return false
    return (
      (content !== undefined && contentMeetsRect(content, this.getTransformMatrix(), part, this.getRenderStyle())) ||
      [...this.handleRenderAnnos(), ...this.shownOwn()].some((entity) => meetsRect(entity, part))
    )
  }

  /** Inside another block, whose matrix may leave this one no placement of its own. */
  isSeenIn(rect: Rect, tf: MatrixRecord): boolean | undefined {
    const { clip, content } = this
    if (clip || !content) return undefined
    return (
      contentMeetsRect(content, combined(tf, this.getTransformMatrix()), rect, this.getRenderStyle()) ||
      [...this.handleRenderAnnos(), ...this.shownOwn()].some((entity) => meetsThrough(entity, tf, rect))
    )
  }

  override isIntersectedWithPolyline(polyline: GeoCurve): boolean {
    const { content } = this
    return (
      content !== undefined && contentMeetsPolyline(content, this.getTransformMatrix(), polyline, this.getRenderStyle())
    )
  }

  /** What it shows near a box, down to entities that show no block themselves. */
  private leaves(box?: Bbox): DbEntity[] {
    const { content } = this
    const matrix = this.getTransformMatrix()
    const inner = content?.enter<DbEntity[]>([], () => {
      const all = box ? content.near(transformBbox(box, matrix.clone().inverse())) : content.owner.entities()
      const seen = all.filter((entity) => !isField(entity) && entity.display)
      return placedEntities(seen, matrix).flatMap((e) => (e instanceof DbInsertedBlock ? e.leaves(box) : [e]))
    })
    return [...(inner ?? []), ...this.shownOwn()]
  }

  override intersectWith(other: DbEntity | DbEntity[], options?: IntersectOptions): Point[] {
    const others = Array.isArray(other) ? other : [other]
    const isAnywhere = options?.extended || others.some(isEndless)
    const box = isAnywhere ? undefined : mergeBboxArray(others.map((entity) => entity.bbox()))
    const points = this.leaves(box).flatMap((entity) => entity.intersectWith(others, options))
    const { clip } = this
    return clip ? points.filter((point) => isSeen(point, clip)) : points
  }

  override isPointOutside({ x, y }: Point): boolean {
    if (this.content?.isUnbounded) return false
    return !this.isIntersectedWith({ x: x - NEAR, y: y + NEAR, width: 2 * NEAR, height: 2 * NEAR })
  }

  override getOsnapPoints(mode: OsnapKind, pos: Point, tol: number, startPos?: Point): OsnapPoint[] {
    if (mode === OsnapEnum.insert) return pointsToMinDistRes([this.attrs.position], pos)
    const { definition, clip } = this
    const scale = Math.min(Math.abs(this.calculateSx), Math.abs(this.calculateSy))
    const inner = definition
      ? getBlockEntitiesOsnapPoints(definition, this.getTransformMatrix(), scale, mode, pos, tol, startPos)
      : []
    const own = getExtractEntitiesOsnapPoints(
      [...this.shownOwn(), ...this.handleRenderAnnos()],
      mode,
      pos,
      tol,
      startPos,
    )
    const all = [...inner, ...own]
    return clip ? all.filter(({ snapPos }) => isSeen(snapPos, clip)) : all
  }

  getTextsBySearch(text: string): Record<string, unknown>[] {
    const box = this.bbox()
    const matrix = this.getTransformMatrix()
    const found: Record<string, unknown>[] = []
    const inside = (this.definition?.entities() ?? []) as Searched[]
    const hits = this.content?.enter([], () =>
      inside.flatMap((entity) => (isField(entity) || !entity.display ? [] : (entity.getTextsBySearch?.(text) ?? []))),
    )
    for (const hit of hits ?? []) {
      const textBBox = hit.textBBox && transformBbox(hit.textBBox, matrix)
      if (textBBox && !bboxContain(box, textBBox)) continue
      const objectType = hit.objectType === 'annotations' ? 'annotations' : 'child'
      found.push({ ...hit, textBBox, canEdit: false, objectId: this.selId, objectType })
      if (found.length >= TEXT_PER_ENT_LIMIT) return found
    }
    for (const entity of this.handleRenderAnnos() as Searched[])
      for (const hit of entity.getTextsBySearch?.(text) ?? [])
        found.push({ ...hit, canEdit: false, objectId: this.selId, objectType: 'annotations' })
    return found.slice(0, TEXT_PER_ENT_LIMIT)
  }
}
