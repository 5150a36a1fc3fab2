import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { circumcenter } from '../arc/arcMath.ts'
import { distanceToLine } from '../line/lineMath.ts'
import type { Point, PolylineArcItem, PolylineItem } from '../base/types.ts'
import { add, distance, midPoint, pointTowards, samePoint, sub } from '../base/vec.ts'
import { arcItem, isClosed, type PolylineRecord } from './items.ts'
import { isLargeArcAfterTrim } from './params.ts'
import { arcOver, arcShape, itemCenter, itemPointAt, turnTo } from './segments.ts'

/** Editing one item at a time. A block is one of its three grips: 0 its start, 1 its middle, 2 its end. */

/** An arc dragged flat keeps a radius of this many chords, with which its centre can still be computed. */
const FLATTEST = 1e5

/** The centre lies left of the chord when both flags are equal; a chord longer than the diameter holds it. */
export function getArcCenter(
  startPoint: Point,
  endPoint: Point,
  isSweep: boolean,
  isLargeArc: boolean,
  radius: number,
): Point {
  return distance(startPoint, endPoint) > 2 * radius
    ? pointTowards(startPoint, endPoint, radius)
    : itemCenter(arcItem(startPoint, endPoint, 0, 0, isLargeArc, isSweep, radius))
}

export const getArcMid = (
  startPoint: Point,
  endPoint: Point,
  isSweep: boolean,
  isLargeArc: boolean,
  radius: number,
): Point => itemPointAt(arcItem(startPoint, endPoint, 0, 0, isLargeArc, isSweep, radius), 0.5)

/** Changes the arc item so that the moved grip lies at `newPos` and the other two stay. */
export function moveArcVertex<T extends PolylineItem>(item: T, block: number, newPos: Point, middle: Point): T {
  if (item.type !== 'arc' || samePoint(newPos, item.startPoint)) return item
  if (block === 1 && samePoint(newPos, item.endPoint)) return item
  const start = block === 0 ? newPos : item.startPoint
  const end = block === 2 ? newPos : item.endPoint
  const chord = distance(start, end)
  if (![0, 1, 2].includes(block) || chord <= DEFAULT_TOL) return item
  const arc = arcOver(start, block === 1 ? newPos : middle, end)
  item.startPoint = { x: start.x, y: start.y }
  item.endPoint = { x: end.x, y: end.y }
  item.isLargeArc = arc?.isLargeArc ?? false
  item.isSweep = arc?.isSweep ?? item.isSweep
  item.radius = Math.min(arc?.radius ?? Infinity, chord * FLATTEST)
  return item
}

/** Changes the item; its middle grip moves it parallel to itself. */
export function moveLineVertex<T extends PolylineItem>(item: T, block: number, newPos: Point): T {
  if (block === 0) item.startPoint = { x: newPos.x, y: newPos.y }
  if (block === 2) item.endPoint = { x: newPos.x, y: newPos.y }
  if (block === 1) {
    const offset = sub(newPos, midPoint(item.startPoint, item.endPoint))
    item.startPoint = add(item.startPoint, offset)
    item.endPoint = add(item.endPoint, offset)
  }
  return item
}

/** Nothing for three points on one line. */
export function getCircleCenterByThreePoint(p1: Point, p2: Point, p3: Point, tol = DEFAULT_TOL): Point | undefined {
  return distanceToLine(p1, p2, p3) <= tol ? undefined : circumcenter(p1, p2, p3)
}

/** The angle about the arc's centre between two of its points, in radians. */
export function getArcTwoPointAngle(item: PolylineArcItem, point1: Point, point2: Point): number {
  const center = itemCenter(item)
  const a = sub(point1, center)
  const b = sub(point2, center)
  const angle = Math.abs(Math.atan2(a.x * b.y - a.y * b.x, a.x * b.x + a.y * b.y))
  return isLargeArcAfterTrim(item, point1, point2) ? 2 * Math.PI - angle : angle
}

/** The full width at a point of the arc. */
export function getArcPointWidth(item: PolylineItem, pos: Point): number {
  const { startWidth, endWidth } = item
  if (startWidth === endWidth || item.type !== 'arc') return startWidth
  const arc = arcShape(item)
  const turned = samePoint(pos, item.startPoint) ? 0 : turnTo(arc, pos)
  return startWidth + ((endWidth - startWidth) * turned) / Math.abs(arc.sweep)
}

/** The full width at a point of the line; beyond its end it goes on growing. */
export function getLinePointWidth({ startPoint, endPoint, startWidth, endWidth }: PolylineItem, pos: Point): number {
  if (startWidth === endWidth) return startWidth
  return startWidth + ((endWidth - startWidth) * distance(startPoint, pos)) / distance(startPoint, endPoint)
}

interface EndMove {
  index: number
  block: 0 | 2
  to: Point
}

/**
 * Moves a grip of the target's item; the items beside it follow, so that the polyline stays joined. `origin` is the
 * polyline before the drag: an arc bends through the middle that it had there.
 */
export function moveGripPointsAt(
  target: PolylineRecord,
  origin: PolylineRecord,
  itemIndex: number,
  block: number,
  newPos: Point,
): void {
  const items = target.dataArray
  const item = items[itemIndex]
  if (!item) return
  const middleOf = (index: number) => itemPointAt(origin.dataArray[index] ?? items[index], 0.5)
  if (block === 1 && item.type === 'arc') {
    moveArcVertex(item, 1, newPos, newPos)
    return
  }
  const isRing = !!(target.closed || origin.closed) && isClosed(origin.dataArray)
  const moves: EndMove[] = []
  if (block === 1) {
    const offset = sub(newPos, midPoint(item.startPoint, item.endPoint))
    moves.push(...vertexMoves(items.length, itemIndex, add(item.startPoint, offset), isRing))
    moves.push(...vertexMoves(items.length, itemIndex + 1, add(item.endPoint, offset), isRing))
  } else {
    moves.push(...vertexMoves(items.length, block === 2 ? itemIndex + 1 : itemIndex, newPos, isRing))
  }
  // An arc can't end where it starts: the vertex then waits where it is instead of leaving its neighbour.
  if (moves.some((move) => collapsesArc(items[move.index], move))) return
  for (const { index, block: end, to } of moves) {
    if (items[index].type === 'arc') moveArcVertex(items[index], end, to, middleOf(index))
    else moveLineVertex(items[index], end, to)
  }
}

/** The item ends that meet at a vertex. */
function vertexMoves(count: number, vertex: number, to: Point, isRing: boolean): EndMove[] {
  const moves: EndMove[] = []
  if (vertex > 0 || isRing) moves.push({ index: (vertex + count - 1) % count, block: 2, to })
  if (vertex < count || isRing) moves.push({ index: vertex % count, block: 0, to })
  return moves
}

const collapsesArc = (item: PolylineItem, { block, to }: EndMove) =>
  item.type === 'arc' && samePoint(block === 0 ? item.endPoint : item.startPoint, to)

export class PolylineUtil {
  static readonly getArcCenter = getArcCenter
  static readonly getArcMid = getArcMid
  static readonly moveArcVertex = moveArcVertex
  static readonly moveLineVertex = moveLineVertex
  static readonly getCircleCenterByThreePoint = getCircleCenterByThreePoint
  static readonly getArcTwoPointAngle = getArcTwoPointAngle
  static readonly getArcPointWidth = getArcPointWidth
  static readonly getLinePointWidth = getLinePointWidth
}
