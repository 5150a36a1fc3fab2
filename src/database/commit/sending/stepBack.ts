import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { isParametric } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Batch } from './batch.ts'
import { broughtTo, decisionOf } from '../records/carryOver.ts'
import type { Change } from '../records/changes.ts'
import type { Decision } from '../records/decision.ts'
import type { Ledger } from '../records/ledger.ts'
import type { Naming } from '../records/naming.ts'

import { isInModel } from '../history/sameNames.ts'

/** A waiting step, as the person has decided it, while it is taken back. */
export interface StepBack {
  batch: Batch
  decisions: Decision[]
}

/** Of some changes those of entities in the model, of their parts, and of what parametric ones show. */
export function changesInModel(drawing: DbDrawing, changes: readonly Change[]): Set<Change> {
  const blocks = new Map<string, DbObject>()
  for (const { object } of changes) if (object.attrs.anonymous) blocks.set(object.selId, object)
  const found = new Set<Change>()
  const owners = new Set<string | undefined>()
  const add = (change: Change) => {
    const { object, before, after } = change
    found.add(change)
    owners.add(object.id).add(object.cid)
    if (!isParametric(object)) return
    for (const name of [before?.extractId, after?.extractId, object.attrs.extractId]) {
      const block = name && (blocks.get(name) ?? drawing.getObject(name))
      // A later step may have deleted it together with the object.
      if (!name || (block && block.attrs.anonymous === undefined)) continue
      owners.add(name)
      // What was made before the block got its identifier still goes by its former name.
      if (block?.hasCid) owners.add(block.cid)
    }
  }
  for (const change of changes) if (isInModel(drawing, change.object, change.after ?? change.before)) add(change)
  owners.delete(undefined)
  for (let known = -1; known < found.size; ) {
    known = found.size
    for (const change of changes) {
      const { object, before, after } = change
      if (!found.has(change) && (owners.has(object.selId) || owners.has((after ?? before)?.parent_id))) add(change)
    }
  }
  return found
}

/**
 * Takes back what steps on their way do in the model, so that others' work comes onto what they themselves have seen.
 * What is left of a step waits on. `changes` still have to be shown.
 */
export function stepBack(
  drawing: DbDrawing,
  ledger: Ledger,
  naming: Naming,
  batches: readonly Batch[],
): { steps: StepBack[]; changes: Change[] } {
  const taken = new Set<DbObject>()
  const entries = new Map<DbObject, { record?: ObjectAttrs; waiting: readonly Change[] } | undefined>()
  const steps = batches.map((batch): StepBack => {
    // An undo is worked out once more as a whole.
    const given = batch.turns === undefined ? changesInModel(drawing, batch.changes) : new Set(batch.changes)
    const list = batch.changes.filter((change) => given.has(change))
    const decisions = list.flatMap((change) => decisionOf(change, naming) ?? [])
    for (const change of list) {
      const { object } = change
      if (!taken.has(object)) entries.set(object, ledger.entryOf(object))
      taken.add(object)
      ledger.release(change)
    }
    batch.changes.splice(0, batch.changes.length, ...batch.changes.filter((change) => !given.has(change)))
    return { batch, decisions }
  })
  const changes = [...entries].flatMap(([object, entry]) => {
    const last = entry?.waiting.at(-1)
    const after = last?.after
    // It may have been given its name since.
    const record = last ? after && naming.final(object, after) : entry?.record
    return broughtTo(drawing, object, record) ?? []
  })
  return { steps, changes }
}
