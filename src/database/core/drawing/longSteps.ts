import { nextTurn, type Parts, toEnd } from '#common/slices.ts'

/** Milliseconds of work before the page has its turn. */
const SLICE = 30
/** What is over so soon isn't interrupted: the picture would be drawn in between, which may take longer. */
const AT_ONCE = 50
/** What may lead to something that changes the drawing, or ends it. A pointer that moves and a wheel don't. */
const ENDING = ['pointerdown', 'keydown', 'beforeunload', 'pagehide']
/** The button that moves the view. */
const MIDDLE = 1

/**
 * Steps on thousands of objects are worked off a while at a time, and the page goes on answering the pointer. Nobody
 * sees one half done: whoever is about to change the drawing has the rest of it done first, or waits.
 */
export class LongSteps {
  /** Works on the present one for so long, and tells whether it is over. */
  private goOn?: (time: number) => boolean
  private isWorking = false
  private turns?: Promise<void>

  get isBusy(): boolean {
    return this.goOn !== undefined
  }

  run<T>(step: Parts<T>): Promise<T> {
    this.finish()
    // What a step causes belongs to it.
    if (this.isWorking) return new Promise((resolve) => resolve(toEnd(step)))
    return new Promise((resolve, reject) => {
      const goOn = (time: number): boolean => {
        const end = performance.now() + time
        this.isWorking = true
        try {
          for (let part = step.next(); ; part = step.next()) {
            if (part.done) resolve(part.value)
            else if (performance.now() < end) continue
            return part.done === true
          }
        } catch (error) {
          reject(error)
          return true
        } finally {
          this.isWorking = false
        }
      }
      if (goOn(AT_ONCE)) return
      this.goOn = goOn
      for (const event of ENDING) globalThis.addEventListener?.(event, this.hear, true)
      this.turns = this.takeTurns(goOn)
    })
  }

  private async takeTurns(goOn: (time: number) => boolean): Promise<void> {
    for (;;) {
      await nextTurn()
      if (this.goOn !== goOn) return
      if (goOn(SLICE)) this.end()
    }
  }

  private readonly hear = (event: Event): void => {
    if ((event as PointerEvent).button !== MIDDLE) this.finish()
  }

  private end(): void {
    this.goOn = undefined
    for (const event of ENDING) globalThis.removeEventListener?.(event, this.hear, true)
  }

  /** For those who are in no hurry: what comes from the server. */
  async whenOver(): Promise<void> {
    while (this.goOn) await this.turns
  }

  /** Does the rest of the present step now. */
  finish(): void {
    if (this.isWorking || !this.goOn) return
    this.goOn(Number.POSITIVE_INFINITY)
    this.end()
  }
}
