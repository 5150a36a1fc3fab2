import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing, PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { formerShapes, isAmong } from '../base/formerShapes.ts'
import type { DbDimension } from './dimension.ts'
import type { AssociationOption } from './holds.ts'

/** What a dimension follows: an entity, and which grips go together. */
export interface Tie {
  entity: DbEntity
  options: AssociationOption[]
  /** The entity as it was when the dimension sat on it. */
  former?: DbEntity
}

/** Whether it is a dimension that follows something. */
export const isTied = (entity: DbEntity): entity is DbDimension => 'isTied' in entity && entity.isTied === true

/**
 * The dimensions that measure something, with their ties to the entities for which `formerOf` gives a shape: the one in
 * which the dimension still sits on them.
 */
export function dimensionsOn(
  drawing: DbDrawing,
  formerOf: (entity: DbEntity) => DbEntity | undefined,
): Map<DbDimension, Tie[]> {
  const found = new Map<DbDimension, Tie[]>()
  for (const space of [drawing, ...drawing.layouts])
    for (const dimension of space.entities()) {
      if (!isTied(dimension) || dimension.isDestroyed()) continue
      const ties = dimension.getAssociatedEntities().flatMap((entity) => {
        const former = formerOf(entity)
        const links = former ? dimension.getDimensionsByEntity(entity, former) : []
        return links.length ? [{ entity, former, options: links.flatMap(({ options }) => options) }] : []
      })
      if (ties.length) found.set(dimension, ties)
    }
  return found
}

/** Runs before every commit. Dimensions that a command changes itself know where they belong. */
function followMeasured(changes: PendingChanges): void {
  const { drawing, updateItems, destroyItems } = changes
  for (const [dimension, ties] of dimensionsOn(drawing, formerShapes(changes))) {
    if (isAmong(updateItems, dimension) || isAmong(destroyItems, dimension)) continue
    const { attrs } = dimension
    const others = dimension.followEntities(ties)
    if (dimension.attrs !== attrs) for (const object of [dimension, ...others]) changes.updateEntity(object)
  }
}

/** An association ends with its last dimension, and what was measured forgets it. */
function endAssociations(changes: PendingChanges): void {
  const { drawing, destroyItems, updateItems } = changes
  const ending = new Set(
    [...destroyItems.values()].flatMap((one) => (isTied(one as DbEntity) ? one.attrs.reactorIds : [])),
  )
  for (const one of updateItems.values())
    if ((one as DbEntity).isDimension && !one.attrs.reactorIds)
      for (const id of one.originAttrs?.reactorIds ?? []) ending.add(id)
  if (!ending.size) return
  for (const space of [drawing, ...drawing.layouts])
    for (const entity of space.entities())
      if (isTied(entity) && !isAmong(destroyItems, entity))
        for (const id of entity.attrs.reactorIds ?? []) ending.delete(id)
  for (const id of ending) {
    const association = drawing.getObject(id)
    if (association?.typeName !== ObjectNameEnum.DimAssoc) continue
    const refs = (association.attrs.osnapPointRefs ?? []) as { assocIds?: string[] }[]
    for (const name of new Set(refs.flatMap(({ assocIds = [] }) => assocIds))) {
      const entity = drawing.getObject(name) as DbEntity | undefined
      if (!entity || entity.isDestroyed() || entity.locked || !entity.attrs.reactorIds?.includes(id)) continue
      entity.replaceAttrs({ ...entity.attrs, reactorIds: entity.attrs.reactorIds.filter((one) => one !== id) })
      changes.updateEntity(entity)
    }
    changes.destroyEntity(association)
  }
}

/** What is measured names the association, so that other commits need not look at the dimensions. */
function followAssociations(changes: PendingChanges): void {
  endAssociations(changes)
  for (const { attrs } of changes.updateItems.values())
    if (attrs.reactorIds?.length) {
      followMeasured(changes)
      return
    }
}

export function watchMeasured(drawing: DbDrawing, isNamedByItself: boolean): void {
  drawing.followers.add(isNamedByItself ? followMeasured : followAssociations, 'notes')
}
