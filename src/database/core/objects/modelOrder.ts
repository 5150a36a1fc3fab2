/*
 * Looks up an entity's sort number by its order index, in its layout or definition or else in the
 * drawing.
 */
import { TypeEnum } from '#common/objectTypes.ts'
import type { DbEntity } from './entity.ts'

/**
 * The colon ends the type code: 6: does not match 62:.
 */
const IN_LAYOUT = `${TypeEnum.layout}:`
const IN_DEFINITION = `${TypeEnum.extract}:`

/** The order index, or what the sort table of its owner puts in its place. */
export function modelOrderOf(entity: DbEntity): number {
  const index = entity.orderIndex
  const parentId = entity.attrs.parent_id ?? ''
  const owned = parentId.startsWith(IN_LAYOUT) || parentId.startsWith(IN_DEFINITION)
  const owner = (owned ? entity.parent : entity.drawing) as
    | { sortentsTable?: { attrs: { idSortMap?: Record<string, unknown> } } }
    | undefined
  if (!owner?.sortentsTable) return index
  const mapped = owner.sortentsTable.attrs.idSortMap?.[index]
  // Number turns null and '' into 0, a valid place; NaN falls back to the index.
  const number = mapped === undefined || mapped === null || mapped === '' ? Number.NaN : Number(mapped)
  return Number.isNaN(number) ? index : number
}
