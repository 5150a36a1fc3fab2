import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { afterAll, expect, test } from 'vitest'
import { core, openDatabase } from './db.ts'

const folder = mkdtempSync(join(tmpdir(), 'velmora-db-'))
afterAll(() => rmSync(folder, { recursive: true }))

const notes = { 'notes/1': 'CREATE TABLE note (holder INTEGER REFERENCES holder, text TEXT)' }
const stamps = { 'stamps/1': 'CREATE TABLE stamp (id TEXT)' }
const moreNotes = { ...notes, 'notes/2': "ALTER TABLE note ADD COLUMN author TEXT DEFAULT 'nobody'" }

test('data from before steps had names open, and services bring their tables in any order', () => {
  const file = join(folder, 'drawings.db')
  const old = new Database(file)
  old.exec(core['core/1'])
  old.exec(core['core/2'])
  old.exec(`
    INSERT INTO user (key, id, account, display_name) VALUES (1, 'u', 'anna', 'Anna');
    INSERT INTO holder (key, id, owner, project, record, last_update) VALUES
      (1, '1:a', 1, NULL, '{}', ''), (2, '3:b', 1, 1, '{"name":"Roof"}', '')`)
  old.pragma('user_version = 2')
  old.close()

  const open = (...services: Record<string, string>[]) => {
    const db = openDatabase(file, services)
    const rows = (sql: string) => db.prepare(sql).raw().all()
    return { db, rows }
  }
  const first = open(stamps)
  expect(first.rows('SELECT id, kind FROM holder ORDER BY key')).toEqual([
    ['1:a', 'project'],
    ['3:b', 'drawing'],
  ])
  first.db.close()
  // Somebody else's table comes later, though its service stands before the other one.
  const second = open(notes, stamps)
  second.db.exec("INSERT INTO note VALUES (2, 'Check the gutter')")
  second.db.close()
  const third = open(moreNotes, stamps)
  expect(third.rows('SELECT * FROM note')).toEqual([[2, 'Check the gutter', 'nobody']])
  third.db.close()

  // An older program may lack a service, but must not work on tables that a newer one has changed.
  open(stamps).db.close()
  expect(() => open(notes, stamps)).toThrow('notes/2')
  expect(() => open(moreNotes, notes)).toThrow('one name')
})

test('a damaged database is named, and a missing one is not begun anew beside the files that belong to it', () => {
  const home = join(folder, 'home')
  const file = join(home, 'drawings.db')
  mkdirSync(join(home, 'files/fonts'), { recursive: true })
  writeFileSync(join(home, 'files/fonts/own.ttf'), '')
  openDatabase(file).close()
  writeFileSync(file, 'x'.repeat(5000))
  expect(() => openDatabase(file)).toThrow(`${file} is damaged`)

  rmSync(file)
  mkdirSync(join(home, 'files/pictures'))
  openDatabase(file).close()
  rmSync(file)
  writeFileSync(join(home, 'files/pictures/a.png'), '')
  expect(() => openDatabase(file)).toThrow(`${file} is missing`)
  writeFileSync(file, '')
  expect(() => openDatabase(file)).toThrow(`${file} is missing`)
})
