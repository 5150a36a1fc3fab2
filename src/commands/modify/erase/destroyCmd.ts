import type { KeyValueStore } from '#common/storage.ts'
import { savaUndoOperationRecord } from '#database/commit/undoRecord.ts'
import type { DbEntity } from '#database/core/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { BaseSelectThenActJig } from '../../framework/selectThenActJig.ts'

interface Erased {
  entities: DbEntity[]
}

/** From so many entities on, what is linked to them is only cut loose. */
const MAX_CONNECTED = 500

export class DestroyJig extends BaseSelectThenActJig<Erased> {
  readonly operation = 'destroy'

  override onPrepare(): void {
    this.maxStage = 1
  }
  override onSelected(entities: DbEntity[]): void {
    this.data = { entities }
    // What is selected already needs no question.
    if (this.initialStage > 0) this.end(this.data)
  }
}

export const filterDestoryEntity = (entities: readonly DbEntity[]): DbEntity[] =>
  entities.filter((entity) => entity.editable && !entity.locked && !entity.isDestroyed())

type WithIcon = DbEntity & { removePointIcon?(): void }

/** Erases the selection, or the entities of the attribute `entityIds`. */
export class DestroyCmd extends BaseCmd<Erased> {
  override initJig(attrs: this['attrs']) {
    if (!attrs.entityIds) return new DestroyJig({ ...attrs, ableToEditLocked: false })
    const entities = (attrs.entityIds as string[]).flatMap((id) => (this.drawing.getObject(id) as DbEntity) ?? [])
    this.erase(entities)
    return undefined
  }

  override onEnd(data?: Erased): void {
    if (data) this.erase(data.entities)
  }

  private erase(found: DbEntity[]): void {
    const { drawing } = this
    const entities = filterDestoryEntity(found) as WithIcon[]
    if (!entities.length) return
    void commitChanges(this, 'DestroyCmd', entities, (transaction) => {
      for (const entity of entities) {
        entity.removePointIcon?.()
        transaction.destroyEntity(entity)
      }
      if (entities.length < MAX_CONNECTED) transaction.updateConnectedModels()
      transaction.disconnectRefModel()
    }).then((done) => {
      if (!done) return
      drawing.events.afterDestroyCmd.dispatch(entities)
      if (this.attrs.entityIds) this.keepRecord()
    })
  }

  /** Whoever erases by identifier may not see what goes; a repair can bring it back later. */
  private keepRecord(): void {
    const { id, operationHistory, options } = this.drawing
    const last = operationHistory.actions.findLast(({ commandName }) => commandName === 'DestroyCmd')
    const store = options.unsentStore as KeyValueStore | undefined
    // A browser without room for it has erased the entities all the same.
    if (last && store) savaUndoOperationRecord(id as string, last.undoPatches, store).catch(() => undefined)
  }
}
