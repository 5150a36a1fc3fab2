/*
 * Turns tab-separated text into the attributes of a table entity. readTableText splits the text
 * into rows of equal length, and tableOfTexts relies on that when it takes the number of columns
 * from the first row. Sizes are found by laying out temporary texts: first the column widths, then
 * the row heights, since wrapping depends on the width.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { buildTableAttributes, convertCellAlignment } from '#database/entities/table/geoTable.ts'
import {
  buildDefaultCell,
  CELL_DEF_H_MARGIN,
  CELL_DEF_V_MARGIN,
  getTableDefaultTemplate,
  TABLE_CELL_DEFAULT_MAX,
  TABLE_CELL_DEFAULT_WIDTH,
  TABLE_CONTENT_DEFAULT_TEXT_HEIGHT,
  type TableCellRecord,
} from '#database/entities/table/records.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { DbMultiText } from '#database/entities/multiText/multiText.ts'
import { paperRatio } from '../../draw/paperRatio.ts'

/** In table units; longer texts are wrapped. */
const MAX_COLUMN_WIDTH = 80

/** The rows of tab-separated text as spreadsheets write it; nothing when it is no table. */
export function readTableText(text: string): string[][] | undefined {
  if (!text.includes('\t')) return undefined
  const rows: string[][] = [[]]
  // A cell with line breaks stands in quotes, and quotes in it are doubled.
  const cell = /("(?:[^"]|"")*"(?=[\t\r\n]|$)|[^\t\r\n]*)(\t|\r\n|\r|\n|$)/g
  for (const [whole, content, end] of text.matchAll(cell)) {
    // The pattern also matches emptily at the end of the text, which must not add a cell. For
    // "a\t" the row is therefore just "a", and padding supplies the second cell if another row is
    // wider.
    if (!whole) break
    // A lone quote both starts and ends with one, hence the check of the length.
    const isQuoted = content.length > 1 && content.startsWith('"') && content.endsWith('"')
    rows[rows.length - 1].push(isQuoted ? content.slice(1, -1).replaceAll('""', '"') : content)
    if (end !== '\t' && end !== '') rows.push([])
  }
  // Drops blank lines and the empty row that a final line break opens.
  const filled = rows.filter((row) => row.some((content) => content.trim()))
  // With no filled row this is -Infinity, which is why the length is checked before Array uses it.
  // Rows of 3 and 1 cells give 3, and the short one gets two empty texts.
  const width = Math.max(...filled.map((row) => row.length))
  return filled.length ? filled.map((row) => [...row, ...Array(width - row.length).fill('')]) : undefined
}

/**
 * Lays out the first content alone, as a temporary entity. The style falls back from the cell's
 * own to the drawing's current one.
 */
export function textOf(cell: TableCellRecord, drawing: DbDrawing, width: number): DbMultiText {
  const [{ content, textHeight, textStyle }] = cell.contents
  return drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, {
    position: { x: 0, y: 0 },
    width,
    delta: content,
    fontSize: textHeight ?? TABLE_CONTENT_DEFAULT_TEXT_HEIGHT,
    textStyleId: drawing.getTextStyleById(textStyle)?.selId ?? drawing.getCurrentTextStyleId() ?? '',
    customedProps: { forceSliceLine: true },
    ...convertCellAlignment(cell.alignment),
  })
}

/** How high the first content of the cell is, wrapped into its width. */
export const calcCellTextHeight = (cell: TableCellRecord, drawing: DbDrawing): number =>
  textOf(cell, drawing, cell.cellWidth || TABLE_CELL_DEFAULT_WIDTH).height

/** The record of a table with these texts, whose columns and rows are as large as they need. */
export function tableOfTexts(rows: readonly string[][], drawing: DbDrawing) {
  // Needs at least one row. The caller reads undefined as a table that is too large and tells the
  // user so.
  if (rows.length * rows[0].length > TABLE_CELL_DEFAULT_MAX) return undefined
  const { rowHeight } = getTableDefaultTemplate()
  const cells = rows.map((row) =>
    row.map((text): TableCellRecord => {
      const cell = buildDefaultCell(TABLE_CELL_DEFAULT_WIDTH, rowHeight, undefined, TABLE_CONTENT_DEFAULT_TEXT_HEIGHT)
      return { ...cell, contents: [{ ...cell.contents[0], content: deltaOf(text) }] }
    }),
  )
  const widths = rows[0].map((_, col) => {
    // Long lists say the same again and again.
    const different = new Map(cells.map((row) => [row[col].contents[0].content, row[col]]))
    const widest = Math.max(...Array.from(different.values(), (cell) => textOf(cell, drawing, 0).width))
    // The cap is applied last: a widest text of 95.3 becomes 96 plus the margin and is then cut to
    // 80, so the text wraps.
    return Math.min(Math.max(Math.ceil(widest) + CELL_DEF_H_MARGIN, TABLE_CELL_DEFAULT_WIDTH), MAX_COLUMN_WIDTH)
  })
  // One map for each column, because the same text can wrap to another height where the width
  // differs.
  const known = widths.map(() => new Map<string | undefined, number>())
  const heightOf = (cell: TableCellRecord, col: number): number => {
    const [{ content }] = cell.contents
    // The margin that was added to the column width is taken off again, leaving the room that the
    // text really has.
    const height =
      known[col].get(content) ?? calcCellTextHeight({ ...cell, cellWidth: cell.cellWidth - CELL_DEF_H_MARGIN }, drawing)
    known[col].set(content, height)
    return height
  }
  const sized = cells.map((row) => {
    const wide = row.map((cell, col) => ({ ...cell, cellWidth: widths[col] }))
    const heights = wide.map(heightOf)
    // The tallest cell sets the height for its whole row, never below the template's. As all cells
    // of a row share it, the total height below can be summed from the first cells.
    const cellHeight = Math.max(rowHeight, ...heights.map((height) => height + CELL_DEF_V_MARGIN))
    return wide.map((cell) => ({ ...cell, cellHeight }))
  })
  const sum = (sizes: number[]) => sizes.reduce((all, size) => all + size, 0)
  return buildTableAttributes({
    customedProps: { enableDrawingRatio: true, drawingRatio: paperRatio(drawing) },
    rows: rows.length,
    cols: widths.length,
    cells: sized,
    width: sum(widths),
    height: sum(sized.map(([{ cellHeight }]) => cellHeight)),
  })
}
