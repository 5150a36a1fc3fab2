import Database from 'better-sqlite3'
import { buildId, guid } from '#common/ids.ts'
import { TypeEnum } from '#common/objectTypes.ts'
import type { DrawingRight, HolderKind } from '#common/protocol/endpoints.ts'
import { gatheredKeys } from '#common/protocol/objectLists.ts'
import { picturePath } from '#common/protocol/pictures.ts'
import type { DrawingAccess, DrawingSummary, StoredRecord } from '#common/protocol/records.ts'
import type { User } from './accounts.ts'
import { type Db, fieldOf, mustBeReadable, mustHaveRoom } from './db.ts'
import { LargeSteps } from './largeSteps.ts'
import { Moves } from './moves.ts'
import { presentRecords } from './presentRecords.ts'
import { Refusal } from './refusal.ts'
import { pause } from './slices.ts'

/** A drawing, a project or a model in space: what belongs to somebody and may be shared. */
export interface Holder {
  key: number
  id: string
  kind: HolderKind
  owner: number
  /** Drawings have one, projects none. */
  project: number | null
  /** Of a version: its drawing. */
  versionOf: number | null
  public: number
  /** The record's own fields as JSON; those that the server answers for stand beside it. */
  record: string
  revision: number
  lastUpdate: string
  nextIndex: number
}

const ranks: Record<DrawingRight, number> = { read: 1, edit: 2, own: 3 }

export const MAX_NEXT_IDS = 1_000_000
const CHUNK_SIZE = 64 * 1024
const MAX_MODEL_NAME = 200

const holderFields = `h.key, h.id, h.kind, h.owner, h.project, h.version_of AS versionOf, h.public, h.record, h.revision,
  h.last_update AS lastUpdate, h.next_index AS nextIndex`

/** What the record of `h` says, for lists of many. */
export const listed = (field: 'name' | 'status' | 'modules'): string =>
  `(SELECT ${field} FROM listed WHERE holder = h.key) AS ${field}`

/** The revision of which there is a picture. */
export const pictured = '(SELECT revision FROM thumbnail WHERE holder = h.key) AS pictured'

const MAX_NAME = 200
/** Of one account. */
const MOST_DRAWINGS = 20_000
/** Signs of the record of a drawing or project itself: settings, and what plugins keep there. */
const MOST_SIGNS = 1024 * 1024
const isName = (name: unknown): name is string => typeof name === 'string' && name.length <= MAX_NAME

/** What is no name is refused where it would be stored. */
const newName = (name: unknown = '') => (typeof name === 'string' ? name.trim() || 'New drawing' : name)

const withoutObjects = (record: Record<string, unknown>): Record<string, unknown> =>
  Object.fromEntries(Object.entries(record).filter(([key]) => !gatheredKeys.has(key)))

/** What a new drawing says of its units and scales. */
export const newSystemVariables = {
  drawingRatio: 100,
  ltscale: 1,
  lineWeightScale: 1,
  // On the screen walls with their weights are white bars; paper has its own setting.
  lwdisplay: false,
  linearUnits: 2, // decimal
  linearPrecision: 2,
  insertUnits: 4, // millimetres
  angleUnits: 0, // degrees
  anglePrecision: 2,
  angleDir: 0,
  angleBase: 0,
  pointType: 0,
  pointStyle: 'relative',
  pointSize: 5,
}

export const newLayer = (parentId: string, attrs: Record<string, unknown>): Record<string, unknown> => ({
  parent_id: parentId,
  name: '',
  color: '7',
  lineType: 'Continuous',
  lineWeight: -3,
  visible: true,
  printing: true,
  isDefault: false,
  frozen: false,
  vpFrozen: false,
  locked: false,
  transparency: '0',
  isCurrentLayer: false,
  isWireLayer: false,
  ...attrs,
})

/** What can't be read any more is damaged, like a bad spot on the disk. */
function readOwn({ id, record }: Holder): Record<string, unknown> {
  try {
    return JSON.parse(record)
  } catch {
    throw Object.assign(new Error(`The record of ${id} is damaged`), { code: 'SQLITE_CORRUPT_RECORD' })
  }
}

/** Nothing that the server answers for. */
export function clientFields(record: Record<string, unknown>): Record<string, unknown> {
  const { id, owner, ownerId, project_id, sourceDrawingId, revision, lastUpdate, lostSettings, ...own } = record
  return withoutObjects(own)
}

export class Drawings {
  readonly moves: Moves
  readonly largeSteps: LargeSteps
  /** Counts whatever changes a right, for those who remember one. */
  sharings = 0
  private readonly byId
  private readonly accessOf
  private readonly ownerOf
  private readonly takeIndexes
  private readonly putObject
  private readonly layersOf

  constructor(private readonly db: Db) {
    this.moves = new Moves(db)
    this.largeSteps = new LargeSteps(db)
    // Of a deleted version others may still hold a comment.
    this.byId = db.prepare<[string], Holder>(`SELECT ${holderFields} FROM holder h WHERE id = ? AND kind <> 'deleted'`)
    // Whoever reads a drawing also reads the project that it belongs to.
    this.accessOf = db
      .prepare<{ holder: number; user: number }, DrawingRight | null>(
        `SELECT CASE
           WHEN h.owner = :user THEN 'own'
           ELSE coalesce(
             (SELECT access FROM member WHERE holder = h.key AND user = :user),
             CASE WHEN h.public OR EXISTS (
               SELECT 1 FROM holder d WHERE d.project = h.key AND (
                 d.public OR EXISTS (SELECT 1 FROM member WHERE holder = d.key AND user = :user))
             ) THEN 'read' END)
           END
         FROM holder h WHERE h.key = :holder`,
      )
      .pluck()
    this.ownerOf = db.prepare<[number], { id: string; account: string }>('SELECT id, account FROM user WHERE key = ?')
    this.takeIndexes = db
      .prepare<[number, number], number>(
        'UPDATE holder SET next_index = next_index + ? WHERE key = ? RETURNING next_index',
      )
      .pluck()
    this.putObject = db.prepare('INSERT INTO object (holder, idx, type, record) VALUES (?, ?, ?, ?)')
    // Like its index, which has all of this.
    this.layersOf = db.prepare<[number], { index: number; name: string | null }>(
      `SELECT idx AS "index", ${fieldOf('record', 'name')} AS name FROM object
       WHERE holder = ? AND type = ${TypeEnum.layer} AND record IS NOT NULL ORDER BY idx`,
    )
  }

  access(user: User, { key, versionOf }: Holder): DrawingRight | undefined {
    const access = this.accessOf.get({ holder: versionOf ?? key, user: user.key }) ?? undefined
    return access && versionOf !== null ? 'read' : access
  }

  /** The drawing or project, when the user may do this much with it. */
  open(user: User, id: string, needed: DrawingRight, kind?: HolderKind): Holder {
    const holder = this.byId.get(id.toLowerCase())
    const isKind = !kind || holder?.kind === kind || (kind === 'drawing' && holder?.kind === 'version')
    if (!holder || !isKind) throw new Refusal('DRAWING_NOT_FOUND')
    const access = this.access(user, holder)
    if (!access || ranks[access] < ranks[needed])
      throw new Refusal(needed === 'read' ? 'DRAWING_CLOSED' : 'DRAWING_READ_ONLY')
    return holder
  }

  find(id: string): Holder | undefined {
    return this.byId.get(id.toLowerCase())
  }

  /** The record as clients see it. */
  recordOf(holder: Holder): StoredRecord {
    const owner = this.ownerOf.get(holder.owner)
    return {
      // Older records may hold what is refused today.
      ...withoutObjects(readOwn(holder)),
      id: holder.id,
      owner: owner?.account,
      ownerId: owner?.id,
      ...(holder.project === null ? {} : { project_id: this.idOf(holder.project) }),
      ...(holder.versionOf === null ? {} : { sourceDrawingId: this.idOf(holder.versionOf) }),
      revision: holder.revision,
      lastUpdate: holder.lastUpdate,
    }
  }

  idOf(key: number): string {
    return this.db.prepare<[number], string>('SELECT id FROM holder WHERE key = ?').pluck().get(key) as string
  }

  /** What is stored of a record that a client sends: nothing that the server answers for. */
  ownFields(record: Record<string, unknown>): string {
    const own = clientFields(record)
    if (!isName(own.name)) {
      // An old name stays until somebody gives another one.
      const stored = this.find(String(record.id))
      const known = stored && JSON.parse(stored.record).name
      if (own.name !== undefined && JSON.stringify(known) !== JSON.stringify(own.name))
        throw new Refusal('BAD_NAME', { most: MAX_NAME })
    }
    const text = JSON.stringify(own)
    if (text.length > MOST_SIGNS) throw new Refusal('TOO_LARGE')
    return mustBeReadable(this.db, text)
  }

  /** Whoever may open them has all in his lists. */
  mustHaveRoomFor(owner: User, kind: 'drawing' | 'model'): void {
    mustHaveRoom(this.db, `holder WHERE kind = '${kind}' AND owner = ?`, owner.key, MOST_DRAWINGS)
  }

  private createHolder(owner: User, kind: HolderKind, project: Holder | undefined, record: Record<string, unknown>) {
    if (kind === 'drawing' || kind === 'model') this.mustHaveRoomFor(owner, kind)
    const id = `${TypeEnum[kind === 'project' ? 'project' : 'drawing']}:${guid()}`
    this.db
      .prepare(
        `INSERT INTO holder (id, kind, owner, project, record, created, last_update)
         VALUES (:id, :kind, :owner, :project, :record, :now, :now)`,
      )
      .run({
        id,
        kind,
        owner: owner.key,
        project: project?.key ?? null,
        record: this.ownFields(record),
        now: new Date().toISOString(),
      })
    return this.find(id) as Holder
  }

  /** A model in space. It is opened and shared like a drawing, and holds no objects. */
  createModel(owner: User, name: string): Holder {
    return this.createHolder(owner, 'model', undefined, { name: name.trim().slice(0, MAX_MODEL_NAME) || 'Model' })
  }

  /** The project for drawings that name none; every account has one. */
  homeProject(owner: User): Holder {
    const first = this.db.prepare<[number], Holder>(
      `SELECT ${holderFields} FROM holder h WHERE owner = ? AND kind = 'project' ORDER BY key LIMIT 1`,
    )
    return (
      first.get(owner.key) ?? this.createHolder(owner, 'project', undefined, { name: owner.displayName, modules: [] })
    )
  }

  /** A new drawing with its first layer. `fill` may add objects to it before anybody sees it. */
  create(owner: User, attrs: Record<string, unknown>, fill?: (drawing: Holder, layerId: string) => void): Holder {
    return this.db.transaction(() => {
      const project =
        typeof attrs.project_id === 'string'
          ? this.open(owner, attrs.project_id, 'own', 'project')
          : this.homeProject(owner)
      const drawing = this.createHolder(owner, 'drawing', project, {
        parent_id: project.id,
        status: 'loaded',
        ...attrs,
        name: newName(attrs.name),
        systemVariable: { ...newSystemVariables, ...(attrs.systemVariable as object | undefined) },
      })
      const layer = newLayer(drawing.id, { name: '0', isDefault: true, isCurrentLayer: true })
      const layerId = this.addObject(drawing, TypeEnum.layer, layer)
      fill?.(drawing, layerId)
      return this.find(drawing.id) as Holder
    })()
  }

  /** What a copy of a drawing begins with; its objects have to follow. */
  emptyCopy(owner: User, source: Holder, project: Holder, name: string, kind: HolderKind): Holder {
    const { parent_id: _, ...record } = JSON.parse(source.record)
    const copy = this.createHolder(owner, kind, project, { ...record, parent_id: project.id, name: newName(name) })
    const [from, to] = [source, copy].map(({ id }) => id.split(':')[1])
    this.db
      .prepare('UPDATE holder SET record = replace(record, ?, ?), next_index = ? WHERE key = ?')
      .run(from, to, source.nextIndex, copy.key)
    return this.find(copy.id) as Holder
  }

  /** Adds an object to a drawing that nobody has open yet, and gives its identifier. */
  addObject(holder: Holder, typeCode: number, attrs: Record<string, unknown>): string {
    const index = this.nextIndex(holder)
    const id = buildId(typeCode, holder.id, index)
    this.putObject.run(holder.key, index, typeCode, JSON.stringify({ parent_id: holder.id, ...attrs, id }))
    return id
  }

  /** The first of so many order indexes that nobody else gets, on disk before anybody has them. */
  nextIndex(holder: Holder, count = 1): number {
    if (!Number.isSafeInteger(count) || count < 1 || count > MAX_NEXT_IDS)
      throw new Refusal('REQUEST_FAIL', { field: 'num', most: MAX_NEXT_IDS })
    // Read by itself such a statement gives its row before it is stored, and nobody hears when that fails.
    return this.db.transaction(() => (this.takeIndexes.get(count, holder.key) as number) - count)()
  }

  /** The drawings that a user may open, the last changed first; or the models. */
  list(user: User, kind: HolderKind = 'drawing'): DrawingSummary[] {
    return this.db
      .prepare<{ user: number; kind: HolderKind }, DrawingSummary & { pictured: number | null }>(
        `SELECT h.id, ${listed('name')}, h.revision, h.last_update AS lastUpdate, user.id AS ownerId, ${listed('status')},
           ${pictured}
         FROM holder h JOIN user ON user.key = h.owner WHERE kind = :kind AND (
           owner = :user OR public OR EXISTS (SELECT 1 FROM member m WHERE m.holder = h.key AND m.user = :user))
         ORDER BY last_update DESC, h.key DESC`,
      )
      .all({ user: user.key, kind })
      .map(({ pictured, ...row }) => ({
        ...row,
        ...(pictured !== null && { thumbnailPath: picturePath(row.id, pictured) }),
      }))
  }

  picture({ key }: Holder): { revision: number } | undefined {
    return this.db.prepare<[number], { revision: number }>('SELECT revision FROM thumbnail WHERE holder = ?').get(key)
  }

  pictureBytes({ key }: Holder): Buffer | undefined {
    return this.db.prepare<[number], Buffer>('SELECT bytes FROM thumbnail WHERE holder = ?').pluck().get(key)
  }

  sharing(holder: Holder): DrawingAccess {
    const members = this.db
      .prepare<[number], DrawingAccess['members'][number]>(
        `SELECT account, access AS "right" FROM member JOIN user ON user.key = member.user
         WHERE holder = ? ORDER BY account`,
      )
      .all(holder.key)
    return { isPublic: Boolean(holder.public), members }
  }

  share(holder: Holder, access: DrawingAccess, memberKeys: ReadonlyMap<string, number>): void {
    this.db.transaction(() => {
      this.db.prepare('UPDATE holder SET public = ? WHERE key = ?').run(access.isPublic ? 1 : 0, holder.key)
      this.db.prepare('DELETE FROM member WHERE holder = ?').run(holder.key)
      const add = this.db.prepare('INSERT OR REPLACE INTO member (holder, user, access) VALUES (?, ?, ?)')
      for (const { account, right } of access.members) {
        const member = memberKeys.get(account)
        // Owners are no guests of their own.
        if (member !== holder.owner) add.run(holder.key, member, right)
      }
    })()
    this.sharings += 1
  }

  /** Without a right the account may no longer open the drawing, unless everybody may. */
  shareWith(holder: Holder, member: User, right: 'read' | 'edit' | undefined): void {
    if (member.key === holder.owner) return
    if (right)
      this.db
        .prepare('INSERT OR REPLACE INTO member (holder, user, access) VALUES (?, ?, ?)')
        .run(holder.key, member.key, right)
    else this.db.prepare('DELETE FROM member WHERE holder = ? AND user = ?').run(holder.key, member.key)
    this.sharings += 1
  }

  /** Records of the present objects of one type, as they are stored. */
  *textsOfType(holder: Holder, typeCode: number): Generator<string | undefined> {
    const of = 'FROM object WHERE holder = ? AND type = ? AND record IS NOT NULL'
    const indexes = this.db.prepare<[number, number], number>(`SELECT idx ${of} ORDER BY idx`).pluck()
    const one = this.db.prepare<[number, number, number], string>(`SELECT record ${of} AND idx = ?`).pluck()
    for (const index of indexes.all(holder.key, typeCode)) yield one.get(holder.key, typeCode, index)
  }

  layers(holder: Holder): { index: number; name: string | null }[] {
    return this.layersOf.all(holder.key)
  }

  layerNamed(holder: Holder, name: string): StoredRecord | undefined {
    const layer = this.layers(holder).find((one) => one.name === name)
    return layer && this.object(holder, layer.index, TypeEnum.layer)
  }

  object(holder: Holder, index: number, typeCode: number): StoredRecord | undefined {
    const record = this.db
      .prepare<[number, number, number], string | null>(
        'SELECT record FROM object WHERE holder = ? AND idx = ? AND type = ?',
      )
      .pluck()
      .get(holder.key, index, typeCode)
    return record ? JSON.parse(record) : undefined
  }

  /**
   * The drawing's own record and then its objects, one a line, in pieces that leave the process time for others.
   * A connection of its own sees the drawing as it is now, whatever is committed while a slow reader takes it.
   */
  async *lines(holder: Holder, mend?: () => void): AsyncGenerator<string> {
    await this.largeSteps.settled(holder)
    const db = new Database(this.db.name, { readonly: true })
    try {
      db.exec('BEGIN')
      const present = new Drawings(db)
      // Moves belong to the records of the same moment.
      const moves = await present.moves.of(holder)
      const record = { ...present.recordOf(present.find(holder.id) as Holder), moves }
      let chunk = `${JSON.stringify(record)}\n`
      for (const record of presentRecords(db, holder.key, mend)) {
        chunk += `${record}\n`
        if (chunk.length < CHUNK_SIZE) continue
        yield chunk
        chunk = ''
        await pause()
      }
      yield chunk
    } finally {
      db.close()
    }
  }
}
