import type { DrawingBatch } from '#common/protocol/records.ts'
import { toEnd } from '#common/slices.ts'
import { isChosen, keepOneCurrent } from '#database/core/drawing/currentMarks.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { DbLayer } from '#database/core/tables/layer.ts'
import { workAside } from '../history/sameNames.ts'
import { stepBack } from './stepBack.ts'
import { Answers } from './answers.ts'
import { changesInside } from '../records/contentInside.ts'
import type { Batch } from './batch.ts'
import { CapturedBatches, hasNames, type KeepUnsent } from './capturedBatches.ts'
import { decisionOf, type Inside } from '../records/carryOver.ts'
import { type Change, toActions } from '../records/changes.ts'
import type { Decision, DoAgain } from '../records/decision.ts'
import { onHostsAsTheyLie } from '../history/onHosts.ts'
import { type Carried, changesOfOthers, known, ownersOfContent, type ParsedItem } from '../records/batchItems.ts'
import { onLinesOfOthers } from '../history/linesOfOthers.ts'
import { haveMet, type Others } from './meeting.ts'
import { metNeighbours } from './neighbours.ts'
import { type BuildAnew, Renewals } from './renewals.ts'
import { type DrawAnew, isRenewal } from '../records/renewal.ts'
import { deletionsToKeep, tellStillUsed } from '../records/patches.ts'
import { aboutIn, IN_VAIN, stepsIn } from '../records/retoldSteps.ts'
import { Seen } from '../history/linesSeen.ts'
import type { CommitServer } from './server.ts'
import { decidedOf, successorsIn } from '../history/successors.ts'
import { Turning } from '../history/turning.ts'
import { movedPlan } from '../history/wholeMoves.ts'

const nameOfStep = ({ sessionId, commandName, revision }: DrawingBatch) => ({ sessionId, commandName, revision })

/** What was decided about things that aren't there any more. */
const inVain = (drawing: DbDrawing, step: readonly Decision[]): Change[] =>
  step.flatMap(({ action, object, from: before, payload: after, own }) => {
    const isMissing = action === 'update' && own !== null && object && known(drawing, object.selId) === undefined
    return isMissing ? [{ action, object, before, after, own: own?.to }] : []
  })

/** The commits that wait, when others were first: what those have done shows, and own steps are done again on it. */
export abstract class MetBatches extends CapturedBatches {
  readonly renewals: Renewals
  readonly turning: Turning
  protected readonly answers: Answers
  /** Set from the moment a batch is on its way until its answer is here. */
  protected unanswered = false
  protected isLost = false

  /** Does what was decided in a step on the drawing as it is now; answers its changes. */
  readonly doAgain: DoAgain

  constructor(
    drawing: DbDrawing,
    server: CommitServer,
    keepUnsent?: KeepUnsent,
    buildAnew: BuildAnew = () => undefined,
    doAgain: DoAgain = () => ({ changes: [], reads: {} }),
    drawAnew: DrawAnew = () => [],
  ) {
    super(drawing, server, keepUnsent)
    this.renewals = new Renewals(
      buildAnew,
      () => this.isMaking() || this.batches.some(isRenewal),
      () => !this.isMaking() && !this.batches.length,
      (ids) => this.unsent?.owe(ids, drawing.revision),
    )
    this.answers = new Answers(drawing, this.ledger, this.naming)
    const show = (changes: Change[]) => this.show(changes)
    const tools = { drawing, naming: this.naming, show, doAgain, drawAnew }
    this.doAgain = (commandName, step, since) => {
      // In a plan that has gone as a whole it is done as that lies.
      const { move, isPart } = movedPlan(drawing, since?.theirs ?? [], since?.shapes)
      const there = move ? step : onLinesOfOthers(commandName, step, since?.theirs)
      return doAgain(commandName, move && !isPart ? there : onHostsAsTheyLie(tools, there, since?.shapes), since)
    }
    this.turning = new Turning(this.timeline, { ...tools, doAgain: this.doAgain })
  }

  /** What others have done can't be known any more. */
  protected abstract giveUp(): void

  /** New content can wait until a long step is made, and its objects can be found without holding up the page. */
  private isMaking(): boolean {
    const { longSteps, dataStore } = this.drawing
    const goOn = () => this.renewals.goOn()
    if (longSteps.isBusy) void longSteps.whenOver().then(goOn)
    else if (dataStore.isBehind) void dataStore.whenMeasured(goOn)
    else return false
    return true
  }

  protected meet(others: Others, own: readonly Batch[]): void {
    const { drawing } = this
    drawing.longSteps.finish()
    const told: [Change[], string][] = []
    const apply = () =>
      others.flatMap(([batch, items]) => {
        const changes = this.apply(batch, items) ?? []
        if (changes.length) told.push([changes, batch.commandName])
        return changes
      })
    // What nobody else has touched would only become the same again.
    if (own.some((batch) => this.looksRound(batch)) || haveMet(drawing, own, others))
      drawing.changeQuietly(() => this.again(own, apply))
    else apply()
    for (const [changes, commandName] of told) drawing.events.onCompleteCommit.dispatch(toActions(changes), commandName)
  }

  /** Passes, and what is taken back, depend on more than the objects that are changed. */
  protected looksRound({ isReplay }: Batch): boolean {
    return isReplay || !this.drawing.followers.isEmpty
  }

  /** Whether its changes can be made anew on others' work, with all that follows from them. */
  protected canDoAgain(batch: Batch): boolean {
    const { drawing } = this
    return !drawing.editingBlockRef && batch.drawingId === drawing.id && !isRenewal(batch)
  }

  /** Own steps that wait are taken back, and done again once others' work is there: only what was decided counts. */
  private again(batches: readonly Batch[], work: () => Change[]): void {
    const { drawing, ledger, naming } = this
    const resume = workAside(drawing)
    const renewals = this.waitingRenewals
    const renewed = renewals.flatMap((batch) => batch.changes.map(({ object }) => object))
    const { steps, changes } = stepBack(
      drawing,
      ledger,
      naming,
      this.batches.filter((batch) => batches.includes(batch) || renewals.includes(batch)),
    )
    this.show(changes)
    this.show(changesInside(drawing, changes))
    const theirs = work()
    const seen = new Seen(drawing, theirs)
    const successors = successorsIn(theirs)
    for (const { batch, decisions } of steps) {
      if (isRenewal(batch)) {
        this.endRenewal(batch)
        continue
      }
      try {
        // An undo is no decision of its own.
        const entry = batch.turns === undefined ? undefined : this.timeline.meant(batch.turns)
        const turned = entry && this.turning.turn(entry)
        // It may be there again.
        const missed = batch.steps?.[0]?.revision === IN_VAIN ? batch.steps[0].changes : []
        const own = [...decisions, ...missed.flatMap((one) => decisionOf(one, naming) ?? [])]
        const decided = turned ? [] : decidedOf(own, successors)
        const missing = batch.isReplay ? [] : inVain(drawing, decided)
        const { changes: anew, reads } = turned
          ? { ...turned, reads: undefined }
          : this.doAgain(batch.commandName, decided, seen)
        batch.reads = reads
        if (turned?.kept.length) tellStillUsed(turned.kept)
        batch.steps = turned?.steps ?? (missing.length ? [{ revision: IN_VAIN, changes: missing }] : undefined)
        toEnd(this.enter(anew))
        batch.changes.push(...anew)
        batch.identified = hasNames(batch)
        if (!turned?.isShown) this.show(anew)
        seen.goOn(decisions, anew)
      } catch (error) {
        console.error(`${batch.commandName} could not be done again`, error)
      }
      this.writeAnew(batch)
    }
    resume()
    this.renewals.check(renewed)
  }

  /** Built from steps that are about to be done again: these see to it themselves. */
  private get waitingRenewals(): Batch[] {
    return this.batches.filter((batch, i) => isRenewal(batch) && !(this.unanswered && i === 0))
  }

  private endRenewal(batch: Batch): void {
    if (batch.changes.length) {
      this.writeAnew(batch)
      return
    }
    this.batches.splice(this.batches.indexOf(batch), 1)
    this.unsent?.remove(batch.id)
    batch.done.resolve(batch.step)
  }

  private apply(batch: DrawingBatch, parsed: ParsedItem[]): Change[] | undefined {
    const { drawing } = this
    if (this.isLost || batch.revision <= drawing.revision) return undefined
    // Whoever was away for long gets only the end of what he missed: the server keeps no more.
    if (batch.revision > drawing.revision + 1) {
      this.giveUp()
      return undefined
    }
    this.indexes.notice(batch)
    let changes: Change[] = []
    try {
      this.keepUsed(parsed)
      const carried: Carried = { objects: new Set(), inside: new Map(), stored: [] }
      const rebuilt = this.batches.length ? ownersOfContent(drawing, parsed) : new Set<string>()
      changes = changesOfOthers(drawing, this.ledger, parsed, carried)
      drawing.choices.keep(changes)
      this.show(changes)
      for (const change of carried.stored) if (change.offset && !change.after) change.after = change.object.originAttrs
      const size = batch.content.reduce((sum, { payload }) => sum + payload.length, 0)
      this.timeline.note(
        { ...nameOfStep(batch), ...aboutIn(batch), size },
        carried.stored,
        stepsIn(drawing, batch, this.timeline.changesOf),
      )
      // Own new content may wait for a block that was gone for a while.
      if (this.batches.length) this.show(changesInside(drawing, changes))
      if (carried.objects.size || carried.inside.size) this.carry(carried.objects, carried.inside, rebuilt)
      if (this.batches.length) this.renewals.check(metNeighbours(changes, this.batches))
      for (const own of this.batches) this.chooseAgain(own, changes)
    } catch (error) {
      // Whatever is wrong with it, the next ones come.
      console.error(`Not all of revision ${batch.revision} could be taken over`, error)
    }
    drawing.setServerState(batch.revision, batch.lastUpdate)
    return changes
  }

  /** What an undo on its way takes away stays when somebody else has just begun to use it, and so does a layer. */
  private keepUsed(items: readonly ParsedItem[]): void {
    const kept: DbObject[] = []
    for (const batch of this.batches) {
      // A list of layers needs none of them.
      const isList = ({ id = '' }: ObjectAttrs) => known(this.drawing, id)?.isList
      const records = items.flatMap(({ record }) => (record && !isList(record) ? record : []))
      const going = batch.isReplay ? batch.changes : batch.changes.filter(({ object }) => object instanceof DbLayer)
      const given = new Set(going.length ? deletionsToKeep(going, records, kept) : [])
      if (!given.size) continue
      const back = this.answers.withdraw([...given], new Map())
      batch.changes.splice(0, batch.changes.length, ...batch.changes.filter((change) => !given.has(change)))
      this.writeAnew(batch)
      this.show(back)
      this.show(changesInside(this.drawing, back))
    }
    if (kept.length) tellStillUsed(kept)
  }

  /** Of layers and styles that are chosen here and elsewhere at once the one stays current that is stored last. */
  private chooseAgain(batch: Batch, theirs: readonly Change[]): void {
    if (!batch.changes.some(isChosen)) return
    // An undo is no choice.
    const chosen = batch.isReplay ? theirs : batch.changes
    const left = keepOneCurrent(chosen).map((object): Change => ({ action: 'update', object, own: null }))
    if (!left.length) return
    toEnd(this.enter(left))
    batch.changes.push(...left)
    this.show(left)
    this.writeAnew(batch)
  }

  /** Own changes that wait were put onto what others have done, and are sent as they are now. */
  protected carry(objects: ReadonlySet<DbObject>, inside: Inside, rebuilt: ReadonlySet<string>): void {
    const carried = this.batches.filter((batch) => {
      const gone = inside.size ? batch.changes.flatMap((change) => inside.get(change) ?? []) : []
      batch.changes.push(...gone)
      return gone.length > 0 || batch.changes.some(({ object }) => objects.has(object))
    })
    for (const batch of carried) this.writeAnew(batch)
    this.renewals.follow(carried, rebuilt)
  }
}
