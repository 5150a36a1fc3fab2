import type { BatchItem } from '#common/protocol/records.ts'
import type { User } from './accounts.ts'
import type { Db } from './db.ts'
import type { Holder } from './drawings.ts'
import { readLargeJson } from './largeJson.ts'
import { mustBe, Refusal } from './refusal.ts'
import { othersFirst } from './slices.ts'

/** Of one step: 50,000 objects of disciplines have 220 MB. */
const MOST_PARTS = 48
/** Signs that one account may have lying here. */
const MOST_SIGNS = 512 * 1024 * 1024
/** Signs that are written in one go. */
const PIECE = 1024 * 1024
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
  'batchParts/2': `
  -- Whoever was sending one begins anew.
  DROP TABLE batch_part;
  CREATE TABLE batch_part (
    user INTEGER NOT NULL REFERENCES user,
    holder INTEGER NOT NULL REFERENCES holder,
    batch_id TEXT NOT NULL,
    part INTEGER NOT NULL,
    -- Which piece of the part this is, and how many it has.
    n INTEGER NOT NULL,
    count INTEGER NOT NULL,
    time INTEGER NOT NULL,
    size INTEGER NOT NULL,
    content TEXT NOT NULL,
    PRIMARY KEY (user, holder, batch_id, part, n)
  );
  CREATE INDEX batch_part_time ON batch_part (time);`,
}

/** What came of steps that are too large for one request. Nothing of it is in a drawing before its step is whole. */
export class BatchParts {
  constructor(private readonly db: Db) {}

  async put(user: User, { key }: Holder, batchId: string, part: number, text: string): Promise<void> {
    mustBe(batchId, 'batch-id')
    mustBe(Number.isSafeInteger(part) && part >= 0, 'part')
    if (part >= MOST_PARTS) throw new Refusal('TOO_LARGE')
    await this.remove('time < ?', Date.now() - PATIENCE)
    const held = this.db
      .prepare<[number, number, string, number], number | null>(
        `SELECT sum(size) FROM batch_part
         WHERE user = ? AND NOT (holder = ? AND batch_id = ? AND part = ?)`,
      )
      .pluck()
      .get(user.key, key, batchId, part)
    if ((held ?? 0) + text.length > MOST_SIGNS) throw new Refusal('TOO_LARGE')
    const put = this.db.prepare('INSERT OR REPLACE INTO batch_part VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)')
    const pieces = piecesOf(text)
    for (const [n, piece] of pieces.entries()) {
      await othersFirst()
      put.run(user.key, key, batchId, part, n, pieces.length, Date.now(), piece.length, piece)
    }
  }

  /** The items of the first parts. When something is missing the sender begins anew. */
  async read(user: User, { key }: Holder, batchId: string, count: number): Promise<BatchItem[]> {
    const one = this.db.prepare<[number, number, string, number, number], { count: number; content: string }>(
      'SELECT count, content FROM batch_part WHERE user = ? AND holder = ? AND batch_id = ? AND part = ? AND n = ?',
    )
    const items: BatchItem[] = []
    for (let part = 0; part < count; part++) {
      let text = ''
      for (let n = 0, pieces = 1; n < pieces; n++) {
        const piece = one.get(user.key, key, batchId, part, n)
        if (!piece) throw new Refusal('BUSY')
        pieces = piece.count
        text += piece.content
        await othersFirst()
      }
      for (const item of (await readLargeJson(text)) as BatchItem[]) items.push(item)
    }
    return items
  }

  async drop(user: User, { key }: Holder, batchId: string): Promise<void> {
    await this.remove('user = ? AND holder = ? AND batch_id = ?', user.key, key, batchId)
  }

  private async remove(where: string, ...values: unknown[]): Promise<void> {
    const one = this.db.prepare(
      `DELETE FROM batch_part WHERE rowid = (SELECT rowid FROM batch_part WHERE ${where} LIMIT 1)`,
    )
    while (this.db.open && one.run(...values).changes) await othersFirst()
  }
}

function piecesOf(text: string): string[] {
  const pieces: string[] = []
  for (let start = 0; start < text.length; ) {
    let end = start + PIECE
    // Signs beyond the usual ones are pairs, which only mean something together.
    if (/[\ud800-\udbff]/.test(text[end - 1] ?? '')) end++
    pieces.push(text.slice(start, end))
    start = end
  }
  return pieces
}
