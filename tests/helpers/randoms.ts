export type Random = (low?: number, high?: number) => number

/** The same numbers in every run. */
export function randoms(seed: number): Random {
  return (low = 0, high = 1) => {
    seed = (seed * 16807) % 2147483647
    return low + (seed / 2147483647) * (high - low)
  }
}
