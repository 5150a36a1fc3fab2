import type { Point } from '../base/types.ts'
import { samePoint } from '../base/vec.ts'

/** A point of a curve with its position along it. */
export interface Mark {
  at: number
  point: Point
}

/** Pieces to remove come as pairs of points, one pair also as its two points. */
export const asSpans = (points: readonly (Point | readonly Point[])[]): Point[][] =>
  points.length && !Array.isArray(points[0]) ? [[...(points as Point[])]] : (points as Point[][]).map((s) => [...s])

/** What is left from `first` to `last` once the removed pieces are gone, in order. */
export function remains(first: Mark, last: Mark, removed: readonly [Mark, Mark][]): [Mark, Mark][] {
  const kept: [Mark, Mark][] = []
  const keep = (from: Mark, to: Mark) => {
    if (to.at > from.at && !samePoint(from.point, to.point)) kept.push([from, to])
  }
  const spans = removed.map(([a, b]) => (a.at <= b.at ? [a, b] : [b, a])).sort((s, t) => s[0].at - t[0].at)
  let from = first
  for (const [a, b] of spans) {
    keep(from, a)
    if (b.at > from.at) from = b
  }
  keep(from, last)
  return kept
}
