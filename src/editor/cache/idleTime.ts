/** Milliseconds of work between two pauses where the browser doesn't say when it is idle. */
const FALLBACK_SLICE = 10

type Deadline = Pick<IdleDeadline, 'timeRemaining'>

function whenIdle(run: (deadline: Deadline) => void): void {
  if ('requestIdleCallback' in globalThis) {
    requestIdleCallback(run)
    return
  }
  setTimeout(() => {
    const end = performance.now() + FALLBACK_SLICE
    run({ timeRemaining: () => end - performance.now() })
  })
}

/** Runs over a long list while the page has nothing else to do. */
export function nonBlockEachAsync<T>(list: readonly T[], callback: (element: T, index: number) => void): Promise<void> {
  let next = 0
  return new Promise((resolve, reject) => {
    const slice = (deadline: Deadline) => {
      try {
        while (next < list.length && deadline.timeRemaining() > 0) callback(list[next], next++)
        if (next < list.length) whenIdle(slice)
        else resolve()
      } catch (error) {
        reject(error)
      }
    }
    whenIdle(slice)
  })
}
