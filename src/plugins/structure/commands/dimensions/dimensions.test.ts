/*
 * Checks the geometry behind both dimension commands on plain points, without an editor or a
 * drawing. The first half passes areas and axes to getContinueDimensionPts and looks at the
 * lengths between neighbouring points of its four chains, then at which of them chainsTowards
 * picks for a pointer. The second half follows a click: straightEdges finds the sides of an
 * outline, findFocusLine the one that was hit, and drawWallHoopDimension places the dimension and
 * the stirrup pieces beside it.
 */
import { expect, test } from 'vitest'
import { getBboxFromPoints } from '#geometry/base/bboxMath.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { rotateVector } from '#geometry/base/vec.ts'
import type { TwoPoints } from '#geometry/line/lineMath.ts'
import { arcItem, itemsThrough } from '#geometry/polyline/items.ts'
import { type Area, type AreaChain, chainsTowards, getContinueDimensionPts, LocateMode } from './chains.ts'
import { drawWallHoopDimension, findFocusLine, straightEdges } from './hoops.ts'

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number): TwoPoints => ({ p1: p(x1, y1), p2: p(x2, y2) })
/**
 * The modulo closes the ring: of four corners the last edge runs from corner 3 back to corner 0.
 */
const areaOf = (...corners: Point[]): Area => ({
  entities: [],
  edges: corners.map((p1, i) => ({ p1, p2: corners[(i + 1) % corners.length] })),
  box: getBboxFromPoints(corners),
})
/**
 * The distance c only enters the away vector, so it moves dimension lines but leaves the measured
 * lengths alone.
 */
const options = { locateMode: LocateMode.WWBZ, c: 800 }
/**
 * After slice(1) the index i points at the previous entry of the full list, so points at -400, 0
 * and 200 give 400 and 200.
 */
const lengths = ({ points }: AreaChain) =>
  points
    .slice(1)
    .map(({ point }, i) => Math.round(Math.hypot(point.x - points[i].point.x, point.y - points[i].point.y)))

const column = areaOf(p(-400, -300), p(200, -300), p(200, 300), p(-400, 300))
/** Its inner corner can't be seen from below or from the left. */
const angle = areaOf(p(0, 0), p(1000, 0), p(1000, 200), p(200, 200), p(200, 800), p(0, 800))
const upright = line(0, -5000, 0, 5000)
/**
 * Off the middle of the column on purpose: it parts the height from -300 to 300 into 400 and 200,
 * where a line through the centre would give 300 and 300.
 */
const level = line(-5000, 100, 5000, 100)

test.each([
  // From the axis where it lies, not from the middle.
  ['an axis through a column', column, [upright], [[600], [600], [200, 400], [200, 400]]],
  [
    'two axes',
    column,
    [upright, level],
    [
      [400, 200],
      [400, 200],
      [200, 400],
      [200, 400],
    ],
  ],
  ['an axis somewhere else', column, [line(9000, 0, 9000, 1)], [[600], [600], [300, 300], [300, 300]]],
  ['no axis', column, [], [[600], [600], [600], [600]]],
  ['a column of two legs', angle, [], [[200, 800], [1000], [800], [600, 200]]],
])('%s', (_what, area, axes, expected) => {
  // The chains come as left and right of the main axis, then the two of the axis across. The
  // upright axis is the main one in the first two cases, so there the heights come before the
  // widths.
  const { chains } = getContinueDimensionPts(area, axes, options)
  // In both directions of the chains.
  const sorted = chains.map((chain) =>
    lengths(chain)
      .toSorted((a, b) => a - b)
      .join(),
  )
  expect(sorted).toEqual(expected.map((one) => one.toSorted((a, b) => a - b).join()))
})

test('chains of a turned column are turned with it, and stand on the sides of the pointer', () => {
  const turn = (point: Point) => rotateVector(point, Math.PI / 6)
  const turned = areaOf(...column.edges.map(({ p1 }) => turn(p1)))
  // With no axes given, the main direction is that of the first edge, here 30 degrees, and the
  // origin is the middle of the box.
  const measured = getContinueDimensionPts(turned, [], options)
  // Seen along the column, above and to the right of its middle, which is at -100.
  const places = (sides: number, pointer: Point) =>
    chainsTowards(measured, turn(pointer), sides).map(({ points, away }) => {
      // Turned back, a point of the dimension line shows its side by one coordinate: 300 + 800 =
      // 1100 above, 200 + 800 = 1000 on the right, -400 - 800 = -1200 on the left.
      const { x, y } = rotateVector({ x: points[0].point.x + away.x, y: points[0].point.y + away.y }, -Math.PI / 6)
      return Math.abs(Math.round(y)) === 1100 ? `y ${Math.round(y)}` : `x ${Math.round(x)}`
    })
  expect(places(1, p(500, 2000))).toEqual(['y 1100'])
  // From the middle at -100 the pointer is 3100 along the column and 2000 beside it, so the end
  // wins over the long side.
  expect(places(1, p(3000, 2000))).toEqual(['x 1000'])
  expect(places(2, p(500, -2000))).toEqual(['y -1100', 'x 1000'])
  expect(places(3, p(500, -2000)).sort()).toEqual(['x -1200', 'x 1000', 'y -1100'])
  expect(places(4, p(0, 0))).toHaveLength(4)
})

test('a stirrup goes on from its nearest legs to the dimension beside the clicked edge', () => {
  const outline = itemsThrough([p(0, 0), p(300, 0), p(600, 0), p(600, 200), p(0, 200)], true)
  const edges = straightEdges(outline)
  // A corner that doesn't turn parts no edge, and the last edge is the neighbour of the first.
  const focus = findFocusLine(edges, p(450, 3), 5)
  expect(focus).toMatchObject({ p1: p(0, 0), p2: p(600, 0) })
  // The middle of the column is 100 from its nearest sides, well beyond the reach of 5.
  expect(findFocusLine(edges, p(300, 100), 5)).toBeUndefined()
  if (!focus) return
  const leg = (x: number) => ({ startPoint: p(x, 20), endPoint: p(x, 180), startWidth: 8, endWidth: 8 })
  // The leg at 60 is passed over, because the one at 30 lies nearer to the extension line at 0.
  const { dimensionLine, rebars } = drawWallHoopDimension(focus, [leg(60), leg(30), leg(570)])
  expect(dimensionLine).toEqual({ p1: p(0, -400), p2: p(600, -400) })
  expect(rebars.map(({ startPoint, endPoint }) => [startPoint, endPoint])).toEqual([
    [p(30, -400), p(30, 20)],
    [p(570, -400), p(570, 20)],
  ])
  // Without a leg in that direction it only reaches in.
  const across = { startPoint: p(20, 100), endPoint: p(580, 100), startWidth: 8, endWidth: 8 }
  // This leg runs parallel to the dimension, so none can be extended. The piece then goes from the
  // dimension through the corner and 165 further in.
  expect(drawWallHoopDimension(focus, [across]).rebars[0]).toMatchObject({
    startPoint: p(0, -400),
    endPoint: p(0, 165),
  })
  expect(drawWallHoopDimension(focus, []).rebars).toEqual([])
})

test.each<[string, PolylineItem[], Point, number, Point]>([
  // Beside its inner corner, clockwise.
  [
    'an L',
    itemsThrough([p(0, 0), p(0, 1000), p(200, 1000), p(200, 200), p(1000, 200), p(1000, 0)], true),
    p(600, 200),
    800,
    p(600, 600),
  ],
  [
    'chamfered corners',
    itemsThrough([p(100, 0), p(500, 0), p(600, 100), p(600, 400), p(0, 400), p(0, 100)], true),
    p(300, 0),
    400,
    p(300, -400),
  ],
  [
    'round ends',
    [
      ...itemsThrough([p(0, 0), p(800, 0)]),
      arcItem(p(800, 0), p(800, 400), 0, 0, false, false, 200),
      ...itemsThrough([p(800, 400), p(0, 400)]),
      arcItem(p(0, 400), p(0, 0), 0, 0, false, false, 200),
    ],
    p(400, 400),
    800,
    p(400, 800),
  ],
])('the dimension of a side stands outside, parallel to it and as long: %s', (_what, outline, click, size, middle) => {
  const side = findFocusLine(straightEdges(outline), click, 5)
  // Without a side the fallback has length 0, so the comparison fails plainly instead of throwing.
  const { p1, p2 } = (side && drawWallHoopDimension(side, []).dimensionLine) ?? line(0, 0, 0, 0)
  expect([Math.hypot(p1.x - p2.x, p1.y - p2.y), p((p1.x + p2.x) / 2, (p1.y + p2.y) / 2)]).toEqual([size, middle])
})
