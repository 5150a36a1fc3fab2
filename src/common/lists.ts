/** More runs than this are found by looking at the whole list. */
const MOST_RUNS = 16

/**
 * Takes some things out of a long list in which each stands once. Most often they lie side by side, and the others
 * needn't be fetched from memory to see that they stay.
 */
export function takeOut<T>(list: T[], gone: ReadonlySet<T>): void {
  // What was found and still has to go.
  let [start, end] = [0, 0]
  let runs = 0
  for (const item of gone) {
    if (end < list.length && list[end] === item) {
      end++
      continue
    }
    list.splice(start, end - start)
    if (++runs > MOST_RUNS) {
      let kept = 0
      for (const one of list) if (!gone.has(one)) list[kept++] = one
      list.length = kept
      return
    }
    start = Math.max(0, list.indexOf(item))
    end = list[start] === item ? start + 1 : start
  }
  list.splice(start, end - start)
}
