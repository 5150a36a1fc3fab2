/*
 * Damages the database file on purpose and checks what a server can still do with it. The cases
 * share one course: a test server writes data and is closed, pagesOf finds the bytes of a table or
 * an index, these are overwritten with the letter q, and a new server starts on the same folder.
 * The order matters, since the file is read and written back as a whole and nobody else may write
 * to it meanwhile.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterEach, expect, test, vi } from 'vitest'
import { TypeEnum } from '#common/objectTypes.ts'
import { drawingEndpoints } from '#common/protocol/drawings.ts'
import type { StoredRecord } from '#common/protocol/records.ts'
import { startTestServer } from '#testing/server.ts'
import { openServices } from './services.ts'

/**
 * The path is made once and shared by all cases, while the folder is removed after each, so that
 * no case meets the damage of the one before.
 */
const dataDir = mkdtempSync(join(tmpdir(), 'velmora-mending-'))
afterEach(() => rmSync(dataDir, { recursive: true }))

/** Where a table or an index of the database stands in its file. */
function pagesOf(file: string, name: string): { from: number; to: number }[] {
  // dbstat has a row for each page, counted from 1: with pages of 4096 bytes, page 3 runs from
  // 8192 to 12288, the end not included, as fill expects it. A name that is neither table nor
  // index gives no rows and so an empty list.
  const db = new Database(file)
  const size = db.pragma('page_size', { simple: true }) as number
  const pages = db.prepare<[string], number>('SELECT pageno FROM dbstat WHERE name = ?').pluck().all(name)
  db.close()
  return pages.map((page) => ({ from: (page - 1) * size, to: page * size }))
}

// log is a piece of what has to be told on console.error; without it, that check is left out.
// isLost marks the table without which the server must refuse to start.
test.each([
  // All of them were there when the server began.
  { spoiled: 'user', log: 'of which only a part is known' },
  { spoiled: 'half_written', log: '"half_written"' },
  { spoiled: 'session', log: '"session"' },
  { spoiled: 'step', log: 'drawings.db is damaged', isLost: true },
  { spoiled: 'holder_listed' },
])(
  'a server starts when its table $spoiled can be read no more, or says what can be done',
  async ({ spoiled, log, isLost }) => {
    const told = vi.spyOn(console, 'error').mockReturnValue()
    let server = await startTestServer({ dataDir })
    const anna = await server.addUser('anna')
    await server.close()
    const file = join(dataDir, 'drawings.db')
    const bytes = readFileSync(file)
    // Overwriting in place keeps the length of the file and the position of all other pages.
    for (const { from, to } of pagesOf(file, spoiled)) bytes.fill('q', from, to)
    writeFileSync(file, bytes)

    if (isLost) return expect(startTestServer({ dataDir })).rejects.toThrow(/drawings\.db is damaged.*main\.js backup/)
    server = await startTestServer({ dataDir })
    const { body: drawings } = await server.ask(drawingEndpoints.drawings)
    expect(drawings.length).toBeGreaterThan(3)
    if (log) expect(String(told.mock.calls)).toContain(log)
    const services = openServices(dataDir)
    // Whose password is lost gets a new one, and is who he was.
    if (spoiled === 'user') await services.accounts.setPassword('anna', 'something else')
    // The same id as before the damage shows that the account was kept and not made anew.
    expect(services.accounts.find('anna')?.id).toBe(anna.user.id)
    services.close()
    await server.close()
  },
)

test.each([
  { what: 'the index of its objects', spoiled: 'sqlite_autoindex_object_1' },
  { what: 'its own record', spoiled: 'holder' },
  { what: 'its own record, which nobody had changed,', spoiled: 'holder', isLost: true },
  { what: 'a word in its own record', spoiled: '"ltscale":', isLost: true },
])('a drawing opens and can be changed when $what can be read no more', async ({ spoiled, isLost }) => {
  vi.spyOn(console, 'error').mockReturnValue()
  let server = await startTestServer({ dataDir })
  const { id, objects } = await server.newDrawing([
    { typeName: 'line', x1: 1 },
    { typeName: 'line', x1: 2 },
  ])
  const lines = async (): Promise<StoredRecord[]> => {
    const { status, body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id } })
    expect(status).toBe(200)
    const records = String(body).trim().split('\n')
    return records.map((record) => JSON.parse(record))
  }
  // The two cases with "holder" differ only in this step: after a commit to the drawing its record
  // is expected back whole, without one it comes back marked with lostSettings.
  if (!isLost) {
    const [drawing] = await lines()
    const payload = { ...drawing, name: 'Roof', systemVariable: { drawingRatio: 50 } }
    await server.commit(id, [{ action: 'update', type: TypeEnum.drawing, payload }])
  }
  const before = await lines()
  await server.close()

  const file = join(dataDir, 'drawings.db')
  const bytes = readFileSync(file)
  for (const { from, to } of pagesOf(file, spoiled)) bytes.fill('q', from, to)
  // Only a search word that begins with a quotation mark gets here, for it is text within records
  // and not a table. Each hit is overwritten before the next search starts at the same place,
  // which is why the loop moves on and ends at -1.
  for (let at = bytes.indexOf(spoiled); spoiled.startsWith('"') && at >= 0; at = bytes.indexOf(spoiled, at))
    bytes.fill('q', at, at + spoiled.length)
  writeFileSync(file, bytes)

  server = await startTestServer({ dataDir })
  const [drawing, ...others] = before
  // The lines have to come back in their old order and unchanged; only the first record, the
  // drawing's own, may differ.
  expect(await lines()).toEqual([{ ...drawing, ...(isLost && { lostSettings: true }) }, ...others])
  const change = { action: 'update' as const, type: TypeEnum.line, payload: { id: objects[0], x1: 7 } }
  expect((await server.commit(id, [change])).status).toBe(200)
  // A second drawing shows that new objects can still be stored, not only old ones changed.
  expect((await server.newDrawing([{ typeName: 'line' }])).objects).toHaveLength(1)
  await server.close()
})

test.each([
  { what: 'the newest page on which steps are written', spoiled: 'batch', isLast: true },
  { what: 'an index of the steps', spoiled: 'batch_batch_id' },
  { what: 'another index of the steps', spoiled: 'sqlite_autoindex_batch_1' },
])('people go on drawing when $what can be read no more', async ({ spoiled, isLast }) => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  let server = await startTestServer({ dataDir })
  const { id, objects } = await server.newDrawing([{ typeName: 'line', x1: 1 }])
  const draw = (x1: number) =>
    server.commit(id, [
      { action: 'update', type: TypeEnum.line, payload: { id: objects[0], x1, note: 'x'.repeat(500) } },
    ])
  // Each step carries a note of 500 characters, so 60 of them give the table at least 30,000
  // characters to hold.
  for (let i = 0; i < 60; i++) expect((await draw(i)).status).toBe(200)
  await server.close()
  const file = join(dataDir, 'drawings.db')
  const bytes = readFileSync(file)
  const pages = pagesOf(file, spoiled)
  // For the table only the last page listed is spoiled and the earlier steps stay readable; an
  // index is spoiled as a whole.
  for (const { from, to } of isLast ? pages.slice(-1) : pages) bytes.fill('q', from, to)
  writeFileSync(file, bytes)

  server = await startTestServer({ dataDir })
  expect((await draw(100)).status).toBe(200)
  // The second change has to follow on a step that was itself written after the damage.
  expect((await draw(101)).status).toBe(200)
  expect(String(told.mock.calls)).toContain('table "batch"')
  const { body } = await server.ask(drawingEndpoints.loadDrawing, { path: { id } })
  // Finding the value of the last change shows that it was stored and not merely answered with
  // 200.
  expect(String(body)).toContain('"x1":101')
  await server.close()
})
