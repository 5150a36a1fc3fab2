/** Times of the page, read where the program itself can't notice it. */

export const now = (): number => performance.now()

export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]

/** Clocks of pages tick in tenths of a millisecond: the mean of the middle half sees finer, and no stray pause. */
export function middle(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b)
  const half = sorted.slice(sorted.length >> 2, Math.ceil(0.75 * sorted.length))
  return half.reduce((sum, value) => sum + value, 0) / half.length
}

/** Knows what every frame of the page costs. Has to be there before anybody asks for a frame. */
export class FrameClock {
  private readonly request = window.requestAnimationFrame.bind(window)
  private frame = -1
  private start = 0
  private scriptTime = 0

  constructor() {
    window.requestAnimationFrame = (callback) =>
      this.request((time) => {
        const start = now()
        if (time !== this.frame) {
          this.frame = time
          this.start = start
          this.scriptTime = 0
        }
        try {
          callback(time)
        } finally {
          this.scriptTime += now() - start
        }
      })
  }

  /** What a change costs until the page waits for the graphics processor: its event, and the frame that shows it. */
  async script(run: () => void): Promise<number> {
    const start = now()
    run()
    const before = now() - start
    // Asked for last, so it comes after whatever the program does in the frame.
    await new Promise((resolve) => this.request(resolve))
    return before + this.scriptTime
  }

  /** What a change costs until the graphics processor has drawn it. */
  async whole(gl: WebGL2RenderingContext, run?: () => void): Promise<number> {
    const start = now()
    run?.()
    const before = now() - start
    await new Promise((resolve) => this.request(resolve))
    gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4))
    return before + now() - this.start
  }
}
