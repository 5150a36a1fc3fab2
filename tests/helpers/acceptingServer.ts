/*
 * Plays the server that a drawing commits to, in memory. Each accepted batch is pushed to batches,
 * where a test can read it, and answered with the next revision and its own items as content.
 */
import { isId } from '#common/ids.ts'
import { isAboutSteps } from '#common/objectTypes.ts'
import type { BatchRequest, CommitServer } from '#database/commit/sending/server.ts'

/**
 * Takes every batch at once, for tests of commands that need no network:
 * `new DbDrawing(attrs, null, { commitServer: acceptingServer() })`. The drawing needs an identifier.
 */
export function acceptingServer(firstIndex = 1): CommitServer & { batches: BatchRequest[] } {
  const batches: BatchRequest[] = []
  let next = firstIndex
  // Both kinds of identifiers count with the same next: starting at 1, a call for 3 gives 1, 2, 3,
  // and the following call begins at 4.
  const nextIds = async (_id: string, num: number) => Array.from({ length: num }, () => next++)
  return {
    batches,
    nextIds,
    projectNextIds: nextIds,
    batchesAfter: async () => [],
    async commit(whole) {
      const request = { ...whole, items: whole.items.filter(({ type }) => !isAboutSteps(type)) }
      for (const { payload } of request.items) {
        const id = typeof payload === 'string' ? payload : payload.id
        // Thrown before the push, so a refused batch leaves no trace in batches.
        if (!isId(id)) throw Object.assign(new Error(`"${id}" names no object`), { status: 422 })
      }
      batches.push(request)
      return {
        revision: request.revision + 1,
        lastUpdate: new Date().toISOString(),
        content: request.items.map(({ action, type, payload }) => ({ action, type, payload: JSON.stringify(payload) })),
        skipped: [],
        missed: [],
      }
    },
  }
}
