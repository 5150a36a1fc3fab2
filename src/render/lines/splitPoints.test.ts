/*
 * Checks how runs of points become dashes, dots and texts, from the guards that refuse to cut a
 * run to the index pairs that join its ends, and then the corners and triangles of wide lines. The
 * runs mostly start at 0 on the x axis, so expected coordinates read as distances along them.
 */
import { describe, expect, test } from 'vitest'
import type { LineTypeRecord } from '#database/core/objects/renderer.ts'
import type { Point } from '#geometry/base/types.ts'
import { countLineConnectPoint, getMeshLineIndices } from './lines.ts'
import {
  checkHasLineType,
  checkLineType,
  countRenderPointAndIndexDetail,
  countSplitPoints,
  MAX_SPLIT_NUM,
} from './splitPoints.ts'

const at = (x: number, y = 0): Point => ({ x, y })
/**
 * Positive lengths are dashes, negative ones gaps, and 0 is a dot. The period adds up their sizes:
 * `pattern(6, -4)` repeats after 10 units.
 */
const pattern = (...lengths: number[]): LineTypeRecord => ({
  name: '',
  patternLength: lengths.reduce((sum, length) => sum + Math.abs(length), 0),
  shapeItems: lengths.map((dashLength) => ({ dashLength })),
  notExtend: true,
})
const rounded = (points: Point[]) => points.map(({ x, y }) => [x, y].map((n) => Math.round(n * 1e6) / 1e6))

describe('whether dashes are cut', () => {
  const dashed = pattern(6, -4)
  // At a period of 10 these are 1000 repeats: a run may reach the limit, a band must stay below
  // it. A period of 0 passes for a run, but makes a band's count infinite.
  const longest = 10 * MAX_SPLIT_NUM
  test.each([
    ['no line type', undefined, longest, false, false],
    ['continuous', pattern(), 10, false, false],
    ['only gaps', pattern(-3), 10, false, true],
    ['as many repeats as are allowed', dashed, longest, true, false],
    ['one more', dashed, longest + 10, false, false],
    ['dots without a length', pattern(0), 10, true, false],
  ])('%s', (_, lineType, length, ofRun, ofBand) => {
    expect(checkLineType(lineType, [at(0), at(length)])).toBe(ofRun)
    const item = { type: 'line' as const, startPoint: at(0), endPoint: at(length), startWidth: 1, endWidth: 1 }
    expect(checkHasLineType(lineType, [item])).toBe(ofBand)
  })

  test('the scale makes patterns longer; a scale of 0 doesn’t count; a single point has no length', () => {
    // 20000 units are 1000 repeats at scale 2, but 2000 at scale 0, which is taken as 1.
    const run = [at(0), at(2 * longest)]
    expect([2, 0].map((scale) => checkLineType(dashed, run, scale))).toEqual([true, false])
    expect(checkLineType(dashed, [at(0)])).toBe(true)
  })
})

describe('dashes one by one', () => {
  // The second dash spans 10 to 16, so it becomes two pairs that meet at 13. The second dot, at
  // 18, lies 5 up the next segment.
  test('go on round a corner, dots by themselves', () => {
    // The corner lies in the middle of the second dash.
    const { points, indexes, zeroPoints } = countSplitPoints(pattern(6, -2, 0, -2), [
      { p1: at(0), p2: at(13) },
      { p1: at(13), p2: at(13, 7) },
    ])
    expect(rounded(points)).toEqual([
      [0, 0],
      [6, 0],
      [10, 0],
      [13, 0],
      [13, 0],
      [13, 3],
    ])
    expect(indexes).toEqual([0, 1, 2, 3, 4, 5])
    expect(rounded(zeroPoints)).toEqual([
      [8, 0],
      [13, 5],
    ])
  })

  test('texts come with them, where the line type writes them', () => {
    const gas = pattern(4, -3, -3)
    gas.shapeItems[1].text = 'G'
    const { lineTypeTextResArr } = countSplitPoints(gas, [{ p1: at(0), p2: at(20) }])
    expect(lineTypeTextResArr.map(({ text, matrix }) => [text, matrix.tx])).toEqual([
      ['G', 7],
      ['G', 17],
    ])
  })

  // A run of 9 doesn't fill a pattern of 10, yet `autoIndex` is false because it went through the
  // cutting. One NaN empties the whole run.
  test.each([
    ['a solid run joins neighbours', [at(0), at(1), at(2)], undefined, [0, 1, 1, 2], true],
    ['a dashed one its dashes', [at(0), at(20)], pattern(6, -4), [0, 1, 2, 3], false],
    ['one shorter than its pattern is solid', [at(0), at(9)], pattern(6, -4), [0, 1], false],
    ['what is nowhere is left out', [at(0), at(Number.NaN)], pattern(6, -4), [], true],
  ])('%s', (_, points, lineType, indexes, autoIndex) => {
    expect(countRenderPointAndIndexDetail(points, lineType)).toMatchObject({ indexes, autoIndex })
  })
})

test('joints of wide lines reach out to the corner; one that turns back stays as it is', () => {
  const round = (n: number) => Math.round(n * 1e6) / 1e6
  const joint = (next: Point) => {
    const { normal, factor } = countLineConnectPoint(at(1), at(5), next)
    // Adding 0 turns -0 into 0, which `toEqual` tells apart.
    return [normal.x / factor, normal.y / factor].map((n) => round(n) + 0)
  }
  expect([joint(at(9)), joint(at(5, 3)), joint(at(0))]).toEqual([
    [0, 1],
    [-1, 1],
    [0, 1],
  ])
  // Without a limit this corner would reach out about 100 times as far as the normal.
  expect(countLineConnectPoint(at(1), at(5), at(0, 0.1)).factor).toBe(1)
})

test('four vertices a segment make two triangles', () => {
  expect(getMeshLineIndices(new Float32Array(17))).toEqual([0, 1, 2, 2, 1, 3, 4, 5, 6, 6, 5, 7])
})
