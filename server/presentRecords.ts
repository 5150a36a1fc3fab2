import { type Db, isDamage } from './db.ts'

/** Read in one go. */
const ROWS = 1000

/** Stands in the place of a record that can't be read. It is no JSON, so whoever reads the lines knows that one is missing. */
const UNREADABLE = '?'

/**
 * The records of the present objects, in their order. A bad spot on the disk takes only those that lie on it; `mend` hears
 * when it has taken the index of the objects.
 */
export function* presentRecords(db: Db, holder: number, mend = () => {}): Generator<string> {
  let count = 0
  try {
    const all = db.prepare<[number], string>(
      'SELECT record FROM object WHERE holder = ? AND record IS NOT NULL ORDER BY idx, type',
    )
    for (const record of all.pluck().iterate(holder)) {
      count++
      yield record
    }
  } catch (error) {
    if (!isDamage(error)) throw error
    yield* eachByItself(db, holder, count, mend)
  }
}

interface Place {
  row: number
  idx: number
  type: number
}

/** What objects there are stands in an index, apart from their records. Without it all rows have to be looked through. */
function* places(db: Db, holder: number, mend: () => void): Generator<Place> {
  const find = (how: string, most: string) =>
    db.prepare<[number, number, number], Place>(
      `SELECT rowid AS row, idx, type FROM object ${how} WHERE holder = ? AND (idx, type) > (?, ?)
       ORDER BY idx, type ${most}`,
    )
  let last = { idx: -1, type: -1 }
  try {
    const some = find('', `LIMIT ${ROWS}`)
    for (let rows = some.all(holder, -1, -1); rows.length; rows = some.all(holder, last.idx, last.type)) {
      yield* rows
      last = rows[rows.length - 1]
    }
  } catch (error) {
    if (!isDamage(error)) throw error
    yield* find('NOT INDEXED', '').all(holder, last.idx, last.type)
    mend()
  }
}

function* eachByItself(db: Db, holder: number, known: number, mend: () => void): Generator<string> {
  const one = db.prepare<[number], string | null>('SELECT record FROM object WHERE rowid = ?').pluck()
  const lost: string[] = []
  let count = 0
  for (const { row, idx, type } of places(db, holder, mend)) {
    let record: string | null | undefined = UNREADABLE
    try {
      record = one.get(row)
    } catch (error) {
      if (!isDamage(error)) throw error
      lost.push(`${type}:${idx}`)
    }
    if (typeof record === 'string' && ++count > known) yield record
  }
  if (lost.length)
    console.error(`${db.name} is damaged: drawing ${holder} opens without its objects ${lost.join(', ')}`)
}
