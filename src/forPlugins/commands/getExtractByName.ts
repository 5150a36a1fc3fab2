/*
 * Finds a block definition by name or creates it, and enters it into a transaction while its id is
 * absent or satisfies `isCid`.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { BlockDefinition } from '#database/core/objects/parametric.ts'
import { isCid } from '#common/ids.ts'

/** The block definition of that name, which is made of the entities when there is none. */
export function getExtractByName(
  nestedEntities: readonly DbEntity[],
  name: string,
  drawing: DbDrawing,
  transaction?: BatchRequestTransaction,
): BlockDefinition {
  let extract = drawing.extracts.find((one) => one.attrs.name === name) as BlockDefinition | undefined
  if (!extract) {
    extract = drawing.createExtract<BlockDefinition>({ name, anonymous: false, parent_id: drawing.id })
    // Only a new definition takes the entities; one that was found keeps its own children.
    extract.setChildEntities([...nestedEntities])
    drawing.addExtract(extract)
  }
  // This also covers a definition found in the drawing, for instance one created by an earlier
  // call without a transaction.
  if (transaction && (!extract.id || isCid(extract.id))) transaction.newExtractByModel(extract)
  return extract
}
