/**
 * How requests between page and drawing server are described. Each service has a file beside this one with its rows;
 * page and server are both built from them.
 */

export interface EndpointShape {
  /** Names between colons in the path, such as `:id`. */
  path?: Record<string, string>
  query?: Record<string, string | number | boolean | undefined>
  body?: unknown
  answer?: unknown
}

/** Who may ask: anybody, whoever is signed in, or whoever may do this much with a drawing. */
export type Right = 'anybody' | 'account' | DrawingRight
export type DrawingRight = 'read' | 'edit' | 'own'

/** What holds objects and belongs to somebody. A version is read like a drawing, and never changed. */
export type HolderKind = 'drawing' | 'project' | 'model' | 'version'

interface Options {
  /** Largest body in bytes, where the usual megabyte is too little. */
  maxBody?: number
  /** The token may stand in the address, since pictures send no headers. */
  tokenInQuery?: boolean
  /** What the identifier has to name, when that is no drawing. */
  kind?: Exclude<HolderKind, 'version'>
}

export interface Endpoint<S extends EndpointShape = EndpointShape, R extends Right = Right> extends Options {
  readonly method: Method
  readonly path: string
  readonly right: R
  /** Where the request names its drawing. */
  readonly drawing?: string
  /** Never set: carries the types of what is sent and answered. */
  readonly shape?: S
}

export type Endpoints = Readonly<Record<string, Endpoint>>
export type ShapeOf<E extends Endpoint> = NonNullable<E['shape']>

type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'
type Fields<S, K extends string> = S extends Record<K, infer V> ? `${K}.${keyof V & string}` : never
type DrawingPlace<S> = Fields<S, 'path'> | Fields<S, 'query'> | Fields<S, 'body'> | `header.${string}`

const MB = 1024 * 1024
/** Where no drawing is asked for before the body is read, since any account may send it. */
export const MAX_BODY = 16 * MB

const open =
  <R extends 'anybody' | 'account'>(right: R) =>
  <S extends EndpointShape>(method: Method, path: string, options?: Options): Endpoint<S, R> => ({
    method,
    path,
    right,
    ...options,
  })

const ofDrawing =
  <R extends DrawingRight>(right: R) =>
  <S extends EndpointShape>(
    method: Method,
    path: string,
    drawing: DrawingPlace<S>,
    options?: Options,
  ): Endpoint<S, R> => ({ method, path, right, drawing, ...options })

/** These say themselves what they answer to somebody who is not signed in. */
export const forAnybody = open('anybody')
/** The handler sees to it that nobody gets what belongs to others. */
export const forAccounts = open('account')
/**
 * For whoever may read the drawing that the request names, as in `'path.id'`. Named in path, query or header it is
 * opened before the body is read; one that only the body names allows no body above `MAX_BODY`.
 */
export const forReaders = ofDrawing('read')
export const forEditors = ofDrawing('edit')
export const forOwners = ofDrawing('own')

/** The shape of requests that name their drawing in the path. */
export type ById = { path: { id: string } }

/** Where the editor shows a drawing. */
export const editorAddress = (drawingId: string): string =>
  `/editor.html?key=editor&drawing=${encodeURIComponent(drawingId)}`

/** The co-editing socket. */
export const SOCKET_PATH = 'api/v1.0/sync'

/** The address of an endpoint below the gateway, every part encoded once. */
export function endpointPath(
  endpoint: Endpoint,
  path: Record<string, string> = {},
  query: Record<string, string | number | boolean | undefined> = {},
): string {
  const filled = endpoint.path.replace(/:(\w+)/g, (_, name: string) => encodeURIComponent(path[name] ?? ''))
  const pairs = Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`)
  return pairs.length ? `${filled}?${pairs.join('&')}` : filled
}
