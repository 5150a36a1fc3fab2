import { isPause, type Parts } from '#common/slices.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { withoutAlikePoints } from '#database/core/objects/pulled.ts'
import { toWire } from '#database/wire/records.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import type { Change } from './changes.ts'
import type { Decision } from './decision.ts'
import { endsLeft, withEnds } from './joinedLines.ts'
import type { Entry, Ledger } from './ledger.ts'
import type { Naming } from './naming.ts'

/** Puts own changes that are on their way onto what others have stored first. */

/** How far a change moves its object, when the server gets no record of it. */
export function offsetOf({ matrix, offset }: Change): Point | undefined {
  if (!matrix) return offset
  const { before, after } = matrix
  return { x: after[4] - before[4], y: after[5] - before[5] }
}

/** A record of the object as it is after a move, whatever the object shows now. */
export function movedRecord<A extends ObjectAttrs>(object: DbObject<A>, record: A, offset: Point): A {
  const copy = object.drawing.createTempEntity(object.typeName, { ...record })
  copy.translateByTfMatrix(offset)
  return copy.attrs as A
}

/** How far an object has been moved as a whole between two records; nothing when it was changed otherwise, or stays. */
export function moveBetween({ drawing, typeName }: DbObject, from: ObjectAttrs, to: ObjectAttrs): Point | undefined {
  const [was, is] = [from, to].map((record) => drawing.createTempEntity(typeName, { ...record }).bbox())
  const by = { x: is.minX - was.minX, y: is.minY - was.minY }
  const isMove = distance(by, { x: is.maxX - was.maxX, y: is.maxY - was.maxY }) < 1e-3
  return isMove && Math.hypot(by.x, by.y) > 1e-3 ? by : undefined
}

/** What sits on an object and goes along when it is moved from one record to another, with its parts, and their records then. */
export function takenAlong(
  object: DbEntity,
  from: ObjectAttrs,
  to: ObjectAttrs,
  isMeant: (one: DbEntity) => boolean,
): [DbEntity, ObjectAttrs][] {
  const found = (object.getPassiveModels?.() ?? []).filter(isMeant)
  const by = found.length ? moveBetween(object, from, to) : undefined
  if (!by) return []
  return found.flatMap((one) => [one, ...one.childEntities()]).map((one) => [one, movedRecord(one, one.attrs, by)])
}

const places = ['position', 'x', 'y', 'cx', 'cy', 'x1', 'y1', 'x2', 'y2']

/** Two who know nothing of each other may have moved something alike: that is done once. Answers what is left to do from. */
export function withoutAlike(present: ObjectAttrs, from: ObjectAttrs, to: ObjectAttrs): ObjectAttrs {
  const ends = endsLeft(present, from, to)
  if (ends) return withEnds(from, ends)
  if (!places.every((key) => sameData(present[key], to[key]))) return from
  const placed = { ...from, ...Object.fromEntries(places.flatMap((key) => (key in to ? [[key, to[key]]] : []))) }
  return withoutAlikePoints(present, placed, to)
}

/**
 * The server has another record of an object whose changes wait, or none any more. They are made anew from it. Answers
 * the record after them.
 */
export function carryWaiting({ object, waiting }: Entry, record: ObjectAttrs | undefined): ObjectAttrs | undefined {
  let present = record
  for (const change of waiting) {
    const { action, before, after } = change
    if (action === 'create') {
      present = after
      continue
    }
    // The server leaves out changes of what somebody has deleted.
    if (!present && action === 'update') continue
    change.before = present
    if (action === 'destroy') present = undefined
    else {
      const offset = offsetOf(change)
      present = offset
        ? movedRecord(object, present as ObjectAttrs, offset)
        : carriedOnto(object, present as ObjectAttrs, before as ObjectAttrs, after as ObjectAttrs)
      change.after = present
    }
  }
  return present
}

const carriedOnto = (object: DbObject, present: ObjectAttrs, from: ObjectAttrs, to: ObjectAttrs): ObjectAttrs =>
  object.carriedOver(present, withoutAlike(present, from, to), to)

/** What was done to an object as it would be done again, under the names that the server has given since. */
export function decisionOf(change: Change, naming: Naming): Decision | undefined {
  const { action, object, before, after, offset, own } = change
  const named = (record: ObjectAttrs | undefined) => record && naming.final(object, record)
  const payload = named(action === 'destroy' ? before : after)
  if (!payload) return undefined
  const from = named(before)
  const parts = own && { from, to: named(own) }
  return { action, type: object.typeName, payload, from, offset, own: own === undefined ? own : parts, object }
}

/** By the waiting deletion of an owner, what else has to be deleted with it. */
export type Inside = Map<Change, Change[]>

/** What turns up in a block or on a sheet that is being deleted here goes with it, and comes back with it. */
export function goesWithOwner(ledger: Ledger, inside: Inside, object: DbObject, record: ObjectAttrs): boolean {
  const owner = ledger.find(record.parent_id)?.waiting.at(-1)
  if (owner?.action !== 'destroy') return false
  const change: Change = { action: 'destroy', object, before: record }
  object.drawing.dataStore.forget(object)
  object.isDestroyed(true)
  ledger.hold([change])
  const others = inside.get(owner)
  if (others) others.push(change)
  else inside.set(owner, [change])
  return true
}

/** A command may have marked an object as deleted and not committed it yet, so the mark doesn't tell. */
export const isHere = (drawing: DbDrawing, object: DbObject): boolean =>
  object === drawing || drawing.getObject(object.selId) === object

/** What brings an object to a record; nothing when it is there already or a command is at work on it. */
export function broughtTo(drawing: DbDrawing, object: DbObject, record: ObjectAttrs | undefined): Change | undefined {
  if (!record) return isHere(drawing, object) ? { action: 'destroy', object, before: object.originAttrs } : undefined
  if (!isHere(drawing, object)) return { action: 'create', object, after: record }
  if (object.isChanged) object.setOriginAttrs(record)
  else if (!sameData(record, object.originAttrs))
    return { action: 'update', object, before: object.originAttrs, after: record }
  return undefined
}

// ----- for a later page -----

/** What updates have changed, as it was before, by identifier; null where there was nothing. */
export type Origins = Record<string, ObjectAttrs>

/**
 * By identifier, of what passes have changed as well, the record as the person had left it; null where they alone
 * changed something.
 */
export type OwnParts = Record<string, ObjectAttrs | null>

export function* ownPartsOf(
  changes: readonly Pick<Change, 'object' | 'own'>[],
  naming: Naming,
): Parts<string | undefined> {
  const parts: string[] = []
  let done = 0
  for (const { object, own } of changes) {
    if (own !== undefined) parts.push(fieldOf(object.selId, own && toWire(naming.final(object, own))))
    if (isPause(++done)) yield
  }
  return recordOf(parts)
}
const fieldOf = (id: string, record: ObjectAttrs | null) => `${JSON.stringify(id)}:${JSON.stringify(record)}`
const recordOf = (fields: readonly string[]) => (fields.length ? `{${fields.join()}}` : undefined)

/** A later page puts the updates onto what others will have done by then. Records are never written into. */
export function* originsOf(changes: readonly Change[]): Parts<string | undefined> {
  const origins: string[] = []
  let done = 0
  for (const { action, object, before, after, offset } of changes) {
    if (isPause(++done)) yield
    if (action !== 'update' || !before || !after || offset || before === after || !object.id) continue
    const was: ObjectAttrs = {}
    for (const key in after) if (after[key] !== before[key]) was[key] = before[key] ?? null
    for (const key in before) if (after[key] === undefined) was[key] = before[key]
    origins.push(fieldOf(object.id, was))
  }
  return recordOf(origins)
}

/** The record from which an update was made. */
export function fromOrigin(record: ObjectAttrs, origins: Origins): ObjectAttrs | undefined {
  const was = origins[record.id ?? '']
  return was && Object.fromEntries(Object.entries({ ...record, ...was }).filter(([, value]) => value !== null))
}
