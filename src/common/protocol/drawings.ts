/*
 * Lists the requests that find, create, load and share drawings and read projects, each with the
 * right it demands. Rows for an account name no drawing, so their handlers must themselves limit
 * what is answered; the others pass `'path.id'`, by which the right is tied to one drawing, or to
 * a project where `kind` says so.
 */
import { type ById, forAccounts, forEditors, forOwners, forReaders } from './endpoints.ts'
import type { DrawingAccess, DrawingSummary, PartialEntity, StoredRecord } from './records.ts'

/**
 * Has no stroke in front, so `endpointPath` gives a relative address: `access` with the id "a/b"
 * becomes `api/drawingHub/v1.0/drawing/a%2Fb/access`.
 */
const DRAWING = 'api/drawingHub/v1.0/drawing'

export const drawingEndpoints = {
  drawings: forAccounts<{ answer: DrawingSummary[] }>('GET', DRAWING),
  createDrawing: forAccounts<{
    /**
     * Further keys pass the compiler as `unknown`, and the type checks nothing at run time.
     */
    body: { name?: string; owner?: string; [key: string]: unknown }
    answer: StoredRecord
  }>('POST', DRAWING),
  createLayer: forEditors<ById & { body: Record<string, unknown>; answer: StoredRecord }>(
    'POST',
    `${DRAWING}/:id/layer`,
    'path.id',
  ),
  setDrawingStatus: forEditors<ById & { body: 'loaded'; answer: StoredRecord }>(
    'PUT',
    `${DRAWING}/:id/status`,
    'path.id',
  ),
  access: forReaders<ById & { answer: DrawingAccess }>('GET', `${DRAWING}/:id/access`, 'path.id'),
  setAccess: forOwners<ById & { body: DrawingAccess; answer: DrawingAccess }>(
    'PUT',
    `${DRAWING}/:id/access`,
    'path.id',
  ),
  /** Answers a stream of lines, one record each. */
  loadDrawing: forReaders<ById>('GET', `${DRAWING}/load-partial/:id`, 'path.id'),
  partialEntities: forReaders<ById & { answer: Record<string, PartialEntity> }>(
    'GET',
    `${DRAWING}/:id/partial-entities`,
    'path.id',
  ),
  matrices: forReaders<ById & { answer: Record<string, string> }>('GET', `${DRAWING}/:id/matrices`, 'path.id'),
  importStatus: forReaders<ById & { answer: { status: string; target?: string } }>(
    'GET',
    'uie/api/v1.0/sdk/dwg/import/status/:id',
    'path.id',
  ),

  project: forReaders<ById & { answer: StoredRecord }>('GET', 'api/drawingHub/v1.0/project/:id', 'path.id', {
    kind: 'project',
  }),
  projects: forAccounts<{ query: { 'ids[]': string }; answer: StoredRecord[] }>(
    'GET',
    'api/drawingHub/v1.0/project/batch',
  ),
}
