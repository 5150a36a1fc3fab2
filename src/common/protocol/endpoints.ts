import type {
  BatchAnswer,
  BatchItem,
  ChangeItem,
  DrawingAccess,
  DrawingBatch,
  DrawingSummary,
  FontLists,
  LockItem,
  PartialEntity,
  Session,
  StoredRecord,
  WriteAuth,
} from './records.ts'

export interface EndpointShape {
  /** Names between colons in the path, such as `:id`. */
  path?: Record<string, string>
  query?: Record<string, string | number | boolean | undefined>
  body?: unknown
  answer?: unknown
}

export interface Endpoint<S extends EndpointShape = EndpointShape> {
  readonly method: 'GET' | 'POST' | 'PUT' | 'DELETE'
  readonly path: string
  /** Never set: carries the types of what is sent and answered. */
  readonly shape?: S
}

const on = <S extends EndpointShape>(method: Endpoint['method'], path: string): Endpoint<S> => ({ method, path })

type ById = { path: { id: string } }

/** Every request of the editor's main road; client and server are both built from this table. */
export const endpoints = {
  session: on<{ answer: Session }>('GET', 'api/authHub/v1.0/auth/session'),
  logout: on<{ answer: { result: true } }>('POST', 'api/authHub/v1.0/auth/logout'),
  writeAuth: on<{
    query: {
      drawingId: string
      groupId?: string
      ownerId?: string
      projectId?: string
      username?: string
      options?: string
    }
    answer: WriteAuth
  }>('GET', 'api/authHub/v1.0/auth/checkHasDrawingUpdateAuth'),
  exportAuth: on<{ path: { id: string; username: string }; query: { options?: string }; answer: { result: unknown } }>(
    'GET',
    'api/project-management/v1/drawing/:id/authorizations/update-export/:username',
  ),

  drawings: on<{ answer: DrawingSummary[] }>('GET', 'api/drawingHub/v1.0/drawing'),
  createDrawing: on<{ body: { name?: string; owner?: string; [key: string]: unknown }; answer: StoredRecord }>(
    'POST',
    'api/drawingHub/v1.0/drawing',
  ),
  createLayer: on<ById & { body: Record<string, unknown>; answer: StoredRecord }>(
    'POST',
    'api/drawingHub/v1.0/drawing/:id/layer',
  ),
  setDrawingStatus: on<ById & { body: 'loaded'; answer: StoredRecord }>(
    'PUT',
    'api/drawingHub/v1.0/drawing/:id/status',
  ),
  access: on<ById & { answer: DrawingAccess }>('GET', 'api/drawingHub/v1.0/drawing/:id/access'),
  setAccess: on<ById & { body: DrawingAccess; answer: DrawingAccess }>('PUT', 'api/drawingHub/v1.0/drawing/:id/access'),
  /** Answers a stream of lines, one record each. */
  loadDrawing: on<ById>('GET', 'api/drawingHub/v1.0/drawing/load-partial/:id'),
  partialEntities: on<ById & { answer: Record<string, PartialEntity> }>(
    'GET',
    'api/drawingHub/v1.0/drawing/:id/partial-entities',
  ),
  matrices: on<ById & { answer: Record<string, string> }>('GET', 'api/drawingHub/v1.0/drawing/:id/matrices'),
  /** 410 when the revision is too old: the drawing has to be loaded anew. */
  batchesAfter: on<ById & { query: { after: number }; answer: DrawingBatch[] }>(
    'GET',
    'api/drawingHub/v1.0/drawing/:id/batches',
  ),
  project: on<ById & { answer: StoredRecord }>('GET', 'api/drawingHub/v1.0/project/:id'),
  projects: on<{ query: { 'ids[]': string }; answer: StoredRecord[] }>('GET', 'api/drawingHub/v1.0/project/batch'),

  nextIds: on<{ body: { drawingId: string; num: number; writeToRedis?: boolean }; answer: { result: number[] } }>(
    'POST',
    'api/drawingHub/v1.0/batch/next-ids',
  ),
  projectNextIds: on<{
    body: { projectId: string; num: number; writeToRedis?: boolean }
    answer: { result: number[] }
  }>('POST', 'api/drawingHub/v1.0/project/next-ids'),
  /**
   * Headers: `session-id`, `command-name`, `revision`, `captured` (the revision from which the items were made, when it
   * was an earlier one), `source-drawing-id` and `batch-id`, which names the batch for good. With `answer` "changed" the answer leaves out what was stored as it came.
   */
  commitBatch: on<{ query: { drawingId: string }; body: BatchItem[]; answer: BatchAnswer }>(
    'POST',
    'api/v1.0/sync/batch',
  ),
  commitBatch3: on<{
    body: {
      drawingId: string
      sessionId: string
      commandName: string
      drawingRevision: number | string
      data: ChangeItem[]
    }
    answer: BatchAnswer
  }>('POST', 'api/drawingHub/v1.0/batch/batch3'),
  /** Headers: `session-id`, `command-name`. A status other than "success" means that somebody else holds the lock. */
  lockNotice: on<{ query: { drawingId: string }; body: LockItem[]; answer: { result: { status: string } } }>(
    'POST',
    'api/drawingHub/v1.0/hash/drawing/notify',
  ),
  /** Headers: `document-id` (the drawing whose users are told), `session-id`, `command-name`. */
  referenceNotice: on<{ body: unknown[]; answer: { result: true } }>(
    'POST',
    'api/drawingHub/v1.0/external-references/notify',
  ),

  symbols: on<{ body: { ids: string[] }; answer: StoredRecord[] }>('POST', 'api/contentHub/v1.0/symbol/batch'),
  /** Everybody may use a symbol; only the account that saved it first may replace it. */
  saveSymbols: on<{ body: StoredRecord[]; answer: { result: true } }>('PUT', 'api/contentHub/v1.0/symbol/batch'),
  fonts: on<{ query: { user_id?: string; organization_id?: string; isSystem?: boolean }; answer: FontLists }>(
    'GET',
    'api/fileManagerHub/v1.0/font',
  ),
  images: on<ById & { answer: { path: string; md5: string }[] }>(
    'GET',
    'api/fileManagerHub/v1.0/previewImages/getOleImagesInfoByDrawingId/:id',
  ),
  /** Makes an uploaded picture one of the drawing's. */
  insertImage: on<{
    body: { drawingId: string; path: string; type?: string; clearOld?: boolean; [key: string]: unknown }
    answer: { result: { id: string; md5: string } }
  }>('POST', 'api/fileManagerHub/v1.0/previewImages/insertImage'),
  fileByPath: on<{ query: { path: string } }>('GET', 'api/fileManagerHub/v1.0/fileTransfer/downloadByPath'),
  fileById: on<ById>('GET', 'uie/api/v1.0/file/:id'),
  uploadFile: on<{ answer: { data: string } }>('POST', 'api/fileManagerHub/v1.0/minio/file'),
  importStatus: on<ById & { answer: { status: string; target?: string } }>(
    'GET',
    'uie/api/v1.0/sdk/dwg/import/status/:id',
  ),
} as const

export type EndpointName = keyof typeof endpoints
export type ShapeOf<N extends EndpointName> = NonNullable<(typeof endpoints)[N]['shape']>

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
