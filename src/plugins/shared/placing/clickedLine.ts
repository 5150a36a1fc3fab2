import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { JOINT } from '../joints/nearby.ts'
import { entitiesHere } from '../lines/beside.ts'
import { boxAbout } from '../lines/nearbyDevices.ts'

interface Begun {
  /** As it was clicked. */
  point: Point
  /** Of the axis, which may lie beside it. */
  at: Point
}

/**
 * What was drawn last, where its axis lies beside the clicked points. The next click goes on along these: snapped to the
 * axis, or to a line that runs from its end, a straight run would get a bend.
 */
export const drawnBeside = (drawing: DbDrawing, from: Begun | undefined): DbEntity[] =>
  !from || samePoint(from.point, from.at) ? [] : entitiesHere(drawing, boxAbout(from.at, JOINT))
