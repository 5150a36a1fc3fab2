/** Milliseconds of work between two frames while little is on the screen. */
const SHORTEST_SLICE = 16
/** Nobody should wait longer than this for an answer to a key. */
const LONGEST_SLICE = 250
/** Items between two looks at the clock. */
const STEP = 50

/** A long list that is drawn in slices, one for each frame. */
export class RenderJob<T> {
  private done = 0

  constructor(
    private readonly items: readonly T[],
    private readonly draw: (item: T) => void,
    /** Puts what was drawn on the screen. */
    private readonly flush: () => void,
  ) {}

  get share(): number {
    return this.items.length ? this.done / this.items.length : 1
  }

  /**
   * Draws the next slice, and answers whether anything is left. Showing a frame costs more the more there is on it, so
   * slices grow with it: otherwise a large drawing would spend its loading time on half-finished pictures.
   */
  run(frameTime: number): boolean {
    const { items } = this
    const end = performance.now() + Math.min(LONGEST_SLICE, Math.max(SHORTEST_SLICE, 2 * frameTime))
    while (this.done < items.length) {
      this.draw(items[this.done++])
      if (this.done % STEP === 0 && performance.now() >= end) break
    }
    this.flush()
    return this.done < items.length
  }
}
