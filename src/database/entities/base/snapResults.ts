import type { OsnapPoint } from '#database/core/objects/entity.ts'
import type { Point, SnapResult } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'

/** Snap candidates. Snapping asks for them on every pointer move and chooses among them itself. */

export const snapTo = (snapPos: Point, pos: Point): SnapResult => ({ snapPos, minDist: distance(snapPos, pos) })

export const snapToEach = (points: readonly Point[], pos: Point): SnapResult[] => points.map((p) => snapTo(p, pos))

export const listOf = <T>(result: T | undefined): T[] => (result === undefined ? [] : [result])

/** The candidate with the least measure, the first of equals. */
export function leastOf<T>(candidates: readonly T[], measure: (candidate: T) => number): T | undefined {
  let best: T | undefined
  let lowest = Infinity
  for (const candidate of candidates) {
    const value = measure(candidate)
    if (value < lowest) {
      lowest = value
      best = candidate
    }
  }
  return best
}

export const nearestOf = <T extends Point>(points: readonly T[], pos: Point): T | undefined =>
  leastOf(points, (p) => distance(p, pos))

/** A direction that other lines can be drawn parallel to. */
export interface ParallelReference {
  snapPos: Point
  start: Point
  end: Point
}

/** What a tracked end point offers beyond its curve. */
export type ExtensionPoint = OsnapPoint & { startPos: Point }

interface Extendable {
  getEndPoints(): Point[]
  getExtension(pos: Point, tol: number): ExtensionPoint | undefined
}

/** The extension of a curve one end of which is tracked. */
export function extensionFromEnds(
  curve: Extendable,
  pos: Point,
  tol: number,
  startPoints: readonly Point[],
): ExtensionPoint | undefined {
  const startPos = startPoints.find((p) => curve.getEndPoints().some((end) => samePoint(end, p)))
  const found = startPos && curve.getExtension(pos, tol)
  return found && { ...found, startPos }
}
