/**
 * Several clients edit one drawing at random while everything goes wrong that can: connections drop, answers come late
 * or never, batches are refused, pages crash, and the server is killed and started again. At the end all clients and
 * the server must hold the same drawing, with every acknowledged change and no refused one, and show each parametric
 * object once, as its parameters are.
 *
 *   npm run soak -- connections --seconds 120 --seed 7 --clients 3
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { parseArgs } from 'node:util'
import { setTimeout as wait } from 'node:timers/promises'
import { isId, matchCid } from '#common/ids.ts'
import { setNotifier } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DrawingBatch } from '#common/protocol/records.ts'
import { memoryStore } from '#common/page/storage.ts'
import { BUILD_ANEW } from '#database/commit/records/renewal.ts'
import { CommitRefused } from '#database/commit/sending/queue.ts'
import { sendLeftBatches } from '#database/commit/sending/unsent.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { sameData } from '#database/core/objects/record.ts'
import tables from '#database/core/feature.ts'
import annotations from '#database/entities/annotation/feature.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import blocks from '#database/entities/block/feature.ts'
import layouts from '#database/entities/layout/feature.ts'
import lines from '#database/entities/line/feature.ts'
import { contentOf, type HeadlessClient, openHeadless } from '#testing/headlessClient.ts'
import { DbRack, racks } from '#testing/rack.ts'
import { randoms } from '#testing/randoms.ts'
import { startTestServer } from '#testing/server.ts'

/**
 * `parseArgs` hands over text, so the values are turned into numbers where they are used. An
 * option that isn't listed here makes it throw.
 */
const { values } = parseArgs({
  options: {
    seconds: { type: 'string', default: '90' },
    seed: { type: 'string' },
    clients: { type: 'string', default: '3' },
    port: { type: 'string', default: '0' },
  },
})
const seconds = Number(values.seconds)
/**
 * Printed at the beginning and at the end, so that the same random sequence can be asked for
 * again. What the pages do with it still depends on the timing of the network and the server.
 */
const seed = Number(values.seed ?? Math.floor(Math.random() * 1e6))

/**
 * The seed may be 0, in which case the generator starts with 1.
 */
const random = randoms(seed + 1)
const chance = (share: number) => random() < share
const below = (limit: number) => Math.floor(random() * limit)
/**
 * Gives undefined for an empty list. `make` relies on that when there is no block to choose yet.
 */
const pick = <T>(list: readonly T[]): T => list[below(list.length)]

const figures: Record<string, number> = {}
const count = (name: string, by = 1) => {
  figures[name] = (figures[name] ?? 0) + by
}

/**
 * The pages and the client that reads the result at the end get the same list, so that they are
 * compared on equal terms.
 */
const features = [tables, lines, annotations, blocks, layouts, racks]

const server = await startTestServer({ process: true, port: Number(values.port) })
const { id: drawingId } = await server.newDrawing()
const end = Date.now() + seconds * 1000
/**
 * While this is false `falsify` may spoil any request. `run` sets it once the editing is over.
 */
let calm = false

/** Every change and its step carry a number of their own, so that the server's log tells what became of them. */
let stamp = 0
/**
 * Only a refusal with a status other than 500 counts as refused. Other failures are unknown, since
 * the batch may have been stored before the answer went wrong, and `checkLog` demands nothing of
 * them.
 */
type Outcome = 'open' | 'acknowledged' | 'refused' | 'unknown'
const outcomes = new Map<number, Outcome>()
/** The changes that made objects. Updates may be left out, when somebody has deleted their object. */
const creations = new Set<number>()
/** Those that build on nothing else: they outlive their page, whatever became of earlier steps. */
const drawn = new Set<number>()

/** What became of the batches of pages that crashed is known to the network alone. */
const refused = new Set<number>()

/**
 * Looks at the answer as the client gets it. Only a 422 is taken as final here; an error that is
 * thrown goes straight on to the client and marks nothing.
 */
const badFetch: typeof fetch = async (input, init) => {
  const isBatch = String(input).includes('sync/batch')
  const answer = await falsify(isBatch, input, init)
  if (isBatch && answer.status === 422)
    for (const { payload } of JSON.parse(String(init?.body))) if (payload.mark) refused.add(payload.mark)
  return answer
}

/** A network that loses, delays and falsifies. */
async function falsify(isBatch: boolean, input: string | URL | Request, init?: RequestInit): Promise<Response> {
  if (calm) return fetch(input, init)
  if (chance(0.05)) {
    count('requests lost')
    // Lost on the way there, so the server knows nothing of it. The same error after the real
    // request means that the server has done the work, and a client that sends again must not have
    // its change stored twice.
    throw new TypeError('fetch failed')
  }
  // Nobody renews what a server refuses for no reason.
  if (isBatch && new Headers(init?.headers).get('command-name') !== BUILD_ANEW && chance(0.04)) {
    count('batches that the server refuses')
    const items = JSON.parse(String(init?.body))
    // An update of an object number far beyond what a run reaches. It goes at the end of the
    // client's own items, so that these are refused with it.
    const never = { action: 'update', type: 4, payload: { id: `4:${drawingId.slice(2)}:999999999` } }
    return fetch(input, { ...init, body: JSON.stringify([...items, never]) })
  }
  if (chance(0.03)) {
    count('errors without reaching the server')
    // Looks to the client just like the 500 further down, which replaces a real answer. One batch
    // was not stored and the other may have been.
    return new Response('', { status: 500 })
  }
  const answer = await fetch(input, init)
  if (chance(0.1)) {
    count('late answers')
    // Up to 799 milliseconds, long enough for other requests and for news from colleagues to
    // overtake the answer.
    await wait(below(800))
  }
  if (chance(0.05)) {
    count('answers lost')
    throw new TypeError('fetch failed')
  }
  if (chance(0.02)) {
    count('answers turned into errors')
    return new Response('', { status: 500 })
  }
  return answer
}

interface Page {
  name: string
  client: HeadlessClient
  /** What a view would show. */
  shown: Map<DbEntity, ObjectAttrs>
  /**
   * Passed on to the next page when this one crashes, which is how unfinished steps survive.
   */
  store: ReturnType<typeof memoryStore>
  /** Completes when what an earlier page left is seen to. */
  left: Promise<unknown>
}

function watch(client: HeadlessClient): Map<DbEntity, ObjectAttrs> {
  const shown = new Map(client.drawing.entities().map((e) => [e, e.attrs]))
  const { events } = client.drawing
  const show = (entities: DbEntity | DbEntity[]) => {
    // Events also tell of entities in blocks and on sheets. These are left out, because `compare`
    // sets the map against the entities of the drawing itself.
    for (const entity of [entities].flat()) if (entity.parent === client.drawing) shown.set(entity, entity.attrs)
  }
  events.onAddEntity.addEventListener(show)
  events.onUpdateEntity.addEventListener(show)
  events.onDestroyEntity.addEventListener((entities) => {
    for (const entity of entities) shown.delete(entity)
  })
  return shown
}

/**
 * Goes on until a page opens, as the server may be down at the moment or the network may spoil the
 * loading.
 */
async function openPage(name: string, store = memoryStore()): Promise<Page> {
  for (;;) {
    try {
      const client = await openHeadless({
        url: server.url,
        token: server.token,
        drawingId,
        store,
        features,
        fetch: badFetch,
      })
      client.queue.outOfStep.addEventListener(() => count('drawings out of step'))
      const left = (await store.keys()).length
      count('steps left by crashed pages', left)
      const review = async (steps: { batchId: string }[]) => {
        count('steps shown to the user', steps.length)
        // Decides by lot in place of the user: each step is as likely as not to be among the ids
        // returned.
        return new Set(steps.filter(() => chance(0.5)).map((s) => s.batchId))
      }
      // Kept as a promise that completes even after a failure, so that the page can be edited at
      // once and `comeToRest` can still wait for it.
      const sent = sendLeftBatches(client.queue, { store, account: '', review }).catch(() => undefined)
      // There is no `await` between the sending and `watch`, so no event can slip in unseen
      // between them.
      return { name, client, shown: watch(client), store, left: sent }
    } catch {
      await wait(200)
    }
  }
}

/** Commits without waiting, as commands do. */
function commit(page: Page, name: string, fill: (t: ReturnType<HeadlessClient['transaction']>, mark: number) => void) {
  // Taken before anything is filled in, so numbers may be missing in the log without anything
  // being wrong. They start at 1.
  const mark = ++stamp
  const t = page.client.transaction()
  fill(t, mark)
  // A change of parameters ends here when there is no rack yet. It leaves no outcome behind.
  if (!t.createItems.size && !t.updateItems.size && !t.destroyItems.size) return
  count('commits')
  // What is drawn on a sheet goes with it when a colleague has deleted that.
  const { id } = page.client.drawing
  // Objects with another parent are left out, so `checkLog` doesn't ask for a line on a sheet or
  // for what is inside a new block.
  if ([...t.createItems.values()].some(({ attrs }) => attrs.mark === mark && attrs.parent_id === id))
    creations.add(mark)
  if (name === 'line') drawn.add(mark)
  // Stays open if the page closes before the commit settles. `checkLog` treats such changes apart.
  outcomes.set(mark, 'open')
  // The mark goes into the command's name too, as in `erase 12`. So the log can be checked for
  // steps that write no mark on any object.
  t.commit(`${name} ${mark}`, undefined, undefined, true).then(
    () => {
      count('acknowledged')
      outcomes.set(mark, 'acknowledged')
    },
    (error) => {
      count('taken back')
      // A 500 can be the network's invention after the batch was stored, so it proves nothing.
      const isSure = error instanceof CommitRefused && error.status !== 500
      outcomes.set(mark, isSure ? 'refused' : 'unknown')
    },
  )
}

function act(page: Page): void {
  const { drawing } = page.client
  const entities = drawing.entities() as DbEntity[]
  // Makes one to `most` picks and drops repetitions. For an empty list the length is 0 and nothing
  // is picked, which matters for racks, as there may be none.
  const some = (most: number, from = entities) => [
    ...new Set(Array.from({ length: from.length && 1 + below(most) }, () => pick(from))),
  ]
  const draw = (most: number) =>
    commit(page, 'line', (t, mark) => {
      const layer = chance(0.1) ? t.newLayer({ name: `L${mark}` }) : undefined
      // The limit is drawn again before each line, so `draw(3)` gives one to three lines, and
      // `draw(400)` mostly ends after some dozens.
      for (let i = 0; i <= below(most); i++) {
        const [x1, y1] = [below(1000), below(1000)]
        t.newEntity(ObjectNameEnum.Line, { x1, y1, x2: x1 + 5, y2: y1, mark, ...(layer ? { layerId: layer.cid } : {}) })
      }
    })
  const plain = entities.filter(({ typeName, id }) => typeName === ObjectNameEnum.Line && isId(id))
  const kind = entities.length < 5 ? 0 : random()
  // Runs `work` first and then adds the mark to the attributes it left, so that the change and its
  // mark go out in one update. An entity that can't be moved gets the mark alone.
  const change = (name: string, list: DbEntity[], work: (entity: DbEntity) => void) =>
    commit(page, name, (t, mark) => {
      for (const entity of list) {
        work(entity)
        entity.replaceAttrs({ ...entity.attrs, mark })
        t.updateEntity(entity)
      }
    })
  // Each number is the upper end of a share: 0.2 for a few lines, 0.02 for many, 0.14 for `make`,
  // 0.14 for moves. While there are 150 plain lines or fewer, the 0.03 of `move all` goes to
  // erasing.
  if (kind < 0.2) draw(3)
  else if (kind < 0.22) draw(400)
  else if (kind < 0.36) make(page)
  else if (kind < 0.5) change('move', some(4), (entity) => entity.translate?.({ x: below(20), y: below(20) }))
  else if (kind < 0.57)
    change('colour', some(4), (entity) => entity.replaceAttrs({ ...entity.attrs, color: `${below(9)}` }))
  else if (kind < 0.66)
    change(
      'parameter',
      some(
        2,
        entities.filter((entity) => entity instanceof DbRack),
      ),
      (rack) =>
        (rack as DbRack).updateCustomedProps((props) => {
          // Widths are 10 to 200 in steps of ten, shelves one to five. Only one of the two changes
          // at a time, so colleagues may change different parameters of the same rack.
          if (chance(0.5)) props.width = 10 * (1 + below(20))
          else props.shelves = 1 + below(5)
        }),
    )
  else if (kind < 0.69 && plain.length > 150) {
    count('everything moved')
    commit(page, 'move all', (t) => {
      const offset = { x: below(20), y: below(20) }
      // Only lines with an id from the server are moved, as `plain` holds no others.
      for (const line of plain) t.moveEntity(line, offset)
    })
  } else if (kind < 0.78)
    commit(page, 'erase', (t) => {
      for (const entity of some(entities.length > 300 ? 60 : 3)) t.destroyEntity(entity)
      // One erasing in ten takes a whole sheet as well, while others may just be drawing on it.
      if (chance(0.1) && drawing.layouts.length) t.destroyEntity(pick(drawing.layouts))
    })
  else if (kind < 0.84)
    commit(page, 'group', (t, mark) => void t.newGroup({ ids: some(4).map((line) => line.selId), name: '', mark }))
  else {
    const isUndo = kind < 0.94
    count(isUndo ? 'undo' : 'redo')
    const step = isUndo ? page.client.undo() : page.client.redo()
    step.catch(() => count('undo or redo refused'))
  }
}

/** Parametric objects, texts, blocks with their references, and sheets with something on them. */
function make(page: Page): void {
  const { drawing } = page.client
  const position = { x: below(1000), y: below(1000) }
  const line = { typeName: ObjectNameEnum.Line, x1: 0, y1: 0, x2: 10, y2: 0 }
  // Blocks marked as anonymous are passed over, so that references are made only to those with a
  // name of their own.
  const named = (drawing.extracts as DbExtract[]).filter(({ attrs }) => !attrs.anonymous)
  const kind = random()
  if (kind < 0.4) commit(page, 'rack', (t, mark) => void t.newEntity(DbRack.typeName, { position, mark }))
  else if (kind < 0.6)
    commit(
      page,
      'text',
      (t, mark) => void t.newEntity(ObjectNameEnum.Annotation, { position, format: `${mark}`, mark }),
    )
  else if (kind < 0.8)
    commit(page, 'block', (t, mark) => {
      let block = pick(named)
      // An existing block is used again in seven of ten cases, so that several references share
      // one definition.
      if (!block || chance(0.3)) {
        block = t.newExtractByModel(drawing.createExtract<DbExtract>({ name: `B${mark}`, nestedEntities: [line] }))
        drawing.addExtract(block)
      }
      // The block may have been made in this same transaction, in which case the definition and
      // its first reference go out together.
      t.newEntity(ObjectNameEnum.BlockReference, { extractId: block.selId, position, mark })
    })
  else
    commit(page, 'sheet', (t, mark) => {
      // Mostly takes a sheet that exists. With none there, or in three of ten cases otherwise, a
      // new one is made along with the line on it.
      const sheet = drawing.layouts.length && chance(0.7) ? pick(drawing.layouts) : t.newLayout(`S${mark}`)
      t.newEntity(ObjectNameEnum.Line, { ...line, parent_id: sheet.selId, mark })
    })
}

setNotifier({ tell: (id) => count(`told: ${id}`), ask: async () => undefined })

async function use(pages: Page[], at: number): Promise<void> {
  while (Date.now() < end) {
    await wait(below(200))
    // Read anew in each round, since a crash puts another page in the same place.
    const { name, client, store } = pages[at]
    const crashes = chance(0.01)
    if (crashes || client.drawing.lock) {
      if (crashes) count('pages crashed')
      // Nothing is waited for here, so steps still in the queue are cut off as in a real crash.
      client.close()
      pages[at] = await openPage(name, store)
    } else if (chance(0.01)) {
      count('connections dropped')
      // Closes the socket alone. The client lives on, with its queue and what it holds.
      client.sockets.get('coedit')?.socket?.close()
    } else act(pages[at])
  }
}

async function cutPower(): Promise<void> {
  // With five seconds or less to go no further cut begins. Otherwise the server runs for 4 to 10
  // seconds and is then away for up to 1.5.
  while (Date.now() + 5000 < end) {
    await wait(4000 + below(6000))
    count('server killed')
    await server.kill()
    await wait(below(1500))
    await server.restart()
  }
}

/** Whether every client has sent and received all there is, within a minute. */
async function comeToRest(pages: Page[]): Promise<boolean> {
  const limit = Date.now() + 60_000
  const settled = async () => {
    for (const { client } of pages) client.queue.wake()
    // Comes before the wait for the queues, because steps that an earlier page left may still be
    // on their way into them.
    await Promise.all(pages.map((page) => page.left))
    await Promise.all(pages.map(({ client }) => client.queue.whenEmpty()))
    const { body: list } = await server.ask(drawingEndpoints.drawings)
    const revision = list.find((d) => d.id === drawingId)?.revision
    // An empty queue only shows that a client's own steps are done. The equal revision shows that
    // it has received those of the others.
    return pages.every(({ client }) => client.drawing.revision === revision && client.queue.isEmpty)
  }
  while (Date.now() < limit) {
    // Gives up a try that hangs for 20 seconds and starts another. As the limit is checked between
    // tries only, the last may go beyond the minute.
    if (await Promise.race([settled(), wait(20_000, false)])) return true
    await wait(200)
  }
  return false
}

/** What the server's log says of some objects. */
function tellHistory(ids: string[], sessionId: string): void {
  // The log is declared further down, which works because this is called only after `run` has
  // begun. Ids are looked for with their quotation marks, so that one isn't found inside a longer
  // one.
  for (const batch of log)
    for (const { action, payload } of batch.content)
      if (ids.some((id) => payload.includes(`"${id}"`)))
        console.log(
          batch.revision,
          batch.sessionId === sessionId ? 'own' : batch.sessionId.slice(0, 4),
          batch.commandName,
          action,
          payload,
        )
}

/** What belongs to a sheet or block that is gone, or that doesn't list it. */
function astray({ drawing }: HeadlessClient): DbEntity[] {
  // Gathers what the drawing, its sheets and its blocks list as their own, to hold it against what
  // the objects say of their parent.
  const listed = new Set(
    [drawing, ...drawing.layouts, ...(drawing.extracts as DbExtract[])].flatMap((owner) => owner.entities()),
  )
  const isAstray = (object: unknown): object is DbEntity => {
    if (!(object instanceof DbEntity) || object.isDestroyed()) return false
    const { parent } = object
    // An object whose parent is itself an entity needs only that parent to exist. The list is
    // asked for the others, whose parent is the drawing, a sheet or a block.
    return !parent || parent.isDestroyed() || (!(parent instanceof DbEntity) && !listed.has(object))
  }
  // Goes through the data store and not through the owners, since an object that no owner lists
  // couldn't be found that way.
  return [...drawing.dataStore.objects()].filter(isAstray)
}

/** What a client holds, shows and finds, against what a new page gets from the server. */
function compare({ name, client, shown }: Page, truth: Map<string, ObjectAttrs>): string[] {
  const faults: string[] = []
  const { drawing } = client
  const content = contentOf(drawing)
  const different = [...new Set([...truth.keys(), ...content.keys()])].filter(
    (id) => !sameData(truth.get(id), content.get(id)),
  )
  if (different.length) {
    const [id] = different
    faults.push(`${name} differs from the server in ${different.length} objects, such as ${id}`)
    console.log('server', truth.get(id), '\nclient', content.get(id), outcomes.get(content.get(id)?.mark))
    // Follows the object and its owner on either side, for the owner's deletion may explain the
    // difference. The drawing itself is left out, as it would bring up too much of the log.
    const names = [id, content.get(id)?.parent_id, truth.get(id)?.parent_id].filter((one) => one && one !== drawing.id)
    tellHistory(names as string[], client.queue.sessionId)
  }
  const entities = drawing.entities()
  if (new Set(entities.map((e) => e.id)).size !== entities.length) faults.push(`${name} holds an object twice`)
  // Compares what can be seen of an entity. A difference in the mark alone doesn't make it stale.
  const look = ({ x1, y1, x2, y2, color, position, customedProps }: ObjectAttrs = {}) => [
    x1,
    y1,
    x2,
    y2,
    color,
    position,
    customedProps,
  ]
  const stale = entities.filter((e) => !sameData(look(shown.get(e)), look(e.attrs)))
  // An entity that was erased but is still shown isn't in `entities`, so only the sizes give it
  // away.
  if (stale.length || shown.size !== entities.length)
    faults.push(`${name} shows ${shown.size} entities of ${entities.length}, ${stale.length} as they were`)
  if (stale.length) {
    console.log('shown', shown.get(stale[0]), '\nthere', stale[0].attrs)
    tellHistory([stale[0].id as string], client.queue.sessionId)
  }
  // Asks each rack itself whether what it shows fits its parameters. Equal data on client and
  // server doesn't prove that.
  const torn = entities.filter((entity): entity is DbRack => entity instanceof DbRack && !entity.isWhole)
  if (torn.length) {
    faults.push(`${name} shows ${torn.length} objects not as their parameters are, such as ${torn[0].id}`)
    tellHistory([torn[0].id, torn[0].attrs.extractId] as string[], client.queue.sessionId)
  }
  const lost = astray(client)
  if (lost.length) {
    faults.push(`${name} has ${lost.length} objects on no sheet and in no block, such as ${lost[0].id}`)
    tellHistory([lost[0].id, lost[0].parentId] as string[], client.queue.sessionId)
  }
  // Tests the search against the plain list, with a box far larger than the area drawn in.
  const found = drawing.searchEntities({ minX: -1e9, minY: -1e9, maxX: 1e9, maxY: 1e9 }).length
  if (found !== entities.length) faults.push(`${name} finds ${found} entities of ${entities.length}`)
  return faults
}

/** The server forgets its oldest batches, so its log is read while it grows. */
const log: DrawingBatch[] = []
async function readLog(): Promise<void> {
  // Goes on after the last revision read, so after revision 40 it asks for what follows 40, and at
  // first for everything after 0.
  const query = { after: log.at(-1)?.revision ?? 0 }
  const { status, body } = await server.ask(batchEndpoints.batchesAfter, { path: { id: drawingId }, query })
  // Without these batches the log would have a gap. `followLog` tries again later, but in
  // `checkLog` the error ends the run as a fault.
  if (status !== 200) throw new Error(`The log of the server can't be read on after revision ${query.after}`)
  log.push(...body)
}
/**
 * Waits for each reading before the next. Two at once would append the same batches twice, and
 * `checkLog` would report them as stored twice.
 */
async function followLog(): Promise<void> {
  while (Date.now() < end) {
    await wait(2000)
    // It may have been killed just now.
    await readLog().catch(() => undefined)
  }
}

/** The log tells which changes were stored, and how often. */
async function checkLog(): Promise<string[]> {
  await readLog()
  const stored = new Map<number, number>()
  for (const { commandName } of log) {
    // `move all 7` gives 7. A name that starts with `undo-` or `redo-`, or has no number at its
    // end, gives NaN and is passed over, so that taking back a step doesn't count as storing it
    // again.
    const mark = Number(/^(?!undo-|redo-).* (\d+)$/.exec(commandName)?.[1])
    if (mark) stored.set(mark, (stored.get(mark) ?? 0) + 1)
  }
  count('revisions', log.length)
  const faults = [...stored].filter(([, times]) => times > 1).map(([mark]) => `the change ${mark} is stored twice`)
  for (const [mark, outcome] of outcomes) {
    if (outcome === 'refused' && stored.has(mark)) faults.push(`the refused change ${mark} is stored`)
    if (outcome === 'acknowledged' && creations.has(mark) && !stored.has(mark))
      faults.push(`the acknowledged change ${mark} is missing`)
    // Its page crashed before there was an answer.
    if (outcome === 'open' && drawn.has(mark) && !refused.has(mark) && !stored.has(mark))
      faults.push(`the change ${mark}, left by a page that crashed, is missing`)
  }
  return faults
}

async function run(): Promise<string[]> {
  const names = Array.from({ length: Number(values.clients) }, (_, i) => `page ${i + 1}`)
  const pages = await Promise.all(names.map((name) => openPage(name)))
  // The reading of the log has ended too when this is done, so `checkLog` can read the rest
  // without a second reader.
  await Promise.all([...pages.map((_, at) => use(pages, at)), cutPower(), followLog()])
  // Must come first, or the network would go on losing requests while the clients try to finish.
  calm = true
  const faults = (await comeToRest(pages)) ? [] : ['the clients did not come to rest']
  const fresh = await openHeadless({ url: server.url, token: server.token, drawingId, features, socket: false })
  const truth = contentOf(fresh.drawing)
  count('objects at the end', truth.size)
  for (const [id, attrs] of truth)
    if (matchCid().test(JSON.stringify(attrs))) faults.push(`${id} is stored with a client identifier`)
  // The stored drawing is searched as well, so that a fault in the server's data can be told from
  // one that a page has alone.
  const orphans = astray(fresh)
  if (orphans.length) faults.push(`${orphans.length} objects are stored without their owner, such as ${orphans[0].id}`)
  // Comes before the comparison, because `compare` prints from the log and needs it complete.
  const logFaults = await checkLog()
  return [...faults, ...logFaults, ...pages.flatMap((page) => compare(page, truth))]
}

console.log(`Seed ${seed}, ${values.clients} clients, ${seconds} seconds`)
/**
 * A run that breaks off counts as a fault, and the server is closed in either case.
 */
const faults = await run()
  .catch((error) => [String(error?.stack ?? error)])
  .finally(() => server.close())
console.table(figures)
if (faults.length) console.error(`Seed ${seed} failed:\n- ${faults.slice(0, 20).join('\n- ')}`)
else console.log(`Seed ${seed}: all clients and the server hold the same drawing`)
// The pages are still open at this point, so the process is ended here, with 1 if anything went
// wrong.
process.exit(faults.length ? 1 : 0)
