/** Times of the page, read where the program itself can't notice it. */

export const now = (): number => performance.now()

export const median = (values: readonly number[]): number => [...values].sort((a, b) => a - b)[values.length >> 1]

/** A quick run only looks whether a row still can be measured. */
const isQuick = 'location' in globalThis && new URLSearchParams(location.search).has('quick')
const FEW = 2
/** How often something is repeated. */
export const repeats = (count: number): number => (isQuick ? Math.min(FEW, count) : count)

/** Knows what every frame of the page costs. Has to be there before anybody asks for a frame. */
export class FrameClock {
  private readonly request = window.requestAnimationFrame.bind(window)
  private frame = -1
  private start = 0
  private scriptTime = 0

  constructor() {
    window.requestAnimationFrame = (callback) =>
      this.request((time) => {
        if (time !== this.frame) {
          this.frame = time
          this.start = now()
          this.scriptTime = 0
        }
        const start = now()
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
