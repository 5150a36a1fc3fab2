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
