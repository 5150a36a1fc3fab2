import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { membersOf } from '#database/core/tables/lists.ts'
import type { Point } from '#geometry/base/types.ts'
import { dot, mul, samePoint, sub, unit } from '#geometry/base/vec.ts'
import type { Change } from './changes.ts'
import { placeOn } from './joinedLines.ts'
import { lineIn, withLine } from './lineEnds.ts'
import { textsIn } from './named.ts'
import { isRenewal } from './renewals.ts'
import { Stretch } from './stretches.ts'
import { successorsIn } from './successors.ts'
import { hasGone, WholeMove } from './wholeMoves.ts'

/** A step that the server has, whoever made it. */
export interface Entry {
  readonly sessionId: string
  readonly commandName: string
  /** From how the drawing was with all that counted before it. */
  changes: readonly Change[]
  /** Of objects that aren't there, since an earlier step was taken back. */
  idle: readonly Change[]
  /** How many had been taken back before it was; nothing while it counts. */
  undone?: number
  /** Where it leads to is only known together with the next ones, since an earlier step was taken back. */
  isUnsure?: boolean
  /** While it was taken back, something before it has changed: what follows from it has to be worked out anew. */
  isOutdated?: boolean
  /** The earlier ones for which this is so until this one. */
  beside?: readonly Entry[]
  /** The earlier ones that had been taken back when it was made. */
  readonly without: Set<Entry>
}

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

  /** A batch is stored. One that undoes or redoes changes what counts. */
  note(sessionId: string, commandName: string, changes: readonly Change[]): void {
    const entry = this.turnedBy(sessionId, commandName, new Set(changes.map(idOf)))
    if (entry) this.turn(entry, changes)
    // New content for what others have changed is nobody's decision.
    else
      this.entries.push({
        sessionId,
        commandName,
        changes: isRenewal({ commandName }) ? changes.map(asFollowed) : changes,
        idle: [],
        without: new Set(this.entries.filter(({ undone }) => undone !== undefined)),
      })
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
        .filter((one) => one.sessionId === sessionId && one.commandName === command)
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

  /**
   * The steps before one that have to do with it, back to where it is known again how the drawing was, and what was built
   * on them.
   */
  unsureBefore(entry: Entry): Entry[] {
    const earlier = this.entries.slice(0, this.entries.indexOf(entry)).filter(({ undone }) => undone === undefined)
    const own = [entry, ...(entry.beside ?? [])].flatMap(({ changes }) => changes.map(idOf))
    const touched = new Set(own)
    let first = earlier.length
    for (let i = first - 1; i >= 0; i--) {
      const one = earlier[i]
      if (!hasAny(one, touched)) continue
      for (const change of one.changes) touched.add(idOf(change))
      if (one.isUnsure) first = i
    }
    const found = new Set<Entry>()
    const met = new Set(own)
    for (let known = -1; known < found.size; ) {
      known = found.size
      for (const one of earlier.slice(first).reverse()) {
        if (found.has(one) || !(hasAny(one, met) || hangsOn(one, met))) continue
        for (const change of one.changes) met.add(idOf(change))
        found.add(one)
      }
    }
    return earlier.filter((one) => found.has(one))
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

  /** `done` is all that it took. The later ones lead from how the drawing is without the step, or with it, to the same. */
  private turn(entry: Entry, done: readonly Change[]): void {
    const isBack = entry.undone !== undefined
    entry.undone = isBack ? undefined : ++this.turned
    entry.isOutdated = undefined
    const later = this.after(entry)
    const present = new Map<string, ObjectAttrs | undefined>()
    /** What there was until now, and what is there in the end. */
    const final = new Map<string, ObjectAttrs | undefined>()
    for (const change of entry.changes) {
      present.set(idOf(change), isBack ? change.after : change.before)
      final.set(idOf(change), isBack ? change.before : change.after)
    }
    const last = new Map<string, Change>()
    for (const { undone, changes, idle } of later)
      if (undone === undefined) {
        for (const change of [...idle, ...changes]) last.set(idOf(change), change)
        for (const change of changes) if (final.has(idOf(change))) final.set(idOf(change), afterOf(change))
      }
    for (const change of done) final.set(idOf(change), afterOf(change))
    // A group has lost whom a later step had deleted.
    for (const { object, before, after } of entry.changes)
      for (const record of object.isList ? [before, after] : [])
        for (const id of record ? membersOf(record) : []) {
          const change = last.get(id)
          if (change && !afterOf(change)) final.set(id, undefined)
        }
    const inPlan = turnOf(entry, done)
    let heir: Entry | undefined
    const met: Entry[] = []
    const deeds = new Map<Entry, Deed | undefined>()
    for (const one of later) {
      const counts = one.undone === undefined
      const [changes, idle]: [Change[], Change[]] = [[], []]
      let isMet = false
      const deed = one.changes.some((change) => final.has(idOf(change))) ? deedOf(one) : undefined
      deeds.set(one, deed)
      const lead = (made: Change, isIdle: boolean) => {
        const id = idOf(made)
        if (!final.has(id)) {
          ;(isIdle ? idle : changes).push(made)
          return
        }
        isMet = true
        const change = inPlan(made)
        const from = present.has(id) ? present.get(id) : change.before
        const [end, goal] = [last.get(id), final.get(id)]
        // What was made after the step stands elsewhere from the beginning.
        const fresh = change.action === 'create' && end?.action === 'update' && goal && change.after
        const to =
          end === made
            ? goal
            : fresh
              ? elsewhere(change.object, fresh, inPlan(end).after, goal)
              : led(change, from, deed)
        if ((!from && change.action !== 'create') || (!from && !to)) idle.push(change)
        else changes.push(between(change, from, to, deed))
        if (counts) present.set(id, to)
      }
      for (const change of one.changes) lead(change, false)
      for (const change of one.idle) lead(change, true)
      Object.assign(one, { changes, idle })
      one.without.delete(entry)
      if (isMet && !counts) one.isOutdated = true
      if (!isMet || !counts) continue
      heir = one
      met.push(one)
    }
    heir ??= isBack ? entry : this.unsureBefore(entry).at(-1)
    // The last one leads to what is there now.
    for (const one of met) one.isUnsure = true
    if (heir) heir.isUnsure = undefined
    if (heir && met.length > 1)
      heir.beside = [...new Set([...(heir.beside ?? []), ...met])].filter((one) => one !== heir)
    // What has followed from doing them again.
    const known = new Map([...entry.changes, ...done].map((change) => [idOf(change), change]))
    // What is there again the later steps have changed themselves, as they did all that was there.
    const back = new Set(entry.changes.flatMap((change) => (change.action === 'update' ? [] : idOf(change))))
    // In its place another one had lain, about which somebody has decided.
    const turned = isBack ? entry.changes : entry.changes.map(reversed)
    const idle = new Map(met.flatMap((one) => one.idle.map((change) => [idOf(change), change])))
    const twins = new Map([...successorsIn(turned)].map(([name, { selId }]) => [selId, idle.get(name)]))
    const lines = [...final.values()].map(lineIn).filter((line) => line !== undefined)
    const followed = [...known].flatMap(([id, change]): Change[] => {
      const from = present.has(id) ? present.get(id) : change.before
      const to = final.get(id)
      if (sameData(from, to)) return []
      const former = twins.get(id)
      if (former) return [{ ...between(change, from, to), own: former.own }]
      // Unless passes have done that, such as making it one with another.
      const isOne = !to && lines.some((line) => lineIn(from)?.every((end) => placeOn(line, end) !== undefined))
      const isOwn = back.has(id) && !isOne && !(change.own && sameData(change.own, from))
      return [{ ...between(change, from, to), own: isOwn ? undefined : null }]
    })
    // What an object shows has changed with that.
    const changed = new Map<Entry, Change[]>()
    for (const change of followed) {
      // Whoever has moved a plan takes along what comes back there.
      const others = heir ? met : later.filter(({ undone }) => undone === undefined)
      const parts = takenByAll(others, deeds, change)
      for (const [one, part] of parts) changed.set(one, [...(changed.get(one) ?? []), part])
      if (parts.length) continue
      const ties = new Set(tiesIn(change))
      const one =
        others.findLast((other) => hasBuilt(other, change)) ??
        others.find((other) => hasTaken(deeds.get(other), change)) ??
        others.findLast(({ changes }) => changes.some((one) => one.own !== null && ties.has(idOf(one)))) ??
        others.findLast((other) => hasChosen(other, change)) ??
        heir ??
        // What an earlier one has made may show itself by new content.
        this.entries.findLast((other) => other.undone === undefined && hasBuilt(other, change))
      // What it takes along he has moved himself.
      const own = hasTaken(one && deeds.get(one), change) ? undefined : change.own
      if (one) changed.set(one, [...(changed.get(one) ?? []), { ...change, own }])
    }
    for (const [one, list] of changed)
      one.changes = withFollowed(one.changes, isRenewal(one) ? list.map(asFollowed) : list)
  }
}

const asFollowed = (change: Change): Change => ({ ...change, own: null })

const ownerOf = ({ object, before, after }: Change): string | undefined => {
  const owner = (after ?? before)?.parent_id
  return owner === object.drawing.id ? undefined : owner
}
/** Or has taken it away, with what it showed then. */
const hasBuilt = ({ changes, idle }: Entry, change: Change): boolean => {
  const owner = ownerOf(change)
  return owner !== undefined && [...changes, ...idle].some((one) => ownerOf(one) === owner || idOf(one) === owner)
}

/** Whom an object names only before a change, or only after it: whoever has moved what stands on a pipe has changed its list. */
function tiesIn({ before, after }: Change): string[] {
  const [former, present] = [before, after].map((record) => new Set(textsIn(record)))
  return [...former, ...present].filter((name) => former.has(name) !== present.has(name))
}

/** Whether it is where a step takes whatever lies there. */
function hasTaken(deed: Deed | undefined, { before, after }: Change): boolean {
  const [from, to] = [lineIn(before), lineIn(after)]
  return from !== undefined && to !== undefined && !sameData(from, to) && deed?.has({ from, to }) === true
}

/** What each of several steps has done with something, when one after the other has taken along whatever lies there. */
function takenByAll(
  steps: readonly Entry[],
  deeds: ReadonlyMap<Entry, Deed | undefined>,
  change: Change,
): [Entry, Change][] {
  let record = lineIn(change.after) && change.before
  const parts = steps.flatMap((one): [Entry, Change][] => {
    const [before, after] = [record, record && deeds.get(one)?.of(change.object, record)]
    if (!after || isInPlace(before, after)) return []
    record = after
    return [[one, { ...change, before, after }]]
  })
  const last = parts.at(-1)?.[1]
  if (!last || parts.length < 2 || !isInPlace(record, change.after)) return []
  last.after = change.after
  return parts
}

function isInPlace(one: ObjectAttrs | undefined, other: ObjectAttrs | undefined): boolean {
  const [a, b] = [lineIn(one), lineIn(other)]
  return a !== undefined && b !== undefined && a.every((end, i) => samePoint(end, b[i], 1e-2))
}

/** Whoever moves only a dimension hasn't moved the walls. */
const hasChosen = ({ changes }: Entry, { object }: Change): boolean =>
  changes.some((one) => one.own !== null && one.action === 'update' && one.object.typeName === object.typeName)

function withFollowed(changes: readonly Change[], followed: readonly Change[]): Change[] {
  const more = new Set(followed.map(idOf))
  const own = new Map(changes.map((change) => [idOf(change), change]))
  return [
    ...changes.filter((change) => !more.has(idOf(change))),
    ...followed.map((change) => {
      const known = own.get(idOf(change))
      return known ? between(known, known.before, change.after) : change
    }),
  ]
}

const reversed = ({ action, object, before, after }: Change): Change => ({
  action: action === 'create' ? 'destroy' : action === 'destroy' ? 'create' : action,
  object,
  before: after,
  after: before,
})
const afterOf = ({ action, after }: Change): ObjectAttrs | undefined => (action === 'destroy' ? undefined : after)

/** What somebody has made, when what has become of it lies elsewhere. */
function elsewhere(object: DbObject, made: ObjectAttrs, from: ObjectAttrs | undefined, to: ObjectAttrs): ObjectAttrs {
  if (!from) return made
  const there = object.carriedOver(made, from, to)
  const [own, was, is, ends] = [made, from, to, there].map(lineIn)
  if (!own || !was || !is || !ends) return there
  const way = unit(sub(own[1], own[0]))
  const along = (a: Point, b: Point) => dot(sub(b, a), way)
  // Where it was cut since, that doesn't tell how long it is.
  const [start, end] = ends.map((point, i) =>
    Math.abs(along(own[i], was[i])) < 1 ? point : { ...point, ...sub(point, mul(way, along(was[i], is[i]))) },
  )
  return withLine(there, [start, end])
}

/** What a change makes of another record. */
function led(
  { action, object, before, after }: Change,
  from: ObjectAttrs | undefined,
  deed?: Deed,
): ObjectAttrs | undefined {
  if (action === 'destroy' || !after) return undefined
  if (action === 'create' || !before) return after
  const [was, is] = [lineIn(before), lineIn(after)]
  const isAlong =
    was && is
      ? deed?.has({ from: was, to: is })
      : deed instanceof WholeMove && deed.isTurn && hasGone(deed, object, before, after)
  return from && (isAlong && deed ? deed.of(object, from) : object.carriedOver(from, before, after))
}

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

/** What a step has done with the plan: whatever lies there without an earlier one has gone alike. */
type Deed = Pick<WholeMove, 'has' | 'of'>
function deedOf(entry: Entry): Deed | undefined {
  const ways = waysOf(entry)
  return Stretch.of(entry.commandName, ways) ?? moveBy(ways)
}

/** How it was moved, turned or mirrored as a whole. */
function moveBy(ways: readonly Way[]): WholeMove | undefined {
  const lines = ways.flatMap(({ object, from, to }) => {
    const [was, is] = [lineIn(from), lineIn(to)]
    return was && is ? [{ object, from: was, to: is }] : []
  })
  return WholeMove.mostly(lines, Math.ceil(lines.length / 2))
}

/** Without a step that turns or mirrors a plan, or with it again, what was done there later goes another way. */
function turnOf(entry: Entry, done: readonly Change[]): (change: Change) => Change {
  const isBack = entry.undone === undefined
  const ways = waysOf(entry).map((way) => (isBack ? way : { ...way, from: way.to, to: way.from }))
  const move = moveBy(ways)
  if (!move?.isTurn) return (change) => change
  const hasTurned = ({ object, from, to }: Way) => {
    const [was, is] = [lineIn(from), lineIn(to)]
    return was && is ? move.has({ from: was, to: is }) : !from || !to || hasGone(move, object, from, to)
  }
  const own = new Set(entry.changes.map(idOf))
  // What is new there has gone along.
  const along = waysOf({ changes: done }).filter(({ object }) => !own.has(object.selId))
  const turned = new Set([...ways, ...along].flatMap((way) => (hasTurned(way) ? way.object.selId : [])))
  const there = (object: DbObject, record: ObjectAttrs | null | undefined) => record && move.of(object, record)
  return (change) => {
    const { object, before, after, own } = change
    if (!turned.has(object.selId)) return change
    const [from, to] = [there(object, before), there(object, after)] as (ObjectAttrs | undefined)[]
    return { ...change, before: from, after: to, own: there(object, own) }
  }
}

function between(change: Change, before: ObjectAttrs | undefined, after: ObjectAttrs | undefined, deed?: Deed): Change {
  const { object, own } = change
  // Something new may stand elsewhere now, with that on which it was put.
  const made = change.action === 'create' ? change.after : undefined
  // What was only beside the step lies where that takes it along now.
  const isAlong = own === null && !hasTaken(deed, change) && hasTaken(deed, { ...change, before, after })
  const decided = isAlong
    ? after
    : own === null
      ? null
      : made && after
        ? elsewhere(object, own ?? made, made, after)
        : led(own ? { ...change, after: own } : change, before, deed)
  return {
    action: before ? (after ? 'update' : 'destroy') : 'create',
    object,
    before,
    after,
    own: decided === null || sameData(decided, after) ? (decided === null ? null : undefined) : decided,
  }
}
