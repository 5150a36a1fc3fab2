import { produce, setAutoFreeze } from 'immer'

// Freezing every record costs more than making it; under test and in development `hold` does it instead.
setAutoFreeze(false)

/** Attributes of a stored object: plain JSON, never changed once an object holds it. */
export interface ObjectAttrs {
  id?: string
  cid?: string
  parent_id?: string
  typeCode?: number
  typeName?: string
  [key: string]: any
}

export type Recipe<A> = (draft: A) => A | void

/** Under test and in `npm run dev`. */
export const isGuarding: boolean = Boolean((import.meta as { env?: { DEV?: boolean } }).env?.DEV)

function deepFreeze(value: unknown): void {
  if (typeof value !== 'object' || value === null || Object.isFrozen(value)) return
  Object.freeze(value)
  for (const inner of Object.values(value)) deepFreeze(inner)
}

/** Called when an object takes a record. Writing into it afterwards fails in tests and in development. */
export function hold<A extends object>(record: A): A {
  if (isGuarding) deepFreeze(record)
  return record
}

export function applyRecipe<A extends object>(record: A, recipe: Recipe<A>): A {
  return produce(record, recipe as (draft: A) => A)
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

function walk(first: any, second: any, path: string, found: Set<string>): boolean {
  if (first === second) return false
  let changed = false
  const list = Array.isArray(first) || Array.isArray(second)
  /** True when nothing more has to be looked at. */
  const differs = (key: string, a: unknown, b: unknown): boolean => {
    if (path === '' && (key === 'id' || key === 'cid')) return false
    const keyPath = path ? `${path}.${key}` : key
    if (isObject(a) && isObject(b) && !walk(a, b, list ? '\0' : keyPath, found)) return false
    changed = true
    // Lists count as a whole: their place in the record is named by the level above.
    if (list || path.startsWith('\0')) return true
    found.add(keyPath)
    return false
  }
  // Most attributes stay as they are, and a command may change thousands of records: each is looked at once.
  let left = 0
  for (const _key in first) left++
  for (const key in second) {
    const a = first[key]
    const b = second[key]
    if (a !== undefined || Object.hasOwn(first, key)) left--
    if (a !== b && differs(key, a, b)) return true
  }
  if (left)
    for (const key in first)
      if (first[key] !== undefined && !Object.hasOwn(second, key) && differs(key, first[key], undefined)) return true
  return changed
}

/** Dotted paths that differ, each before its parent; lists are compared as a whole. */
export function getChangedKeys(first: object, second: object): string[] {
  const found = new Set<string>()
  walk(first, second, '', found)
  return [...found]
}
