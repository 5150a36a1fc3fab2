/*
 * Finds the well that a pick means, by a rough search in a box and then by true distance, nearest
 * middle first.
 */
import type { ViewHost } from '#commands/framework/host.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { entitiesHere } from '../../../shared/lines/beside.ts'
import { boxAbout } from '../../../shared/lines/nearbyDevices.ts'
import type { DbLayoutWell } from '../../objects/well/well.ts'
import { isDbWell } from './wells.ts'

/** The well in which a point lies, or beside which it lies within the pick box. */
export function wellUnder(
  point: Point,
  { drawing, view }: { drawing: DbDrawing; view: Pick<ViewHost, 'getSelectRect'> },
): DbLayoutWell | undefined {
  // Half the pick box is added to the size of the well: with a well reach of 500 and a box 20
  // wide, a point 510 from the middle still counts.
  const reach = view.getSelectRect(point).width / 2
  return entitiesHere(drawing, boxAbout(point, reach))
    .filter(isDbWell)
    .filter((well) => distance(well.position, point) <= well.reach + reach)
    .sort((a, b) => distance(a.position, point) - distance(b.position, point))[0]
}
