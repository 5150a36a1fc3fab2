import type { OsnapPoint } from '#database/core/objects/entity.ts'
import type { Perpendicular } from '#geometry/curve/curve.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { type ExtensionPoint, leastOf, type ParallelReference } from './snapResults.ts'

/** What lines, rays, construction lines and straight sides answer alike. */

/** The foot of the perpendicular from `from`, which may lie beyond the ends. */
export function footOn(a: Point, b: Point, from: Point, pos: Point): OsnapPoint {
  const snapPos = footOnLine(a, b, from)
  return { snapPos, length: distance(snapPos, pos) }
}

/** Where the pointer follows the line beyond the tracked end `from`. */
export function extensionFrom(a: Point, b: Point, from: Point, pos: Point, tol: number): ExtensionPoint | undefined {
  const direction = samePoint(from, a) ? [a, b] : samePoint(from, b) ? [b, a] : undefined
  const snap = direction && GeoPoint.getPosWithParallelSnap(direction[0], direction[1], from, pos, tol)
  return snap && { ...snap, startPos: from }
}

/** The first side that the pointer is near to, as a direction for parallel tracking. */
export function parallelSide(points: readonly Point[], pos: Point, tol: number): ParallelReference | undefined {
  for (let i = 0; i + 1 < points.length; i++) {
    const start = points[i]
    const end = points[i + 1]
    const snapPos = footOnLine(start, end, pos)
    if (distance(snapPos, pos) < tol && GeoPoint.checkPointBetweenTwoPoint(start, end, snapPos, 1e-6)) {
      return { snapPos, start, end }
    }
  }
  return undefined
}

/** The foot on the nearest side that has one within its ends, else on the nearest extension. */
export function nearestFoot(items: readonly PolylineItem[], point: Point): Perpendicular {
  const feet = items.map((item) => GeoPolyline.polylineItemToGeo(item).getPerpendicularPointAndExtendLine(point))
  const within = feet.filter(({ start }) => !start)
  return leastOf(within.length ? within : feet, (foot) => distance(foot.point, point)) ?? { point }
}
