import { getIdHash, isCid, isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { CopyMap } from '#database/core/references/copyMap.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import {
  type BlockDefinition,
  definitionOf,
  ownsBlock,
  type ParametricEntity,
} from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { isDbBlockReference } from '#database/entities/block/reference.ts'
import { replaceClientIds } from '#database/wire/records.ts'
import { QueuedArea } from './queuedArea.ts'
import { isNearlyTooMuch } from './stepSize.ts'

const nameOf = (object: DbObject): string => object.attrs.name ?? ''

/** The server has it, or will have: it may still wait for its identifier. */
const isCommitted = ({ id, originAttrs }: DbObject): boolean => isId(id) || originAttrs !== undefined

/** Blocks that an entity generated for itself; named ones belong to the drawing. */
function ownBlock(entity: DbObject): BlockDefinition | undefined {
  const block = definitionOf(entity)
  return block?.attrs.anonymous ? block : undefined
}

/** What a command creates, changes and deletes, with whatever belongs to these objects. Nothing leaves before the commit. */
export class DbChangeSet {
  readonly createItems = new Map<string, DbObject>()
  readonly updateItems = new Map<string, DbObject>()
  readonly destroyItems = new Map<string, DbObject>()
  /** Objects queued for deletion by identifier, for whoever reads their attributes afterwards. */
  readonly operateItems = new Map<string, DbObject>()
  readonly layerNameMap = new Map<string, DbLayer>()
  /** Entities that the command replaced or copied. */
  readonly oldNewEntityMap = new Map<DbEntity, { entity: DbEntity; isReplace: boolean }>()
  /** Of what a pass has divided or joined to another one: those that go on for it. */
  readonly heirs = new Map<DbObject, Set<DbObject>>()
  /** Groups that may lose a member. */
  readonly changedGroups = new Set<DbObject>()
  readonly cloneEntitiesMap = new CopyMap()
  isDirection?: boolean
  /** What is queued because it belongs to another object. */
  readonly childKeys = new Set<string>()
  /** Whose content was built anew. They are sent though their records may be the same, so that others notice it. */
  protected readonly rebuilt = new Set<DbObject>()
  /** Moved entities in their order, with the records that moving made. */
  private readonly moved: DbEntity[] = []
  private readonly movedRecords: ObjectAttrs[] = []
  private readonly offsets: Point[] = []
  /** Once somebody has looked for what will be in a place. */
  private area?: QueuedArea
  /** What the identifiers of the drawing's own objects have in common. */
  private readonly ownMark: string
  private isTooMuch?: boolean

  constructor(
    readonly drawing: DbDrawing,
    readonly models: readonly DbObject[] = [],
  ) {
    drawing.longSteps.finish()
    this.ownMark = `:${getIdHash(drawing.id ?? '')}:`
    this.noteGroups(models)
  }

  /** With all their content these may be too much for a step: it is built when it is known that they aren't. */
  private get isHuge(): boolean {
    this.isTooMuch ??= isNearlyTooMuch(this.models)
    return this.isTooMuch
  }

  protected noteGroups(models: Iterable<DbObject>): void {
    if (!this.drawing.groups.length) return
    for (const model of models)
      for (const group of this.drawing.getEntityParentGroups(model)) this.changedGroups.add(group)
  }

  protected create<T extends DbObject>(object: T): T {
    if (!object.attrs.parent_id) object.setParentId(this.drawing.id as string, true)
    this.createItems.set(object.cid, object)
    this.noteArea(object)
    return object
  }

  protected collectChildKey(child: DbObject): void {
    this.childKeys.add(child.cid)
  }

  /** Whether an entity may own a generated block. */
  protected isEnableAnonymousBlock(entity: DbObject): boolean {
    return ownsBlock(entity)
  }

  // ----- creating -----

  /** What was made before and comes again, under the name that it had. */
  createAgain(object: DbObject, record: ObjectAttrs): void {
    object.beginAnew(record)
    this.drawing.commitObject(object)
    this.createItems.set(object.cid, object)
    this.noteArea(object)
  }

  newEntity<T extends DbObject = DbEntity>(typeName: string, attrs: ObjectAttrs): T {
    return this.newEntityByDbModel(this.drawing.createNormalEntity<T>(typeName, attrs))
  }

  newEntityByDbModel<T extends DbObject>(entity: T): T {
    const { drawing } = this
    if (!drawing.hasObject(entity.cid)) drawing.commitObject(entity)
    entity.status = 'normal'
    const record = { ...entity.attrs }
    this.setNewEntityDefaultAttrs(record, drawing)
    if (!(entity instanceof DbEntity)) delete record.layerId
    if (record.parent_id !== entity.attrs.parent_id || record.layerId !== entity.attrs.layerId)
      entity.replaceAttrs(record, true)
    return this.handleNewEntity(entity)
  }

  protected handleNewEntity<T extends DbObject>(entity: T): T {
    this.setNewEntityLayer(entity)
    this.create(entity)
    if (entity instanceof DbEntity) {
      this.createChildEntity(entity)
      this.createCustomAnonymousBlock(entity)
    }
    return entity
  }

  /** What is drawn on a sheet outside its viewports belongs to the sheet. */
  setNewEntityDefaultAttrs(attrs: ObjectAttrs, drawing: DbDrawing): void {
    attrs.parent_id ||= drawing.id
    const layout = drawing.activeLayout
    if (layout && !layout.activeViewport && attrs.parent_id === drawing.id) attrs.parent_id = layout.id
  }

  setNewEntityLayer(entity: DbObject): void {
    if (!(entity instanceof DbEntity)) return
    const { layerId } = entity.attrs
    if (layerId && !isCid(layerId)) return
    let { layer } = entity
    if (layer && !isId(layer.id)) layer = this.newLayerByModel(layer) ?? layer
    const named = layerId || layer?.selId
    if (named && named !== layerId) entity.replaceAttrs({ ...entity.attrs, layerId: named }, true)
    if (!named) {
      const fallback = this.drawing.defaultLayer?.selId
      if (fallback)
        entity.updateAttrs((draft) => {
          draft.layerId = fallback
        })
    }
  }

  createChildEntity(entity: DbEntity): void {
    this.createChildren(entity, entity.childEntities())
  }
  /** Those that came to an entity after it was queued. */
  protected createLateChildren(entity: DbObject): void {
    if (!(entity instanceof DbEntity)) return
    const isLate = (child: DbEntity) => !isCommitted(child) && !this.createItems.has(child.cid) && !child.isDestroyed()
    this.createChildren(entity, entity.childEntities().filter(isLate))
  }
  private createChildren(entity: DbEntity, children: readonly DbEntity[]): void {
    if (!children.length) return
    this.drawing.commitObject(entity)
    for (const child of children) {
      if (child.attrs.parent_id !== entity.selId) child.setParentId(entity.selId, true)
      // Texts of a mark lie where the mark does, whatever the current layer is.
      const { layerId } = entity.attrs
      if (layerId && !child.attrs.layerId && !child.isOnLayerOfKind)
        child.replaceAttrs({ ...child.attrs, layerId }, true)
      this.setNewEntityLayer(child)
      this.createCustomAnonymousBlock(child)
      this.create(child)
      this.drawing.commitObject(child)
      this.collectChildKey(child)
    }
  }

  /** Queues the block that an entity has generated for itself, with its content. */
  createCustomAnonymousBlock(entity: DbObject): void {
    const block = this.isEnableAnonymousBlock(entity) ? ownBlock(entity) : undefined
    if (!block || isCommitted(block)) return
    if (!entity.attrs.extractId && !entity.attrs.symbolId)
      entity.updateAttrs((draft) => {
        draft.extractId = block.selId
      })
    this.drawing.commitObject(block)
    this.create(block)
    this.collectChildKey(block)
    for (const inner of block.entities()) {
      this.collectChildKey(inner)
      if (inner.attrs.parent_id !== block.selId) inner.setParentId(block.selId, true)
      this.setNewEntityLayer(inner)
      this.create(inner)
      this.createCustomAnonymousBlock(inner)
      this.createChildEntity(inner)
      this.drawing.commitObject(inner)
    }
  }

  /** Puts new content into the stored block of an entity whose parameters changed. */
  updateCustomAnonymousBlock(entity: DbObject): void {
    if (!this.isEnableAnonymousBlock(entity)) return
    const block = this.drawing.getObject(entity.attrs.extractId) as BlockDefinition | undefined
    if (!block) {
      this.createCustomAnonymousBlock(entity)
      return
    }
    const owner = entity as unknown as ParametricEntity
    if (!block.attrs.anonymous || !owner.needUpdateAnonymous) return
    for (const old of block.entities()) this.dropBlockEntity(old)
    const content = owner.getAnonymousBlockEntities(block)
    block.setChildEntities(content)
    for (const inner of content) {
      this.collectChildKey(inner)
      if (inner.attrs.parent_id !== block.selId) inner.setParentId(block.selId, true)
      this.drawing.commitObject(inner)
      this.setNewEntityLayer(inner)
      this.createChildEntity(inner)
      this.createCustomAnonymousBlock(inner)
      this.create(inner)
    }
    owner.needUpdateAnonymous = false
    this.rebuilt.add(entity)
  }

  removeCustomEntityExtract(customEntity: DbEntity): void {
    const block = ownBlock(customEntity)
    if (!block) return
    const content = block.entities()
    this.drawing.dataStore.forget(block)
    ;(customEntity as ParametricEntity).deleteAnonymousBlock?.()
    for (const inner of content) this.createItems.delete(inner.cid)
    this.createItems.delete(block.cid)
  }

  /** The block of a deleted entity goes with it, unless the content is shared under a name. */
  private deleteCustomAnonymousBlock(entity: DbEntity): void {
    // Several references may show one unnamed block.
    const block = isDbBlockReference(entity) ? undefined : ownBlock(entity)
    // A copy that was never stored may still show what its source does.
    if (!block || (!entity.originAttrs && isCommitted(block))) return
    for (const inner of block.entities()) this.dropBlockEntity(inner)
    this.drop(block)
  }

  private dropBlockEntity(inner: DbEntity): void {
    // A block that comes back may still list what it showed before.
    if (inner.isDestroyed()) return
    this.dropParts(inner)
    this.drop(inner)
  }

  private drop(object: DbObject): void {
    if (this.createItems.delete(object.cid) && !object.originAttrs) object.isDestroyed(true)
    else if (isCommitted(object)) this.queueDestroy(object)
  }

  newExtractByModel<T extends DbObject & { entities(): DbEntity[] }>(extract: T, skip?: boolean): T {
    this.drawing.commitObject(extract)
    this.create(extract)
    for (const inner of extract.entities()) {
      this.collectChildKey(inner)
      inner.setParentId(extract.cid, skip)
      this.drawing.commitObject(inner)
      this.create(inner)
      this.createChildEntity(inner)
      this.createCustomAnonymousBlock(inner)
    }
    return extract
  }

  newLayer(attrs: LayerAttrs, checkName = true): DbLayer | null {
    if (checkName && this.drawing.layers.some((l) => l.name === attrs.name)) return null
    const known = this.layerNameMap.get(attrs.name)
    if (known && this.createItems.has(known.cid)) return known
    const queued = [...this.createItems.values()].find(
      (o) => o.typeName === ObjectNameEnum.Layer && nameOf(o) === attrs.name,
    )
    if (queued) return queued as DbLayer
    return this.queueLayer(this.drawing.createLayer(attrs, false))
  }

  protected queueLayer(layer: DbLayer): DbLayer {
    this.layerNameMap.set(layer.name, layer)
    this.create(layer)
    // What lies on it may look for it before the commit.
    this.drawing.commitObject(layer)
    return layer
  }

  /** A layer that has an identifier or gets one with this commit. */
  newLayerByModel(layer: DbLayer): DbLayer {
    const { drawing } = this
    if (layer.id) {
      if (isId(layer.id) && drawing.layers.includes(layer)) return layer
      if (!isId(layer.id)) {
        const { id: _id, cid: _cid, ...attrs } = layer.attrs
        const made = this.newLayer(attrs as LayerAttrs)
        if (made) {
          drawing.addLayer(made)
          return made
        }
      }
    }
    const chosen = this.layerNameMap.get(layer.name)
    if (chosen) return chosen
    const own = drawing.drawingLayers.find((l) => l.name === layer.name)
    if (!own) return this.queueLayer(layer)
    // It may be on its way to the server.
    if (own.id || isCommitted(own)) return own
    return drawing.layers.find((l) => l.name === layer.name && l.id) ?? this.queueLayer(own)
  }

  // ----- what will be there -----

  private noteArea(object: DbObject): void {
    if (this.area && object instanceof DbEntity) this.area.note(object)
  }

  /**
   * The entities in a box as they will be after the step: new ones too, and changed ones in their new place. Whoever
   * changes a queued one again says so with `updateEntity`. Sheets have no index of what they hold already.
   */
  searchEntities(box: Bbox, parentId = this.drawing.id): DbEntity[] {
    const { drawing, createItems, updateItems, destroyItems } = this
    if (!this.area) {
      this.area = new QueuedArea()
      for (const items of [createItems, updateItems]) for (const object of items.values()) this.noteArea(object)
    }
    const isQueued = ({ cid }: DbEntity) => createItems.has(cid) || updateItems.has(cid)
    const stored = parentId === drawing.id ? drawing.searchEntities(box) : []
    return [
      ...stored.filter((one) => !one.isDestroyed() && !(one.hasCid && (isQueued(one) || destroyItems.has(one.cid)))),
      ...this.area.search(box).filter((one) => one.parentId === parentId && !one.isDestroyed() && isQueued(one)),
    ]
  }

  // ----- changing -----

  updateEntity(entity: DbObject): void {
    const key = entity.cid || (entity.id as string)
    if (this.destroyItems.has(key) || entity.isDestroyed()) return
    this.noteArea(entity)
    if (this.createItems.has(key)) return
    entity.carryOn()
    for (const child of entity instanceof DbEntity ? entity.childEntities() : []) {
      this.collectChildKey(child)
      if (isCommitted(child)) {
        child.carryOn()
        this.updateCustomAnonymousBlock(child)
        this.noteArea(child)
        this.updateItems.set(child.cid, child)
      } else {
        if (child.attrs.parent_id !== entity.selId) child.setParentId(entity.selId, true)
        this.drawing.commitObject(child)
        this.create(child)
      }
    }
    // What a neighbour may still change is built once, when all have come to rest.
    if (!this.isHuge && !(entity as Partial<Pick<ParametricEntity, 'dependsOnNeighbours'>>).dependsOnNeighbours)
      this.updateCustomAnonymousBlock(entity)
    this.updateItems.set(key, entity)
  }

  /** Moves an entity and queues the change. Many that are moved alike reach the server without their records. */
  moveEntity(entity: DbEntity, offset: Point): void {
    const isPlain =
      !entity.isChanged && entity.standsByRecord && entity.id?.includes(this.ownMark) && !entity.childEntities().length
    entity.translate?.(offset)
    if (!isPlain) {
      this.updateEntity(entity)
      return
    }
    const { cid } = entity
    if (entity.isDestroyed() || this.createItems.has(cid) || this.destroyItems.has(cid)) return
    this.updateItems.set(cid, entity)
    this.noteArea(entity)
    this.moved.push(entity)
    this.movedRecords.push(entity.attrs)
    this.offsets.push(offset)
  }

  /** How far each of the queued updates was moved, where nothing else was done to it. */
  protected offsetsOf(updates: readonly DbObject[]): (Point | undefined)[] {
    const { moved, movedRecords, offsets } = this
    // Most often both lists have the same order.
    let places: Map<DbObject, number> | undefined
    let next = 0
    return updates.map((object) => {
      if (moved[next] !== object) places ??= new Map(moved.map((entity, i) => [entity, i]))
      const at = moved[next] === object ? next : places?.get(object)
      if (at === undefined) return undefined
      next = at + 1
      return movedRecords[at] === object.attrs ? offsets[at] : undefined
    })
  }

  // ----- deleting -----

  private queueDestroy(object: DbObject): void {
    object.isDestroyed(true)
    this.updateItems.delete(object.cid)
    this.destroyItems.set(object.cid, object)
    if (object.id) this.operateItems.set(object.id, object)
  }

  destroyEntity(entity: DbObject | null | undefined): void {
    if (!entity) return
    entity.isDestroyed(true)
    this.createItems.delete(entity.cid)
    this.updateItems.delete(entity.cid)
    if (this.destroyItems.has(entity.cid)) return
    // What no commit has captured yet is gone with its creation.
    if (entity.originAttrs) {
      this.noteGroups([entity])
      this.queueDestroy(entity)
    }
    if (entity instanceof DbEntity) this.dropParts(entity)
    else this.dropContent(entity)
  }

  /** With an entity goes what it shows, and its texts with what these show. */
  private dropParts(entity: DbEntity): void {
    this.deleteCustomAnonymousBlock(entity)
    for (const child of entity.childEntities()) {
      this.dropParts(child)
      this.drop(child)
      if (child.originAttrs) this.drawing.commitObject(child)
    }
  }

  /** What was queued for deletion stays after all, with its content. */
  private keep(object: DbObject): void {
    object.isDestroyed(false)
    this.destroyItems.delete(object.cid)
    if (object.id) this.operateItems.delete(object.id)
    if (!(object instanceof DbEntity)) return
    for (const child of object.childEntities()) this.keep(child)
    const block = isDbBlockReference(object) ? undefined : ownBlock(object)
    if (!block) return
    this.keep(block)
    for (const inner of block.entities()) this.keep(inner)
  }

  /** What a pass took away goes on in place of what it made there. */
  protected goOnAs(kept: ParametricEntity, made: ParametricEntity): void {
    this.keep(kept)
    const { id, cid, extractId } = kept.attrs
    const { id: _id, cid: _cid, ...attrs } = made.attrs
    kept.replaceAttrs({ ...attrs, ...(id && { id }), ...(cid && { cid }), extractId })
    kept.needUpdateAnonymous = true
    this.removeCustomEntityExtract(made)
    this.createItems.delete(made.cid)
    made.isDestroyed(true)
    this.drawing.forgetEntity(made)
    this.updateItems.set(kept.cid, kept)
    this.noteArea(kept)
    const look = (name: string) => (name === made.cid ? kept.selId : undefined)
    for (const items of [this.createItems, this.updateItems])
      for (const object of items.values()) {
        const next = replaceClientIds(object.attrs, look)
        if (next !== object.attrs) object.replaceAttrs(next, true)
      }
  }

  /** Without its sheet or definition an entity would turn up in model space. The members of a group live on. */
  private dropContent(owner: DbObject & { entities?(): DbEntity[]; sortentsTable?: DbObject }): void {
    for (const inner of [...(owner.entities?.() ?? [])]) if (inner.parentId === owner.selId) this.dropBlockEntity(inner)
    if (owner.sortentsTable) this.drop(owner.sortentsTable)
  }
}
