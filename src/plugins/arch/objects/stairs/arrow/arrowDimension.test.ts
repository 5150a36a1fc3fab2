/*
 * Checks where an arrow's texts and tip stand after it is mirrored, turned, realigned or
 * lengthened, and which properties it offers. Each test gets a new editor, and make commits an
 * arrow along the shared path into its drawing; the test then changes that arrow directly and
 * reads its texts, grips or attributes.
 */
import { beforeEach, expect, test } from 'vitest'
import { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { dimensionFeatures } from '#testing/dimensions.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import { tinyFonts } from '#testing/tinyFont.ts'
import shared from '../../../shared/feature.ts'
import type { DbArrowDimension } from './arrowDimension.ts'
import feature from './feature.ts'

const p = (x: number, y: number): Point => ({ x, y })
const widths = { startWidth: 0, endWidth: 0 }
/** Upwards, then a quarter to the right. */
const path: PolylineItem[] = [
  { type: 'line', startPoint: p(0, 0), endPoint: p(0, 3000), ...widths },
  {
    ...{ type: 'arc', startPoint: p(0, 3000), endPoint: p(1000, 4000), ...widths },
    ...{ radius: 1000, isLargeArc: false, isSweep: true },
  },
]

let editor: FakeEditor
beforeEach(() => {
  editor = new FakeEditor([...dimensionFeatures, shared, feature])
  editor.drawing.fontStore = tinyFonts()
})
/**
 * Without attrs the arrow has an upper text only; attrs come last, so they can also replace the
 * path or that text.
 */
async function make(attrs: object = {}): Promise<DbArrowDimension> {
  const t = new BatchRequestTransaction(editor.drawing)
  const arrow = t.newEntity<DbArrowDimension>('arrowDimension', { dataArray: path, upText: '10', ...attrs })
  await t.commit('test')
  return arrow
}
/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const round = ({ x, y }: Point) => [Math.round(x) + 0, Math.round(y) + 0]
const texts = (arrow: DbArrowDimension) =>
  arrow.getArchTexts().map(({ attrs }) => [...round(attrs.position), Math.round(attrs.rotate)])

// Letters of 350 stand 105 off the line, and are read from below or from the right.
test.each<[string, (arrow: DbArrowDimension) => void, number[][], number[]]>([
  [
    'as it is made',
    () => {},
    [
      [-105, 1500, 90],
      [105, 1500, 90],
    ],
    [1000, 4000],
  ],
  [
    'mirrored',
    (arrow) => void arrow.mirror(p(0, 0), p(0, 1)),
    [
      [-105, 1500, 90],
      [105, 1500, 90],
    ],
    [-1000, 4000],
  ],
  [
    'turned',
    (arrow) => arrow.rotate(Math.PI / 2, p(0, 0)),
    [
      [-1500, 105, 0],
      [-1500, -105, 0],
    ],
    [-4000, 1000],
  ],
  [
    'with its texts at the start',
    (arrow) => arrow.setProperty('alignment', 'LINE_START_DOUBLE_TEXT'),
    [
      [-105, 0, 90],
      [105, 0, 90],
    ],
    [1000, 4000],
  ],
  [
    'drawn longer',
    (arrow) => arrow.moveGripPointsAt(0, p(0, -1000)),
    [
      [-105, 1000, 90],
      [105, 1000, 90],
    ],
    [1000, 4000],
  ],
])('an arrow %s', async (_, change, expected, tip) => {
  const arrow = await make({ downText: '1' })
  change(arrow)
  // The upper text comes first and stays on the upper side as it is read, even when mirrored or
  // turned. Both stand at the middle of the straight part: 1500 for 0 to 3000, and 1000 once its
  // start is drawn to -1000.
  expect(texts(arrow)).toEqual(expected)
  // The third grip is the end of the bend: a quarter turn takes 1000, 4000 to -4000, 1000.
  expect(round(arrow.getGripPoints()[2])).toEqual(tip)
})

test('a mirrored bend turns the other way, and the lower text is offered when there is one', async () => {
  const arrow = await make()
  const offered = () => arrow.getProperty().flatMap(({ items }) => items.map(({ name }) => name))
  expect([offered().includes('downText'), texts(arrow).length]).toEqual([false, 1])
  // The string '0' counts as a text, so it must not be taken for an empty one.
  arrow.setProperty('downText', '0')
  expect([offered().includes('downText'), texts(arrow).length]).toEqual([true, 2])
  arrow.mirror(p(0, 0), p(0, 1))
  // Mirroring flips the sense of the arc but keeps its radius positive and unchanged.
  expect(arrow.attrs.dataArray[1]).toMatchObject({ isSweep: false, radius: 1000 })
  expect(Math.round(arrow.bbox().minX)).toBe(-1000)
})
