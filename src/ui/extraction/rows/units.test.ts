/*
 * Checks sizes converted between millimetres and inches, together with what has to stay: angles,
 * empty deviations and sizes already in the wanted unit. Rows are compared whole, so a change in
 * another column fails too.
 */
import { expect, test } from 'vitest'
import { UnitsEnum } from '#common/numbers/linearUnits.ts'
import type { AllShowText } from './dimensionRow.ts'
import { type ExtractRow, textRow } from './row.ts'
import { inUnit, type SizeUnit } from './units.ts'

const [mm, inches] = [UnitsEnum.Millimeters, UnitsEnum.Inches]
const row = (...[measurement, upper, lower, upperLimit, lowerLimit]: string[]): ExtractRow => ({
  ...textRow('1', 'alignedDimension', ''),
  ...{ measurement, upper, lower, upperLimit, lowerLimit },
})
/**
 * Worked out, 25 mm would be 0.9843 inches, but the 0.98 given here wins. Its deviations are zero,
 * so the converted 2.54 mm, 0.1, is used and the upper limit becomes 0.98 + 0.1 = 1.08.
 */
const inBrackets = { dimensionTextValue: { alternate: 0.98, alternateUpper: 0, alternateLower: 0 } } as AllShowText

test.each<[string, UnitsEnum, SizeUnit, string[], string[], AllShowText?]>([
  ['millimetres', mm, 'inch', ['25.4', '0.254', '0', '25.654', '25.4'], ['1', '0.01', '0', '1.01', '1']],
  ['inches', inches, 'metric', ['2', '0.01', '-0.01', '2.01', '1.99'], ['50.8', '0.254', '-0.254', '51.054', '50.546']],
  ['an angle', mm, 'inch', ['30°', '0°', '0°', '30°', '30°'], ['30°', '0°', '0°', '30°', '30°']],
  ['a class without limits', mm, 'inch', ['25.4', '', '', '', ''], ['1', '', '', '', '']],
  ['its own unit', mm, 'metric', ['25.4', '0', '0', '25.4', '25.4'], ['25.4', '0', '0', '25.4', '25.4']],
  ['both', mm, 'inch', ['25', '2.54', '0', '27.54', '25'], ['0.98', '0.1', '0', '1.08', '0.98'], inBrackets],
])('a size in %s', (_, from, to, before, after, all) => {
  expect(inUnit(row(...before), from, to, all)).toEqual(row(...after))
})
