import { similarityOf } from '#database/entities/base/motions.ts'
import { directionAngle, TWO_PI } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import {
  along,
  distance,
  lerp,
  mul,
  negate,
  rotateAbout,
  samePoint,
  side,
  sub,
  transform,
  unit,
} from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { arcBetween, arcSweep, turnAlong } from '#geometry/arc/arcMath.ts'
import { footRatio } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'

/** What runs from one joint to the next: the middle of a wall or a pipe, or one of its faces. */
export type Axis = GeoLine | GeoArc
export type End = 'start' | 'end'

export const isArc = (axis: Axis): axis is GeoArc => axis instanceof GeoArc

export const endPoint = (axis: Axis, end: End): Point => (end === 'start' ? axis.start : axis.end)
export const otherEnd = (end: End): End => (end === 'start' ? 'end' : 'start')

/** Length 1, in the direction of travel at a point of the axis. */
export function travelAt(axis: Axis, point: Point): Point {
  if (!isArc(axis)) return unit(sub(axis.end, axis.start))
  const { x, y } = unit(sub(point, axis.center()))
  return axis.isSweep ? { x: y, y: -x } : { x: -y, y: x }
}

/** The direction in which the axis leaves one of its ends, of length 1. */
export function leaving(axis: Axis, end: End): Point {
  const travel = travelAt(axis, endPoint(axis, end))
  return end === 'start' ? travel : negate(travel)
}

/** Where a point stands along the axis: 0 at its start, 1 at its end, beyond them less and more. */
export function positionOn(axis: Axis, point: Point): number {
  if (!isArc(axis)) return footRatio(axis.start, axis.end, point)
  const sweep = arcSweep(axis)
  const turn = turnAlong(axis, point)
  // What lies nearer to the start on the way back lies before it.
  return (turn > sweep + (TWO_PI - sweep) / 2 ? turn - TWO_PI : turn) / sweep
}

/** How far a point lies to the left of the direction of travel. */
export function offsetFrom(axis: Axis, point: Point): number {
  if (!isArc(axis)) return side(axis.start, axis.end, point) / (axis.getLength() || 1)
  const outwards = distance(axis.center(), point) - axis.radius
  return axis.isSweep ? outwards : -outwards
}

export function pointOn(axis: Axis, position: number): Point {
  if (!isArc(axis)) return lerp(axis.start, axis.end, position)
  const turn = arcSweep(axis) * position
  return rotateAbout(axis.center(), axis.start, axis.isSweep ? -turn : turn)
}

/** The same curve between two other points of it. */
export function between(axis: Axis, start: Point, end: Point): Axis {
  if (!isArc(axis)) return new GeoLine(start, end)
  return GeoArc.toGeo(arcBetween(axis.center(), start, end, axis.isSweep))
}

/** To the left of the direction of travel for a positive distance. Of an arc some radius always stays. */
export function parallel(axis: Axis, offset: number): Axis {
  if (!isArc(axis)) return axis.getOffsetCurves(offset)
  const center = axis.center()
  const outwards = axis.isSweep ? offset : -offset
  const radius = Math.max(axis.radius + outwards, axis.radius * 1e-3)
  const moved = (p: Point) => along(center, unit(sub(p, center)), radius)
  return new GeoArc(moved(axis.start), moved(axis.end), radius, axis.isLargeArc, axis.isSweep)
}

export const reversed = (axis: Axis): Axis =>
  isArc(axis) ? GeoArc.toGeo(axis.reverse()) : new GeoLine(axis.end, axis.start)

/** An arc that is scaled unevenly goes on as the arc through three of its points. */
export function transformedAxis(axis: Axis, tf: MatrixRecord): Axis {
  const [start, end] = [axis.start, axis.end].map((point) => transform(point, tf))
  if (!isArc(axis)) return new GeoLine(start, end)
  const { radius, isLargeArc, isSweep } = axis
  const similar = similarityOf(tf)
  if (similar) return new GeoArc(start, end, radius * similar.factor, isLargeArc, isSweep !== similar.mirrors)
  const mid = transform(pointOn(axis, 0.5), tf)
  const arc = GeoArc.toGeo(GeoArc.getArcByThreePoint(start, mid, end))
  return Number.isFinite(arc.radius) ? arc : new GeoLine(start, end)
}

/** Where the curves cross once both go on beyond their ends. */
export const carrierCrossings = (a: Axis, b: Axis): Point[] => a.intersectWith(b, { extended: true })

/** The sine of an angle that nobody sees. */
export const SAME_WAY = 1e-4

/** Whether one goes on where the other ends, at a point that they share: in line, or round the same centre. */
export function goesOn(a: Axis, atEnd: End, b: Axis, itsEnd: End): boolean {
  if (isArc(a) !== isArc(b)) return false
  const [v, w] = [leaving(a, atEnd), leaving(b, itsEnd)]
  if (distance(v, mul(w, -1)) > SAME_WAY) return false
  return !isArc(a) || !isArc(b) || samePoint(a.center(), b.center(), a.radius * SAME_WAY)
}

export const directionOf = (v: Point): number => directionAngle({ x: 0, y: 0 }, v)
