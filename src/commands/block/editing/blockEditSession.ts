import { isCid, isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { TransportError } from '#database/api/errors.ts'
import { showingContent } from '#database/core/objects/showing.ts'
import type { CommitResult } from '#database/commit/sending/queue.ts'
import { BatchRequestTransaction, queueOf, type RedrawnView } from '#database/commit/requestTransaction.ts'
import type { EditingSession } from '#database/core/drawing/blockEditing.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { keepLinks } from '#database/entities/block/connectedCopies.ts'
import { contentOf } from '#database/entities/block/content.ts'
import { place } from '#database/entities/block/copies.ts'
import { copiesForBlock } from '#database/entities/block/create.ts'
import type { DbBaseExtract, DbExtract } from '#database/entities/block/definition.ts'
import { PreviewImg } from '#database/entities/block/previewImage.ts'
import { type DbBlockReference, isDbFrame } from '#database/entities/block/reference.ts'
import { isDbSymbol } from '#database/entities/symbol/symbol.ts'
import { isDbModelViewport } from '#database/entities/viewport/modelViewport.ts'
import { upsertLayerByAttrs } from '#database/layers/layers.ts'
import { fillInsertions, firstValues, valuesIn } from '../firstValues.ts'
import { lockBlock, unlockBlock } from './blockLock.ts'

/** Of commits that take a block apart and put it together again; they are no work of the user. */
const EDIT = 'EditBlockInPlaceCmd'

export interface EditedBlock {
  /** The insertion at whose place the block is edited. */
  reference: DbBlockReference
  /** The insertions inside which it stands, from the outermost on. */
  within?: readonly DbBlockReference[]
  /** The entities of the block that may be changed; all of them without it. */
  only?: ReadonlySet<string>
  /** Of the block that is made of a library symbol, since the library itself stays as it is. */
  name?: string
}

export type EditingState = 'idle' | 'starting' | 'open' | 'saving' | 'leaving'

/** An entity of the block, and what its copy in the drawing looked like at first. */
interface Source {
  entity: DbEntity
  record: ObjectAttrs
}

/**
 * A block that is edited in place: copies of its entities stand in the drawing, and every command changes them as it
 * would any others. Nothing of that leaves this window until `save`, which is one batch and one step of undo.
 *
 *     idle → starting → open → saving → idle
 *                     ↘ idle ↘ leaving → idle
 */
export class BlockEditSession implements EditingSession {
  state: EditingState = 'idle'
  private edited!: EditedBlock
  private definition!: DbBaseExtract
  /** By the identifiers of the copies. */
  private readonly sources = new Map<string, Source>()
  private lockedId?: string
  private endHistory?: () => void
  private unlisten?: () => void

  constructor(
    readonly drawing: DbDrawing,
    readonly view?: RedrawnView,
  ) {}

  /** The one that is open in a drawing. */
  static of(drawing: DbDrawing): BlockEditSession | undefined {
    return drawing.blockEditing.session as BlockEditSession | undefined
  }

  get isChanged(): boolean {
    return this.drawing.operationHistory.actions.some(({ undoPatches }) => undoPatches.some(({ type }) => type))
  }

  /** The definition's entities that have copies now. */
  get workingSet(): DbEntity[] {
    return Array.from(this.sources.values(), ({ entity }) => entity)
  }

  // ----- starting -----

  /** Answers false when the block can't be edited now; the user was told why. */
  async start(edited: EditedBlock): Promise<boolean> {
    const { drawing } = this
    if (this.state !== 'idle' || drawing.blockEditing.session) return false
    this.state = 'starting'
    drawing.blockEditing.session = this
    this.edited = edited
    try {
      await this.lock()
      // Its owner may have erased it while the server was asked.
      if (edited.reference.isDestroyed()) throw new UserError('tips.blockEditError')
      this.definition = edited.reference.extract()
      // A new block is made of what stands in the drawing then, so all of the symbol has to be there.
      if (isDbSymbol(this.definition)) this.edited = { ...edited, only: undefined }
      this.open()
      this.state = 'open'
      this.unlisten = drawing.events.onCompleteCommit.addEventListener(() => this.followDeletion())
      return true
    } catch (error) {
      this.close()
      if (!(error instanceof UserError)) throw error
      tell(error.messageId, error.values, 'warning')
      return false
    }
  }

  /** Colleagues can still take the insertion away, or the whole block by undoing its making. */
  private followDeletion(): void {
    const { reference, within = [] } = this.edited
    if (![reference, ...within, this.definition].some((object) => object.isDestroyed())) return
    tell('tips.block.deletedMeanwhile', undefined, 'warning')
    this.unlisten?.()
  }

  /** All insertions of a block share its lock. That of a symbol, which nobody changes, is the insertion's own. */
  private async lock(): Promise<void> {
    const { reference } = this.edited
    const idNow = () => reference.attrs.extractId || reference.selId
    // What was made just now is on its way to the server.
    if (isCid(idNow())) await queueOf(this.drawing).settle()
    const id = idNow()
    if (isCid(id)) throw new UserError('tips.block.notStoredYet')
    const { status } = await lockBlock(this.drawing, id).catch((error) => {
      if (error instanceof TransportError) throw new UserError('tips.block.offline', undefined, { cause: error })
      throw error
    })
    if (status !== 'success') throw new UserError('tips.blockEditError')
    this.lockedId = id
  }

  /** Where its parts were laid out: colleagues may move the insertion meanwhile. */
  private openedAt?: ReturnType<typeof this.shownAt>

  /** From the block's own frame to where the drawing shows it. */
  private shownAt() {
    const { within = [], reference } = this.edited
    return within.reduceRight(
      (inner, outer) => inner.prepend(outer.getTransformMatrix()),
      reference.getTransformMatrix(),
    )
  }

  private open(): void {
    const { drawing, definition } = this
    const matrix = this.shownAt()
    this.openedAt = matrix.clone()
    const { reference, within = [], only } = this.edited
    const outermost = within[0] ?? reference
    const space = outermost.attrs.parent_id || (drawing.id as string)
    const shown = reference.clone({ retainExtractId: true })
    shown.rewriteRecords((record) => ({ ...record, id: reference.id, parent_id: space }))
    if (within.length) shown.transformBy(matrix.clone().append(reference.getTransformMatrix().inverse()), true)

    drawing.selectSet.reset()
    this.endHistory = drawing.operationHistory.setAside()
    drawing.startEditBlock(shown)
    drawing.blockEditing.editingExtractMatrix = matrix
    const parts = definition.entities().filter((entity) => !only || only.has(entity.selId))
    const copies = this.copiesOf(parts, matrix, space)
    this.commitHere((transaction) => {
      if (isDbSymbol(definition)) this.bringLayers(copies, transaction)
      for (const copy of copies) transaction.newEntityByDbModel(copy)
    })
    for (const [i, entity] of parts.entries()) this.sources.set(copies[i].selId, { entity, record: copies[i].toJSON() })
    this.hide(true)
  }

  private copiesOf(parts: readonly DbEntity[], matrix: Parameters<typeof place>[1], parent: string): DbEntity[] {
    const copies = parts.map((part) => {
      const copy = place(part.clone(), matrix)
      copy.status = 'normal'
      copy.setParentId(parent, true)
      return copy
    })
    keepLinks(parts, copies)
    return copies
  }

  /** Inside a symbol layers go by their names. */
  private bringLayers(copies: readonly DbEntity[], transaction: BatchRequestTransaction): void {
    const layers = isDbSymbol(this.definition) ? this.definition.getSymbolLayerMap() : new Map()
    for (const copy of copies) {
      const { id: _id, cid: _cid, parent_id: _parent, ...attrs } = layers.get(copy.attrs.layerId)?.attrs ?? {}
      const layerId = attrs.name ? upsertLayerByAttrs(transaction, attrs) : this.drawing.zeroLayer?.selId
      copy.replaceAttrs({ ...copy.attrs, layerId }, true)
    }
  }

  /**
   * The copies show in place of the insertion. One that stands in another block, or shows the rest of its own, looks as
   * its block does: then what is edited is missing in the other insertions as well.
   */
  private hide(isHidden: boolean): void {
    const { drawing, definition } = this
    const { reference, within = [], only } = this.edited
    if (!within.length && !only) {
      reference.setCustomDisplay(isHidden ? false : null)
      drawing.updateEntity(reference)
      return
    }
    for (const { entity } of this.sources.values()) entity.setCustomDisplay(isHidden ? false : null)
    contentOf(definition).changed()
    drawing.updateEntity(showingContent(drawing, [definition]))
  }

  /** A commit that stays in this window and is no step. */
  private commitHere(fill: (transaction: BatchRequestTransaction) => void): void {
    const transaction = new BatchRequestTransaction(this.drawing, this.view)
    transaction.isStep = false
    fill(transaction)
    void transaction.commit(EDIT)
  }

  // ----- leaving -----

  /** Gives the drawing back as it was. */
  async discard(): Promise<void> {
    if (this.state !== 'open') return
    this.state = 'leaving'
    const { drawing } = this
    // Layers and styles were changed for the whole drawing. What was drawn goes in any case.
    const isStored = ({ type, payload }: Patch) => Boolean(type) && isId(payload.id)
    for (const { undoPatches } of [...drawing.operationHistory.actions].reverse()) {
      const patches = undoPatches.filter(isStored)
      if (patches.length) await new BatchRequestTransaction(drawing, this.view).commitPatches(patches, EDIT)
    }
    this.takeAway()
    queueOf(drawing).discardLocalObjects()
    this.close()
  }

  /**
   * Writes the changes into the block, for all its insertions. Completes when the server has answered; the drawing shows
   * them at once. Answers nothing when the block stays open, and the user was told why.
   */
  async save(): Promise<CommitResult | undefined> {
    if (this.state !== 'open') return undefined
    if (!this.isChanged) {
      await this.discard()
      return { undoPatches: [], redoPatches: [] }
    }
    this.state = 'saving'
    const { drawing, definition } = this
    // After a broken connection somebody else may have taken the block.
    const isTaken = await lockBlock(drawing, this.lockedId as string).then(
      ({ status }) => status !== 'success',
      () => false,
    )
    if (isTaken) {
      tell('tips.blockEditError', undefined, 'warning')
      this.state = 'open'
      return undefined
    }
    const fill = isDbSymbol(definition) || definition.isDestroyed() ? this.newBlock() : this.changedBlock()
    const tables = this.changedTables()
    const [known, values] = [firstValues(definition), valuesIn(this.parts())]
    this.takeAway()
    const lockedId = this.lockedId as string
    this.lockedId = undefined
    this.close()

    const transaction = new BatchRequestTransaction(drawing, this.view)
    for (const change of tables) change(transaction)
    const block = fill(transaction)
    fillInsertions(transaction, block.selId, values, known)
    // Dimensions on what the block shows follow it there.
    for (const insertion of showingContent(drawing, [definition]))
      if (insertion.attrs.reactorIds?.length) transaction.updateEntity(insertion)
    const result = transaction.commit(EDIT)
    void result.catch(() => undefined).then(() => unlockBlock(drawing, lockedId))
    PreviewImg.updateRefExtractPreImg(block.selId, drawing)
    return result
  }

  /** What stands in the drawing now and belongs to the block. */
  private parts(): DbEntity[] {
    const { blockEditing } = this.drawing
    const isPart = (object: DbObject): object is DbEntity =>
      object instanceof DbEntity && object.parent === blockEditing.space && !object.isDestroyed()
    return [...blockEditing.entities.values()].filter(isPart).filter((entity) => !isDbModelViewport(entity))
  }

  /** In the frame of the block, as what is stored there. */
  private putInside(entity: DbEntity): DbEntity {
    const inside = place(entity, (this.openedAt ?? this.shownAt()).clone().inverse())
    inside.takePlacement?.()
    return inside
  }

  /** What was measured meanwhile names associations that are never stored: in a block a dimension has none. */
  private forgetAssociations(entity: DbEntity): void {
    const { reactorIds, ...rest } = entity.attrs
    const kept = reactorIds?.filter((id) => this.drawing.getObject(id)?.typeName !== ObjectNameEnum.DimAssoc)
    if (!kept || kept.length === reactorIds?.length) return
    entity.replaceAttrs(kept.length ? { ...rest, reactorIds: kept } : rest, true)
  }
  /** The parts in the frame of the block, naming each other. */
  private partsInside(parts: readonly DbEntity[]): DbEntity[] {
    const inside = copiesForBlock(parts).map((part) => {
      const copy = this.putInside(part)
      copy.status = 'temp'
      this.forgetAssociations(copy)
      return copy
    })
    keepLinks(parts, inside)
    return inside
  }

  private changedBlock(): (transaction: BatchRequestTransaction) => DbBaseExtract {
    const { sources, definition } = this
    const parts = this.parts()
    const inside = this.partsInside(parts)
    const left = new Map(sources)
    const written: { made: DbEntity; source?: Source; isSameObject: boolean }[] = []
    const names = new Map<string, string>()
    parts.forEach((part, i) => {
      const source = sources.get(part.selId)
      left.delete(part.selId)
      const isSame = source !== undefined && sameData(part.toJSON(), source.record)
      // Somebody may have given the block other content without a connection. What was changed here comes back then.
      const isThere = source?.entity.id !== undefined && !source.entity.isDestroyed()
      const isSameObject = isThere && (isSame || canTakeRecord(source.entity, part))
      // Others name what is new as well, such as a room the second piece of its wall.
      names.set(inside[i].selId, isSameObject ? source.entity.selId : inside[i].selId)
      if (!isSame) written.push({ made: inside[i], source, isSameObject })
    })
    for (const { made } of written) made.updateRefIds(names)
    return (transaction) => {
      for (const { entity } of left.values()) if (!entity.isDestroyed()) transaction.destroyEntity(entity)
      for (const { made, source, isSameObject } of written) {
        if (source && isSameObject) {
          source.entity.replaceAttrs(this.carriedOver(source, made))
          transaction.updateEntity(source.entity)
          continue
        }
        if (source && !source.entity.isDestroyed()) transaction.destroyEntity(source.entity)
        made.setParentId(definition.selId, true)
        transaction.newEntityByDbModel(made)
      }
      return definition
    }
  }

  /** What the user has changed of an entity. The rest stays exactly as it is, also where others changed it meanwhile. */
  private carriedOver({ entity, record }: Source, made: DbEntity): ObjectAttrs {
    const { id: _id, cid: _cid, ...begun } = record
    const before = this.putInside(this.drawing.createTempEntity(entity.typeName, begun))
    // What a wall shows is built anew for the stored one.
    const isOwn = (key: string) => ownKeys.has(key) || (key === 'extractId' && isParametric(entity))
    const next = changedOnly(entity.attrs, before.attrs, made.attrs, isOwn)
    const [own, its, now] = [entity, before, made].map(({ attrs }) => attrs.customedProps as ObjectAttrs | undefined)
    // A duct still names its elbow when that wasn't opened with it.
    if (own && its && now) next.customedProps = changedOnly(own, its, now)
    return next
  }

  /**
   * A symbol belongs to the library: this insertion gets a block of the drawing in its place. One that was deleted
   * meanwhile comes back among the blocks.
   */
  private newBlock(): (transaction: BatchRequestTransaction) => DbBaseExtract {
    const { drawing } = this
    const { reference, name = this.definition.attrs.name } = this.edited
    const parts = this.parts()
    const inside = this.partsInside(parts)
    const sources = parts.map(({ selId }) => this.sources.get(selId)?.entity)
    return (transaction) => {
      const block = drawing.createExtract<DbExtract>({ name, ...(isDbFrame(reference) && { isTemplate: true }) })
      block.setEntities(inside)
      transaction.newExtractByModel(block)
      if (reference.isDestroyed()) return block
      const { symbolId: _symbol, ...attrs } = reference.attrs
      reference.replaceAttrs({ ...attrs, extractId: block.selId } as typeof reference.attrs)
      transaction.updateEntity(reference)
      for (const [i, source] of sources.entries()) if (source) transaction.heirs.set(source, new Set([inside[i]]))
      return block
    }
  }

  /** Stored layers, styles and settings that were changed meanwhile, as one step from what they were before. */
  private changedTables(): ((transaction: BatchRequestTransaction) => void)[] {
    const { drawing } = this
    const before = new Map<string, Patch>()
    for (const { undoPatches } of drawing.operationHistory.actions)
      for (const patch of undoPatches) {
        const { id } = patch.payload
        if (patch.type && id && isId(id) && !before.has(id)) before.set(id, patch)
      }
    return [...before].map(([id, { type, payload }]) => (transaction) => {
      const object = drawing.getObject(id)
      if (!object || object.isDestroyed()) {
        transaction.destroyEntity(drawing.createTempEntity(type, payload))
        return
      }
      const { attrs } = object
      object.attrs = payload
      object.setAttrsToOrigin()
      object.replaceAttrs(attrs)
      transaction.updateEntity(object)
    })
  }

  private takeAway(): void {
    const { drawing } = this
    drawing.selectSet.reset()
    const drawn = [...drawing.blockEditing.entities.values()].filter((object) => object instanceof DbEntity)
    this.commitHere((transaction) => {
      for (const entity of drawn) if (!isId(entity.id)) transaction.destroyEntity(entity)
    })
    // Their own blocks have never been stored.
    const own = drawing.extracts.filter(({ id, attrs }) => isCid(id) && attrs.anonymous)
    for (const block of own) {
      drawing.removeExtract(block)
      // What is left would count as drawn on its layers.
      for (const object of [...(block as DbBaseExtract).entities(), block]) {
        object.isDestroyed(true)
        drawing.forgetEntity(object)
      }
    }
    this.hide(false)
  }

  /** What was drawn has never left this window, and goes with it. */
  abandon(): void {
    const { lockedId } = this
    this.lockedId = undefined
    if (lockedId) void unlockBlock(this.drawing, lockedId)
  }

  /** On every way out. */
  private close(): void {
    const { drawing, lockedId } = this
    if (drawing.editingBlockRef) drawing.stopEditBlock()
    this.endHistory?.()
    this.endHistory = undefined
    this.unlisten?.()
    this.sources.clear()
    drawing.blockEditing.session = undefined
    this.state = 'idle'
    this.lockedId = undefined
    if (lockedId) void unlockBlock(drawing, lockedId)
  }
}

const ownKeys = new Set(['id', 'cid', 'parent_id'])

/** A record with what differs between two others. */
function changedOnly(
  record: ObjectAttrs,
  before: ObjectAttrs,
  now: ObjectAttrs,
  isLeftOut: (key: string) => boolean = () => false,
): ObjectAttrs {
  const next = { ...record }
  for (const key of new Set([...Object.keys(before), ...Object.keys(now)])) {
    if (isLeftOut(key) || sameData(before[key], now[key])) continue
    if (now[key] === undefined) delete next[key]
    else next[key] = now[key]
  }
  return next
}

/** Whether the stored entity can become what was made of its copy: children are objects of their own. */
const canTakeRecord = (stored: DbEntity, part: DbEntity): boolean =>
  stored.typeName === part.typeName && !stored.childEntities().length && !part.childEntities().length
