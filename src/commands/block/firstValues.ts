import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { getVariableByFormat } from '#database/entities/annotation/template.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'

/** An insertion begins with what the attributes of its block say, except for what the drawing fills in. */
export function firstValues(block: object | undefined): Record<string, string> {
  const { fields = [] } = (block ?? {}) as Partial<Pick<DbBaseExtract, 'fields'>>
  const own = (fields as readonly ObjectAttrs[]).filter(
    ({ name, format }) => name && format && !getVariableByFormat(format),
  )
  return Object.fromEntries(own.map(({ name, format }) => [name, format]))
}
