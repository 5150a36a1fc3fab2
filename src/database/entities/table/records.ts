import { isCid, isId } from '#common/ids.ts'
import { EMPTY_DELTA, NO_CONTENT } from '../text/delta.ts'

/** Where a cell's content stands in it. */
export const TableCellAlignment = {
  LeftTop: 1,
  CenterTop: 2,
  RightTop: 3,
  LeftCenter: 4,
  Center: 5,
  RightCenter: 6,
  LeftBottom: 7,
  CenterBottom: 8,
  RightBottom: 9,
} as const
export type TableCellAlignment = (typeof TableCellAlignment)[keyof typeof TableCellAlignment]

export const TableIntersectionType = {
  Disjoint: 0,
  TableContainsRegion: 1,
  RegionIntersectsTable: 2,
  RegionContainsTable: 3,
} as const
export type TableIntersectionType = (typeof TableIntersectionType)[keyof typeof TableIntersectionType]

/** Border lines of a cell style, and groups of them. */
export const TableStyleLineName = {
  HorzTop: 'HorzTop',
  HorzInside: 'HorzInside',
  HorzBottom: 'HorzBottom',
  VertLeft: 'VertLeft',
  VertInside: 'VertInside',
  VertRight: 'VertRight',
  HorzGridLineTypes: 'HorzGridLineTypes',
  VertGridLineTypes: 'VertGridLineTypes',
  OuterGridLineTypes: 'OuterGridLineTypes',
  InnerGridLineTypes: 'InnerGridLineTypes',
  AllGridLineTypes: 'AllGridLineTypes',
} as const

export const TableCellType = { None: 0, Text: 1, Block: 2, Multiple: 3 } as const
export type TableCellType = (typeof TableCellType)[keyof typeof TableCellType]

/** To which side the rows follow each other from the insertion point. */
export const TableDirection = { TopToBottom: 0, BottomToTop: 1 } as const
export type TableDirection = (typeof TableDirection)[keyof typeof TableDirection]

/** All four included. */
export interface CellRange {
  topRow: number
  bottomRow: number
  leftCol: number
  rightCol: number
}

/** A text, a block or a formula. Lengths are table units, which the table's ratio scales. */
export interface CellContent {
  /** Identifier or name of a text style. */
  textStyle?: string
  textHeight?: number
  /** Degrees. */
  textRotate?: number
  textColor?: string
  /** Runs of letters as JSON text. */
  content?: string
  extractId?: string
  blockScale?: number
  formula?: string
  /** What a text is the value of, for whoever keeps it up to date. Writing in the cell ends that. */
  source?: { name: string; decimals: number }
}

export interface TableCellRecord extends CellRange {
  cellWidth: number
  cellHeight: number
  contents: CellContent[]
  cellType: TableCellType
  alignment?: TableCellAlignment
  /** From the top clockwise. */
  contentCellMargins?: number[]
  lineStyles?: unknown[]
  /** Key of a cell style of the table's style. */
  cellStyle?: string
  horizontalCellMargin?: number
  verticalCellMargin?: number
  backColor?: string
}

export type Cells = readonly (readonly TableCellRecord[])[]

export const TABLE_CELL_DEFAULT_WIDTH = 10
export const TABLE_CELL_DEFAULT_HEIGHT = 6
export const TABLE_CONTENT_DEFAULT_TEXT_HEIGHT = 3.5
export const TABLE_CELL_DEFAULT_PADDINGS: readonly number[] = [1, 1, 1, 1]
/** Both side margins of a cell together, and the upper with the lower one. */
export const CELL_DEF_H_MARGIN = 2
export const CELL_DEF_V_MARGIN = 2
/** Most cells of one table. */
export const TABLE_CELL_DEFAULT_MAX = 10_000

export const getTableDefaultTemplate = () => ({ rows: 4, cols: 5, colWidth: 30, rowHeight: 8 })

// ----- contents -----

export const isContentBlock = (content: CellContent): boolean => Boolean(content.extractId)
export const isContentFormula = (content: CellContent): boolean => !content.extractId && content.formula !== undefined
export const isContentText = (content: CellContent): boolean =>
  !isContentBlock(content) && !isContentFormula(content) && content.content !== undefined

export function getCellType(contents: readonly CellContent[]): TableCellType {
  if (!contents.length) return TableCellType.None
  const blocks = contents.filter(isContentBlock).length
  if (!blocks) return TableCellType.Text
  return blocks === contents.length ? TableCellType.Block : TableCellType.Multiple
}

export function buildDefaultContent(
  mergedCell = true,
  cellHeight?: number,
  textStyleId?: string,
  textHeight?: number,
): CellContent {
  return {
    textStyle: textStyleId || 'arial',
    textHeight: textHeight || (cellHeight ? cellHeight / 2 : TABLE_CONTENT_DEFAULT_TEXT_HEIGHT),
    textRotate: 0,
    textColor: 'ByLayer',
    content: mergedCell ? NO_CONTENT : EMPTY_DELTA,
  }
}

export function buildDefaultCell(
  cellWidth: number,
  cellHeight: number,
  textStyleId?: string,
  textHeight?: number,
): TableCellRecord {
  const contents = [buildDefaultContent(false, cellHeight, textStyleId, textHeight)]
  return {
    ...UNMERGED,
    cellWidth,
    cellHeight,
    contents,
    cellType: getCellType(contents),
    alignment: TableCellAlignment.Center,
  }
}

/** From the top clockwise. */
export const getCellMargins = (cell: Pick<TableCellRecord, 'contentCellMargins'>): number[] =>
  TABLE_CELL_DEFAULT_PADDINGS.map((padding, i) => cell.contentCellMargins?.[i] ?? padding)

interface StyleOptions {
  cellStyle?: { textStyle?: string } | undefined
  currentTextStyle?: { selId: string } | undefined
}

/** An identifier stays; a name such as "arial" leaves the choice to the cell style and the drawing. */
export function getContentTextStyle(textStyle: string | undefined, options: StyleOptions): string | undefined {
  if (isId(textStyle) || isCid(textStyle)) return textStyle
  return options.cellStyle?.textStyle || options.currentTextStyle?.selId
}

// ----- ranges -----

export const UNMERGED: CellRange = { topRow: -1, bottomRow: -1, leftCol: -1, rightCol: -1 }

/** The range that the first one merged into it replaces. */
export const defaultCellRange = (): CellRange => ({
  topRow: Infinity,
  bottomRow: -Infinity,
  leftCol: Infinity,
  rightCol: -Infinity,
})

export const isValidRange = (range: CellRange | undefined): range is CellRange =>
  range !== undefined &&
  range.topRow >= 0 &&
  range.leftCol >= 0 &&
  range.topRow <= range.bottomRow &&
  range.leftCol <= range.rightCol &&
  Number.isFinite(range.bottomRow + range.rightCol)

/** The smallest range that holds both; by default written into the first. */
export function mergeCellRange(source: CellRange, target: CellRange, changeSource = true): CellRange {
  return Object.assign(changeSource ? source : { ...source }, {
    topRow: Math.min(source.topRow, target.topRow),
    bottomRow: Math.max(source.bottomRow, target.bottomRow),
    leftCol: Math.min(source.leftCol, target.leftCol),
    rightCol: Math.max(source.rightCol, target.rightCol),
  })
}

export const containCellRange = (outer: CellRange, inner: CellRange): boolean =>
  outer.topRow <= inner.topRow &&
  outer.bottomRow >= inner.bottomRow &&
  outer.leftCol <= inner.leftCol &&
  outer.rightCol >= inner.rightCol

const rangesMeet = (a: CellRange, b: CellRange) =>
  a.topRow <= b.bottomRow && b.topRow <= a.bottomRow && a.leftCol <= b.rightCol && b.leftCol <= a.rightCol

export const isMergedCell = (cell: CellRange): boolean => cell.topRow >= 0

/** The area that the cell at a place belongs to. */
export function rangeAt(cells: Cells, row: number, col: number): CellRange {
  const cell = cells[row]?.[col]
  if (!cell || !isMergedCell(cell)) return { topRow: row, bottomRow: row, leftCol: col, rightCol: col }
  const { topRow, bottomRow, leftCol, rightCol } = cell
  return { topRow, bottomRow, leftCol, rightCol }
}

/** Within the grid, and grown until no merged area is cut. */
export function formatCellRange(cells: Cells, range: CellRange): CellRange {
  const formatted = {
    topRow: Math.max(range.topRow, 0),
    bottomRow: Math.min(range.bottomRow, cells.length - 1),
    leftCol: Math.max(range.leftCol, 0),
    rightCol: Math.min(range.rightCol, (cells[0]?.length ?? 0) - 1),
  }
  for (let grew = true; grew; ) {
    const before = { ...formatted }
    for (const row of cells)
      for (const cell of row) if (isMergedCell(cell) && rangesMeet(formatted, cell)) mergeCellRange(formatted, cell)
    grew = !containCellRange(before, formatted)
  }
  return formatted
}

/** The cell at a place; within a merged area the one that owns it. */
export function getCellByIndex(
  cells: Cells,
  rowIndex: number,
  colIndex: number,
): { cell?: TableCellRecord; isMerged?: boolean; index?: [row: number, col: number] } {
  const cell = cells[rowIndex]?.[colIndex]
  if (!cell) return {}
  if (!isMergedCell(cell)) return { cell, isMerged: false, index: [rowIndex, colIndex] }
  const owner = cells[cell.topRow]?.[cell.leftCol]
  return owner ? { cell: owner, isMerged: true, index: [cell.topRow, cell.leftCol] } : {}
}
