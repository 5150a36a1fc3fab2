import { Vector3 } from 'three'
import { describe, expect, test, vi } from 'vitest'
import { loadPart, partPlaces } from '#testing/parts.ts'
import { recogTongue, type TongueType } from './recogTongue.ts'

const tab = { A: 28, B: 24, C: 5, F: 7, G: 12, H: 50, I: 24 }
const none = { D: 0, E: 0, K: 0, L: 0, M: [] }
/** Three straight stretches, and two quarters of a circle with a radius of 3 inside and 8 outside. */
const unfolded = 28 + 10 + 10 + ((3 + 8) * Math.PI) / 2

const measures: Record<TongueType, Record<string, number | number[]>> = {
  TTongue: { ...tab, ...none },
  StereoscopicBentTongue: { ...tab, ...none, K: unfolded, L: 2, M: [90, 90] },
  BridgeTongue: { ...tab, ...none, D: 20, E: 30 },
}

describe.each(Object.keys(measures) as TongueType[])('%s', (type) => {
  test.each(partPlaces)('%s', (_, matrix) => {
    const found = recogTongue(loadPart(type, matrix), type)!
    for (const [letter, value] of Object.entries(measures[type])) {
      const actual = [found.dimensions[letter]].flat()
      expect(actual, letter).toHaveLength([value].flat().length)
      for (const [i, number] of [value].flat().entries()) expect(actual[i], letter).toBeCloseTo(number, 4)
    }

    const views = type === 'BridgeTongue' ? [] : ['baseView']
    expect(Object.keys(found.ax2Map)).toEqual(['front', 'top', 'right', 'isometric', 'verticalInset', ...views])
    for (const [, , , ...directions] of Object.values(found.ax2Map)) {
      const [view, right] = [0, 3].map((start) => new Vector3().fromArray(directions, start))
      expect([view.length(), right.length(), view.dot(right)].map((n) => Math.round(n * 1e6) / 1e6 + 0)).toEqual([
        1, 1, 0,
      ])
    }
    // The tab has its front at the top of the view through its hole, where the hole is a full circle.
    const up = new Vector3()
      .fromArray(found.ax2Map.verticalInset, 3)
      .cross(new Vector3().fromArray(found.ax2Map.verticalInset, 6))
    const own = (type === 'BridgeTongue' ? new Vector3(0, 1, 0) : new Vector3(0, 0, 1)).transformDirection(matrix)
    expect(up.dot(own)).toBeCloseTo(1, 6)
  })
})

test('a part without a tab gives nothing', () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(recogTongue(loadPart('SquareSpacer'), 'TTongue')).toBeUndefined()
  expect(recogTongue([], 'TTongue')).toBeUndefined()
})
