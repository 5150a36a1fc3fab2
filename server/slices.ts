/** Milliseconds for which a request works before others have their turn. */
const TURN = 15
/** Looking at the clock costs something as well. */
const STEP = 32

/** Whoever works in slices and waits for the next one. The process has one thread, and so one row. */
const waiting: (() => void)[] = []

function goOn(): void {
  waiting.shift()?.()
  if (waiting.length) setImmediate(goOn)
}

/** Leaves the process time for others. One of those who wait goes on at a time: what is short waits for one slice only. */
export const othersFirst = (): Promise<void> =>
  new Promise((resolve) => {
    if (waiting.push(resolve) === 1) setImmediate(goOn)
  })

/** To be awaited between small pieces of work: leaves the process time for others when it is due. */
export function pauses(): () => Promise<void> | undefined {
  let since = performance.now()
  const pause = async () => {
    await othersFirst()
    since = performance.now()
  }
  return () => (performance.now() - since < TURN ? undefined : pause())
}

/** Does all steps of something, and leaves the process time for others. */
export async function stepByStep<T>(steps: Generator<unknown, T>): Promise<T> {
  const pause = pauses()
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    await pause()
  }
}

/** Does something for each of them in their order, and leaves the process time for others. */
export async function inSlices<T>(list: Iterable<T>, work: (one: T) => void): Promise<void> {
  const pause = pauses()
  let count = 0
  for (const one of list) {
    work(one)
    if (++count % STEP === 0) await pause()
  }
}
