import { buildId } from '#common/ids.ts'
import { isAboutSteps, MATRIX_PATCH_CODE, TypeEnum } from '#common/objectTypes.ts'
import type {
  BatchAnswer,
  BatchItem,
  ChangeItem,
  DrawingBatch,
  MatrixPayload,
  MovePayload,
  StoredRecord,
} from '#common/protocol/records.ts'
import type { User } from './accounts.ts'
import { deletedTables, idOf, isOvertaken, leftBehind, type Missed, type Touched, touchedBy } from './batchMeetings.ts'
import type { BatchLog } from './batchLog.ts'
import { type BatchRow, batchOf, SMALL, textsOf } from './batchTexts.ts'
import { type Db, fieldOf, mustBeReadable } from './db.ts'
import type { Drawings, Holder } from './drawings.ts'
import { readMove } from './moves.ts'
import { atOnce, type Slices } from './largeSteps.ts'
import { Refusal } from './refusal.ts'
import { inSlices, pause } from './slices.ts'
import { Written } from './written.ts'

export interface Commit {
  /** Named by the sender for good: a second arrival is answered, not applied. */
  batchId?: string
  /** The last revision that the sender knows. */
  revision?: number
  /** The revision from which its items were made, when that was an earlier one. */
  captured?: number
  sessionId: string
  commandName: string
  items: BatchItem[]
  /** The items as they came. */
  text?: string
  /** The sender puts its changes onto those of others itself: where they meet, nothing is stored. */
  tellsOvertaken?: boolean
  /** Whatever others did in the drawing counts as a meeting. */
  isAlone?: boolean
  /** What of a large one could be done before it is its turn. */
  ready?: Ready
}

interface Ready {
  /** The items as they are handed on, in their order. */
  changes: (ChangeItem | undefined)[]
  /** Whether it changes much. */
  isLarge: boolean
  /** Whether some of it lies in the project. */
  isBeside: boolean
  missed: Missed[]
  /** What it did when it was stored before. */
  earlier?: ChangeItem[]
}

/**
 * `batch` is what the others get; none when it was stored before. `settled` is what of its content differs from what was
 * sent.
 */
interface Stored {
  answer: BatchAnswer
  batch?: DrawingBatch
  settled?: ReadonlySet<ChangeItem>
}

const FEW = 1000
/** How often others may store something large while a batch is made ready. */
const TRIES = 5

/** Signs of the record of one object: a hatch of 300,000 points. Those that are read together have fewer. */
const MOST_SIGNS = 8 * 1024 * 1024
const mostSigns: Record<number, number> = { [TypeEnum.layer]: 64 * 1024, [TypeEnum.layerGroup]: 1024 * 1024 }

/** How far an index may lie above those that were handed out: a server that was put back from a copy meets such. */
const MAX_AHEAD = 1_000_000

/** Where an object is stored; without an index the drawing or project itself is meant. */
type Place = { holder: Holder; index?: number; type: number }

/** Of these two with one name can't be told apart. */
const named = new Set<number>(
  (['layer', 'extract', 'layout', 'textStyle', 'dimensionStyle', 'mLeaderStyle', 'tableStyle'] as const).map(
    (name) => TypeEnum[name],
  ),
)
const inShort = (name: unknown): string => String(name).trim().toLowerCase()

const objectId = /^(\d+):([0-9a-f]{32})(?::(\d+))?$/

export class Batches {
  private readonly put
  private readonly change
  private readonly destroy
  private readonly trace
  private readonly namesOf
  private readonly nameOf

  constructor(
    private readonly db: Db,
    private readonly drawings: Drawings,
    private readonly log: BatchLog,
  ) {
    this.put = db.prepare(
      `INSERT INTO object (holder, idx, type, record) VALUES (?, ?, ?, ?)
       ON CONFLICT DO UPDATE SET record = excluded.record`,
    )
    this.change = db.prepare(
      'UPDATE object SET record = ? WHERE holder = ? AND idx = ? AND type = ? AND record IS NOT NULL',
    )
    this.destroy = db.prepare('UPDATE object SET record = NULL WHERE holder = ? AND idx = ? AND type = ?')
    this.namesOf = db.prepare<[number, number], { index: number; name: string | null }>(
      `SELECT idx AS "index", ${fieldOf('record', 'name')} AS name FROM object
       WHERE holder = ? AND type = ? AND record IS NOT NULL`,
    )
    this.nameOf = db
      .prepare<[number, number, number], string | null>(
        `SELECT ${fieldOf('record', 'name')} FROM object WHERE holder = ? AND idx = ? AND type = ?`,
      )
      .pluck()
    this.trace = db.prepare<[number, number, number], { isDeleted: number }>(
      'SELECT record IS NULL AS isDeleted FROM object WHERE holder = ? AND idx = ? AND type = ?',
    )
  }

  /** Stores a batch while others are served: only what is short happens in one go. */
  async store(user: User, { id }: Holder, given: Commit): Promise<Stored> {
    const { largeSteps } = this.drawings
    const present = () => this.drawings.open(user, id, 'edit')
    const ready = await this.prepare(present(), given)
    const commit = { ...given, ready }
    const drawing = present()
    const project =
      ready.isBeside && drawing.project !== null ? this.drawings.find(this.drawings.idOf(drawing.project)) : undefined
    let stored: Stored
    if (ready.isLarge)
      stored = await largeSteps.write([drawing, ...(project ? [project] : [])], user.id, async () => {
        await this.readMissed(present(), commit)
        return this.storing(user, id, commit)
      })
    else {
      let tries = 0
      do await largeSteps.settled(drawing, project)
      while (tries++ < TRIES && (await this.readMissed(present(), commit)))
      await largeSteps.settled(drawing, project)
      stored = this.commit(user, id, commit)
    }
    void this.log.tidy()
    return stored
  }

  /** What of a commit doesn't depend on what others do. */
  private async prepare(drawing: Holder, { items, text = '', batchId }: Commit): Promise<Ready> {
    const ready: Ready = { changes: [], isLarge: false, isBeside: false, missed: [] }
    let count = 0
    let signs = text.length
    const hash = hashOf(drawing.id)
    await inSlices(items, (item) => {
      if (isAboutSteps(item.type)) {
        ready.changes.push(changeOf(item))
        return
      }
      const id = idOf(item)
      // Letters may be of either size.
      ready.isBeside ||= !id.includes(hash) && hashOf(id.toLowerCase()) !== hash
      if (item.type === MATRIX_PATCH_CODE) {
        // Moves are written down when it is known what they have moved.
        ready.changes.push(undefined)
        for (const list of Object.values((item.payload as MovePayload).moved ?? {})) count += list?.length ?? 0
        return
      }
      const change = changeOf(item)
      ready.changes.push(change)
      count++
      if (!text) signs += change.payload.length
    })
    ready.isLarge = count > FEW || signs > SMALL
    const earlier = this.log.find(drawing, batchId)
    if (earlier && earlier.content !== null) ready.earlier = await this.log.readSlowly(drawing, earlier)
    return ready
  }

  /** Reads what others have stored since, when that is much. False when little is left to be read. */
  private async readMissed(drawing: Holder, { items, revision, captured, ready }: Commit): Promise<boolean> {
    const { missed } = ready as Ready
    const known =
      missed.at(-1)?.batch.revision ??
      Math.min(revision ?? Number.POSITIVE_INFINITY, captured ?? Number.POSITIVE_INFINITY)
    if (known >= drawing.revision || this.log.signsAfter(drawing, known) <= SMALL) return false
    const deleted = deletedTables(items)
    for (let revision = known + 1; revision <= drawing.revision; revision++) {
      await pause()
      const row = this.log.at(drawing, revision)
      const content = row && (await this.log.readSlowly(drawing, row))
      if (!content) continue
      const batch = batchOf(drawing, row, content)
      const touched: Touched[] = []
      await inSlices(batch.content, (item) => touched.push(touchedBy(item, deleted)))
      missed.push({ batch, touched })
    }
    return true
  }

  /** The same in one go, for what is short. */
  commit(user: User, drawingId: string, commit: Commit): Stored {
    return atOnce(this.db, this.storing(user, drawingId, commit))
  }

  private *storing(user: User, drawingId: string, commit: Commit): Slices<Stored> {
    const drawing = this.drawings.open(user, drawingId, 'edit')
    const earlier = this.log.find(drawing, commit.batchId)
    if (earlier) return { answer: this.answerAgain(drawing, commit, earlier) }

    const revision = drawing.revision + 1
    const told = this.missed(drawing, commit, commit.revision, revision)
    const missed = told.map(({ batch }) => batch)
    if (commit.tellsOvertaken && (yield* isOvertaken(drawing, commit, told))) {
      const { lastUpdate } = drawing
      return {
        answer: { revision: drawing.revision, lastUpdate, content: [], skipped: [], missed, overtaken: true },
      }
    }
    const lastUpdate = new Date(Math.max(Date.now(), Date.parse(drawing.lastUpdate) + 1)).toISOString()
    this.db
      .prepare('UPDATE holder SET revision = ?, last_update = ? WHERE key = ?')
      .run(revision, lastUpdate, drawing.key)
    // Whoever was away for long would have the whole log read at each of his steps.
    const hasDeleted = commit.items.some(({ action }) => action === 'destroy')
    const isKnown = commit.captured === undefined || commit.captured === commit.revision
    const since = isKnown || !hasDeleted ? told : this.missed(drawing, commit, commit.captured, revision)
    // What comes before and after it takes a while by itself.
    yield Number.POSITIVE_INFINITY
    const { content, skipped, isAsSent, settled } = yield* this.apply(user, drawing, commit, since)
    yield Number.POSITIVE_INFINITY
    const { batchId, sessionId, commandName, text } = commit
    yield* this.log.add(
      drawing,
      { revision, batchId, user: user.key, sessionId, command: commandName, lastUpdate, skipped },
      content,
      isAsSent ? text : undefined,
    )
    const batch: DrawingBatch = {
      drawingId: drawing.id,
      sessionId,
      revision,
      lastUpdate,
      commandName,
      operator: user.displayName,
      username: user.account,
      content,
    }
    return { answer: { revision, lastUpdate, content, skipped, missed }, batch, settled }
  }

  /**
   * The batches after a revision that a client knows. `lastUpdate` tells which one of this number it means: after the
   * server's data were put back from a copy there are others.
   */
  after(drawing: Holder, revision: number, lastUpdate?: string): Written<DrawingBatch[]> {
    if (!Number.isSafeInteger(revision) || revision < 0) throw new Refusal('REQUEST_FAIL', { field: 'revision' })
    const keptFrom = this.db
      .prepare<[number], number>('SELECT kept_from FROM holder WHERE key = ?')
      .pluck()
      .get(drawing.key) as number
    const present = revision === drawing.revision ? drawing.lastUpdate : this.log.timeAt(drawing, revision)
    const isOther = lastUpdate && present && lastUpdate !== present
    if (revision + 1 < keptFrom || revision > drawing.revision || isOther) throw new Refusal('REVISION_NOT_KEPT')
    return new Written(this.textsAfter(drawing, revision))
  }

  private async *textsAfter(drawing: Holder, known: number): AsyncGenerator<string> {
    yield '['
    for (let revision = known + 1; revision <= drawing.revision; revision++) {
      const row = this.log.at(drawing, revision)
      const content = row && (await this.log.readSlowly(drawing, row))
      // The page asks again, and hears that it has to load the drawing.
      if (!content) throw new Refusal('REVISION_NOT_KEPT')
      if (revision > known + 1) yield ','
      yield* textsOf(batchOf(drawing, row, content))
    }
    yield ']'
  }

  private missed(drawing: Holder, { items, ready }: Commit, known: number | undefined, revision: number): Missed[] {
    if (known === undefined || known >= revision - 1) return []
    const before = ready?.missed.filter(({ batch }) => batch.revision > known) ?? []
    const from = Math.max(known, before.at(-1)?.batch.revision ?? 0)
    const deleted = deletedTables(items)
    const others = this.log.rowsBetween(drawing, from, revision).map((row) => {
      const batch = batchOf(drawing, row, this.log.read(drawing, row))
      return { batch, touched: batch.content.map((item) => touchedBy(item, deleted)) }
    })
    return [...before, ...others]
  }

  private answerAgain(drawing: Holder, commit: Commit, earlier: BatchRow): BatchAnswer {
    const skipped: string[] = JSON.parse(earlier.skipped)
    const left = new Set(skipped)
    return {
      revision: earlier.revision,
      lastUpdate: earlier.lastUpdate,
      // A batch that is no longer kept came with the same items again.
      content:
        earlier.content !== null
          ? (commit.ready?.earlier ?? this.log.read(drawing, earlier))
          : commit.items.flatMap((item, i) =>
              left.has(idOf(item)) ? [] : (commit.ready?.changes[i] ?? changeOf(item)),
            ),
      skipped,
      missed: this.missed(drawing, commit, commit.revision, earlier.revision).flatMap(({ batch }) =>
        batch.revision < earlier.revision ? batch : [],
      ),
    }
  }

  private *apply(
    user: User,
    drawing: Holder,
    { items, ready }: Commit,
    missed: readonly Missed[],
  ): Slices<Pick<Required<Stored>, 'settled'> & { content: ChangeItem[]; skipped: string[]; isAsSent: boolean }> {
    const content: ChangeItem[] = []
    const skipped: string[] = []
    const highest = new Map<Holder, number>()
    const place = this.placesIn(user, drawing)
    const { moves } = this.drawings
    const isLost = this.lostOwners(drawing, items)
    const settle = this.layerRules(drawing, items, isLost)
    const unplaced = new Set<unknown>()
    const left = yield* leftBehind(items, missed)
    let isAsSent = !left.length
    const settled = new Set<ChangeItem>()
    /** Objects whose records were written: these say where they stand. */
    let placed = new Map<number, number[]>()
    let countPlaced = 0
    const forgetMoves = () => {
      if (placed.size && moves.hasAny(drawing)) moves.forget(drawing, placed)
      placed = new Map()
      countPlaced = 0
    }

    const all = left.length ? [...items, ...left] : items
    for (let i = 0; i < all.length; i++) {
      const given = all[i]
      if (isAboutSteps(given.type)) {
        content.push(changeOf(given))
        continue
      }
      const item = settle(given)
      const id = idOf(item)
      const { holder, index, type } = place(id)
      if (item.type === MATRIX_PATCH_CODE) {
        if (holder !== drawing || item.action !== 'update') throw new Refusal('BAD_RECORD', { id })
        isAsSent = false
        forgetMoves()
        const { done, gone } = yield* moves.apply(
          drawing,
          index === undefined
            ? readMove(item.payload as MovePayload)
            : moves.towards(drawing, index, type, matrixOf(item)),
        )
        content.push({ action: item.action, type: item.type, payload: JSON.stringify({ id: drawing.id, ...done }) })
        for (const one of gone) skipped.push(one)
        continue
      }
      if (index === undefined) {
        isAsSent = false
        content.push(this.changeHolder(holder, item))
        continue
      }
      const change = (item === given && ready?.changes[i]) || changeOf(item)
      if (item !== given) settled.add(change)
      if (change.payload.length > (mostSigns[type] ?? MOST_SIGNS)) throw new Refusal('TOO_LARGE', { id })
      // The database lists to which drawings these refer.
      if (type === TypeEnum.blockReference && item.action !== 'destroy') mustBeReadable(this.db, change.payload)
      if (item.action === 'create') {
        const owner = (item.payload as StoredRecord).parent_id
        if (unplaced.has(owner) || isLost(owner)) {
          unplaced.add(id)
          skipped.push(id)
          yield 0
          continue
        }
        this.put.run(holder.key, index, type, change.payload)
        highest.set(holder, Math.max(highest.get(holder) ?? 0, index))
      } else if (item.action === 'update') {
        if (this.change.run(change.payload, holder.key, index, type).changes === 0) {
          if (!this.trace.get(holder.key, index, type)) throw new Refusal('UNKNOWN_OBJECT', { id })
          skipped.push(id)
          yield 0
          continue
        }
      } else {
        this.destroy.run(holder.key, index, type)
      }
      if (holder === drawing) {
        const list = placed.get(type)
        if (list) list.push(index)
        else placed.set(type, [index])
        if (++countPlaced >= FEW) forgetMoves()
      }
      content.push(change)
      yield change.payload.length
    }
    forgetMoves()
    // Indexes that were never handed out must not be handed out now.
    for (const [holder, index] of highest)
      this.db.prepare('UPDATE holder SET next_index = max(next_index, ?) WHERE key = ?').run(index + 1, holder.key)
    return { content, skipped, isAsSent: isAsSent && !skipped.length && !settled.size, settled }
  }

  /**
   * Whether somebody has deleted the block or the sheet in which an object is to lie. Without it the object would turn
   * up in model space.
   */
  private lostOwners(drawing: Holder, items: readonly BatchItem[]): (id: string | undefined) => boolean {
    const known = new Map<string | undefined, boolean>([
      [undefined, false],
      [drawing.id, false],
    ])
    let made: Set<string> | undefined
    return (id) => {
      let isLost = known.get(id)
      if (isLost === undefined) {
        made ??= new Set(items.filter(({ action }) => action === 'create').map(idOf))
        const [, type, hash, index] = objectId.exec(String(id).toLowerCase()) ?? []
        isLost =
          index !== undefined &&
          hash === hashOf(drawing.id) &&
          !made.has(id as string) &&
          this.trace.get(drawing.key, Number(index), Number(type))?.isDeleted === 1
        known.set(id, isLost)
      }
      return isLost
    }
  }

  /**
   * Nothing is put on a layer that somebody has deleted meanwhile, and a layer, block, style or sheet gets no name that
   * somebody else took first.
   */
  private layerRules(
    drawing: Holder,
    items: readonly BatchItem[],
    isLost: (id: string | undefined) => boolean,
  ): (item: BatchItem) => BatchItem {
    const names = new Map<number, Set<string>>()
    const takenBeside = (type: number): Set<string> => {
      let taken = names.get(type)
      if (!taken) {
        const own = new Set(items.map(idOf))
        const others = this.namesOf.all(drawing.key, type)
        taken = new Set(
          others.flatMap(({ index, name }) => (own.has(buildId(type, drawing.id, index)) ? [] : inShort(name))),
        )
        names.set(type, taken)
      }
      return taken
    }
    const hadName = (id: string, type: number, name: string): boolean => {
      const [, , hash, index] = objectId.exec(id.toLowerCase()) ?? []
      // What lies in the project has names of its own.
      if (hash !== hashOf(drawing.id)) return true
      return inShort(this.nameOf.get(drawing.key, Number(index), type)) === inShort(name)
    }
    return (item) => {
      const { action, type, payload } = item
      if (action === 'destroy' || typeof payload === 'string' || type === MATRIX_PATCH_CODE) return item
      const { layerId, name } = payload
      if (typeof layerId === 'string' && isLost(layerId)) {
        const zero = this.drawings.layers(drawing).find((layer) => layer.name === '0')
        return zero
          ? { ...item, payload: { ...payload, layerId: buildId(TypeEnum.layer, drawing.id, zero.index) } }
          : item
      }
      if (!type || !named.has(type) || typeof name !== 'string' || !name || payload.anonymous) return item
      if (action === 'update' && hadName(payload.id, type, name)) return item
      const taken = takenBeside(type)
      if (!taken.has(inShort(name))) return item
      let number = 1
      while (taken.has(inShort(`${name} ${number}`))) number++
      taken.add(inShort(`${name} ${number}`))
      return { ...item, payload: { ...payload, name: `${name} ${number}` } }
    }
  }

  /** Objects are stored in the drawing, or in its project when the user may change that. */
  private placesIn(user: User, drawing: Holder): (id: string) => Place {
    const projectId = drawing.project === null ? undefined : this.drawings.idOf(drawing.project)
    let project: Holder | undefined
    return (id) => {
      const [, type, hash, index] = objectId.exec(id.toLowerCase()) ?? []
      if (!hash) throw new Refusal('UNKNOWN_OBJECT', { id })
      let holder = drawing
      if (hash !== hashOf(drawing.id)) {
        if (!projectId || hash !== hashOf(projectId)) throw new Refusal('UNKNOWN_OBJECT', { id })
        project ??= this.drawings.open(user, projectId, 'own')
        holder = project
      }
      if (index === undefined && id.toLowerCase() !== holder.id) throw new Refusal('UNKNOWN_OBJECT', { id })
      if (Number(index) >= holder.nextIndex + MAX_AHEAD) throw new Refusal('UNKNOWN_OBJECT', { id })
      return { holder, index: index === undefined ? undefined : Number(index), type: Number(type) }
    }
  }

  private changeHolder(holder: Holder, item: BatchItem): ChangeItem {
    if (item.action === 'destroy' || typeof item.payload === 'string')
      throw new Refusal('BAD_RECORD', { id: holder.id })
    this.db.prepare('UPDATE holder SET record = ? WHERE key = ?').run(this.drawings.ownFields(item.payload), holder.key)
    const record = this.drawings.recordOf(this.drawings.find(holder.id) as Holder)
    return { action: 'update', type: item.type, payload: JSON.stringify(record) }
  }
}

const hashOf = (id: string) => id.split(':')[1]

const changeOf = ({ action, type, payload, own }: BatchItem): ChangeItem => ({
  action,
  type,
  payload: JSON.stringify(payload),
  ...(own !== undefined && { own: JSON.stringify(own) }),
})

function matrixOf(item: BatchItem): number[] {
  const { array } = item.payload as Partial<MatrixPayload>
  if (!Array.isArray(array) || array.length !== 6 || !array.every(Number.isFinite))
    throw new Refusal('REQUEST_FAIL', { field: 'array', id: idOf(item) })
  return array
}
