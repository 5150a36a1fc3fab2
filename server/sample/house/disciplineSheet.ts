import { newLayer } from '../../drawings.ts'
import { defineTitleBlock, frameOf, sheetSizes, stripOf, top, values, viewport } from '../floorPlan/sheet.ts'
import type { Pen } from '../pen.ts'
import { line, point, type Shape, text } from '../records.ts'
import { box, type Pt } from '../regions.ts'

/** What a discipline hands over: its plan on one A2 sheet, with what explains it beside the title block. */

export interface DisciplineSheet {
  name: string
  title: string
  number: string
  /** What is in the middle. */
  center: Pt
  /** Beside the plan: so much room at its right, and what is shown there. */
  details?: { width: number; center: Pt; scale: number }
  notes: readonly string[]
  /** What the signs of the plan mean. */
  legend: readonly Sign[]
  tables?: readonly Shape[]
}

interface Sign {
  name: string
  layer: string
  /** A symbol of the library, so much larger than it is drawn; without one the line of the layer. */
  symbolId?: string
  scale?: number
}

const SIZE = 'A2'
const frame = frameOf(sheetSizes[SIZE])
const strip = stripOf(frame)
const GAP = 2
/** Between two places along the sheet. */
const viewOf = (from: number, to: number) => box(from + GAP, frame.y[0] + GAP, to - GAP, frame.y[1] - GAP)
/** Where tables belong. */
export const besidePlan: Pt = [strip, top]

const [NOTES, LEGEND] = [frame.y[1] - 5, frame.y[1] - 110]

function drawLegend(paper: Pen, legend: readonly Sign[]): void {
  const left = strip + 4
  paper.draw('Title block', text([left, LEGEND], 3.5, 'Legend', { edge: 3 }))
  for (const [i, { name, layer, symbolId, scale = 1 }] of legend.entries()) {
    const y = LEGEND - 13 - 9 * i
    const look = { position: point([left + 9, y]), rotate: 0, sx: scale, sy: scale, sz: 1 }
    const sign: Shape = symbolId ? { type: 'blockReference', symbolId, ...look } : line([left, y], [left + 18, y])
    paper.draw(layer, sign)
    paper.draw('Title block', text([left + 24, y], 2.5, name, { edge: 2 }))
  }
}

export function drawDisciplineSheet(pen: Pen, drawingId: string, sheet: DisciplineSheet): void {
  const { name, title, number, center, details, notes, legend, tables = [] } = sheet
  pen.define('layer', 'Title block', newLayer(drawingId, { name: 'Title block', lineWeight: 25 }))
  const viewports = { name: 'Viewports', color: '8', printing: false }
  pen.define('layer', 'Viewports', newLayer(drawingId, viewports))
  defineTitleBlock(pen, SIZE)
  const paper = pen.inside(pen.define('layout', name))
  const middle = strip - (details?.width ?? 0)
  paper.draw(
    'Viewports',
    viewport(pen, { border: viewOf(frame.x[0], middle), center, scale: 1 / pen.ratio, frozen: [] }),
    ...(details
      ? [viewport(pen, { ...details, border: viewOf(middle, strip), scale: 1 / details.scale, frozen: [] })]
      : []),
  )
  const edit = {
    ...values,
    TITLE: title,
    NUMBER: number,
    SCALE: [pen.ratio, ...(details ? [details.scale] : [])].map((scale) => `1:${scale}`).join(', '),
    SHEET: SIZE,
  }
  paper.insert('Title block', `Title block ${SIZE}`, [0, 0], { edit })
  const numbered = notes.map((note, i) => `${i + 1}. ${note}`).join('\n')
  paper.draw(
    'Title block',
    text([strip + 4, NOTES], 3.5, 'Notes', { edge: 3 }),
    text([strip + 4, NOTES - 8], 2.5, numbered, { edge: 3, width: frame.x[1] - strip - 8 }),
  )
  drawLegend(paper, legend)
  paper.draw('Title block', ...tables)
}
