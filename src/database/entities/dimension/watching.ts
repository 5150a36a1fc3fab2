import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import {
  type Following,
  followAssociations,
  followersOf,
  followMeasured,
  heldGrips,
  isTied,
  type Tie,
} from './following.ts'
import { isHeld } from './holds.ts'

/** A dimension as the person had it before him, with its ties to what he had measured. */
function asKnown(
  { drawing, recalled }: PendingChanges,
  dimension: Following,
): { known: Following; ties: Tie[] } | undefined {
  const record = recalled?.(dimension)
  const known = record && drawing.createTempEntity<Following>(dimension.typeName, record)
  if (!known?.isTied) return undefined
  const ties = known.getAssociatedEntities().flatMap((entity) => {
    const former = drawing.createTempEntity(entity.typeName, recalled?.(entity) ?? entity.attrs)
    const options = known.getDimensionsByEntity(entity, former).flatMap((link) => link.options.filter(isHeld))
    return options.length ? [{ entity, former, options }] : []
  })
  return { known, ties }
}

/**
 * Where a step meets others' work, what is measured may have been divided, joined and moved in between, and the dimension
 * has lost it. It is put back to where the person had it, and follows from there.
 */
function findAgain(changes: PendingChanges): void {
  const { drawing, recalled, createItems, updateItems, destroyItems } = changes
  if (!recalled) return
  const changed: DbObject[] = [createItems, updateItems, destroyItems].flatMap((items) => [...items.values()])
  const names = new Set(changed.flatMap((one) => (one.hasCid ? [one.selId, one.cid] : [one.selId])))
  for (const one of followersOf(drawing)) {
    if (!isTied(one) || one.isDestroyed() || !(names.has(one.selId) || one.measuresOne(names))) continue
    if (!changes.hasFollowed?.(one)) continue
    const former = asKnown(changes, one)
    if (!former) continue
    const held = heldGrips(one)
    const isLost = former.ties.some(({ options }) => options.some(({ associationType }) => !held.has(associationType)))
    if (!isLost) continue
    const { attrs } = one
    // What it shows is built anew, in its own block.
    one.replaceAttrs({ ...former.known.attrs, id: attrs.id, cid: attrs.cid, extractId: attrs.extractId })
    one.followEntities(former.ties)
    if (heldGrips(one).size > held.size) changes.updateEntity(one)
    else one.replaceAttrs(attrs)
  }
}

export function watchMeasured({ followers }: DbDrawing, isNamedByItself: boolean): void {
  followers.add(isNamedByItself ? followMeasured : followAssociations, 'notes')
  followers.add(findAgain, 'notes')
}
