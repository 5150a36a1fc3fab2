/*
 * Checks which general tolerance a size gets and how the deviations, limits and specification are
 * written from it. Rows that must stay untouched are compared by identity.
 */
import { expect, test } from 'vitest'
import { textRow } from './row.ts'
import { builtInTolerances, type ToleranceRow, withTolerance } from './tolerances.ts'

const angle = (left: number, right: number, tolerance: number): ToleranceRow => ({
  kind: 'angle',
  left,
  right,
  tolerance,
})
const decimals: ToleranceRow = { kind: 'decimals', left: 2, right: 0, tolerance: 0.05 }
const medium = builtInTolerances[1].rows

test('sizes without deviations of their own take the general tolerance', () => {
  // At 30 two bands of the medium class meet, 6 to 30 and 30 to 120; the first that fits wins,
  // hence 0.2, and 30.5 gets 0.3. For angles the end is outside, so 20° finds nothing in 10 to 20.
  const cases: [measurement: string, rows: ToleranceRow[], ...expected: string[]][] = [
    ['30', medium, '0.2', '-0.2', '30.2', '29.8', 'x±0.2'],
    ['30.5', medium, '0.3', '-0.3', '30.8', '30.2', 'x±0.3'],
    ['5000', medium, '0', '0', '', '', 'x'],
    ['12.25', [decimals], '0.05', '-0.05', '12.30', '12.20', 'x±0.05'],
    ['10°', [angle(10, 20, 0.5)], '0.5°', '-0.5°', '10.5°', '9.5°', 'x±0.5°'],
    ['20°', [angle(10, 20, 0.5)], '0', '0', '', '', 'x'],
    ['200°', [angle(0, -1, 1)], '1°', '-1°', '201.0°', '199.0°', 'x±1°'],
  ]
  for (const [measurement, rows, ...expected] of cases) {
    // Both deviations have to be "0" here, since the empty ones of `textRow` would leave the row
    // as it is.
    const row = withTolerance({ ...textRow('1', '', 'x'), measurement, upper: '0', lower: '0' }, rows)
    const { upper, lower, upperLimit, lowerLimit, specification } = row
    expect([upper, lower, upperLimit, lowerLimit, specification], measurement).toEqual(expected)
  }
  const own = { ...textRow('1', '', 'x'), measurement: '30', upper: '0.1', lower: '0' }
  expect(withTolerance(own, medium)).toBe(own)
  // The deviations of a class such as H7 are unknown, and not zero.
  const fit = { ...textRow('1', '', 'x'), measurement: '30' }
  expect(withTolerance(fit, medium)).toBe(fit)
})
