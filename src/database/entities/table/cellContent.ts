/*
 * Turns the cell records of a table into texts that can be measured, placed, searched and edited.
 * Measuring goes through one set of options, which takes cells and sizes as arguments so that a
 * change can be tried before it is stored. An edited text is first converted to content with its
 * size, then put into a cell, after which the row grows if the text still lacks room. The results
 * are returned as new cells or attributes, and storing them is left to the caller.
 */
import { isId } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Bbox, Point } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import type { TextSearchResult } from '../text/baseText.ts'
import type { DbTableCell } from './cell.ts'
import { buildNestedEntities, missingHeight, type NestedOptions } from './content.ts'
import {
  adaptCellSize,
  calcCellsSize,
  convertMultiTextToContent,
  formatMultiTextAttrsByRatio,
  getRealTextHeight,
  isIntersectedWithCell,
  type NestedRecords,
  sumOf,
  transformNestedEntities,
} from './geoTable.ts'
import { sizedCells, withContents } from './grid.ts'
import {
  type CellContent,
  type Cells,
  getCellByIndex,
  getCellMargins,
  isContentBlock,
  isMergedCell,
  rangeAt,
  type TableCellAlignment,
  type TableCellRecord,
} from './records.ts'
import type { DbTable } from './table.ts'
import type { TableAttrs } from './tableAttrs.ts'

/** What stands in the cells of a table, as others see, search and edit it. */

/** Sizes are table units. */
export interface AddedContent {
  content: CellContent
  /**
   * Left out, a size counts as 0 when the content is put into a cell.
   */
  width?: number
  height?: number
}

const textOf = ({ drawing }: DbTable, { typeName: _type, ...attrs }: ObjectAttrs): DbMultiText =>
  drawing.createTempEntity<DbMultiText>(ObjectNameEnum.MultiText, attrs)

/**
 * Only cells and sizes may differ from the stored ones; direction, ratio and styles are always
 * those of the table.
 */
function optionsFor(table: DbTable, cells: Cells, widths: number[], heights: number[]): NestedOptions {
  const { attrs, drawingRatio, drawing } = table
  return {
    cells,
    widths,
    heights,
    direction: attrs.direction,
    drawingRatio,
    getTextStyle: (cell, content) => table.getContentTextStyle(cell, content),
    getTextHeight: (content, styleId) => getRealTextHeight(drawing, drawingRatio, content.textHeight, styleId),
    getBlockBbox: (id) => {
      // The id may name an object of the drawing or a library symbol; if neither is found, there
      // is no box.
      const block = (drawing.getObject(id) ?? drawing.getSymbol(id)) as (DbObject & { bbox?(): Bbox }) | undefined
      return block?.bbox?.()
    },
    measureText: (text) => {
      const { height, attrs } = textOf(table, text)
      // A text that measures 0 high still takes the height of its font.
      return height || attrs.fontSize
    },
  }
}

export const nestedRecordsOf = (table: DbTable): NestedRecords =>
  buildNestedEntities(optionsFor(table, table.attrs.cells, table.widths, table.heights))

/** The last row of a merged area grows until the texts find room in it. */
export function fittedCells(table: DbTable, cells: TableCellRecord[][], row: number, col: number): TableCellRecord[][] {
  // Sizes come from the given cells, not from the table, since these may already be changed. With
  // heights 10, 10, 10 and an area over the last two rows that lacks 4, the result is 10, 10, 14.
  const [widths, heights] = calcCellsSize(cells)
  const missing = missingHeight(optionsFor(table, cells, widths, heights), row, col)
  if (!missing) return cells
  heights[rangeAt(cells, row, col).bottomRow] += missing
  return sizedCells(cells, widths, heights)
}

/** Rounding between two measurements of the same text. */
const isAbout = (a: number, b: number): boolean => Math.abs(a - b) <= 0.01 * b

/**
 * Heights of the rows once columns have these widths. A row that is just as high as the text of such a column goes down
 * with it, though not below the others; none is lower than its texts there.
 */
export function heightsFor(table: DbTable, widths: readonly number[], heights: readonly number[]): number[] {
  const { cells } = table.attrs
  const [former] = calcCellsSize(cells)
  // Columns that differ by no more than one percent count as unchanged: 100 to 100.5 is ignored,
  // 100 to 102 is not.
  const changed = widths.flatMap((width, col) => (isAbout(width, former[col]) ? [] : col))
  // Measured against rows of height 0, the missing height is all that a text needs, not just a
  // shortfall.
  const none = heights.map(() => 0)
  const needs = (own: readonly number[], row: number, cols: readonly number[]) =>
    cols.map((col) =>
      isMergedCell(cells[row][col]) ? 0 : missingHeight(optionsFor(table, cells, [...own], none), row, col),
    )
  if (!changed.length) return [...heights]
  return heights.map((height, row) => {
    // At the former widths the text needed just this height, so the text had set it.
    const hasGrown = needs(former, row, changed).some((need) => need > 0 && isAbout(need, height))
    if (!hasGrown) return Math.max(height, ...needs(widths, row, changed))
    const others = heights.filter((_, other) => other !== row)
    // Here every column is asked, as the row may shrink onto texts in unchanged ones. With heights
    // 10, 24, 12 and a text in the middle row that now needs 11, 24 becomes 11; if it needed 8,
    // the row would stop at 10. A sole row has 0 as its limit, because Math.min of nothing is
    // Infinity.
    return Math.max(others.length ? Math.min(...others) : 0, ...needs(widths, row, [...widths.keys()]))
  })
}

/** The texts of the cells where they are seen. */
export function textsInPlace(table: DbTable): DbMultiText[] {
  const { texts } = nestedRecordsOf(table)
  // Borders and blocks are left empty, so that texts alone are transformed.
  const placed = transformNestedEntities({ borders: [], texts, blocks: [] }, table.getTransformMatrix())
  return placed.map((text) => textOf(table, text))
}

export function cellAt(table: DbTable, point: Point): DbTableCell | undefined {
  // Cells are compared in their own frame, so the point is brought there first.
  const own = transform(point, table.inverseTransform)
  return table.tableCells.find((cell) => isIntersectedWithCell(cell, [own], true))
}

export function findTexts(table: DbTable, searchText: string): TextSearchResult[] {
  return table.getEditTexts().flatMap((entity) => {
    const text = entity.getNormalString()
    // The cell is looked up only for texts that match; one whose position lies in no cell is left
    // out.
    const cell = text.includes(searchText) ? cellAt(table, entity.attrs.position) : undefined
    if (!cell) return []
    return {
      canEdit: true,
      objectId: table.selId,
      objectType: 'table',
      objectProps: { cellIndex: table.tableCells.indexOf(cell) },
      text,
      textId: entity.selId,
      textBBox: entity.bbox(),
    }
  })
}

/** An edited text as the content of a cell, with the room that it takes there. */
export function adaptCellText(
  table: DbTable,
  attrs: ObjectAttrs,
  alignment: TableCellAlignment | undefined,
  drawingRatio: number,
): AddedContent {
  // Content is kept relative to the table: a text seen at 120 degrees in a table turned by 90 is
  // stored with 30.
  const turned = { ...attrs, rotate: (attrs.rotate ?? 0) - table.attrs.rotate }
  // This copy serves for measuring and goes without the ids of the edited text.
  const text = textOf(table, { ...attrs, id: undefined, cid: undefined })
  return {
    content: convertMultiTextToContent(formatMultiTextAttrsByRatio(drawingRatio, turned, alignment)),
    width: text.width / drawingRatio,
    height: text.height / drawingRatio,
  }
}

export function recordWithContent(
  table: DbTable,
  row: number,
  col: number,
  { content, width = 0, height = 0 }: AddedContent,
  mode: 'replace' | 'add',
): Partial<TableAttrs> {
  const { attrs } = table
  const { cell, index } = getCellByIndex(attrs.cells, row, col)
  // Without such a cell the answer is an empty record, which changes nothing.
  if (!cell || !index) return {}
  const kept = mode === 'replace' ? cell.contents.filter(isContentBlock) : cell.contents
  const contents = [...kept, content]
  // Copies, because adaptCellSize changes the arrays that it is given.
  const [widths, heights] = [[...table.widths], [...table.heights]]
  if (!isMergedCell(cell)) adaptCellSize(index, widths, heights, getCellMargins(cell), { width, height })
  // The content must be in the cells before they are fitted, since fitting measures it. Fitting
  // changes heights alone, so the total height is summed from the fitted cells while the widths
  // still hold.
  const cells = fittedCells(table, sizedCells(withContents(attrs.cells, cell, contents), widths, heights), ...index)
  return { ...attrs, cells, width: sumOf(widths), height: sumOf(calcCellsSize(cells)[1]) }
}

export function refsOfCells(cells: Cells): { type: RefIdType; value: string }[] {
  const found: { type: RefIdType; value: string }[] = []
  for (const { textStyle, extractId } of cells.flat().flatMap((cell) => cell.contents)) {
    // A style given by something other than an id is no reference. Repeated ids are listed each
    // time.
    if (isId(textStyle)) found.push({ type: RefIdType.TextStyle, value: textStyle as string })
    if (extractId)
      found.push({ type: extractId.startsWith('s') ? RefIdType.Symbol : RefIdType.Extract, value: extractId })
  }
  return found
}
