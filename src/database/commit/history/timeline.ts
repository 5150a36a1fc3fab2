import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Reads } from '#database/core/drawing/reads.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { toWire } from '#database/wire/records.ts'
import { Altered, type Touched, touchedBy } from './altered.ts'
import { BUILD_ANEW } from '../records/renewal.ts'
import type { Change } from '../records/changes.ts'
import { isRenewal } from '../records/renewal.ts'
import { IN_VAIN, OF_ITSELF, type Retold } from '../records/retoldSteps.ts'
import type { Step } from '../records/historyStep.ts'

/** What is known of a batch when it is stored. */
export interface Noted {
  readonly sessionId: string
  readonly commandName: string
  readonly revision: number
  /** The step that an undo or redo means. */
  readonly turns?: number
  readonly reads?: Reads
  /** Of this window's own steps. */
  readonly step?: Step
  /** Signs of its records. */
  readonly size: number
}

/** A step that the server has, whoever made it. */
export interface Entry extends Noted {
  /** From how the drawing was with all that counted before it. */
  changes: readonly Change[]
  /** What of it means nothing any more, since an earlier step was taken back. */
  idle: readonly Change[]
  reads?: Reads
  touched?: Touched
  /** All that it has ever changed. */
  ever: ReadonlySet<string>
  /** How many had been taken back before it was; nothing while it counts. */
  undone?: number
  /** While it was taken back, something before it has changed: what follows from it has to be worked out anew. */
  isOutdated?: boolean
  /** Those before it that were taken back meanwhile, or done again. */
  readonly turned: Set<number>
  /** The earlier ones that had been taken back when it was made. */
  readonly without: Set<number>
}

/** Signs of records that are kept; a step that falls out can't be taken back any more. */
const MOST_SIGNS = 24_000_000
/** Of a change that is told without its record. */
const LEAST_SIGNS = 200

/** In larger steps nobody looks before somebody has to know. */
const MOST_AT_ONCE = 1000

const idOf = ({ object }: Change): string => object.selId

/**
 * The steps of everybody in the order of the server, each as it is with those before it that still count. So one can be
 * taken back exactly, though others have worked on since: theirs are taken back before, and done again after it.
 */
export class Timeline {
  private readonly entries: Entry[] = []
  private turned = 0
  private size = 0

  constructor(
    private readonly drawing: DbDrawing,
    private readonly onOutlived: (step: Step) => void = () => undefined,
  ) {}

  /** A batch is stored. One that undoes or redoes changes what counts, and tells how the later ones read then. */
  note(noted: Noted, changes: readonly Change[], steps?: readonly Retold[]): void {
    if (noted.turns === undefined) {
      // New content for what others have changed is nobody's decision.
      const isOwn = !isRenewal(noted)
      const idle = steps?.[0]?.revision === IN_VAIN ? steps[0].changes : []
      this.add(noted, isOwn ? changes : changes.map(asFollowed), idle)
      return
    }
    const entry = this.meant(noted.turns)
    if (entry) this.turn(entry, steps ?? this.toldWith(entry, changes, []), noted)
    // Of a step that was made before this page was opened only its undo is known, which the redo takes back.
    else if (steps?.length) this.turn(undefined, steps, noted)
    else this.add(noted, changes)
  }

  private add(noted: Noted, changes: readonly Change[], idle: readonly Change[] = []): void {
    const { sessionId } = noted
    // Whoever goes on working does none of them again.
    if (noted.turns === undefined && !isRenewal(noted))
      for (const one of this.entries.filter((other) => other.undone !== undefined && other.sessionId === sessionId))
        this.drop(one)
    const without = new Set(this.entries.flatMap(({ undone, revision }) => (undone === undefined ? [] : revision)))
    const size = Math.max(noted.size, LEAST_SIGNS * changes.length)
    const ever = new Set([...changes, ...idle].map(idOf))
    // Whoever takes something back then doesn't wait for it.
    const touched = changes.length < MOST_AT_ONCE ? touchedBy(this.drawing, [...changes, ...idle]) : undefined
    this.entries.push({ ...noted, size, changes, idle, ever, touched, without, turned: new Set() })
    this.size += size
    while (this.size > MOST_SIGNS && this.entries.length > 1) {
      const [{ step }] = this.entries
      this.drop(this.entries[0])
      if (step) this.onOutlived(step)
    }
  }
  private drop(entry: Entry): void {
    this.size -= entry.size
    this.entries.splice(this.entries.indexOf(entry), 1)
  }

  /** The step that an undo or redo names. */
  meant(revision: number): Entry | undefined {
    return (
      this.entries.find((one) => one.revision === revision) ?? this.entries.findLast(({ turns }) => turns === revision)
    )
  }
  /** The own step to which these patches belong. */
  entryOf(patches: readonly Patch[]): Entry | undefined {
    return this.entries.findLast(({ step }) => step?.gave(patches))
  }

  private after(entry: Entry): Entry[] {
    return this.entries.slice(this.entries.indexOf(entry) + 1)
  }

  private touchedBy(entry: Entry): Touched {
    entry.touched ??= touchedBy(this.drawing, [...entry.changes, ...entry.idle])
    return entry.touched
  }

  /** Whether others have done anything. */
  get isShared(): boolean {
    return this.entries.some(({ step, sessionId }) => !step && sessionId !== '')
  }

  /** What a step does, by object. */
  readonly changesOf = (revision: number): ReadonlyMap<string, Change> =>
    new Map(this.entries.find((one) => one.revision === revision)?.changes.map((change) => [idOf(change), change]))

  /** What has changed before a step while it was taken back. */
  changedBefore({ turned }: Entry): Change[] {
    return this.entries.flatMap((one) => {
      if (!turned.has(one.revision)) return []
      return one.undone === undefined ? one.changes : one.changes.toReversed().flatMap(takenBack)
    })
  }

  /** All later steps that count. */
  since(entry: Entry): Entry[] {
    return this.after(entry).filter(({ undone }) => undone === undefined)
  }

  meets(altered: Altered, entry: Entry): boolean {
    return altered.meets(entry, this.touchedBy(entry))
  }

  /**
   * The later steps that have read or written what isn't as it was, these others, and those that have changed the same
   * things since.
   */
  reachedBy(entry: Entry, altered: Altered, others: ReadonlySet<Entry>): Entry[] {
    const shared = new Set(this.touchedBy(entry).written)
    return this.since(entry).filter((one) => {
      const { written } = this.touchedBy(one)
      if (!others.has(one) && !this.meets(altered, one) && ![...written].some((id) => shared.has(id))) return false
      for (const id of written) shared.add(id)
      return true
    })
  }

  /** Whether later steps have built anew what one has, though they have nothing to do with it. */
  sharesContent(entry: Entry): boolean {
    const own = new Set([...entry.changes, ...entry.idle].map(idOf))
    return this.since(entry).some(({ changes }) => changes.some((change) => own.has(idOf(change))))
  }

  /**
   * How all steps read once one is taken back, or done again itself, so that they lead exactly to what is there in the end:
   * `done` is all that has changed.
   */
  toldWith(entry: Entry, done: readonly Change[], steps: readonly Retold[]): readonly Retold[] {
    const told = new Map(steps.map((one) => [one.revision, one]))
    const changesOf = (one: Entry): readonly Change[] => told.get(one.revision)?.changes ?? one.changes
    const tell = (one: Entry, changes: Change[]) =>
      told.set(one.revision, { revision: one.revision, changes, reads: told.get(one.revision)?.reads })
    const ids = new Set(done.map(idOf))
    const present = new Map<string, ObjectAttrs | undefined>()
    for (const one of this.entries)
      for (const change of one.undone === undefined ? one.changes : [])
        if (ids.has(idOf(change)) && !present.has(idOf(change))) present.set(idOf(change), beforeOf(change))
    const counting = this.entries.filter((one) => (one.undone === undefined) !== (one === entry))
    const later = new Set(this.after(entry))
    for (const one of counting) {
      // Who has only built something anew leaves it as he has found it.
      const left = new Set<string>()
      for (const change of changesOf(one)) {
        const [id, after] = [idOf(change), afterOf(change)]
        if (!ids.has(id)) continue
        const isOpen = later.has(one) && !told.has(one.revision)
        if (isOpen && after && sameData(beforeOf(change), after) && !sameData(present.get(id), after)) left.add(id)
        else present.set(id, after)
      }
      if (!left.size) continue
      const asFound = (change: Change): Change[] => {
        const record = present.get(idOf(change))
        return left.has(idOf(change)) ? between(change.object, record, record, change.own) : [change]
      }
      tell(one, changesOf(one).flatMap(asFound))
    }
    const others: Change[] = []
    for (const change of done) {
      const id = idOf(change)
      const [from, to] = [present.has(id) ? present.get(id) : beforeOf(change), afterOf(change)]
      if (sameData(from && toWire(from), to && toWire(to))) continue
      // Blocks that nothing shows any more, and what was built anew in the end, belong to who has built there last.
      const { parent_id: owner } = (to ?? from) as ObjectAttrs
      const isOwn = (other: Change) => idOf(other) === id
      const isBeside = ({ object }: Change) => object.attrs.extractId === owner || object.selId === owner
      const last =
        counting.findLast((one) => changesOf(one).some(isOwn)) ??
        (owner === this.drawing.id ? undefined : counting.findLast((one) => changesOf(one).some(isBeside)))
      if (last) tell(last, endingWith(changesOf(last), change.object, from, to))
      else others.push(...between(change.object, from, to, null))
    }
    const all = counting.flatMap(({ revision }) => told.get(revision) ?? [])
    return others.length ? [...all, { revision: OF_ITSELF, changes: others }] : all
  }

  /** Each of the steps leads exactly from how the drawing is with those before it that count. */
  private turn(entry: Entry | undefined, steps: readonly Retold[], noted: Noted): void {
    if (entry) {
      const altered = new Altered(this.drawing).addStep(entry.changes)
      for (const { revision, changes } of steps) altered.addDifference([...this.changesOf(revision).values()], changes)
      entry.undone = entry.undone === undefined ? ++this.turned : undefined
      entry.isOutdated = undefined
      entry.turned.clear()
      for (const one of this.after(entry)) {
        one.without.delete(entry.revision)
        if (one.undone === undefined) continue
        if (this.meets(altered, one)) one.isOutdated = true
        // Taken back and done again it is as it was.
        if (!one.turned.delete(entry.revision)) one.turned.add(entry.revision)
      }
    }
    for (const { revision, changes, reads } of steps) {
      if (revision === OF_ITSELF)
        this.add({ ...noted, turns: undefined, step: undefined, sessionId: '', commandName: BUILD_ANEW }, changes)
      const one = this.entries.find((other) => other.revision === revision)
      if (!one) continue
      const known = new Set(changes.map(idOf))
      const isLeft = (change: Change) =>
        !known.has(idOf(change)) && (change.own !== null || change.object.isDestroyed())
      const idle = [...one.idle, ...one.changes].filter(isLeft)
      const ever = new Set([...one.ever, ...known])
      Object.assign(one, { changes, idle, ever, touched: undefined, reads: reads ?? one.reads })
    }
  }
}

const asFollowed = (change: Change): Change => ({ ...change, own: null })
const beforeOf = ({ action, before }: Change): ObjectAttrs | undefined => (action === 'create' ? undefined : before)
const afterOf = ({ action, after }: Change): ObjectAttrs | undefined => (action === 'destroy' ? undefined : after)

function between(object: DbObject, before?: ObjectAttrs, after?: ObjectAttrs, own?: ObjectAttrs | null): Change[] {
  if (!before && !after) return []
  return [{ action: before ? (after ? 'update' : 'destroy') : 'create', object, before, after, own }]
}

/** The same step, after which an object has another record. */
function endingWith(changes: readonly Change[], object: DbObject, from?: ObjectAttrs, to?: ObjectAttrs): Change[] {
  if (!changes.some((one) => idOf(one) === object.selId)) return [...changes, ...between(object, from, to, null)]
  return changes.flatMap((one): Change[] => {
    if (idOf(one) !== object.selId) return [one]
    return between(object, beforeOf(one), to, one.own === undefined ? afterOf(one) : one.own)
  })
}

const takenBack = (change: Change): Change[] => between(change.object, afterOf(change), beforeOf(change))
