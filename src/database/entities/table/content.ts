/*
 * Lays out a grid of cells as line, text and block records. buildNestedEntities takes the inner
 * rectangle of a cell or merged area from roomIn, lets roomsOf divide it among the contents and
 * hands the pieces to textRecord or blockRecord, while borders needs only the grid. Rooms are in
 * table units, with y pointing up and a rectangle's y at its upper edge; drawingRatio comes in
 * when records are made. missingHeight and the layout share stackOf, so both agree on how much
 * height the texts need.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { Bbox, LineRecord, Point, Rect } from '#geometry/base/types.ts'
import { type Alignment, scaleDelta } from '../text/delta.ts'
import { LINE_HEIGHT } from '../text/layout.ts'
import { VerticalMode } from '../text/layoutTypes.ts'
import { calcPosY, convertCellAlignment, type NestedRecords, rectOfRange, sumOf } from './geoTable.ts'
import {
  type CellContent,
  type CellRange,
  type Cells,
  getCellMargins,
  isContentBlock,
  isMergedCell,
  rangeAt,
  type TableCellRecord,
  type TableDirection,
} from './records.ts'

/** What a table shows: lines, texts and blocks in the frame of its insertion point, as large as in the drawing. */

export interface NestedOptions {
  cells: Cells
  widths: readonly number[]
  heights: readonly number[]
  direction: TableDirection
  drawingRatio: number
  getTextStyle(cell: TableCellRecord, content: CellContent): string | undefined
  /** In the drawing. */
  getTextHeight(content: CellContent, textStyleId: string | undefined): number
  getBlockBbox(extractId: string): Bbox | undefined
  /** The laid-out height of a text in the drawing; only asked for cells with more than one content. */
  measureText(text: ObjectAttrs): number
}

const ownLook = { color: 'ByBlock', lineType: 'ByBlock', lineWeight: -2 }

type Edge = Pick<CellRange, 'topRow' | 'leftCol'>
const sameArea = (a: Edge, b: Edge) => a.topRow === b.topRow && a.leftCol === b.leftCol

/** Lines between cells of different areas, each as long as it goes. */
function borders({ cells, widths, heights, direction, drawingRatio }: NestedOptions): LineRecord[] {
  const lines: LineRecord[] = []
  const [rows, cols] = [heights.length, widths.length]
  const xs = Array.from({ length: cols + 1 }, (_, i) => sumOf(widths, 0, i) * drawingRatio)
  // Line i lies before row i, and one more closes the grid. Heights 5 and 10 at ratio 2 give 0,
  // -10 and -30 when rows run down, 0, 10 and 30 when they run up.
  const ys = Array.from({ length: rows + 1 }, (_, i) => calcPosY(0, sumOf(heights, 0, i), direction) * drawingRatio)
  // The bounds come first, so rangeAt is asked only about cells within the grid, and the outer
  // frame counts as an edge.
  const isEdge = (row: number, col: number, beforeRow: number, beforeCol: number) =>
    beforeRow < 0 ||
    beforeCol < 0 ||
    row >= rows ||
    col >= cols ||
    !sameArea(rangeAt(cells, row, col), rangeAt(cells, beforeRow, beforeCol))
  // Joins neighbouring pieces into one line; `from` is the start of the open run, or -1. With
  // edges at 0, 1 and 3 of 4 columns, add gets (0, 2) and (3, 4).
  const collect = (count: number, along: number, has: (line: number, at: number) => boolean, add: Add) => {
    for (let line = 0; line <= count; line++)
      for (let at = 0, from = -1; at <= along; at++) {
        // The step at `along` has no cell behind it; it closes a run that reaches the far side.
        const goesOn = at < along && has(line, at)
        if (goesOn && from < 0) from = at
        if (goesOn || from < 0) continue
        add(line, from, at)
        from = -1
      }
  }
  type Add = (line: number, from: number, to: number) => void
  collect(
    rows,
    cols,
    (row, col) => isEdge(row, col, row - 1, col),
    (row, from, to) => lines.push({ x1: xs[from], y1: ys[row], x2: xs[to], y2: ys[row] }),
  )
  collect(
    cols,
    rows,
    (col, row) => isEdge(row, col, row, col - 1),
    (col, from, to) => lines.push({ x1: xs[col], y1: ys[from], x2: xs[col], y2: ys[to] }),
  )
  return lines
}

/** -1 left or below, 0 in the middle, 1 right or above. */
interface Anchor {
  across: number
  up: number
}

/**
 * Both lists are indexed by an anchor value plus 1, so their order must stay that of -1, 0 and 1.
 */
const alignments: readonly Alignment[] = ['start', 'middle', 'end']
const modes = [VerticalMode.bottom, VerticalMode.middle, VerticalMode.top] as const

function anchorOf(cell: TableCellRecord): Anchor {
  const { alignment, verticalMode } = convertCellAlignment(cell.alignment)
  return { across: alignments.indexOf(alignment) - 1, up: modes.indexOf(verticalMode) - 1 }
}

/** Which point of a turned text touches the anchor of its cell. Slanting texts stand about the middle. */
function textAnchor({ across, up }: Anchor, degrees: number): Anchor {
  // Brings quarter turns into the range from 0 to below 4: -90 and 270 degrees both give 3, while
  // 45 gives 0.5 and falls through to the middle.
  const turns = (((degrees / 90) % 4) + 4) % 4
  if (turns === 0) return { across, up }
  // In the upper left corner (-1, 1), a text turned by 90 degrees gets (1, 1): it reads upwards,
  // so its end and its top side meet there.
  if (turns === 1) return { across: up, up: 0 - across }
  if (turns === 2) return { across: 0 - across, up: 0 - up }
  if (turns === 3) return { across: 0 - up, up: across }
  return { across: 0, up: 0 }
}

/** The rectangle without its margins. */
function innerRect({ x, y, width, height }: Rect, [top, right, bottom, left]: readonly number[]): Rect {
  return { x: x + left, y: y - top, width: width - left - right, height: height - top - bottom }
}

const pointAt = ({ x, y, width, height }: Rect, { across, up }: Anchor): Point => ({
  x: x + (width * (across + 1)) / 2,
  y: y - (height * (1 - up)) / 2,
})

function textRecord(options: NestedOptions, cell: TableCellRecord, content: CellContent, room: Rect): ObjectAttrs {
  const { drawingRatio } = options
  const rotate = content.textRotate ?? 0
  const anchor = anchorOf(cell)
  const own = textAnchor(anchor, rotate)
  const textStyleId = options.getTextStyle(cell, content)
  // A slanting text is placed by its middle, so it also goes to the middle of the room, whatever
  // the cell's alignment.
  const at = pointAt(room, rotate % 90 ? { across: 0, up: 0 } : anchor)
  // At 90 or 270 degrees the lines run along the room's height, so that is the width at which they
  // wrap.
  const isUpright = Math.abs((rotate / 90) % 2) === 1
  return {
    typeName: ObjectNameEnum.MultiText,
    delta: JSON.stringify(scaleDelta(content.content, drawingRatio)),
    position: { x: at.x * drawingRatio, y: at.y * drawingRatio },
    rotate,
    fontSize: options.getTextHeight(content, textStyleId),
    width: (isUpright ? room.height : room.width) * drawingRatio,
    alignment: alignments[own.across + 1],
    verticalMode: modes[own.up + 1],
    color: content.textColor || 'ByBlock',
    customedProps: { forceSliceLine: true },
    // An empty identifier names the standard style.
    textStyleId: textStyleId ?? '',
  }
}

function blockRecord(options: NestedOptions, cell: TableCellRecord, content: CellContent, room: Rect): ObjectAttrs {
  const { drawingRatio } = options
  const id = content.extractId as string
  // Without a known box the size is zero, which leads to scale 1 and puts the block's origin on
  // the anchor.
  const box = options.getBlockBbox(id) ?? { minX: 0, minY: 0, maxX: 0, maxY: 0 }
  const [width, height] = [box.maxX - box.minX, box.maxY - box.minY]
  // The smaller ratio keeps the whole block inside: 20 by 10 in a room of 60 by 20 gives min(3, 2)
  // = 2. A ratio of 0 or NaN turns into Infinity and so sets no limit.
  const fitting = Math.min(room.width / width || Infinity, room.height / height || Infinity)
  // A scale stored with the content wins over fitting, even if the block then outgrows the cell.
  const scale = content.blockScale || (Number.isFinite(fitting) && fitting > 0 ? fitting : 1)
  const { across, up } = anchorOf(cell)
  const at = pointAt(room, { across, up })
  // The left edge and bottom of the scaled box; the position below subtracts the box's own
  // minimum, since a block's origin need not be its corner.
  const left = at.x - (width * scale * (across + 1)) / 2
  const bottom = at.y - (height * scale * (up + 1)) / 2
  return {
    ...ownLook,
    typeName: ObjectNameEnum.BlockReference,
    ...(id.startsWith('s') ? { symbolId: id } : { extractId: id }),
    position: { x: (left - box.minX * scale) * drawingRatio, y: (bottom - box.minY * scale) * drawingRatio },
    sx: scale * drawingRatio,
    sy: scale * drawingRatio,
    sz: 1,
    rotate: 0,
  }
}

/** How high the contents of a cell are below each other, and what they like to have between them. */
function stackOf(options: NestedOptions, cell: TableCellRecord, room: Rect): { heights: number[]; gap: number } {
  const { contents } = cell
  let gap = 0
  // Blocks share the room evenly by count. Texts are measured at drawing size and divided back
  // into table units; the largest font sets the gap.
  const heights = contents.map((content) => {
    if (isContentBlock(content)) return room.height / contents.length
    const text = textRecord(options, cell, content, room)
    gap = Math.max(gap, ((LINE_HEIGHT - 1) * text.fontSize) / options.drawingRatio)
    return options.measureText(text) / options.drawingRatio
  })
  return { heights, gap }
}

/** The contents of a cell, as a group where its alignment says. */
function roomsOf(options: NestedOptions, cell: TableCellRecord, room: Rect): Rect[] {
  const count = cell.contents.length
  if (count < 2) return [room]
  const { heights, gap } = stackOf(options, cell, room)
  // The gap shrinks to what the room can spare and never goes below 0, so contents that are too
  // high touch but do not overlap.
  const between = Math.max(0, Math.min(gap, (room.height - sumOf(heights)) / (count - 1)))
  const free = room.height - sumOf(heights) - between * (count - 1)
  // Shifts the group down by none, half or all of the free height. A room of 100 with two texts of
  // 20 and a gap of 5 leaves 55, so a centred group starts 27.5 below the top. When the contents
  // are too high, `free` is negative and a centred group starts above the room.
  let y = room.y - (free * (1 - anchorOf(cell).up)) / 2
  return heights.map((height) => {
    const own = { ...room, y, height }
    y -= height + between
    return own
  })
}

const roomIn = ({ cells, widths, heights, direction }: NestedOptions, row: number, col: number): Rect =>
  innerRect(rectOfRange(rangeAt(cells, row, col), widths, heights, direction), getCellMargins(cells[row][col]))

/** By how much the area that begins here is too low for the texts in it. */
export function missingHeight(options: NestedOptions, row: number, col: number): number {
  const cell = options.cells[row][col]
  // Blocks do not ask for height, so one block among the contents is enough to skip the check.
  if (!cell.contents.length || cell.contents.some(isContentBlock)) return 0
  const room = roomIn(options, row, col)
  const { heights, gap } = stackOf(options, cell, room)
  const missing = sumOf(heights) - room.height
  // Gaps alone do not make a cell too low, as roomsOf can squeeze them to 0. Once it must grow,
  // they are added: texts of 8 and 8 with a gap of 2 in a room of 10 give 6 + 2 = 8.
  return missing > DEFAULT_TOL ? missing + gap * (heights.length - 1) : 0
}

export function buildNestedEntities(options: NestedOptions): NestedRecords {
  const { cells } = options
  const texts: ObjectAttrs[] = []
  const blocks: ObjectAttrs[] = []
  for (const [r, row] of cells.entries())
    for (const [c, cell] of row.entries()) {
      // Of a merged area only the first cell is laid out; its room already spans the whole area.
      if (isMergedCell(cell) && (cell.topRow !== r || cell.leftCol !== c)) continue
      const rooms = roomsOf(options, cell, roomIn(options, r, c))
      for (const [i, content] of cell.contents.entries())
        if (isContentBlock(content)) blocks.push(blockRecord(options, cell, content, rooms[i]))
        else texts.push(textRecord(options, cell, content, rooms[i]))
    }
  return {
    borders: borders(options).map((line) => ({ ...ownLook, ...line, typeName: ObjectNameEnum.Line })),
    texts,
    blocks,
  }
}
