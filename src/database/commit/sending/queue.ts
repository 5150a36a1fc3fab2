import { EventManager } from '#common/events.ts'
import { tell } from '#common/program/notify.ts'
import { nextTurn, type Parts, toEnd } from '#common/slices.ts'
import { type BatchAnswer, type BatchItem, type DrawingBatch, SOCKET_PING_TIME } from '#common/protocol/records.ts'
import { isGuarding } from '#database/core/objects/record.ts'
import { dependents } from './answers.ts'
import { changesInside } from '../records/contentInside.ts'
import { type Batch, type CommitInput, CommitRefused } from './batch.ts'
import type { CommitResult } from '../records/historyStep.ts'
import { MetBatches } from './metBatches.ts'
import type { Inside } from '../records/carryOver.ts'
import { toActions } from '../records/changes.ts'
import { type Deferred, deferred } from '../records/deferred.ts'
import { fetchSymbols, type ParsedItem, parseBatch } from '../records/batchItems.ts'
import { isRefused, type Others } from './meeting.ts'
import { isRenewal } from '../records/renewal.ts'
import { requestOf, verifyItems } from './request.ts'
import { finalSteps } from '../records/retoldSteps.ts'
import { Disposed, Retry, type QueueState } from './retry.ts'
import { statusOf, Unsendable } from './server.ts'
import { countUndone } from '../records/undone.ts'

export { CommitRefused, type CommitInput } from './batch.ts'
export type { CommitResult } from '../records/historyStep.ts'
export type { QueueState } from './retry.ts'

/** A server that restarts or stumbles must cost nobody a step. */
const FAILING_TIME = 60_000
/** A step is sent so often on the condition that nobody was first. In a crowd it would never get through. */
const MOST_TRIES = 4
/** Larger steps aren't sent again and again. */
const MOST_AGAIN = 5000
/** More are sent in a turn of their own. */
const MANY_CHANGES = 1000
/** For so long what others have done is met one by one, in milliseconds. */
const MEETING_TIME = 20_000
/** After this the page has its turn. */
const SLICE_TIME = 30

/**
 * The commits of one drawing on their way to the server, first in, first out, one at a time, and the batches of
 * colleagues on their way here. What was committed shows at once; when the server refuses it, it is taken back.
 */
export class TransactionQueue extends MetBatches {
  /** The drawing can't be brought up to date any more: it has to be loaded anew. */
  readonly outOfStep = new EventManager()
  /** Batches of others that wait for an earlier one, by revision. */
  private readonly early = new Map<number, DrawingBatch>()
  private readonly retry = new Retry(() => this.isDisposed || this.isLost)
  private sending = false
  private isConnected = true
  /** Something may have been missed: ask before the next batch is sent. */
  private isBehind = false
  /** When the server last said something on the socket; nothing where there is none. */
  private heardAt?: number
  private isPaused = false
  private isDisposed = false
  private turn: Promise<unknown> = Promise.resolve()
  private idle?: Deferred<void>

  constructor(...own: ConstructorParameters<typeof MetBatches>) {
    super(...own)
    this.drawing.operationHistory.whenSettled = () => this.whenEmpty()
  }

  get state(): QueueState {
    return this.retry.state
  }
  get stateChanged(): EventManager<[QueueState]> {
    return this.retry.stateChanged
  }

  get isClosed(): boolean {
    return this.isDisposed || this.isLost
  }
  /** Whether everything is on the server, also what is still being made. */
  get isEmpty(): boolean {
    return this.batches.length === 0 && !this.drawing.longSteps.isBusy
  }
  /** The batches that the server hasn't answered. They are stored already; nothing has to be saved on closing. */
  get dataWithoutCommit(): readonly Batch[] {
    return this.batches
  }

  /** Whether what isn't answered outlives this window. */
  get isKept(): boolean {
    return this.unsent?.isKept !== false
  }

  protected override keptChanged(): void {
    this.stateChanged.dispatch(this.state)
  }

  /** Completes when every commit was answered. */
  async whenEmpty(): Promise<void> {
    while (!this.isEmpty) {
      await this.drawing.longSteps.whenOver()
      if (!this.batches.length) break
      this.idle ??= deferred()
      await this.idle.promise
    }
    await this.turn
  }

  /** Before the drawing makes room for another one. What nobody answers now is stored for its next opening. */
  async settle(): Promise<void> {
    this.drawing.longSteps.finish()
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
    this.drawing.longSteps.finish()
    this.isDisposed = true
    this.indexes.dispose()
    this.unsent?.end()
    this.retry.wake()
  }

  // ----- capturing -----

  /** Takes the changes as they are now, shows them, and completes when the server has answered. */
  commit(input: CommitInput): Promise<CommitResult> {
    return toEnd(this.committing(input)).answer
  }
  /** The same in parts, for `drawing.longSteps`. */
  *committing(input: CommitInput): Parts<{ answer: Promise<CommitResult> }> {
    const batch = yield* this.capture(input)
    if (!batch) return { answer: Promise.resolve({ undoPatches: [], redoPatches: [] }) }
    this.batches.push(batch)
    if (input.left) this.unsent?.adopt(input.left)
    yield
    yield* this.saving(batch)
    void this.pump()
    yield
    this.drawing.choices.follow(batch.changes)
    if (!input.isShown) yield* this.showing(batch.changes)
    return { answer: batch.done.promise }
  }

  // ----- sending -----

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
        this.renewals.goOn()
      }
      this.naming.forget()
      this.retry.state = 'idle'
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
    // Whoever waits for a large step sees it first.
    if (batch.changes.length > MANY_CHANGES) await nextTurn()
    if (this.drawing.longSteps.isBusy) await this.drawing.longSteps.whenOver()
    if (!batch.identified) await this.readyItems(batch)
    // A drawing that may have missed something learns of it first, so that it doesn't answer with old records.
    if (this.isBehind || !this.isConnected || this.isDeaf) await this.insist(() => this.inTurn(() => this.catchUp()))
    this.unanswered = true
    const send = async () => {
      const items = await this.readyItems(batch)
      if (isGuarding) verifyItems(items, this.drawing, batch.commandName)
      batch.isAlone =
        this.looksRound(batch) &&
        this.canDoAgain(batch) &&
        batch.changes.length <= MOST_AGAIN &&
        ++batch.tries <= MOST_TRIES
      return this.server.commit(requestOf(batch, items, this.drawing, this.sessionId))
    }
    return this.insist(send, FAILING_TIME)
  }

  /** What can't be written down now won't be the next time either, and must not keep the later steps here. */
  private async readyItems(batch: Batch): Promise<BatchItem[]> {
    try {
      // It may have been done again since, with other objects.
      while (!batch.identified) await this.identify(batch)
      return toEnd(this.itemsOf(batch))
    } catch (cause) {
      if (cause instanceof Disposed || statusOf(cause) !== undefined) throw cause
      throw new Unsendable(`${batch.commandName} can't be sent`, { cause })
    }
  }

  insist<T>(request: () => Promise<T>, failingTime?: number): Promise<T> {
    return this.retry.insist(request, failingTime).then((answer) => {
      this.retry.state = this.batches.length ? 'sending' : 'idle'
      return answer
    })
  }

  /** Somebody signed in, or the network is back: don't wait any longer. */
  wake(): void {
    this.retry.wake()
  }

  /** Answers and batches of others change the drawing one after another. */
  private inTurn<T>(work: () => T | Promise<T>): Promise<T> {
    const { longSteps } = this.drawing
    const next = this.turn.then(() => (longSteps.isBusy ? longSteps.whenOver().then(work) : work()))
    this.turn = next.catch(() => undefined)
    return next
  }

  // ----- answers -----

  private async accept(batch: Batch, answer: BatchAnswer): Promise<void> {
    const { drawing } = this
    if (answer.overtaken) {
      await this.applyOthers(answer.missed)
      if (drawing.revision < answer.revision) this.giveUp()
      else if (isRenewal(batch)) this.dropRenewal(batch)
      return
    }
    const isOwn = batch.drawingId === drawing.id
    const isKnown = isOwn && answer.revision <= drawing.revision
    // An earlier page had sent this batch already: what was loaded holds it, and whatever others did since.
    const isOld = isKnown && batch.isLeft
    // The server has forgotten what it said: its data were put back from a copy.
    if (isKnown && !isOld) this.giveUp()
    if (isOwn) {
      await this.applyOthers(answer.missed, batch)
      // The server no longer had all that lies between.
      if (drawing.revision < answer.revision - 1) this.giveUp()
      if (drawing.revision < answer.revision) drawing.setServerState(answer.revision, answer.lastUpdate)
    }
    await drawing.longSteps.run(this.accepting(batch, answer, isOld))
  }
  private *accepting(batch: Batch, answer: BatchAnswer, isOld: boolean): Parts<void> {
    this.batches.shift()
    this.unsent?.remove(batch.id)
    this.renewals.settled(batch)
    const corrections = yield* this.answers.accept(batch, answer, isOld)
    if (batch.drawingId === this.drawing.id && !isOld)
      this.timeline.note(
        {
          ...{ sessionId: this.sessionId, commandName: batch.commandName, revision: answer.revision },
          ...{ turns: batch.turns, reads: batch.reads, size: batch.text?.length ?? 0 },
          step: batch.isRecorded ? batch.step : undefined,
        },
        batch.step.made,
        batch.steps && finalSteps(batch.steps, this.naming),
      )
    if (corrections.length) this.show(corrections)
    batch.done.resolve(batch.step)
  }

  private refuse(batch: Batch, error: unknown): void {
    const taken = dependents(batch, this.batches)
    for (const one of [...taken].reverse()) {
      this.batches.splice(this.batches.indexOf(one), 1)
      this.unsent?.remove(one.id)
      if (one.isRecorded) this.drawing.operationHistory.forget(one.step)
    }
    const gone: Inside = new Map()
    const corrections = this.answers.takeBack(taken, this.batches, gone)
    if (gone.size) this.carry(new Set(), gone, new Set())
    this.show(corrections)
    const inside = changesInside(this.drawing, corrections)
    this.show(inside)
    // After a server error nobody knows whether the batch was stored.
    this.isBehind = true
    const steps = taken.map((one) => one.commandName)
    const titles = steps.map((name) => this.drawing.operationHistory.titleOf(name.replace(/^(undo|redo)-/, '')))
    if (taken.some((one) => !one.silent))
      tell('tips.commit.refused', { steps: titles.filter(Boolean).join(', '), count: steps.length }, 'error')
    const refusal = new CommitRefused(statusOf(error), steps, { cause: error })
    for (const one of taken) one.done.reject(refusal)
    this.drawing.events.onCompleteCommit.dispatch(toActions([...corrections, ...inside]), '')
    // The steps that made new content necessary may have stayed.
    this.renewals.settled(batch)
    for (const one of taken) if (one !== batch) this.renewals.again(one)
  }

  /** New content for objects that somebody has changed since it was built. */
  private dropRenewal(batch: Batch): void {
    const { changes } = batch
    this.batches.splice(this.batches.indexOf(batch), 1)
    this.unsent?.remove(batch.id)
    const [, heir] = dependents(batch, this.batches)
    if (heir) {
      this.answers.handOn(changes, heir.changes)
      this.writeAnew(heir)
      // Somebody else may have built their content as well.
      this.renewals.renew(changes.map(({ object }) => object))
    } else {
      const inside: Inside = new Map()
      this.show(this.answers.withdraw(changes, inside))
      this.carry(new Set(changes.map(({ object }) => object)), inside, new Set())
    }
    batch.done.resolve(batch.step)
    this.renewals.again(batch)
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
    const next: DrawingBatch[] = []
    for (let one = early.get(drawing.revision + 1); one; one = early.get(one.revision + 1)) next.push(one)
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

  /** With the revision that the server has now, and its time. */
  connectionBack(revision?: number, lastUpdate = this.drawing.attrs.lastUpdate): void {
    this.isConnected = true
    this.heardAt = Date.now()
    if (revision !== this.drawing.revision || lastUpdate !== this.drawing.attrs.lastUpdate) this.isBehind = true
    else if (!this.unanswered) this.isBehind = false
    this.wake()
    if (this.isBehind && !this.unanswered) this.catchUpSoon()
  }

  catchUpSoon(): void {
    this.isBehind = true
    // While it fails, the next batch asks again before it leaves.
    this.inTurn(() => this.catchUp()).catch(() => undefined)
  }

  /** Fetches what others did since the last revision. Only while no own batch waits for its answer. */
  private async catchUp(): Promise<void> {
    if (this.unanswered || this.isPaused || this.isDisposed || this.isLost) return
    try {
      const { id, revision, attrs } = this.drawing
      const list = await this.server.batchesAfter(id as string, revision, attrs.lastUpdate)
      // What was sent meanwhile may be among them; its answer brings it, and the ones after it come later.
      const own = this.unanswered ? list.findIndex(({ sessionId }) => sessionId === this.sessionId) : -1
      await this.applyOthers(own < 0 ? list : list.slice(0, own))
      this.isBehind = own >= 0
    } catch (error) {
      this.isBehind = true
      if (statusOf(error) === 410) this.giveUp()
      throw error
    }
  }

  protected giveUp(): void {
    if (this.isLost) return
    this.isLost = true
    this.drawing.lock = true
    if (this.outOfStep.hasListeners) this.outOfStep.dispatch()
    else tell('tips.coeditMiss', undefined, 'warning')
  }

  /** `answered` is the own batch whose answer names them: the server has it already, as it was sent. */
  private async applyOthers(list: readonly DrawingBatch[], answered?: Batch): Promise<void> {
    const { drawing } = this
    const parsed: [DrawingBatch, ParsedItem[]][] = []
    for (const batch of list) {
      this.early.delete(batch.revision)
      if (this.isLost || batch.revision <= drawing.revision) continue
      const items = parseBatch(batch)
      await fetchSymbols(drawing, items)
      parsed.push([batch, items])
    }
    // One by one, as if each had been seen when it came. Whoever was away for long goes on working meanwhile.
    const begun = performance.now()
    const stored = answered ?? this.storedAsSent(parsed)
    for (let rested = begun; parsed.length; ) {
      const own = this.batches.filter((batch) => batch !== stored && this.canDoAgain(batch))
      const isLong = performance.now() - begun > MEETING_TIME
      const few = countUndone(parsed.map(([batch]) => batch)) || 1
      this.meet(parsed.splice(0, own.length && !isLong ? few : parsed.length), own)
      if (!parsed.length || performance.now() - rested < SLICE_TIME) continue
      // What is drawn meanwhile leaves when all this is known.
      this.isBehind = true
      await nextTurn()
      rested = performance.now()
    }
  }

  /** Unless it is refused when others were first, a batch on its way may be stored as it is. */
  private storedAsSent(others: Others): Batch | undefined {
    const [first] = this.batches
    return this.unanswered && first && !first.isAlone && !isRefused(first, others) ? first : undefined
  }
}
