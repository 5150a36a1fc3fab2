/*
 * Checks the detail mark in a fake editor with small test fonts, and the leader's start on its own
 * without any editor. The first table changes a freshly made mark and compares the circle and the
 * frame that it then draws. The second calls `leaderStart` with plain properties. The last test
 * checks which parameter each text index writes to.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import feature from './feature.ts'
import { type FrameProps, leaderStart } from './frame.ts'
import type { DbPointingIndexDimension } from './pointingIndexDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 turns -0 into 0, which `toEqual` would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
/** A rectangle, from which a leader runs to the right. */
async function make(props: object = {}): Promise<DbPointingIndexDimension> {
  // The given props come last and replace the ones above. With the default diameter of 10 and
  // ratio of 100 the circle's radius is 500, so a line that ends at 2000 puts its middle at 2500.
  const t = new BatchRequestTransaction(editor.drawing)
  const mark = t.newEntity<DbPointingIndexDimension>('pointingIndexDimension', {
    customedProps: {
      ...{ startPoint: p(-200, -100), rangePoint: p(200, 100), turnPoint: p(1000, 0), endPoint: p(2000, 0) },
      ...{ indexFrameType: 2, topText: '11', indexSerialNum: '1', indexGraphNum: '0', dimensionHeight: 5 },
      ...props,
    },
  })
  await t.commit('test')
  return mark
}
/** The middle and radius of the circle with the numbers, and the size of the frame. */
function look(mark: DbPointingIndexDimension) {
  const parts = mark.entities()
  const { cx, cy, radius } = parts.find(({ typeName }) => typeName === 'circle')?.attrs ?? {}
  // The frame is the first thing the mark draws, so this needs a mark that has one.
  const { minX, maxX, minY, maxY } = parts[0].bbox()
  return [[...round(p(cx, cy)), Math.round(radius)], round(p(maxX - minX, maxY - minY))]
}

// Each row gives the circle's x, y and radius, then the frame's width and height. Scaling by 2
// takes the turn to 2000 and the line's length to 2000, but the radius stays 500 because the
// diameter is a paper size: 2000 + 2000 + 500 = 4500. A ratio of -1 is refused, so nothing
// changes.
test.each<[string, (mark: DbPointingIndexDimension) => void, number[], number[]]>([
  ['as it is made', () => {}, [2500, 0, 500], [400, 200]],
  ['dragged off its line', (mark) => mark.moveGripPointsAt(1, p(3000, 700)), [3500, 0, 500], [400, 200]],
  ['dragged past its turn', (mark) => mark.moveGripPointsAt(1, p(500, 0)), [0, 0, 500], [400, 200]],
  ['a quarter round', (mark) => mark.rotate(Math.PI / 2, p(0, 0)), [1500, 1000, 500], [200, 400]],
  ['half round', (mark) => mark.rotate(Math.PI, p(0, 0)), [-2500, 0, 500], [400, 200]],
  ['mirrored to the side', (mark) => mark.mirror(p(0, 0), p(0, 1)), [-2500, 0, 500], [400, 200]],
  ['twice as large', (mark) => mark.scale(p(0, 0), 2), [4500, 0, 500], [800, 400]],
  ['at a layout angle', (mark) => mark.setProperty('drawingRotate', 90), [1000, 1500, 500], [400, 200]],
  ['at no scale', (mark) => mark.setProperty('drawingRatio', -1), [2500, 0, 500], [400, 200]],
])('the circle stands at the end of a level line: %s', async (_, change, circle, frame) => {
  const mark = await make()
  change(mark)
  expect(look(mark)).toEqual([circle, frame])
  // The texts follow the layout angle alone, even after the mark is rotated or mirrored.
  expect(mark.getEditTexts().every(({ attrs }) => attrs.rotate === mark.customedProps.drawingRotate)).toBe(true)
})

test.each<[string, Partial<FrameProps>, Point, number[] | undefined]>([
  ['a circle', { indexFrameType: 1, startPoint: p(0, 0), rangePoint: p(0, 50) }, p(100, 0), [50, 0]],
  ['a rectangle', { indexFrameType: 2 }, p(0, 900), [0, 100]],
  // The middle of its arc stands at 100, 100: 171 = 100 + 100 / √2.
  [
    'a round corner',
    { indexFrameType: 3, rangePoint: p(200, 200), startPoint: p(-200, -200) },
    p(900, 900),
    [171, 171],
  ],
  ['a turned rectangle', { indexFrameType: 2, indexFrameRotate: 90 }, p(900, 0), [200, 0]],
  ['no frame', { indexFrameType: 0 }, p(5, 5), [-200, -100]],
  ['a frame around its turn', { indexFrameType: 2 }, p(5, 5), undefined],
])('the leader leaves %s', (_, props, turn, expected) => {
  // Each row overrides these values. The radius of 100 counts only for the rounded type.
  const frame = { startPoint: p(-200, -100), rangePoint: p(200, 100), indexFrameLineType: 'ByLayer' }
  const start = leaderStart(
    { ...frame, indexFrameLineWidth: 0, indexFrameChamfer: 100, indexFrameRotate: 0, indexFrameType: 0, ...props },
    turn,
  )
  // A missing start passes through unrounded, so it can be compared with undefined.
  expect(start && round(start)).toEqual(expected)
})

test('each writing goes back to its parameter', async () => {
  const mark = await make()
  // The index of a text is its place in the class's `writings`, so this list has to keep the same
  // order.
  for (const [i, key] of ['topText', 'downText', 'indexSerialNum', 'indexGraphNum'].entries()) {
    expect(mark.getAttrsAfterChangingText({ delta: deltaOf('7') }, i).customedProps).toMatchObject({ [key]: '7' })
    expect(mark.getIncrementTextEntity(i, '8').customedProps).toMatchObject({ [key]: '8' })
  }
  // Both calls only return new attributes; the mark itself still holds its first text.
  expect(mark.customedProps.topText).toBe('11')
})
