/*
 * Connects a viewer with a model on the server: its description, its content, its archives and
 * tiles, and the reference records that colleagues may change too. The description is fetched
 * first, since its kind decides how the content is read and its size gives the progress a first
 * total. Loading the content also fills the dimensions and the structure that the host hands out
 * later, so these are empty before. Downloads run through one reader that gives up after a
 * silence.
 */
import { guid } from '#common/ids.ts'
import { UserError } from '#common/program/notify.ts'
import { type Endpoint, endpointPath } from '#common/protocol/endpoints.ts'
import { modelEndpoints, type ModelInfo, type NativeContent, type StructureNode } from '#common/protocol/models.ts'
import type { SolidDimension, SolidModel } from '#common/protocol/solids.ts'
import { getToken } from '#common/user.ts'
import { parseApiServiceResponse } from '#database/api/errors.ts'
import type { HttpClient } from '#database/api/httpClient.ts'
import { solidContent } from '#viewer3d/model/solidContent.ts'
import type { DownloadProgress, ModelContent, ViewerApi, ViewerHost } from '#viewer3d/viewer/host.ts'
import { hearColleagues } from './colleagues.ts'
import { tileMeasures } from './tileMeasures.ts'

/** A server that sends nothing for this long won't send any more. */
const PATIENCE = 30_000

/** Feeds a viewer with a model of the drawing server. */
export async function openModelHost(http: HttpClient, id: string): Promise<ViewerHost> {
  const { result: fileInfo } = await http.call(modelEndpoints.model, { path: { id } })
  // One object for the whole life of the host: the download changes it in place, and whoever holds
  // it sees the progress.
  const downloadProgress: DownloadProgress = { total: fileInfo.size, loaded: 0, timeStamp: performance.now() }
  let dimensions: readonly SolidDimension[] | undefined
  // The same id goes along with the calls for references and with the connection to colleagues.
  const sessionId = guid()
  const viewerApi = apiOf(http, id, sessionId)
  let structure: StructureNode | undefined
  return {
    fileInfo,
    fileIds: [id],
    downloadProgress,
    viewerApi,
    // Measures need the structure, so before `getContent` has finished the answer is an empty
    // record and no archive is fetched.
    getMeasurementData: async () => (structure ? tileMeasures(structure, await viewerApi.getBin('measures')) : {}),
    getDimensions: () => dimensions,
    // The token is read whenever the function is called, not once when the host opens.
    onReferencesChanged: (changed) =>
      hearColleagues(http.gateway, () => ({ token: getToken() ?? '', drawingId: id, sessionId }), changed),
    async getContent() {
      const content = await loadContent(http, fileInfo, downloadProgress)
      dimensions = content.dimensions
      structure = content.structure
      return content
    },
  }
}

export async function loadContent(
  http: HttpClient,
  { id, kind }: Pick<ModelInfo, 'id' | 'kind'>,
  progress?: DownloadProgress,
): Promise<ModelContent> {
  const url = http.url(endpointPath(modelEndpoints.modelContent, { id }))
  const file = await download(http, url, progress)
  if (kind === 'glb') return { glbData: await file.arrayBuffer() }
  if (kind === 'obj') return { objData: file }
  if (kind === 'stl') return { stlData: file }
  // Tiles come with their structure in native form and need no conversion; whatever kind is left
  // is taken as a solid model.
  if (kind === 'tiles') return JSON.parse(await file.text()) as NativeContent
  return solidContent(JSON.parse(await file.text()) as SolidModel)
}

/** Reads an answer piece by piece, and gives up when none comes any more. */
async function download(http: HttpClient, url: string, progress?: DownloadProgress): Promise<Blob> {
  const limit = new AbortController()
  // Starts before the request, so waiting for the first answer counts as silence as well.
  let timer = setTimeout(() => limit.abort(), PATIENCE)
  try {
    const response = await http.open('GET', url, undefined, {}, limit.signal)
    if (!response.ok) {
      // An error answer may have a body that isn't JSON; its status and text are passed on even
      // then.
      const data = await response.json().catch(() => undefined)
      parseApiServiceResponse({ status: response.status, statusText: response.statusText, data })
    }
    // A missing or zero length leaves the total that was known from the description.
    if (progress) progress.total = Number(response.headers.get('content-length')) || progress.total
    const pieces: Uint8Array<ArrayBuffer>[] = []
    const reader = response.body?.getReader()
    for (let piece = await reader?.read(); piece && !piece.done; piece = await reader?.read()) {
      // Each piece starts the wait anew, so the limit is on silence and not on the whole time: ten
      // minutes are fine while pieces come less than 30 seconds apart.
      clearTimeout(timer)
      timer = setTimeout(() => limit.abort(), PATIENCE)
      pieces.push(piece.value)
      if (progress) {
        progress.loaded += piece.value.length
        progress.timeStamp = performance.now()
      }
    }
    return new Blob(pieces)
  } catch (error) {
    // Only a stop by the timer is told as a missing answer; any other error goes on unchanged.
    throw limit.signal.aborted ? new UserError('viewer3d.noAnswer', {}, { cause: error }) : error
  } finally {
    // Runs after success and failure alike, so no timer is left behind.
    clearTimeout(timer)
  }
}

/** Callers read `data.result` of an answer. */
function apiOf(http: HttpClient, id: string, sessionId: string): ViewerApi {
  const own = { path: { id }, query: { sessionId } }
  // The call resolves to an object with `result`, so one more wrapping puts it at `data.result`.
  const answer = async <T>(request: Promise<T>) => ({ data: await request })
  const piece = async (endpoint: Endpoint, name: string) =>
    (await download(http, http.url(endpointPath(endpoint, { id, name })))).arrayBuffer()
  // Calls about one record name it in the path and keep the session in the query.
  const recordOf = (record = '') => ({ path: { id, record }, query: own.query })
  return {
    getBin: (name) => piece(modelEndpoints.modelArchive, name),
    getTile: (name) => piece(modelEndpoints.modelTile, name),
    getReferenceObjData: () => answer(http.call(modelEndpoints.referenceObjects, own)),
    addReferenceObjData: (body) => answer(http.call(modelEndpoints.addReferenceObject, { ...own, body })),
    updateReferenceObjData: (body) =>
      answer(http.call(modelEndpoints.changeReferenceObject, { ...recordOf(body.id), body })),
    delReferenceObjData: (record) => answer(http.call(modelEndpoints.deleteReferenceObject, recordOf(record))),
    getReferenceCSData: () => answer(http.call(modelEndpoints.coordinateSystems, own)),
    addReferenceCSData: (body) => answer(http.call(modelEndpoints.addCoordinateSystem, { ...own, body })),
    updateReferenceCSData: (body) =>
      answer(http.call(modelEndpoints.changeCoordinateSystem, { ...recordOf(body.id), body })),
    delReferenceCSData: (record) => answer(http.call(modelEndpoints.deleteCoordinateSystem, recordOf(record))),
  }
}
