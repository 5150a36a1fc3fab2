import type { GeoCurve } from '#geometry/curve/curve.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'

/** Outlines without what no way depends on. Questions about them grow with the square of their corners. */

/** How far a corner may stand out of a straight wall and not count, in millimetres. */
const STRAIGHT = 100
const CLOSE = 10

export function filterClosePoints(points: readonly Point[] | undefined, least = CLOSE): Point[] {
  const kept: Point[] = []
  for (const point of points ?? []) {
    const last = kept.at(-1)
    if (!last || distance(last, point) >= least) kept.push(point)
  }
  return kept
}

/** The first and the last point always stay. */
export function filterUnnecessaryPoints(points: readonly Point[], tolerance = STRAIGHT): Point[] {
  if (points.length <= 2) return [...points]
  const kept = [points[0]]
  for (let i = 1; i < points.length - 1; i++)
    if (!GeoPoint.isColinear(kept[kept.length - 1], points[i], points[i + 1], tolerance)) kept.push(points[i])
  return filterClosePoints([...kept, points[points.length - 1]])
}

export function findLongestDistance(points: readonly Point[]): { distance: number; points: Point[] } {
  if (points.length !== 4) throw new Error('必须提供恰好4个点')
  let longest: { distance: number; points: Point[] } = { distance: 0, points: [] }
  points.forEach((a, i) => {
    for (const b of points.slice(i + 1)) {
      const between = distance(a, b)
      if (between > longest.distance) longest = { distance: between, points: [a, b] }
    }
  })
  return longest
}

/** A curve of an outline, and the entity that it comes from. */
export interface OutlineItem {
  id: string
  geo: GeoCurve
}

function merged(a: OutlineItem, b: OutlineItem): OutlineItem | undefined {
  if (!(a.geo instanceof GeoLine && b.geo instanceof GeoLine && GeoLine.isCollinear(a.geo, b.geo, STRAIGHT)))
    return undefined
  const [from, to] = findLongestDistance([a.geo.p1, a.geo.p2, b.geo.p1, b.geo.p2]).points
  return from && { id: a.id, geo: new GeoLine(from, to) }
}

/** Straight neighbours in one line become one. `mergedIds` learns which ones each of them stands for. */
export function filterUnnecessaryGeos(items: readonly OutlineItem[], mergedIds: Map<string, string[]>): OutlineItem[] {
  if (items.length <= 2) return [...items]
  const join = (a: OutlineItem, b: OutlineItem): OutlineItem | undefined => {
    const one = merged(a, b)
    if (one) mergedIds.set(a.id, [...(mergedIds.get(a.id) ?? []), b.id])
    return one
  }
  const kept: OutlineItem[] = []
  for (const item of items) {
    const last = kept.at(-1)
    const one = last && join(last, item)
    if (one) kept[kept.length - 1] = one
    else kept.push(item)
  }
  // The outline is closed.
  const around = kept.length > 1 && join(kept[0], kept[kept.length - 1])
  return around ? [around, ...kept.slice(1, -1)] : kept
}
