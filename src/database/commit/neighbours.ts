import { AreaIndex, type Indexed } from '#database/core/drawing/areaIndex.ts'
import { isParametric, type ParametricEntity } from '#database/core/objects/parametric.ts'
import { type RefPath, readRefs } from '#database/core/references/refs.ts'
import type { Batch } from './batch.ts'
import type { Change } from './changes.ts'
import { isRenewal } from './renewals.ts'

const lookingRound = (changes: readonly Change[]): Set<ParametricEntity> =>
  new Set(changes.flatMap(({ object }) => (isParametric(object) && object.dependsOnNeighbours ? object : [])))

const namedBy = (object: ParametricEntity): string[] =>
  ((object.constructor as { refs?: readonly RefPath[] }).refs ?? []).flatMap(({ path }) => readRefs(object.attrs, path))

/**
 * Objects whose content follows their neighbours, when a colleague has worked beside steps that still wait here: neither
 * side has seen what the other one did.
 */
export function metNeighbours(theirs: readonly Change[], waiting: readonly Batch[]): Set<ParametricEntity> {
  const met = new Set<ParametricEntity>()
  const others = lookingRound(theirs)
  const own = others.size
    ? lookingRound(waiting.flatMap((batch) => (isRenewal(batch) ? [] : batch.changes)))
    : new Set<ParametricEntity>()
  if (!own.size) return met
  const areas = new AreaIndex<Indexed & { object: ParametricEntity }>()
  const named = new Map<string, ParametricEntity[]>()
  for (const object of own) {
    if (!object.isDestroyed()) areas.add({ object }, object.bbox())
    for (const id of [object.selId, ...namedBy(object)]) named.set(id, [...(named.get(id) ?? []), object])
  }
  for (const other of others) {
    const near = other.isDestroyed() ? [] : areas.search(other.bbox()).map(({ object }) => object)
    for (const object of [...near, ...[other.selId, ...namedBy(other)].flatMap((id) => named.get(id) ?? [])])
      if (object !== other) met.add(object).add(other)
  }
  return met
}
