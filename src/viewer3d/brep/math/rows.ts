/** Square matrices as lists of rows. */
export type Rows = number[][]

export const identity = (size: number): Rows =>
  Array.from({ length: size }, (_, r) => Array.from({ length: size }, (_, c) => (r === c ? 1 : 0)))

export const transposed = (a: Rows): Rows => a.map((_, c) => a.map((row) => row[c]))

export const product = (a: Rows, b: Rows): Rows =>
  a.map((row) => row.map((_, c) => row.reduce((sum, value, m) => sum + value * b[m][c], 0)))

export const scaled = (a: Rows, factor: number): Rows => a.map((row) => row.map((value) => value * factor))

export const sum = (a: Rows, b: Rows, factor = 1): Rows =>
  a.map((row, r) => row.map((value, c) => value + factor * b[r][c]))

export const image = (a: Rows, column: readonly number[]): number[] =>
  a.map((row) => row.reduce((total, value, c) => total + value * column[c], 0))

/** What is left without one row and one column. */
const minor = (a: Rows, row: number, column: number): Rows =>
  a.filter((_, r) => r !== row).map((values) => values.filter((_, c) => c !== column))

const cofactor = (a: Rows, row: number, column: number): number =>
  (row + column) % 2 ? -determinant(minor(a, row, column)) : determinant(minor(a, row, column))

export const determinant = (a: Rows): number =>
  a.length === 1 ? a[0][0] : a[0].reduce((total, value, c) => total + value * cofactor(a, 0, c), 0)

export const inverse = (a: Rows): Rows => {
  const factor = 1 / determinant(a)
  return a.map((row, r) => row.map((_, c) => cofactor(a, c, r) * factor))
}

/** The matrix times itself, `n` times in all; a negative power is that of the inverse. */
export function power(a: Rows, n: number): Rows {
  if (!Number.isInteger(n)) throw new RangeError(`A matrix has no power ${n}`)
  let result = identity(a.length)
  let base = n < 0 ? inverse(a) : a
  for (let left = Math.abs(n); left; left = Math.floor(left / 2)) {
    if (left % 2) result = product(result, base)
    base = product(base, base)
  }
  return result
}

const unit = (a: readonly number[]) => a.map((value) => value / Math.hypot(...a))
const dot = (a: readonly number[], b: readonly number[]) => a.reduce((total, value, i) => total + value * b[i], 0)

/** Makes the rows unit and square to each other, each to those before it. */
function squaredRows(a: Rows): Rows {
  const done: Rows = []
  for (const row of a) {
    const rest = done.reduce((left, other) => left.map((value, i) => value - other[i] * dot(row, other)), row)
    done.push(unit(rest))
  }
  return done
}

/** The nearest rotation or reflection: first the columns are put right, then the rows. */
export const orthogonal = (a: Rows): Rows => squaredRows(transposed(squaredRows(transposed(a))))
