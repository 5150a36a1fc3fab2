import { expect, test } from 'vitest'
import { scalesOf } from './fittingParams.ts'
import { sideBySide, spreadEvenly, standingAt } from './wallSide.ts'

const box = { minX: 0, minY: -450, maxX: 600, maxY: 50 }

test('as many fittings as have room share a wall, or stand side by side up to the pointer', () => {
  expect(spreadEvenly(2000, 600)).toEqual([1, 3, 5].map((sixth) => (sixth * 2000) / 6))
  expect(spreadEvenly(500, 600)).toEqual([])
  expect(sideBySide(2000, 600, 1300)).toEqual([300, 900])
  expect(sideBySide(2000, 600, 9000)).toHaveLength(3)
})

test('the middle of the back stands at the wall, wherever the symbol has its origin', () => {
  const size = scalesOf({ arrangeType: 1, id: '', cleanerLength: 500, cleanerWidth: 500 }, box)
  expect([size.sx, size.sy]).toEqual([0.83, 1])
  // The wall is on the left, the room to the right of it.
  const side = { start: { x: 1000, y: 0 }, way: { x: 0, y: 1 }, into: { x: 1, y: 0 }, length: 3000 }
  const { position, rotate } = standingAt(side, 700, size)
  expect(rotate).toBeCloseTo(90)
  expect([position.x, position.y]).toEqual([expect.closeTo(1050), expect.closeTo(700 - 300 * 0.83)])
})
