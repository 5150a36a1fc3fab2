import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import type { SelectPoint } from '#database/core/objects/entity.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import type { DbCurve } from '../base/curve.ts'
import { type LoopRecord, recordOf } from './loops.ts'

/** Grips of a boundary are numbered through all its curves, loop by loop. */

type Update = [loop: number, curve: number, record: LoopRecord]

/** The curves that change when a grip is dragged: its own, and those that share the corners which move with it. */
export function movedGrip(loops: readonly DbCurve[][], index: number, to: Point): Update[] {
  let before = index
  for (const [l, loop] of loops.entries()) {
    for (const [c, curve] of loop.entries()) {
      const count = curve.getGripPoints().length
      if (before < count) return dragged(loop, c, before, to).map(([k, record]) => [l, k, record])
      before -= count
    }
  }
  return []
}

function dragged(loop: readonly DbCurve[], at: number, grip: number, to: Point): [curve: number, record: LoopRecord][] {
  const curve = loop[at].clone()
  const corners = curve.getEndPoints()
  curve.moveGripPointsAt(grip, to)
  const next = curve.getEndPoints()
  const followers = loop.flatMap((other, k): [number, LoopRecord][] => {
    if (k === at) return []
    const copy = other.clone()
    corners.forEach((corner, i) => {
      if (samePoint(corner, next[i])) return
      const shared = copy.getGripPoints().findIndex((p) => samePoint(p, corner, HATCH_TOL))
      if (shared >= 0) copy.moveGripPointsAt(shared, next[i])
    })
    return copy.attrs === other.attrs ? [] : [[k, recordOf(copy)]]
  })
  return [[at, recordOf(curve)], ...followers]
}

/** The grips inside a rectangle that a stretch takes along: corners, and the centres of circles. */
export function cornerGrips(loops: readonly DbCurve[][], rect: Rect): SelectPoint[] {
  let index = 0
  return loops.flat().flatMap((curve) => {
    const corners = curve.getEndPoints()
    return curve.getGripPoints().flatMap((point, i) => {
      const counts = corners.length ? corners.some((corner) => samePoint(corner, point)) : i === 0
      const number = index++
      return counts && GeoPoint.isPointInRect(point, rect) ? [{ index: number, point: { x: point.x, y: point.y } }] : []
    })
  })
}
