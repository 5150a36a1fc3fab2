import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { GeoArc } from '../../geometry/arc/arc.ts'
import { arcLength, isOnArc, reverseArc } from '../../geometry/arc/arcMath.ts'
import { getArcBySCE } from '../../geometry/arc/arcRecords.ts'
import { GeoLine } from '../../geometry/line/line.ts'
import type { TwoPoints } from '../../geometry/line/lineMath.ts'
import { GeoPolyline } from '../../geometry/polyline/polyline.ts'
import { getAllCircleWithOneCircleOneLineAndR } from '../../geometry/arc/tangentCircles.ts'
import type { ArcRecord, Point, PolylineItem } from '../../geometry/base/types.ts'
import { distance, samePoint } from '../../geometry/base/vec.ts'

/** The steps by which a fillet between a line and an arc is chosen, for callers that build one themselves. */

/**
 * The centre of the fillet between a line and a circle that cross: on the picked sides of the line and of the
 * perpendiculars through both crossings, and nearest to the corner.
 */
export function getProperCenter(
  center1: Point,
  r1: number,
  line: TwoPoints,
  r: number,
  arcPos: Point,
  linePos: Point,
  verticalPts?: readonly Point[] | null,
  otherIntersectionPoint?: Point | null,
): Point | null {
  if (!verticalPts?.length) return null
  const borders = [[verticalPts[0], verticalPts[1]]]
  if (otherIntersectionPoint) {
    borders.push(GeoLine.getVerticalLineTwoPoints(line.p1, line.p2, otherIntersectionPoint, 100))
  }
  const [[v1, v2]] = borders
  const suits = (center: Point) =>
    GeoLine.pointInSameSide(line.p1, line.p2, center, arcPos) &&
    borders.every(([a, b]) => GeoLine.pointInSameSide(a, b, center, linePos))
  const away = (center: Point) => GeoLine.countDistancePointToLine(v1, v2, center)
  return getAllCircleWithOneCircleOneLineAndR(center1, r1, line, r)
    .filter(suits)
    .reduce<Point | null>((best, c) => (best && away(best) <= away(c) ? best : c), null)
}

/** Whether the fillet changes the arc at its start. */
export function saveArcStartOrEnd(arc: GeoArc, secondPos: Point, radius: number, intersectionPoint: Point): boolean {
  if (Math.abs(radius) <= DEFAULT_TOL) return distance(arc.start, secondPos) > distance(arc.end, secondPos)
  // A corner on the arc's extension lies on the rest of the circle, which is run from the same start.
  const whole = isOnArc(arc, intersectionPoint) ? arc : getArcBySCE(arc.start, arc.center(), arc.end, !arc.isSweep)
  const before = arcLength(partTo(whole, arc.center(), intersectionPoint))
  return before > arcLength(whole) - before
}

const partTo = (arc: ArcRecord, center: Point, end: Point) => getArcBySCE(arc.start, center, end, arc.isSweep)

export const polylineItemGeoReverse = reverseArc

/** The polyline with one arc item replaced; what lay before the new start or after the new end is gone. */
export function modifyPolyline(
  { dataArray }: GeoPolyline,
  index: number,
  isStartChange: boolean,
  { start, end, radius, isLargeArc, isSweep }: ArcRecord,
): GeoPolyline[] {
  const { startWidth, endWidth } = dataArray[index]
  const item: PolylineItem = {
    type: 'arc',
    startPoint: start,
    endPoint: end,
    startWidth,
    endWidth,
    radius,
    isLargeArc,
    isSweep,
  }
  const items = isStartChange ? [item, ...dataArray.slice(index + 1)] : [...dataArray.slice(0, index), item]
  return [new GeoPolyline(items)]
}

/** Puts what a fillet left of an arc back into the polyline that the arc is an item of. */
export function getSingleResPolylineItem(
  polyline: GeoPolyline,
  arcGeo: ArcRecord,
  basePos: string,
  firstIndex: number,
  res1?: ArcRecord | null,
): GeoPolyline[] {
  if (!res1) return []
  const end = basePos === 'start' ? 'start' : 'end'
  const pos = arcGeo[end]
  const isStartChange = samePoint(res1.start, res1.end)
    ? samePoint(pos, polyline.dataArray[firstIndex].endPoint)
    : samePoint(pos, res1.start)
  return modifyPolyline(polyline, firstIndex, isStartChange, samePoint(pos, res1[end]) ? reverseArc(res1) : res1)
}
