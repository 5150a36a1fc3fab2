/**
 * One account sends the largest and oddest requests that it can think of, to every endpoint that there is, while a
 * colleague works. He must never wait for more than a second, the server must not fail or end, and its memory stays
 * bounded.
 *
 *   npm run soak -- requests --seconds 60 --seed 7 --most 10000
 *
 * New endpoints are covered by themselves: what they take is learned from the names in their file, from what the server
 * says is missing, and from what it has accepted before. `large` has what nobody would find by chance.
 */
import { execFileSync, fork } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import { parseArgs } from 'node:util'
import { buildId, guid } from '#common/ids.ts'
import { MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { type Endpoint, type Endpoints, endpointPath, SOCKET_PATH } from '#common/protocol/endpoints.ts'
import { libraries } from '#common/protocol/library.ts'
import { TILE_SET } from '#common/protocol/tiles.ts'
import type { User } from '#server/accounts.ts'
import type { Holder } from '#server/drawings.ts'
import { openServices } from '#server/services.ts'
import { randoms } from '#testing/randoms.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

const { values } = parseArgs({
  options: {
    seconds: { type: 'string', default: '90' },
    seed: { type: 'string' },
    most: { type: 'string', default: '10000' },
  },
})
const seconds = Number(values.seconds)
const seed = Number(values.seed ?? 1 + Math.floor(Math.random() * 1e6))

const LONGEST_WAIT = 1000
/** Megabytes. */
const MOST_MEMORY = 2000
const AT_ONCE = 6
const MB = 1024 * 1024

/** What the account that sends odd things is told. It is a program of its own, since making them takes time as well. */
interface Start {
  url: string
  token: string
  drawing: string
  project: string
  model: string
  /** One that comes in tiles. */
  tiled: string
  /** A drawing of the colleague, which it may edit. */
  shared: string
}

/** What it tells in the end. Times are those of the clock. */
interface Report {
  figures: Record<string, { asked: number; accepted: number }>
  /** How each endpoint has refused the last time. */
  refusals: Record<string, string>
  faults: string[]
  asked: { name: string; signs: number; from: number; to: number }[]
}

const random = randoms(seed)
const chance = (share: number) => random() < share
const below = (limit: number) => Math.floor(random(0, limit))
const pick = <T>(list: readonly T[]): T => list[below(list.length)]
/** As often from 1 to 10 as from 100,000 to a million. */
const size = (limit: number) => Math.max(1, Math.floor(Math.max(1, limit) ** random()))
const listOf = <T>(count: number, make: (i: number) => T): T[] => Array.from({ length: count }, (_, i) => make(i))

/** A PNG as far as its width and height. */
function png(width: number, height: number): Buffer {
  const head = Buffer.from('89504e470d0a1a0a0000000d4948445200000000000000000806000000', 'hex')
  head.writeUInt32BE(width, 16)
  head.writeUInt32BE(height, 20)
  return head
}

// ----- who sends odd things -----

interface Target {
  name: string
  file: string
  endpoint: Endpoint
  /** Names that may stand in its query or its body. */
  fields: Set<string>
}

function findTargets(): Target[] {
  const modules = import.meta.glob<Record<string, unknown>>('../../src/common/protocol/*.ts', { eager: true })
  const sources = import.meta.glob<string>('../../src/common/protocol/*.ts', {
    eager: true,
    query: '?raw',
    import: 'default',
  })
  const isTable = (value: unknown): value is Endpoints =>
    typeof value === 'object' &&
    value !== null &&
    Object.values(value).length > 0 &&
    Object.values(value).every((row) => typeof row?.method === 'string' && typeof row?.path === 'string')
  return Object.entries(modules).flatMap(([file, exported]) => {
    const fields = [...sources[file].matchAll(/\b([a-z]\w*)\??: /gi)].map(([, field]) => field)
    return Object.values(exported)
      .filter(isTable)
      .flatMap((table) => Object.entries(table))
      .map(([name, endpoint]): Target => ({ name, file, endpoint, fields: new Set(fields) }))
  })
}

type Question = { path?: object; query?: object; headers?: Record<string, string>; body?: unknown }

async function sendOddThings({ url, token, drawing, project, model, tiled, shared }: Start): Promise<Report> {
  const report: Report = { figures: {}, refusals: {}, faults: [], asked: [] }
  const targets = findTargets()
  /** What the server has told in the answers of each file, the latest last. */
  const told = new Map<string, string[]>()
  const everything = [drawing, project, model, tiled, shared, 'mallory']
  const knownIn = ({ file }: Target) => {
    const own = told.get(file)
    return own?.length && chance(0.8) ? own : everything
  }
  const learn = (target: Target, value: unknown, depth = 0): void => {
    if (typeof value === 'string' && value.length > 5 && value.length < 200) {
      const own = told.get(target.file) ?? []
      for (const list of [own, everything]) if (list.push(value) > 500) list.splice(5, 1)
      told.set(target.file, own)
    } else if (depth < 4 && typeof value === 'object' && value)
      for (const one of Object.values(value).slice(0, 20)) learn(target, one, depth + 1)
  }
  /** What each endpoint has told the identifiers of, the latest last. */
  const ids = new Map<string, string[]>()
  const noteIds = (name: string, value: unknown, depth = 0): void => {
    if (depth > 4 || typeof value !== 'object' || !value) return
    for (const [key, one] of Object.entries(value).slice(0, 100))
      if (typeof one === 'string' && /^(id|template_id|result|data)$/.test(key))
        ids.set(name, [...(ids.get(name) ?? []).slice(-200), one])
      else noteIds(name, one, depth + 1)
  }
  /** One that some endpoint has told. */
  const from = (...names: string[]) => {
    const known = names.flatMap((name) => ids.get(name) ?? [])
    return pick(known.length ? known : everything)
  }
  const drawings = () => (chance(0.7) ? drawing : chance(0.7) ? shared : pick(everything))

  // ----- odd values -----

  const texts = ['', ' ', '0', '-1', '1e999', '\0', '%', '../../x', '"', "'; --", '☃'.repeat(50), '[]', '{}', 'null']

  /** Of about so many signs. */
  function odd(limit: number, depth = 0): unknown {
    const length = size(limit)
    const nested = Math.min(900, length)
    const kinds: (() => unknown)[] = [
      () => pick([null, true, false, 0, -1, 1, 0.5, 2 ** 53, 1e308, -1e-300]),
      () => pick(texts),
      () => pick(everything),
      () => 'x'.repeat(length),
      () => '"\\'.repeat(length / 4),
      () => JSON.stringify(depth < 3 ? odd(length / 2, depth + 1) : 1),
      () => ({ toString: 1, valueOf: 1, length: 1e9 }),
      () => Array(Math.ceil(length / 2)).fill(0),
      () => Array(Math.ceil(length / 50)).fill(pick(everything)),
      () => Array(Math.ceil(length / 20)).fill({ id: 1, name: 'x' }),
      () => JSON.parse('['.repeat(nested) + ']'.repeat(nested)),
      () => Object.fromEntries(listOf(Math.ceil(length / 15), (i) => [`key${i}`, i])),
      () => listOf(Math.min(5, length), () => (depth < 3 ? odd(length / 5, depth + 1) : 0)),
    ]
    return pick(kinds)()
  }

  function valueOf(target: Target, field: string, limit: number): unknown {
    if (chance(0.2)) return odd(limit)
    if (/ids$/i.test(field)) return knownIn(target).slice(-size(1000))
    if (/id$|^parent|^source|path/i.test(field)) return pick(knownIn(target))
    if (/name|title|text|key/i.test(field)) return `${field} ${below(1e6)}`
    if (/size|no$|num|count|row|index|revision|after/i.test(field)) return pick([1, 2, 10, 1000, size(1e6)])
    return odd(limit)
  }

  const recordOf = (target: Target, limit: number) => {
    const names = [...target.fields]
    const some = chance(0.5) ? names : names.filter(() => chance(0.3))
    return Object.fromEntries(some.map((name) => [name, valueOf(target, name, limit / some.length)]))
  }

  const file = (...parts: (string | Buffer)[]) => {
    const body = new FormData()
    body.set('file', new Blob(parts as BlobPart[]), pick(['a.png', 'a.svg', 'a.xlsx', '../a']))
    return body
  }
  const withFields = (body: FormData, fields: object) => {
    for (const [name, value] of Object.entries(fields))
      body.set(name, typeof value === 'string' ? value : (JSON.stringify(value) ?? ''))
    return body
  }

  // ----- what nobody would find by chance -----

  const type = TypeEnum.line
  /** So many changes, or so many signs. */
  function batch(): unknown[] {
    const count = size(250_000)
    const many = Math.min(count, 80_000)
    const start = 2 + below(100_000)
    const extra = 'x'.repeat(below(Math.min(5000, (20 * MB) / many - 200)))
    const line = (i: number) => {
      const id = buildId(type, drawing, start + i)
      return { id, parent_id: drawing, x1: i, y1: 0, x2: 1, y2: 1, extra }
    }
    const make = (code: number, i: number, fields: object) => ({
      action: 'create',
      type: code,
      payload: { id: buildId(code, drawing, start + i), parent_id: drawing, ...fields },
    })
    const moved = { [type]: listOf(count, (i) => start + i) }
    return pick<() => unknown[]>([
      () => listOf(many, (i) => ({ action: 'create', type, payload: line(i) })),
      () => listOf(many, (i) => ({ action: 'create', type, payload: line(i) })),
      () => listOf(many, (i) => ({ action: 'update', type, payload: line(i) })),
      () => listOf(count, (i) => ({ action: 'destroy', type, payload: buildId(type, drawing, start + i) })),
      () => listOf(count, () => ({ action: 'destroy', type, payload: buildId(type, drawing, start) })),
      () => [{ action: 'update', type: MATRIX_PATCH_CODE, payload: { id: drawing, offset: [1 + below(9), 0], moved } }],
      () => [{ action: 'update', type: TypeEnum.drawing, payload: { id: drawing, name: 'Odd', more: odd(MB) } }],
      () => listOf(size(200), (i) => make(TypeEnum.layer, i, { name: `L${i}`, more: 'x'.repeat(size(60_000)) })),
      () => listOf(size(50_000), (i) => make(TypeEnum.blockReference, i, { isXref: true, extractId: shared })),
    ])()
  }

  /** The drawing's last revision that anybody heard of. */
  let revision = 1
  /** A step that is sent in several requests. */
  let inParts = { id: guid(), count: 0 }
  /** The last one that the server has made. */
  let workbook = Buffer.from('PK')

  const items = () => JSON.stringify([odd(60_000)])
  const named = () => ({ name: guid() })
  const template = () => withFields(file(workbook), { ...named(), is_company: String(chance(0.2)) })
  const sheetSettings = () => {
    const rows = Array(size(60_000)).fill(['x'.repeat(size(100))])
    const dimensionSetting = chance(0.5) ? { firstRow: 2, titles: ['A'], columns: ['A'], rows } : odd(10 * MB)
    return { sheetSettings: [{ sheetName: 'a', dimensionSetting, imageSetting: null }] }
  }
  const penTable = () => ({ plot_styles: Array(size(256)).fill({ description: 'x'.repeat(size(255)) }) })
  const useful: Record<string, () => Question> = {
    commitBatch: () => {
      const before = inParts
      const isLast = before.count > 0 && chance(0.4)
      if (isLast) inParts = { id: guid(), count: 0 }
      return {
        query: { drawingId: drawing },
        body: batch(),
        headers: {
          revision: String(pick([1, revision, size(revision), 1e6])),
          'batch-id': isLast ? before.id : pick(['', guid(), 'again']),
          ...(isLast && { parts: String(before.count) }),
          ...(chance(0.5) && { answer: 'changed', overtaken: 'tell' }),
        },
      }
    },
    commitPart: () => ({
      query: { drawingId: drawing },
      body: batch(),
      headers: { 'batch-id': inParts.id, part: String(inParts.count++) },
    }),
    commitBatch3: () => ({
      headers: { drawing_id: drawing },
      body: {
        drawingRevision: size(1000),
        data: (batch() as { payload: unknown }[]).map((item) => ({ ...item, payload: JSON.stringify(item.payload) })),
      },
    }),
    batchesAfter: () => ({ path: { id: drawing }, query: { after: Math.max(0, revision - size(1000)) } }),
    nextIds: () => ({ body: { drawingId: drawing, num: size(1_000_000) } }),
    projectNextIds: () => ({ body: { projectId: project, num: size(1_000_000) } }),
    lockNotice: () => ({ query: { drawingId: drawing }, body: [{ action: 'lock', payload: 'x'.repeat(size(500)) }] }),
    referenceNotice: () => ({
      headers: { 'document-id': drawing },
      body: Array(size(pick([100, 400_000]))).fill(pick<unknown>([0, { payload: { sourceDrawingId: shared } }])),
    }),
    createLayer: () => ({ path: { id: drawing }, body: { name: `L${size(1000)}`, more: 'x'.repeat(size(60_000)) } }),
    setAccess: () => ({
      path: { id: drawing },
      body: { isPublic: chance(0.5), members: Array(size(1000)).fill({ account: 'owner', right: 'read' }) },
    }),
    createDrawing: () => ({ body: { ...named(), more: odd(900_000) } }),
    addDrawing: () => ({ body: { ...named(), project_id: project, customedProps: odd(900_000) } }),
    copyDrawing: () => ({ body: { ...named(), drawingId: drawings(), projectId: project } }),
    createVersion: () => ({ path: { id: drawings() }, body: named() }),
    restoreVersion: () => ({ path: { id: drawing, version: from('createVersion') }, body: {} }),
    saveAsVersion: () => ({ path: { id: drawing, version: from('createVersion') }, body: named() }),
    deleteVersion: () => ({ path: { id: drawing, version: from('createVersion') } }),
    setDrawingStatus: () => ({ path: { id: drawings() }, body: 'loaded' }),
    drawingAttr: () => ({ path: { id: drawings(), name: pick(['systemVariable', 'more']) } }),
    saveSymbols: () => ({
      body: listOf(size(30), () => ({ id: `s:1:${guid()}`, more: 'x'.repeat(size(400_000)) })),
    }),
    symbols: () => ({ body: { ids: everything.slice(-50) } }),
    projects: () => ({ query: { 'ids[]': project } }),
    createComment: () => ({ body: { drawingId: drawings(), content: items() } }),
    comments: () => ({ path: { id: drawings() }, query: { page_size: 500, page_no: 1, review_type: 1 } }),
    createReply: () => ({ body: { reviewId: from('createComment'), message: items() } }),
    uploadFile: () => ({ body: file('x'.repeat(size(MB))) }),
    setSignature: () => ({ query: { file_id: from('uploadFile') } }),
    readReply: () => ({ path: { id: from('createReply') } }),
    deleteReply: () => ({ path: { id: from('createReply'), sessionId: 'odd' } }),
    addUserSetting: () => ({ body: { type: `${below(200)}`, settingInfo: 'x'.repeat(size(MB)) } }),
    updateUserSetting: () => ({
      path: { id: from('addUserSetting') },
      body: { settingInfo: 'x'.repeat(size(MB)) },
    }),
    setDuctSetting: () => ({ body: { ductSetting: JSON.stringify(odd(MB)) } }),
    toleranceRows: () => ({ path: { id: from('saveToleranceTemplate') } }),
    deleteComment: () => ({ path: { id: from('createComment'), sessionId: 'odd' } }),
    deleteReferenceObject: () => ({ path: { id: model, record: from('addReferenceObject') } }),
    deleteCoordinateSystem: () => ({ path: { id: model, record: from('addCoordinateSystem') } }),
    setToolbars: () => ({ body: { left: items(), right: items(), top: items() } }),
    setThumbnail: () => ({
      path: { id: drawings() },
      query: { revision: 1 },
      body: file(png(640, pick([480, 60_000])), 'x'.repeat(size(900_000))),
    }),
    importStamp: () => ({ body: withFields(file('<svg>', 'x'.repeat(size(10 * MB))), named()) }),
    renameStamp: () => ({ query: { stamp_id: from('importStamp'), text: guid() } }),
    deleteStamp: () => ({ query: { stamp_ids: from('importStamp') } }),
    createPlotStyle: () => ({ body: withFields(new FormData(), { data: { ...named(), plot_data: penTable() } }) }),
    updatePlotStyle: () => ({ path: { id: from('createPlotStyle') }, body: { plot_data: penTable() } }),
    layerStandard: () => ({ path: { id: from('layerStandards') } }),
    copyLayerStandard: () => ({ body: { ...named(), source: from('layerStandards', 'copyLayerStandard') } }),
    updateLayerStandard: () => ({
      path: { id: from('copyLayerStandard') },
      body: { items: Array(size(2000)).fill({ name: 'x'.repeat(size(200)) }) },
    }),
    saveToleranceTemplate: () => ({
      body: Array(size(1000)).fill({ templateName: 'x', type: pick([{ toString: 1 }, 'x'.repeat(200)]) }),
    }),
    addKeySymbolLevels: () => ({ body: listOf(size(1000), named) }),
    renameKeySymbolLevels: () => ({
      body: listOf(size(20), () => ({ id: from('addKeySymbolLevels'), name: guid() })),
    }),
    deleteKeySymbolLevels: () => ({ body: listOf(size(5), () => from('addKeySymbolLevels')) }),
    addKeySymbol: () => ({
      body: { symbolLevelId: from('addKeySymbolLevels'), symbolType: 'text', symbolJson: 'x'.repeat(size(8 * MB)) },
    }),
    keySymbols: () => ({ query: { symbolLevelId: from('addKeySymbol', 'addKeySymbolLevels') } }),
    deleteKeySymbols: () => ({ body: listOf(size(1000), () => from('addKeySymbol')) }),
    exportExcelByRule: () => ({ body: sheetSettings() }),
    updateExcel: () => ({ body: withFields(file(workbook), { content: sheetSettings() }) }),
    addSizeTemplate: () => ({ body: template() }),
    updateSizeTemplate: () => ({ body: { id: from('addSizeTemplate'), info: items() } }),
    deleteSizeTemplate: () => ({ path: { id: from('addSizeTemplate') } }),
    templateColumns: () => ({
      path: { id: from('addSizeTemplate') },
      query: { sheet: pick(['a', 'b']), row: size(100_000) },
    }),
    startCheckChat: () => ({ body: { message: 'x'.repeat(size(12_000)) } }),
    checkChatMessages: () => ({ query: { conversation_id: guid(), chat_id: guid() } }),
    modelTile: () => ({ path: { id: tiled, name: pick([TILE_SET, from('modelTile')]) } }),
    modelArchive: () => ({ path: { id: tiled, name: 'measures' } }),
    changeReferenceObject: () => ({
      path: { id: model, record: from('addReferenceObject') },
      body: { ...named(), more: odd(60_000) },
    }),
    changeCoordinateSystem: () => ({
      path: { id: model, record: from('addCoordinateSystem') },
      body: { ...named(), applied: true, more: odd(60_000) },
    }),
    libraryFolders: () => ({
      path: { library: pick(Object.values(libraries)).folder },
      query: { isStd: String(chance(0.3)), userId: 'x' },
    }),
    frames: () => ({ query: { is_standard: String(chance(0.5)), page_size: size(1000) } }),
    frame: () => ({ path: { id: from('frames') } }),
    addReferenceObject: () => ({ path: { id: model }, body: { ...named(), more: odd(60_000) } }),
    addCoordinateSystem: () => ({ path: { id: model }, body: { ...named(), applied: true, more: odd(60_000) } }),
    addFavorite: () => ({ body: { type: `${below(3)}`, componentId: from('addToLibrary', 'frames') } }),
    addToLibrary: () => {
      const above = { ...named(), ...(chance(0.7) && { parent: from('addToLibrary') }), userId: 'x' }
      return {
        path: { place: pick(['primitive', 'primitiveFolder', 'havc', 'havc-folder']) },
        body: { ...above, nestedEntities: [], more: odd(900_000) },
      }
    },
  }

  // ----- asking -----

  /** What an endpoint has taken before. */
  const taken = new Map<Target, Question[]>()

  function questionFor(target: Target): Question {
    const { name, endpoint } = target
    if (useful[name] && chance(0.6)) return useful[name]()
    const limit = chance(0.1) ? (endpoint.maxBody ?? MB) * 0.9 : 5000
    const before = taken.get(target)
    if (before?.length && chance(0.5)) {
      // Once more, with one thing that is odd.
      const question = { ...pick(before) }
      const { body } = question
      if (Array.isArray(body)) question.body = [...body, odd(limit)]
      else if (typeof body === 'object' && body && !(body instanceof FormData))
        question.body = { ...body, [pick(Object.keys(body)) ?? 'x']: odd(limit) }
      return question
    }
    const ofDrawing = endpoint.kind === 'project' ? () => project : endpoint.kind === 'model' ? () => model : drawings
    const [part, place] = endpoint.drawing?.split('.') ?? []
    const path = Object.fromEntries(
      [...endpoint.path.matchAll(/:(\w+)/g)].map(([, name]) => [
        name,
        part === 'path' && place === name ? ofDrawing() : pick(knownIn(target)),
      ]),
    )
    const query = Object.fromEntries(
      Object.entries(recordOf(target, 100))
        .slice(0, 20)
        .map(([field, value]) => [
          field,
          typeof value === 'string' ? value : String(JSON.stringify(value)).slice(0, 300),
        ]),
    )
    const headers = {
      'session-id': 'odd',
      ...(part === 'header' && { [place]: encodeURIComponent(ofDrawing()) }),
    }
    const question: Question = {
      path,
      query: { ...(chance(0.7) && query), ...(part === 'query' && { [place]: ofDrawing() }) },
      headers,
    }
    if (endpoint.method === 'GET') return question
    if (part === 'body') question.body = { ...recordOf(target, limit), [place]: ofDrawing() }
    else
      question.body = pick<() => unknown>([
        () => recordOf(target, limit),
        () => recordOf(target, limit),
        () => odd(limit),
        () =>
          withFields(
            file(pick(['{}', '<svg onload="x">', 'PK\x03\x04']), 'x'.repeat(size(limit))),
            recordOf(target, 1000),
          ),
        () => listOf(size(100), () => recordOf(target, limit / 100)),
      ])()
    return question
  }

  const fault = (text: string) => {
    if (report.faults.length < 50) report.faults.push(text)
  }

  async function ask(target: Target): Promise<void> {
    const { name, endpoint } = target
    const figure = (report.figures[name] ??= { asked: 0, accepted: 0 })
    figure.asked += 1
    const question = questionFor(target)
    const isForm = question.body instanceof FormData
    const text = isForm || question.body === undefined ? undefined : JSON.stringify(question.body)
    const about = JSON.stringify({ ...question, body: text?.slice(0, 200) })
    const entry = { name, signs: text?.length ?? 0, from: Date.now(), to: Number.POSITIVE_INFINITY }
    report.asked.push(entry)
    try {
      const answer = await fetch(`${url}/${endpointPath(endpoint, question.path as never, question.query as never)}`, {
        method: endpoint.method,
        headers: {
          authorization: `Bearer ${token}`,
          ...(text !== undefined && { 'content-type': 'application/json' }),
          ...question.headers,
        },
        body: isForm ? (question.body as FormData) : text,
      })
      const isJson = answer.headers.get('content-type')?.startsWith('application/json')
      const bytes = Buffer.from(await answer.arrayBuffer())
      const body = isJson ? JSON.parse(bytes.toString()) : undefined
      if (answer.status === 500) fault(`${name} fails: ${about}`)
      if (answer.ok) {
        figure.accepted += 1
        learn(target, body)
        noteIds(name, body)
        if (name === 'commitPart') revision = body.revision
        if (name === 'exportExcelByRule' && bytes.length < MB) workbook = bytes
        // Others keep what they took.
        if ((text?.length ?? 0) < MB) taken.set(target, [...(taken.get(target) ?? []).slice(-5), question])
      }
      if (!answer.ok) report.refusals[name] = `${answer.status} ${bytes.toString().slice(0, 100)}`
      const missing = body?.fieldErrors?.[0]?.field
      if (typeof missing === 'string') target.fields.add(missing)
    } catch (error) {
      // What is too large is refused while it is still being sent.
      const code = (error as { cause?: { code?: string } }).cause?.code ?? String(error)
      if (!/EPIPE|ECONNRESET|UND_ERR_SOCKET/.test(code)) fault(`${name}: ${code} for ${about}`)
    }
    entry.to = Date.now()
  }

  const end = Date.now() + seconds * 1000
  const most = Number(values.most)
  // Signed out it could ask for nothing more.
  const asked = targets.filter(({ name }) => name !== 'logout')
  const work = async () => {
    while (Date.now() < end && report.asked.length < most) await ask(pick(asked))
  }
  await Promise.all(listOf(AT_ONCE, work))
  return report
}

// ----- everybody else -----

/** Strangers who hang up in the midst of a word, and stop in the midst of a body. */
async function breakOff(url: string, isOver: () => boolean): Promise<void> {
  const { port, hostname } = new URL(url)
  while (!isOver()) {
    const socket = connect(Number(port), hostname)
    socket.on('error', () => undefined)
    const start = `GET /${pick([SOCKET_PATH, 'other'])} HTTP/1.1\r\nhost: x\r\nconnection: upgrade\r\nupgrade: websocket\r\n`
    const origin = chance(0.5) ? 'origin: http://other\r\n' : ''
    const body = 'POST /login HTTP/1.1\r\nhost: x\r\ncontent-type: application/json\r\ncontent-length: 900000\r\n\r\n['
    socket.write(chance(0.7) ? `${start}${origin}\r\n` : body)
    await wait(below(20))
    socket.resetAndDestroy()
  }
}

interface Wait {
  what: string
  from: number
  to: number
  /** Milliseconds without those in which other programs had the processor. */
  time: number
}

/** How long the main threads of some programs had work and no processor, where the system counts it. */
function starved(...programs: (number | undefined)[]): number {
  try {
    const waits = programs.map((pid) =>
      Number(readFileSync(`/proc/${pid}/task/${pid}/schedstat`, 'utf8').split(' ')[1]),
    )
    return waits.reduce((sum, wait) => sum + wait / 1e6, 0)
  } catch {
    return 0
  }
}

/** The colleague, who draws, opens his drawing and looks for another one. */
async function workBeside(server: TestServer, faults: string[], isOver: () => boolean): Promise<Wait[]> {
  const { id, objects } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const change = () => [{ action: 'update' as const, type: TypeEnum.line, payload: { id: objects[0], x1: below(100) } }]
  const work = {
    draws: () => server.commit(id, change()),
    'opens his drawing': () => server.ask(drawingEndpoints.loadDrawing, { path: { id } }),
    'looks for a drawing': () => server.ask(drawingEndpoints.drawings),
  }
  const waits: Wait[] = []
  while (!isOver()) {
    for (const [what, ask] of Object.entries(work)) {
      const [from, before] = [Date.now(), starved(server.pid, process.pid)]
      const { status } = await ask().catch((error) => ({ status: String(error.cause ?? error) }))
      const to = Date.now()
      waits.push({ what, from, to, time: Math.round(to - from - (starved(server.pid, process.pid) - before)) })
      if (status !== 200 && faults.length < 20) faults.push(`the colleague ${what}, and is answered ${status}`)
    }
    await wait(20)
  }
  return waits
}

async function watchMemory(server: TestServer, isOver: () => boolean): Promise<number> {
  let largest = 0
  while (!isOver()) {
    const kilobytes = Number(execFileSync('ps', ['-o', 'rss=', '-p', String(server.pid)]))
    largest = Math.max(largest, kilobytes / 1024)
    await wait(500)
  }
  return Math.round(largest)
}

/** A model of the account's own, which only a form takes. */
async function addModel(url: string, token: string): Promise<string> {
  const headers = { cookie: `velmora-${new URL(url).port}=${token}` }
  const body = new FormData()
  body.set('file', new Blob(['v 0 0 0\nv 1 0 0\nv 0 1 0\nf 1 2 3\n']), 'odd.obj')
  const page = await (await fetch(`${url}/models`, { method: 'POST', headers, body })).text()
  return decodeURIComponent(/model=([^"&]+)/.exec(page)?.[1] ?? '')
}

/** The owner's sample in tiles: nobody can send one. */
function shareTiles({ dataDir, user }: TestServer, member: string): string {
  const services = openServices(dataDir)
  try {
    const { accounts, drawings } = services
    const models = drawings.list(accounts.find(user.account) as User, 'model')
    const { id } = models.find(({ name }) => name === 'Sample hall') as { id: string }
    drawings.shareWith(drawings.find(id) as Holder, accounts.find(member) as User, 'edit')
    return id
  } finally {
    services.close()
  }
}

async function main(): Promise<string[]> {
  // Stands in for whoever knows the building code.
  const checks = createServer((_, answer) => answer.end('{}')).listen(0, '127.0.0.1')
  await once(checks, 'listening')
  process.env.CHECK_SERVICE = `http://127.0.0.1:${(checks.address() as AddressInfo).port}`
  process.env.CHECK_AUTHORIZATION = 'soak'
  const server = await startTestServer({ process: true })
  const faults: string[] = []
  try {
    const { token } = await server.addUser('mallory')
    const { body: drawing } = await server.ask(drawingEndpoints.createDrawing, { token, body: { name: 'Odd' } })
    const shared = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
    await server.ask(drawingEndpoints.setAccess, {
      path: { id: shared.id },
      body: { isPublic: false, members: [{ account: 'mallory', right: 'edit' }] },
    })
    const { url } = server
    const model = await addModel(url, token)
    const start: Start = {
      url,
      token,
      drawing: drawing.id,
      project: String(drawing.project_id),
      model,
      tiled: shareTiles(server, 'mallory'),
      shared: shared.id,
    }

    const sender = fork(fileURLToPath(import.meta.url), process.argv.slice(2), {
      env: { ...process.env, ODD_REQUESTS: JSON.stringify(start) },
    })
    let isOver = false
    const ended = once(sender, 'exit').then(() => {
      isOver = true
    })
    const reported = Promise.race([once(sender, 'message').then(([report]) => report as Report), ended])
    const [report, waits, memory] = await Promise.all([
      reported,
      workBeside(server, faults, () => isOver),
      watchMemory(server, () => isOver),
      breakOff(url, () => isOver),
    ])
    if (!report) return [...faults, 'nobody sent anything odd']

    console.table(report.figures)
    const longest = Math.max(...waits.map(({ time }) => time))
    const { asked, figures, refusals } = report
    console.log(
      `${asked.length} requests; the colleague waited for ${longest} ms at most; the server took ${memory} MB`,
    )
    const never = Object.entries(figures).filter(([, { accepted }]) => !accepted)
    for (const [name] of never) console.log(`${name} never accepted anything, the last time with ${refusals[name]}`)
    for (const { what, from, to, time } of waits) {
      if (time <= LONGEST_WAIT) continue
      const beside = asked.filter((one) => one.from < to && one.to > from)
      const names = beside.map(({ name, signs }) => `${name} (${signs} signs)`).join(', ')
      faults.push(`the colleague ${what} for ${time} ms, beside ${names}`)
    }
    if (memory > MOST_MEMORY) faults.push(`the server takes ${memory} MB`)
    return [...faults, ...report.faults]
  } finally {
    checks.close()
    await server.close()
  }
}

if (process.env.ODD_REQUESTS) {
  const report = await sendOddThings(JSON.parse(process.env.ODD_REQUESTS))
  process.send?.(report, () => process.exit(0))
} else {
  console.log(`Seed ${seed}, ${seconds} seconds`)
  const faults = await main().catch((error) => [String(error?.stack ?? error)])
  if (faults.length) console.error(`Seed ${seed} failed:\n- ${faults.slice(0, 30).join('\n- ')}`)
  process.exit(faults.length ? 1 : 0)
}
