import { MAX_BATCH_BYTES } from '#common/limits.ts'
import type { BatchAnswer, BatchItem } from '#common/protocol/records.ts'
import type { RestfulApiService } from '#database/api/apiService.ts'

/** Signs of a request that surely has room for them, whatever their alphabet. */
const SURELY_FITS = MAX_BATCH_BYTES / 4

/** Letters beyond the Latin ones have up to three bytes. */
function fits(text: string): boolean {
  let size = text.length
  for (let i = 0; i < text.length && size <= MAX_BATCH_BYTES; i++) if (text.charCodeAt(i) > 127) size += 2
  return size <= MAX_BATCH_BYTES
}
export const fitsOneRequest = (text: string | undefined): text is string =>
  text !== undefined && (text.length <= SURELY_FITS || fits(text))

/** The items as JSON lists, each of which fits into one request unless a single item doesn't. */
export function* partsOf(items: Iterable<BatchItem>, most = SURELY_FITS): Generator<string> {
  let part: string[] = []
  let size = 0
  for (const item of items) {
    const text = JSON.stringify(item)
    if (part.length && size + text.length > most) {
      yield `[${part.join()}]`
      part = []
      size = 0
    }
    part.push(text)
    size += text.length + 1
  }
  yield `[${part.join()}]`
}

type Headers = Parameters<RestfulApiService['commitBatch']>[1]

/** Sends a step in several requests. The server stores them with the last one, all or none. */
export async function commitInParts(
  api: Pick<RestfulApiService, 'commitBatch' | 'commitPart'>,
  items: readonly BatchItem[],
  headers: Headers & { batchId: string },
): Promise<BatchAnswer> {
  let waiting: string | undefined
  let count = 0
  for (const text of partsOf(items)) {
    if (waiting !== undefined) await api.commitPart(waiting, { ...headers, part: count++ })
    waiting = text
  }
  return api.commitBatch(waiting ?? '[]', { ...headers, parts: count || undefined })
}
