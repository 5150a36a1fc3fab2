import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ExternalReference } from '#database/core/references/externalReferences.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'
import { referencesIn } from '#editor/app/referenceVersions.ts'

/**
 * Changes references, in one batch for each drawing that holds some of them. A change of a drawing that is shown here
 * reaches its own users; without the right to it the server refuses, which the user is told.
 */
export async function commitProperty(
  { drawing, drawingView }: Pick<VelmoraEditor2d, 'drawing' | 'drawingView'>,
  references: readonly ExternalReference[],
  change: (transaction: BatchRequestTransaction, reference: ExternalReference) => void,
): Promise<void> {
  for (const owner of new Set<DbDrawing>(references.map((reference) => reference.drawing))) {
    // A drawing that is only shown here doesn't know what its steps are called.
    owner.operationHistory.titleOf = drawing.operationHistory.titleOf
    const group = references.filter((reference) => reference.drawing === owner)
    const transaction = new BatchRequestTransaction(owner, drawingView, group)
    for (const reference of group) {
      change(transaction, reference)
      if (!reference.isDestroyed()) transaction.updateEntity(reference)
    }
    transaction.disconnectRefModel()
    await transaction.commit('updateExternalReference', undefined, owner.id)
  }
  referencesIn(drawing).drawingUpdateEvent.dispatch('')
}

type Changed = Record<string, unknown>

/** Gives them other attributes. */
export const updateReferences = (
  editor: Pick<VelmoraEditor2d, 'drawing' | 'drawingView'>,
  references: readonly ExternalReference[],
  attrs: Changed,
): Promise<void> =>
  commitProperty(editor, references, (_, reference) => reference.replaceAttrs({ ...reference.attrs, ...attrs }))

/** Every reference to the drawing goes. */
export const removeReferences = (
  editor: Pick<VelmoraEditor2d, 'drawing' | 'drawingView'>,
  extractId: string,
): Promise<void> => {
  const all = referencesIn(editor.drawing).getExternalReferences()
  const meant = all.filter(({ attrs }) => attrs.extractId === extractId)
  return commitProperty(editor, meant, (transaction, reference) => transaction.destroyEntity(reference))
}
