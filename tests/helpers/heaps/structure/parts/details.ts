/*
 * Draws bare column outlines, sections with hoop and bars, and a table of two columns, each placed
 * by a lower left corner given in `draw`. The sections in the table come from the same function as
 * the free ones. Layer names are looked up on import, so a purpose that the standard lacks throws
 * before anything is drawn.
 */
import type { Pen } from '#server/sample/pen.ts'
import { type Corner, outline, polyline, rectangle, text } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'
import { layerOf, type Part } from '../objects.ts'

/** Outlines that wait for their bars, details that have them, and a table with details that waits for its texts. */

const COLUMN = layerOf('结构-柱子')
const BARS = layerOf('结构-详图纵筋')
const HOOPS = layerOf('结构-详图箍筋')
const TEXTS = layerOf('结构-文字')
const LETTERS = 200

const moved = ([x, y]: Pt, corners: readonly Corner[]): Corner[] =>
  corners.map(([cx, cy, ...radius]) => [x + cx, y + cy, ...radius] as Corner)

/** A circle of twice its radius, filled by the width of its line. */
const disc = ([x, y]: Pt, radius: number) =>
  outline(
    [
      [x - radius / 2, y, radius / 2],
      [x + radius / 2, y, radius / 2],
    ],
    { width: radius },
  )
const round = ([x, y]: Pt, radius: number) =>
  outline([
    [x - radius, y, radius],
    [x + radius, y, radius],
  ])

const shapes: Record<string, Corner[]> = {
  // Clockwise, as some draw it.
  '600 x 600': [
    [0, 0],
    [0, 600],
    [600, 600],
    [600, 0],
  ],
  '1200 x 200': [
    [0, 0],
    [1200, 0],
    [1200, 200],
    [0, 200],
  ],
  L: [
    [0, 0],
    [1000, 0],
    [1000, 250],
    [250, 250],
    [250, 800],
    [0, 800],
  ],
  T: [
    [400, 0],
    [650, 0],
    [650, 600],
    [1050, 600],
    [1050, 850],
    [0, 850],
    [0, 600],
    [400, 600],
  ],
}

function drawOutlines(pen: Pen, [x, y]: Pt): void {
  const all = Object.entries(shapes)
  all.forEach(([name, corners], i) => {
    pen.draw(COLUMN, outline(moved([x + i * 3000, y], corners)))
    pen.draw(TEXTS, text([x + i * 3000, y + 1100], LETTERS, name))
  })
  pen.draw(COLUMN, round([x + all.length * 3000 + 350, y + 350], 350))
  pen.draw(TEXTS, text([x + all.length * 3000, y + 1100], LETTERS, 'R 350'))
}

/** A section with a tie, and bars along its sides. */
function drawDetail(pen: Pen, [x, y]: Pt, [width, height]: Pt, [across, up]: Pt): void {
  // Bars of radius 10 at an inset of 38 reach out to 28, just where the hoop of width 8 around 24
  // ends, so they touch it from within.
  const box = (inset: number) => ({ x: [x + inset, x + width - inset], y: [y + inset, y + height - inset] }) as const
  pen.draw(COLUMN, rectangle({ x: [x, x + width], y: [y, y + height] }))
  pen.draw(HOOPS, rectangle({ x: [...box(24).x], y: [...box(24).y] }, { width: 8 }))
  const { x: xs, y: ys } = box(38)
  // Both ends count: 4 places from 38 to 562 are 524 / 3 apart. A count of 1 would give NaN.
  const places = (from: number, to: number, count: number) =>
    Array.from({ length: count }, (_, i) => from + ((to - from) * i) / (count - 1))
  const rows = places(ys[0], ys[1], up)
  // The lowest and highest rows are full, those between have a bar at either side: 4 by 4 gives 4
  // + 2 + 2 + 4 = 12.
  const dots = rows.flatMap((at, i) =>
    places(xs[0], xs[1], i === 0 || i === up - 1 ? across : 2).map((dx): Pt => [dx, at]),
  )
  pen.draw(BARS, ...dots.map((at) => disc(at, 10)))
}

const TABLE = { width: 3000, rows: [400, 400, 400, 400, 3000] }

/** One line that runs along all the lines of a column of the table. */
function tableLine([x, y]: Pt): Corner[] {
  const right = x + TABLE.width
  const heights = TABLE.rows.map((_, i) => y + TABLE.rows.slice(0, i + 1).reduce((sum, height) => sum + height, 0))
  const top = heights[heights.length - 1]
  // The frame has the top line already. Every other row line runs backwards, so that the step up
  // to the next one lies on a side of the table and doesn't cross a cell.
  const across = heights.slice(0, -1).flatMap((height, i): Corner[] => {
    const [from, to] = i % 2 ? [right, x] : [x, right]
    return [
      [from, height],
      [to, height],
    ]
  })
  return [[x, top], [right, top], [right, y], [x, y], [x, top], [x, y], ...across]
}

const draw: Part = (pen) => {
  drawOutlines(pen, [0, -5000])
  drawDetail(pen, [0, -8000], [600, 600], [4, 4])
  drawDetail(pen, [3000, -8000], [800, 300], [5, 2])
  const table: Pt = [0, -14_000]
  // The four low rows make 1600 and half of the tall one 1500, so this changes along with
  // `TABLE.rows`.
  const middle = table[1] + 1600 + 1500
  for (const [i, width] of [500, 700].entries()) {
    const x = table[0] + i * TABLE.width
    pen.draw('TAB', polyline(tableLine([x, table[1]])))
    drawDetail(pen, [x + (TABLE.width - width) / 2, middle - width / 2], [width, width], [4, 4])
  }
}
export default draw
