/*
 * Checks a part number through the child entities it builds: a text and a leader line. Before each
 * test a fresh drawing gets one symbol at (100, 100) that turns at (130, 140), with a text height
 * of 5. The table runs one change per row and then compares the leader, the text height, the text
 * rotation and the grips, so a row states just what its change should give.
 */
import { beforeEach, expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import { testDrawing } from '#testing/drawing.ts'
import block from '../block/feature.ts'
import type { DbLine } from '../line/line.ts'
import line from '../line/feature.ts'
import type { DbMultiText } from '../multiText/multiText.ts'
import multiText from '../multiText/feature.ts'
import feature from './feature.ts'
import type { DbMechanicalSequence } from './partSequence.ts'

let drawing: DbDrawing
let symbol: DbMechanicalSequence
beforeEach(() => {
  drawing = testDrawing([core, line, multiText, block, feature])
  symbol = drawing.createNormalEntity<DbMechanicalSequence>('partSequence', {
    position: { x: 100, y: 100 },
    customedProps: { turnPoint: { x: 130, y: 140 }, sequences: [12, 4], textHeight: 5 },
  })
})

/** Leader and number as they are seen. */
function seen() {
  // The template lists the text before the leader, and the cast relies on that order and on a list
  // of numbers that is not empty.
  const [text, leader] = symbol.entities() as [DbMultiText, DbLine]
  const { x1, y1, x2, y2 } = leader.attrs
  // Adding 0 turns a negative zero into 0, since toEqual tells the two apart.
  return { text, leader: [x1, y1, x2, y2].map((n) => Math.round(n * 1000) / 1000 + 0) }
}

test('the number stands beyond the turn, on the side away from the part, and reads upright', () => {
  const { text, leader } = seen()
  expect(leader).toEqual([100, 100, 130, 140])
  expect(text.getNormalString()).toBe('12')
  const { minX, maxX, minY, maxY } = text.bbox()
  expect(minX).toBeGreaterThan(130)
  expect(maxX).toBeLessThan(symbol.getInitialEndPoint().x)
  expect((minY + maxY) / 2).toBeCloseTo(140, 0)

  // The axis is the vertical x = 100, so the turn at 130 lands on 70 and the number has to change
  // sides with it.
  symbol.mirror({ x: 100, y: 0 }, { x: 100, y: 1 })
  const mirrored = seen()
  expect(mirrored.leader).toEqual([100, 100, 70, 140])
  expect(mirrored.text.bbox().maxX).toBeLessThan(70)
  expect(mirrored.text.bbox().minX).toBeGreaterThan(symbol.getInitialEndPoint().x)
})

test.each([
  {
    what: 'the first grip moves it all',
    move: () => symbol.moveGripPointsAt(0, { x: 0, y: 0 }),
    leader: [0, 0, 30, 40],
  },
  { what: 'the second bends it', move: () => symbol.moveGripPointsAt(1, { x: 90, y: 80 }), leader: [100, 100, 90, 80] },
  { what: 'there is no third', move: () => symbol.moveGripPointsAt(2, { x: 0, y: 0 }), leader: [100, 100, 130, 140] },
  { what: 'moved', move: () => symbol.translate({ x: 5, y: 0 }), leader: [105, 100, 135, 140] },
  { what: 'turned', move: () => symbol.rotate(Math.PI / 2, { x: 100, y: 100 }), leader: [100, 100, 60, 130] },
  { what: 'grown', move: () => symbol.scale({ x: 100, y: 100 }, 2), leader: [100, 100, 160, 180], height: 10 },
  {
    what: 'at another scale of the sheet',
    // No earlier ratio is given, so 100 counts as the old one: 5 * 50 / 100 = 2.5.
    move: () => symbol.drawingRatioChange(50),
    leader: [100, 100, 130, 140],
    height: 2.5,
  },
])('$what', ({ move, leader, height = 5 }) => {
  move()
  expect(seen().leader).toEqual(leader)
  expect([seen().text.attrs.fontSize, seen().text.attrs.rotate]).toEqual([height, 0])
  expect(symbol.getGripPoints()).toEqual([
    { x: leader[0], y: leader[1] },
    { x: expect.closeTo(leader[2]), y: expect.closeTo(leader[3]) },
  ])
})

test('in a turned coordinate system the number lies level there', () => {
  symbol.updateCustomedProps((props) => {
    props.drawingRotate = 90
  })
  const { minX, maxX, minY } = seen().text.bbox()
  // Level now means along the y axis, so the number stands above the turn at y = 140 and is
  // centred on x = 130.
  expect([seen().text.attrs.rotate, minY > 140]).toEqual([90, true])
  expect((minX + maxX) / 2).toBeCloseTo(130, 0)
})
