/*
 * Tests the number of cells that rows and columns share: the starting limits, then numbers within,
 * above and far above them, and a start from long tables.
 */
import { expect, test } from 'vitest'
import { countsOf, setTableLimit } from './tableLimits.ts'

test('rows and columns share what a table may have of cells', () => {
  // A table has at most 10,000.
  const counts = countsOf({ rows: 4, cols: 10 })
  // The root of 10,000 is 100, which is less than 10,000 / 10 columns = 1000.
  expect(counts.limits).toEqual({ rows: 100, cols: 100 })
  const cases = [
    ['rows', 100, { rows: 100, cols: 10, limits: { rows: 100, cols: 100 } }],
    ['rows', 250, { rows: 250, cols: 10, limits: { rows: 250, cols: 40 } }],
    ['rows', 10_000, { rows: 1000, cols: 10, limits: { rows: 1000, cols: 10 } }],
    ['cols', 3000, { rows: 4, cols: 2500, limits: { rows: 4, cols: 2500 } }],
    ['rows', undefined, { rows: 1, cols: 10, limits: { rows: 100, cols: 100 } }],
  ] as const
  // Each case starts from the same counts, which works because setTableLimit returns a new object.
  for (const [mode, wanted, expected] of cases) expect(setTableLimit(counts, mode, wanted)).toEqual(expected)
  // The last table may have been a long one.
  for (const last of [
    { rows: 5000, cols: 2 },
    { rows: 2, cols: 5000 },
  ]) {
    const { limits } = countsOf(last)
    expect(limits.rows * limits.cols).toBeLessThanOrEqual(10_000)
    expect(limits.rows >= last.rows && limits.cols >= last.cols).toBe(true)
  }
})
