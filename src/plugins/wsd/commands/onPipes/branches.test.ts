/*
 * Checks how places beside a main pipe are grouped into branches, and how far the main pipe has to
 * grow.
 */
import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { branchesTo } from './branches.ts'

const p = (x: number, y: number): Point => ({ x, y })

test('sprinklers in one line on one side share their pipe; the main pipe reaches the farthest', () => {
  // The first two are 0.2 apart along the pipe and share a branch; the last lies on it and needs
  // none.
  const places = [p(1000, 500), p(1000.2, 900), p(1000, -400), p(3500, 300), p(2000, 0)]
  expect(branchesTo(places, [p(0, 0), p(3000, 0)])).toEqual({
    branches: [
      [p(1000, 0), p(1000.2, 900)],
      [p(1000, 0), p(1000, -400)],
      [p(3500, 0), p(3500, 300)],
    ],
    main: [p(0, 0), p(3500, 0)],
  })
})
