import type { KeyValueStore } from '#common/page/storage.ts'
import { savaUndoOperationRecord } from '#database/commit/undoRecord.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { SelectionJig } from '../../framework/stages/selectThenActJig.ts'
import { eraseEntities } from './eraseEntities.ts'

export class DestroyJig extends SelectionJig {
  readonly operation = 'destroy'
}

/** Erases the selection, or the entities of the attribute `entityIds`. */
export class DestroyCmd extends BaseCmd<{ entities: DbEntity[] }> {
  override initJig(attrs: this['attrs']) {
    if (!attrs.entityIds) return new DestroyJig({ ...attrs, ableToEditLocked: false })
    void this.eraseByIds(attrs.entityIds)
    return undefined
  }

  override onEnd(data?: { entities: DbEntity[] }): void {
    if (data) void eraseEntities(this, 'DestroyCmd', data.entities)
  }

  /** Whoever erases by identifier may not see what goes; a repair can bring it back later. */
  private async eraseByIds(ids: readonly string[]): Promise<void> {
    const { drawing } = this
    const entities = ids.flatMap((id) => (drawing.getObject(id) as DbEntity | undefined) ?? [])
    if (!(await eraseEntities(this, 'DestroyCmd', entities))) return
    const { id, operationHistory, options } = drawing
    const last = operationHistory.actions.findLast(({ commandName }) => commandName === 'DestroyCmd')
    const store = options.unsentStore as KeyValueStore | undefined
    // A browser without room for it has erased the entities all the same.
    if (last && store) savaUndoOperationRecord(id as string, last.undoPatches, store).catch(() => undefined)
  }
}
