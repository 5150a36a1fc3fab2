import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, distance, leftNormal, midPoint, mul, pointTowards, sub, unit } from '#geometry/base/vec.ts'
import { zigzagAt } from '#plugins/shared/leaders/zigzag.ts'

/** What the break in the middle needs, and how far a line runs on past a click. */
const LENGTH = 200
/** Between two lines. */
const GAP = 200

/** The vertices of one line. */
export function calcPoints(first: Point, second: Point, scale = 1): Point[] {
  const middle = midPoint(first, second)
  const length = LENGTH * scale
  const half = Math.max(distance(first, second), length) / 2 + length
  const ends = [first, second].map((click) => pointTowards(middle, click, half))
  return [ends[0], ...zigzagAt(middle, directionAngle(first, second), scale), ends[1]]
}

export function sectionLines(first: Point, second: Point, isDouble: boolean, scale = 1): Point[][] {
  const points = calcPoints(first, second, scale)
  if (!isDouble) return [points]
  const aside = mul(leftNormal(unit(sub(second, first))), (GAP * scale) / 2)
  return [mul(aside, -1), aside].map((shift) => points.map((point) => add(point, shift)))
}
