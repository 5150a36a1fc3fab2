import Database, { type Statement } from 'better-sqlite3'
import type { User } from './accounts.ts'
import type { Db } from './db.ts'
import type { Drawings, Holder } from './drawings.ts'
import type { Slices } from './largeSteps.ts'
import { othersFirst, pause } from './slices.ts'

/** What a drawing holds beside its record. */
const contents = [
  { table: 'object', columns: ['idx', 'type', 'record'], where: 'AND record IS NOT NULL' },
  { table: 'moved', columns: ['idx', 'type', 'x', 'y'], where: '' },
  { table: 'image', columns: ['path', 'id', 'md5'], where: '' },
]

/** Signs and rows that are written in one go. */
const PIECE = 1024 * 1024
const ROWS = 5000
/** Milliseconds. */
const DROP_TIME = 10

/** A record that differs, or nothing where the object has to go. */
type Difference = [idx: number, type: number, record: string | null]

const hashOf = ({ id }: Holder) => id.split(':')[1]

/** Frozen copies of drawings. Copying leaves the process time for others, however large the drawing is. */
export class Versions {
  constructor(
    private readonly db: Db,
    private readonly drawings: Drawings,
  ) {}

  /** Copies what the drawing shows now. Whoever asked lets others see the copy, or discards it. */
  async copy(user: User, drawing: Holder, project?: Holder, name?: string) {
    await this.drawings.largeSteps.settled(drawing)
    const source = this.drawings.find(drawing.id) as Holder
    const owner = project ?? (this.drawings.find(this.drawings.idOf(source.project as number)) as Holder)
    const copy = this.db.transaction(() => {
      const made = this.drawings.emptyCopy(user, source, owner, name ?? JSON.parse(source.record).name, 'version')
      this.db.prepare('UPDATE holder SET version_of = ? WHERE key = ?').run(source.versionOf ?? source.key, made.key)
      return this.drawings.find(made.id) as Holder
    })()
    try {
      await this.fill(source, copy)
    } catch (error) {
      await this.discard(copy)
      throw error
    }
    return { copy, revision: source.revision }
  }

  /** From a connection of its own, which goes on seeing the drawing as it is now. */
  private async fill(source: Holder, copy: Holder): Promise<void> {
    const reader = new Database(this.db.name, { readonly: true })
    try {
      reader.exec('BEGIN')
      for (const { table, columns, where } of contents) {
        const put = this.db.prepare(
          `INSERT INTO ${table} (holder, ${columns}) VALUES (${['holder', ...columns].map(() => '?')})`,
        )
        const putAll = this.db.transaction((rows: unknown[][]) => {
          for (const row of rows) put.run(copy.key, ...row)
        })
        const rows = reader.prepare<[number], unknown[]>(`SELECT ${columns} FROM ${table} WHERE holder = ? ${where}`)
        let piece: unknown[][] = []
        let size = 0
        for (const row of rows.raw().iterate(source.key)) {
          if (table === 'object') row[2] = String(row[2]).replaceAll(hashOf(source), hashOf(copy))
          piece.push(row)
          size += String(row[2]).length
          if (size < PIECE && piece.length < ROWS) continue
          await pause()
          putAll(piece)
          piece = []
          size = 0
          await othersFirst()
        }
        putAll(piece)
      }
    } finally {
      reader.close()
    }
  }

  /** A new drawing with what another one or a version shows. Nobody sees it before `check` has passed at its end too. */
  async copyAsDrawing(user: User, source: Holder, project: Holder, name: string, check: () => void): Promise<Holder> {
    check()
    this.drawings.mustHaveRoomFor(user, 'drawing')
    const { copy } = await this.copy(user, source, project, name)
    try {
      check()
    } catch (error) {
      await this.discard(copy)
      throw error
    }
    this.db.prepare("UPDATE holder SET kind = 'drawing', version_of = NULL WHERE key = ?").run(copy.key)
    return this.drawings.find(copy.id) as Holder
  }

  /** What has to be written into a drawing so that it shows a version. Most often that is little. */
  async differences(drawing: Holder, version: Holder): Promise<Difference[]> {
    await this.drawings.largeSteps.settled(drawing)
    const reader = new Database(this.db.name, { readonly: true })
    try {
      reader.exec('BEGIN')
      const rowsOf = ({ key }: Holder) =>
        reader
          .prepare<[number], Difference>(
            'SELECT idx, type, record FROM object WHERE holder = ? AND record IS NOT NULL ORDER BY idx, type',
          )
          .raw()
          .iterate(key)
      const present = rowsOf(drawing)
      let { value: own } = present.next()
      const found: Difference[] = []
      // Both come in the same order.
      const passOver = async (idx: number, type: number) => {
        for (; own && (own[0] < idx || (own[0] === idx && own[1] < type)); own = present.next().value) {
          found.push([own[0], own[1], null])
          await pause()
        }
      }
      for (const [idx, type, text] of rowsOf(version)) {
        await passOver(idx, type)
        await pause()
        const record = String(text).replaceAll(hashOf(version), hashOf(drawing))
        const isKnown = own?.[0] === idx && own[1] === type
        if (!isKnown || own?.[2] !== record) found.push([idx, type, record])
        await pause()
        if (isKnown) own = present.next().value
      }
      await passOver(Number.POSITIVE_INFINITY, 0)
      return found
    } finally {
      reader.close()
    }
  }

  /**
   * Puts what a version holds in the place of what the drawing shows. Pages that have it open can't catch up with that:
   * they load it anew.
   */
  *restore(drawing: Holder, version: Holder, differences: readonly Difference[]): Slices<void> {
    const { db } = this
    const names = { from: version.key, to: drawing.key }
    const present = JSON.parse((this.drawings.find(drawing.id) as Holder).record)
    const record = JSON.parse(version.record.replaceAll(hashOf(version), hashOf(drawing)))
    // Deleted objects keep their rows, so that late changes to them are told from damaged ones.
    const put = db.prepare<[number, ...Difference]>(
      `INSERT INTO object (holder, idx, type, record) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET record = excluded.record`,
    )
    for (const difference of differences) {
      put.run(drawing.key, ...difference)
      yield difference[2]?.length ?? 0
    }
    yield* this.drawings.moves.copy(version, drawing)
    db.prepare(
      'INSERT OR IGNORE INTO image (holder, path, id, md5) SELECT :to, path, id, md5 FROM image WHERE holder = :from',
    ).run(names)
    const kept = db.prepare<[number], number>('SELECT kept_from FROM holder WHERE key = ?').pluck()
    const forget = db
      .prepare<[number, number], number>(
        'UPDATE batch SET content = NULL WHERE holder = ? AND revision = ? RETURNING size',
      )
      .pluck()
    for (let revision = kept.get(drawing.key) as number; revision <= drawing.revision; revision++)
      yield forget.get(drawing.key, revision) ?? 0
    db.prepare(
      `UPDATE holder SET record = :record, revision = revision + 1, kept_from = revision + 2, kept_size = 0,
         last_update = :now, next_index = max(next_index, :next) WHERE key = :key`,
    ).run({
      key: drawing.key,
      // What it is called and where it lies is no part of what was drawn.
      record: JSON.stringify({ ...record, name: present.name, parent_id: present.parent_id }),
      now: new Date(Math.max(Date.now(), Date.parse(drawing.lastUpdate) + 1)).toISOString(),
      next: version.nextIndex,
    })
  }

  async discard(version: Holder): Promise<void> {
    this.db.prepare("UPDATE holder SET kind = 'deleted', record = '{}' WHERE key = ?").run(version.key)
    this.db.prepare('DELETE FROM image WHERE holder = ?').run(version.key)
    const drops = [
      'DELETE FROM object WHERE rowid = (SELECT rowid FROM object WHERE holder = ? LIMIT 1)',
      'DELETE FROM moved WHERE (holder, idx, type) = (SELECT holder, idx, type FROM moved WHERE holder = ? LIMIT 1)',
    ].map((sql) => this.db.prepare(sql))
    // Some records are a thousand times as long as others.
    const dropSome = this.db.transaction((drop: Statement) => {
      const start = performance.now()
      let isMore = true
      while (isMore && performance.now() - start < DROP_TIME) isMore = drop.run(version.key).changes > 0
      return isMore
    })
    // The next server goes on with it.
    for (const drop of drops) while (this.db.open && dropSome(drop)) await othersFirst()
  }
}
