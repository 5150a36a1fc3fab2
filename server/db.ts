import { existsSync, readdirSync, statSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import Database from 'better-sqlite3'
import { Refusal } from './refusal.ts'

export type Db = Database.Database

/** What brings the tables of a file into their present form: SQL by names such as `comments/1`, in their order. */
export type Steps = Readonly<Record<string, string>>

/** The tables that everything stands on. Each service brings its own in `routes/`; a released step is never changed. */
export const core: Steps = {
  'core/1': `
  CREATE TABLE user (
    key INTEGER PRIMARY KEY,
    id TEXT NOT NULL UNIQUE,
    account TEXT NOT NULL UNIQUE COLLATE NOCASE,
    display_name TEXT NOT NULL,
    password TEXT
  );
  CREATE TABLE session (
    hash TEXT PRIMARY KEY,
    user INTEGER NOT NULL REFERENCES user,
    used INTEGER NOT NULL
  ) WITHOUT ROWID;

  -- Drawings and projects: both hold objects and hand out order indexes.
  CREATE TABLE holder (
    key INTEGER PRIMARY KEY,
    id TEXT NOT NULL UNIQUE,
    owner INTEGER NOT NULL REFERENCES user,
    project INTEGER REFERENCES holder,
    public INTEGER NOT NULL DEFAULT 0,
    record TEXT NOT NULL,
    revision INTEGER NOT NULL DEFAULT 0,
    last_update TEXT NOT NULL,
    next_index INTEGER NOT NULL DEFAULT 1,
    -- The first batch whose content is still there, and the size of all that are.
    kept_from INTEGER NOT NULL DEFAULT 1,
    kept_size INTEGER NOT NULL DEFAULT 0
  );
  CREATE INDEX holder_project ON holder (project);
  CREATE TABLE member (
    holder INTEGER NOT NULL REFERENCES holder,
    user INTEGER NOT NULL REFERENCES user,
    access TEXT NOT NULL CHECK (access IN ('read', 'edit')),
    PRIMARY KEY (holder, user)
  ) WITHOUT ROWID;

  -- A deleted object keeps its row without a record, so that it differs from one that never was.
  CREATE TABLE object (
    holder INTEGER NOT NULL REFERENCES holder,
    idx INTEGER NOT NULL,
    type INTEGER NOT NULL,
    record TEXT,
    matrix TEXT,
    PRIMARY KEY (holder, idx, type)
  );
  CREATE INDEX object_matrix ON object (holder) WHERE matrix IS NOT NULL;

  -- Old batches lose their content; their identifiers stay, so that none is ever applied twice.
  CREATE TABLE batch (
    holder INTEGER NOT NULL REFERENCES holder,
    revision INTEGER NOT NULL,
    batch_id TEXT,
    user INTEGER NOT NULL REFERENCES user,
    session_id TEXT NOT NULL,
    command TEXT NOT NULL,
    last_update TEXT NOT NULL,
    skipped TEXT NOT NULL,
    content TEXT,
    size INTEGER NOT NULL,
    PRIMARY KEY (holder, revision)
  );
  CREATE UNIQUE INDEX batch_batch_id ON batch (holder, batch_id);

  CREATE TABLE image (
    holder INTEGER NOT NULL REFERENCES holder,
    path TEXT NOT NULL,
    id TEXT NOT NULL,
    md5 TEXT NOT NULL,
    PRIMARY KEY (holder, path)
  );
  CREATE TABLE symbol (
    id TEXT PRIMARY KEY,
    owner INTEGER NOT NULL REFERENCES user,
    record TEXT NOT NULL
  );
  `,
  'core/2': `
  -- How far objects were moved since their records were written; a short row for each costs less than its record.
  CREATE TABLE moved (
    holder INTEGER NOT NULL REFERENCES holder,
    idx INTEGER NOT NULL,
    type INTEGER NOT NULL,
    x REAL NOT NULL,
    y REAL NOT NULL,
    PRIMARY KEY (holder, idx, type)
  ) WITHOUT ROWID;
  INSERT INTO moved SELECT holder, idx, type, matrix ->> 4, matrix ->> 5 FROM object WHERE matrix IS NOT NULL;
  DROP INDEX object_matrix;
  ALTER TABLE object DROP COLUMN matrix;
  `,
  'core/3': `
  ALTER TABLE holder ADD COLUMN kind TEXT NOT NULL DEFAULT 'drawing';
  UPDATE holder SET kind = 'project' WHERE project IS NULL;
  `,
  'core/4': `
  ALTER TABLE holder ADD COLUMN created TEXT NOT NULL DEFAULT '';
  UPDATE holder SET created = last_update;
  `,
  'core/5': `
  -- Of a frozen copy: the drawing whose state it keeps, and whose readers may read it.
  ALTER TABLE holder ADD COLUMN version_of INTEGER REFERENCES holder;
  CREATE INDEX holder_version_of ON holder (version_of) WHERE version_of IS NOT NULL;
  -- Who refers to which drawing. Only block references (39) have to be looked into.
  CREATE INDEX object_reference ON object (record ->> 'extractId') WHERE type = 39 AND record ->> 'isXref';
  `,
  'core/6': `
  -- What drawings look like in lists.
  CREATE TABLE thumbnail (
    holder INTEGER PRIMARY KEY REFERENCES holder,
    revision INTEGER NOT NULL,
    bytes BLOB NOT NULL
  );
  -- Addresses at which somebody chooses the first password of an account; of each only a hash is kept.
  CREATE TABLE invitation (
    user INTEGER PRIMARY KEY REFERENCES user,
    hash TEXT NOT NULL UNIQUE,
    until INTEGER NOT NULL
  );
  `,
  'core/7': `
  -- What lists tell of a drawing or a project: their records may be long, and everybody would wait while they are read.
  CREATE TABLE listed (holder INTEGER PRIMARY KEY REFERENCES holder, name TEXT NOT NULL, status TEXT, modules TEXT);
  INSERT INTO listed SELECT key, coalesce(substr(CASE WHEN json_valid(record) THEN record ->> 'name' END, 1, 200), ''),
    CASE WHEN json_valid(record) THEN record ->> 'status' END,
    CASE WHEN json_valid(record) AND length(record -> 'modules') < 1000 THEN record -> 'modules' END FROM holder;
  CREATE TRIGGER listed_new AFTER INSERT ON holder BEGIN
    INSERT INTO listed SELECT new.key, coalesce(substr(CASE WHEN json_valid(new.record) THEN new.record ->> 'name' END, 1, 200), ''),
    CASE WHEN json_valid(new.record) THEN new.record ->> 'status' END,
    CASE WHEN json_valid(new.record) AND length(new.record -> 'modules') < 1000 THEN new.record -> 'modules' END;
  END;
  CREATE TRIGGER listed_changed AFTER UPDATE OF record ON holder BEGIN
    REPLACE INTO listed SELECT new.key, coalesce(substr(CASE WHEN json_valid(new.record) THEN new.record ->> 'name' END, 1, 200), ''),
    CASE WHEN json_valid(new.record) THEN new.record ->> 'status' END,
    CASE WHEN json_valid(new.record) AND length(new.record -> 'modules') < 1000 THEN new.record -> 'modules' END;
  END;
  CREATE INDEX holder_listed ON holder (kind, last_update DESC, owner, public, id, revision);
  `,
  'core/8': `
  -- Layers (7) are looked up by their names, in drawings of a million objects as well.
  CREATE INDEX object_layer ON object (holder, idx, CASE WHEN json_valid(record) THEN record ->> 'name' END)
    WHERE type = 7 AND record IS NOT NULL;
  `,
}

/** Files from before steps had names say here how many of these they have seen. */
const counted = ['core/1', 'core/2']

/**
 * While another process holds the file, each wait holds up everybody, and pages send again what found no room. Whoever
 * serves nobody else may wait longer.
 */
const SHORT_WAIT = 50
export const waitLong = (db: Db): void => void db.pragma('busy_timeout = 10000')

/** Opens the file and takes the steps that it has not seen, whoever added them and in whatever order they came. */
export function openDatabase(file: string, ofServices: readonly Steps[] = []): Db {
  if (!existsSync(file) || !statSync(file).size) mustBeNew(file)
  const db = openFile(file)
  try {
    db.pragma('journal_mode = WAL')
    // The default for write-ahead files lets a power cut undo what was acknowledged.
    db.pragma('synchronous = FULL')
    db.pragma('foreign_keys = ON')
    // A large step that doesn't fit the cache would go to the disk page by page before it is stored.
    db.pragma('cache_spill = OFF')
    db.transaction(() => takeSteps(db, [core, ...ofServices])).immediate()
    db.pragma(`busy_timeout = ${SHORT_WAIT}`)
  } catch (error) {
    db.close()
    throw damageOf(error, file)
  }
  return db
}

/** In the data folder. */
export const DATABASE = 'drawings.db'

/** For those who work on the data of a server: a new one would look as if everything were gone. */
export function mustHoldData(dataDir: string): void {
  if (!existsSync(join(dataDir, DATABASE)))
    throw new Error(`${resolve(dataDir)} holds no drawings. DATA_DIR names the folder in which the server keeps them`)
}

/** What can't be opened at all is told by its name. */
export function openFile(file: string, options?: Database.Options): Db {
  try {
    return new Database(file, options)
  } catch (error) {
    throw new Error(`${file} can't be opened (${(error as Error).message})`, { cause: error })
  }
}

export const WAY_BACK =
  'Put a copy of the whole data folder, as "node dist/server/main.js backup FOLDER" makes them, in its place, or name another folder with DATA_DIR'

/** What the system says where nothing can be written, and when no room is left. */
const REFUSED = /^(SQLITE_(READONLY|FULL|CANTOPEN|IOERR)|EACCES$|EPERM$|EROFS$|ENOSPC$|EDQUOT$|EIO$)/

/** A damaged file, or a place where nothing can be written, is told by its name, with what can be done. */
export function damageOf(error: unknown, file: string, folder = dirname(resolve(file))): unknown {
  const { code = '', message } = error as { code?: string; message: string }
  if (/^SQLITE_(NOTADB|CORRUPT)/.test(code))
    return new Error(`${file} is damaged (${message}). ${WAY_BACK}`, { cause: error })
  if (REFUSED.test(code)) return new Error(`Nothing can be written in ${folder} (${message})`, { cause: error })
  return error
}

/** Where people's files lie there was a database. A new one beside them would look as if everything were gone. */
function mustBeNew(file: string): void {
  const files = join(dirname(file), 'files')
  const list = (folder: string) => (existsSync(folder) ? readdirSync(folder, { withFileTypes: true }) : [])
  // Fonts are put there by hand, perhaps before the first start.
  const isUsed = list(files).some(
    (one) => one.isDirectory() && one.name !== 'fonts' && list(join(files, one.name)).length,
  )
  // A copy that was broken off is none, and an empty file was a database once.
  if (isUsed || [file, `${file}-wal`, `${file}.part`].some(existsSync))
    throw new Error(`${file} is missing or empty, but not what belongs to it. ${WAY_BACK}`)
}

function takeSteps(db: Db, all: readonly Steps[]): void {
  const steps = all.flatMap((some) => Object.entries(some))
  const names = new Set(steps.map(([name]) => name))
  if (names.size < steps.length) throw new Error('Two steps of the database have one name')

  const version = db.pragma('user_version', { simple: true }) as number
  db.exec('CREATE TABLE IF NOT EXISTS step (name TEXT PRIMARY KEY) WITHOUT ROWID')
  const note = db.prepare('INSERT INTO step (name) VALUES (?)')
  if (version <= counted.length) {
    for (const name of counted.slice(0, version)) note.run(name)
    // Programs that count refuse the file from now on.
    db.pragma(`user_version = ${counted.length + 1}`)
  }

  const done = new Set(db.prepare<[], string>('SELECT name FROM step').pluck().all())
  const topics = new Set([...names].map(topicOf))
  // Tables of a service that this program lacks do no harm; those that it uses must be as it knows them.
  const newer = [...done].find((name) => !names.has(name) && topics.has(topicOf(name)))
  if (newer) throw new Error(`${db.name} was written by a newer version of the program ("${newer}")`)
  for (const [name, sql] of steps) {
    if (done.has(name)) continue
    db.exec(sql)
    note.run(name)
  }
}

const topicOf = (step: string) => step.split('/', 1)[0]

/** No JSON that is shorter nests deeper than the database reads. */
const SURELY_VALID = 2000

/** For texts that queries look into: what the database can't read as JSON would make each of them fail. */
export function mustBeReadable(db: Db, text: string): string {
  if (text.length > SURELY_VALID && !db.prepare<[string], number>('SELECT json_valid(?)').pluck().get(text))
    throw new Refusal('BAD_RECORD')
  return text
}

/** Nobody needs more of anything that he has listed. */
const MOST_ROWS = 1000

/** Refuses one more where there are so many, in `rows` such as "stamp WHERE owner = ?". */
export function mustHaveRoom(db: Db, rows: string, of: string | number, most = MOST_ROWS): void {
  const count = db.prepare<[string | number], number>(`SELECT count(*) FROM ${rows}`).pluck().get(of) ?? 0
  if (count >= most) throw new Refusal('TOO_MANY', { most })
}

/** A field of a JSON column, also when that was stored before unreadable texts were refused. */
export const fieldOf = (column: string, name: string, arrow: '->' | '->>' = '->>'): string =>
  `CASE WHEN json_valid(${column}) THEN ${column} ${arrow} '${name}' END`

/** What the disk or the file say of a bad spot. A disk that takes nothing says something else. */
export const isDamage = (error: unknown): boolean =>
  /^SQLITE_(CORRUPT|IOERR_(READ|SHORT_READ|CORRUPTFS))/.test((error as { code?: string }).code ?? '')

/** Fails while another server works in the folder; the lock ends with the process, however that ends. */
export function lockFolder(file: string): () => void {
  const lock = openFile(file, { timeout: 0 })
  try {
    lock.exec('BEGIN EXCLUSIVE')
  } catch (error) {
    lock.close()
    if ((error as { code?: string }).code !== 'SQLITE_BUSY')
      throw new Error(`${file} can't be used (${(error as Error).message}). It holds nothing and may be deleted`)
    throw new Error('Another drawing server is already using this data folder')
  }
  return () => lock.close()
}
