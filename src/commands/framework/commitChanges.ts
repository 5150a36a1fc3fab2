import type { CommitResult } from '#database/commit/queue.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ViewHost } from './host.ts'

/**
 * Writes what a command has found out into the drawing: one batch, one step of undo, under the name of the command.
 * The change is on the screen when this returns; the answer of the server comes later, and nobody has to wait for it.
 * When `fill` fails, the models are as they were before.
 */
export function commitChanges(
  { drawing, view }: { drawing: DbDrawing; view: ViewHost },
  name: string,
  models: readonly DbObject[],
  fill: (transaction: BatchRequestTransaction) => void,
): Promise<CommitResult | undefined> {
  const transaction = new BatchRequestTransaction(drawing, view, models)
  const before = models.map((model) => model.attrs)
  try {
    fill(transaction)
  } catch (error) {
    models.forEach((model, i) => {
      model.replaceAttrs(before[i])
      model.isDestroyed(false)
    })
    throw error
  }
  return commitFilled(drawing, name, transaction)
}

/** The same for a transaction that was filled already. */
export function commitFilled(
  drawing: DbDrawing,
  name: string,
  transaction: BatchRequestTransaction,
): Promise<CommitResult | undefined> {
  const { createItems, updateItems, destroyItems, childKeys } = transaction
  if (!createItems.size && !updateItems.size && !destroyItems.size) return Promise.resolve(undefined)
  const created = [...createItems.values()].findLast(
    (object) => object instanceof DbEntity && !childKeys.has(object.cid),
  )
  const result = transaction.commit(name)
  if (created) drawing.selectSet.lastCreate = created.selId
  return result
}

/** What a new entity gets from the drawing: colour, line type and weight. Its layer is the current one. */
export const newEntityAttrs = (drawing: DbDrawing) => ({
  ...drawing.defaultAttrsManager.getDefaultAttrs(),
  parent_id: drawing.id,
})
