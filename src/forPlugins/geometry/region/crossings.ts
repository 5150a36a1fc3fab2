import { GeoCircle } from '../../../geometry/arc/circle.ts'
import type { HatchHits } from '../../../geometry/curve/curve.ts'
import { GeoEllipse } from '../../../geometry/ellipse/ellipse.ts'
import type { GeoLine } from '../../../geometry/line/line.ts'
import { GeoPoint } from '../../../geometry/base/point.ts'
import type { Point } from '../../../geometry/base/types.ts'
import type { SimpleCurve } from '../../../geometry/region/track.ts'

/**
 * Where a test line meets an outline, for those who want to know the places. Whether a point lies inside is told by
 * `isInOutline`, which needs none.
 */
export function lineAndContoursIntersetion(
  testLine: GeoLine,
  curves: readonly SimpleCurve[],
): { interPt: HatchHits; isInEllipse: boolean } {
  const interPt: HatchHits = { points: [], nextPoints: [] }
  let isInEllipse = false
  for (const geo of curves) {
    if (geo instanceof GeoCircle) isInEllipse = geo.isPointInCircle(testLine.start)
    else if (geo instanceof GeoEllipse) isInEllipse = geo.isPointInEllipse(testLine.start)
    else if (geo.getHatchXLineIntersect) {
      const { points, nextPoints } = geo.getHatchXLineIntersect(testLine)
      interPt.points.push(...points)
      interPt.nextPoints.push(...nextPoints)
    } else console.warn('lost type', geo)
  }
  return { interPt, isInEllipse }
}

/** One place of the test line with the points at which the outline goes on from there. */
export interface CrossingGroup {
  point: Point
  nextPoints: (Point | null)[]
}

/** Adds next points to the group of a place; a missing group is made only when asked for. */
export function setInterPtMap(
  point: Point,
  nextPoints: readonly (Point | null)[],
  groups: Map<string, CrossingGroup>,
  isNew: boolean,
): void {
  const key = GeoPoint.getStrByPoint(point)
  const group = groups.get(key)
  if (group) group.nextPoints.push(...nextPoints)
  else if (isNew) groups.set(key, { point, nextPoints: [...nextPoints] })
}
