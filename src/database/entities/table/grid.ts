import { deltaText, scaleDelta } from '../text/delta.ts'
import { incScaleValue } from './geoTable.ts'
import {
  buildDefaultCell,
  buildDefaultContent,
  type CellContent,
  type CellRange,
  type Cells,
  formatCellRange,
  getCellMargins,
  getCellType,
  isContentText,
  isMergedCell,
  type TableCellRecord,
  UNMERGED,
} from './records.ts'

/** Changes of a table's grid. Each gives new rows and leaves the old ones as they are. */

type Grid = TableCellRecord[][]

const copyOf = (cells: Cells): Grid => cells.map((row) => [...row])

const isEmptyText = (content: CellContent) => isContentText(content) && !deltaText(content.content).trim()

const holds = (range: CellRange, row: number, col: number) =>
  row >= range.topRow && row <= range.bottomRow && col >= range.leftCol && col <= range.rightCol

/** The cells of the range become one, which takes over everything that stands in them. */
export function mergeCells(cells: Cells, range: CellRange): Grid {
  const area = formatCellRange(cells, range)
  const inside = cells.flatMap((row, r) => row.filter((_, c) => holds(area, r, c)))
  if (inside.length < 2) return copyOf(cells)
  const all = inside.flatMap((cell) => cell.contents)
  const written = all.filter((content) => !isEmptyText(content))
  const contents = written.length ? written : all.slice(0, 1)
  return cells.map((row, r) =>
    row.map((cell, c) => {
      if (!holds(area, r, c)) return cell
      const own = r === area.topRow && c === area.leftCol ? contents : []
      return { ...cell, ...area, contents: own, cellType: getCellType(own) }
    }),
  )
}

function separate(cell: TableCellRecord, isOwner: boolean): TableCellRecord {
  const {
    cellStyle: _s,
    alignment: _a,
    horizontalCellMargin: _h,
    verticalCellMargin: _v,
    backColor: _b,
    ...rest
  } = cell
  const contents = isOwner ? cell.contents : [buildDefaultContent(false, cell.cellHeight)]
  return { ...rest, ...UNMERGED, contents, cellType: getCellType(contents) }
}

export function splitCells(cells: Cells, range: CellRange): Grid {
  const area = formatCellRange(cells, range)
  return cells.map((row, r) =>
    row.map((cell, c) =>
      holds(area, r, c) && isMergedCell(cell) ? separate(cell, r === cell.topRow && c === cell.leftCol) : cell,
    ),
  )
}

/** Rows and columns are treated alike: `from` and `to` are the keys of the direction in question. */
interface Axis {
  from: 'topRow' | 'leftCol'
  to: 'bottomRow' | 'rightCol'
}
const rowAxis: Axis = { from: 'topRow', to: 'bottomRow' }
const colAxis: Axis = { from: 'leftCol', to: 'rightCol' }

/** A merged area after lines were put in before `at`. */
function widened(cell: TableCellRecord, { from, to }: Axis, at: number, count: number): TableCellRecord {
  if (!isMergedCell(cell) || cell[to] < at) return cell
  return { ...cell, [from]: cell[from] >= at ? cell[from] + count : cell[from], [to]: cell[to] + count }
}

/** A new cell beside `model`, part of the same merged area when that goes on across the new line. */
function newCell(model: TableCellRecord, axis: Axis, at: number): TableCellRecord {
  const isInside = isMergedCell(model) && model[axis.from] < at && model[axis.to] >= at
  if (isInside) return { ...widened(model, axis, at, 1), contents: [], cellType: getCellType([]) }
  const text = model.contents.find(isContentText)
  const fresh = buildDefaultCell(model.cellWidth, model.cellHeight, text?.textStyle, text?.textHeight)
  return { ...fresh, alignment: model.alignment, cellStyle: model.cellStyle }
}

/** A new row before row `at`, like its neighbour. */
export function insertRow(cells: Cells, at: number): Grid {
  const model = cells[Math.min(at, cells.length - 1)]
  const grown = cells.map((row) => row.map((cell) => widened(cell, rowAxis, at, 1)))
  grown.splice(
    at,
    0,
    model.map((cell) => newCell(cell, rowAxis, at)),
  )
  return grown
}

export const insertCol = (cells: Cells, at: number): Grid =>
  cells.map((row) => {
    const grown = row.map((cell) => widened(cell, colAxis, at, 1))
    grown.splice(at, 0, newCell(row[Math.min(at, row.length - 1)], colAxis, at))
    return grown
  })

/** The owner's content passes on when its own row or column goes and the area stays. */
function withoutLines(cells: Cells, axis: Axis, first: number, last: number): Grid {
  const count = last - first + 1
  const isGone = (line: number) => line >= first && line <= last
  const narrowed = (line: number) => (line > last ? line - count : Math.min(line, first))
  return cells.map((row, r) =>
    row.map((cell, c) => {
      if (!isMergedCell(cell) || cell[axis.to] < first) return cell
      const start = narrowed(cell[axis.from])
      const end = cell[axis.to] > last ? cell[axis.to] - count : first - 1
      const area = { ...cell, [axis.from]: start, [axis.to]: end }
      const firstKept = isGone(cell[axis.from]) ? last + 1 : cell[axis.from]
      const isOwner = axis === rowAxis ? r === firstKept && c === cell.leftCol : c === firstKept && r === cell.topRow
      const contents = isOwner ? cells[cell.topRow][cell.leftCol].contents : cell.contents
      const isSingle = area.topRow === area.bottomRow && area.leftCol === area.rightCol
      return { ...area, ...(isSingle && UNMERGED), contents, cellType: getCellType(contents) }
    }),
  )
}

export const removeRows = (cells: Cells, first: number, last: number): Grid =>
  withoutLines(cells, rowAxis, first, last).filter((_, r) => r < first || r > last)

export const removeCols = (cells: Cells, first: number, last: number): Grid =>
  withoutLines(cells, colAxis, first, last).map((row) => row.filter((_, c) => c < first || c > last))

/** One may have put in a column while another put in a row: every row gets as many cells as most of them have. */
export function evenRows(cells: Cells): Grid {
  const counts = new Map<number, number>()
  for (const { length } of cells) counts.set(length, (counts.get(length) ?? 0) + 1)
  const [[count, times] = [0, 0]] = [...counts].sort((a, b) => b[1] - a[1])
  const model = cells.find(({ length }) => length === count)
  if (!model || times === cells.length) return cells as Grid
  return cells.map((row) =>
    [...row, ...model.slice(row.length).map((cell) => newCell(cell, colAxis, 0))].slice(0, count),
  )
}

// ----- sizes and contents -----

export const sizedCells = (cells: Cells, widths: readonly number[], heights: readonly number[]): Grid =>
  cells.map((row, r) => row.map((cell, c) => ({ ...cell, cellWidth: widths[c], cellHeight: heights[r] })))

/** Everything in the cells grows by the same factor. */
export function scaledCells(cells: Cells, widths: readonly number[], heights: readonly number[], factor: number): Grid {
  const scaled = (content: CellContent): CellContent => ({
    ...content,
    ...(content.blockScale && { blockScale: content.blockScale * factor }),
    ...(content.textHeight && { textHeight: content.textHeight * factor }),
    ...(content.content && { content: JSON.stringify(scaleDelta(content.content, factor)) }),
  })
  const grown = sizedCells(cells, incScaleValue(widths, factor), incScaleValue(heights, factor))
  return grown.map((row) =>
    row.map((cell) => ({
      ...cell,
      contentCellMargins: incScaleValue(getCellMargins(cell), factor),
      contents: cell.contents.map(scaled),
    })),
  )
}

export const withContents = (cells: Cells, cell: TableCellRecord, contents: CellContent[]): Grid =>
  cells.map((row) => row.map((one) => (one === cell ? { ...one, contents, cellType: getCellType(contents) } : one)))

/** With other identifiers of styles and blocks; the same cells when none of them changes. */
export function renamedCells<C extends Cells>(cells: C, look: (id: string) => string | undefined): C {
  let changed = false
  const renamed = (id: string | undefined) => {
    const other = id ? look(id) : undefined
    if (!other || other === id) return id
    changed = true
    return other
  }
  const copy = cells.map((row) =>
    row.map((cell) => ({
      ...cell,
      contents: cell.contents.map((content) => ({
        ...content,
        ...(content.textStyle && { textStyle: renamed(content.textStyle) }),
        ...(content.extractId && { extractId: renamed(content.extractId) }),
      })),
    })),
  )
  return changed ? (copy as unknown as C) : cells
}
