/*
 * Packs a drawing into one file and reads the main drawing back out of such a file. A package is a
 * title padded to a fixed length, followed by a zip archive. Packing gathers records from the
 * server for the drawing and its references, then the symbols and pictures they use. Reading
 * checks the title, unpacks the info and the drawings, and uses the id in the info to find the
 * right one. Writer and reader must agree on the header length and the entry names.
 */
import { type AsyncZippable, strFromU8, strToU8, unzip, type Unzipped, zip } from 'fflate'
import { FETCH_SLICE_SIZE } from '#common/limits.ts'
import {
  type DrawingPackageInfo,
  PACKAGE_HEADER,
  packedFiles,
  type PackedImages,
} from '#common/protocol/drawingPackages.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { endpointPath } from '#common/protocol/endpoints.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { symbolEndpoints } from '#common/protocol/symbols.ts'
import { analysisDrawingData } from '#database/api/drawingData.ts'
import { convertStreamingDataWithFetchBody } from '#database/api/drawingFile.ts'
import { type HttpClient, splitFetch } from '#database/api/httpClient.ts'
import { queueOf } from '#database/commit/requestTransaction.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { referencesIn } from '#editor/app/referenceVersions.ts'

type Http = Pick<HttpClient, 'call' | 'open' | 'url'>

/**
 * Written at the head of a package and looked for on reading, so a changed title makes existing
 * packages unknown. It must stay plain ASCII and no longer than PACKAGE_HEADER: padEnd counts
 * characters and does not cut, while the reader counts bytes.
 */
const TITLE = 'Velmora CAD drawing'
/**
 * Captures the JSON string with its quotes and escapes, so that JSON.parse can decode it:
 * "href":"a\"b" gives a"b. An empty href does not match.
 */
const HREF = /"href":("(?:[^"\\]|\\.)+")/g

async function bytesAt(http: Http, path: string): Promise<Uint8Array> {
  const answer = await http.open('GET', http.url(path), undefined, {}, new AbortController().signal)
  if (!answer.ok) throw new Error(`The server has no ${path}`)
  return new Uint8Array(await answer.arrayBuffer())
}

async function infoOf({ id = '', attrs }: DbDrawing, http: Http): Promise<DrawingPackageInfo> {
  const { name, project_id, owner, lastUpdate } = attrs as Record<string, string | undefined>
  // Without a project id nothing is fetched; project is then null and parents is empty.
  const project = project_id ? await http.call(drawingEndpoints.project, { path: { id: project_id } }) : null
  return {
    drawingInfos: {
      id,
      name: name ?? '',
      createAt: project?.create_at as string | undefined,
      lastUpdate,
      owner,
      ownerDisplayName: owner,
      parents: project ? [project.id] : [],
      project,
    },
    imageRecords: {},
    version: null,
  }
}

/** The drawing as the server has it, with all that it shows: references, symbols and pictures. */
export async function packageOf(drawing: DbDrawing, http: Http): Promise<Blob> {
  // Has to come first: the records below are read from the server, not from memory, so pending
  // changes must have left the queue.
  await queueOf(drawing).settle()
  // Keyed by id, so a drawing that is referenced more than once is packed once.
  const drawings = new Map([[drawing.id as string, drawing], ...(referencesIn(drawing)?.getAllrefDrawings() ?? [])])
  const files: AsyncZippable = {}
  const addJson = (name: string, value: unknown) => {
    files[name] = strToU8(JSON.stringify(value))
  }
  const images: PackedImages = {}
  const symbols = new Set<string>()
  const pictures = new Set<string>()
  for (const [id, shown] of drawings) {
    // A drawing that cannot be loaded fails the whole package, unlike a picture, which is skipped
    // with a warning.
    const records = await bytesAt(http, endpointPath(drawingEndpoints.loadDrawing, { id }))
    files[packedFiles.drawing(id)] = records
    images[id] = await http.call(fileEndpoints.images, { path: { id } })
    for (const symbol of shown.dataStore.getSymbols()) symbols.add(symbol.id as string)
    // Of those that were pasted from another drawing the server knows nothing but their records.
    for (const [, path] of strFromU8(records).matchAll(HREF)) pictures.add(JSON.parse(path))
  }
  for (const path of pictures)
    try {
      const picture = await bytesAt(http, endpointPath(fileEndpoints.fileByPath, {}, { path }))
      // It is small already.
      files[packedFiles.file(path)] = [picture, { level: 0 }]
    } catch (error) {
      // Nobody sees it in the drawing either.
      console.warn('A picture is missing', error)
    }
  // Asked for after the loop, so a symbol shared by several drawings is fetched once.
  const records = await splitFetch([...symbols], FETCH_SLICE_SIZE, (ids) =>
    http.call(symbolEndpoints.symbols, { body: { ids } }),
  )
  addJson(packedFiles.info, await infoOf(drawing, http))
  addJson(packedFiles.images, images)
  addJson(packedFiles.symbols, records)
  const archive = await new Promise<Uint8Array>((resolve, reject) =>
    zip(files, { level: 6 }, (error, bytes) => (error ? reject(error) : resolve(bytes))),
  )
  // The padding puts the archive at a fixed offset, where drawingIn cuts the file.
  return new Blob([strToU8(TITLE.padEnd(PACKAGE_HEADER)), archive as Uint8Array<ArrayBuffer>])
}

async function* whole(bytes: Uint8Array): AsyncGenerator<Uint8Array> {
  yield bytes
}

/** The drawing that was packed, as a record with its objects. Nothing when the file is no such package. */
export async function drawingIn(file: Blob): Promise<ObjectAttrs | undefined> {
  // Reads just the header, so a large foreign file is turned down without being loaded.
  if (!(await file.slice(0, PACKAGE_HEADER).text()).startsWith(TITLE)) return undefined
  const archive = new Uint8Array(await file.slice(PACKAGE_HEADER).arrayBuffer())
  // Pictures, image lists and symbols are not unpacked. The literal prefix has to match the names
  // that packedFiles.drawing makes.
  const filter = ({ name }: { name: string }) => name === packedFiles.info || name.startsWith('drawings/')
  // A file with the right title but a broken archive rejects; it does not count as no package.
  const files = await new Promise<Unzipped>((resolve, reject) =>
    unzip(archive, { filter }, (error, found) => (error ? reject(error) : resolve(found))),
  )
  const { drawingInfos }: DrawingPackageInfo = JSON.parse(strFromU8(files[packedFiles.info]))
  return analysisDrawingData(
    await convertStreamingDataWithFetchBody(whole(files[packedFiles.drawing(drawingInfos.id)])),
  )?.drawing
}
