import type { OsnapPoint } from '#database/core/objects/entity.ts'
import { arcCircle } from '#geometry/arc/arcMath.ts'
import { footOnLine, distanceToSegment } from '#geometry/line/lineMath.ts'
import { itemArc, itemCenter, itemPointAt, nearestOnItem } from '#geometry/polyline/segments.ts'
import { GeoPoint } from '#geometry/base/point.ts'
import type { Point, PolylineArcItem, PolylineItem, SnapResult } from '#geometry/base/types.ts'
import { distance, pointTowards, samePoint, side } from '#geometry/base/vec.ts'
import { normalSnap, quadrantPoints, type Round, tangentSnap } from '../base/round.ts'
import { type ExtensionPoint, leastOf } from '../base/snapResults.ts'

type Items = readonly PolylineItem[]

const isArc = (item: PolylineItem): item is PolylineArcItem => item.type === 'arc'

const roundOf = (item: PolylineArcItem): Round => {
  const arc = itemArc(item)
  return { circle: arcCircle(arc), arc }
}

export interface NearItem extends SnapResult {
  item: PolylineItem
  minIndex: number
}

export function nearestItem(items: Items, pos: Point): NearItem | undefined {
  let best: NearItem | undefined
  for (let i = 0; i < items.length; i++) {
    const { point, distance: minDist } = nearestOnItem(items[i], pos)
    if (!best || minDist < best.minDist) best = { item: items[i], snapPos: point, minDist, minIndex: i }
  }
  return best
}

export const arcCenters = (items: Items): Point[] => items.filter(isArc).map(itemCenter)

export const arcCentersNear = (items: Items, pos: Point, tol: number): Point[] =>
  items
    .filter((item) => isArc(item) && nearestOnItem(item, pos).distance <= tol)
    .map((i) => itemCenter(i as PolylineArcItem))

export const itemQuadrants = (items: Items): Point[] => items.filter(isArc).flatMap((i) => quadrantPoints(roundOf(i)))

export const itemMiddles = (items: Items): Point[] => items.map((item) => itemPointAt(item, 0.5))

/** The perpendicular from `from` on the item under the pointer. */
export function perpendicularSnap(items: Items, from: Point, pos: Point, tol: number): OsnapPoint | undefined {
  const near = nearestItem(items, pos)
  if (!near || near.minDist > tol) return undefined
  if (isArc(near.item)) return normalSnap(roundOf(near.item), from, pos, tol, near.snapPos)
  const snapPos = footOnLine(near.item.startPoint, near.item.endPoint, from)
  const fromNearest = distance(snapPos, near.snapPos)
  // A foot under the pointer counts like the point under the pointer.
  return { snapPos, minDist: fromNearest < tol ? near.minDist : fromNearest }
}

/** The tangent from `from` to the arc under the pointer. */
export function itemTangentSnap(items: Items, from: Point, pos: Point, tol: number): OsnapPoint | undefined {
  const near = nearestItem(items.filter(isArc), pos)
  if (!near || near.minDist > tol) return undefined
  return tangentSnap(roundOf(near.item as PolylineArcItem), from, pos, tol, near.minDist)
}

/** Where the pointer follows an item beyond the tracked vertex `from`. */
function itemExtension(item: PolylineItem, from: Point, pos: Point, tol: number): SnapResult | undefined {
  if (isArc(item)) {
    const center = itemCenter(item)
    const minDist = Math.abs(distance(center, pos) - item.radius)
    return minDist < tol ? { snapPos: pointTowards(center, pos, item.radius), minDist } : undefined
  }
  return GeoPoint.getPosWithParallelSnap(item.startPoint, item.endPoint, from, pos, tol)
}

export function extensionSnap(
  items: Items,
  pos: Point,
  tol: number,
  startPoints: readonly Point[],
): ExtensionPoint | undefined {
  for (const from of startPoints) {
    for (const item of items) {
      if (!samePoint(item.startPoint, from) && !samePoint(item.endPoint, from)) continue
      const found = itemExtension(item, from, pos, tol)
      if (found) return { ...found, startPos: from, type: item.type, dataItem: item }
    }
  }
  return undefined
}

/** Whether the chain passes the point on its left, judged by its nearest chord. */
export function isRightOfChain(points: readonly Point[], pos: Point): boolean {
  const chords = points.slice(1).map((end, i) => ({ start: points[i], end }))
  const nearest = leastOf(chords, ({ start, end }) => distanceToSegment(start, end, pos))
  return !!nearest && side(nearest.start, nearest.end, pos) < 0
}
