import { isCid, isId } from '#common/ids.ts'
import { OFFLINE_DRAWING_STORAGE_KEY } from '#common/limits.ts'
import { inSlices, nextTurn, type Parts, toEnd } from '#common/slices.ts'
import { tell } from '#common/program/notify.ts'
import type { KeyValueStore } from '#common/page/storage.ts'
import type { ActionItem } from '#database/core/drawing/drawingEvents.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { ReadNotes } from '#database/core/drawing/reads.ts'
import { DbEntity } from '#database/core/objects/entity.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { CommitRequest, DbTransactionPayload } from '#database/api/batchWriters.ts'
import { DbUser } from '#common/user.ts'
import type { Batch } from './sending/batch.ts'
import { BUILD_ANEW } from './records/renewal.ts'
import { type Change, showChanges, toActions } from './records/changes.ts'
import { keepNames } from './history/sameNames.ts'
import { decide } from './history/decide.ts'
import type { Decision, Done, Since } from './records/decision.ts'
import { changesOfPatches } from './records/batchItems.ts'
import type { OwnPart } from './records/ownPart.ts'
import { isUndoOrRedo } from './records/undone.ts'
import { isTorn, tellStillUsed } from './records/patches.ts'
import { type CommitInput, CommitRefused, type CommitResult, TransactionQueue } from './sending/queue.ts'
import { restServer } from './sending/restServer.ts'
import type { CommitServer } from './sending/server.ts'
import { mostOf, shareOfQueued } from './transaction/stepSize.ts'
import type { Entry } from './history/timeline.ts'
import { DbTransaction } from './transaction/transaction.ts'
import { UnsentBatches } from './sending/unsent.ts'

export interface RedrawnView {
  rerender(): void
}

/** A ready request whose records may also be plain ones. */
type ReadyRequest = Omit<CommitRequest, 'data'> & {
  data: (Omit<DbTransactionPayload, 'payload'> & { payload: string | ObjectAttrs })[]
}

/** The drawing's commit queue, made at its first use. */
export function queueOf(drawing: DbDrawing): TransactionQueue {
  if (!drawing.transactionQueue) {
    const { commitServer, unsentStore } = drawing.options as {
      commitServer?: CommitServer
      unsentStore?: KeyValueStore
    }
    const server = commitServer ?? restServer(ApiService.instance)
    const keepUnsent = (sessionId: string, keptChanged: () => void) =>
      unsentStore &&
      new UnsentBatches(
        unsentStore,
        { drawingId: drawing.id as string, sessionId, account: DbUser.instance.account },
        keptChanged,
      )
    drawing.transactionQueue = new TransactionQueue(
      drawing,
      server,
      keepUnsent,
      (objects, onlyWrong) => buildAnew(drawing, objects, onlyWrong),
      (...step) => new BaseRequestTransaction(drawing).decided(...step),
      (objects) => new BaseRequestTransaction(drawing).drawnAnew(objects),
    )
  }
  return drawing.transactionQueue
}

/** What parametric objects show, when two people have changed their parameters: a commit that is no step. */
function buildAnew(drawing: DbDrawing, objects: readonly ParametricEntity[], onlyWrong = false): void {
  if (!objects.length) return
  const transaction = new (onlyWrong ? Check : Renewal)(drawing)
  const atWork = new Map<ParametricEntity, ObjectAttrs>()
  for (const object of objects) {
    object.carryOn()
    // What a command has made of it so far isn't meant.
    if (object.isChanged) atWork.set(object, object.attrs)
    object.clearTempAttrs()
    object.needUpdateAnonymous = true
    // Without its class nobody here can build it, nor has changed its parameters.
    if (object.needUpdateAnonymous) transaction.updateEntity(object)
  }
  void transaction.commit(BUILD_ANEW)
  for (const [object, attrs] of atWork) object.replaceAttrs(attrs)
}

/** A referenced drawing may hand its changes to the drawing that shows it. */
function receiverOf(drawing: DbDrawing, id: string | undefined): DbDrawing {
  for (let open: DbDrawing | undefined = drawing; id && open; open = open.parentDrawing) if (open.id === id) return open
  return drawing
}

/** As the server would answer. */
const TOO_LARGE = 413

/** Fewer are sent with their records, which then are whole on the server too. */
const MANY_MOVED = 100

/** In a larger drawing it takes a while until all objects show a change of their layer. */
export const MANY_SHOWN = 10_000

/** More that came back is looked through after it is on the screen. */
const MANY_BACK = 300

/** What was added to a step after its commit. */
const moreThan = ({ ever }: Entry, patches: readonly Patch[]): Patch[] =>
  patches.filter(({ payload: { id } }) => id && !ever.has(id))

/** New content for what came back and doesn't fit its parameters. */
function renew({ renewals }: TransactionQueue, changes: readonly Change[]): void {
  const back = changes.flatMap(({ action, object }) => (action === 'create' && isParametric(object) ? object : []))
  if (back.length <= MANY_BACK) {
    renewals.renew(back.filter(isTorn))
    return
  }
  const torn: DbObject[] = []
  const look = (object: DbObject) => void (isTorn(object) && torn.push(object))
  void nextTurn()
    .then(() => inSlices(back, look, { budget: 30, step: 10 }))
    .then(() => torn.length && renewals.renew(torn))
}

/** A step that is shown, and on its way. */
export interface Sent {
  answer: Promise<CommitResult | undefined>
}

/** With room for the records that the queue enters. */
const changeOf = (action: Change['action'], object: DbObject, own?: OwnPart, offset?: Point): Change => ({
  action,
  object,
  before: undefined,
  after: undefined,
  offset,
  own: own?.of(action, object),
})

/** A transaction whose commit reaches the server. */
export class BaseRequestTransaction extends DbTransaction {
  /** Sends although a block is being edited in place: the edit itself, when it is saved. */
  sendWhileEditing = false
  /** False for what the program adds by itself: the user has no step to take back. */
  isStep = true

  constructor(
    drawing: DbDrawing,
    readonly drawingView?: RedrawnView | null,
    models: readonly DbObject[] = [],
  ) {
    super(drawing, models)
  }

  get project(): DbObject | undefined {
    return this.drawing.project
  }

  getBatchIndex(num: number, _writeToRedis?: boolean): Promise<number[]> {
    return queueOf(this.drawing).server.nextIds(this.drawing.id as string, num)
  }
  getProjectBatchIndex(num: number, _writeToRedis?: boolean): Promise<number[]> {
    return queueOf(this.drawing).server.projectNextIds(this.project?.id as string, num)
  }

  /**
   * Takes the changes as they are at this moment and completes with the undo and redo patches when the server has
   * answered. A refused commit is taken back and gives nothing; with `handlesFailure` it rejects and the caller tells
   * the user.
   */
  async commit(
    commandName = '',
    _unused?: unknown,
    drawingId?: string,
    handlesFailure = false,
  ): Promise<CommitResult | undefined> {
    return toEnd(this.committing(commandName, drawingId, handlesFailure)).answer
  }
  /** The same in parts, for `drawing.longSteps`. */
  *committing(commandName: string, drawingId?: string, handlesFailure = false): Parts<Sent> {
    const most = this.isStep && !this.isLocal ? this.mostPossible() : undefined
    if (most !== undefined) {
      this.giveUp()
      if (handlesFailure) throw new CommitRefused(TOO_LARGE, [commandName])
      tell('tips.step.tooLarge', { C: most }, 'warning')
      return { answer: Promise.resolve(undefined) }
    }
    yield
    const { changes, reads } = yield* this.settling()
    yield
    const input = { changes, reads, commandName, drawingId, silent: handlesFailure, record: this.isStep }
    const { answer } = yield* this.sending(input)
    if (handlesFailure) return { answer }
    const known = answer.catch((error) => {
      // The user knows of a refusal already.
      if (error instanceof CommitRefused) return undefined
      throw error
    })
    return { answer: known }
  }

  /** How many of these objects a step could take, when the server would refuse all of them after the work. */
  private mostPossible(): number | undefined {
    const { createItems, updateItems, destroyItems, childKeys, models } = this
    const queued = createItems.size + updateItems.size + destroyItems.size
    return mostOf(models.length || queued - childKeys.size, () => shareOfQueued(this), queued)
  }

  /** Everything is as it was before the step. */
  private giveUp(): void {
    const { createItems, updateItems, destroyItems } = this
    for (const object of destroyItems.values()) object.isDestroyed(false)
    const changes: Change[] = []
    for (const object of createItems.values()) changes.push({ action: 'destroy', object, before: object.attrs })
    for (const object of [...updateItems.values(), ...destroyItems.values()])
      if (object.originAttrs)
        changes.push({ action: 'update', object, before: object.attrs, after: object.originAttrs })
    showChanges(this.drawing, changes)
    this.onAfterCommit(toActions(changes))
  }

  /** What was decided in a step, on the drawing as it is now, and all that follows from it. */
  decided(commandName: string, decisions: readonly Decision[], since?: Since): Done {
    this.isAgain = !isUndoOrRedo(commandName)
    const { theirs, shapes, isTurned } = since ?? {}
    const step = decide(this, decisions, { commandName, theirs, shapes, isTurned })
    const done = toEnd(this.settling())
    keepNames(this.drawing, done.changes, step)
    return done
  }

  /** What these objects show, as their parameters are. Nothing else follows from it. */
  drawnAnew(objects: readonly ParametricEntity[]): Change[] {
    for (const object of objects) {
      object.needUpdateAnonymous = true
      this.updateCustomAnonymousBlock(object)
      this.updateItems.set(object.cid, object)
    }
    return this.changes()
  }

  private *settling(): Parts<Done> {
    const { dataStore } = this.drawing
    const before = dataStore.reads
    const notes = new ReadNotes()
    dataStore.reads = notes
    try {
      yield* this.preparing()
    } finally {
      dataStore.reads = before
    }
    this.flowFrameUpdateDrawingTemplate()
    this.handleActionItemsClash()
    const changes = this.changes()
    for (const box of this.placesIn(changes)) notes.noteBox(box)
    return { changes, reads: notes.all }
  }

  /** Where something new was put, and all round what was moved together, others may have something else by now. */
  private *placesIn(changes: readonly Change[]): Generator<Bbox> {
    const { drawing } = this
    const isMeant = ({ object, own }: Change) =>
      own !== null && object instanceof DbEntity && object.parentId === drawing.id && !object.isUnbounded
    const changed = changes.filter((change) => change.action !== 'destroy' && isMeant(change))
    const isOne = changed.length === 1
    for (const { action, object } of changed) {
      if (action === 'create' || !isOne) yield (object as DbEntity).bbox()
      const { originAttrs, typeName } = object
      if (action === 'update' && !isOne && originAttrs && originAttrs !== object.attrs)
        yield drawing.createTempEntity<DbEntity>(typeName, originAttrs).bbox()
    }
  }

  private changes(): Change[] {
    const isNew = (object: DbObject) => !object.id && !object.originAttrs
    const created = [...this.createItems.values()]
    const updated: DbObject[] = []
    const { transactionQueue: queue } = this.drawing
    for (const object of this.updateItems.values())
      if (isNew(object)) created.push(object)
      else if (object.isChanged || this.rebuilt.has(object) || queue?.isOnlyHere(object)) updated.push(object)
    const offsets = this.offsetsOf(updated)
    const isMove = offsets.filter(Boolean).length >= MANY_MOVED
    const { own } = this
    return [
      ...created.map((object) => changeOf('create', object, own)),
      ...updated.map((object, i) => changeOf('update', object, own, isMove ? offsets[i] : undefined)),
      ...Array.from(this.destroyItems.values(), (object) => changeOf('destroy', object, own)),
    ]
  }

  private get isLocal(): boolean {
    return Boolean(this.drawing.editingBlockRef) && !this.sendWhileEditing
  }

  private async send(input: CommitInput): Promise<CommitResult> {
    return toEnd(this.sending(input)).answer
  }
  private *sending(input: CommitInput): Parts<{ answer: Promise<CommitResult> }> {
    const queue = queueOf(receiverOf(this.drawing, input.drawingId))
    const { isLocal } = this
    const result = isLocal ? queue.commitLocally(input) : (yield* queue.committing(input)).answer
    // The screen shows the step now, whatever the connection is like.
    if (isLocal) this.syncEditingBlockEntities(toActions(input.changes), input.commandName)
    this.drawingView?.rerender()
    return { answer: this.answered(input, result) }
  }
  private async answered({ changes, commandName }: CommitInput, result: CommitResult | Promise<CommitResult>) {
    const patches = await result
    this.onAfterCommit(changes.length ? toActions(changes) : undefined, commandName)
    return patches
  }

  /** Sends prepared items, such as those of definitions that an undo has lost. */
  async commitData(
    request: ReadyRequest,
    _unused?: unknown,
    commandName = request.commandName,
    _unused2?: unknown,
    _flag?: boolean,
  ): Promise<CommitResult> {
    const patches = request.data.map(({ action, type, payload }): Patch => {
      const parsed = typeof payload === 'string' && !isId(payload) ? JSON.parse(payload) : payload
      const record: ObjectAttrs = typeof parsed === 'string' ? { id: parsed } : parsed
      if (!isCid(record.cid)) delete record.cid
      const item = { action, type, payload: record }
      return { ...item, type: type && DbTransaction.convertTypeNameAfterBatch(item, this.drawing) }
    })
    const changes = changesOfPatches(this.drawing, patches)
    return this.send({ changes, commandName, drawingId: request.drawingId })
  }

  /**
   * Commits a ready request and gives its items as they were stored. While a block is edited in place nothing leaves,
   * and new objects go by their client identifiers.
   */
  async submit(drawingId: string, request: CommitRequest): Promise<DbTransactionPayload[]> {
    if (!this.drawing.editingBlockRef) return this.onSubmit(drawingId, request)
    return request.data.map((item) => {
      const record: ObjectAttrs = item.action === 'destroy' ? {} : JSON.parse(item.payload)
      return record.id || !record.cid ? item : { ...item, payload: JSON.stringify({ ...record, id: record.cid }) }
    })
  }

  async onSubmit(drawingId: string, request: CommitRequest): Promise<DbTransactionPayload[]> {
    const { redoPatches } = await this.commitData({ ...request, drawingId })
    return redoPatches.map(({ action, type, payload }) => ({
      action,
      type: DbTransaction.convertTypeNameBeforeBatch(type, this.drawing.classes),
      payload: action === 'destroy' ? (payload.id as string) : JSON.stringify(payload),
    }))
  }

  /** Replays steps of the history. A refusal rejects, so that the step stays where it is. `shown` runs before the answer. */
  async commitPatches(
    patches: Patch[],
    commandName = '',
    localOnly = false,
    shown: () => void = () => undefined,
  ): Promise<CommitResult> {
    const replay = this.replaying(patches, commandName, localOnly)
    const isHere = localOnly || this.isLocal
    // What others have done there since may take its time as well.
    const { sent, kept } = !isHere ? await this.drawing.longSteps.run(replay) : toEnd(replay)
    shown()
    const result = await sent
    if (kept.length) tellStillUsed(kept)
    for (const { operation } of patches) await operation?.()
    return result
  }
  private *replaying(patches: Patch[], commandName: string, localOnly: boolean) {
    const queue = queueOf(this.drawing)
    // What was done in an open block never left this window.
    const entry = localOnly || this.isLocal ? undefined : queue.entryOf(patches)
    yield
    const turned = entry && (yield* queue.turning.turning(entry, moreThan(entry, patches)))
    const changes = turned?.changes ?? changesOfPatches(this.drawing, patches)
    yield
    const input: CommitInput = {
      ...{ changes, commandName, record: false, isReplay: true },
      isToldEmpty: entry !== undefined,
      isShown: turned?.isShown,
      steps: turned?.steps,
      turns: entry?.revision,
    }
    const sent = localOnly ? Promise.resolve(queue.commitLocally(input)) : (yield* this.sending(input)).answer
    if (localOnly) this.drawingView?.rerender()
    else if (turned?.isShown) queue.renewals.check(changes.map(({ object }) => object))
    else renew(queue, changes)
    return { sent, kept: turned?.kept ?? [] }
  }

  onAfterCommit(actions?: ActionItem[], commandName = ''): void {
    if (!actions) return
    this.drawing.events.onCompleteCommit.dispatch(actions, commandName)
    this.drawingView?.rerender()
  }
}

/** Nobody has done anything from which more could follow. */
class Renewal extends BaseRequestTransaction {
  override isStep = false
  protected override get followers() {
    return []
  }
}

/** What it finds as it should be isn't built and sent once more. */
class Check extends Renewal {
  override updateCustomAnonymousBlock(entity: DbObject): void {
    if (isParametric(entity) && entity.id && !entity.isChanged && !isTorn(entity)) entity.needUpdateAnonymous = false
    super.updateCustomAnonymousBlock(entity)
  }
}

/** The transaction that every command, panel and plug-in makes. */
export class BatchRequestTransaction extends BaseRequestTransaction {}

export const initTransaction = (
  editor: { drawing: DbDrawing; drawingView?: RedrawnView },
  models?: readonly DbObject[],
): BatchRequestTransaction => new BatchRequestTransaction(editor.drawing, editor.drawingView, models)

/** By drawing, what `dataWithoutCommit` of its queue lists. Capturing has stored it already, so this only waits. */
export const saveWithoutCommitData = (batches: Record<string, readonly Batch[]>): Promise<unknown> =>
  Promise.all(Object.values(batches).flatMap((list) => list.map((batch) => batch.kept())))

// ----- offline copies -----

export const getOfflineDrawingStorageKey = (drawingId: string): string => `${OFFLINE_DRAWING_STORAGE_KEY}${drawingId}`

/** Removes offline copies that were not merged for so many days, and those that can't be dated. */
export async function cleanOfflineDrawingStorage(store: KeyValueStore, days = 15): Promise<void> {
  const limit = Date.now() - Math.max(0, days) * 24 * 3600_000
  for (const key of await store.keys()) {
    if (!key.startsWith(OFFLINE_DRAWING_STORAGE_KEY)) continue
    const { id, last_update } = (await store.get<{ id?: string; last_update?: string }>(key)) ?? {}
    if (!id || !last_update || !(Date.parse(last_update) > limit)) void store.delete(key)
  }
}
