import { buildId } from '#common/ids.ts'
import { MAX_STEP_CHANGES } from '#common/limits.ts'
import type { Move } from '#common/protocol/records.ts'
import type { Db } from './db.ts'
import type { Holder } from './drawings.ts'
import type { Slices } from './largeSteps.ts'
import { Refusal } from './refusal.ts'
import { inSlices } from './slices.ts'

const MOST_KINDS = 1000
/** Read in one go. */
const ROWS = 2000
/** What writing one costs, beside the signs of a record. */
const ROW_SIGNS = 50

/** Far beyond any drawing, and so far from the largest number that sums of moves stay numbers. */
const FARTHEST = 1e100

interface MovedRow {
  idx: number
  type: number
  x: number
  y: number
}

/**
 * How far objects stand from where their records say. Only clients know how to write a move into a record; a record that
 * is written again holds it, and the move is forgotten.
 */
export class Moves {
  private readonly add
  private readonly missing
  private readonly row
  private readonly drop
  private readonly put
  private readonly some
  private readonly rows

  constructor(db: Db) {
    this.add = db.prepare<{ holder: number; type: number; indexes: string; x: number; y: number }>(
      `INSERT INTO moved
       SELECT o.holder, o.idx, o.type, :x, :y
       FROM json_each(:indexes) i CROSS JOIN object o ON o.holder = :holder AND o.idx = i.value AND o.type = :type
       WHERE o.record IS NOT NULL
       ON CONFLICT DO UPDATE SET x = x + excluded.x, y = y + excluded.y`,
    )
    this.missing = db.prepare<{ holder: number; type: number; indexes: string }, { idx: number; isDeleted: number }>(
      `SELECT i.value AS idx, o.idx IS NOT NULL AS isDeleted
       FROM json_each(:indexes) i LEFT JOIN object o ON o.holder = :holder AND o.idx = i.value AND o.type = :type
       WHERE o.record IS NULL`,
    )
    const one = 'holder = ? AND idx = ? AND type = ?'
    this.row = db.prepare<[number, number, number], MovedRow>(`SELECT idx, type, x, y FROM moved WHERE ${one}`)
    this.drop = db.prepare<[number, number, string]>(
      'DELETE FROM moved WHERE holder = ? AND type = ? AND idx IN (SELECT value FROM json_each(?))',
    )
    this.put = db.prepare<[number, number, number, number, number]>(
      'INSERT OR REPLACE INTO moved (holder, idx, type, x, y) VALUES (?, ?, ?, ?, ?)',
    )
    this.some = db.prepare<[number], number>('SELECT EXISTS (SELECT 1 FROM moved WHERE holder = ?)').pluck()
    this.rows = db.prepare<{ holder: number; idx: number; type: number }, MovedRow>(
      `SELECT idx, type, x, y FROM moved WHERE holder = :holder AND (idx, type) > (:idx, :type) AND (x <> 0 OR y <> 0)
       ORDER BY idx, type LIMIT ${ROWS}`,
    )
  }

  /** Moves what is still there. Answers what was done, and the identifiers of objects that somebody had deleted. */
  *apply(holder: Holder, { offset: [x, y], moved }: Move): Slices<{ done: Move; gone: string[] }> {
    if (Math.abs(x) > FARTHEST || Math.abs(y) > FARTHEST) throw new Refusal('BAD_RECORD', { field: 'offset' })
    const done: Move = { offset: [x, y], moved: {} }
    const gone: string[] = []
    for (const [code, list] of Object.entries(moved)) {
      done.moved[code] = list
      const missing = new Set<number>()
      for (let i = 0; i < list.length; i += ROWS) {
        const some = list.slice(i, i + ROWS)
        const of = { holder: holder.key, type: Number(code), indexes: JSON.stringify(some) }
        if (this.add.run({ ...of, x, y }).changes < some.length)
          for (const { idx, isDeleted } of this.missing.all(of)) {
            const id = buildId(of.type, holder.id, idx)
            if (!isDeleted) throw new Refusal('UNKNOWN_OBJECT', { id })
            missing.add(idx)
            gone.push(id)
          }
        yield some.length * ROW_SIGNS
      }
      if (missing.size) done.moved[code] = list.filter((idx) => !missing.has(idx))
    }
    return { done, gone }
  }

  /** The move that takes an object to where its matrix would put it. Matrices do no more than move. */
  towards(holder: Holder, index: number, type: number, [, , , , x, y]: readonly number[]): Move {
    const now = this.row.get(holder.key, index, type)
    return { offset: [x - (now?.x ?? 0), y - (now?.y ?? 0)], moved: { [type]: [index] } }
  }

  /** By type, the indexes of objects whose records were written again. */
  forget(holder: Holder, written: ReadonlyMap<number, number[]>): void {
    for (const [type, indexes] of written) this.drop.run(holder.key, type, JSON.stringify(indexes))
  }

  hasAny(holder: Holder): boolean {
    return this.some.get(holder.key) === 1
  }

  /** Everything that was moved, a few rows at a time. */
  private *all(holder: Holder): Generator<MovedRow> {
    let last = { idx: -1, type: -1 }
    for (;;) {
      const rows = this.rows.all({ ...last, holder: holder.key })
      yield* rows
      if (rows.length < ROWS) return
      last = rows[rows.length - 1]
    }
  }

  /** Puts the moves of one in the place of those of the other. */
  *copy(from: Holder, to: Holder): Slices<void> {
    for (const { idx, type } of this.all(to)) {
      this.drop.run(to.key, type, `[${idx}]`)
      yield ROW_SIGNS
    }
    for (const { idx, type, x, y } of this.all(from)) {
      this.put.run(to.key, idx, type, x, y)
      yield ROW_SIGNS
    }
  }

  /** The present state: what was moved alike stands together. */
  async of(holder: Holder): Promise<Move[]> {
    const moves = new Map<string, Move>()
    await inSlices(this.all(holder), ({ idx, type, x, y }) => {
      const key = `${x} ${y}`
      const move = moves.get(key) ?? { offset: [x, y], moved: {} }
      moves.set(key, move)
      const list = move.moved[type]
      if (list) list.push(idx)
      else move.moved[type] = [idx]
    })
    return [...moves.values()]
  }

  /** A record of matrices as JSON text. */
  *matrices(holder: Holder): Generator<string> {
    let before = '{'
    for (const { type, idx, x, y } of this.all(holder)) {
      yield `${before}"${buildId(type, holder.id, idx)}":"[1,0,0,1,${x},${y}]"`
      before = ','
    }
    yield before === '{' ? '{}' : '}'
  }
}

/** What a client sends, with each object once; refused when it is no move. */
export function readMove({ offset, moved }: Partial<Move>): Move {
  const isPoint = Array.isArray(offset) && offset.length === 2 && offset.every(Number.isFinite)
  const refusal = () => new Refusal('REQUEST_FAIL', { field: 'moved' })
  if (!isPoint || typeof moved !== 'object' || !moved) throw refusal()
  const lists = Object.entries(moved)
  if (!lists.every(([, list]) => Array.isArray(list))) throw refusal()
  const count = lists.reduce((sum, [, list]) => sum + list.length, 0)
  if (count > MAX_STEP_CHANGES || lists.length > MOST_KINDS) throw new Refusal('TOO_LARGE')
  const isIndex = (index: unknown) => Number.isSafeInteger(index) && (index as number) > 0
  if (!lists.every(([, list]) => list.every(isIndex))) throw refusal()
  const once = lists.map(([type, list]) => [type, [...new Set(list)]])
  return { offset: offset as Move['offset'], moved: Object.fromEntries(once) }
}
