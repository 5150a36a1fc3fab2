import type { DbObject } from '#database/core/objects/object.ts'
import { cross, dot, sub, unit } from '#geometry/base/vec.ts'
import type { Change } from './changes.ts'
import type { Decision } from './decide.ts'
import type { Ends } from './joinedSince.ts'
import { lineIn } from './lineEnds.ts'
import { nameOf } from './replay.ts'

/**
 * Passes divide lines and join them again, so what somebody has changed may have gone, and another one lies in its place.
 */

const NEAR = 1

/** How much of their way two lines have in common. */
function shared([a, b]: Ends, other: Ends): number {
  const way = unit(sub(b, a))
  if (other.some((point) => Math.abs(cross(way, sub(point, a))) > NEAR)) return 0
  const [from, to] = other.map((point) => dot(way, sub(point, a))).sort((one, two) => one - two)
  return Math.min(dot(way, sub(b, a)), to) - Math.max(0, from)
}

/** By name, what lies where the lines were that have gone with these changes. */
export function successorsIn(changes: readonly Change[]): Map<string, DbObject> {
  const there = changes.flatMap(({ object, after }) => {
    const ends = lineIn(after)
    return ends ? [{ object, ends }] : []
  })
  const found = new Map<string, DbObject>()
  for (const { action, object, before } of there.length ? changes : []) {
    const ends = action === 'destroy' ? lineIn(before) : undefined
    if (!ends) continue
    const [best] = there
      .filter((one) => one.object.typeName === object.typeName)
      .map((one) => ({ object: one.object, length: shared(ends, one.ends) }))
      .sort((a, b) => b.length - a.length)
    if (best && best.length > NEAR) found.set(object.selId, best.object)
  }
  return found
}

function renamed<T>(value: T, successors: ReadonlyMap<string, DbObject>): T {
  if (typeof value === 'string') return (successors.get(value)?.selId ?? value) as T
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map((one) => renamed(one, successors)) as T
  return Object.fromEntries(Object.entries(value).map(([key, one]) => [key, renamed(one, successors)])) as T
}

/** What was decided about lines that have gone holds for those in their place. */
export function decidedOf(step: readonly Decision[], successors: ReadonlyMap<string, DbObject>): readonly Decision[] {
  if (!successors.size) return step
  const known = new Set(step.flatMap((one) => (one.own === null ? [] : (nameOf(one) ?? []))))
  return step.flatMap((one): Decision[] => {
    const successor = one.action === 'create' ? undefined : successors.get(nameOf(one) ?? '')
    // It was decided about by itself.
    if (successor && (one.own === null || known.has(successor.selId))) return []
    const { payload, from, own, object } = one
    return [
      {
        ...one,
        payload: renamed(payload, successors),
        from: renamed(from, successors),
        own: renamed(own, successors),
        object: successor ?? object,
      },
    ]
  })
}
