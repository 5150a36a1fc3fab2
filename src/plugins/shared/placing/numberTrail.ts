export interface Numbered {
  /** The numbers of what a step has placed first, and of what comes behind it. */
  first: string
  next: string
  /** False once the step was taken back. */
  stands(): boolean
}

/** The steps of a command that numbers what it places: whoever takes one back gets its number again. */
export class NumberTrail<T extends Numbered = Numbered> {
  private readonly steps: T[] = []
  /** How many of them stood when the number was last told. */
  private counted = 0

  private count(): number {
    return this.steps.findLastIndex((step) => step.stands()) + 1
  }
  add(step: T): void {
    // What was taken back before can't come again.
    this.steps.length = this.count()
    this.counted = this.steps.push(step)
  }
  /** The number to go on with, and its step, when some were taken back or came again since the last time. */
  afterUndo(): { number: string; step: T } | undefined {
    const count = this.count()
    if (count === this.counted) return undefined
    const isBack = count < this.counted
    this.counted = count
    const step = this.steps[isBack ? count : count - 1]
    return { number: isBack ? step.first : step.next, step }
  }
}

/** A step that was numbered, kept with the values of its panel. */
export interface Counted {
  drawing?: string
  system: string
  first: string
  next: string
}
const KEPT = 50
export const withCounted = (known: readonly Counted[] = [], step: Counted): Counted[] => [
  ...known.slice(1 - KEPT),
  step,
]

/** The number with which a command begins: those of steps that were taken back since it was left come again. */
export function numberAgain(
  next: string,
  { drawing, system }: Pick<Counted, 'drawing' | 'system'>,
  known: readonly Counted[] = [],
  isThere: (number: string) => boolean,
): string {
  const own = known.filter((step) => step.drawing === drawing && step.system === system)
  // A number that somebody has typed since follows none of them.
  const steps = own.slice(0, own.findLastIndex((step) => step.next === next) + 1)
  return steps[steps.findLastIndex(({ first }) => isThere(first)) + 1]?.first ?? next
}
