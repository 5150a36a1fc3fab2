/** Milliseconds of work at a time: nobody should wait longer for an answer to a key. */
const SLICE = 25
/** Items between two looks at the clock. */
const STEP = 50

/** A long list that is drawn in slices. */
export class RenderJob<T> {
  readonly startedAt = performance.now()
  private done = 0

  constructor(
    private readonly items: readonly T[],
    private readonly draw: (item: T) => void,
    /** Puts what was drawn on the screen. */
    private readonly flush: (share: number) => void,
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
    while (this.done < items.length) {
      this.draw(items[this.done++])
      if (this.done % STEP === 0 && performance.now() >= end) break
    }
    this.flush(this.share)
    return this.done < items.length
  }
}
