/*
 * Checks the two computations for things that stand beside a line: the place with its back to the
 * line, and the foot at a set distance from a neighbour.
 */
import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { GeoLine } from '#geometry/line/line.ts'
import { backToLine, footAtDistance } from './besideLine.ts'

const p = (x: number, y: number): Point => ({ x, y })

test('a cabinet stands with its back to the line, on the side of the pointer, and is mirrored there', () => {
  const wall = new GeoLine(p(0, 0), p(9000, 0))
  expect(backToLine(wall, p(4000, 0), p(5000, 700), 50)).toEqual({
    position: p(4000, 50),
    rotate: 0,
    isMirrored: false,
  })
  // The pointer at y = -7 is below the wall, so the gap of 50 goes downward; its x has no effect,
  // as the foot is given.
  expect(backToLine(wall, p(4000, 0), p(1, -7), 50)).toEqual({ position: p(4000, -50), rotate: 0, isMirrored: true })
})

test('the next one stands at its distance from what is nearest, also beyond the line', () => {
  const wall = new GeoLine(p(0, 0), p(10_000, 0))
  expect(footAtDistance(wall, p(9000, 80), [], 3000)).toEqual(p(7000, 0))
  // The neighbour at 4000 is nearest to the pointer, which is to the right of it: 4000 + 3000 =
  // 7000.
  expect(footAtDistance(wall, p(4500, 80), [p(4000, 200)], 3000)).toEqual(p(7000, 0))
  // With no neighbour the nearer end counts: 10000 - 12000 = -2000, before the start.
  expect(footAtDistance(wall, p(9000, 0), [], 12_000)).toEqual(p(-2000, 0))
})
