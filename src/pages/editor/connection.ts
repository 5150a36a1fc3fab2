import { ask, tell } from '#common/program/notify.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import type { DbUser } from '#common/user.ts'
import { BUILD_ANEW } from '#database/commit/records/renewal.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { findLeft, sendLeftBatches } from '#database/commit/sending/unsent.ts'
import { DrawingMode } from '#database/core/objects/enums.ts'
import type { DrawingLink } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** Sends what an earlier page had to leave behind, and ends the drawing's queue when it is closed. */
export function connectDrawing(
  { drawing }: VelmoraEditor2d,
  { store, user }: { store: KeyValueStore; user: DbUser },
): DrawingLink {
  const queue = queueOf(drawing)
  if (drawing.mode === DrawingMode.edit) {
    const review = async (steps: { batchId: string }[]) => {
      const answers = ['tips.unsent.drop', 'tips.unsent.send']
      const answer = await ask('tips.unsent.conflict', answers, { count: steps.length })
      if (!answer) return undefined
      return new Set(answer === answers[1] ? steps.map((step) => step.batchId) : [])
    }
    sendLeftBatches(queue, { store, account: user.account, review }).catch((error) => console.warn(error))
  } else {
    // Perhaps the right to change the drawing was taken away before they could be sent.
    findLeft(queue, { store, account: user.account }).then(
      (left) => {
        const count = left.filter(([, { commandName }]) => commandName !== BUILD_ANEW).length
        if (count) tell('tips.unsent.reading', { count }, 'warning')
      },
      (error) => console.warn(error),
    )
  }
  return { end: () => queue.dispose() }
}
