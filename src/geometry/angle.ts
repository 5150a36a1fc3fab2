import type { Point } from './types.ts'

export const TWO_PI = 2 * Math.PI

export const toRadian = (degrees: number): number => (degrees * Math.PI) / 180
export const toDegree = (radians: number): number => (radians * 180) / Math.PI

function wrap(angle: number, turn: number): number {
  if (angle >= 0 && angle < turn) return angle + 0
  const rest = angle % turn
  const wrapped = rest < 0 ? rest + turn : rest
  // A tiny negative angle is rounded up to the whole turn.
  return wrapped === turn ? 0 : wrapped + 0
}

/** Into [0, 2π) by whole turns. */
export const normalizeRadian = (angle: number): number => wrap(angle, TWO_PI)
/** Into [0, 360) by whole turns. */
export const normalizeDegrees = (angle: number): number => wrap(angle, 360)

/** Direction from `a` to `b` in [0, 2π), unrounded: what geometry is built from. */
export function directionAngle(a: Point, b: Point): number {
  const angle = Math.atan2(b.y - a.y, b.x - a.x)
  return angle < 0 ? wrap(angle + TWO_PI, TWO_PI) : angle + 0
}

/** How far one turns from direction `from` to direction `to`, in [0, 2π). */
export const sweepBetween = (from: number, to: number, clockwise = false): number =>
  normalizeRadian(clockwise ? from - to : to - from)

/** Whether a direction lies within `sweep` of `start`, both bounds widened by `tol`. */
export function isAngleInSweep(angle: number, start: number, sweep: number, clockwise = false, tol = 0): boolean {
  const turned = sweepBetween(start, angle, clockwise)
  return turned <= sweep + tol || turned >= TWO_PI - tol
}
