import { expect, test } from 'vitest'
import { LinearUnitEnum, UnitsEnum } from './linearUnits.ts'
import { angleForm, areaForm, lengthForm, plainForm, radianForm, readTransparency, wholeForm } from './numberForms.ts'

test.each([
  { form: radianForm, value: (45.9 * Math.PI) / 180, shown: '45', typed: '90', read: Math.PI / 2 },
  { form: radianForm, value: (-45.9 * Math.PI) / 180, shown: '-45', typed: '45°', read: Math.PI / 4 },
  // Stored as 29.999999999999996°.
  { form: radianForm, value: Math.PI / 6, shown: '30', typed: 'abc', read: undefined },
  { form: lengthForm(), value: 3300, shown: '3300', typed: '2*50', read: 100 },
  { form: lengthForm({ linearPrecision: 3 }), value: 0.5004, shown: '0.5', typed: 'abc', read: undefined },
  { form: lengthForm({ linearUnits: LinearUnitEnum.Architecture }), value: 30, shown: `2'-6"`, typed: `1'`, read: 12 },
  { form: angleForm({ angleBase: 90 }), value: 120, shown: '30', typed: '10', read: 100 },
  { form: plainForm, value: 0.1 + 0.2, shown: '0.3', typed: '', read: undefined },
  { form: wholeForm, value: 3, shown: '3', typed: '2.5', read: undefined },
])('$value is shown as $shown; "$typed" is read as $read', ({ form, value, shown, typed, read }) => {
  expect(form.format(value)).toBe(shown)
  expect(form.parse(typed)).toEqual(read === undefined ? undefined : expect.closeTo(read, 12))
})

test('areas of metric drawings are told in square metres, unless they are tiny', () => {
  const shown = ({ area, ...variables }: { area: number; insertUnits?: number }) => areaForm(variables).format(area)
  const { Meters, Inches, Undefined } = UnitsEnum
  expect(shown({ area: 510_000 })).toBe('0.51 m²')
  expect(shown({ area: 200 })).toBe('200 mm²')
  expect(shown({ area: 12, insertUnits: Meters })).toBe('12 m²')
  expect(shown({ area: 144, insertUnits: Inches })).toBe('144 in²')
  expect(shown({ area: 144, insertUnits: Undefined })).toBe('144')
})

test('a transparency is a share, or that of the layer or the block', () => {
  const words = { byLayer: 'По слою', byBlock: 'По блоку' }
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
