import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import type { DbDrawing } from './drawing.ts'
import { DbEntity } from '../objects/entity.ts'
import type { DbObject } from '../objects/object.ts'

/** Whoever edits the block: it alone can end that. */
export interface EditingSession {
  /** Whether something would be lost. */
  readonly isChanged: boolean
  /** The drawing closes: somebody else may have the block. */
  abandon(): void
}

/** The state of a block that is being edited in place. Nothing reaches the server while there is one. */
export class BlockEditing {
  session?: EditingSession
  editingBlockRef?: DbEntity
  /** The symbol reference that the edited reference stands in for. */
  editingOriginBlockRef?: DbEntity
  editingExtractId = ''
  editingExtractMatrix?: MatrixRecord
  readonly entities = new Map<string, DbObject>()
  readonly editable = new Set<DbEntity>()
  readonly deleted = new Map<string, DbObject>()
  readonly added = new Map<string, DbObject>()

  constructor(private readonly drawing: DbDrawing) {}

  private empty(): void {
    for (const list of [this.entities, this.editable, this.deleted, this.added]) list.clear()
  }

  start(blockRef: DbEntity): void {
    this.editingBlockRef = blockRef
    this.editingExtractId = blockRef.attrs.extractId ?? ''
    this.empty()
    this.drawing.events.onStartEditBlock.dispatch()
  }

  stop(): void {
    if (!this.editingBlockRef && !this.editingOriginBlockRef) return
    const edited = this.editingExtractId
    this.editingBlockRef = undefined
    this.editingOriginBlockRef = undefined
    this.editingExtractId = ''
    this.editingExtractMatrix = undefined
    this.empty()
    this.drawing.events.onStopEditBlock.dispatch(edited)
  }

  /** `around` are the blocks in which the entity stands: one may contain itself. */
  private enter(entity: DbEntity, around: readonly string[] = []): void {
    this.editable.add(entity)
    const { extractId, symbolId } = entity.attrs
    const block = extractId || symbolId || ''
    if (entity.typeName !== ObjectNameEnum.BlockReference || around.includes(block)) return
    const inner = (entity as DbEntity & { entities?(): DbEntity[] }).entities?.() ?? []
    for (const child of inner) this.enter(child, [...around, block])
  }

  add(object: DbObject): void {
    this.entities.set(object.cid, object)
    if (object instanceof DbEntity) this.enter(object)
  }

  remove(object: DbObject): void {
    this.entities.delete(object.cid)
    if (object instanceof DbEntity) this.editable.delete(object)
    if (object.typeName !== ObjectNameEnum.Extract) return
    for (const [cid, inner] of this.entities) if (inner.attrs.parent_id === object.cid) this.entities.delete(cid)
  }

  has(entity: DbEntity): boolean {
    return this.editable.has(entity)
  }

  /** Where the edited reference stands: the model or a sheet. What is drawn there meanwhile belongs to the block. */
  get space(): DbObject | undefined {
    return this.editingBlockRef && (this.editingBlockRef.parent ?? this.drawing)
  }

  /** Whether an entity can't be changed now, since it stands outside the block that is edited. What is drawn belongs to it. */
  shuts(entity: DbEntity): boolean {
    if (!this.editingBlockRef || entity.status !== 'normal' || !entity.originAttrs) return false
    const { parent } = entity
    return parent instanceof DbEntity ? this.shuts(parent) : !this.editable.has(entity)
  }
}
