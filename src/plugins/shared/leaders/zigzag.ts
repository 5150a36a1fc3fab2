import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, midPoint, rotateVector, mul } from '#geometry/base/vec.ts'

/** What says that a line goes on where it isn't drawn; 200 long in the drawing. */
export const ZIGZAG: readonly Point[] = [
  { x: -100, y: 0 },
  { x: -50, y: 150 },
  { x: 50, y: -150 },
  { x: 100, y: 0 },
]

/** In its place; the angle is in radians. */
export const zigzagAt = (center: Point, angle = 0, scale = 1): Point[] =>
  ZIGZAG.map((point) => add(center, rotateVector(mul(point, scale), angle)))

/** From one point to another with a zigzag in the middle. */
export const brokenLine = (start: Point, end: Point, scale = 1): Point[] => [
  start,
  ...zigzagAt(midPoint(start, end), directionAngle(start, end), scale),
  end,
]
