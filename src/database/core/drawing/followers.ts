import type { Parts } from '#common/slices.ts'
import type { PendingChanges } from './drawingTypes.ts'

/**
 * What follows a change, in this order: what goes along with something that was moved (ducts that their fittings hold
 * together, doors in their wall), lines that meet, what stands on them, rooms and the like, dimensions and labels.
 */
const phases = ['runs', 'joints', 'hosted', 'areas', 'notes'] as const
export type FollowPhase = (typeof phases)[number]

/** One that may have much to do says by its yields where the page can have its turn. */
export type Follower = (changes: PendingChanges) => void | Parts<void>

/**
 * Passes that run before every commit, so that what depends on the changed objects changes with them. Each finds
 * everything of the phases before it settled, writes only what is its own, and looks only near the changes.
 */
export class Followers implements Iterable<Follower> {
  private readonly passes = new Map(phases.map((phase) => [phase, new Set<Follower>()]))

  add(follow: Follower, phase: FollowPhase): void {
    this.passes.get(phase)?.add(follow)
  }
  get isEmpty(): boolean {
    return [...this.passes.values()].every((pass) => !pass.size)
  }

  /** What is entered meanwhile takes part, unless its phase is over. */
  *[Symbol.iterator](): Iterator<Follower> {
    for (const pass of this.passes.values()) yield* pass
  }
}
