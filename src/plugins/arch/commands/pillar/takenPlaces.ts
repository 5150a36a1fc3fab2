import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import { sharedArea } from '#geometry/polygon/polygonMath.ts'
import { type DbPillar, isDbPillar } from '../../objects/pillar/pillar.ts'
import { outlineOf } from '../../objects/wall/pillars.ts'
import { ArchObjectNameEnum } from '../../shared/names.ts'

/** Pillars that lie on each other by no more than this have been set side by side. */
const TOUCHING = 100

/** Whether another one stands where a new pillar would. */
export function isTaken(drawing: DbDrawing, pillar: ObjectAttrs): boolean {
  const ring = outlineOf(drawing.createTempEntity<DbPillar>(ArchObjectNameEnum.Pillar, pillar))
  return drawing
    .searchEntities(getBboxFromPoints(ring))
    .some((other) => isDbPillar(other) && !other.isDestroyed() && sharedArea(ring, outlineOf(other)) > TOUCHING)
}
