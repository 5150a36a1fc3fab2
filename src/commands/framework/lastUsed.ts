import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/storage.ts'

/** What a command offers because it was chosen last time. A stored value of another kind counts as absent. */
export const lastUsed = {
  get<T extends string | number | boolean | object>(key: string, fallback: T, storage: TextStorage = localTexts): T {
    const value = readLocal<unknown>(key, fallback, storage)
    return typeof value === typeof fallback && Array.isArray(value) === Array.isArray(fallback)
      ? (value as T)
      : fallback
  },
  set(key: string, value: unknown, storage: TextStorage = localTexts): void {
    writeLocal(key, value, storage)
  },
}
