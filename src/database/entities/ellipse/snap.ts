/*
 * Chooses a perpendicular or tangent snap from points the caller has already computed. Without a
 * `nearest` result neither function gives a snap.
 */
import type { OsnapPoint } from '#database/core/entity.ts'
import type { Point, SnapResult } from '#geometry/types.ts'
import { distance } from '#geometry/vec.ts'
import { nearestOf } from '../snapResults.ts'

/** Ellipses and elliptical arcs; `nearest` is the curve under the pointer, if it is there. */

export function feetSnap(
  feet: readonly Point[],
  pos: Point,
  tol: number,
  nearest: SnapResult | undefined,
): OsnapPoint | undefined {
  // A missing `nearest` short-circuits, so the feet aren't even searched.
  const snapPos = nearest && nearestOf(feet, pos)
  const length = snapPos ? distance(snapPos, pos) : Infinity
  return snapPos && length <= tol ? { snapPos, length } : undefined
}

export function ovalTangentSnap(
  touches: readonly Point[],
  pos: Point,
  tol: number,
  nearest: SnapResult | undefined,
): OsnapPoint | undefined {
  const snapPos = nearest && nearestOf(touches, pos)
  if (!snapPos) return undefined
  const away = distance(snapPos, pos)
  // Within the tolerance the point's own distance ranks it; otherwise the curve's distance does
  // and `length` carries the point's.
  return away <= tol ? { snapPos, minDist: away } : { snapPos, minDist: nearest.minDist, length: away }
}
