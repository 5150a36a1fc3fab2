/** Milliseconds of work between two frames while little is on the screen. */
const SHORTEST_SLICE = 16
/** Nobody should wait longer than this for an answer to a key. */
const LONGEST_SLICE = 60
/** Items between two looks at the clock. */
const STEP = 50

/** A long list that is drawn in slices, one for each frame. */
export class RenderJob<T> {
  private done = 0
  /** When the last slice ended. */
  private paused?: number

  constructor(
    private readonly items: readonly T[],
    private readonly draw: (item: T) => void,
    /** Puts what was drawn on the screen. */
    private readonly flush: (share: number) => void,
  ) {}

  get share(): number {
    return this.items.length ? this.done / this.items.length : 1
  }

  /**
   * Draws the next slice, and answers whether anything is left. Showing a frame takes the longer the more there is on
   * it, so slices grow with that time: otherwise a large drawing would spend its loading time on half-finished pictures.
   */
  run(): boolean {
    const { items } = this
    const start = performance.now()
    const shown = start - (this.paused ?? start)
    const end = start + Math.min(LONGEST_SLICE, Math.max(SHORTEST_SLICE, 2 * shown))
    while (this.done < items.length) {
      this.draw(items[this.done++])
      if (this.done % STEP === 0 && performance.now() >= end) break
    }
    this.flush(this.share)
    this.paused = performance.now()
    return this.done < items.length
  }
}
