import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { unitAt } from './angle.ts'
import type { MatrixRecord, Point } from './types.ts'

/** Points and vectors are plain records; every function returns a new one. */

export const copyPoint = ({ x, y }: Point): Point => ({ x, y })
export const add = (a: Point, b: Point): Point => ({ x: a.x + b.x, y: a.y + b.y })
export const sub = (a: Point, b: Point): Point => ({ x: a.x - b.x, y: a.y - b.y })
export const mul = (v: Point, factor: number): Point => ({ x: v.x * factor, y: v.y * factor })
export const negate = (v: Point): Point => ({ x: -v.x, y: -v.y })
/** `p` moved by `factor` times `v`. */
export const along = (p: Point, v: Point, factor: number): Point => ({ x: p.x + v.x * factor, y: p.y + v.y * factor })

export const dot = (a: Point, b: Point): number => a.x * b.x + a.y * b.y
/** Positive when `b` lies counter-clockwise of `a`. */
export const cross = (a: Point, b: Point): number => a.x * b.y - a.y * b.x
/** Positive when `p` lies left of the directed line a→b; twice the area of the triangle. */
export const side = (a: Point, b: Point, p: Point): number => (b.x - a.x) * (p.y - a.y) - (b.y - a.y) * (p.x - a.x)

export const length = (v: Point): number => Math.sqrt(v.x * v.x + v.y * v.y)

export function distanceSquared(a: Point, b: Point): number {
  const dx = b.x - a.x
  const dy = b.y - a.y
  return dx * dx + dy * dy
}

export function distance(a: Point, b: Point): number {
  const dx = b.x - a.x
  const dy = b.y - a.y
  return Math.sqrt(dx * dx + dy * dy)
}

/** Length 1 in the direction of `v`; not a number for the zero vector. */
export function unit(v: Point): Point {
  const l = length(v)
  return { x: v.x / l, y: v.y / l }
}

/** A quarter turn counter-clockwise. */
export const leftNormal = (v: Point): Point => ({ x: -v.y, y: v.x })

export const lerp = (a: Point, b: Point, t: number): Point => ({ x: a.x + (b.x - a.x) * t, y: a.y + (b.y - a.y) * t })
export const midPoint = (a: Point, b: Point): Point => ({ x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 })

/** The point at `d` from `a` in the direction of `b`; behind `a` when `d` is negative; `a` when the two coincide. */
export function pointTowards(a: Point, b: Point, d: number): Point {
  const l = distance(a, b)
  return l === 0 ? { x: a.x, y: a.y } : lerp(a, b, d / l)
}

export function rotateVector(v: Point, angle: number): Point {
  const { x: cos, y: sin } = unitAt(angle)
  return { x: v.x * cos - v.y * sin, y: v.x * sin + v.y * cos }
}

/** `p` turned counter-clockwise about `center`. */
export function rotateAbout(center: Point, p: Point, angle: number): Point {
  const { x: cos, y: sin } = unitAt(angle)
  const dx = p.x - center.x
  const dy = p.y - center.y
  return { x: center.x + dx * cos - dy * sin, y: center.y + dx * sin + dy * cos }
}

export const polar = (center: Point, radius: number, angle: number): Point => along(center, unitAt(angle), radius)

export const transform = (p: Point, m: MatrixRecord): Point => ({
  x: m.a * p.x + m.c * p.y + m.tx,
  y: m.b * p.x + m.d * p.y + m.ty,
})

/** The same place within `tol`. Exact equality is asked first: it is frequent, cheap and holds for infinite coordinates. */
export function samePoint(a: Point, b: Point, tol: number = DEFAULT_TOL): boolean {
  if (a.x === b.x && a.y === b.y) return true
  const dx = b.x - a.x
  const dy = b.y - a.y
  return dx * dx + dy * dy <= tol * tol
}

/** Each place once, where it comes first. */
export function distinct<T extends Point>(points: readonly T[], tol?: number): T[] {
  const kept: T[] = []
  for (const p of points) if (!kept.some((known) => samePoint(known, p, tol))) kept.push(p)
  return kept
}

export const clamp = (x: number, min: number, max: number): number => Math.max(min, Math.min(x, max))
