import { afterAll, beforeAll, expect, test } from 'vitest'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { pictureEndpoints } from '#common/protocol/pictures.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

const png = Buffer.from('iVBORw0KGgo=', 'base64')

test('a drawing has the picture of its latest state, for whoever may read it', async () => {
  const { id } = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const { token } = await server.addUser('anna')
  const cookieOf = (held: string) => ({ cookie: `velmora-${new URL(server.url).port}=${held}` })
  const send = (revision: number, mark: string, by?: string) => {
    const body = new FormData()
    body.set('file', new Blob([png, mark]))
    return server.ask(pictureEndpoints.setThumbnail, { path: { id }, query: { revision }, body, token: by })
  }
  const listed = async () => (await server.ask(drawingEndpoints.drawings)).body.find((one) => one.id === id)
  const { revision = 0, thumbnailPath: none } = (await listed()) ?? {}
  expect(none).toBeUndefined()
  expect((await send(revision, 'new', token)).status).toBe(403)
  expect((await send(revision + 1, 'of tomorrow')).status).toBe(400)
  expect((await send(revision, 'new')).status).toBe(200)
  // A slow page that shows an older state.
  expect((await send(revision - 1, 'old')).status).toBe(200)

  const { path } = (await server.ask(pictureEndpoints.thumbnail, { path: { id }, query: {} })).body.data
  expect((await listed())?.thumbnailPath).toBe(path)
  const look = (held: string) => fetch(`${server.url}/${path}`, { headers: cookieOf(held) })
  expect(Buffer.from(await (await look(server.token)).arrayBuffer())).toEqual(Buffer.concat([png, Buffer.from('new')]))
  expect((await look(token)).status).toBe(403)
  const page = await fetch(server.url, { headers: cookieOf(server.token) })
  expect(await page.text()).toContain(`src="/${path}"`)
})
