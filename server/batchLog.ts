/*
 * Stores what each batch did to a drawing in the database and hands it back by batch id, by
 * revision or by range. Short content lies in the batch row itself; longer content is spread over
 * numbered pieces, and the row then holds an empty text. After each insertion the oldest contents
 * are set to NULL until the limits on count and size hold again, while their rows stay. So NULL
 * means dropped and an empty text means "look in the pieces", and the two must not be mixed up.
 * Pieces of dropped batches stay until `tidy` deletes them.
 */
import type { ChangeItem } from '#common/protocol/records.ts'
import { type BatchRow, read, readSlowly, written } from './batchTexts.ts'
import type { Db } from './db.ts'
import type { Holder } from './drawings.ts'
import type { Slices } from './largeSteps.ts'
import { othersFirst } from './slices.ts'

/** Batches of a drawing that clients can still catch up with; beyond that they load it anew. */
const usualLimits = { count: 5000, size: 64 * 1024 * 1024 }

/** Signs that are written in one go. */
const PIECE = 1024 * 1024

export const batchLogSteps = {
  'batchLog/1': `
  -- What a batch did, in several lists where it is long. Its own content is an empty text then.
  CREATE TABLE batch_piece (
    holder INTEGER NOT NULL REFERENCES holder,
    revision INTEGER NOT NULL,
    n INTEGER NOT NULL,
    content TEXT NOT NULL,
    PRIMARY KEY (holder, revision, n)
  );`,
}

interface NewBatch {
  revision: number
  /**
   * Stored as NULL when absent, and `find` then never returns the batch.
   */
  batchId?: string
  /** The key of who sent it. */
  user: number
  sessionId: string
  command: string
  lastUpdate: string
  skipped: readonly string[]
}

/** What was done in each drawing, as long as somebody may still have to hear of it. */
export class BatchLog {
  private readonly byBatchId
  private readonly byRevision
  private readonly between
  private readonly timeOf
  private readonly sizeAfter
  private readonly insert
  private readonly drop
  private readonly piece
  private readonly putPiece
  private readonly dropPiece
  /** The last server may have left something. */
  private isUntidy = true

  /**
   * SQLite compiles the statements here, so their tables must exist before a log is constructed.
   */
  constructor(
    private readonly db: Db,
    private readonly kept = usualLimits,
  ) {
    const rows = `SELECT revision, session_id AS sessionId, command, last_update AS lastUpdate, skipped, content,
      display_name AS displayName, account FROM batch JOIN user ON user.key = batch.user`
    this.byBatchId = db.prepare<[number, string], BatchRow>(`${rows} WHERE holder = ? AND batch_id = ?`)
    this.byRevision = db.prepare<[number, number], BatchRow>(
      `${rows} WHERE holder = ? AND revision = ? AND content IS NOT NULL`,
    )
    this.between = db.prepare<[number, number, number], BatchRow>(
      `${rows} WHERE holder = ? AND revision > ? AND revision < ? AND content IS NOT NULL ORDER BY revision`,
    )
    this.timeOf = db
      .prepare<[number, number], string>('SELECT last_update FROM batch WHERE holder = ? AND revision = ?')
      .pluck()
    this.sizeAfter = db
      .prepare<[number, number], number | null>(
        'SELECT sum(size) FROM batch WHERE holder = ? AND revision > ? AND content IS NOT NULL',
      )
      .pluck()
    this.insert = db.prepare(
      `INSERT INTO batch (holder, revision, batch_id, user, session_id, command, last_update, skipped, content, size)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    // Only the content goes. The size stays in the row and is returned, so that `prune` can
    // subtract it from the total.
    this.drop = db
      .prepare<[number, number], number>(
        'UPDATE batch SET content = NULL WHERE holder = ? AND revision = ? RETURNING size',
      )
      .pluck()
    this.piece = db
      .prepare<[number, number, number], string>(
        'SELECT content FROM batch_piece WHERE holder = ? AND revision = ? AND n = ?',
      )
      .pluck()
    this.putPiece = db.prepare('INSERT INTO batch_piece (holder, revision, n, content) VALUES (?, ?, ?, ?)')
    // Takes one piece at a time, to keep each write short. The join passes over pieces whose batch
    // row isn't inserted yet, which is the state `add` is in between its yields.
    this.dropPiece = db.prepare(
      `DELETE FROM batch_piece WHERE rowid = (
         SELECT piece.rowid FROM batch_piece piece JOIN batch USING (holder, revision)
         WHERE batch.content IS NULL LIMIT 1)`,
    )
  }

  /**
   * Also finds batches whose content was dropped, so an id stays known after `prune`.
   */
  find({ key }: Holder, batchId: string | undefined): BatchRow | undefined {
    return batchId ? this.byBatchId.get(key, batchId) : undefined
  }

  /** One whose content is still there. */
  at({ key }: Holder, revision: number): BatchRow | undefined {
    return this.byRevision.get(key, revision)
  }

  /**
   * Both ends are left out: after 7 and before 10 gives 8 and 9. Dropped batches are skipped, so
   * the result can have gaps.
   */
  rowsBetween({ key }: Holder, after: number, before: number): BatchRow[] {
    return this.between.all(key, after, before)
  }

  timeAt({ key }: Holder, revision: number): string | undefined {
    return this.timeOf.get(key, revision)
  }

  /** Signs of what was done since. */
  signsAfter({ key }: Holder, revision: number): number {
    return this.sizeAfter.get(key, revision) ?? 0
  }

  /**
   * Each piece is fetched by a query of its own, so no cursor stays open while `readSlowly` waits
   * between them. The first number without a piece ends the loop.
   */
  private *texts({ key }: Holder, { revision, content }: BatchRow): Generator<string> {
    if (content) yield content
    else
      for (let n = 0, text = this.piece.get(key, revision, n); text; text = this.piece.get(key, revision, ++n))
        yield text
  }

  /** In one go, for what is short. */
  read(drawing: Holder, row: BatchRow): ChangeItem[] {
    return [...this.texts(drawing, row)].flatMap(read)
  }

  /** Nothing when it was dropped meanwhile. */
  async readSlowly(drawing: Holder, row: BatchRow): Promise<ChangeItem[] | undefined> {
    const items: ChangeItem[] = []
    for (const text of this.texts(drawing, row)) for (const item of await readSlowly(text)) items.push(item)
    // Pieces may vanish during the waits above, but only once the row's content is NULL. Looking
    // the row up again therefore tells whether the items are whole.
    return row.content || this.at(drawing, row.revision) ? items : undefined
  }

  /** Keeps what a batch did. `sent` is the same as it came, if there is nothing to add. */
  *add({ key }: Holder, batch: NewBatch, content: readonly ChangeItem[], sent?: string): Slices<void> {
    let size = sent?.length ?? content.reduce((sum, { payload }) => sum + payload.length, 0)
    let text: string | null = null
    if (size <= PIECE) {
      text = sent ?? written(content)
      size = text.length
    }
    // What is too long to be kept needn't be written down.
    else if (size <= this.kept.size) {
      // Not NULL, or the batch would count as dropped and `tidy` would delete its pieces.
      text = ''
      let n = 0
      for (const some of lists(content)) {
        const piece = written(some)
        this.putPiece.run(key, batch.revision, n++, piece)
        yield piece.length
      }
    }
    const { revision, batchId = null, user, sessionId, command, lastUpdate, skipped } = batch
    const names = JSON.stringify(skipped)
    this.insert.run(key, revision, batchId, user, sessionId, command, lastUpdate, names, text, size)
    yield* this.prune(key, revision, size)
  }

  private *prune(holder: number, revision: number, size: number): Slices<void> {
    const { first, total } = this.db
      .prepare<[number], { first: number; total: number }>(
        'SELECT kept_from AS first, kept_size AS total FROM holder WHERE key = ?',
      )
      .get(holder) as { first: number; total: number }
    let from = first
    let left = total + size
    // With a count of 5000, revision 5001 drops revision 1 and keeps 2 to 5001. A batch above the
    // size limit drops everything before it and then itself, which leaves `from` at `revision +
    // 1`.
    while (from <= revision && (revision - from >= this.kept.count || left > this.kept.size)) {
      const dropped = this.drop.get(holder, from) ?? 0
      left -= dropped
      from += 1
      this.isUntidy = true
      yield dropped
    }
    this.db.prepare('UPDATE holder SET kept_from = ?, kept_size = ? WHERE key = ?').run(from, left, holder)
  }

  /** Removes what dropped batches have left, while others are served. */
  async tidy(): Promise<void> {
    if (!this.isUntidy) return
    // Cleared before the loop, not after it: a `prune` that runs during the waits sets it again,
    // and the next call then looks once more.
    this.isUntidy = false
    try {
      while (this.db.open && this.dropPiece.run().changes) await othersFirst()
    } catch (error) {
      // The disk may be full.
      this.isUntidy = true
      console.warn(error)
    }
  }
}

/**
 * Cuts only between items, so each list can be written and read by itself. Payloads of 600,000,
 * 600,000 and 100,000 signs give a list of two and a list of one. A single huge item makes its
 * list longer than `PIECE`.
 */
function* lists(content: readonly ChangeItem[]): Generator<readonly ChangeItem[]> {
  let start = 0
  let size = 0
  for (let i = 0; i < content.length; i++) {
    size += content[i].payload.length
    if (size < PIECE) continue
    yield content.slice(start, i + 1)
    start = i + 1
    size = 0
  }
  if (start < content.length) yield content.slice(start)
}
