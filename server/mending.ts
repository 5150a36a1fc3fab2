import { read } from './batchTexts.ts'
import { type Db, isDamage, WAY_BACK } from './db.ts'
import { clientFields, newSystemVariables } from './drawings.ts'

/** Order indexes that pages may have been given and not used yet. */
const HANDED_OUT = 100_000
/** Longer texts aren't searched for what stands before their damaged spot. */
const MOST_SIGNS = 64 * 1024

type Row = Record<string, unknown> & { key: number }

/** Nothing when it can't be read. */
function tried<T>(work: () => T): T | undefined {
  try {
    return work()
  } catch (error) {
    if (!isDamage(error) && !(error instanceof SyntaxError)) throw error
    return undefined
  }
}

/** The indexes of the objects, and what stands in each. */
const objectIndexes = {
  sqlite_autoindex_object_1: 'TRUE',
  object_layer: 'type = 7 AND record IS NOT NULL',
  object_reference: "type = 39 AND record ->> 'isXref'",
}

/** What drawings consist of is read piece by piece, and their own records are put together from what is left. */
const ofDrawings = ['object', 'batch', 'batch_piece', 'holder']
/** Where steps are written, with all that is in them: more than anybody should hold at once. */
const long = ['batch', 'batch_piece']

function otherTables(db: Db): string[] {
  const all = db.prepare<[], string>("SELECT name FROM sqlite_schema WHERE type = 'table' AND name NOT LIKE 'sqlite_%'")
  return all
    .pluck()
    .all()
    .filter((name) => !ofDrawings.includes(name))
}

/** Whether each row is found, by the table and by its indexes. A mere count looks into the shortest of them. */
function areRowsThere(db: Db, table: string): boolean {
  const indexes = db.prepare<[string], string>('SELECT name FROM pragma_index_list(?) WHERE NOT partial').pluck()
  const first = db.prepare<[string], string | null>('SELECT name FROM pragma_index_info(?) LIMIT 1').pluck()
  const ways = [
    [columnsOf(db, table)[0], 'NOT INDEXED'],
    ...indexes.all(table).map((name) => [first.get(name) ?? 'NULL', `INDEXED BY ${name}`]),
  ]
  return ways.every(([column, way]) =>
    tried(() => db.prepare(`SELECT total(length(${column})) FROM ${table} ${way}`).get()),
  )
}

/** A server that begins looks into these at once, and whoever asks it would come too late. */
export function mendForStart(db: Db): void {
  if (![...otherTables(db), 'holder'].every((table) => areRowsThere(db, table))) mend(db)
}

/**
 * Puts what can still be read of the drawings' own records, of people and of all else that is short, and the indexes of
 * objects, where the disk is sound. Answers whether anything was done. The damaged pages stay as they are: nobody could
 * free them.
 */
export function mend(db: Db): boolean {
  const isWhole = (name: string, condition: string) =>
    tried(() => db.prepare(`SELECT count(*) FROM object INDEXED BY ${name} WHERE ${condition}`).get())
  const isSound = (table: string) =>
    areRowsThere(db, table) && tried(() => db.pragma(`quick_check(${table})`, { simple: true })) === 'ok'
  const indexes = Object.entries(objectIndexes).flatMap(([name, condition]) => (isWhole(name, condition) ? [] : name))
  const areHoldersSound = tried(
    () => isSound('holder') && !db.prepare('SELECT 1 FROM holder WHERE NOT json_valid(record)').get(),
  )
  const tables = otherTables(db).filter((table) => !isSound(table))
  const longTables = long.filter((table) => !isSound(table))
  if (!indexes.length && !tables.length && !longTables.length && areHoldersSound) return false
  db.unsafeMode(true)
  // Rows that refer to each other come one after the other.
  db.pragma('foreign_keys = OFF')
  try {
    for (const name of longTables) renewLongTable(db, name)
    for (const name of tables) renewTable(db, name, restOf(db, name))
    if (!areHoldersSound) renewHolders(db)
    for (const name of indexes) exchange(db, () => [makeIndex(db, name, 'object', 'object')])
    return true
  } catch (error) {
    console.error(`${db.name} is damaged and could not be mended. ${WAY_BACK}`, error)
    return false
  } finally {
    db.pragma('foreign_keys = ON')
    db.pragma('writable_schema = RESET')
    db.unsafeMode(false)
  }
}

/** `make` builds new tables and indexes, and tells whose place each of them takes. */
function exchange(db: Db, make: () => [made: string, name: string][]): void {
  db.transaction(() => {
    const pairs = make()
    db.pragma('writable_schema = ON')
    const take = db.prepare(
      'UPDATE sqlite_schema SET rootpage = (SELECT rootpage FROM sqlite_schema WHERE name = ?) WHERE name = ?',
    )
    for (const pair of pairs) take.run(...pair)
    const drop = db.prepare('DELETE FROM sqlite_schema WHERE name = ?')
    for (const [made] of pairs) drop.run(made)
    // Other connections read it anew.
    db.pragma(`schema_version = ${(db.pragma('schema_version', { simple: true }) as number) + 1}`)
  }).immediate()
}

const sqlOf = (db: Db, name: string) =>
  db.prepare<[string], string | null>('SELECT sql FROM sqlite_schema WHERE name = ?').pluck().get(name)

/** The same index, of the same table or of its copy. */
function makeIndex(db: Db, name: string, table: string, copy: string): [made: string, name: string] {
  const made = `mended_${name.replace('sqlite_', '')}`
  const columns = db.prepare<[string], string>('SELECT name FROM pragma_index_info(?)').pluck().all(name)
  const sql = sqlOf(db, name)?.replace(`${name} ON ${table}`, `${made} ON ${copy}`)
  db.exec(sql ?? `CREATE UNIQUE INDEX ${made} ON ${copy} (${columns})`)
  return [made, name]
}

const columnsOf = (db: Db, table: string) =>
  db.prepare<[string], string>('SELECT name FROM pragma_table_info(?)').pluck().all(table)

// Whoever meets damage while he writes can't go on writing, so the rows are read before.
const renewHolders = (db: Db) => renewTable(db, 'holder', holdersIn(db, columnsOf(db, 'holder')))

function renewTable(db: Db, table: string, rows: readonly Record<string, unknown>[]): void {
  const columns = columnsOf(db, table)
  exchange(db, () => {
    db.exec(String(sqlOf(db, table)).replace(new RegExp(`^CREATE TABLE "?${table}"?`), 'CREATE TABLE mended'))
    const put = db.prepare(
      `INSERT OR IGNORE INTO mended (${columns}) VALUES (${columns.map((column) => `:${column}`)})`,
    )
    for (const row of rows) put.run(row)
    return [['mended', table], ...renewedIndexes(db, table)]
  })
}

/** Those of the copy, which take the places of the table's own. */
function renewedIndexes(db: Db, table: string): [made: string, name: string][] {
  const indexes = (of: string) =>
    db
      .prepare<[string], { name: string; sql: string | null }>(
        "SELECT name, sql FROM sqlite_schema WHERE type = 'index' AND tbl_name = ? ORDER BY name",
      )
      .all(of)
  return [
    ...indexes('mended').map(({ name }): [string, string] => [name, name.replace('_mended_', `_${table}_`)]),
    ...indexes(table).flatMap(({ name, sql }) => (sql ? [makeIndex(db, name, table, 'mended')] : [])),
  ]
}

/** How many rows can be read from one end, and whether that is all of them. */
function readable(db: Db, table: string, way: 'ASC' | 'DESC'): { count: number; isAll: boolean } {
  let count = 0
  const rows = db.prepare(`SELECT * FROM ${table} NOT INDEXED ORDER BY rowid ${way}`)
  const isAll = tried(() => {
    for (const _row of rows.iterate()) count++
    return true
  })
  return { count, isAll: isAll === true }
}

/** Row by row within the database: what lies on the damaged spot is lost, and its indexes are built anew. */
function renewLongTable(db: Db, table: string): void {
  const first = readable(db, table, 'ASC')
  const indexes = db
    .prepare<[string], string>("SELECT name FROM sqlite_schema WHERE type = 'index' AND tbl_name = ?")
    .pluck()
    .all(table)
  if (first.isAll) {
    console.error(`${db.name} is damaged: the indexes of the table "${table}" are built anew`)
    exchange(db, () => indexes.map((name) => makeIndex(db, name, table, table)))
    return
  }
  const last = readable(db, table, 'DESC')
  console.error(`${db.name} is damaged: of the table "${table}" ${first.count + last.count} rows are left`)
  const columns = ['rowid', ...columnsOf(db, table)]
  exchange(db, () => {
    db.exec(String(sqlOf(db, table)).replace(new RegExp(`^CREATE TABLE "?${table}"?`), 'CREATE TABLE mended'))
    // It stops at the last sound row, and doesn't look beyond it.
    for (const [way, { count }] of [
      ['ASC', first],
      ['DESC', last],
    ] as const)
      if (count)
        db.prepare(
          `INSERT INTO mended (${columns}) SELECT ${columns} FROM ${table} NOT INDEXED ORDER BY rowid ${way} LIMIT ?`,
        ).run(count)
    return [['mended', table], ...renewedIndexes(db, table)]
  })
}

/** What stands in no index. */
const unknown: Record<string, (row: Record<string, unknown>) => object> = {
  // They choose a new password, to which the owner invites them.
  user: ({ account }) => ({ display_name: account }),
}

/** The rows from both ends of a table to its damaged spot; those that lie on it as far as the indexes know them. */
function restOf(db: Db, table: string): Record<string, unknown>[] {
  const keys = db.prepare<[string], string>('SELECT name FROM pragma_table_info(?) WHERE pk ORDER BY pk')
  const key = keys.pluck().all(table)
  const isList = !/WITHOUT ROWID\s*$/i.test(sqlOf(db, table) ?? '')
  const at = isList ? ['rowid'] : key
  const indexes = db.prepare<[string], string>('SELECT name FROM pragma_index_list(?) WHERE NOT partial').pluck()
  const inIndex = db.prepare<[string], string>('SELECT name FROM pragma_index_info(?) WHERE name IS NOT NULL').pluck()
  const ways = [
    ...(isList ? indexes.all(table) : []).map(
      (name) => `SELECT rowid AS at, ${inIndex.all(name)} FROM ${table} INDEXED BY ${name}`,
    ),
    ...['ASC', 'DESC'].map(
      (way) =>
        `SELECT json_array(${at}) ->> '${isList ? '$[0]' : '$'}' AS at, 1 AS isWhole, * FROM ${table} NOT INDEXED
         ORDER BY ${at.map((name) => `${name} ${way}`)}`,
    ),
  ]
  const found = new Map<unknown, Record<string, unknown>>()
  for (const sql of ways)
    tried(() => {
      for (const row of db.prepare<[], Record<string, unknown>>(sql).iterate())
        found.set(row.at, { ...found.get(row.at), ...row })
    })
  const nothing = Object.fromEntries(columnsOf(db, table).map((name) => [name, null]))
  const whole = isList && db.prepare<[unknown], Row>(`SELECT * FROM ${table} NOT INDEXED WHERE rowid = ?`)
  let lost = 0
  const rows = [...found.values()].map((row) => {
    const full = row.isWhole ? row : whole && tried(() => whole.get(row.at))
    if (!full) lost++
    const name = isList && key.length === 1 ? { [key[0]]: row.at } : {}
    return full || { ...nothing, ...name, ...row, ...unknown[table]?.(row) }
  })
  const rest = `${rows.length - lost} rows as they were${lost ? `, and ${lost} of which only a part is known` : ''}`
  console.error(`${db.name} is damaged: the table "${table}" was put together from what is left, ${rest}`)
  return rows
}

/** What the indexes keep of each holder, should its row be unreadable. */
const kept = [
  'SELECT key, id FROM holder INDEXED BY sqlite_autoindex_holder_1',
  'SELECT key, project FROM holder INDEXED BY holder_project',
  'SELECT key, version_of FROM holder INDEXED BY holder_version_of WHERE version_of IS NOT NULL',
  'SELECT key, kind, last_update, owner, public, id, revision FROM holder INDEXED BY holder_listed',
  'SELECT key FROM holder NOT INDEXED',
]

function holdersIn(db: Db, columns: readonly string[]): Row[] {
  const found = new Map<number, Row>()
  for (const sql of kept)
    tried(() => {
      for (const row of db.prepare<[], Row>(sql).iterate()) found.set(row.key, { ...found.get(row.key), ...row })
    })
  const from = (what: string) => db.prepare<[number], Row>(`SELECT ${what} FROM holder NOT INDEXED WHERE key = ?`)
  const whole = from('*')
  const parts = columns.map(from)
  return [...found].flatMap(([key, known]) => {
    const row = tried(() => whole.get(key)) ?? Object.assign(known, ...parts.map((part) => tried(() => part.get(key))))
    const parent = found.get(Number(row.project))?.id
    if (row.id) return completed(db, row, columns, parent)
    console.error(`${db.name} is damaged: nothing is left of the record of drawing ${key}`)
    return []
  })
}

function completed(db: Db, row: Row, columns: readonly string[], parent: unknown): Row {
  const { key } = row
  const isWhole = tried(() => JSON.parse(String(row.record))) instanceof Object
  if (isWhole && columns.every((column) => column in row)) return row
  console.error(`${db.name} is damaged: the record of ${row.id} was put together from what is left`)
  const count = (sql: string) => tried(() => db.prepare<[number], number | null>(sql).pluck().get(key)) ?? 0
  const revision = count('SELECT max(revision) FROM batch WHERE holder = ?')
  const now = new Date().toISOString()
  const full: Row = {
    ...Object.fromEntries(columns.map((column) => [column, null])),
    owner: tried(() => db.prepare('SELECT min(key) FROM user').pluck().get()),
    kind: 'drawing',
    public: 0,
    revision,
    last_update: now,
    created: row.last_update ?? now,
    next_index: count('SELECT max(idx) FROM object WHERE holder = ?') + HANDED_OUT,
    kept_from: count('SELECT min(revision) FROM batch WHERE holder = ? AND content IS NOT NULL') || revision + 1,
    kept_size: count('SELECT sum(size) FROM batch WHERE holder = ? AND content IS NOT NULL'),
    ...row,
  }
  if (!isWhole) full.record = JSON.stringify(lastRecord(db, full) ?? recordFor(db, full, parent))
  return full
}

/** As somebody last changed it, when that was not long ago. */
function lastRecord(db: Db, { key, id }: Row): unknown {
  const changes = db.prepare<{ key: number; type: string }, string>(
    `SELECT content FROM (
       SELECT revision, 0 AS n, content FROM batch WHERE holder = :key
       UNION ALL SELECT revision, n, content FROM batch_piece WHERE holder = :key)
     WHERE instr(content, :type) ORDER BY revision DESC, n DESC`,
  )
  const ownIn = (content: string) =>
    read(content)
      .map(({ payload }) => JSON.parse(payload))
      .findLast((record) => record.id === id)
  return tried(() => {
    for (const content of changes.pluck().iterate({ key, type: `"type":${String(id).split(':', 1)[0]},` })) {
      const record = tried(() => ownIn(content))
      if (record) return clientFields(record)
    }
    return undefined
  })
}

/** That of a new drawing, with what is left of the old one. */
function recordFor(db: Db, { key, kind, record }: Row, parent: unknown): unknown {
  const listed = db.prepare<[number], { name: string; status: string; modules: string }>(
    'SELECT name, status, modules FROM listed WHERE holder = ?',
  )
  const { name = '', status = 'loaded', modules } = tried(() => listed.get(key)) ?? {}
  return {
    ...(kind === 'project' ? { modules: JSON.parse(modules ?? '[]') } : { systemVariable: newSystemVariables }),
    parent_id: parent,
    status,
    ...beforeDamage(String(record ?? '')),
    name,
    lostSettings: true,
  }
}

/** The fields that stand before the damaged spot of a record. */
function beforeDamage(text: string): object {
  for (let end = Math.min(text.length, MOST_SIGNS); end > 0; end = text.lastIndexOf(',', end - 1)) {
    const fields = tried(() => JSON.parse(`${text.slice(0, end)}}`))
    if (fields) return fields
  }
  return {}
}
