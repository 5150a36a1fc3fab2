import { directionAngle, toDegree, toRadian, TWO_PI } from '#geometry/base/angle.ts'
import { ellipseArcBetween } from '#geometry/ellipse/ellipseArcMath.ts'
import { type Axes, ellipseAxes, ellipseCenter, radialPoint, transformedAxes } from '#geometry/ellipse/ellipseMath.ts'
import { rotateVector, sub, add, rotateAbout, transform } from '#geometry/base/vec.ts'
import type { EllipseArcRecord, EllipseRecord, MatrixRecord, Point } from '#geometry/base/types.ts'
import { sweepBetween } from '#geometry/base/angle.ts'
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

/** The end of the first axis that lies on the left, on an upright axis the lower one: where angles of ends count from. */
function zeroPoint(ellipse: EllipseRecord): Point {
  const [, , left, right] = ellipseQuadrants(ellipse)
  const isUpright = Math.abs(left.x - right.x) < 0.1
  return (isUpright ? left.y <= right.y : left.x < right.x) ? left : right
}

/** Degrees from the zero point, counter-clockwise. */
export function endAngle(ellipse: EllipseRecord, end: Point): number {
  const center = ellipseCenter(ellipse)
  const turned = sweepBetween(directionAngle(center, zeroPoint(ellipse)), directionAngle(center, end))
  return turned < 1e-9 || TWO_PI - turned < 1e-9 ? 0 : toDegree(turned)
}

export const pointAtEndAngle = (ellipse: EllipseRecord, degrees: number): Point =>
  radialPoint(ellipse, rotateAbout(ellipseCenter(ellipse), zeroPoint(ellipse), toRadian(degrees)))

/** The piece that a trim takes away: counter-clockwise from the second point to the first. */
export const trimmedEllipseArc = (ellipse: EllipseRecord, [end, start]: readonly Point[]): EllipseArcRecord =>
  ellipseArcBetween(ellipse, start, end, false)
