import { createStore, del, get, keys, set } from 'idb-keyval'
import { type KeyValueStore, memoryStore } from '#common/storage.ts'

/** The browser's database. Private windows may refuse it, and then values live as long as the page. */
export function browserStore(name = 'velmora'): KeyValueStore {
  if (typeof indexedDB === 'undefined') return memoryStore()
  const store = createStore(name, 'values')
  return {
    get: (key) => get(key, store),
    set: (key, value) => set(key, value, store),
    delete: (key) => del(key, store),
    keys: () => keys<string>(store),
  }
}
