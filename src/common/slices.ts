export interface SliceOptions {
  /** Milliseconds of work before the thread is given back. */
  budget?: number
  /** Slices double up to this: where showing what is done costs ever more, fewer pauses are better. */
  longest?: number
  /** Items between two looks at the clock. */
  step?: number
  signal?: Pick<AbortSignal, 'aborted'>
  /** Waits between two slices: the next frame, or the next turn where there are no frames. */
  pause?: () => Promise<void>
  onSlice?: (done: number) => void
}

/** Browsers let timers wait for four milliseconds when there are several in a row, and these tasks not at all. */
const { scheduler } = globalThis as { scheduler?: { postTask?(run: () => void): Promise<void> } }

export const nextTurn = (): Promise<void> =>
  scheduler?.postTask?.(() => undefined) ?? new Promise<void>((resolve) => setTimeout(resolve, 0))
export const nextFrame = (): Promise<void> =>
  typeof requestAnimationFrame === 'undefined'
    ? nextTurn()
    : new Promise((resolve) => requestAnimationFrame(() => resolve()))

/** Runs `work` over all items without holding up the page. False when it was stopped before the end. */
export async function inSlices<T>(
  items: Iterable<T>,
  work: (item: T) => void,
  { budget = 8, longest = budget, step = 50, signal, pause = nextFrame, onSlice }: SliceOptions = {},
): Promise<boolean> {
  let done = 0
  let length = budget
  let end = performance.now() + length
  for (const item of items) {
    if (done % step === 0 && performance.now() >= end) {
      onSlice?.(done)
      await pause()
      length = Math.min(2 * length, longest)
      end = performance.now() + length
    }
    if (signal?.aborted) return false
    work(item)
    done++
  }
  onSlice?.(done)
  return true
}

/** Work that says by its yields where it could be interrupted. */
export type Parts<T> = Generator<void, T>

/** After so many things, counted by the caller: each yield passes through everybody who is waiting for the end. */
export const isPause = (done: number): boolean => done % 32 === 0

/** Does all of it without a pause. */
export function toEnd<T>(work: Parts<T>): T {
  for (;;) {
    const part = work.next()
    if (part.done) return part.value
  }
}
