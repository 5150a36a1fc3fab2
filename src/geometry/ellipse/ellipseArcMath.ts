import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import { isInArcRange, isLargeSweep } from '../arc/arcMath.ts'
import {
  distanceFromEllipse,
  eccentricAngle,
  ellipseBox,
  ellipseCenter,
  ellipsePoint,
  feetOnEllipse,
  nearestOnEllipse,
} from './ellipseMath.ts'
import { countEllipseArcLength } from './ellipseSteps.ts'
import { toUnitCircle } from '../intersect/carriers.ts'
import type { Bbox, EllipseArcRecord, EllipseRecord, Point, SnapResult } from '../base/types.ts'
import { TWO_PI } from '../base/angle.ts'
import { distance, rotateVector, samePoint } from '../base/vec.ts'

/** The whole ellipse of an arc. With a radius of 0 its centre is the origin. */
export function arcEllipse(arc: EllipseArcRecord): EllipseRecord {
  const { start, end, rx, ry, isLargeArc, isSweep, angle = 0 } = arc
  if (!rx || !ry) return { cx: 0, cy: 0, rx, ry, angle }
  // Half the chord, squeezed so that the ellipse becomes the unit circle.
  const half = toUnitCircle({ cx: start.x, cy: start.y, rx, ry, angle }, end)
  const [x, y] = [half.x / 2, half.y / 2]
  const square = x * x + y * y
  const rest = Math.abs(1 - square)
  // The ends of half an ellipse are rounded; the root of that error would push the centre far off the chord.
  const noise = 8 * Number.EPSILON * (1 + Math.max(Math.abs(start.x), Math.abs(start.y)) / Math.min(rx, ry))
  const height = rest <= noise ? 0 : Math.sqrt(rest / square) * (isSweep === isLargeArc ? 1 : -1)
  const offset = rotateVector({ x: -rx * y * height, y: ry * x * height }, angle)
  return {
    cx: start.x + (end.x - start.x) / 2 + offset.x,
    cy: start.y + (end.y - start.y) / 2 + offset.y,
    rx,
    ry,
    angle,
  }
}

/** Eccentric angles of both ends; the arc runs from the first to the second, downwards when it is clockwise. */
export function arcAngles(arc: EllipseArcRecord, ellipse: EllipseRecord = arcEllipse(arc)): [from: number, to: number] {
  const from = eccentricAngle(ellipse, arc.start)
  const to = eccentricAngle(ellipse, arc.end)
  if (arc.isSweep) return from <= to ? [from + TWO_PI, to] : [from, to]
  return to <= from ? [from, to + TWO_PI] : [from, to]
}

export function ellipseArcLength(arc: EllipseArcRecord): number {
  const [from, to] = arcAngles(arc)
  return samePoint(arc.start, arc.end) ? 0 : countEllipseArcLength(from, to, arc.rx, arc.ry)
}

/** From start to end, at least two pieces; one point when both are the same. */
export function ellipseArcPoints(arc: EllipseArcRecord, piecesForTurn: number): Point[] {
  if (samePoint(arc.start, arc.end)) return [arc.start]
  const ellipse = arcEllipse(arc)
  const [from, to] = arcAngles(arc, ellipse)
  // A little more, since an exact quarter may come out a hair short of its pieces.
  const pieces = Math.max(2, Math.floor((piecesForTurn * Math.abs(to - from)) / TWO_PI + 1e-6))
  return Array.from({ length: pieces + 1 }, (_, i) => ellipsePoint(ellipse, from + (i * (to - from)) / pieces))
}

/** The ends and those extreme points of the ellipse that lie on the arc. */
export function ellipseArcBox(arc: EllipseArcRecord): Bbox {
  const { start, end } = arc
  const ellipse = arcEllipse(arc)
  const { x: ax, y: ay } = rotateVector({ x: ellipse.rx, y: 0 }, ellipse.angle ?? 0)
  const { x: bx, y: by } = rotateVector({ x: 0, y: ellipse.ry }, ellipse.angle ?? 0)
  const whole = ellipseBox(ellipse)
  const box = {
    minX: Math.min(start.x, end.x),
    minY: Math.min(start.y, end.y),
    maxX: Math.max(start.x, end.x),
    maxY: Math.max(start.y, end.y),
  }
  const [right, top] = [Math.atan2(bx, ax), Math.atan2(by, ay)]
  const reaches = (u: number) => isInArcRange(arc, ellipsePoint(ellipse, u))
  if (reaches(right)) box.maxX = Math.max(box.maxX, whole.maxX)
  if (reaches(right + Math.PI)) box.minX = Math.min(box.minX, whole.minX)
  if (reaches(top)) box.maxY = Math.max(box.maxY, whole.maxY)
  if (reaches(top + Math.PI)) box.minY = Math.min(box.minY, whole.minY)
  return box
}

export const isOnEllipseArc = (arc: EllipseArcRecord, p: Point, tol: number = DEFAULT_TOL): boolean =>
  distanceFromEllipse(arcEllipse(arc), p) <= tol && isInArcRange(arc, p, tol)

export function nearestOnEllipseArc(arc: EllipseArcRecord, p: Point): SnapResult {
  const ellipse = arcEllipse(arc)
  const result = (snapPos: Point) => ({ snapPos: { x: snapPos.x, y: snapPos.y }, minDist: distance(snapPos, p) })
  const nearest = nearestOnEllipse(ellipse, p)
  if (isInArcRange(arc, nearest)) return result(nearest)
  // Another foot of a perpendicular may lie on the arc, nearer than its ends.
  const feet = feetOnEllipse(ellipse, p).filter((foot) => isInArcRange(arc, foot))
  return [arc.start, arc.end, ...feet].map(result).reduce((best, next) => (next.minDist < best.minDist ? next : best))
}

/** The part of an ellipse between two of its points. */
export function ellipseArcBetween(
  ellipse: EllipseRecord,
  start: Point,
  end: Point,
  isSweep: boolean,
): EllipseArcRecord {
  const { rx, ry, angle = 0 } = ellipse
  const isLargeArc = isLargeSweep(ellipseCenter(ellipse), start, end, isSweep)
  return { start: { x: start.x, y: start.y }, end: { x: end.x, y: end.y }, rx, ry, isLargeArc, isSweep, angle }
}
