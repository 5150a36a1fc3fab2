/*
 * Draws repeatable random values from one seeded generator. Since all draws of a dice advance the
 * same state, an added or removed draw changes everything that comes after it. Subclasses supply
 * `length`, from which `offset` makes its steps.
 */
import type { Point } from '#geometry/base/types.ts'

function randomOf(start: number): () => number {
  let state = start >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let t = state
    t = Math.imul(t ^ (t >>> 15), t | 1)
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61)
    // The shift makes the number unsigned, so the result is at least 0 and below 1, and `pick`
    // stays inside its list.
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}

/** Chance that comes out the same for the same number. */
export abstract class BaseDice {
  private readonly random: () => number
  constructor(seed: number) {
    this.random = randomOf(seed)
  }

  chance = (share: number): boolean => this.random() < share
  /**
   * Both ends can come up: between 2 and 4, a draw of 0.99 gives 2 + floor(2.97) = 4.
   */
  between = (low: number, high: number): number => low + Math.floor(this.random() * (high - low + 1))
  pick = <T>(list: readonly T[]): T => list[Math.floor(this.random() * list.length)]
  /** The heavier, the more often. */
  weigh<T>(list: readonly (readonly [T, number])[]): T {
    // With weights 1 and 3 a draw of 0.5 starts at 2; the first leaves 1, the second -2, so the
    // second is taken.
    let left = this.random() * list.reduce((sum, [, weight]) => sum + weight, 0)
    for (const [one, weight] of list) {
      left -= weight
      if (left < 0) return one
    }
    // Reached when nothing went below zero, as with weights that are all 0.
    return list[0][0]
  }

  abstract length(): number
  /** Mostly along one of the axes. */
  offset(): Point {
    // Both lengths are drawn even if one goes unused. Four of the five entries below lie on an
    // axis.
    const [x, y] = [this.length(), this.length()]
    return this.pick([
      { x, y: 0 },
      { x, y: 0 },
      { x: 0, y },
      { x: 0, y },
      { x, y },
    ])
  }
}
