import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import type { Db } from './db.ts'

/** Milliseconds between two looks. */
const LOOK = 250
/**
 * Whoever writes first into a log that was carried over begins it anew, and waits for the disk. So that happens when
 * nothing was stored for so many looks, or after so many in which there was no rest, or with so many rows.
 */
const QUIET = 4
const PATIENCE = 40
const MANY = 20_000
/**
 * Pages that the log may have, a gigabyte: then whoever writes does the thread's work. Long readers keep both from ending
 * it, so earlier that would only cost everybody time.
 */
const MOST_PAGES = 250_000

/** It can't be a file of its own: neither the build nor the tests would put it where a thread finds it. */
const program = `
const { parentPort, workerData } = require('node:worker_threads')
const db = new (require(workerData.driver))(workerData.file)
db.pragma('synchronous = FULL')
parentPort.on('message', () => {
  try {
    db.pragma('wal_checkpoint(PASSIVE)')
  } catch (error) {
    console.warn('The log of the database could not be carried over', error)
  }
})`

/**
 * What is stored goes into a log first. Carrying it from there into the file waits for the disk, so a thread of its own
 * does it, and nobody's step has to. Answers what ends it.
 */
export function carryLogOver(db: Db): () => void {
  db.pragma(`wal_autocheckpoint = ${MOST_PAGES}`)
  const changes = db.prepare<[], number>('SELECT total_changes()').pluck()
  let carried = changes.get() as number
  let seen = carried
  let looks = 0
  let quiet = 0
  let worker: Worker | undefined
  const timer = setInterval(() => {
    // A server that failed to start may have closed it.
    if (!db.open) return clearInterval(timer)
    const now = changes.get() as number
    if (now === carried) return
    quiet = now === seen ? quiet + 1 : 0
    seen = now
    if (quiet < QUIET && ++looks < PATIENCE && now - carried < MANY) return
    looks = 0
    carried = now
    if (!worker) {
      const driver = createRequire(import.meta.url).resolve('better-sqlite3')
      worker = new Worker(program, { eval: true, workerData: { driver, file: db.name } })
      worker.unref()
      worker.on('error', (error) => {
        console.warn('The log of the database is carried over by whoever writes', error)
        clearInterval(timer)
        if (db.open) db.pragma('wal_autocheckpoint = 1000')
      })
    }
    worker.postMessage('')
  }, LOOK)
  timer.unref()
  return () => {
    clearInterval(timer)
    void worker?.terminate()
  }
}
