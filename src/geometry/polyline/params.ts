import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { Point, PolylineArcItem, PolylineItem } from '../base/types.ts'
import { distance, pointTowards, samePoint } from '../base/vec.ts'
import { copyItem } from './items.ts'
import { arcShape, isLongWay, itemCenter, itemFraction, itemLength, itemPointAt, nearestOnItem } from './segments.ts'

/**
 * Places along a polyline. A parameter is the index of an item plus the fraction of its length, so that vertex k has the
 * parameter k; it is no fraction of the whole length.
 */

type Items = readonly PolylineItem[]

export const isOnItems = (items: Items, p: Point, tol?: number): boolean =>
  items.some((item) => itemFraction(item, p, tol) !== undefined)

/**
 * The first parameter of the point, or the first above `escape`, for a point that several items hold; the last one when
 * none lies above it.
 */
export function pointParam(items: Items, p: Point, escape?: number, tol?: number): number | undefined {
  let param: number | undefined
  for (let i = 0; i < items.length; i++) {
    const fraction = itemFraction(items[i], p, tol)
    if (fraction === undefined) continue
    param = i + fraction
    if (!escape || param > escape) break
  }
  return param
}

/** Every parameter at which the polyline passes the point, rising; a vertex counts once. */
export function allPointParams(items: Items, p: Point, tol?: number): number[] {
  const params: number[] = []
  items.forEach((item, i) => {
    const fraction = itemFraction(item, p, tol)
    if (fraction !== undefined && params[params.length - 1] !== i + fraction) params.push(i + fraction)
  })
  return params
}

export function paramPoint(items: Items, param: number): Point {
  const last = items.length
  if (param === last + 1) param = 0
  if (!(param >= 0 && param <= last) || !last) throw new Error('param is out of range!')
  if (last - param <= Number.EPSILON) return items[last - 1].endPoint
  const k = Math.floor(param)
  return param === k ? items[k].startPoint : itemPointAt(items[k], param - k)
}

/** The piece of the item between two fractions; its widths are those that the item has there. */
function itemPart(item: PolylineItem, from: number, to: number): PolylineItem {
  const part = copyItem(item)
  const width = (fraction: number) => item.startWidth + (item.endWidth - item.startWidth) * fraction
  part.startPoint = itemPointAt(item, from)
  part.endPoint = itemPointAt(item, to)
  part.startWidth = width(from)
  part.endWidth = width(to)
  if (item.type === 'arc' && part.type === 'arc') {
    part.isLargeArc = Math.abs(arcShape(item).sweep) * (to - from) > Math.PI + DEFAULT_TOL
  }
  return part
}

/** A calculated parameter lies a rounding error beside its vertex: what is between them is no part of an item. */
const NO_PART = 1e-12

/**
 * The polyline between two parameters; on a closed one `to` may lie beyond the last item and goes on from the first. Of
 * the points where it was cut, those on straight items become its very ends: a parameter gives them back rounded.
 */
export function sliceItems(items: Items, from: number, to: number, cuts: readonly Point[] = []): PolylineItem[] {
  const parts: PolylineItem[] = []
  const exact = (end: Point): Point => {
    const { x, y } = cuts.find((cut) => samePoint(cut, end)) ?? end
    return { x, y }
  }
  for (let i = Math.floor(from); i < to; i++) {
    const start = from - i > NO_PART ? from - i : 0
    const end = to - i < 1 - NO_PART ? to - i : 1
    if (end - start <= NO_PART && to - from > NO_PART) continue
    const part = itemPart(items[i % items.length], start, end)
    if (part.type !== 'arc' && start > 0 && start < 1) part.startPoint = exact(part.startPoint)
    if (part.type !== 'arc' && end > 0 && end < 1) part.endPoint = exact(part.endPoint)
    parts.push(part)
  }
  return parts
}

/**
 * The item between new ends. With `keepCenter` an arc stays on its circle: its end moves there and its large flag
 * follows; without, it keeps radius and flags, and its centre follows.
 */
export function modifyItem<T extends PolylineItem>(item: T, start: Point, end: Point, keepCenter = false): T {
  const result = copyItem(item)
  result.startPoint = { x: start.x, y: start.y }
  result.endPoint = { x: end.x, y: end.y }
  if (item.type === 'arc' && result.type === 'arc' && keepCenter) {
    const center = itemCenter(item)
    result.isLargeArc = isLongWay(center, start, end, item.isSweep)
    result.endPoint = samePoint(center, end) ? { ...start } : pointTowards(center, end, distance(center, start))
  }
  return result
}

/** The piece between two points of the item. */
export function partBetween<T extends PolylineItem>(item: T, start: Point, end: Point): T {
  const part = modifyItem(item, start, end)
  if (item.type === 'arc' && part.type === 'arc') {
    part.isLargeArc = isLongWay(itemCenter(item), start, end, item.isSweep)
  }
  return part
}

/** `tol` counts for straight items only. */
export const isPointInItem = (item: PolylineItem, p: Point, tol?: number): boolean =>
  (item.type === 'line' || item.type === 'arc') &&
  itemFraction(item, p, item.type === 'arc' ? undefined : tol) !== undefined

/** The piece, between the points, of the first item that holds them all. */
export function trimPreview(items: Items, points: readonly Point[]): PolylineItem[] | undefined {
  const item = items.find((candidate) => points.every((p) => isPointInItem(candidate, p)))
  return item && [modifyItem(item, points[0], points[1], true)]
}

export interface TrimPointInfo {
  index: number
  /** Distance from the item's start to the first point, along the item. */
  lengthWithStart: number
}

/** The items that hold all the points. */
export function trimPointInfos(items: Items, points: readonly Point[]): TrimPointInfo[] {
  const infos: TrimPointInfo[] = []
  items.forEach((item, index) => {
    const tol = DEFAULT_TOL + distance(item.startPoint, item.endPoint) * 1e-7
    const fractions = points.map((p) => itemFraction(item, p, tol))
    if (fractions.length && !fractions.includes(undefined)) {
      infos.push({ index, lengthWithStart: fractions[0]! * itemLength(item) })
    }
  })
  return infos
}

/** Whether the arc is still longer than half a turn when it is cut down to run from `start` to `end`. */
export const isLargeArcAfterTrim = (item: PolylineArcItem, start: Point, end: Point): boolean =>
  item.isLargeArc && isLongWay(itemCenter(item), start, end, item.isSweep)

/** Whether the arc is longer than half a turn once its free end, opposite to `fixed`, has moved to `moved`. */
export function isLargeArcAfterExtend(item: PolylineArcItem, fixed: Point, moved: Point): boolean {
  const clockwise = samePoint(fixed, item.startPoint) ? item.isSweep : !item.isSweep
  return item.isLargeArc || isLongWay(itemCenter(item), fixed, moved, clockwise)
}

/** The angle of the extended arc; nothing when the extension would move it to another circle. */
export function extendedArcAngle(
  item: PolylineArcItem,
  fixed: Point,
  moved: Point,
  movesStart: boolean,
  center: Point,
): number | undefined {
  const extended = copyItem(item)
  extended.isLargeArc = isLargeArcAfterExtend(item, fixed, moved)
  extended[movesStart ? 'startPoint' : 'endPoint'] = moved
  return samePoint(itemCenter(extended), center) ? Math.abs(arcShape(extended).sweep) : undefined
}

/** The nearest point of the polyline or, with `extend`, of its items' lines and circles. */
export function nearestOnItems(items: Items, p: Point, extend = false): Point | undefined {
  let best: Point | undefined
  let shortest = Infinity
  for (const item of items) {
    const { point, distance: d } = nearestOnItem(item, p, extend)
    if (d < shortest) {
      shortest = d
      best = point
    }
  }
  return best
}
