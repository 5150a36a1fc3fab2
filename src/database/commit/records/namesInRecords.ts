import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

/** Every text that stands anywhere in a record. */
export function* textsIn(value: unknown): Generator<string> {
  if (typeof value === 'string') yield value
  else if (typeof value === 'object' && value !== null) for (const one of Object.values(value)) yield* textsIn(one)
}

/** The other entities that a record names anywhere: on them it hangs, or they on it. */
export function entitiesNamedIn(drawing: DbDrawing, { id, cid, ...record }: ObjectAttrs): Set<DbEntity> {
  const found = new Set<DbEntity>()
  for (const text of textsIn(record)) {
    const object = text === id || text === cid ? undefined : drawing.getObject(text)
    if (object instanceof DbEntity) found.add(object)
  }
  return found
}
