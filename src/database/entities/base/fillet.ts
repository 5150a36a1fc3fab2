import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { EntityEntry, EntityFilletResult } from '#geometry/fillet/entities.ts'

/** What the user picks in fillet and chamfer: an entity, or one segment of its `parent`. */
export interface ChamferItem {
  entity: DbEntity
  parent?: DbEntity
}

export const emptyChamfer = (): EntityFilletResult => ({ updateEnts: [], createEnts: [], destroyEnts: [] })

/** The same result seen from the other entity. */
export function swapChamferIndexes(result: EntityFilletResult): EntityFilletResult {
  const swap = (entries: EntityEntry[]) =>
    entries.map((entry) => (entry.index > 0 ? { ...entry, index: 3 - entry.index } : entry))
  return { ...result, updateEnts: swap(result.updateEnts), destroyEnts: swap(result.destroyEnts) }
}

/** Entities with corners take other curves into their outline, so they are asked first, as are those of disciplines. */
export const hasCorners = (entity: DbEntity): boolean =>
  entity.isSpecialCmd('CHAMFER') ||
  entity.typeName === ObjectNameEnum.PolylinePlus ||
  entity.typeName === ObjectNameEnum.Rect ||
  entity.typeName === ObjectNameEnum.Polygon
