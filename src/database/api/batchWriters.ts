import { batchEndpoints } from '#common/protocol/batches.ts'
import { guid } from '#common/ids.ts'
import { EspecialTypeEnum, getTypeName, MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import { endpointPath } from '#common/protocol/endpoints.ts'
import type { Action, BatchAnswer, BatchItem, ChangeItem } from '#common/protocol/records.ts'
import type { MessageCipher } from '#common/cipher.ts'
import { MIDDLE_AWAIT_TIME } from '#common/limits.ts'
import { DbUser } from '#common/user.ts'
import { ApiException } from './errors.ts'
import type { HttpClient, HttpSettings } from './httpClient.ts'

/** One changed object as commits list it. */
export interface DbTransactionPayload {
  action: Action
  /** The server's type name. */
  type: string
  /** The record as JSON text, or the identifier of a deleted object. */
  payload: string
}

/** A ready request: its items need no queueing steps. */
export interface CommitRequest {
  drawingRevision?: number | string
  sessionId?: string
  drawingId: string
  commandName: string
  /** The drawing that was changed, when another one receives the batch. */
  sourceDrawingId?: string
  data: DbTransactionPayload[]
}

export interface CommitHeaders {
  batchId: string
  drawingId: string
  sourceDrawingId?: string
  sessionId?: string
  commandName?: string
  revision: number | string
  /** The revision from which the items were made, when others have changed the drawing since. */
  captured?: number
  /** The answer needs only what the server stored in another form. */
  answer?: 'changed'
  /** The sender puts its changes onto those of others when it is told of them; with "any" of whatever they did. */
  overtaken?: 'tell' | 'any'
  /** How many parts of the batch were sent before it. */
  parts?: number
}

interface Client {
  readonly http: HttpClient
  readonly cipher: MessageCipher
}

/** Bytes in a millisecond that even a poor line carries: a large batch must not be cut off again and again. */
const SLOWEST_LINE = 20

/** Headers carry no other letters; the server decodes them. */
const headerText = (value: string | undefined) =>
  value === undefined || /^[\x20-\x7e]*$/.test(value) ? value : encodeURIComponent(value)

export const revisionHeader = (revision: number | string | undefined): number => {
  const number = Number(revision)
  return Number.isSafeInteger(number) && number >= 0 ? number : 0
}

function textOf(value: unknown): string {
  try {
    return JSON.stringify(value)
  } catch (error) {
    if (!(error instanceof RangeError)) throw error
    // No text can be that long, and sending it again would not help.
    throw new ApiException('The batch is too large', '413', { status: 413, data: undefined, message: error.message })
  }
}

async function post({ http, cipher }: Client, path: string, text: string, settings: HttpSettings) {
  const sealed = cipher.encryptMessage(text)
  // The request is on its way when this returns, so that the server works while the page draws.
  const body = typeof sealed === 'string' ? sealed : await sealed
  const timeout = settings.timeout && settings.timeout + body.length / SLOWEST_LINE
  const { data } = await http.post<BatchAnswer | string>(path, body, { ...settings, timeout })
  const answer: BatchAnswer | undefined =
    typeof data === 'string' ? JSON.parse(await cipher.decryptMessage(data)) : data
  // Something between here and the server may answer in its place.
  if (!Number.isSafeInteger(answer?.revision)) throw new Error('This is no answer to a batch')
  return answer as BatchAnswer
}

/** Sends a batch, or its ready text, for the drawing's queue. Failures reach only the caller, who repeats it. */
export async function commitBatch(
  api: Client,
  items: BatchItem[] | string,
  about: CommitHeaders,
): Promise<BatchAnswer> {
  const { drawingId, sessionId, commandName, sourceDrawingId, batchId, revision, captured, answer, overtaken, parts } =
    about
  const user = DbUser.instance
  return post(
    api,
    endpointPath(batchEndpoints.commitBatch, {}, { drawingId }),
    typeof items === 'string' ? items : textOf(items),
    {
      headers: {
        'content-type': 'application/json',
        'batch-id': batchId,
        'source-drawing-id': sourceDrawingId,
        'session-id': sessionId,
        'command-name': headerText(commandName),
        revision: revisionHeader(revision),
        captured: captured === revision ? undefined : captured,
        answer,
        overtaken,
        parts,
        operator: encodeURIComponent(user.displayName),
        username: headerText(user.account),
      },
      timeout: MIDDLE_AWAIT_TIME,
      silent: true,
    },
  )
}

/** The beginning of a batch that is too large for one request. */
export const commitPart = (
  api: Client,
  text: string,
  { drawingId, batchId, part }: { drawingId: string; batchId: string; part: number },
): Promise<unknown> =>
  post(api, endpointPath(batchEndpoints.commitPart, {}, { drawingId }), text, {
    headers: { 'content-type': 'application/json', 'batch-id': batchId, part },
    timeout: MIDDLE_AWAIT_TIME,
    silent: true,
  })

function codeOf(type: string): number {
  const code = type === EspecialTypeEnum.setEntityMatrix ? MATRIX_PATCH_CODE : TypeEnum[type]
  if (code === undefined) throw new Error(`The server knows no type "${type}"`)
  return code
}

export const convertBatchResponseToDbTransactionPayload = ({ content }: BatchAnswer): DbTransactionPayload[] =>
  content.map(({ action, type, payload }) => ({
    action,
    type: type === MATRIX_PATCH_CODE ? EspecialTypeEnum.setEntityMatrix : (getTypeName(type) ?? ''),
    payload: action === 'destroy' ? JSON.parse(payload) : payload,
  }))

/**
 * Sends a ready batch past the queue, for drawings that this page does not show. What is open is committed by
 * transactions, which know how to take a refused step back.
 */
export async function nextBatchCommitTransaction(
  api: Client,
  drawingId: string,
  { data, drawingRevision = 0, ...about }: CommitRequest,
): Promise<DbTransactionPayload[]> {
  const items = data.map(({ action, type, payload }): BatchItem => {
    return { action, type: codeOf(type), payload: action === 'destroy' ? payload : JSON.parse(payload) }
  })
  const headers = { ...about, drawingId, revision: drawingRevision, batchId: guid() }
  return convertBatchResponseToDbTransactionPayload(await commitBatch(api, items, headers))
}

/** The same in the older form, whose records are text inside the text. */
export async function commitTransaction(
  api: Client,
  drawingId: string,
  { data, ...request }: CommitRequest,
): Promise<DbTransactionPayload[]> {
  const items = data.map((item): ChangeItem => ({ ...item, type: codeOf(item.type) }))
  const headers = { 'content-type': 'application/json', drawing_id: drawingId }
  const answer = await post(api, endpointPath(batchEndpoints.commitBatch3), textOf({ ...request, data: items }), {
    headers,
  })
  return convertBatchResponseToDbTransactionPayload(answer)
}
