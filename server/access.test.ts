/*
 * Asks a running test server, over HTTP, who may read, change and share a drawing, and how people
 * sign in or are invited. One server, one drawing and one account besides the owner's are made
 * before the tests and stay for the whole run. What a test shares remains shared afterwards, so
 * tests that depend on the right of `anna` set it first. Some questions are written by hand,
 * others are built from the endpoints' own descriptions, so that a newly added route is asked as
 * well.
 */
import { once } from 'node:events'
import { request as httpRequest } from 'node:http'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { fileEndpoints } from '#common/protocol/files.ts'
import { sessionEndpoints } from '#common/protocol/sessions.ts'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { type Endpoint, editorAddress, endpointPath, MAX_BODY } from '#common/protocol/endpoints.ts'
import { MAX_BATCH_BYTES } from '#common/limits.ts'
import { allRoutes } from './gathered.ts'
import { findModel } from '#testing/models.ts'
import { type Question, startTestServer, type TestDrawing, type TestServer, type TestUser } from '#testing/server.ts'

let server: TestServer
let drawing: TestDrawing
let anna: TestUser
let modelId: string
beforeAll(async () => {
  server = await startTestServer()
  drawing = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  anna = await server.addUser('anna')
  modelId = await findModel(server, 'Box')
})
afterAll(() => server.close())

/**
 * Replaces the whole list of members: without a right the list is empty, which takes back what an
 * earlier test gave. No token is named here, which differs from `token: null` further down, where
 * the request comes without a session.
 */
const share = (right?: 'read' | 'edit', isPublic = false) =>
  server.ask(drawingEndpoints.setAccess, {
    path: { id: drawing.id },
    body: { isPublic, members: right ? [{ account: 'anna', right }] : [] },
  })

/** Every way to read or change a drawing. */
const roads = (): { needs: 'read' | 'edit'; endpoint: Endpoint; question: Question<any> }[] => {
  // Built anew on each call, because `drawing` has no value until `beforeAll` has run.
  const path = { id: drawing.id }
  const [line] = drawing.objects
  // Both commit endpoints get this same change: `commitBatch` takes the payload as an object,
  // `commitBatch3` as JSON text inside `data`.
  const change = { action: 'update', type: TypeEnum.line, payload: { id: line, x1: 5 } }
  const notice = { 'session-id': 'page', 'document-id': drawing.id }
  return [
    { needs: 'read', endpoint: drawingEndpoints.loadDrawing, question: { path } },
    { needs: 'read', endpoint: fileEndpoints.fileById, question: { path } },
    { needs: 'read', endpoint: drawingEndpoints.matrices, question: { path } },
    { needs: 'read', endpoint: drawingEndpoints.partialEntities, question: { path } },
    { needs: 'read', endpoint: fileEndpoints.images, question: { path } },
    { needs: 'read', endpoint: batchEndpoints.batchesAfter, question: { path, query: { after: 1 } } },
    { needs: 'read', endpoint: drawingEndpoints.access, question: { path } },
    {
      needs: 'edit',
      endpoint: batchEndpoints.commitBatch,
      question: { query: { drawingId: drawing.id }, body: [change] },
    },
    {
      needs: 'edit',
      endpoint: batchEndpoints.commitBatch3,
      question: {
        headers: { drawing_id: drawing.id },
        body: { data: [{ ...change, payload: JSON.stringify(change.payload) }] },
      },
    },
    { needs: 'edit', endpoint: batchEndpoints.nextIds, question: { body: { drawingId: drawing.id, num: 1 } } },
    { needs: 'edit', endpoint: drawingEndpoints.createLayer, question: { path, body: { name: 'Pipes' } } },
    { needs: 'edit', endpoint: drawingEndpoints.setDrawingStatus, question: { path, body: 'loaded' } },
    {
      needs: 'edit',
      endpoint: batchEndpoints.lockNotice,
      question: {
        query: { drawingId: drawing.id },
        headers: notice,
        body: [{ action: 'lock', type: TypeEnum.blockReference, payload: line }],
      },
    },
    { needs: 'edit', endpoint: batchEndpoints.referenceNotice, question: { headers: notice, body: [] } },
  ]
}

// The two numbers are the statuses expected from the roads that need `read` and from those that
// need `edit`. A public drawing can be read by an account that isn't a member, but not changed.
test.each([
  { who: 'a stranger', right: undefined, isPublic: false, read: 403, edit: 403 },
  { who: 'anybody, when it is public,', right: undefined, isPublic: true, read: 200, edit: 403 },
  { who: 'a reader', right: 'read' as const, isPublic: false, read: 200, edit: 403 },
  { who: 'an editor', right: 'edit' as const, isPublic: false, read: 200, edit: 200 },
])('what $who may do with a drawing', async ({ right, isPublic, ...expected }) => {
  await share(right, isPublic)
  for (const { needs, endpoint, question } of roads()) {
    // What the client says about itself counts for nothing.
    const headers = { username: 'owner', operator: 'owner', ...question.headers }
    // The token comes last, so the request goes out in the name of `anna` whatever the question
    // holds.
    const asked: Question<any> = { ...question, headers, token: anna.token }
    const { status } = await server.ask(endpoint, asked)
    // The path stands on both sides so that a failure tells which endpoint answered wrongly, not
    // just that 200 isn't 403.
    expect(`${endpoint.path} ${status}`).toBe(`${endpoint.path} ${expected[needs]}`)
  }
  // This endpoint tells the right in its body, so the flag is compared and not the status. The
  // `username` in the query names the owner and must not change the answer.
  const { body } = await server.ask(sessionEndpoints.writeAuth, {
    query: { drawingId: drawing.id, username: 'owner' },
    token: anna.token,
  })
  expect(body?.data.updateAuth).toBe(expected.edit === 200)
  // The list has to agree with the roads: the drawing is on it exactly when it can be read, being
  // public included.
  const listed = await server.ask(drawingEndpoints.drawings, { token: anna.token })
  expect(listed.body?.some(({ id }) => id === drawing.id)).toBe(expected.read === 200)
  // Sharing stays with the owner: even the row with the right to edit gets 403 here.
  expect(
    (
      await server.ask(drawingEndpoints.setAccess, {
        path: { id: drawing.id },
        token: anna.token,
        body: { isPublic, members: [] },
      })
    ).status,
  ).toBe(403)
})

/**
 * Taken from the routes themselves, so an endpoint added there is covered without a change to this
 * test.
 */
const allEndpoints = allRoutes.flatMap(({ endpoints }) => Object.values<Endpoint>(endpoints))

/** A request that names the drawing, or its project, where the endpoint expects it. */
function naming({ drawing: place, kind }: Endpoint, projectId: string): Question<any> {
  // An endpoint without a `kind` is about a drawing. The other kinds need an id of their own sort,
  // hence the project and the model.
  const id = { drawing: drawing.id, project: projectId, model: modelId }[kind ?? 'drawing']
  // `drawing` in an endpoint tells where the id stands, as part and name: `body.drawingId` gives
  // `body` and `drawingId`, and the question becomes `{ path, body: { drawingId: id } }`.
  const [part, name] = place?.split('.') ?? []
  const path = { id, username: 'owner' }
  if (part === 'path') return { path: { ...path, [name]: id } }
  // The description says `header` where a question says `headers`; the other parts have the same
  // name in both.
  return { path, [part === 'header' ? 'headers' : part]: { [name]: id } }
}

test('without a session or a right nobody gets anything, from whichever endpoint', async () => {
  // Takes back the right to edit that the last row of the table above has left behind.
  await share()
  // Its project is a second one, in which nothing has been shared with `anna`.
  const { body: project } = await server.ask(drawingEndpoints.createDrawing, { body: { name: 'In the project' } })
  const refused = async (who: string, token: string | null, status: number, endpoints: readonly Endpoint[]) => {
    for (const endpoint of endpoints) {
      // Beyond the id and a name the question leaves out what the endpoint may need, so the
      // refusal has to come without those fields.
      const question: Question<any> = { ...naming(endpoint, String(project.project_id)), token }
      const answer = await server.ask(endpoint, question)
      const what = `${endpoint.method} ${endpoint.path} for ${who}:`
      expect(`${what} ${answer.status}`).toBe(`${what} ${status}`)
    }
  }
  const ofDrawings = allEndpoints.filter(({ drawing }) => drawing)
  const whoAsks = allEndpoints.filter(({ right }) => right !== 'anybody')
  // Were the descriptions to lose their `drawing`, the list would be empty and the loops would
  // pass without asking anything.
  expect(ofDrawings.length).toBeGreaterThan(15)
  await refused('nobody', null, 401, whoAsks)
  await refused('a stranger', anna.token, 403, ofDrawings)
  await share('read')
  // Has to follow `share('read')`, as the stranger's round has to precede it. Endpoints for which
  // reading is enough are left out, since they needn't refuse a reader.
  await refused(
    'a reader',
    anna.token,
    403,
    ofDrawings.filter(({ right }) => right !== 'read'),
  )
  // These answer somebody who isn't signed in, and say so.
  expect((await server.ask(sessionEndpoints.session, { token: null })).status).toBe(401)
  // Here the 401 is a code in the body, unlike the session endpoint above, which has it as its
  // status.
  const asked = await server.ask(sessionEndpoints.writeAuth, { query: { drawingId: drawing.id }, token: null })
  expect(asked.body?.code).toBe(401)
})

test('a body is not read for somebody who may not send it, and none is large where no drawing is asked for first', async () => {
  await share('read')
  // Made with `node:http` because it can announce a length and send the headers alone. A server
  // that waited for the body before checking the right would leave this test hanging until it
  // times out.
  const request = httpRequest(
    `${server.url}/${endpointPath(batchEndpoints.commitBatch, {}, { drawingId: drawing.id })}`,
    {
      method: 'POST',
      headers: {
        authorization: `Bearer ${anna.token}`,
        'content-type': 'application/json',
        'content-length': MAX_BATCH_BYTES,
      },
    },
  )
  // The answer comes though the body never does.
  request.flushHeaders()
  const [answer] = await once(request, 'response')
  // The announced body is never written, so the request would otherwise stay unfinished.
  request.destroy()
  expect(answer.statusCode).toBe(403)

  // If the id stands in the body, as with `body.drawingId`, the body must be read before the right
  // can be checked. Such endpoints, and those that name no drawing, may therefore take no more
  // than `MAX_BODY`; one without a `maxBody` counts as 0.
  for (const { path, drawing: place, maxBody = 0 } of allEndpoints)
    if (!place || place.startsWith('body.')) expect(`${path} ${maxBody <= MAX_BODY}`).toBe(`${path} true`)
})

test('objects of the project belong to its owner', async () => {
  // With the right to edit the drawing, a refusal below can't come from a missing right to the
  // drawing itself.
  await share('edit')
  const { body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id: drawing.id } })
  // The drawing arrives as lines of JSON, and the first one names the project.
  const projectId: string = JSON.parse(String(body).split('\n', 1)[0]).project_id
  // The layer hangs on the project and not on the drawing; the middle part of its id is taken from
  // the project's id.
  const layer = { id: `7:${projectId.split(':')[1]}:1`, name: 'Shared', parent_id: projectId }
  const items = [{ action: 'create' as const, type: TypeEnum.layer, payload: layer }]
  // The same items are sent twice, so who sends them makes the difference between 403 and 200.
  expect((await server.commit(drawing.id, items, { token: anna.token })).status).toBe(403)
  expect((await server.commit(drawing.id, items)).status).toBe(200)
  const project = await server.ask(drawingEndpoints.projects, { query: { 'ids[]': projectId }, token: anna.token })
  // `toMatchObject` wants arrays of equal length: one project with just this one layer. The
  // question is asked as `anna`, who may see the shared layer though she couldn't create it.
  expect(project.body).toMatchObject([{ id: projectId, layers: [layer] }])
})

describe('sign-in', () => {
  // Redirects aren't followed, because the tests look at the 303, its `location` and its cookie.
  const visit = (path: string, init: RequestInit = {}) => fetch(server.url + path, { redirect: 'manual', ...init })
  const signIn = (fields: Record<string, string>, headers = {}) =>
    visit('/login', { method: 'POST', body: new URLSearchParams(fields), headers })
  const good = { account: 'anna', password: 'anna anna' }

  // A path on this server is kept with its query and fragment. The others would lead to another
  // host or could be taken so: browsers read a backslash as a slash and drop a tab, so
  // `/\t/elsewhere.example/` turns into `//elsewhere.example/`, and resolving `/.//` leaves two
  // slashes in front as well.
  test.each([
    { target: '/editor.html?key=editor&drawing=3%3Aab#x', expected: '/editor.html?key=editor&drawing=3%3Aab#x' },
    { target: 'https://elsewhere.example/', expected: '/' },
    { target: '//elsewhere.example/', expected: '/' },
    { target: '/\\elsewhere.example/', expected: '/' },
    { target: '/\t/elsewhere.example/', expected: '/' },
    { target: '/.//elsewhere.example/', expected: '/' },
  ])('leads from $target to $expected', async ({ target, expected }) => {
    const response = await signIn({ ...good, RedirectUrl: target })
    expect(response.headers.get('location')).toBe(expected)
    // The token is 32 random bytes in base64url: 256 bits at 6 bits a character make 43
    // characters.
    expect(response.headers.get('set-cookie')).toMatch(/^velmora-\d+=[\w-]{43}; .*HttpOnly; SameSite=Lax$/)
  })

  test('refuses a wrong password, an unknown name and other sites', async () => {
    // The three cases get the same status and no cookie, so the status doesn't tell whether the
    // account exists.
    for (const fields of [
      { ...good, password: 'anna' },
      { ...good, account: 'nobody' },
      { account: 'owner', password: '' },
    ]) {
      const response = await signIn(fields)
      expect([response.status, response.headers.get('set-cookie')]).toEqual([401, null])
    }
    // Name and password are right both times; the `origin` alone decides between 403 and 303.
    expect((await signIn(good, { origin: 'https://elsewhere.example' })).status).toBe(403)
    expect((await signIn(good, { origin: server.url })).status).toBe(303)
  })

  test('an owner shares a drawing on the list, and takes it back', async () => {
    // Browsers don't keep cookies apart by port, so the name carries it; otherwise two servers on
    // one machine would overwrite each other's session.
    const cookie = `velmora-${new URL(server.url).port}=${server.token}`
    // A drawing of its own, shared with nobody yet, so the first `load` can expect 403.
    const { id } = await server.newDrawing()
    const set = (right: string, account = 'anna', as = cookie) =>
      visit('/share', {
        method: 'POST',
        headers: { cookie: as },
        body: new URLSearchParams({ drawing: id, account, right }),
      })
    const load = async () =>
      (await server.ask(drawingEndpoints.loadDrawing, { path: { id }, token: anna.token })).status
    // The entries of the array are awaited from left to right, so `load` sees the state after
    // `set`.
    expect([(await set('edit', 'nobody')).status, await load()]).toEqual([404, 403])
    expect([(await set('read')).status, await load()]).toEqual([303, 200])
    expect(await (await visit('/', { headers: { cookie } })).text()).toContain('anna may read')
    // At this point `anna` may read, and tries to give herself the right to edit with her own
    // cookie.
    expect((await set('edit', 'anna', cookie.replace(server.token, anna.token))).status).toBe(403)
    expect([(await set('')).status, await load()]).toEqual([303, 403])
  })

  test('the cookie opens the list of drawings, and signing out ends it', async () => {
    const response = await signIn(good)
    const cookie = response.headers.get('set-cookie')?.split(';')[0] ?? ''
    const made = await visit('/drawings', {
      method: 'POST',
      headers: { cookie },
      body: new URLSearchParams({ name: '<b>Roof</b>' }),
    })
    // The cookie's value is the session's token and serves as a bearer token too. Base64url
    // without padding has no `=`, so the split leaves it whole.
    const { body } = await server.ask(drawingEndpoints.drawings, { token: cookie.split('=')[1] })
    const roof = body?.find(({ name }) => name === '<b>Roof</b>')
    expect(made.headers.get('location')).toBe(editorAddress(roof?.id ?? ''))
    const list = await (await visit('/', { headers: { cookie } })).text()
    // The name is shown as text: its angle brackets must arrive escaped in the page.
    expect(list).toContain('&lt;b&gt;Roof&lt;/b&gt;')
    expect(list).not.toContain('<b>Roof')

    await visit(`/${sessionEndpoints.logout.path}`, { method: 'POST', headers: { cookie } })
    expect((await visit('/', { headers: { cookie } })).headers.get('location')).toBe('/login?RedirectUrl=%2F')
    const old = cookie.split('=')[1]
    // The old token is asked with directly, which shows that the session has ended on the server
    // and not just that a cookie was dropped.
    expect((await server.ask(drawingEndpoints.drawings, { token: old })).status).toBe(401)

    // The page that stood open meanwhile asks with its old token, and the browser adds the new cookie.
    const again = (await signIn(good)).headers.get('set-cookie')?.split(';')[0] ?? ''
    const session = await visit(`/${sessionEndpoints.session.path}`, {
      headers: { cookie: again, authorization: `Bearer ${old}` },
    })
    // The ended token doesn't spoil the request: the cookie's session counts, and its token is
    // handed back to the page.
    expect([session.status, (await session.json()).token]).toEqual([200, again.split('=')[1]])
  })
})

test('a colleague whom the owner has added chooses a password, once', async () => {
  const cookieOf = (token: string) => ({ cookie: `velmora-${new URL(server.url).port}=${token}` })
  const post = (path: string, fields: Record<string, string>, token?: string) => {
    const init = { method: 'POST', body: new URLSearchParams(fields), redirect: 'manual' as const }
    return fetch(server.url + path, { ...init, headers: token ? cookieOf(token) : {} })
  }
  expect((await post('/accounts', { account: 'carl' }, anna.token)).status).toBe(403)
  // Names that differ just in case count as the same account.
  expect((await post('/accounts', { account: 'Anna' }, server.token)).status).toBe(409)
  const invite = async () => {
    const page = await (await post('/accounts', { account: 'carl' }, server.token)).text()
    const address = new URL(/value="(http[^"]+)"/.exec(page)?.[1] ?? '')
    expect(address.origin).toBe(server.url)
    return address
  }
  // The second invitation replaces the ticket of the first, as the account still has no password.
  // That is why `lost` gives 404 below.
  const lost = await invite()
  const address = await invite()
  const ticket = address.searchParams.get('ticket') ?? ''
  // Without a password nobody comes in, and an address that was lost leads nowhere.
  expect((await post('/login', { account: 'carl', password: '' })).status).toBe(401)
  expect((await fetch(lost)).status).toBe(404)
  expect(await (await fetch(address)).text()).toContain('carl')
  // A refused password doesn't use up the ticket, which the next two requests still need.
  expect((await post('/invitation', { ticket, password: 'short' })).status).toBe(400)
  // Both requests may find the ticket valid before either password is hashed. `accept` looks again
  // inside the transaction that stores the password, so the later one gets 404.
  const tries = ['long enough', 'quick enough'].map((password) => post('/invitation', { ticket, password }))
  const statuses = (await Promise.all(tries)).map(({ status }) => status)
  // Sorted, because either of the two may win; the sign-ins below are compared in the same way.
  expect(statuses.sort()).toEqual([303, 404])
  expect((await fetch(address)).status).toBe(404)
  const right = ['long enough', 'quick enough'].map((password) => post('/login', { account: 'carl', password }))
  const answers = await Promise.all(right)
  expect(answers.map(({ status }) => status).sort()).toEqual([303, 401])
  // With a password set, the account can't be invited again, which would let a new ticket replace
  // that password.
  expect((await post('/accounts', { account: 'carl' }, server.token)).status).toBe(409)
  // What he tries in a sample is nobody else's.
  const cookie = answers.flatMap(({ headers }) => headers.get('set-cookie')?.split(';', 1) ?? []).join()
  const list = await (await fetch(`${server.url}/`, { headers: { cookie } })).text()
  expect(list).toContain('Rooms, dimensions, sheets')
})
