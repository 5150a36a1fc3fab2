import type { KeyValueStore } from '#common/page/storage.ts'
import type { Patch } from '#database/core/drawing/history.ts'

/** More than the objects of any definition that was deleted by mistake. */
const KEPT_PATCHES = 20_000
const keyOf = (drawingId: string) => `undo-operation:${drawingId}`

/** What was deleted by identifier in a drawing, kept so that lost definitions can be made again. */
export const readUndoOperationRecord = (drawingId: string, store: KeyValueStore): Promise<Patch[] | undefined> =>
  store.get<Patch[]>(keyOf(drawingId))

export async function savaUndoOperationRecord(
  drawingId: string,
  patches: Patch[],
  store: KeyValueStore,
): Promise<void> {
  const plain = patches.map(({ action, type, payload }): Patch => ({ action, type, payload }))
  const earlier = (await readUndoOperationRecord(drawingId, store)) ?? []
  await store.set(keyOf(drawingId), [...earlier, ...plain].slice(-KEPT_PATCHES))
}
