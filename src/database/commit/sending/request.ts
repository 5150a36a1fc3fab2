import { getTypeName } from '#common/objectTypes.ts'
import type { BatchItem } from '#common/protocol/records.ts'
import type { Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Batch } from './batch.ts'
import { isRenewal } from '../records/renewal.ts'
import type { BatchRequest } from './server.ts'
import { verifyCommitData } from './verify.ts'

/** What leaves for the server of one commit. */

export function requestOf(batch: Batch, items: BatchItem[], drawing: DbDrawing, sessionId: string): BatchRequest {
  const isOwn = batch.drawingId === drawing.id
  return {
    batchId: batch.id,
    drawingId: batch.drawingId,
    sourceDrawingId: isOwn ? undefined : drawing.id,
    sessionId,
    commandName: batch.commandName,
    // Of another drawing this one missed nothing.
    // New content isn't carried over: it is thrown away when somebody has changed its object since it was built.
    revision: !isOwn ? Number.MAX_SAFE_INTEGER : isRenewal(batch) ? batch.revision : drawing.revision,
    // What colleagues do while it waits is carried into it.
    items,
    captured: isOwn ? batch.revision : undefined,
    text: batch.text,
    isAlone: batch.isAlone,
  }
}

/** Nothing for more than a text can hold. Sending that will fail, and say so. */
export function* textOf(items: readonly BatchItem[]): Parts<string | undefined> {
  const texts: string[] = []
  try {
    for (let i = 0; i < items.length; i += AT_ONCE) {
      texts.push(JSON.stringify(items.slice(i, i + AT_ONCE)).slice(1, -1))
      yield
    }
    return `[${texts.join()}]`
  } catch {
    return undefined
  }
}
const AT_ONCE = 1000

export function verifyItems(items: readonly BatchItem[], drawing: DbDrawing, commandName: string): void {
  const listed = items.map(({ action, type, payload }) => {
    const text = typeof payload === 'string' ? payload : JSON.stringify(payload)
    return { action, type: getTypeName(type) ?? '', payload: text }
  })
  verifyCommitData(listed, drawing, commandName)
}
