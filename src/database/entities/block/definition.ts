/*
 * Holds the content of a block once, so that its references can draw, measure and hit-test the
 * same entities. A record first gets empty defaults in beforeSetAttrs; entities() then builds the
 * objects on demand, from nestedEntities or else from graphics and path text, and keeps them in
 * _entities. Measuring and drawing go through the BlockContent that contentOf gives for this
 * object, and its version tells whether earlier results still hold. Code that changes the entities
 * therefore has to call content.changed(), as setEntities and clearCaches do.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { getUseSelfBlocks } from '#database/core/tables/blocks.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { definitionOf } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { rectToBbox } from '#geometry/base/bboxMath.ts'
import type { Bbox, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { DbLayoutBase } from '../layout/layoutBase.ts'
import { type BlockContent, contentOf, isField } from './content.ts'
import { createBlockEntities, getNoTransEntities } from './copies.ts'
import { addEntity2Graphics, entitiesOfGraphics, type Graphics } from './graphics.ts'
import { entityOf } from './nestedRecords.ts'
import { cachedPreview, drawPreview } from './previewImage.ts'

export interface DefinitionAttrs extends ObjectAttrs {
  name?: string
  /** Generated for one entity, and not offered as a block. */
  anonymous?: boolean
  nestedEntities?: ObjectAttrs[]
  graphics?: Graphics
  /**
   * Lines and arcs as path text: "M0 0L10 0" gives one line from (0, 0) to (10, 0). It is read
   * only when nestedEntities is empty.
   */
  geometry?: string
  /** Texts that the references fill in. */
  annos?: ObjectAttrs[]
  bbox?: Rect
  sortEntTable?: ObjectAttrs
  /** Definitions that only this one uses. */
  extracts?: ObjectAttrs[]
  customedProps?: Record<string, any>
  isTemplate?: boolean
  units?: number
}

type Nested = DbEntity & { internalExtractId?: string }

/** The entities of a block, held once for all that show them. */
export abstract class DbBaseExtract<A extends DefinitionAttrs = DefinitionAttrs> extends DbLayoutBase<A> {
  /** How often it is inserted; counted after loading. */
  declare usedNum?: number
  declare previewImg?: string
  /** The object whose internal definitions this one belongs to. */
  declare internalExtractId?: string
  declare private _internalExtracts?: DbExtract[]

  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    filled.nestedEntities ??= []
    filled.graphics ??= {}
    filled.geometry ??= ''
    filled.annos ??= []
    // The table becomes an object of the data store and leaves the record, so that the attributes
    // don't hold it a second time.
    if (filled.sortEntTable) {
      this.sortentsTable = this._drawing.dataStore.createNormalObject(ObjectNameEnum.SortentsTable, filled.sortEntTable)
      delete filled.sortEntTable
    }
    return filled
  }

  get content(): BlockContent {
    return contentOf(this)
  }

  // ----- entities -----

  /** Made when somebody first asks. */
  override entities(): DbEntity[] {
    // An empty list doesn't count as made, so a block without entities runs through the whole
    // method again on each call.
    if (this._entities?.length) return this._entities
    const made = this.makeEntities()
    for (const entity of made as Nested[]) {
      // A nested reference whose block isn't found in the drawing looks among the internal
      // definitions of this owner. Without the identifier its extract() would find nothing there
      // and throw.
      if (this.internalExtractId && entity.existBlock()) entity.internalExtractId = this.internalExtractId
      if (entity.attrs.parent_id !== this.selId) entity.setParentId(this.selId, true)
      // Who owns them is nothing that was changed.
      if (entity.id) entity.setAttrsToOrigin()
    }
    this._entities = made.sort((a, b) => a.order - b.order)
    this.afterEntitiesMade()
    return this._entities
  }
  /**
   * Called after _entities is set, so an override may drop the records that the entities were made
   * from.
   */
  protected afterEntitiesMade(): void {}

  /** Whether the entities are objects of the drawing, which others may name and change. */
  protected get holdsStored(): boolean {
    return !this.internalExtractId && this.status === 'normal'
  }
  private makeEntities(): DbEntity[] {
    const { nestedEntities, graphics, geometry } = this.attrs
    const status = this.holdsStored ? 'normal' : 'temp'
    // A record from which entityOf makes nothing is left out. Nested records win: graphics and
    // geometry are ignored as soon as there is one of them.
    if (nestedEntities?.length) return nestedEntities.flatMap((record) => entityOf(this._drawing, record, status) ?? [])
    return entitiesOfGraphics(this._drawing, graphics, geometry)
  }

  override setEntities(list: DbEntity[]): void {
    super.setEntities(list)
    // References compare the content's version with the one they measured; without this call they
    // would keep their old boxes.
    this.content.changed()
  }
  childEntities(): DbEntity[] {
    return this.entities()
  }
  setChildEntities(list: DbEntity[]): void {
    this.setEntities(list)
  }

  /** As they were created. */
  get sortedEntities(): DbEntity[] {
    const entities = this.entities()
    // The first entity stands for all: if it has no id, there is no order of creation to read and
    // the list stays as it is.
    if (!entities[0]?.id) return entities
    // For the id "A:2F" this gives "2F"; an id without a colon is compared whole, since
    // lastIndexOf then gives -1.
    const place = ({ id = '' }: DbEntity) => id.slice(id.lastIndexOf(':') + 1)
    return entities.sort((a, b) => (place(a) <= place(b) ? -1 : 1))
  }

  /** The texts that references fill in: fields drawn with the block, and those that only its record lists. */
  get fields(): ObjectAttrs[] {
    const drawn = this.entities()
      .filter(isField)
      .map((entity) => entity.attrs)
    // A drawn field wins over a listed one of the same name. With A drawn and A and B in annos,
    // the result is the drawn A and the listed B.
    const names = new Set(drawn.map(({ name }) => name))
    return [...drawn, ...(this.attrs.annos ?? []).filter(({ name }) => !names.has(name))]
  }

  internalExtracts(): DbExtract[] {
    if (!this._internalExtracts?.length)
      this._internalExtracts = (this.attrs.extracts ?? [])
        .filter(({ name }) => name)
        .map((record) => {
          // The record is cloned, so that changes to the made definition don't reach into the
          // attributes of its owner.
          const made = this._drawing.createTempEntity<DbExtract>(ObjectNameEnum.Extract, {
            ...structuredClone(record),
            parent_id: this.selId,
          })
          // The outermost owner is passed down: if X holds Y and Y holds Z, both Y and Z carry the
          // selId of X, while parent_id names the direct owner.
          made.internalExtractId = this.internalExtractId ?? this.selId
          return made
        })
    return this._internalExtracts
  }

  /** Passes the number of uses on. Counts from 2 on are no exact totals: more than one is all that matters. */
  countExtractUsedNum(): void {
    if (!this.usedNum) return
    for (const entity of this.entities()) {
      if (entity.typeName !== ObjectNameEnum.BlockReference) continue
      const nested = definitionOf(entity) as DbBaseExtract | undefined
      if (!nested || nested === this) continue
      const before = nested.usedNum ?? 0
      nested.usedNum = before + (this.usedNum ?? 0)
      // With one use here and three references to the same block, its count goes 0, 1, 2, 3, and
      // it passes its uses on after the first two only. This limit also ends the recursion when
      // blocks contain each other in a circle.
      if (before < 2) nested.countExtractUsedNum?.()
    }
  }

  // ----- measures -----

  calculateBbox(): Bbox {
    const { bbox } = this.attrs
    // A box in the record takes precedence over measuring, even after the entities have changed.
    return bbox ? rectToBbox(bbox) : this.content.bbox()
  }
  bbox(): Bbox {
    return this.calculateBbox()
  }
  polygonBorder(): Point[] {
    return this.content.border()
  }
  infinityBboxEntities(): boolean {
    return this.content.isUnbounded
  }
  isContainMultiText(): boolean {
    return this.content.hasTexts
  }

  /** Whether it looks the same in every reference. */
  get _useSelfStyle(): boolean {
    return !this.content.takesStyle
  }

  getUseSelfBlocks(): DbEntity[] {
    return getUseSelfBlocks(this._drawing, this.selId)
  }

  // ----- caches -----

  /** Set when the content changed in a way that nobody else reports. */
  get dirty(): boolean {
    // The cache holds the content version of the last draw(). Before the first one it has no
    // entry, so the block counts as dirty.
    return this.getCache('drawn') !== this.content.version
  }
  set dirty(isDirty: boolean) {
    if (isDirty) this.content.changed()
    else this.setCache('drawn', this.content.version)
  }

  override clearCaches(): void {
    super.clearCaches()
    this.content.changed()
  }
  clearSelfCaches(): void {
    this.clearCaches()
  }

  // ----- drawing -----

  renderExtractGeos(renderer: EntityRenderer, options: RenderOptions): RenderGeometry[] {
    return this.content.draw(renderer, options)
  }

  draw(renderer: EntityRenderer, options: RenderOptions): RenderGeometry[] {
    const key = this.content.drawn(renderer, options)
    this.dirty = false
    return renderer.getExtract(key)
  }

  drawMerged(renderer: EntityRenderer, options: RenderOptions): RenderGeometry[] {
    // A merged result is reused only if it isn't empty and the version is still the one last
    // drawn. Otherwise draw() runs, which also resets dirty, and its geometry is merged under
    // selId.
    const known = this.dirty ? undefined : renderer.getMergedExtract(this.selId)
    if (known?.length) return known
    renderer.setMergedGeosExtract(this.selId, this.draw(renderer, options))
    return renderer.getMergedExtract(this.selId) ?? []
  }

  toBlockEntities(basePoint: Point, sx: number, sy: number, rotate: number, deleteExtractId = false): DbEntity[] {
    const entities = getNoTransEntities(sx, sy, this.entities())
    return createBlockEntities(this._drawing, entities, basePoint, sx, sy, rotate, deleteExtractId)
  }

  toPreview(width = 100, height = 100, isUpdate = false, color?: string, background = '#000000'): string {
    return cachedPreview(this, isUpdate, () => {
      // A reference looks for its block in the drawing first and then takes the one bound by
      // setExtract, so a definition that isn't stored in the drawing can be previewed too.
      const reference = this._drawing.createPreviewEntity(ObjectNameEnum.BlockReference, {
        ...this.shownAs(),
        position: { x: 1, y: 0 },
        sx: 1,
        sy: 1,
        ...(color ? { color } : {}),
      })
      ;(reference as DbEntity & { setExtract?(definition: unknown): void }).setExtract?.(this)
      return drawPreview(this._drawing, [reference], { width, height, background })
    })
  }
  /**
   * The attributes by which the preview's reference names this block; a subclass that is looked up
   * by symbolId has to override it.
   */
  protected shownAs(): ObjectAttrs {
    return { extractId: this.selId }
  }

  static addEntity2Graphics(entity: DbEntity, graphics: Graphics, tf: MatrixRecord): void {
    addEntity2Graphics(entity, graphics, tf)
  }

  // ----- checks and records -----

  validAttrs(): string[] {
    const { id, graphics, nestedEntities } = this.attrs
    const isPlain = id && this.typeName === ObjectNameEnum.Extract && !this._drawing.attrs.version
    // Only the keys of graphics are counted, so a key with an empty list is enough to pass.
    const isEmpty = !Object.keys(graphics ?? {}).length && !nestedEntities?.length && !this._entities?.length
    return isPlain && isEmpty ? ["子实体属性列表 'graphics' 不能为空"] : []
  }

  /** With the entities as they are now. */
  override toJSON(onlyChangedKeys = false): A {
    const record = super.toJSON(onlyChangedKeys)
    // The made entities replace the nested records, some of which DbExtract has dropped by then.
    // typeName is added because the class to create is chosen by it when the record is read again.
    if (this._entities?.length && !onlyChangedKeys)
      record.nestedEntities = this._entities.map((entity) => ({ ...entity.toJSON(), typeName: entity.typeName }))
    return record
  }
}

/** A block definition of the drawing. */
export class DbExtract extends DbBaseExtract {
  static override readonly typeName: string = ObjectNameEnum.Extract
  static override readonly drawingAttributeName: string = 'extracts'
  static override readonly refs = [{ path: 'customedProps.ACAD_ENHANCEDBLOCK_EXTRACT_ID' }]

  /** Entities that are stored as objects of their own would come back from the record after they were deleted. */
  protected override afterEntitiesMade(): void {
    if (!this.attrs.nestedEntities?.length || !this.holdsStored) return
    // Only records without an id stay, and only if the definition itself has one: [{ id: "7" },
    // {}] becomes [{}]. The entities must exist before this runs, since the dropped records can't
    // make them again.
    const isInline = (record: ObjectAttrs) => this.id !== undefined && !record.id
    this.rewriteRecords((record) => ({ ...record, nestedEntities: record.nestedEntities?.filter(isInline) }))
  }
}

export const isDbBaseExtract = (object: unknown): object is DbBaseExtract => object instanceof DbBaseExtract
