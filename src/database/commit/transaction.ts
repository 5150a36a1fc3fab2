/*
 * Gathers what one command creates, changes and deletes in three maps of live objects, and adds
 * what follows: layers, children, generated blocks, groups and linked entities. Creations end in
 * `create`, changes in `updateEntity` and deletions in `queueDestroy`, which keep the maps apart
 * as they go. `preCommit` then renews generated blocks and settles the groups, for which it needs
 * the groups noted beforehand. The static methods need no transaction: they turn records into
 * applied changes and bring a drawing in line with them.
 */
import { objectClassManager } from '#common/classManager.ts'
import { isCid, isId } from '#common/ids.ts'
import { NORMAL_MAX_SELECT_ENTITY_NUM } from '#common/limits.ts'
import { EspecialTypeEnum, getTypeName, ObjectNameEnum } from '#common/objectTypes.ts'
import type { Action } from '#common/protocol/records.ts'
import { countWithChildren } from '#database/core/capabilities.ts'
import type { ActionItem } from '#database/core/drawingEvents.ts'
import type { ClassRegistry, DbDrawing } from '#database/core/drawing.ts'
import { DbEntity } from '#database/core/entity.ts'
import type { Patch } from '#database/core/history.ts'
import type { DbLayer, LayerAttrs } from '#database/core/layer.ts'
import type { DbObject } from '#database/core/object.ts'
import {
  type BlockDefinition,
  definitionOf,
  isParametric,
  ownsBlock,
  type ParametricEntity,
} from '#database/core/parametric.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { localTypeName, storedTypeName } from '#database/core/typeNames.ts'
import type { DbTransactionPayload } from '#database/api/batchWriters.ts'
import { reverseArcAndEllipseArcIsSweep } from '#database/wire/records.ts'
import { IDENTITY, showChanges } from './changes.ts'

/**
 * The misspelt method is optional, so it is called only on entities that have it.
 */
type Linked = DbEntity & { updateRelationShipAtrerClone?(map: ReadonlyMap<DbEntity, DbEntity>): void }

/**
 * Tells a bare identifier from a record, so that `getPayload` looks the object up instead of
 * parsing the text as JSON.
 */
const isDestroyPayload = (item: { action: Action; payload: unknown }): item is { action: 'destroy'; payload: string } =>
  item.action === 'destroy' && typeof item.payload === 'string'

const nameOf = (object: DbObject): string => object.attrs.name ?? ''

/** Several of these may show one unnamed block. */
const references = new Set<string>([
  ObjectNameEnum.BlockReference,
  ObjectNameEnum.Frame,
  ObjectNameEnum.ExternalReference,
])

/** Blocks that an entity generated for itself; named ones belong to the drawing. */
function ownBlock(entity: DbObject): BlockDefinition | undefined {
  // Callers get undefined both without a definition and with a named one, and leave the block
  // alone in either case.
  const block = definitionOf(entity)
  return block?.attrs.anonymous ? block : undefined
}

/**
 * The change set of one command: what it creates, changes and deletes, with everything that follows from that. Nothing
 * leaves before the commit.
 */
export class DbTransaction {
  /**
   * Holds the objects themselves, by `cid`: queueing one twice leaves one entry, and changes made
   * to it after that still count.
   */
  readonly createItems = new Map<string, DbObject>()
  /**
   * Keyed by `cid`, or by `id` for an object that has no `cid`.
   */
  readonly updateItems = new Map<string, DbObject>()
  readonly destroyItems = new Map<string, DbObject>()
  /** Objects queued for deletion by identifier, for whoever reads their attributes afterwards. */
  readonly operateItems = new Map<string, DbObject>()
  /**
   * Layers queued by this command, so that several entities that need the same missing layer share
   * one.
   */
  readonly layerNameMap = new Map<string, DbLayer>()
  /** Entities that the command replaced or copied. */
  readonly oldNewEntityMap = new Map<DbEntity, { entity: DbEntity; isReplace: boolean }>()
  /** Groups that may lose a member. */
  readonly changedGroups = new Set<DbObject>()
  /**
   * Handed unchanged to linked entities in `updateConnectRelationship`.
   */
  readonly cloneEntitiesMap = new Map<DbEntity, DbEntity>()
  /**
   * Overrides the count in `judgeIsDirection` once it is set, also when it is false.
   */
  isDirection?: boolean

  constructor(
    readonly drawing: DbDrawing,
    readonly models: readonly DbObject[] = [],
  ) {
    // `preCommit` takes deleted members only out of groups that were noted, here or later, so the
    // models a command starts from are gone through before it touches them.
    this.noteGroups(models)
  }

  private noteGroups(models: Iterable<DbObject>): void {
    for (const model of models)
      for (const group of this.drawing.getEntityParentGroups(model)) this.changedGroups.add(group)
  }

  /**
   * A parent that is set already is kept; an empty one becomes the drawing. The object is only
   * queued here, so callers commit it to the drawing themselves where it has to be found there.
   */
  private create<T extends DbObject>(object: T): T {
    if (!object.attrs.parent_id) object.setParentId(this.drawing.id as string, true)
    this.createItems.set(object.cid, object)
    return object
  }

  // ----- creating -----

  newEntity<T extends DbObject = DbEntity>(typeName: string, attrs: ObjectAttrs): T {
    return this.newEntityByDbModel(this.drawing.createNormalEntity<T>(typeName, attrs))
  }

  newEntityByDbModel<T extends DbObject>(entity: T): T {
    const { drawing } = this
    if (!drawing.hasObject(entity.cid)) drawing.commitObject(entity)
    entity.status = 'normal'
    // The defaults are tried on a copy, and the entity is written to only if its parent or layer
    // comes out different.
    const record = { ...entity.attrs }
    this.setNewEntityDefaultAttrs(record, drawing)
    // Without the key the comparison below finds a difference, so an object that isn't an entity
    // loses a `layerId` that came along.
    if (!(entity instanceof DbEntity)) delete record.layerId
    if (record.parent_id !== entity.attrs.parent_id || record.layerId !== entity.attrs.layerId)
      entity.replaceAttrs(record, true)
    return this.handleNewEntity(entity)
  }

  /**
   * Map order is insertion order, so an entity queued here for the first time stands before its
   * children and its generated block.
   */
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
    // An empty parent counts as a missing one. With a sheet active and no active viewport, an
    // entity under the drawing moves to the sheet, while one whose parent is a block keeps it.
    attrs.parent_id ||= drawing.id
    const layout = drawing.activeLayout
    if (layout && !layout.activeViewport && attrs.parent_id === drawing.id) attrs.parent_id = layout.id
  }

  setNewEntityLayer(entity: DbObject): void {
    if (!(entity instanceof DbEntity)) return
    const { layerId } = entity.attrs
    // Only a missing `layerId` or a cid has to be settled; any other value stands.
    if (layerId && !isCid(layerId)) return
    let { layer } = entity
    // The layer may have no stored identifier yet, and then has to be found or queued in this same
    // commit, or the entity would refer to nothing.
    if (layer && !isId(layer.id)) layer = this.newLayerByModel(layer) ?? layer
    const named = layerId || layer?.selId
    if (named && named !== layerId) entity.replaceAttrs({ ...entity.attrs, layerId: named }, true)
    if (!named) {
      // Neither the entity nor its layer object names a layer. Without a default layer in the
      // drawing the entity stays without one.
      const fallback = this.drawing.defaultLayer?.selId
      if (fallback)
        entity.updateAttrs((draft) => {
          draft.layerId = fallback
        })
    }
  }

  createChildEntity(entity: DbEntity): void {
    const children = entity.childEntities()
    if (!children.length) return
    this.drawing.commitObject(entity)
    for (const child of children) {
      // The parent is written only where it differs, so children that already point at their owner
      // aren't touched.
      if (child.attrs.parent_id !== entity.selId) child.setParentId(entity.selId, true)
      this.setNewEntityLayer(child)
      this.createCustomAnonymousBlock(child)
      this.create(child)
      this.drawing.commitObject(child)
    }
  }

  /** Queues the block that an entity has generated for itself, with its content. */
  createCustomAnonymousBlock(entity: DbObject): void {
    const block = ownBlock(entity)
    // A block that has its identifier is stored already; `updateCustomAnonymousBlock` takes care
    // of that one.
    if (!block || isId(block.id)) return
    // An entity that already refers to a definition, by either key, keeps that reference.
    if (!entity.attrs.extractId && !entity.attrs.symbolId)
      entity.updateAttrs((draft) => {
        draft.extractId = block.selId
      })
    this.drawing.commitObject(block)
    this.create(block)
    // Inner entities may have generated blocks and children themselves, so this goes down through
    // both methods until there are none left.
    for (const inner of block.entities()) {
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
    // Comes by way of `updateEntity` and once more from `preCommit`, so it has to be cheap and
    // harmless when nothing is left to do.
    if (!ownsBlock(entity)) return
    const block = this.drawing.getObject(entity.attrs.extractId) as BlockDefinition | undefined
    // Nothing is found under `extractId`, so the block is queued as for a new entity.
    if (!block) {
      this.createCustomAnonymousBlock(entity)
      return
    }
    const owner = entity as unknown as ParametricEntity
    // Without the flag the content is current. Going on regardless would replace every inner
    // entity each time the owner is updated.
    if (!block.attrs.anonymous || !owner.needUpdateAnonymous) return
    // The old content has to be dropped while the block still lists it, before `setChildEntities`
    // puts the new one in.
    for (const old of block.entities()) this.dropBlockEntity(old)
    const content = owner.getAnonymousBlockEntities(block)
    block.setChildEntities(content)
    for (const inner of content) {
      if (inner.attrs.parent_id !== block.selId) inner.setParentId(block.selId, true)
      this.drawing.commitObject(inner)
      this.setNewEntityLayer(inner)
      this.createChildEntity(inner)
      this.createCustomAnonymousBlock(inner)
      this.create(inner)
    }
    // Cleared at the end, so that the next call leaves the block alone until something sets the
    // flag again.
    owner.needUpdateAnonymous = false
  }

  /**
   * Withdraws the creation of a generated block and its content, so that `newEntityByDbModel` can
   * queue the entity with a fresh one. Nothing is queued for deletion here.
   */
  removeCustomEntityExtract(customEntity: DbEntity): void {
    const block = ownBlock(customEntity)
    if (!block) return
    // Read before the block is forgotten, since the creations of the content are withdrawn
    // afterwards.
    const content = block.entities()
    this.drawing.dataStore.forget(block)
    ;(customEntity as ParametricEntity).deleteAnonymousBlock?.()
    for (const inner of content) this.createItems.delete(inner.cid)
    this.createItems.delete(block.cid)
  }

  /** The block of a deleted entity goes with it, unless the content is shared under a name. */
  private deleteCustomAnonymousBlock(entity: DbEntity): void {
    // A reference leaves its unnamed block in place, because another reference may still show it.
    const block = references.has(entity.typeName) ? undefined : ownBlock(entity)
    if (!block) return
    for (const inner of block.entities()) this.dropBlockEntity(inner)
    this.drop(block)
  }

  /**
   * This and `deleteCustomAnonymousBlock` call each other, so nested blocks are emptied from the
   * inside: first the block of an inner entity, then its children, then the entity.
   */
  private dropBlockEntity(inner: DbEntity): void {
    this.deleteCustomAnonymousBlock(inner)
    for (const child of inner.childEntities()) this.drop(child)
    this.drop(inner)
  }

  private drop(object: DbObject): void {
    // An object with a stored identifier needs a deletion. One without it has only its creation
    // withdrawn, so nothing about it is sent.
    if (isId(object.id)) this.queueDestroy(object)
    else this.createItems.delete(object.cid)
  }

  newExtractByModel<T extends DbObject & { entities(): DbEntity[] }>(extract: T, skip?: boolean): T {
    this.drawing.commitObject(extract)
    this.create(extract)
    for (const inner of extract.entities()) {
      // Each inner entity is put under the definition's `cid`, whatever parent it had before.
      inner.setParentId(extract.cid, skip)
      this.drawing.commitObject(inner)
      this.create(inner)
      this.createChildEntity(inner)
      this.createCustomAnonymousBlock(inner)
    }
    return extract
  }

  newLayer(attrs: LayerAttrs, checkName = true): DbLayer | null {
    // Null means that the drawing has the name already. A layer that is only queued under that
    // name is handed back instead, with or without the check, so asking twice gives the same
    // layer.
    if (checkName && this.drawing.layers.some((l) => l.name === attrs.name)) return null
    const queued = [...this.createItems.values()].find(
      (o) => o.typeName === ObjectNameEnum.Layer && nameOf(o) === attrs.name,
    )
    if (queued) return queued as DbLayer
    return this.queueLayer(this.drawing.createLayer(attrs, false))
  }

  private queueLayer(layer: DbLayer): DbLayer {
    // Noted by name, so that `newLayerByModel` finds it when the next entity needs the same layer.
    this.layerNameMap.set(layer.name, layer)
    return this.create(layer)
  }

  /** A layer that has an identifier or gets one with this commit. */
  newLayerByModel(layer: DbLayer): DbLayer {
    const { drawing } = this
    if (layer.id) {
      // A stored layer of this drawing is used as it is. One that is stored but not in the list
      // goes on to the search by name.
      if (isId(layer.id) && drawing.layers.includes(layer)) return layer
      if (!isId(layer.id)) {
        // Both identifiers are left out, so the new layer doesn't take over those of the one it is
        // made from.
        const { id: _id, cid: _cid, ...attrs } = layer.attrs
        const made = this.newLayer(attrs as LayerAttrs)
        // Null says that the name is taken, and the search by name below decides which layer is
        // meant.
        if (made) {
          drawing.addLayer(made)
          return made
        }
      }
    }
    // What this command has queued under the name comes before the layers of the drawing.
    const chosen = this.layerNameMap.get(layer.name)
    if (chosen) return chosen
    const own = drawing.drawingLayers.find((l) => l.name === layer.name)
    // No layer of the drawing has this name, so the given object itself is queued.
    if (!own) return this.queueLayer(layer)
    if (own.id) return own
    // Of two layers with one name, the one that has an identifier is preferred; only without such
    // a one is the drawing's own queued.
    return drawing.layers.find((l) => l.name === layer.name && l.id) ?? this.queueLayer(own)
  }

  /** Nothing when the name is taken; names of referenced drawings don't count. */
  private newNamed(typeName: string, table: DbObject[], attrs: ObjectAttrs): DbObject | null {
    // Without a manager for references nothing counts as foreign, and every equal name is a clash.
    const foreign = this.drawing.externalReferenceManager?.externalReferenceDrawing
    if (table.some((o) => o.attrs.name === attrs.name && !foreign?.has(o.attrs.parent_id ?? ''))) return null
    return this.newTableObject(typeName, attrs)
  }

  private newTableObject<T extends DbObject = DbObject>(typeName: string, attrs: ObjectAttrs): T {
    // A parent in `attrs` wins over the drawing; if it is there but empty, `create` fills in the
    // drawing.
    return this.create(this.drawing.createObject<T>(typeName, { parent_id: this.drawing.id, ...attrs }))
  }

  newPlotSetting(attrs: ObjectAttrs): DbObject | null {
    return this.newNamed(ObjectNameEnum.PlotSetting, this.drawing.plotSettings, attrs)
  }
  newMLeaderStyle(attrs: ObjectAttrs): DbObject | null {
    return this.newNamed(ObjectNameEnum.MLeaderStyle, this.drawing.mLeaderStyles, attrs)
  }
  /**
   * Names aren't checked here, nor for the kinds below, so keeping them distinct is up to the
   * caller.
   */
  newUDO<T extends DbObject = DbObject>(typeName: string, attrs: ObjectAttrs): T {
    return this.newTableObject<T>(typeName, attrs)
  }
  newTextStyle(attrs: ObjectAttrs, isAddToDrawing = false): DbObject {
    const style = this.newTableObject(ObjectNameEnum.TextStyle, attrs)
    // The style is in the drawing's list at once, before the commit, only when this is asked for.
    if (isAddToDrawing) this.drawing.textStyles.push(style)
    return style
  }
  newDimensionStyle(attrs: ObjectAttrs): DbObject {
    return this.newTableObject(ObjectNameEnum.DimensionStyle, attrs)
  }
  newDimAssoc(attrs: ObjectAttrs): DbObject {
    return this.newTableObject(ObjectNameEnum.DimAssoc, attrs)
  }
  newGroup(attrs: ObjectAttrs): DbObject {
    return this.newTableObject(ObjectNameEnum.Group, attrs)
  }
  newLayerGroup(attrs: ObjectAttrs): DbObject {
    // A layer group without a parent goes under `layerParent`, not directly under the drawing.
    return this.newTableObject(ObjectNameEnum.LayerGroup, {
      ...attrs,
      parent_id: attrs.parent_id ?? this.drawing.layerParent,
    })
  }
  newLayout(name: string): DbObject {
    return this.newTableObject(ObjectNameEnum.Layout, { name })
  }
  newHatchPattern(attrs: ObjectAttrs): DbObject {
    return this.newTableObject(ObjectNameEnum.HatchPattern, attrs)
  }

  // ----- changing -----

  updateEntity(entity: DbObject): void {
    const key = entity.cid || (entity.id as string)
    // A queued creation already holds the object with its latest attributes, and a deleted object
    // has nothing left to update.
    if (this.destroyItems.has(key) || entity.isDestroyed() || this.createItems.has(key)) return
    for (const child of entity instanceof DbEntity ? entity.childEntities() : []) {
      // Stored children are updated along with their owner. Those added since the last commit have
      // no identifier to update by, so they are created.
      if (isId(child.id)) {
        this.updateCustomAnonymousBlock(child)
        this.updateItems.set(child.cid, child)
      } else {
        if (child.attrs.parent_id !== entity.selId) child.setParentId(entity.selId, true)
        this.drawing.commitObject(child)
        this.create(child)
      }
    }
    this.updateCustomAnonymousBlock(entity)
    this.updateItems.set(key, entity)
  }

  /**
   * This and the methods below all take the way of `updateEntity`, with its guards against created
   * and deleted objects.
   */
  updateLayer(layer: DbObject): void {
    this.updateEntity(layer)
  }
  updateLayerGroup(group: DbObject): void {
    this.updateEntity(group)
  }
  updateUDO(udo: DbObject): void {
    this.updateEntity(udo)
  }
  updateTextStyle(style: DbObject): void {
    this.updateEntity(style)
  }
  updateDimensionStyle(style: DbObject): void {
    this.updateEntity(style)
  }
  updateMLeaderStyle(style: DbObject): void {
    this.updateEntity(style)
  }
  updateExtract(extract: DbObject): void {
    this.updateEntity(extract)
  }

  // ----- deleting -----

  private queueDestroy(object: DbObject): void {
    // Marked first: from here on `updateEntity` turns the object away, so no later step can queue
    // an update for it.
    object.isDestroyed(true)
    this.updateItems.delete(object.cid)
    this.destroyItems.set(object.cid, object)
    if (object.id) this.operateItems.set(object.id, object)
  }

  destroyEntity(entity: DbObject | null | undefined): void {
    if (!entity) return
    // The mark and the withdrawn creation also hold for an object that was never stored and leaves
    // the method early.
    entity.isDestroyed(true)
    this.createItems.delete(entity.cid)
    this.updateItems.delete(entity.cid)
    // Queued before, so its groups, block and children aren't gone through again.
    if (this.destroyItems.has(entity.cid)) return
    // What no commit has captured yet is gone with its creation.
    if (!entity.id && !entity.originAttrs) return
    // Lets `preCommit` take the entity out of groups that the constructor was not told about.
    this.noteGroups([entity])
    this.queueDestroy(entity)
    if (!(entity instanceof DbEntity)) {
      this.dropContent(entity)
      return
    }
    this.deleteCustomAnonymousBlock(entity)
    for (const child of entity.childEntities()) {
      // Children are queued directly and not through `destroyEntity`, as they go with their owner.
      this.queueDestroy(child)
      this.drawing.commitObject(child)
    }
  }

  /** Without its sheet or definition an entity would turn up in model space. The members of a group live on. */
  private dropContent(owner: DbObject & { entities?(): DbEntity[]; sortentsTable?: DbObject }): void {
    // The list is copied, since dropping may change it. Only entities whose parent is this owner
    // go, which is what spares the members of a group.
    for (const inner of [...(owner.entities?.() ?? [])]) if (inner.parentId === owner.selId) this.dropBlockEntity(inner)
    if (owner.sortentsTable) this.drop(owner.sortentsTable)
  }

  destroyLayerGroup(group: DbObject): void {
    this.destroyEntity(group)
  }
  destroyMLeaderStyle(style: DbObject, _styleId?: string): void {
    this.destroyEntity(style)
  }

  // ----- what follows from the changes -----

  cloneEntityGroup(source: DbEntity, copy: DbEntity): void {
    // Only notes the pair; the new group is made in `handleGroups`, when the other copies are
    // known too.
    this.oldNewEntityMap.set(source, { entity: copy, isReplace: false })
  }

  /**
   * For models that join after the constructor has run. It has to come before they are changed or
   * deleted.
   */
  addPassiveModelsBeforeOperation(models: Iterable<DbObject>): void {
    this.noteGroups(models)
  }

  /** Lets linked entities follow: pipes and what sits on them, frames and their letters. */
  updateConnectedModels(): void {
    // All three lists are taken before the first pass, so what one pass queues isn't visited again
    // by the next.
    const passes = [this.destroyItems, this.updateItems, this.createItems].map((map) => [...map.values()])
    const createModels = passes[2].filter((o) => o instanceof DbEntity)
    for (const models of passes) this.updateConnectRelationship(models, createModels)
  }

  updateConnectRelationship(models: Iterable<DbObject>, createModels?: DbEntity[]): void {
    const entities = [...models].filter((o) => o instanceof DbEntity) as Linked[]
    // Entities that this pass or the queued creations already hold, and whose blocks may therefore
    // be queued.
    const known = new Set<DbObject>([...entities, ...(createModels ?? [])])
    for (const entity of entities) {
      entity.updateRelationShipAtrerClone?.(this.cloneEntitiesMap)
      const links = entity.updateConnectRelationship?.(entities, this.oldNewEntityMap, createModels)
      if (!links) continue
      const creations = new Set(links.creatItems)
      const updates = new Set(links.updateItems)
      for (const object of links.updateItems)
        if (isParametric(object) && !object.id) {
          // A parametric object without an identifier can't be updated, so it moves over to the
          // creations.
          updates.delete(object)
          creations.add(object)
        }
      for (const object of creations) {
        // Its block may be queued with content from before the links were followed, so that is
        // withdrawn before the entity is queued anew.
        if (isParametric(object) && known.has(object)) this.removeCustomEntityExtract(object)
        this.newEntityByDbModel(object)
      }
      for (const object of links.destroyItems) this.destroyEntity(object)
      // Updates come last, so `updateEntity` can skip whatever was just created or deleted.
      for (const object of updates) this.updateEntity(object)
    }
  }

  /** Entities that refer to changed ones, and are not changed themselves, give up their links. */
  disconnectRefModel(): void {
    for (const map of [this.destroyItems, this.updateItems]) {
      // The list is fixed before the links are followed, since `updateEntity` adds to the very map
      // it is read from.
      const changed = [...map.values()].filter((o) => o instanceof DbEntity)
      for (const entity of changed)
        for (const linked of entity.updateRefEntities(changed))
          if (!this.updateItems.has(linked.cid)) this.updateEntity(linked)
    }
  }

  // ----- at the commit -----

  /** Replaced members stay in their groups; copies of members make a group of their own. */
  handleGroups(): void {
    const { drawing } = this
    const replaced = new Map<DbObject, string[]>()
    const copies = new Map<DbObject, string[]>()
    for (const [old, { entity, isReplace }] of this.oldNewEntityMap)
      for (const group of drawing.getEntityParentGroups(old)) {
        if (isReplace) {
          // When several members of a group are replaced, each starts from the list left by the
          // one before. With [a, b], a becoming x gives [b, x], and b becoming y then gives [x,
          // y].
          const ids = replaced.get(group) ?? (group.attrs.ids as string[])
          replaced.set(group, [...ids.filter((id) => id !== old.id && id !== old.cid), entity.cid])
        } else copies.set(group, [...(copies.get(group) ?? []), entity.cid])
      }
    for (const [group, ids] of replaced) {
      group.updateAttrs((draft) => {
        draft.ids = ids
      })
      // Written after all pairs are through, so a group is updated once with its final list.
      this.updateEntity(group)
    }
    // Copies whose originals share a group end up together in one new group, which has no name.
    for (const ids of copies.values()) this.newGroup({ ids, name: '', description: '', parent_id: drawing.id })
    // Emptied, so that a second call doesn't make the same groups again.
    this.oldNewEntityMap.clear()
  }

  preCommit(_commandName = ''): void {
    const { drawing } = this
    // Followers run first, because they may queue more objects, which the steps below must still
    // see.
    for (const follow of drawing.followers) follow(this)
    // Commands go on changing what they have queued.
    for (const map of [this.createItems, this.updateItems])
      for (const object of [...map.values()]) this.updateCustomAnonymousBlock(object)
    // Replaced members have to be in their groups before the deleted ones are taken out, or a
    // group whose members were all replaced would look empty.
    this.handleGroups()
    if (this.destroyItems.size)
      for (const group of this.changedGroups) {
        if (group.isDestroyed()) continue
        const before = group.attrs.ids as string[]
        const ids = before.flatMap((id) => {
          // A new member may be known only to the queued creations.
          const member = drawing.getObject(id) ?? this.createItems.get(id)
          // Identifiers that lead to no object are dropped as well. Those that stay are written as
          // `id` where there is one, otherwise as `cid`.
          return member && !this.destroyItems.has(member.cid) ? [member.id ?? member.cid] : []
        })
        // With three members and one deleted, two are left and the group is updated; with all
        // three deleted the group goes too. An equal number means that nobody has left, and the
        // group stays as it is.
        if (!ids.length) this.destroyEntity(group)
        else if (ids.length !== before.length) {
          group.updateAttrs((draft) => {
            draft.ids = ids
          })
          this.updateEntity(group)
        }
      }
    // What a group has cached may rest on members that have changed, so it is cleared even if the
    // group itself isn't updated.
    for (const object of this.updateItems.values())
      for (const group of drawing.getEntityParentGroups(object)) group.clearCaches()
  }

  /** The drawing remembers where its title block stands. */
  flowFrameUpdateDrawingTemplate(): void {
    const moved = new Set(['position', 'sx', 'sy'])
    for (const object of this.updateItems.values()) {
      if (object.typeName !== ObjectNameEnum.Frame || !(object as { isDrawingTemplate?: boolean }).isDrawingTemplate)
        continue
      // Any other change to the frame leaves the drawing's template values alone.
      if (!object.changedKeys.some((key) => moved.has(key))) continue
      const { position, sx, sy } = object.attrs
      this.drawing.updateAttrs((draft) => {
        draft.templatePos = { x: position.x, y: position.y }
        draft.templateSx = sx
        draft.templateSy = sy
      })
      this.updateEntity(this.drawing)
      // The first such frame decides. Stopping here also ends the walk through `updateItems`,
      // which the line above may just have added to.
      return
    }
  }

  /** A creation wins over an update and a deletion, a deletion over an update. */
  handleActionItemsClash(): void {
    // An object that is in all three maps ends up in `createItems` alone.
    for (const key of this.createItems.keys()) {
      this.updateItems.delete(key)
      this.destroyItems.delete(key)
    }
    for (const key of this.destroyItems.keys()) this.updateItems.delete(key)
  }

  getPayload(item: { action: Action; payload: string | ObjectAttrs }): ObjectAttrs | undefined {
    // A deletion carries no attributes, so they come from the object: from the drawing, or from
    // `operateItems` if the drawing no longer finds it. Undefined if neither does.
    if (isDestroyPayload(item))
      return (this.drawing.getObject(item.payload) ?? this.operateItems.get(item.payload))?.attrs
    const { payload } = item
    return typeof payload === 'string' ? JSON.parse(payload) : payload
  }

  static getEntitiesNumWithChildren(entities: Iterable<DbObject>): number {
    return countWithChildren(entities)
  }

  /** Whether the commit counts as a large one. */
  judgeIsDirection(): boolean {
    if (this.isDirection !== undefined) return this.isDirection
    const all = [this.createItems, this.updateItems, this.destroyItems].flatMap((map) => [...map.values()])
    // Children count too, and a commit with exactly the limit is not yet a large one.
    return countWithChildren(all) > NORMAL_MAX_SELECT_ENTITY_NUM
  }

  /** Keeps the set of a block that is edited in place in step with what commands do to the drawing meanwhile. */
  syncEditingBlockEntities(actions: readonly ActionItem[], commandName = ''): void {
    const { drawing } = this
    if (!drawing.editingExtractId) return
    // What the command for in-place editing does itself isn't marked as changed by the user.
    const byUser = commandName !== 'EditBlockInPlaceCmd'
    for (const { action, entity } of actions) {
      // Only what lies directly in the drawing matters; content of other blocks or sheets is
      // passed over.
      if (!entity || entity.parent !== drawing) continue
      if (!(entity instanceof DbEntity)) {
        if (action === 'destroy' && !isId(entity.id)) drawing.removeEditingBlockEntity(entity)
        else drawing.addEditingBlockEntity(entity)
        continue
      }
      if (action === 'destroy') {
        drawing.removeEditingBlockEntity(entity)
        continue
      }
      // An update leaves the set as it is and goes straight on to the mark below.
      if (action === 'create') {
        drawing.addEditingBlockEntity(entity)
        drawing.updateEntity(entity)
      }
      if (byUser) entity.updateInRefEdit = true
    }
  }

  // ----- records on their way -----

  static pushEntityMatrixUndoList(action: ActionItem, undoPatches: Patch[]): void {
    const entity = action.entity as DbEntity
    // An entity without a matrix is recorded with the identity, so the undo always has one to set.
    undoPatches.push({
      action: 'update',
      type: EspecialTypeEnum.setEntityMatrix,
      payload: { parent_id: entity.parentId, id: entity.id, array: entity.tfMatrix ?? IDENTITY },
    })
  }

  static handleDestroyCustomBlockUndo(action: ActionItem, undoPatches: Patch[] = []): Patch[] {
    const block = action.entity as BlockDefinition | undefined
    // A named block, or an object that can't list entities, adds nothing. For an anonymous one
    // each inner entity gets a creation of its own, so that the undo brings the content back.
    if (block?.attrs.anonymous && typeof block.entities === 'function')
      for (const inner of block.entities())
        undoPatches.push({ action: 'create', type: inner.typeName, payload: inner.attrs })
    return undoPatches
  }

  static convertTypeNameBeforeBatch(
    typeName: string,
    classes: ClassRegistry = objectClassManager as unknown as ClassRegistry,
  ): string {
    return storedTypeName(typeName, classes)
  }

  static convertTypeNameAfterBatch(
    item: { action: Action; type: string; payload: unknown },
    drawing: DbDrawing,
  ): string {
    const { type, payload } = item
    // The payload may be an identifier, JSON text or a record already; only the first is looked up
    // in the drawing.
    const id = typeof payload === 'string' && isId(payload) ? payload : undefined
    // A deletion has no record to judge the type by, so the object tells it; without one the given
    // type stands.
    if (item.action === 'destroy') return drawing.getObject(id)?.typeName ?? type
    const record = id ? drawing.getObject(id)?.attrs : typeof payload === 'string' ? JSON.parse(payload) : payload
    return (record && localTypeName(drawing, record as ObjectAttrs, type)) ?? type
  }

  /** A colleague's item as an applied change; `entity` is missing when this drawing has no such object. */
  static convertDbTransactionPayloadForSync(item: DbTransactionPayload, drawing: DbDrawing): ActionItem {
    let parsed: unknown = item.payload
    // A record may be JSON inside a JSON string: the first round then gives a string, the second
    // the record. An identifier ends the loop at once, and text that isn't JSON stays as it is.
    for (let depth = 0; depth < 2 && typeof parsed === 'string' && !isId(parsed); depth++) {
      try {
        parsed = JSON.parse(parsed)
      } catch {
        break
      }
    }
    const isRecord = typeof parsed === 'object' && parsed !== null
    const entity = drawing.getObject(isRecord ? (parsed as ObjectAttrs).id : (parsed as string))
    // Without a record the attributes are cloned, so that later changes to the payload don't reach
    // the object. An unknown object leaves just its identifier.
    const payload: ObjectAttrs = isRecord
      ? (parsed as ObjectAttrs)
      : structuredClone(entity?.attrs ?? { id: parsed as string })
    const type = DbTransaction.convertTypeNameAfterBatch({ ...item, payload: isRecord ? payload : parsed }, drawing)
    if (isRecord) {
      // The sender's `cid` must not stay in the record: it gives way to that of the object here,
      // or is removed.
      if (entity) payload.cid = entity.cid
      else delete payload.cid
      // Needs the local type, so it follows the conversion above.
      reverseArcAndEllipseArcIsSweep(payload, type)
    }
    return { action: item.action, payload, type: type || entity?.typeName || '', entity }
  }

  /** Makes the object of an applied change exist and match it. */
  static ensureEntity(drawing: DbDrawing, item: ActionItem): void {
    // Without a type, the part of the identifier before the first colon is looked up, as "7" in
    // "7:x".
    const typeName = item.type || getTypeName(item.payload?.id?.split(':', 1)[0]) || ''
    // The object is stored in the item as well, so whoever holds the item finds it there
    // afterwards.
    item.entity ??= drawing.createObject(typeName, typeof item.payload === 'object' ? item.payload : {})
    const { entity } = item
    // Such an item carries a matrix and no full record; a `reset` with it would replace the
    // attributes of the entity.
    if (item.type === EspecialTypeEnum.setEntityMatrix) return
    if (item.action === 'create' || item.action === 'update') entity.reset(item.payload)
    else if (item.action === 'destroy') entity.isDestroyed(true)
    else {
      console.error('Unhandled operation', item.action)
      // An unknown action is reported, and the entity isn't committed.
      return
    }
    drawing.commitObject(entity)
  }

  /** Applies changes to a drawing that no server hears of, such as a referenced one. */
  static syncEntity(drawing: DbDrawing, actions: readonly ActionItem[]): void {
    showChanges(
      drawing,
      actions.map(({ action, type, payload, entity, oldEntityAttrs }) => {
        const object = entity ?? drawing.getObject(payload.id) ?? drawing.createObject(type, payload)
        // Without attributes from the item, the state before is what the object keeps in
        // `originAttrs`.
        return { action, object, before: oldEntityAttrs ?? object.originAttrs, after: payload }
      }),
    )
  }
}
