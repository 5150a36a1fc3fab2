import type { Point } from '../base/types.ts'
import { distance, lerp } from '../base/vec.ts'

/** Pieces that a Bézier curve of a length is drawn with: long ones are those that one looks at closely. */
export function segmentCount(length: number): number {
  const count = Math.round(8 * Math.log10(length))
  return Number.isNaN(count) ? 8 : Math.min(Math.max(count, 8), 40)
}

/** Pieces for each Bézier curve of a spline with very many control points; 0 leaves it to the length. */
export function fixedSegmentCount(controlPoints: readonly unknown[]): number {
  return controlPoints.length > 1000 ? 4 : controlPoints.length > 200 ? 8 : 0
}

/** Not a finite number for a straight piece whose control point lies in the middle or at the start. */
export function quadraticCurveLength(
  startX: number,
  startY: number,
  controlX: number,
  controlY: number,
  endX: number,
  endY: number,
): number {
  const ax = startX - 2 * controlX + endX
  const ay = startY - 2 * controlY + endY
  const bx = 2 * (controlX - startX)
  const by = 2 * (controlY - startY)
  const a = 4 * (ax * ax + ay * ay)
  const b = 4 * (ax * bx + ay * by)
  const c = bx * bx + by * by
  const s = 2 * Math.sqrt(a + b + c)
  const a2 = Math.sqrt(a)
  const a32 = 2 * a * a2
  const c2 = 2 * Math.sqrt(c)
  const ba = b / a2
  return (a32 * s + a2 * b * (s - c2) + (4 * c * a - b * b) * Math.log((2 * a2 + ba + s) / (ba + c2))) / (4 * a32)
}

/** Appends the way from the last point of the list. */
export function quadraticCurveTo(
  controlX: number,
  controlY: number,
  endX: number,
  endY: number,
  points: Point[],
): void {
  const start = points[points.length - 1]
  const control = { x: controlX, y: controlY }
  const end = { x: endX, y: endY }
  const count = segmentCount(quadraticCurveLength(start.x, start.y, controlX, controlY, endX, endY))
  for (let i = 1; i <= count; i++) {
    const t = i / count
    points.push(lerp(lerp(start, control, t), lerp(control, end, t), t))
  }
}

function cubicPoint(start: Point, control1: Point, control2: Point, end: Point, t: number): Point {
  const s = 1 - t
  const [a, b, c, d] = [s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t]
  return {
    x: a * start.x + b * control1.x + c * control2.x + d * end.x,
    y: a * start.y + b * control1.y + c * control2.y + d * end.y,
  }
}

/** By ten chords. */
export function bezierCurveLength(
  startX: number,
  startY: number,
  control1X: number,
  control1Y: number,
  control2X: number,
  control2Y: number,
  endX: number,
  endY: number,
): number {
  const start = { x: startX, y: startY }
  const rest = [
    { x: control1X, y: control1Y },
    { x: control2X, y: control2Y },
    { x: endX, y: endY },
  ] as const
  let length = 0
  let last = start
  for (let i = 1; i <= 10; i++) {
    const next = cubicPoint(start, ...rest, i / 10)
    length += distance(last, next)
    last = next
  }
  return length
}

/** Appends the way from the last point of the list. `controlPoints` are those of the whole curve. */
export function bezierCurveTo(
  control1X: number,
  control1Y: number,
  control2X: number,
  control2Y: number,
  endX: number,
  endY: number,
  points: Point[],
  controlPoints: readonly unknown[] = [],
): void {
  const start = points[points.length - 1]
  const rest = [
    { x: control1X, y: control1Y },
    { x: control2X, y: control2Y },
    { x: endX, y: endY },
  ] as const
  const length = () => bezierCurveLength(start.x, start.y, control1X, control1Y, control2X, control2Y, endX, endY)
  const count = fixedSegmentCount(controlPoints) || segmentCount(length())
  for (let i = 1; i < count; i++) points.push(cubicPoint(start, ...rest, i / count))
  points.push(rest[2])
}
