/*
 * Checks how frame text is read into rows and written back, and how rows come and go when their
 * signs change.
 */
import { expect, test } from 'vitest'
import { createGBDataItem, type GBDataItem, getGbText, itemsOf, parseToleranceText, setSymbol } from './frameText.ts'

// A lone sign is the head of a value but the tail of a datum, and both spellings of the font are
// read.
test.each([
  { cell: '{\\Fgdt;n}0.05{\\Fgdt;m}', expected: ['n', '0.05', 'm'] },
  { cell: '{\\Fgbgdt;n}0.05', expected: ['n', '0.05', ''] },
  { cell: '{\\Fgdt;n}', expected: ['n', '', ''] },
  { cell: 'A{\\Fgbgdt;m}', isDatum: true, expected: ['', 'A', 'm'] },
  { cell: '{\\Fgdt;m}', isDatum: true, expected: ['', '', 'm'] },
  { cell: undefined, expected: ['', '', ''] },
])('the cell $cell is read', ({ cell, isDatum, expected }) => {
  const { head, text, tail } = parseToleranceText(cell, isDatum)
  expect([head, text, tail]).toEqual(expected)
})

// In the first sample A, B and C fill the three datums and D lands in `rest`, so that cells
// without a field survive too. The samples use `\Fgdt`, the one spelling that `getGbText` writes.
test.each([
  '{\\Fgdt;j}%%v{\\Fgdt;n}0.1{\\Fgdt;m}%%vA%%vB{\\Fgdt;l}%%vC%%vD\n{\\Fgdt;u}%%v0.5',
  '0.7',
  '{\\Fgdt;j}%%v0.1%%v{\\Fgdt;n}0.2',
])('a frame keeps what it says: %s', (text) => {
  expect(getGbText(itemsOf(text))).toBe(text)
})

// `{\Fgdt;n}0.2` counts as a number because a digit follows the sign; A does not, and becomes the
// first datum.
test('numbers behind the first tolerance are a second one, letters are datums', () => {
  const [{ second, datums }] = itemsOf('{\\Fgdt;j}%%v0.1%%v{\\Fgdt;n}0.2{\\Fgdt;m}%%vA')
  expect([second, datums[0].datum]).toEqual([{ head: 'n', text: '0.2', tail: 'm' }, 'A'])
  expect(itemsOf('{\\Fgdt;j}%%v0.1%%vA')[0].second).toBeUndefined()
})

test('there is always one empty row at the end', () => {
  const filled = (symbol: string): GBDataItem => ({ ...createGBDataItem(), symbol, tolerance: '1' })
  const empty = createGBDataItem()
  expect(itemsOf('')).toEqual([empty])
  // A sign in the last row makes the next one.
  expect(setSymbol([empty], 'j', 0)).toEqual([{ ...empty, symbol: 'j' }, empty])
  // Clearing a sign takes the whole row away, including its tolerance.
  expect(setSymbol([filled('j'), filled('b'), empty], '', 1)).toEqual([filled('j'), empty])
  expect(setSymbol([filled('j'), empty], '', 0)).toEqual([empty])
  // The empty row is removed and then added again.
  expect(setSymbol([filled('j'), empty], '', 1)).toEqual([filled('j'), empty])
})

test('forms refer to no datum', () => {
  const [item] = itemsOf('{\\Fgdt;j}%%v0.1%%vA')
  expect(getGbText(setSymbol([item], 'c', 0))).toBe('{\\Fgdt;c}%%v0.1')
})
