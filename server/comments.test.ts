import { afterAll, beforeAll, expect, test } from 'vitest'
import { type CommentRecord, commentEndpoints, MAX_COMMENT_TEXT } from '#common/protocol/comments.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { startTestServer, type TestServer } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

test('who may read a drawing comments on it, under the own name; what is no comment is refused', async () => {
  const { id } = await server.newDrawing()
  const { token, user } = await server.addUser('anna')
  const record: CommentRecord = {
    drawingId: id,
    geometry: JSON.stringify({ tag: 'rect', attrs: { x: 1, y: 2, width: 1, height: 1 } }),
    title: '',
    content: JSON.stringify([{ type: 'text', content: '门太窄 "80"' }]),
    members: [],
    creator: server.user.id as string,
    username: 'somebody else',
  }
  const send = (changes: Partial<CommentRecord> = {}) =>
    server.ask(commentEndpoints.createComment, { body: { ...record, ...changes }, token })
  expect((await send()).status).toBe(403)
  const members = [{ account: 'anna', right: 'read' as const }]
  await server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: false, members } })

  const { status, body } = await send()
  expect(status).toBe(200)
  expect(body).toMatchObject({ ...record, creator: user.id, username: 'anna', read: true, resolved: false })
  const long = JSON.stringify(['x'.repeat(MAX_COMMENT_TEXT)])
  const answers: [Partial<CommentRecord>, number][] = [
    [{ geometry: '' }, 200],
    [{ geometry: '{' }, 400],
    [{ geometry: '{"attrs":{"x":1}}' }, 400],
    [{ content: 'a text' }, 400],
    [{ content: '[]' }, 400],
    [{ content: long }, 413],
  ]
  for (const [changes, expected] of answers)
    expect([changes.content?.length, (await send(changes)).status]).toEqual([changes.content?.length, expected])
})
