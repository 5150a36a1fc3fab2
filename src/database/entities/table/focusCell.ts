/*
 * Keeps a block of selected cells together with its outline and lets its edges be moved.
 * parseCells derives the range, the cells along each edge and the rectangle from the table's
 * current sizes, and the getters and grips read those cached results. Setting width or height
 * changes the table's size arrays in place and parses again, whereas dragging a grip resizes the
 * edge cells and adjusts the outline by arithmetic. The outline exists twice: `preview` in table
 * units for drawing, `points` transformed for grips.
 */
import { DbCache } from '#database/core/objects/object.ts'
import type { EntityRenderer, RenderGeometry } from '#database/core/objects/renderer.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { Point, Rect } from '#geometry/base/types.ts'
import { transform } from '#geometry/base/vec.ts'
import type { DbTableCell } from './cell.ts'
import { calcMoveGripPointsAtOptions, type GripMove, incAvgValue, rectOfRange } from './geoTable.ts'
import {
  CELL_DEF_H_MARGIN,
  CELL_DEF_V_MARGIN,
  type CellRange,
  defaultCellRange,
  getCellMargins,
  mergeCellRange,
  TABLE_CELL_DEFAULT_HEIGHT,
  TABLE_CELL_DEFAULT_WIDTH,
} from './records.ts'
import type { DbTable } from './table.ts'

const FRAME_COLOR = '#1890ff'

/** Of `count` columns or rows together; only margins beyond the usual ones take more room. */
const leastSize = (count: number, margin: number, size: number, usualMargin: number): number =>
  margin > usualMargin ? margin + (size - usualMargin) * count : size * count

/** The cells on which the user works: a block of them with edges that can be dragged. */
export class DbTableFocusCell extends DbCache {
  /** The block in the frame of the cells, as its preview shows it. */
  preview: Rect = { x: 0, y: 0, width: 0, height: 0 }
  points: Point[] = []

  constructor(
    readonly table: DbTable,
    readonly cells: readonly DbTableCell[],
  ) {
    super()
    // Must follow the field defaults, which are set right after super() and would otherwise
    // overwrite the parsed outline.
    this.parseCells(cells)
  }

  parseCells(cells: readonly DbTableCell[]): void {
    const range = defaultCellRange()
    for (const cell of cells) mergeCellRange(range, cell.range)
    const { leftCol, bottomRow, rightCol, topRow } = range
    this.setCache('cellsRange', range)
    // The order is that of the grip index, which moveGripPointsAt uses for its lookup. A merged
    // cell belongs to an edge when its area reaches it.
    this.setCache('gridCells', [
      cells.filter((cell) => cell.range.leftCol === leftCol),
      cells.filter((cell) => cell.range.bottomRow === bottomRow),
      cells.filter((cell) => cell.range.rightCol === rightCol),
      cells.filter((cell) => cell.range.topRow === topRow),
    ])
    const { widths, heights, attrs } = this.table
    const rect = rectOfRange(range, widths, heights, attrs.direction)
    this.setCache('mergedRect', rect)
    this.updateRect(rect)
  }

  get range(): CellRange {
    return this.getCache<CellRange>('cellsRange') as CellRange
  }
  get rowCount(): number {
    return this.range.bottomRow - this.range.topRow + 1
  }
  get colCount(): number {
    return this.range.rightCol - this.range.leftCol + 1
  }
  get marginH(): number {
    return Math.max(...this.cells.map(({ attrs }) => getCellMargins(attrs)[1] + getCellMargins(attrs)[3]))
  }
  get marginV(): number {
    return Math.max(...this.cells.map(({ attrs }) => getCellMargins(attrs)[0] + getCellMargins(attrs)[2]))
  }

  get width(): number {
    return this.preview.width
  }
  set width(value: number) {
    // Written this way, the test also turns away NaN, which would spread into the column widths.
    if (!(value > 0) || value === this.width) return
    const { marginH, colCount, table, range } = this
    // If the default width were 10 and the usual margin 2, three columns with margins of 6 would
    // need 6 + 8 * 3 = 30.
    const least = leastSize(colCount, marginH, TABLE_CELL_DEFAULT_WIDTH, CELL_DEF_H_MARGIN)
    // Columns get equal shares of the difference, not proportional ones: 10, 20 and 30 set to 90
    // become 20, 30 and 40.
    incAvgValue(table.widths, range.leftCol, colCount, Math.max(value, least))
    // The cached rectangle, the points and the preview still show the old widths until the cells
    // are parsed again.
    this.parseCells(this.cells)
  }

  get height(): number {
    return this.preview.height
  }
  set height(value: number) {
    if (!(value > 0) || value === this.height) return
    const { marginV, rowCount, table, range } = this
    const least = leastSize(rowCount, marginV, TABLE_CELL_DEFAULT_HEIGHT, CELL_DEF_V_MARGIN)
    incAvgValue(table.heights, range.topRow, rowCount, Math.max(value, least))
    this.parseCells(this.cells)
  }

  updateRect(rect: Rect, skipChangePreview = false): void {
    const matrix = this.table.cellTransform
    // The corner order matters: calcGripPoints takes the middle between the first two as the left
    // grip.
    this.points = rectCorners(rect).map((p) => transform(p, matrix))
    if (!skipChangePreview) this.preview = { x: rect.x, y: rect.y, width: rect.width, height: rect.height }
  }

  /** Grips are the edges: 0 left, 1 lower, 2 right, 3 upper. */
  moveGripPointsAt(index: number, newPos: Point, drawingRatio: number): GripMove | undefined {
    const edge = this.getCache<DbTableCell[][]>('gridCells')?.[index]
    if (!edge?.length) return undefined
    const isAcross = index % 2 === 0
    const { direction } = this.table.attrs
    const count = isAcross ? this.colCount : this.rowCount
    // Measured against the points as they are before the move, so it has to come before
    // updateRect. A positive distance points outwards, whichever edge is dragged.
    const move = calcMoveGripPointsAtOptions(this.points, index, newPos, count, drawingRatio, direction)
    if (!move) return undefined
    const { distance } = move
    // The shares add up to the drag: a distance of 6 on an edge of 3 cells passes 2 to each.
    for (const cell of edge)
      cell.changeSize(isAcross ? distance / edge.length : 0, isAcross ? 0 : distance / edge.length)
    const { x, y, width, height } = this.preview
    // The opposite edge stays put. Dragging the left edge out by 5 turns x 10 and width 30 into 5
    // and 35; the upper edge raises y, as y is the top.
    this.updateRect({
      x: index === 0 ? x - distance : x,
      y: index === 3 ? y + distance : y,
      width: isAcross ? width + distance : width,
      height: isAcross ? height : height + distance,
    })
    return move
  }

  draw(renderer: EntityRenderer): RenderGeometry {
    // Starts from the preview, not from `points`: scale, rotation and position are applied below
    // and would otherwise count twice.
    const corners = rectCorners(this.preview)
    const outline = renderer.drawPoints([...corners, corners[0]], { color: FRAME_COLOR, lineWeightValue: 3 })
    const { position, rotate } = this.table.attrs
    const scale = this.table.drawingRatio
    return renderer.drawSubGeometries([outline], {
      scale: { x: scale, y: scale },
      rotate: toRadian(rotate),
      translate: position,
    })
  }
}
