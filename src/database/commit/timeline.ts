import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { toWire } from '#database/wire/records.ts'
import { BUILD_ANEW } from './batch.ts'
import type { Change } from './changes.ts'
import { textsIn } from './named.ts'
import { isRenewal } from './renewals.ts'
import { IN_VAIN, OF_ITSELF, type Retold } from './retold.ts'

/** A step that the server has, whoever made it. */
export interface Entry {
  readonly sessionId: string
  readonly commandName: string
  readonly revision: number
  /** From how the drawing was with all that counted before it. */
  changes: readonly Change[]
  /** What of it means nothing any more, since an earlier step was taken back. */
  idle: readonly Change[]
  /** All that it has ever changed. */
  touched: ReadonlySet<string>
  /** How many had been taken back before it was; nothing while it counts. */
  undone?: number
  /** While it was taken back, something before it has changed: what follows from it has to be worked out anew. */
  isOutdated?: boolean
  /** Those before it that were taken back meanwhile, or done again. */
  readonly turned: Set<Entry>
  /** The earlier ones that had been taken back when it was made. */
  readonly without: Set<Entry>
  /** It was taken back by itself, under the work of others, which is a step like any other. */
  isPast?: boolean
}

type Noted = Pick<Entry, 'sessionId' | 'commandName' | 'revision'>

/** What was done before is left to whoever loads the drawing anew. */
const MOST_ENTRIES = 500

const idOf = ({ object }: Change): string => object.selId
const hasAny = ({ changes, idle }: Entry, ids: ReadonlySet<string>): boolean =>
  changes.some((one) => ids.has(idOf(one))) || idle.some((one) => ids.has(idOf(one)))

/** In more nobody looks for names. */
const MOST_READ = 500

/** On what a step has put something: a label names its pipe, and doesn't change it. Or from where it has taken it away. */
function* hostsIn({ changes }: Entry, kind: Change['action'] = 'create'): Generator<string> {
  if (changes.length > MOST_READ) return
  for (const { action, object, before, after } of changes) {
    if (action !== kind || !(object instanceof DbEntity)) continue
    const { parent_id: _parent, layerId: _layer, ...record } = (kind === 'create' ? after : before) ?? {}
    yield* textsIn(record)
  }
}
function hangsOn(entry: Entry, ids: ReadonlySet<string>): boolean {
  for (const name of hostsIn(entry)) if (ids.has(name)) return true
  return false
}

/**
 * The steps of everybody in the order of the server, each as it is with those before it that still count. So one can be
 * taken back exactly, though others have worked on since: theirs are taken back before, and done again after it.
 */
export class Timeline {
  private readonly entries: Entry[] = []
  private turned = 0

  /** A batch is stored. One that undoes or redoes changes what counts, and tells how the later ones read then. */
  note({ sessionId, commandName, revision }: Noted, changes: readonly Change[], steps?: readonly Retold[]): void {
    if (steps?.[0]?.revision === IN_VAIN) {
      this.add({ sessionId, commandName, revision }, changes, steps[0].changes)
      return
    }
    const entry = this.turnedBy(sessionId, commandName, new Set(changes.map(idOf)))
    const told = steps ?? (entry && !this.changedSince(entry).size ? this.toldWith(entry, changes, []) : undefined)
    if (told) {
      this.turn(entry, told, { sessionId, commandName, revision })
      return
    }
    if (entry) entry.isPast = true
    // New content for what others have changed is nobody's decision.
    const isOwn = !isRenewal({ commandName })
    this.add({ sessionId, commandName, revision }, isOwn ? changes : changes.map(asFollowed))
  }

  private add(noted: Noted, changes: readonly Change[], idle: readonly Change[] = []): void {
    const { sessionId, commandName, revision } = noted
    const touched = new Set([...changes, ...idle].map(idOf))
    const without = new Set(this.entries.filter(({ undone }) => undone !== undefined))
    this.entries.push({ sessionId, commandName, revision, changes, idle, touched, without, turned: new Set() })
    if (this.entries.length > MOST_ENTRIES) this.entries.shift()
  }

  /**
   * The step that an undo or redo means, which has to do with these objects: everybody takes back his last one first, and
   * does again what went last. Where others have taken away what it did, only what is beside that may change.
   */
  turnedBy(sessionId: string, commandName: string, ids: ReadonlySet<string>): Entry | undefined {
    const [, kind, name] = /^(undo|redo)-(.*)$/s.exec(commandName) ?? []
    if (!kind) return undefined
    const last = (command: string, counts: boolean) =>
      this.entries
        .filter((one) => one.sessionId === sessionId && one.commandName === command && !one.isPast)
        .filter((one) => (one.undone === undefined) === counts)
        .toSorted((a, b) => (a.undone ?? 0) - (b.undone ?? 0))
        .findLast((one) => !ids.size || hasAny(one, ids) || this.isGone(one))
    // Of a step that was made before this page was opened only its undo is known, which the redo takes back.
    return last(name, kind === 'undo') ?? last(`undo-${name}`, kind === 'redo')
  }

  /** Whether later steps have taken away all that one has made or changed. */
  private isGone(entry: Entry): boolean {
    const last = new Map(this.since(entry).flatMap(({ changes }) => changes.map((one) => [idOf(one), one.action])))
    return entry.changes.every((one) => one.own === null || last.get(idOf(one)) === 'destroy')
  }

  private after(entry: Entry): Entry[] {
    return this.entries.slice(this.entries.indexOf(entry) + 1)
  }

  /** What others or later steps have changed since. */
  changedSince(entry: Entry): ReadonlySet<string> {
    return new Set(this.since(entry).flatMap(({ changes, idle }) => [...changes, ...idle].map(idOf)))
  }

  /** What a step does, by object. */
  readonly changesOf = (revision: number): ReadonlyMap<string, Change> =>
    new Map(this.entries.find((one) => one.revision === revision)?.changes.map((change) => [idOf(change), change]))

  /** What has changed before a step while it was taken back. */
  changedBefore({ turned }: Entry): Change[] {
    return this.entries.flatMap((one) => {
      if (!turned.has(one)) return []
      return one.undone === undefined ? one.changes : one.changes.toReversed().flatMap(takenBack)
    })
  }

  /** All later steps that count. */
  since(entry: Entry): Entry[] {
    return this.after(entry).filter(({ undone }) => undone === undefined)
  }

  /** The later steps that count and have to do with one, or with these objects. */
  builtOn(entry: Entry, beside: Iterable<string> = []): Entry[] {
    const hosts = [...hostsIn(entry), ...hostsIn(entry, 'destroy')]
    const touched = new Set([...entry.changes.map(idOf), ...hosts, ...beside])
    return this.after(entry).filter((one) => {
      if (one.undone !== undefined || !(hasAny(one, touched) || hangsOn(one, touched))) return false
      for (const change of one.changes) touched.add(idOf(change))
      return true
    })
  }

  /**
   * What all steps do that are done again when one is taken back, or done again itself, so that they lead exactly to
   * what is there in the end: `done` is all that has changed.
   */
  toldWith(entry: Entry, done: readonly Change[], steps: readonly Retold[]): readonly Retold[] {
    const anew = new Map(steps.map(({ revision, changes }) => [revision, changes]))
    const ids = new Set(done.map(idOf))
    const present = new Map<string, ObjectAttrs | undefined>()
    const own = (changes: readonly Change[]) => changes.filter((change) => ids.has(idOf(change)))
    // The steps may have nothing to do with it any more.
    for (const one of this.entries)
      for (const change of one.undone === undefined ? own(one.changes) : [])
        if (!present.has(idOf(change))) present.set(idOf(change), beforeOf(change))
    for (const one of this.entries)
      if ((one.undone === undefined) !== (one === entry))
        for (const change of own(anew.get(one.revision) ?? one.changes)) present.set(idOf(change), afterOf(change))
    // Blocks that nothing shows any more, and what passes have mended in the end.
    const rest = done.flatMap((change): Change[] => {
      const id = idOf(change)
      const [from, to] = [present.has(id) ? present.get(id) : beforeOf(change), afterOf(change)]
      return sameData(from && toWire(from), to && toWire(to)) ? [] : between(change.object, from, to, null)
    })
    if (!rest.length) return steps
    const last = steps.at(-1)
    if (!last) return [{ revision: OF_ITSELF, changes: rest }]
    return [...steps.slice(0, -1), { ...last, changes: withFollowed(last.changes, rest) }]
  }

  /** Each of the steps leads exactly from how the drawing is with those before it that count. */
  private turn(entry: Entry | undefined, steps: readonly Retold[], noted: Noted): void {
    if (entry) {
      const ids = new Set(steps.flatMap(({ changes }) => changes.map(idOf)).concat(entry.changes.map(idOf)))
      entry.undone = entry.undone === undefined ? ++this.turned : undefined
      entry.isOutdated = undefined
      entry.turned.clear()
      for (const one of this.after(entry)) {
        one.without.delete(entry)
        if (one.undone === undefined) continue
        if (hasAny(one, ids)) one.isOutdated = true
        // Taken back and done again it is as it was.
        if (!one.turned.delete(entry)) one.turned.add(entry)
      }
    }
    for (const { revision, changes } of steps) {
      if (revision === OF_ITSELF) this.add({ ...noted, sessionId: '', commandName: BUILD_ANEW }, changes)
      const one = this.entries.find((other) => other.revision === revision)
      if (!one) continue
      const known = new Set(changes.map(idOf))
      const touched = new Set([...one.touched, ...known])
      const isLeft = (change: Change) =>
        !known.has(idOf(change)) && (change.own !== null || change.object.isDestroyed())
      Object.assign(one, { changes, touched, idle: [...one.idle, ...one.changes].filter(isLeft) })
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

function withFollowed(changes: readonly Change[], followed: readonly Change[]): Change[] {
  const more = new Map(followed.map((change) => [idOf(change), change]))
  const own = new Set(changes.map(idOf))
  return [
    ...changes.flatMap((change): Change[] => {
      const next = more.get(idOf(change))
      if (!next) return [change]
      const own = change.own === undefined ? afterOf(change) : change.own
      return between(change.object, beforeOf(change), afterOf(next), own)
    }),
    ...followed.filter((change) => !own.has(idOf(change))),
  ]
}

const takenBack = (change: Change): Change[] => between(change.object, afterOf(change), beforeOf(change))

interface Way {
  object: DbObject
  from?: ObjectAttrs
  to?: ObjectAttrs
}

/** What somebody has changed himself. */
export const waysOf = ({ changes }: Pick<Entry, 'changes'>): Way[] =>
  changes.flatMap(({ action, object, before, after, own }) =>
    action === 'update' && own !== null ? [{ object, from: before, to: own ?? after }] : [],
  )
