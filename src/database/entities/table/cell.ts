import type { Point, Rect } from '#geometry/types.ts'
import { rectCorners } from '#geometry/rectMath.ts'
import { transform } from '#geometry/vec.ts'
import { rectOfRange } from './geoTable.ts'
import { type CellRange, isContentText, rangeAt, type TableCellRecord } from './records.ts'
import type { DbTable } from './table.ts'

/** One cell that can be seen: a merged area counts once. */
export class DbTableCell {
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
  /** In the frame of the cells. */
  get originRect(): Rect {
    const { widths, heights, attrs } = this.table
    return rectOfRange(this.range, widths, heights, attrs.direction)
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
