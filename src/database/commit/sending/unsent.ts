import { buildId } from '#common/ids.ts'
import { getTypeName, isAboutSteps, MATRIX_PATCH_CODE } from '#common/objectTypes.ts'
import type { BatchItem, DrawingBatch, MovePayload } from '#common/protocol/records.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { localTypeName } from '#database/core/objects/typeNames.ts'
import { fromWire, replaceClientIds } from '#database/wire/records.ts'
import { deferred } from '../records/deferred.ts'
import { changesOfPatches, idsOf, movedBy, type ParsedItem, parseBatch } from '../records/batchItems.ts'
import { BUILD_ANEW } from '../records/renewal.ts'
import { fromOrigin, type Origins, type OwnParts } from '../records/carryOver.ts'
import type { TransactionQueue } from './queue.ts'
import { isTorn, replayOf } from '../records/patches.ts'
import { lineChangesSince, type Missed } from '../history/linesSeen.ts'
import { decidedOf, successorsIn } from '../history/successors.ts'
import { statusOf } from './server.ts'

const PREFIX = 'unsent:'
/** What a window's list of objects that need new content is called among its steps. */
const OWED = 'owed'
/** Sending doesn't wait longer than this for a store that hangs. */
const WRITE_TIME = 2000

export interface StoredBatch {
  id: string
  commandName: string
  /** What the page knew of the drawing when the step was made. */
  revision: number
  /** Or their JSON. */
  items: BatchItem[] | string
  /** JSON of `Origins`. */
  origins?: string
  /** JSON of `OwnParts`. */
  own?: string
  /** In the same form, the lines beside it. */
  beside?: string
}

interface Entry extends StoredBatch {
  items: BatchItem[]
  /** Milliseconds since 1970. The steps of a window follow each other by it, whatever happens to the clock. */
  time: number
  account: string
  /** The windows that have seen to the step, the present one last. While that is open nobody else touches it. */
  sessions: string[]
}

/** A step of an earlier page: it keeps its name and its place, so that it is never there twice. */
export interface LeftBatch extends Pick<Entry, 'id' | 'time' | 'sessions'> {
  key: string
}

/** Keeps the batches of one window until the server has answered them, so that a closed or crashed page loses none. */
export class UnsentBatches {
  private readonly places = new Map<string, LeftBatch>()
  private lastTime = 0
  private writes: Promise<unknown> = Promise.resolve()
  private isOver = false
  /** Steps that the browser refused to store. */
  private readonly unkept = new Set<string>()
  private readonly release: () => void
  private owed = ''

  constructor(
    private readonly store: KeyValueStore,
    private readonly owner: { drawingId: string; sessionId: string; account: string },
    private readonly keptChanged: () => void = () => undefined,
  ) {
    this.release = holdSession(owner.sessionId)
  }

  /** Whether the next page has everything that this one could not send. */
  get isKept(): boolean {
    return this.unkept.size === 0
  }

  private note(batchId: string, isKept: boolean): void {
    const before = this.isKept
    if (isKept) this.unkept.delete(batchId)
    else this.unkept.add(batchId)
    if (this.isKept !== before) this.keptChanged()
  }

  /** The drawing was closed: what is unsent waits for its next opening, which may be in this window. */
  end(): void {
    this.isOver = true
    this.release()
  }

  adopt(left: LeftBatch): void {
    this.places.set(left.id, left)
    this.lastTime = Math.max(this.lastTime, left.time)
  }

  private place(id: string): LeftBatch {
    const { drawingId, sessionId } = this.owner
    const time = Math.max(Date.now(), this.lastTime + 1)
    if (!this.places.has(id))
      this.adopt({ id, time, sessions: [sessionId], key: `${PREFIX}${drawingId}:${sessionId}:${time}` })
    return this.places.get(id) as LeftBatch
  }

  save(batch: StoredBatch): void {
    if (this.isOver) return
    const { key, time, sessions } = this.place(batch.id)
    const entry = { ...batch, time, sessions, account: this.owner.account }
    this.write(() =>
      this.store.set(key, entry).then(
        () => this.note(batch.id, true),
        (error) => {
          this.note(batch.id, false)
          throw error
        },
      ),
    )
  }

  /** The objects that still need new content, which is no step of anybody's. */
  owe(ids: readonly string[], revision: number): void {
    const names = ids.join()
    if (names === this.owed) return
    this.owed = names
    const items = ids.map((id): BatchItem => ({ action: 'update', type: 0, payload: { id } }))
    if (items.length) this.save({ id: OWED, commandName: BUILD_ANEW, revision, items })
    else this.remove(OWED)
  }

  remove(batchId: string): void {
    const place = this.places.get(batchId)
    if (!place) return
    this.places.delete(batchId)
    this.write(() => this.store.delete(place.key).finally(() => this.note(batchId, true)))
  }

  /** A full or forbidden store must not keep anybody from drawing: the server has the batch a moment later. */
  private write(work: () => Promise<void>): void {
    this.writes = this.writes.then(work).catch((error) => console.warn('Unsent changes are not kept', error))
  }

  written(): Promise<unknown> {
    return Promise.race([this.writes, new Promise((resolve) => setTimeout(resolve, WRITE_TIME))])
  }
}

// ----- what an earlier page left -----

/** A step that could not be sent and whose objects others have changed since. */
export interface ConflictingStep {
  batchId: string
  commandName: string
  time: Date
  objectIds: string[]
  /** The accounts that changed its objects; none when the step builds on another one in the list. */
  changedBy: string[]
}

/** Answers the steps to send all the same; the others are dropped. Without an answer all are kept for the next time. */
export type ReviewSteps = (steps: ConflictingStep[]) => Promise<ReadonlySet<string> | undefined>

export interface LeftOptions {
  store: KeyValueStore
  account: string
  review: ReviewSteps
}

/**
 * At the opening of a drawing for editing: sends what an earlier page of this user had to leave behind. Sending a
 * batch that the server has already does nothing, since each keeps its identifier.
 */
export async function sendLeftBatches(queue: TransactionQueue, options: LeftOptions): Promise<void> {
  const { drawing } = queue
  // Two windows that a browser opens again at once must not both send them.
  const claimed = await alone(drawing.id as string, () => claimLeft(queue, options))
  if (!claimed.length) return
  const left = await identify(queue, claimed, options.store)
  const ids = [...new Set(left.flatMap(([, { items }]) => items.flatMap(idsOf)))]
  queue.renewals.remember(ids.filter((id) => isParametric(drawing.getObject(id))))
  const others = await changesSince(queue, Math.min(...left.map(([, entry]) => entry.revision)))

  const changed = new Set<string>()
  const made = new Set<string>()
  const conflicts: [key: string, entry: Entry, step: ConflictingStep][] = []
  const free: [string, Entry][] = []
  /** Nobody is asked about these: their objects get new content once the steps are through. */
  const renewals = left.filter(([, { commandName }]) => commandName === BUILD_ANEW)
  for (const [key, entry] of left) {
    if (entry.commandName === BUILD_ANEW) continue
    const objectIds = entry.items.flatMap(idsOf)
    const changedBy = others.changedBy(entry, objectIds)
    if (!changedBy.length && !objectIds.some((id) => changed.has(id)) && !namesAny(entry, made)) {
      free.push([key, entry])
      continue
    }
    for (const id of objectIds) changed.add(id)
    for (const id of madeBy(entry)) made.add(id)
    const { id: batchId, commandName, time } = entry
    conflicts.push([key, entry, { batchId, commandName, time: new Date(time), objectIds, changedBy }])
  }

  /** What refused and dropped steps would have made: nothing can be done with it. */
  const missing = new Set<string>()
  const drop = ([key, entry]: [string, Entry]) => {
    for (const id of madeBy(entry)) missing.add(id)
    return options.store.delete(key)
  }
  const send = async ([key, entry]: [string, Entry]) => {
    const { commandName, items } = entry
    const origins: Origins = JSON.parse(entry.origins ?? '{}')
    const own: OwnParts = JSON.parse(entry.own ?? '{}')
    const beside = Object.values<ObjectAttrs>(JSON.parse(entry.beside ?? '{}')).map(fromWire)
    const patches = items.flatMap((item) => patchOf(queue, item, origins)).map((patch) => withOwnPart(patch, own))
    const { patches: possible, outdated } = replayOf(drawing, patches, { isUndo: commandName.startsWith('undo-') })
    // What had followed in the drawing of that time may be wrong in the present one.
    const isMet = entry.revision < drawing.revision && !isStored(queue, items)
    const theirs = isMet ? lineChangesSince(drawing, possible, { ...others.since(entry), beside }) : []
    const { changes, reads } = isMet
      ? queue.doAgain(commandName, decidedOf(possible, successorsIn(theirs)), { theirs })
      : { changes: changesOfPatches(drawing, possible) }
    const sent = queue.commit({ changes, commandName, reads, record: false, left: { ...entry, key } })
    if (!isMet) queue.renewals.renew(outdated)
    await sent.catch(() => drop([key, entry]))
    await options.store.delete(key)
  }
  // One that can't be read must not keep the others here.
  const trySend = (one: [string, Entry]) =>
    send(one).catch((error) => console.error('A step of an earlier page could not be read', error))
  const sent = free.map(trySend)
  const chosen = conflicts.length ? await options.review(conflicts.map(([, , step]) => step)) : undefined
  if (chosen) {
    await Promise.all(sent)
    for (const [key, entry] of conflicts)
      if (chosen.has(entry.id) && !namesAny(entry, missing)) sent.push(trySend([key, entry]))
      else await drop([key, entry])
  }
  await Promise.all(sent)
  // The drawing was closed meanwhile: the next page sees to them.
  if (queue.isClosed) return
  queue.renewals.renew(ids.map((id) => drawing.getObject(id)).filter(isTorn))
  queue.renewals.remember([])
  await Promise.all(queue.dataWithoutCommit.map((batch) => batch.kept()))
  for (const [key] of renewals) await options.store.delete(key)
}

/** An earlier page may have sent the step without hearing of it: what it had made is there. */
const isStored = ({ drawing }: TransactionQueue, items: readonly BatchItem[]): boolean =>
  items.some((item) => item.action === 'create' && idsOf(item).some((id) => drawing.hasObject(id)))

function withOwnPart(patch: Patch, parts: OwnParts): Patch {
  const part = parts[patch.payload.id ?? '']
  if (part === undefined || (part && patch.action === 'destroy')) return patch
  return { ...patch, own: part && { from: patch.from, to: fromWire(part) } }
}

const madeBy = ({ items }: Entry): string[] => items.filter((item) => item.action === 'create').flatMap(idsOf)

const itemsIn = ({ items }: StoredBatch): BatchItem[] => (typeof items === 'string' ? JSON.parse(items) : items)

type Place = Pick<TransactionQueue, 'drawing' | 'sessionId'>

/** The steps of this user that no open window sees to. */
export async function findLeft({ drawing, sessionId }: Place, { store, account }: Omit<LeftOptions, 'review'>) {
  const prefix = `${PREFIX}${drawing.id}:`
  const live = await liveSessions()
  const keys = (await store.keys()).filter((key) => key.startsWith(prefix))
  const entries: [string, Entry][] = []
  for (const key of keys) {
    const stored = await store.get<Omit<Entry, 'items'> & StoredBatch>(key)
    const holder = stored?.sessions.at(-1) ?? ''
    if (!stored || stored.account !== account || holder === sessionId || live.has(holder)) continue
    entries.push([key, { ...stored, items: itemsIn(stored) }])
  }
  return entries
}

async function claimLeft(queue: TransactionQueue, options: LeftOptions) {
  const { sessionId } = queue
  const { store } = options
  const entries: [string, Entry][] = []
  for (const [key, entry] of await findLeft(queue, options)) {
    const claimed = { ...entry, sessions: [...entry.sessions, sessionId] }
    // On a full disk two windows may send it, which does no harm: it keeps its identifier.
    await store.set(key, claimed).catch((error) => console.warn(error))
    entries.push([key, claimed])
  }
  return entries.sort(([, a], [, b]) => a.time - b.time)
}

/**
 * Gives new objects their identifiers before any step leaves: a step that waits for the user may be sent by a later
 * page, when nobody knows any more how this one named the objects of another.
 */
async function identify(queue: TransactionQueue, left: [string, Entry][], store: KeyValueStore) {
  const { drawing } = queue
  const projectId = drawing.project?.id
  const names = new Map<string, string>()
  const own = new Map<string, number>()
  const shared = new Map<string, number>()
  for (const [, { items }] of left)
    for (const { action, type, payload } of items) {
      const { id, cid, parent_id } = payload as ObjectAttrs
      if (action !== 'create' || !cid) continue
      if (id) names.set(cid, id)
      else if (projectId && parent_id === projectId) shared.set(cid, type)
      else own.set(cid, type)
    }
  const [indexes, sharedIndexes] =
    own.size || shared.size ? await queue.insist(() => queue.fetchIndexes(own.size, shared.size)) : [[], []]
  for (const [cid, type] of own) names.set(cid, buildId(type, drawing.id as string, indexes.shift() as number))
  for (const [cid, type] of shared) names.set(cid, buildId(type, projectId as string, sharedIndexes.shift() as number))
  if (!names.size) return left

  const look = (cid: string) => names.get(cid)
  const renamed = (item: BatchItem): BatchItem => {
    if (typeof item.payload === 'string') return replaceClientIds(item, look)
    const { cid, ...record } = item.payload as ObjectAttrs
    const id = record.id ?? names.get(cid ?? '')
    return { ...item, payload: { ...replaceClientIds(record, look), id, cid } as BatchItem['payload'] }
  }
  const identified = left.map(([key, entry]): [string, Entry] => [
    key,
    {
      ...entry,
      items: entry.items.map(renamed),
      own: replaceClientIds(entry.own, look),
      beside: replaceClientIds(entry.beside, look),
    },
  ])
  for (const [key, entry] of identified) await store.set(key, entry).catch((error) => console.warn(error))
  return identified
}

/** What has been done since by others than the windows that saw to a step. */
interface OthersSince {
  changedBy(entry: Entry, ids: readonly string[]): string[]
  since(entry: Entry): Pick<Missed, 'made' | 'left'>
}

async function changesSince(queue: TransactionQueue, revision: number): Promise<OthersSince> {
  const ask = (): Promise<DrawingBatch[] | undefined> =>
    queue.server.batchesAfter(queue.drawing.id as string, revision).catch((error) => {
      if (statusOf(error) !== 410) throw error
      return undefined
    })
  const batches = await queue.insist(ask)
  // Too long ago to tell: whoever made the step has to look at it.
  if (!batches) return { changedBy: () => ['?'], since: () => ({ made: [], left: (record) => record }) }
  const changes = new Map<string, { batch: DrawingBatch; item: ParsedItem }[]>()
  for (const batch of batches)
    for (const item of parseBatch(batch)) {
      const { id = '' } = item
      const list = changes.get(id)
      if (list) list.push({ batch, item })
      else changes.set(id, [{ batch, item }])
    }
  const meant = ({ revision, sessions }: Entry, id: string) =>
    (changes.get(id) ?? []).filter(({ batch }) => batch.revision > revision && !sessions.includes(batch.sessionId))
  return {
    changedBy: (entry, ids) => [...new Set(ids.flatMap((id) => meant(entry, id)).map(({ batch }) => batch.username))],
    since: (entry) => ({
      made: [...changes.keys()].filter((id) => meant(entry, id).some(({ item }) => item.action === 'create')),
      left: (record) => meant(entry, record.id ?? '').reduce((last, { item }) => item.record ?? last, record),
    }),
  }
}

function namesAny({ items }: Entry, ids: ReadonlySet<string>): boolean {
  if (!ids.size) return false
  const text = JSON.stringify(items)
  return [...ids].some((id) => text.includes(`"${id}"`))
}

function patchOf({ drawing }: TransactionQueue, { action, type, payload }: BatchItem, origins: Origins): Patch[] {
  if (isAboutSteps(type)) return []
  if (typeof payload === 'string') {
    const object = drawing.getObject(payload)
    return [{ action, type: object?.typeName ?? getTypeName(type) ?? '', payload: object?.attrs ?? { id: payload } }]
  }
  if (type === MATRIX_PATCH_CODE) return movedBy(drawing, payload as MovePayload)
  const record = fromWire({ ...payload })
  const typeName = localTypeName(drawing, record, getTypeName(type))
  const from = action === 'update' ? fromOrigin(record, origins) : undefined
  return typeName ? [{ action, type: typeName, payload: record, from }] : []
}

// ----- windows that are still open -----

const lockName = (sessionId: string) => `velmora-session:${sessionId}`
const locks = () => (globalThis.navigator as Navigator | undefined)?.locks

/** Until the answer is called; the browser frees it even after a crash. */
function holdSession(sessionId: string): () => void {
  const over = deferred<void>()
  const held = locks()?.request(lockName(sessionId), () => over.promise)
  if (held) held.catch(() => undefined)
  else if (globalThis.isSecureContext === false) answerCalls(sessionId, over.promise)
  return () => over.resolve()
}

const alone = <T>(drawingId: string, work: () => Promise<T>): Promise<T> =>
  locks()?.request(`velmora-unsent:${drawingId}`, work) ?? work()

async function liveSessions(): Promise<Set<string>> {
  if (!locks()) return globalThis.isSecureContext === false ? callSessions() : new Set()
  const state = await locks()?.query()
  const prefix = lockName('')
  return new Set(
    (state?.held ?? []).flatMap(({ name }) => (name?.startsWith(prefix) ? [name.slice(prefix.length)] : [])),
  )
}

// Pages without encryption, from another machine of the office, have no locks: their windows call each other.

const CALL = 'who is there?'
const ANSWER_TIME = 300
const openChannel = () => new BroadcastChannel(lockName(''))

function answerCalls(sessionId: string, over: Promise<void>): void {
  const channel = openChannel()
  channel.onmessage = ({ data }) => {
    if (data === CALL) channel.postMessage(sessionId)
  }
  void over.then(() => channel.close())
}

async function callSessions(): Promise<Set<string>> {
  const channel = openChannel()
  const found = new Set<string>()
  channel.onmessage = ({ data }) => found.add(data)
  channel.postMessage(CALL)
  await new Promise((resolve) => setTimeout(resolve, ANSWER_TIME))
  channel.close()
  return found
}
