import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle, normalizeDegrees, sweepBetween, toDegree, toRadian, TWO_PI } from '#geometry/base/angle.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { arcCenter } from '#geometry/arc/arcMath.ts'
import { arcEllipse } from '#geometry/ellipse/ellipseArcMath.ts'
import { eccentricAngle } from '#geometry/ellipse/ellipseMath.ts'
import { countEllipseArcLength } from '#geometry/ellipse/ellipseSteps.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { nearestOnSegment } from '#geometry/line/lineMath.ts'
import { itemsThrough, reverseItems } from '#geometry/polyline/items.ts'
import { itemArc, itemLength } from '#geometry/polyline/segments.ts'
import type {
  ArcRecord,
  CircleRecord,
  EllipseArcRecord,
  EllipseRecord,
  Point,
  PolylineArcItem,
  PolylineItem,
} from '#geometry/base/types.ts'
import { along, distance, dot, leftNormal, mul, sub, unit } from '#geometry/base/vec.ts'
import type { DbCurve } from '../base/curve.ts'
import { isDbPolyline } from '../polyline/polyline.ts'

/** Measuring along the curves that arrays follow, and what a dragged grip says of their rows. */

type Nearest = { point: Point; distance: number }

// ----- how many items fit -----

/** The last item of a closed path would come too near to the first one. */
export function getPathArrayItemsByPathEntityAndItemSpacing(path: DbCurve, itemSpacing: number): number {
  if (!itemSpacing) return 0
  const steps = Math.abs(path.getLength() / itemSpacing)
  // Equal parts are rounded: a length that is divided by four holds four.
  return path.closed() ? Math.max(1, Math.floor(steps + 1e-6)) : Math.ceil(steps - 1e-6)
}

// ----- distances -----

/** The vertices in the direction in which the path is walked; polylines give their items. */
export function getPointsDataArray(path: DbCurve, negative = false, itemSpacing = 0): Point[] | PolylineItem[] {
  if (isDbPolyline(path)) {
    const items = path.toPolylineItem() as PolylineItem[]
    return negative ? reverseItems(items) : items
  }
  const ends = path.getEndPoints()
  const isSpline = path.typeName === ObjectNameEnum.Spline
  const inner = isSpline ? path.getEqualDistancePoints(Math.abs(itemSpacing) / 2) : ends.slice(1)
  const points = ends.length ? [ends[0], ...inner, isSpline ? ends[ends.length - 1] : ends[0]] : []
  return negative ? points.reverse() : points
}

/** Of the items up to the numbered one. */
export const getPrecedingFewLenInPolylinePlus = (dataArray: readonly PolylineItem[], num: number): number =>
  dataArray.slice(0, num + 1).reduce((sum, item) => sum + itemLength(item), 0)

/** In the arc's own direction. */
export function getTwoPointDistanceInArc(arc: ArcRecord, start: Point, end: Point): number {
  const center = arcCenter(arc)
  return sweepBetween(directionAngle(center, start), directionAngle(center, end), arc.isSweep) * arc.radius
}

/** From the rightmost point, counter-clockwise unless the way is negative. */
export function getDistanceInCircle({ cx, cy, radius }: CircleRecord, pos: Point, negative = false): number {
  const angle = normalizeDegrees(toDegree(directionAngle({ x: cx, y: cy }, pos)))
  return toRadian(negative ? 360 - angle : angle) * radius
}

/** Clockwise unless the way is negative. */
export function countTwoPointLengthInEllipseArc(
  entity: EllipseArcRecord | EllipseRecord,
  start: Point,
  end: Point,
  negative = false,
): number {
  const ellipse = 'cx' in entity ? entity : arcEllipse(entity)
  const [from, to] = (negative ? [start, end] : [end, start]).map((p) => eccentricAngle(ellipse, p))
  return countEllipseArcLength(from, to < from ? to + TWO_PI : to, ellipse.rx, ellipse.ry)
}

// ----- nearest points -----

export function getLineNearest(p1: Point, p2: Point, pos: Point): Nearest {
  const point = nearestOnSegment(p1, p2, pos)
  return { point, distance: distance(point, pos) }
}

const FAR = 100_000

/** A point beyond the end of a segment. */
export const getNextPointInLine = (startPoint: Point, endPoint: Point, length?: number): Point => {
  const { x, y } = sub(endPoint, startPoint)
  // The length counts along the x axis unless the segment stands upright.
  return along(endPoint, { x, y }, (length || FAR) / (Math.abs(x) || Math.abs(y) || 1))
}

export function getArcNearest(arc: ArcRecord, pos: Point): Nearest {
  const center = arcCenter(arc)
  const beyond = getNextPointInLine(center, pos)
  const crossings = GeoArc.toGeo(arc).lineIntersection(new GeoLine(center, beyond))
  const candidates = crossings.length ? crossings : [arc.start, arc.end]
  const found = candidates.map((point) => ({ point, distance: distance(point, pos) }))
  return found.reduce((best, next) => (next.distance < best.distance ? next : best))
}
export const getPolylineArcNearest = (item: PolylineArcItem, pos: Point): Nearest => getArcNearest(itemArc(item), pos)

/** How far one has walked from the start when one is nearest to the position. */
export function wayTo(path: DbCurve, start: Point, pos: Point, negative: boolean, itemSpacing: number): number {
  const attrs = path.attrs as any
  switch (path.typeName) {
    case ObjectNameEnum.Circle: {
      const way = getDistanceInCircle(attrs, pos, negative) - getDistanceInCircle(attrs, start, negative)
      return way < 0 ? way + path.getLength() : way
    }
    case ObjectNameEnum.Ellipse:
      return countTwoPointLengthInEllipseArc(attrs, start, pos, !negative)
    case ObjectNameEnum.EllipseArc:
      return countTwoPointLengthInEllipseArc(
        attrs,
        start,
        path.toGeo().getNearest(pos).snapPos,
        attrs.isSweep === negative,
      )
    case ObjectNameEnum.Arc:
    case ObjectNameEnum.Line: {
      const item = path.toPolylineItem() as PolylineItem
      return wayAlong(negative ? reverseItems([item]) : [item], pos)
    }
    default: {
      const list = getPointsDataArray(path, negative, itemSpacing)
      return wayAlong(isDbPolyline(path) ? (list as PolylineItem[]) : itemsThrough(list as Point[]), pos)
    }
  }
}

function wayAlong(items: readonly PolylineItem[], pos: Point): number {
  const nearest = items.map((item) =>
    item.type === 'arc' ? getPolylineArcNearest(item, pos) : getLineNearest(item.startPoint, item.endPoint, pos),
  )
  const least = Math.min(...nearest.map((found) => found.distance))
  const index = nearest.findIndex((found) => found.distance === least)
  const item = items[index]
  const { point } = nearest[index]
  const inside =
    item.type === 'arc'
      ? getTwoPointDistanceInArc(itemArc(item), item.startPoint, point)
      : distance(item.startPoint, point)
  return getPrecedingFewLenInPolylinePlus(items, index - 1) + inside
}

// ----- rows -----

export interface RowAttrs {
  base: Point
  rows: number
  /** Positive to the left of a path, and away from the centre of an arc. */
  rowSpacing: number
}

/** The distance between rows is kept, its sign follows the side. */
function setRows(attrs: RowAttrs, away: number): void {
  if (!attrs.rowSpacing) return
  attrs.rows = Math.round(Math.abs(away / attrs.rowSpacing)) + 1
  attrs.rowSpacing = away > 0 ? Math.abs(attrs.rowSpacing) : -Math.abs(attrs.rowSpacing)
}

const awayFromLine = (p1: Point, p2: Point, base: Point, pos: Point): number =>
  dot(sub(pos, base), leftNormal(unit(sub(p2, p1))))
const awayFromArc = (center: Point, radius: number, base: Point, pos: Point): number =>
  dot(sub(pos, center), unit(sub(base, center))) - radius

export const getArcRowOffset = (base: Point, center: Point, rowSpacing: number, rowIndex: number): Point =>
  mul(unit(sub(base, center)), rowSpacing * rowIndex)

export const setPathArrayRowsForArc = (center: Point, radius: number, attrs: RowAttrs, pos: Point): void =>
  setRows(attrs, awayFromArc(center, radius, attrs.base, pos))
export const updatePathArrayRowsForLine = (p1: Point, p2: Point, attrs: RowAttrs, pos: Point): void =>
  setRows(attrs, awayFromLine(p1, p2, attrs.base, pos))

export function updatePathArrayRowSpacingForArc(center: Point, radius: number, attrs: RowAttrs, pos: Point): void {
  attrs.rowSpacing = awayFromArc(center, radius, attrs.base, pos) || attrs.rowSpacing
}
export function updatePathArrayRowSpacingForLine(p1: Point, p2: Point, attrs: RowAttrs, pos: Point): void {
  attrs.rowSpacing = awayFromLine(p1, p2, attrs.base, pos) || attrs.rowSpacing
}
