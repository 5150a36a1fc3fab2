/** Frames without work after which the loop only looks in now and then. */
const RESTLESS_FRAMES = 60
const IDLE_INTERVAL = 100

/**
 * Runs once in every display frame while something happens. An idle page should let the machine sleep, so after a
 * second without changes the loop looks for work ten times a second, until somebody wakes it.
 */
export class FrameLoop {
  private frame?: number
  private timer?: ReturnType<typeof setTimeout>
  private idle = 0
  private ended = false

  /** `tick` answers whether there was anything to do. */
  constructor(private readonly tick: () => boolean) {
    this.wake()
  }

  wake(): void {
    this.idle = 0
    if (this.ended || this.frame !== undefined) return
    clearTimeout(this.timer)
    this.timer = undefined
    this.frame = requestAnimationFrame(() => {
      this.frame = undefined
      this.run()
    })
  }

  private run(): void {
    if (this.ended) return
    const idle = this.tick() ? 0 : this.idle + 1
    // The work itself may have woken or ended the loop.
    if (this.ended) return
    if (idle < RESTLESS_FRAMES) this.wake()
    else if (this.frame === undefined) this.timer = setTimeout(() => this.run(), IDLE_INTERVAL)
    this.idle = idle
  }

  stop(): void {
    this.ended = true
    if (this.frame !== undefined) cancelAnimationFrame(this.frame)
    clearTimeout(this.timer)
  }
}
