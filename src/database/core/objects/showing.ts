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

/**
 * The entities that look different because the content of these owners changed. Those that changed themselves needn't be
 * looked for among all others.
 */
export function showingContent(drawing: DbDrawing, owners: Container[], changed: readonly DbEntity[] = []): DbEntity[] {
  const ids = new Set<string>()
  const shown = owners.filter((owner) => owner instanceof DbEntity && !owner.isDestroyed() && owner.objectNeedRender())
  const renew = (user: DbEntity) => {
    ;(user as Container).clearExtractCaches?.()
    user.clearCaches()
    if (user.parent === drawing) drawing.dataStore.reindexEntity(user)
    shown.push(user)
  }
  const users = new Map(changed.map((user) => [user.attrs.extractId, user]))
  for (const owner of owners) {
    // A generated definition is shown by the entity that it belongs to and by no other, and goes with it.
    if (owner instanceof DbEntity || (owner.attrs.anonymous && owner.isDestroyed())) continue
    const own = owner.attrs.anonymous ? users.get(owner.selId) : undefined
    if (own) renew(own)
    else for (const id of owner.attrs.anonymous ? [owner.selId] : drawing.findNestedExtracts(owner.selId)) ids.add(id)
  }
  if (!ids.size) return shown as DbEntity[]
  const isShownBy = (user: DbEntity): boolean =>
    isArray(user) ? user.getEntities().some(isShownBy) : ids.has(user.attrs.extractId ?? user.attrs.symbolId)
  // A sheet shows the model as well.
  for (const user of [drawing, ...drawing.layouts].flatMap((space) => space.entities())) {
    if (isShownBy(user)) renew(user)
  }
  return shown as DbEntity[]
}
