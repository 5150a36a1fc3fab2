import type { CommitResult } from '#database/commit/queue.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import { canErase } from '../../framework/stepSize.ts'

export const filterDestoryEntity = (entities: readonly DbEntity[]): DbEntity[] =>
  entities.filter((entity) => entity.editable && !entity.locked && !entity.isDestroyed())

type WithIcon = DbEntity & { removePointIcon?(): void }

/** Erases what may be erased, in one step under the name of the command. */
export async function eraseEntities(
  cmd: Parameters<typeof commitChanges>[0],
  name: string,
  found: readonly DbEntity[],
): Promise<CommitResult | undefined> {
  const entities = filterDestoryEntity(found) as WithIcon[]
  if (!entities.length || !canErase(entities)) return undefined
  const done = await commitChanges(cmd, name, entities, (transaction) => {
    for (const entity of entities) {
      entity.removePointIcon?.()
      transaction.destroyEntity(entity)
    }
    transaction.disconnectRefModel()
  })
  if (done) cmd.drawing.events.afterDestroyCmd.dispatch(entities)
  return done
}
