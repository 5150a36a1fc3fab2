/** Milliseconds of work at a time: nobody should wait longer for an answer to a key. */
const SLICE = 50
/** Items that are drawn before their shapes go on, and between two looks at the clock. */
const STEP = 400

/** A long list that is drawn in slices. */
export class RenderJob<T> {
  readonly startedAt = performance.now()
  private done = 0

  constructor(
    private readonly items: readonly T[],
    private readonly draw: (item: T) => void,
    /** Puts what was drawn on the screen: so much is done now, and so much was before. */
    private readonly flush: (share: number, before: number) => void,
  ) {}

  get share(): number {
    return this.items.length ? this.done / this.items.length : 1
  }

  /** Milliseconds that the rest will take, if it is like what is done. */
  get rest(): number {
    return ((performance.now() - this.startedAt) * (1 - this.share)) / this.share
  }

  /** Draws the next slice, and answers whether anything is left. */
  run(): boolean {
    const { items } = this
    const end = performance.now() + SLICE
    do {
      const before = this.share
      const next = Math.min(this.done + STEP, items.length)
      while (this.done < next) this.draw(items[this.done++])
      this.flush(this.share, before)
    } while (this.done < items.length && performance.now() < end)
    return this.done < items.length
  }
}
