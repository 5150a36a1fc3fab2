import { EventManager } from '#common/events.ts'
import { type MessageValues, UserError } from '#common/program/notify.ts'
import type { ErrorBody } from '#common/protocol/records.ts'
import { refusalOfStatus, refusals as reasons } from '#common/protocol/refusals.ts'

export const ApiServiceErrorCode = {
  REQUEST: 'REQUEST',
  RESPONSE: 'RESPONSE',
  UNAUTHORIZED: 'UNAUTHORIZED',
  SESSION_EXPIRED: 'SESSION_EXPIRED',
  ECONNABORTED: 'ECONNABORTED',
  OFFLINE: 'OFFLINE',
} as const
export type ApiServiceErrorCode = (typeof ApiServiceErrorCode)[keyof typeof ApiServiceErrorCode]

export interface ApiAnswer<T = unknown> {
  status: number
  statusText?: string
  data: T
}

export interface ApiErrorData {
  status: number
  data: unknown
  message?: string
}

/** An answer that says no. Whoever tells errors tells the server's reason in the user's language. */
export class ApiException extends UserError {
  constructor(
    message: string,
    readonly code: string,
    readonly data: ApiErrorData,
  ) {
    const { error, fieldErrors = [] } = (data.data ?? {}) as Partial<ErrorBody>
    const reason = Object.hasOwn(reasons, error?.code ?? '') ? error?.code : refusalOfStatus(data.status)
    super(`refusal.${reason}`, fieldErrors[0] as MessageValues | undefined)
    this.message = message
    this.name = 'ApiException'
  }
  get status(): number {
    return this.data.status
  }
}

/** No answer at all. It names the request and nothing of its headers, so that it can be logged. */
export class TransportError extends Error {
  constructor(
    message: string,
    readonly code: 'ECONNABORTED' | 'OFFLINE' | 'ERR_NETWORK' | 'ERR_CANCELED',
    readonly request: { method: string; url: string },
  ) {
    super(message)
    this.name = 'TransportError'
  }
}

export interface ApiServiceErrorEvent {
  status: number
  code: ApiServiceErrorCode
  /** Message identifier of the text for the user. */
  message: string
  error?: unknown
}

/** Time-outs, the offline state and lost sessions; the page shows a dialog for them. */
export const eventApiServiceError = new EventManager<[ApiServiceErrorEvent]>('apiServiceError')

interface ServerErrorBody {
  error: { code?: string; message?: string }
  fieldErrors?: unknown[]
}

type BuildError = (body: ServerErrorBody, status: number, extra?: { data: unknown }) => Error

export const defaultBuildError: BuildError = ({ error, fieldErrors }, status, extra) =>
  new ApiException(error?.message ?? '', error?.code ?? String(status), {
    status,
    data: extra ? extra.data : { error, fieldErrors },
    message: error?.message,
  })

const refusals: Readonly<Record<number, readonly [message: string, code: string]>> = {
  400: ['Request fail', 'REQUEST_FAIL'],
  401: ['Unauthorized', 'UNAUTHORIZE'],
  403: ['Forbidden', 'FORBIDDEN'],
  404: ['Not Found', 'NOT_FOUND'],
  406: ['Not Acceptable', 'REQUEST_FAIL'],
  410: ['Gone', 'NOT_FOUND'],
}

/** The body of a successful answer; every other answer is thrown. */
export function parseApiServiceResponse<T>(answer: ApiAnswer<T>, buildError: BuildError = defaultBuildError): T {
  const { status, statusText, data } = answer
  if (status >= 200 && status < 300) {
    if (typeof data === 'object' && data !== null && !Array.isArray(data) && 'error' in data)
      throw buildError(data as unknown as ServerErrorBody, status)
    return data
  }
  if (status === 422 || status === 500)
    throw buildError(
      { error: { code: String(status), message: statusText ?? 'Response fail' }, fieldErrors: [] },
      status,
      { data },
    )
  const [message, code] = refusals[status] ?? ['Response fail', 'RESPONSE_FAIL']
  throw new ApiException(message, code, { status, data, message: statusText })
}

/** Tells the page of failures that it can do something about. */
export function handleHttpError(error: unknown): void {
  if (!error) return
  const { code, message } = error as { code?: string; message?: string }
  const tell = (kind: ApiServiceErrorCode, text: string) =>
    eventApiServiceError.dispatch({ status: 408, code: kind, message: text, error })
  if (code === 'ECONNABORTED' || message === 'Network Error')
    tell(ApiServiceErrorCode.ECONNABORTED, 'tips.apiService.timeout')
  else if (code === 'OFFLINE') tell(ApiServiceErrorCode.OFFLINE, 'tips.apiService.offline')
}
