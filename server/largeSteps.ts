import type { Db } from './db.ts'
import { Refusal } from './refusal.ts'
import { othersFirst } from './slices.ts'
import { Turns } from './turns.ts'

/** Work on the database that may be left off wherever it gives the number of signs that it has written since. */
export type Slices<T> = Generator<number, T>

/** Signs and milliseconds of one slice, during which nobody is served. */
const MOST_SIGNS = 1024 * 1024
const TURN = 25
/** How long somebody waits for a drawing into which much is being written. */
const PATIENCE = 60_000
/** Between attempts to take back what can't be finished: the disk may be full. */
const RETRY = 1000

const isWatched = (row: 'old' | 'new') =>
  `WHEN EXISTS (SELECT 1 FROM half_written WHERE holder = ${row}.holder AND NOT is_undone)`

export const largeStepSteps = {
  'largeSteps/1': `
  -- Drawings and projects into which a large step is being written, as they were before it.
  CREATE TABLE half_written (
    holder INTEGER PRIMARY KEY REFERENCES holder,
    record TEXT NOT NULL,
    revision INTEGER NOT NULL,
    last_update TEXT NOT NULL,
    is_undone INTEGER NOT NULL DEFAULT 0
  );
  -- What was there before each row that it has written; of a new row only its place.
  CREATE TABLE before_step (
    n INTEGER PRIMARY KEY,
    what TEXT NOT NULL,
    holder INTEGER NOT NULL,
    idx INTEGER NOT NULL,
    type INTEGER NOT NULL,
    record TEXT,
    x REAL,
    y REAL
  );
  CREATE TRIGGER object_new AFTER INSERT ON object ${isWatched('new')} BEGIN
    INSERT INTO before_step (what, holder, idx, type) VALUES ('new object', new.holder, new.idx, new.type);
  END;
  CREATE TRIGGER object_changed AFTER UPDATE ON object ${isWatched('old')} BEGIN
    INSERT INTO before_step (what, holder, idx, type, record) VALUES ('object', old.holder, old.idx, old.type, old.record);
  END;
  CREATE TRIGGER moved_new AFTER INSERT ON moved ${isWatched('new')} BEGIN
    INSERT INTO before_step (what, holder, idx, type) VALUES ('new move', new.holder, new.idx, new.type);
  END;
  CREATE TRIGGER moved_changed AFTER UPDATE ON moved ${isWatched('old')} BEGIN
    INSERT INTO before_step (what, holder, idx, type, x, y) VALUES ('move', old.holder, old.idx, old.type, old.x, old.y);
  END;
  CREATE TRIGGER moved_gone AFTER DELETE ON moved ${isWatched('old')} BEGIN
    INSERT INTO before_step (what, holder, idx, type, x, y) VALUES ('move', old.holder, old.idx, old.type, old.x, old.y);
  END;`,
}

interface Before {
  n: number
  what: 'object' | 'new object' | 'move' | 'new move'
  holder: number
  idx: number
  type: number
  record: string | null
  x: number | null
  y: number | null
}

/** In one go, for what is short. */
export const atOnce = <T>(db: Db, work: Slices<T>): T =>
  db
    .transaction(() => {
      for (;;) {
        const step = work.next()
        if (step.done) return step.value
      }
    })
    .immediate()

/**
 * Writes what takes long in slices, between which others are served. It is there as a whole or not at all: whoever wants
 * to see or to change the same drawing waits for its end, and what was there before is kept until then. When the server
 * ends in the midst of it, the next one takes it back.
 */
export class LargeSteps {
  private readonly underWay = new Map<number, Promise<void>>()
  private readonly turns = new Turns(1)
  private forgotten: Promise<void> | undefined

  constructor(private readonly db: Db) {}

  /** Resolves when nothing is half written there. What follows without another wait sees it so. */
  async settled(...holders: ({ key: number } | undefined)[]): Promise<void> {
    const until = Date.now() + PATIENCE
    for (;;) {
      const busy = holders.flatMap((holder) => (holder && this.underWay.get(holder.key)) ?? [])
      if (!busy.length) return
      let timer: NodeJS.Timeout | undefined
      const late = new Promise<void>((_, reject) => {
        timer = setTimeout(() => reject(new Refusal('BUSY')), Math.max(0, until - Date.now()))
      })
      await Promise.race([...busy, late]).finally(() => clearTimeout(timer))
    }
  }

  /** `prepare` begins when nobody else changes these drawings any more. */
  write<T>(holders: readonly { key: number }[], who: string, prepare: () => Promise<Slices<T>>): Promise<T> {
    return this.turns.take(async () => {
      await this.forgotten
      // One that failed still has to be taken back.
      if (this.isHalfWritten()) throw new Refusal('BUSY')
      let end = () => {}
      const isOver = new Promise<void>((resolve) => {
        end = resolve
      })
      for (const { key } of holders) this.underWay.set(key, isOver)
      const reopen = () => {
        for (const { key } of holders) this.underWay.delete(key)
        end()
      }
      try {
        const work = await prepare()
        this.db.transaction(() => {
          const mark = this.db.prepare(
            `INSERT INTO half_written (holder, record, revision, last_update)
             SELECT key, record, revision, last_update FROM holder WHERE key = ?`,
          )
          for (const { key } of holders) mark.run(key)
        })()
        const value = await this.inSlices(work, () => this.db.exec('DELETE FROM half_written'))
        reopen()
        this.forgotten = this.forget()
        return value
      } catch (error) {
        await this.takeBack().then(reopen, (problem) => this.tryAgain(problem, reopen))
        throw error
      }
    }, who)
  }

  /** At the start of a server, before it serves anybody: what the last one didn't finish. */
  recover(): void {
    if (this.isHalfWritten()) atOnce(this.db, this.undo())
    this.forgotten = this.forget()
  }

  private async inSlices<T>(work: Slices<T>, last = () => {}): Promise<T> {
    const slice = this.db.transaction(() => {
      const start = performance.now()
      for (let signs = 0; ; ) {
        const step = work.next()
        if (step.done) {
          last()
          return step
        }
        signs += step.value
        if (signs > MOST_SIGNS || performance.now() - start > TURN) return step
      }
    })
    for (;;) {
      const step = slice.immediate()
      if (step.done) return step.value
      await othersFirst()
    }
  }

  private isHalfWritten(): boolean {
    return this.db.prepare('SELECT 1 FROM half_written').get() !== undefined
  }

  private async takeBack(): Promise<void> {
    if (this.isHalfWritten()) await this.inSlices(this.undo())
  }

  /** The drawing stays closed meanwhile: half a step is worse than none. */
  private tryAgain(problem: unknown, then: () => void): void {
    console.error('A step that failed could not be taken back yet', problem)
    setTimeout(() => {
      if (this.db.open) this.takeBack().then(then, (error) => this.tryAgain(error, then))
    }, RETRY).unref()
  }

  private *undo(): Slices<void> {
    const { db } = this
    db.exec('UPDATE half_written SET is_undone = 1')
    const latest = db.prepare<[], Before>('SELECT * FROM before_step ORDER BY n DESC LIMIT 1')
    const drop = db.prepare<[number]>('DELETE FROM before_step WHERE n = ?')
    const place = 'holder = :holder AND idx = :idx AND type = :type'
    const ways = {
      object: db.prepare<[Before]>(`UPDATE object SET record = :record WHERE ${place}`),
      'new object': db.prepare<[Before]>(`DELETE FROM object WHERE ${place}`),
      move: db.prepare<[Before]>('INSERT OR REPLACE INTO moved VALUES (:holder, :idx, :type, :x, :y)'),
      'new move': db.prepare<[Before]>(`DELETE FROM moved WHERE ${place}`),
    }
    for (let row = latest.get(); row; row = latest.get()) {
      ways[row.what].run(row)
      drop.run(row.n)
      yield row.record?.length ?? 0
    }
    const dropPiece = db.prepare(
      `DELETE FROM batch_piece WHERE rowid = (
         SELECT piece.rowid FROM batch_piece piece JOIN half_written h USING (holder)
         WHERE piece.revision > h.revision LIMIT 1)`,
    )
    while (dropPiece.run().changes) yield MOST_SIGNS
    db.exec(`
      UPDATE holder SET record = h.record, revision = h.revision, last_update = h.last_update
      FROM half_written h WHERE h.holder = holder.key;
      DELETE FROM half_written;`)
  }

  /** What a finished step has left. */
  private async forget(): Promise<void> {
    const first = this.db.prepare<[], Pick<Before, 'n'> & { size: number }>(
      'SELECT n, coalesce(length(record), 0) AS size FROM before_step ORDER BY n LIMIT 1',
    )
    const drop = this.db.prepare<[number]>('DELETE FROM before_step WHERE n = ?')
    function* rows(): Slices<void> {
      for (let row = first.get(); row; row = first.get()) {
        drop.run(row.n)
        yield row.size
      }
    }
    // The next step tries again.
    await this.inSlices(rows()).catch((error) => this.db.open && console.warn(error))
  }
}
