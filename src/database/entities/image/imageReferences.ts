import { recordsIn } from '#common/objects.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { readArrayData } from '../array/arrayData.ts'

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
  take(recordsIn(drawing.oleImages))
  take(recordsIn(drawing.nestedEntities))
  for (const definition of recordsIn(drawing.extracts)) take(recordsIn(definition.nestedEntities))
  for (const layout of recordsIn(drawing.layouts))
    take([...recordsIn(layout.oleImages), ...recordsIn(layout.nestedEntities)])
  return found
}
