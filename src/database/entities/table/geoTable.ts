import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { toRadian } from '#geometry/base/angle.ts'
import { isPointInBbox, rectToBbox } from '#geometry/base/bboxMath.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import { GeoPolygon } from '#geometry/polygon/polygon.ts'
import { GeoRect } from '#geometry/polygon/rect.ts'
import { rectCorners } from '#geometry/polygon/rectMath.ts'
import type { LineRecord, MatrixRecord, Point, Rect } from '#geometry/base/types.ts'
import { dot, midPoint, rotateVector, sub, transform, unit } from '#geometry/base/vec.ts'
import { combined, placementMatrix, placementOf } from '../block/placement.ts'
import { type Alignment, type Delta, scaleDelta } from '../text/delta.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { GeoMultiText } from '../text/placement.ts'
import {
  buildDefaultCell,
  buildDefaultContent,
  type CellContent,
  type CellRange,
  type Cells,
  containCellRange,
  defaultCellRange,
  getCellMargins,
  getCellType,
  getContentTextStyle,
  getTableDefaultTemplate,
  isContentBlock,
  isContentFormula,
  isContentText,
  mergeCellRange,
  TABLE_CELL_DEFAULT_HEIGHT,
  TABLE_CELL_DEFAULT_WIDTH,
  TABLE_CONTENT_DEFAULT_TEXT_HEIGHT,
  TableCellAlignment,
  type TableCellRecord,
  TableDirection,
  TableIntersectionType,
} from './records.ts'

/** Measures of tables, and which cells a region meets. */

export type Region = Rect | readonly Point[]

export interface CellInFrame {
  range: CellRange
  /** In table units, from the insertion point. */
  originRect: Rect
}

export const convertRectToPoints = (region: Region): Point[] =>
  Array.isArray(region) ? [...region] : rectCorners(region as Rect)

// ----- regions -----

/** Middles of the left, the bottom, the right and the top edge. */
export function calcGripPoints(points: readonly Point[]): Point[] {
  if (points.length < 4) return []
  return [0, 1, 2, 3].map((i) => midPoint(points[i], points[(i + 1) % 4]))
}

export function calcIntersectedWithTable(region: Region, endPoints: Point[], simple = false): TableIntersectionType {
  const points = convertRectToPoints(region)
  const share = new GeoPolygon(endPoints).overlapAreaRatioOfSelf(points)
  if (share === 100)
    return simple ? TableIntersectionType.RegionIntersectsTable : TableIntersectionType.RegionContainsTable
  // Of a large table a click covers next to nothing.
  if (GeoRect.containPoints(endPoints, points)) return TableIntersectionType.TableContainsRegion
  return share === 0 ? TableIntersectionType.Disjoint : TableIntersectionType.RegionIntersectsTable
}

export function isIntersectedWithCell(
  { originRect }: Pick<CellInFrame, 'originRect'>,
  rectPoints: readonly Point[],
  onlyPoint = false,
): boolean {
  if (onlyPoint || rectPoints.length === 1) return isPointInBbox(rectToBbox(originRect), rectPoints[0])
  return GeoRect.containPoints(rectCorners(originRect), rectPoints) || GeoRect.intersectPoints(originRect, rectPoints)
}

/** The block of cells around all that the region touches. */
export function calcIntersectedWithCells<C extends CellInFrame>(
  rect: Rect,
  tf: MatrixRecord,
  _drawingRatio: number,
  cells: readonly C[],
): C[] {
  const points = rectCorners(rect).map((p) => transform(p, tf))
  const range = defaultCellRange()
  for (const cell of cells) if (isIntersectedWithCell(cell, points)) mergeCellRange(range, cell.range)
  return cells.filter((cell) => containCellRange(range, cell.range))
}

// ----- sizes -----

/** Widths of the columns and heights of the rows: each as large as its largest cell asks for. */
export function calcCellsSize(
  cells: Cells,
  callback?: (cell: TableCellRecord, row: number, col: number) => void,
): [widths: number[], heights: number[]] {
  const widths: number[] = []
  const heights: number[] = []
  for (const [r, row] of cells.entries())
    for (const [c, cell] of row.entries()) {
      const width = cell.cellWidth > 0 ? cell.cellWidth : TABLE_CELL_DEFAULT_WIDTH
      const height = cell.cellHeight > 0 ? cell.cellHeight : TABLE_CELL_DEFAULT_HEIGHT
      widths[c] = Math.max(widths[c] ?? 0, width)
      heights[r] = Math.max(heights[r] ?? 0, height)
      callback?.(cell, r, c)
    }
  return [widths, heights]
}

export const sumOf = (sizes: readonly number[], from = 0, to = sizes.length): number => {
  let sum = 0
  for (let i = from; i < to; i++) sum += sizes[i] ?? 0
  return sum
}

/** Spreads a size over lines of which each keeps its share of the difference. */
export function incAvgValue(sizes: number[], from: number, count: number, total: number): void {
  const share = (total - sumOf(sizes, from, from + count)) / count
  for (let i = from; i < from + count; i++) sizes[i] += share
}

export const incScaleValue = (sizes: readonly number[], factor: number): number[] => sizes.map((size) => size * factor)

/** Columns follow each other to the right, rows to the side that the table says. */
export const calcPosX = (x: number, width: number): number => x + width
export const calcPosY = (y: number, height: number, direction: TableDirection): number =>
  direction === TableDirection.BottomToTop ? y + height : y - height

/** A range of cells in the frame of the table: the insertion point is the origin. */
export function rectOfRange(
  { topRow, bottomRow, leftCol, rightCol }: CellRange,
  widths: readonly number[],
  heights: readonly number[],
  direction: TableDirection = TableDirection.TopToBottom,
): Rect {
  const height = sumOf(heights, topRow, bottomRow + 1)
  const start = calcPosY(0, sumOf(heights, 0, topRow), direction)
  return {
    x: calcPosX(0, sumOf(widths, 0, leftCol)),
    y: Math.max(start, calcPosY(start, height, direction)),
    width: sumOf(widths, leftCol, rightCol + 1),
    height,
  }
}

/** A cell grows with its text. The indexes are those of its row and column; also true for a text that fits exactly. */
export function adaptCellSize(
  [row, col]: readonly [number, number],
  widths: number[],
  heights: number[],
  margin: readonly number[],
  { width = 0, height = 0 }: { width?: number; height?: number },
): boolean {
  const neededHeight = height + margin[0] + margin[2]
  const neededWidth = width + margin[1] + margin[3]
  const [higher, wider] = [neededHeight >= heights[row], neededWidth >= widths[col]]
  if (higher) heights[row] = neededHeight
  if (wider) widths[col] = neededWidth
  return higher || wider
}

/** From the frame of the cells to the drawing. */
export function buildTransform(position: Point, radians: number, drawingRatio: number): [Matrix] {
  return [new Matrix().scale(drawingRatio).rotate(radians).translate(position)]
}

export interface GripMove {
  /** By how much the range grows, in table units. */
  distance: number
  /** The moved edge as seen from the insertion point. */
  grip: number
  /** How far the insertion point moves when that edge is one of its own. */
  offset: Point
}

/**
 * What dragging an edge of a range to a point means. `count` is the number of rows or columns that share it; none gets
 * narrower than its margins.
 */
export function calcMoveGripPointsAtOptions(
  points: readonly Point[],
  index: number,
  newPos: Point,
  count: number,
  drawingRatio: number,
  direction: TableDirection = TableDirection.TopToBottom,
): GripMove | undefined {
  const grips = calcGripPoints(points)
  const grip = grips[index]
  const opposite = grips[(index + 2) % 4]
  if (!grip) return undefined
  const across = sub(grip, opposite)
  const outwards = unit(across)
  const size = Math.hypot(across.x, across.y) / drawingRatio
  const least = Math.min(count * 2, size)
  const distance = Math.max(dot(sub(newPos, grip), outwards) / drawingRatio, least - size)
  if (!distance) return undefined
  const isSwapped = direction === TableDirection.BottomToTop && index % 2 === 1
  const way = distance * drawingRatio
  return {
    distance,
    grip: isSwapped ? 4 - index : index,
    offset: { x: outwards.x * way, y: outwards.y * way },
  }
}

// ----- new tables -----

export interface TableOptions extends ObjectAttrs {
  rows?: number
  cols?: number
  colWidth?: number
  rowHeight?: number
  textStyleId?: string
}

export function buildTableAttributes(options: TableOptions = {}, textHeight?: number): ObjectAttrs {
  const template = getTableDefaultTemplate()
  const { colWidth = template.colWidth, rowHeight = template.rowHeight, textStyleId, ...own } = options
  const { rows = template.rows, cols = template.cols } = options
  const attrs: ObjectAttrs = {
    customedProps: {},
    position: { x: 0, y: 0 },
    rotate: 0,
    sx: 1,
    sy: 1,
    sz: 1,
    annos: [],
    breakHeights: [],
    breakPositions: [],
    direction: TableDirection.TopToBottom,
    rows,
    cols,
    width: colWidth * cols,
    height: rowHeight * rows,
    cells: [],
    lineWeight: -1,
    ...own,
  }
  if (!options.cells)
    attrs.cells = Array.from({ length: rows }, () =>
      Array.from({ length: cols }, () => buildDefaultCell(colWidth, rowHeight, textStyleId, textHeight)),
    )
  return attrs
}

// ----- alignment -----

const horizontals = ['left', 'center', 'right'] as const
const verticals = ['top', 'middle', 'bottom'] as const
const names = ['left', 'middle', 'right'] as const
const sides = ['Up', 'Middle', 'Down'] as const

const partsOf = (alignment: TableCellAlignment | undefined) => {
  const index = (alignment && alignment >= 1 && alignment <= 9 ? alignment : TableCellAlignment.Center) - 1
  return { column: index % 3, row: Math.floor(index / 3) }
}

export function parseAlignment(alignment: TableCellAlignment | undefined) {
  const { column, row } = partsOf(alignment)
  return { horizontal: horizontals[column], vertical: verticals[row] }
}

export function convertCellAlignment(alignment: TableCellAlignment | undefined): {
  alignment: Alignment
  verticalMode: VerticalMode
} {
  const { column, row } = partsOf(alignment)
  return {
    alignment: (['start', 'middle', 'end'] as const)[column],
    verticalMode: ([VerticalMode.top, VerticalMode.middle, VerticalMode.bottom] as const)[row],
  }
}

export function cellAlignmentToAlignment(alignment: TableCellAlignment | undefined): string {
  const { column, row } = partsOf(alignment)
  return names[column] + sides[row]
}

export function alignmentToCellAlignment(name: string): TableCellAlignment {
  const all = Object.values(TableCellAlignment)
  return all.find((alignment) => cellAlignmentToAlignment(alignment) === name) ?? TableCellAlignment.Center
}

// ----- texts of cells -----

export function calcMultiTextDeltaAndFontSizeByRatio(ratio: number, data: { delta: Delta; fontSize: number }) {
  return { delta: JSON.stringify(scaleDelta(data.delta, ratio)), fontSize: data.fontSize * ratio }
}

/** An edited text as its cell keeps it: in table units, wherever it was shown. */
export function formatMultiTextAttrsByRatio(
  drawingRatio: number,
  attrs: ObjectAttrs,
  alignment: TableCellAlignment | undefined,
): ObjectAttrs {
  return {
    ...attrs,
    ...calcMultiTextDeltaAndFontSizeByRatio(1 / drawingRatio, { delta: attrs.delta, fontSize: attrs.fontSize }),
    width: (attrs.width ?? 0) / drawingRatio,
    customedProps: { forceSliceLine: true },
    ...convertCellAlignment(alignment),
  }
}

export function convertMultiTextToContent({ delta, textStyleId, fontSize, rotate, color }: ObjectAttrs): CellContent {
  return {
    textStyle: textStyleId,
    textHeight: fontSize,
    textRotate: rotate,
    textColor: color,
    content: delta ?? '[{"insert":""}]',
  }
}

/** In the drawing. A height that only the style gives is one of the drawing already. */
export function getRealTextHeight(
  drawing: DbDrawing,
  drawingRatio: number,
  textHeight: number | undefined,
  textStyleId: string | undefined,
): number {
  if (typeof textHeight === 'number' && textHeight > 0) return textHeight * drawingRatio
  const size = drawing.getTextStyleById(textStyleId)?.attrs.textSize
  return size > 0 ? size : TABLE_CONTENT_DEFAULT_TEXT_HEIGHT * drawingRatio
}

// ----- generated records -----

export interface NestedRecords {
  borders: (LineRecord & ObjectAttrs)[]
  texts: ObjectAttrs[]
  blocks: ObjectAttrs[]
}

export function transformNestedEntities({ borders, texts, blocks }: NestedRecords, tf: MatrixRecord): ObjectAttrs[] {
  const scale = Math.abs(Matrix.create(tf).extract().scaleX)
  return [
    ...borders.map((line) => {
      const [a, b] = [transform({ x: line.x1, y: line.y1 }, tf), transform({ x: line.x2, y: line.y2 }, tf)]
      return { ...line, x1: a.x, y1: a.y, x2: b.x, y2: b.y }
    }),
    ...texts.map((text) => ({
      ...text,
      ...GeoMultiText.transformBy(text.position, text.rotate ?? 0, tf),
      fontSize: text.fontSize * scale,
    })),
    ...blocks.map((block) => {
      const placement = block as Parameters<typeof placementMatrix>[0]
      return { ...block, ...placementOf(combined(tf, placementMatrix(placement)), placement.sy) }
    }),
  ]
}

/** Whether an entity is part of a block, at any depth. */
export function isInBlock(entity: DbEntity): boolean {
  const outside = new Set<string>([
    ObjectNameEnum.Project,
    ObjectNameEnum.Drawing,
    ObjectNameEnum.Layout,
    ObjectNameEnum.Symbol,
  ])
  for (let parent: DbObject | undefined = entity.parent; parent; parent = parent.parent) {
    if (outside.has(parent.typeName)) return false
    if (parent.typeName === ObjectNameEnum.Extract || parent.typeName === ObjectNameEnum.BlockReference) return true
  }
  return false
}

/** The size of a picture before it was scaled, or as it is laid over something. */
export function calcOrigin<T extends { width: number; height: number; scale: number; angle?: number }>(
  target: T,
  overlay?: number,
): T {
  const isLaidOver = overlay !== undefined && overlay > 0
  if (isLaidOver && target.angle) {
    const { x, y } = rotateVector({ x: target.width, y: -target.height }, -toRadian(target.angle))
    target.width = x
    target.height = Math.abs(y)
  }
  const factor = (isLaidOver ? overlay : 1) / target.scale
  target.width *= factor
  target.height *= factor
  return target
}

/** The same operations under their established name. */
export const GeoTable = {
  calcGripPoints,
  calcIntersectedWithTable,
  calcIntersectedWithCells,
  isIntersectedWithCell,
  calcCellsSize,
  calcMoveGripPointsAtOptions,
  transformNestedEntities,
  buildTableAttributes,
  buildDefaultContent,
  buildDefaultCell,
  convertMultiTextToContent,
  calcMultiTextDeltaAndFontSizeByRatio,
  formatMultiTextAttrsByRatio,
  getCellMargins,
  getCellType,
  getContentTextStyle,
  mergeCellRange,
  isContentBlock,
  isContentFormula,
  isContentText,
} as const
