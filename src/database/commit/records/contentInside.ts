/*
 * Compares the content that recreated non-entity objects list with what the data store holds, and
 * answers the differences as changes without applying them.
 */
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Change } from './changes.ts'

/** What others did in blocks and on sheets while these were gone here, once they are back. */
export function changesInside(drawing: DbDrawing, changes: readonly Change[]): Change[] {
  const owners = new Map<string, DbObject & { entities?(): DbEntity[] }>()
  for (const { action, object } of changes)
    if (action === 'create' && !(object instanceof DbEntity)) owners.set(object.selId, object)
  // Spares the walk through the whole store when no such owner came back.
  if (!owners.size) return []
  const listed = new Set([...owners.values()].flatMap((owner) => owner.entities?.() ?? []))
  const found: Change[] = []
  for (const object of listed) if (object.isDestroyed()) found.push({ action: 'destroy', object, before: object.attrs })
  // An owner that lists e1, destroyed meanwhile, and e2, while the store also holds its child e3,
  // yields destroy e1 and create e3.
  for (const object of drawing.dataStore.objects())
    if (object instanceof DbEntity && owners.has(object.parentId ?? '') && !listed.has(object) && !object.isDestroyed())
      found.push({ action: 'create', object, after: object.attrs })
  return found
}
