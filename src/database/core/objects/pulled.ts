import type { Point } from '#geometry/base/types.ts'
import { add, samePoint, sub } from '#geometry/base/vec.ts'

/** Shapes that are made of points, such as those of dimensions, when several people have pulled at them. */

type Fields = Record<string, unknown>

const isFields = (value: unknown): value is Fields => typeof value === 'object' && value !== null
export const isPoint = (value: unknown): value is Point =>
  isFields(value) && typeof value.x === 'number' && typeof value.y === 'number'

const NEAR = 1e-6
const isAt = (a: Point, b: Point) => samePoint(a, b, NEAR)

/** The way that all points have gone which haven't stayed; nothing when more has changed than that. */
function pullOf(from: unknown, to: unknown, known?: Point): Point | undefined {
  if (isPoint(from) && isPoint(to)) {
    const way = sub(to, from)
    if (isAt(from, to)) return known ?? { x: 0, y: 0 }
    return !known || isAt(known, { x: 0, y: 0 }) || isAt(known, way) ? way : undefined
  }
  if (!isFields(from) || !isFields(to)) return from === to ? (known ?? { x: 0, y: 0 }) : undefined
  let way: Point | undefined = known ?? { x: 0, y: 0 }
  for (const key of new Set([...Object.keys(from), ...Object.keys(to)])) {
    way = pullOf(from[key], to[key], way)
    if (!way) return undefined
  }
  return way
}

export const movedByBoth = (theirs: Point, former: Point, ours: Point): Point => ({
  ...theirs,
  ...add(theirs, sub(ours, former)),
})

/** By how much all its points have gone, when nothing else has changed. */
function wayOf(from: unknown, to: unknown): Point | undefined {
  let way: Point | undefined
  const isMoved = (was: unknown, is: unknown): boolean => {
    if (isPoint(was) && isPoint(is)) {
      way ??= sub(is, was)
      return isAt(way, sub(is, was))
    }
    if (!isFields(was) || !isFields(is)) return was === is
    return [...new Set([...Object.keys(was), ...Object.keys(is)])].every((key) => isMoved(was[key], is[key]))
  }
  return isMoved(from, to) ? way : undefined
}

function movedBy(value: unknown, way: Point): unknown {
  if (isPoint(value)) return { ...value, ...add(value, way) }
  if (Array.isArray(value)) return value.map((one) => movedBy(one, way))
  if (!isFields(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, movedBy(one, way)]))
}

const hasStayed = (from: unknown, to: unknown): boolean => {
  const way = pullOf(from, to)
  return way !== undefined && isAt(way, { x: 0, y: 0 })
}

type List = readonly unknown[]

/** Points that one has put in or taken out, while the other has moved them all or pulled at others. */
function combineLists(present: List, from: List, to: List): unknown {
  const [theirs, ours] = [wayOf(from, present), wayOf(from, to)]
  if (ours) return movedBy(present, ours)
  if (theirs) return movedBy(to, theirs)
  const [changed, pulled] = to.length === from.length ? [present, to] : [to, present]
  if (pulled.length !== from.length) return undefined
  const least = Math.min(from.length, changed.length)
  let begin = 0
  while (begin < least && hasStayed(from[begin], changed[begin])) begin++
  let end = 0
  while (end < least - begin && hasStayed(from[from.length - 1 - end], changed[changed.length - 1 - end])) end++
  const isKept = from.slice(begin, from.length - end).every((one, i) => hasStayed(one, pulled[begin + i]))
  const middle = changed.slice(begin, changed.length - end)
  return isKept ? [...pulled.slice(0, begin), ...middle, ...pulled.slice(from.length - end)] : undefined
}

/** Nothing where it doesn't fit together. */
function combine(present: unknown, from: unknown, to: unknown): unknown {
  if (isPoint(present) && isPoint(from) && isPoint(to)) return movedByBoth(present, from, to)
  if (Array.isArray(present) && Array.isArray(from) && Array.isArray(to)) {
    if (present.length !== from.length || to.length !== from.length) return combineLists(present, from, to)
    const list = present.map((one, i) => combine(one, from[i], to[i]))
    return list.includes(undefined) ? undefined : list
  }
  if (!isFields(present) || !isFields(from) || !isFields(to)) return present === from ? to : present
  const result: Fields = {}
  for (const key of new Set([...Object.keys(present), ...Object.keys(to)])) {
    const both = combine(present[key], from[key], to[key])
    if (both !== undefined) result[key] = both
    else if (present[key] !== undefined && to[key] !== undefined) return undefined
  }
  return result
}

/**
 * What one has moved, or pulled at by some of its points, is as the other has made it, there; nothing when both have done
 * more than that.
 */
export const pulledByBoth = <T>(present: T, from: T, to: T): T | undefined =>
  pullOf(from, present) || pullOf(from, to) ? (combine(present, from, to) as T | undefined) : undefined

/** Whether all points that one has moved are there already, and he has changed nothing else in the shape. */
function areThere(present: unknown, from: unknown, to: unknown): boolean {
  if (isPoint(present) && isPoint(from) && isPoint(to)) return isAt(from, to) || isAt(present, to)
  return !isFields(present) || !isFields(from) || !isFields(to) || areAllThere(present, from, to)
}
const areAllThere = (present: Fields, from: Fields, to: Fields): boolean =>
  Object.keys(from).every((key) => areThere(present[key], from[key], to[key]))

function withPointsOf(from: unknown, to: unknown): unknown {
  if (isPoint(from) && isPoint(to)) return to
  if (!isFields(from) || !isFields(to)) return from
  return Array.isArray(from) ? from.map((one, i) => withPointsOf(one, to[i])) : withAllPointsOf(from, to)
}
const withAllPointsOf = (from: Fields, to: Fields): Fields =>
  Object.fromEntries(Object.entries(from).map(([key, one]) => [key, withPointsOf(one, to[key])]))

/** The record from which is left to do what others haven't done alike. It is no point, though it may have coordinates. */
export const withoutAlikePoints = <T extends Fields>(present: T, from: T, to: T): T =>
  areAllThere(present, from, to) ? (withAllPointsOf(from, to) as T) : from
