import { ObjectNameEnum } from '#common/objectTypes.ts'
import { directionAngle } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { cross, distance, samePoint } from '#geometry/base/vec.ts'
import { direction, footOnLine, footRatio } from '#geometry/line/lineMath.ts'
import type { DimensionKind } from '../kind.ts'
import { endsOf, place, textAt } from '../linear.ts'
import type { CurveRecord } from '../pickCurve.ts'

const { Line, RotatedDimension } = ObjectNameEnum

/** Sine of the angle by which parallel lines may differ. */
const PARALLEL = 1e-6

const lineEnds = (curve?: CurveRecord) => (curve?.typeName === Line ? endsOf(curve) : undefined)

/** Whether two lines are parallel, with a distance between them. */
export function areApart(first: CurveRecord, second: CurveRecord): boolean {
  const [a, b] = [lineEnds(first), lineEnds(second)]
  if (!a || !b || Math.abs(cross(direction(...a), direction(...b))) > PARALLEL) return false
  return !samePoint(a[0], footOnLine(...b, a[0]))
}

/** Where an extension line begins: on the line itself, or at its end when the dimension line passes beside it. */
function originOn(ends: [Point, Point], foot: Point, target: Point): Point {
  const ratio = footRatio(...ends, foot)
  if (ratio >= 0 && ratio <= 1) return foot
  return distance(ends[0], target) <= distance(ends[1], target) ? ends[0] : ends[1]
}

/** The distance between two parallel lines, measured where the pointer is. */
export const parallel: DimensionKind = {
  commitName: 'RotatedDimensionCmd',
  next: (points) => (points.length > 2 ? undefined : place),
  build([first, second], style, pointer) {
    const [one, other] = [lineEnds(first?.curve), lineEnds((second ?? pointer).curve)]
    if (!one || !other) return undefined
    const { point } = pointer
    const [start, end] = [footOnLine(...one, point), footOnLine(...other, point)]
    return {
      typeName: RotatedDimension,
      linePoint1: originOn(one, start, end),
      linePoint2: originOn(other, end, end),
      dimLinePoint: end,
      rotation: directionAngle(start, end) % Math.PI,
      ...textAt(style, RotatedDimension, point),
    }
  },
}
