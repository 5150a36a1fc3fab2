import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { Point, PolylineItem } from '../base/types.ts'
import { cross, distance, samePoint, side, sub } from '../base/vec.ts'
import { itemCenter, itemDirection, nearestOnItem } from './segments.ts'

function isLeftOfItem(item: PolylineItem, p: Point): boolean {
  if (item.type !== 'arc') return side(item.startPoint, item.endPoint, p) >= 0
  return distance(itemCenter(item), p) > item.radius === item.isSweep
}

/** Sine of the angle from the direction of travel to the point, both seen from the nearest place of the item. */
function sineTo(item: PolylineItem, p: Point, nearest: Point, away: number): number {
  if (away === 0) return 0
  const atEnd = samePoint(nearest, item.endPoint)
  if (!atEnd && !samePoint(nearest, item.startPoint)) return isLeftOfItem(item, p) ? 1 : -1
  return cross(itemDirection(item, atEnd), sub(p, nearest)) / away
}

/**
 * Whether the point lies left of the polyline or on it, as its nearest item sees it. Of the two items at a vertex the
 * one that sees the point more to its side is right.
 */
export function isLeftOfItems(items: readonly PolylineItem[], p: Point): boolean {
  let shortest = Infinity
  let sine = 0
  for (const item of items) {
    const { point, distance: away } = nearestOnItem(item, p)
    if (away > shortest + DEFAULT_TOL) continue
    const candidate = sineTo(item, p, point, away)
    if (away < shortest - DEFAULT_TOL || Math.abs(candidate) > Math.abs(sine)) sine = candidate
    shortest = Math.min(shortest, away)
  }
  return sine >= 0
}
