/*
 * Checks arc length dimensions on an arc of radius 100 around the origin, symmetrical to the
 * vertical axis. The cases vary its sweep and the arc point, then compare the measured length, the
 * radius of the dimension arc and its ends. Further tests drag grips and read the geometry again,
 * which is built anew for each `geoOf` call. The last one tests the triangle helper by itself.
 */
import { expect, test } from 'vitest'
import { toRadian } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { polar } from '#geometry/base/vec.ts'
import { dimensionDrawing } from '#testing/dimensions.ts'
import { deltaText } from '../../text/delta.ts'
import type { StyleOverrides } from '../style.ts'
import type { DbArcLengthDimension } from './arcLengthDimension.ts'
import feature from './feature.ts'
import { type GeoArcLengthDimension, isPointInTriangle } from './geoArcLength.ts'

const origin = { x: 0, y: 0 }
const on = (radius: number, degrees: number) => polar(origin, radius, toRadian(degrees))
const at = ({ x, y }: Point) => [x, y].map((n) => Math.round(n * 1000) / 1000 + 0)

/** Of an arc of radius 100 that stands upright. */
function arcLength(sweep: number, arcPoint: Point, style: StyleOverrides = {}) {
  // A sweep of 60 puts the ends at 60° and 120°; the first one is on the right.
  const ends = { linePoint1: on(100, 90 - sweep / 2), linePoint2: on(100, 90 + sweep / 2) }
  const drawing = dimensionDrawing(style, [feature])
  return drawing.createNormalEntity<DbArcLengthDimension>('arcDimension', { centerPoint: origin, ...ends, arcPoint })
}
const geoOf = (dimension: DbArcLengthDimension) => dimension.toGeoDimension() as GeoArcLengthDimension

/**
 * Height at which the circle of radius 150 is 50 to the side, about 141.42.
 */
const half = Math.sqrt(150 ** 2 - 50 ** 2)
// The ends of a 60° arc are 100 · sin 30° = 50 to the side and 86.6025 high. With the arc point at
// 70 instead of 100 the copy sits 30 lower, hence 56.6025. At 120° the dimension line's ends lie
// on the rays through the arc's ends instead.
test.each([
  // Parallel extension lines, 50 to both sides, up to the circle through the arc point.
  { of: 'a short arc from outside', sweep: 60, arcPoint: on(150, 90), radius: 150, end: { x: 50, y: half } },
  // The arc itself, 30 lower.
  { of: 'a short arc from inside', sweep: 60, arcPoint: on(70, 90), radius: 100, end: { x: 50, y: 56.6025 } },
  { of: 'a wide arc', sweep: 120, arcPoint: on(150, 60), radius: 150, end: on(150, 30) },
  { of: 'a wide arc from inside', sweep: 120, arcPoint: on(50, 60), radius: 50, end: on(50, 30) },
  // Beyond the ends of the dimension line, but still between those of the arc.
  { of: 'beside its middle', sweep: 80, arcPoint: on(200, 52), radius: 200 },
  { of: 'the rest of the circle', sweep: 60, arcPoint: on(150, 270), radius: 150, measured: 300 },
])('$of', ({ sweep, arcPoint, radius, end, measured = sweep }) => {
  const geo = geoOf(arcLength(sweep, arcPoint))
  // The result is a length, so degrees become radians times the radius. An arc point at 270°
  // chooses the other side: 360 - 60 = 300.
  expect(geo.getMeasurement()).toBeCloseTo(100 * toRadian(measured))
  expect(geo.dimArc.radius).toBeCloseTo(radius)
  expect([geo.isLargeArc(), geo.dimArc.isLargeArc]).toEqual(Array(2).fill(measured > 180))
  // Just the right end is listed; the left one is its mirror image.
  if (end) expect(geo.dimLinePoints.map(at)).toEqual([end, { x: -end.x, y: end.y }].map(at))
})

test('the value in another unit stands below in the same text', () => {
  const style = { alternateUnit: { enable: true, placement: 'below' } } as StyleOverrides
  const texts = arcLength(120, on(150, 90), style).getEditTexts()
  // 120° at radius 100 is about 209.4. The list has one entry, so both values share a single text,
  // with the bracketed one on the second line.
  expect(texts.map(({ attrs }) => deltaText(attrs.delta))).toEqual([expect.stringMatching(/^209\S*\n\[\S+\]$/)])
})

test('a dragged text takes the arc along, a dragged end stays on the circle', () => {
  const dimension = arcLength(60, on(70, 90))
  dimension.moveGripPointsAt(0, on(60, 80))
  expect(at(dimension.attrs.arcPoint)).toEqual(at(on(60, 80)))
  expect(at(geoOf(dimension).getTextPt())).toEqual(at(on(60, 80)))
  // Grip 3 is the second end. It is dropped at a distance of 300, but only its direction of 150°
  // is taken over.
  dimension.moveGripPointsAt(3, on(300, 150))
  expect(at(dimension.attrs.linePoint2)).toEqual(at(on(100, 150)))
  expect(dimension.getGripPoints()).toHaveLength(dimension.getGripPointsInfo().count)
})

test('with one end dragged onto the other it measures nothing, and can be dragged on', () => {
  const dimension = arcLength(60, on(150, 90))
  // The first end is at 60° too, so the sweep is 0 and must not be read as a full circle. The
  // grips have to stay finite, or the next drag would start from NaN.
  dimension.moveGripPointsAt(3, on(300, 60))
  expect(geoOf(dimension).getMeasurement()).toBeCloseTo(0)
  expect(dimension.getGripPoints().flatMap(at).every(Number.isFinite)).toBe(true)
})

test('the leader of a text beside the arc leads to the nearer end', () => {
  const dimension = arcLength(120, on(150, 90))
  // At 170° the text is nearer to the end at 150° than to the one at 30°.
  dimension.replaceAttrs({ ...dimension.attrs, leader: true, textPt: on(200, 170), defaultTextPt: false })
  const [line] = geoOf(dimension).getLeaderModels()
  expect(at({ x: line.attrs.x2, y: line.attrs.y2 })).toEqual(at(on(150, 150)))
})

test('a triangle ends at its edges', () => {
  const triangle = [origin, { x: 10, y: 0 }, { x: 0, y: 10 }] as const
  // (5, 5) lies on the slanted edge and counts as inside; (20, 0) lies in line with the lower
  // edge, but beyond its end.
  const inside = [
    { x: 2, y: 2 },
    { x: 5, y: 5 },
    { x: 20, y: 0 },
    { x: 6, y: 6 },
  ]
  expect(inside.map((point) => isPointInTriangle(triangle, point))).toEqual([true, true, false, false])
})
