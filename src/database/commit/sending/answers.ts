import { MATRIX_PATCH_CODE } from '#common/objectTypes.ts'
import type { BatchAnswer } from '#common/protocol/records.ts'
import { isPause, type Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { fromWire, readChange } from '#database/wire/records.ts'
import type { Batch } from './batch.ts'
import {
  broughtTo,
  carryWaiting,
  goesWithOwner,
  type Inside,
  isHere,
  movedRecord,
  offsetOf,
} from '../records/carryOver.ts'
import type { Change } from '../records/changes.ts'
import type { Ledger } from '../records/ledger.ts'
import type { Naming } from '../records/naming.ts'

/** What the answer to a batch changes here. Each operation gives the changes that still have to be shown. */
export class Answers {
  constructor(
    private readonly drawing: DbDrawing,
    private readonly ledger: Ledger,
    private readonly naming: Naming,
  ) {}

  /**
   * The server has the batch. Somebody may have changed its objects before it did, so what is shown can differ from
   * what is stored. `isOld` batches had been sent by an earlier page: what was loaded holds them already.
   */
  *accept(batch: Batch, { content, skipped: left }: BatchAnswer, isOld: boolean): Parts<Change[]> {
    const { ledger, naming } = this
    const isAsSent = !content.length && !left.length && !isOld && !naming.isBusy
    if (isAsSent && ledger.drop(batch.changes)) {
      batch.step.complete(batch.changes)
      return []
    }
    const stored = new Map<string, ObjectAttrs>()
    for (const item of content) {
      const { id, record } = item.type === MATRIX_PATCH_CODE ? {} : readChange(item)
      if (id && record) stored.set(id, record)
    }
    const skipped = new Set(left)
    const corrections: Change[] = []
    // Writing the records of a large step takes a while, and the history wants them as well.
    const finals = new Map<Change, ObjectAttrs>()
    let done = 0
    for (const change of batch.changes) {
      if (isPause(++done)) yield
      const { action, object, before, after } = change
      const { id } = object
      const offset = offsetOf(change)
      const sent = offset || action === 'destroy' ? undefined : naming.final(object, after as ObjectAttrs)
      if (sent) finals.set(change, sent)
      const known = ledger.recordOf(object)
      let record: ObjectAttrs | undefined
      if (isOld) record = known
      else if (action === 'destroy' || skipped.has(id ?? '')) record = undefined
      else if (sent) record = stored.has(id ?? '') ? fromWire(stored.get(id ?? '') as ObjectAttrs) : sent
      else if (known)
        record = known === before ? after : movedRecord(object, known, offset as NonNullable<typeof offset>)
      ledger.confirm(object, record)
      // Others were given their identifiers after the record was captured.
      if (sent && sent !== after) object.rewriteRecords(naming.resolve)
      if (!ledger.release(change) || object === this.drawing) continue
      const isAsShown = record && sameData(record, sent ?? after) && isHere(this.drawing, object)
      const correction = isAsShown ? undefined : broughtTo(this.drawing, object, record)
      if (correction) corrections.push(correction)
    }
    yield* this.complete(batch, finals)
    return corrections
  }

  /** The history keeps records that hold good after the objects that they name are gone. */
  private *complete({ changes, step }: Batch, finals: ReadonlyMap<Change, ObjectAttrs>): Parts<void> {
    const { naming } = this
    const named = (change: Change): Change => {
      const { object, before, after, own } = change
      return {
        ...change,
        before: before && naming.final(object, before),
        own: own && naming.final(object, own),
        after: finals.get(change) ?? (after && naming.final(object, after)),
      }
    }
    if (!naming.isBusy) {
      step.complete(changes)
      return
    }
    const finished: Change[] = []
    let done = 0
    for (const change of changes) {
      finished.push(named(change))
      if (isPause(++done)) yield
    }
    step.complete(finished)
  }

  /** Changes that don't happen after all. What they leave in an owner that goes is for `inside`. */
  withdraw(given: readonly Change[], inside: Inside): Change[] {
    const { drawing, ledger } = this
    // All first: an owner that stays after all takes nothing with it.
    const released = given.map((change) => {
      const { object } = change
      const entry = ledger.entryOf(object)
      return { object, entry, isLast: ledger.release(change) }
    })
    return released.flatMap(({ object, entry, isLast }) => {
      const record = isLast || !entry ? entry?.record : carryWaiting(entry, entry.record)
      if (record && goesWithOwner(ledger, inside, object, record)) return []
      return broughtTo(drawing, object, record) ?? []
    })
  }

  /** A step that builds on changes which the server doesn't take by themselves makes them as well. */
  handOn(given: readonly Change[], heir: Change[]): void {
    const { ledger } = this
    const own = new Map(heir.map((change) => [change.object, change]))
    const others: Change[] = []
    for (const change of given) {
      const { action, object, before } = change
      const later = ledger.entryOf(object) && own.get(object)
      if (!later || offsetOf(later)) {
        others.push(change)
        continue
      }
      ledger.release(change)
      if (action !== 'create') later.before = before
      else if (later.action === 'destroy') {
        ledger.release(later)
        heir.splice(heir.indexOf(later), 1)
      } else Object.assign(later, { action, before: undefined })
    }
    heir.unshift(...others)
  }

  /**
   * Takes refused batches back; `staying` are the others that wait. What comes back in an owner that these delete is for
   * `inside`.
   */
  takeBack(taken: readonly Batch[], staying: readonly Batch[], inside: Inside): Change[] {
    const { ledger } = this
    const confirmed = new Map<DbObject, ObjectAttrs | undefined>()
    for (const { changes } of [...taken].reverse())
      for (const change of [...changes].reverse()) {
        const { object } = change
        if (!confirmed.has(object)) confirmed.set(object, ledger.recordOf(object))
        ledger.release(change)
      }
    // A step that stays may have changed an object before a refused one did.
    for (const { changes } of staying)
      for (const { object, after, action } of changes)
        if (confirmed.has(object))
          confirmed.set(object, action === 'destroy' || !after ? undefined : this.naming.final(object, after))
    return [...confirmed].flatMap(([object, after]): Change[] => {
      if (after && goesWithOwner(ledger, inside, object, after)) return []
      const isKnown = isHere(this.drawing, object)
      if (after) return [{ action: isKnown ? 'update' : 'create', object, before: object.attrs, after }]
      return isKnown ? [{ action: 'destroy', object, before: object.attrs }] : []
    })
  }
}

/** The refused batch, and the later ones that build on it: they change its objects or name those that it made. */
export function dependents(refused: Batch, batches: readonly Batch[]): Batch[] {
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
  for (const batch of batches) {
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

const identifiers = /\d+:[0-9a-f]{32}:\d+|\bc\d+\b/g

function names(record: ObjectAttrs, ids: ReadonlySet<string>): boolean {
  return (JSON.stringify(record).match(identifiers) ?? []).some((id) => ids.has(id))
}
