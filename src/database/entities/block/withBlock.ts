import { guid, isCid } from '#common/ids.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import { type IdMap, idLookup } from '#database/core/references/refs.ts'
import type { Point } from '#geometry/base/types.ts'
import { contentOf, isField } from './content.ts'
import type { CloneOptions } from './copies.ts'
import type { DbBaseExtract, DefinitionAttrs } from './definition.ts'
import { entityOf } from './nestedRecords.ts'
import { fillPlacement } from './placement.ts'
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

const PARAMETERS = ['customedProps']
const CONTENT_KEYS = [...PARAMETERS, 'layerId']

/** An entity with a block, which it mostly generates from its own record, and how the two keep together. */
export abstract class DbWithBlock<A extends BlockEntityAttrs = BlockEntityAttrs> extends DbWithChildren<A> {
  declare private _extract?: DbBaseExtract
  /** The block belongs to the entity that this one was copied from. */
  declare private _sharesBlock?: boolean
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
    return this.getTemplateEntitiesAttributes !== DbWithBlock.prototype.getTemplateEntitiesAttributes
  }
  /** Whether its content neither names the layer on which it lies nor is as wide as that: it stays on another one. */
  protected get isAlikeOnLayers(): boolean {
    return false
  }
  /** The attributes from which the content is made. */
  protected get contentKeys(): readonly string[] {
    return this.isAlikeOnLayers ? PARAMETERS : CONTENT_KEYS
  }
  onAfterEntityCreated?(entity: DbEntity, source: EntitySource): void
  onAfterEntitiesCreated?(entities: DbEntity[], source: EntitySource): void

  // ----- record -----

  override beforeSetAttrs(record: A): A {
    const filled = super.beforeSetAttrs(record)
    fillPlacement(filled)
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
    const isRebuilt = keys.some((key) => this.contentKeys.includes(key.split('.', 1)[0]))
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
    if (!built || built === this.attrs) return false
    return this.contentKeys.some((key) => built[key] !== this.attrs[key]) || this.isLeftOn(built.layerId)
  }

  /** Content of old drawings may name the layer of its entity, though what is built now doesn't. */
  private isLeftOn(layerId: string | undefined): boolean {
    const { attrs, _drawing: drawing } = this
    if (!this.isAlikeOnLayers || !layerId || layerId === attrs.layerId || layerId === drawing.zeroLayer?.selId)
      return false
    const block = drawing.getObject(attrs.extractId) as DbBaseExtract | undefined
    return block?.entities().some((entity) => entity.attrs.layerId === layerId) ?? false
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
  protected override onCommitted(): void {
    this.contentFits()
    // The object is measured before the record counts as the one last committed.
    this._builtFrom = this.attrs
  }
  override onCreate(attrs?: A, noRender?: boolean): void {
    super.onCreate(attrs, noRender)
    this._builtFrom = undefined
  }
  override onUpdate(attrs?: A, noRender?: boolean): void {
    super.onUpdate(attrs, noRender)
    this._builtFrom = undefined
  }
  override clearTempAttrs(): void {
    super.clearTempAttrs()
    // A block that was never stored may show the record that has just been given up.
    if (!this.attrs.extractId && !this.attrs.symbolId) this._extract = undefined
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
    // What was erased may lose its block.
    if (!this._hasReported && !this.isDestroyed()) this._drawing.events.drawingRenderError.dispatch()
    this._hasReported = true
    throw new Error('Not found extract or symbol')
  }

  /** A block that nobody has queued yet follows the record at once. */
  private renewed(block: DbBaseExtract): DbBaseExtract {
    if (!block.attrs.anonymous || !this.needUpdateAnonymous) return block
    const own = this._sharesBlock ? this.keep(this.newBlock([])) : block
    own.setEntities(this.getAnonymousBlockEntities(own))
    this.needUpdateAnonymous = false
    return own
  }

  private keep(block: DbBaseExtract): DbBaseExtract {
    this._extract = block
    this._sharesBlock = undefined
    this._isStale = undefined
    this._builtFrom = this.attrs
    // Of a stored entity the next commit writes it: looking at a drawing changes nothing in it.
    if (!this.id && !this.attrs.symbolId) this.replaceAttrs({ ...this.attrs, extractId: block.selId }, true)
    return block
  }

  setExtract(definition: DbBaseExtract | undefined): void {
    this._extract = definition
    this._sharesBlock = undefined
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
  override someLayer(test: (layer: DbLayer | undefined) => boolean): boolean {
    if (super.someLayer(test)) return true
    const { definition } = this
    return definition !== undefined && contentOf(definition).someLayer(test)
  }
  refreshContent(): void {
    const { definition } = this
    if (definition) contentOf(definition).refresh()
  }
  someLettered(test: (entity: DbEntity) => boolean): boolean {
    const { definition } = this
    return this.childEntities().some(test) || (definition !== undefined && contentOf(definition).someLettered(test))
  }
  override checkUsingTextStyle(id: string): boolean {
    return this.someLettered((entity) => entity.checkUsingTextStyle(id))
  }
  clearEntities(): void {
    this.dropPlaced()
  }

  // ----- its content -----

  /** In the block's own frame, as the record has it now. */
  protected blockContent(): DbEntity[] {
    const block = this.definition
    if (!block) return []
    if (!block.attrs.anonymous) return block.entities().filter((entity) => !isField(entity))
    if (!this.generatesContent || !this.isOutdated) return block.entities()
    return this.getCache<DbEntity[]>('fresh') ?? this.setCache('fresh', this.getAnonymousBlockEntities(block)) ?? []
  }

  /** What is shown moves, and its records don't know. */
  protected moveContent(offset: Point): void {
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

  // ----- copies and references -----

  override clone(options: CloneOptions = {}): this {
    const copy = super.clone(options)
    const { extractId } = this.attrs
    const block = (this._drawing.getObject(extractId) as DbBaseExtract | undefined) ?? this._extract
    if (!block?.attrs.anonymous) return copy
    if (options.retainExtractId) {
      copy._extract = block
      copy._sharesBlock = true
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

  override toJSON(onlyChangedKeys = false, delAnonymousId = false): A {
    const record = super.toJSON(onlyChangedKeys)
    if (!record.annos?.length) delete record.annos
    if (delAnonymousId && this.isAnonymous()) delete record.extractId
    return record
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
