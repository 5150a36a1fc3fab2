import { type Endpoint, endpointPath, type ShapeOf } from '#common/protocol/endpoints.ts'
import { type ApiAnswer, handleHttpError, parseApiServiceResponse, TransportError } from './errors.ts'

export interface HttpSettings {
  headers?: Record<string, string | number | undefined>
  params?: Record<string, string | number | boolean | undefined | null>
  responseType?: 'blob'
  /** Milliseconds. */
  timeout?: number
  signal?: AbortSignal
  /** Hands every answer to the caller, refusals as well. */
  skipParseApiServiceError?: boolean
  /** For requests that are repeated by themselves: a failure reaches only the caller. */
  silent?: boolean
  /** Arrives also when the page goes meanwhile. Browsers allow 64 KB. */
  keepalive?: boolean
}

export interface HttpClientOptions {
  gateway: string
  /** The text of the `Authorization` header, read for every request. */
  authorization?(): string | undefined
  timeout?: number
  fetch?: typeof fetch
}

const DEFAULT_TIMEOUT = 30_000

type InputOf<E extends Endpoint> = Pick<ShapeOf<E>, Extract<keyof ShapeOf<E>, 'path' | 'query' | 'body'>>
export type AnswerOf<E extends Endpoint> = ShapeOf<E> extends { answer: infer A } ? A : unknown

const isPlain = (body: unknown) =>
  !(body instanceof FormData || body instanceof Blob || body instanceof ArrayBuffer || typeof body === 'string')

/** Browsers copy a long text several times on its way out, a file of bytes only once. */
const LONG_TEXT = 200_000
const sendable = (body: unknown) =>
  (typeof body === 'string' && body.length > LONG_TEXT ? new Blob([new TextEncoder().encode(body)]) : body) as
    | BodyInit
    | undefined

/** Every query value is encoded once, here. */
export function convertQueryForObject(record: Record<string, unknown>): string {
  return Object.entries(record)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
    .join('&')
}

/** Sends requests to paths below the gateway and checks the answers. */
export class HttpClient {
  /** When the server last answered anything; the session watch reads it. */
  lastResponse = 0

  constructor(readonly options: HttpClientOptions) {}

  get gateway(): string {
    return this.options.gateway.replace(/\/+$/, '')
  }

  owns(url: string): boolean {
    return url.startsWith(`${this.gateway}/`)
  }

  url(path: string, params?: HttpSettings['params']): string {
    const query = params ? convertQueryForObject(params) : ''
    const address = /^https?:/.test(path) ? path : `${this.gateway}/${path.replace(/^\//, '')}`
    return query ? `${address}${address.includes('?') ? '&' : '?'}${query}` : address
  }

  get<T = any>(path: string, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.request('GET', path, undefined, settings)
  }
  post<T = any>(path: string, body?: unknown, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.request('POST', path, body, settings)
  }
  put<T = any>(path: string, body?: unknown, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.request('PUT', path, body, settings)
  }
  delete<T = any>(path: string, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.request('DELETE', path, undefined, settings)
  }

  /** A request of which page and server share the row. */
  async call<E extends Endpoint>(endpoint: E, input: InputOf<E>, settings?: HttpSettings): Promise<AnswerOf<E>> {
    const { path, query, body } = input as {
      path?: Record<string, string>
      query?: Record<string, any>
      body?: unknown
    }
    const answer = await this.request(endpoint.method, endpointPath(endpoint, path, query), body, settings)
    return answer.data as AnswerOf<E>
  }

  async request<T>(method: string, path: string, body: unknown, settings: HttpSettings = {}): Promise<ApiAnswer<T>> {
    try {
      const answer = await this.exchange<T>(method, this.url(path, settings.params), body, settings)
      if (!settings.skipParseApiServiceError) parseApiServiceResponse(answer)
      return answer
    } catch (error) {
      if (!settings.silent) handleHttpError(error)
      throw error
    }
  }

  /** The answer with its body unread, for long streams. */
  async open(
    method: string,
    url: string,
    body: unknown,
    settings: HttpSettings,
    signal: AbortSignal,
  ): Promise<Response> {
    const headers: Record<string, string> = {}
    // Files may lie elsewhere; whoever keeps them must not get the session.
    const authorization = this.owns(url) ? this.options.authorization?.() : undefined
    if (authorization) headers.Authorization = authorization
    const json = body !== undefined && isPlain(body)
    if (json) headers['Content-Type'] = 'application/json'
    for (const [name, value] of Object.entries(settings.headers ?? {}))
      if (value !== undefined) {
        // Header names know no case; two spellings would be sent as two values.
        for (const earlier of Object.keys(headers))
          if (earlier.toLowerCase() === name.toLowerCase()) delete headers[earlier]
        headers[name] = String(value)
      }
    const send = this.options.fetch ?? fetch
    const response = await send(url, {
      method,
      headers,
      body: sendable(json ? JSON.stringify(body) : body),
      ...(settings.keepalive ? { keepalive: true } : { signal }),
    })
    this.lastResponse = Date.now()
    return response
  }

  private async exchange<T>(method: string, url: string, body: unknown, settings: HttpSettings): Promise<ApiAnswer<T>> {
    const request = { method, url: url.split('?', 1)[0] }
    if (globalThis.navigator?.onLine === false) throw new TransportError('The browser is offline', 'OFFLINE', request)
    const limit = new AbortController()
    const stop = () => limit.abort()
    const timer = setTimeout(stop, settings.timeout ?? this.options.timeout ?? DEFAULT_TIMEOUT)
    settings.signal?.addEventListener('abort', stop, { once: true })
    if (settings.signal?.aborted) stop()
    try {
      const response = await this.open(method, url, body, settings, limit.signal)
      const data = (await (settings.responseType === 'blob' ? response.blob() : readBody(response))) as T
      return { status: response.status, statusText: response.statusText, data }
    } catch (error) {
      if (settings.signal?.aborted) throw new TransportError('Cancelled', 'ERR_CANCELED', request)
      if (limit.signal.aborted) throw new TransportError('The server did not answer in time', 'ECONNABORTED', request)
      if (error instanceof SyntaxError) throw error
      throw new TransportError('Network Error', 'ERR_NETWORK', request)
    } finally {
      clearTimeout(timer)
      settings.signal?.removeEventListener('abort', stop)
    }
  }
}

async function readBody(response: Response): Promise<unknown> {
  const text = await response.text()
  if (!text) return undefined
  if (!response.headers.get('content-type')?.includes('json')) return text
  try {
    return JSON.parse(text)
  } catch (error) {
    // The page of a broken proxy may carry any type.
    if (response.ok) throw error
    return text
  }
}

/** Fetches a long list in parallel slices; the results keep its order. */
export async function splitFetch<T, R>(list: T[], max: number, fetchSlice: (slice: T[]) => Promise<R[]>): Promise<R[]> {
  const slices: Promise<R[]>[] = []
  for (let at = 0; at < list.length; at += max) slices.push(fetchSlice(list.slice(at, at + max)))
  return (await Promise.all(slices)).flat()
}
