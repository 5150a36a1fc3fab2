/*
 * Turns a menu choice into a call on the table, placed by the focused range; an operation not
 * listed here changes nothing.
 */
import { type CellRange, TableDirection } from './records.ts'
import type { DbTable } from './table.ts'
import type { CellOperation } from './tableAttrs.ts'

/** What the menu of the focused cells offers. */
export function changeCells(table: DbTable, range: CellRange, operation: CellOperation): void {
  const isDownwards = table.attrs.direction !== TableDirection.BottomToTop
  // With rows 2 to 3 focused, above is index 2 and below is index 4. When rows run from bottom to
  // top, the higher index lies above, so the two swap.
  const [above, below] = isDownwards ? [range.topRow, range.bottomRow + 1] : [range.bottomRow + 1, range.topRow]
  if (operation === 'insertUpRow') table.insertRow(above)
  if (operation === 'insertBottomRow') table.insertRow(below)
  if (operation === 'insertLeftCol') table.insertCol(range.leftCol)
  if (operation === 'insertRigtCol') table.insertCol(range.rightCol + 1)
  if (operation === 'RemoveRow') table.removeRows(range.topRow, range.bottomRow)
  if (operation === 'RemoveCol') table.removeCols(range.leftCol, range.rightCol)
  if (operation === 'mergeCell') table.mergeCells(range)
  if (operation === 'splitCell') table.splitCells(range)
}
