/*
 * Draws rows of axes with numbers and distances tied to them, then samples of level, coordinate
 * and title marks. `drawAxes` draws the lines first, because their identifiers become the ties
 * that `bubbles` and `chain` store. Sizes on paper, such as `RADIUS` and `AWAY`, are multiplied by
 * a ratio, while positions are already in the units of the building. Marks carry attributes
 * together with texts placed here, so a change of layout has to reach both.
 */
import type { Pen } from '../../pen.ts'
import { line, point, runs } from '../../records.ts'
import type { Pt } from '../../regions.ts'
import { drawWithFollowers } from '../../ties.ts'
import { archText, layerOf, mark, object, part, SCALE } from '../objects.ts'

/** The axes of the house with their numbers and distances, and one of each mark for levels, places and titles. */

const RADIUS = 4
/**
 * Height of a number as a share of the diameter of its circle: 0.7 × 8 = 5.6 on paper.
 */
const TEXT = 0.7
/** How transparent a number is that isn't shown. */
const HIDDEN = 100

export interface AxisRow {
  numbers: readonly string[]
  /** Where the axes are, along the row. */
  at: readonly number[]
  /** Where they begin and end. */
  from: number
  to: number
  isUpright: boolean
  /** Numbers and distances stand only where the axes begin. */
  isOneSided?: boolean
}

/**
 * The positions repeat the wall axes of the house as plain numbers and don't follow them.
 * `numbers` and `at` are matched by index and need equal lengths.
 */
const rows: readonly AxisRow[] = [
  { numbers: ['1', '2', '3', '4'], at: [0, 5000, 8400, 12_000], from: -2400, to: 11_200, isUpright: true },
  { numbers: ['A', 'B', '1/B', 'C'], at: [0, 4200, 6000, 9000], from: -1600, to: 13_200, isUpright: false },
]

/** On paper, from the end of the axes outwards. */
const AWAY = { spans: 8, whole: 15, leader: 22 }

/**
 * Lets the other functions ignore the direction of a row: `at` 5000 and `along` -2400 give [5000,
 * -2400] for an upright row and [-2400, 5000] for the other kind.
 */
const place = ({ isUpright }: AxisRow, at: number, along: number): Pt => (isUpright ? [at, along] : [along, at])

/**
 * Returns three lists in the order in which `drawAxes` unpacks them: leaders, circles and texts.
 * They all keep the order of `row.at`, on which `indexName` and `multiTexts` rely. Longer numbers
 * get smaller letters: at a ratio of 100, '1/B' is 392 high where 'A' is 560.
 */
function bubbles(pen: Pen, row: AxisRow, end: number, outwards: number, names: readonly string[]) {
  // The leader covers 22 on paper and the centre lies a radius further out. From an end at -2400
  // and at a ratio of 100 that is -2400 - 26 × 100 = -5000.
  const centre = end + outwards * (AWAY.leader + RADIUS) * pen.ratio
  const of = <T>(make: (at: Pt, i: number) => T) => row.at.map((at, i) => make(place(row, at, centre), i))
  return [
    row.at.map((at, indexName) => ({
      indexName,
      start: point(place(row, at, end)),
      on: [names[indexName]],
    })),
    of((at, i) => ({
      diameter: 2 * RADIUS,
      drawingRatio: pen.ratio,
      factor: TEXT,
      position: point(at),
      end: point(at),
      tag: row.numbers[i],
      multiTexts: [i],
    })),
    of((at, i) => ({
      alignment: 'middle',
      verticalMode: 2,
      color: '7',
      delta: runs(row.numbers[i]),
      fontSize: 2 * RADIUS * TEXT * pen.ratio * (row.numbers[i].length > 1 ? 0.7 : 1),
      position: point(at),
      rotate: 0,
      width: 0,
      widthFactor: 1,
      lineSpacingFactor: 1,
      textStyleId: pen.id('textStyle', 'Plan'),
    })),
  ]
}

/** The middle of the text, where no leader crosses it. */
function textOf({ ratio }: Pen, row: AxisRow, end: number, away: number) {
  // Half-way between the first two axes, at 2100 for the lettered row, so such a row needs at
  // least two.
  const middle = (row.at[0] + row.at[1]) / 2
  // 2.3 is taken off whatever the sign of `away`, so the text stands left of the line at both
  // ends: for 15 and a ratio of 100, 1730 beyond the axes on the left and 1270 on the right.
  return { textPt: point(place(row, middle, end + (away - 2.3) * ratio)), defaultTextPt: false }
}

/** `ties` names for each stop what it goes with: the first that is still there. */
export function chain(
  pen: Pen,
  row: AxisRow,
  stops: readonly number[],
  end: number,
  away: number,
  ties: readonly (readonly string[])[],
  customType = 'AxisNetDimension',
) {
  const styleId = pen.id('dimensionStyle', 'Axes')
  // One dimension fewer than stops, with `ties` running parallel to `stops`. `end` is a position
  // in the drawing, but `away` is a signed distance on paper: -2400 - 8 × 100 puts the line at
  // -3200. When its condition is false, the spread of `textOf` adds nothing.
  const alignedDimensions = stops.slice(1).map((stop, i) => ({
    linePoint1: point(place(row, stops[i], end)),
    linePoint2: point(place(row, stop, end)),
    dimLinePoint: point(place(row, stop, end + away * pen.ratio)),
    styleId,
    startTie: { on: ties[i] },
    endTie: { on: ties[i + 1] },
    ...(stops.length === 2 && !row.isUpright && textOf(pen, row, end, away)),
    dimensionInfo: {
      text: { offsetToLine: pen.ratio },
      line: { extendLine: { originOffset: 3 * pen.ratio } },
      arrow: { size: 1.5 * pen.ratio },
    },
  }))
  return object(customType, { drawingRatio: pen.ratio, dimensionEdition: 'arch', alignedDimensions })
}

/** The axes with their numbers, and their distances at both ends. All these follow the axes. */
export function drawAxes(pen: Pen, rows: readonly AxisRow[]): void {
  const layer = layerOf('AXIS_DIMENSION')
  for (const row of rows) {
    const { at, from, to, isOneSided = false } = row
    const axes = at.map((x) => line(place(row, x, from), place(row, x, to), { lineTypeScale: 1000 }))
    // Has to come first in a row: the identifiers, one for each axis in the order of `at`, are
    // what numbers and distances are tied to.
    const ids = pen.draw(layerOf('AXIS'), ...axes)
    const ties = ids.map((id) => [id])
    const [lefts, lIndexNames, lMultiTexts] = bubbles(pen, row, from, -1, ids)
    const [starts, rIndexNames, rMultiTexts] = bubbles(pen, row, to, 1, ids)
    // A one-sided row keeps the entries of its far end and hides them instead of leaving them out,
    // so both sides have the same length.
    const rights = isOneSided ? starts.map((start) => ({ ...start, opacity: HIDDEN })) : starts
    const look = { drawingRatio: pen.ratio, radius: RADIUS, hasLine: true }
    const common = { ...look, isMultiple: true, bilateral: !isOneSided }
    const numbers = { lefts, lIndexNames, lMultiTexts, rights, rIndexNames, rMultiTexts }
    pen.draw(layer, object('axisDimension', { ...common, ...numbers }))
    const ends = [
      [from, -1],
      [to, 1],
    ]
    // The inner chain measures from axis to axis, the outer one from first to last: 5000, 3400 and
    // 3600, then 12000. The outer one gets just the first and last tie, to match its two stops.
    for (const [end, outwards] of isOneSided ? ends.slice(0, 1) : ends)
      pen.draw(
        layer,
        chain(pen, row, at, end, outwards * AWAY.spans, ties),
        chain(pen, row, [at[0], at[at.length - 1]], end, outwards * AWAY.whole, [ties[0], ties[at.length - 1]]),
      )
  }
}

// ----- marks -----

/** Half the width of the triangle, and from its line to the text. */
const [HALF, HEIGHT, GAP] = [3, 3, 1]

interface Level {
  at: Pt
  texts: [elevation: string, floor?: string]
  /**
   * Passed on whole as attributes; `drawLevel` also reads some of them to place the texts.
   */
  look: { type: string; [attribute: string]: unknown }
}

const levels: readonly Level[] = [
  { at: [20_000, 0], texts: ['±0.000'], look: { type: 'hollow' } },
  { at: [20_000, 3000], texts: ['3.000'], look: { type: 'baseLine', baseLineDist: 8 } },
  { at: [20_000, 6000], texts: ['9.000\n6.000', '3F\n2F'], look: { type: 'lead', leadLineDist: 8 } },
  { at: [24_000, 0], texts: ['-0.450'], look: { type: 'hollow', upsideDown: true } },
  { at: [24_000, 3000], texts: ['3.000'], look: { type: 'solid', textCenter: true } },
  { at: [24_000, 6000], texts: ['6.000'], look: { type: 'dot', name: 'general' } },
  { at: [28_000, 0], texts: ['±0.000'], look: { type: 'cross', name: 'general' } },
  { at: [28_000, 3000], texts: ['3.000'], look: { type: 'underLineTriangle', name: 'general' } },
]

/** Of the elevations in the typeface of the sample, on paper. */
const widths: Record<string, number> = { '6.000': 12.73, '9.000\n6.000': 12.73, '±0.000': 15.52 }

function drawLevel(pen: Pen, { at: [x, y], texts: [elevation, floor = ''], look }: Level): void {
  const { type, textCenter, upsideDown, leadLineDist = HEIGHT } = look
  // Matters for dots, crosses and levels with a floor text. A new elevation of that kind needs an
  // entry in `widths`, as 0 would shift its texts.
  const width = widths[elevation] ?? 0
  const isBelow = Boolean(upsideDown) || type === 'underLineTriangle'
  const isPoint = type === 'dot' || type === 'cross'
  const line = isPoint || type === 'underLineTriangle' ? 0 : Number(leadLineDist)
  // On paper, negative when the text hangs below: a lead of 8 gives 8 + 1 = 9, an upside-down
  // triangle -(3 + 1) = -4.
  const height = (line + GAP) * (isBelow ? -1 : 1)
  // Distance to the anchor of the text. Beside a dot the anchor is the right end, so the width is
  // added: 0.75 + 1 + 12.73 = 14.48, and the text begins at 1.75.
  const near = isPoint ? (type === 'dot' ? 0.75 : 1.25) + GAP + width : textCenter ? 0 : HALF
  const align = isPoint ? 'end' : textCenter ? 'middle' : 'start'
  const edge = isBelow ? 3 : 1
  const text = (away: number, content: string, anchor: 'start' | 'middle' | 'end') =>
    archText(pen, [x + away * SCALE, y + height * SCALE], content, { align: anchor, edge })
  // The floor text starts a quarter of the letter height after the elevation: 3 + 12.73 + 0.875 =
  // 16.605 on paper.
  const texts = [text(near, elevation, align), ...(floor ? [text(near + width + 3.5 / 4, floor, 'start')] : [])]
  const contents = { elevationContent: elevation, floorContent: floor }
  const common = { name: 'arch', fontSize: 3.5, fixed: 3, distFactor: GAP / 3.5, textLineDist: 0, symbolScale: 1 }
  // `look` comes last so that its `name` can replace 'arch'.
  mark(pen, 'DIMENSION', 'elevationDimension', { ...common, position: point([x, y]), ...contents, ...look }, texts)
}

/**
 * X counts northwards and Y eastwards, in metres, so [32000, 6000] is labelled X=6.000 and
 * Y=32.000. The labels are given and don't follow the point.
 */
function drawPlace(pen: Pen, [x, y]: Pt, [north, east]: [string, string], positionType: string): void {
  const [turn, end]: Pt[] = [
    [x + 850, y + 850],
    [x + 3200, y + 850],
  ]
  const look = { height: 3, align: 'start' } as const
  const attrs = {
    ...{ startPoint: point([x, y]), turnPoint: point(turn), endPoint: point(end), startNumPos: point([x - 300, y]) },
    ...{ topText: north, bottomText: east, startNum: '', positionType, fontHeight: 3, baseLineRatio: 0.3 },
    dimensionType: 'mm',
  }
  // The 90 is `baseLineRatio` 0.3 × letter height 3 × 100, so texts and attributes agree.
  mark(pen, 'COORDINATION', 'positionDimension', attrs, [
    archText(pen, [turn[0], turn[1] + 90], north, { ...look, edge: 1 }),
    archText(pen, [turn[0], turn[1] - 90], east, { ...look, edge: 3 }),
  ])
}

/** With its width in the typeface of the sample, and how far its letters reach below the line. */
type Title = [title: string, width: number, hang: number]

/**
 * The scale stands 4.2 on paper after the title, which is `factor` 0.6 × its height of 7. `width`
 * and `hang` are in drawing units and aren't multiplied by the ratio, so they hold for one ratio:
 * at 100, the plan's scale starts at 2500 + 7862 + 420 = 10782.
 */
export function drawTitle(pen: Pen, at: Pt, [title, width, hang]: Title, type: string): void {
  const attrs = {
    ...{ position: point(at), graphText: title, graphHeight: 7, scaleText: `1:${pen.ratio}`, scaleHeight: 5 },
    ...{ scaleVisible: true, type, factor: 0.6 },
    graphTextStyleId: pen.id('textStyle', 'Plan'),
    scaleTextStyleId: pen.id('textStyle', 'Plan'),
  }
  const look = { align: 'start', edge: 1 } as const
  mark(pen, 'SYMBOL', 'graphDimension', attrs, [
    archText(pen, at, title, { ...look, height: 7 }),
    archText(pen, [at[0] + width + 4.2 * pen.ratio, at[1] + hang], `1:${pen.ratio}`, { ...look, height: 5 }),
  ])
}

export const defineAxisStyle = (pen: Pen) =>
  pen.define('dimensionStyle', 'Axes', {
    standard: true,
    current: true,
    allDim: {
      line: { extendLine: { originOffset: 3, beyondLength: 2 } },
      arrow: { first: 'architecturalTick', second: 'architecturalTick', size: 1.5 },
      text: { height: 3, offsetToLine: 1, textStyleId: pen.id('textStyle', 'Plan') },
      // For dimensions on their own; chains bring the ratio of the drawing.
      fit: { dimScale: pen.ratio },
    },
  })

export default part({
  layers: ['AXIS_DIMENSION', 'DIMENSION', 'COORDINATION', 'SYMBOL'],
  draw(pen) {
    // `defineAxisStyle` is an argument and so runs before the callback, which means that the style
    // is defined when `chain` asks for its identifier.
    drawWithFollowers(pen, defineAxisStyle(pen), (tied) => drawAxes(tied, rows))
    for (const level of levels) drawLevel(pen, level)
    drawPlace(pen, [32_000, 6000], ['X=6.000', 'Y=32.000'], 'measure')
    drawPlace(pen, [28_000, 6000], ['A=6.000', 'B=28.000'], 'construction')
    drawTitle(pen, [2500, -7000], ['Ground floor plan', 7862, 204], 'traditional')
    drawTitle(pen, [21_500, -2500], ['Levels', 2941, 0], 'national')
  },
})
