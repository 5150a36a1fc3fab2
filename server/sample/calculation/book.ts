import { newLayer } from '../../drawings.ts'
import type { Pen } from '../pen.ts'
import { line, rectangle, text } from '../records.ts'
import type { Pt } from '../regions.ts'

/** What a calculation says of one floor: sections, and beside them what they need. */

const [COLUMNS, BEAMS, COLUMN_TEXTS, BEAM_TEXTS] = ['COLUMN', 'VCS_BEAM', 'VCS_COLUMN_TEXT', 'VCS_BEAM_TEXT']
const colors = { [COLUMNS]: '7', [BEAMS]: '8', [COLUMN_TEXTS]: '3', [BEAM_TEXTS]: '4' }

const [ACROSS, ROWS] = [5, 4]
const BAY = 6000
const HALF = 300
const LETTERS = 200
/** Lines of what is said of a column, above and below the beam that begins there. */
const LINES = [680, 440, 200, -380, -620]

/** Of the columns and beams that a later calculation finds weaker, every third one, by how much it asks for more. */
const MORE = 1.25

export function drawBook(pen: Pen, drawingId: string, isLater: boolean): void {
  for (const [name, color] of Object.entries(colors))
    pen.define('layer', name, newLayer(drawingId, { name, color, lineType: 'Continuous', lineWeight: -3, desc: '' }))
  pen.define('textStyle', 'Calculation', {
    standard: true,
    current: true,
    fileName: 'arial',
    bigFontFileName: 'simsun',
    textSize: 0,
    widthFactor: 1,
  })
  for (let i = 0; i < ACROSS * ROWS; i++) {
    const [column, row] = [i % ACROSS, Math.floor(i / ACROSS)]
    const [x, y]: Pt = [column * BAY, row * BAY]
    const factor = isLater && i % 3 === 0 ? MORE : 1
    const area = (usual: number) => Math.round(usual * factor)
    // Those inside carry more.
    const isInside = column > 0 && column < ACROSS - 1 && row > 0 && row < ROWS - 1
    const [B, H, corner] = isInside ? [1600, 1650, 491] : [1200, 1250, 380]
    const values = [
      `(${(0.4 + i / 100).toFixed(2)})`,
      `G${area(180)}-${area(90)}`,
      `${area(B)}-${area(H)}`,
      'SC50',
      String(corner),
    ]
    pen.draw(COLUMNS, rectangle({ x: [x - HALF, x + HALF], y: [y - HALF, y + HALF] }))
    pen.draw(COLUMN_TEXTS, ...values.map((value, at) => text([x + HALF + 100, y + LINES[at]], LETTERS, value)))
    if (column === ACROSS - 1) continue
    const ratios = [1.2, 0.8, 1].map((ratio) => (ratio * factor).toFixed(2))
    const [start, end] = [x + HALF, x + BAY - HALF]
    pen.draw(BEAMS, ...[-125, 125].map((side) => line([start, y + side], [end, y + side])))
    pen.draw(BEAM_TEXTS, text([x + 0.6 * BAY, y + 200], LETTERS, `(%)${ratios.join('-')}`, { align: 'middle' }))
  }
}
