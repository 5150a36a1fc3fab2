import { arcCircle, arcSweep, turnAlong } from '#geometry/arc/arcMath.ts'
import { directionAngle, sweepBetween } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, polar } from '#geometry/base/vec.ts'
import type { GeoArcDimension } from '../geoArc.ts'
import type { ArcDimensionAttrs } from '../record.ts'

/** An angle, from its first to its second leg. */
export interface Opening {
  center: Point
  legs: readonly [Point, Point]
  isSweep: boolean
}

/** Arc and text keep their place between the legs, and their distance from the vertex if `away` says nothing else. */
export function placedBetween(
  { attrs, dimArc }: Pick<GeoArcDimension, 'attrs' | 'dimArc'>,
  { center, legs, isSweep }: Opening,
  away: (distance: number) => number = (distance) => distance,
): Partial<ArcDimensionAttrs> {
  const { arcPoint, textPt } = attrs
  const { cx, cy } = arcCircle(dimArc)
  const former = { x: cx, y: cy }
  const share = turnAlong(dimArc, arcPoint) / arcSweep(dimArc) || 0
  const [first, second] = legs.map((leg) => directionAngle(center, leg))
  const way = isSweep ? -1 : 1
  const middle = first + way * share * sweepBetween(first, second, isSweep)
  const place = (point: Point) => {
    const beside = sweepBetween(directionAngle(former, arcPoint), directionAngle(former, point), dimArc.isSweep)
    return polar(center, away(distance(former, point)), middle + way * beside)
  }
  return { arcPoint: place(arcPoint), ...(textPt && { textPt: place(textPt) }) }
}
