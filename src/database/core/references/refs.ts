import type { RefIdType } from '../objects/enums.ts'
import type { ObjectAttrs } from '../objects/record.ts'

/**
 * Where a record holds identifiers of other objects. Each class lists its paths once, and copying between drawings,
 * the replacement of client identifiers after a commit and the search for users of an object all read that list.
 * `[]` walks a list, `{}` the values of a record: "customedProps.connectIds[]", "texts[].styleId".
 */
export interface RefPath {
  path: string
  type?: RefIdType
  /** A copy loses the link when its partner wasn't copied with it: the original belongs to the partner alone. */
  lone?: 'drop'
}

/** Whether objects of its class name something of that kind. */
export const canName = (object: object, type: RefIdType): boolean =>
  (object.constructor as { refs?: readonly RefPath[] }).refs?.some((ref) => ref.type === type) ?? false

/** New identifiers by the old ones. */
export type IdMap = ReadonlyMap<string, string> | Readonly<Record<string, string>>

export const idLookup = (ids: IdMap): ((id: string) => string | undefined) =>
  ids instanceof Map ? (id) => ids.get(id) : (id) => (ids as Record<string, string>)[id]

type Step = { key: string; each?: 'list' | 'record' }

const parsed = new Map<string, Step[]>()

function steps(path: string): Step[] {
  let found = parsed.get(path)
  if (!found) {
    found = path
      .split('.')
      .map((part) =>
        part.endsWith('[]')
          ? { key: part.slice(0, -2), each: 'list' as const }
          : part.endsWith('{}')
            ? { key: part.slice(0, -2), each: 'record' as const }
            : { key: part },
      )
    parsed.set(path, found)
  }
  return found
}

function rewritten(value: any, path: readonly Step[], at: number, map: (id: string) => string): any {
  if (at === path.length) return typeof value === 'string' ? map(value) : value
  const { key, each } = path[at]
  const held = value?.[key]
  if (held === undefined || held === null) return value
  if (!each) {
    const next = rewritten(held, path, at + 1, map)
    return next === held ? value : { ...value, [key]: next }
  }
  let list = held
  for (const inner in held) {
    const next = rewritten(held[inner], path, at + 1, map)
    if (next === held[inner]) continue
    if (list === held) list = Array.isArray(held) ? [...held] : { ...held }
    list[inner] = next
  }
  return list === held ? value : { ...value, [key]: list }
}

/** Every identifier that the record holds under the path, in order. */
export function readRefs(record: ObjectAttrs, path: string): string[] {
  const found: string[] = []
  const collect = (holder: any, rest: Step[]): void => {
    const [{ key, each }, ...deeper] = rest
    const value = holder?.[key]
    if (value === undefined || value === null) return
    for (const inner of each ? Object.values(value) : [value]) {
      if (deeper.length) collect(inner, deeper)
      else if (typeof inner === 'string' && inner !== '') found.push(inner)
    }
  }
  collect(record, steps(path))
  return found
}

/** The record with other identifiers, or the same one. Copies name each other by it, thousands of them in one step. */
export function mapRefs<A extends ObjectAttrs>(record: A, refs: readonly RefPath[], map: (id: string) => string): A {
  return refs.reduce((held, { path }) => rewritten(held, steps(path), 0, map), record)
}

/** Takes identifiers out in place, from lists as well; for use inside an update recipe. */
export function dropRefs(draft: ObjectAttrs, refs: readonly RefPath[], isLost: (id: string) => boolean): void {
  for (const ref of refs) drop(draft, steps(ref.path), isLost)
}

function drop(holder: any, [{ key, each }, ...deeper]: Step[], isLost: (id: string) => boolean): void {
  const value = holder?.[key]
  if (value === undefined || value === null) return
  const isGone = (inner: unknown) => typeof inner === 'string' && isLost(inner)
  if (deeper.length) for (const inner of each ? Object.values(value) : [value]) drop(inner, deeper, isLost)
  else if (Array.isArray(value)) holder[key] = value.filter((inner) => !isGone(inner))
  else if (each) {
    for (const inner of Object.keys(value)) if (isGone(value[inner])) delete value[inner]
  } else if (isGone(value)) delete holder[key]
}

/** Whether any identifier would change, so that untouched records are not copied. */
export function refsNeed(record: ObjectAttrs, refs: readonly RefPath[], changes: (id: string) => boolean): boolean {
  for (const { path } of refs) {
    // Most records hold nothing there at all.
    const held = record[steps(path)[0].key]
    if (held !== undefined && held !== null && readRefs(record, path).some(changes)) return true
  }
  return false
}
