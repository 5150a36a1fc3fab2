/*
 * Gives a running server, and some of its parts built alone, what they have to refuse or outlast:
 * malformed records, a held database, broken connections, guessed passwords, stalled readers. The
 * tests share one server and one drawing with a single line, so changes that one test commits are
 * there for the next; that is why they compare with what they have just read. The parts built
 * alone get a clock, a limit or a failing source from the test, so nothing has to wait for real
 * time or a full disk.
 */
import { once } from 'node:events'
import { readdirSync } from 'node:fs'
import { connect } from 'node:net'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import Database from 'better-sqlite3'
import fastify from 'fastify'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { BatchItem, StoredRecord } from '#common/protocol/records.ts'
import { startTestServer, type TestDrawing, type TestServer } from '#testing/server.ts'
import { packOnlyForOthers, sendLines } from './lines.ts'
import { Guesses, Passwords } from './passwords.ts'
import { Sessions } from './sessions.ts'
import { Storage } from './storage.ts'

let server: TestServer
let drawing: TestDrawing
beforeAll(async () => {
  server = await startTestServer()
  drawing = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
})
afterAll(() => server.close())

/**
 * The answer holds one JSON record a line, the drawing's own first. Without the trim, the newline
 * at the end would leave an empty last line, on which JSON.parse throws.
 */
const linesOf = async (id: string): Promise<StoredRecord[]> =>
  String((await server.ask(drawingEndpoints.loadDrawing, { path: { id } })).body)
    .trim()
    .split('\n')
    .map((line) => JSON.parse(line))

/**
 * The payload is spread after the id: one that brings its own id is about that object, one without
 * is about the drawing itself.
 */
const change = (type: number, payload: object): BatchItem => ({
  action: 'update',
  type,
  payload: { id: drawing.id, ...payload },
})
/**
 * A depth of 3 gives [[[]]].
 */
const nested = (depth: number): unknown => JSON.parse('['.repeat(depth) + ']'.repeat(depth))
/**
 * 1e308 is still a finite number and goes through JSON unchanged, where Infinity would become null
 * and test something else.
 */
const move = (x: number) => change(MATRIX_PATCH_CODE, { offset: [x, 0], moved: { [TypeEnum.line]: [2] } })

test.each([
  { what: 'an owner that is no text', item: () => change(TypeEnum.line, { id: drawing.objects[0], parent_id: ['x'] }) },
  { what: 'a record that is none', item: () => ({ ...change(TypeEnum.line, {}), payload: null as never }) },
  { what: 'a move out of the world', item: () => move(1e308) },
  { what: 'a name that is no text', item: () => change(TypeEnum.drawing, { name: { toString: 1 } }) },
  {
    what: 'a record that queries cannot read',
    // JSON.parse reads 1100 levels, but SQLite's JSON functions stop at 1000 by default. The name
    // is a good one, so the depth alone is the reason to refuse.
    item: () => change(TypeEnum.drawing, { name: 'x', deep: nested(1100) }),
  },
  {
    what: 'a block reference that queries cannot read',
    // The identifier carries the part of the drawing's own id after the colon, so the new object
    // claims to belong to this drawing. The later `action` replaces the 'update' that `change`
    // sets.
    item: () => ({
      ...change(TypeEnum.blockReference, { id: `39:${drawing.id.split(':')[1]}:9`, deep: nested(1100) }),
      action: 'create' as const,
    }),
  },
  { what: 'an endless name', item: () => change(TypeEnum.drawing, { name: 'x'.repeat(201) }) },
])('$what is refused, and the drawing opens as before', async ({ item }) => {
  // The drawing's record contains its revision, so equal lines also show that the refused step was
  // not counted.
  const before = await linesOf(drawing.id)
  const { status } = await server.commit(drawing.id, [item()])
  expect([400, 422]).toContain(status)
  expect(await linesOf(drawing.id)).toEqual(before)
})

test('lists of objects in the record of the drawing are not stored', async () => {
  // `moves` is added when a drawing is read and is no field of the stored record, so it is not
  // sent back.
  const [{ moves: _, ...record }] = await linesOf(drawing.id)
  const lists = { layers: [null], nestedEntities: { length: 3 }, sortEntTable: 7, plugin: { kept: true } }
  const { body } = await server.commit(drawing.id, [change(TypeEnum.drawing, { ...record, ...lists })])
  const [stored] = await linesOf(drawing.id)
  const { revision, lastUpdate } = body
  expect(stored).toEqual({ ...record, plugin: { kept: true }, moves: [], revision, lastUpdate })
})

test('a drawing gets a name that everybody can read', async () => {
  const make = async (name: unknown) => server.ask(drawingEndpoints.createDrawing, { body: { name: name as string } })
  // String() throws on this object, because its toString is no function. A check that converts the
  // name first would fail instead of refusing it.
  expect((await make({ toString: 1 })).status).toBe(422)
  // One letter more than the 200 that a name may have.
  expect((await make('x'.repeat(201))).status).toBe(422)
  expect((await make(' Roof ')).body.name).toBe('Roof')
})

test.each([1, 1_000_000])(
  'a batch that begins with a byte order mark can be caught up with, with %i letters',
  async (size) => {
    const { id, objects } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
    const items = [
      { action: 'update', type: TypeEnum.line, payload: { id: objects[0], x1: 5, note: 'x'.repeat(size) } },
    ]
    // The request is written by hand, since the mark has to stand before the JSON in the body
    // itself.
    const response = await fetch(`${server.url}/${batchEndpoints.commitBatch.path}?drawingId=${id}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${server.token}`, 'content-type': 'application/json' },
      body: `\uFEFF${JSON.stringify(items)}`,
    })
    const { revision } = await response.json()
    // Asking for what came after the revision before this one gives just this batch.
    const missed = await server.ask(batchEndpoints.batchesAfter, { path: { id }, query: { after: revision - 1 } })
    // The payload comes back as text and is compared as text, so a single sign cut off or added at
    // either end would show.
    expect(missed.body).toMatchObject([{ revision, content: [{ payload: JSON.stringify(items[0].payload) }] }])
  },
)

test('while another process holds the database, steps are sent away at once and drawings still open', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const other = new Database(join(server.dataDir, 'drawings.db'))
  // IMMEDIATE takes the write lock at once, not at the first write.
  other.exec('BEGIN IMMEDIATE')
  // Should the server wait for the lock after all, this ends the wait after four seconds, and the
  // check of `inTransaction` then fails.
  const letGo = setTimeout(() => other.exec('ROLLBACK'), 4000)
  const step = () => server.commit(drawing.id, [change(TypeEnum.line, { id: drawing.objects[0], x1: 3 })])
  try {
    const answers = await Promise.all([step(), step(), linesOf(drawing.id)])
    // Still in its transaction, so all three answers came while the lock was held.
    expect(other.inTransaction).toBe(true)
    expect(answers.slice(0, 2)).toMatchObject([{ status: 507 }, { status: 507 }])
  } finally {
    clearTimeout(letGo)
    // Closing also rolls back the open transaction, without which the step below would be refused
    // too.
    other.close()
  }
  expect((await step()).status).toBe(200)
})

test('whoever leaves before his answer is there, or in the midst of a file, is no error of the server', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const ids = JSON.stringify({ drawingId: drawing.id, num: 5000 })
  // A file that has begun but has no closing boundary. With 9000 announced as its length, the
  // server still expects more when the connection breaks.
  const part = '--x\r\ncontent-disposition: form-data; name="file"; filename="a.stl"\r\n\r\nsolid'
  const leave = async (path: string, type: string, body: string, length: number, after: number) => {
    // A bare socket can announce more bytes than it sends and break off at a chosen moment.
    const socket = connect(Number(new URL(server.url).port), '127.0.0.1')
    await once(socket, 'connect')
    const head = [`POST /${path} HTTP/1.1`, 'host: x', `authorization: Bearer ${server.token}`, `content-type: ${type}`]
    // The empty entry makes the blank line that ends the head.
    socket.write([...head, `content-length: ${length}`, '', body].join('\r\n'))
    await wait(after)
    socket.destroy()
  }
  // Leaving after 0 to 9 milliseconds meets the server at different stages of its work.
  for (const after of [0, 1, 2, 3, 4, 5, 6, 7, 8, 9]) {
    await leave(batchEndpoints.nextIds.path, 'application/json', ids, ids.length, after)
    await leave('models', 'multipart/form-data; boundary=x', part, 9000, after)
  }
  // An error that comes late gets time to be logged.
  await wait(100)
  expect(log.mock.calls).toEqual([])
})

test('a file that does not fit leaves nothing behind', async () => {
  const folder = join(server.dataDir, 'files')
  const tooLarge = (async function* () {
    // Something is written before the failure, so there is a begun file to clear away.
    yield Buffer.alloc(100_000)
    throw Object.assign(new Error('disk full'), { code: 'ENOSPC' })
  })()
  await expect(new Storage(folder).write('pictures', 'a.png', tooLarge as never)).rejects.toThrow('disk full')
  expect(readdirSync(join(folder, 'pictures'))).toEqual([])
})

test('whoever guesses passwords waits longer and longer, and nobody else does', async () => {
  let now = 0
  const guesses = new Guesses(() => now)
  const pauses: number[] = []
  for (let i = 0; i < 8; i++) {
    const began = now
    // Each refusal moves the clock on by half a second until the guess is let through. The sixth
    // is refused at 0 and 500 and passes at 1000, which is a pause of 1 second.
    for (;;)
      try {
        guesses.begin('anna 10.0.0.5')
        break
      } catch {
        now += 500
      }
    pauses.push((now - began) / 1000)
  }
  expect(pauses).toEqual([0, 0, 0, 0, 0, 1, 2, 4])
  expect(() => guesses.begin('anna 10.0.0.5')).toThrow('Try again in 8 seconds')
  // Guesses are counted for name and address together, so changing either one begins anew.
  guesses.begin('anna 10.0.0.6')
  guesses.begin('bert 10.0.0.5')

  const signIn = (password: string) =>
    fetch(`${server.url}/login`, {
      method: 'POST',
      redirect: 'manual',
      headers: { 'accept-language': 'ru' },
      body: new URLSearchParams({ account: 'dora', password }),
    })
  await server.addUser('dora')
  // All eight arrive together, and still just five are judged: a guess counts when it begins, not
  // when it turns out wrong. The answers may come in any order, hence the sorting.
  const tries = await Promise.all(Array.from({ length: 8 }, (_, i) => signIn(`guess ${i}`)))
  expect(tries.map(({ status }) => status).sort()).toEqual([401, 401, 401, 401, 401, 429, 429, 429])
  const refused = tries.find(({ status }) => status === 429)
  expect(await refused?.text()).toContain('Слишком много неверных паролей')
  // Who has chosen a language in the editor finds it at the door.
  const cookie = 'other=1; velmora-language=zh-CN'
  const door = await fetch(`${server.url}/login`, { headers: { 'accept-language': 'ru', cookie } })
  expect(await door.text()).toContain('登录')
})

test('passwords are hashed two at a time, and a long queue is turned away', async () => {
  const passwords = new Passwords(1)
  // A refusal becomes its code, so that Promise.all gets it as a value like the others.
  const ask = () => passwords.isRight('x', 'AA:AA').catch(({ code }) => code)
  // Two are hashed, one may wait, and the fourth finds the queue full.
  expect(await Promise.all([ask(), ask(), ask(), ask()])).toEqual([false, false, false, 'BUSY'])
  expect(await ask()).toBe(false)
})

test('invented names and one busy address keep nobody else from signing in', async () => {
  const passwords = new Passwords(10)
  const ask = (stored: string | undefined, address: string) =>
    passwords.isRight('x', stored, address).catch(({ code }) => code)
  await ask('AA:AA', 'office')
  // Without a stored password there is no such account. A hundred of these from three addresses
  // are all answered, although the limit is 10.
  const invented = Array.from({ length: 100 }, (_, i) => ask(undefined, `stranger ${i % 3}`))
  const guesses = Array.from({ length: 10 }, () => ask('AA:AA', 'stranger'))
  expect(await ask('AA:AA', 'office')).toBe(false)
  expect(new Set(await Promise.all(invented))).toEqual(new Set([false]))
  // Two at once and two that wait.
  expect((await Promise.all(guesses)).filter((answer) => answer === 'BUSY')).toHaveLength(6)

  // Nobody has judged them.
  const counted = new Guesses(() => 0)
  // Twenty would be far beyond the five free guesses if `takeBack` did not undo the count.
  for (let i = 0; i < 20; i++) {
    counted.begin('anna')
    counted.takeBack('anna')
  }
})

test('a ticket is used up only by signing in', async () => {
  const head = await fetch(`${server.url}/enter?ticket=x`, { method: 'HEAD' })
  expect(head.status).toBe(404)
  // HEAD works here, so the 404 above comes from the ticket's address and not from the method.
  expect((await fetch(`${server.url}/`, { method: 'HEAD' })).status).toBe(200)

  let isFull = true
  const accounts = {
    signIn() {
      if (isFull) throw new Error('disk full')
      return 'token'
    },
  }
  const sessions = new Sessions(accounts as never)
  const enter = (ticket: string) =>
    sessions.signInWithTicket({ request: {}, header() {} } as never, {} as never, ticket)
  const ticket = sessions.issueTicket()
  // A sign-in that fails must leave the ticket valid, or its holder could not try again.
  expect(() => enter(ticket)).toThrow('disk full')
  isFull = false
  // The entries are evaluated in order: the first use of the ticket succeeds and the second finds
  // it used up.
  expect([enter('made up'), enter(ticket), enter(ticket)]).toEqual([false, true, false])
})

test('records are packed for a browser elsewhere, and a reader that stops is dropped', async () => {
  const app = fastify()
  packOnlyForOthers(app)
  let isOver = false
  async function* lines() {
    try {
      // About 100 MB in all, more than the buffers between server and reader take, so sending
      // stalls when nobody reads.
      for (let i = 0; i < 2000; i++) yield `{"id":${i}}${' '.repeat(50_000)}\n`
    } finally {
      // Also runs when the generator is closed before its end, which is how the test notices that
      // the reader was dropped.
      isOver = true
    }
  }
  app.get('/few', (request, reply) => sendLines(linesFrom(['{"id":1}\n']), request, reply))
  app.get('/many', (request, reply) => sendLines(lines(), request, reply, 50))
  // `inject` lets the test choose the address that the request seems to come from.
  const ask = (remoteAddress: string) =>
    app.inject({ url: '/few', remoteAddress, headers: { 'accept-encoding': 'gzip, br' } })
  const [near, far] = [await ask('127.0.0.1'), await ask('10.0.0.5')]
  expect([near.headers['content-encoding'], near.body]).toEqual([undefined, '{"id":1}\n'])
  // These two bytes begin every gzip stream, so the body is really packed and not just labelled
  // so.
  expect([far.headers['content-encoding'], far.rawPayload.subarray(0, 2)]).toEqual(['gzip', Buffer.from([0x1f, 0x8b])])

  // fetch resolves with the headers; the body stays unread on purpose.
  const response = await fetch(`${await app.listen({ port: 0 })}/many`)
  await expect.poll(() => isOver, { timeout: 5000 }).toBe(true)
  await response.body?.cancel()
  await app.close()
})

async function* linesFrom(list: string[]) {
  yield* list
}
