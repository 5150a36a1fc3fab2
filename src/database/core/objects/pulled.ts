import type { Point } from '#geometry/base/types.ts'
import { add, cross, dot, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'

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

type Motion = (point: Point) => Point

/** How all its points have gone, moved, turned or mirrored as one, when nothing else has changed. */
function motionOf(from: unknown, to: unknown): { motion: Motion; isTurn: boolean } | undefined {
  const pairs: [was: Point, is: Point][] = []
  const collect = (was: unknown, is: unknown): boolean => {
    if (isPoint(was) && isPoint(is)) return pairs.push([was, is]) > 0
    if (!isFields(was) || !isFields(is)) return was === is
    return [...new Set([...Object.keys(was), ...Object.keys(is)])].every((key) => collect(was[key], is[key]))
  }
  if (!collect(from, to) || !pairs.length) return undefined
  const [[base, goal]] = pairs
  const isBy = (motion: Motion) => pairs.every(([was, is]) => isAt(motion(was), is))
  const move: Motion = (point) => add(point, sub(goal, base))
  if (isBy(move)) return { motion: move, isTurn: false }
  const [other, there] = pairs.find(([was]) => !isAt(was, base)) ?? []
  if (!other || !there) return undefined
  for (const flip of [1, -1]) {
    const upright = ({ x, y }: Point) => ({ x, y: flip * y })
    const [way, gone] = [upright(sub(other, base)), sub(there, goal)]
    const angle = Math.atan2(cross(way, gone), dot(way, gone))
    const motion: Motion = (point) => add(goal, rotateVector(upright(sub(point, base)), angle))
    if (isBy(motion)) return { motion, isTurn: true }
  }
  return undefined
}

function movedBy(value: unknown, motion: Motion): unknown {
  if (isPoint(value)) return { ...value, ...motion(value) }
  if (Array.isArray(value)) return value.map((one) => movedBy(one, motion))
  if (!isFields(value)) return value
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, movedBy(one, motion)]))
}

/** What one has moved or turned as a whole is there as the other has made it; half a turn and half another one are none. */
function movedWhole(present: unknown, from: unknown, to: unknown): unknown {
  const [theirs, ours] = [motionOf(from, present), motionOf(from, to)]
  if (theirs?.isTurn && ours?.isTurn) return undefined
  return ours ? movedBy(present, ours.motion) : theirs && movedBy(to, theirs.motion)
}

const hasStayed = (from: unknown, to: unknown): boolean => {
  const way = pullOf(from, to)
  return way !== undefined && isAt(way, { x: 0, y: 0 })
}

type List = readonly unknown[]

/** Points that one has put in or taken out, while the other has moved them all or pulled at others. */
function combineLists(present: List, from: List, to: List): unknown {
  const whole = movedWhole(present, from, to)
  if (whole) return whole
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
  (movedWhole(present, from, to) ??
    (pullOf(from, present) || pullOf(from, to) ? combine(present, from, to) : undefined)) as T | undefined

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
