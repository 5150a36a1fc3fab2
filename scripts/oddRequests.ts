import { buildId, guid } from '#common/ids.ts'
import { MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import { type Endpoint, type Endpoints, endpointPath } from '#common/protocol/endpoints.ts'
import { libraries } from '#common/protocol/library.ts'
import { TILE_SET } from '#common/protocol/tiles.ts'
import { randoms } from '#testing/randoms.ts'

const AT_ONCE = 6
const MB = 1024 * 1024

/** What the account that sends odd things is told. */
export interface Start {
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
export interface Report {
  figures: Record<string, { asked: number; accepted: number }>
  /** How each endpoint has refused the last time. */
  refusals: Record<string, string>
  faults: string[]
  asked: { name: string; signs: number; from: number; to: number }[]
}

export interface Bounds {
  seed: number
  seconds: number
  most: number
}

/** Everything that is left to chance. */
export function diceOf(seed: number) {
  const random = randoms(seed)
  const below = (limit: number) => Math.floor(random(0, limit))
  return {
    below,
    chance: (share: number) => random() < share,
    pick: <T>(list: readonly T[]): T => list[below(list.length)],
    /** As often from 1 to 10 as from 100,000 to a million. */
    size: (limit: number) => Math.max(1, Math.floor(Math.max(1, limit) ** random())),
  }
}

const listOf = <T>(count: number, make: (i: number) => T): T[] => Array.from({ length: count }, (_, i) => make(i))

/** A PNG as far as its width and height. */
function png(width: number, height: number): Buffer {
  const head = Buffer.from('89504e470d0a1a0a0000000d4948445200000000000000000806000000', 'hex')
  head.writeUInt32BE(width, 16)
  head.writeUInt32BE(height, 20)
  return head
}

interface Target {
  name: string
  file: string
  endpoint: Endpoint
  /** Names that may stand in its query or its body. */
  fields: Set<string>
}

function findTargets(): Target[] {
  const modules = import.meta.glob<Record<string, unknown>>('../src/common/protocol/*.ts', { eager: true })
  const sources = import.meta.glob<string>('../src/common/protocol/*.ts', {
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

/** Asks every endpoint for so many seconds, `most` times altogether. */
export async function sendOddThings(start: Start, { seed, seconds, most }: Bounds): Promise<Report> {
  const { url, token, drawing, project, model, tiled, shared } = start
  const { chance, below, pick, size } = diceOf(seed)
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
  // Signed out it could ask for nothing more.
  const asked = targets.filter(({ name }) => name !== 'logout')
  const work = async () => {
    while (Date.now() < end && report.asked.length < most) await ask(pick(asked))
  }
  await Promise.all(listOf(AT_ONCE, work))
  return report
}
