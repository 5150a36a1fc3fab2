import { EventManager } from '#common/events.ts'
import { guid, isId } from '#common/ids.ts'
import { tell } from '#common/notify.ts'
import { getTypeName, MATRIX_PATCH_CODE } from '#common/objectTypes.ts'
import { type BatchAnswer, type BatchItem, type DrawingBatch, SOCKET_PING_TIME } from '#common/protocol/records.ts'
import type { DbDrawing } from '#database/core/drawing.ts'
import { DbEntity } from '#database/core/entity.ts'
import type { HistoryAction, Patch } from '#database/core/history.ts'
import type { DbObject } from '#database/core/object.ts'
import { isGuarding, type ObjectAttrs } from '#database/core/record.ts'
import { fromWire, readChange, toWire } from '#database/wire/records.ts'
import { type Change, sameData, showChanges, toActions, toPatches } from './changes.ts'
import { type Deferred, deferred } from './deferred.ts'
import { changesOfOthers, fetchSymbols, parseItem } from './items.ts'
import { Ledger } from './ledger.ts'
import { Naming } from './naming.ts'
import { OrderIndexes } from './orderIndexes.ts'
import { type CommitServer, statusOf } from './server.ts'
import type { LeftBatch, UnsentBatches } from './unsent.ts'
import { verifyCommitData } from './verify.ts'

export interface CommitResult {
  undoPatches: Patch[]
  redoPatches: Patch[]
}

export interface CommitInput {
  changes: Change[]
  commandName: string
  /** The drawing that receives the batch, when it isn't the one that was changed. */
  drawingId?: string
  /** Whether the commit becomes a step of the history; replayed steps don't. */
  record?: boolean
  /** The caller tells the user of a refusal. */
  silent?: boolean
  /** The batch that an earlier page could not send. */
  left?: LeftBatch
}

export interface Batch {
  readonly id: string
  readonly commandName: string
  readonly drawingId: string
  readonly changes: Change[]
  readonly step?: HistoryAction
  readonly silent: boolean
  /** An earlier page may have sent it already. */
  readonly isLeft: boolean
  /** The server's revision when the batch was captured. */
  readonly revision: number
  readonly result: CommitResult
  readonly done: Deferred<CommitResult>
  /** False while new objects wait for their identifiers. */
  identified: boolean
  items?: BatchItem[]
}

/** What the connection is doing, for whoever shows it. */
export type QueueState = 'idle' | 'sending' | 'noAnswer' | 'signIn'

/** These say no for good; everything else, and silence, means that the same batch is sent again. */
const refusals = new Set([400, 403, 404, 409, 413, 422])
const MAX_SERVER_ERRORS = 3
const FIRST_PAUSE = 500
const LONGEST_PAUSE = 15_000

export class CommitRefused extends Error {
  constructor(
    readonly status: number | undefined,
    readonly commandNames: string[],
    options?: ErrorOptions,
  ) {
    super(`The server refused ${commandNames.join(', ')}`, options)
    this.name = 'CommitRefused'
  }
}

class Disposed extends Error {}

/**
 * The commits of one drawing on their way to the server, first in, first out, one at a time, and the batches of
 * colleagues on their way here. What was committed shows at once; when the server refuses it, it is taken back.
 */
export class TransactionQueue {
  readonly stateChanged = new EventManager<[QueueState]>()
  /** The drawing can't be brought up to date any more: it has to be loaded anew. */
  readonly outOfStep = new EventManager()
  readonly sessionId: string
  private readonly batches: Batch[] = []
  private readonly ledger = new Ledger()
  private readonly unsent?: UnsentBatches
  private readonly indexes: OrderIndexes
  private readonly naming: Naming
  /** Batches of others that wait for an earlier one, by revision. */
  private readonly early = new Map<number, DrawingBatch>()
  /** Table objects made while a block is edited in place: the server learns of them with the next commit. */
  private readonly localObjects = new Set<DbObject>()
  private _state: QueueState = 'idle'
  private sending = false
  /** Set from the moment a batch is on its way until its answer is here. */
  private unanswered = false
  private isConnected = true
  /** Something may have been missed: ask before the next batch is sent. */
  private isBehind = false
  /** When the server last said something on the socket; nothing where there is none. */
  private heardAt?: number
  private isLost = false
  private isPaused = false
  private isDisposed = false
  private turn: Promise<unknown> = Promise.resolve()
  private idle?: Deferred<void>
  private wakeUp?: () => void

  constructor(
    readonly drawing: DbDrawing,
    readonly server: CommitServer,
    keepUnsent?: (sessionId: string) => UnsentBatches | undefined,
  ) {
    const id = drawing.id as string
    this.sessionId = drawing.sessionMap.get(id) ?? guid()
    drawing.sessionMap.set(id, this.sessionId)
    this.unsent = keepUnsent?.(this.sessionId)
    this.indexes = new OrderIndexes(server, () => drawing.id as string)
    this.naming = new Naming(drawing, (object) => this.ledger.index(object))
    this.indexes.refill(0)
    drawing.operationHistory.whenSettled = () => this.whenEmpty()
  }

  get state(): QueueState {
    return this._state
  }
  private set state(next: QueueState) {
    if (next === this._state) return
    this._state = next
    this.stateChanged.dispatch(next)
  }

  get isEmpty(): boolean {
    return this.batches.length === 0
  }
  /** The batches that the server hasn't answered. They are stored already; nothing has to be saved on closing. */
  get dataWithoutCommit(): readonly Batch[] {
    return this.batches
  }

  /** Completes when every commit was answered. */
  async whenEmpty(): Promise<void> {
    while (!this.isEmpty) {
      this.idle ??= deferred()
      await this.idle.promise
    }
    await this.turn
  }

  /** Before the drawing makes room for another one. What nobody answers now is stored for its next opening. */
  async settle(): Promise<void> {
    if (this.isEmpty || this.state === 'noAnswer' || this.state === 'signIn') return
    const stuck = deferred<void>()
    const off = this.stateChanged.addEventListener((state) => state !== 'sending' && stuck.resolve())
    await Promise.race([this.whenEmpty(), stuck.promise])
    off()
  }

  /**
   * While another version of the drawing is shown in its place, nothing that others do may change it. Returns what ends
   * that.
   */
  pause(): () => void {
    this.isPaused = true
    return () => {
      this.isPaused = false
      this.catchUpSoon()
    }
  }

  dispose(): void {
    this.isDisposed = true
    this.indexes.dispose()
    this.unsent?.end()
    this.wakeUp?.()
  }

  // ----- capturing -----

  /** Takes the changes as they are now, shows them, and completes when the server has answered. */
  commit(input: CommitInput): Promise<CommitResult> {
    const batch = this.capture(input)
    if (!batch) return Promise.resolve({ undoPatches: [], redoPatches: [] })
    this.batches.push(batch)
    if (input.left) this.unsent?.adopt(input.left)
    this.save(batch)
    void this.pump()
    return batch.done.promise
  }

  private capture(input: CommitInput): Batch | undefined {
    const changes = [...this.localChanges(input.changes), ...input.changes]
    if (!changes.length) return undefined
    const { drawing, ledger, naming } = this
    // An unknown type fails here, before anything has changed.
    for (const { object } of changes) this.naming.typeCodeOf(object)
    const isNew = (change: Change) => change.action === 'create' && !isId(change.object.id)
    const fresh = changes.filter(isNew).map((c) => c.object)
    this.localObjects.clear()
    const indexes = fresh.some((o) => this.naming.belongsToProject(o)) ? undefined : this.indexes.take(fresh.length)
    if (indexes) naming.identify(fresh, indexes, changes)
    else naming.postpone(fresh)
    for (const change of changes) {
      change.before ??= change.action === 'create' ? undefined : change.object.originAttrs
      // A ready record knows nothing yet of the identifier that its object was just given.
      if (change.action === 'create' && change.after) change.after = naming.final(change.object, change.after)
      if (change.action !== 'destroy') change.after ??= change.object.attrs
      ledger.hold(change.object, change.before)
    }
    const result: CommitResult = { undoPatches: [], redoPatches: [] }
    const step = input.record === false ? undefined : { commandName: input.commandName, ...result }
    if (step) drawing.operationHistory.add(step)
    this.show(changes)
    return {
      id: input.left?.id ?? guid(),
      commandName: input.commandName,
      drawingId: input.drawingId ?? (drawing.id as string),
      changes,
      step,
      silent: input.silent ?? false,
      isLeft: input.left !== undefined,
      revision: drawing.revision,
      result,
      done: deferred(),
      identified: indexes !== undefined,
    }
  }

  /** Listeners that fail must not keep a change from the server or the drawing from its next revision. */
  private show(changes: Change[]): void {
    try {
      showChanges(this.drawing, changes)
    } catch (error) {
      console.error('A change could not be shown', error)
    }
  }

  /**
   * While a block is edited in place, commits stay in this window. New objects go by their client identifiers, and
   * tables that others will refer to are sent when the edit is over.
   */
  commitLocally(input: CommitInput): CommitResult {
    const { changes } = input
    for (const { action, object } of changes) {
      if (action === 'create' && !object.id) object.setId(object.cid)
      if (action === 'create' && !(object instanceof DbEntity) && !isId(object.id)) this.localObjects.add(object)
    }
    for (const change of changes) {
      change.before ??= change.action === 'create' ? undefined : change.object.originAttrs
      if (change.action !== 'destroy') change.after ??= change.object.attrs
    }
    this.show(changes)
    const result = toPatches(changes)
    if (input.record !== false && changes.length)
      this.drawing.operationHistory.add({ commandName: input.commandName, ...result })
    return result
  }

  private localChanges(changes: readonly Change[]): Change[] {
    if (!this.localObjects.size) return []
    const included = new Set(changes.map((c) => c.object))
    const left = [...this.localObjects].filter((o) => !o.isDestroyed() && !included.has(o))
    return left.flatMap((object) => {
      const content = (object as DbObject & { entities?(): DbEntity[] }).entities?.() ?? []
      return [object, ...content.filter((e) => !isId(e.id) && !included.has(e))].map(
        (o): Change => ({
          action: 'create',
          object: o,
        }),
      )
    })
  }

  /** The edit was given up: what it added to the tables goes with it. */
  discardLocalObjects(): void {
    const left = [...this.localObjects].filter((o) => !o.isDestroyed())
    this.localObjects.clear()
    this.show(left.map((object) => ({ action: 'destroy', object, before: object.attrs })))
  }

  // ----- sending -----

  private save(batch: Batch): void {
    if (!this.unsent) return
    const items = this.itemsOf(batch).map((item, at): BatchItem => {
      if (typeof item.payload === 'string' || (item.payload.id && item.action !== 'create')) return item
      // Steps may be stored that name a new object as this window does.
      return { ...item, payload: { ...item.payload, cid: batch.changes[at].object.cid } }
    })
    this.unsent.save({ id: batch.id, commandName: batch.commandName, revision: batch.revision, items })
  }

  /** The content of the request; made once unless an identifier is still missing. */
  private itemsOf(batch: Batch): BatchItem[] {
    if (batch.items) return batch.items
    const items = batch.changes.map(({ action, object, after, before, matrix }): BatchItem => {
      const type = this.naming.typeCodeOf(object)
      if (matrix)
        return {
          action: 'update',
          type: MATRIX_PATCH_CODE,
          payload: { id: object.id as string, parent_id: object.parentId, array: matrix.after },
        }
      if (action === 'destroy') return { action, type, payload: object.id ?? (before?.id as string) ?? object.cid }
      return { action, type, payload: toWire(this.naming.final(object, after as ObjectAttrs)) }
    })
    if (batch.identified && this.batches.every((b) => b.identified)) batch.items = items
    return items
  }

  private async pump(): Promise<void> {
    if (this.sending) return
    this.sending = true
    try {
      while (this.batches.length) {
        const [batch] = this.batches
        const answer = await this.exchange(batch).catch((error: unknown) => {
          if (!(error instanceof Disposed)) return { refusal: error }
        })
        if (!answer) return
        await this.inTurn(() => ('refusal' in answer ? this.refuse(batch, answer.refusal) : this.accept(batch, answer)))
        this.unanswered = false
        await this.inTurn(() => this.applyEarly())
      }
      this.naming.forget()
      this.state = 'idle'
      this.idle?.resolve()
      this.idle = undefined
      if (this.isBehind) this.catchUpSoon()
    } catch (error) {
      // Nobody knows any more what the drawing holds; what isn't answered is stored for its next opening.
      console.error('An answer could not be applied', error)
      this.giveUp()
    } finally {
      this.sending = false
    }
  }

  private async exchange(batch: Batch): Promise<BatchAnswer> {
    if (!batch.identified) await this.insist(() => this.identifyLate(batch))
    const items = this.itemsOf(batch)
    if (isGuarding) this.verify(batch, items)
    await this.unsent?.written()
    // A drawing that may have missed something learns of it first, so that it doesn't answer with old records.
    if (this.isBehind || !this.isConnected || this.isDeaf) await this.insist(() => this.inTurn(() => this.catchUp()))
    this.unanswered = true
    const send = () =>
      this.server.commit({
        batchId: batch.id,
        drawingId: batch.drawingId,
        sourceDrawingId: batch.drawingId === this.drawing.id ? undefined : this.drawing.id,
        sessionId: this.sessionId,
        commandName: batch.commandName,
        // Of another drawing this one missed nothing.
        revision: batch.drawingId === this.drawing.id ? this.drawing.revision : Number.MAX_SAFE_INTEGER,
        items,
      })
    return this.insist(send, MAX_SERVER_ERRORS)
  }

  private verify({ commandName }: Batch, items: readonly BatchItem[]): void {
    const listed = items.map(({ action, type, payload }) => {
      const text = typeof payload === 'string' ? payload : JSON.stringify(payload)
      return { action, type: getTypeName(type) ?? '', payload: text }
    })
    verifyCommitData(listed, this.drawing, commandName)
  }

  private async identifyLate(batch: Batch): Promise<void> {
    const { drawing } = this
    const fresh = batch.changes.filter((c) => c.action === 'create' && !isId(c.object.id)).map((c) => c.object)
    const shared = fresh.filter((o) => this.naming.belongsToProject(o))
    const own = fresh.filter((o) => !this.naming.belongsToProject(o))
    const request = this.fetchIndexes(own.length, shared.length)
    drawing.activeNextIdPromise = request
    try {
      const [indexes, sharedIndexes] = await request
      this.naming.identify([...own, ...shared], [...indexes, ...sharedIndexes], batch.changes)
    } finally {
      drawing.activeNextIdPromise = undefined
    }
    batch.identified = true
    // Later batches may name the new objects; a page that finds them stored knows only these names.
    for (const waiting of this.batches) if (!waiting.items) this.save(waiting)
  }

  /** Order indexes for new objects of the drawing and of its project. */
  fetchIndexes(own: number, shared: number): Promise<[number[], number[]]> {
    const { project } = this.drawing
    return Promise.all([
      this.indexes.fetch(own),
      shared ? this.server.projectNextIds(project?.id as string, shared) : [],
    ])
  }

  /** Repeats a request until it is answered or refused. A batch may be what makes the server fail, a question isn't. */
  async insist<T>(request: () => Promise<T>, maxServerErrors = Number.POSITIVE_INFINITY): Promise<T> {
    let serverErrors = 0
    for (let pause = FIRST_PAUSE; ; pause = Math.min(pause * 2, LONGEST_PAUSE)) {
      if (this.isDisposed || this.isLost) throw new Disposed()
      try {
        const answer = await request()
        if (this.isDisposed) throw new Disposed()
        this.state = this.isEmpty ? 'idle' : 'sending'
        return answer
      } catch (error) {
        const status = statusOf(error)
        serverErrors = status === 500 ? serverErrors + 1 : 0
        if (error instanceof Disposed || refusals.has(status as number) || serverErrors === maxServerErrors) throw error
        this.state = status === 401 ? 'signIn' : 'noAnswer'
        await this.rest(pause)
      }
    }
  }

  private rest(time: number): Promise<void> {
    return new Promise((resolve) => {
      const timer = setTimeout(resolve, time)
      this.wakeUp = () => {
        clearTimeout(timer)
        resolve()
      }
    })
  }

  /** Somebody signed in, or the network is back: don't wait any longer. */
  wake(): void {
    this.wakeUp?.()
  }

  /** Answers and batches of others change the drawing one after another. */
  private inTurn<T>(work: () => T | Promise<T>): Promise<T> {
    const next = this.turn.then(work)
    this.turn = next.catch(() => undefined)
    return next
  }

  // ----- answers -----

  private async accept(batch: Batch, answer: BatchAnswer): Promise<void> {
    const { drawing, ledger } = this
    const isOwn = batch.drawingId === drawing.id
    const isKnown = isOwn && answer.revision <= drawing.revision
    // An earlier page had sent this batch already: what was loaded holds it, and whatever others did since.
    const isOld = isKnown && batch.isLeft
    // The server has forgotten what it said: its data were put back from a copy.
    if (isKnown && !isOld) this.giveUp()
    if (isOwn) {
      for (const missed of answer.missed) await this.applyOthers(missed)
      // The server no longer had all that lies between.
      if (drawing.revision < answer.revision - 1) this.giveUp()
      if (drawing.revision < answer.revision) drawing.setServerState(answer.revision, answer.lastUpdate)
    }
    this.batches.shift()
    this.unsent?.remove(batch.id)
    const stored = new Map<string, ObjectAttrs>()
    for (const item of answer.content) {
      const { id, record } = readChange(item)
      if (id && record && item.type !== MATRIX_PATCH_CODE) stored.set(id, record)
    }
    const skipped = new Set(answer.skipped)
    const corrections: Change[] = []
    for (const { action, object, after, matrix } of batch.changes) {
      const { id } = object
      const sent = matrix || action === 'destroy' ? undefined : this.naming.final(object, after as ObjectAttrs)
      const answered = id !== undefined && sent ? stored.get(id) : undefined
      const isGone = action === 'destroy' || (id !== undefined && skipped.has(id))
      const record = isOld
        ? ledger.recordOf(object)
        : isGone
          ? undefined
          : answered
            ? fromWire(answered)
            : (sent ?? after)
      ledger.confirm(object, record)
      // Others were given their identifiers after the record was captured.
      if (sent && sent !== after) object.rewriteRecords(this.naming.resolve)
      if (!ledger.release(object) || object === drawing) continue
      if (!record) {
        if (this.isHere(object)) corrections.push({ action: 'destroy', object, before: object.originAttrs })
      } else if (!this.isHere(object)) {
        corrections.push({ action: 'create', object, after: record })
      } else if (sent && !sameData(record, sent)) {
        if (object.isChanged) object.setOriginAttrs(record)
        else corrections.push({ action: 'update', object, before: object.originAttrs, after: record })
      }
    }
    if (corrections.length) this.show(corrections)
    const patches = toPatches(
      batch.changes.map((c) => ({
        ...c,
        before: c.before && this.naming.final(c.object, c.before),
        after: c.after && this.naming.final(c.object, c.after),
      })),
    )
    batch.result.undoPatches.push(...patches.undoPatches)
    batch.result.redoPatches.push(...patches.redoPatches)
    batch.done.resolve(batch.result)
  }

  /** A command may have marked an object as deleted and not committed it yet, so the mark doesn't tell. */
  private isHere(object: DbObject): boolean {
    return object === this.drawing || this.drawing.getObject(object.selId) === object
  }

  /** The refused batch, and the later ones that build on it: they change its objects or name those that it made. */
  private dependents(refused: Batch): Batch[] {
    const changed = new Set<string>()
    const made = new Set<string>()
    const add = ({ changes }: Batch) => {
      for (const { action, object } of changes)
        for (const key of [object.id, object.cid]) {
          if (!key) continue
          changed.add(key)
          if (action === 'create') made.add(key)
        }
    }
    add(refused)
    const all = [refused]
    for (const batch of this.batches) {
      if (batch === refused) continue
      const builds = batch.changes.some(
        ({ object, after }) =>
          changed.has(object.id ?? '') || changed.has(object.cid) || (after !== undefined && names(after, made)),
      )
      if (!builds) continue
      add(batch)
      all.push(batch)
    }
    return all
  }

  private refuse(batch: Batch, error: unknown): void {
    const { drawing, ledger } = this
    const taken = this.dependents(batch)
    const confirmed = new Map<DbObject, ObjectAttrs | undefined>()
    for (const one of [...taken].reverse()) {
      this.batches.splice(this.batches.indexOf(one), 1)
      this.unsent?.remove(one.id)
      for (const { object } of [...one.changes].reverse()) {
        if (!confirmed.has(object)) confirmed.set(object, ledger.recordOf(object))
        ledger.release(object)
      }
      if (one.step) drawing.operationHistory.forget(one.step)
    }
    // A step that stays may have changed an object before a refused one did.
    for (const { changes } of this.batches)
      for (const { object, after, action } of changes)
        if (confirmed.has(object))
          confirmed.set(object, action === 'destroy' || !after ? undefined : this.naming.final(object, after))
    this.show(
      [...confirmed].flatMap(([object, after]): Change[] => {
        const isHere = this.isHere(object)
        if (after) return [{ action: isHere ? 'update' : 'create', object, before: object.attrs, after }]
        return isHere ? [{ action: 'destroy', object, before: object.attrs }] : []
      }),
    )
    // After a server error nobody knows whether the batch was stored.
    this.isBehind = true
    const steps = taken.map((one) => one.commandName)
    if (taken.some((one) => !one.silent))
      tell('tips.commit.refused', { steps: steps.filter(Boolean).join(', '), count: steps.length }, 'error')
    const refusal = new CommitRefused(statusOf(error), steps, { cause: error })
    for (const one of taken) one.done.reject(refusal)
  }

  // ----- batches of others -----

  /** Takes a batch from the socket. Batches are applied in the order of their revisions, whichever way they come. */
  receive(batch: DrawingBatch): Promise<void> {
    if (batch.drawingId !== this.drawing.id || batch.revision <= this.drawing.revision) return Promise.resolve()
    this.early.set(batch.revision, batch)
    return this.inTurn(() => this.applyEarly())
  }

  private async applyEarly(): Promise<void> {
    const { drawing, early } = this
    if (this.isPaused) return
    for (let next = early.get(drawing.revision + 1); next; next = early.get(drawing.revision + 1))
      await this.applyOthers(next)
    for (const revision of early.keys()) if (revision <= drawing.revision) early.delete(revision)
    // The gap is usually the own batch whose answer is still on its way; it brings the rest.
    if (early.size && !this.unanswered) await this.catchUp().catch(() => undefined)
  }

  /** A machine that slept still believes in connections that are gone. */
  private get isDeaf(): boolean {
    return this.heardAt !== undefined && Math.abs(Date.now() - this.heardAt) > 2 * SOCKET_PING_TIME
  }

  connectionLost(): void {
    this.isConnected = false
    this.isBehind = true
  }

  /** With the revision that the server has now. */
  connectionBack(revision?: number): void {
    this.isConnected = true
    this.heardAt = Date.now()
    if (revision !== this.drawing.revision) this.isBehind = true
    else if (!this.unanswered) this.isBehind = false
    this.wake()
    if (this.isBehind && !this.unanswered) this.catchUpSoon()
  }

  private catchUpSoon(): void {
    this.isBehind = true
    // While it fails, the next batch asks again before it leaves.
    this.inTurn(() => this.catchUp()).catch(() => undefined)
  }

  /** Fetches what others did since the last revision. Only while no own batch waits for its answer. */
  private async catchUp(): Promise<void> {
    if (this.unanswered || this.isPaused || this.isDisposed || this.isLost) return
    try {
      const list = await this.server.batchesAfter(this.drawing.id as string, this.drawing.revision)
      for (const batch of list) await this.applyOthers(batch)
      this.isBehind = false
    } catch (error) {
      this.isBehind = true
      if (statusOf(error) === 410) this.giveUp()
      throw error
    }
  }

  private giveUp(): void {
    if (this.isLost) return
    this.isLost = true
    this.drawing.lock = true
    if (this.outOfStep.hasListeners) this.outOfStep.dispatch()
    else tell('tips.coeditMiss', undefined, 'warning')
  }

  private async applyOthers(batch: DrawingBatch): Promise<void> {
    const { drawing } = this
    this.early.delete(batch.revision)
    if (batch.revision <= drawing.revision) return
    this.indexes.notice(batch)
    const parsed = batch.content.map(parseItem)
    await fetchSymbols(drawing, parsed)
    const changes = changesOfOthers(drawing, this.ledger, parsed)
    this.show(changes)
    drawing.setServerState(batch.revision)
    if (changes.length) drawing.events.onCompleteCommit.dispatch(toActions(changes), batch.commandName)
  }
}

const identifiers = /\d+:[0-9a-f]{32}:\d+|\bc\d+\b/g

function names(record: ObjectAttrs, ids: ReadonlySet<string>): boolean {
  return (JSON.stringify(record).match(identifiers) ?? []).some((id) => ids.has(id))
}
