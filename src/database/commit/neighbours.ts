/*
 * Finds parametric objects that depend on their neighbours and may have been affected by work done
 * on both sides: by others, and by waiting batches or a step of the history. Objects meet when
 * their bounding boxes are found together or when their identifiers and references coincide. The
 * three exported searches that take others' work into account only collect objects or build
 * patches; changing the drawing is left to the caller.
 */
import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { Patch } from '#database/core/drawing/history.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { definitionOf, isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { type RefPath, readRefs } from '#database/core/references/refs.ts'
import type { Batch } from './batch.ts'
import type { Change } from './changes.ts'

const looksRound = (object: unknown): object is ParametricEntity =>
  isParametric(object) && object.dependsOnNeighbours === true
export const lookingRound = (changes: readonly Change[]): Set<ParametricEntity> =>
  new Set(changes.flatMap(({ object }) => (looksRound(object) ? object : [])))

function namedBy(object: ParametricEntity, record: ObjectAttrs | undefined): string[] {
  // The reference paths are a static list on the object's class, so they are reached through its
  // constructor; a class without one names nothing.
  const { refs = [] } = object.constructor as { refs?: readonly RefPath[] }
  return record ? refs.flatMap(({ path }) => readRefs(record, path)) : []
}

/**
 * Objects whose content follows their neighbours, when a colleague has worked beside steps that still wait here: neither
 * side has seen what the other one did.
 */
export function metNeighbours(theirs: readonly Change[], waiting: readonly Batch[]): Set<ParametricEntity> {
  const met = new Set<ParametricEntity>()
  const others = lookingRound(theirs)
  // The waiting batches are only gone through when the colleague's changes hold such an object, so
  // either side being empty ends the search below.
  const own = others.size ? lookingRound(waiting.flatMap(({ changes }) => changes)) : new Set<ParametricEntity>()
  if (!own.size) return met
  const areas = new AreaIndex<Indexed & { object: ParametricEntity }>()
  const named = new Map<string, ParametricEntity[]>()
  for (const object of own) {
    if (!object.isDestroyed()) areas.add({ object }, object.bbox())
    // Filed under its own identifier and each one it refers to. If A refers to W and B is W, the
    // entry for W holds both, and a colleague's object that names W meets both.
    for (const id of [object.selId, ...namedBy(object, object.attrs)]) named.set(id, [...(named.get(id) ?? []), object])
  }
  for (const other of others) {
    // A destroyed object is left out of the search by place, but can still be met through
    // identifiers.
    const near = other.isDestroyed() ? [] : areas.search(other.bbox()).map(({ object }) => object)
    for (const object of [
      ...near,
      ...[other.selId, ...namedBy(other, other.attrs)].flatMap((id) => named.get(id) ?? []),
    ])
      if (object !== other) met.add(object).add(other)
  }
  return met
}

/** What others have divided off something that a step of the history takes away. */
export function dividedByOthers(
  drawing: DbDrawing,
  patches: readonly Patch[],
  seenByOthers: ReadonlySet<string>,
): Patch[] {
  if (!seenByOthers.size) return []
  const left = patches.flatMap(({ action, payload }) => (action === 'destroy' ? [] : payload))
  const parts = patches.flatMap(({ action, payload }) => {
    // The object is looked up in the drawing as it stands, so this has to run before the step's
    // destroy patches are applied.
    const object = action === 'destroy' ? drawing.getObject(payload.id) : undefined
    return looksRound(object) && !object.isDestroyed() ? (object.dividedOff?.(payload, left) ?? []) : []
  })
  // Two destroyed objects may give the same part; the set keeps one patch for it.
  return [...new Set(parts)]
    .filter(({ selId }) => seenByOthers.has(selId))
    .flatMap((part) => [part, definitionOf(part) ?? []].flat())
    .map(({ typeName, attrs }) => ({ action: 'destroy', type: typeName, payload: attrs }))
}

/** Beside what a step of the history changes, objects to which others had come since: they may not fit it any more. */
export function neighboursOfOthers(
  drawing: DbDrawing,
  changes: readonly Change[],
  seenByOthers: ReadonlySet<string>,
): Set<DbObject> {
  const found = new Set<DbObject>()
  if (!seenByOthers.size) return found
  for (const { object, before, after } of changes) {
    if (!looksRound(object)) continue
    // Both records count: if a change moves a reference from 7 to 9, the objects 7 and 9 are both
    // looked up.
    const named = [before, after].flatMap((record) => namedBy(object, record)).map((id) => drawing.getObject(id))
    const near = object.isDestroyed() ? [] : drawing.searchEntities(object.bbox())
    const theirs = [...named, ...near].filter((other) => looksRound(other) && seenByOthers.has(other.selId))
    // The changed object joins the result only together with at least one neighbour that others
    // have seen.
    for (const one of theirs.length ? [object, ...theirs] : []) if (one) found.add(one)
  }
  return found
}
