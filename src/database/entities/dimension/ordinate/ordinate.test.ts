/*
 * Builds ordinate dimensions of the point (100, 10) in a test drawing and checks the written
 * value, the drawn lines and the effects of transforms and grips. The helpers read the text and
 * the line entities that the dimension produces, so the tests compare the resulting picture.
 * Expected coordinates rest on the arrow size, text widths and offsets of the test drawing, and
 * shift when those change.
 */
import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { mirroring, moving, turning } from '#database/entities/base/motions.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import { deltaText } from '../../text/delta.ts'
import type { StyleOverrides } from '../style.ts'
import feature from './feature.ts'
import type { DbOrdinateDimension } from './ordinateDimension.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Rounds to two decimals; adding 0 turns -0 into 0, which `toEqual` would tell apart.
 */
const at = (...points: Point[]) => points.flatMap(({ x, y }) => [x, y].map((n) => Math.round(n * 100) / 100 + 0))

/** Of the point (100, 10). */
function ordinate(leaderEndPoint: Point, attrs: object = {}, style: StyleOverrides = {}) {
  const drawing = dimensionDrawing(style, [feature])
  const points = { definePoint: p(100, 10), leaderEndPoint, origin: p(0, 0) }
  // Attributes from a test come last, so they can replace these points, as one test does with the
  // origin.
  return drawing.createNormalEntity<DbOrdinateDimension>('ordinateDimension', { ...points, ...attrs })
}
const written = (dimension: DbOrdinateDimension) => deltaText(dimension.getEditTexts()[0].attrs.delta)
const lines = (dimension: DbOrdinateDimension) =>
  dimension
    .entities()
    .filter(({ typeName }) => typeName === 'line')
    .map(({ attrs }) => at(p(attrs.x1, attrs.y1), p(attrs.x2, attrs.y2)))

const [x, y] = [{ useXAxis: true }, { useYAxis: true }]
// In the first row the span of 100 exceeds three bends, so the slant runs from 100 + 100 - 40 =
// 160 to 200 - 20 = 180. The short span of 50 doesn't, so its slant starts one bend from the
// point, at 120.
test.each([
  // Bends are 20 long. The text "10" is 10 wide and begins 1 after the leader, "100" is 15 wide.
  { of: 'level, the bend beside the text', end: p(200, 30), attrs: y, path: '101,10 160,10 180,30 200,30 211,30' },
  { of: 'to the left', end: p(0, 30), attrs: y, path: '99,10 40,10 20,30 0,30 -11,30' },
  { of: 'short', end: p(150, 30), attrs: y, path: '101,10 120,10 130,30 150,30 161,30' },
  { of: 'straight up', end: p(100, 150), attrs: x, path: '100,11 100,150 100,166' },
  { of: 'down', end: p(90, -90), attrs: x, path: '100,9 100,-50 90,-70 90,-90 90,-106' },
  { of: 'with a turned text', end: p(200, 10), attrs: { ...y, textRotate: 45 }, path: '101,10 200,10' },
])('$of', ({ end, attrs, path }) => {
  const dimension = ordinate(end, attrs)
  expect(written(dimension)).toBe(attrs === x ? '100' : '10')
  const points = path.split(' ').map((point) => point.split(',').map(Number))
  expect(lines(dimension)).toEqual(points.slice(1).map((point, i) => [...points[i], ...point]))
})

test('on the other side of its origin the value is below zero', () => {
  // The point has y 10 and the origin y 40, so 10 - 40 = -30.
  expect(written(ordinate(p(200, 10), { ...y, origin: p(0, 40) }))).toBe('-30')
})

test('a text in line with its leader has none below it', () => {
  expect(lines(ordinate(p(200, 10), y, { text: { vertical: 'middle' } }))).toEqual([[101, 10, 200, 10]])
})

test.each([
  ['moved', moving(p(10, 20))],
  ['turned', turning(Math.PI / 2, p(0, 0))],
  ['mirrored', mirroring(p(0, 0), p(0, 1))],
])('keeps its value when it is %s', (_, tf) => {
  for (const [attrs, end, value] of [
    [x, p(120, 150), '100'],
    [y, p(200, 30), '10'],
  ] as const) {
    const dimension = ordinate(end, attrs)
    const before = lines(dimension)
    dimension.transformBy(tf)
    expect(written(dimension)).toBe(value)
    const { a, b, c, d, tx, ty } = tf
    const moved = (px: number, py: number) => at(p(a * px + c * py + tx, b * px + d * py + ty))
    // The new lines must equal the old ones put through the matrix, in the same order.
    expect(lines(dimension)).toEqual(before.map(([x1, y1, x2, y2]) => [...moved(x1, y1), ...moved(x2, y2)]))
  }
})

test.each([
  ['turned', turning(Math.PI / 2, p(0, 0)), 0],
  ['turned upside down', turning(Math.PI, p(0, 0)), 90],
  ['mirrored', mirroring(p(0, 0), p(0, 1)), 90],
])('a text along its leader can be read when it is %s', (_, tf, angle) => {
  // At 90 degrees the text runs along the upright leader, so its angle is worked out anew. A half
  // turn brings the leader to 270 degrees, which is flipped to 90.
  const dimension = ordinate(p(120, 150), { ...x, textRotate: 90 })
  dimension.transformBy(tf)
  expect(dimension.attrs.textRotate).toBeCloseTo(angle)
})

test('the leader goes where the text is dragged, unless the style says otherwise', () => {
  const grip = (dimension: DbOrdinateDimension) => dimension.getGripPoints()[2]
  const dimension = ordinate(p(200, 70), y)
  const { x: gx, y: gy } = grip(dimension)
  dimension.moveGripPointsAt(2, p(gx + 30, gy + 10))
  expect(at(dimension.attrs.leaderEndPoint)).toEqual([230, 80])
  const alone = ordinate(p(200, 70), y, { fit: { dimtmove: 2 } })
  alone.moveGripPointsAt(2, p(300, 300))
  expect(at(alone.attrs.leaderEndPoint, grip(alone))).toEqual([200, 70, 300, 300])
  // The leader with its slant makes three lines; a text placed apart gets no line below it.
  expect(lines(alone)).toHaveLength(3)
})
