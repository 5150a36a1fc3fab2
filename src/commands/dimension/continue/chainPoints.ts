import type { ChainItem } from '#database/entities/dimension/continued/chain.ts'
import { otherEnd } from '#database/entities/dimension/continued/chain.ts'
import { keepTies } from '#database/entities/dimension/continued/ties.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { direction, footOnLine } from '#geometry/line/lineMath.ts'

/** Chains as their commands see them: measured points on one line, and the way from there to the dimension line. */

/** The look of each distance of a new chain. */
export type ItemLook = Omit<ChainItem, 'linePoint1' | 'linePoint2' | 'dimLinePoint'>

/** A chain through these points, in the order in which they lie from the first towards the second. */
export function chainThrough(points: readonly Point[], away: Point, look: ItemLook = {}): ChainItem[] {
  const [first, second] = points
  if (!second) return []
  const way = direction(first, second)
  const sorted = points.toSorted((a, b) => dot(sub(a, first), way) - dot(sub(b, first), way))
  return sorted.slice(1).map((linePoint2, i) => ({
    ...look,
    linePoint1: sorted[i],
    linePoint2,
    dimLinePoint: add(linePoint2, away),
  }))
}

export interface Inserted {
  items: ChainItem[]
  /** The end of the new extension line on the dimension line. */
  end: Point
}

/** The chain with one more measured point: it divides a distance, or is the new end. Nothing when it is there already. */
export function insertPoint(items: readonly ChainItem[], point: Point): Inserted | undefined {
  const [first] = items
  const last = items.at(-1)
  if (!first || !last) return undefined
  const foot = footOnLine(first.linePoint1, last.linePoint2, point)
  if (items.some((item) => samePoint(item.linePoint1, foot)) || samePoint(last.linePoint2, foot)) return undefined
  const way = direction(first.linePoint1, last.linePoint2)
  const placeOf = (p: Point) => dot(sub(p, first.linePoint1), way)
  const place = placeOf(foot)
  const end = add(foot, sub(last.dimLinePoint, last.linePoint2))
  const keep = (next: ChainItem[]) => ({ items: keepTies(next, items), end })
  const index = items.findIndex(({ linePoint2 }) => placeOf(linePoint2) > place)
  // What was written for one distance means neither of its parts.
  const bare = ({ textPt: _text, defaultTextPt: _default, dimensionText: _written, ...item }: ChainItem) => item
  if (index < 0) {
    const added = { ...bare(last), linePoint1: last.linePoint2, linePoint2: foot, dimLinePoint: end }
    return keep([...items, added])
  }
  const item = items[index]
  const before = { ...bare(item), linePoint2: foot, dimLinePoint: end }
  if (place < 0) {
    const added = { ...before, linePoint1: foot, linePoint2: item.linePoint1, dimLinePoint: otherEnd(item) }
    return keep([added, ...items])
  }
  return keep([...items.slice(0, index), before, { ...bare(item), linePoint1: foot }, ...items.slice(index + 1)])
}

/** A point on the chain's line at a typed length from another, on the side of the pointer. */
export function atLength(from: Point, way: Point, length: number, pointer: Point): Point {
  return along(from, way, dot(sub(pointer, from), way) < 0 ? -length : length)
}

/** The end that the pointer lies beyond, on the chain's dimension line continued. */
export function endBeyond([a, b]: readonly [Point, Point], pointer: Point): Point | undefined {
  const way = direction(a, b)
  const place = dot(sub(pointer, a), way)
  return place < 0 ? a : place > dot(sub(b, a), way) ? b : undefined
}
