import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { directionAngle } from '../../geometry/base/angle.ts'
import { GeoArc } from '../../geometry/arc/arc.ts'
import type { GeoLine } from '../../geometry/line/line.ts'
import { meet, type Piece, segment } from '../../geometry/intersect/meet.ts'
import { footOnLine } from '../../geometry/line/lineMath.ts'
import { GeoPolyline } from '../../geometry/polyline/polyline.ts'
import type { Point, PolylineArcItem, PolylineItem } from '../../geometry/base/types.ts'
import { distance, distanceSquared, pointTowards, samePoint } from '../../geometry/base/vec.ts'
import { arcItem, copyItem } from '../../geometry/polyline/items.ts'
import { modifyItem } from '../../geometry/polyline/params.ts'
import { itemFraction, itemLength, itemPointAt } from '../../geometry/polyline/segments.ts'

/**
 * The single steps of an offset, for working on its pieces one at a time. The whole offset doesn't take them: it is made
 * by `offsetItems`.
 */

/** What a piece lies on, unbounded. */
export type Carrier =
  { type: 'line'; start: Point; end: Point } | { type: 'arc'; start: Point; end: Point; center: Point; radius: number }

export interface OffsetRecord {
  /** Place of the source item, -1 for a piece that has none. */
  index: number
  item: PolylineItem
  parallelLine: Carrier
  geoItem?: GeoLine | GeoArc
}

/** A gap is closed by any corner that is at most this much too near to the source. */
const GAP_TOL = 0.1
const MAX_TURN = 0.1

const pieceOf = (carrier: Carrier): Piece =>
  carrier.type === 'line'
    ? segment(carrier.start, carrier.end)
    : { circle: { cx: carrier.center.x, cy: carrier.center.y, radius: carrier.radius } }

const isUnusable = ({ parallelLine }: OffsetRecord) =>
  parallelLine.type === 'arc' && !(parallelLine.radius > DEFAULT_TOL)

const isTooNear = (p: Point, polyline: GeoPolyline, least: number, tol = DEFAULT_TOL) =>
  polyline.getNearest(p).minDist < least - tol

export function getPolylineItemAllIntersectionPoints(a: OffsetRecord, b: OffsetRecord): Point[] {
  return meet(pieceOf(a.parallelLine), pieceOf(b.parallelLine), { extended: true })
}

/** The crossing nearest to the source vertex; of two equally near ones that nearer to the pick point. */
export function getPolylineItemIntersectionPoints(
  a: OffsetRecord,
  b: OffsetRecord,
  vertex: Point,
  pick?: Point,
): Point | undefined {
  if (isUnusable(a) || isUnusable(b)) return undefined
  const [first, second] = getPolylineItemAllIntersectionPoints(a, b)
  if (!second) return first
  const difference = distance(first, vertex) - distance(second, vertex)
  if (Math.abs(difference) > DEFAULT_TOL || !pick) return difference <= 0 ? first : second
  return distanceSquared(first, pick) <= distanceSquared(second, pick) ? first : second
}

export function getPolylineEndPoint(
  polyline: GeoPolyline,
  records: OffsetRecord[],
  pick: Point,
  isFirst: boolean,
): Point | undefined {
  const first = records[0]
  const last = records[records.length - 1]
  const reference = isFirst ? first.item.startPoint : last.item.endPoint
  if (polyline.closed && records.length > 1) return getPolylineItemIntersectionPoints(last, first, reference, pick)
  const { parallelLine: carrier } = isFirst ? first : last
  return carrier.type === 'arc'
    ? pointTowards(carrier.center, reference, carrier.radius)
    : footOnLine(carrier.start, carrier.end, reference)
}

/** Sets every item between its corners. An arc moves both onto its circle, also in the given list. */
export function getOffsetCurvesPolylineNoTrim(
  _polyline: GeoPolyline,
  records: OffsetRecord[],
  corners: Point[],
): OffsetRecord[] {
  return records.map(({ index, item, parallelLine }, i) => {
    const next = (i + 1) % corners.length
    const result = copyItem(item)
    if (result.type === 'arc' && parallelLine.type === 'arc') {
      const arc = GeoArc.getArcBySCE(corners[i], parallelLine.center, corners[next], result.isSweep)
      corners[i] = arc.start
      corners[next] = arc.end
      Object.assign(result, { radius: arc.radius, isLargeArc: arc.isLargeArc })
    }
    result.startPoint = corners[i]
    result.endPoint = corners[next]
    Object.assign(parallelLine, { start: corners[i], end: corners[next] })
    return { index, item: result, parallelLine, geoItem: GeoPolyline.polylineItemToGeo(result) }
  })
}

/** Negative positions count from the end. */
export function updateOffsetPolylineItemType(
  records: OffsetRecord[],
  position: number,
  start: Point,
  end: Point,
): void {
  const record = records.at(position)
  if (!record) return
  record.item = modifyItem(record.item, start, end, true)
  record.geoItem = GeoPolyline.polylineItemToGeo(record.item)
}

/** Positions run on round a closed polyline. */
const placeOf = (polyline: GeoPolyline, records: OffsetRecord[], position: number) =>
  polyline.closed ? (position + records.length) % records.length : position

/** Trims or extends two pieces to a common corner. */
export function handleAfterTrimExtend(
  polyline: GeoPolyline,
  records: OffsetRecord[],
  preIndex: number,
  curIndex: number,
  least: number,
): Point | undefined {
  const [before, after] = [preIndex, curIndex].map((position) => placeOf(polyline, records, position))
  const [a, b] = [records[before], records[after]]
  if (!a?.geoItem || !b?.geoItem) return undefined
  const crossings = a.geoItem.intersectWith(b.geoItem, { extended: true })
  const corner = crossings.filter((p) => !isTooNear(p, polyline, least)).pop() ?? crossings[0]
  if (!corner) return undefined
  updateOffsetPolylineItemType(records, before, a.item.startPoint, corner)
  updateOffsetPolylineItemType(records, after, corner, b.item.endPoint)
  return corner
}

export interface ArcJoin {
  dataItem: PolylineArcItem
  parallelLine: Carrier
  arcPoints: [Point, Point]
}

/** The arc about a source vertex from the end of one piece to the start of the next. */
export function handleArcLineExtend(
  polyline: GeoPolyline,
  records: OffsetRecord[],
  preIndex: number,
  curIndex: number,
  vertex: Point,
): ArcJoin | undefined {
  const [a, b] = [preIndex, curIndex].map((position) => records[placeOf(polyline, records, position)])
  if (!a || !b) return undefined
  const [start, end] = [a.parallelLine.end, b.parallelLine.start]
  const arc = getCorrectGeoItem(GeoArc.fromArctoGeoArc(GeoArc.getArcBySCE(start, vertex, end, true)), polyline)
  const { isLargeArc, isSweep, radius } = arc
  return {
    dataItem: arcItem({ ...start }, { ...end }, a.item.endWidth, b.item.startWidth, isLargeArc, isSweep, radius),
    parallelLine: { type: 'arc', center: vertex, start, end, radius },
    arcPoints: [start, end],
  }
}

/** Turns the arc round when it runs into the source, or the long way. */
export function getCorrectGeoItem(arc: GeoArc, polyline: GeoPolyline, least = 0): GeoArc {
  const { isLargeArc, isSweep } = arc
  const length = arc.getLength()
  const runsIntoSource = arc.intersectWith(polyline).length > 0 || isTooNear(arc.mid(), polyline, least)
  arc.isSweep = !isSweep
  arc.isLargeArc = false
  if (!runsIntoSource && length <= arc.getLength() + DEFAULT_TOL) Object.assign(arc, { isLargeArc, isSweep })
  return arc
}

export function modifyOffsetPolylineItem(
  polyline: GeoPolyline,
  record: OffsetRecord,
  least: number,
  start: Point,
  end: Point,
): OffsetRecord {
  record.item = modifyItem(record.item, start, end, true)
  Object.assign(record.parallelLine, { start, end })
  record.geoItem = GeoPolyline.polylineItemToGeo(record.item)
  if (record.geoItem instanceof GeoArc) {
    const { isSweep, isLargeArc } = getCorrectGeoItem(record.geoItem, polyline, least)
    Object.assign(record.item, { isSweep, isLargeArc })
  }
  return record
}

/** Closes the gaps between pieces that follow one another. */
export function checkoutEndPoints(polyline: GeoPolyline, records: OffsetRecord[], least: number): OffsetRecord[] {
  records.forEach((record, i) => {
    const before = records[placeOf(polyline, records, i - 1)]
    if (!before || samePoint(before.parallelLine.end, record.parallelLine.start)) return
    const crossings = getPolylineItemAllIntersectionPoints(record, before)
    const corner =
      crossings.length === 1 ? crossings[0] : crossings.find((p) => !isTooNear(p, polyline, least, GAP_TOL))
    if (!corner) return
    modifyOffsetPolylineItem(polyline, record, least, corner, record.parallelLine.end)
    modifyOffsetPolylineItem(polyline, before, least, before.parallelLine.start, corner)
  })
  return records
}

/** Removes the pieces of which no part keeps the distance, until all that are left have one. */
export function getCorrectPolylineParallelLines(
  polyline: GeoPolyline,
  records: OffsetRecord[],
  _clipRanges: unknown,
  _corners: Point[],
  least: number,
): void {
  let count: number
  do {
    count = records.length
    for (let i = 0; i < records.length; i++) {
      if (!keptPoints(polyline, records, i, least).length) records.splice(i, 1)
    }
  } while (records.length < count)
}

/** The ends of the parts of a piece that keep the distance; its crossings with the others part it. */
function keptPoints(polyline: GeoPolyline, records: OffsetRecord[], position: number, least: number): GraphPoint[] {
  const { item } = records[position]
  const points = [item.startPoint, item.endPoint].map((point) => ({ point, edgeIndexs: [position] }))
  const geo = GeoPolyline.polylineItemToGeo(item)
  records.forEach((other, i) => {
    if (i === position) return
    const crossings = geo.intersectWith(GeoPolyline.polylineItemToGeo(other.item))
    points.push(...crossings.map((point) => ({ point, edgeIndexs: [position, i] })))
  })
  const sorted = sortInterPtInfo(points, item)
  const keeps = sorted.slice(1).map(({ point }, i) => {
    const [from, to] = [sorted[i].point, point].map((p) => itemFraction(item, p) ?? 0)
    return to > from && !isTooNear(itemPointAt(item, (from + to) / 2), polyline, least)
  })
  return sorted.filter((_, i) => keeps[i] || keeps[i - 1])
}

/** Whether the piece runs the way its source item runs. */
export function checkDataItemIsCorrect(polyline: GeoPolyline, { index, item }: OffsetRecord): boolean {
  const source = polyline.dataArray[index]
  if (!source || source.type !== item.type) return true
  if (source.type === 'arc' && item.type === 'arc') return source.isSweep === item.isSweep
  const turn = directionAngle(source.startPoint, source.endPoint) - directionAngle(item.startPoint, item.endPoint)
  return Math.cos(turn) >= Math.cos(MAX_TURN)
}

// The graph of crossings

export interface GraphPoint {
  point: Point
  /** The pieces through the point. */
  edgeIndexs: number[]
  isused?: boolean
}

export interface GraphEdge {
  index: number
  /** Places of the points on the piece, in its direction. */
  pointsIndexs: number[]
}

export interface Walk {
  edgeArr: GraphEdge[]
  pointArr: GraphPoint[]
}

/** Adding 0 keeps -0.00000 and 0.00000 from being two keys. */
const keyOf = ({ x, y }: Point) => [x, y].map((value) => (Number(value.toFixed(5)) + 0).toFixed(5)).join(':')

export function saveInterPtInfo(points: GraphPoint[], places: Map<string, number>, info: GraphPoint): void {
  const key = keyOf(info.point)
  const place = places.get(key)
  if (place === undefined) places.set(key, points.push(info) - 1)
  else points[place].edgeIndexs.push(...info.edgeIndexs)
}

/** In place, along the item from its start. */
export function sortInterPtInfo<T extends GraphPoint>(infos: T[], item: PolylineItem): T[] {
  const along = ({ point }: T) =>
    samePoint(point, item.startPoint) ? 0 : itemLength(modifyItem(item, item.startPoint, point, true))
  return infos.sort((a, b) => along(a) - along(b))
}

/** A piece belongs to the offset from its first point to its second, from the third to the fourth and so on. */
export function getAllPolylines(points: GraphPoint[], edges: GraphEdge[]): Walk[] {
  for (const point of points) point.edgeIndexs = [...new Set(point.edgeIndexs)]
  for (const edge of edges) edge.pointsIndexs = [...new Set(edge.pointsIndexs)]
  const walks: Walk[] = []
  points.forEach((point, place) => {
    if (point.isused) return
    const walk: Walk = { edgeArr: [], pointArr: [point] }
    findProPerPolylines(points, edges, place, -1, walk.edgeArr, walk.pointArr)
    walks.push(walk)
  })
  return walks
}

/** Extends the walk from a point on, not back along the edge that it came by. */
export function findProPerPolylines(
  points: GraphPoint[],
  edges: GraphEdge[],
  place: number,
  cameBy: number,
  edgeArr: GraphEdge[],
  pointArr: GraphPoint[],
): void {
  if (pointArr.length > 1 && pointArr[pointArr.length - 1] === pointArr[0]) return
  for (const index of points[place].edgeIndexs) {
    const edge = edges.find((candidate) => candidate.index === index)
    if (!edge || index === cameBy) continue
    const position = edge.pointsIndexs.indexOf(place)
    if (position < 0) continue
    if (position % 2 === 1) return
    const next = edge.pointsIndexs[position + 1]
    if (next === undefined || points[next].isused) continue
    edgeArr.push(edge)
    pointArr.push(points[next])
    findProPerPolylines(points, edges, next, index, edgeArr, pointArr)
  }
  points[place].isused = true
}
