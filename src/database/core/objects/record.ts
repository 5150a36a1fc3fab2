import { produce, setAutoFreeze } from 'immer'
import { isCid, isId } from '#common/ids.ts'
import { lookKeys } from './lookKeys.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, dot, lerp, samePoint, side, sub } from '#geometry/base/vec.ts'
import { mergedLists } from './listMerge.ts'
import { isPoint, movedByBoth, pulledByBoth } from './pulled.ts'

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

/** Whether two records hold the same data once they were JSON, which knows no undefined. */
export function sameData(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (!isObject(a) || !isObject(b) || Array.isArray(a) !== Array.isArray(b)) return false
  const first = a as Record<string, unknown>
  const second = b as Record<string, unknown>
  for (const key in first) if (!sameData(first[key], second[key])) return false
  for (const key in second) if (second[key] !== undefined && first[key] === undefined) return false
  return true
}

/** The same data, with all of it that is as in another record being that of the other: so one sees at once what differs. */
export function sharing<T>(data: T, other: unknown): T {
  if (data === other || !isObject(data) || !isObject(other) || Array.isArray(data) !== Array.isArray(other)) return data
  if (sameData(data, other)) return other as T
  const there = other as Record<string, unknown>
  if (Array.isArray(data)) return data.map((one, i) => sharing(one, other[i as keyof typeof other])) as T
  return Object.fromEntries(Object.entries(data).map(([key, one]) => [key, sharing(one, there[key])])) as T
}

// ----- changes of several people -----

type Fields = Record<string, unknown>

const looks: ReadonlySet<string> = new Set(lookKeys)
const isFields = (value: unknown): value is Fields => isObject(value) && !Array.isArray(value)
const isIdList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((one) => isId(one) || isCid(one))

/** Whether a list is made of points, or of numbers that mean nothing alone. */
function isOfPoints(value: unknown): boolean {
  if (!Array.isArray(value)) return false
  const [first] = value
  if (typeof first === 'number' || isPoint(first) || isOfPoints(first)) return true
  return isFields(first) && first.id === undefined && first.cid === undefined && Object.values(first).some(isPoint)
}

/**
 * Puts what differs between two records of an object onto a third one. What either has changed is in the result, key by
 * key, and in lists of things one by one; where both have changed the same value, the change that is carried over wins.
 * Only the points that make up a shape (`hasShape`) come from one side when both have done more than move them: half a
 * turn and half another one make no line.
 */
export function carryOver<A extends ObjectAttrs>(present: A, from: A, to: A, hasShape = true): A {
  if (present === from) return to
  if (from === to) return present
  return merged(present, from, to, hasShape ? 'entity' : 'table') as A
}

type Level = 'entity' | 'table' | 'inside'

/** Points that stand as numbers in the record of an entity. */
const coordinates = [
  ['x', 'y'],
  ['cx', 'cy'],
  ['x1', 'y1'],
  ['x2', 'y2'],
] as const
const isCoordinate: ReadonlySet<string> = new Set(coordinates.flat())
/** Apart from numbers, what belongs to the points of an arc. */
const isTurn: ReadonlySet<string> = new Set(['isLargeArc', 'isSweep'])

function shapeOf(record: Fields, keys: readonly string[]): Fields {
  const shape = Object.fromEntries(keys.flatMap((key) => (isCoordinate.has(key) ? [] : [[key, record[key]]])))
  for (const [x, y] of coordinates) if (keys.includes(x)) shape[`${x},${y}`] = { x: record[x], y: record[y] }
  return shape
}
function fromShape(shape: Fields): Fields {
  const record = { ...shape }
  for (const [x, y] of coordinates) {
    const point = record[`${x},${y}`]
    delete record[`${x},${y}`]
    if (isPoint(point)) Object.assign(record, { [x]: point.x, [y]: point.y })
  }
  return record
}

function merged(present: Fields, from: Fields, to: Fields, level: Level): Fields {
  const isShape = (key: string): boolean => {
    if (level === 'table' || looks.has(key)) return false
    const values = [to[key], from[key], present[key]]
    if (level === 'entity' && isCoordinate.has(key)) return values.some((value) => typeof value === 'number')
    // Where an object stands is apart from its shape.
    return values.some((value) => isOfPoints(value) || (isPoint(value) && !(level === 'entity' && key === 'position')))
  }
  const keys = new Set([...Object.keys(present), ...Object.keys(from), ...Object.keys(to)])
  const result: Fields = { ...present }
  const shape: string[] = []
  const sizes: string[] = []
  let isOurs = false
  let isTheirs = false
  for (const key of keys) {
    // Each window names the object in its own way.
    if (level !== 'inside' && (key === 'id' || key === 'cid')) continue
    const ours = !sameData(from[key], to[key])
    if (isShape(key)) {
      shape.push(key)
      isOurs ||= ours
      isTheirs ||= !sameData(from[key], present[key])
    } else if (level === 'entity' && !looks.has(key) && (typeof to[key] === 'number' || isTurn.has(key)))
      sizes.push(key)
    if (ours)
      result[key] = combined(present[key], from[key], to[key], level === 'entity' && key === 'position' ? key : level)
  }
  if (isOurs && isTheirs) {
    const line = ends(shape, level)
    const both = line
      ? stretchedByBoth(line, present, from, to)
      : pulledByBoth(shapeOf(present, shape), shapeOf(from, shape), shapeOf(to, shape))
    if (both) Object.assign(result, line ? both : fromShape(both))
    else for (const key of [...shape, ...sizes, ...(level === 'entity' ? ['position'] : [])]) result[key] = to[key]
  }
  for (const key of keys) if (result[key] === undefined) delete result[key]
  return result
}

/** How the ends of a line stand in a record. */
interface Ends {
  read(record: Fields): [Point, Point]
  write(ends: [Point, Point]): Fields
}

function ends(shape: readonly string[], level: Level): Ends | undefined {
  const has = (...keys: string[]) => keys.every((key) => shape.includes(key))
  if (level === 'inside' && shape.length === 2 && has('start', 'end'))
    return {
      read: ({ start, end }) => [start as Point, end as Point],
      write: ([start, end]) => ({ start, end }),
    }
  if (level === 'entity' && has('x1', 'y1', 'x2', 'y2'))
    return {
      read: ({ x1, y1, x2, y2 }) => [{ x: x1, y: y1 } as Point, { x: x2, y: y2 } as Point],
      write: ([a, b]) => ({ x1: a.x, y1: a.y, x2: b.x, y2: b.y }),
    }
  return undefined
}

const wayOf = ([a, b]: [Point, Point]): Point => {
  const length = Math.hypot(b.x - a.x, b.y - a.y) || 1
  return { x: (b.x - a.x) / length, y: (b.y - a.y) / length }
}

/**
 * Where the ends of a line go that one has made longer or shorter, when the other has turned or mirrored it as a whole.
 * Nothing when they have done anything else.
 */
function turnedWhole(former: [Point, Point], cut: [Point, Point], turned: [Point, Point]): [Point, Point] | undefined {
  const [length, own] = [former, turned].map(([a, b]) => distance(a, b))
  const isInLine = cut.every((point) => Math.abs(side(...former, point)) < 1e-4 * length)
  const isTurned = dot(wayOf(former), wayOf(turned)) < 1 - 1e-9
  if (!length || Math.abs(own - length) > 1e-6 || !isTurned || !isInLine) return undefined
  const way = wayOf(former)
  const [start, end] = cut.map((point) => ({
    ...point,
    ...lerp(turned[0], turned[1], dot(sub(point, former[0]), way) / length),
  }))
  return [start, end]
}

/**
 * A line that both have moved or stretched, and nobody has turned: each end goes both ways, and as far as both. So lines
 * that meet go on meeting, whoever moved which of them, and what one takes back leaves the other's part.
 */
function stretchedByBoth({ read, write }: Ends, ...records: [Fields, Fields, Fields]): Fields | undefined {
  const [theirs, former, ours] = records.map(read)
  const way = wayOf(former)
  // What one has only moved is as the other has made it, elsewhere.
  const isMoved = [theirs, ours].some(([start, end]) => samePoint(sub(start, former[0]), sub(end, former[1]), 1e-6))
  const turned = isMoved ? undefined : (turnedWhole(former, theirs, ours) ?? turnedWhole(former, ours, theirs))
  if (turned) return write(turned)
  const isTurned =
    !isMoved &&
    [theirs, ours].some((line) => {
      const own = wayOf(line)
      // Pushed through its other end it points back, and lies in the same line.
      return Math.abs(own.x * way.y - own.y * way.x) > 1e-4
    })
  if (isTurned) return undefined
  const [start, end] = former.map((point, i) => movedByBoth(theirs[i], point, ours[i]))
  return write([start, end])
}

function combined(present: unknown, from: unknown, to: unknown, level: Level | 'position'): unknown {
  if (sameData(present, from)) return to
  if (level === 'position') {
    const places = [present, from, to]
    return places.every(isPoint) ? movedByBoth(...(places as [Point, Point, Point])) : to
  }
  const values = [present, from, to]
  const areAll = (is: (value: unknown) => boolean) =>
    values.every((value) => (value ?? undefined) === undefined || is(value))
  // Both may have been the first to write there, or one takes back that he was.
  if (areAll(isFields)) {
    const [now, then, after] = values.map((value) => (value ?? {}) as Fields)
    const both = merged(now, then, after, level === 'table' ? level : 'inside')
    return Object.keys(both).length ? both : to
  }
  if (sameData(present, to)) return to
  if (!areAll(Array.isArray)) return to
  const [now, then, after] = values.map((value) => (value ?? []) as unknown[])
  if (!areAll(isIdList)) {
    if (values.some(isOfPoints)) return to
    const both = mergedLists(now, then, after, sameData, (...things) => combined(...things, level))
    return both.length ? both : to
  }
  const gone = new Set(then.filter((id) => !after.includes(id)))
  return [...now.filter((id) => !gone.has(id)), ...after.filter((id) => !then.includes(id) && !now.includes(id))]
}
