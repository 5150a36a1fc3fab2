import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { directionAngle, sweepBetween, TWO_PI } from '../base/angle.ts'
import { arcBox, arcCenter, arcLength, circumcenter, isLargeSweep } from '../arc/arcMath.ts'
import { footOnLine, footRatio, placeOnSegment } from '../line/lineMath.ts'
import type { ArcRecord, Bbox, Point, PolylineArcItem, PolylineItem } from '../base/types.ts'
import { distance, leftNormal, lerp, polar, samePoint, side, sub, unit } from '../base/vec.ts'

/** Measuring single polyline items. A fraction runs from 0 at the item's start to 1 at its end, by length. */

export const itemArc = ({ startPoint, endPoint, radius, isLargeArc, isSweep }: PolylineArcItem): ArcRecord => ({
  start: startPoint,
  end: endPoint,
  radius,
  isLargeArc,
  isSweep,
})

export const itemCenter = (item: PolylineArcItem): Point => arcCenter(itemArc(item))

/** The circle of an arc item and the stretch of it that the item covers; `sweep` is negative when it runs clockwise. */
export interface ArcShape {
  center: Point
  radius: number
  startAngle: number
  sweep: number
}

export function arcShape(item: PolylineArcItem): ArcShape {
  const center = itemCenter(item)
  const startAngle = directionAngle(center, item.startPoint)
  let turned = sweepBetween(startAngle, directionAngle(center, item.endPoint), item.isSweep)
  // When both ends coincide, rounding makes a whole turn of none, and only the flag tells which it is.
  if (item.isLargeArc && turned < 1) turned = TWO_PI
  if (!item.isLargeArc && turned > TWO_PI - 1) turned = 0
  return { center, radius: distance(center, item.startPoint), startAngle, sweep: item.isSweep ? -turned : turned }
}

/** Whether the way about the centre is longer than half a turn; none at all is not, in either direction. */
export const isLongWay = (center: Point, start: Point, end: Point, clockwise: boolean): boolean =>
  !samePoint(start, end) && isLargeSweep(center, start, end, clockwise)

/** How far one turns about the centre from the arc's start to the point, in the arc's direction, in [0, 2π). */
export const turnTo = (arc: ArcShape, p: Point): number =>
  sweepBetween(arc.startAngle, directionAngle(arc.center, p), arc.sweep < 0)

export const itemLength = (item: PolylineItem): number =>
  item.type === 'arc' ? arcLength(itemArc(item)) : distance(item.startPoint, item.endPoint)

export function itemPointAt(item: PolylineItem, fraction: number): Point {
  if (fraction <= 0) return { ...item.startPoint }
  if (fraction >= 1) return { ...item.endPoint }
  if (item.type !== 'arc') return lerp(item.startPoint, item.endPoint, fraction)
  const arc = arcShape(item)
  return polar(arc.center, arc.radius, arc.startAngle + arc.sweep * fraction)
}

/** The direction of travel at the item's start or end, of length 1. */
export function itemDirection(item: PolylineItem, atEnd: boolean): Point {
  if (item.type !== 'arc') return unit(sub(item.endPoint, item.startPoint))
  const radius = unit(sub(atEnd ? item.endPoint : item.startPoint, itemCenter(item)))
  return item.isSweep ? { x: radius.y, y: -radius.x } : leftNormal(radius)
}

/**
 * Where on the item the point lies, exactly 0 or 1 at its ends; nothing when it is farther from it than `tol`. Items
 * without length hold no point.
 */
export function itemFraction(item: PolylineItem, p: Point, tol = DEFAULT_TOL): number | undefined {
  const fraction = carrierFraction(item, p, tol)
  if (fraction === undefined) return undefined
  if (samePoint(p, item.startPoint)) return 0
  if (samePoint(p, item.endPoint)) return 1
  if (fraction >= 0 && fraction <= 1) return fraction
  if (samePoint(p, item.startPoint, tol)) return 0
  return samePoint(p, item.endPoint, tol) ? 1 : undefined
}

/** The same on the unbounded line or the whole circle. */
function carrierFraction(item: PolylineItem, p: Point, tol: number): number | undefined {
  if (item.type === 'arc') {
    const arc = arcShape(item)
    if (arc.sweep === 0 || Math.abs(distance(arc.center, p) - arc.radius) > tol) return undefined
    return turnTo(arc, p) / Math.abs(arc.sweep)
  }
  const { startPoint, endPoint } = item
  const l = distance(startPoint, endPoint)
  return l === 0 || Math.abs(side(startPoint, endPoint, p)) > tol * l ? undefined : footRatio(startPoint, endPoint, p)
}

export interface NearestOnItem {
  point: Point
  distance: number
}

/** With `extend` the nearest point of the whole line or circle. */
export function nearestOnItem(item: PolylineItem, p: Point, extend = false): NearestOnItem {
  const { startPoint, endPoint } = item
  if (item.type !== 'arc') {
    const point = (extend ? footOnLine : placeOnSegment)(startPoint, endPoint, p)
    return { point, distance: distance(point, p) }
  }
  const arc = arcShape(item)
  const fromCenter = distance(arc.center, p)
  if (fromCenter > 0 && (extend || turnTo(arc, p) <= Math.abs(arc.sweep))) {
    const point = lerp(arc.center, p, arc.radius / fromCenter)
    return { point, distance: Math.abs(fromCenter - arc.radius) }
  }
  const toStart = distance(startPoint, p)
  const toEnd = distance(endPoint, p)
  return toStart < toEnd ? { point: { ...startPoint }, distance: toStart } : { point: { ...endPoint }, distance: toEnd }
}

/** The box of the item's axis. */
export function itemBox(item: PolylineItem): Bbox {
  if (item.type === 'arc') return arcBox(itemArc(item))
  const { startPoint: a, endPoint: b } = item
  return {
    minX: Math.min(a.x, b.x),
    minY: Math.min(a.y, b.y),
    maxX: Math.max(a.x, b.x),
    maxY: Math.max(a.y, b.y),
  }
}

/** The radius and flags of the arc from `start` over `middle` to `end`; nothing when the three lie on one line. */
export function arcOver(
  start: Point,
  middle: Point,
  end: Point,
): Pick<PolylineArcItem, 'radius' | 'isLargeArc' | 'isSweep'> | undefined {
  const center = circumcenter(start, middle, end)
  if (!Number.isFinite(center.x)) return undefined
  const isSweep = side(start, middle, end) < 0
  return { radius: distance(center, start), isLargeArc: isLongWay(center, start, end, isSweep), isSweep }
}
