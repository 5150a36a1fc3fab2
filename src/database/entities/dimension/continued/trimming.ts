import type { LineRecord, Point } from '#geometry/base/types.ts'
import { add, distance, sub } from '#geometry/base/vec.ts'
import { asSpans, type Mark, remains } from '#geometry/curve/remains.ts'
import { TrimUtil } from '#geometry/curve/trimUtil.ts'
import { footRatio, isOnSegment, nearestOnSegment } from '#geometry/line/lineMath.ts'
import { type ChainItem, chainPart, topLine } from './chain.ts'

/** Chains are extended and trimmed like one line: that on which their distances stand. */

/** Of the places that it could be extended to the nearest at each end. */
export function nearestAtEnds([start, end]: readonly Point[], found: readonly Point[]): Point[] {
  const nearestTo = (own: Point, other: Point) =>
    found
      .filter((point) => distance(point, own) < distance(point, other))
      .sort((a, b) => distance(a, own) - distance(b, own))
      .slice(0, 1)
  return [...nearestTo(start, end), ...nearestTo(end, start)]
}

/** A single point moves the end that it is nearer to. */
const withOneMoved = ([start, end]: [Point, Point], point: Point): [Point, Point] =>
  distance(point, start) < distance(point, end) ? [point, end] : [start, point]

/** The chain with its first and last distance drawn out to these points. */
export function extended(items: readonly ChainItem[], points: readonly Point[]): ChainItem[] {
  const { linePoint1 } = items[0]
  const sorted = [...points].sort((a, b) => distance(a, linePoint1) - distance(b, linePoint1))
  const [start, end] = topLine(items)
  const own = sorted.length > 1 ? [sorted[0], sorted[sorted.length - 1]] : withOneMoved([start, end], sorted[0])
  const last = items.length - 1
  return items.map((item, i) => ({
    ...item,
    ...(i === 0 && { linePoint1: add(linePoint1, sub(own[0], start)) }),
    ...(i === last && { linePoint2: add(item.linePoint2, sub(own[1], end)), dimLinePoint: own[1] }),
  }))
}

/** Between which of the points, or ends of the chain, each pick lies. */
export function trimBounds(items: readonly ChainItem[], picks: readonly Point[], points: readonly Point[]): Point[] {
  const [start, end] = topLine(items)
  const candidates = [...points, start, end]
  return picks.flatMap((pick) => TrimUtil.getTrimLineTwoPoints(nearestOnSegment(start, end, pick), candidates))
}

function marksOn(items: readonly ChainItem[], points: readonly Point[]): Mark[] {
  const [start, end] = topLine(items)
  const length = distance(start, end)
  return points.map((point) => ({ at: length * Math.min(1, Math.max(0, footRatio(start, end, point))), point }))
}

/** The chains that remain without the parts between the points. */
export function remainingChains(items: readonly ChainItem[], points: (Point | Point[])[]): ChainItem[][] {
  const spans = asSpans(points).map((span) => marksOn(items, span) as [Mark, Mark])
  const [first, last] = marksOn(items, topLine(items))
  return remains(first, last, spans).map(([from, to]) => chainPart(items, from.at, to.at))
}

export function partBetween(items: readonly ChainItem[], points: readonly Point[]): ChainItem[] {
  const [from, to] = marksOn(items, points).sort((a, b) => a.at - b.at)
  return chainPart(items, from.at, to.at)
}

/** Joins two lines of one direction that share a stretch; the first becomes the whole. */
export function joinLines(line1: LineRecord, line2: LineRecord): void {
  const [start1, end1] = [
    { x: line1.x1, y: line1.y1 },
    { x: line1.x2, y: line1.y2 },
  ]
  const [start2, end2] = [
    { x: line2.x1, y: line2.y1 },
    { x: line2.x2, y: line2.y2 },
  ]
  const [hasStart, hasEnd] = [start1, end1].map((point) => isOnSegment(start2, end2, point))
  const write = (a: Point, b: Point) => Object.assign(line1, { x1: a.x, y1: a.y, x2: b.x, y2: b.y })
  const join = (kept: Point) =>
    distance(kept, end2) < distance(kept, start2) ? write(start2, kept) : write(kept, end2)
  if (hasEnd && !hasStart) join(start1)
  else if (hasStart && !hasEnd) join(end1)
  else write(start2, end2)
}
