/*
 * Answers where entities cross, whether a lasso touches parts of an entity, and which grips
 * coincide. The first two compare boxes before the costlier geometry.
 */
import { GeoBbox } from '#geometry/base/bbox.ts'
import { boxesMeet } from '#geometry/base/bboxMath.ts'
import type { GeoCurve } from '#geometry/curve/curve.ts'
import type { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbEntity } from './entity.ts'
import type { IntersectOptions } from './entityTypes.ts'

export function crossingsOf(entity: DbEntity, others: readonly DbEntity[], options?: IntersectOptions): Point[] {
  const geo = entity.toGeo()
  if (!geo) return []
  const result: Point[] = []
  for (const other of others) {
    // Extended or unbounded curves can cross outside their boxes, so the box test would lose
    // points.
    const anywhere = options?.extended || entity.isUnbounded || other.isUnbounded
    if (!anywhere && !boxesMeet(other.bbox(), entity.bbox())) continue
    // What is no curve itself, such as a block or a hatch, knows which of its parts are met.
    const found = other.toGeo()?.intersectWith(geo, options) ?? other.intersectWith(entity, options)
    // An empty list from the curve is an answer too; only null or undefined leads to the entity's
    // own method.
    result.push(...found)
  }
  return result
}

export function lassoMeetsParts(polyline: GeoCurve, parts: readonly DbEntity[]): boolean {
  const lasso = polyline.getBbox()
  return parts.some((part) => {
    const box = part.bbox()
    if (!boxesMeet(box, lasso)) return false
    // A part wholly inside crosses no edge of the lasso, hence the second test.
    return part.isIntersectedWithPolyline(polyline) || GeoBbox.isBboxInPolyline(box, polyline as GeoPolyline)
  })
}

/**
 * The answer includes the index itself, and is empty where no grip has it.
 */
export function gripsAtSamePlace(grips: readonly Point[], index: number): number[] {
  const target = grips[index]
  if (!target) return []
  return grips.flatMap((p, i) => (Math.hypot(p.x - target.x, p.y - target.y) <= 1e-6 ? [i] : []))
}
