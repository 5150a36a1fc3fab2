/*
 * Checks how the thumbnail of a drawing travels from the request that stores it to the places that
 * show it, with one server shared by both tests. The first test uploads under several revisions
 * and accounts, then reads the picture back through the path that the server hands out. The second
 * keeps a request for a picture open while the upload that answers it is sent. Each upload is a
 * PNG head followed by a readable mark, so the bytes that come back tell which upload they belong
 * to.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { pictureEndpoints } from '#common/protocol/pictures.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

/** Signature and head of a PNG. */
const pngOf = (width: number, height: number) => {
  const head = Buffer.from('89504e470d0a1a0a0000000d4948445200000000000000000806000000', 'hex')
  // A PNG holds its width at byte 16 and its height at byte 20, both big-endian, so other sizes
  // need no other bytes changed.
  head.writeUInt32BE(width, 16)
  head.writeUInt32BE(height, 20)
  return head
}
const png = pngOf(640, 480)

test('a drawing has the picture of its latest state, for whoever may read it', async () => {
  const { id } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const { token } = await server.addUser('anna')
  // The cookie's name contains the port, which is known only once the server runs.
  const cookieOf = (held: string) => ({ cookie: `velmora-${new URL(server.url).port}=${held}` })
  const send = (revision: number, mark: string, by?: string, head = png) => {
    const body = new FormData()
    body.set('file', new Blob([head, mark]))
    return server.ask(pictureEndpoints.setThumbnail, { path: { id }, query: { revision }, body, token: by })
  }
  const listed = async () => (await server.ask(drawingEndpoints.drawings)).body.find((one) => one.id === id)
  const { revision = 0, thumbnailPath: none } = (await listed()) ?? {}
  expect(none).toBeUndefined()
  expect((await send(revision, 'new', token)).status).toBe(403)
  expect((await send(revision + 1, 'of tomorrow')).status).toBe(400)
  // Every list with it would hang.
  expect((await send(revision, 'huge', undefined, pngOf(16_000, 16_000))).status).toBe(413)
  expect((await send(revision, 'new')).status).toBe(200)
  // A slow page that shows an older state.
  expect((await send(revision - 1, 'old')).status).toBe(200)

  const { path } = (await server.ask(pictureEndpoints.thumbnail, { path: { id }, query: {} })).body.data
  expect((await listed())?.thumbnailPath).toBe(path)
  const look = (held: string) => fetch(`${server.url}/${path}`, { headers: cookieOf(held) })
  // The bytes end in `new`: the upload for the older revision was answered with 200 but replaced
  // nothing.
  expect(Buffer.from(await (await look(server.token)).arrayBuffer())).toEqual(Buffer.concat([png, Buffer.from('new')]))
  expect((await look(token)).status).toBe(403)
  const page = await fetch(server.url, { headers: cookieOf(server.token) })
  expect(await page.text()).toContain(`src="/${path}"`)
})

test('the list that follows a drawing waits for the picture that is still on its way', async () => {
  const { id } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const headers = { cookie: `velmora-${new URL(server.url).port}=${server.token}` }
  const page = await (await fetch(server.url, { headers })).text()
  // Slot 0 of the match is the whole path, slot 1 the digits after `of=`.
  const [path, revision] = new RegExp(`/drawings/${id}/picture\\?of=(\\d+)`).exec(page) ?? []
  // Not awaited, because the answer may come only after the upload below.
  const looked = fetch(`${server.url}${path}`, { headers })
  const body = new FormData()
  body.set('file', new Blob([png, 'late']))
  await server.ask(pictureEndpoints.setThumbnail, { path: { id }, query: { revision: Number(revision) }, body })
  expect(await (await looked).text()).toContain('late')
})
