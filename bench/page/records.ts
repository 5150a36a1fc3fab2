import { getIdHash, guid } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { endpointPath } from '#common/protocol/endpoints.ts'
import { convertStreamingDataWithFetchBody } from '#database/api/drawingFile.ts'
import { analysisDrawingData } from '#database/api/drawingData.ts'
import { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { compareDrawing } from '#database/entities/block/compare.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { median, now } from './clock.ts'
import type { Measured } from './rows.ts'

/** What becomes of the lines that the server sends, without a screen. */

declare const gc: () => void

const CHUNK_SIZE = 64 * 1024

async function fetchLines({ apiService: { http } }: VelmoraApp, id: string): Promise<string> {
  const address = http.url(endpointPath(drawingEndpoints.loadDrawing, { id }))
  return (await http.open('GET', address, undefined, {}, new AbortController().signal)).text()
}

const parse = (text: string): ObjectAttrs[] =>
  text
    .split('\n')
    .filter(Boolean)
    .map((line) => JSON.parse(line))

/** Fetching the records and parsing them, and nothing else. */
export async function fetchAndParse(app: VelmoraApp, id: string, runs: number): Promise<number> {
  const times: number[] = []
  for (let i = 0; i < runs; i++) {
    gc()
    const start = now()
    parse(await fetchLines(app, id))
    times.push(now() - start)
  }
  return median(times)
}

async function* streamOf(bytes: Uint8Array): AsyncGenerator<Uint8Array> {
  for (let at = 0; at < bytes.length; at += CHUNK_SIZE) yield bytes.subarray(at, at + CHUNK_SIZE)
}

async function build(app: VelmoraApp, bytes: Uint8Array): Promise<DbDrawing> {
  const info = analysisDrawingData(await convertStreamingDataWithFetchBody(streamOf(bytes)))
  if (!info) throw new Error('The lines hold no drawing')
  const { classes } = app.options
  const drawing = await DbDrawing.openDrawing(info.drawing, null, false, [], { classes: classes as never })
  // The first search finishes the index.
  drawing.searchEntities({ minX: 0, minY: 0, maxX: 1, maxY: 1 })
  return drawing
}

/** From the record stream to a drawing that can be edited. */
export async function load(app: VelmoraApp, id: string): Promise<Measured> {
  const text = await fetchLines(app, id)
  const bytes = new TextEncoder().encode(text)
  const lines = text.split('\n').filter(Boolean)
  const times: number[] = []
  const plain: number[] = []
  for (let i = 0; i < 5; i++) {
    gc()
    let start = now()
    lines.map((line) => JSON.parse(line))
    plain.push(now() - start)
    gc()
    start = now()
    await build(app, bytes)
    times.push(now() - start)
  }
  return { value: median(times), yardstick: median(plain) }
}

/** Every hundredth line is gone in the second version. */
const GONE = 100

/** Telling what only one of two versions has, and loading one of them. */
export async function compare(app: VelmoraApp, id: string): Promise<Measured> {
  const text = await fetchLines(app, id)
  let lines = 0
  const isKept = (record: string) => !record.startsWith(`{"id":"${TypeEnum.line}:`) || ++lines % GONE > 0
  const other = text.replaceAll(getIdHash(id) as string, guid())
  const versions = [text, other.split('\n').filter(isKept).join('\n')].map((one) => new TextEncoder().encode(one))
  const times: number[] = []
  const loading: number[] = []
  for (let i = 0; i < 3; i++) {
    gc()
    let start = now()
    const first = await build(app, versions[0])
    loading.push(now() - start)
    const second = await build(app, versions[1])
    gc()
    start = now()
    const found = [compareDrawing(first, second).length, compareDrawing(second, first).length]
    times.push(now() - start)
    if (found[0] !== Math.floor(lines / GONE) || found[1]) throw new Error(`Different are ${found}`)
  }
  return { value: median(times), yardstick: median(loading) }
}

/** What is held, so that its size can be measured from outside. */
export let held: unknown

/** Keeps the lines of a drawing as parsed records, or as objects that can be edited. Answers how many there are. */
export async function hold(app: VelmoraApp, id: string, form: 'nothing' | 'records' | 'objects'): Promise<number> {
  held = undefined
  if (form === 'nothing') return 0
  const isWanted = (line: string) => /"id":"[347]:/.test(line)
  const lines = (await fetchLines(app, id)).split('\n').filter(isWanted)
  const text = lines.join('\n')
  held = form === 'records' ? parse(text) : await build(app, new TextEncoder().encode(text))
  return lines.length
}
