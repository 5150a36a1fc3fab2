/*
 * Ages, damages or removes real database files in a temporary folder, then checks what
 * `openDatabase` makes of them: it brings them up to date, or refuses with a message that tells
 * why. Each test has a file or folder of its own. Connections are closed before a file is touched
 * or opened again, because recent changes may otherwise still lie in the write-ahead file beside
 * it.
 */
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, expect, test, vi } from 'vitest'
import { core, openDatabase } from './db.ts'
import { presentRecords } from './presentRecords.ts'

const folder = mkdtempSync(join(tmpdir(), 'velmora-db-'))
afterAll(() => rmSync(folder, { recursive: true }))

const notes = { 'notes/1': 'CREATE TABLE note (holder INTEGER REFERENCES holder, text TEXT)' }
const stamps = { 'stamps/1': 'CREATE TABLE stamp (id TEXT)' }
/**
 * Keeps `notes/1` as it was and adds a step, as a later release of the same service would.
 */
const moreNotes = { ...notes, 'notes/2': "ALTER TABLE note ADD COLUMN author TEXT DEFAULT 'nobody'" }

test('data from before steps had names open, and services bring their tables in any order', () => {
  const file = join(folder, 'drawings.db')
  // Opened without `openDatabase`, which would take every core step and leave nothing old to test.
  const old = new Database(file)
  old.exec(core['core/1'])
  old.exec(core['core/2'])
  old.exec(`
    INSERT INTO user (key, id, account, display_name) VALUES (1, 'u', 'anna', 'Anna');
    INSERT INTO holder (key, id, owner, project, record, last_update) VALUES
      (1, '1:a', 1, NULL, '{}', ''), (2, '3:b', 1, 1, '{"name":"Roof"}', '')`)
  // Two steps count as taken, so the next opening begins with `core/3`. With 0 it would create the
  // table `user` again and fail.
  old.pragma('user_version = 2')
  old.close()

  const open = (...services: Record<string, string>[]) => {
    const db = openDatabase(file, services)
    const rows = (sql: string) => db.prepare(sql).raw().all()
    return { db, rows }
  }
  const first = open(stamps)
  // `core/3` goes by the project column: the first row has none and becomes a project, the second
  // lies in project 1 and stays a drawing.
  expect(first.rows('SELECT id, kind FROM holder ORDER BY key')).toEqual([
    ['1:a', 'project'],
    ['3:b', 'drawing'],
  ])
  first.db.close()
  // Somebody else's table comes later, though its service stands before the other one.
  const second = open(notes, stamps)
  // Written before `notes/2` exists, so the next opening has to give this row the default author.
  second.db.exec("INSERT INTO note VALUES (2, 'Check the gutter')")
  second.db.close()
  const third = open(moreNotes, stamps)
  expect(third.rows('SELECT * FROM note')).toEqual([[2, 'Check the gutter', 'nobody']])
  third.db.close()

  // An older program may lack a service, but must not work on tables that a newer one has changed.
  open(stamps).db.close()
  // The file has seen `notes/2`, and this program knows the topic `notes` only up to `notes/1`.
  // The opening just before passed because it has no step of that topic.
  expect(() => open(notes, stamps)).toThrow('notes/2')
  expect(() => open(moreNotes, notes)).toThrow('one name')
})

test('a damaged database is named, and a missing one is not begun anew beside the files that belong to it', () => {
  const home = join(folder, 'home')
  const file = join(home, 'drawings.db')
  mkdirSync(join(home, 'files/fonts'), { recursive: true })
  writeFileSync(join(home, 'files/fonts/own.ttf'), '')
  // Passes although a font lies there: the fonts folder doesn't count as a sign of an earlier
  // database.
  openDatabase(file).close()
  writeFileSync(file, 'x'.repeat(5000))
  expect(() => openDatabase(file)).toThrow(`${file} is damaged`)

  rmSync(file)
  mkdirSync(join(home, 'files/pictures'))
  // The pictures folder is still empty, so a new database may begin; the picture added below
  // changes that.
  openDatabase(file).close()
  rmSync(file)
  writeFileSync(join(home, 'files/pictures/a.png'), '')
  expect(() => openDatabase(file)).toThrow(`${file} is missing`)
  writeFileSync(file, '')
  expect(() => openDatabase(file)).toThrow(`${file} is missing`)
})

test('a bad spot on the disk takes only the object that lies on it', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const file = join(folder, 'spot.db')
  const before = openDatabase(file)
  // The middle record is far longer than a page of the file and runs on over further pages, which
  // can be spoiled without touching its neighbours.
  const records = ['{"x":1}', `{"note":"${'q'.repeat(20_000)}"}`, '{"x":3}']
  before.exec("INSERT INTO user (key, id, account, display_name) VALUES (1, 'u', 'anna', 'Anna')")
  before.exec("INSERT INTO holder (key, id, owner, record, last_update) VALUES (1, '3:a', 1, '{}', '')")
  const put = before.prepare('INSERT INTO object (holder, idx, type, record) VALUES (1, ?, 4, ?)')
  for (const [i, record] of records.entries()) put.run(i + 1, record)
  // A row without a record is a deleted object, and must not turn up among the results.
  put.run(9, null)
  before.close()

  const bytes = readFileSync(file)
  // The header of an SQLite file holds the page size in two bytes at offset 16.
  const size = bytes.readUInt16BE(16)
  // 113 is the letter q. The first four bytes are left out, since they hold no text.
  const isInside = (page: number) => bytes.subarray(page + 4, page + size).every((letter) => letter === 113)
  const pages = Array.from({ length: bytes.length / size }, (_, i) => i * size)
  // Each page of a long text begins with the number of the next one.
  bytes.writeUInt32BE(0xffffff, pages.find(isInside))
  // The page number written above lies far beyond the end of this small file, so the long record
  // breaks off there.
  writeFileSync(file, bytes)

  const db = openDatabase(file)
  const [first, lost, ...others] = presentRecords(db, 1)
  expect([first, others]).toEqual([records[0], [records[2]]])
  // The lost record keeps its place in the list, as a text that is no JSON.
  expect(() => JSON.parse(lost)).toThrow()
  // Type 4 and index 2 name the object with the long record.
  expect(log.mock.lastCall?.[0]).toContain('4:2')
  db.close()
})

test('an empty file, and a copy that was broken off, are no new office', () => {
  // In the second round `drawings.db` itself doesn't exist; the `.part` file alone is enough for a
  // refusal.
  for (const name of ['drawings.db', 'drawings.db.part']) {
    const home = mkdtempSync(join(folder, 'left-'))
    writeFileSync(join(home, name), '')
    expect(() => openDatabase(join(home, 'drawings.db'))).toThrow('missing or empty')
  }
})
