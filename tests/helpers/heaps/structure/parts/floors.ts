import type { Pen } from '#server/sample/pen.ts'
import { rectangle, text } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'
import { CALCULATED, layerOf, type Part } from '../objects.ts'

/** Two floors of a building side by side, with what calculation says of their columns. */

const COLUMN = layerOf('结构-柱子')
const TEXTS = layerOf('结构-文字')
const BAY = 6000
const LETTERS = 200

interface Floor {
  name: string
  side: number
  /** Square millimetres along both sides, and of a corner bar. */
  bars: readonly [B: number, H: number, corner: number]
}

function drawFloor(pen: Pen, [left, bottom]: Pt, { name, side, bars: [B, H, corner] }: Floor): void {
  const half = side / 2
  for (const [i, [column, row]] of [0, 1, 2, 3, 4, 5].map((at) => [at % 3, Math.floor(at / 3)]).entries()) {
    const [x, y] = [left + column * BAY, bottom + row * BAY]
    // The columns in the middle carry more.
    const more = column === 1 ? 1.5 : 1
    const areas = [B, H].map((area) => Math.round(area * more)).join('-')
    const values = [`(0.${45 + i})`, 'G180-90', areas, 'SC50', String(corner)]
    pen.draw(COLUMN, rectangle({ x: [x - half, x + half], y: [y - half, y + half] }))
    pen.draw(CALCULATED, ...values.map((value, line) => text([x + half + 100, y + half - line * 260], LETTERS, value)))
  }
  pen.draw(TEXTS, text([left, bottom - 1500], 400, name))
}

const draw: Part = (pen) => {
  drawFloor(pen, [20_000, -14_000], { name: '0.000~3.600', side: 600, bars: [1200, 1250, 380] })
  drawFloor(pen, [38_000, -14_000], { name: '3.600~7.200', side: 500, bars: [900, 950, 314] })
}
export default draw
