/*
 * Feeds tables of literal texts through splitDimensionText and then analysisDimensionTextValue,
 * and compares the parts and numbers that come out. A few direct calls cover the helpers for
 * units, numbers and prefixes. The last test needs only bare rows with ids and a parterID, and
 * checks their order and numbering.
 */
import { expect, test } from 'vitest'
import {
  analysisDimensionTextValue,
  getNumberFromStr,
  getPrefix,
  readUnit,
  splitDimensionText,
  type TOLERANCE_TYPE,
} from './dimensionText.ts'
import { type ExtractRow, indexCalc, numbersOf, textRow } from './row.ts'

test('a text is parted into the size, its brackets and the size before machining', () => {
  const cases: [text: string, ...parts: (string | null)[]][] = [
    ['10(毛坯尺寸12)', '10', '毛坯尺寸12', '12'],
    ['10\n抛光尺寸12', '10抛光尺寸12', null, '12'],
    ['10（A）(B)', '10', 'A', null],
    ['毛坯10镀前12', '毛坯10镀前12', null, null],
  ]
  // Object.values follows the order in which splitDimensionText writes its properties, so
  // reordering them there breaks this comparison. The text is passed along as the message that
  // names a failing case.
  for (const [text, ...parts] of cases) expect(Object.values(splitDimensionText(text)), text).toEqual(parts)
})

test('sizes are read with their tolerances', () => {
  const cases: [text: string, basic: number, upper: number, lower: number, type: TOLERANCE_TYPE][] = [
    ['2-⌀10', 10, 0, 0, 'none'],
    ['R5', 5, 0, 0, 'none'],
    ['4x R5', 5, 0, 0, 'none'],
    ['30°', 30, 0, 0, 'none'],
    [`30°15'`, 30.25, 0, 0, 'none'],
    ['25[0.98]', 25, 0, 0, 'none'],
    ['25±0.1', 25, 0.1, -0.1, 'symmetrical'],
    ['∅25 +0.021/0', 25, 0.021, 0, 'deviation'],
    ['25 0/-0.1', 25, 0, -0.1, 'deviation'],
    ['25 +0.2/+0.1', 25, 0.2, 0.1, 'deviation'],
    ['25,5±0,1', 25.5, 0.1, -0.1, 'symmetrical'],
    ['25 -0.1', 25, 0, -0.1, 'deviation'],
    ['5 - 8', 6.5, 1.5, -1.5, 'limits'],
    ['25.05/24.95', 25, 0.05, -0.05, 'limits'],
    ['∅20H7/g6', 20, 0, 0, 'fit'],
    ['M8x1.25', 8, 0, 0, 'none'],
    ['3 1/2', 3.5, 0, 0, 'none'],
  ]
  for (const [text, ...expected] of cases) {
    const value = analysisDimensionTextValue(splitDimensionText(text))?.textValue
    expect([value?.primary, value?.primaryUpper, value?.primaryLower, value?.toleranceType], text).toEqual(expected)
  }
  expect(analysisDimensionTextValue(splitDimensionText('25[0.98]'))?.textValue.alternate).toBe(0.98)
  expect(analysisDimensionTextValue(splitDimensionText('20H7(+0.021/0)'))?.bracketsValue?.primaryUpper).toBe(0.021)
  expect(readUnit(undefined)).toMatchObject({ basic: 0, toleranceType: 'none' })
  expect(getNumberFromStr('10 + 0.1 -0.2')).toEqual(['10', '+0.1', '-0.2'])
  // A text without numbers gives undefined and not an empty list, so callers need a fallback.
  expect(getNumberFromStr('see A')).toBeUndefined()
  expect(['4x R5', '2x ⌀8', '4-R5', 'R5', '10'].map(getPrefix)).toEqual(['4x R', '2x ⌀', '4-R', 'R', ''])
})

test('frames follow their dimensions and share the number', () => {
  const row = (id: string, parterID = ''): ExtractRow => ({ ...textRow(id, '', ''), parterID })
  // G comes before its dimension B and must still end up behind it. H names a row that is not
  // there and keeps a place of its own. An index is the position of the owning row, hence 0, 2 and
  // 4.
  const rows = indexCalc([row('G', 'B'), row('A'), row('B'), row('F', 'A'), row('H', 'gone')])
  expect(rows.map(({ id, index }) => [id, index])).toEqual([
    ['A', 0],
    ['F', 0],
    ['B', 2],
    ['G', 2],
    ['H', 4],
  ])
  // The gaps in the indexes close here: rows with one index share a number, counted from 5.
  expect([...numbersOf(rows, 5).values()]).toEqual([5, 5, 6, 6, 7])
})
