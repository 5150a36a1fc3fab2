/*
 * Times SQLite by itself in a database file of its own, which is removed afterwards even if a step
 * throws.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'

const ROUNDS = 5

/** Milliseconds in which SQLite alone puts records in place of others, in one transaction that survives a power cut. */
export function writeRecords(records: readonly string[]): number {
  const folder = mkdtempSync(join(tmpdir(), 'velmora-sqlite-'))
  const db = new Database(join(folder, 'records.db'))
  try {
    db.pragma('journal_mode = WAL')
    db.pragma('synchronous = FULL')
    db.exec('CREATE TABLE object (idx INTEGER PRIMARY KEY, record TEXT)')
    const put = db.prepare('INSERT OR REPLACE INTO object VALUES (?, ?)')
    const write = db.transaction(() => {
      for (const [i, record] of records.entries()) put.run(i, record)
    })
    // Fills the empty table outside the measurement, so that the timed rounds replace records and
    // do not add them.
    write()
    const times = Array.from({ length: ROUNDS }, () => {
      const start = performance.now()
      write()
      return performance.now() - start
    })
    // The middle of the sorted times: 5 >> 1 is 2, the third of five.
    return times.sort((a, b) => a - b)[ROUNDS >> 1]
  } finally {
    db.close()
    rmSync(folder, { recursive: true, force: true })
  }
}
