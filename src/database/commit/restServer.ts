/*
 * Puts the API service behind the interface that the commit queue uses. Each request passes
 * through one watcher, and all of them share its signed-in flag. Answers and errors reach the
 * caller unchanged; the watcher only adds an event when the session is lost.
 */
import type { RestfulApiService } from '#database/api/apiService.ts'
import { ApiServiceErrorCode, eventApiServiceError } from '#database/api/errors.ts'
import { type CommitServer, statusOf } from './server.ts'

/** The commit queue's view of the server client. */
export function restServer(api: RestfulApiService): CommitServer {
  // The queue repeats its requests; the page hears of a lost session once.
  let isSignedIn = true
  const watched = async <T>(request: Promise<T>): Promise<T> => {
    try {
      const answer = await request
      // A success arms the notice again: 401, 401, success, 401 dispatches twice, for the first
      // and the last.
      isSignedIn = true
      return answer
    } catch (error) {
      if (statusOf(error) === 401 && isSignedIn) {
        isSignedIn = false
        eventApiServiceError.dispatch({
          status: 401,
          code: ApiServiceErrorCode.SESSION_EXPIRED,
          message: 'tips.apiService.sessionExpired',
          error,
        })
      }
      throw error
    }
  }
  return {
    // A request text that is ready goes out in place of the items.
    commit: ({ items, text, ...about }) =>
      watched(api.commitBatch(text ?? items, { ...about, answer: 'changed', overtaken: 'tell' })),
    nextIds: (drawingId, num) => watched(api.getBatchNextIds(drawingId, num)),
    projectNextIds: (projectId, num) => watched(api.getProjectBatchNextIds(projectId, num)),
    batchesAfter: (drawingId, revision) => watched(api.getBatchesAfter(drawingId, revision)),
  }
}
