import { numberEqual } from './numbers/tolerance.ts'

/** Comparing, copying and merging plain data. The data are trees: nothing here expects a record that contains itself. */
type Fields = Record<string, any>

/** Where one thing may stand in place of a list of them. */
export const asList = <T>(value: T | T[] | null | undefined): T[] =>
  value === null || value === undefined ? [] : Array.isArray(value) ? value : [value]

const isObject = (value: unknown): value is Fields => typeof value === 'object' && value !== null
export const isAbsent = (value: unknown): value is null | undefined => value === null || value === undefined
const hasEqual = (value: object): value is { equal(other: unknown): boolean } =>
  typeof (value as Fields)['equal'] === 'function'

function isPlainRecord(value: object): boolean {
  const prototype = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

/** The own keys; "__proto__", which JSON can smuggle in, is no field. */
const fieldsOf = (value: object): string[] => {
  const keys = Object.keys(value)
  return Object.hasOwn(value, '__proto__') ? keys.filter((key) => key !== '__proto__') : keys
}

/**
 * Compares by the kind of `first`. Of the extra arguments a number is the tolerance for numbers at every depth, and
 * `true` lets texts differ in letter case.
 */
export function equal(first: unknown, second: unknown, ...extra: unknown[]): boolean {
  if (isAbsent(first)) return nullEqual(first, second)
  if (typeof first === 'boolean') return booleanEqual(first, second)
  if (typeof first === 'number') {
    const tol = typeof extra[0] === 'number' ? extra[0] : undefined
    return typeof second === 'number' && (first === second || numberEqual(first, second, tol))
  }
  if (typeof first === 'string') return typeof second === 'string' && stringEqual(first, second, extra[0] === true)
  if (typeof first === 'function') return functionEqual(first, second)
  if (Array.isArray(first)) return arrayEqual(first, second, ...extra)
  if (first instanceof Date) return dateEqual(first, second)
  return objectEqual(first, second, ...extra)
}

export const nullEqual = (first: unknown, second: unknown): boolean => isAbsent(first) && isAbsent(second)
export const booleanEqual = (first: boolean, second: unknown): boolean => first === second
export const functionEqual = (first: unknown, second: unknown): boolean => first === second
export const dateEqual = (first: Date, second: unknown): boolean =>
  second instanceof Date && first.getTime() === second.getTime()

export const arrayEqual = (first: readonly unknown[], second: unknown, ...extra: unknown[]): boolean =>
  Array.isArray(second) &&
  first.length === second.length &&
  first.every((value, i) => equal(value, second[i], ...extra))

export function stringEqual(first: string, second: string, ignoreCase = false): boolean {
  return first === second || (ignoreCase === true && first.toUpperCase() === second.toUpperCase())
}

/** Plain records by their fields, objects by their own `equal`, else by `id`, by `cid`, or exactly. */
export function objectEqual(first: unknown, second: unknown, ...extra: unknown[]): boolean {
  if (!isObject(first) || !isObject(second)) return false
  if (isPlainRecord(first)) return jsonEqual(first, second, ...extra)
  if (hasEqual(first)) return first.equal(second)
  for (const key of ['id', 'cid']) {
    if (key in first && key in second && (first[key] || second[key])) return String(first[key]) === String(second[key])
  }
  return exactlyEqual(first, second)
}

export function jsonEqual(first: object, second: object, ...extra: unknown[]): boolean {
  const keys = Object.keys(first)
  return (
    keys.length === Object.keys(second).length &&
    keys.every((key) => Object.hasOwn(second, key) && equal((first as Fields)[key], (second as Fields)[key], ...extra))
  )
}

function exactlyEqual(first: unknown, second: unknown): boolean {
  if (!isObject(first) || !isObject(second)) return first === second || Object.is(first, second)
  if (Object.getPrototypeOf(first) !== Object.getPrototypeOf(second)) return false
  if (first instanceof Date) return dateEqual(first, second)
  if (first instanceof Map || first instanceof Set) return exactlyEqual([...first], [...(second as Set<unknown>)])
  const keys = Object.keys(first)
  return (
    keys.length === Object.keys(second).length &&
    keys.every((key) => Object.hasOwn(second, key) && exactlyEqual(first[key], second[key]))
  )
}

/** A deep copy as plain data: objects of a class come back as records of their own fields. */
export function clone<T>(value: T): T
export function clone(value: unknown): unknown {
  if (!isObject(value)) return value
  if (value instanceof Date) return new Date(value)
  if (Array.isArray(value)) return Array.from(value, (item) => clone(item))
  if (Object.prototype.toString.call(value) !== '[object Object]') {
    throw new Error("Unable to copy obj! Its type isn't supported.")
  }
  const copy: Fields = {}
  for (const key of fieldsOf(value)) copy[key] = clone(value[key])
  return copy
}

/** A deep copy in which every object keeps its class. */
function cloneWithClass(value: any): any {
  if (!isObject(value)) return value
  if (value instanceof Date) return new Date(value)
  if (Array.isArray(value)) return value.map(cloneWithClass)
  if (value instanceof Map || value instanceof Set) {
    const Collection = value.constructor as new (entries: unknown[]) => unknown
    return new Collection([...value].map(cloneWithClass))
  }
  const copy: Fields = Object.create(Object.getPrototypeOf(value))
  for (const key of fieldsOf(value)) copy[key] = cloneWithClass(value[key])
  return copy
}

/** A copy without the fields that hold `v`. */
export function stripValue<T>(x: T, v: unknown, deep?: boolean): T
export function stripValue(x: unknown, v: unknown, deep = false): unknown {
  if (!isObject(x)) return x
  if (Array.isArray(x)) return deep ? x.map((item) => stripValue(item, v, true)) : x
  const copy: Fields = {}
  for (const key of fieldsOf(x)) {
    if (x[key] !== v) copy[key] = deep ? stripValue(x[key], v, true) : x[key]
  }
  return copy
}

export const stripUndefined = <T>(x: T): T => stripValue(x, undefined)

function overlay(copy: unknown, target: Fields): void {
  if (!isObject(copy)) return
  for (const key of fieldsOf(target)) {
    const value = target[key]
    if (!Object.hasOwn(copy, key)) copy[key] = cloneWithClass(value)
    else if (isObject(value)) overlay(copy[key], value)
    else if (!isAbsent(value)) copy[key] = value
  }
}

/** A deep copy of the base with the values of the target laid over it. A record never replaces a plain value. */
export function objectReplace<T>(baseObj: T, targetObj: unknown): T {
  if (!isObject(targetObj)) return baseObj
  const copy = cloneWithClass(baseObj)
  overlay(copy, targetObj)
  return copy
}

function shallowCopy(base: unknown, target: object): Fields {
  if (Array.isArray(base)) return [...base]
  if (isObject(base)) return { ...base }
  return Array.isArray(target) ? [] : {}
}

/** The same merge for reading only: what the target doesn't reach is shared with the base. */
export function objectReplaceForRead<T>(baseObj: T, targetObj: unknown): T
export function objectReplaceForRead(baseObj: unknown, targetObj: unknown): unknown {
  if (!isObject(targetObj) || baseObj instanceof Date) return baseObj
  const copy = shallowCopy(baseObj, targetObj)
  for (const key of fieldsOf(targetObj)) {
    const value = targetObj[key]
    if (!Object.hasOwn(copy, key)) copy[key] = value
    else if (isObject(value)) copy[key] = objectReplaceForRead(copy[key], value)
    else if (!isAbsent(value)) copy[key] = value
  }
  return copy
}

/** The dotted paths of all leaves that pass the test, depth first. */
export function findPaths(
  obj: object,
  conditionFn: (key: string, value: unknown, path: string) => unknown,
  path: readonly string[] = [],
  paths: string[] = [],
): string[] {
  for (const [key, value] of Object.entries(obj)) {
    const here = [...path, key]
    if (isObject(value)) findPaths(value, conditionFn, here, paths)
    else if (conditionFn(key, value, here.join('.'))) paths.push(here.join('.'))
  }
  return paths
}

export const getObjectKeys = <T extends object>(value: T): (keyof T & string)[] =>
  Object.keys(value) as (keyof T & string)[]

/** Whether a value is absent or a record or list with nothing in it. */
export const isNullOrEmptyObj = (value: unknown): boolean =>
  isAbsent(value) || (isObject(value) && Object.keys(value).length === 0)

/** The value of a JSON text, or the fallback when the text is none. */
export function toJSON<T>(text: string | null | undefined, fallback: T): T {
  if (typeof text !== 'string') return fallback
  try {
    return JSON.parse(text)
  } catch {
    return fallback
  }
}

/** The records of a list as somebody else wrote it: nothing when it is none. */
export const recordsIn = (value: unknown): Record<string, any>[] => (Array.isArray(value) ? value.filter(Boolean) : [])

/** A table of names, each under itself. */
export const ownNames = <const N extends readonly string[]>(names: N) =>
  Object.fromEntries(names.map((n) => [n, n])) as { readonly [K in N[number]]: K }
