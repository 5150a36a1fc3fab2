import Database from 'better-sqlite3'

export type Db = Database.Database

/** What turned an empty file into the present form, step by step. A released step is never changed. */
const steps = [
  `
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
  `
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
]

export function openDatabase(file: string): Db {
  const db = new Database(file)
  db.pragma('journal_mode = WAL')
  // The default for write-ahead files lets a power cut undo what was acknowledged.
  db.pragma('synchronous = FULL')
  db.pragma('foreign_keys = ON')
  db.transaction(() => {
    const done = db.pragma('user_version', { simple: true }) as number
    if (done > steps.length) throw new Error(`${file} was written by a newer version of the program`)
    for (const step of steps.slice(done)) db.exec(step)
    db.pragma(`user_version = ${steps.length}`)
  }).immediate()
  return db
}

/** Fails while another server works in the folder; the lock ends with the process, however that ends. */
export function lockFolder(file: string): () => void {
  const lock = new Database(file, { timeout: 0 })
  try {
    lock.exec('BEGIN EXCLUSIVE')
  } catch (error) {
    lock.close()
    if ((error as { code?: string }).code !== 'SQLITE_BUSY') throw error
    throw new Error('Another drawing server is already using this data folder')
  }
  return () => lock.close()
}
