import { ObjectNameEnum } from '#common/objectTypes.ts'
import { GeoArc } from '#geometry/arc/arc.ts'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import type { Axis } from '#plugins/shared/joints/axis.ts'
import type { Placed } from '#plugins/shared/placing/placed.ts'

/** From the first to the second point through the third; straight while they lie in line. */
export function arcThrough([start, end, through]: readonly Point[]): Axis {
  const arc = through && GeoArc.toGeo(GeoArc.getArcByThreePoint(start, through, end))
  return arc && Number.isFinite(arc.radius) ? arc : new GeoLine(start, end)
}

export const arcOutline = (points: readonly Point[]): Placed[] => [
  { typeName: ObjectNameEnum.PolylinePlus, closed: false, dataArray: [arcThrough(points).toPolylineItem()] },
]
