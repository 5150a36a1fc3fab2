import { toDegree, withinTurn } from '#common/numbers/angles.ts'
import type { Point } from './types.ts'

export { normalizeDegrees, toDegree, toRadian } from '#common/numbers/angles.ts'

export const TWO_PI = 2 * Math.PI

/** Degrees turned on by radians; whole turns are none. */
export const turnedDegrees = (degrees: number, radians: number): number => ((degrees + toDegree(radians)) % 360) + 0

/** Rounded, a quarter turn leaves this much of the other coordinate. */
const NO_PART = 1e-15
const exact = (part: number) => (Math.abs(part) < NO_PART ? 0 : part)

/** The cosine and sine of an angle, exactly 0 and 1 after quarter turns: what stood level stands upright then. */
export const unitAt = (angle: number): Point => ({ x: exact(Math.cos(angle)), y: exact(Math.sin(angle)) })

/** Into [0, 2π) by whole turns. */
export const normalizeRadian = (angle: number): number => withinTurn(angle, TWO_PI)

/** Direction from `a` to `b` in [0, 2π), unrounded: what geometry is built from. */
export function directionAngle(a: Point, b: Point): number {
  const angle = Math.atan2(b.y - a.y, b.x - a.x)
  return angle < 0 ? withinTurn(angle + TWO_PI, TWO_PI) : angle + 0
}

/** How far one turns from direction `from` to direction `to`, in [0, 2π). */
export const sweepBetween = (from: number, to: number, clockwise = false): number =>
  normalizeRadian(clockwise ? from - to : to - from)

/** Whether a direction lies within `sweep` of `start`, both bounds widened by `tol`. */
export function isAngleInSweep(angle: number, start: number, sweep: number, clockwise = false, tol = 0): boolean {
  const turned = sweepBetween(start, angle, clockwise)
  return turned <= sweep + tol || turned >= TWO_PI - tol
}
