/**
 * Where a function changes sign between `low` and `high`: Newton steps, and halving whenever one leaves the bracket.
 * `evaluate` gives value and slope; the value at `low` must have the sign of `rising ? -1 : 1`.
 */
export function rootBetween(
  evaluate: (x: number) => readonly [value: number, slope: number],
  low: number,
  high: number,
  rising: boolean,
  start = (low + high) / 2,
): number {
  let x = start
  let last = high - low
  for (let round = 0; round < 100; round++) {
    const [value, slope] = evaluate(x)
    if (value === 0) return x
    if (value < 0 === rising) low = x
    else high = x
    let next = x - value / slope
    // A step that doesn't halve the last one is too slow, as at a double root.
    if (!(next >= low && next <= high) || Math.abs(next - x) > last / 2) next = (low + high) / 2
    last = Math.abs(next - x)
    if (last <= 1e-15 * Math.max(Math.abs(x), 1)) return next
    x = next
  }
  return x
}

type Coefficients = ArrayLike<number>

export function polynomialAt(c: Coefficients, x: number): number {
  let value = 0
  for (let k = c.length - 1; k >= 0; k--) value = value * x + c[k]
  return value
}

function slopeOf(c: Coefficients): number[] {
  return Array.from({ length: c.length - 1 }, (_, k) => (k + 1) * c[k + 1])
}

/** Parameters between 0 and 1 where a polynomial (coefficients ascending) changes sign. */
export function signChanges(c: Coefficients): number[] {
  return c.length < 2 || staysAway(c, 0) ? [] : changesBetween(c, turnsOf(c))
}

/** Candidates for zeros between 0 and 1: where the polynomial changes sign, begins, turns and ends. */
export function zeroCandidates(c: Coefficients): number[] {
  const nodes = turnsOf(c)
  return [...changesBetween(c, nodes), ...nodes]
}

/** Whether the polynomial can't come within `tol` of zero between 0 and 1. */
export function staysAway(c: Coefficients, tol: number): boolean {
  let reach = tol
  for (let k = 1; k < c.length; k++) reach += Math.abs(c[k])
  return Math.abs(c[0]) > reach
}

const turnsOf = (c: Coefficients) => [0, ...signChanges(slopeOf(c)), 1]

function changesBetween(c: Coefficients, nodes: number[]): number[] {
  const slope = slopeOf(c)
  const evaluate = (x: number) => [polynomialAt(c, x), polynomialAt(slope, x)] as const
  const roots = []
  for (let i = 1; i < nodes.length; i++) {
    const [low, high] = [nodes[i - 1], nodes[i]]
    const [from, to] = [polynomialAt(c, low), polynomialAt(c, high)]
    if (from * to < 0) roots.push(rootBetween(evaluate, low, high, from < 0, low + ((high - low) * from) / (from - to)))
  }
  return roots
}
