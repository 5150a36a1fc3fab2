/*
 * Adds to the change set of a command the makers of table objects and the passes that complete it
 * before it is sent. Commands fill the lists of creations, updates and deletions; `preparing` then
 * walks them, lets links, followers, late children, blocks and groups add what follows, and yields
 * between the parts. The passes share these lists and `oldNewEntityMap`, which `handleGroups`
 * empties, so whatever reads that map has to run before it. Clashes between the lists are not
 * settled on this path but by `handleActionItemsClash`.
 */
import { isId } from '#common/ids.ts'
import { NORMAL_MAX_SELECT_ENTITY_NUM } from '#common/limits.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { Action } from '#common/protocol/records.ts'
import { isPause, type Parts, toEnd } from '#common/slices.ts'
import { leaveFormerlyCurrent } from '#database/core/drawing/currentMarks.ts'
import { countWithChildren } from '#database/core/objects/capabilities.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { Follower } from '#database/core/drawing/followers.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { dropGoneMembers } from '#database/core/tables/lists.ts'
import * as records from '../records/actionItems.ts'
import { DbChangeSet } from './changeSet.ts'
import { goesOnIn, isJoinedLine } from '../records/joinedLines.ts'
import { OwnPart } from '../records/ownPart.ts'

/**
 * The method is optional and called with `?.`, so an entity that has none is passed over without
 * an error.
 */
type Linked = DbEntity & { updateRelationShipAtrerClone?(map: ReadonlyMap<DbEntity, DbEntity>): void }

/**
 * A deletion carries a bare identifier, while a string in any other record is JSON; this check
 * keeps the two apart.
 */
const isDestroyPayload = (item: { action: Action; payload: unknown }): item is { action: 'destroy'; payload: string } =>
  item.action === 'destroy' && typeof item.payload === 'string'

/** The change set of one command, with everything that follows from its changes. */
export class DbTransaction extends DbChangeSet {
  /** Set before the passes run, in drawings that have any. */
  protected own?: OwnPart
  recalled?: (object: DbObject) => ObjectAttrs | undefined
  isAgain?: boolean
  /**
   * Does nothing until `preparing` has set `own`, and so nothing at all in drawings without
   * followers.
   */
  putRight(object: DbObject): void {
    this.own?.putRight(object)
  }

  // ----- tables -----

  /** Nothing when the name is taken; names of referenced drawings don't count. */
  private newNamed(typeName: string, table: DbObject[], attrs: ObjectAttrs): DbObject | null {
    // Without a manager of references no object counts as foreign, and each one of that name
    // blocks it. An object without `parent_id` is looked up as an empty string.
    const foreign = this.drawing.externalReferenceManager?.externalReferenceDrawing
    if (table.some((o) => o.attrs.name === attrs.name && !foreign?.has(o.attrs.parent_id ?? ''))) return null
    return this.newTableObject(typeName, attrs)
  }

  private newTableObject<T extends DbObject = DbObject>(typeName: string, attrs: ObjectAttrs): T {
    // `attrs` comes last, so a `parent_id` given there wins over the drawing. That holds for an
    // explicit undefined too: leave the key out to get the default.
    return this.create(this.drawing.createObject<T>(typeName, { parent_id: this.drawing.id, ...attrs }))
  }

  newPlotSetting(attrs: ObjectAttrs): DbObject | null {
    return this.newNamed(ObjectNameEnum.PlotSetting, this.drawing.plotSettings, attrs)
  }
  newMLeaderStyle(attrs: ObjectAttrs): DbObject | null {
    return this.newNamed(ObjectNameEnum.MLeaderStyle, this.drawing.mLeaderStyles, attrs)
  }
  newUCS(attrs: ObjectAttrs): DbObject | null {
    return this.newNamed(ObjectNameEnum.Ucs, this.drawing.UCSs, attrs)
  }
  newUDO<T extends DbObject = DbObject>(typeName: string, attrs: ObjectAttrs): T {
    return this.newTableObject<T>(typeName, attrs)
  }
  /**
   * With `isAddToDrawing` the style is in the drawing's list at once, before the commit; otherwise
   * this method leaves that list alone.
   */
  newTextStyle(attrs: ObjectAttrs, isAddToDrawing = false): DbObject {
    const style = this.newTableObject(ObjectNameEnum.TextStyle, attrs)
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
    // The parent is settled here because the general default would be the drawing itself, not the
    // place where its layers are kept.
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

  destroyLayerGroup(group: DbObject): void {
    this.destroyEntity(group)
  }
  destroyMLeaderStyle(style: DbObject, _styleId?: string): void {
    this.destroyEntity(style)
  }

  // ----- what follows from the changes -----

  cloneEntityGroup(source: DbEntity, copy: DbEntity): void {
    // Only a note until `handleGroups` reads it at the commit. The map is keyed by the source, so
    // a second copy of the same source in one transaction replaces the note of the first.
    this.oldNewEntityMap.set(source, { entity: copy, isReplace: false })
  }

  addPassiveModelsBeforeOperation(models: Iterable<DbObject>): void {
    this.noteGroups(models)
  }

  /** For classes of others that carry their links by themselves; ours enter a pass in `drawing.followers`. */
  updateConnectedModels(): void {
    // The lists are copied before the first pass, as the passes queue further objects into the
    // same maps. What they add is therefore not asked for its own links here, nor is it part of
    // `createModels`.
    const passes = [this.destroyItems, this.updateItems, this.createItems].map((map) => [...map.values()])
    const createModels = passes[2].filter((o) => o instanceof DbEntity)
    for (const models of passes) this.updateConnectRelationship(models, createModels)
  }

  updateConnectRelationship(models: Iterable<DbObject>, createModels?: DbEntity[]): void {
    const entities = [...models].filter((o) => o instanceof DbEntity) as Linked[]
    // Built with the first entity that reports links, since many steps have none and the set would
    // hold all entities of the pass.
    let known: Set<DbObject> | undefined
    for (const entity of entities) {
      // Whoever linked the copies already has noted none.
      if (this.cloneEntitiesMap.size) entity.updateRelationShipAtrerClone?.(this.cloneEntitiesMap)
      // Each entity sees the whole pass, the pairs of old and new ones, and the creations, so it
      // can tell whether its partner goes along. Nothing in return means that nothing follows.
      const links = entity.updateConnectRelationship?.(entities, this.oldNewEntityMap, createModels)
      if (!links) continue
      const creations = new Set(links.creatItems)
      const updates = new Set(links.updateItems)
      for (const object of links.updateItems)
        if (isParametric(object) && !object.id) {
          // A parametric object without an identifier isn't stored yet, so an update would have
          // nothing to refer to; it is queued as a creation.
          updates.delete(object)
          creations.add(object)
        }
      known ??= new Set([...entities, ...(createModels ?? [])])
      for (const object of creations) {
        if (isParametric(object) && known.has(object)) this.removeCustomEntityExtract(object)
        this.newEntityByDbModel(object)
      }
      for (const object of links.destroyItems) this.destroyEntity(object)
      for (const object of updates) this.updateEntity(object)
    }
  }

  /** Entities that refer to changed ones, and are not changed themselves, give up their links. */
  disconnectRefModel(): void {
    // Deletions come first, and what they add to the updates is in that map when its turn comes.
    // So an entity that lost its link to a deleted one is asked in the second round for those that
    // refer to it.
    for (const map of [this.destroyItems, this.updateItems]) {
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
    // Both maps gather over all pairs before anything is written, so a group with several replaced
    // members is updated once, with all of them taken into account.
    const replaced = new Map<DbObject, string[]>()
    const copies = new Map<DbObject, string[]>()
    for (const [old, { entity, isReplace }] of this.oldNewEntityMap)
      for (const group of drawing.getEntityParentGroups(old)) {
        if (isReplace) {
          // Starts from the result of the pair before, if there is one; reading the attributes
          // again would bring back members replaced earlier.
          const ids = replaced.get(group) ?? (group.attrs.ids as string[])
          // A group may list a member by either name, so both are taken out. The new member goes
          // to the end: a, b, c with a replaced by x becomes b, c, x.
          replaced.set(group, [...ids.filter((id) => id !== old.id && id !== old.cid), entity.cid])
        } else copies.set(group, [...(copies.get(group) ?? []), entity.cid])
      }
    for (const [group, ids] of replaced) {
      group.updateAttrs((draft) => {
        draft.ids = ids
      })
      this.updateEntity(group)
    }
    // One new group per source group: copies of members of two groups don't end up together.
    for (const ids of copies.values()) this.newGroup({ ids, name: '', description: '', parent_id: drawing.id })
    // Without this a second run would append the replacements and make the groups of copies again.
    this.oldNewEntityMap.clear()
  }

  /** What sees to all that follows from the changes. */
  protected get followers(): Iterable<Follower> {
    // A getter that a subclass can override to run other passes. The check for an empty list in
    // `preparing` asks the drawing, not this getter.
    return this.drawing.followers
  }

  preCommit(_commandName = ''): void {
    // The same parts as in `preparing`, run through without a pause; the name of the command has
    // no effect here.
    toEnd(this.preparing())
  }
  /**
   * The order matters: late children are queued before the passes so that these see them, the
   * passes run before blocks are built so that the content matches the final attributes, and
   * groups come after both.
   */
  protected *preparing(): Parts<void> {
    const { drawing } = this
    // A colleague's change may have come since they were queued.
    for (const object of this.updateItems.values()) object.carryOn()
    if (!drawing.followers.isEmpty) {
      // Commands go on changing what they have queued: texts that they have added since are theirs as well.
      yield* this.eachQueued((object) => this.createLateChildren(object))
      // Made once the late children are in and before any pass has run, since afterwards the lists
      // no longer tell what the command did itself.
      this.own = new OwnPart(this.createItems, this.updateItems, this.destroyItems)
    }
    yield
    this.updateConnectedModels()
    for (const follow of this.followers) {
      yield
      // A follower may do its work at once and return nothing, or return parts that are run here
      // with their own pauses.
      const parts = follow(this)
      if (parts) yield* parts
    }
    yield
    // A line can only go on as another one when something goes and something comes in the same
    // step.
    if (this.destroyItems.size && this.createItems.size) this.keepLines()
    // The passes may have queued more objects or given them children, so the search for late
    // children is repeated along with the renewal of the blocks.
    yield* this.eachQueued((object) => {
      this.createLateChildren(object)
      this.updateCustomAnonymousBlock(object)
    })
    this.handleGroups()
    // Groups can only have lost members when something is deleted; otherwise an empty list spares
    // the walk through them.
    dropGoneMembers(this, this.destroyItems.size ? this.changedGroups : [])
    leaveFormerlyCurrent(this)
    // Runs after the groups have their final members; what a group has cached from an object
    // before its update would no longer hold.
    if (drawing.groups.length)
      for (const object of this.updateItems.values())
        for (const group of drawing.getEntityParentGroups(object)) group.clearCaches()
  }

  /**
   * Each map is copied when its turn comes, because `work` may queue more into it. Updates added
   * during the creations are still visited, while additions to the map being walked are not. The
   * count runs on across both maps, so pauses are spread evenly.
   */
  private *eachQueued(work: (object: DbObject) => void): Parts<void> {
    let done = 0
    for (const map of [this.createItems, this.updateItems])
      for (const object of [...map.values()]) {
        work(object)
        if (isPause(++done)) yield
      }
  }

  /** Lines that a pass has joined and divided elsewhere are the same ones: others may be changing them. */
  private keepLines(): void {
    // Without `own` both lists below stay empty and nothing is joined up.
    const { own } = this
    const madeBy = (action: 'create' | 'destroy', items: ReadonlyMap<string, DbObject>) =>
      [...items.values()].flatMap((object) =>
        isJoinedLine(object) && own?.of(action, object) !== undefined ? object : [],
      )
    const gone = madeBy('destroy', this.destroyItems)
    // The creations are only gathered when there is a deleted line to match them with.
    for (const made of gone.length ? madeBy('create', this.createItems) : []) {
      const at = gone.findIndex((line) => goesOnIn(line, made))
      // Taken out of the list, so that no two new lines can go on as the same old one; the first
      // match wins.
      if (at >= 0) this.goOnAs(gone.splice(at, 1)[0], made)
    }
  }

  /** The drawing remembers where its title block stands. */
  flowFrameUpdateDrawingTemplate(): void {
    const moved = new Set(['position', 'sx', 'sy'])
    for (const object of this.updateItems.values()) {
      // Other frames may be moved freely; just the one marked as the template is followed.
      if (object.typeName !== ObjectNameEnum.Frame || !(object as { isDrawingTemplate?: boolean }).isDrawingTemplate)
        continue
      if (!object.changedKeys.some((key) => moved.has(key))) continue
      const { position, sx, sy } = object.attrs
      // Position and both scales are written together even when one of them changed, and the point
      // is copied so that drawing and frame don't share an object.
      this.drawing.updateAttrs((draft) => {
        draft.templatePos = { x: position.x, y: position.y }
        draft.templateSx = sx
        draft.templateSy = sy
      })
      // Adds to the map being walked, which is harmless only because the method returns at once.
      // Just the first template that has moved is taken.
      this.updateEntity(this.drawing)
      return
    }
  }

  /** A creation wins over an update and a deletion, a deletion over an update. */
  handleActionItemsClash(): void {
    // Creations go first: a key that stands in all three lists is left as a creation alone, and
    // the second loop no longer meets it.
    for (const key of this.createItems.keys()) {
      this.updateItems.delete(key)
      this.destroyItems.delete(key)
    }
    for (const key of this.destroyItems.keys()) this.updateItems.delete(key)
  }

  /**
   * For a deletion the attributes come from the object itself, looked up in the drawing and then
   * among the operated items in case it has left the drawing. The result is undefined when neither
   * knows it.
   */
  getPayload(item: { action: Action; payload: string | ObjectAttrs }): ObjectAttrs | undefined {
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
    // A value set beforehand decides, also when it is false. Otherwise objects count with their
    // children, and exactly the limit is not yet large.
    if (this.isDirection !== undefined) return this.isDirection
    const all = [this.createItems, this.updateItems, this.destroyItems].flatMap((map) => [...map.values()])
    return countWithChildren(all) > NORMAL_MAX_SELECT_ENTITY_NUM
  }

  /** Keeps the set of a block that is edited in place in step with what commands do to the drawing meanwhile. */
  syncEditingBlockEntities(actions: readonly ActionItem[], commandName = ''): void {
    const { drawing } = this
    if (!drawing.editingBlockRef) return
    const byUser = commandName !== 'EditBlockInPlaceCmd'
    for (const { action, entity } of actions) {
      // Only what lies directly in the drawing or in the space of the edited block belongs to the
      // set; children of other objects come along with their parent.
      if (!entity || (entity.parent !== drawing && entity.parent !== drawing.blockEditing.space)) continue
      if (!(entity instanceof DbEntity)) {
        if (action === 'destroy' && !isId(entity.id)) drawing.removeEditingBlockEntity(entity)
        else drawing.addEditingBlockEntity(entity)
        continue
      }
      if (action === 'destroy') {
        drawing.removeEditingBlockEntity(entity)
        continue
      }
      if (action === 'create') {
        drawing.addEditingBlockEntity(entity)
        // A new entity is entered and refreshed; an update gets neither and only receives the mark
        // below.
        drawing.updateEntity(entity)
      }
      // Opening or closing the edit runs through here as well under its own command name, and must
      // not mark entities as changed by the user.
      if (byUser) entity.updateInRefEdit = true
    }
  }

  // ----- records on their way -----

  static readonly pushEntityMatrixUndoList = records.pushEntityMatrixUndoList
  static readonly handleDestroyCustomBlockUndo = records.handleDestroyCustomBlockUndo
  static readonly convertTypeNameBeforeBatch = records.convertTypeNameBeforeBatch
  static readonly convertTypeNameAfterBatch = records.convertTypeNameAfterBatch
  static readonly convertDbTransactionPayloadForSync = records.convertDbTransactionPayloadForSync
  static readonly ensureEntity = records.ensureEntity
  static readonly syncEntity = records.syncEntity
}
