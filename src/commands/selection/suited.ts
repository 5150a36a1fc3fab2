import { tell } from '#common/program/notify.ts'
import type { DbSelectSet } from '#database/core/drawing/selectSet.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

/** Why things that were selected before a command don't answer its question, each with its message and numbers. */
export type LeftOut = [messageId: string, values: Record<string, number>][]

/** Whether nobody can change an entity now. Of a locked one the user hears it. */
export function isShut(entity: DbEntity): boolean {
  if (entity.locked) tell('tips.select.locked', {}, 'warning')
  return entity.locked || !entity.editable
}

/** Leaves in the selection what suits. What is locked may be kept out by that alone, so that is told first. */
export function keepSuited(selectSet: DbSelectSet, suits: (entity: DbEntity) => boolean, mayBeLocked = false): LeftOut {
  const out = selectSet.data.filter((entity) => (!mayBeLocked && entity.locked) || !suits(entity))
  const locked = out.filter((entity) => entity.locked).length
  selectSet.removeEntitiesImp(out)
  const reasons: LeftOut = [
    ['tips.selected.unsuitable', { C: out.length - locked }],
    ['tips.selected.locked', { C: locked }],
  ]
  return reasons.filter(([, { C }]) => C)
}
