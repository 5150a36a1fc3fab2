/*
 * Checks who may see, copy, create and change projects, drawings and settings, with the server's
 * owner and a second account, anna, as the two sides. All tests share one server, one drawing
 * `plan` and the owner's first project, so their order matters: the first test expects exactly two
 * drawings named `Test`, and later tests add more. Access to `plan` is given and taken back along
 * the way, and the copy test starts from the state in which anna has none.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import { settingEndpoints } from '#common/protocol/settings.ts'
import { startTestServer, type TestDrawing, type TestServer, type TestUser } from '#testing/server.ts'

let server: TestServer
let anna: TestUser
let plan: TestDrawing
let projectId: string
beforeAll(async () => {
  server = await startTestServer()
  anna = await server.addUser('anna')
  plan = await server.newDrawing([{ typeName: 'line', x1: 0, y1: 0, x2: 1, y2: 1 }])
  const { body } = await server.ask(projectEndpoints.ownProjects, { path: { account: 'owner' } })
  projectId = body?.result.items[0].id ?? ''
})
afterAll(() => server.close())

/**
 * Sorted, so that the checks don't depend on the order in which the server lists things.
 */
const names = (list: { name: string }[] = []) => list.map(({ name }) => name).sort()
/**
 * Each call states the whole access anew: without an account the member list is empty, so
 * `share(id)` takes back whatever was given before.
 */
const share = (id: string, account?: string, isPublic = false) =>
  server.ask(drawingEndpoints.setAccess, {
    path: { id },
    body: { isPublic, members: account ? [{ account, right: 'read' }] : [] },
  })

test('projects and drawings are listed for whoever may read them, and nothing else is named', async () => {
  const { token } = anna
  // A second drawing that is never shared. Without it, a project that shows too much would still
  // give the count of 1 expected below.
  await server.newDrawing()
  // Asks five ways as anna and boils the answers down to one row: shared projects, public
  // projects, drawings inside the project (or the status if that is refused), drawings found,
  // parents. Sharing `plan` with her turns [0, 0, 403, 0, 0] into [1, 0, 1, 1, 2].
  const see = async () => {
    const shared = await server.ask(projectEndpoints.sharedProjects, { token })
    const open = await server.ask(projectEndpoints.publicProjects, { token })
    const inside = await server.ask(projectEndpoints.projectStructure, { path: { id: projectId }, token })
    const found = await server.ask(projectEndpoints.searchResources, { body: { keyWord: 'tes' }, token })
    const parents = await server.ask(projectEndpoints.resourceParents, { body: [plan.id, projectId], token })
    return [
      shared.body?.result.items.length,
      open.body?.result.length,
      inside.status === 200 ? inside.body?.result.drawings.length : inside.status,
      found.body?.result.drawings.length,
      parents.body?.result.length,
    ]
  }
  expect(await see()).toEqual([0, 0, 403, 0, 0])
  await share(plan.id, 'anna')
  expect(await see()).toEqual([1, 0, 1, 1, 2])
  await share(plan.id, undefined, true)
  // Public access replaces her membership, so the project moves from the shared list to the public
  // one, while the other three values stay.
  expect(await see()).toEqual([0, 1, 1, 1, 2])
  await share(plan.id)

  const all = await server.ask(projectEndpoints.projectStructure, { path: { id: projectId } })
  // The project may also hold drawings whose names begin with `Sample `; only those made by these
  // tests are counted.
  const drawn = names(all.body?.result.drawings).filter((name) => !name.startsWith('Sample '))
  expect(drawn).toEqual(['Test', 'Test'])
  // Both ask for the owner's projects by account, but with anna's token.
  for (const ask of [
    server.ask(projectEndpoints.ownProjects, { path: { account: 'owner' }, token }),
    server.ask(projectEndpoints.publicProjects, { query: { account: 'owner' }, token }),
  ])
    expect((await ask).status).toBe(403)
})

test('one record that the database can’t read hides no others', async () => {
  const { id } = await server.newDrawing()
  const db = new Database(join(server.dataDir, 'drawings.db'))
  // SQLite's JSON functions refuse more than 1000 levels of nesting. These 1100 arrays inside an
  // object go beyond that, although the text is well-formed JSON.
  const deep = `{"name":"Deep","deep":${'['.repeat(1100)}${']'.repeat(1100)}}`
  // Written straight into the database file next to the running server, since this is about a
  // record that is already stored.
  db.prepare('UPDATE holder SET record = ? WHERE id = ?').run(deep, id)
  db.close()
  const found = await server.ask(projectEndpoints.searchResources, { body: { keyWord: 'tes' } })
  expect(names(found.body?.result.drawings)).toContain('Test')
  await server.newDrawing()
  const { body } = await server.ask(projectEndpoints.projectStructure, { path: { id: projectId } })
  // The record that SQLite refuses is still listed by its identifier, even after another drawing
  // was added to the project.
  expect(body?.result.drawings.map((drawing) => drawing.id)).toContain(id)
})

test('a copy has everything that the drawing shows, under identifiers of its own', async () => {
  const [line] = plan.objects
  // The index is the third part of an identifier, after the type and the part that all objects of
  // a drawing share.
  const index = Number(line.split(':')[2])
  const id = plan.id
  // Moves the line by an offset instead of rewriting its record. The copy has to carry this move
  // along, which the `moves` check at the end looks for.
  const move = { id, offset: [10, 0], moved: { [TypeEnum.line]: [index] } }
  await server.commit(id, [{ action: 'update', type: -1, payload: move }])
  const copyTo = (project: string, token?: string) =>
    server.ask(projectEndpoints.copyDrawing, { body: { drawingId: id, name: 'Copy', projectId: project }, token })
  // Refused twice over: anna can't read the source at this point, and the project isn't hers.
  expect((await copyTo(projectId, anna.token)).status).toBe(403)

  await share(id, 'anna')
  const mine = await server.ask(projectEndpoints.ownProjects, { path: { account: 'anna' }, token: anna.token })
  const home = mine.body?.result.items[0].id ?? ''
  // Now she may read the source, yet the target is still the owner's project. Only her own
  // project, in the next step, accepts the copy.
  expect((await copyTo(projectId, anna.token)).status).toBe(403)
  const { body: made } = await copyTo(home, anna.token)
  const copy = String(made?.result.id)
  const load = async (of: string, token?: string) =>
    String((await server.ask(drawingEndpoints.loadDrawing, { path: { id: of }, token })).body)
  const [source, copied] = [await load(id), await load(copy, anna.token)]
  // The middle part of an identifier, which differs from drawing to drawing.
  const hashOf = (of: string) => of.split(':')[1]
  expect(copied).not.toContain(hashOf(id))
  // A loaded drawing is text with one record per line. The first line describes the drawing itself
  // and is checked on its own, so it is cut off here.
  const objects = (text: string) => text.trim().split('\n').slice(1).join('\n')
  // Apart from the exchanged hash, the objects must match character for character and in the same
  // order.
  expect(objects(copied)).toBe(objects(source).replaceAll(hashOf(id), hashOf(copy)))
  expect(JSON.parse(copied.split('\n', 1)[0])).toMatchObject({
    name: 'Copy',
    owner: 'anna',
    revision: 0,
    project_id: home,
    moves: [{ offset: [10, 0] }],
  })
  // The next object doesn't take the place of an old one, and the owner of the source has no right to the copy.
  expect((await server.ask(drawingEndpoints.loadDrawing, { path: { id: copy } })).status).toBe(403)
})

test('a new drawing is made only in a project of one’s own', async () => {
  // Without a token the request is made as the owner, as the second check shows.
  const add = (token?: string) =>
    server.ask(projectEndpoints.addDrawing, { body: { name: 'Roof', project_id: projectId }, token })
  expect((await add(anna.token)).status).toBe(403)
  expect((await add()).body?.result).toMatchObject({ name: 'Roof', owner: 'owner', project_id: projectId })
})

test('settings belong to the account: one record of each type, which nobody else changes', async () => {
  const add = async (type: string | number, settingInfo: string, token?: string) =>
    (await server.ask(settingEndpoints.addUserSetting, { body: { type, settingInfo }, token })).body?.result.id ?? ''
  const first = await add(1, '{"a":1}')
  // The number 1 and the text `1` name the same type, so the second call changes the first record
  // and returns its identifier.
  expect(await add('1', '{"a":2}')).toBe(first)
  await add('snap', '{}')
  await add('1', '{}', anna.token)
  const update = (token?: string) =>
    server.ask(settingEndpoints.updateUserSetting, { path: { id: first }, body: { settingInfo: '{"a":3}' }, token })
  // For anna the owner's setting doesn't exist: she gets 404, not 403.
  expect([(await update(anna.token)).status, (await update()).status]).toEqual([404, 200])
  const bars = { left: '[]', right: '["Zoom"]', top: '[]' }
  await server.ask(settingEndpoints.setToolbars, { body: bars })
  const { body } = await server.ask(settingEndpoints.userSettings)
  expect(body?.result).toEqual({
    userSetting: [
      { id: first, type: '1', settingInfo: '{"a":3}' },
      { id: expect.any(String), type: 'snap', settingInfo: '{}' },
    ],
    toolbar: bars,
  })
  // One character more than 2 ** 20, that is 1,048,577.
  const long = await server.ask(settingEndpoints.addUserSetting, {
    body: { type: 'x', settingInfo: 'x'.repeat(2 ** 20 + 1) },
  })
  expect(long.status).toBe(413)
})
