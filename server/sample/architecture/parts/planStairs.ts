/*
 * Draws double, straight and multiple-flight stairs and a ramp at fixed places, then an arrow with
 * its slope on the ramp. The double stairs differ just in `storeyType`. The arrow is a mark of its
 * own and isn't tied to the ramp, so moving the ramp means moving the arrow and its text too.
 */
import type { Pen } from '../../pen.ts'
import { point } from '../../records.ts'
import type { Pt } from '../../regions.ts'
import { archText, layerOf, mark, object, part } from '../objects.ts'

/** Stairs as each storey shows them, and an arrow down a ramp. */

const place = (at: Pt, rotate = 0) => ({ position: point(at), rotate })

/**
 * Absolute points, since the stair made from them gets no position of its own. The platform starts
 * at 2160 = 8 × 270 and is 1200 deep, which puts the next flight at 3360.
 */
const runs: [Pt, isRun: boolean][] = [
  [[51_000, 0], true],
  [[51_000, 2160], false],
  [[51_000, 3360], true],
  [[47_700, 3360], true],
]

function drawStairs(pen: Pen): void {
  const textStyleId = pen.id('textStyle', 'Plan')
  const well = { textStyleId, outerHandrail: true }
  // Height, step height and number belong together: 18 × 150 = 2700.
  const straight = { height: 2700, stepHeight: 150, stepNum: 18, width: 1200, stepWidth: 270 }
  const ramp = { height: 300, ramp: true, antiSlipStrip: true, stepNum: 12, width: 1500, stepWidth: 300 }
  pen.draw(
    layerOf('STAIR'),
    object('doubleRunStair', { ...well, storeyType: 0 }, place([40_000, 13_000])),
    object('doubleRunStair', { ...well, storeyType: 1 }, place([44_000, 13_000])),
    object('doubleRunStair', { ...well, storeyType: 2 }, place([48_000, 13_000])),
    object('lineStair', { ...straight, leftCutRatio: -0.25, rightCutRatio: -0.05 }, place([40_000, 0])),
    object('lineStair', { ...straight, showLanding: true, firstSteps: 9 }, place([42_500, 0])),
    object('lineStair', { ...ramp, leftBoundary: true, rightBoundary: true }, place([45_000, 0])),
    object('multiRunStair', {
      drawData: runs.map(([at, isStairOrPlatFormTags]) => ({ point: point(at), isStairOrPlatFormTags })),
      ...{ stairWidth: 1200, baselineDirection: 1, stepWidth: 270, stepNum: 20, stairHeight: 3000, stepHeight: 150 },
      numberOfCuttingSteps: 4,
    }),
  )
}

function drawArrow(pen: Pen): void {
  // Down the middle of the ramp: 45000 + 1500 / 2 = 45750. The text is turned by 90 degrees, so
  // above the line means to its left, 0.3 × 3.5 × 100 = 105 away at 45645.
  const [from, to] = [point([45_750, 3300]), point([45_750, 300])]
  const path = { type: 'line', startPoint: from, endPoint: to, startWidth: 0, endWidth: 0 }
  const attrs = { dataArray: [path], upText: '8%', downText: '', arrow1: 'closedFilled', arrowSize: 3, distRatio: 0.3 }
  mark(pen, 'ARROW_DIMENSION', 'arrowDimension', { ...attrs, alignment: 'LINE_MIDDLE_DOUBLE_TEXT', fontSize: 3.5 }, [
    archText(pen, [45_645, 1800], '8%', { edge: 1, rotate: 90 }),
  ])
}

export default part({
  layers: ['STAIR', 'ARROW_DIMENSION'],
  draw(pen) {
    drawStairs(pen)
    drawArrow(pen)
  },
})
