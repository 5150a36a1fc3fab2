/*
 * Describes each request to the server as data: a row takes the caller's arguments and gives back
 * method, path, query, body and, where needed, a function that picks the useful part out of the
 * answer. Paths come either from the endpoints shared with the server or are written out here.
 * Nothing is sent while a row runs, so what a row throws comes before any request, while the
 * reading functions run later on the answer. The stored options and the current user are looked up
 * at the moment a row is called.
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { CONTENT, libraries, Major } from '#common/protocol/library.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import type { LockItem, WriteAuth } from '#common/protocol/records.ts'
import { localTexts } from '#common/page/storage.ts'
import { DbUser } from '#common/user.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { ApiServiceErrorCode, eventApiServiceError } from './errors.ts'
import { at, form, get, post, type Request, resultOf, shared } from './request.ts'

/** The option text of the page address. It is stored encoded. */
export const getOptions = (): string | undefined => localTexts.getItem('options') ?? undefined

export { Major }

/** Paper sizes of printed sheets. */
export const ExportDrawingTemplate = { A0: 'A0', A1: 'A1', A2: 'A2', A3: 'A3', A4: 'A4' } as const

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

/** Status 2: the file is ready; 1: not yet. */
export interface ExportResult {
  /**
   * The dwg, pdf and region exports pass on the server's own value; the picture and vmd exports
   * work out 1 or 2 themselves.
   */
  status: number | string
  /**
   * The drawing's id for pictures, but the id that the server answers with for the other exports,
   * which for a region is its `uuid`.
   */
  target: string
  path?: string
}

export interface RegionExport {
  sessionId: string
  drawingId: string
  template?: string
  min?: unknown
  max?: unknown
  layout?: unknown
  plotSetting?: unknown
  entityIds?: string[]
}

interface Notice {
  operator?: string
  documentId: string
  sessionId: string
  commandName: string
}

/**
 * Fills the owner's place in the import path when the owner is empty or blank, since the path
 * would otherwise end in an empty segment. The form still carries the owner as it was given.
 */
const IMPORT_OWNER_PLACEHOLDER = 'anonymous'
/**
 * Failures of these requests raise no dialog through `handleHttpError`; the caller has to deal
 * with the rejection.
 */
const silent = { settings: { silent: true } }
/**
 * A function and not a constant, so that each request names the user of that moment and not the
 * one at loading time.
 */
const userId = () => DbUser.instance.id

/**
 * A missing major and one without a library both end at `arch`, so callers always get a row to
 * read from.
 */
const libraryOf = (major?: Major) => libraries[major ?? 'arch'] ?? libraries.arch

/**
 * Header values can't hold characters beyond Latin-1, and `fetch` throws on a Chinese or Cyrillic
 * name. The operator's name is therefore percent-encoded; the other three values go in unchanged
 * and must be plain already.
 */
function noticeHeaders({ operator, documentId, sessionId, commandName }: Notice) {
  return {
    operator: encodeURIComponent(operator ?? ''),
    'document-id': documentId,
    'session-id': sessionId,
    'command-name': commandName,
  }
}

/** One row for each operation: from its arguments to the request. The client offers each under the same name. */
export const operations = {
  // ----- drawings and their batches -----

  getDrawings: () => shared(drawingEndpoints.drawings, {}),
  createDrawing: (attrs: { name?: string; owner?: string; [key: string]: unknown }) =>
    shared(drawingEndpoints.createDrawing, { body: attrs }),
  createLayer: ({ drawingId, layerAttrs }: { drawingId: string; layerAttrs: ObjectAttrs }) =>
    shared(drawingEndpoints.createLayer, { path: { id: drawingId }, body: layerAttrs }),
  // The body is a bare text, not an object; `HttpClient` adds no JSON quotes or JSON content type
  // to a text.
  setDrawingStatusWithLoaded: (drawingId: string) =>
    shared(drawingEndpoints.setDrawingStatus, { path: { id: drawingId }, body: 'loaded' }),
  getBatchNextIds: (drawingId: string, num: number, writeToRedis?: boolean) =>
    shared(batchEndpoints.nextIds, { body: { drawingId, num, writeToRedis } }, (a) => a.result, silent),
  getProjectBatchNextIds: (projectId: string, num: number, writeToRedis?: boolean) =>
    shared(batchEndpoints.projectNextIds, { body: { projectId, num, writeToRedis } }, (a) => a.result, silent),
  getBatchesAfter: (drawingId: string, after: number, lastUpdate?: string) =>
    shared(batchEndpoints.batchesAfter, { path: { id: drawingId }, query: { after, lastUpdate } }, undefined, silent),
  getEntitiesMatrix: (drawingId: string) => shared(drawingEndpoints.matrices, { path: { id: drawingId } }),
  getSymbolByIds: (ids: string[]) => shared(symbolEndpoints.symbols, { body: { ids } }),
  getRemoteFontListAll: (query: { user_id?: string; organization_id?: string; isSystem?: boolean }) =>
    shared(fileEndpoints.fonts, { query }),

  // ----- who may do what -----

  getSession: () => shared(sessionEndpoints.session, {}, undefined, silent),
  logout: () => shared(sessionEndpoints.logout, {}),
  // The verdict lies in the `code` of the answer's body, which `readWriteAuth` sorts out. An
  // expired session is still announced there, although the request itself is silent.
  checkHasDrawingWriteAuth: (input: {
    drawingId: string
    groupId?: string
    ownerId?: string
    projectId?: string
    username?: string
  }) => shared(sessionEndpoints.writeAuth, { query: { ...input, options: getOptions() } }, readWriteAuth, silent),
  checkDrawingAuthorization: ({ drawingId, username }: { drawingId: string; username: string }): Request => {
    const options = getOptions()
    // The options are appended as they stand because they are stored encoded; encoding them here
    // would turn each `%` into `%25`.
    const path = at`api/project-management/v1/drawing/${drawingId}/authorizations/update-export/${username}`
    return {
      method: 'GET',
      path: options ? `${path}?options=${options}` : path,
      // Refusals arrive here too, as the setting below turns off the check of the answer. A body
      // without `result` is handed on whole, so the caller must tell a refusal by its content.
      read: (data) => data?.result ?? data,
      settings: { skipParseApiServiceError: true },
    }
  },

  // ----- import, export, copies -----

  importDrawing: ({ file, userId: owner = '', options }: { file: Blob; userId?: string; options?: unknown }) =>
    post(
      at`uie/api/v1.0/sdk/dwg/import/drawing/${owner.trim() || IMPORT_OWNER_PLACEHOLDER}`,
      form({ file, options: options === undefined ? undefined : JSON.stringify(options), owner }),
      {},
      (data): { status: string; target: string } => ({ status: data?.status, target: data?.id }),
    ),
  importDrawingUpload: ({ file, projectId, parentId }: { file: Blob; projectId: string; parentId: string }) =>
    post('uie/api/v1.0/drawing/upload', form({ file }), { project_id: projectId, parent_id: parentId }, resultOf),
  getImportDrawingStatus: (drawingId: string) => shared(drawingEndpoints.importStatus, { path: { id: drawingId } }),
  // `params` is spread last, so a caller may replace `sessionId` and `editor`.
  exportDrawingToSvg: (id: string, sessionId: string, params: Record<string, unknown> = {}) =>
    get(at`api/v1.0/thumbnail/hd/svg/${id}`, { sessionId, editor: true, ...params }, (data) =>
      pictureResult(id, data?.data?.path),
    ),
  exportDrawingToPng: (id: string, sessionId: string) =>
    get(at`api/v1.0/thumbnail/hd/png/${id}`, { sessionId, editor: true }, (data) =>
      pictureResult(id, data?.data?.path),
    ),
  exportDrawingToVmd: (id: string, sessionId: string) =>
    get(at`uie/api/v1.0/vmd/export/${id}`, { sessionId, editor: true }, ({ result }): ExportResult => {
      // A stored path counts as ready whatever the status says: status 1 with a `vmdStorage` gives
      // 2, status 1 without one stays 1.
      const isReady = result.status === 2 || Boolean(result.vmdStorage)
      return { status: isReady ? 2 : 1, target: result.id, path: result.vmdStorage }
    }),
  exportDrawingDwgOrPdf: ({
    drawingId,
    type = ExportDrawingFileType.dwg,
    ...rest
  }: {
    drawingId: string
    type?: ExportDrawingFileType
    version?: string
    sessionId?: string
    entityIds?: string[]
    [key: string]: unknown
  }) => {
    // Dxf and zip have no route of their own but go through the dwg one, and `type` in the query
    // tells them apart: 'dxf' gives `sdk/dwg/export/drawing/…?type=dxf`. Every other type names
    // its own route.
    const kind = type === 'zip' || type === 'dxf' ? 'dwg' : type
    // Whatever is not taken out by name here or in the parameters ends up in `viewport`, so a new
    // argument that belongs elsewhere must be taken out too. `sessionId` stays in and is sent
    // twice, in the viewport and in the query.
    const { version, entityIds, ...viewport } = rest
    const query = { type, editor: true, version, sessionId: rest.sessionId, userId: userId() }
    return post(
      at`uie/api/v1.0/sdk/${kind}/export/drawing/${drawingId}`,
      { viewport, entityIds },
      query,
      (data): ExportResult => ({ status: data.status, target: data.drawingId, path: data.path ?? '' }),
    )
  },
  exportDrawingPdfRegion: ({ sessionId, drawingId, template = ExportDrawingTemplate.A0, ...region }: RegionExport) => {
    const { min, max, layout, plotSetting, entityIds } = region
    // A region needs both corners. With only `min` or only `max` neither is sent.
    const corners = min && max ? { min, max } : {}
    const regionArg = { template, ...corners, layout, ...(plotSetting ? { plotSetting } : {}) }
    return post(
      at`uie/api/v1.0/sdk/pdf/export/region/${drawingId}`,
      { regionArg, entityIds },
      { sessionId, userId: userId(), editor: true },
      (data): ExportResult => ({ status: data.status, target: data.uuid, path: data.path }),
    )
  },
  newContinuousPdf: ({
    drawingId,
    template = ExportDrawingTemplate.A0,
    ...fields
  }: {
    drawingId: string
    [key: string]: unknown
  }) => {
    // Only these seven fields and the template are sent; any other that the open parameter type
    // lets through is dropped without a word.
    const { layout, plotSetting, pattern, bboxList, name, folderId, sessionId } = fields as Record<string, unknown>
    return post(at`uie/api/v1.0/sdk/pdf/continuousPdf/v2/${drawingId}`, {
      template,
      layout,
      plotSetting,
      pattern,
      bboxList,
      name,
      folderId,
      sessionId,
    })
  },
  // The ids travel in the query and there is no body. The answer is read as bytes, not as JSON.
  copyDrawing: (drawingId: string) =>
    post<Blob>('uie/api/v1.0/drawing/copy', undefined, { drawing_ids: drawingId }, undefined, {
      settings: { responseType: 'blob' },
    }),

  // ----- pictures and files -----

  getImages: (drawingId: string) => shared(fileEndpoints.images, { path: { id: drawingId } }),
  uploadImageToMinIO: ({ file, bucket = 'image-2d-file' }: { file: Blob; bucket?: string }) =>
    post('api/fileManagerHub/v1.0/minio/file', form({ file, bucket }), {}, (data): string => data.data),
  insertImage: (record: { drawingId: string; path: string; [key: string]: unknown }) =>
    shared(fileEndpoints.insertImage, { body: record }, (data) => data.result),
  uploadImages: ({ drawingId, file, data }: { drawingId: string; file: Blob; data: unknown }) => {
    // The same JSON text stands twice in `positionList`, although one file is sent. Of the answer,
    // only the first entry is handed on.
    const position = JSON.stringify(data)
    const body = form({ 'files[]': file, positionList: [position, position], effect: 'oleImage', clearOld: 'false' })
    return post(at`api/fileManagerHub/v1.0/previewImages/uploadImages/${drawingId}`, body, {}, (a) => a.data[0])
  },
  getFile: (path: string) =>
    shared(fileEndpoints.fileByPath, { query: { path } }, (data) => data as Blob, {
      settings: { responseType: 'blob' },
    }),

  // ----- the library -----

  // Panels say themselves that the library can't be read; without it they go on.
  getArchPrimitiveFolder: (input: { major?: Major; isStd: boolean; userId?: string; organizationId?: string }) => {
    const { major, isStd, userId: user, organizationId } = input
    // Drops an absent or empty user or organization. `isStd` stays outside this filter, because
    // its `false` has a meaning and must reach the server.
    const more = Object.entries({ userId: user, organizationId }).filter(([, value]) => value)
    // Each pair brings its own `&`, so the query starts with one: `isStd` false and user 'u1' give
    // `?&isStd=false&userId=u1`. Query parsers skip the empty first pair.
    const query = [['isStd', isStd], ...more].map(([name, value]) => at`&${name}=${value}`).join('')
    return get(`${CONTENT}/${libraryOf(major).folder}?${query}`, {}, undefined, silent)
  },
  getPrimitiveFoldersInFolder: (folderId: string, major?: Major) => {
    // A library that names no separate route for `folders` uses `folder`. The default reads the
    // name before it, so `folder` has to come first in the pattern.
    const { folder, folders = folder } = libraryOf(major)
    return get(`${CONTENT}/${folders}/${encodeURIComponent(folderId)}/folders`, {}, undefined, silent)
  },
  getPrimitiveInFolder: (folderId: string, major?: Major) => {
    const { folder, items } = libraryOf(major)
    return get(`${CONTENT}/${folder}/${encodeURIComponent(folderId)}/${items}`, {}, undefined, silent)
  },
  // A library without a `newFolder` route falls back to the folder route of `arch`. The single new
  // folder is wrapped in a list.
  createFolder: (record: { major?: Major; name: string; parent?: string; [key: string]: unknown }) =>
    post(`${CONTENT}/${libraryOf(record.major).newFolder ?? libraries.arch.folder}`, record, {}, (data) => [data]),
  deviceIntoLib: ({ major, data }: { major: Major; data: string }) => {
    // Looked up without the fallback of `libraryOf`; with it, an item of an unknown library would
    // be filed under `arch`. The row throws instead, and also when `data` is no valid JSON.
    const newItem = libraries[major]?.newItem
    if (!newItem) throw new Error(`The library "${major}" takes no new items`)
    return post(`${CONTENT}/${newItem}`, JSON.parse(data))
  },
  // An empty type becomes undefined, which `convertQueryForObject` leaves out; an empty text would
  // be sent as `symbolType=`.
  getAllKeySymbols: (organizationId: string, symbolLevelId: string, symbolType?: string) =>
    get('uie/api/v1.0/sdk/keySymbol/getAllKeySymbols', {
      organizationId,
      symbolLevelId,
      symbolType: symbolType || undefined,
    }),
  getFrame: (id: string) => get<ObjectAttrs | undefined>(at`api/contentHub/v1.0/frame/${id}`),
  getFrameIds: (user: string, organizationId?: string) =>
    get<Record<'standard' | 'company-data' | 'user-data', string[] | undefined>>(`${CONTENT}/frame`, {
      standard: 'GB',
      isStd: false,
      isComplex: false,
      user_id: user,
      organizationId,
    }),
  // Asks for one page with room for 1000 frames and gives back its items without the paging data
  // around them.
  getFramesByCategory: (user: string, standard: boolean, organizationId?: string) =>
    get(
      `${CONTENT}/frame/page-frames`,
      {
        user_id: user,
        is_standard: standard,
        page_no: 1,
        page_size: 1000,
        organization_id: organizationId || undefined,
      },
      (data): ObjectAttrs[] => data.result.items,
    ),

  // ----- projects, plot styles, spreadsheets, tasks -----

  getProjectIds: (account: string) =>
    shared(projectEndpoints.publicProjects, { query: { account } }, ({ result }) => result as string[]),
  // The name `ids[]` is written already encoded, since `HttpClient.url` leaves a path as it is.
  // The ids 'a' and 'b' give `ids%5B%5D=a&ids%5B%5D=b`.
  getProjectsByIds: (ids: string[]): Request<ObjectAttrs[]> => ({
    method: 'GET',
    path: `api/drawingHub/v1.0/project/batch?${ids.map((id) => at`ids%5B%5D=${id}`).join('&')}`,
  }),
  // Gives undefined when no shared project matches, as the list is then empty.
  getCollaborateProjectInfo: (projectId: string) =>
    shared(projectEndpoints.sharedProjects, { query: { project_id: projectId } }, ({ result }) => result.items[0]),
  // As a typed blob the record gets its own `application/json` content type within the form; a
  // plain text field would carry none.
  createPrintStyle: (record: object) =>
    post(
      'uie/api/v1.0/plotstyle',
      form({ data: new Blob([JSON.stringify(record)], { type: 'application/json' }) }),
      {},
      resultOf,
    ),
  updateExcel: ({ file, sheetSettings }: { file: Blob; sheetSettings: unknown }) =>
    post<Blob>(
      'api/project-management/v1/size-excel-rule/updateExcel',
      form({ file, content: JSON.stringify({ sheetSettings }) }),
      {},
      undefined,
      { settings: { responseType: 'blob' } },
    ),
  // Form fields are texts, so the flag is sent as 'true' or 'false'.
  upLoadSizeExcel: ({ file, name, isCompany }: { file: Blob; name: string; isCompany: boolean }) =>
    post(
      'api/project-management/v1/size-excel-rule',
      form({ file, name, is_company: String(isCompany) }),
      {},
      resultOf,
    ),
  // One page of up to 9999 tasks stands in for paging, and the empty rule list sets no condition.
  // In `Etc` zone names the sign is reversed: `Etc/GMT-8` lies eight hours ahead of UTC.
  getMyTasks: (projectKey: string) =>
    post(
      at`api/task/issue/${projectKey}/searchl`,
      {
        total: 0,
        pageSize: 9999,
        pageIndex: '1',
        filter: {
          query: { condition: 'and', rules: [] },
          sortBy: 'Updated',
          sortOrder: 'ASC',
          searchQuery: '',
          open: false,
          readonly: false,
        },
        timezone: 'Etc/GMT-8',
      },
      {},
      (data) => data.issues,
    ),

  // ----- notices to the others in a drawing -----

  entityLockNotify: (input: {
    data: LockItem[]
    commandName: string
    displayName: string
    drawingId: string
    sessionId: string
  }) => {
    // The display name becomes the `operator` header, and the drawing's id is sent both in the
    // query and as `document-id`.
    const { data, commandName, displayName: operator, drawingId, sessionId } = input
    const headers = noticeHeaders({ operator, documentId: drawingId, sessionId, commandName })
    return shared(batchEndpoints.lockNotice, { query: { drawingId }, body: data }, (a) => a.result, {
      enciphered: true,
      settings: { headers },
    })
  },
  // The endpoint takes a list, so the one input is wrapped. Nothing of the answer is kept; callers
  // learn only whether the request failed.
  syncNotify: ({ header, input }: { header: Notice; input: unknown }) =>
    shared(batchEndpoints.referenceNotice, { body: [input] }, () => undefined, {
      enciphered: true,
      settings: { headers: noticeHeaders(header) },
    }),
}

/**
 * Cuts off what stands before the first 's3': 'host/s3/a.png' becomes 's3/a.png'. Without an 's3',
 * `indexOf` gives -1, and `Math.max` keeps the whole path where a bare -1 would leave its last
 * character. No path means not ready, status 1. Being a `const` below the table, it can be used
 * only because the rows call it after the module has loaded.
 */
const pictureResult = (target: string, path: string | undefined): ExportResult => ({
  status: path ? 2 : 1,
  target,
  path: path?.slice(Math.max(0, path.indexOf('s3'))),
})

/**
 * Only code 200 leaves the rights as the server gave them. Any other code takes away the right to
 * change, and 404 also marks the drawing as neither accessible nor public. Spreading `data` is
 * harmless when it is missing.
 */
function readWriteAuth({ code, data }: WriteAuth): WriteAuth['data'] {
  if (code === 200) return data
  if (code === 404) return { ...data, updateAuth: false, noAuth: true, isPublic: false }
  if (code !== 401) return { ...data, updateAuth: false }
  // Code 401 says nothing about rights, so no answer is made up: the page is told that the session
  // is gone, and the throw keeps the caller from taking this for a read-only drawing.
  eventApiServiceError.dispatch({
    status: 401,
    code: ApiServiceErrorCode.SESSION_EXPIRED,
    message: 'tips.apiService.sessionExpired',
  })
  throw new Error('SESSION_EXPIRED')
}
