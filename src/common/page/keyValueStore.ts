import { createStore, del, get, keys, set, type UseStore } from 'idb-keyval'
import { sleep } from './page.ts'
import { type KeyValueStore, memoryStore } from './storage.ts'

/** Milliseconds. A browser that can't open its database may never say so. */
const PATIENCE = 3000

/**
 * Private windows and full disks refuse the database. Reading finds nothing then, since nobody can do anything about it;
 * whoever writes has to know that nothing is kept.
 */
function databaseStore(): KeyValueStore {
  const database = createStore('velmora', 'values')
  const store: UseStore = async (mode, work) => database(mode, work)
  let opening: Promise<boolean> | undefined
  const isOpen = () => {
    if (!opening) {
      const opened = store('readonly', () => true).catch(() => false)
      // Nobody waits a second time for one that says nothing.
      opening = Promise.race([opened, sleep(PATIENCE).then(() => false)])
      void opened.then(() => {
        opening = undefined
      })
    }
    return opening
  }
  const read = async <T>(work: () => Promise<T>): Promise<T | undefined> => {
    if (await isOpen()) return work().catch(() => undefined)
  }
  const write = async (work: () => Promise<void>) => {
    if (!(await isOpen())) throw new Error('The browser keeps nothing')
    return work()
  }
  return {
    get: (key) => read(() => get(key, store)),
    set: (key, value) => write(() => set(key, value, store)),
    delete: (key) => write(() => del(key, store)),
    keys: async () => (await read(() => keys<string>(store))) ?? [],
  }
}

export const keyValueStore: KeyValueStore = typeof indexedDB === 'undefined' ? memoryStore() : databaseStore()

export const readKeyValueStore = <T>(key: string): Promise<T | undefined> => keyValueStore.get<T>(key)
export const saveKeyValueStore = (key: string, value: unknown): Promise<void> => keyValueStore.set(key, value)
