import { OFFLINE_DRAWING_STORAGE_KEY } from '#common/limits.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'

const ownFields = new Set(['id', 'name', 'last_update'])

const isEmpty = (value: unknown) =>
  value === undefined ||
  value === null ||
  value === '' ||
  (typeof value === 'object' && Object.keys(value as object).length === 0)

/** Adds what was drawn on this machine while the server could not be reached. */
export async function mergeLocalDrawing<T extends { drawing: ObjectAttrs }>(info: T, store: KeyValueStore): Promise<T> {
  const { drawing } = info
  const key = `${OFFLINE_DRAWING_STORAGE_KEY}${drawing.id}`
  const copy = await store.get<ObjectAttrs>(key)
  if (!copy) return info
  try {
    for (const [name, value] of Object.entries(copy)) {
      if (ownFields.has(name) || isEmpty(value)) continue
      const present = drawing[name]
      if (Array.isArray(present) && Array.isArray(value)) {
        // The copy is kept between openings, and the server may hold its objects by now.
        const known = new Set(present.map((o) => o?.id).filter(Boolean))
        drawing[name] = [...present, ...value.filter((o) => !known.has(o?.id))]
      } else drawing[name] = value
    }
  } finally {
    // Copies that nobody opens are cleaned away after a while.
    void store.set(key, { ...copy, last_update: new Date().toISOString() }).catch(() => undefined)
  }
  return info
}
