/** More runs than this are found by looking at the whole list. */
const MOST_RUNS = 16
/** A call takes in no more than some ten thousand. */
const MOST_ARGUMENTS = 10_000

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

/**
 * Puts the last things of a list in their places among those before, which are in order already. Most often they belong
 * side by side, and the others needn't be fetched from memory.
 */
export function placeLast<T>(list: T[], count: number, orderOf: (item: T) => number): void {
  const first = list.length - count
  if (
    count <= 0 ||
    !list.slice(Math.max(0, first - 1)).some((item, i, all) => i && orderOf(all[i - 1]) > orderOf(item))
  )
    return
  const last = list.splice(first, count).sort((a, b) => orderOf(a) - orderOf(b))
  const runs: { at: number; items: T[] }[] = []
  for (const item of last) {
    const run = runs.at(-1)
    const order = orderOf(item)
    const at = beginOf(run?.at ?? 0, list.length, (i) => orderOf(list[i]) > order)
    if (run?.at === at) run.items.push(item)
    else runs.push({ at, items: [item] })
  }
  if (runs.length > MOST_RUNS || count > MOST_ARGUMENTS) {
    for (const item of last) list.push(item)
    list.sort((a, b) => orderOf(a) - orderOf(b))
  } else for (const { at, items } of runs.reverse()) list.splice(at, 0, ...items)
}

/** Where in a row those begin that pass a test, which all pass that come after one of them. */
export function beginOf(from: number, to: number, passes: (at: number) => boolean): number {
  let [low, high] = [from, to]
  while (low < high) {
    const middle = (low + high) >> 1
    if (passes(middle)) high = middle
    else low = middle + 1
  }
  return low
}
