import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'

/** One measured place, and the entities that it lies on. */
export interface OsnapPointRef {
  assocIds: string[]
  [key: string]: unknown
}

/** Ties a new dimension to what it measures. Queues only. */
export function createDimAssocInTransactionAndUpdateRelatedEntities(
  newDimension: DbEntity,
  models: readonly DbEntity[],
  transaction: BatchRequestTransaction,
  osnapPointRefs: readonly OsnapPointRef[],
): void {
  if (!osnapPointRefs.length) return
  const { cid } = transaction.newDimAssoc({ osnapPointRefs, parent_id: transaction.drawing.id })
  newDimension.updateAttrs((draft) => {
    draft.reactorIds = [cid]
  })
  for (const model of models) {
    model.updateAttrs((draft) => {
      draft.reactorIds = [...(draft.reactorIds ?? []), cid]
    })
    transaction.updateEntity(model)
  }
}

/**
 * Copies that are measured together get an association of their own, which goes on measuring what was not copied where
 * it is. `idMap` leads from old identifiers to new ones, and learns those of the associations. Queues only.
 */
export function cloneDimAssocInTransaction(
  entities: readonly DbEntity[],
  transaction: BatchRequestTransaction,
  idMap: Map<string, string>,
): void {
  const newId = (id: string) => idMap.get(id) ?? id
  for (const id of new Set(entities.flatMap((entity) => entity.attrs.reactorIds ?? []))) {
    const association = transaction.drawing.getObject(id)
    if (association?.typeName !== ObjectNameEnum.DimAssoc || idMap.has(id)) continue
    const { id: _id, cid: _cid, ...attrs } = association.getMutableAttrs()
    const osnapPointRefs = (attrs.osnapPointRefs as OsnapPointRef[]).map((ref) => ({
      ...ref,
      assocIds: ref.assocIds.map(newId),
    }))
    idMap.set(id, transaction.newDimAssoc({ ...attrs, osnapPointRefs }).cid)
  }
  for (const entity of entities)
    if (entity.attrs.reactorIds?.some((id) => idMap.has(id)))
      entity.updateAttrs((draft) => {
        draft.reactorIds = draft.reactorIds?.map(newId)
      })
}
