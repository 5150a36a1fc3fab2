import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { expandBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { directionOf, travelAt } from '#plugins/shared/joints/axis.ts'
import { axisTest } from '../../shared/axisLayers.ts'
import { axesOf } from '../wall/fromLines/linesToWalls.ts'
import { alongAxis } from './pillarParams.ts'

/** By how much an axis near a point is turned, in degrees; 0 where there is none, or where all are level. */
export function axisAngleAt(drawing: DbDrawing, point: Point, reach: number): number {
  const box = expandBbox({ minX: point.x, minY: point.y, maxX: point.x, maxY: point.y }, reach)
  const near = drawing
    .searchEntities(box)
    .filter(axisTest(drawing))
    .filter(({ selectable }) => selectable)
    .flatMap(axesOf)
    .map((axis) => ({ axis, ...axis.getNearest(point) }))
    .filter(({ minDist }) => minDist <= reach)
    .sort((a, b) => a.minDist - b.minDist)
  const [nearest] = near
  if (!nearest) return 0
  // Where axes cross, the one that is turned least gives the direction.
  const angles = near
    .filter(({ minDist }) => minDist - nearest.minDist < 1)
    .map(({ axis, snapPos }) => alongAxis(directionOf(travelAt(axis, snapPos))))
  return angles.sort((a, b) => Math.abs(a) - Math.abs(b))[0]
}
