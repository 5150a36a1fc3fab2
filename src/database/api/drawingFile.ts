import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { clone } from '#common/objects.ts'
import { tell } from '#common/program/notify.ts'
import { nextTurn } from '#common/slices.ts'
import type { PartialEntity } from '#common/protocol/records.ts'
import { endpointPath } from '#common/protocol/endpoints.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { ByteTexts } from './byteTexts.ts'
import { analysisDrawingData, type DrawingInfo, isNamed, type RecordLine } from './drawingData.ts'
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

/** Milliseconds of reading after which the page gets its turn. */
const LONGEST_READING = 30

const NEWLINE = 10
/** Bytes that become a text in one go. */
const BLOCK_SIZE = 16 * 1024

/** Puts the chunks of a stream together to lines. */
class LineReader {
  private bytes = new Uint8Array(256 * 1024)
  private length = 0
  private readonly texts = new ByteTexts()

  constructor(
    private readonly take: (record: ObjectAttrs) => void,
    private readonly leaveOut: () => void,
  ) {}

  /** Takes what stands on the lines that the chunk completes. */
  read(chunk: Uint8Array): void {
    let from = 0
    if (this.length) {
      from = chunk.indexOf(NEWLINE) + 1
      this.append(from ? chunk.subarray(0, from) : chunk)
      if (!from) return
      this.parseLines(this.bytes, 0, this.length)
      this.length = 0
    }
    const end = Math.max(from, chunk.lastIndexOf(NEWLINE) + 1)
    this.parseLines(chunk, from, end)
    this.append(chunk.subarray(end))
  }

  private parseLines(bytes: Uint8Array, start: number, end: number): void {
    for (let from = start, to = start; from < end; from = to) {
      to = bytes.lastIndexOf(NEWLINE, Math.min(from + BLOCK_SIZE, end) - 1) + 1
      if (to <= from) to = bytes.indexOf(NEWLINE, from) + 1
      this.parse(this.texts.of(bytes.subarray(from, to)))
    }
  }

  /** The last line may have no end. */
  finish(): void {
    this.read(Uint8Array.of(NEWLINE))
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

  private parse(text: string): void {
    for (let from = 0, to = text.indexOf('\n'); to >= 0; from = to + 1, to = text.indexOf('\n', from)) {
      const record = parseLine(text.slice(from, to))
      if (record) this.take(record)
      else if (text.slice(from, to).trim()) this.leaveOut()
    }
  }
}

/**
 * Most records name the same few owners, layers and colours. Sharing these texts saves half of the room of a line. Each
 * has one place, which the last one of several keeps: looking there takes less than finding a text in a table.
 */
class SharedTexts {
  private readonly texts: string[] = new Array(256).fill('')

  of<T>(text: T): T | string {
    if (typeof text !== 'string') return text
    const { length } = text
    const place = (text.charCodeAt(length - 1) + 10 * text.charCodeAt(length - 2)) & 255
    const known = this.texts[place]
    if (known === text) return known
    this.texts[place] = text
    return text
  }
}

/** Bytes that are asked for at a time. */
const CHUNK_SIZE = 256 * 1024

type Body = ReadableStream<Uint8Array> | AsyncIterable<Uint8Array>

interface ChunkReader {
  read(): Promise<{ done: boolean; value?: Uint8Array }>
  cancel(): Promise<void>
}

/** All chunks come in the same memory. The browser would take new memory for each, which takes it longer than reading. */
function byteReader(stream: ReadableStream<Uint8Array>): ChunkReader | undefined {
  let reader: ReadableStreamBYOBReader
  try {
    reader = stream.getReader({ mode: 'byob' })
  } catch {
    // Safari has none before version 26.4.
    return undefined
  }
  let memory = new ArrayBuffer(CHUNK_SIZE)
  return {
    async read() {
      const chunk = await reader.read(new Uint8Array(memory))
      if (chunk.value) memory = chunk.value.buffer
      return chunk
    },
    cancel: () => reader.cancel(),
  }
}

/** Each chunk holds until the next one is asked for. */
async function* chunksOf(body: Body): AsyncGenerator<Uint8Array> {
  if (!('getReader' in body)) {
    yield* body
    return
  }
  const reader: ChunkReader = byteReader(body) ?? body.getReader()
  let isOver = false
  try {
    for (;;) {
      const { done, value } = await reader.read()
      isOver = done
      if (done || !value) return
      yield value
    }
  } finally {
    if (!isOver) await reader.cancel()
  }
}

/**
 * The records of a streamed answer. A line may arrive in any number of chunks; each is parsed once, as soon as it is
 * whole. Lines that are no JSON are left out, which `onLeftOut` hears.
 */
export async function convertStreamingDataWithFetchBody(
  body: Body,
  onProgress?: (records: number) => void,
  onRecords?: RecordsListener,
  onLeftOut: () => void = () => undefined,
): Promise<ObjectAttrs[]> {
  const records: ObjectAttrs[] = []
  const shared = new SharedTexts()
  const lines = new LineReader((record) => {
    // The first one is the drawing itself.
    if (records.length && !isNamed(record)) return onLeftOut()
    const { parent_id, layerId, color, lineType } = record
    if (parent_id) record.parent_id = shared.of(parent_id)
    if (layerId) record.layerId = shared.of(layerId)
    if (color) record.color = shared.of(color)
    if (lineType) record.lineType = shared.of(lineType)
    records.push(record)
  }, onLeftOut)
  let start = performance.now()
  for await (const chunk of chunksOf(body)) {
    // What has come in before there was a program comes in one go.
    if (performance.now() - start > LONGEST_READING) {
      await nextTurn()
      start = performance.now()
    }
    lines.read(chunk)
    onProgress?.(records.length)
    if (onRecords) await onRecords(records)
  }
  const { length } = records
  lines.finish()
  if (onRecords && records.length > length) await onRecords(records)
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
          // Why: whoever may not open a drawing is told so.
          data: await response.json().catch(() => undefined),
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
    return this.options.http.call(drawingEndpoints.partialEntities, { path: { id: drawingId } })
  }

  private readonly askProject = (id: string): Promise<ObjectAttrs> =>
    this.options.http.call(drawingEndpoints.project, { path: { id } })

  async getDrawingProject(info: DrawingInfo, projectId?: string, ask = this.askProject): Promise<ObjectAttrs> {
    const start = info.project ?? { layers: [] }
    const id = projectId || info.drawing.project_id || start.id
    if (id === PUBLIC_PROJECT_ID) return clone(publicProject)
    if (!id) return start
    const project = (await ask(id)) ?? start
    const named = (list: unknown) => (Array.isArray(list) ? list.filter((one) => one && isNamed(one)) : list)
    return { ...project, layers: named(project.layers), layerGroups: named(project.layerGroups) }
  }

  private async finish(lines: RecordLine[], projectId?: string, ask?: typeof this.askProject): Promise<DrawingInfo> {
    const info = analysisDrawingData(lines)
    // An error page has lines too; without this an empty drawing would open, and be saved.
    if (!info) throw new Error('The answer holds no drawing')
    return { drawing: info.drawing, project: await this.getDrawingProject(info, projectId, ask) }
  }

  /** Streams the drawing as it stands on the server. */
  async getDrawingInfoFromStream(
    address: string,
    projectId?: string,
    onRecords?: RecordsListener,
  ): Promise<DrawingInfo> {
    const { body } = await this.read(address, true)
    const projects = new Map<string, Promise<ObjectAttrs>>()
    const ask = (id: string) => {
      const answer = projects.get(id) ?? this.askProject(id)
      projects.set(id, answer)
      return answer
    }
    // The drawing comes first, and while the others come in there is time to ask for its project.
    const take: RecordsListener = (records) => {
      const id = projectId || records[0]?.project_id
      if (id && id !== PUBLIC_PROJECT_ID) ask(id).catch(() => undefined)
      return onRecords?.(records)
    }
    let isWhole = true
    const leaveOut = () => {
      isWhole = false
    }
    const records = body ? await convertStreamingDataWithFetchBody(body, this.options.onProgress, take, leaveOut) : []
    const info = await this.finish(records, projectId, ask)
    if (!isWhole) tell('tips.damagedObject', {}, 'warning')
    if (info.drawing.lostSettings) tell('tips.lostSettings', {}, 'warning')
    return info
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
        endpointPath(drawingEndpoints.loadDrawing, { id: input.drawingId }),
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
