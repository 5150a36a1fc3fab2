/*
 * Checks the state functions of the column dialog on a small building of two places and two
 * floors. Each test builds it afresh, and rows from one build serve another, because floors are
 * matched by elevation and records by position.
 */
import { expect, test } from 'vitest'
import { defineColumnSetting } from '../../../settings/defaults.ts'
import type { ColumnInfo } from '../records.ts'
import {
  changeGrades,
  deleteColumn,
  deleteFloor,
  elevationChange,
  elevationFromText,
  getRightTableData,
  onElevationChange,
  resort,
  setTag,
  startingFloor,
} from './floors.ts'

const [first, second] = ['0.000~3.600', '3.600~7.200']
/**
 * Needs are zero throughout, so records differ only in place, floor and size.
 */
const column = (x: number, elevation: string, side = 600): ColumnInfo => ({
  elevation,
  center: { x, y: 0 },
  sectionSize: { width: side, height: side },
  ...{ barB: '0', barH: '0', filletBar: '0', SC_hoop: '0', ARC: '0', hoop: '0' },
})
/** Two places on two floors; the second has a thinner column above. */
const building = () =>
  startingFloor([column(0, first), column(5000, first), column(0, second), column(5000, second, 500)], [])

test('texts that name a floor are read with three digits', () => {
  // With "~" present the hyphen is a minus sign; without it the text must split at hyphens into
  // exactly two numbers.
  expect(['0-3.6', ' -0.050~3.550', '3.600', '1-2-3', 'a~b'].map(elevationFromText)).toEqual([
    ['0.000', '3.600'],
    ['-0.050', '3.550'],
    undefined,
    undefined,
    undefined,
  ])
})

test('floors keep their grades when another one is renamed or deleted', () => {
  // The second floor gets the grade, then the first is renamed, so a grade that slipped to a
  // neighbour would show.
  const upper = building().elevationData[1]
  const graded = changeGrades({ concreteGrade: 'C45' }, elevationChange(upper, building()))
  const renamed = onElevationChange({ elevation: '0.000~3.900', rawElevation: first }, graded)
  const shown = renamed.elevationData.map(({ id, elevation, concreteGrade }) => [id, elevation, concreteGrade])
  expect(shown).toEqual([
    [1, '0.000~3.900', 'C30'],
    [2, second, 'C45'],
  ])
  // The id is given anew from 1, while the grade follows the elevation.
  expect(deleteFloor('0.000~3.900', renamed).elevationData).toMatchObject([{ id: 1, concreteGrade: 'C45' }])
})

test('a row stands for its column on all floors, and what is done to it is done to each', () => {
  // The lower floor with its 600 section is chosen at the start, so both places show. Records 0
  // and 2 share x 0, records 1 and 3 x 5000.
  const [row, other] = getRightTableData(building())
  expect([row.children?.map(({ id }) => id), other.members]).toEqual([
    ['1-1', '1-2'],
    [1, 3],
  ])
  expect(setTag(row, 'KZ9', building()).columnData.map(({ tag }) => tag)).toEqual(['KZ9', undefined, 'KZ9', undefined])
  expect(deleteColumn(row, building()).columnData).toHaveLength(2)
  const upper = building().elevationData[1]
  // On the upper floor only the first place has the section that is chosen then.
  expect(getRightTableData(elevationChange(upper, building()))).toHaveLength(1)
})

test('numbers follow the order of the rows', () => {
  const setting = {
    ...defineColumnSetting,
    GBCS: { ...defineColumnSetting.GBCS, mergeRule: 'diff' as const, diff: {} },
  }
  const rows = getRightTableData(building())
  // Reversed rows put the records in the order 1, 3, 0, 2, so x 5000 is numbered first. Its 600
  // section takes KZ1 and its 500 one KZ2; both columns at x 0 are 600 and share KZ1.
  const sorted = resort(rows.toReversed(), setting, building())
  expect(sorted.columnData.map(({ center, tag }) => `${center.x} ${tag}`)).toEqual([
    '5000 KZ1',
    '5000 KZ2',
    '0 KZ1',
    '0 KZ1',
  ])
})
