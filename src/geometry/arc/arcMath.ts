import { DEFAULT_TOL, numberEqual } from '#common/numbers/tolerance.ts'
import { directionAngle, sweepBetween, TWO_PI } from '../base/angle.ts'
import type { HatchHits } from '../curve/curve.ts'
import type { ArcRecord, Bbox, CircleRecord, Point } from '../base/types.ts'
import { along, cross, distance, dot, leftNormal, polar, rotateAbout, samePoint, side, sub } from '../base/vec.ts'

/**
 * The circle of an arc. The centre lies left of the directed chord when both flags are equal, else right of it. A
 * chord of at least the diameter makes a half circle of it, whatever the stored radius. An arc without a way from its
 * start to its end is that point; one that goes all the way round has lost its centre.
 */
export function arcCircle({ start, end, radius, isLargeArc, isSweep }: ArcRecord): CircleRecord {
  const chord = distance(start, end)
  if (!chord && !isLargeArc) return { cx: start.x, cy: start.y, radius: 0 }
  const cx = start.x + (end.x - start.x) / 2
  const cy = start.y + (end.y - start.y) / 2
  // Far from the origin the ends of a half circle are rounded by more, and a hair off the chord moves the centre far.
  const rounding = 4 * Number.EPSILON * (Math.abs(start.x) + Math.abs(start.y))
  if (chord - 2 * radius > -Math.max(1e-11, rounding)) return { cx, cy, radius: chord / 2 }
  const height = Math.sqrt((radius - chord / 2) * (radius + chord / 2)) / chord
  const h = isSweep === isLargeArc ? height : -height
  return { cx: cx - (end.y - start.y) * h, cy: cy + (end.x - start.x) * h, radius }
}

export function arcCenter(arc: ArcRecord): Point {
  const { cx, cy } = arcCircle(arc)
  return { x: cx, y: cy }
}

/** The unsigned sweep in radians; a whole turn when both ends are the same point. */
export function arcSweep({ start, end, radius, isLargeArc }: ArcRecord): number {
  const ratio = distance(start, end) / 2 / radius
  // Not a number for a radius of 0.
  if (!(ratio < 1)) return Math.PI
  const small = 2 * Math.asin(ratio)
  return isLargeArc ? TWO_PI - small : small
}

/** The effective radius: half the chord when the stored one is too short for it. */
export const arcRadius = ({ start, end, radius }: ArcRecord): number => Math.max(radius, distance(start, end) / 2)

export const arcLength = (arc: ArcRecord): number => arcSweep(arc) * arcRadius(arc)

/** The point reached from the start after turning by `angle` in the arc's direction. */
export const arcPointAtTurn = (arc: ArcRecord, angle: number): Point =>
  rotateAbout(arcCenter(arc), arc.start, arc.isSweep ? -angle : angle)

export const arcMiddle = (arc: ArcRecord): Point => arcPointAtTurn(arc, arcSweep(arc) / 2)

/**
 * Whether a point of the circle or ellipse belongs to the arc. The chord parts the whole curve into the arc and the
 * rest, so its side decides, without angles.
 */
export function isInArcRange(
  { start, end, isSweep }: Pick<ArcRecord, 'start' | 'end' | 'isSweep'>,
  p: Point,
  tol: number = DEFAULT_TOL,
): boolean {
  const s = side(start, end, p)
  return (isSweep ? s >= 0 : s <= 0) || samePoint(p, start, tol) || samePoint(p, end, tol)
}

export function isOnArc(arc: ArcRecord, p: Point, tol: number = DEFAULT_TOL): boolean {
  const { cx, cy, radius } = arcCircle(arc)
  return Math.abs(distance({ x: cx, y: cy }, p) - radius) <= tol && isInArcRange(arc, p, tol)
}

/** Left, right, bottom and top of the circle, those that lie on the arc. */
export function arcQuadrants(arc: ArcRecord): Point[] {
  const { cx, cy, radius } = arcCircle(arc)
  return [
    { x: cx - radius, y: cy },
    { x: cx + radius, y: cy },
    { x: cx, y: cy - radius },
    { x: cx, y: cy + radius },
  ].filter((p) => isInArcRange(arc, p))
}

export function arcBox(arc: ArcRecord): Bbox {
  const { start, end } = arc
  const { cx, cy, radius } = arcCircle(arc)
  const reaches = (x: number, y: number) => isInArcRange(arc, { x, y })
  return {
    minX: Math.min(start.x, end.x, reaches(cx - radius, cy) ? cx - radius : start.x),
    minY: Math.min(start.y, end.y, reaches(cx, cy - radius) ? cy - radius : start.y),
    maxX: Math.max(start.x, end.x, reaches(cx + radius, cy) ? cx + radius : start.x),
    maxY: Math.max(start.y, end.y, reaches(cx, cy + radius) ? cy + radius : start.y),
  }
}

/** From the first to the last point of the arc; at least two pieces, more for large radii, which show their corners. */
export function arcPoints(arc: ArcRecord, piecesForTurn: number): Point[] {
  const { cx, cy, radius } = arcCircle(arc)
  const center = { x: cx, y: cy }
  const from = directionAngle(center, arc.start)
  const sweep = arcSweep(arc) * (arc.isSweep ? -1 : 1)
  // A little more, since an exact quarter may come out a hair short of its pieces.
  let pieces = Math.max(2, Math.floor((piecesForTurn * Math.abs(sweep)) / TWO_PI + 1e-6))
  if (radius > 1000 && pieces < 6) pieces *= 2
  const points = [arc.start]
  for (let i = 1; i <= pieces; i++) points.push(polar(center, radius, from + (sweep * i) / pieces))
  return points
}

/** The same arc run backwards. */
export const reverseArc = ({ start, end, radius, isLargeArc, isSweep }: ArcRecord): ArcRecord => ({
  start: end,
  end: start,
  radius,
  isLargeArc,
  isSweep: !isSweep,
})

/** The part of a circle between two of its points. */
export function arcBetween(center: Point, start: Point, end: Point, isSweep: boolean): ArcRecord {
  const radius = distance(center, start)
  return {
    start: { ...start },
    end: { ...end },
    radius,
    isLargeArc: isLargeSweep(center, start, end, isSweep),
    isSweep,
  }
}

/** Whether the way from `start` to `end` about the centre is longer than half a turn; exactly half is not. */
export function isLargeSweep(center: Point, start: Point, end: Point, clockwise = false): boolean {
  const sweep = sweepBetween(directionAngle(center, start), directionAngle(center, end))
  if (Math.abs(sweep - Math.PI) <= DEFAULT_TOL) return false
  // Equal directions that rounding left in the wrong order are no whole turn.
  const large = sweep > Math.PI && sweep < TWO_PI - 1e-10
  return large !== clockwise
}

/** How far one turns about the centre from the start of the arc to a point, in the arc's direction. */
export function turnAlong(arc: ArcRecord, p: Point): number {
  if (samePoint(p, arc.start)) return 0
  const center = arcCenter(arc)
  return sweepBetween(directionAngle(center, arc.start), directionAngle(center, p), arc.isSweep)
}

/** The centre of the circle through both points that touches `direction` at the first; not finite when straight on. */
export function centerByTangent(start: Point, direction: Point, end: Point): Point {
  const chord = sub(end, start)
  const normal = leftNormal(direction)
  return along(start, normal, dot(chord, chord) / (2 * dot(chord, normal)))
}

/** Not a number for three points in a line. */
export function circumcenter(p1: Point, p2: Point, p3: Point): Point {
  const b = sub(p2, p1)
  const c = sub(p3, p1)
  const bb = dot(b, b)
  const cc = dot(c, c)
  const area = cross(b, c)
  if (area * area <= 1e-18 * bb * cc) return { x: Number.NaN, y: Number.NaN }
  return { x: p1.x + (c.y * bb - b.y * cc) / (2 * area), y: p1.y + (b.x * cc - c.x * bb) / (2 * area) }
}

export const onOneCircle = (a: CircleRecord, b: CircleRecord, tol: number = DEFAULT_TOL): boolean =>
  numberEqual(a.radius, b.radius, tol) && samePoint({ x: a.cx, y: a.cy }, { x: b.cx, y: b.cy }, tol)

/** Whether two arcs cover the same points, in whichever direction. */
export function sameArc(a: ArcRecord, b: ArcRecord, tol?: number): boolean {
  const c = a.isSweep === b.isSweep ? b : reverseArc(b)
  return samePoint(a.start, c.start, tol) && samePoint(a.end, c.end, tol) && samePoint(arcMiddle(a), arcMiddle(c), tol)
}

/** Whether `outer` holds every point of `inner`. */
export function coversArc(outer: ArcRecord, inner: ArcRecord, tol: number = DEFAULT_TOL): boolean {
  if (!onOneCircle(arcCircle(outer), arcCircle(inner), tol)) return false
  const { start, end } = outer.isSweep === inner.isSweep ? inner : reverseArc(inner)
  if (!isInArcRange(outer, start, tol) || !isInArcRange(outer, end, tol)) return false
  // Both ends may lie on the outer arc while the inner one runs through its gap.
  const position = (p: Point) => (samePoint(p, outer.end, tol) ? arcSweep(outer) : turnAlong(outer, p))
  return samePoint(start, outer.start, tol) || position(start) < position(end)
}

/** Radians between a point of a circle and the one that shows in which direction the curve leaves it. */
export const PROBE = 2e-3

/** For each crossing the points of the circle just clockwise and counter-clockwise of it, where the curve goes on. */
export function probeCrossings(
  crossings: readonly Point[],
  center: Point,
  goesOn: (p: Point, clockwise: boolean) => boolean,
): HatchHits {
  const hits: HatchHits = { points: [], nextPoints: [] }
  for (const p of crossings) {
    for (const clockwise of [true, false]) {
      if (!goesOn(p, clockwise)) continue
      hits.points.push(p)
      hits.nextPoints.push(rotateAbout(center, p, clockwise ? -PROBE : PROBE))
    }
  }
  return hits
}
