/*
 * Checks table operations, formula handling and area lines on inputs small enough to work out by
 * hand. The table cases each start from a fresh grid with a merged corner, apply one operation and
 * compare what every place shows afterwards. The formula test carries one state through all its
 * steps, so their order matters: the rename comes before the table is built, and sets are deleted
 * last.
 */
import { formatMessage } from '#common/program/messages.ts'
import { expect, test } from 'vitest'
import { GeoLine } from '#geometry/line/line.ts'
import { GeoPolyline } from '#geometry/polyline/polyline.ts'
import { edgeRecord } from '#geometry/region/record.ts'
import { type AreaTableState, buildTable, deleteFormula, deleteTab, renameFormula } from './areaFormulas.ts'
import { areaLinesRound } from './areaOutlines.ts'
import {
  addCol,
  addRow,
  type AreaRows,
  copyCell,
  deleteCell,
  mergeCell,
  newCell,
  selectBetween,
  splitCell,
  tableCells,
  type TableState,
} from './tableCells.ts'

/** What each place of the grid shows; a row of words for each row. */
const seen = ({ tableProps }: TableState) =>
  tableCells(tableProps).map((line) => line.map(({ row, col }) => tableProps[row][col].content || '.').join(' '))

/** "A" covers two rows and two columns in the upper left. */
const plan = (): AreaRows => {
  const cell = (content: string, rowspan = 1, colspan = 1) => ({ ...newCell(), content, rowspan, colspan })
  // The second row lists only c, since A already covers its first two places. So c is cell 0 of
  // row 1, though it stands in column 2.
  return [[cell('A', 2, 2), cell('b')], [cell('c')], [cell('d'), cell('e'), cell('f')]]
}
const at = (row: number, col: number) => ({ row, col })

// Selections name cells by row and number in that row, so at(0, 1) is b. In the first case a row
// opens at 1, inside A: A grows to three rows, c moves to row 2, and the new row gets an emptied
// copy of b.
test.each<[string, (state: TableState) => void, [ReturnType<typeof at>, ReturnType<typeof at>] | undefined, string[]]>([
  ['a row through a merged cell', addRow, [at(0, 1), at(0, 1)], ['A A b', 'A A .', 'A A c', 'd e f']],
  ['a column through a merged cell', addCol, [at(2, 0), at(2, 0)], ['A A A b', 'A A A c', 'd . e f']],
  ['a row at the end', addRow, undefined, ['A A b', 'A A c', 'd e f', '. . .']],
  ['the first row once more', copyCell, [at(2, 0), at(2, 2)], ['A A b', 'A A c', 'd e f', 'd e f']],
  ['a column less', (state) => deleteCell(undefined, state), [at(0, 1), at(2, 2)], ['A A', 'A A', 'd e']],
  ['the two merged rows less', (state) => deleteCell(undefined, state), [at(0, 0), at(1, 0)], ['d e f']],
  ['a merged cell in its parts', splitCell, [at(0, 0), at(0, 0)], ['A . b', '. . c', 'd e f']],
  ['a cell merged with a merged one', mergeCell, [at(0, 1), at(0, 0)], ['A A A', 'A A A', 'd e f']],
])('a table gets %s and stays whole', (_name, change, selection, expected) => {
  const tableProps = plan()
  const state = { tableProps, selectedCells: selection ? selectBetween(tableProps, ...selection) : [] }
  change(state)
  // The operations assign a new array to state.tableProps, so the local tableProps still holds the
  // old layout here.
  expect(seen(state)).toEqual(expected)
})

test('cells get the values of lines and formulas; what is used stays, and is renamed everywhere', () => {
  const bound = (formulaName: string, tol?: number) => ({ ...newCell(), content: formulaName, formulaName, tol })
  const item = (ALCName: string, factor: number) => ({ ALCName, symbol: 'x' as const, factor })
  const state: AreaTableState = {
    areaLineContainer: [{ name: '面积线1', isSelected: true }],
    customFormulas: [
      { tagName: '自定义1', formulas: [{ id: '4', name: 'half', detail: [item('面积线1', 0.5)] }] },
      { tagName: '自定义2', formulas: [] },
    ],
    activeTab: 0,
    tableProps: [[bound('half', 0), bound('面积线1'), bound('gone')]],
    selectedCells: [],
  }
  expect(deleteFormula(0, state)).toBe(false)
  // The first name belongs to a line and is refused. The second must also reach the bound cell, or
  // the table built next would find no value for it.
  expect([renameFormula(0, '面积线1', state), renameFormula(0, 'balcony', state)]).toEqual([false, true])
  const { tableProps, areaLineFormula } = buildTable(new Map([['面积线1', 25]]), state)
  // Half of 25 is 12.5, which toFixed(0) turns into 13. Nothing is called gone, so that text
  // stays.
  expect(tableProps[0].map(({ content }) => content)).toEqual(['13', '25.00', 'gone'])
  expect(areaLineFormula).toEqual([
    { r: 0, c: 0, formulaId: '4' },
    { r: 0, c: 1, formulaId: '面积线1' },
  ])
  deleteTab(0, state)
  // Only one set is left by now, so this call changes nothing.
  deleteTab(0, state)
  expect([state.activeTab, state.customFormulas.map(({ tagName }) => tagName)]).toEqual([0, ['自定义2']])
})

test('areas that touch become one line outside their walls, others one each', () => {
  const square = (x: number) => {
    const corners = [0, 1000, 1000, 0].map((dx, i) => ({ x: x + dx, y: i < 2 ? 0 : 1000 }))
    return corners.map(({ x: x1, y: y1 }, i) => {
      const { x: x2, y: y2 } = corners[(i + 1) % 4]
      return edgeRecord(new GeoLine({ x: x1, y: y1 }, { x: x2, y: y2 }))
    })
  }
  const known = [{ name: `${formatMessage('arch.newName.areaLine')}7`, dataArray: [] }]
  const lines = areaLinesRound([square(0), square(1000), square(5000)].flat(), 100, known)
  const widths = lines.map(({ dataArray }) => {
    const { minX, maxX } = new GeoPolyline(dataArray).getBbox()
    return Math.round(maxX - minX)
  })
  // The outlines are 2000 and 1000 wide, plus 100 on either side. Sorting keeps their order out of
  // the check.
  expect(widths.sort()).toEqual([1200, 2200])
  expect(lines.map(({ name }) => name)).toEqual(
    [8, 9].map((number) => `${formatMessage('arch.newName.areaLine')}${number}`),
  )
})
