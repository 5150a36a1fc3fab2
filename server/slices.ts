/** Milliseconds for which requests that take longer work before others have their turn. */
const TURN = 15
const SHORT = 3

/** The process has one thread for everybody. */
class Thread {
  /** When somebody began with what takes longer, in this turn of the loop. */
  private since?: number
  private readonly waiting: (() => void)[] = []

  private begin(): number {
    setImmediate(() => {
      this.since = undefined
    })
    this.since = performance.now()
    return this.since
  }

  get isDue(): boolean {
    return performance.now() - (this.since ?? this.begin()) >= TURN
  }

  next(): Promise<void> {
    return new Promise((resolve) => {
      if (this.waiting.push(resolve) === 1) setImmediate(this.goOn)
    })
  }

  private readonly goOn = () => {
    this.begin()
    this.waiting.shift()?.()
    if (this.waiting.length) setImmediate(this.goOn)
  }
}

const thread = new Thread()

/**
 * Leaves the thread to others. Of those who work in slices one goes on at a time: what is short waits for one slice, and
 * not for everybody's.
 */
export const othersFirst = (): Promise<void> => thread.next()

/** To be awaited between small pieces of work: the same when it is due. */
export const pause = (): Promise<void> | undefined => (thread.isDue ? thread.next() : undefined)

/** Does all steps of something, and leaves the thread to others meanwhile. */
export async function stepByStep<T>(steps: Generator<unknown, T>): Promise<T> {
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    await pause()
  }
}

/** Does something for each of them in their order, in the same way. What is short after all waits for nobody. */
export async function inSlices<T>(list: Iterable<T>, work: (one: T) => void): Promise<void> {
  const start = performance.now()
  for (const one of list) {
    work(one)
    const rest = performance.now() - start > SHORT ? pause() : undefined
    if (rest) await rest
  }
}
