import { ObjectNameEnum } from '#common/objectTypes.ts'
import { objectReplaceForRead } from '#common/objects.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import { direction } from '#geometry/line/lineMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, leftNormal, midPoint, mul, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { GeoAlignedDimension } from '../geoLinear.ts'
import { DbLinearDimension } from '../linear.ts'
import type { TwoPointAttrs } from '../record.ts'

/** On the screen, for each unit of a size in the style. */
const PIXELS = 4

/** Measures the true distance of two points, beside the line through them. */
export class DbAlignedDimension extends DbLinearDimension {
  static override readonly typeName: string = ObjectNameEnum.AlignedDimension
  static override readonly drawingAttributeName: string = 'alignedDimensions'

  override toGeoDimension(): GeoAlignedDimension {
    return new GeoAlignedDimension(this.attrs, this.context)
  }

  /** While the measured points lie on each other, the extension lines know it. */
  override get measuredWay(): Point {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    return samePoint(linePoint1, linePoint2) ? leftNormal(direction(linePoint2, dimLinePoint)) : super.measuredWay
  }

  /** The dimension line stays as far away as its middle was. */
  protected endAfterMove(newPoint: Point): Point {
    const middle = midPoint(...this.linear.dimLinePoints)
    return this.getOffsetLineByPoint(middle, [this.attrs.linePoint1, newPoint])[1]
  }

  /** It stays as far beside the measured line as it was. */
  protected override endBeside(p1: Point, p2: Point): { dimLinePoint: Point; turn: number } {
    const { linePoint1, linePoint2, dimLinePoint } = this.attrs
    const hasDirections = !samePoint(p1, p2) && !samePoint(linePoint1, linePoint2)
    const turn = hasDirections ? directionAngle(p1, p2) - directionAngle(linePoint1, linePoint2) : 0
    return { dimLinePoint: add(p2, rotateVector(sub(dimLinePoint, linePoint2), turn)), turn }
  }

  /**
   * Lays it from one point to another to show how far something is dragged. It is as large on the screen at any zoom;
   * lengths are pixels.
   */
  updateDistanceDimension(
    from: Point,
    to: Point,
    zoom: number,
    options: Partial<TwoPointAttrs> = {},
    offset = 30,
  ): void {
    const dimLinePoint = add(to, mul(leftNormal(direction(from, to)), offset / zoom))
    const sizes = { fit: { dimScale: PIXELS / zoom }, line: { extendLine: { originOffset: 0 } } }
    this.redraw({
      ...this.attrs,
      ...options,
      linePoint1: { x: from.x, y: from.y },
      linePoint2: { x: to.x, y: to.y },
      dimLinePoint,
      dimensionInfo: objectReplaceForRead(sizes, options.dimensionInfo),
    })
  }
}

export const isDbAlignedDimension = (object: unknown): object is DbAlignedDimension =>
  object instanceof DbAlignedDimension
