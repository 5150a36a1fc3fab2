import { TableCellAlignment } from '#database/entities/table/records.ts'

/** The cells of an area table while it is laid out. A merged one is kept once, where it begins. */
export interface AreaCell {
  colspan: number
  rowspan: number
  /** Of a bound cell the name that it is bound to. */
  content: string
  alignment?: TableCellAlignment
  fontSize?: number
  /** Decimal places of a computed value. */
  tol?: number
  /** The area line or formula whose value it shows. */
  formulaName?: string
}
export type AreaRows = AreaCell[][]

/** A cell by its row and its number among those that begin there. */
export interface CellOwner {
  row: number
  col: number
}
export interface TableState {
  tableProps: AreaRows
  /** In reading order. */
  selectedCells: CellOwner[]
}

export const CELL_DEFAULTS = { alignment: TableCellAlignment.Center, fontSize: 6, tol: 2 } as const
export type CellSettings = { [K in keyof typeof CELL_DEFAULTS]: number }

export const newCell = (): AreaCell => ({ colspan: 1, rowspan: 1, content: '' })

/** For every place of the grid the cell that covers it. */
export function tableCells(rows: AreaRows): CellOwner[][] {
  const grid: CellOwner[][] = rows.map(() => [])
  rows.forEach((cells, row) => {
    let place = 0
    cells.forEach(({ colspan, rowspan }, col) => {
      while (grid[row][place]) place++
      for (let r = 0; r < rowspan; r++)
        for (let c = 0; c < colspan; c++) {
          grid[row + r] ??= []
          grid[row + r][place + c] = { row, col }
        }
    })
  })
  return grid
}

// ----- cells as areas of the grid: whatever is done to them, no place is left open or covered twice -----

export interface CellArea {
  top: number
  left: number
  rows: number
  cols: number
  cell: AreaCell
}

export function areasOf(rows: AreaRows): CellArea[] {
  const seen = new Set<AreaCell>()
  return tableCells(rows).flatMap((line, top) =>
    line.flatMap(({ row, col }, left) => {
      const cell = rows[row][col]
      if (seen.has(cell)) return []
      seen.add(cell)
      return { top, left, rows: cell.rowspan, cols: cell.colspan, cell }
    }),
  )
}

const turned = (areas: readonly CellArea[]): CellArea[] =>
  areas.map(({ top, left, rows, cols, cell }) => ({ top: left, left: top, rows: cols, cols: rows, cell }))

const extent = (areas: readonly CellArea[]) => ({
  height: Math.max(0, ...areas.map(({ top, rows }) => top + rows)),
  width: Math.max(0, ...areas.map(({ left, cols }) => left + cols)),
})

const covers = (area: CellArea, row: number, col: number) =>
  row >= area.top && row < area.top + area.rows && col >= area.left && col < area.left + area.cols

/** Back to rows. Where nothing is, `fill` says what comes there. */
function rowsOf(areas: readonly CellArea[], fill: (row: number, col: number) => AreaCell = newCell): AreaRows {
  const { height, width } = extent(areas)
  const all = [...areas]
  for (let row = 0; row < height; row++)
    for (let col = 0; col < width; col++)
      if (!all.some((area) => covers(area, row, col)))
        all.push({ top: row, left: col, rows: 1, cols: 1, cell: fill(row, col) })
  return Array.from({ length: height }, (_, row) =>
    all
      .filter(({ top }) => top === row)
      .sort((a, b) => a.left - b.left)
      .map(({ rows, cols, cell }) => ({ ...cell, rowspan: rows, colspan: cols })),
  )
}

/** Room for new rows. What spans across the place grows. */
const opened = (areas: readonly CellArea[], at: number, count: number): CellArea[] =>
  areas.map((area) => {
    if (area.top >= at) return { ...area, top: area.top + count }
    return area.top + area.rows > at ? { ...area, rows: area.rows + count } : area
  })

/** Without some rows. What spans into them shrinks. */
const closed = (areas: readonly CellArea[], from: number, to: number): CellArea[] =>
  areas.flatMap((area) => {
    const end = area.top + area.rows
    const gone = Math.max(0, Math.min(end, to + 1) - Math.max(area.top, from))
    if (gone === area.rows) return []
    const top = area.top > to ? area.top - (to - from + 1) : Math.min(area.top, from)
    return { ...area, top, rows: area.rows - gone }
  })

/** Some rows once more, right behind the first of them. */
function doubled(areas: readonly CellArea[], from: number, to: number): CellArea[] {
  const all = opened(areas, from + 1, to - from + 1)
  for (const area of areas) {
    if (area.top < from || area.top + area.rows > to + 1) continue
    const copy = { ...area, top: area.top + 1, cell: { ...area.cell } }
    const isFree = !all.some(
      (other) =>
        other.top < copy.top + copy.rows &&
        copy.top < other.top + other.rows &&
        other.left < copy.left + copy.cols &&
        copy.left < other.left + other.cols,
    )
    if (isFree) all.push(copy)
  }
  return all
}

const emptied = ({ formulaName: _, ...cell }: AreaCell): AreaCell => ({ ...cell, content: '' })

// ----- selection -----

const sameOwner = (a: CellOwner, b: CellOwner) => a.row === b.row && a.col === b.col

/** All cells of the block between two of them, which grows until it cuts none. */
export function selectBetween(rows: AreaRows, from: CellOwner, to: CellOwner): CellOwner[] {
  const areas = areasOf(rows)
  const ends = [from, to].flatMap(({ row, col }) => areas.find(({ cell }) => cell === rows[row]?.[col]) ?? [])
  if (ends.length < 2) return []
  let chosen = ends
  for (let before = 0; chosen.length > before; ) {
    before = chosen.length
    const top = Math.min(...chosen.map((area) => area.top))
    const left = Math.min(...chosen.map((area) => area.left))
    const { height, width } = extent(chosen)
    chosen = areas.filter(
      (area) => area.top < height && area.top + area.rows > top && area.left < width && area.left + area.cols > left,
    )
  }
  const isChosen = new Set(chosen.map(({ cell }) => cell))
  return rows.flatMap((cells, row) => cells.flatMap((cell, col) => (isChosen.has(cell) ? { row, col } : [])))
}

interface Spanned {
  isAllRow: boolean
  isAllCol: boolean
  from: { row: number; col: number }
  to: { row: number; col: number }
}

/** Where the selection begins and ends in the grid, and whether it takes whole rows or whole columns. */
export function selectedAllRowAllCol({ tableProps, selectedCells }: TableState): Spanned | undefined {
  const grid = tableCells(tableProps)
  const places = grid.flatMap((line, row) => line.map((owner, col) => ({ owner, row, col })))
  const [first, last] = [selectedCells[0], selectedCells.at(-1)]
  const from = first && places.find(({ owner }) => sameOwner(owner, first))
  const to = last && places.findLast(({ owner }) => sameOwner(owner, last))
  if (!from || !to) return undefined
  return {
    isAllRow: from.col === 0 && to.col === grid[0].length - 1,
    isAllCol: from.row === 0 && to.row === grid.length - 1,
    from,
    to,
  }
}

const selected = ({ tableProps, selectedCells }: TableState): AreaCell[] =>
  selectedCells.flatMap(({ row, col }) => tableProps[row]?.[col] ?? [])

/** What the selected cells have in common; nothing where they differ. */
export function handleMouseUpOnTable(state: TableState): Partial<CellSettings> {
  const cells = selected(state)
  const common = (key: keyof CellSettings) => {
    const values = new Set(cells.map((cell) => cell[key] ?? CELL_DEFAULTS[key]))
    return values.size === 1 ? [...values][0] : undefined
  }
  return { alignment: common('alignment'), fontSize: common('fontSize'), tol: common('tol') }
}

// ----- what the buttons do; each changes the state that it is given -----

export function copyCell(state: TableState): void {
  const spanned = selectedAllRowAllCol(state)
  if (!spanned || spanned.isAllRow === spanned.isAllCol) return
  const { isAllRow, from, to } = spanned
  const areas = areasOf(state.tableProps)
  state.tableProps = isAllRow
    ? rowsOf(doubled(areas, from.row, to.row))
    : rowsOf(turned(doubled(turned(areas), from.col, to.col)))
  state.selectedCells = []
}

export function deleteCell(event: { key: string } | undefined, state: TableState): void {
  if (event && event.key !== 'Delete') return
  const spanned = selectedAllRowAllCol(state)
  if (!spanned || state.selectedCells.length < 2) return
  for (const { row, col } of state.selectedCells) state.tableProps[row][col] = emptied(state.tableProps[row][col])
  const { isAllRow, isAllCol, from, to } = spanned
  if (isAllRow === isAllCol) return
  const areas = areasOf(state.tableProps)
  state.tableProps = isAllRow
    ? rowsOf(closed(areas, from.row, to.row))
    : rowsOf(turned(closed(turned(areas), from.col, to.col)))
  state.selectedCells = []
}

/** With a new row, even where nothing else stands in it. */
function withRow(areas: readonly CellArea[], at: number, cells: readonly CellArea[] = []): CellArea[] {
  const all = [...opened(areas, at, 1), ...cells]
  const first = { top: at, left: 0, rows: 1, cols: 1, cell: newCell() }
  return all.some((area) => covers(area, at, 0)) ? all : [...all, first]
}

/** Below the selection, like the row above it but without its texts. */
export function addRow(state: TableState): void {
  const { tableProps, selectedCells } = state
  const reference = selectedCells.length ? Math.max(...selectedCells.map(({ row }) => row)) : tableProps.length - 1
  const areas = areasOf(tableProps)
  const like = areas.filter(({ top, rows }) => top === reference && rows === 1)
  const added = like.map((area) => ({ ...area, top: reference + 1, cell: emptied(area.cell) }))
  state.tableProps = rowsOf(withRow(areas, reference + 1, added))
}

/** To the right of the selection. */
export function addCol(state: TableState): void {
  const { tableProps, selectedCells } = state
  const areas = areasOf(tableProps)
  const anchor = selectedCells.at(-1)
  const last = anchor && areas.find(({ cell }) => cell === tableProps[anchor.row]?.[anchor.col])
  const at = last ? last.left + last.cols : extent(areas).width
  state.tableProps = rowsOf(turned(withRow(turned(areas), at)))
}

export function splitCell(state: TableState): void {
  const [first] = state.selectedCells
  const cell = first && state.tableProps[first.row]?.[first.col]
  if (!cell) return
  const areas = areasOf(state.tableProps)
  state.tableProps = rowsOf(areas.map((area) => (area.cell === cell ? { ...area, rows: 1, cols: 1 } : area)))
  state.selectedCells = []
}

/** The selected cells become one, which keeps the first text among them. */
export function mergeCell(state: TableState): void {
  const chosen = new Set(selected(state))
  if (chosen.size < 2) return
  const areas = areasOf(state.tableProps)
  const inside = areas.filter(({ cell }) => chosen.has(cell))
  const { height, width } = extent(inside)
  const [{ top, left }] = inside
  const cell = inside.find((area) => area.cell.content)?.cell ?? inside[0].cell
  const merged = { top, left, rows: height - top, cols: width - left, cell }
  state.tableProps = rowsOf([...areas.filter((area) => !chosen.has(area.cell)), merged])
  state.selectedCells = []
}

export function changeCells(changes: Partial<AreaCell>, state: TableState): void {
  for (const { row, col } of state.selectedCells) Object.assign(state.tableProps[row][col], changes)
}
