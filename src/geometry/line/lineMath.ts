import { DEFAULT_TOL, dcmp, numberEqual } from '#common/numbers/tolerance.ts'
import { normalizeDegrees, toRadian } from '../base/angle.ts'
import type { Point } from '../base/types.ts'
import {
  along,
  cross,
  distance,
  distanceSquared,
  dot,
  leftNormal,
  length,
  lerp,
  samePoint,
  side,
  sub,
  unit,
} from '../base/vec.ts'

/** Straight lines in their three forms. Whatever is built from them is computed from two points: slopes lose digits. */

export interface TwoPoints {
  p1: Point
  p2: Point
}

/** a·x + b·y + c = 0 */
export interface GeneralLine {
  a: number
  b: number
  c: number
}

/** y = k·x + b; a vertical line has an infinite `k` and stands at `x`. */
export interface SlopeLine {
  k: number
  b: number
  x?: number
}

/** Directions whose angle has a smaller sine never meet. */
const PARALLEL = 1e-10

/** Position of the foot of `p` on the line a→b: 0 at `a`, 1 at `b`; not a number when the two coincide. */
export function footRatio(a: Point, b: Point, p: Point): number {
  const dx = b.x - a.x
  const dy = b.y - a.y
  return ((p.x - a.x) * dx + (p.y - a.y) * dy) / (dx * dx + dy * dy)
}

/** On a line along an axis the foot keeps the point's own coordinate, which a ratio would round. */
function footAt(a: Point, b: Point, p: Point, t: number): Point {
  if (a.y === b.y) return { x: p.x, y: a.y }
  return a.x === b.x ? { x: a.x, y: p.y } : lerp(a, b, t)
}

/** The foot of the perpendicular from `p` on the infinite line; `a` when the line has no direction. */
export function footOnLine(a: Point, b: Point, p: Point): Point {
  const t = footRatio(a, b, p)
  return Number.isNaN(t) ? { x: a.x, y: a.y } : footAt(a, b, p, t)
}

export function nearestOnSegment(a: Point, b: Point, p: Point): Point {
  const t = footRatio(a, b, p)
  if (t >= 1) return { x: b.x, y: b.y }
  return t > 0 ? footAt(a, b, p, t) : { x: a.x, y: a.y }
}

/** The place of the segment that is meant by `p`: an end or `p` itself where it lies there, else the nearest one. */
export function placeOnSegment(a: Point, b: Point, p: Point): Point {
  const nearest = nearestOnSegment(a, b, p)
  if (!samePoint(nearest, p)) return nearest
  const { x, y } = samePoint(a, p) ? a : samePoint(b, p) ? b : p
  return { x, y }
}

export function distanceToLine(a: Point, b: Point, p: Point): number {
  const l = distance(a, b)
  return l === 0 ? distance(a, p) : Math.abs(side(a, b, p)) / l
}

export const distanceToSegment = (a: Point, b: Point, p: Point): number => distance(p, nearestOnSegment(a, b, p))

export function mirrorInLine(a: Point, b: Point, p: Point): Point {
  const foot = footOnLine(a, b, p)
  return { x: foot.x + (foot.x - p.x), y: foot.y + (foot.y - p.y) }
}

export interface LineCrossing {
  /** Position on the first line in lengths of its direction. */
  t: number
  /** Position on the second line in lengths of its direction. */
  u: number
  /** Cross product of the directions. */
  det: number
}

/** Where the line from `a` along `v` crosses the line from `b` along `w`; nothing when they are parallel. */
export function crossAlong(a: Point, v: Point, b: Point, w: Point): LineCrossing | undefined {
  const det = v.x * w.y - v.y * w.x
  if (det * det <= PARALLEL * PARALLEL * (v.x * v.x + v.y * v.y) * (w.x * w.x + w.y * w.y)) return undefined
  const x = b.x - a.x
  const y = b.y - a.y
  return { t: (x * w.y - y * w.x) / det, u: (x * v.y - y * v.x) / det, det }
}

/** Where the infinite lines a→b and c→d cross. */
export const crossLines = (a: Point, b: Point, c: Point, d: Point): LineCrossing | undefined =>
  crossAlong(a, sub(b, a), c, sub(d, c))

/** The place of a crossing. A line along an axis gives its coordinate as it stands. */
export const crossingPoint = (a: Point, v: Point, b: Point, w: Point, t: number): Point => ({
  x: v.x !== 0 && w.x === 0 ? b.x : a.x + v.x * t,
  y: v.y !== 0 && w.y === 0 ? b.y : a.y + v.y * t,
})

export function linesCrossing(a: Point, b: Point, c: Point, d: Point): Point | undefined {
  const hit = crossLines(a, b, c, d)
  return hit && crossingPoint(a, sub(b, a), c, sub(d, c), hit.t)
}

/** Within `tol` degrees; a line without length is parallel to every other. */
export function areParallel(l1: TwoPoints, l2: TwoPoints, tol?: number): boolean {
  const v = sub(l1.p2, l1.p1)
  const w = sub(l2.p2, l2.p1)
  return Math.abs(cross(v, w)) <= sineOf(tol) * length(v) * length(w)
}

/** Within `tol` degrees. */
export function arePerpendicular(l1: TwoPoints, l2: TwoPoints, tol?: number): boolean {
  const v = sub(l1.p2, l1.p1)
  const w = sub(l2.p2, l2.p1)
  return Math.abs(v.x * w.x + v.y * w.y) <= sineOf(tol) * length(v) * length(w)
}

const sineOf = (tol: number | undefined) => (tol === undefined ? DEFAULT_TOL : Math.sin(toRadian(Math.min(tol, 90))))

/** Whether the shorter line lies within `tol` of the infinite line through the longer one. */
export function areCollinear(l1: TwoPoints, l2: TwoPoints, tol: number = DEFAULT_TOL): boolean {
  const firstIsLonger = distanceSquared(l1.p1, l1.p2) >= distanceSquared(l2.p1, l2.p2)
  const [long, short] = firstIsLonger ? [l1, l2] : [l2, l1]
  return distanceToLine(long.p1, long.p2, short.p1) <= tol && distanceToLine(long.p1, long.p2, short.p2) <= tol
}

/** Inside the box of `a` and `b` widened by `tol`, its bounds excluded. */
export function isBetween(a: Point, b: Point, p: Point, tol: number = DEFAULT_TOL): boolean {
  return (
    p.x > Math.min(a.x, b.x) - tol &&
    p.x < Math.max(a.x, b.x) + tol &&
    p.y > Math.min(a.y, b.y) - tol &&
    p.y < Math.max(a.y, b.y) + tol
  )
}

/** Whether `p` is seen from itself along the line: the sine of the angle between its two directions is within `tol`. */
export function isInLine(a: Point, b: Point, p: Point, tol: number = DEFAULT_TOL): boolean {
  return samePoint(a, p, tol) || samePoint(b, p, tol) || Math.abs(cross(unit(sub(a, p)), unit(sub(b, p)))) <= tol
}

/** On the segment, its ends included; a segment without length holds no point. */
export function isOnSegment(a: Point, b: Point, p: Point, tol?: number): boolean {
  return !samePoint(a, b, tol) && isInLine(a, b, p, tol) && isBetween(a, b, p, tol)
}

/** Length 1 from `a` towards `b`; +x when the two coincide. */
export function direction(a: Point, b: Point): Point {
  return a.x === b.x && a.y === b.y ? { x: 1, y: 0 } : unit(sub(b, a))
}

/** The points at `d` to the left and to the right of `p`, seen along a→b. */
export function besideLine(a: Point, b: Point, p: Point, d: number): [Point, Point] {
  const normal = leftNormal(direction(a, b))
  return [along(p, normal, d), along(p, normal, -d)]
}

/** The points at `d` from `p` on its perpendicular: left and right, but by rising coordinate for axis-parallel lines. */
export function perpendicularPair(a: Point, b: Point, p: Point, d: number, tol?: number): [Point, Point] {
  if (numberEqual(a.x, b.x, tol)) {
    return [
      { x: p.x - d, y: p.y },
      { x: p.x + d, y: p.y },
    ]
  }
  if (numberEqual(a.y, b.y, tol)) {
    return [
      { x: p.x, y: p.y - d },
      { x: p.x, y: p.y + d },
    ]
  }
  return besideLine(a, b, p, d)
}

/** General form through two points; horizontal and vertical lines come normalised. */
export function generalLine({ x: x1, y: y1 }: Point, { x: x2, y: y2 }: Point): GeneralLine {
  if (Math.abs(y1 - y2) < DEFAULT_TOL) return { a: 0, b: 1, c: 0 - y1 }
  if (Math.abs(x1 - x2) < DEFAULT_TOL) return { a: 1, b: 0, c: 0 - x1 }
  const a = y2 - y1
  const b = x1 - x2
  return { a, b, c: 0 - (a * x1 + b * y1) }
}

/** Through a point at an angle in degrees. */
export function generalLineAtAngle(x: number, y: number, angle: number): GeneralLine {
  const turn = normalizeDegrees(angle) % 180
  if (dcmp(turn - 90) === 0) return { a: 1, b: 0, c: 0 - x }
  if (dcmp(turn) === 0 || dcmp(turn - 180) === 0) return { a: 0, b: 1, c: 0 - y }
  const k = Math.tan(toRadian(angle))
  return { a: k, b: -1, c: y - k * x }
}

export function perpendicularGeneralLine(point: Point, { a, b }: GeneralLine): GeneralLine {
  return { a: b, b: 0 - a, c: a * point.y - b * point.x }
}

export function footOnGeneralLine({ a, b, c }: GeneralLine, p: Point): Point {
  const offset = (a * p.x + b * p.y + c) / (a * a + b * b)
  return { x: p.x - a * offset, y: p.y - b * offset }
}

/** No point for parallel lines. */
export function generalLinesCrossing(g1: GeneralLine, g2: GeneralLine): Point | undefined {
  const det = g1.a * g2.b - g2.a * g1.b
  if (Math.abs(det) <= PARALLEL * Math.hypot(g1.a, g1.b) * Math.hypot(g2.a, g2.b)) return undefined
  return { x: (g1.b * g2.c - g2.b * g1.c) / det, y: (g2.a * g1.c - g1.a * g2.c) / det }
}

/** The slope-intercept form through `p`. */
export function slopeLineThrough(k: number, p: Point): SlopeLine {
  const vertical = k === Infinity || k === -Infinity
  return vertical ? { k, b: p.y - k * p.x, x: p.x } : { k, b: p.y - k * p.x }
}

/** Lines within `tol` of an axis direction take it, unless they are shorter than a hundred times `tol`. */
export function slopeLine(p1: Point, p2: Point, tol: number = DEFAULT_TOL): SlopeLine {
  const dx = Math.abs(p1.x - p2.x)
  const dy = Math.abs(p1.y - p2.y)
  if (dx < tol && dy > 100 * tol) return slopeLineThrough(Infinity, p1)
  if (dy < tol && dx > 100 * tol) return slopeLineThrough(0, p1)
  return slopeLineThrough((p2.y - p1.y) / (p2.x - p1.x), p1)
}

export function perpendicularSlopeLine(p1: Point, p2: Point, foot: Point, tol: number = DEFAULT_TOL): SlopeLine {
  if (numberEqual(p1.x, p2.x, tol)) return slopeLineThrough(0, foot)
  const k = (p2.y - p1.y) / (p2.x - p1.x)
  return slopeLineThrough(Math.abs(k) < tol ? -Infinity : -1 / k, foot)
}

/** Length 1 along the line, exactly along an axis where the perpendicular would be taken as parallel to the other one. */
export function lineDirection(p1: Point, p2: Point, tol = 0): Point {
  const { k } = perpendicularSlopeLine(p1, p2, p1, tol)
  return k === 0 ? { x: 0, y: 1 } : k === -Infinity ? { x: 1, y: 0 } : direction(p1, p2)
}

/** The distance of a point from a line, 0 from a line without length. Within `tol` of an axis it is measured across that. */
export function distanceAcross(p1: Point, p2: Point, point: Point, options?: { tol?: number }): number {
  const along = Math.abs(dot(lineDirection(p1, p2, options?.tol), sub(p2, p1)))
  return along ? Math.abs(side(p1, p2, point)) / along : 0
}

/** No point for two vertical lines; coordinates that are no finite numbers for other parallel ones. */
export function slopeLinesCrossing(l1: SlopeLine, l2: SlopeLine): Point | null {
  const vertical1 = Math.abs(l1.k) === Infinity
  const vertical2 = Math.abs(l2.k) === Infinity
  if (vertical1 && vertical2) return null
  if (vertical1) return { x: l1.x!, y: l2.k * l1.x! + l2.b }
  const x = vertical2 ? l2.x! : (l2.b - l1.b) / (l1.k - l2.k)
  return { x, y: l1.k * x + l1.b }
}
