/** The items in groups: whatever is reached from neighbour to neighbour belongs together. */
export function connected<T>(items: readonly T[], neighboursOf: (item: T) => Iterable<T>): T[][] {
  const seen = new Set<T>()
  return items.flatMap((first) => {
    if (seen.has(first)) return []
    const group = new Set([first])
    // It grows while it is gone through.
    for (const item of group) for (const next of neighboursOf(item)) group.add(next)
    for (const item of group) seen.add(item)
    return [[...group]]
  })
}
