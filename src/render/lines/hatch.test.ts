/*
 * Holds the hatch geometry to figures worked out by hand: strokes clipped to outline, holes and
 * window, the pixel size from which a pattern turns into a tint, the copies of one dash period,
 * and the sorting of loops into areas. Small builders supply square rings and a family whose line
 * n lies at y = 0.5 + n · spacing when its angle is 0. Strokes arrive through the `emit` callback
 * and are compared as whole rows, so their order counts too.
 */
import { describe, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { areasOfLoops, hatchLines, longestPixel } from './hatch.ts'
import { countGroupPatternLines, countPatternVerDistance } from './patternGroups.ts'
import { triangulate } from '../meshes/triangulate.ts'

/**
 * Closed by repeating its first point: `areasOfLoops` drops the repeat, and `hatchLines` skips the
 * edge without length that it makes.
 */
const ring = (min: number, max: number): Point[] => [
  { x: min, y: min },
  { x: max, y: min },
  { x: max, y: max },
  { x: min, y: max },
  { x: min, y: min },
]
const all = { minX: -100, minY: -100, maxX: 100, maxY: 100 }
const family = (angle: number, spacing: number, shift = 0) => ({
  angle,
  base: { x: 0, y: 0.5 },
  offset: { x: shift, y: spacing },
  dashes: [],
})
const linesOf = (...args: [ReturnType<typeof family>, Point[][], typeof all]) => {
  const lines: number[][] = []
  // Rounded to six decimals, because the cosine of a right angle doesn't come out as exactly 0.
  hatchLines(...args, (a, b, from, to) =>
    lines.push([a.x, a.y, b.x, b.y, from, to].map((n) => Math.round(n * 1e6) / 1e6)),
  )
  return lines
}

describe('hatch lines', () => {
  // `longest` is worked out by hand. For the tile, a pixel p covers p/20 · 2p/100 + p/10 · 2p/200
  // = p²/500, which is one half at p = √250 = 5√10.
  test.each([
    { of: 'lines are three pixels apart', families: [[6]], longest: 2 },
    { of: 'a net covers half of the area', families: [[4], [4]], longest: 1 },
    { of: 'dashes are too short for gaps', families: [[2, 1, -9]], longest: 2 },
    { of: 'dots run together', families: [[3, 0, -5]], longest: 1 },
    {
      of: 'the strokes of a tile, each two pixels long at least, cover half of it',
      families: [
        [20, 1, -99],
        [10, 1, -199],
      ],
      longest: 5 * Math.sqrt(10),
    },
  ])('become an even tint where $of', ({ families, longest }) => {
    const patterns = families.map(([gap, ...dashes]) => ({ ...family(0, gap), dashes }))
    const share = longestPixel(patterns) / longest
    // The search shrinks the pixel by a factor of 1.05 at a time, so it may stop up to 5% below
    // the exact limit but not above it.
    expect(share).toBeGreaterThan(0.95)
    expect(share).toBeLessThan(1.0001)
  })

  test('end at the outline and at holes, each line shifted along itself', () => {
    expect(linesOf(family(0, 2, 0.25), [ring(0, 6), ring(2, 4)], all)).toEqual([
      [0, 0.5, 6, 0.5, 0, 6],
      [0, 2.5, 2, 2.5, -0.25, 1.75],
      [4, 2.5, 6, 2.5, 3.75, 5.75],
      [0, 4.5, 6, 4.5, -0.5, 5.5],
    ])
  })

  // The way still counts from the base point, not from the window's edge: it begins at 1.
  test('only those that cross the window', () => {
    const window = { minX: 1, minY: 2, maxX: 3, maxY: 3 }
    expect(linesOf(family(0, 2), [ring(0, 6)], window)).toEqual([[1, 2.5, 3, 2.5, 1, 3]])
  })

  test('a corner on a line neither opens nor swallows an interval', () => {
    const diamond = [
      { x: 0, y: -1.5 },
      { x: 2, y: 0.5 },
      { x: 0, y: 2.5 },
      { x: -2, y: 0.5 },
    ]
    expect(linesOf(family(0, 1), [diamond], all).map(([x1, y, x2]) => [x1, y, x2])).toEqual([
      [-1, -0.5, 1],
      [-2, 0.5, 2],
      [-1, 1.5, 1],
    ])
  })

  // Two minus signs cancel, so line n stands at x = 1 + 2n.
  test('turned families and negative spacing', () => {
    const upright = linesOf({ ...family(Math.PI / 2, -2), base: { x: 1, y: 0 } }, [ring(0, 6)], all)
    expect(upright.map(([x, y1, , y2]) => [x, y1, y2]).sort()).toEqual([
      [1, 0, 6],
      [3, 0, 6],
      [5, 0, 6],
    ])
  })

  test('a family without spacing draws nothing', () => {
    expect(linesOf(family(0, 0), [ring(0, 6)], all)).toEqual([])
  })
})

test('copies of one period cover a box; dots stay by themselves; a family without spacing has none', () => {
  const box = { minX: 0, minY: 0, maxX: 7, maxY: 7 }
  const groups = countGroupPatternLines(
    [
      [0, 0, 1, 1, 5, 2, -1, 0, -1],
      [0, 0, 0, 0, 0],
    ],
    box,
  )
  const [{ sourceLines, zeroPoints, offsetList }, ...others] = groups
  expect(others).toEqual([])
  // Copies may reach beyond the box, so points outside are left out; sorting by y, then x, makes
  // the order of the copies irrelevant.
  const copies = (points: Point[]) => {
    const inside: number[][] = []
    for (let i = 0; i < offsetList.length; i += 2)
      for (const p of points) {
        const [x, y] = [p.x + offsetList[i], p.y + offsetList[i + 1]]
        if (x >= 0 && x <= 7 && y >= 0 && y <= 7) inside.push([x, y])
      }
    return inside.sort(([x, y], [u, v]) => y - v || x - u)
  }
  // The second line is shifted by one.
  expect(
    copies(sourceLines)
      .map(([x, y]) => `${x},${y}`)
      .join(' '),
  ).toBe('0,1 2,1 4,1 6,1 1,6 3,6 5,6 7,6')
  expect(
    copies(zeroPoints)
      .map(([x, y]) => `${x},${y}`)
      .join(' '),
  ).toBe('3,1 7,1 0,6 4,6')
})

test('of strokes far apart only those that show are copied, also where they are longer than the box', () => {
  const box = { minX: 0, minY: 0, maxX: 10, maxY: 10 }
  // Each stroke is followed by a gap 99 times its length. The offsets `[0, 0]` mean one copy that
  // is not moved.
  const copiesAt = (x: number, stroke: number) =>
    countGroupPatternLines([[0, x, 5, 0, 100, stroke, -99 * stroke]], box).flatMap((group) => group.offsetList)
  expect([copiesAt(3, 1), copiesAt(-50, 100), copiesAt(20, 1)]).toEqual([[0, 0], [0, 0], []])
  const families = [
    [0, 1, 5, 0, 1],
    [0, 4, 3, 0, 1],
  ]
  // The beginnings (1, 5) and (4, 3) span 3 by 2, and the longer side counts.
  expect([countPatternVerDistance(families), countPatternVerDistance([])]).toEqual([3, 0])
})

test('loops in loops: an island in a hole is an area of its own', () => {
  const areas = areasOfLoops([ring(4, 6), ring(0, 10), ring(2, 8), ring(20, 21)])
  expect(areas.map((a) => [a.points[0].x, a.points.length, a.holes])).toEqual([
    [4, 4, []],
    [0, 8, [4]],
    [20, 4, []],
  ])
  // Eight points with one hole make 8 + 2 − 2 = 8 triangles of three corners.
  expect(triangulate(areas[1])).toHaveLength(8 * 3)
})

// The middle of the common edge may count as inside, but the other three edges outvote it.
test('areas that share an edge are no holes of each other', () => {
  const moved = ring(0, 2).map(({ x, y }) => ({ x: x + 2, y }))
  expect(areasOfLoops([ring(0, 2), moved]).map((a) => a.holes)).toEqual([[], []])
})
