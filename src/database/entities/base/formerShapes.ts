import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { lookKeys } from '#database/core/objects/lookKeys.ts'
import { getChangedKeys } from '#database/core/objects/record.ts'

const looks = new Set<string>(lookKeys)

export const isAmong = (items: ReadonlyMap<string, unknown>, entity: DbEntity): boolean =>
  entity.hasCid && items.has(entity.cid)

/** Whether a step changes no more of an object than its look or its layer. */
export function hasOnlyNewLook({ originAttrs: before, attrs: now }: DbObject): boolean {
  if (!before || before === now || before.parent_id !== now.parent_id) return false
  for (const key in now) if (before[key] !== now[key] && !looks.has(key)) return false
  for (const key in before) if (before[key] !== now[key] && !looks.has(key)) return false
  return true
}

/** Gives entities as they were before the changes: those that stay and have another shape now. */
export function formerShapes({
  drawing,
  updateItems,
  destroyItems,
}: PendingChanges): (entity: DbEntity) => DbEntity | undefined {
  const known = new Map<DbEntity, DbEntity | undefined>()
  return (entity) => {
    if (!isAmong(updateItems, entity) || isAmong(destroyItems, entity)) return undefined
    if (!known.has(entity)) {
      const { originAttrs, attrs, typeName } = entity
      const isNew = originAttrs && getChangedKeys(originAttrs, attrs).some((key) => !looks.has(key))
      known.set(entity, isNew ? drawing.createTempEntity(typeName, originAttrs) : undefined)
    }
    return known.get(entity)
  }
}
