import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { JOINT } from '../../../shared/joints/nearby.ts'

/** A net of pipes as the water sees it. */
export interface Net<P> {
  endsOf(pipe: P): readonly [Point, Point]
  /** The pipes that end at a place. */
  at(point: Point): readonly P[]
  /** How many sprinklers hang there. */
  sprinklersAt(point: Point): number
}

/** A pipe, and the joint to which it leads. */
interface Reached<P> {
  pipe: P
  joint: Point
  from?: P
}

/** Shorter ones are left over from drawing, and lead nowhere. */
const SHORTEST = 1

/**
 * How many sprinklers each pipe feeds when the water comes in through one of them: what lies behind it. The first feeds
 * all. Nothing when pipes form a ring, in which no way is the first.
 */
export function sprinklersBehind<P>(first: P, { endsOf, at, sprinklersAt }: Net<P>): Map<P, number> | undefined {
  const ways: Reached<P>[] = endsOf(first).map((joint) => ({ pipe: first, joint }))
  const known = new Set([first])
  // It grows while it is walked through.
  for (const { pipe, joint } of ways)
    for (const next of at(joint)) {
      if (next === pipe) continue
      const [start, end] = endsOf(next)
      if (Math.hypot(end.x - start.x, end.y - start.y) <= SHORTEST) continue
      if (known.has(next)) return undefined
      known.add(next)
      ways.push({ pipe: next, joint: samePoint(start, joint, JOINT) ? end : start, from: pipe })
    }
  const counts = new Map<P, number>()
  for (const { pipe, joint, from } of ways.toReversed()) {
    const own = (counts.get(pipe) ?? 0) + sprinklersAt(joint)
    counts.set(pipe, own)
    if (from !== undefined) counts.set(from, (counts.get(from) ?? 0) + own)
  }
  return counts
}
