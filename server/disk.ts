import { open } from 'node:fs/promises'
import type { FastifyInstance } from 'fastify'
import type { Db } from './db.ts'

/** Makes sure that something is on the disk, once for all who wait for that at the same time. */
export class Disk {
  private reached = 0
  private running?: Promise<void>
  private following?: Promise<void>

  /** `stored` counts what was stored so far, `sync` resolves when all that was stored before its call is safe. */
  constructor(
    private readonly stored: () => number,
    private readonly sync: () => Promise<void>,
  ) {}

  /** Resolves when everything that is stored by now would outlast a power cut. */
  async settled(): Promise<void> {
    if (this.stored() === this.reached) return
    // One that is under way may have begun too early.
    this.following ??= this.follow()
    await this.following
  }

  private async follow(): Promise<void> {
    await this.running?.catch(() => undefined)
    this.following = undefined
    const stored = this.stored()
    this.running = this.sync()
    await this.running
    this.reached = stored
  }
}

/**
 * The disk may take a while, during which everybody would wait. So the database only writes its log, and whoever has
 * changed something gets his answer when that is on the disk.
 */
export async function answerWhenStored(app: FastifyInstance, db: Db): Promise<void> {
  // Some disks of a network can't have one.
  if (db.pragma('journal_mode', { simple: true }) !== 'wal') return
  const log = await open(`${db.name}-wal`, 'r+')
  app.addHook('onClose', () => log.close())
  const changes = db.prepare<[], number>('SELECT total_changes()').pluck()
  const disk = new Disk(
    () => changes.get() as number,
    () => log.datasync(),
  )
  db.pragma('synchronous = NORMAL')
  app.addHook('onSend', async ({ method }, { statusCode }) => {
    if (method !== 'GET' && method !== 'HEAD' && statusCode < 400) await disk.settled()
  })
}
