import type { BatchAnswer, BatchItem, ChangeItem, DrawingBatch, DrawingNotice } from '#common/protocol/records.ts'
import type { Holder } from './drawings.ts'
import { readLargeJson } from './largeJson.ts'
import { inSlices } from './slices.ts'
import { Written } from './written.ts'

/** Less than this is done in one go. */
export const SMALL = 256 * 1024

export interface BatchRow {
  revision: number
  sessionId: string
  command: string
  lastUpdate: string
  skipped: string
  content: string | null
  displayName: string
  account: string
}

/** Payloads are JSON already; as texts in a text they would be written a second time, sign by sign. */
export const written = (content: readonly ChangeItem[]): string =>
  `[${content
    .map(({ action, type, payload, own }) => {
      const decided = own === undefined ? '' : `,"own":${own}`
      return `{"action":"${action}","type":${type},"payload":${payload}${decided}}`
    })
    .join()}]`

/** Older batches were stored with their payloads as texts. */
const itemOf = ({ action, type, payload, own }: BatchItem): ChangeItem => ({
  action,
  type,
  payload: typeof payload === 'string' && /^["{]/.test(payload) ? payload : JSON.stringify(payload),
  ...(own !== undefined && { own: JSON.stringify(own) }),
})
export const read = (text: string): ChangeItem[] => (JSON.parse(text) as BatchItem[]).map(itemOf)

export async function readSlowly(text: string): Promise<ChangeItem[]> {
  if (text.length < SMALL) return read(text)
  const items: ChangeItem[] = []
  await inSlices((await readLargeJson(text)) as BatchItem[], (item) => items.push(itemOf(item)))
  return items
}

export const batchOf = (drawing: Holder, row: BatchRow, content: ChangeItem[]): DrawingBatch => ({
  drawingId: drawing.id,
  sessionId: row.sessionId,
  revision: row.revision,
  lastUpdate: row.lastUpdate,
  commandName: row.command,
  operator: row.displayName,
  username: row.account,
  content,
})

function* listOfAll<T>(list: readonly T[], textsOf: (one: T) => Iterable<string>): Generator<string> {
  yield '['
  for (let i = 0; i < list.length; i++) {
    if (i) yield ','
    yield* textsOf(list[i])
  }
  yield ']'
}

/** With its list of changes at the end. */
export function* textsOf({ content, ...batch }: DrawingBatch | DrawingNotice): Generator<string> {
  yield `${JSON.stringify(batch).slice(0, -1)},"content":`
  yield* listOfAll(content, (item) => [JSON.stringify(item)])
  yield '}'
}

/** An answer may hold as much as the largest batches. */
export function writtenAnswer({ content, missed, ...answer }: BatchAnswer): Written<BatchAnswer> {
  function* pieces() {
    yield `${JSON.stringify(answer).slice(0, -1)},"content":`
    yield* listOfAll(content, (item) => [JSON.stringify(item)])
    yield ',"missed":'
    yield* listOfAll(missed, textsOf)
    yield '}'
  }
  return new Written(pieces())
}
