/*
 * Prints a warning for queued payloads that contain a cid and, when the command is a paste, for
 * those that carry another drawing's hash, with two exceptions; nothing is changed or held back.
 */
import { getDrawingHash, matchCid, matchDrawingHash } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbTransactionPayload } from '#database/api/batchWriters.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** Deletions hold the bare identifier. */
const parsed = (payload: string): unknown => (/^[[{"]/.test(payload) ? JSON.parse(payload) : payload)

/** Looks for identifiers that must not leave. It only reports. */
export function verifyCommitData(
  items: readonly DbTransactionPayload[],
  drawing: DbDrawing,
  commandName?: string,
  print: (record: unknown, label: string) => void = (record, label) => console.warn(label, record),
): void {
  const own = getDrawingHash(drawing.id as string)
  for (const { type, payload } of items) {
    if (matchCid().test(payload)) print(parsed(payload), 'cid to id')
    if (commandName !== 'PasteCmd') continue
    // These two kinds of record may name another drawing's hash, so they skip the test below,
    // though not the one for a cid.
    if (type === ObjectNameEnum.BlockReference && payload.includes('changedEntitiesAttrs')) continue
    if (type === ObjectNameEnum.Extract && payload.includes('sourceDrawingId')) continue
    if ([...payload.matchAll(matchDrawingHash())].some(([hash]) => hash !== own)) print(parsed(payload), 'hash')
  }
}
