/*
 * Lays out the printed sheet in paper millimetres. defineTitleBlock turns the rows of entries into
 * a block with fillable fields, and drawSheet inserts that block into the layout with the matching
 * values. Two viewports show the same model at different scales with different layers hidden.
 * Schedules, materials and notes fill the space around them, at positions derived partly from the
 * frame and partly fixed for A3.
 */
import { doors, sizes, windows } from './house.ts'
import type { Pen } from '../pen.ts'
import { type Box, box, type Pt } from '../regions.ts'
import { field, hatch, line, point, rectangle, type Shape, text } from '../records.ts'
import { table } from '../tables.ts'

/** The sheet that is printed: A3 with its title block, the plan, a detail, and what explains them. Paper millimetres. */

export const sheetSizes = { A3: box(0, 0, 420, 297), A2: box(0, 0, 594, 420) }
export type SheetSize = keyof typeof sheetSizes
/** Within which one draws. */
export const frameOf = ({ x, y }: Box): Box => box(20, 10, x[1] - 10, y[1] - 10)
/** Where the title block begins. */
export const stripOf = (frame: Box): number => frame.x[1] - 86
/**
 * For A3 the frame runs from 20 to 410 and from 10 to 287, and the strip starts at 324.
 * defineTitleBlock works out its own pair for the size it is given.
 */
const frame = frameOf(sheetSizes.A3)
const strip = stripOf(frame)

// ----- title block -----

interface Entry {
  label: string
  /**
   * The key that ties the field in the block to its entry in values, so it must be unique among
   * the rows.
   */
  name: string
  value: string
  height?: number
}
/** Rows from below, each with its height and entries side by side. */
const rows: readonly (readonly [height: number, ...entries: Entry[]])[] = [
  [
    18,
    { label: 'Drawing number', name: 'NUMBER', value: 'A-101', height: 6 },
    { label: 'Revision', name: 'REVISION', value: '0', height: 6 },
  ],
  [
    12,
    { label: 'Scale', name: 'SCALE', value: '1:100, 1:20' },
    { label: 'Sheet', name: 'SHEET', value: 'A3' },
    { label: 'Date', name: 'DATE', value: new Date().toISOString().slice(0, 10) },
  ],
  [
    12,
    { label: 'Drawn by', name: 'DRAWN', value: 'M. Weber' },
    { label: 'Checked by', name: 'CHECKED', value: 'L. Chen' },
  ],
  [18, { label: 'Drawing', name: 'TITLE', value: 'Ground floor plan', height: 5 }],
  [14, { label: 'Client', name: 'CLIENT', value: 'Family Lindgren' }],
  [14, { label: 'Site', name: 'SITE', value: '12 Orchard Lane' }],
  [18, { label: 'Project', name: 'PROJECT', value: 'House in the orchard', height: 5 }],
]

/** Of the title block. */
export const top = rows.reduce((y, [height]) => y + height, frame.y[0])
/**
 * The date among them is taken once, when the module loads, and is the day in UTC. The revision
 * table repeats it.
 */
export const values = Object.fromEntries(
  rows.flatMap(([, ...entries]) => entries.map(({ name, value }) => [name, value])),
)

export function defineTitleBlock(pen: Pen, size: SheetSize = 'A3'): void {
  const sheet = sheetSizes[size]
  const frame = frameOf(sheet)
  const strip = stripOf(frame)
  const shapes: Shape[] = [
    rectangle(sheet, { color: '8', lineWeight: 9 }),
    rectangle(frame, { lineWeight: 35 }),
    line([strip, frame.y[0]], [strip, frame.y[1]], { lineWeight: 25 }),
  ]
  // Climbs from the bottom of the frame by the height of each row, the same sum that gives top: 10
  // + 106 = 116.
  let y = frame.y[0]
  for (const [height, ...entries] of rows) {
    const width = (frame.x[1] - strip) / entries.length
    // Inside this loop size is the text height of an entry, 3 unless given, and hides the sheet
    // size that the block's name needs afterwards.
    for (const [i, { label, name, height: size = 3 }] of entries.entries()) {
      const x = strip + i * width
      // Only between neighbours; the left edge of the first entry is the strip line itself.
      if (i) shapes.push(line([x, y], [x, y + height]))
      shapes.push(text([x + 2, y + height - 1.5], 1.8, label, { edge: 3 }), field(name, [x + 2, y + 3], size))
    }
    y += height
    shapes.push(line([strip, y], [frame.x[1], y]))
  }
  pen.block(`Title block ${size}`, ...shapes)
}

// ----- viewports -----

interface View {
  border: Box
  /** What is in the middle. */
  center: Pt
  /**
   * Paper length over model length, so 1 / 100 for 1:100.
   */
  scale: number
  /** Layers that it doesn't show. */
  frozen: readonly string[]
}

/**
 * Takes the pen of the model to look up the ids of the frozen layers by name. The border is
 * measured on paper and the centre in the model; dividing by the scale links them, so 136 mm of
 * height at 1:100 shows 13,600 mm of the house.
 */
export function viewport(pen: Pen, { border: { x, y }, center, scale, frozen }: View): Shape {
  const [width, height] = [x[1] - x[0], y[1] - y[0]]
  return {
    type: 'viewport',
    border: JSON.stringify({ type: 'rect', attrs: { x: x[0], y: y[1], width, height } }),
    center: { x: x[0] + width / 2, y: y[0] + height / 2 },
    width,
    height,
    innerCenter: point(center),
    innerHeight: height / scale,
    customScale: scale,
    standardScale: scale,
    annotationScale: scale,
    twistAngle: 0,
    show: true,
    clipped: true,
    locked: true,
    customedProps: { frozenLayerIds: frozen.map((name) => pen.id('layer', name)) },
  }
}

const plan = box(22, 149, 322, 285)
/**
 * At 1:20 this shows 3400 by 2560 mm. Centred on y 7380 it reaches from 6100 to 8660, which takes
 * in the bathroom with its south partition and the whole north wall.
 */
const detail = box(22, 12, 192, 140)

// ----- what explains the drawing -----

const descriptions: Record<keyof typeof sizes, string> = {
  D1: 'Entrance door',
  D2: 'Inner door',
  W1: 'Window, one sash',
  W2: 'Window, two sashes',
  W3: 'High window',
  W4: 'Terrace door',
}

function openingSchedule(at: Pt): Shape {
  // Doors and windows are counted together by type, which works because their type names don't
  // overlap. D2, for example, occurs five times.
  const all = [...doors, ...windows]
  return table(at, {
    title: 'Doors and windows',
    ratio: 1,
    columns: [
      { title: 'Type', width: 14, align: 'center' },
      { title: 'Description', width: 46 },
      { title: 'Opening (mm)', width: 38 },
      { title: 'Number', width: 24, align: 'center' },
    ],
    rows: Object.entries(sizes).map(([type, { width, height }]) => [
      type,
      descriptions[type as keyof typeof sizes],
      `${width} × ${height}`,
      String(all.filter((one) => one.type === type).length),
    ]),
  })
}

/** Stands on the title block. */
function revisions(): Shape {
  // One filled row and three blank ones.
  const rows = [['0', values.DATE, 'First issue'], ...Array.from({ length: 3 }, () => ['', '', ''])]
  // The point is the table's top, so it is raised by the full height to rest on the title block:
  // 116 + 16 + 6 × 4 = 156. An added row lifts it by 6.
  return table([strip, top + 16 + 6 * rows.length], {
    title: 'Revisions',
    ratio: 1,
    columns: [
      { title: 'No.', width: 12, align: 'center' },
      { title: 'Date', width: 24 },
      { title: 'Change', width: frame.x[1] - strip - 36 },
    ],
    rows,
  })
}

/**
 * Pattern scales are for paper. The plan's tiles have scale 25 in the model, which at 1:100 comes
 * to the 0.25 used here.
 */
const materials = [
  { name: 'Masonry', pattern: 'ANSI31', scale: 0.6, layer: 'Wall hatch' },
  { name: 'Insulation', pattern: 'INSULATION', scale: 0.5, layer: 'Insulation' },
  { name: 'Ceramic tiles', pattern: 'TILE', scale: 0.25, layer: 'Floor finish' },
]

function drawMaterials(pen: Pen, [x, y]: Pt): void {
  pen.draw('Title block', text([x, y], 3.5, 'Materials', { edge: 3 }))
  for (const [i, { name, pattern, scale, layer }] of materials.entries()) {
    // With y at 58 the samples start at 44, 35 and 26; they are 6 high, which leaves gaps of 3.
    const bottom = y - 14 - 9 * i
    const sample = rectangle(box(x, bottom, x + 18, bottom + 6))
    // The pattern starts at the sample's own corner, so it looks the same wherever the legend is
    // put.
    pen.draw(layer, hatch([sample], { pattern, scale, origin: [x, bottom] }), sample)
    pen.draw('Title block', text([x + 22, bottom + 3], 2.5, name, { edge: 2 }))
  }
}

const notes = [
  'All dimensions are in millimeters.',
  'Openings are given as they are left in the masonry.',
  'Areas are measured between the walls, without plaster.',
  'Check all dimensions on site before work begins.',
]

/**
 * Uses two pens: paper draws on the layout, while pen is still needed for the layer ids of the
 * viewports. The title block must have been defined before, under the name inserted here.
 */
export function drawSheet(pen: Pen): void {
  const paper = pen.inside(pen.define('layout', 'A3'))
  // The plan hides the details, and the enlarged bathroom hides what is meant for 1:100, such as
  // axes and room names. Sanitary isn't in its list, so tub and basin stay visible.
  paper.draw(
    'Viewports',
    viewport(pen, { border: plan, center: [9550, 3130], scale: 1 / 100, frozen: ['Details'] }),
    viewport(pen, {
      border: detail,
      center: [4770, 7380],
      scale: 1 / 20,
      frozen: ['Axes', 'Dimensions', 'Room names', 'Notes', 'Schedules', 'Furniture'],
    }),
  )
  paper.draw('Titles', text([197, 132], 5, 'Bathroom'), text([197, 129], 3, '1:20', { edge: 3 }))
  paper.draw('Schedules', openingSchedule([197, 118]))
  drawMaterials(paper, [197, 58])
  paper.draw('Schedules', revisions())
  paper.insert('Title block', 'Title block A3', [0, 0], { edit: values })
  // The text keeps 4 mm from both sides of the strip, which leaves 86 - 8 = 78 mm for its lines.
  paper.draw(
    'Title block',
    text([strip + 4, frame.y[1] - 5], 3.5, 'Notes', { edge: 3 }),
    text([strip + 4, frame.y[1] - 13], 2.5, notes.map((note, i) => `${i + 1}. ${note}`).join('\n'), {
      edge: 3,
      width: frame.x[1] - strip - 8,
    }),
  )
}
