import type { Point } from '#geometry/base/types.ts'

/** As 32-bit numbers, coordinates up to here are exact to a hundredth. */
export const PosValueLimit = 1e5

/** Regions are twice the limit wide and lie about zero. What is between two of them belongs to the lower one. */
export const getNumRegion = (value: number, limit: number): number => Math.ceil(value / (2 * limit) - 0.5) + 0

export interface PositionRegion {
  x: number
  y: number
  key: string
  /** Coordinates relative to this point stay within the limit. */
  base: Point
}

export function getPositionRegion(point: Readonly<Point>, isPrecise = false): PositionRegion {
  const limit = isPrecise ? PosValueLimit / 4 : PosValueLimit
  const x = getNumRegion(point.x, limit)
  const y = getNumRegion(point.y, limit)
  return { x, y, key: `${x}:${y}`, base: { x: 2 * limit * x, y: 2 * limit * y } }
}
