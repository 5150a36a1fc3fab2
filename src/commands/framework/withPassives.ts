import type { DbEntity } from '#database/core/objects/entity.ts'

/**
 * The entities, and behind them what sits on them and goes along, each once. `source` names the command, by which an
 * entity may leave its followers where they are: of a "cloneCmd" most do.
 */
export function withPassives(entities: readonly DbEntity[], source: string): DbEntity[] {
  const all = new Set(entities)
  // Grows while it is walked: a frame on a line may carry a mark itself.
  for (const entity of all)
    for (const model of entity.getPassiveModels?.(source) ?? [])
      if (!model.locked && !model.isDestroyed()) all.add(model)
  return [...all]
}
