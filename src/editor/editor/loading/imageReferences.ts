import type { ObjectAttrs } from '#database/core/record.ts'

const listOf = (value: unknown): ObjectAttrs[] => (Array.isArray(value) ? value.filter(Boolean) : [])

/** The distinct pictures that a drawing record refers to: on their own, in arrays and in block definitions. */
export function getImageReferences(data: ObjectAttrs): string[] {
  const found = new Set<string>()
  const take = (records: unknown): void => {
    for (const record of listOf(records)) {
      const attrs = (record.attrs as ObjectAttrs | undefined) ?? record
      if (typeof attrs.href === 'string' && attrs.href) found.add(attrs.href)
      if (attrs.dataArray) take(attrs.dataArray)
    }
  }
  take(data.oleImages)
  take(data.nestedEntities)
  for (const definition of listOf(data.extracts)) take(definition.nestedEntities)
  for (const layout of listOf(data.layouts)) take(layout.nestedEntities)
  return [...found]
}
