import { EspecialTypeEnum, getTypeName, MATRIX_PATCH_CODE } from '#common/objectTypes.ts'
import type { BatchItem, DrawingBatch } from '#common/protocol/records.ts'
import type { KeyValueStore } from '#common/storage.ts'
import type { Patch } from '#database/core/history.ts'
import type { DbObject } from '#database/core/object.ts'
import type { ObjectAttrs } from '#database/core/record.ts'
import { localTypeName } from '#database/core/typeNames.ts'
import { fromWire, readChange, replaceClientIds } from '#database/wire/records.ts'
import { changesOfPatches } from './items.ts'
import type { TransactionQueue } from './queue.ts'
import { statusOf } from './server.ts'

const PREFIX = 'unsent:'
/** Sending doesn't wait longer than this for a store that hangs. */
const WRITE_TIME = 2000

export interface StoredBatch {
  id: string
  commandName: string
  /** What the page knew of the drawing when the step was made. */
  revision: number
  items: BatchItem[]
}

interface Entry extends StoredBatch {
  /** The place among the batches of its window. */
  order: number
  /** Milliseconds since 1970. */
  time: number
  account: string
  sessionId: string
}

interface Place {
  key: string
  order: number
}

/** Keeps the batches of one window until the server has answered them, so that a closed or crashed page loses none. */
export class UnsentBatches {
  private readonly places = new Map<string, Place>()
  private count = 0
  private writes: Promise<unknown> = Promise.resolve()

  constructor(
    private readonly store: KeyValueStore,
    private readonly owner: { drawingId: string; sessionId: string; account: string },
  ) {
    holdSession(owner.sessionId)
  }

  /** Takes over what another window has stored, so that no batch is ever there twice. */
  adopt(batchId: string, key: string): void {
    this.places.set(batchId, { key, order: ++this.count })
  }

  save(batch: StoredBatch): void {
    const { drawingId, sessionId, account } = this.owner
    if (!this.places.has(batch.id)) this.adopt(batch.id, `${PREFIX}${drawingId}:${sessionId}:${this.count + 1}`)
    const { key, order } = this.places.get(batch.id) as Place
    const entry: Entry = { ...batch, order, time: Date.now(), account, sessionId }
    this.write(() => this.store.set(key, entry))
  }

  remove(batchId: string): void {
    const place = this.places.get(batchId)
    if (!place) return
    this.places.delete(batchId)
    this.write(() => this.store.delete(place.key))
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

const idOf = ({ payload }: BatchItem): string =>
  typeof payload === 'string' ? payload : (payload.id ?? (payload as ObjectAttrs).cid ?? '')

/**
 * At the opening of a drawing for editing: sends what an earlier page of this user had to leave behind. Sending a
 * batch that the server has already does nothing, since each keeps its identifier.
 */
export async function sendLeftBatches(queue: TransactionQueue, options: LeftOptions): Promise<void> {
  const { drawing } = queue
  const left = await readLeft(queue, options)
  if (!left.length) return
  const changedSince = await changesSince(queue, Math.min(...left.map(([, entry]) => entry.revision)))

  const changed = new Set<string>()
  const made = new Set<string>()
  const conflicts: [key: string, entry: Entry, step: ConflictingStep][] = []
  const free: [string, Entry][] = []
  for (const [key, entry] of left) {
    const objectIds = entry.items.map(idOf)
    const changedBy = changedSince(entry, objectIds)
    if (!changedBy.length && !objectIds.some((id) => changed.has(id)) && !namesAny(entry, made)) {
      free.push([key, entry])
      continue
    }
    for (const id of objectIds) changed.add(id)
    for (const id of madeBy(entry)) made.add(id)
    const { id: batchId, commandName, time } = entry
    conflicts.push([key, entry, { batchId, commandName, time: new Date(time), objectIds, changedBy }])
  }

  const objects = new Map<string, DbObject>()
  const send = ([key, entry]: [string, Entry]) => {
    // Later steps name new objects as the earlier page did, even when these are gone again.
    const items = replaceClientIds(entry.items, (cid) => objects.get(cid)?.id)
    const patches = items.flatMap((item) => patchOf(queue, item))
    const changes = changesOfPatches(drawing, patches)
    for (const { action, object } of changes) if (action === 'create') objects.set(object.cid, object)
    return queue
      .commit({ changes, commandName: entry.commandName, record: false, left: { batchId: entry.id, key } })
      .catch(() => undefined)
      .then(() => options.store.delete(key))
  }
  const sent = free.map(send)
  const chosen = conflicts.length ? await options.review(conflicts.map(([, , step]) => step)) : undefined
  if (chosen) {
    await Promise.all(sent)
    const dropped = new Set<string>()
    for (const [key, entry] of conflicts) {
      // Nothing can be done with objects whose step was dropped.
      if (chosen.has(entry.id) && !drawing.lock && !namesAny(entry, dropped)) sent.push(send([key, entry]))
      else {
        for (const id of madeBy(entry)) dropped.add(id)
        await options.store.delete(key)
      }
    }
  }
  await Promise.all(sent)
}

const madeBy = ({ items }: Entry): string[] => items.filter((item) => item.action === 'create').map(idOf)

async function readLeft({ drawing, sessionId }: TransactionQueue, { store, account }: LeftOptions) {
  const prefix = `${PREFIX}${drawing.id}:`
  const live = await liveSessions()
  const keys = (await store.keys()).filter((key) => key.startsWith(prefix))
  const entries: [string, Entry][] = []
  for (const key of keys) {
    const entry = await store.get<Entry>(key)
    if (entry && entry.account === account && entry.sessionId !== sessionId && !live.has(entry.sessionId))
      entries.push([key, entry])
  }
  // The windows one after another, each in its own order.
  const start = new Map<string, number>()
  for (const [, { sessionId: session, time }] of entries)
    start.set(session, Math.min(time, start.get(session) ?? Number.POSITIVE_INFINITY))
  const startOf = (entry: Entry) => start.get(entry.sessionId) as number
  return entries.sort(([, a], [, b]) => startOf(a) - startOf(b) || a.order - b.order)
}

/** Who besides the window that made a step has changed its objects since. */
async function changesSince(
  { drawing, server }: TransactionQueue,
  revision: number,
): Promise<(entry: Entry, ids: string[]) => string[]> {
  let batches: DrawingBatch[] = []
  try {
    batches = await server.batchesAfter(drawing.id as string, revision)
  } catch (error) {
    if (statusOf(error) !== 410) throw error
    // Too long ago to tell: whoever made the step has to look at it.
    return () => ['?']
  }
  const changes = new Map<string, DrawingBatch[]>()
  for (const batch of batches)
    for (const item of batch.content) {
      const id = readChange(item).id ?? ''
      const list = changes.get(id)
      if (list) list.push(batch)
      else changes.set(id, [batch])
    }
  return (entry, ids) => [
    ...new Set(
      ids
        .flatMap((id) => changes.get(id) ?? [])
        .filter((b) => b.revision > entry.revision && b.sessionId !== entry.sessionId)
        .map((b) => b.username),
    ),
  ]
}

function namesAny({ items }: Entry, ids: ReadonlySet<string>): boolean {
  if (!ids.size) return false
  const text = JSON.stringify(items)
  return [...ids].some((id) => text.includes(`"${id}"`))
}

function patchOf({ drawing }: TransactionQueue, { action, type, payload }: BatchItem): Patch[] {
  if (typeof payload === 'string')
    return [{ action, type: drawing.getObject(payload)?.typeName ?? getTypeName(type) ?? '', payload: { id: payload } }]
  if (type === MATRIX_PATCH_CODE) return [{ action, type: EspecialTypeEnum.setEntityMatrix, payload }]
  const { cid } = payload as ObjectAttrs
  const record = fromWire({ ...payload })
  const typeName = localTypeName(drawing, record, getTypeName(type))
  return typeName ? [{ action, type: typeName, payload: cid && !record.id ? { ...record, cid } : record }] : []
}

// ----- windows that are still open -----

const lockName = (sessionId: string) => `velmora-session:${sessionId}`
const locks = () => (globalThis.navigator as Navigator | undefined)?.locks

/** For the life of the page; the browser frees it even after a crash. */
function holdSession(sessionId: string): void {
  locks()
    ?.request(lockName(sessionId), () => new Promise(() => undefined))
    .catch(() => undefined)
}

async function liveSessions(): Promise<Set<string>> {
  const state = await locks()?.query()
  const prefix = lockName('')
  return new Set(
    (state?.held ?? []).flatMap(({ name }) => (name?.startsWith(prefix) ? [name.slice(prefix.length)] : [])),
  )
}
