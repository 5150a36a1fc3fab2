import { isDbRotatedDimension } from '#database/entities/dimension/rotated/rotatedDimension.ts'
import { GeoRotatedDimension } from '#database/entities/dimension/geoLinear.ts'
import type { DbLinearDimension } from '#database/entities/dimension/linear.ts'
import { directionAngle, normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, along, cross, distance, dot, leftNormal, midPoint, mul, sub } from '#geometry/base/vec.ts'
import { direction } from '#geometry/line/lineMath.ts'

/** Sine of the angle below which extension lines would lie in the dimension line. */
const PARALLEL = 1e-6

/** Where the dimension line of a rotated dimension would leave one extension line on the wrong side, it moves away. */
function clearOfBoth(dimension: DbLinearDimension, end: Point): Point {
  const { linePoint1, linePoint2, rotation } = dimension.attrs
  const other = GeoRotatedDimension.getOtherDimLinePoint(linePoint1, linePoint2, end, rotation)
  const isFlipped = dot(sub(other, linePoint1), sub(end, linePoint2)) < 0
  return isFlipped ? along(end, direction(linePoint2, end), 2 * distance(linePoint1, other)) : end
}

/** Of a dimension line, whichever end comes first: in whole degrees below half a turn, but in radians. */
const wholeAngle = (way: Point): number =>
  toRadian(Math.round(normalizeDegrees(toDegree(directionAngle({ x: 0, y: 0 }, way)))) % 180)

/**
 * The record of a linear dimension whose extension lines stand at an angle, in degrees from the x axis. They keep their
 * length and their side. The direction of the dimension line itself makes them straight again.
 */
export function slantedRecord(dimension: DbLinearDimension, degrees: number): DbLinearDimension['attrs'] {
  const { attrs } = dimension
  const { linePoint2, dimLinePoint } = attrs
  const [start, end] = [dimension.getOtherDimLinePoint(), dimLinePoint]
  const way = direction(start, end)
  const up = leftNormal(way)
  const offset = sub(dimLinePoint, linePoint2)
  const angle = toRadian(normalizeDegrees(degrees))
  const wanted = { x: Math.cos(angle), y: Math.sin(angle) }
  const isStraight = Math.abs(cross(way, wanted)) < PARALLEL
  const ray = isStraight ? up : wanted
  const isOnSide = dot(ray, up) * dot(offset, up) >= 0
  const length = isStraight ? Math.abs(dot(offset, up)) : distance(dimLinePoint, linePoint2)
  const moved = add(linePoint2, mul(ray, isOnSide ? length : -length))
  const isRotated = isDbRotatedDimension(dimension)
  const next = isRotated ? clearOfBoth(dimension, moved) : moved
  const other = isRotated
    ? GeoRotatedDimension.getOtherDimLinePoint(attrs.linePoint1, linePoint2, next, attrs.rotation)
    : add(attrs.linePoint1, sub(next, linePoint2))
  return {
    ...attrs,
    oblique: angle - (isRotated ? (attrs.rotation ?? 0) : wholeAngle(way)),
    dimLinePoint: next,
    ...(attrs.textPt !== null && { textPt: midPoint(other, next), defaultTextPt: true }),
  }
}
