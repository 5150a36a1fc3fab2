/**
 * Adds up vectors, each multiplied by the number before it if there is one. Nothing for a single term, or for more
 * vectors than `limit`.
 */
export function linearForm<T>(
  terms: readonly (number | T)[],
  limit: number,
  coordinatesOf: (term: T) => number[],
): number[] | undefined {
  if (terms.length < 2 || terms.length > limit) return undefined
  let factor = 1
  let total: number[] | undefined
  for (const term of terms) {
    if (typeof term === 'number') {
      factor = term
      continue
    }
    const scaled = coordinatesOf(term).map((value) => value * factor)
    total = total?.map((value, i) => value + scaled[i]) ?? scaled
    factor = 1
  }
  return total
}
