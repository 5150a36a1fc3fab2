/*
 * Builds small solids, loads them as a model and checks the measures that recognisePart reads from
 * them. The expected values follow from the sketches, and shapes that lack a needed face must
 * throw.
 */
import { expect, test } from 'vitest'
import {
  type Body,
  bore,
  circle,
  place,
  polygon,
  push,
  pushUpright,
  rectangle,
  standing,
  turn,
  vec,
} from '#server/sample/solids/build.ts'
import { solidModel } from '#server/sample/solids/describe.ts'
import { loadBrepModel } from '../../brep/model/loading.ts'
import { recognisePart } from '../recognisePart.ts'

/** Looks along the thickness of an upright part. */
const across = (x: number, y: number, z: number) => standing(vec(x, y, z), vec(0, 1), vec(1, 0))

const load = (...bodies: Body[]) => {
  const parts = bodies.map((body, i) => ({ name: `Body ${i}`, body }))
  const { topology, triangulations } = solidModel('Spacer', parts)
  return loadBrepModel(topology, triangulations).compound.getAllSolid()
}

test('a block on a plate is measured with it, from where they touch', () => {
  const block = push(rectangle(0, 0, 40, 12), 25)
  const plate = place(push(rectangle(0, 0, 40, 12), 2), standing(vec(0, 0, -2)))
  // The smaller one comes first here; the largest is the spacer.
  const result = recognisePart('SquareSpacer', load(plate, block))
  // C is the 25 of the block and the 2 of the plate together.
  expect(result?.spec.map(({ name, value }) => name + value)).toEqual(['A40.0', 'B12.0', 'C27.0'])
  expect(result?.solidIds).toHaveLength(2)
  const [, , , ...front] = result!.ax2Map.front
  // The sign of an axis is left open, and Math.abs also turns -0 into the 0 that toEqual asks for.
  expect(front.map(Math.abs)).toEqual([0, 1, 0, 1, 0, 0])
  // Half of 40, half of 12, and the middle of the heights from -2 to 25.
  expect(result!.ax2Map.front.slice(0, 3)).toEqual([20, 6, 11.5])
})

test.each<[number, number]>([
  [0, 3],
  [9, 9],
  // One end is longer than the base.
  [0, 18],
])('a block whose ends lean by %i and %i', (left, right) => {
  // With 0 and 18 the right end is about 42.95 long, against a base of 42, and A must still be 42.
  const outline = polygon([0, 0], [42, 0], [42 - right, 39], [left, 39])
  const result = recognisePart('TrapezoidalSpacer', load(pushUpright(outline, 6)))
  expect(result?.spec.map(({ name, value }) => name + value)).toEqual(['A42.0', 'B6.0', 'C39.0'])
})

test('a hole is no part of a round top', () => {
  // Its sides rise by 4 in 3, so the middle of the rounding lies 10 below where they would meet.
  const wedge = pushUpright(polygon([-30, 0], [30, 0], [0, 40, 6]), 15)
  const result = recognisePart('TriangularSpacer', load(bore(wedge, circle(0, 0, 3), 15, across(0, -7.5, 15))))
  // The middle of the rounding is at 40 - 10 = 30, and its radius of 6 brings the crest to 36.
  expect(result?.spec.map(({ name, value }) => name + value)).toEqual(['R6.0', 'C36.0', 'A60.0', 'B15.0'])
})

test('what is no spacer is refused', () => {
  const box = load(push(rectangle(0, 0, 40, 30), 20))
  // A box has no arcs, so its bottom falls back on the first face and the search fails at the top.
  expect(() => recognisePart('TriangularSpacer', box)).toThrow('top face not found')
  const pin = load(turn(polygon([0, 0], [5, 0], [5, 9], [0, 9])))
  // The pin has fewer than the four groups of faces that getMaxAreaFace needs.
  expect(() => recognisePart('SquareSpacer', pin)).toThrow('base face not found')
  expect(recognisePart('CircularBase', box)).toBeUndefined()
})
