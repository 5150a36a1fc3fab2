/*
 * Pins down the text that a measured value becomes, and that rows can change their unit repeatedly
 * without losing digits.
 */
import { expect, test } from 'vitest'
import { getMeasureValue, updateUnitAndAccuracy } from './values.ts'

// Without decimals the value is floored, so -2.5 gives -3, yet 9.9999999 gives 10 because 1e-6 is
// added first.
test.each<[unknown, string, number, string]>([
  [0, 'mm', 0, '0'],
  [undefined, 'mm', 2, '0.00'],
  ['12', 'mm', 2, '0.00'],
  [Number.NaN, 'mm', 1, '0.0'],
  [1234.5678, 'm', 3, '1.235'],
  [25.4, 'inch', 2, '1.00'],
  [25.4 ** 3, 'inch³', 3, '1.000'],
  [100, 'cm²', 1, '1.0'],
  [2.5e9, 'm³', 1, '2.5'],
  [-0.001, 'mm', 2, '0.00'],
  [90, '°', 1, '90.0'],
  [2.7, 'mm', 0, '2'],
  [-2.5, 'mm', 0, '-3'],
  [9.9999999, 'mm', 0, '10'],
])('%s in %s with %i decimals is %s', (value, unit, accuracy, text) => {
  expect(getMeasureValue(value, unit, accuracy)).toBe(text)
})

test('another unit starts from what was measured', () => {
  const row = (originValue: number, unit: string) => ({ name: '', value: '', unit, originValue })
  const rows = [row(2.5e6, 'mm²'), row(45, '°'), row(1234, '')]
  updateUnitAndAccuracy(rows, 'cm', 0)
  // The 25000 cm² shown by now is not used: the original 2.5e6 is divided by 1000².
  updateUnitAndAccuracy(rows, 'm', 2)
  expect(rows.map(({ value, unit }) => value + unit)).toEqual(['2.50m²', '45.00°', '1234.00'])
})
