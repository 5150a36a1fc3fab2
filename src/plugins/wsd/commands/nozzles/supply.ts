import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { JOINT } from '../../../shared/joints/nearby.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { boxAbout } from '../../../shared/lines/nearbyDevices.ts'
import { pipesAt } from '../../objects/pipe/searching.ts'
import type { DbWaterPipe } from '../../objects/pipe/waterPipe.ts'
import { isDbNozzle } from '../../objects/valve/nozzle.ts'
import { sprinklersBehind } from './feeding.ts'

/** How many sprinklers each pipe feeds that gets its water through the given one; nothing when they form a ring. */
export function countsBehind(first: DbWaterPipe, drawing: DbDrawing): Map<DbWaterPipe, number> | undefined {
  const system = first.getCategory()
  return sprinklersBehind(first, {
    endsOf: ({ start, end }) => [start, end],
    at: (point) =>
      pipesAt(point, drawing).filter(
        (pipe) => pipe.getCategory() === system && pipe.getPoints().some((end) => samePoint(end, point, JOINT)),
      ),
    sprinklersAt: (point) =>
      entitiesHere(drawing, boxAbout(point, JOINT)).filter(
        (one) => isDbNozzle(one) && samePoint(one.position, point, JOINT),
      ).length,
  })
}
