/*
 * Draws two rows of annotation samples below the plan, each placed by one origin from which its
 * function works out the other points. Some are marks, which bring their texts along as separate
 * shapes; others are single objects that hold their texts in their parameters. Where a mark has
 * texts, their offsets are worked out here and have to agree with the sizes in its attributes.
 */
import { point, runs } from '../../records.ts'
import type { Pen } from '../../pen.ts'
import type { Pt } from '../../regions.ts'
import { archText, layerOf, mark, object, part, SCALE } from '../objects.ts'

/** North, leaders and notes, and the marks that refer to sections and details: a row below the plan. */

/** From a line to its text. */
const GAP = 0.3 * 3.5 * SCALE

/**
 * The arrow is drawn first because its label goes inside it and needs its identifier. The label's
 * 500 is a size in the drawing, unlike the 3.5 on paper used for other texts.
 */
function drawNorth(pen: Pen, at: Pt): void {
  const layer = layerOf('SYMBOL')
  const [id] = pen.draw(layer, object('northThumb', { text: 'N', drawingRatio: SCALE }, { position: point(at) }))
  const look = { alignment: 'middle', verticalMode: 2, fontSize: 500, width: 0, widthFactor: 1, lineSpacingFactor: 1 }
  const label = { delta: runs('N'), position: point([at[0], at[1] + 1700]), rotate: 0 }
  pen.inside(id).draw(layer, { type: 'multiText', ...look, ...label, textStyleId: pen.id('textStyle', 'Plan') })
}

function drawLead(pen: Pen, [x, y]: Pt): void {
  const start = point([x, y])
  // Two parallel leaders: both run 1200 to the left and 1500 down, the second one starting 600
  // further left on the same line.
  const polylines = [
    [start, point([x - 1200, y - 1500])],
    [point([x - 600, y]), point([x - 1800, y - 1500])],
  ]
  const texts = { upText: 'Stone coping', downText: '30 mm, sloped' }
  // `distRatio` 0.3 × `fontSize` 3.5 × 100 = 105 is the value of `GAP`; change them together, or
  // texts and attributes disagree.
  const look = { alignment: 'start', distRatio: 0.3, arrow1: 'closedFilled', arrowSize: 3, fontSize: 3.5 }
  mark(pen, 'LEAD_DIMENSION', 'leadDimension', { start, end: point([x + 3200, y]), polylines, ...texts, ...look }, [
    archText(pen, [x, y + GAP], texts.upText, { align: 'start', edge: 1 }),
    archText(pen, [x, y - GAP], texts.downText, { align: 'start', edge: 3 }),
  ])
}

function drawNote(pen: Pen, [x, y]: Pt): void {
  const rows = ['60 mm screed', '80 mm insulation', '200 mm slab']
  // The texts are stored from the bottom up, so '200 mm slab' comes first. `toReversed` leaves
  // `rows` itself as it is.
  const texts = rows
    .toReversed()
    .map((row) => ({ delta: runs(row), fontSize: 3.5, color: '7', textStyleId: pen.id('textStyle', 'Plan') }))
  const points = [point([x, y]), point([x, y + 1500]), point([x + 1000, y + 1500])]
  // Both dots lie on the upright part of the leader, which is 1500 long.
  const dotPts = [point([x, y + 300]), point([x, y + 600])]
  pen.draw(layerOf('ARROW_DIMENSION'), object('methodDimension', { points, dotPts, texts, drawingRatio: SCALE }))
}

function drawSectionIndex(pen: Pen, [x, y]: Pt): void {
  const style = pen.id('textStyle', 'Plan')
  const [turn, end]: Pt[] = [
    [x, y + 1500],
    [x + 2400, y + 1500],
  ]
  // `turnPoint` is a list here, while `drawDetailIndex` passes a single point. The cutting line is
  // 600 long with the start point in its middle.
  const attrs = {
    ...{ startPoint: point([x, y]), turnPoint: [point(turn)], endPoint: point(end), radius: 5, cutFontHeight: 3.5 },
    cutPositionLines: [{ x1: x - 300, y1: y, x2: x + 300, y2: y }],
    ...{ topCutText: 'Section', bottomCutText: '', indexSerialNum: '2', indexGraphNum: '07' },
    ...{ cutTextStyleId: style, indexTextStyleId: style },
  }
  // The empty lower text keeps its place, so '2' and '07' stay third and fourth. They are centred
  // 500 beyond the end of the line, which is the radius of 5 on paper, and 200 above and below it.
  mark(pen, 'INDEX_SYMBOL', 'cutIndexDimension', attrs, [
    archText(pen, [turn[0], turn[1] + GAP], 'Section', { align: 'start', edge: 1 }),
    archText(pen, [turn[0], turn[1] - GAP], '', { align: 'start', edge: 3 }),
    archText(pen, [end[0] + 500, end[1] + 200], '2', { height: 3 }),
    archText(pen, [end[0] + 500, end[1] - 200], '07', { height: 3 }),
  ])
}

/**
 * `frame` is spread last and brings the attributes that depend on the kind of frame. Its
 * `rangePoint` is absolute, so it has to be moved along with the origin.
 */
function drawDetailIndex(pen: Pen, [x, y]: Pt, frame: object): void {
  const style = pen.id('textStyle', 'Plan')
  const props = {
    ...{ startPoint: point([x, y]), turnPoint: point([x + 1500, y + 1500]), endPoint: point([x + 3500, y + 1500]) },
    ...{ topText: 'Detail', indexSerialNum: '5', indexGraphNum: '12', drawingRatio: SCALE },
    ...{ indexTextStyleId: style, dimensionTextStyleId: style },
    ...frame,
  }
  pen.draw(layerOf('INDEX_SYMBOL'), object('pointingIndexDimension', props))
}

/** A cut from left to right with a step in it; one looks up. */
function drawCut(pen: Pen, [x, y]: Pt, look: object): void {
  const at = (dx: number, dy: number) => point([x + dx, y + dy])
  // Pieces of the line from left to right, with gaps between them: the first stops at 600 and the
  // next begins at 2400. The step at x 3000 rises by 1500, so the right half lies that much
  // higher.
  const pointArray = [
    [at(0, 400), at(0, 0), at(600, 0)],
    [at(2400, 0), at(3000, 0), at(3000, 600)],
    [at(3000, 900), at(3000, 1500), at(3600, 1500)],
    [at(5400, 1500), at(6000, 1500), at(6000, 1900)],
  ]
  const style = pen.id('textStyle', 'Plan')
  // The numbers stand beyond the two outer ends. The image numbers start where the first piece
  // ends, at (600, 0), and where the last one begins, at (5400, 1500), so these points must follow
  // `pointArray`.
  const props = {
    ...{ pointArray, numberTextPtArr: [at(0, 1000), at(6000, 2500)], cutIndexStyle: 1, cutIndexNumber: '2' },
    ...{ useCutIndexImage: true, cutIndexImageContent: 'A07', numberStyleId: style, dimensionStyleId: style },
    cutImageNumberStartPt: { point: at(600, 0), mode: 3 },
    cutImageNumberEndPt: { point: at(5400, 1500), mode: 3 },
    drawingRatio: SCALE,
    ...look,
  }
  pen.draw(layerOf('SYMBOL'), object('cutIndexSymbol', props))
}

export default part({
  layers: ['SYMBOL', 'LEAD_DIMENSION', 'ARROW_DIMENSION', 'INDEX_SYMBOL'],
  draw(pen) {
    drawNorth(pen, [1500, -12_000])
    drawLead(pen, [6500, -10_500])
    drawNote(pen, [12_000, -12_000])
    drawSectionIndex(pen, [18_000, -12_000])
    drawDetailIndex(pen, [23_000, -12_000], { indexFrameType: 1, rangePoint: point([23_600, -12_000]) })
    const rounded = { indexFrameType: 3, indexFrameChamfer: 200, rangePoint: point([30_200, -11_200]) }
    drawDetailIndex(pen, [29_000, -12_000], rounded)
    drawCut(pen, [1500, -16_000], { cornerAddNumber: true, showCutLine: true })
    drawCut(pen, [11_000, -16_000], { cutIndexType: 1 })
    const segment = { start: point([20_000, -15_200]), end: point([24_000, -15_200]) }
    // Break lines carry no writing, hence the empty list of texts.
    mark(pen, 'SYMBOL', 'breakLine', { dataArray: [{ ...segment, breakNum: 1 }], dimensionType: 'SINGLEBREAK' }, [])
    const axis = { start: point([26_000, -16_000]), end: point([26_000, -14_400]), breakNum: 1 }
    mark(pen, 'SYMBOL', 'breakLine', { dataArray: [axis], dimensionType: 'DOUBLEBREAK', doubleBreakWidth: 4 }, [])
  },
})
