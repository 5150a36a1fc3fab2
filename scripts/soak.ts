/**
 * Several clients edit one drawing at random while everything goes wrong that can: connections drop, answers come late
 * or never, batches are refused, pages crash, and the server is killed and started again. At the end all clients and
 * the server must hold the same drawing, with every acknowledged change and no refused one.
 *
 *   npm run soak -- --seconds 120 --seed 7 --clients 3
 */
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { parseArgs } from 'node:util'
import { setTimeout as wait } from 'node:timers/promises'
import { isId, matchCid } from '#common/ids.ts'
import { setNotifier } from '#common/notify.ts'
import { ObjectNameEnum, TypeEnum } from '#common/objectTypes.ts'
import { memoryStore } from '#common/storage.ts'
import { CommitRefused } from '#database/commit/queue.ts'
import { sendLeftBatches } from '#database/commit/unsent.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { sameData } from '#database/core/objects/record.ts'
import { contentOf, type HeadlessClient, openHeadless, type PlainLine } from '#testing/headlessClient.ts'
import { startTestServer } from '#testing/server.ts'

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
 * Without `--seed` a number from 0 to 999999 is drawn. It is printed so that a run can be asked
 * for again, though the timing of the network and the server still differs, and with it which page
 * gets which random number.
 */
const seed = Number(values.seed ?? Math.floor(Math.random() * 1e6))

/**
 * Gives repeatable numbers from 0 up to, but not including, 1. The state stays a 32-bit number:
 * `Math.imul` multiplies within 32 bits, and `>>> 0` makes the result unsigned before it is
 * divided by 2 ** 32.
 */
function randomOf(start: number): () => number {
  let state = start >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let t = state
    t = Math.imul(t ^ (t >>> 15), t | 1)
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61)
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}
/**
 * One sequence serves the pages, the network and the power cuts, so one more call anywhere shifts
 * the choices that come after it.
 */
const random = randomOf(seed)
const chance = (share: number) => random() < share
const below = (limit: number) => Math.floor(random() * limit)
/**
 * An empty list gives undefined, since `below(0)` is 0. `act` keeps clear of that by drawing lines
 * while there are fewer than five.
 */
const pick = <T>(list: readonly T[]): T => list[below(list.length)]

const figures: Record<string, number> = {}
const count = (name: string, by = 1) => {
  figures[name] = (figures[name] ?? 0) + by
}

const server = await startTestServer({ process: true, port: Number(values.port) })
const { id: drawingId } = await server.newDrawing()
/**
 * Counted from when the server runs and the drawing exists, so that a slow start takes nothing
 * from the time for editing.
 */
const end = Date.now() + seconds * 1000
let calm = false

/** Every change carries a number of its own, so that the server's log tells what became of it. */
let stamp = 0
/**
 * A change is open until its commit settles. It is unknown when the commit failed in a way that
 * doesn't tell whether the server stored it, and `checkLog` then demands neither that it is there
 * nor that it is missing.
 */
type Outcome = 'open' | 'acknowledged' | 'refused' | 'unknown'
const outcomes = new Map<number, Outcome>()
/** The changes that made objects. Updates may be left out, when somebody has deleted their object. */
const creations = new Set<number>()
/** Those that build on nothing else: they outlive their page, whatever became of earlier steps. */
const drawn = new Set<number>()

/** What became of the batches of pages that crashed is known to the network alone. */
const refused = new Set<number>()
const serverErrors = new Map<string, number>()
/**
 * Takes a batch as refused after a 422, or after three answers of 500 in a row for the same batch
 * id. Any other answer, or a request that threw and so has no status, sets the count back: 500,
 * 500, lost, 500 leaves it at 1.
 */
function noteAnswer(init: RequestInit | undefined, status?: number): void {
  const id = new Headers(init?.headers).get('batch-id') ?? ''
  const errors = status === 500 ? (serverErrors.get(id) ?? 0) + 1 : 0
  serverErrors.set(id, errors)
  if (errors < 3 && status !== 422) return
  // This is the body as the client wrote it, without the item that `falsify` may have added.
  // Payloads without a mark are skipped.
  for (const { payload } of JSON.parse(String(init?.body))) if (payload.mark) refused.add(payload.mark)
}

const badFetch: typeof fetch = async (input, init) => {
  const isBatch = String(input).includes('sync/batch')
  // The answer is noted after it was falsified, because the client acts on what it sees and not on
  // what the server said.
  const answer = await falsify(isBatch, input, init).catch((error) => {
    if (isBatch) noteAnswer(init)
    throw error
  })
  if (isBatch) noteAnswer(init, answer.status)
  return answer
}

/** A network that loses, delays and falsifies. */
async function falsify(isBatch: boolean, input: string | URL | Request, init?: RequestInit): Promise<Response> {
  if (calm) return fetch(input, init)
  if (chance(0.05)) {
    count('requests lost')
    // Node's own fetch fails with this error when there is no connection. Here the server has not
    // seen the request, while further down the same error comes after it has done the work. The
    // client can't tell the two apart.
    throw new TypeError('fetch failed')
  }
  if (isBatch && chance(0.04)) {
    count('batches that the server refuses')
    const items = JSON.parse(String(init?.body))
    // The run doesn't get near so high an object number, so this update has nothing to change, and
    // the client's own items share the fate of the batch it is added to.
    const never = { action: 'update', type: 4, payload: { id: `4:${drawingId.slice(2)}:999999999` } }
    // The headers stay as they were, so the answer still belongs to the client's batch id.
    return fetch(input, { ...init, body: JSON.stringify([...items, never]) })
  }
  if (chance(0.03)) {
    count('errors without reaching the server')
    return new Response('', { status: 500 })
  }
  const answer = await fetch(input, init)
  if (chance(0.1)) {
    count('late answers')
    await wait(below(800))
  }
  if (chance(0.05)) {
    count('answers lost')
    throw new TypeError('fetch failed')
  }
  if (chance(0.02)) {
    count('answers turned into errors')
    // The server may have stored the batch all the same. That is why `commit` doesn't take a 500
    // for a sure refusal.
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
   * Outlives the client: `use` hands it to the next page of the same name, which finds in it the
   * steps that were not finished.
   */
  store: ReturnType<typeof memoryStore>
}

/**
 * Keeps for each entity the attributes it had when an event last told of it. A change without an
 * event leaves the old ones here, which `compare` then finds.
 */
function watch(client: HeadlessClient): Map<DbEntity, ObjectAttrs> {
  const shown = new Map(client.drawing.entities().map((e) => [e, e.attrs]))
  const { events } = client.drawing
  const show = (entities: DbEntity | DbEntity[]) => {
    for (const entity of [entities].flat()) shown.set(entity, entity.attrs)
  }
  events.onAddEntity.addEventListener(show)
  events.onUpdateEntity.addEventListener(show)
  events.onDestroyEntity.addEventListener((entities) => {
    for (const entity of entities) shown.delete(entity)
  })
  return shown
}

/**
 * Tries until it succeeds, since the server may be down and `badFetch` spoils the requests of
 * opening too.
 */
async function openPage(name: string, store = memoryStore()): Promise<Page> {
  for (;;) {
    try {
      const client = await openHeadless({ url: server.url, token: server.token, drawingId, store, fetch: badFetch })
      client.queue.outOfStep.addEventListener(() => count('drawings out of step'))
      const page: Page = { name, client, shown: watch(client), store }
      const left = (await store.keys()).length
      count('steps left by crashed pages', left)
      const review = async (steps: { batchId: string }[]) => {
        count('steps shown to the user', steps.length)
        // Stands in for the user's decision: each step has an even chance of being among the ids
        // returned.
        return new Set(steps.filter(() => chance(0.5)).map((s) => s.batchId))
      }
      // Not waited for, so the page is already edited while the steps of its predecessor are still
      // on their way. A failure is ignored here; a lost step shows up in `checkLog`.
      void sendLeftBatches(client.queue, { store, account: '', review }).catch(() => undefined)
      return page
    } catch {
      await wait(200)
    }
  }
}

/** Commits without waiting, as commands do. */
function commit(page: Page, name: string, fill: (t: ReturnType<HeadlessClient['transaction']>, mark: number) => void) {
  // Numbers start at 1, so a mark is never falsy. One is used up even if nothing is committed.
  const mark = ++stamp
  const t = page.client.transaction()
  fill(t, mark)
  // Happens for instance when no line that `move all` looks at has an id from the server yet. Such
  // a step gets no outcome.
  if (!t.createItems.size && !t.updateItems.size && !t.destroyItems.size) return
  count('commits')
  // Only new objects that carry this mark count. A move writes its mark on objects that exist
  // already, so it doesn't get in.
  if ([...t.createItems.values()].some((o) => o.attrs.mark === mark)) creations.add(mark)
  if (name === 'line') drawn.add(mark)
  // Set before the commit starts, so that a change whose page closes before an answer is still
  // known as open.
  outcomes.set(mark, 'open')
  t.commit(name, undefined, undefined, true).then(
    () => {
      count('acknowledged')
      outcomes.set(mark, 'acknowledged')
    },
    (error) => {
      count('taken back')
      // A 500 may have been made up on the way back, after the batch was stored, so only a refusal
      // with another status is certain.
      const isSure = error instanceof CommitRefused && error.status !== 500
      outcomes.set(mark, isSure ? 'refused' : 'unknown')
    },
  )
}

function act(page: Page): void {
  const { drawing } = page.client
  const lines = drawing.entities() as PlainLine[]
  // Picks one to `most` times and drops repetitions, so `some(4)` may give a single line even
  // after four picks.
  const some = (most: number) => [...new Set(Array.from({ length: 1 + below(most) }, () => pick(lines)))]
  const draw = (most: number) =>
    commit(page, 'line', (t, mark) => {
      // The new layer is named by its client identifier, as the server hasn't given it an id yet.
      // `run` checks at the end that no such identifier was stored.
      const layer = chance(0.1) ? t.newLayer({ name: `L${mark}` }) : undefined
      // The limit is drawn anew in each round. With `most` 3 the first line is certain, a second
      // follows in two of three cases, a third after that in one of three, and a fourth never.
      // With 400 it mostly ends after some dozens.
      for (let i = 0; i <= below(most); i++) {
        const [x1, y1] = [below(1000), below(1000)]
        t.newEntity(ObjectNameEnum.Line, { x1, y1, x2: x1 + 5, y2: y1, mark, ...(layer ? { layerId: layer.cid } : {}) })
      }
    })
  const kind = lines.length < 5 ? 0 : random()
  // The numbers are upper bounds, so each share is the difference to the one before: 0.35 for a
  // few lines, 0.02 for many, 0.28 for a move. With 150 lines or fewer the share of `move all`
  // falls to erasing.
  if (kind < 0.35) draw(3)
  else if (kind < 0.37) draw(400)
  else if (kind < 0.65)
    commit(page, 'move', (t, mark) => {
      for (const line of some(4)) {
        line.translate({ x: below(20), y: below(20) })
        // The mark replaces that of an earlier change, so an object names the last marked step
        // that touched it.
        line.replaceAttrs({ ...line.attrs, mark } as typeof line.attrs)
        t.updateEntity(line)
      }
    })
  else if (kind < 0.68 && lines.length > 150) {
    count('everything moved')
    commit(page, 'move all', (t) => {
      const offset = { x: below(20), y: below(20) }
      // Lines that have no id from the server yet are left out. No mark is written, so the log
      // check doesn't follow this step.
      for (const line of lines) if (isId(line.id)) t.moveEntity(line, offset)
    })
  } else if (kind < 0.78)
    commit(page, 'erase', (t) => {
      // Above 300 lines up to 60 go at once, which keeps the drawing from growing without end.
      for (const line of some(lines.length > 300 ? 60 : 3)) t.destroyEntity(line)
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

setNotifier({ tell: (id) => count(`told: ${id}`), ask: async () => undefined })

async function use(pages: Page[], at: number): Promise<void> {
  while (Date.now() < end) {
    await wait(below(200))
    const { name, client, store } = pages[at]
    const crashes = chance(0.01)
    // A locked page is opened anew as after a crash, but not counted as one.
    if (crashes || client.drawing.lock) {
      if (crashes) count('pages crashed')
      // Closed without waiting for the queue. What was not acknowledged is left to the store.
      client.close()
      pages[at] = await openPage(name, store)
    } else if (chance(0.01)) {
      count('connections dropped')
      client.sockets.get('coedit')?.socket?.close()
    } else act(pages[at])
  }
}

async function cutPower(): Promise<void> {
  // No round starts in the last five seconds. One that has started is finished even after the end,
  // and `run` waits for it, so the server is up again when the clients come to rest.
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
    await Promise.all(pages.map(({ client }) => client.queue.whenEmpty()))
    const { body: list } = await server.ask(drawingEndpoints.drawings)
    const revision = list.find((d) => d.id === drawingId)?.revision
    // Both are asked again after the waiting, because an empty queue says nothing about what has
    // arrived from the others.
    return pages.every(({ client }) => client.drawing.revision === revision && client.queue.isEmpty)
  }
  while (Date.now() < limit) {
    // A try that hangs is given up after 20 seconds and a new one begins. The limit is looked at
    // only between tries, so the last one may run past it.
    if (await Promise.race([settled(), wait(20_000, false)])) return true
    await wait(200)
  }
  return false
}

/** What a client holds, shows and finds, against what a new page gets from the server. */
function compare({ name, client: { drawing }, shown }: Page, truth: Map<string, ObjectAttrs>): string[] {
  const faults: string[] = []
  const content = contentOf(drawing)
  // Takes the ids of both sides, so that an object missing on either is found too.
  const different = [...new Set([...truth.keys(), ...content.keys()])].filter(
    (id) => !sameData(truth.get(id), content.get(id)),
  )
  if (different.length) {
    const [id] = different
    faults.push(`${name} differs from the server in ${different.length} objects, such as ${id}`)
    console.log('server', truth.get(id), '\nclient', content.get(id), outcomes.get(content.get(id)?.mark))
  }
  const entities = drawing.entities()
  if (new Set(entities.map((e) => e.id)).size !== entities.length) faults.push(`${name} holds an object twice`)
  const place = ({ x1, y1, x2, y2 }: ObjectAttrs = {}) => [x1, y1, x2, y2].join()
  const stale = entities.filter((e) => place(shown.get(e)) !== place(e.attrs)).length
  // The sizes are compared as well, because an erased entity that is still shown isn't among those
  // the drawing holds.
  if (stale || shown.size !== entities.length)
    faults.push(`${name} shows ${shown.size} entities of ${entities.length}, ${stale} as they were`)
  // The box is far larger than the area drawn in, so the search has to find every entity.
  const found = drawing.searchEntities({ minX: -1e9, minY: -1e9, maxX: 1e9, maxY: 1e9 }).length
  if (found !== entities.length) faults.push(`${name} finds ${found} entities of ${entities.length}`)
  return faults
}

/** The server's log tells which changes were stored, and how often. */
async function checkLog(): Promise<string[]> {
  const { status, body: log } = await server.ask(batchEndpoints.batchesAfter, {
    path: { id: drawingId },
    query: { after: 0 },
  })
  if (status !== 200) {
    console.log('The run was too long for the log of the server, which is not looked at')
    return []
  }
  const stored = new Map<number, number>()
  for (const { content, commandName } of log) {
    // Undo brings old numbers back, and so does a group that loses a member.
    if (/^(undo|redo)-/.test(commandName)) continue
    const own = content.filter(({ action, type }) => !(action === 'update' && type === TypeEnum.group))
    // A set, because one batch may hold many lines with the same mark. Only a second batch with
    // that mark raises the count above 1.
    const marks = new Set(own.map(({ payload }) => JSON.parse(payload)?.mark as number | undefined))
    for (const mark of marks) if (mark) stored.set(mark, (stored.get(mark) ?? 0) + 1)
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
  // Editing and power cuts run side by side, and the checks start when the last of them has ended.
  await Promise.all([...pages.map((_, at) => use(pages, at)), cutPower()])
  // Has to come before `comeToRest`: from here on requests pass unharmed, and what was held up can
  // get through.
  calm = true
  const faults = (await comeToRest(pages)) ? [] : ['the clients did not come to rest']
  // Reads the drawing with the ordinary fetch and without a socket, so this client sees what the
  // server has stored and nothing of what the pages hold.
  const fresh = await openHeadless({ url: server.url, token: server.token, drawingId, socket: false })
  const truth = contentOf(fresh.drawing)
  count('objects at the end', truth.size)
  for (const [id, attrs] of truth)
    if (matchCid().test(JSON.stringify(attrs))) faults.push(`${id} is stored with a client identifier`)
  return [...faults, ...pages.flatMap((page) => compare(page, truth)), ...(await checkLog())]
}

console.log(`Seed ${seed}, ${values.clients} clients, ${seconds} seconds`)
/**
 * An exception becomes a fault like the others, so that the figures and the seed are still printed
 * and the server is closed.
 */
const faults = await run()
  .catch((error) => [String(error?.stack ?? error)])
  .finally(() => server.close())
console.table(figures)
if (faults.length) console.error(`Seed ${seed} failed:\n- ${faults.slice(0, 20).join('\n- ')}`)
else console.log(`Seed ${seed}: all clients and the server hold the same drawing`)
// Ends the process explicitly, since the clients of the pages are still open.
process.exit(faults.length ? 1 : 0)
