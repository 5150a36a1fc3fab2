import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { readArrayData } from '../array/arrayData.ts'

const listOf = (value: unknown): ObjectAttrs[] => (Array.isArray(value) ? value.filter(Boolean) : [])

/** The distinct pictures that a drawing record refers to: on their own, in arrays, in blocks and on sheets. */
export function findImageHrefSet({ drawing }: { drawing: ObjectAttrs }): Set<string> {
  const found = new Set<string>()
  const take = (records: readonly ObjectAttrs[]): void => {
    for (const { href, dataArray } of records) {
      if (typeof href === 'string' && href) found.add(href)
      // Polylines have a list of this name as well, but none of entities.
      if (dataArray) take(readArrayData(dataArray).map(({ attrs }) => attrs))
    }
  }
  take(listOf(drawing.oleImages))
  take(listOf(drawing.nestedEntities))
  for (const definition of listOf(drawing.extracts)) take(listOf(definition.nestedEntities))
  for (const layout of listOf(drawing.layouts)) take([...listOf(layout.oleImages), ...listOf(layout.nestedEntities)])
  return found
}
