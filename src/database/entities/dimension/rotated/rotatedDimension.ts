import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle, unitAt } from '#geometry/base/angle.ts'
import { footOnLine, linesCrossing } from '#geometry/line/lineMath.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, dot, length, mul, rotateVector, samePoint, sub, transform } from '#geometry/base/vec.ts'
import { isMove } from '../../base/motions.ts'
import { GeoRotatedDimension } from '../geoLinear.ts'
import { DbLinearDimension } from '../linear.ts'
import type { RotatedAttrs } from '../record.ts'

/** Measures along a direction of its own, mostly level or upright. */
export class DbRotatedDimension extends DbLinearDimension<RotatedAttrs> {
  static override readonly typeName: string = ObjectNameEnum.RotatedDimension
  static override readonly drawingAttributeName: string = 'rotatedDimensions'

  override beforeSetAttrs(record: RotatedAttrs): RotatedAttrs {
    const filled = super.beforeSetAttrs(record)
    filled.rotation ??= 0
    return filled
  }

  override toGeoDimension(): GeoRotatedDimension {
    return new GeoRotatedDimension(this.attrs, this.context)
  }

  override get measuredWay(): Point {
    return unitAt(this.attrs.rotation)
  }

  protected override turnedAttrs(tf: MatrixRecord): Partial<RotatedAttrs> {
    const { rotation } = this.attrs
    const linear = { ...tf, tx: 0, ty: 0 }
    // Moving leaves the angle as it was stored, down to its last digit.
    if (isMove(tf)) return {}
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

  /** It keeps its direction, and its distance from the measured point that is nearest to it. */
  protected override endBeside(p1: Point, p2: Point): { dimLinePoint: Point; turn: number } {
    const { linePoint1, linePoint2, dimLinePoint, rotation } = this.attrs
    const up = rotateVector({ x: 0, y: 1 }, rotation)
    const [height, first, second] = [dimLinePoint, linePoint1, linePoint2].map((point) => dot(point, up))
    const outer = height >= (first + second) / 2 ? Math.max : Math.min
    const rise = height + outer(dot(p1, up), dot(p2, up)) - outer(first, second) - dot(p2, up)
    const beside = sub(dimLinePoint, linePoint2)
    const slope = dot(beside, up)
    const isSlanted = Math.abs(slope) > 1e-6 * length(beside)
    return { dimLinePoint: add(p2, isSlanted ? mul(beside, rise / slope) : mul(up, rise)), turn: 0 }
  }
}

export const isDbRotatedDimension = (object: unknown): object is DbRotatedDimension =>
  object instanceof DbRotatedDimension
