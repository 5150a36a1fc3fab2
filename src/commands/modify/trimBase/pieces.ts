import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { EntityDescription } from '#geometry/curve/curve.ts'

/**
 * Puts what is left of an entity in its place. A piece of the same kind goes on being the entity: with its identifier,
 * its place in the draw order and all that is linked to it. The others look like it and belong to its groups.
 */
export function replaceByPieces(
  transaction: BatchRequestTransaction,
  source: DbEntity,
  pieces: readonly EntityDescription[],
): DbEntity[] {
  const heir = pieces.find(({ type }) => type === source.typeName)
  const look = { ...source.cloneStyleAttrs(), parent_id: source.attrs.parent_id }
  const made = pieces
    .filter((piece) => piece !== heir)
    .map(({ type, attrs }) => transaction.newEntity(type, { ...attrs, ...look }))
  addToGroupsOf(transaction, source, made)
  if (heir) {
    // The piece was worked out for the preview: a colleague may have given the entity another look since.
    source.replaceAttrs(source.beforeSetAttrs({ ...source.attrs, ...heir.attrs, ...look }))
    transaction.updateEntity(source)
  } else transaction.destroyEntity(source)
  return made
}

export function addToGroupsOf(
  transaction: BatchRequestTransaction,
  source: DbEntity,
  pieces: readonly DbEntity[],
): void {
  if (!pieces.length) return
  for (const group of transaction.drawing.getEntityParentGroups(source)) {
    group.updateAttrs((draft) => {
      draft.ids = [...draft.ids, ...pieces.map(({ cid }) => cid)]
    })
    transaction.updateEntity(group)
  }
}
