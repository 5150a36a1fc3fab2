import type { DbSelectSet } from '#database/core/drawing/selectSet.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

/** Why things that were selected before a command don't answer its question, each with its message and numbers. */
export type LeftOut = [messageId: string, values: Record<string, number>][]

/** Leaves in the selection what suits. `isFree` is false for what only its lock keeps out. */
export function keepSuited(
  selectSet: DbSelectSet,
  suits: (entity: DbEntity) => boolean,
  isFree: (entity: DbEntity) => boolean = (entity) => !entity.locked,
): LeftOut {
  const unsuitable = selectSet.data.filter((entity) => !suits(entity))
  const locked = selectSet.data.filter((entity) => suits(entity) && !isFree(entity))
  selectSet.removeEntitiesImp([...unsuitable, ...locked])
  const reasons: LeftOut = [
    ['tips.selected.unsuitable', { C: unsuitable.length }],
    ['tips.selected.locked', { C: locked.length }],
  ]
  return reasons.filter(([, { C }]) => C)
}
