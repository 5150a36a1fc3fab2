import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { turnedRectangle } from '../../../shared/placing/arranging.ts'
import { apart } from './crossings.ts'
import { sprinklersBehind } from './feeding.ts'
import { nozzleGrid, pipesIn } from './grid.ts'
import { spacingsOf } from './spacings.ts'

const p = (x: number, y: number): Point => ({ x, y })
const round = ({ x, y }: Point) => [Math.round(x), Math.round(y)]

test('as few sprinklers as the distances allow, half a distance from the edges, and a pipe along each row', () => {
  const grid = nozzleGrid(turnedRectangle(p(0, 0), p(7200, 3700), 0), { maxColSpacing: 3600, maxRowSpacing: 3600 })
  expect(grid.points.map(round)).toEqual([
    [1800, 925],
    [5400, 925],
    [1800, 2775],
    [5400, 2775],
  ])
  expect(pipesIn(grid, 'RowConnect').map((ends) => ends.map(round))).toEqual([
    [
      [1800, 925],
      [5400, 925],
    ],
    [
      [1800, 2775],
      [5400, 2775],
    ],
  ])
  expect(pipesIn(grid, 'None')).toEqual([])
})

test('a crossing that was found twice counts once, wherever the grid of whole numbers lies', () => {
  expect(apart([p(9.9999999, 0), p(10, 0), p(11.5, 0), p(10, 0.5)])).toEqual([p(9.9999999, 0), p(11.5, 0)])
})

test('many sprinklers are measured along one line, up to the wall; three in an L from one to the next', () => {
  const row = [p(0, 0), p(3000, 0), p(6000, 20), p(9000, 0)]
  const chain = spacingsOf(row, p(500, 800), { behind: p(10_000, 0) })
  expect(chain.map(({ linePoint2, dimLinePoint }) => [...round(linePoint2), ...round(dimLinePoint)])).toEqual([
    [3000, 0, 3000, 800],
    [6000, 0, 6000, 800],
    [9000, 0, 9000, 800],
    [10_000, 0, 10_000, 800],
  ])
  const corner = spacingsOf([p(0, 0), p(3000, 0), p(3000, 2000)], p(4000, -500))
  expect(corner.map(({ dimLinePoint }) => round(dimLinePoint))).toEqual([
    [3000, -500],
    [4000, 2000],
  ])
})

type Pipe = readonly [Point, Point]
const net = (pipes: readonly Pipe[], sprinklers: readonly Point[]) => ({
  endsOf: (pipe: Pipe) => pipe,
  at: (point: Point) => pipes.filter((pipe) => pipe.some((end) => samePoint(end, point))),
  sprinklersAt: (point: Point) => sprinklers.filter((one) => samePoint(one, point)).length,
})

test('each pipe feeds what lies behind it; a sprinkler between two pipes counts once; a ring has no answer', () => {
  const main: Pipe = [p(0, 0), p(10, 0)]
  const branch: Pipe = [p(20, 0), p(10, 0)]
  const side: Pipe = [p(10, 0), p(10, 30)]
  const last: Pipe = [p(20, 0), p(40, 0)]
  const pipes = [main, branch, side, last]
  const found = sprinklersBehind(main, net(pipes, [p(10, 0), p(20, 0), p(40, 0), p(10, 30)]))
  expect(pipes.map((pipe) => found?.get(pipe))).toEqual([4, 2, 1, 1])
  // The clicked one has two ends.
  expect(sprinklersBehind(branch, net(pipes, [p(0, 0), p(40, 0)]))?.get(branch)).toBe(2)
  expect(sprinklersBehind(main, net([...pipes, [p(40, 0), p(10, 30)]], []))).toBeUndefined()
})
