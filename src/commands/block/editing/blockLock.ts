import { isCid } from '#common/ids.ts'
import { tell } from '#common/program/notify.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { LockItem } from '#common/protocol/records.ts'
import { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { getCoeditSessionId } from '#database/commit/coedit.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'

/** Tells the server and all who have the drawing open that a block is taken, or free again. */
export const entityLockNotify = (
  action: LockItem['action'],
  blockId: string,
  drawing: DbDrawing,
): Promise<{ status: string }> =>
  ApiService.instance.entityLockNotify({
    sessionId: getCoeditSessionId(drawing),
    drawingId: drawing.id as string,
    data: [{ action, type: TypeEnum.blockReference, payload: blockId }],
    commandName: 'blockEditorLock',
    displayName: DbUser.instance.displayName,
  })

/** Its status is "success" unless somebody else edits the block. Asked again by its holder, the lock stays his. */
export const lockBlock = (drawing: DbDrawing, blockId: string) => entityLockNotify('lock', blockId, drawing)

/** A lock that the server can't be told about ends by itself, soon after the page has gone. */
export const unlockBlock = (drawing: DbDrawing, blockId: string): Promise<unknown> =>
  entityLockNotify('unlock', blockId, drawing).catch(() => undefined)

/**
 * Gives a block other content, unless somebody is editing it, who would lose his work. Without a connection nobody can
 * be asked, and the change goes on; what others were doing is kept when they save.
 */
export async function replaceContent(
  drawing: DbDrawing,
  blockId: string,
  write: () => Promise<unknown> | undefined,
): Promise<void> {
  // Nobody else knows what was made just now.
  const answer = isCid(blockId) ? undefined : await lockBlock(drawing, blockId).catch(() => undefined)
  if (answer && answer.status !== 'success') {
    tell('tips.blockEditError', undefined, 'warning')
    return
  }
  let written: Promise<unknown> | undefined
  try {
    written = write()
  } finally {
    if (answer)
      void Promise.resolve(written)
        .catch(() => undefined)
        .then(() => unlockBlock(drawing, blockId))
  }
}
