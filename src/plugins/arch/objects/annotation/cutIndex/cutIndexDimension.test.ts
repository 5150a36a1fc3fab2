/*
 * Checks a cut index mark: a leader from the cut to a turn, a level tail with a circle at its end,
 * and bars across the leader. One fixed mark is made for each case, changed by a grip, a
 * transformation or a property, and then read back through its entities, attrs and texts. The
 * changes go straight to the entity after the commit.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import type { Point } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import type { DbCutIndexDimension } from './cutIndexDimension.ts'
import feature from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Adding 0 makes a rounded -0 equal to 0 for `toEqual`.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
/** The leader goes up from the cut; the tail runs to the right. */
async function make(attrs: object = {}): Promise<DbCutIndexDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  const mark = t.newEntity<DbCutIndexDimension>('cutIndexDimension', {
    ...{ startPoint: p(0, 0), turnPoint: [p(0, 2000)], endPoint: p(1000, 2000) },
    cutPositionLines: [{ x1: -300, y1: 0, x2: 300, y2: 0 }],
    ...{ topCutText: '11', indexSerialNum: '1', indexGraphNum: '0', cutFontHeight: '5' },
    ...attrs,
  })
  await t.commit('test')
  return mark
}
const circle = (mark: DbCutIndexDimension) => {
  const { cx, cy, radius } = mark.entities().find(({ typeName }) => typeName === 'circle')?.attrs ?? {}
  return [...round(p(cx, cy)), Math.round(radius)]
}
/**
 * Reads the first bar with its direction, so a half turn shows as swapped ends.
 */
const bar = (mark: DbCutIndexDimension) => {
  const [{ x1, y1, x2, y2 }] = mark.attrs.cutPositionLines
  return [...round(p(x1, y1)), ...round(p(x2, y2))]
}
const flat = [-300, 0, 300, 0]

// The tail ends at 1000 and the radius is 500, so the centre is at 1500. Dragged to -700 the tail
// points left and the centre is at -700 - 500 = -1200, with the 9 in y ignored. With the turn at
// (2000, 0) the leader runs to the right and the bar stands upright. After a half turn the tail
// still points right, and at a layout angle of 90 it goes up from the turn to 2000 + 1000 + 500 =
// 3500.
test.each<[string, (mark: DbCutIndexDimension) => void, number[], number[]]>([
  ['as it is made', () => {}, [1500, 2000, 500], flat],
  ['dragged past the turn', (mark) => mark.moveGripPointsAt(1, p(-700, 9)), [-1200, 2000, 500], flat],
  ['with its turn dragged', (mark) => mark.moveGripPointsAt(2, p(2000, 0)), [3500, 0, 500], [0, 300, 0, -300]],
  ['dragged at the cut', (mark) => mark.moveGripPointsAt(0, p(100, 0)), [1600, 2000, 500], [-200, 0, 400, 0]],
  ['half round', (mark) => mark.rotate(Math.PI, p(0, 0)), [1500, -2000, 500], [300, 0, -300, 0]],
  ['mirrored to the side', (mark) => void mark.mirror(p(0, 0), p(0, 1)), [-1500, 2000, 500], [300, 0, -300, 0]],
  ['twice as large', (mark) => mark.scale(p(0, 0), 2), [3000, 4000, 1000], [-600, 0, 600, 0]],
  ['at a layout angle', (mark) => mark.setProperty('drawingRotate', 90), [0, 3500, 500], flat],
  ['with a larger circle', (mark) => mark.setProperty('diameter', 20), [2000, 2000, 1000], flat],
])('the circle stays at the end of a level tail, the bars across the leader: %s', async (_, change, round, bars) => {
  const mark = await make()
  change(mark)
  expect([circle(mark), bar(mark)]).toEqual([round, bars])
})

/**
 * The order is that of the indexes used for editing: the cut text above the tail, the one below
 * it, then the serial number and the graph number.
 */
const texts = (mark: DbCutIndexDimension) =>
  mark.getArchTexts().map(({ attrs, customedProps }) => [customedProps.content, ...round(attrs.position)])

test('numbers share the circle, or one stands in its middle', async () => {
  const [mark, single] = [await make(), await make({ indexGraphNum: '' })]
  expect(texts(mark)).toEqual([
    ['11', 0, 2150],
    ['', 0, 1850],
    ['1', 1500, 2200],
    ['0', 1500, 1800],
  ])
  expect(texts(single)[2]).toEqual(['1', 1500, 2000])
  // The line between the numbers.
  expect(mark.entities().length - single.entities().length).toBe(2)
  // Index 3 is the lower number in the circle. The changed attrs are only returned, so they have
  // to be put back to take effect.
  mark.replaceAttrs(mark.getAttrsAfterChangingText({ delta: deltaOf('7') }, 3))
  expect([mark.attrs.indexGraphNum, mark.getIncrementTextEntity(2, '2').attrs.indexSerialNum]).toEqual(['7', '2'])
  // The increment was made on another entity, and the mark keeps its own number.
  expect(mark.attrs.indexSerialNum).toBe('1')
})

test('texts behind the circle have a line of their own', async () => {
  const mark = await make({ textOnExtendedLine: true })
  // The circle ends at 2000, and the text begins 250 behind it at its usual height above the tail.
  expect(texts(mark)[0]).toEqual(['11', 2250, 2150])
  // The box reaches further than the text alone, as the line under it goes on past the text's end.
  expect(mark.bbox().maxX).toBeGreaterThan(2250 + mark.getMultiTexts()[0].width)
})
