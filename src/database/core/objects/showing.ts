import type { DbDrawing } from '../drawing/drawing.ts'
import { DbEntity } from './entity.ts'
import type { DbObject } from './object.ts'
import { isArray } from './walk.ts'

export type Container = DbObject & {
  entities?(): DbEntity[]
  childEntities?(): DbEntity[]
  setChildEntities?(list: DbEntity[]): void
  clearExtractCaches?(): void
}

/** The entities that look different because the content of these owners changed. */
export function showingContent(drawing: DbDrawing, owners: Container[]): DbEntity[] {
  const ids = new Set<string>()
  for (const owner of owners)
    if (!(owner instanceof DbEntity))
      // A generated definition is shown by the entity that it belongs to and by no other.
      for (const id of owner.attrs.anonymous ? [owner.selId] : drawing.findNestedExtracts(owner.selId)) ids.add(id)
  const shown = owners.filter((owner) => owner instanceof DbEntity && !owner.isDestroyed() && owner.objectNeedRender())
  if (!ids.size) return shown as DbEntity[]
  const isShownBy = (user: DbEntity): boolean =>
    isArray(user) ? user.getEntities().some(isShownBy) : ids.has(user.attrs.extractId ?? user.attrs.symbolId)
  // A sheet shows the model as well.
  for (const user of [drawing, ...drawing.layouts].flatMap((space) => space.entities())) {
    if (!isShownBy(user)) continue
    ;(user as Container).clearExtractCaches?.()
    user.clearCaches()
    if (user.parent === drawing) drawing.dataStore.reindexEntity(user)
    shown.push(user)
  }
  return shown as DbEntity[]
}
