/*
 * Finds which objects that follow their neighbours have met between others' changes and own
 * waiting batches. Own ones are entered by area and by the ids they have or name, then each of the
 * others' is looked up in both ways. The caller has the resulting set checked for renewal.
 */
import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { type RefPath, readRefs } from '#database/core/references/refs.ts'
import type { Batch } from './batch.ts'
import type { Change } from '../records/changes.ts'

const looksRound = (object: unknown): object is ParametricEntity =>
  isParametric(object) && object.dependsOnNeighbours === true
export const lookingRound = (changes: readonly Change[]): Set<ParametricEntity> =>
  new Set(changes.flatMap(({ object }) => (looksRound(object) ? object : [])))

/**
 * A class without refs, or a missing record, names nothing.
 */
function namedBy(object: ParametricEntity, record: ObjectAttrs | undefined): string[] {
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
  const own = others.size ? lookingRound(waiting.flatMap(({ changes }) => changes)) : new Set<ParametricEntity>()
  if (!own.size) return met
  const areas = new AreaIndex<Indexed & { object: ParametricEntity }>()
  const named = new Map<string, ParametricEntity[]>()
  for (const object of own) {
    // A destroyed object has no area to search, but is still found by its ids.
    if (!object.isDestroyed()) areas.add({ object }, object.bbox())
    for (const id of [object.selId, ...namedBy(object, object.attrs)]) named.set(id, [...(named.get(id) ?? []), object])
  }
  // Both sides of a pair are added. Two objects that name the same third one meet too, however far
  // apart; an object changed on both sides doesn't meet itself.
  for (const other of others) {
    const near = other.isDestroyed() ? [] : areas.search(other.bbox()).map(({ object }) => object)
    for (const object of [
      ...near,
      ...[other.selId, ...namedBy(other, other.attrs)].flatMap((id) => named.get(id) ?? []),
    ])
      if (object !== other) met.add(object).add(other)
  }
  return met
}
