import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { type AddressInfo, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeAll, expect, test } from 'vitest'
import WebSocket from 'ws'
import { SOCKET_PATH } from '#common/protocol/endpoints.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'
import { NameServer } from './nameServer.ts'

let server: TestServer
let names: NameServer
let port: number
let origin: string
let folder: string

beforeAll(async () => {
  server = await startTestServer()
  folder = mkdtempSync(join(tmpdir(), 'velmora-names-'))
  mkdirSync(join(folder, 'pages'))
  mkdirSync(join(folder, 'package'))
  // Lies beside both served folders, so a path that climbs out of either one would find it.
  writeFileSync(join(folder, 'secret'), 'secret')
  writeFileSync(join(folder, 'pages/shell.html'), 'home')
  writeFileSync(join(folder, 'package/page.html'), '<script>')
  names = new NameServer(join(folder, 'pages'))
  port = await names.listen()
  // Also registers the name. Without this call the name server would answer 421 for it.
  origin = names.originOf(new URL(server.url).host)
})
afterAll(async () => {
  names.close()
  await server.close()
  rmSync(folder, { recursive: true, force: true })
})

/** As the window asks, which finds this server under every name. */
async function ask(address: string, { method = 'GET', headers = {}, body = '' } = {}) {
  const { host, pathname, search } = new URL(address)
  // Paths go out as they are written.
  const path = address.includes('..') ? address.slice(address.indexOf('/', 8)) : pathname + search
  const answer = await new Promise<IncomingMessage>((resolve, reject) =>
    request({ port, host: '127.0.0.1', method, path, headers: { host, ...headers } }, resolve)
      .on('error', reject)
      .end(body),
  )
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) }
}

test('a drawing server works under its name, and only the window shows it in a frame', async () => {
  const page = await ask(`${origin}/login`)
  expect(page).toMatchObject({ status: 200, body: expect.stringContaining('id="loginBtn"') })
  expect(page.headers['x-frame-options']).toBeUndefined()
  // An exact match: any other policy passed on from the server would show up in this value too.
  expect(page.headers['content-security-policy']).toBe('frame-ancestors http://app.velmora.localhost')

  await server.addUser('anna')
  const signIn = (from: string) =>
    ask(`${origin}/login`, {
      method: 'POST',
      headers: { origin: from, 'content-type': 'application/x-www-form-urlencoded' },
      body: 'account=anna&password=anna+anna',
    })
  // `headersFor` turns the window's name for this server into the server's own origin, so the form
  // counts as sent from its own page.
  expect((await signIn(origin)).status).toBe(303)
  // Another server's page gets no further than it would without this program.
  expect((await signIn(names.originOf('other.example'))).status).toBe(403)
})

test('sockets are handed on', async () => {
  const { id } = await server.newDrawing()
  const socket = new WebSocket(`ws://127.0.0.1:${port}/${SOCKET_PATH}`, {
    headers: { host: new URL(origin).host },
    origin,
  })
  const first = new Promise((resolve) => socket.once('message', (data) => resolve(JSON.parse(String(data)))))
  socket.once('open', () => socket.send(JSON.stringify({ token: server.token, drawingId: id })))
  expect(await first).toMatchObject({ ready: true, drawingId: id })
  socket.close()
})

test('a server out of reach leads to the page that says so', async () => {
  // As long as nothing listens on port 1, the connection is refused at once and the test need not
  // wait out `CONNECT_TIME`.
  const gone = names.originOf('127.0.0.1:1')
  const page = await ask(`${gone}/a?b=c`, { headers: { 'sec-fetch-mode': 'navigate' } })
  expect(page.headers.location).toBe(
    `http://app.velmora.localhost/?key=nothing&back=${encodeURIComponent(`${gone}/a?b=c`)}`,
  )
  // Without `sec-fetch-mode: navigate` this is no page, so the reply is cut off and `ask` fails
  // instead of getting a status.
  await expect(ask(`${gone}/api`)).rejects.toThrow()
})

// 99 and 1000 lie outside the 100 to 999 that may be sent on, so both end in `onFail`, which
// redirects a page with 303. In the last case only the words are odd, and `forward` leaves those
// out, so its 200 passes.
test.each([
  { line: '099 Low', status: 303 },
  { line: '1000 High', status: 303 },
  { line: '200 O\x01K', status: 200 },
])('a server that answers with an odd status ends nothing: $line', async ({ line, status }) => {
  // A bare socket, because an HTTP server of Node refuses to write such status lines.
  const odd = createServer((socket) => {
    // The other side may break off the connection, and a socket error that nobody listens for
    // would end the test run.
    socket.on('error', () => undefined)
    socket.once('data', () => socket.end(`HTTP/1.1 ${line}\r\ncontent-length: 0\r\n\r\n`))
  })
  await once(odd.listen(0, '127.0.0.1'), 'listening')
  const there = names.originOf(`127.0.0.1:${(odd.address() as AddressInfo).port}`)
  expect((await ask(`${there}/`, { headers: { 'sec-fetch-mode': 'navigate' } })).status).toBe(status)
  odd.close()
})

test('files come from their folders alone, and nothing in a package runs', async () => {
  const app = 'http://app.velmora.localhost'
  const address = names.offerPackage(join(folder, 'package'))
  const file = await ask(`${app}${address}page.html`)
  expect(file).toMatchObject({ status: 200, body: '<script>' })
  expect(file.headers).toMatchObject({
    'content-type': 'application/octet-stream',
    'content-security-policy': expect.stringContaining('sandbox'),
  })
  expect((await ask(`${app}/`)).body).toBe('home')
  // The first path shrinks to `/secret`, which the pages don't have. The next two become
  // `../secret` only after decoding, and `sendFile` turns them away because they leave the folder.
  // The last has an unknown key, so it is looked up among the pages and not found.
  for (const path of ['/../secret', '/..%2fsecret', `${address}..%2fsecret`, '/packages/guessed/page.html'])
    expect((await ask(app + path)).status).toBe(404)
  // A page from elsewhere whose name leads to this machine.
  expect((await ask('http://rebound.example/')).status).toBe(421)
})
