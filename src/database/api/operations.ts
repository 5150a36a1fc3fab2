import { DbUser } from '#common/user.ts'
import { readLocal } from '#common/storage.ts'
import { endpointPath, type EndpointName, endpoints, type ShapeOf } from '#common/protocol/endpoints.ts'
import type { FontLists, LockItem, StoredRecord } from '#common/protocol/records.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { parseApiServiceResponse } from './errors.ts'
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

type Input<N extends EndpointName> = Pick<ShapeOf<N>, Extract<keyof ShapeOf<N>, 'path' | 'query' | 'body'>>
type Answer<N extends EndpointName> = ShapeOf<N> extends { answer: infer A } ? A : unknown

/** A request of the table that page and server share. */
function shared<N extends EndpointName, R = Answer<N>>(
  name: N,
  input: Input<N>,
  read?: (answer: Answer<N>) => R,
  settings?: HttpSettings,
): Request<R> {
  const { path, query, body } = input as { path?: Record<string, string>; query?: Record<string, any>; body?: unknown }
  const endpoint = endpoints[name]
  return { method: endpoint.method, path: endpointPath(endpoint, path, query), body, read, settings }
}

const get = <R = any>(path: string, read?: (data: any) => R): Request<R> => ({ method: 'GET', path, read })
const post = <R = any>(path: string, body?: unknown, read?: (data: any) => R): Request<R> => ({
  method: 'POST',
  path,
  body,
  read,
})

const query = (values: Record<string, unknown>) => convertQueryForObject(values)
const part = encodeURIComponent

/** Of an answer that may hold an error under a good status. */
const result = (data: any) => parseApiServiceResponse({ status: 200, data })?.result

function form(fields: Record<string, string | Blob | undefined | [name: string, value: string][]>): FormData {
  const data = new FormData()
  for (const [name, value] of Object.entries(fields)) if (value !== undefined) data.append(name, value as string | Blob)
  return data
}

/** The option text of the page address; it is stored encoded. */
export const getOptions = (): string | undefined => readLocal<string | undefined>('options', undefined)

export const ExportDrawingFileType = {
  dwg: 'dwg',
  dxf: 'dxf',
  pdf: 'pdf',
  pdfRegion: 'pdfRegion',
  zip: 'zip',
  png: 'png',
  svg: 'svg',
  vmd: 'vmd',
  continuePdf: 'continuePdf',
} as const
export type ExportDrawingFileType = keyof typeof ExportDrawingFileType

/** Ready at 2, not yet at 1. */
export interface ExportResult {
  status: number | string
  target: string
  path?: string
}

export const operations = {
  // ----- drawings -----
  getBatchNextIds: (drawingId: string, num: number, writeToRedis?: boolean) =>
    shared('nextIds', { body: { drawingId, num, writeToRedis } }, (a) => a.result, { silent: true }),
  getProjectBatchNextIds: (projectId: string, num: number, writeToRedis?: boolean) =>
    shared('projectNextIds', { body: { projectId, num, writeToRedis } }, (a) => a.result, { silent: true }),
  getBatchesAfter: (drawingId: string, after: number) =>
    shared('batchesAfter', { path: { id: drawingId }, query: { after } }, undefined, { silent: true }),
  getEntitiesMatrix: (drawingId: string) => shared('matrices', { path: { id: drawingId } }),
  getDrawings: () => shared('drawings', {}),
  createDrawing: (attrs: { name?: string; owner?: string; [key: string]: unknown }) =>
    shared('createDrawing', { body: attrs }),
  createLayer: ({ drawingId, layerAttrs }: { drawingId: string; layerAttrs: ObjectAttrs }) =>
    shared('createLayer', { path: { id: drawingId }, body: layerAttrs }),
  setDrawingStatusWithLoaded: (drawingId: string) =>
    shared('setDrawingStatus', { path: { id: drawingId }, body: 'loaded' }),
  getImportDrawingStatus: (drawingId: string) => shared('importStatus', { path: { id: drawingId } }),
  logout: () => shared('logout', {}),
  getSession: () => shared('session', {}),
} as const

export type OperationName = keyof typeof operations
export type Operations = {
  [N in OperationName]: (
    ...input: Parameters<(typeof operations)[N]>
  ) => Promise<ReturnType<(typeof operations)[N]> extends Request<infer R> ? R : never>
}

export { get, post, query, part, result, form, type FontLists, type LockItem, type StoredRecord, DbUser }
