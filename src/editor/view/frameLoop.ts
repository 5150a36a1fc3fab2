import { nextTurn } from '#common/slices.ts'

/** Looks without finding work after which they become rare. */
const RESTLESS_LOOKS = 60
const RESTLESS_INTERVAL = 16
const IDLE_INTERVAL = 100

/**
 * Runs in the next display frame when somebody wakes it, and in every one while there is more to do. Asking for a frame
 * takes the browser longer than most of what is done in it, so otherwise a timer looks for what nobody announced: for a
 * second as often as there are frames, then ten times a second, and the machine can sleep.
 */
export class FrameLoop {
  private frame?: number
  private timer: ReturnType<typeof setTimeout>
  /** The turn of the browser in which the loop goes on. */
  private turn?: Promise<void>
  private idle = 0
  /** There was a frame since the last look. */
  private hasRun = false
  private ended = false

  /** `tick` answers whether there is something to do in the next frame, or as soon as the browser had its turn. */
  constructor(private readonly tick: () => boolean | 'now') {
    this.timer = setTimeout(this.look, RESTLESS_INTERVAL)
    this.wake()
  }

  wake(): void {
    if (this.ended || this.frame !== undefined) return
    if (this.idle >= RESTLESS_LOOKS) {
      clearTimeout(this.timer)
      this.timer = setTimeout(this.look, RESTLESS_INTERVAL)
    }
    this.idle = 0
    this.frame = requestAnimationFrame(this.run)
  }

  private readonly run = () => {
    this.frame = undefined
    this.hasRun = true
    this.turn = undefined
    const next = this.tick()
    if (next === 'now') this.goOn()
    else if (next) this.wake()
  }

  private goOn(): void {
    if (this.ended) return
    const turn = nextTurn()
    this.turn = turn
    void turn.then(() => {
      if (this.turn === turn) this.run()
    })
  }

  private readonly look = () => {
    if (this.frame === undefined && this.turn === undefined && !this.hasRun) {
      this.idle++
      this.run()
    }
    this.hasRun = false
    // The work itself may have ended the loop.
    if (this.ended) return
    this.timer = setTimeout(this.look, this.idle < RESTLESS_LOOKS ? RESTLESS_INTERVAL : IDLE_INTERVAL)
  }

  stop(): void {
    this.ended = true
    if (this.frame !== undefined) cancelAnimationFrame(this.frame)
    clearTimeout(this.timer)
    this.turn = undefined
  }
}
