/*
 * Saves, reads, restores, copies and deletes versions through the endpoints of one server, which
 * runs for the whole file. Each test makes drawings of its own, so what the others leave does not
 * disturb it, and anna stands for somebody who is not their owner. The server works in the process
 * of the tests: replacing a method of `Versions` or the clock reaches it. One test goes round the
 * endpoints and changes the database itself, to set up a state that only an interrupted server
 * leaves.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { batchEndpoints } from '#common/protocol/batches.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { DrawingNotice } from '#common/protocol/records.ts'
import { referenceEndpoints } from '#common/protocol/references.ts'
import { AUTOMATIC_BACKUP, versionEndpoints } from '#common/protocol/versions.ts'
import { type Listener, startTestServer, type TestServer, type TestUser } from '#testing/server.ts'
import { Versions } from './versions.ts'

let server: TestServer
let anna: TestUser
beforeAll(async () => {
  server = await startTestServer()
  anna = await server.addUser('anna')
})
afterAll(() => server.close())

const line = (x2: number) => ({ typeName: 'line' as const, x1: 0, y1: 0, x2, y2: 0 })

const save = (id: string, name: string, token?: string) =>
  server.ask(versionEndpoints.createVersion, { path: { id }, body: { name }, token })

/**
 * A loaded drawing is text with one JSON record in each line. The first is about the drawing
 * itself and is cut off; of the others only those with an `x2` are kept, which leaves the lines.
 */
async function linesOf(id: string): Promise<{ id: string; x2: number }[]> {
  const { status, body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id } })
  expect(status).toBe(200)
  const records = String(body).trim().split('\n').slice(1)
  return records.map((text) => JSON.parse(text)).filter(({ x2 }) => x2 !== undefined)
}

/**
 * Passes over messages of other kinds. When no notice comes it goes on waiting, and the test fails
 * by running out of time.
 */
async function noticeFor(page: Listener): Promise<DrawingNotice> {
  for (;;) {
    const message = await page.next()
    if ('notice' in message) return message
  }
}

test('a version stays as it was, and is read by whoever may read its drawing', async () => {
  const drawing = await server.newDrawing([line(10)])
  const { id, objects } = drawing
  // The name is saved without its spaces, which is why the same name without them is refused with
  // 409 below.
  const { body: first } = await save(id, ' 1 ')
  expect(first).toMatchObject({ name: '1', description: '' })
  expect((await save(id, '1')).status).toBe(409)
  // Changes the drawing after the copy was made; the version must still show 10.
  await server.commit(id, [{ action: 'update', type: TypeEnum.line, payload: { id: objects[0], ...line(20) } }])

  const version = first.versionDrawingId
  const [kept] = await linesOf(version)
  expect(kept.x2).toBe(10)
  // It stands for itself: nothing in it names the drawing that it was taken from.
  expect(kept.id.split(':')[1]).toBe(version.split(':')[1])
  const change = { action: 'destroy' as const, type: TypeEnum.line, payload: kept.id }
  expect((await server.commit(version, [change])).status).toBe(403)
  const { body: listed } = await server.ask(drawingEndpoints.drawings)
  expect(listed.some((one) => one.id === version)).toBe(false)

  const read = () => server.ask(drawingEndpoints.loadDrawing, { path: { id: version }, token: anna.token })
  expect((await read()).status).toBe(403)
  const body = { isPublic: false, members: [{ account: 'anna', right: 'edit' as const }] }
  // The right is given for the drawing, not for the version, and opens the version all the same.
  await server.ask(drawingEndpoints.setAccess, { path: { id }, body })
  expect((await read()).status).toBe(200)
  const path = { id, version }
  // Anna may edit the drawing by now, but that is not enough to delete a version of it.
  expect((await server.ask(versionEndpoints.deleteVersion, { path, token: anna.token })).status).toBe(403)
  expect((await server.ask(versionEndpoints.deleteVersion, { path })).status).toBe(200)
  expect((await read()).status).toBe(404)
})

test('a restored drawing shows the version, keeps what it showed, and tells the others', async () => {
  const { id, objects } = await server.newDrawing([line(10), line(11)])
  const { body: version } = await save(id, '1')
  // One change for each way in which a drawing can differ from its version: the first line has
  // another record, the second is missing and has to come back, and number 90 is in the drawing
  // alone and has to go.
  await server.commit(id, [
    { action: 'update', type: TypeEnum.line, payload: { id: objects[0], ...line(20) } },
    { action: 'destroy', type: TypeEnum.line, payload: objects[1] },
    { action: 'create', type: TypeEnum.line, payload: { id: `${TypeEnum.line}:${id.split(':')[1]}:90`, ...line(30) } },
  ])
  // Joined before the restoring, or the notice about it would be missed.
  const page = await server.join(id)
  const path = { id, version: version.id }
  expect((await server.ask(versionEndpoints.restoreVersion, { path, body: {} })).status).toBe(200)
  expect((await linesOf(id)).map((one) => [one.id, one.x2])).toEqual([
    [objects[0], 10],
    [objects[1], 11],
  ])
  expect(await noticeFor(page)).toMatchObject({ commandName: 'restoreVersion' })

  // A page that knows the drawing from before can't catch up, one that has loaded it since can.
  const { body: record } = await server.ask(drawingEndpoints.loadDrawing, { path: { id } })
  // Restoring raises the revision by one and keeps batches only from the one after that. From
  // revision 5 it goes to 6, and batches are kept from 7 on. A page that knows 5 lacks batch 6 and
  // gets 410; one that knows 6 gets batch 7, the commit made below.
  const { revision } = JSON.parse(String(record).split('\n')[0])
  const after = (known: number) => server.ask(batchEndpoints.batchesAfter, { path: { id }, query: { after: known } })
  expect((await after(revision - 1)).status).toBe(410)
  await server.commit(id, [{ action: 'destroy', type: TypeEnum.line, payload: objects[1] }])
  expect((await after(revision)).body).toHaveLength(1)

  const { body: all } = await server.ask(versionEndpoints.versions, { path: { id }, query: { all: true } })
  // The newest comes first: the backup was made by the restoring, later than the version saved by
  // hand.
  expect(all.map(({ type }) => type)).toEqual([AUTOMATIC_BACKUP, ''])
  // The backup holds what was shown just before: the changed line and the new one, without the one
  // that had been destroyed.
  expect((await linesOf(all[0].versionDrawingId)).map(({ x2 }) => x2)).toEqual([20, 30])
})

test('whoever loses his right while his version is being saved has saved none', async () => {
  const { id } = await server.newDrawing([line(10)])
  const share = (...members: { account: string; right: 'edit' }[]) =>
    server.ask(drawingEndpoints.setAccess, { path: { id }, body: { isPublic: false, members } })
  await share({ account: 'anna', right: 'edit' })
  // Taken before the spy replaces it; otherwise the replacement would call itself without end.
  const { copy } = Versions.prototype
  // Does the real copying and then takes anna's right away, before the endpoint goes on. A check
  // made only at the start would let the version through.
  vi.spyOn(Versions.prototype, 'copy').mockImplementation(async function (this: Versions, ...about) {
    const made = await copy.apply(this, about)
    await share()
    return made
  })
  expect((await save(id, '1', anna.token)).status).toBe(403)
  expect((await server.ask(versionEndpoints.versions, { path: { id } })).body).toEqual([])
})

test('a version becomes a drawing of whoever asks, once under each name', async () => {
  const { id } = await server.newDrawing([line(10)])
  const { body: version } = await save(id, '1')
  const ask = (name: string) =>
    server.ask(versionEndpoints.saveAsVersion, { path: { id, version: version.id }, body: { name } })
  const { body: made } = await ask('From a version')
  expect((await linesOf(made.id)).map(({ x2 }) => x2)).toEqual([10])
  // The new drawing is an ordinary one: it is listed, and before the others.
  expect((await server.ask(drawingEndpoints.drawings)).body[0]).toMatchObject({ id: made.id, name: 'From a version' })
  expect((await ask('From a version')).status).toBe(409)
})

test('drawings that refer to an older state are counted, and hear of the new one', async () => {
  const source = await server.newDrawing([line(10)])
  const reference = { typeName: 'blockReference' as const, isXref: true, extractId: source.id }
  const host = await server.newDrawing([reference])
  // A drawing of anna's, which the owner of the source may not see. It separates being counted
  // from being named.
  const hidden = await server.ask(drawingEndpoints.createDrawing, { body: { name: 'Hidden' }, token: anna.token })
  const share = { isPublic: true, members: [] }
  await server.ask(drawingEndpoints.setAccess, { path: { id: source.id }, body: share })
  // The id is put together by hand from the type, the part that names the drawing, and a number
  // that is free in it.
  const strange = { ...reference, id: `${TypeEnum.blockReference}:${hidden.body.id.split(':')[1]}:9` }
  await server.commit(
    hidden.body.id,
    [{ action: 'create', type: TypeEnum.blockReference, payload: { ...strange, parent_id: hidden.body.id } }],
    { token: anna.token },
  )
  const asked = () => server.ask(referenceEndpoints.referring, { path: { id: source.id } })
  // Both drawings count, but anna's is an empty object in the list. As long as the source has no
  // version, none of them refers to an older state.
  expect((await asked()).body).toEqual({
    totalRefCount: 2,
    notLatestVersionReferences: [],
    shownIn: [{ drawingId: host.id, name: expect.anything() }, {}],
  })

  // Only the page of the referring drawing is open, so the notice arrives there although it was
  // the source that changed.
  const page = await server.join(host.id)
  const { body: version } = await save(source.id, '1')
  // Anna's drawing counts, but the owner may not know what it is.
  expect((await asked()).body.notLatestVersionReferences).toEqual([{ drawingId: host.id, name: expect.anything() }, {}])
  const { commandName, content } = await noticeFor(page)
  expect(commandName).toBe('xref')
  // The payload is JSON inside the notice, so it is parsed again. The reference still points to
  // the source itself, while the latest state is the version just saved.
  expect(JSON.parse(content[0].payload)).toEqual({
    latestVersionDrawingId: version.versionDrawingId,
    currentVersionDrawingId: source.id,
  })
})

test('a version that was being deleted when the server ended is gone after its next start', async () => {
  const { id } = await server.newDrawing([line(10)])
  const { body: version } = await save(id, '1')
  // A second connection to the file that the server uses. It stays open through the restart, so
  // the same statement can count before and after.
  const db = new Database(join(server.dataDir, 'drawings.db'))
  const key = db.prepare<[string], number>('SELECT key FROM holder WHERE id = ?').pluck().get(version.id)
  db.prepare('DELETE FROM version WHERE holder = ?').run(key)
  // The same mark that `discard` sets before it starts to drop rows. The objects are still there,
  // as if the server had ended right after that.
  db.prepare("UPDATE holder SET kind = 'deleted' WHERE key = ?").run(key)
  const left = db.prepare<[unknown], number>('SELECT count(*) FROM object WHERE holder = ?').pluck()
  // Makes sure that something is left to remove; otherwise a count of 0 after the restart would
  // prove nothing.
  expect(left.get(key)).toBeGreaterThan(0)
  await server.restart()
  // The rows may go only after the server has started, so the count is asked again until it is 0.
  await vi.waitFor(() => expect(left.get(key)).toBe(0))
  db.close()
})

test('the last version is the latest one, also when the clock was set back', async () => {
  const { id } = await server.newDrawing([line(10)])
  await save(id, 'first')
  // This moment lies in 2001, long before the first version. By the clock alone the second version
  // would sort behind it.
  vi.spyOn(Date, 'now').mockReturnValue(1e12)
  await save(id, 'second')
  const { body } = await server.ask(versionEndpoints.versions, { path: { id } })
  expect(body.map(({ name }) => name)).toEqual(['second', 'first'])
  // The later version gets a later time than the one before it, whatever the clock says.
  expect(body[0].createdAt).toBeGreaterThan(body[1].createdAt)
})
