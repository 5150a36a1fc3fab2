import type { DbEntity } from '#database/core/objects/entity.ts'
import { isOnSegment } from '#geometry/line/lineMath.ts'
import type { Point } from '#geometry/base/types.ts'

/** The ends of the straight stretch of an entity on which a point lies. */
export function segmentAt(entity: DbEntity, p: Point): [Point, Point] | undefined {
  const points = entity.getEndPoints()
  for (let i = 1; i < points.length; i++)
    if (isOnSegment(points[i - 1], points[i], p, 1e-6)) return [points[i - 1], points[i]]
  return undefined
}
