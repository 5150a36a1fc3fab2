import type { CommandGripPoint, DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { DlgKeyEnum } from '../../names.ts'

/** A click on it goes on drawing ducts from the object that shows it. */
export interface DuctGrip extends CommandGripPoint {
  correlationModelId: string
}

/** From an object to its grips where drawing goes on. */
export const gripDistance = ({ parentId, drawing }: DbEntity): number => 2 * stubIn(parentId, drawing)

export const ductGrip = ({ selId }: DbEntity, point: Point): DuctGrip => ({
  correlationModelId: selId,
  action: DlgKeyEnum.DRAW_AIRDUCT,
  point: copyPoint(point),
  ...copyPoint(point),
})
