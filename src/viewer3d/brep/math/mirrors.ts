import type { Ax1 } from './ax1.ts'
import type { Ax2 } from './ax2.ts'
import type { Pnt } from './pnt.ts'
import type { Xyz } from './xyz.ts'

/** A point, the line of an axis, or the plane across the main direction of a coordinate system. */
export type Mirror = Pnt | Ax1 | Ax2

export const isAxis = (mirror: Mirror): mirror is Ax1 => 'loc' in mirror
export const isPlane = (mirror: Mirror): mirror is Ax2 => 'axis' in mirror

/** Where a mirror stands. */
export const placeOf = (mirror: Mirror): Xyz =>
  isAxis(mirror) || isPlane(mirror) ? mirror.location().xyz() : mirror.xyz()

/** The mirror image of a direction, or of the way from the mirror to a point. */
export function mirrored(way: Xyz, mirror: Mirror): Xyz {
  if (!isAxis(mirror) && !isPlane(mirror)) return way.reverse()
  const direction = mirror.direction().xyz()
  const along = direction.multiply(2 * direction.dot(way))
  return isAxis(mirror) ? along.subtracted(way) : way.subtracted(along)
}
