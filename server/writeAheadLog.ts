import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import type { Db } from './db.ts'

/**
 * Milliseconds between two looks, and so many of them that small changes wait. A log that stays short is written over in
 * its place; where it grows, writing waits for the disk.
 */
const LOOK = 250
const PATIENCE = 8
/** Rows that don't wait: what has gathered, whoever writes next would have to carry when the log is full. */
const MANY = 2000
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
  let looks = 0
  let worker: Worker | undefined
  const timer = setInterval(() => {
    // A server that failed to start may have closed it.
    if (!db.open) return clearInterval(timer)
    const now = changes.get() as number
    if (now === carried || (now - carried < MANY && ++looks < PATIENCE)) return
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
