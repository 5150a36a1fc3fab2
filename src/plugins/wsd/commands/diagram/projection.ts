import { toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add } from '#geometry/base/vec.ts'

/** Drawing units for a metre of height. */
const RISE = 1000

export interface Projection {
  /** The middle of the plan. */
  origin: Point
  /** Where it lies in the diagram. */
  place: Point
  /** Metres; what lies at this height is neither lifted nor lowered. */
  meanHeight: number
  scaleX: number
  scaleY: number
  /** At which the y direction of the plan runs, in degrees. */
  angle: number
}

/** Across the plan stays level, into the plan runs at a slant, and height goes up. */
export function project({ x, y }: Point, height: number, projection: Projection): Point {
  const { origin, place, meanHeight, scaleX, scaleY, angle } = projection
  const slant = unitAt(toRadian(angle))
  const into = (y - origin.y) * scaleY
  const across = (x - origin.x) * scaleX
  return add(place, { x: across + into * slant.x, y: into * slant.y + (height - meanHeight) * RISE })
}
