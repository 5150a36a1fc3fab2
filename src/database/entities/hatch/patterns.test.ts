/*
 * Checks the pattern geometry from single line families up to the finished table. Most cases ask
 * whether a small window around a point meets a drawn line, dash or dot, which exercises line
 * counting, dash periods and tiling together. The others compare ranges, common parts and repeat
 * distances with values worked out by hand.
 */
import { describe, expect, test } from 'vitest'
import type { Point, Rect } from '#geometry/base/types.ts'
import {
  countPatternLineRange,
  countPatternLineStart,
  GCDMethod,
  getHatchPatternHLAndVL,
  getHatchPatternLineVector,
  getTransformPattern,
  isCustomDashPattern,
  isIntersectedWithHatchPattern,
  type PatternLineData,
} from './patternLines.ts'
import { getPattern, patternNames } from './patterns.ts'
import { type Stroke, tilePattern } from './tile.ts'

const at = (x: number, y: number): Point => ({ x, y })
/**
 * A rectangle's y is its top edge, so half the size is added to y to centre the window on the
 * point.
 */
const around = ({ x, y }: Point, size = 0.02): Rect => ({ x: x - size / 2, y: y + size / 2, width: size, height: size })
const isDrawnAt = (pattern: readonly PatternLineData[], p: Point, size?: number) =>
  isIntersectedWithHatchPattern(around(p, size), pattern, at(0, 0))

describe('pattern lines', () => {
  test('the lines that can cross a rectangle, and where their dashes begin', () => {
    // The base point is (0, 1) and the period 3 + 1 = 4. The negative spacing turns the counting
    // direction downwards.
    const line = [0, 0, 1, 0, -2, 3, -1]
    const { sameVector, vecVector } = getHatchPatternLineVector(0, -2)
    expect(vecVector).toEqual({ x: 0, y: -1 })
    // From 1 above the base line to 7 below it, in steps of 2.
    expect(countPatternLineRange({ x: 0, y: 2, width: 5, height: 8 }, line, vecVector, at(0, 0))).toEqual({
      nMin: -1,
      nMax: 4,
    })
    // The lower end lies at -5, and floor(-5 / 4) * 4 = -8. The ends are given in reverse because
    // their order must not matter.
    expect(countPatternLineStart({ p1: at(9, 1), p2: at(-5, 1) }, at(0, 1), sameVector, 4)).toEqual(at(-8, 1))
  })

  // For 6 and 4 the parts 6 and 3 fail and 2 divides both. With m = 0 each quotient gives NaN and
  // is skipped, which leaves n.
  test.each([
    { m: 6, n: 4, part: 2 },
    { m: 0, n: 7, part: 7 },
    { m: 1.5, n: 4.5, part: 1.5 },
  ])('common part of $m and $n', ({ m, n, part }) => expect(GCDMethod(m, n)).toBeCloseTo(part))

  test('single dashes far apart', () => {
    // The gap is 60 times the dash, above the limit of 50, so only the box decides: the period of
    // 30.5 is long enough for the first and too short for the taller one.
    const line = [0, 0, 0, 0, 1, 0.5, -30]
    expect(isCustomDashPattern(line, { minX: 0, minY: 0, maxX: 10, maxY: 5 })).toBe(true)
    expect(isCustomDashPattern(line, { minX: 0, minY: 0, maxX: 10, maxY: 30 })).toBe(false)
  })

  test('an unevenly scaled pattern is drawn where its lines were moved', () => {
    const brick = getPattern('BRICK')!
    const wide = getTransformPattern(brick, 3, 2)
    const slanted = getTransformPattern([[135, 0, 0, 1, 2, 3, -1]], 3, 2)
    // Three of these points lie on brick lines and two between them, so both answers must survive
    // the scaling.
    for (const p of [at(0, 1), at(3, 3), at(1, 2), at(0, 3), at(1, 1)]) {
      expect(isDrawnAt(wide, at(3 * p.x, 2 * p.y)), `${p.x}, ${p.y}`).toBe(isDrawnAt(brick, p))
    }
    // The direction (-1, 1) becomes (-3, 2), which is no longer at 135 degrees.
    expect(slanted[0][0]).toBeCloseTo(180 - (Math.atan(2 / 3) * 180) / Math.PI)
    expect(getTransformPattern([[30, 1, 2, 3, 4, 5, -6]], 2, 2)[0]).toEqual(
      [30, 2, 4, 6, 8, 10, -12].map((value) => expect.closeTo(value)),
    )
  })

  test('a pick between the lines of a pattern or in a gap hits nothing', () => {
    const brick = getPattern('BRICK')!
    expect([at(1, 2), at(0, 1), at(3, 3)].map((p) => isDrawnAt(brick, p))).toEqual([true, true, true])
    // The joints at x = 3 are shifted by 2 against those at x = 0, so (3, 1) falls in a gap while
    // (0, 1) is drawn.
    expect([at(1, 1), at(3, 1), at(0, 3)].map((p) => isDrawnAt(brick, p))).toEqual([false, false, false])
    expect(isDrawnAt([[0, 0, 0, 0, 0]], at(0, 0))).toBe(false)
  })
})

test('every stroke of a tile stands in every copy of the tile, and nowhere else', () => {
  // The fourth stroke runs by (-3, -5) and meets its own copy only after 12 tiles to the left and
  // 25 down, a period of (-120, -200). The last is a dot.
  const strokes: Stroke[] = [
    [at(0, 0), at(8, 1)],
    [at(8, 4), at(2, 5)],
    [at(3, 2), at(3, 6)],
    [at(9, 7), at(6, 2)],
    [at(5, 6.5), at(5, 6.5)],
  ]
  const pattern = tilePattern(10, 8, strokes)
  for (const [i, j] of [
    [0, 0],
    [3, -2],
    [-7, 5],
  ]) {
    const copy = (x: number, y: number) => at(x + 10 * i, y + 8 * j)
    for (const [a, b] of strokes) expect(isDrawnAt(pattern, copy((a.x + b.x) / 2, (a.y + b.y) / 2))).toBe(true)
    // The wider window of 0.5 makes the empty places a stricter check than a bare point would.
    for (const [x, y] of [
      [9, 1],
      [9, 4],
      [3, 7],
      [1, 6],
    ])
      expect(isDrawnAt(pattern, copy(x, y), 0.5), `${x}, ${y}`).toBe(false)
  }
})

// BRICK's joints stand 3 apart but shift by half their period of 4, so they line up again after 6.
// Lines at 45 degrees with spacing 3 are 3√2 apart along either axis.
test.each([
  { name: 'BRICK', horizonLen: 6, verticalLen: 4 },
  { name: 'CONCRETE', horizonLen: 24, verticalLen: 24 },
  { name: 'ANSI31', horizonLen: 3 * Math.SQRT2, verticalLen: 3 * Math.SQRT2 },
])('$name repeats', ({ name, ...repeats }) => {
  const { horizonLen, verticalLen } = getHatchPatternHLAndVL(getPattern(name)!)
  expect(horizonLen).toBeCloseTo(repeats.horizonLen)
  expect(verticalLen).toBeCloseTo(repeats.verticalLen)
})

test('every pattern of the table can be drawn', () => {
  for (const name of patternNames) {
    for (const line of getPattern(name)!) {
      expect(line.every(Number.isFinite), name).toBe(true)
      // A family with spacing 0 is skipped when testing for hits, so it would never be found.
      expect(line[4], name).not.toBe(0)
    }
  }
})
