/*
 * Covers how runs are joined, how a dash pattern is measured and fitted to a run, and where the
 * texts of a line type stand. Points and line types come from short builders, and positions along
 * a run are counted in patterns, as the dash functions return them.
 */
import { describe, expect, test } from 'vitest'
import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { dashShares, patternPeriod, wayAlong } from './dashes.ts'
import { lineTypeLetters } from '../letters/lineTypeTexts.ts'
import { joinRuns } from './lines.ts'

const at = (x: number, y = 0): Point => ({ x, y })
const [a, b, c, d] = [at(0), at(1), at(2, 1), at(3)]

test.each([
  [
    'end to start, also of runs drawn backwards',
    [
      [a, b],
      [c, b],
      [c, d],
    ],
    [[a, b, c, d]],
  ],
  [
    'not where they are apart',
    [
      [a, b],
      [c, d],
    ],
    [
      [a, b],
      [c, d],
    ],
  ],
  [
    'round an outline',
    [
      [a, b],
      [b, c],
      [c, a],
    ],
    [[a, b, c, a]],
  ],
])('runs are joined %s', (_, runs, expected) => {
  // A chain begins as the caller's own array and is copied before the first point is added; the
  // snapshot would reveal a missing copy.
  const before = structuredClone(runs)
  expect(joinRuns(runs)).toEqual(expected)
  expect(runs).toEqual(before)
})

/**
 * `patternLength` can stay 0, since the dash functions tested with it add up the items themselves.
 */
const lineType = (...lengths: number[]): LineTypeRecord => ({
  name: '',
  patternLength: 0,
  shapeItems: lengths.map((dashLength) => ({ dashLength })),
})

describe('dashes', () => {
  test.each([
    ['dash and gap', [6, -4], 10],
    ['dots', [0, -5], 5],
    ['only gaps: solid', [-3, -3], 0],
    ['no gap: solid', [3], 0],
    ['continuous', [], 0],
  ])('%s', (_, lengths, period) => {
    expect(patternPeriod(lineType(...lengths))).toBe(period)
    expect(patternPeriod(lineType(...lengths), 2)).toBe(2 * period)
  })

  // The dot lies at 7 of 10 and its smaller gap is 2, so it may take 0.5 either way: 7.5 and 6.5,
  // the beginning behind the end.
  test('shares of a pattern: a dot may take a quarter of the smaller gap on either side', () => {
    expect(dashShares([5, -2, 0, -3])).toEqual([
      [0, 0.5],
      [0.75, 0.65],
    ])
  })

  const square = [at(0, 0), at(10, 0), at(10, 10), at(0, 10), at(0, 0)]
  // The square is 40 round, or 3.64 patterns of 11, which become 4: one for each side, after a
  // phase of half a dash, 3/11.
  test.each([
    // Half a dash, a gap, …, half a dash: 3.4 patterns become 3.
    ['an open line ends as it begins', [at(0), at(17), at(34)], lineType(6, -4), 10, [0.3, 1.8, 3.3]],
    [
      'a closed one takes whole patterns, rather more',
      square,
      lineType(6, -5),
      11,
      [3 / 11, 3 / 11 + 1, 3 / 11 + 2, 3 / 11 + 3, 3 / 11 + 4],
    ],
    ['too short: solid', [at(0), at(9)], lineType(6, -4), 10, undefined],
    ['hatch lines keep their pattern', [at(0), at(25)], { ...lineType(6, -4), notExtend: true }, 10, [0, 2.5]],
  ])('%s', (_, points, type, period, expected) => {
    const way = wayAlong(points, type, period)
    expect(way?.map((w) => w.toFixed(6))).toEqual(expected?.map((w) => w.toFixed(6)))
  })
})

test('texts of a line type stand in the middle of every gap, readable whichever way the line runs', () => {
  // The gap is split into two items of 3, so that the one with the text ends in the middle of it.
  const gas: LineTypeRecord = {
    name: 'GAS',
    patternLength: 10,
    shapeItems: [{ dashLength: 4 }, { dashLength: -3, text: 'G', offset: at(-1, -1), fontSize: 2 }, { dashLength: -3 }],
  }
  const placed = (...run: Point[]) =>
    lineTypeLetters([run], gas).map(({ text, size, matrix }) =>
      [text, size, matrix.tx, matrix.ty, matrix.b].map((value) =>
        typeof value === 'number' ? Math.round(value) : value,
      ),
    )
  // The line begins in the middle of a dash: its gaps reach from 2 to 8 and from 12 to 18.
  const [lower, upper] = [4, 14].map((y) => ['G', 2, 1, y, 1])
  // The middles are at 5 and 15, and the offset moves each text back by 1, to 4 and 14.
  expect(placed(at(0, 0), at(0, 20))).toEqual([lower, upper])
  // Running downwards only swaps the order: places and reading direction (`matrix.b` is 1) stay
  // the same.
  expect(placed(at(0, 20), at(0, 0))).toEqual([upper, lower])
})
