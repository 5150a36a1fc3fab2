/*
 * Checks the sample labels of length and angle precisions, which precisions a format offers, and
 * how one that is not offered is replaced.
 */
import { expect, test } from 'vitest'
import { AngleUnitEnum } from '#common/numbers/angleUnits.ts'
import { LinearUnitEnum } from '#common/numbers/linearUnits.ts'
import { getAnglePrecisionOptions, getLinearPrecisionOptions, offeredPrecision } from './unitChoices.ts'

/**
 * Gives undefined for a precision that is not offered, so the comparison with a label fails.
 */
const labelOf = (options: { value: number; label: string }[], precision: number) =>
  options.find(({ value }) => value === precision)?.label

test('each precision shows how a number looks in the format', () => {
  // For fractions the precision counts halvings: 2 gives 1/4 and 8 gives 1/256.
  const lengths = [
    [LinearUnitEnum.Decimal, 2, '0.00'],
    [LinearUnitEnum.Scientific, 0, '0E+01'],
    [LinearUnitEnum.Fraction, 8, '0 1/256'],
    [LinearUnitEnum.Engineering, 1, `0'-0.0"`],
    [LinearUnitEnum.Architecture, 0, `0'-0"`],
    [LinearUnitEnum.Architecture, 2, `0'-0 1/4"`],
  ] as const
  for (const [unit, precision, label] of lengths)
    expect(labelOf(getLinearPrecisionOptions(unit), precision)).toBe(label)
  // In minutes and seconds the precision counts digits: 4 is two for minutes and two for seconds,
  // and 8 adds four decimals.
  const angles = [
    [AngleUnitEnum.Degree, 3, '0.000'],
    [AngleUnitEnum.Grad, 0, '0g'],
    [AngleUnitEnum.DMS, 0, '0d'],
    [AngleUnitEnum.DMS, 4, `0d00'00"`],
    [AngleUnitEnum.Survey, 2, `N 0d00' E`],
    [AngleUnitEnum.Survey, 8, `N 0d00'00.0000" E`],
  ] as const
  for (const [unit, precision, label] of angles) expect(labelOf(getAnglePrecisionOptions(unit), precision)).toBe(label)

  // Here 1 and 3 are missing, so they move up to 2 and 4, while 5 stays.
  const minutes = getAnglePrecisionOptions(AngleUnitEnum.DMS)
  expect(minutes.map(({ value }) => value)).toEqual([0, 2, 4, 5, 6, 7, 8])
  expect([1, 3, 5].map((precision) => offeredPrecision(minutes, precision))).toEqual([2, 4, 5])
  expect([getLinearPrecisionOptions(9), getAnglePrecisionOptions(9)]).toEqual([[], []])
})
