import { type Endpoint, endpointPath, type ShapeOf } from '#common/protocol/endpoints.ts'
import { convertQueryForObject, type HttpSettings } from './httpClient.ts'

/** What is sent for one operation, and what its caller gets of the answer. */
export interface Request<R = any> {
  method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  path: string
  body?: unknown
  settings?: HttpSettings
  enciphered?: boolean
  read?: (data: any) => R
}

type Input<E extends Endpoint> = Pick<ShapeOf<E>, Extract<keyof ShapeOf<E>, 'path' | 'query' | 'body'>>
type Answer<E extends Endpoint> = ShapeOf<E> extends { answer: infer A } ? A : unknown
type More<R> = Partial<Pick<Request<R>, 'settings' | 'enciphered'>>

/** A request of which page and server share the row. */
export function shared<E extends Endpoint, R = Answer<E>>(
  endpoint: E,
  input: Input<E>,
  read?: (answer: Answer<E>) => R,
  more?: More<R>,
): Request<R> {
  const { path, query, body } = input as { path?: Record<string, string>; query?: Record<string, any>; body?: unknown }
  const request = { method: endpoint.method, path: endpointPath(endpoint, path, query), read, ...more }
  if (typeof body !== 'string' || more?.enciphered) return { ...request, body }
  // A text alone is JSON as well.
  const headers = { 'Content-Type': 'application/json', ...more?.settings?.headers }
  return { ...request, body: JSON.stringify(body), settings: { ...more?.settings, headers } }
}

type Query = Record<string, unknown>

/** An address below the gateway. Every value is encoded once. */
export const at = (parts: TemplateStringsArray, ...values: unknown[]): string =>
  String.raw({ raw: parts }, ...values.map((value) => encodeURIComponent(String(value))))

const address = (path: string, query: Query = {}) => {
  const text = convertQueryForObject(query)
  return text ? `${path}?${text}` : path
}

export const get = <R = any>(path: string, query?: Query, read?: (data: any) => R, more?: More<R>): Request<R> => ({
  method: 'GET',
  path: address(path, query),
  read,
  ...more,
})

const sending =
  (method: 'POST' | 'PUT' | 'DELETE') =>
  <R = any>(path: string, body?: unknown, query?: Query, read?: (data: any) => R, more?: More<R>): Request<R> => ({
    method,
    path: address(path, query),
    body,
    read,
    ...more,
  })

export const post = sending('POST')
export const put = sending('PUT')
export const remove = sending('DELETE')

/** What the server packs its answers in. */
export const resultOf = (data: any) => data?.result

/** A multipart body; fields without a value are left out, a list gives several fields of one name. */
export function form(fields: Record<string, string | Blob | string[] | undefined>): FormData {
  const data = new FormData()
  for (const [name, value] of Object.entries(fields))
    for (const one of Array.isArray(value) ? value : [value]) if (one !== undefined) data.append(name, one)
  return data
}
