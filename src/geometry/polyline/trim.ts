import type { Point, PolylineItem } from '../base/types.ts'
import { samePoint } from '../base/vec.ts'
import { isClosed } from './items.ts'
import { allPointParams, paramPoint, sliceItems } from './params.ts'
import { itemFraction, nearestOnItem } from './segments.ts'

/** Cutting a polyline at points, its arcs included. */

type Items = readonly PolylineItem[]

/** How far beside the polyline the user may have pointed. */
const PICK_TOL = 0.1

/** Cuts nearer to each other than this part of an item are one. */
const SAME_CUT = 1e-9

/** The parameters of the points, rising; a place that the polyline passes twice has two. */
function cutsAt(items: Items, points: readonly Point[]): number[] {
  const count = items.length
  const ring = isClosed(items)
  const params = points.flatMap((p) => allPointParams(items, p)).map((param) => (ring ? param % count : param))
  params.sort((a, b) => a - b)
  return params.filter((param, i) => !(param - params[i - 1] <= SAME_CUT))
}

/**
 * The polyline cut at the points. A closed one loses its seam: unless its first vertex is among the points, the pieces
 * on both sides of it stay together, as the last piece.
 */
export function splitAtPoints(items: PolylineItem[], points: readonly Point[]): PolylineItem[][] {
  const count = items.length
  const cuts = cutsAt(items, points).filter((param) => param > 0 && param < count)
  if (!cuts.length) return [items]
  const keepsSeam = !isClosed(items) || points.some((p) => samePoint(p, items[0].startPoint))
  const starts = keepsSeam ? [0, ...cuts] : cuts
  const ends = keepsSeam ? [...cuts, count] : [...cuts.slice(1), cuts[0] + count]
  return starts.map((from, i) => sliceItems(items, from, ends[i], points))
}

/** Where the polyline passes a place more than once, `param` tells which time is meant. */
type TrimPoint = Point & { param?: number }

/** The ends, in the polyline's direction, of the stretch between two crossings that the user points at. */
export function trimSpan(items: Items, pick: Point, crossings: readonly Point[], quickMode = false): TrimPoint[] {
  const count = items.length
  const picked = nearestParam(items, pick)
  if (picked === undefined || (!crossings.length && !quickMode)) return []
  const end = (param: number): TrimPoint => {
    const place = paramPoint(items, param)
    // A vertex goes before a crossing that was calculated there.
    const { x, y } = (!Number.isInteger(param) && crossings.find((p) => samePoint(p, place))) || place
    return cutsAt(items, [{ x, y }]).length > 1 ? { x, y, param } : { x, y }
  }
  if (!crossings.length) return [end(0), end(count)]
  const ring = isClosed(items)
  const cuts = cutsAt(items, crossings).filter((param) => ring || (param > 0 && param < count))
  // One cut opens a ring and takes nothing from it.
  if (cuts.length < (ring ? 2 : 1)) return []
  const before = cuts.filter((param) => param <= picked).pop() ?? (ring ? cuts[cuts.length - 1] : 0)
  const after = cuts.find((param) => param > picked) ?? (ring ? cuts[0] : count)
  return [end(before), end(after)]
}

function nearestParam(items: Items, p: Point): number | undefined {
  let best: number | undefined
  let shortest = PICK_TOL
  items.forEach((item, i) => {
    const nearest = nearestOnItem(item, p)
    const fraction = nearest.distance <= shortest ? itemFraction(item, nearest.point) : undefined
    if (fraction === undefined) return
    shortest = nearest.distance
    best = i + fraction
  })
  return best
}

/** What is left of the polyline without the stretches between the given ends. */
export function trimRemains(items: Items, spans: readonly (readonly TrimPoint[])[]): PolylineItem[][] {
  const count = items.length
  const removed = spans.flatMap(([from, to]) => removedSpan(items, from, to) ?? [])
  if (!removed.length) return []
  // A ring is opened where the first removed stretch ends, so that no kept one runs across its seam.
  const origin = isClosed(items) ? removed[0].to : 0
  const shifted = removed.map(({ from, to }) => ({ from: forward(origin, from, count) % count, length: to - from }))
  const cuts = spans.flat()
  const kept: PolylineItem[][] = []
  const keep = (from: number, to: number) => {
    const start = (from + origin) % count
    if (to - from > SAME_CUT) kept.push(sliceItems(items, start, start + to - from, cuts))
  }
  let at = 0
  for (const { from, length } of shifted.sort((a, b) => a.from - b.from)) {
    keep(at, from)
    at = Math.max(at, from + length)
  }
  keep(at, count)
  return kept
}

/** How far one goes along a ring of `count` items from one parameter to another; all around to the same one. */
function forward(from: number, to: number, count: number): number {
  const way = (((to - from) % count) + count) % count
  return way <= SAME_CUT ? count : way
}

/** The shortest stretch from one point on to the other; on an open polyline in either direction. */
function removedSpan(items: Items, a: TrimPoint, b: TrimPoint): { from: number; to: number } | undefined {
  const starts = a.param === undefined ? allPointParams(items, a) : [a.param]
  const ends = b.param === undefined ? allPointParams(items, b) : [b.param]
  const ring = isClosed(items)
  let best: { from: number; to: number } | undefined
  for (const from of starts) {
    for (const to of ends) {
      const span = ring
        ? { from, to: from + forward(from, to, items.length) }
        : { from: Math.min(from, to), to: Math.max(from, to) }
      const length = span.to - span.from
      if (length > SAME_CUT && (!best || length < best.to - best.from)) best = span
    }
  }
  return best
}
