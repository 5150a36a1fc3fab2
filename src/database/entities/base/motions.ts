import { toDegree, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { sub, unit } from '#geometry/base/vec.ts'

/** The transforms behind move, rotate, scale and mirror, so that a class says only once how a matrix changes it. */

const ORIGIN: Point = { x: 0, y: 0 }

/** The linear part with `base` as its fixed point. */
const about = (base: Point, a: number, b: number, c: number, d: number): MatrixRecord => ({
  a,
  b,
  c,
  d,
  tx: base.x - (a * base.x + c * base.y),
  ty: base.y - (b * base.x + d * base.y),
})

export const moving = ({ x, y }: Point): MatrixRecord => ({ a: 1, b: 0, c: 0, d: 1, tx: x, ty: y })
/** Whether everything keeps its directions and sizes. */
export const isMove = ({ a, b, c, d }: MatrixRecord): boolean => a === 1 && b === 0 && c === 0 && d === 1

export function turning(angle: number, base: Point = ORIGIN): MatrixRecord {
  const { x: cos, y: sin } = unitAt(angle)
  return about(base, cos, sin, -sin, cos)
}

export const scaling = (base: Point, factor: number): MatrixRecord => about(base, factor, 0, 0, factor)

export function mirroring(p1: Point, p2: Point): MatrixRecord {
  const { x, y } = unit(sub(p2, p1))
  return about(p1, x * x - y * y, 2 * x * y, 2 * x * y, y * y - x * x)
}

export const mirrors = ({ a, b, c, d }: MatrixRecord): boolean => a * d - b * c < 0

/** Degrees by which a block turns what is level in it. Mirrored writing stays as it reads. */
export const turnOf = (tf: MatrixRecord): number => (mirrors(tf) ? 0 : toDegree(Math.atan2(tf.b, tf.a)))

export interface Similarity {
  /** By which lengths grow. */
  factor: number
  mirrors: boolean
}

/** Factors that differ by less of their size are the same: products of block factors are rounded. */
const SAME_FACTOR = 1e-6
const EXACT: Similarity = { factor: 1, mirrors: false }

/** Nothing for a transform that makes no circle of a circle. */
export function similarityOf(tf: MatrixRecord): Similarity | undefined {
  if (isMove(tf)) return EXACT
  const { a, b, c, d } = tf
  const determinant = a * d - b * c
  const square = Math.abs(determinant)
  const [p, q] = [a * a + b * b, c * c + d * d]
  const slack = 2 * SAME_FACTOR * Math.max(p, q)
  if (Math.abs(p - q) > slack || Math.abs(a * c + b * d) > slack) return undefined
  // Turning changes no length, however its sine and cosine are rounded.
  const factor = Math.abs(square - 1) < 1e-14 ? 1 : Math.sqrt(square)
  return { factor, mirrors: determinant < 0 }
}
