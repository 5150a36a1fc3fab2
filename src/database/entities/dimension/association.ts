import { stripUndefined } from '#common/objects.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { isTied, watchMeasured } from './following.ts'
import { entitiesNamed } from './links.ts'

/** One measured place, and the entities that it lies on. */
export interface OsnapPointRef {
  assocIds: string[]
  [key: string]: unknown
}

interface AssociationChanges {
  readonly drawing: DbDrawing
  newDimAssoc(attrs: ObjectAttrs): DbObject
  updateEntity(entity: DbObject): void
}

/**
 * Associations are objects of the drawing, and a dimension in a block has none: it names itself what it measures there.
 * These names go along whenever the block is opened, exploded or copied. `isWithin` says what comes into the block too.
 */
export function nameMeasured(
  dimension: DbEntity,
  isWithin: (name: string) => boolean,
  refsOf = (id: string) => dimension.drawing.getObject(id)?.attrs.osnapPointRefs as OsnapPointRef[] | undefined,
): void {
  const { reactorIds, ...rest } = dimension.attrs
  const places = dimension.isDimension ? (reactorIds ?? []).flatMap((id) => refsOf(id) ?? []) : []
  if (!places.length) return
  const [first, second, ...others] = places.map(({ assocIds }) => assocIds.find(isWithin))
  const isOne = [second, ...others].every((name) => name === first)
  const named = places.length === 2 ? { startEntId: first, endEntId: second } : isOne ? { partnerId: first } : {}
  dimension.replaceAttrs({ ...rest, ...stripUndefined(named) }, true)
}

interface WithSettings {
  readonly systemSetting: {
    readonly basicSystemSetting: { readonly regular: { readonly associativeDimensions?: boolean } }
  }
}

/** Whether new dimensions follow what they measure. */
export const associativeDimensionsIsOpen = ({ systemSetting }: WithSettings): boolean =>
  systemSetting.basicSystemSetting.regular.associativeDimensions !== false

export function getDimAssociatedModelsByIds(
  { drawing }: { readonly drawing: DbDrawing },
  ids: string | readonly string[] | undefined,
): DbEntity[] {
  return entitiesNamed(drawing, [ids ?? []].flat())
}

/** Ties a new dimension to what it measures. Queues only. */
export function createDimAssocInTransactionAndUpdateRelatedEntities(
  newDimension: DbEntity,
  models: readonly DbEntity[],
  transaction: AssociationChanges,
  osnapPointRefs: readonly OsnapPointRef[],
): void {
  if (!osnapPointRefs.length) return
  const { drawing } = transaction
  const { cid } = transaction.newDimAssoc({ osnapPointRefs, parent_id: drawing.id })
  newDimension.replaceAttrs({ ...newDimension.attrs, reactorIds: [cid] })
  watchMeasured(drawing, false)
  for (const model of models) {
    model.replaceAttrs({ ...model.attrs, reactorIds: [...(model.attrs.reactorIds ?? []), cid] })
    transaction.updateEntity(model)
  }
}

/**
 * Dimensions that were copied with something they measure get an association of their own, which goes on measuring what
 * was not copied where it is; others are free. `idMap` leads from old identifiers to new ones, and learns those of the
 * associations. Queues only.
 */
export function cloneDimAssocInTransaction(
  entities: readonly DbEntity[],
  transaction: AssociationChanges,
  idMap: Map<string, string>,
): void {
  const { drawing } = transaction
  const isAssociation = (id: string) => drawing.getObject(id)?.typeName === ObjectNameEnum.DimAssoc
  const newId = (id: string) => idMap.get(id) ?? id
  for (const id of new Set(entities.filter(isTied).flatMap(({ attrs }) => attrs.reactorIds ?? []))) {
    if (!isAssociation(id) || idMap.has(id)) continue
    const { id: _id, cid: _cid, ...attrs } = (drawing.getObject(id) as DbObject).getMutableAttrs()
    const refs = (attrs.osnapPointRefs ?? []) as OsnapPointRef[]
    if (!refs.some(({ assocIds }) => assocIds.some((name) => idMap.has(name)))) continue
    const osnapPointRefs = refs.map((ref) => {
      const copied = ref.assocIds.filter((name) => idMap.has(name))
      return { ...ref, assocIds: (copied.length ? copied : ref.assocIds).map(newId) }
    })
    idMap.set(id, transaction.newDimAssoc({ ...attrs, osnapPointRefs }).cid)
  }
  for (const entity of entities) {
    const { reactorIds } = entity.attrs
    if (reactorIds?.some(isAssociation))
      entity.replaceAttrs({
        ...entity.attrs,
        reactorIds: reactorIds.filter((id) => idMap.has(id) || !isAssociation(id)).map(newId),
      })
  }
}
