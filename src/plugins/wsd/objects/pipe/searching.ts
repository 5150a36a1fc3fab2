import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { type DbWaterPipe, isDbWaterPipe } from './waterPipe.ts'

/** The pipes of a system that a new segment crosses away from its own ends. */
export function pipesCrossedBy([from, to]: readonly Point[], drawing: DbDrawing, type: string): DbWaterPipe[] {
  const segment = new GeoLine(from, to)
  const system = type.trim()
  return entitiesHere(drawing, expandBbox(segment.getBbox(), JOINT))
    .filter(isDbWaterPipe)
    .filter(
      (pipe) =>
        pipe.getCategory() === system &&
        segment.intersectWith(pipe.axis).some((point) => !samePoint(point, from) && !samePoint(point, to)),
    )
}

/** The lowest and the highest rank among them. */
export function getBoundaryShelter(points: readonly Point[], drawing: DbDrawing, type: string): [number, number] {
  const ranks = pipesCrossedBy(points, drawing, type).map(({ customedProps }) => customedProps.shelter)
  return ranks.length ? [Math.min(...ranks), Math.max(...ranks)] : [0, 0]
}

/** Those that run through a point or end there. */
export const pipesAt = (point: Point, drawing: DbDrawing, reach = JOINT): DbWaterPipe[] =>
  entitiesHere(drawing, boxAbout(point, reach))
    .filter(isDbWaterPipe)
    .filter(({ axis }) => axis.getNearest(point).minDist <= reach)
