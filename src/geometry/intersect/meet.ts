import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { arcCircle, isInArcRange } from '../arc/arcMath.ts'
import type { IntersectOptions } from '../curve/curve.ts'
import { crossAlong, crossingPoint } from '../line/lineMath.ts'
import { rectCorners } from '../polygon/rectMath.ts'
import type { ArcRecord, Bbox, CircleRecord, Point, PolylineItem, RayRecord } from '../base/types.ts'
import { along, cross, distance, distanceSquared, dot, length, samePoint, sub } from '../base/vec.ts'
import { circleMeetsCircle, lineMeetsCircle } from './carriers.ts'

/**
 * The part of a line between two positions, in lengths of its direction `v` from `a`. The direction is no second point,
 * since far from the origin a short step keeps too few digits.
 */
export interface Straight {
  a: Point
  v: Point
  /** The far end of a segment. */
  b?: Point
  from: number
  to: number
}

/** A circle, or with `arc` the part of it that the arc covers. */
export interface Round {
  circle: CircleRecord
  arc?: ArcRecord
}

export type Piece = Straight | Round

const ROUNDING = 1e-13

export const segment = (a: Point, b: Point): Straight => ({ a, v: sub(b, a), b, from: 0, to: 1 })
export const rayPiece = (r: RayRecord): Straight => ({
  a: r.basePoint,
  v: r.unitDir,
  from: 0,
  to: Infinity,
})
export const xlinePiece = (r: RayRecord): Straight => ({ ...rayPiece(r), from: -Infinity })
export const arcPiece = (arc: ArcRecord): Round => ({ circle: arcCircle(arc), arc })

export function itemPiece(item: PolylineItem): Piece {
  if (item.type !== 'arc') return segment(item.startPoint, item.endPoint)
  const { startPoint: start, endPoint: end, radius, isLargeArc, isSweep } = item
  return arcPiece({ start, end, radius, isLargeArc, isSweep })
}

/** The sides, counter-clockwise from the bottom left corner; a box with an angle is turned about its top left one. */
export function boxPieces({ minX, minY, maxX, maxY, angle }: Bbox & { angle?: number }): Straight[] {
  const [topLeft, ...others] = rectCorners({ x: minX, y: maxY, width: maxX - minX, height: maxY - minY, angle })
  const corners = [...others, topLeft]
  return corners.map((a, i) => segment(a, corners[(i + 1) % 4]))
}

/**
 * Where two pieces meet, by their carriers' crossings that lie on both; all of the carriers' crossings when `extended`.
 */
export function meet(p: Piece, q: Piece, options?: IntersectOptions | null): Point[] {
  const extended = !!options?.extended
  const tol = options?.tol ?? DEFAULT_TOL
  if ('circle' in p) return 'circle' in q ? roundsMeet(p, q, extended, tol) : straightMeetsRound(q, p, extended, tol)
  if ('circle' in q) return straightMeetsRound(p, q, extended, tol)
  const point = straightsMeet(p, q, extended, tol)
  return point ? [point] : []
}

/** Whether an item may reach a box; arcs always do. */
export const isNear = (
  { type, startPoint: a, endPoint: b }: PolylineItem,
  { minX, minY, maxX, maxY }: Bbox,
  tol: number = DEFAULT_TOL,
): boolean =>
  type === 'arc' ||
  (Math.max(a.x, b.x) >= minX - tol &&
    Math.min(a.x, b.x) <= maxX + tol &&
    Math.max(a.y, b.y) >= minY - tol &&
    Math.min(a.y, b.y) <= maxY + tol)

export function straightsMeet(p: Straight, q: Straight, extended: boolean, tol: number): Point | undefined {
  const hit = crossAlong(p.a, p.v, q.a, q.v)
  if (!hit) return undefined
  const { t, u, det } = hit
  if (extended || (t > p.from && t < p.to && u > q.from && u < q.to)) {
    const { x, y } = endAt(p, t) ?? endAt(q, u) ?? crossingPoint(p.a, p.v, q.a, q.v, t)
    return { x, y }
  }
  // Pieces that touch at an end may cross beyond it by calculation, the farther the more parallel they are.
  const reach = (2 * tol) / Math.abs(det)
  if (outside(t, p, reach * length(q.v)) || outside(u, q, reach * length(p.v))) return undefined
  const end = ends(p).find((e) => holds(q, e, tol)) ?? ends(q).find((e) => holds(p, e, tol))
  return end && { x: end.x, y: end.y }
}

/** The end that a calculated position misses by rounding only. */
const endAt = ({ a, b }: Straight, t: number): Point | undefined =>
  Math.abs(t) < ROUNDING ? a : Math.abs(t - 1) < ROUNDING ? b : undefined

const outside = (t: number, { from, to }: Straight, slack: number) => t < from - slack || t > to + slack

function straightMeetsRound(s: Straight, r: Round, extended: boolean, tol: number): Point[] {
  const positions = lineMeetsCircle(s.a, s.v, r.circle, tol)
  const points = positions.map((t) => along(s.a, s.v, t))
  return extended ? points : onBoth(points, s, r, r.circle.radius, tol)
}

function roundsMeet(p: Round, q: Round, extended: boolean, tol: number): Point[] {
  const points = circleMeetsCircle(p.circle, q.circle, tol)
  return extended || (!p.arc && !q.arc) ? points : onBoth(points, p, q, Math.max(p.circle.radius, q.circle.radius), tol)
}

function onBoth(points: Point[], p: Piece, q: Piece, radius: number, tol: number): Point[] {
  const inside = (x: Point) => inRange(p, x, tol) && inRange(q, x, tol)
  return keep(points, inside, (isNear) => commonEnd(p, q, isNear, tol) ?? commonEnd(q, p, isNear, tol), radius, tol)
}

function commonEnd(p: Piece, q: Piece, isNear: (e: Point) => boolean, tol: number): Point | undefined {
  const first = firstEnd(p)
  if (first && isNear(first) && holds(q, first, tol)) return first
  const last = lastEnd(p)
  return last && isNear(last) && holds(q, last, tol) ? last : undefined
}

/**
 * The crossings within both pieces. Where curves touch, a rounding error moves a crossing far along them, so one that
 * fell outside still counts when a common end lies as near as that error reaches; the end then stands for it.
 */
export function keep(
  points: Point[],
  inside: (p: Point) => boolean,
  commonEnd: (isNear: (e: Point) => boolean) => Point | undefined,
  radius: number,
  tol: number,
): Point[] {
  const reach = 8 * radius * tol + 4 * tol * tol
  const kept: Point[] = []
  for (const p of points) {
    const found = inside(p) ? p : commonEnd((e) => distanceSquared(e, p) <= reach)
    if (found && !kept.some((k) => samePoint(k, found, tol))) kept.push(found === p ? p : { x: found.x, y: found.y })
  }
  return kept
}

/** Whether a point of the carrier lies on the piece. */
export function inRange(piece: Piece, p: Point, tol: number): boolean {
  if ('circle' in piece) return !piece.arc || isInArcRange(piece.arc, p, tol)
  const { a, v, from, to } = piece
  const squared = dot(v, v)
  const t = ((p.x - a.x) * v.x + (p.y - a.y) * v.y) / squared
  const slack = tol / Math.sqrt(squared)
  return t >= from - slack && t <= to + slack
}

export function holds(piece: Piece, p: Point, tol: number): boolean {
  const away =
    'circle' in piece
      ? distance({ x: piece.circle.cx, y: piece.circle.cy }, p) - piece.circle.radius
      : cross(piece.v, sub(p, piece.a)) / length(piece.v)
  return Math.abs(away) <= tol && inRange(piece, p, tol)
}

const firstEnd = (piece: Piece) => ('circle' in piece ? piece.arc?.start : piece.from === 0 ? piece.a : undefined)
const lastEnd = (piece: Piece) => ('circle' in piece ? piece.arc?.end : piece.b)

export const ends = (piece: Piece): Point[] => [firstEnd(piece), lastEnd(piece)].filter((e) => e !== undefined)
