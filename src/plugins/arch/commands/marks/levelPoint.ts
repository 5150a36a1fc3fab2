import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateAbout } from '#geometry/base/vec.ts'

/** The end of a level line, as if it were not turned with the layout. */
export const levelPoint = (from: Point, to: Point, degrees: number): Point => ({
  x: rotateAbout(from, to, -toRadian(degrees)).x,
  y: from.y,
})
