import { createStore, del, get, keys, set } from 'idb-keyval'
import { type KeyValueStore, memoryStore } from './storage.ts'

function databaseStore(): KeyValueStore {
  const store = createStore('velmora', 'values')
  return {
    get: (key) => get(key, store),
    set: (key, value) => set(key, value, store),
    delete: (key) => del(key, store),
    keys: () => keys<string>(store),
  }
}

/** The browser's database. Private windows may refuse it, and then values live as long as the page. */
export const keyValueStore: KeyValueStore = typeof indexedDB === 'undefined' ? memoryStore() : databaseStore()

export const readKeyValueStore = <T>(key: string): Promise<T | undefined> => keyValueStore.get<T>(key)
export const saveKeyValueStore = (key: string, value: unknown): Promise<void> => keyValueStore.set(key, value)
