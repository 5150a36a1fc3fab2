/*
 * Wraps one HTTP client bound to a base address and lends it the user's session. Each verb passes
 * its path and settings through `prepare`, which settles the `Authorization` header, then hands
 * the result to the client and returns its answer unchanged.
 */
import { getToken } from '#common/user.ts'
import type { ApiAnswer } from '../../database/api/errors.ts'
import { HttpClient, type HttpSettings } from '../../database/api/httpClient.ts'

/** A small client for services beside the drawing server that take the same session. */
export class DrawingCenterHttpService {
  readonly service: HttpClient

  constructor({ baseURL, timeout }: { baseURL: string; timeout?: number }) {
    this.service = new HttpClient({ gateway: baseURL, timeout })
  }

  /** A caller's own `Authorization` goes before the session's; an empty one sends none. */
  private prepare(path: string, settings: HttpSettings = {}): HttpSettings {
    // The token is read anew for each request, and goes only to addresses that the client counts
    // as its own, so a path leading elsewhere doesn't carry the session.
    const session = this.service.owns(this.service.url(path)) ? `Bearer ${getToken() ?? ''}` : undefined
    const headers = { Authorization: session, ...settings.headers }
    return { ...settings, headers: { ...headers, Authorization: headers.Authorization || undefined } }
  }

  get<T = any>(path: string, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.service.get(path, this.prepare(path, settings))
  }
  post<T = any>(path: string, body?: unknown, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.service.post(path, body, this.prepare(path, settings))
  }
  put<T = any>(path: string, body?: unknown, settings?: HttpSettings): Promise<ApiAnswer<T>> {
    return this.service.put(path, body, this.prepare(path, settings))
  }
  /**
   * Takes bare headers where the other verbs take settings, so they are wrapped before `prepare`
   * sees them.
   */
  delete<T = any>(path: string, body?: unknown, headers?: HttpSettings['headers']): Promise<ApiAnswer<T>> {
    return this.service.request('DELETE', path, body, this.prepare(path, { headers }))
  }
}
