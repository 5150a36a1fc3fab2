import type { Point } from '#geometry/base/types.ts'
import { along, distanceSquared, midPoint, pointTowards, sub, unit } from '#geometry/base/vec.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import { footOnLine } from '#geometry/line/lineMath.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { type Axis, isArc } from '#plugins/shared/joints/axis.ts'
import { linkedWall } from './links.ts'
import type { Wall } from './wallProps.ts'

/** Half way between the faces as the wall is joined. */
export function realMidLine({ axis, widthData }: Wall): Axis {
  const { startLeft, startRight, endLeft, endRight, leftRadius = 0, rightRadius = 0 } = widthData
  const [start, end] = [midPoint(startLeft, startRight), midPoint(endLeft, endRight)]
  if (!isArc(axis)) return new GeoLine(start, end)
  const [center, radius] = [axis.center(), (leftRadius + rightRadius) / 2]
  // Half way between corners that don't face each other is a little inside.
  const [from, to] = [start, end].map((point) => along(center, unit(sub(point, center)), radius))
  return new GeoArc(from, to, radius, axis.isLargeArc, axis.isSweep)
}

/** The axis between the inner corners. */
export function innerMidLine({ axis, widthData }: Wall): Axis {
  if (isArc(axis)) return axis
  const middle = axis.mid()
  const inner = (right: Point, left: Point) => {
    const [r, l] = [right, left].map((corner) => footOnLine(axis.p1, axis.p2, corner))
    return distanceSquared(r, middle) < distanceSquared(l, middle) ? r : l
  }
  const { startLeft, startRight, endLeft, endRight } = widthData
  return new GeoLine(inner(startRight, startLeft), inner(endRight, endLeft))
}

/** The real centre line on through the walls that it meets. */
export function extendedMidLine(wall: Wall): Axis {
  const line = realMidLine(wall)
  const { axis, customedProps: own } = wall
  if (isArc(line))
    return isArc(axis) ? new GeoArc(line.start, line.end, axis.radius, axis.isLargeArc, axis.isSweep) : line
  const before = linkedWall(wall, own.startLeftId)?.leftWidth ?? 0
  const behind = linkedWall(wall, own.endRightId)?.rightWidth ?? 0
  return new GeoLine(pointTowards(line.p1, line.p2, -before), pointTowards(line.p2, line.p1, -behind))
}
