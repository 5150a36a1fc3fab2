/*
 * Converts the laid-out cells into the attributes of a table entity. Cells become areas of a full
 * grid, each area writes its text at its upper left place, and columns and rows grow to fit. Only
 * then are sizes written into the grid and spanning areas merged.
 */
import { paperRatio } from '#commands/draw/paperRatio.ts'
import { textOf } from '#commands/edit/clipboard/tableText.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { buildTableAttributes } from '#database/entities/table/geoTable.ts'
import { mergeCells } from '#database/entities/table/grid.ts'
import {
  buildDefaultCell,
  CELL_DEF_H_MARGIN,
  CELL_DEF_V_MARGIN,
  getTableDefaultTemplate,
  TABLE_CELL_DEFAULT_MAX,
  type TableCellRecord,
} from '#database/entities/table/records.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { BuiltTable } from './areaFormulas.ts'
import { areasOf, CELL_DEFAULTS } from './tableCells.ts'

/** The record of a table with these cells. Columns and rows are as large as their texts need. */
export function tableOfCells({ tableProps, areaLineFormula }: BuiltTable, drawing: DbDrawing) {
  const areas = areasOf(tableProps)
  // Keyed by the cell objects themselves, which works because areasOf hands on the same objects. A
  // copied cell would lose its source.
  const sources = new Map(areaLineFormula.map(({ r, c, formulaId }) => [tableProps[r][c], formulaId]))
  const height = Math.max(0, ...areas.map((area) => area.top + area.rows))
  const width = Math.max(0, ...areas.map((area) => area.left + area.cols))
  // No cells give a height and width of 0 and so no table. A grid of exactly the maximum size
  // still passes.
  if (!height || !width || height * width > TABLE_CELL_DEFAULT_MAX) return undefined
  const { colWidth, rowHeight } = getTableDefaultTemplate()
  // The template sizes are the lower bound; texts can only enlarge them.
  const widths = Array<number>(width).fill(colWidth)
  const heights = Array<number>(height).fill(rowHeight)
  const grid = heights.map(() => widths.map((): TableCellRecord => buildDefaultCell(colWidth, rowHeight)))
  for (const { top, left, rows: down, cols: across, cell } of areas) {
    const { content, alignment, fontSize, tol: decimals } = { ...CELL_DEFAULTS, ...cell }
    const name = sources.get(cell)
    const source = name === undefined ? undefined : { name, decimals }
    const made = buildDefaultCell(colWidth, rowHeight, undefined, fontSize)
    const written = {
      ...made,
      alignment,
      contents: [{ ...made.contents[0], content: deltaOf(content), ...(source && { source }) }],
    } as TableCellRecord
    grid[top][left] = written
    const text = textOf(written, drawing, 0)
    // A cell across several columns widens none of them, but one that spans only rows still counts
    // for its column. Heights follow the same rule the other way round.
    if (across === 1) widths[left] = Math.max(widths[left], Math.ceil(text.width) + CELL_DEF_H_MARGIN)
    if (down === 1) heights[top] = Math.max(heights[top], Math.ceil(text.height) + CELL_DEF_V_MARGIN)
  }
  // Sizes are set after the loop because a text in the last row may still widen a column of the
  // first.
  const sized = grid.map((row, r) =>
    row.map((cell, c): TableCellRecord => ({ ...cell, cellWidth: widths[c], cellHeight: heights[r] })),
  )
  // Both ends of a merged range are inclusive: top 0 with 2 rows gives rows 0 to 1. Each merge
  // works on the grid that the one before returned.
  const cells = areas
    .filter((area) => area.rows * area.cols > 1)
    .reduce(
      (known: TableCellRecord[][], { top, left, rows: down, cols: across }) =>
        mergeCells(known, { topRow: top, leftCol: left, bottomRow: top + down - 1, rightCol: left + across - 1 }),
      sized,
    )
  const sum = (sizes: readonly number[]) => sizes.reduce((all, size) => all + size, 0)
  return buildTableAttributes({
    customedProps: { enableDrawingRatio: true, drawingRatio: paperRatio(drawing) },
    rows: height,
    cols: width,
    cells,
    width: sum(widths),
    height: sum(heights),
  })
}
