/** An asynchronous store of values by key. In the browser it is the indexed database, under test a map. */
export interface KeyValueStore {
  get<T>(key: string): Promise<T | undefined>
  set(key: string, value: unknown): Promise<void>
  delete(key: string): Promise<void>
  keys(): Promise<string[]>
}

export function memoryStore(): KeyValueStore {
  const values = new Map<string, unknown>()
  return {
    get: async <T>(key: string) => structuredClone(values.get(key)) as T | undefined,
    set: async (key, value) => void values.set(key, structuredClone(value)),
    delete: async (key) => void values.delete(key),
    keys: async () => [...values.keys()],
  }
}

/** The part of the browser's text storage that the program uses. */
export type TextStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

export function memoryTextStorage(): TextStorage {
  const values = new Map<string, string>()
  return {
    getItem: (key) => values.get(key) ?? null,
    setItem: (key, value) => void values.set(key, String(value)),
    removeItem: (key) => void values.delete(key),
  }
}

/** What a full or forbidden storage doesn't take lives as long as the page: nobody's work stops for a setting. */
export function patientTexts(open: () => TextStorage): TextStorage {
  const unwritten = memoryTextStorage()
  const attempt = <T>(work: (storage: TextStorage) => T): T | undefined => {
    try {
      return work(open())
    } catch {
      return undefined
    }
  }
  return {
    getItem: (key) => unwritten.getItem(key) ?? attempt((storage) => storage.getItem(key)) ?? null,
    setItem(key, value) {
      unwritten.removeItem(key)
      const isWritten = attempt((storage) => {
        storage.setItem(key, value)
        return true
      })
      if (!isWritten) unwritten.setItem(key, value)
    },
    removeItem(key) {
      unwritten.removeItem(key)
      attempt((storage) => storage.removeItem(key))
    },
  }
}

/** Settings that outlive the page; outside a browser they live as long as the process. */
export const localTexts: TextStorage = patientTexts(() => localStorage)
/** Values of this window alone, such as the session token; a closed window forgets them. */
export const sessionTexts: TextStorage = patientTexts(() => sessionStorage)

/** A JSON value of `localTexts`; an unreadable one counts as absent. */
export function readLocal<T>(key: string, fallback: T, storage: TextStorage = localTexts): T {
  try {
    const text = storage.getItem(key)
    return text === null ? fallback : (JSON.parse(text) as T)
  } catch {
    return fallback
  }
}

export function writeLocal(key: string, value: unknown, storage: TextStorage = localTexts): void {
  storage.setItem(key, JSON.stringify(value))
}
