import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { getVariableByFormat } from '#database/entities/annotation/template.ts'
import { isField } from '#database/entities/block/content.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import { insertionsOf } from './blockNames.ts'

/** An insertion begins with what the attributes of its block say, except for what the drawing fills in. */
export function firstValues(block: object | undefined): Record<string, string> {
  const { fields = [] } = (block ?? {}) as Partial<Pick<DbBaseExtract, 'fields'>>
  const own = (fields as readonly ObjectAttrs[]).filter(
    ({ name, format }) => name && format && !getVariableByFormat(format),
  )
  return Object.fromEntries(own.map(({ name, format }) => [name, format]))
}

/** The same for a block that is made of these. */
export const valuesIn = (entities: readonly DbEntity[]): Record<string, string> =>
  firstValues({ fields: entities.filter(isField).map(({ attrs }) => attrs) })

/** Attributes that a block didn't have before get their values in the insertions that are there already. */
export function fillInsertions(
  transaction: BatchRequestTransaction,
  blockId: string,
  values: Record<string, string>,
  known: Record<string, string>,
): void {
  const added = Object.fromEntries(Object.entries(values).filter(([name]) => !(name in known)))
  if (!Object.keys(added).length) return
  for (const insertion of insertionsOf(transaction.drawing, blockId)) {
    insertion.replaceAttrs({ ...insertion.attrs, edit: { ...added, ...insertion.attrs.edit } })
    transaction.updateEntity(insertion)
  }
}
