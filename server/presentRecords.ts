import type { Db } from './db.ts'

/** Read in one go. */
const ROWS = 1000
/** What the disk or the file say of a bad spot. */
const isDamage = (error: unknown) => /^SQLITE_(CORRUPT|IOERR)/.test((error as { code?: string }).code ?? '')

/** Stands in the place of a record that can't be read. It is no JSON, so whoever reads the lines knows that one is missing. */
const UNREADABLE = '?'

/** The records of the present objects, in their order. A bad spot on the disk takes only those that lie on it. */
export function* presentRecords(db: Db, holder: number): Generator<string> {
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
    yield* eachByItself(db, holder, count)
  }
}

/** What objects there are stands in an index, apart from their records. */
function* eachByItself(db: Db, holder: number, known: number): Generator<string> {
  const some = db.prepare<[number, number, number], { idx: number; type: number }>(
    `SELECT idx, type FROM object WHERE holder = ? AND (idx, type) > (?, ?) ORDER BY idx, type LIMIT ${ROWS}`,
  )
  const one = db
    .prepare<[number, number, number], string | null>(
      'SELECT record FROM object WHERE holder = ? AND idx = ? AND type = ?',
    )
    .pluck()
  const lost: string[] = []
  let count = 0
  for (let last = { idx: -1, type: -1 }, rows = [last]; rows.length; ) {
    rows = some.all(holder, last.idx, last.type)
    for (const { idx, type } of rows) {
      let record: string | null | undefined = UNREADABLE
      try {
        record = one.get(holder, idx, type)
      } catch (error) {
        if (!isDamage(error)) throw error
        lost.push(`${type}:${idx}`)
      }
      if (typeof record === 'string' && ++count > known) yield record
    }
    last = rows.at(-1) ?? last
  }
  console.error(`${db.name} is damaged: drawing ${holder} opens without its objects ${lost.join(', ')}`)
}
