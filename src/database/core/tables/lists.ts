import { idHashSame, isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '../drawing/drawingTypes.ts'
import type { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

/** Whom a group or another list names. Some old records have an empty object in place of the list. */
export const membersOf = ({ ids }: ObjectAttrs): readonly string[] => (Array.isArray(ids) ? ids : [])

/**
 * Lists that a step changes, or from which it deletes somebody, name nobody who is gone. A group without members goes as
 * well; one of layers may be empty.
 */
export function dropGoneMembers(changes: PendingChanges, lists: Iterable<DbObject>): void {
  const { drawing, createItems, updateItems, destroyItems } = changes
  const queued = [createItems, updateItems].flatMap((items) => [...items.values()].filter(({ isList }) => isList))
  const losesLayers = [...destroyItems.values()].some(({ typeName }) => typeName === ObjectNameEnum.Layer)
  const isGone = (id: string): boolean => {
    const member = drawing.getObject(id) ?? createItems.get(id)
    if (member) return member.isDestroyed() || destroyItems.has(member.cid)
    // Those of other drawings may not be known here.
    return !isId(id) || idHashSame(id, drawing.id ?? '')
  }
  for (const list of new Set([...lists, ...queued, ...(losesLayers ? drawing.layerGroups : [])])) {
    if (list.isDestroyed()) continue
    const members = membersOf(list.attrs)
    const ids = members.filter((id) => !isGone(id))
    if (!ids.length && list.typeName === ObjectNameEnum.Group) changes.destroyEntity(list)
    else if (ids.length < members.length) {
      list.replaceAttrs({ ...list.attrs, ids })
      changes.updateEntity(list)
    }
  }
}
