import type { AdjoinStore } from './adjoin.ts'
import { kinds } from './kinds.ts'
import { DataStore } from './store.ts'

/** The stores of the model that was loaded last. Who has a record of a model asks that one's own `store`. */
let current: DataStore | undefined

export function setCurrentStore(store: DataStore): void {
  current = store
}

export function getDataStore(): DataStore {
  current ??= new DataStore(Object.values(kinds))
  return current
}

export function getAdjoinStore(): AdjoinStore {
  return getDataStore().adjoin
}
