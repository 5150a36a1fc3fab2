/*
 * Checks the geometry of column details from the parts up: splitting an outline into legs, spacing
 * bars along a side, breaking segments, then whole details of rectangular, L-shaped and round
 * columns, and last the tables of bar sizes and grades. The whole details go through detailOf,
 * which builds one in a fresh drawing and sorts the result into bar centres, tie boxes and
 * dimensions. Expected coordinates follow from the cover, the tie's width and the bar's size, and
 * are mostly compared after rounding.
 */
import { expect, test } from 'vitest'
import core from '#database/core/feature.ts'
import { countPointsBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { itemsThrough, reverseItems } from '#geometry/polyline/items.ts'
import { getBboxByDataArray } from '#geometry/polyline/widths.ts'
import { FakeEditor } from '#testing/fakeEditor.ts'
import settings from '../../settings/feature.ts'
import { getDiameterByArea, getFyvByReinforcementGrade, getRatioBydiameterAndDist, getSymbolByType } from './grades.ts'
import { barCenter, buildStructureClass, makeMuscleCamp } from './rebar.ts'
import { breakLineByPoints, canBuildTie, convexParts, placesBySpace } from './ties.ts'

const points = (...pairs: [number, number][]): Point[] => pairs.map(([x, y]) => ({ x, y }))
/**
 * Each ring becomes its rounded box as text, sorted so that the order in which legs are found
 * doesn't matter.
 */
const boxes = (rings: Point[][]) =>
  rings
    .map((ring) => countPointsBbox(ring))
    .map(({ minX, minY, maxX, maxY }) => [minX, minY, maxX, maxY].map(Math.round).join())
    .sort()

const L = points([0, 0], [900, 0], [900, 300], [300, 300], [300, 700], [0, 700])
/**
 * The expected boxes are in text order, as boxes sorts them. Legs overlap where they meet: both
 * boxes of the L cover the square from (0, 0) to (300, 300).
 */
const outlines: Record<string, [Point[], string[]]> = {
  rectangle: [points([0, 0], [600, 0], [600, 200], [0, 200]), ['0,0,600,200']],
  L: [L, ['0,0,300,700', '0,0,900,300']],
  T: [
    points([200, 0], [400, 0], [400, 300], [600, 300], [600, 500], [0, 500], [0, 300], [200, 300]),
    ['0,300,600,500', '200,0,400,500'],
  ],
  cross: [
    points(
      ...([
        [200, 0],
        [400, 0],
        [400, 200],
        [600, 200],
        [600, 400],
        [400, 400],
        [400, 600],
        [200, 600],
        [200, 400],
        [0, 400],
        [0, 200],
        [200, 200],
      ] as [number, number][]),
    ),
    ['0,200,600,400', '200,0,400,600'],
  ],
  U: [
    points([0, 0], [900, 0], [900, 500], [700, 500], [700, 200], [200, 200], [200, 400], [0, 400]),
    ['0,0,200,400', '0,0,900,200', '700,0,900,500'],
  ],
  Z: [
    points([0, 0], [500, 0], [500, 600], [800, 600], [800, 800], [300, 800], [300, 200], [0, 200]),
    ['0,0,500,200', '300,0,500,800', '300,600,800,800'],
  ],
}

test.each(Object.entries(outlines))('the ties of a column run round its legs: %s', (_name, [ring, legs]) => {
  expect(boxes(convexParts(ring))).toEqual(legs)
})

test('bars along a side leave no gap wider than asked, and a rounding error makes none more', () => {
  const along = (length: number, space: number) =>
    placesBySpace(
      [
        { x: 0, y: 0 },
        { x: length, y: 0 },
      ],
      space,
    ).map(({ x }) => Math.round(x))
  // 1000 / 300 is 3.33, so the next case needs four gaps of 250. A side just as long as the
  // spacing still gets a bar in its middle, and a shorter one gets none. 600.0000001 / 200 must
  // count as three gaps, not four. A spacing of 0 gives no bars instead of endless ones.
  expect(along(1000, 200)).toEqual([200, 400, 600, 800])
  expect(along(1000, 300)).toEqual([250, 500, 750])
  expect(along(1000, 1000)).toEqual([500])
  expect(along(1000, 1001)).toEqual([])
  expect(along(600.0000001, 200)).toEqual([200, 400])
  expect(along(1000, 0)).toEqual([])
})

test('a segment is broken where something is in its way', () => {
  // After the segment's ends the points come in pairs, each the start and end of a blocked
  // stretch: 0 to 100 and 400 to 500.
  const [start, end, ...gaps] = points([0, 0], [1000, 0], [0, 0], [100, 0], [400, 0], [500, 0])
  const xs = breakLineByPoints([start, end], gaps).map((piece) => piece.map(({ x }) => x))
  expect(xs).toEqual([
    [100, 400],
    [500, 1000],
  ])
  // This ring encloses the whole L with 50 to spare, so it would leave the concrete.
  expect(
    canBuildTie(points([-50, -50], [950, -50], [950, 350], [-50, 350]), { dataArray: itemsThrough(L, true) }),
  ).toBe(false)
})

/**
 * The spacing given here applies to long sides; short ones keep wallThicknessSpace from the
 * settings.
 */
function detailOf(dataArray: Parameters<typeof reverseItems>[0], wallLengthSpace = 200) {
  const { drawing } = new FakeEditor([core, settings])
  const builder = new buildStructureClass({ drawing })
  Object.assign(builder.XJCS, { wallLengthSpace })
  const { structures, dimensions } = builder.buildStructure({ dataArray })
  const bars = structures.flatMap((shape) => barCenter(shape) ?? [])
  // These boxes include the line's width. A tie whose centre line is 24 from the outline, 20 of
  // cover and half of 8, thus begins at 20.
  const ties = structures.filter((shape) => !barCenter(shape)).map((shape) => getBboxByDataArray(shape.dataArray))
  return { bars, ties, dimensions }
}

test('a column gets ties within its cover, a bar in each corner and more along long sides', () => {
  // Cover 20; a tie 8 wide; bars with a radius of 10 within it.
  const rectangle = itemsThrough(outlines.rectangle[0], true)
  // The reversed ring runs clockwise, and the detail must not depend on the direction of drawing.
  for (const outline of [rectangle, reverseItems(rectangle)]) {
    const { bars, ties, dimensions } = detailOf(outline)
    expect(ties).toEqual([{ minX: 20, minY: 20, maxX: 580, maxY: 180 }])
    // The bars of one row, by their rounded height. The lower row is at 20 + 8 + 10 = 38, the
    // upper at 200 - 38 = 162.
    const ys = (y: number) => bars.filter((bar) => Math.round(bar.y) === y).map((bar) => Math.round(bar.x))
    // 524 between the corners: two more, 174.7 apart.
    expect(ys(38).sort((a, b) => a - b)).toEqual([38, 213, 387, 562])
    expect(ys(162)).toHaveLength(4)
    // Both rows of four and nothing else: the short sides have just 124 between their corner bars.
    expect(bars).toHaveLength(8)
    expect(dimensions).toHaveLength(2)
  }
})

test('the ties of an L overlap, and its inner corner has a bar too', () => {
  // With a spacing of 2000 the long sides get no bars between, which leaves those that the corners
  // of the legs ask for.
  const { bars, ties, dimensions } = detailOf(itemsThrough(L, true), 2000)
  expect(ties).toHaveLength(2)
  const found = bars.map(({ x, y }) => [x, y].map(Math.round).join()).sort()
  // Six are corners of the L itself, among them the inner one at (262, 262). The other two, (262,
  // 38) and (38, 262), are corners of one leg's tie that lie on a side of the column.
  const expected = ['38,38', '262,38', '862,38', '862,262', '262,262', '262,662', '38,662', '38,262']
  expect(found).toEqual(expect.arrayContaining(expected))
  // Both legs share corners such as (38, 38), where a second dot would lie unseen on the first.
  expect(new Set(found).size).toBe(found.length)
  // Both legs and the whole, on two sides.
  expect(dimensions).toHaveLength(6)
})

test('a round column has a round tie and six bars or more; one without room for a tie gets nothing', () => {
  // A dot's radius is half its line width, so twice the radius is passed to get a circle of the
  // wanted size.
  const round = (radius: number) => makeMuscleCamp({ x: 0, y: 0 }, undefined, { LR_LineWeight: 2 * radius }).dataArray
  // Without width the circle is no longer taken for a bar by barCenter and can serve as an
  // outline.
  const flat = (radius: number) => round(radius).map((item) => ({ ...item, startWidth: 0, endWidth: 0 }))
  // Bars on a radius of 162 have 1018 to share, which at 200 needs six gaps, also the least number
  // allowed.
  expect(detailOf(flat(200)).bars).toHaveLength(6)
  const { bars, ties } = detailOf(flat(500))
  // Bars stand on a radius of 462: 2903 round.
  expect(bars).toHaveLength(15)
  // The outer edge of the tie, 20 within the radius of 500.
  expect(ties[0].maxX).toBeCloseTo(480, 3)
  // The tie's centre line would lie 24 inwards, more than the radius of 20.
  expect(detailOf(flat(20)).bars).toEqual([])
})

test('bars are chosen from those that are made, or not at all', () => {
  // The smallest diameter whose area suffices: 16 has 201.06, so 201.1 still passes as rounding
  // while 201.2 needs 18. Beyond the area of 50 there is no answer.
  expect([0, 201.1, 201.2, 490.9, 491, 1963.5].map(getDiameterByArea)).toEqual([6, 16, 18, 25, 28, 50])
  expect(getDiameterByArea(1964)).toBeUndefined()
  // Plain objects inherit toString, so a bare lookup would return a function for this unknown
  // type.
  expect([getSymbolByType('HRB400'), getSymbolByType('toString')]).toEqual(['\uE532', ''])
  expect([getFyvByReinforcementGrade('HPB300'), getFyvByReinforcementGrade('HTRB630')]).toEqual([270, undefined])
  // Doubled spaces between values make no empty choice. The expected order rises with the steel
  // per length, from 8 at 200 to 10 at 100.
  const choices = getRatioBydiameterAndDist('8 10', '100  200').map(({ caliber, dist }) => `${caliber}@${dist}`)
  expect(choices).toEqual(['8@200', '10@200', '8@100', '10@100'])
})
