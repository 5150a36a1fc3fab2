/*
 * Checks the camera transforms with numbers that can be worked out by hand. Most cases build a
 * matrix with fitRect and send drawing points through it, or pixels back through its inverse,
 * instead of comparing matrix fields. Drawing y points up and canvas y down, and the y of a
 * rectangle is its upper edge, so its middle lies at y minus half the height.
 */
import { expect, test } from 'vitest'
import { Matrix } from '#geometry/base/matrix.ts'
import { centerOn, emptyDrawingBox, fitRect, passesLimit, scaleOf, visibleBox, withTwist, zoomAbout } from './camera.ts'

const canvas = { width: 1000, height: 500 }

// On this canvas 25 pixels stay free at the sides and 36 above and below. The wide region gives
// (1000 - 50) / 200 = 4.75, less than 428 / 20. The line has no width, so the canvas width stands
// in: 950 / 1000 = 0.95. The quarter turn makes the last region 400 wide: 950 / 400 = 2.375.
test.each([
  { of: 'a wide region', rect: { x: 100, y: 60, width: 200, height: 20 }, scale: 4.75 },
  { of: 'a vertical line', rect: { x: 100, y: 60, width: 0, height: 100 }, scale: 0.95 },
  { of: 'a turned region', rect: { x: 0, y: 0, width: 100, height: 400 }, twist: Math.PI / 2, scale: 2.375 },
])('fits $of, centred and upright', ({ rect, twist = 0, scale }) => {
  const m = fitRect(rect, canvas, twist)
  expect(scaleOf(m)).toBeCloseTo(scale, 9)
  const middle = m.apply({ x: rect.x + rect.width / 2, y: rect.y - rect.height / 2 })
  expect(middle.x).toBeCloseTo(500, 6)
  expect(middle.y).toBeCloseTo(250, 6)
  // What lies above in the drawing lies above on the canvas.
  if (!twist) expect(m.apply({ x: 0, y: 1 }).y).toBeLessThan(m.apply({ x: 0, y: 0 }).y)
})

test.each([
  { of: 'a laptop', canvas: { width: 1100, height: 520 }, free: 32 },
  { of: 'a narrow window', canvas: { width: 400, height: 600 }, free: 32 },
  { of: 'a picture in a panel', canvas: { width: 100, height: 100 }, free: 5 },
])('the command line hides nothing of what is fitted on $of', ({ canvas, free }) => {
  // The rectangle reaches from 1000 down to 0, so drawing y 0 is its lower edge. It is so narrow
  // that the height decides the scale.
  const m = fitRect({ x: 0, y: 1000, width: 10, height: 1000 }, canvas)
  const below = canvas.height - m.apply({ x: 0, y: 0 }).y
  expect(below).toBeGreaterThanOrEqual(free - 1e-9)
  expect(below).toBeLessThan(free + 5)
})

test('a twist assigned later turns the drawing the same way as a fit does', () => {
  const rect = { x: 0, y: 80, width: 100, height: 80 }
  const fitted = fitRect(rect, canvas, 0.3)
  // fitRect turns by the negative angle before y is flipped, withTwist by the positive one after
  // it; the flip reverses the sense, so both agree.
  const turned = withTwist(fitRect(rect, canvas), 0.3)
  expect(Math.atan2(fitted.b, fitted.a)).toBeCloseTo(Math.atan2(turned.b, turned.a), 9)
})

test('zooming keeps the drawing point under the pointer', () => {
  const m = fitRect({ x: 5e6, y: 4e6, width: 1000, height: 1000 }, canvas)
  const pixel = { x: 130, y: 77 }
  const before = m.clone().inverse().apply(pixel)
  const after = zoomAbout(m, 1.2, pixel).inverse().apply(pixel)
  expect(after.x).toBeCloseTo(before.x, 6)
  expect(after.y).toBeCloseTo(before.y, 6)
})

test('a point is brought to the middle of the canvas', () => {
  // The old offset of 7 and 9 must not matter: the point first lands on (261, -153) and is moved
  // from there to the middle.
  const at = centerOn(new Matrix(2, 0, 0, -2, 7, 9), { x: 40, y: 30 }, canvas, 3)
  expect(at.apply({ x: 40, y: 30 })).toEqual({ x: 500, y: 250 })
  expect(scaleOf(at)).toBeCloseTo(6, 9)
})

// Beyond a limit only the direction that leads further out is blocked, otherwise a view could
// never return.
test.each([
  { scale: 1e-7, factor: 0.9, blocked: true },
  { scale: 1e-7, factor: 1.1, blocked: false },
  { scale: 2e4, factor: 1.1, blocked: true },
  { scale: 2e4, factor: 0.9, blocked: false },
  { scale: 0.5, factor: 0.9, limits: { low: 1 }, blocked: true },
  { scale: 5, factor: 1.1, limits: { up: 4 }, blocked: true },
  { scale: 1e-7, factor: 1, blocked: false },
])('at scale $scale a factor of $factor is blocked: $blocked', ({ scale, factor, limits, blocked }) => {
  expect(passesLimit(scale, factor, limits)).toBe(blocked)
})

test('the visible box of a turned view holds all four corners', () => {
  const box = visibleBox(new Matrix(1, 0, 0, -1).rotate(Math.PI / 2), { width: 100, height: 50 })
  expect([box.maxX - box.minX, box.maxY - box.minY]).toEqual([expect.closeTo(50), expect.closeTo(100)])
})

test('an empty drawing shows a landscape sheet in the proportions of the canvas', () => {
  // 1000 / 297 exceeds 500 / 210, so the sheet is widened to 1000 * 210 / 500 = 420. In the next
  // case the height grows instead.
  expect(emptyDrawingBox({ width: 1000, height: 500 })).toEqual({ minX: 0, minY: 0, maxX: 420, maxY: 210 })
  expect(emptyDrawingBox({ width: 297, height: 420 })).toEqual({ minX: 0, minY: 0, maxX: 297, maxY: 420 })
})
