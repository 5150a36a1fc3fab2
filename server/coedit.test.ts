/*
 * Checks what pages that have a drawing open hear through their sockets: batches of others,
 * changed rights, who else is there and which block is taken. Each test makes its own drawings on
 * one shared server. The first message after a successful join is the greeting, so a test takes it
 * with next before it waits for anything else; closed gives the code with which the server ended a
 * socket.
 */
import { once } from 'node:events'
import { connect } from 'node:net'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import { SOCKET_SESSION_OVER, type SocketReady } from '#common/protocol/records.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const oneLine = () => server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])

test('a batch reaches everybody who has the drawing open, except the page that sent it', async () => {
  const drawing = await oneLine()
  const [line] = drawing.objects
  const other = await oneLine()
  const [sender, second, elsewhere] = await Promise.all([
    server.join(drawing.id, { sessionId: 'sender' }),
    server.join(drawing.id),
    server.join(other.id),
  ])
  const ready = await Promise.all([sender.next(), second.next(), elsewhere.next()])
  expect(ready[0]).toMatchObject({ ready: true, drawingId: drawing.id, revision: expect.any(Number) })

  // A header can't carry these signs as they are, so the name travels percent-encoded and must
  // arrive decoded. The session id is the one the first page joined with, which is how the server
  // knows whom to leave out.
  const headers = { 'session-id': 'sender', 'command-name': encodeURIComponent('画线') }
  const record = { id: line, x1: 3 }
  const { body } = await server.commit(
    drawing.id,
    [
      { action: 'update', type: TypeEnum.line, payload: record },
      { action: 'destroy', type: TypeEnum.line, payload: line },
    ],
    { headers },
  )
  // Each payload arrives as JSON text, whether it was a record or just an id.
  expect(await second.next()).toEqual({
    drawingId: drawing.id,
    sessionId: 'sender',
    revision: body.revision,
    lastUpdate: body.lastUpdate,
    commandName: '画线',
    operator: 'owner',
    username: 'owner',
    content: [
      { action: 'update', type: TypeEnum.line, payload: JSON.stringify(record) },
      { action: 'destroy', type: TypeEnum.line, payload: JSON.stringify(line) },
    ],
  })
  // The next thing that the others hear is the next batch, so the first one was not for them.
  await server.commit(drawing.id, [])
  await server.commit(other.id, [])
  // Even an empty batch raises the revision by one. Had the sender got its own batch, that one
  // would come first, with body.revision.
  expect(await sender.next()).toMatchObject({ revision: body.revision + 1 })
  expect(await elsewhere.next()).toMatchObject({ drawingId: other.id })
})

test('strangers who hang up while a socket is refused end nothing', async () => {
  const { port, hostname } = new URL(server.url)
  const start = 'HTTP/1.1\r\nhost: x\r\norigin: http://elsewhere\r\nconnection: upgrade\r\nupgrade: websocket\r\n\r\n'
  for (let i = 0; i < 100; i++) {
    const socket = connect(Number(port), hostname)
    // A reset can raise an error on this side too, and an error event without a listener would end
    // the test run.
    socket.on('error', () => undefined)
    await once(socket, 'connect')
    socket.write(`GET /${i % 2 ? SOCKET_PATH : 'elsewhere'} ${start}`)
    // Two of three connections give the server a turn of the event loop first, so the resets hit
    // it at different stages of its refusal.
    if (i % 3) await new Promise(setImmediate)
    socket.resetAndDestroy()
  }
  // An ordinary answer shows that the server has outlived all the broken connections.
  expect((await server.ask(drawingEndpoints.drawings)).status).toBe(200)
})

test('rights are checked at the greeting, and a page hears at once when its own has changed', async () => {
  const drawing = await oneLine()
  // The list replaces the former one as a whole: an empty one takes the right away from everybody
  // but the owner.
  const share = (members: { account: string; right: 'read' | 'edit' }[]) =>
    server.ask(drawingEndpoints.setAccess, { path: { id: drawing.id }, body: { isPublic: false, members } })
  const { token } = await server.addUser('bert')
  // An unknown token and a known account without a right end with different codes, so a page can
  // tell a lost session from a closed drawing.
  expect(await (await server.join(drawing.id, { token: 'made up' })).closed).toBe(SOCKET_SESSION_OVER)
  expect(await (await server.join(drawing.id, { token })).closed).toBe(1008)

  await share([{ account: 'bert', right: 'read' }])
  const bert = await server.join(drawing.id, { token })
  expect(await bert.next()).toMatchObject({ ready: true })
  await share([{ account: 'bert', right: 'edit' }])
  // The right has grown, yet the socket is closed: the page has to join again, and is greeted
  // anew. When the right is gone altogether, as below, the code is 1008 as for a stranger.
  expect(await bert.closed).toBe(3001)
  const again = await server.join(drawing.id, { token })
  expect(await again.next()).toMatchObject({ ready: true })
  await share([])
  expect(await again.closed).toBe(1008)
})

test('everybody hears who else has the drawing open, each account once', async () => {
  const drawing = await oneLine()
  const { token } = await server.addUser('cleo')
  await server.ask(drawingEndpoints.setAccess, {
    path: { id: drawing.id },
    body: { isPublic: true, members: [] },
  })
  const people = (message: unknown) => (message as SocketReady).people?.map(({ displayName }) => displayName)
  const first = await server.join(drawing.id)
  expect(people(await first.next())).toEqual(['owner'])
  const second = await server.join(drawing.id)
  expect(people(await second.next())).toEqual(['owner'])
  const cleo = await server.join(drawing.id, { token })
  expect(people(await cleo.next())).toEqual(['owner', 'cleo'])
  // The second page of the owner caused no message to the first one; otherwise next would give the
  // owner alone here.
  expect(people(await first.next())).toEqual(['owner', 'cleo'])
  cleo.socket.close()
  expect(people(await first.next())).toEqual(['owner'])
})

test('one page at a time edits a block, and the others are told', async () => {
  const drawing = await server.newDrawing([{ typeName: 'blockReference', x: 0, y: 0 }])
  const [payload] = drawing.objects
  // Gives the word in the answer when the status is 200, and the bare status otherwise. A lock
  // that is taken is an ordinary answer, 'locked', whereas a refused unlock is a 409.
  const ask = async (action: 'lock' | 'unlock', sessionId: string) => {
    const { status, body } = await server.ask(batchEndpoints.lockNotice, {
      query: { drawingId: drawing.id },
      headers: { 'session-id': sessionId, 'command-name': 'blockEditorLock' },
      body: [{ action, type: TypeEnum.blockReference, payload }],
    })
    return status === 200 ? body?.result.status : status
  }
  // Only this page has a socket. The other one, 'first', is known just by the session id in its
  // requests, which is enough to hold a lock.
  const second = await server.join(drawing.id, { sessionId: 'second' })
  await second.next()
  expect(await ask('lock', 'first')).toBe('success')
  expect(await second.next()).toMatchObject({
    notice: true,
    commandName: 'blockEditorLock',
    content: [{ action: 'lock', type: TypeEnum.blockReference, payload: JSON.stringify(payload) }],
  })
  expect(await ask('lock', 'second')).toBe('locked')
  // Only the session that holds the lock can release it, and the failed try leaves it in place for
  // the next line.
  expect(await ask('unlock', 'second')).toBe(409)
  expect(await ask('unlock', 'first')).toBe('success')
  expect(await ask('lock', 'second')).toBe('success')
})
