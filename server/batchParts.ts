import type { BatchItem } from '#common/protocol/records.ts'
import type { User } from './accounts.ts'
import type { Db } from './db.ts'
import type { Holder } from './drawings.ts'
import { readLargeJson } from './largeJson.ts'
import { mustBe, Refusal } from './refusal.ts'

/** Of one step: 50,000 objects of disciplines have 220 MB. */
const MOST_PARTS = 48
/** Signs that one account may have lying here. */
const MOST_SIGNS = 512 * 1024 * 1024
/** Milliseconds after which nobody sends the rest any more. */
const PATIENCE = 30 * 60_000

export const batchPartSteps = {
  'batchParts/1': `CREATE TABLE batch_part (
    user INTEGER NOT NULL REFERENCES user,
    holder INTEGER NOT NULL REFERENCES holder,
    batch_id TEXT NOT NULL,
    part INTEGER NOT NULL,
    time INTEGER NOT NULL,
    size INTEGER NOT NULL,
    content TEXT NOT NULL,
    PRIMARY KEY (user, holder, batch_id, part)
  )`,
}

/** What came of steps that are too large for one request. Nothing of it is in a drawing before its step is whole. */
export class BatchParts {
  constructor(private readonly db: Db) {}

  put(user: User, { key }: Holder, batchId: string, part: number, text: string): void {
    mustBe(batchId, 'batch-id')
    mustBe(Number.isSafeInteger(part) && part >= 0, 'part')
    if (part >= MOST_PARTS) throw new Refusal('TOO_LARGE')
    this.db.prepare('DELETE FROM batch_part WHERE time < ?').run(Date.now() - PATIENCE)
    const held = this.db
      .prepare<[number, number, string, number], number | null>(
        `SELECT sum(size) FROM batch_part
         WHERE user = ? AND NOT (holder = ? AND batch_id = ? AND part = ?)`,
      )
      .pluck()
      .get(user.key, key, batchId, part)
    if ((held ?? 0) + text.length > MOST_SIGNS) throw new Refusal('TOO_LARGE')
    this.db
      .prepare('INSERT OR REPLACE INTO batch_part VALUES (?, ?, ?, ?, ?, ?, ?)')
      .run(user.key, key, batchId, part, Date.now(), text.length, text)
  }

  /** The items of the first parts. When one is missing the sender begins anew. */
  async read(user: User, { key }: Holder, batchId: string, count: number): Promise<BatchItem[]> {
    const one = this.db
      .prepare<[number, number, string, number], string>(
        'SELECT content FROM batch_part WHERE user = ? AND holder = ? AND batch_id = ? AND part = ?',
      )
      .pluck()
    const items: BatchItem[] = []
    for (let part = 0; part < count; part++) {
      const text = one.get(user.key, key, batchId, part)
      if (text === undefined) throw new Refusal('BUSY')
      for (const item of (await readLargeJson(text)) as BatchItem[]) items.push(item)
    }
    return items
  }

  drop(user: User, { key }: Holder, batchId: string): void {
    this.db.prepare('DELETE FROM batch_part WHERE user = ? AND holder = ? AND batch_id = ?').run(user.key, key, batchId)
  }
}
