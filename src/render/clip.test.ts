/*
 * Checks that lines and triangles are cut to regions that may be notched or have a hole. Lines are
 * compared by the exact points and pattern counts of their runs. Triangles are compared by total
 * area, because the number and order of the pieces depend on how the region was split.
 */
import { describe, expect, test } from 'vitest'
import type { Point } from '#geometry/base/types.ts'
import { clipRun, clipTriangles, makeClip } from './clip.ts'
import { Shape } from './meshes/mesh.ts'

const at = (x: number, y: number): Point => ({ x, y })
const square = (min: number, max: number) => [at(min, min), at(max, min), at(max, max), at(min, max)]
/** An L that leaves out the upper right quarter of a square of 10. */
const corner = [at(0, 0), at(10, 0), at(10, 5), at(5, 5), at(5, 10), at(0, 10)]

describe('lines cut to a region', () => {
  // Across the notch the line meets the outline at shares 0.2, 0.3, 0.7 and 0.8. The middles of
  // the stretches between are tested, and those at 0.25 and 0.75 lie inside, which gives two runs.
  test.each([
    ['through a square', square(0, 10), undefined, [at(-5, 5), at(15, 5)], [[at(0, 5), at(10, 5)]]],
    ['inside', square(0, 10), undefined, [at(1, 1), at(2, 2), at(3, 1)], [[at(1, 1), at(2, 2), at(3, 1)]]],
    ['outside', square(0, 10), undefined, [at(-5, 11), at(15, 11)], []],
    [
      'across a notch',
      corner,
      undefined,
      [at(2, 12), at(12, 2)],
      [
        [at(4, 10), at(5, 9)],
        [at(9, 5), at(10, 4)],
      ],
    ],
    [
      'over a hole',
      square(0, 10),
      square(4, 6),
      [at(0.5, 5), at(9.5, 5)],
      [
        [at(0.5, 5), at(4, 5)],
        [at(6, 5), at(9.5, 5)],
      ],
    ],
    [
      'out and in again',
      square(0, 10),
      undefined,
      [at(5, 5), at(5, 15), at(7, 15), at(7, 5)],
      [
        [at(5, 5), at(5, 10)],
        [at(7, 10), at(7, 5)],
      ],
    ],
  ])('%s', (_, outline, hole, points, expected) => {
    expect(clipRun({ points }, makeClip(outline, hole)!).map((run) => run.points)).toEqual(expected)
  })

  test('the dash pattern goes on behind a gap', () => {
    // The line is 40 long and counts 4 along the pattern. It enters at a quarter and leaves at
    // half, so the count runs from 1 to 2 instead of starting again at 0.
    const runs = clipRun({ points: [at(-10, 5), at(30, 5)], way: [0, 4] }, makeClip(square(0, 10))!)
    expect(runs).toEqual([{ points: [at(0, 5), at(10, 5)], way: [1, 2], cutStart: true, cutEnd: true }])
  })
})

describe('areas cut to a region', () => {
  const triangleArea = (shape: Shape) => {
    let sum = 0
    const p = (i: number) => at(shape.xy[2 * shape.indices[i]], shape.xy[2 * shape.indices[i] + 1])
    for (let i = 0; i < shape.indexCount; i += 3) {
      const [a, b, c] = [p(i), p(i + 1), p(i + 2)]
      // Without regard to the direction of a triangle; pieces that overlap would count twice and
      // show as too large a sum.
      sum += Math.abs((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x)) / 2
    }
    return sum
  }
  const bigTriangle = () => {
    const shape = new Shape().begin('picture')
    for (const p of [at(0, 0), at(20, 0), at(0, 20)]) {
      const v = shape.vertex(p.x, p.y)
      shape.extraFloats.set([p.x / 20, p.y / 20], 2 * v)
    }
    shape.triangle(0, 1, 2)
    return shape
  }
  // The whole triangle has 200 and holds the square of 10. The notch takes 25 from its 100, the
  // hole 4. A clockwise outline has to be turned first, since cutting keeps what lies to the left
  // of each side.
  test.each([
    ['square', makeClip(square(0, 10)), 100],
    ['clockwise square', makeClip(square(0, 10).reverse()), 100],
    ['notched', makeClip(corner), 75],
    ['with a hole', makeClip(square(0, 10), square(4, 6)), 96],
    ['apart', makeClip(square(30, 40)), 0],
    ['all around', makeClip(square(-50, 50)), 200],
  ])('%s', (_, clip, expected) => {
    expect(triangleArea(clipTriangles(bigTriangle(), clip!, new Shape()))).toBeCloseTo(expected)
  })

  test('places in the picture follow the cut', () => {
    // This square lies within the triangle, so its corners are all new points with values worked
    // out between the old ones: at (5, 2) they must be 0.25 and 0.1.
    const cut = clipTriangles(bigTriangle(), makeClip(square(2, 5))!, new Shape())
    for (let v = 0; v < cut.vertexCount; v++) {
      expect(cut.extraFloats[2 * v]).toBeCloseTo(cut.xy[2 * v] / 20)
      expect(cut.extraFloats[2 * v + 1]).toBeCloseTo(cut.xy[2 * v + 1] / 20)
    }
  })
})
