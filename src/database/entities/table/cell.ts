import type { Point, Rect } from '#geometry/base/types.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import { transform } from '#geometry/base/vec.ts'
import { calcPosX, calcPosY, sumOf } from './geoTable.ts'
import { type CellRange, isContentText, rangeAt, type TableCellRecord } from './records.ts'
import type { DbTable } from './table.ts'

/** One cell that can be seen: a merged area counts once. */
export class DbTableCell {
  /** Where it begins in the frame of the cells. */
  private origin: Point = { x: 0, y: 0 }

  constructor(
    readonly table: DbTable,
    readonly rowIndex: number,
    readonly colIndex: number,
  ) {}

  get attrs(): TableCellRecord {
    return this.table.attrs.cells[this.rowIndex][this.colIndex]
  }
  get range(): CellRange {
    return rangeAt(this.table.attrs.cells, this.rowIndex, this.colIndex)
  }
  /** After the sizes of columns and rows were read anew. */
  updateInfo(): void {
    const { widths, heights, attrs } = this.table
    this.origin = {
      x: calcPosX(0, sumOf(widths, 0, this.colIndex)),
      y: calcPosY(0, sumOf(heights, 0, this.rowIndex), attrs.direction),
    }
  }
  /** In the frame of the cells. */
  get originRect(): Rect {
    const { origin, range, table } = this
    const width = sumOf(table.widths, range.leftCol, range.rightCol + 1)
    const height = sumOf(table.heights, range.topRow, range.bottomRow + 1)
    return { x: origin.x, y: Math.max(origin.y, calcPosY(origin.y, height, table.attrs.direction)), width, height }
  }
  /** The corners in the drawing, counter-clockwise from the left upper one. */
  get points(): Point[] {
    const matrix = this.table.cellTransform
    return rectCorners(this.originRect).map((p) => transform(p, matrix))
  }
  get textStyle(): string | undefined {
    return this.table.getContentTextStyle(this.attrs, this.attrs.contents.find(isContentText) ?? {})
  }

  /** By table units. The whole column or row follows. */
  changeSize(width = 0, height = 0): void {
    this.table.widths[this.colIndex] += width
    this.table.heights[this.rowIndex] += height
  }
}

/** Cells by row and column. */
export function buildCellsTree(cells: readonly DbTableCell[]): Map<number, Map<number, DbTableCell>> {
  const rows = new Map<number, Map<number, DbTableCell>>()
  for (const cell of cells) {
    const row = rows.get(cell.rowIndex)
    if (row) row.set(cell.colIndex, cell)
    else rows.set(cell.rowIndex, new Map([[cell.colIndex, cell]]))
  }
  return rows
}
