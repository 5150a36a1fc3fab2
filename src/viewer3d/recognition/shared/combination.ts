/** All subsets of k elements; those that end early in the list come first. */
export function* combination<T>(list: readonly T[], k = 2): Generator<T[]> {
  if (k === 0) yield []
  for (let last = k - 1; k > 0 && last < list.length; last++) {
    for (const others of combination(list.slice(0, last), k - 1)) yield [...others, list[last]]
  }
}
