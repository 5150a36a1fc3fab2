/*
 * Recognises sample posts of all four types under every placement in partPlaces and compares
 * twelve measures, the frame and the centre with expected values. The expected numbers follow from
 * a lean of 10 degrees and a few heights, and are keyed by letters that stand for places in the
 * dimensions array. Two smaller tests cover a part without mounting faces and the projection of a
 * plain block.
 */
import { Vector3 } from 'three'
import { describe, expect, test } from 'vitest'
import { loadPart, partPlaces } from '#testing/parts.ts'
import type { TFace } from '../../brep/model/face.ts'
import { type NailPostType, recogniseNailPost } from './recogniseNailPost.ts'
import { transform3DDataInto2DProjection } from './views.ts'

/**
 * Sideways shift per unit of height at 10 degrees, about 0.176; over 28 on both sides D becomes
 * about 29.87.
 */
const lean = Math.tan(Math.PI / 18)
/** The mounting faces are 20 apart at their upper ends, and reach 28 down; 20 below the jaw of a clamp. */
const straight = { A: 10, D: 20 + 2 * 28 * lean, E: 20, F: 50, K: 0, L: 0 }
/**
 * A is 170 here, not 10, because a clamp takes it from the jaw, which reports the obtuse angle.
 */
const clamp = { A: 170, D: 20 + 2 * 20 * lean, E: 20, F: 50, K: 20 * lean, L: 20 }
const [square, round] = [
  { H: 36, I: 28, J: 0 },
  { H: 0, I: 0, J: 40 },
]

const measures: Record<NailPostType, Record<string, number>> = {
  StraightNailPost: { ...straight, ...square, B: 2, C: 0, G: 46 },
  StraightNailPostWithEdge: { ...straight, ...round, B: 1, C: 3, G: 49 },
  ClampNailPost: { ...clamp, ...round, B: 2, C: 0, G: 46 },
  ClampNailPostWithEdge: { ...clamp, ...square, B: 1, C: 3, G: 49 },
}

describe.each(Object.keys(measures) as NailPostType[])('%s', (type) => {
  test.each(partPlaces)('%s', (_, matrix) => {
    const post = recogniseNailPost(loadPart(type, matrix), type)!
    expect(post.dimensions).toHaveLength(12)
    for (const [i, value] of post.dimensions.entries()) {
      // 65 is the code of "A", so index 0 reads A and index 11 reads L.
      const letter = String.fromCharCode(65 + i)
      expect(value, letter).toBeCloseTo(measures[type][letter], 4)
    }
    const { localCS, center } = post.localCS
    // Undoing the placement must bring z back to the part's own z, whatever the rotation.
    const own = localCS.z.clone().transformDirection(matrix.clone().invert())
    expect(own.z).toBeCloseTo(1, 6)
    expect(localCS.x.clone().cross(localCS.y).dot(localCS.z)).toBeCloseTo(1, 6)
    const middle = new Vector3(0, 0, measures[type].G / 2).applyMatrix4(matrix)
    // A single notch takes a little off one side.
    expect(middle.distanceTo(center as Vector3)).toBeLessThan(0.05)
  })
})

test('what has no mounting faces is no nail post', () => {
  expect(recogniseNailPost(loadPart('TTongue'), 'StraightNailPost')).toBeUndefined()
})

test('a block is drawn from its base and two sides', () => {
  const [block] = loadPart('SquareSpacer')
  const facing = (x: number, y: number, z: number): TFace =>
    block.getFaces().find((face) => face.direction().dot(new Vector3(x, y, z)) > 0.999)!
  const [base, top, sides] = [facing(0, 0, -1), facing(0, 0, 1), [facing(1, 0, 0), facing(-1, 0, 0)]]
  // Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
  const views = transform3DDataInto2DProjection(base, top, sides, top)
  // Of two equal sides the second one counts as the larger: up is from there to the first.
  expect(views.front.slice(3).map((n) => n + 0)).toEqual([0, 0, 1, 0, -1, 0])
  expect(views.top.slice(3).map((n) => n + 0)).toEqual([1, 0, 0, 0, -1, 0])
  expect(transform3DDataInto2DProjection(base, top, [top], top)).toEqual({})
})
