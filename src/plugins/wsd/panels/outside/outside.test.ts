/*
 * Tests the rules behind the panels for wells, extinguishers and hydrants as plain functions,
 * without rendering a dialog. They cover which symbol or model is chosen, how wrong numbers are
 * replaced, how sizes follow a model, and which rows a type of well dimension shows.
 */
import { expect, test } from 'vitest'
import { defaultParams } from '#common/program/paramFields.ts'
import { changeBox, needChange, setModelType } from './extinguisherRules.ts'
import { changeCabinet, firstWell } from './layoutRules.ts'
import { wellDimensionFields } from './wellFields.ts'

test('wells begin with the symbol chosen last, else with a round manhole, or the twelfth', () => {
  // None has a description, so the search by name finds nothing and the place decides: index 11
  // holds id '12'.
  const symbols = Array.from({ length: 12 }, (_, i) => ({ id: `${i + 1}` }))
  expect(firstWell(symbols, '3')).toBe('3')
  for (const known of [undefined, 'gone']) expect(firstWell(symbols, known)).toBe('12')
  // Eleven symbols remain, so index 11 is empty.
  expect(firstWell(symbols.slice(1))).toBeUndefined()
  expect(firstWell([...symbols, { id: '13', description: '圆形检查井' }])).toBe('13')
})

test('an extinguisher is of a model of its kind', () => {
  expect(setModelType({ type: '2', model: 'MF/ABC4' }).model).toBe('MFT/ABC20')
  expect(setModelType({ type: '2', model: 'MFT/ABC50' }).model).toBe('MFT/ABC50')
  // An unknown kind counts as the first kind of hand extinguishers, and a missing model as one
  // that does not belong.
  expect(setModelType({ type: 'unknown' }).model).toBe('MF/ABC1')
})

test('numbers of an extinguisher that are none become the default, one at a time, and are not sent', () => {
  const typed = { protectiveRadius: '10', scale: '2', boxWidth: '300', boxLength: '400' }
  const { shown, record } = needChange(typed)
  expect(shown).toEqual(typed)
  // The texts become numbers, and the radius of 10 metres becomes 10 × 100 = 1000.
  expect(record).toEqual({ protectiveRadius: 1000, scale: 2, boxWidth: 300, boxLength: 400 })
  // '1o' ends in a letter, so it is no number. Only the first wrong field is replaced per call, in
  // the order of extinguisherNumbers, so three wrong ones need three calls.
  const wrong = { ...typed, protectiveRadius: '1o', scale: '', boxWidth: '0' }
  const first = needChange(wrong)
  expect(first).toEqual({ shown: { ...wrong, protectiveRadius: 10 } })
  const second = needChange(first.shown)
  expect(second).toEqual({ shown: { ...wrong, protectiveRadius: 10, scale: 1 } })
  expect(needChange(second.shown).shown.boxWidth).toBe(300)
})

test('boxes and cabinets have the size of their model, or none', () => {
  expect(changeBox({ boxModel: 'XMQK2-3' })).toEqual({ boxModel: 'XMQK2-3', boxWidth: 200, boxLength: 660 })
  // The typed text stays a text here; needChange converts it later.
  expect(changeBox({ boxWidth: '210' })).toEqual({ boxWidth: '210', boxModel: '' })
  expect(changeCabinet({ size: '650×200' })).toEqual({ size: '650×200', width: 650, height: 200 })
  expect(changeCabinet({ height: 210 })).toEqual({ height: 210, size: '' })
})

test('a dimension of a well asks for the texts that it shows', () => {
  const params = defaultParams(wellDimensionFields)
  const asked = (type: number) =>
    wellDimensionFields
      .filter(({ field, when }) => when?.({ ...params, type: type as 0 }) && field !== 'type')
      .map(({ field }) => field)
  expect([0, 1, 2, 3, 4].map((type) => asked(type).sort())).toEqual([
    ['bottomElevation', 'topElevation'],
    ['bottomElevation', 'serialNumber', 'topElevation'],
    ['bottomElevation'],
    ['serialNumber'],
    ['bottomElevation', 'serialNumber'],
  ])
})
