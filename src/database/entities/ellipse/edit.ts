import { directionAngle, normalizeDegrees, toDegree, toRadian } from '#geometry/base/angle.ts'
import { ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import {
  type Axes,
  ellipseAxes,
  ellipseCenter,
  pointInDirection,
  transformedAxes,
} from '#geometry/ellipse/ellipseMath.ts'
import { rotateVector, sub, add, transform } from '#geometry/base/vec.ts'
import type { EllipseArcRecord, EllipseRecord, MatrixRecord, Point } from '#geometry/base/types.ts'
import { similarityOf } from '../base/motions.ts'

const ORIGIN: Point = { x: 0, y: 0 }

/** Axes of the image. Where the shape stays, so do the radii, digit by digit. */
export function movedAxes(ellipse: Omit<EllipseRecord, 'cx' | 'cy'>, tf: MatrixRecord): Axes {
  const { rx, ry, angle = 0 } = ellipse
  if (tf.a === 1 && tf.b === 0 && tf.c === 0 && tf.d === 1) return { rx, ry, angle }
  const same = similarityOf(tf)
  if (!same) return transformedAxes(ellipse, tf)
  const axis = transform(rotateVector({ x: 1, y: 0 }, angle), { ...tf, tx: 0, ty: 0 })
  return { rx: rx * same.factor, ry: ry * same.factor, angle: directionAngle(ORIGIN, axis) }
}

/** Top, bottom, left and right as the ellipse itself stands. */
export function ellipseQuadrants(ellipse: EllipseRecord): Point[] {
  const [a, b] = ellipseAxes(ellipse)
  const center = ellipseCenter(ellipse)
  return [add(center, b), sub(center, b), sub(center, a), add(center, a)]
}

/** Where an end lies seen from the centre: in degrees from the x axis of the drawing, as of an arc. */
export function endAngle(ellipse: EllipseRecord, end: Point): number {
  const turned = normalizeDegrees(toDegree(directionAngle(ellipseCenter(ellipse), end)))
  return turned < 1e-9 || 360 - turned < 1e-9 ? 0 : turned
}

export const pointAtEndAngle = (ellipse: EllipseRecord, degrees: number): Point =>
  pointInDirection(ellipse, toRadian(degrees))

/** The piece that a trim takes away: counter-clockwise from the second point to the first. */
export const trimmedEllipseArc = (ellipse: EllipseRecord, [end, start]: readonly Point[]): EllipseArcRecord =>
  ellipseArcBetween(ellipse, start, end, false)
