import { tableOfTexts } from '#commands/edit/clipboard/tableText.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { TableCellType, type TableCellRecord } from '#database/entities/table/records.ts'

/** A table with a picture in one column; `symbols` has one for each row, or none. */
export function tableWithSymbols(
  rows: readonly string[][],
  symbols: readonly (string | undefined)[],
  column: number,
  drawing: DbDrawing,
) {
  const table = tableOfTexts(rows, drawing)
  if (!table) return undefined
  const cells = (table.cells as TableCellRecord[][]).map((row, i) =>
    row.map((cell, j) =>
      j === column && symbols[i]
        ? { ...cell, cellType: TableCellType.Block, contents: [{ extractId: symbols[i] }] }
        : cell,
    ),
  )
  return { ...table, cells }
}
