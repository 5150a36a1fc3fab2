/*
 * Runs commit queues against one real test server and checks that what a client shows, what its
 * colleagues show and what a newly opened client loads come out the same. A test makes a drawing
 * of its own, opens one or more clients on it, and drives them through transactions, undo and
 * redo. Lost answers, refusals and delays come from wrapping a client's `CommitServer`, so the
 * code of the queue itself runs unchanged. Crashes are played by closing a client while its store
 * lives on and opening another with the same store. As answers and socket messages arrive in their
 * own time, tests wait for a condition before they compare.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { buildId } from '#common/ids.ts'
import { setNotifier } from '#common/program/notify.ts'
import { isAboutSteps, TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { memoryStore } from '#common/page/storage.ts'
import { eventApiServiceError } from '#database/api/errors.ts'
import tables from '#database/core/feature.ts'
import arcs from '#database/entities/arc/feature.ts'
import layouts from '#database/entities/layout/feature.ts'
import lines from '#database/entities/line/feature.ts'
import cellTables from '#database/entities/table/feature.ts'
import { acceptingServer } from '#testing/acceptingServer.ts'
import {
  contentOf,
  type HeadlessClient,
  type HeadlessOptions,
  openHeadless,
  type PlainLine,
} from '#testing/headlessClient.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import type { BatchRequest, CommitServer } from './server.ts'
import { deferred } from '../records/deferred.ts'
import { type ConflictingStep, sendLeftBatches } from './unsent.ts'

let server: TestServer
/**
 * Clients of the running test. `openClient` adds to it, and the hook after the test closes them,
 * so a test that fails halfway leaves no socket or timer to the next one.
 */
const open: HeadlessClient[] = []
/**
 * What the user would have been told, as pairs of message id and the names of the steps. The
 * notifier set up below keeps writing to this very array, so it is emptied and not replaced.
 */
const told: unknown[] = []
let restoreNotifier: () => void

beforeAll(async () => {
  server = await startTestServer()
  restoreNotifier = setNotifier({ tell: (id, values) => told.push([id, values?.steps]), ask: async () => undefined })
})
afterEach(() => {
  // `splice(0)` empties the list while handing its clients over, so none is closed a second time
  // after the next test.
  for (const client of open.splice(0)) client.close()
  told.length = 0
})
afterAll(async () => {
  restoreNotifier()
  await server.close()
})

/**
 * `options` come last and may therefore replace the url, the token or the drawing. A test that
 * closes its client itself still leaves it in `open`, so closing happens twice there.
 */
async function openClient(drawingId: string, options: Partial<HeadlessOptions> = {}) {
  const made = await openHeadless({ url: server.url, token: server.token, drawingId, ...options })
  open.push(made)
  return made
}

/** A window that the server never answers. */
function openUnheard(drawingId: string, store: HeadlessOptions['store']) {
  // A promise that never settles is neither an answer nor an error, so the queue has nothing to
  // retry or refuse. Identifiers are withheld too: new objects stay unnamed and their batches stay
  // first in the queue and in the store.
  const silence = () => new Promise<never>(() => {})
  const wrap: HeadlessOptions['wrap'] = (inner) => ({ ...inner, commit: silence, nextIds: silence })
  return openClient(drawingId, { store, socket: false, wrap })
}

/**
 * Looks every 10 ms, at most 500 times, so about five seconds. The condition is evaluated once
 * more at the end, which turns a timeout into a failed expectation instead of letting the test go
 * on.
 */
async function until(condition: () => boolean): Promise<void> {
  for (let i = 0; i < 500 && !condition(); i++) await new Promise((resolve) => setTimeout(resolve, 10))
  expect(condition()).toBe(true)
}

/**
 * Compares the text of both contents, so the order of the entries counts as well as their values.
 */
const together = (a: HeadlessClient, b: HeadlessClient) =>
  until(() => JSON.stringify([...contentOf(a.drawing)]) === JSON.stringify([...contentOf(b.drawing)]))

/** A server whose next answers the test decides. */
function steered(decide: (request: BatchRequest, pass: () => ReturnType<CommitServer['commit']>) => unknown) {
  // `decide` stands between queue and server. Calling `pass` lets the request through, and its
  // result may be changed or held back; throwing without `pass` means that the server never sees
  // the batch; throwing after it plays an answer lost on the way.
  return {
    wrap: (inner: CommitServer): CommitServer => ({
      ...inner,
      commit: async (request) => (await decide(request, () => inner.commit(request))) as never,
    }),
  }
}
/**
 * The status is what tells a refusal from a broken connection, for which the tests throw a plain
 * `TypeError`.
 */
const refusal = (status: number) => Object.assign(new Error('No'), { status })

test('what one client commits, undoes and redoes is on the server and at the other', async () => {
  const { id } = await server.newDrawing()
  const [a, b] = [await openClient(id), await openClient(id)]

  const line = await a.line(0, 0, 10, 0)
  expect(line.id).toMatch(/^4:/)
  await together(a, b)
  // The box spans x 4 to 5 and so holds neither end of the line from 0 to 10. Finding it there
  // takes the line's extent at the second client, not just its end points.
  expect(b.drawing.searchEntities({ minX: 4, minY: -1, maxX: 5, maxY: 1 })).toHaveLength(1)

  line.translate({ x: 0, y: 5 })
  const move = a.transaction()
  move.updateEntity(line)
  await move.commit('move')
  await together(a, b)
  expect(b.drawing.entities()[0].attrs).toMatchObject({ y1: 5, y2: 5 })

  const erase = a.transaction()
  erase.destroyEntity(line)
  await erase.commit('erase')
  expect(a.drawing.entities()).toHaveLength(0)

  // Three undos walk back over the deletion, the move and the creation, and the line keeps its
  // identifier throughout. The two redos below repeat only creation and move, so the compared
  // content holds the line at y 5.
  await a.undo()
  expect(a.drawing.entities()[0].attrs).toMatchObject({ id: line.id, y1: 5 })
  await a.undo()
  expect(a.drawing.entities()[0].attrs).toMatchObject({ id: line.id, y1: 0 })
  await a.undo()
  expect(a.drawing.entities()).toHaveLength(0)
  await a.redo()
  await a.redo()
  await together(a, b)
  expect(contentOf((await openClient(id)).drawing)).toEqual(contentOf(a.drawing))
})

// Line number i starts at x1 = i, so the first three stand at 0, 1 and 2. All expected places
// below are sums of these starting points and the moves.
test('many objects are moved without their records, and everybody sees them in their place', async () => {
  const count = 150
  const drawing = await server.newDrawing(
    Array.from({ length: count }, (_, i) => ({ typeName: 'line', x1: i, y1: 0, x2: i, y2: 1 })),
  )
  const [first, second, third] = drawing.objects
  let hold: Promise<unknown> | undefined
  const sizes: number[] = []
  const wrap = steered(async ({ items }, pass) => {
    // Counts the items that carry changes and leaves out those about steps. One item for 150 moved
    // lines shows that the move travelled as one instruction and not as 150 records.
    sizes.push(items.filter(({ type }) => !isAboutSteps(type)).length)
    // `hold` is read anew for each request. While it is undefined the request goes straight on; a
    // promise put there later stalls the ones that follow before the server sees them.
    await hold
    return pass()
  })
  const store = memoryStore()
  const [a, b] = [await openClient(drawing.id, { ...wrap, store }), await openClient(drawing.id)]
  const placeOf = ({ drawing: at }: HeadlessClient, id: string) => (at.getObject(id) as PlainLine | undefined)?.attrs.x1
  const move = (x: number) => {
    const t = a.transaction()
    for (const line of a.drawing.entities()) t.moveEntity(line, { x, y: 0 })
    return t.commit('move')
  }
  await move(1000)
  await move(0.25)
  await together(a, b)
  // The second line started at 1, and 1 + 1000 + 0.25 = 1001.25. The fraction shows that repeated
  // moves add up at the colleague without being rounded.
  expect(placeOf(b, second)).toBe(1001.25)
  expect(sizes).toEqual([1, 1])
  expect(contentOf((await openClient(drawing.id)).drawing)).toEqual(contentOf(a.drawing))

  // What is changed further or deleted in the same step takes no part in the short form.
  const mixed = a.transaction()
  const lines = a.drawing.entities() as PlainLine[]
  // `early` is announced as changed but only moved, `longer` gets a new end after the move, and
  // `gone` is moved and then deleted. Three items are expected: the common move, which covers
  // `early` too, one for `longer` and one for `gone`.
  const [early, longer, gone] = lines.slice(-3)
  mixed.updateEntity(early)
  for (const line of lines) mixed.moveEntity(line, { x: 0, y: 3 })
  longer.replaceAttrs({ ...longer.attrs, y2: 9 })
  mixed.destroyEntity(gone)
  await mixed.commit('mixed')
  await together(a, b)
  expect(sizes.at(-1)).toBe(3)
  expect(b.drawing.getObject(longer.id)?.attrs).toMatchObject({ y1: 3, y2: 9 })
  await a.undo()
  await together(a, b)

  // Somebody else changes and deletes some of them before the next move arrives.
  let go = () => {}
  // The executor runs at once, so `go` is the real resolver before the next statement is reached.
  hold = new Promise<void>((resolve) => {
    go = resolve
  })
  // This move is kept at the gate while the colleague's change goes through, so the server has the
  // deletion and x1 = 7 first. The move must then apply to what it finds: the first line stays
  // deleted, the second comes to 7 + 20 = 27, the third to 2 + 1000 + 0.25 + 20 = 1022.25.
  const moved = move(20)
  const change = b.transaction()
  change.destroyEntity(b.drawing.getObject(first))
  const line = b.drawing.getObject(second) as PlainLine
  line.replaceAttrs({ ...line.attrs, x1: 7 })
  change.updateEntity(line)
  await change.commit('change')
  go()
  await moved
  await together(a, b)
  expect([first, second, third].map((id) => placeOf(a, id))).toEqual([undefined, 27, 1022.25])

  // Everything goes back the same way, and what the other has done to one of them stays.
  await a.undo()
  // Together with the undo before, these take back the moves by 20, 0.25 and 1000; the mixed step
  // was undone earlier. The second line goes from 27 to 7 - 1000.25, since an undo subtracts the
  // move and does not restore the old record, which would wipe out the colleague's 7. The third is
  // back at 2.
  await a.undo()
  await a.undo()
  await together(a, b)
  expect([second, third].map((id) => placeOf(b, id))).toEqual([7 - 1000.25, 2])
  expect(contentOf((await openClient(drawing.id)).drawing)).toEqual(contentOf(a.drawing))

  // The page goes down before the answer is there; the next one must not move them twice.
  await a.redo()
  hold = undefined
  // The server stores this batch, but its sender never learns of it. It shares the store with the
  // page after it, which therefore finds the step there as if it had never been sent.
  const lost = await openClient(drawing.id, {
    store,
    ...steered(async (_request, pass) => {
      await pass()
      return new Promise(() => {})
    }),
  })
  const t = lost.transaction()
  for (const one of lost.drawing.entities()) t.moveEntity(one, { x: 0, y: 3 })
  void t.commit('move')
  // The colleague's revision moving ahead is the sign that the server has stored the batch.
  // Closing earlier could leave a step that was never sent, which is a different case.
  await until(() => b.drawing.revision > lost.drawing.revision)
  lost.close()
  const next = await openClient(drawing.id, { store })
  await sendLeftBatches(next.queue, { store, account: '', review: async () => new Set() })
  await together(next, b)
  // x1 is 2 + 1000 from the one redo. y1 = 3 means that the step was applied once; sent and
  // counted twice it would be 6.
  expect((next.drawing.getObject(third) as PlainLine).attrs).toMatchObject({ x1: 1002, y1: 3, y2: 4 })
  expect(await store.keys()).toEqual([])
})

// The same kind of request goes through three entrances. The first two name their object with an
// identifier fetched beforehand; the third names none and must still be stored.
test('ready requests are stored in either form, and by a transaction', async () => {
  const { id } = await server.newDrawing()
  const a = await openClient(id)
  const [first, second] = await a.api.getBatchNextIds(id, 2)
  const create = (payload: object) => ({
    drawingId: id,
    commandName: 'ready',
    data: [{ action: 'create' as const, type: 'line', payload: JSON.stringify({ parent_id: id, ...payload }) }],
  })
  const lineId = (index: number) => buildId(TypeEnum.line as number, id, index)
  const answers = [
    await a.api.commitTransaction(id, create({ id: lineId(first), x1: 1 })),
    await a.api.nextBatchCommitTransaction(id, create({ id: lineId(second), x1: 2 })),
    await a.transaction().submit(id, create({ x1: 3 })),
  ]
  expect(answers.map(([item]) => [item.type, JSON.parse(item.payload).x1])).toEqual([
    ['line', 1],
    ['line', 2],
    ['line', 3],
  ])
  const stored = (await openClient(id)).drawing
  expect(stored.entities().map((e) => e.attrs.x1)).toEqual([1, 2, 3])
  // The client that sent them has to show these objects as well, though it never drew them through
  // its own transaction.
  await until(() => a.drawing.entities().length === 3)
})

test('a layer of the project is there in its drawings', async () => {
  const { id } = await server.newDrawing()
  const a = await openClient(id)
  const t = a.transaction()
  const layer = t.newLayer({ name: 'Shared', parent_id: a.drawing.project.id })
  // The layer has no identifier from the server yet, so the line refers to it by `selId`. The
  // reference has to be translated before both leave in the same batch.
  t.newEntity('line', { x1: 0, y1: 0, x2: 1, y2: 1, layerId: layer?.selId })
  await t.commit('line')
  const [line] = (await openClient(id)).drawing.entities()
  expect(line.layer?.attrs).toEqual(layer?.attrs)
  expect(line.layer?.name).toBe('Shared')
})

test('an arc comes back from the server as it was drawn', async () => {
  const { id } = await server.newDrawing()
  const a = await openClient(id)
  const t = a.transaction()
  const arc = t.newEntity('arc', { start: { x: 1, y: 0 }, end: { x: 0, y: 1 }, radius: 1, isSweep: false })
  await t.commit('arc')
  expect(arc.attrs.isSweep).toBe(false)
  // A newly opened client knows only what the server stored, so this covers the way there and
  // back, while the line before covers what the answer does to the arc already drawn.
  expect((await openClient(id)).drawing.getObject(arc.id)?.attrs.isSweep).toBe(false)
})

test('a damaged record keeps nobody from the rest of the drawing', async () => {
  const { id } = await server.newDrawing()
  const features = [tables, lines, arcs, cellTables]
  const [a, b] = [await openClient(id, { features }), await openClient(id, { features })]
  const [arc, table, line] = await a.api.getBatchNextIds(id, 3)
  const item = (type: string, index: number, payload: object, action: 'create' | 'update' = 'create') => {
    // `id` comes last, so nothing in the payload can replace it.
    const record = { parent_id: id, ...payload, id: buildId(TypeEnum[type] as number, id, index) }
    return { action, type, payload: JSON.stringify(record) }
  }
  const named = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  const send = async (data: ReturnType<typeof item>[]) => {
    // The revision is taken before sending. Waiting until both clients are beyond it makes sure
    // that they have dealt with the damaged batch before anything is counted.
    const { revision } = b.drawing
    await a.api.nextBatchCommitTransaction(id, { drawingId: id, commandName: '', data })
    await until(() => [a, b].every(({ drawing }) => drawing.revision > revision))
  }
  const broken = { cells: [[null]] }
  // The sound line stands last on purpose: it appears only if the two damaged records before it
  // don't end the work on the batch.
  await send([item('arc', arc, { radius: 1 }), item('table', table, broken), item('line', line, { x1: 0, x2: 1 })])
  // An update for an object that could never be built finds nothing to change, and it must not
  // stop the queue either.
  await send([item('table', table, { ...broken, color: '2' }, 'update')])
  // What isn't even a record keeps nobody from what comes after it.
  const unread = { drawingId: id, commandName: '', operator: '', username: '', sessionId: '', lastUpdate: '' }
  // Exactly the next revision: a lower one would be dropped by `receive`, and a higher one would
  // wait for the gap to be filled. The batch goes straight into one queue, so the server and the
  // other client never have it.
  const revision = b.drawing.revision + 1
  await b.queue.receive({ ...unread, revision, content: [{ action: 'create', type: 4, payload: '{' }] })
  expect(b.drawing.revision).toBe(revision)
  // Both windows, once for each of the two.
  expect(named).toHaveBeenCalledTimes(4)
  for (const { drawing } of [b, await openClient(id, { features })])
    expect(drawing.entities().map((e) => e.typeName)).toEqual(['line'])
  named.mockRestore()
})

test('what a colleague deletes leaves the selection, and dragging it on brings nothing back', async () => {
  const { id } = await server.newDrawing()
  const [a, b] = [await openClient(id), await openClient(id)]
  const line = await a.line(0, 0, 1, 0)
  await together(a, b)
  a.drawing.selectSet.addEntity(line)
  // The line is moved without a commit, as in the middle of a drag, so the colleague's deletion
  // meets an object with changes that nobody else knows of.
  line.translate({ x: 5, y: 5 })
  const erase = b.transaction()
  erase.destroyEntity(b.drawing.getObject(line.id))
  await erase.commit('erase')
  await until(() => a.drawing.revision === b.drawing.revision)
  expect(a.drawing.selectSet.data).toEqual([])

  line.translate({ x: 5, y: 5 })
  const move = a.transaction()
  move.updateEntity(line)
  await move.commit('move')
  // A later step that has nothing to do with the deleted line. It shows that the queue goes on,
  // and it is the one entity expected at the end.
  await a.line(7, 7, 8, 8)
  await together(a, b)
  expect(contentOf(a.drawing)).toEqual(contentOf((await openClient(id)).drawing))
  expect(a.drawing.entities()).toHaveLength(1)
})

test('a refused step takes with it what builds on it and nothing else', async () => {
  const { id } = await server.newDrawing()
  const a = await openClient(
    id,
    steered((request, pass) => {
      if (request.commandName === 'refused') throw refusal(409)
      return pass()
    }),
  )
  const kept = await a.line(0, 0, 1, 0)

  const refused = a.transaction()
  const line = refused.newEntity('line', { x1: 5, y1: 5, x2: 6, y2: 6 })
  // The refused step contains a new line and a change to an old one. Taking it back must remove
  // the first and return the second to x 0 to 1, where it was before the shift by 100.
  kept.translate({ x: 100, y: 0 })
  refused.updateEntity(kept)
  // With the last argument the promise rejects when the step is refused. Without it, as for the
  // group below, it completes with undefined.
  const first = refused.commit('refused', undefined, undefined, true)
  const grouping = a.transaction()
  // The group names the line of the refused step, so it can't exist without it and is taken back
  // along with it. The line drawn next depends on neither and stays.
  grouping.newGroup({ ids: [line.selId], name: 'g' })
  const second = grouping.commit('group')
  const other = a.line(7, 7, 8, 8)
  // All three lines show before the server has answered anything: commits are applied at once and
  // only taken back on refusal.
  expect(a.drawing.entities()).toHaveLength(3)

  await expect(first).rejects.toMatchObject({ status: 409, commandNames: ['refused', 'group'] })
  expect(await second).toBeUndefined()
  const drawn = await other
  expect(a.drawing.entities()).toEqual([kept, drawn])
  expect(kept.attrs).toMatchObject({ x1: 0, x2: 1 })
  expect(a.drawing.groups).toEqual([])
  expect(a.drawing.operationHistory.actions.map((step) => step.commandName)).toEqual(['line', 'line'])
  // One message for the whole refusal, naming both steps, and not one for each.
  expect(told).toEqual([['tips.commit.refused', 'refused, group']])
  expect(contentOf((await openClient(id)).drawing)).toEqual(contentOf(a.drawing))
})

test('a refused deletion of a sheet brings back what a colleague drew on it meanwhile', async () => {
  const { id } = await server.newDrawing()
  const features = [tables, lines, layouts]
  let refuse = () => {}
  const decided = new Promise<void>((resolve) => {
    refuse = resolve
  })
  // Only the deletion is held, and it is refused once the test says so. Everything else passes, so
  // the colleague's line can arrive in between.
  const held = steered(async ({ commandName }, pass) => {
    if (commandName !== 'erase') return pass()
    await decided
    throw refusal(409)
  })
  const [a, b] = [await openClient(id, { features, ...held }), await openClient(id, { features })]
  const make = a.transaction()
  const sheet = make.newLayout('Plan')
  await make.commit('sheet')
  // The colleague needs the sheet before anything can be drawn on it.
  await until(() => b.drawing.layouts.length === 1)

  const erase = a.transaction()
  erase.destroyEntity(sheet)
  const refused = erase.commit('erase')
  const draw = b.transaction()
  draw.newEntity('line', { x1: 0, y1: 0, x2: 1, y2: 1, parent_id: sheet.id })
  await draw.commit('line')
  // By now the first client has taken in a line whose sheet it has already removed. Refusing
  // before this point would not test that the line is kept for the return of its sheet.
  await until(() => a.drawing.revision === b.drawing.revision)
  refuse()
  await refused
  expect(a.drawing.layouts.map((layout) => layout.entities().length)).toEqual([1])
})

test('what a refused step leaves on a sheet goes with that sheet, which was erased after it', async () => {
  const { id } = await server.newDrawing()
  const features = [tables, lines, layouts]
  const refusing = steered(({ commandName }, pass) => {
    if (commandName === 'refused') throw refusal(409)
    return pass()
  })
  const a = await openClient(id, { features, ...refusing })
  const make = a.transaction()
  const sheet = make.newLayout('Plan')
  const line = make.newEntity('line', { x1: 0, y1: 0, x2: 1, y2: 1, parent_id: sheet.selId })
  await make.commit('sheet')
  for (const [name, object] of [
    ['refused', line],
    ['erase', sheet],
  ] as const) {
    const t = a.transaction()
    t.destroyEntity(object)
    // Nobody waits here, so the deletion of the sheet is committed before the first refusal
    // arrives. That refusal brings back a line whose sheet is already gone at this client.
    void t.commit(name)
  }
  // The promises of both commits were dropped, so the queue itself is asked when all is answered.
  await a.queue.whenEmpty()
  const { drawing } = await openClient(id, { features })
  expect([...drawing.entities(), ...drawing.layouts]).toEqual([])
  expect(contentOf(drawing)).toEqual(contentOf(a.drawing))
})

test('a batch whose answer was lost is stored once, and a server that fails for a minute refuses it', async () => {
  const { id } = await server.newDrawing()
  let attempts = 0
  const a = await openClient(
    id,
    steered(async (request, pass) => {
      attempts++
      if (request.commandName === 'broken') {
        // Puts the clock forward so that the minute passes in a few attempts. The later failures
        // come 25, 50 and 75 seconds after the first; only the last exceeds the 60 seconds of
        // `FAILING_TIME`, which makes four attempts.
        vi.setSystemTime(Date.now() + 25_000)
        throw refusal(500)
      }
      const answer = await pass()
      // Thrown after `pass`, so the server has the batch and only the answer is missing. The
      // second attempt sends it again and must not store a second line.
      if (attempts === 1) throw new TypeError('The connection was lost')
      return answer
    }),
  )
  await a.line(0, 0, 1, 0)
  expect(attempts).toBe(2)
  expect(a.drawing.revision).toBe((await openClient(id)).drawing.revision)

  attempts = 0
  // Only `Date` is replaced. The pauses between attempts use real timers, which would never fire
  // if they were faked as well.
  vi.useFakeTimers({ toFake: ['Date'] })
  const t = a.transaction()
  t.newEntity('line', { x1: 0, y1: 0, x2: 1, y2: 1 })
  // `finally` gives the real clock back however the commit ends, and hands the rejection on to the
  // expectation below.
  const broken = t.commit('broken', undefined, undefined, true).finally(() => vi.useRealTimers())
  const states: string[] = []
  a.queue.stateChanged.addEventListener((state) => states.push(state))
  await expect(broken).rejects.toMatchObject({ status: 500 })
  expect(states).toContain('noAnswer')
  expect(attempts).toBe(4)
  // The one line is that of the first commit: it was not doubled by the repeated sending, and the
  // refused one is gone.
  expect(a.drawing.entities()).toHaveLength(1)
}, 10_000)

// The list of missed batches is made to contain the client's own batch, whose answer is still
// waiting for its turn. The queue has to stop before that batch and leave it to the answer, or the
// line would be applied twice.
test('a step that leaves while its page asks what it has missed is there once', async () => {
  const { id } = await server.newDrawing()
  const b = await openClient(id)
  const [asked, stored] = [deferred<void>(), deferred<void>()]
  const wrap = (inner: CommitServer): CommitServer => ({
    ...inner,
    // Releases the list only when the server is done with the commit, so that the own batch is
    // certainly among those returned.
    commit: (request) => inner.commit(request).finally(() => stored.resolve()),
    batchesAfter: async (...about) => {
      asked.resolve()
      await stored.promise
      return inner.batchesAfter(...about)
    },
  })
  const a = await openClient(id, { socket: false, wrap })
  const { revision } = a.drawing
  await b.line(0, 0, 1, 0)
  await b.line(0, 1, 1, 1)
  // Only the second batch is handed over. The missing first one is a gap, and a gap is what makes
  // the queue ask the server for what it has missed.
  const [, second] = await b.queue.server.batchesAfter(id, revision)
  void a.queue.receive(second)
  // The commit must not start earlier: the question has to be on its way already when the line is
  // drawn.
  await asked.promise
  await a.line(0, 2, 1, 2)
  expect(a.queue.isClosed).toBe(false)
  await together(a, b)
})

test('whoever missed more than the server still has is told to load the drawing anew, and keeps his step', async () => {
  const { id } = await server.newDrawing()
  const b = await openClient(id)
  const line = await b.line(0, 0, 1, 0)
  const store = memoryStore()
  const forgetful = steered(async (_, pass) => {
    const answer = await pass()
    // Leaves out the oldest batch that the client missed, as a server does that no longer keeps
    // it. What remains doesn't follow on the client's revision.
    return { ...answer, missed: answer.missed.slice(1) }
  })
  const a = await openClient(id, { ...forgetful, store, socket: false })
  const { revision } = a.drawing
  await b.line(0, 1, 1, 1)
  const move = b.transaction()
  line.translate({ x: 0, y: 5 })
  move.updateEntity(line)
  await move.commit('move')
  const erase = a.transaction()
  erase.destroyEntity(a.drawing.getObject(line.id))
  void erase.commit('erase', undefined, undefined, true)
  await until(() => a.queue.isClosed)
  // The revision hasn't moved, so nothing was applied across the gap, and the lock keeps anybody
  // from drawing on in a state that can't be repaired.
  expect([a.drawing.revision, a.drawing.lock]).toEqual([revision, true])
  // The deletion was never confirmed, so it has to stay in the store for the next opening.
  expect(await store.keys()).toHaveLength(1)
})

test('what somebody else answers in place of the server costs nobody a step', async () => {
  const { id } = await server.newDrawing()
  const page = (status: number) => new Response('<p>Hello</p>', { status, headers: { 'content-type': 'text/html' } })
  const strangers = [page(200), page(404), page(403)]
  const a = await openClient(id, {
    // The method is checked first, so only POST requests use up a strange page. When the list is
    // empty `shift` gives undefined and the request reaches the real server.
    fetch: async (address, init) => (init?.method === 'POST' && strangers.shift()) || fetch(address, init),
  })
  await a.line(0, 0, 1, 0)
  expect([strangers.length, (await openClient(id)).drawing.entities().length]).toEqual([0, 1])
}, 10_000)

test('objects can be changed and named before the server has given them identifiers', async () => {
  const { id } = await server.newDrawing()
  const a = await openClient(id)
  const paste = a.transaction()
  // 300 are more than the 200 that `RESERVE` keeps at hand, so the identifiers have to be fetched
  // and the objects have none right after the commit.
  const lines = Array.from({ length: 300 }, (_, i) => paste.newEntity('line', { x1: i, y1: 0, x2: i, y2: 1 }))
  const [first, second] = lines
  const pasted = paste.commit('paste')
  expect(first.id).toBeUndefined()

  first.translate?.({ x: 0, y: 50 })
  const next = a.transaction()
  next.updateEntity(first)
  // `selId` names the objects while they have no `id`. By the time the group is stored it must
  // hold the real identifiers, which is checked below.
  next.newGroup({ ids: [first.selId, second.selId], name: '' })
  await Promise.all([pasted, next.commit('next')])
  const { drawing } = await openClient(id)
  expect(drawing.getObject(first.id)?.attrs.y1).toBe(50)
  expect(drawing.groups[0].attrs.ids).toEqual([first.id, second.id])
  expect(contentOf(drawing)).toEqual(contentOf(a.drawing))
})

test('the next page sends what a crashed one left, and asks where others have changed the objects', async () => {
  const { id } = await server.newDrawing()
  const store = memoryStore()
  const crashed = await openClient(id, { store, ...steered(() => new Promise(() => {})) })
  const colleague = await openClient(id)
  const shared = await colleague.line(0, 0, 1, 0)
  await together(crashed, colleague)

  void crashed.line(5, 5, 6, 6)
  const own = crashed.drawing.getObject(shared.id) as typeof shared
  own.translate({ x: 0, y: 9 })
  const move = crashed.transaction()
  move.updateEntity(own)
  void move.commit('move')
  // Leaves time for both steps to reach the store; what isn't written when the page closes could
  // not be found by the next one.
  await new Promise((resolve) => setTimeout(resolve, 20))
  crashed.close()

  shared.translate({ x: 3, y: 0 })
  const change = colleague.transaction()
  change.updateEntity(shared)
  await change.commit('move')

  const next = await openClient(id, { store })
  let asked: ConflictingStep[] = []
  const review = async (steps: ConflictingStep[]) => {
    asked = steps
    // The empty set agrees to none of the steps in question, so the crashed page's move is given
    // up: the shared line stays at y 0 with the colleague's x 3, not at y 9.
    return new Set<string>()
  }
  await sendLeftBatches(next.queue, { store, account: '', review })
  // Only the move is asked about. The new line at 5, 5 touches nothing that others have changed
  // and is sent without a question.
  expect(asked).toMatchObject([{ commandName: 'move', objectIds: [shared.id], changedBy: [server.user.account] }])
  expect(next.drawing.entities().map((e) => [e.attrs.x1, e.attrs.y1])).toEqual([
    [3, 0],
    [5, 5],
  ])
  await together(next, colleague)
  // A step that was declined is removed too, or the next page would ask about it again.
  expect(await store.keys()).toEqual([])
})

/** As much of the browser's locks as windows need to know of each other. */
function browserLocks(): Pick<LockManager, 'query'> & { request(name: string, work: () => unknown): Promise<unknown> } {
  const held = new Map<string, Promise<unknown>>()
  return {
    async request(name, work) {
      // A loop and not a single wait: when a lock is released, another waiting request may have
      // taken it before this one runs again.
      while (held.has(name)) await held.get(name)
      // The work starts a moment later, when the name is already entered in `held`, and an error
      // thrown by it becomes a rejection of `running`.
      const running = Promise.resolve().then(work)
      held.set(
        name,
        running.finally(() => held.delete(name)),
      )
      return running
    },
    query: async () => ({ held: [...held.keys()].map((name) => ({ name })), pending: [] }),
  }
}

test('a window that is signed out says so even if nobody draws in it', async () => {
  const { token } = await server.addUser('reader')
  const { body } = await server.ask(drawingEndpoints.createDrawing, { body: { name: 'Own' }, token })
  await openClient(body.id, { token })
  const codes: string[] = []
  const off = eventApiServiceError.addEventListener(({ code }) => codes.push(code))
  // The session ends at the server without the client taking part, and nothing is committed
  // afterwards. The news therefore has to reach the window without a request for a drawing step.
  await server.ask(sessionEndpoints.logout, { token })
  await until(() => codes.length > 0)
  off()
  expect(codes).toEqual(['SESSION_EXPIRED'])
})

test('a browser that keeps nothing says so until the server has the step', async () => {
  const { id } = await server.newDrawing()
  // Reading and deleting still work, only writing fails, as in a browser whose storage is full.
  const full = { ...memoryStore(), set: () => Promise.reject(new Error('Full')) }
  let isAway = true
  const away = steered((_, pass) => {
    if (isAway) throw new TypeError('The connection was lost')
    return pass()
  })
  const a = await openClient(id, { ...away, store: full, socket: false })
  const states: unknown[] = []
  // `isKept` is read at the moment of each change of state, as a display would do it, so the pair
  // shows what the user was told while the server was away.
  a.queue.stateChanged.addEventListener((state) => states.push([state, a.queue.isKept]))
  const line = a.line(0, 0, 1, 0)
  await until(() => a.queue.state === 'noAnswer')
  isAway = false
  await line
  // Once the server has the step nothing depends on the store any more, so the failed writing no
  // longer counts.
  await until(() => a.queue.isKept)
  expect(states).toContainEqual(['noAnswer', false])
})

test('windows of one browser leave each other’s steps alone, and send once what a closed one left', async () => {
  // The windows find out through these locks which of them are still alive. One object is shared
  // by all clients of the test, as by the windows of one browser.
  vi.stubGlobal('navigator', { locks: browserLocks() })
  const { id } = await server.newDrawing()
  const store = memoryStore()
  const offline = await openUnheard(id, store)
  void offline.line(0, 0, 1, 0)
  void offline.line(0, 5, 1, 5)
  const left = { store, account: '', review: async () => undefined }

  const second = await openClient(id, { store })
  // The first window is cut off but still open, so its two steps are its own business and nothing
  // may be sent for it.
  await sendLeftBatches(second.queue, left)
  expect(second.drawing.entities()).toEqual([])

  offline.close()
  const third = await openClient(id, { store })
  // Both remaining windows go for the same steps at once. Two entities at the end, not four, show
  // that the steps were sent by one of them only.
  await Promise.all([second, third].map(({ queue }) => sendLeftBatches(queue, left)))
  await together(second, third)
  expect(contentOf(second.drawing)).toEqual(contentOf((await openClient(id)).drawing))
  expect(second.drawing.entities()).toHaveLength(2)
  vi.unstubAllGlobals()
})

test('a new object that a crashed page had moved as well can be deleted by a colleague later', async () => {
  const { id } = await server.newDrawing()
  const store = memoryStore()
  const crashed = await openUnheard(id, store)
  void crashed.line(0, 0, 1, 0)
  // The promise of the line never completes here, but the line shows at once, so it is taken from
  // the drawing.
  const [own] = crashed.drawing.entities() as PlainLine[]
  own.translate({ x: 0, y: 9 })
  const move = crashed.transaction()
  move.updateEntity(own)
  void move.commit('move')
  await new Promise((resolve) => setTimeout(resolve, 20))
  crashed.close()

  const [next, colleague] = [await openClient(id, { store }), await openClient(id)]
  // The creation and the move were both stored while the line had no identifier from the server.
  // The second has to find the object that the first creates, which y1 = 9 at the colleague
  // proves.
  await sendLeftBatches(next.queue, { store, account: '', review: async () => undefined })
  await together(next, colleague)
  const [line] = colleague.drawing.entities()
  expect(line.attrs).toMatchObject({ y1: 9 })
  const erase = colleague.transaction()
  erase.destroyEntity(line)
  await erase.commit('erase')
  await together(next, colleague)
  expect(next.drawing.entities()).toEqual([])
})

test('while a block is edited in place nothing leaves, and its new layers follow with the next commit', async () => {
  const { id } = await server.newDrawing()
  const accepting = acceptingServer(1000)
  // The wrapper ignores the real server altogether, so `accepting.batches` holds all that this
  // client sends.
  const a = await openClient(id, { socket: false, wrap: () => accepting })
  const reference = await a.line(0, 0, 1, 0)
  a.drawing.startEditBlock(reference)
  const t = a.transaction()
  const layer = t.newLayer({ name: 'New' })
  const line = t.newEntity('line', { x1: 0, y1: 0, x2: 1, y2: 1, layerId: layer?.cid })
  await t.commit('line')
  // The one batch is the reference drawn before. What is made inside the block completes its
  // commit without being sent, and the new line keeps its `cid` as `id`.
  expect(accepting.batches).toHaveLength(1)
  expect(line.id).toBe(line.cid)

  a.drawing.stopEditBlock()
  await a.line(2, 2, 3, 3)
  // The layer leaves first and the line drawn after the editing follows. With just these two
  // items, the line made inside the block is not among them.
  expect(accepting.batches[1].items.map(({ payload }) => (payload as { name?: string }).name)).toEqual([
    'New',
    undefined,
  ])
})

test('while a drawing is open for reading nobody asks for new identifiers', async () => {
  const { id } = await server.newDrawing()
  const accepting = acceptingServer(1000)
  const { drawing, queue } = await openClient(id, { socket: false, wrap: () => accepting })
  const nextIds = vi.spyOn(accepting, 'nextIds')
  const expectMany = async () => {
    queue.expectObjects(5000)
    // The refill runs in a timer, even with a delay of 0, and looks at the mode only when it
    // fires. Without the pause the first expectation would hold whatever the mode.
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
  drawing.mode = 'read'
  await expectMany()
  expect(nextIds).not.toHaveBeenCalled()
  // The same call in the other mode shows that 5000 objects do exceed the reserve, so the silence
  // before was due to reading alone.
  drawing.mode = 'edit'
  await expectMany()
  expect(nextIds).toHaveBeenCalled()
})
