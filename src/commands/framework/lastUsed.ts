import { localTexts, readLocal, type TextStorage, writeLocal } from '#common/page/storage.ts'

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** What a command offers because it was chosen last time. A stored value of another kind counts as absent. */
export const lastUsed = {
  get<T extends string | number | boolean | object>(key: string, fallback: T, storage: TextStorage = localTexts): T {
    const value = readLocal<unknown>(key, fallback, storage)
    if (isRecord(fallback)) {
      if (!isRecord(value)) return fallback
      // JSON has no NaN: a field that held one comes back as null.
      const entries = Object.entries(value).map(([name, one]) => [name, one ?? fallback[name]] as const)
      return Object.fromEntries(entries.filter(([, one]) => one !== undefined)) as T
    }
    return typeof value === typeof fallback && Array.isArray(value) === Array.isArray(fallback)
      ? (value as T)
      : fallback
  },
  set(key: string, value: unknown, storage: TextStorage = localTexts): void {
    writeLocal(key, value, storage)
  },
}
