import type { Pen } from '#server/sample/pen.ts'
import { line, outline, rectangle, text } from '#server/sample/records.ts'
import type { Pt } from '#server/sample/regions.ts'
import { layerOf, type Part } from '../objects.ts'

/** Piles with the loads that they carry, labels of bars, and a table whose texts aren't in the middle of their cells. */

const COLUMN = layerOf('结构-柱子')
const TEXTS = layerOf('结构-文字')
const LETTERS = 200
const HALF_DIGIT = LETTERS * 0.4
const RADIUS = 400
/** The steel grade of a label is a sign of its own. */
const HRB400 = '\uE532'

const piles: readonly [Pt, load: number][] = [
  [[0, 0], 800],
  [[1800, 0], 1200],
  [[0, 1800], 900],
  [[1800, 1800], 1100],
]

function drawPile(pen: Pen, [x, y]: Pt, load: number): void {
  pen.draw(
    COLUMN,
    outline([
      [x - RADIUS, y, RADIUS],
      [x + RADIUS, y, RADIUS],
    ]),
  )
  const digits = String(load)
  pen.draw(TEXTS, text([x - digits.length * HALF_DIGIT, y - LETTERS / 2], LETTERS, digits))
}

function drawTable(pen: Pen, [x, y]: Pt): void {
  const [width, height] = [1800, 500]
  pen.draw(
    'TAB',
    rectangle({ x: [x, x + 2 * width], y: [y, y + height] }),
    line([x + width, y], [x + width, y + height]),
  )
  pen.draw(TEXTS, text([x + 20, y + 20], LETTERS, 'C30'), text([x + width + 20, y + 250], LETTERS, 'HRB400'))
}

const draw: Part = (pen) => {
  const corner: Pt = [9000, -10_500]
  for (const [[x, y], load] of piles) drawPile(pen, [corner[0] + x, corner[1] + y], load)
  for (const [i, label] of [`4${HRB400}22+8${HRB400}18`, `4${HRB400}25+4${HRB400}20+4${HRB400}16`].entries())
    pen.draw(TEXTS, text([corner[0], corner[1] - 1500 - i * 500], 300, label))
  drawTable(pen, [corner[0], corner[1] - 3200])
}
export default draw
