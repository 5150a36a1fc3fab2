import type { KeyValueStore } from '#common/page/storage.ts'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { readUndoOperationRecord } from '#database/commit/undoRecord.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Patch } from '#database/core/drawing/history.ts'

const FIX_NAME = 'fixExtractLost'

/** The name of the definition that a block shows. */
const keyOf = ({ attrs }: DbEntity): string => attrs.extractId || attrs.symbolId || ''

/** Blocks whose definition isn't there. */
export const findBlocksWithoutDefinition = (drawing: DbDrawing): DbEntity[] =>
  drawing.entities().filter(({ attrs }) => attrs.extractId && !drawing.getObject(attrs.extractId))

/** What was recorded when the definition was erased: the definition itself and the entities in it. */
export async function getRelatedPatches(entity: DbEntity, drawing: DbDrawing, store: KeyValueStore): Promise<Patch[]> {
  const key = keyOf(entity)
  const record = (await readUndoOperationRecord(drawing.id ?? '', store)) ?? []
  return record.filter(({ payload }) => (payload.id ?? '') === key || (payload.parent_id ?? '') === key)
}

/** Makes the lost objects again as they were. */
export async function fixLostExtractByUndoOperation(
  patches: readonly Patch[],
  drawing: DbDrawing,
  view: ConstructorParameters<typeof BatchRequestTransaction>[1],
): Promise<void> {
  const drawingId = drawing.id as string
  const data = patches.map(({ action, type, payload }) => ({
    action,
    type,
    payload: JSON.stringify({ ...payload, cid: '' }),
  }))
  const request = {
    drawingRevision: drawing.revision,
    sessionId: drawing.sessionMap.get(drawingId) ?? '',
    drawingId,
    commandName: FIX_NAME,
    data,
  }
  await new BatchRequestTransaction(drawing, view).commitData(request, undefined, FIX_NAME, undefined, true)
}
