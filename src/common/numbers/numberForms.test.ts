/*
 * Checks the forms through which fields and lists show numbers and read what is typed. Each row
 * pairs a value and its text with an unrelated typed text and its reading, so both directions are
 * covered at once. Areas and transparencies follow with their own tables.
 */
import { expect, test } from 'vitest'
import { AngleUnitEnum } from './angleUnits.ts'
import { LinearUnitEnum, UnitsEnum } from './linearUnits.ts'
import { angleForm, areaForm, lengthForm, plainForm, radianForm, readTransparency, wholeForm } from './numberForms.ts'

// Radians are cut to whole degrees, not rounded, so 45.9° shows as 45 and -45.9° as -45. With an
// angle base of 90, 120 is shown as 30 and a typed 10 is read as 100.
test.each([
  { form: radianForm, value: (45.9 * Math.PI) / 180, shown: '45', typed: '90', read: Math.PI / 2 },
  { form: radianForm, value: (-45.9 * Math.PI) / 180, shown: '-45', typed: '45°', read: Math.PI / 4 },
  // Stored as 29.999999999999996°.
  { form: radianForm, value: Math.PI / 6, shown: '30', typed: 'abc', read: undefined },
  { form: lengthForm(), value: 3300, shown: '3300', typed: '2*50', read: 100 },
  { form: lengthForm({ linearPrecision: 3 }), value: 0.5004, shown: '0.5', typed: 'abc', read: undefined },
  { form: lengthForm({ linearUnits: LinearUnitEnum.Architecture }), value: 30, shown: `2'-6"`, typed: `1'`, read: 12 },
  // Plain numbers are read everywhere, with a point or a comma.
  {
    form: lengthForm({ linearUnits: LinearUnitEnum.Fraction }),
    value: 45.5,
    shown: '45 1/2',
    typed: '45.5',
    read: 45.5,
  },
  { form: angleForm({ angleUnits: AngleUnitEnum.DMS }), value: 45, shown: `45d0'`, typed: '45', read: 45 },
  { form: angleForm({ angleUnits: AngleUnitEnum.Survey }), value: 90, shown: `N 0d0' E`, typed: '22,5', read: 22.5 },
  { form: angleForm({ angleBase: 90 }), value: 120, shown: '30', typed: '10', read: 100 },
  { form: plainForm, value: 0.1 + 0.2, shown: '0.3', typed: '', read: undefined },
  { form: wholeForm, value: 3, shown: '3', typed: '2.5', read: undefined },
])('$value is shown as $shown; "$typed" is read as $read', ({ form, value, shown, typed, read }) => {
  expect(form.format(value)).toBe(shown)
  // Readings in radians need a tolerance, but undefined has to match exactly.
  expect(form.parse(typed)).toEqual(read === undefined ? undefined : expect.closeTo(read, 12))
})

// Without variables the unit is millimetres. Undefined has no sign and so no unit, and
// Architecture counts in square inches whatever the drawing's unit.
test.each([
  { variables: {}, area: 15_400_000, shown: '15400000', unit: 'mm²' },
  { variables: { insertUnits: UnitsEnum.Meters }, area: 12.345, shown: '12.35', unit: 'm²' },
  { variables: { insertUnits: UnitsEnum.Undefined }, area: 144, shown: '144', unit: undefined },
  { variables: { linearUnits: LinearUnitEnum.Architecture }, area: 144, shown: '144', unit: 'in²' },
])('an area of $shown is told in $unit, the square of the unit of the drawing', ({ variables, area, shown, unit }) => {
  const form = areaForm(variables)
  expect([form.format(area), form.unit]).toEqual([shown, unit])
  // What comes back is the rounded text, 12.35, and not the original 12.345.
  expect(form.parse(shown)).toBe(Number(shown))
})

test('a transparency is a share, or that of the layer or the block', () => {
  const words = { byLayer: 'По слою', byBlock: 'По блоку' }
  // The page's own words and the English names both count, in upper or lower case. 91 and -1 lie
  // outside 0 to 90, and "x" is no number.
  expect(['50 %', '0', '91', '-1', 'по слою', 'ByBlock', 'x'].map((text) => readTransparency(text, words))).toEqual([
    50,
    0,
    undefined,
    undefined,
    'ByLayer',
    'ByBlock',
    undefined,
  ])
})
