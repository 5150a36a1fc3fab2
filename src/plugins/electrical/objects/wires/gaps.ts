import type { DbEntity } from '#database/core/objects/entity.ts'
import { expandBbox, getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Bbox, Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, dot, midPoint, negate, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { reverseItems } from '#geometry/polyline/items.ts'
import { isLongWay, itemCenter, itemDirection } from '#geometry/polyline/segments.ts'
import { type End, otherEnd, SAME_WAY } from '#plugins/shared/joints/axis.ts'
import { isWired, isWithin } from './wiredEntity.ts'
import type { DbPlaneWiring } from './planeWiring.ts'
import { ElecObjectNameEnum } from '../../names.ts'

/** Of a gap, in millimetres on paper: several wires may lie over another one close to each other. */
const WIDEST = 10
const JOINT = 1e-3

/** A wire where it ends. */
export interface Tip {
  wire: DbPlaneWiring
  end: End
  point: Point
  /** The last of its pieces, on its way to the end. */
  piece: PolylineItem
}

/** The pieces of a wire on the way to one of its ends. */
export const towards = (pieces: PolylineItem[], end: End): PolylineItem[] =>
  end === 'end' ? pieces : reverseItems(pieces)

export function tipOf(wire: DbPlaneWiring, end: End): Tip {
  const pieces = towards(wire.pieces, end)
  const piece = pieces[pieces.length - 1]
  return { wire, end, point: piece.endPoint, piece }
}
export const tipsOf = (wire: DbPlaneWiring): Tip[] =>
  wire.customedProps.dataArray.length ? [tipOf(wire, 'start'), tipOf(wire, 'end')] : []

const isOnOneCurve = (a: PolylineItem, b: PolylineItem): boolean => {
  if (a.type !== 'arc' || b.type !== 'arc') return a.type === b.type
  return (
    Math.abs(a.radius - b.radius) < a.radius * SAME_WAY && samePoint(itemCenter(a), itemCenter(b), a.radius * SAME_WAY)
  )
}

/** Whether the second one goes on where the first one would arrive, across a gap or at once. */
export function isInLine(tip: Tip, other: Tip): boolean {
  if (!isOnOneCurve(tip.piece, other.piece)) return false
  const [away, back] = [itemDirection(tip.piece, true), itemDirection(other.piece, true)]
  const between = sub(other.point, tip.point)
  if (samePoint(tip.point, other.point, JOINT)) return distance(away, negate(back)) < SAME_WAY
  if (tip.piece.type === 'arc') return dot(between, away) > 0 && dot(between, back) < 0
  return distance(unit(between), away) < SAME_WAY && distance(away, negate(back)) < SAME_WAY
}

/** One piece along both: the second one is on its way to the gap as well. */
export function joined(piece: PolylineItem, other: PolylineItem): PolylineItem {
  const { startPoint, startWidth } = other
  const whole = { ...piece, endPoint: startPoint, endWidth: startWidth }
  if (whole.type !== 'arc') return whole
  return { ...whole, isLargeArc: isLongWay(itemCenter(whole), whole.startPoint, startPoint, whole.isSweep) }
}

/** What is missing between two ends in line. */
export const bridge = ({ piece, point }: Tip, other: Tip): PolylineItem => ({
  ...piece,
  ...{ startPoint: point, endPoint: other.point, startWidth: piece.endWidth, endWidth: piece.endWidth },
  ...(piece.type === 'arc' && { isLargeArc: false }),
})

const isWire = ({ typeName }: DbEntity) => typeName === ElecObjectNameEnum.PLANE_WIRING

/** Where a wire goes on behind a gap. What a lamp parts is two wires. */
export function acrossGap(tip: Tip, entitiesIn: (box: Bbox) => DbEntity[]): Tip | undefined {
  const { wire, point } = tip
  const reach = WIDEST * wire.customedProps.drawingRatio
  const near = entitiesIn(expandBbox(getBboxFromPoints([point]), reach))
  const [next] = near
    .filter((other): other is DbPlaneWiring => isWire(other) && other !== wire && !other.locked)
    .flatMap(tipsOf)
    .filter((other) => distance(other.point, point) <= reach && !samePoint(other.point, point, JOINT))
    .filter((other) => isInLine(tip, other))
    .sort((a, b) => distance(a.point, point) - distance(b.point, point))
  if (!next) return undefined
  const places = [point, next.point, midPoint(point, next.point)]
  const isParted = near.some((device) => isWired(device) && places.some((place) => isWithin(device, place)))
  return isParted ? undefined : next
}

/** The pieces of both wires, one behind the other; the first wire says in which direction. */
export function chained(tip: Tip, other: Tip): PolylineItem[] {
  const before = towards(tip.wire.pieces, tip.end)
  const after = towards(other.wire.pieces, otherEnd(other.end))
  const whole = isInLine(tip, other)
    ? [...before.slice(0, -1), joined(tip.piece, other.piece), ...after.slice(1)]
    : [...before, ...after]
  return tip.end === 'end' ? whole : reverseItems(whole)
}
