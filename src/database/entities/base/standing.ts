import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, lerp, polar, samePoint, side } from '#geometry/base/vec.ts'
import { footRatio, nearestOnSegment } from '#geometry/line/lineMath.ts'
import { arcShape, turnTo } from '#geometry/polyline/segments.ts'

/** Places on lines, arcs and circles, so that an annotation finds the same one when its curve has another shape. */

interface Straight {
  ends: readonly [Point, Point]
}
interface Round {
  center: Point
  radius: number
  /** Of an arc. */
  ends?: readonly [Point, Point]
  holds?(point: Point): boolean
}
export type Piece = Straight | Round

export interface Place {
  /** Which of the pieces. */
  index: number
  /** On a line the part of its length, on a circle the angle. Lines and arcs go on beyond their ends. */
  t: number
  point: Point
  /** Of the curve there, in radians. */
  angle: number
  /** The end of the piece, when the place lies beyond it. */
  beyond?: Point
}

const outlines: ReadonlySet<string> = new Set([
  ObjectNameEnum.Line,
  ObjectNameEnum.Arc,
  ObjectNameEnum.Polyline,
  ObjectNameEnum.PolylinePlus,
  ObjectNameEnum.Polygon,
  ObjectNameEnum.Rect,
])

const isRound = (piece: Piece): piece is Round => 'center' in piece

function ofItem(item: PolylineItem): Piece {
  const ends = [item.startPoint, item.endPoint] as const
  if (item.type !== 'arc') return { ends }
  const arc = arcShape(item)
  const { center, radius, sweep } = arc
  return { center, radius, ends, holds: (point) => turnTo(arc, point) <= Math.abs(sweep) }
}

/** An entity that says itself which lines of it carry annotations. */
type WithEdges = DbEntity & { getEdges?(): readonly (readonly [Point, Point])[] }

/** What annotations can sit on; nothing for entities that carry none. */
export function piecesOf(entity: DbEntity): Piece[] {
  const edges = (entity as WithEdges).getEdges?.()
  if (edges) return edges.map((ends) => ({ ends }))
  if (entity.typeName === ObjectNameEnum.Circle) {
    const { cx, cy, radius } = entity.attrs
    return [{ center: { x: cx, y: cy }, radius }]
  }
  if (!outlines.has(entity.typeName)) return []
  return ([entity.toPolylineItem() ?? []].flat() as PolylineItem[]).map(ofItem)
}

export function placeAt(pieces: readonly Piece[], index: number, t: number): Place {
  const piece = pieces[index]
  if (!isRound(piece)) {
    const [a, b] = piece.ends
    const beyond = t < 0 ? a : t > 1 ? b : undefined
    return { index, t, point: lerp(a, b, t), angle: directionAngle(a, b), beyond }
  }
  const { center, radius, ends, holds } = piece
  const point = polar(center, radius, t)
  const isBeyond = ends && !holds?.(point) && !ends.some((end) => samePoint(end, point))
  const beyond = isBeyond ? nearer(ends, point) : undefined
  return { index, t, point, angle: t + Math.PI / 2, beyond }
}
const nearer = ([a, b]: readonly [Point, Point], point: Point) => (distance(a, point) <= distance(b, point) ? a : b)

/** The foot of a point on a piece, or on what continues it. */
export function footOn(pieces: readonly Piece[], index: number, point: Point): Place {
  const piece = pieces[index]
  return placeAt(pieces, index, isRound(piece) ? directionAngle(piece.center, point) : footRatio(...piece.ends, point))
}

function away(pieces: readonly Piece[], index: number, point: Point): number {
  const piece = pieces[index]
  if (!isRound(piece)) return distance(point, nearestOnSegment(...piece.ends, point))
  const { point: foot, beyond } = footOn(pieces, index, point)
  return distance(point, beyond ?? foot)
}

/** The foot of a point on the piece that is nearest to it. */
export function nearestPlace(pieces: readonly Piece[], point: Point): Place | undefined {
  let best: { index: number; distance: number } | undefined
  for (const index of pieces.keys()) {
    const d = away(pieces, index, point)
    if (!best || d < best.distance) best = { index, distance: d }
  }
  return best && footOn(pieces, best.index, point)
}

/** On which side of the curve a point lies: left of a line, inside a circle. */
export function isLeftOrInside(pieces: readonly Piece[], index: number, point: Point): boolean {
  const piece = pieces[index]
  return isRound(piece) ? distance(point, piece.center) < piece.radius : side(...piece.ends, point) > 0
}

const ON_CURVE = 1e-3

export interface Carried {
  place: Place
  /** By which the curve has turned there. */
  turn: number
}

/**
 * Where a point of the former curve is on the present one. Nothing when it wasn't on it: whoever has moved an annotation
 * away from its curve wants it there.
 */
export function carriedAlong(curve: DbEntity, former: DbEntity, point: Point, index?: number): Carried | undefined {
  const [was, now] = [piecesOf(former), piecesOf(curve)]
  const known = index !== undefined && was[index] ? footOn(was, index, point) : undefined
  const before = known && distance(known.point, point) <= ON_CURVE ? known : nearestPlace(was, point)
  if (!before || distance(before.point, point) > ON_CURVE || !now.length) return undefined
  const place = was.length === now.length ? placeAt(now, before.index, before.t) : nearestPlace(now, point)
  return place && { place, turn: place.angle - before.angle }
}
