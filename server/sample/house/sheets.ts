/*
 * Lays out the finished model on paper: each entry becomes a layout with one viewport, a filled-in
 * title block and a note. The layers and the block "Title block A3" must be defined before.
 */
import { layerOf } from '../architecture/objects.ts'
import { values, viewport } from '../floorPlan/sheet.ts'
import type { Pen } from '../pen.ts'
import { text } from '../records.ts'
import { box, type Pt } from '../regions.ts'

/** Two A3 sheets of one model: the whole floor, and its openings twice as large. */

interface Sheet {
  name: string
  title: string
  number: string
  /** What is in the middle. */
  center: Pt
  scale: number
  /** Layers that it leaves out. */
  frozen: readonly string[]
}

const sheets: readonly Sheet[] = [
  { name: 'Ground floor', title: 'Ground floor plan', number: 'A-101', center: [6300, 3900], scale: 100, frozen: [] },
  {
    name: 'Openings',
    title: 'Doors and windows',
    number: 'A-102',
    center: [6150, 4500],
    scale: 50,
    frozen: ['AXIS', 'AXIS_DIMENSION', 'SYMBOL'].map(layerOf),
  },
]

/**
 * The window is 300 by 273 on paper, which shows 15 by 13.65 metres at 1:50, enough for the whole
 * house.
 */
const view = box(22, 12, 322, 285)

export function drawSheets(pen: Pen): void {
  for (const { name, title, number, center, scale, frozen } of sheets) {
    // Whatever this pen draws belongs to the layout instead of the model.
    const paper = pen.inside(pen.define('layout', name))
    paper.draw('Viewports', viewport(pen, { border: view, center, scale: 1 / scale, frozen }))
    // The shared values come first so that those of the sheet replace them.
    const edit = { ...values, TITLE: title, NUMBER: number, SCALE: `1:${scale}` }
    paper.insert('Title block', 'Title block A3', [0, 0], { edit })
    paper.draw('Title block', text([328, 282], 2.5, 'All dimensions are in millimeters.', { edge: 3, width: 78 }))
  }
}
