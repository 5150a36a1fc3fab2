import type { RestfulApiService } from '#database/api/apiService.ts'
import type { ErrorBody } from '#common/protocol/records.ts'
import { ApiException, ApiServiceErrorCode, eventApiServiceError } from '#database/api/errors.ts'
import { commitInParts, fitsOneRequest } from './requestParts.ts'
import { type CommitServer, statusOf } from './server.ts'

/**
 * A network that wants to be signed in to, and a proxy whose server is being replaced, answer in its place. What they say
 * of a batch counts as little as a failure of the server; a proxy that lets nothing so large through will say so again.
 */
function assertOwn(answer: unknown): void {
  if (typeof answer !== 'object') throw new TypeError('Somebody else has answered')
}
function judged(error: unknown): unknown {
  if (!(error instanceof ApiException) || ![400, 403, 404].includes(error.status)) return error
  const isOwn = (error.data.data as Partial<ErrorBody> | undefined)?.error?.code !== undefined
  return isOwn ? error : Object.assign(new Error('Somebody else has refused', { cause: error }), { status: 500 })
}

/** The commit queue's view of the server client. */
export function restServer(api: RestfulApiService): CommitServer {
  // The queue repeats its requests; the page hears of a lost session once.
  let isSignedIn = true
  const watched = async <T>(request: Promise<T>): Promise<T> => {
    try {
      const answer = await request
      assertOwn(answer)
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
      // The user may have lost his right.
      if (statusOf(error) === 403)
        eventApiServiceError.dispatch({ status: 403, code: ApiServiceErrorCode.UNAUTHORIZED, message: '', error })
      throw judged(error)
    }
  }
  return {
    commit: ({ items, text, isAlone, ...about }) => {
      const headers = { ...about, answer: 'changed', overtaken: isAlone ? 'any' : 'tell' } as const
      return watched(fitsOneRequest(text) ? api.commitBatch(text, headers) : commitInParts(api, items, headers))
    },
    nextIds: (drawingId, num) => watched(api.getBatchNextIds(drawingId, num)),
    projectNextIds: (projectId, num) => watched(api.getProjectBatchNextIds(projectId, num)),
    batchesAfter: (...known) => watched(api.getBatchesAfter(...known)),
  }
}
