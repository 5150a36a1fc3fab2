import { EXTEND_TOL } from '#common/numbers/tolerance.ts'
import { arcSweep } from '#geometry/arc/arcMath.ts'
import { GeoEllipseArc } from '#geometry/ellipse/ellipseArc.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { distanceToLine } from '#geometry/line/lineMath.ts'
import { isClosed } from '#geometry/polyline/items.ts'
import { isLargeArcAfterExtend, pointParam, sliceItems } from '#geometry/polyline/params.ts'
import {
  itemArc,
  itemCenter,
  itemFraction,
  itemLength,
  itemPointAt,
  nearestOnItem,
} from '#geometry/polyline/segments.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { add, distance, dot, samePoint, sub } from '#geometry/base/vec.ts'
import { updateArc } from '../arc/edit.ts'
import { get2LinePt } from '../line/edit.ts'

type Items = readonly PolylineItem[]

// ----- stretching -----

/** Vertices are numbered from 0. An arc that only one end leaves keeps its height above the chord. */
export function stretchItems(items: Items, picked: ReadonlySet<number>, offset: Point): PolylineItem[] {
  return items.map((item, i) => {
    const [start, end] = [picked.has(i), picked.has(i + 1)]
    if (!start && !end) return item
    const moved = {
      ...item,
      startPoint: start ? add(item.startPoint, offset) : item.startPoint,
      endPoint: end ? add(item.endPoint, offset) : item.endPoint,
    }
    if (item.type !== 'arc' || start === end) return moved
    const [fixed, from, to] = start
      ? [item.endPoint, item.startPoint, moved.startPoint]
      : [item.startPoint, item.endPoint, moved.endPoint]
    return { ...moved, ...updateArc(itemArc(item), fixed, from, to) }
  })
}

// ----- distorting -----

const SHORT_ARC = Math.PI / 12

/** Distorted, a long arc is far from any circle, and its short pieces are close to one each. */
export const inShortArcs = (items: Items): PolylineItem[] =>
  items.flatMap((item) => {
    if (item.type !== 'arc') return [item]
    const pieces = Math.max(1, Math.ceil(arcSweep(itemArc(item)) / SHORT_ARC - 1e-6))
    return Array.from({ length: pieces }, (_, i) => sliceItems([item], i / pieces, (i + 1) / pieces)[0])
  })

// ----- extending -----

/** The first of the points that the item's end reaches when it goes on in its line or circle. */
function reachedBy(item: PolylineItem, atStart: boolean, points: readonly Point[]): Point | undefined {
  const { startPoint: start, endPoint: end } = item
  const moving = atStart ? start : end
  if (item.type === 'arc') {
    const center = itemCenter(item)
    const onCircle = points.filter((p) => Math.abs(distance(center, p) - item.radius) <= EXTEND_TOL)
    const path = new GeoEllipseArc(start, end, item.radius, item.radius, item.isLargeArc, item.isSweep)
    return path.get2PathPt(moving, onCircle)?.[atStart ? 0 : 1]
  }
  if (samePoint(start, end)) return undefined
  const away = sub(moving, atStart ? end : start)
  const beyond = points.filter((p) => distanceToLine(start, end, p) <= EXTEND_TOL && dot(away, sub(p, moving)) > 0)
  return get2LinePt(new GeoLine(start, end), moving, beyond)?.[1]
}

/** Whether the point lies nearer to the start, along the polyline. */
function isNearStart(items: Items, pos: Point): boolean {
  const lengths = items.map(itemLength)
  const total = lengths.reduce((sum, l) => sum + l, 0)
  let nearest = { away: Infinity, at: 0 }
  let before = 0
  items.forEach((item, i) => {
    const { point, distance: away } = nearestOnItem(item, pos)
    if (away < nearest.away) nearest = { away, at: before + (itemFraction(item, point) ?? 0) * lengths[i] }
    before += lengths[i]
  })
  return nearest.at < total / 2
}

/**
 * The end nearer to the pick and the point that it reaches, in the polyline's direction: the point first when the start
 * goes there, the end first when the end does.
 */
export function get2PolylinePlusPt(items: Items, pick: Point, points: readonly Point[]): [Point, Point] | undefined {
  if (!items.length || isClosed(items)) return undefined
  const atStart = isNearStart(items, pick)
  const item = items[atStart ? 0 : items.length - 1]
  const reached = reachedBy(item, atStart, points)
  if (!reached) return undefined
  return atStart ? [reached, item.startPoint] : [item.endPoint, reached]
}

function withMovedEnd(items: Items, atStart: boolean, to: Point): PolylineItem[] {
  const index = atStart ? 0 : items.length - 1
  const item = items[index]
  const moved = { ...item, [atStart ? 'startPoint' : 'endPoint']: { x: to.x, y: to.y } }
  if (item.type === 'arc') {
    Object.assign(moved, { isLargeArc: isLargeArcAfterExtend(item, atStart ? item.endPoint : item.startPoint, to) })
  }
  return items.map((other, i) => (i === index ? moved : other))
}

/** The items with the end that the pair names moved to its other point; both ends when it names none. */
export function extendItems(items: Items, [a, b]: readonly Point[]): PolylineItem[] {
  const [first, last] = [items[0], items[items.length - 1]]
  if (samePoint(first.startPoint, b)) return withMovedEnd(items, true, a)
  if (samePoint(last.endPoint, a)) return withMovedEnd(items, false, b)
  const reaches = (atStart: boolean, p: Point) => !!reachedBy(atStart ? first : last, atStart, [p])
  const [start, end] = reaches(true, a) && reaches(false, b) ? [a, b] : [b, a]
  return withMovedEnd(withMovedEnd(items, true, start), false, end)
}

// ----- breaking -----

export interface PointIndex {
  /** Of a vertex. */
  vertex?: number
  /** Of the item that holds the point between its ends. */
  item?: number
}

export function pointIndex(items: Items, p: Point): PointIndex {
  const vertex = items.findIndex(({ startPoint }) => samePoint(startPoint, p))
  if (vertex >= 0) return { vertex }
  if (items.length && samePoint(items[items.length - 1].endPoint, p)) return { vertex: items.length }
  const item = items.findIndex((candidate) => itemFraction(candidate, p) !== undefined)
  return item >= 0 ? { item } : {}
}

/** What is left of the item when its start (index 0) or its end moves to a point of it. */
export function cutItem(item: PolylineItem, p: Point, index: number): PolylineItem {
  const fraction = itemFraction(item, p) ?? 0
  return index === 0 ? sliceItems([item], fraction, 1, [p])[0] : sliceItems([item], 0, fraction, [p])[0]
}

/** Adds the cut item and what follows it: to the second piece or, around the ring, in front of the first. */
export function joinRest(
  items: Items,
  closed: boolean,
  first: PolylineItem[],
  second: PolylineItem[],
  breakIndex: number,
  item: PolylineItem,
): void {
  const rest = [item, ...items.slice(breakIndex + 1)]
  if (closed) first.unshift(...rest)
  else second.push(...rest)
}

/**
 * What is left without the part from the first point on to the second; an open polyline loses what lies between them in
 * either order. Nothing when a point lies off the polyline.
 */
export function breakItems(items: Items, closed: boolean, pos1: Point, pos2: Point): PolylineItem[][] | undefined {
  const cuts = [pos1, pos2]
  const [a, b] = cuts.map((p) => {
    const { vertex, item } = pointIndex(items, p)
    return item === undefined ? vertex : pointParam(items, p)
  })
  if (a === undefined || b === undefined) return undefined
  if (closed && a > b) return [sliceItems(items, b, a, cuts)]
  const [from, to] = a <= b ? [a, b] : [b, a]
  const first = sliceItems(items, 0, from, cuts)
  const second: PolylineItem[] = []
  const index = Math.floor(to)
  if (index < items.length) joinRest(items, closed, first, second, index, sliceItems(items, to, index + 1, cuts)[0])
  return [first, second].filter((piece) => piece.length)
}

// ----- pieces -----

/** The stretch from the first trim point on to the second; around a ring it may pass the start. */
export function trimmedStretch(items: Items, [p, q]: readonly (Point & { param?: number })[]): PolylineItem[] {
  const param = (point: Point) => pointParam(items, point) ?? pointParam(items, point, undefined, EXTEND_TOL)
  const from = p.param ?? param(p)
  const to = q.param ?? param(q)
  if (from === undefined || to === undefined) return []
  if (from < to) return sliceItems(items, from, to)
  return isClosed(items) ? sliceItems(items, from, to + items.length) : sliceItems(items, to, from)
}

/** The points at the given lengths, which rise. */
export function pointsAtLengths(items: Items, lengths: readonly number[]): Point[] {
  const points: Point[] = []
  let index = 0
  let before = 0
  for (const length of lengths) {
    while (index < items.length - 1 && length > before + itemLength(items[index]) + 1e-9) {
      before += itemLength(items[index])
      index++
    }
    points.push(itemPointAt(items[index], (length - before) / itemLength(items[index])))
  }
  return points
}
