import { ask } from '#common/notify.ts'
import type { KeyValueStore } from '#common/storage.ts'
import type { DbUser } from '#common/user.ts'
import { ApiService } from '#database/api/apiService.ts'
import { SocketManager } from '#database/api/socketClient.ts'
import { COEDIT_CONNECTION_SOCKET_KEY, coeditEntry } from '#database/commit/coedit.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import { sendLeftBatches } from '#database/commit/unsent.ts'
import { DrawingMode } from '#database/core/enums.ts'
import type { DrawingLink } from '#editor/app/velmoraApp.ts'
import type { VelmoraEditor2d } from '#editor/editor/velmoraEditor2d.ts'

/** Keeps an open drawing in step with the server, and sends what an earlier page had to leave behind. */
export function connectDrawing(
  { drawing }: VelmoraEditor2d,
  { store, user, live }: { store: KeyValueStore; user: DbUser; live: boolean },
): DrawingLink {
  const queue = queueOf(drawing)
  if (live) SocketManager.instance.add(coeditEntry(drawing, { gateway: ApiService.gateway }))
  if (drawing.mode === DrawingMode.edit) {
    const review = async (steps: { batchId: string }[]) => {
      const answers = ['tips.unsent.drop', 'tips.unsent.send']
      const answer = await ask('tips.unsent.conflict', answers, { count: steps.length })
      if (!answer) return undefined
      return new Set(answer === answers[1] ? steps.map((step) => step.batchId) : [])
    }
    sendLeftBatches(queue, { store, account: user.account, review }).catch((error) => console.warn(error))
  }
  return {
    end: () => {
      if (live) SocketManager.instance.remove(COEDIT_CONNECTION_SOCKET_KEY)
      queue.dispose()
    },
  }
}
