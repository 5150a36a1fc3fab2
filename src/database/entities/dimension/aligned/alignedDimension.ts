import { ObjectNameEnum } from '#common/objectTypes.ts'
import { footOnLine } from '#geometry/lineMath.ts'
import type { Point } from '#geometry/types.ts'
import { add, midPoint, sub } from '#geometry/vec.ts'
import { GeoAlignedDimension } from '../geoLinear.ts'
import { DbLinearDimension } from '../linear.ts'

/** Measures the true distance of two points, beside the line through them. */
export class DbAlignedDimension extends DbLinearDimension {
  static override readonly typeName: string = ObjectNameEnum.AlignedDimension
  static override readonly drawingAttributeName: string = 'alignedDimensions'

  override toGeoDimension(): GeoAlignedDimension {
    return new GeoAlignedDimension(this.attrs, this.context)
  }

  /** The dimension line stays as far away as its middle was. */
  protected endAfterMove(newPoint: Point): Point {
    const { linePoint1 } = this.attrs
    const middle = midPoint(...this.linear.dimLinePoints)
    return add(newPoint, sub(middle, footOnLine(linePoint1, newPoint, middle)))
  }
}

export const isDbAlignedDimension = (object: unknown): object is DbAlignedDimension =>
  object instanceof DbAlignedDimension
