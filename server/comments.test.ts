/*
 * Asks one running test server about comments as several people, and compares statuses and stored
 * answers. The server starts once and serves all tests of the file, so each test makes a drawing
 * of its own and looks only at that. Rights are handed out by questions without a token; people
 * added with `addUser` ask with theirs. Within a test the order counts: later expectations rest on
 * what earlier questions stored.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import {
  commentEndpoints,
  CommentFilterTypeEnum,
  type CommentRecord,
  MAX_COMMENT_TEXT,
  type StoredComment,
  type StoredReply,
} from '#common/protocol/comments.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { Endpoint } from '#common/protocol/endpoints.ts'
import { type Question, startTestServer, type TestServer, type TestUser } from '#testing/server.ts'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.close())

test('who may read a drawing comments on it, under the own name; what is no comment is refused', async () => {
  const { id } = await server.newDrawing()
  const { token, user } = await server.addUser('anna')
  // Creator and username name somebody other than the one whose token is sent. The answer must
  // show anna all the same, so what a page claims about its writer doesn't count.
  const record: CommentRecord = {
    drawingId: id,
    geometry: JSON.stringify({ tag: 'rect', attrs: { x: 1, y: 2, width: 1, height: 1 } }),
    title: '',
    content: JSON.stringify([{ type: 'text', content: '门太窄 "80"' }]),
    members: [],
    creator: server.user.id as string,
    username: 'somebody else',
  }
  // Each case changes only the fields it names, so a refusal can come from nothing else.
  const send = (changes: Partial<CommentRecord> = {}) =>
    server.ask(commentEndpoints.createComment, { body: { ...record, ...changes }, token })
  // This has to be asked before anna becomes a member; afterwards the same question gets 200.
  expect((await send()).status).toBe(403)
  const members = [{ account: 'anna', right: 'read' as const }]
  await server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: false, members } })

  const { status, body } = await send()
  expect(status).toBe(200)
  expect(body).toMatchObject({ ...record, creator: user.id, username: 'anna', read: true, resolved: false })
  // Brackets and quotes add four characters to the letters, so the content as sent is
  // MAX_COMMENT_TEXT + 4 long.
  const long = JSON.stringify(['x'.repeat(MAX_COMMENT_TEXT)])
  // An empty geometry is allowed, but one that is given must be JSON and have more than
  // attributes. Content must be a JSON list with something in it.
  const answers: [Partial<CommentRecord>, number][] = [
    [{ geometry: '' }, 200],
    [{ geometry: '{' }, 400],
    [{ geometry: '{"attrs":{"x":1}}' }, 400],
    [{ content: 'a text' }, 400],
    [{ content: '[]' }, 400],
    [{ content: long }, 413],
  ]
  // The length stands on both sides only to tell in a failure which case it was, without printing
  // the long text. For the geometry cases it is undefined.
  for (const [changes, expected] of answers)
    expect([changes.content?.length, (await send(changes)).status]).toEqual([changes.content?.length, expected])
})

test('long comments are listed in several answers', async () => {
  const { id } = await server.newDrawing()
  // Ten letters fewer leave room for the four characters of JSON: the content is MAX_COMMENT_TEXT
  // - 6 long and is still taken.
  const content = JSON.stringify(['x'.repeat(MAX_COMMENT_TEXT - 10)])
  const body = { drawingId: id, geometry: '', title: '', content, members: [], creator: '', username: '' }
  // All are sent at once, so the order in which they are stored is open. That is why both lists of
  // ids are sorted before they are compared.
  const made = await Promise.all(Array.from({ length: 20 }, () => server.ask(commentEndpoints.createComment, { body })))
  const found: string[] = []
  let answers = 0
  // The page number stays 1; `known` says how many comments have already come, and the next answer
  // goes on from there. The count goes up after the last round too, so it equals the number of
  // questions asked.
  for (let more = true; more; answers++) {
    const query = { page_no: 1, page_size: 100, review_type: 1, known: found.length }
    const { items, total } = (await server.ask(commentEndpoints.comments, { path: { id }, query })).body
    found.push(...items.map((comment) => comment.id))
    expect(JSON.stringify(items).length).toBeLessThan(4e6)
    more = found.length < total
  }
  // A page size of 100 would hold all 20 comments, so a second answer shows that their length
  // divided them.
  expect(answers).toBe(2)
  expect(found.sort()).toEqual(made.map((answer) => answer.body.id).sort())
  // Answers to a comment come with it, so there is an end to them.
  const reply = { reviewId: found[0], message: content }
  const statuses: number[] = []
  // One after another, so that the place in the list tells how many replies were sent before.
  for (let i = 0; i < 17; i++) statuses.push((await server.ask(commentEndpoints.createReply, { body: reply })).status)
  // Only the first and the seventeenth are checked; where between them the limit lies is left
  // open.
  expect([statuses[0], statuses[16]]).toEqual([200, 413])
})

test('comments are answered, read, resolved and deleted by whoever may; the other pages hear of it', async () => {
  const { id } = await server.newDrawing()
  // The stranger is never made a member, and so stands for an account without any right to the
  // drawing.
  const people = await Promise.all(['reader', 'editor', 'stranger'].map((name) => server.addUser(name)))
  const [reader, editor, stranger] = people
  const members = [
    { account: 'reader', right: 'read' as const },
    { account: 'editor', right: 'edit' as const },
  ]
  await server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: false, members } })
  // With `place` the comment lies at a spot of the drawing, without it the geometry is empty. The
  // Global filter below tells the two apart.
  const write = async (token: string, place = false) => {
    const geometry = place ? JSON.stringify({ tag: 'rect', attrs: { x: 1, y: 2, width: 1, height: 1 } }) : ''
    const body = { drawingId: id, geometry, title: '', content: '["?"]', members: [], creator: '', username: '' }
    return (await server.ask(commentEndpoints.createComment, { body, token })).body as StoredComment
  }
  const list = async (token: string, review_type = 1, more = {}, body?: string[]) => {
    const query = { page_no: 1, page_size: 10, review_type, ...more }
    return (await server.ask(commentEndpoints.comments, { path: { id }, query, body, token })).body
  }
  const first = await write(reader.token, true)
  const second = await write(editor.token)
  const of = (comment: { id: string }): Question<any> => ({ path: { id: comment.id, sessionId: 'page' } })

  const reply = (token: string, message = '["!"]') =>
    server.ask(commentEndpoints.createReply, { body: { reviewId: first.id, message }, token })
  expect([(await reply(stranger.token)).status, (await reply(editor.token, '!')).status]).toEqual([403, 400])
  const answer = (await reply(editor.token)).body as StoredReply
  // Looks with the reader's eyes: his own comment counts as read from the start, the editor's
  // answer only after `readReply`.
  const seen = async () => {
    const found = (await list(reader.token))?.items.find((comment) => comment.id === first.id)
    return [found?.read, found?.replies.map(({ read, username }) => [read, username])]
  }
  expect(await seen()).toEqual([true, [[false, 'editor']]])
  await server.ask(commentEndpoints.readReply, { path: { id: answer.id }, token: reader.token })
  expect(await seen()).toEqual([true, [[true, 'editor']]])

  // The cases build on each other. Opening again needs the comment resolved before, and the last
  // resolving leaves it so for the Resolved filter below. The refused deletions must leave comment
  // and answer in place for what follows.
  const cases: [string, Endpoint<any>, { id: string }, TestUser, number][] = [
    ['a reader resolves what others ask', commentEndpoints.resolveComment, second, reader, 403],
    ['a reader resolves his own', commentEndpoints.resolveComment, first, reader, 200],
    ['an editor opens it again', commentEndpoints.unresolveComment, first, editor, 200],
    ['an editor resolves it', commentEndpoints.resolveComment, first, editor, 200],
    ['an editor deletes what others ask', commentEndpoints.deleteComment, first, editor, 403],
    ['a reader deletes the answer of others', commentEndpoints.deleteReply, answer, reader, 403],
    ['an editor deletes his answer', commentEndpoints.deleteReply, answer, editor, 200],
    ['a stranger reads a comment', commentEndpoints.readComment, first, stranger, 403],
  ]
  for (const [what, endpoint, about, { token }, status] of cases)
    expect([what, (await server.ask(endpoint, { ...of(about), token })).status]).toEqual([what, status])

  const ids = async (...asked: [number, object?, string[]?]) =>
    (await list(reader.token, ...asked))?.items.map((comment) => comment.id)
  // The newest comes first, and a resolved comment is still listed here.
  expect(await ids(1)).toEqual([second.id, first.id])
  expect(await ids(1, { page_size: 1, page_no: 2 })).toEqual([first.id])
  expect(await ids(CommentFilterTypeEnum.Global)).toEqual([second.id])
  expect(await ids(CommentFilterTypeEnum.Resolved)).toEqual([first.id])
  // The list in the body holds ids of users: only what the reader wrote is left.
  expect(await ids(1, {}, [reader.user.id as string])).toEqual([first.id])
  // A millisecond before the first comment there was none, and the second was written later still.
  expect(await ids(1, { end_date: Date.parse(first.createTime) - 1 })).toEqual([])
  // Asked without a token, hence not as the editor, who was refused the same above.
  await server.ask(commentEndpoints.deleteComment, of(first))
  // A deleted comment leaves the usual list but can still be found by the Destroyed filter.
  expect([await ids(1), await ids(CommentFilterTypeEnum.Destroyed)]).toEqual([[second.id], [first.id]])
  expect((await reply(editor.token)).status).toBe(404)

  const called = await server.ask(commentEndpoints.commentMembers, { path: { id }, token: reader.token })
  // The owner is among them without being listed as a member; the stranger is not.
  expect(called.body?.map(({ displayName }) => displayName)).toEqual(['editor', 'owner', 'reader'])
})
