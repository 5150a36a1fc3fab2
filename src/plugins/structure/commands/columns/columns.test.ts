/*
 * Checks the arithmetic of numbering and measuring columns on plain points and boxes, without a
 * drawing. The first tests cover groups with a shared number, the place of a label and the zoom.
 * The others send outlines through side chains that an axis point may split, then check which
 * sides the pointer chooses and which axes apply.
 */
import { expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import type { ColumnItem } from './merge/groups.ts'
import { calculateConectBasePoint, mergeColumns, zoomFactor } from './merge/groups.ts'
import {
  axisPointFor,
  calcAxis,
  calcDirNums,
  getPerpendicularVecs,
  getSideDims,
  insertProjectPtToDims,
  rectangleAround,
} from './position/sideDims.ts'

const p = (x: number, y: number): Point => ({ x, y })

// ----- numbers -----

const column = (name: string, [x, y]: [number, number], [width, height]: [number, number]): ColumnItem => ({
  ids: [name],
  ...{ area: width * height, center: p(x, y), width, height },
  box: { minX: x - width / 2, maxX: x + width / 2, minY: y - height / 2, maxY: y + height / 2 },
})
/**
 * Centres within 0.5 make one row: 6000.3 and 6000 do, so the upper left column comes before the
 * upper right one.
 */
const rule = { lengthTolerance: 50, coordinateTolerance: 0.5, prefix: 'KZ' }

test('columns like the first one of a group share its number, from small to large and row by row', () => {
  const columns = [
    column('upper right', [6000, 6000], [600, 600]),
    column('upper left', [0, 6000.3], [600, 600]),
    column('lower', [3000, 0], [600, 600]),
    // Within 50 of the one between, but not of the first.
    column('wider', [0, 0], [640, 600]),
    column('widest', [9000, 0], [680, 600]),
    column('small', [9000, 6000], [400, 600]),
    column('turned', [9000, 9000], [600, 400]),
  ]
  const groups = mergeColumns(columns, rule)
  // The small and the turned one have the same area but sides 200 apart, so they stay separate.
  // The widest is 40 from the wider one, yet 80 from the 600 with which the group began.
  expect(groups.map(({ serialNumber, columns: own }) => [serialNumber, ...own.map(({ ids }) => ids[0])])).toEqual([
    ['KZ1', 'small'],
    ['KZ2', 'turned'],
    ['KZ3', 'wider', 'lower', 'upper left', 'upper right'],
    ['KZ4', 'widest'],
  ])
  expect(mergeColumns([], rule)).toEqual([])
})

test('labels stand beside their columns, and the view comes near enough to a column', () => {
  const box = { minX: 0, minY: 0, maxX: 600, maxY: 400 }
  // The label stands 15 times the last argument from the corner, both ways; in the next case 600 +
  // 3000 and 400 + 3000.
  expect(calculateConectBasePoint(box, 'bottom-left', 100)).toEqual(p(-1500, -1500))
  expect(calculateConectBasePoint(box, 'top-right', 200)).toEqual(p(3600, 3400))
  const view = { width: 1200, height: 900, scale: 0.1 }
  // 600 units take 300 pixels.
  expect(zoomFactor(box, view)).toBeCloseTo(5)
  // Filling 300 pixels would take a factor of 300; the expected 60 leaves this tiny box at 60
  // pixels.
  expect(zoomFactor({ minX: 0, minY: 0, maxX: 10, maxY: 10 }, view)).toBeCloseTo(60)
})

// ----- distances from axes -----

const square = [p(-200, -300), p(400, -300), p(400, 300), p(-200, 300)]
const angle = [p(0, 0), p(1000, 0), p(1000, 200), p(200, 200), p(200, 800), p(0, 800)]
const upright = { p1: p(0, -5000), p2: p(0, 5000) }
const level = { p1: p(-5000, 0), p2: p(5000, 0) }
const slanted = { p1: p(0, 0), p2: p(100, 100) }

/** Below, on the right, above and on the left. */
function measured(points: Point[], axes: (typeof level)[], { all = false, noCenter = false } = {}): string[] {
  const chains = getSideDims(points, rectangleAround(points), all)
  const axisPoint = axisPointFor(calcAxis(axes), p(100, 0), p(1, 0))
  // A chain left with fewer than two points comes out as an empty text.
  const sides = axisPoint ? insertProjectPtToDims(chains, axisPoint, noCenter) : chains
  return sides.map((chain) =>
    chain
      .slice(1)
      .map(({ x, y }, i) => Math.round(Math.hypot(x - chain[i].x, y - chain[i].y)))
      .join(' '),
  )
}

// Chains run counter-clockwise, so the axis at x = 0 cuts the lower side into 200 400 and the
// upper one into 400 200. The inner corner at 200, 200 is seen only from the right and from above.
test.each([
  ['both axes', square, [upright, level], {}, ['200 400', '300 300', '400 200', '300 300']],
  ['one axis, which says nothing of the other sides', square, [upright], {}, ['200 400', '600', '400 200', '600']],
  ['sides that an axis halves', square, [upright, level], { noCenter: true }, ['200 400', '', '400 200', '']],
  ['a slanted axis', square, [slanted], {}, ['600', '600', '600', '600']],
  ['the inner corner, where it is seen', angle, [], {}, ['1000', '200 600', '800 200', '800']],
  ['all corners', angle, [], { all: true }, ['200 800', '200 600', '800 200', '600 200']],
])('measures %s', (_what, points, axes, options, expected) => {
  expect(measured(points, axes, options)).toEqual(expected)
  // However it is turned, when no axis is asked for.
  if (!axes.length)
    expect(
      measured(
        points.map((point) => rotateVector(point, 0.4)),
        [],
        options,
      ),
    ).toEqual(expected)
})

test('the sides nearest to the pointer are chosen', () => {
  const normals = getPerpendicularVecs(rectangleAround(square))
  expect(calcDirNums(normals, p(100, 900), 1)).toEqual([2])
  expect(calcDirNums(normals, p(900, -800), 2)).toEqual([1, 0])
  // Sides count as 0 below, 1 right, 2 above, 3 left. Along their normals the pointer has 900 to
  // the left, 100 upwards and -100 downwards, so the right side with -900 is left out.
  expect(calcDirNums(normals, p(-900, 100), 3)).toEqual([3, 2, 0])
})

test('a column is measured from the axes that run by it, not from those of another wing', () => {
  const net = (x: number, y: number) => [
    ...[0, 6000, 12_000].map((by) => ({ p1: p(x + by, y - 1000), p2: p(x + by, y + 7000) })),
    ...[0, 6000].map((by) => ({ p1: p(x - 1000, y + by), p2: p(x + 13_000, y + by) })),
  ]
  const axes = calcAxis([...net(0, 0), ...net(20_000, 300)])
  // Without ends, level axes of both wings would lie 150 from the last two points, such as 0 and
  // 300 from y = 150. Those of the first wing end at x = 13,000, so the second has to win.
  for (const [x, y] of [
    [12_000, 6000],
    [20_000, 300],
    [32_000, 6300],
  ])
    expect(axisPointFor(axes, p(x + 100, y - 150), p(1, 0))).toEqual({ point: p(x, y) })
})
