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

function combine(present: unknown, from: unknown, to: unknown): unknown {
  if (isPoint(present) && isPoint(from) && isPoint(to)) return movedByBoth(present, from, to)
  if (Array.isArray(present)) return present.map((one, i) => combine(one, (from as unknown[])[i], (to as unknown[])[i]))
  if (!isFields(present)) return present
  return Object.fromEntries(
    Object.entries(present).map(([key, one]) => [key, combine(one, (from as Fields)[key], (to as Fields)[key])]),
  )
}

/** What two have pulled at by some of its points goes both ways; nothing when one of them has done more than that. */
export function pulledByBoth<T>(present: T, from: T, to: T): T | undefined {
  return pullOf(from, present) && pullOf(from, to) ? (combine(present, from, to) as T) : undefined
}

/** Whether all points that one has moved are there already, and he has changed nothing else in the shape. */
function areThere(present: unknown, from: unknown, to: unknown): boolean {
  if (isPoint(present) && isPoint(from) && isPoint(to)) return isAt(from, to) || isAt(present, to)
  if (!isFields(present) || !isFields(from) || !isFields(to)) return true
  return Object.keys(from).every((key) => areThere(present[key], from[key], to[key]))
}

function withPointsOf<T>(from: T, to: T): T {
  if (isPoint(from) && isPoint(to)) return to
  if (!isFields(from) || !isFields(to)) return from
  if (Array.isArray(from)) return from.map((one, i) => withPointsOf(one, (to as unknown as unknown[])[i])) as T
  return Object.fromEntries(Object.entries(from).map(([key, one]) => [key, withPointsOf(one, to[key])])) as T
}

/** The record from which is left to do what others haven't done alike. */
export const withoutAlikePoints = <T>(present: T, from: T, to: T): T =>
  areThere(present, from, to) ? withPointsOf(from, to) : from
