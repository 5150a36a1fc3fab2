import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { footOnLine, linesCrossing } from '#geometry/line/lineMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { GeoRotatedDimension } from '../geoLinear.ts'
import { DbLinearDimension, type LinearAttrs } from '../linear.ts'

export interface RotatedDimensionAttrs extends LinearAttrs {
  /** Of the dimension line, in radians. */
  rotation: number
}

/** Measures along a direction of its own, mostly level or upright. */
export class DbRotatedDimension extends DbLinearDimension<RotatedDimensionAttrs> {
  static override readonly typeName: string = ObjectNameEnum.RotatedDimension
  static override readonly drawingAttributeName: string = 'rotatedDimensions'

  override beforeSetAttrs(record: RotatedDimensionAttrs): RotatedDimensionAttrs {
    const filled = super.beforeSetAttrs(record)
    filled.rotation ??= 0
    return filled
  }

  override toGeoDimension(): GeoRotatedDimension {
    return new GeoRotatedDimension(this.attrs, this.context)
  }

  protected override turnedAttrs(tf: MatrixRecord): Partial<RotatedDimensionAttrs> {
    const { rotation } = this.attrs
    const linear = { ...tf, tx: 0, ty: 0 }
    // Moving leaves the angle as it was stored, down to its last digit.
    if (tf.a === 1 && tf.b === 0 && tf.c === 0 && tf.d === 1) return {}
    const along = transform({ x: Math.cos(rotation), y: Math.sin(rotation) }, linear)
    return { rotation: directionAngle({ x: 0, y: 0 }, along) }
  }

  /** The dimension line stays where it is; its end goes along it, beside the extension line that it had. */
  protected endAfterMove(newPoint: Point): Point {
    const { linePoint2, dimLinePoint, rotation } = this.attrs
    const onward = add(dimLinePoint, { x: Math.cos(rotation), y: Math.sin(rotation) })
    const beside = add(newPoint, sub(dimLinePoint, linePoint2))
    return (
      (!samePoint(newPoint, beside) && linesCrossing(newPoint, beside, dimLinePoint, onward)) ||
      footOnLine(dimLinePoint, onward, newPoint)
    )
  }
}

export const isDbRotatedDimension = (object: unknown): object is DbRotatedDimension =>
  object instanceof DbRotatedDimension
