import { ANGLE_TOL } from '#common/numbers/tolerance.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { along, cross, distance, leftNormal, negate, pointTowards, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { areParallel, distanceToSegment, linesCrossing, type TwoPoints } from '#geometry/line/lineMath.ts'
import { segmentDistance } from '#geometry/line/linePairs.ts'
import { signedArea } from '#geometry/polygon/polygonMath.ts'
import { pointsAlong } from '../columns/columnTest.ts'

/** How the dimension of a stirrup stands beside an edge of a column. */

/** A straight piece of a stirrup. */
export interface RebarSegment {
  startPoint: Point
  endPoint: Point
  startWidth: number
  endWidth: number
}

/** From the edge to its dimension, in units of the drawing. */
export const EXTENSION = 400
/** From a corner of the column to the stirrup within it, where no leg runs that way. */
const INWARDS = 165

export const getExtendPoint = (from: Point, through: Point, length = EXTENSION): Point =>
  pointTowards(through, from, -length)

/** A side of a column. */
export interface Side extends TwoPoints {
  /** Of length 1, out of the column. */
  outwards: Point
}

/** The straight sides of a closed outline. What goes on in one direction is one of them. */
export function straightEdges(items: readonly PolylineItem[]): Side[] {
  const edges = items.flatMap(({ type, startPoint: p1, endPoint: p2 }) =>
    type === 'line' && !samePoint(p1, p2) ? [{ p1, p2 }] : [],
  )
  const goesOn = (one: TwoPoints, next: TwoPoints) => samePoint(one.p2, next.p1) && areParallel(one, next, ANGLE_TOL)
  const sides: TwoPoints[] = []
  for (const edge of edges) {
    const last = sides.at(-1)
    if (last && goesOn(last, edge)) sides[sides.length - 1] = { p1: last.p1, p2: edge.p2 }
    else sides.push(edge)
  }
  const [first, last] = [sides[0], sides[sides.length - 1]]
  const whole = sides.length > 2 && goesOn(last, first) ? [{ p1: last.p1, p2: first.p2 }, ...sides.slice(1, -1)] : sides
  const isClockwise = signedArea(pointsAlong(items)) < 0
  return whole.map(({ p1, p2 }) => {
    const left = leftNormal(unit(sub(p2, p1)))
    return { p1, p2, outwards: isClockwise ? left : negate(left) }
  })
}

/** Of the straight edges the first that lies under a click. */
export const findFocusLine = (edges: readonly Side[], click: Point, reach: number): Side | undefined =>
  edges.find(({ p1, p2 }) => distanceToSegment(p1, p2, click) <= reach)

/** Whether a segment meets the endless line through another one. */
export function isLineSegmentIntersect(line: TwoPoints, segment: TwoPoints): boolean {
  const [d1, d2] = [sub(line.p2, line.p1), sub(segment.p2, segment.p1)]
  const turn = cross(d1, d2)
  if (!turn) return false
  const at = cross(sub(segment.p1, line.p1), d1) / turn
  return at >= 0 && at <= 1
}

const asLine = ({ startPoint, endPoint }: RebarSegment): TwoPoints => ({ p1: startPoint, p2: endPoint })

/** The leg of a stirrup that runs beside an extension line, and would meet the dimension. */
export function findRebarsTwoLine(
  segments: readonly RebarSegment[],
  extensionLine: TwoPoints,
  dimensionLine: TwoPoints,
): RebarSegment | undefined {
  const away = ({ startPoint, endPoint }: RebarSegment) =>
    segmentDistance(startPoint, endPoint, extensionLine.p1, extensionLine.p2)
  return segments
    .filter((leg) => areParallel(asLine(leg), extensionLine, 0.1) && isLineSegmentIntersect(asLine(leg), dimensionLine))
    .sort((a, b) => away(a) - away(b))[0]
}

/** What goes on from a stirrup to the dimension at one of its ends. The extension line runs inwards, to the corner. */
export function drawRebars(
  dimensionLine: TwoPoints,
  segments: readonly RebarSegment[],
  extensionLine: TwoPoints,
): RebarSegment | undefined {
  if (!segments.length) return undefined
  const leg = findRebarsTwoLine(segments, extensionLine, dimensionLine)
  if (!leg) {
    const { p1, p2 } = extensionLine
    return { startPoint: p1, endPoint: getExtendPoint(p1, p2, INWARDS), startWidth: 0, endWidth: 0 }
  }
  const { startPoint, endPoint, startWidth, endWidth } = leg
  const from = linesCrossing(dimensionLine.p1, dimensionLine.p2, startPoint, endPoint)
  if (!from) return undefined
  const to = distance(from, endPoint) < distance(from, startPoint) ? endPoint : startPoint
  return { startPoint: from, endPoint: to, startWidth, endWidth }
}

export interface HoopDimension {
  dimensionLine: TwoPoints
  extensionLines: [TwoPoints, TwoPoints]
  rebars: RebarSegment[]
}

/** Outside the column, parallel to the edge and as long as it, whatever its neighbours do. */
export function drawWallHoopDimension(
  { p1: start, p2: end, outwards }: Side,
  segments: readonly RebarSegment[],
  extension = EXTENSION,
): HoopDimension {
  const [p1, p2] = [along(start, outwards, extension), along(end, outwards, extension)]
  const dimensionLine = { p1, p2 }
  const extensionLines: [TwoPoints, TwoPoints] = [
    { p1, p2: start },
    { p1: p2, p2: end },
  ]
  const rebars = extensionLines.flatMap((line) => drawRebars(dimensionLine, segments, line) ?? [])
  return { dimensionLine, extensionLines, rebars }
}
