/*
 * Checks that lengths are written in five notations and read back, and that they convert between
 * units. The first table sends a value through the formatter of a format and its text through the
 * matching parser. The second feeds the parsers typed text, much of it malformed, where NaN is the
 * agreed answer.
 */
import { expect, test, vi } from 'vitest'
import {
  convertUnits,
  getDecimalToParser,
  getToDecimalParser,
  LinearUnitEnum,
  removeUnits,
  UnitsEnum,
} from './linearUnits.ts'

const { Scientific, Decimal, Engineering, Architecture, Fraction } = LinearUnitEnum

// Two signs differ on purpose: -0.001 gives "-0" in feet and inches, where the sign comes from the
// unrounded value, but "0.00" as a decimal.
test.each<[LinearUnitEnum, number, number, string]>([
  [Engineering, 18.5, 2, `1'-6.5"`],
  [Engineering, 12, 2, `1'-`],
  [Engineering, 10, 0, `10"`],
  [Engineering, 0, 2, '0'],
  [Engineering, -18, 2, `-1'-6"`],
  [Engineering, 23.999, 2, `1'-12"`],
  [Engineering, 18.505, 2, `1'-6.51"`],
  [Engineering, -0.001, 2, '-0'],
  [Architecture, 18.5, 4, `1'-6 1/2"`],
  [Architecture, 0.5, 1, `0 1/2"`],
  [Architecture, 12, 4, `1'-`],
  [Architecture, 23.99, 4, `1'-12"`],
  [Fraction, 2.5, 4, '2 1/2'],
  [Fraction, 0.75, 2, '3/4'],
  [Fraction, 2.99, 2, '3'],
  [Fraction, 2.4, 0, '2'],
  [Fraction, 2.5, 0, '3'],
  [Fraction, -1.25, 3, '-1 1/4'],
  [Decimal, 1.005, 2, '1.01'],
  [Decimal, -2.5, 0, '-3'],
  [Decimal, -0.001, 2, '0.00'],
  [Decimal, 500_000_000.125, 3, '500000000.125'],
  [Scientific, 1250, 2, '1.25E+03'],
  [Scientific, -0.09996, 2, '-1.00E-01'],
  [Scientific, 0, 1, '0.0E+00'],
])('format %i writes %d with precision %i as %s', (format, value, precision, text) => {
  expect(getDecimalToParser(format)(value, precision)).toBe(text)
  // Reading back may miss by what rounding took; at precision 0, 2.5 becomes "3", which is off by
  // exactly 0.5.
  expect(Math.abs(getToDecimalParser(format)(text) - value)).toBeLessThanOrEqual(0.5)
})

// `toBe` compares with Object.is, so an expected NaN matches a NaN result.
test.each<[LinearUnitEnum, string, number]>([
  [Fraction, '1 1/2', 1.5],
  [Fraction, ' -3/4 ', -0.75],
  [Fraction, '11/2', 5.5],
  [Fraction, '1/0', Number.NaN],
  [Fraction, '1.5', Number.NaN],
  [Fraction, '- 1', Number.NaN],
  [Architecture, `1'-6 1/2`, 18.5],
  [Architecture, `1'6`, 18],
  [Engineering, `1'-1/2"`, 12.5],
  [Engineering, '6.5', 6.5],
  [Engineering, `-1'-6`, -18],
  [Engineering, '0 1/2', 0.5],
  [Engineering, '1/2', Number.NaN],
  [Engineering, '11/2"', Number.NaN],
  [Engineering, '.5', Number.NaN],
  [Engineering, '0 1/0', Number.NaN],
  [Engineering, 'a6', Number.NaN],
  [Engineering, '', Number.NaN],
  [Decimal, '2*350+12', 712],
  [Decimal, '-12.5', -12.5],
  [Decimal, 'pi', Number.NaN],
  [Decimal, '1/0', Number.NaN],
  [Decimal, '12 mm', Number.NaN],
  [Scientific, '1.25E+03', 1250],
])('format %i reads %s as %d', (format, text, value) => expect(getToDecimalParser(format)(text)).toBe(value))

test('a length is expressed in another unit', () => {
  // The spy keeps the expected message out of the output and shows that valid units log nothing.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(convertUnits(1, UnitsEnum.Inches, UnitsEnum.Millimeters)).toBeCloseTo(25.4, 12)
  expect(convertUnits(3, UnitsEnum.Parsecs, UnitsEnum.LightYears)).toBeCloseTo(9.7847, 4)
  expect(log).not.toHaveBeenCalled()
  expect(convertUnits(5, UnitsEnum.Undefined, UnitsEnum.Meters)).toBe(5)
  expect(log).toHaveBeenCalledWith('Invalid unit', UnitsEnum.Undefined, UnitsEnum.Meters)
  log.mockRestore()
  expect(removeUnits('12.5mm')).toBe(12.5)
})
