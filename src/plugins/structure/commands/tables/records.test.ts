/*
 * Checks how column records are put in order, numbered and gathered into the columns of the table.
 * `column` makes a record with a square section, the lowest floor and zero values, so that each
 * test states only what matters to it. `mergeBar` answers new records, while `mergeColumnByDiff`
 * writes the numbers into those it is given, so the tests look for tags in different places.
 */
import { describe, expect, test } from 'vitest'
import { NumberOrderEnum, NumberStartEnum } from '../../names.ts'
import { defineColumnSetting, type MergeRule } from '../../settings/defaults.ts'
import {
  type ColumnInfo,
  elevationSetByNumberStartClass,
  getColumnInfoBySort,
  mergeBar,
  mergeColumnByDiff,
  mergeColumnSortInfoByDiff,
  sortColumnInfoByNumberOrder,
  tableColumns,
} from './records.ts'

const column = (x: number, y: number, more: Partial<ColumnInfo> = {}): ColumnInfo => ({
  elevation: '0.000~3.600',
  center: { x, y },
  sectionSize: { width: 600, height: 600 },
  ...{ barB: '0', barH: '0', filletBar: '0', SC_hoop: '0', ARC: '0', hoop: '0' },
  ...more,
})
const tags = (records: readonly ColumnInfo[]) => records.map(({ tag }) => tag)
const settingFor = (mergeRule: MergeRule, benchmarkMerge = {}) => ({
  ...defineColumnSetting,
  GBCS: { ...defineColumnSetting.GBCS, mergeRule, benchmarkMerge },
})

test('floors are counted from below, or from above', () => {
  // One floor comes twice and the list is out of order, so both the sorting and the dropping of
  // repeats are tested.
  const records = ['3.600~7.200', '0.000~3.600', '7.200~10.800', '0.000~3.600'].map((elevation) =>
    column(0, 0, { elevation }),
  )
  const rising = ['0.000~3.600', '3.600~7.200', '7.200~10.800']
  expect(elevationSetByNumberStartClass(records, NumberStartEnum.BOTTOM)).toEqual(rising)
  expect(elevationSetByNumberStartClass(records, NumberStartEnum.TOP)).toEqual(rising.toReversed())
})

test.each([
  ['LEFTRIGHT_AND_DOWNUP', 'abcd'],
  ['RIGHTLEFT_AND_UPDOWN', 'dcba'],
  ['DOWNUP_AND_LEFTRIGHT', 'acbd'],
  ['UPDOWN_AND_RIGHTLEFT', 'dbca'],
] as const)('columns that stand a little off their row belong to it: %s', (order, expected) => {
  // Centres in a row are 100 apart across it, less than half a section, 300. The keys are
  // scrambled so that the order of input can't pass for a result.
  const places = { d: [6100, 5900], b: [6000, 100], c: [100, 6000], a: [0, 0] }
  const records = Object.entries(places).map(([tag, [x, y]]) => column(x, y, { tag }))
  expect(tags(sortColumnInfoByNumberOrder(records, NumberOrderEnum[order])).join('')).toBe(expected)
})

describe('numbers', () => {
  test('go with the place on all floors', () => {
    const upper = { elevation: '3.600~7.200' }
    const records = [column(0, 0, upper), column(9000, 0), column(5000, 0, upper), column(0, 0)]
    const merged = mergeBar(records, settingFor('direct'))
    // The lower floor is numbered first, with 0 and 9000; 5000 stands only on the upper one and so
    // comes after them.
    expect(merged.map(({ center, tag }) => `${center.x} ${tag}`)).toEqual(['0 KZ1', '0 KZ1', '9000 KZ2', '5000 KZ3'])
  })

  test('are shared by neighbours in the list that need the same', () => {
    const needs = [
      ['10', '5'],
      ['10', '9'],
      ['20', '5'],
      ['20', '9'],
    ]
    const records = needs.map(([barB, barH], i) => column(i, 0, { barB, barH }))
    mergeColumnByDiff(records, { barB: { diff: 0, ul: 0 }, barH: { diff: 0, ul: 0 } })
    // Groups of barB end at positions 1 and 3, those of barH at 2 and 3. Cuts behind 1 and 2 leave
    // the runs 0 to 1, 2, and 3.
    expect(tags(records)).toEqual(['KZ1', 'KZ1', 'KZ2', 'KZ3'])
  })

  test('go on with the next section, and bounds hold within each', () => {
    const round = { sectionSize: { radius: 300 } }
    const records = [100, 150, 200, 250, 500].map((barB, i) => column(i, 0, { barB: String(barB) }))
    const merged = mergeBar([column(9, 0, round), ...records], settingFor('benchmark', { barB: '200,400' }))
    // The round column takes KZ1 and the count goes on from there. A value equal to a bound stays
    // below it: 100, 150 and 200 share KZ2, 250 falls under 400, and 500 lies beyond both bounds.
    expect(tags(merged)).toEqual(['KZ1', 'KZ2', 'KZ2', 'KZ2', 'KZ3', 'KZ4'])
  })

  test('by difference end a group at its greatest step and at its greatest width', () => {
    const sorted = getColumnInfoBySort([100, 140, 180, 220].map((barB) => column(0, 0, { barB: String(barB) })))
    const { barB = [] } = mergeColumnSortInfoByDiff(sorted, { barB: { diff: 50, ul: 100 } })
    // Each step is 40, within 50, but 220 is 120 above the first value, more than the 100 allowed.
    expect(barB.map((group) => group.map(([value]) => value))).toEqual([[100, 140, 180], [220]])
  })
})

test('a column of the table is strong enough for each that has its number', () => {
  const [shown, ...others] = tableColumns([
    column(0, 0, { tag: 'KZ1', barB: '900', hoop: '180-90' }),
    column(9, 0, { tag: 'KZ1', barB: '1200', hoop: '150-120', elevation: '3.600~7.200' }),
    column(0, 0, { tag: 'KZ1', sectionSize: { width: 500, height: 500 } }),
    column(5, 0),
    column(6, 0),
  ])
  expect(shown).toMatchObject({ tag: 'KZ1', barB: '1200', hoop: '180-120', elevation: '0.000~7.200' })
  // The 500 section stays apart in spite of its tag, and the two records without a tag are never
  // gathered, not even with each other.
  expect(others).toHaveLength(3)
})
