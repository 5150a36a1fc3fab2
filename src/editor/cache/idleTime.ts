import { nextTurn } from '#common/slices.ts'

/** Milliseconds of work after which events get their turn, also while the browser is idle for longer. */
const SLICE = 6
/** Milliseconds between two looks whether the user still works. */
const LOOK_INTERVAL = 250

type Deadline = Pick<IdleDeadline, 'timeRemaining'>

/** A page that is busy for so many milliseconds goes on nevertheless. */
export const whenIdle = (timeout?: number) =>
  new Promise<Deadline>((resolve) => {
    if ('requestIdleCallback' in globalThis) requestIdleCallback(resolve, { timeout })
    else setTimeout(() => resolve({ timeRemaining: () => SLICE }))
  })

/** Runs over a long list while the page has nothing else to do, and the user isn't busy. */
export async function nonBlockEachAsync<T>(
  list: readonly T[],
  callback: (element: T, index: number) => void,
  isBusy = () => false,
): Promise<void> {
  let next = 0
  while (next < list.length) {
    while (isBusy()) await new Promise((resolve) => setTimeout(resolve, LOOK_INTERVAL))
    const idle = await whenIdle()
    while (next < list.length && idle.timeRemaining() > 0 && !isBusy()) {
      const end = performance.now() + Math.min(SLICE, idle.timeRemaining())
      while (next < list.length && performance.now() < end) callback(list[next], next++)
      await nextTurn()
    }
  }
}
