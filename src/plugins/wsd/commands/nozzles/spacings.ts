import type { Point } from '#geometry/base/types.ts'
import { add, distance, dot, lerp, sub } from '#geometry/base/vec.ts'
import { direction, footOnLine } from '#geometry/line/lineMath.ts'
import { apart } from './crossings.ts'

/** The measured distances of sprinklers, and where the dimension line of each ends. */
export interface Measured {
  linePoint1: Point
  linePoint2: Point
  dimLinePoint: Point
}

/** More of them are measured along one line; two or three from one to the next. */
const FEW = 3

/** From a line to the pointer, square to it. */
const awayFrom = (from: Point, to: Point, pointer: Point): Point => sub(pointer, footOnLine(from, to, pointer))

/** Where each is measured: of many its place along the line through the first two. */
export const measuredAt = (places: readonly Point[]): readonly Point[] =>
  places.length > FEW ? places.map((place) => footOnLine(places[0], places[1], place)) : places

/** In their order along the line through the first two. */
export function measuredPlaces(places: readonly Point[]): Point[] {
  const [first, second] = places
  if (!second) return []
  const way = direction(first, second)
  const points = measuredAt(places)
  return apart(points).sort((a, b) => dot(sub(a, first), way) - dot(sub(b, first), way))
}

/** `outer` are places beyond the first and the last one, where a wall or an axis is. */
export function spacingsOf(
  places: readonly Point[],
  pointer: Point,
  outer: { before?: Point; behind?: Point } = {},
): Measured[] {
  const points = measuredPlaces(places)
  if (points.length < 2) return []
  const all = [...(outer.before ? [outer.before] : []), ...points, ...(outer.behind ? [outer.behind] : [])]
  const away = awayFrom(places[0], places[1], pointer)
  const isOneLine = places.length > FEW
  return all.slice(1).map((linePoint2, i) => {
    const linePoint1 = all[i]
    const off = isOneLine ? away : awayFrom(linePoint1, linePoint2, pointer)
    return { linePoint1, linePoint2, dimLinePoint: add(linePoint2, off) }
  })
}

/** As far beyond an outer sprinkler as a wall or an axis is looked for. */
export const lookBeyond = (from: Point, end: Point, reach: number): Point =>
  lerp(from, end, 1 + reach / (distance(from, end) || 1))
