/*
 * Filters the entities that were found, removes the rest from the drawing in one step and tells
 * listeners once that is done.
 */
import type { CommitResult } from '#database/commit/sending/queue.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { commitEach } from '../../framework/commitChanges.ts'
import { canErase } from '../../framework/stepSize.ts'

export const filterDestoryEntity = (entities: readonly DbEntity[]): DbEntity[] =>
  entities.filter((entity) => entity.editable && !entity.locked && !entity.isDestroyed())

type WithIcon = DbEntity & { removePointIcon?(): void }

/** Erases what may be erased, in one step under the name of the command. */
export async function eraseEntities(
  cmd: Parameters<typeof commitEach>[0],
  name: string,
  found: readonly DbEntity[],
): Promise<CommitResult | undefined> {
  const entities = filterDestoryEntity(found) as WithIcon[]
  // Undefined tells the caller that nothing was erased, be it that nothing was left after
  // filtering or that the step was refused.
  if (!entities.length || !canErase(entities)) return undefined
  const erase = (entity: WithIcon, transaction: BatchRequestTransaction) => {
    entity.removePointIcon?.()
    transaction.destroyEntity(entity)
  }
  const done = await commitEach(cmd, name, entities, erase, (transaction) => transaction.disconnectRefModel())
  // Dispatched only after a successful commit, and only with the entities that passed the filter.
  if (done) cmd.drawing.events.afterDestroyCmd.dispatch(entities)
  return done
}
