import type { StepSource } from '../input/vocabulary.ts'

export interface StageHooks {
  isRunning(): boolean
  canMove(stage: number, source: StepSource): boolean
  start(stage: number, repeat: boolean): void
  stop(stage: number): void
  update(source: StepSource): void
  /** After the last step. */
  end(): void
}

/** The numbered steps of a jig. */
export class StageMachine {
  initial = 0
  max = Number.POSITIVE_INFINITY
  private stage = 0
  private jumps = 0

  constructor(private readonly hooks: StageHooks) {}

  get current(): number {
    return this.stage
  }
  set current(stage: number) {
    this.jumps++
    this.stage = stage
  }

  /** Ends the present step and starts the next, when the jig lets it. */
  next(source: StepSource): void {
    const { hooks, stage } = this
    if (!hooks.isRunning() || !hooks.canMove(stage, source)) return
    const { jumps } = this
    hooks.stop(stage)
    // The hook may have ended, paused or moved the jig itself.
    if (!hooks.isRunning() || jumps !== this.jumps) return
    this.stage = stage + 1
    if (this.stage >= this.max) hooks.end()
    else this.begin(source, false)
  }

  /** Starts a step anew or jumps to another one. */
  jump(stage: number): void {
    this.current = stage
    if (this.hooks.isRunning()) this.begin('manual', true)
  }

  private begin(source: StepSource, repeat: boolean): void {
    const { hooks, jumps } = this
    hooks.start(this.stage, repeat)
    if (hooks.isRunning() && jumps === this.jumps) hooks.update(source)
  }
}
