import { clone } from '#common/objects.ts'
import type { PartialEntity } from '#common/protocol/records.ts'
import { endpointPath, endpoints } from '#common/protocol/endpoints.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { analysisDrawingData, type DrawingInfo, type RecordLine } from './drawingData.ts'
import { ApiException } from './errors.ts'
import type { HttpClient } from './httpClient.ts'

/** Drawings that belong to no project of their own share this one. */
export const PUBLIC_PROJECT_ID = '1:00000000000000000000000000000000'
const publicProject: ObjectAttrs = { id: PUBLIC_PROJECT_ID, name: '', modules: [], layers: [] }

export interface DrawingFileOptions {
  http: HttpClient
  /** Gives the lines of an enciphered file. */
  decryptFile?(body: string): string[] | Promise<string[]>
  onProgress?(records: number): void
}

export interface PartialInput {
  urls?: string | string[]
  drawingId: string
  vmdEncrypted?: boolean
  needLoadPartialMap?: boolean
  projectId?: string
  onRecords?: RecordsListener
}

/** Is given all records of a stream that are there, again and again; the stream goes on when it is done with them. */
export type RecordsListener = (records: readonly ObjectAttrs[]) => void | Promise<void>

function parseLine(text: string): ObjectAttrs | undefined {
  try {
    const value = JSON.parse(text)
    return typeof value === 'object' && value !== null ? value : undefined
  } catch {
    return undefined
  }
}

const [NEWLINE, COMMA, OPEN, CLOSE] = ['\n', ',', '[', ']'].map((sign) => sign.charCodeAt(0))

/**
 * Puts the chunks of a stream together to lines. Many lines are decoded and parsed in one go, as the list that they
 * become with a comma for each end of a line; no line holds one inside.
 */
class LineReader {
  private bytes = new Uint8Array(256 * 1024)
  /** The first byte is kept for the list to begin with. */
  private length = 1
  private readonly decoder = new TextDecoder()

  /** What stands on the lines that the chunk completes. */
  read(chunk: Uint8Array): unknown[] {
    const end = chunk.lastIndexOf(NEWLINE)
    const last = this.length + end
    this.append(chunk)
    if (end < 0) return []
    const values = this.parse(last)
    this.bytes.copyWithin(1, last + 1, this.length)
    this.length -= last
    return values
  }

  /** What stands on the last line, which may have no end. */
  finish(): unknown[] {
    this.append(Uint8Array.of(NEWLINE))
    return this.parse(this.length - 1)
  }

  private append(chunk: Uint8Array): void {
    const length = this.length + chunk.length
    if (length > this.bytes.length) {
      const larger = new Uint8Array(2 * length)
      larger.set(this.bytes.subarray(0, this.length))
      this.bytes = larger
    }
    this.bytes.set(chunk, this.length)
    this.length = length
  }

  private parse(end: number): unknown[] {
    const list = this.bytes.subarray(0, end + 1)
    const ends: number[] = []
    for (let at = list.indexOf(NEWLINE); at >= 0; at = list.indexOf(NEWLINE, at + 1)) ends.push(at)
    for (const at of ends) list[at] = COMMA
    list[0] = OPEN
    list[end] = CLOSE
    try {
      const values: unknown[] = JSON.parse(this.decoder.decode(list))
      // Two halves of a record can make one value between them.
      if (values.length === ends.length) return values
    } catch {}
    // One of them is no JSON.
    return ends.map((at, i) => parseLine(this.decoder.decode(list.subarray(i ? ends[i - 1] + 1 : 1, at))))
  }
}

/**
 * The records of a streamed answer. A line may arrive in any number of chunks; each is parsed once, as soon as it is
 * whole. Lines that are no JSON are left out.
 */
export async function convertStreamingDataWithFetchBody(
  body: ReadableStream<Uint8Array> | AsyncIterable<Uint8Array>,
  onProgress?: (records: number) => void,
  onRecords?: RecordsListener,
): Promise<ObjectAttrs[]> {
  const records: ObjectAttrs[] = []
  const lines = new LineReader()
  const take = (values: unknown[]) => {
    for (const value of values) if (typeof value === 'object' && value) records.push(value)
  }
  for await (const chunk of body as AsyncIterable<Uint8Array>) {
    take(lines.read(chunk))
    onProgress?.(records.length)
    if (onRecords) await onRecords(records)
  }
  take(lines.finish())
  return records
}

/** Puts what changed since the files were written in place of their records. */
export function mergeDrawingPartialEntities(
  lines: RecordLine[],
  partial?: Record<string, PartialEntity>,
): RecordLine[] {
  if (!partial) return lines
  const merged: (RecordLine | undefined)[] = lines.map((line) => (typeof line === 'string' ? parseLine(line) : line))
  const places = new Map<string, number>()
  merged.forEach((record, at) => {
    if ((record as ObjectAttrs | undefined)?.id) places.set((record as ObjectAttrs).id as string, at)
  })
  for (const [id, { deleted, rawString }] of Object.entries(partial)) {
    const at = places.get(id)
    if (at !== undefined) merged[at] = deleted ? undefined : rawString
    else if (!deleted && rawString) places.set(id, merged.push(rawString) - 1)
  }
  return merged.filter((line) => line !== undefined)
}

/** Reads drawings as record lines: from the server's stream, or from files that it lists. */
export class DrawingFiles {
  constructor(private readonly options: DrawingFileOptions) {}

  private async read(address: string, withSession: boolean): Promise<Response> {
    const { http } = this.options
    const url = http.url(address)
    const response = withSession
      ? await http.open('GET', url, undefined, {}, new AbortController().signal)
      : await (http.options.fetch ?? fetch)(url)
    if (!response.ok)
      throw new ApiException(
        'The drawing could not be read',
        response.status === 401 ? 'UNAUTHORIZE' : 'RESPONSE_FAIL',
        {
          status: response.status,
          data: undefined,
          message: response.statusText,
        },
      )
    return response
  }

  async fetchDrawingFileBySingleUrl(
    address: string,
    vmdEncrypted?: boolean,
    fillTarget: RecordLine[] = [],
  ): Promise<RecordLine[]> {
    const response = await this.read(address, false)
    if (!vmdEncrypted) {
      const records = response.body ? await convertStreamingDataWithFetchBody(response.body) : []
      for (const record of records) fillTarget.push(record)
      return fillTarget
    }
    const text = await response.text()
    const lines = (await this.options.decryptFile?.(text)) ?? text.split('\n')
    for (const line of lines) {
      const record = parseLine(line)
      if (record) fillTarget.push(record)
    }
    return fillTarget
  }

  async fetchDrawingFileByMultiUrl(addresses: string[], vmdEncrypted?: boolean): Promise<RecordLine[]> {
    return (await Promise.all(addresses.map((a) => this.fetchDrawingFileBySingleUrl(a, vmdEncrypted)))).flat()
  }

  loadDrawingPartialEntities(drawingId: string): Promise<Record<string, PartialEntity>> {
    return this.options.http.call('partialEntities', { path: { id: drawingId } })
  }

  async getDrawingProject(info: DrawingInfo, projectId?: string): Promise<ObjectAttrs> {
    const start = info.project ?? { layers: [] }
    const id = projectId || info.drawing.project_id || start.id
    if (id === PUBLIC_PROJECT_ID) return clone(publicProject)
    if (!id) return start
    return (await this.options.http.call('project', { path: { id } })) ?? start
  }

  private async finish(lines: RecordLine[], projectId?: string): Promise<DrawingInfo> {
    const info = analysisDrawingData(lines)
    // An error page has lines too; without this an empty drawing would open, and be saved.
    if (!info) throw new Error('The answer holds no drawing')
    return { drawing: info.drawing, project: await this.getDrawingProject(info, projectId) }
  }

  /** Streams the drawing as it stands on the server. */
  async getDrawingInfoFromStream(
    address: string,
    projectId?: string,
    onRecords?: RecordsListener,
  ): Promise<DrawingInfo> {
    const { body } = await this.read(address, true)
    const records = body ? await convertStreamingDataWithFetchBody(body, this.options.onProgress, onRecords) : []
    return this.finish(records, projectId)
  }

  async getDrawingFromFile(
    addresses: string | string[],
    projectId?: string,
    vmdEncrypted = true,
  ): Promise<DrawingInfo | undefined> {
    const urls = [addresses].flat().filter(Boolean)
    return urls.length ? this.finish(await this.fetchDrawingFileByMultiUrl(urls, vmdEncrypted), projectId) : undefined
  }

  async getDrawingFromPartial(input: PartialInput): Promise<DrawingInfo> {
    const urls = [input.urls ?? []].flat().filter(Boolean)
    if (!urls.length)
      return this.getDrawingInfoFromStream(
        endpointPath(endpoints.loadDrawing, { id: input.drawingId }),
        input.projectId,
        input.onRecords,
      )
    const [lines, partial] = await Promise.all([
      this.fetchDrawingFileByMultiUrl(urls, input.vmdEncrypted),
      input.needLoadPartialMap ? this.loadDrawingPartialEntities(input.drawingId) : undefined,
    ])
    return this.finish(mergeDrawingPartialEntities(lines, partial), input.projectId)
  }
}
