import { guid, isId } from '#common/ids.ts'
import type { BatchItem } from '#common/protocol/records.ts'
import { isPause, type Parts, toEnd } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { Batch, CommitInput } from './batch.ts'
import type { CommitResult } from '../records/historyStep.ts'
import { originsOf, ownPartsOf } from '../records/carryOver.ts'
import { type Change, showing } from '../records/changes.ts'
import { deferred } from '../records/deferred.ts'
import { itemsOf } from '../records/batchItems.ts'
import { Ledger } from '../records/ledger.ts'
import { LocalObjects } from './localObjects.ts'
import { Naming } from '../records/naming.ts'
import { OrderIndexes } from './orderIndexes.ts'
import { textOf } from './request.ts'
import { aboutItem, stepItems } from '../records/retoldSteps.ts'
import { linesBeside } from '../history/linesSeen.ts'
import type { CommitServer } from './server.ts'
import { Step } from '../records/historyStep.ts'
import { type Entry, Timeline } from '../history/timeline.ts'
import type { UnsentBatches } from './unsent.ts'

/** What a batch names, though it may be gone again. */
const madeIn = ({ changes, steps = [] }: Pick<Batch, 'changes' | 'steps'>): DbObject[] => [
  ...new Set(
    [changes, ...steps.map((one) => one.changes)].flat().flatMap((c) => (c.action === 'create' ? c.object : [])),
  ),
]
export const hasNames = (batch: Pick<Batch, 'changes' | 'steps'>): boolean => madeIn(batch).every(({ id }) => isId(id))

export type KeepUnsent = (sessionId: string, keptChanged: () => void) => UnsentBatches | undefined

/**
 * The commits of a window that the server hasn't answered, as they were captured: in memory, and in the browser's
 * database for a page that comes after this one.
 */
export abstract class CapturedBatches {
  readonly sessionId: string
  protected readonly timeline: Timeline
  protected readonly batches: Batch[] = []
  protected readonly ledger = new Ledger()
  protected readonly naming: Naming
  protected readonly indexes: OrderIndexes
  protected readonly unsent?: UnsentBatches
  private readonly localObjects = new LocalObjects()

  constructor(
    readonly drawing: DbDrawing,
    readonly server: CommitServer,
    keepUnsent?: KeepUnsent,
  ) {
    const id = drawing.id as string
    this.sessionId = drawing.sessionMap.get(id) ?? guid()
    drawing.sessionMap.set(id, this.sessionId)
    this.unsent = keepUnsent?.(this.sessionId, () => this.keptChanged())
    this.timeline = new Timeline(drawing, (step) => drawing.operationHistory.outlive(step))
    this.indexes = new OrderIndexes(server, drawing)
    this.naming = new Naming(drawing, () => this.ledger.named())
    this.indexes.refill(0)
  }

  protected abstract keptChanged(): void
  /** Asks until somebody answers. */
  abstract insist<T>(request: () => Promise<T>, failingTime?: number): Promise<T>

  // ----- capturing -----

  protected *capture(input: CommitInput): Parts<Batch | undefined> {
    const changes = this.localObjects.join(input.changes)
    if (!changes.length && !input.isToldEmpty) return undefined
    const { drawing } = this
    // An unknown type fails here, before anything has changed.
    for (const { object } of changes) this.naming.typeCodeOf(object)
    this.localObjects.sent(changes)
    const identified = yield* this.enter(changes)
    const step = new Step(input.commandName)
    const isRecorded = input.record !== false
    if (isRecorded) drawing.operationHistory.add(step)
    return {
      id: input.left?.id ?? guid(),
      commandName: input.commandName,
      drawingId: input.drawingId ?? (drawing.id as string),
      changes,
      step,
      isRecorded,
      silent: input.silent ?? false,
      isReplay: input.isReplay ?? false,
      isLeft: input.left !== undefined,
      revision: drawing.revision,
      done: deferred(),
      kept: () => this.unsent?.written() ?? Promise.resolve(),
      identified: identified && hasNames({ changes, steps: input.steps }),
      steps: input.steps,
      turns: input.turns,
      reads: input.reads,
      tries: 0,
      isAlone: false,
    }
  }

  /** Notes the records of captured changes. Answers whether all new objects have their identifiers. */
  protected *enter(changes: Change[]): Parts<boolean> {
    const { ledger, naming } = this
    const isNew = (change: Change) => change.action === 'create' && !isId(change.object.id)
    const fresh = changes.filter(isNew).map((c) => c.object)
    // What lies below them may still wait for its own.
    const isLate = this.batches.some(({ identified }) => !identified) || fresh.some((o) => naming.belongsToProject(o))
    const indexes = isLate ? undefined : this.indexes.take(fresh.length)
    if (indexes) yield* naming.identify(fresh, indexes, changes)
    else naming.postpone(fresh)
    let done = 0
    for (const change of changes) {
      change.before ??= change.action === 'create' ? undefined : change.object.originAttrs
      // A ready record knows nothing yet of the identifier that its object was just given.
      if (change.action === 'create' && change.after) change.after = naming.final(change.object, change.after)
      if (change.action !== 'destroy') change.after ??= change.object.attrs
      // By the time that it is done again the names of this window may be forgotten.
      if (change.own) change.own = naming.resolve(change.own)
      if (isPause(++done)) yield
    }
    ledger.hold(changes)
    return indexes !== undefined
  }

  /** Listeners that fail must not keep a change from the server or the drawing from its next revision. */
  protected show(changes: Change[]): void {
    toEnd(this.showing(changes))
  }
  protected *showing(changes: Change[]): Parts<void> {
    try {
      yield* showing(this.drawing, changes)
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
    this.localObjects.note(changes)
    for (const change of changes) {
      change.before ??= change.action === 'create' ? undefined : change.object.originAttrs
      if (change.action !== 'destroy') change.after ??= change.object.attrs
    }
    this.drawing.choices.follow(changes)
    this.show(changes)
    const step = new Step(input.commandName).complete(changes)
    if (input.record !== false && changes.length) this.drawing.operationHistory.add(step)
    return step
  }

  /** Whether the object was changed in this window alone. */
  isOnlyHere(object: DbObject): boolean {
    return this.localObjects.has(object)
  }

  /** The edit was given up: what it added to the tables goes with it. */
  discardLocalObjects(): void {
    const left = this.localObjects.present()
    this.localObjects.clear()
    this.show(left.map((object) => ({ action: 'destroy', object, before: object.attrs })))
  }

  /** The own step to which these patches of the history belong, as the server has it. */
  entryOf(patches: readonly Patch[]): Entry | undefined {
    return this.timeline.entryOf(patches)
  }

  // ----- what leaves -----

  private save(batch: Batch, revision?: number): void {
    toEnd(this.saving(batch, revision))
  }
  protected *saving(batch: Batch, revision = batch.revision): Parts<void> {
    if (!this.unsent) return
    const { id, commandName, changes } = batch
    const isNamed = changes.every(({ object, offset }) => offset || isId(object.id))
    // What has its identifiers is kept as it is sent; a large batch is written down only once.
    if (isNamed && (yield* this.itemsOf(batch)) === batch.items) batch.text = yield* textOf(batch.items)
    const items = batch.text ?? (yield* itemsOf(batch.drawingId, changes, this.naming, true))
    const origins = yield* originsOf(changes)
    const own = yield* ownPartsOf(changes, this.naming)
    batch.beside ??= yield* linesBeside(this.drawing, changes)
    const beside = yield* ownPartsOf(batch.beside, this.naming)
    this.unsent.save({ id, commandName, revision, items, origins, own, beside })
    // The browser needs its time for a large one.
    yield
  }

  /** The content of the request; made once unless an identifier is still missing. */
  protected *itemsOf(batch: Batch): Parts<BatchItem[]> {
    if (batch.items) return batch.items
    const items = yield* itemsOf(batch.drawingId, batch.changes, this.naming, false)
    if (batch.steps) items.push(...stepItems(batch.steps, this.naming, this.timeline.changesOf))
    items.push(...aboutItem(batch))
    if (this.batches.every((b) => b.identified)) batch.items = items
    return items
  }

  /** Its changes are others than when it was captured. */
  protected writeAnew(batch: Batch): void {
    batch.items = undefined
    batch.text = undefined
    batch.beside = undefined
    this.save(batch, this.drawing.revision)
  }

  // ----- names -----

  /** Until it is kept under the names that leave now: should this page crash, the next one has to know them. */
  protected async identify(batch: Batch): Promise<void> {
    // Others' work may make it anew at any moment, with objects that have no names yet.
    do {
      while (!batch.identified) await this.identifyLate(batch)
      await this.unsent?.written()
    } while (!batch.identified)
  }

  private async identifyLate(batch: Batch): Promise<void> {
    const { drawing, naming } = this
    const nameless = (isShared: boolean) =>
      madeIn(batch).filter((object) => !isId(object.id) && naming.belongsToProject(object) === isShared)
    const [own, shared] = [nameless(false), nameless(true)]
    naming.postpone([...own, ...shared])
    const request = this.insist(() => this.fetchIndexes(own.length, shared.length))
    drawing.activeNextIdPromise = request
    try {
      const [indexes, sharedIndexes] = await request
      const named = (objects: readonly DbObject[], free: readonly number[]) =>
        objects.slice(0, free.length).map((object, i) => [object, free[i]] as const)
      const fresh = [...named(nameless(false), indexes), ...named(nameless(true), sharedIndexes)]
      // At once: what is drawn next lies above these.
      await drawing.longSteps.run(this.identifying(batch, fresh))
    } finally {
      drawing.activeNextIdPromise = undefined
    }
  }
  private *identifying(batch: Batch, fresh: readonly (readonly [DbObject, number])[]): Parts<void> {
    const [objects, indexes] = [fresh.map(([object]) => object), fresh.map(([, index]) => index)]
    yield* this.naming.identify(objects, indexes, batch.changes)
    this.drawing.events.onNumbered.dispatch(objects)
    batch.identified = hasNames(batch)
    // Later batches may name the new objects; a page that finds them stored knows only these names.
    for (const waiting of this.batches) if (!waiting.items) yield* this.saving(waiting)
  }

  /** A command is about to make so many objects. */
  expectObjects(num: number): void {
    this.indexes.expect(num)
  }

  /** Order indexes for new objects of the drawing and of its project. */
  fetchIndexes(own: number, shared: number): Promise<[number[], number[]]> {
    const { project } = this.drawing
    return Promise.all([
      this.indexes.fetch(own),
      shared ? this.server.projectNextIds(project?.id as string, shared) : [],
    ])
  }
}
