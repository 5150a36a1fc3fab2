/*
 * Checks the placing helpers against values worked out by hand: directions in the plane, planes
 * between faces, the pointer on a plane and the removal of repeated points.
 */
import { Matrix4, OrthographicCamera, Plane, Raycaster, Vector2, Vector3 } from 'three'
import { expect, test } from 'vitest'
import { angle, getMidPlaneLoc, getPtInPlane, getThreePointDifferent } from './placing.ts'

const v = (x = 0, y = 0, z = 0) => new Vector3(x, y, z)

// Angles run from 0 up to a full turn, so straight down is 1.5π and not -π/2. A hair below the x
// axis counts as 0 instead of nearly 2π, and so does an end equal to the start.
test.each([
  [v(1, 0), 0],
  [v(0, 1), Math.PI / 2],
  [v(0, -1), 1.5 * Math.PI],
  [v(1, -1e-6), 0],
  [v(), 0],
])('the direction to %o', (end, expected) => {
  expect(angle(v(), end)).toBeCloseTo(expected)
})

test('halfway between two faces', () => {
  const floor = { center: v(5, 0, 0), normal: v(0, 0, 1) }
  expect(getMidPlaneLoc(floor, { center: v(7, 2, 6), normal: v(0, 0, -1) })).toEqual(v(6, 1, 3))
  // These faces meet at y = 4, z = 0. The middle of their centres, (7, 2, 1.5), is expected on
  // that line, at (7, 4, 0).
  const { x, y, z } = getMidPlaneLoc(floor, { center: v(9, 4, 3), normal: v(0, 1, 0) })
  expect([x, y, z]).toEqual([7, 4, 0].map((value) => expect.closeTo(value)))
})

test('the pointer on a plane, whichever side of it the camera is on', () => {
  const camera = new OrthographicCamera(-10, 10, 10, -10, 0, 100)
  for (const height of [20, -20]) {
    // The plane lies at z = -height, so 20 puts it in front of the camera and -20 behind it. The
    // matrix brings either to z = 0, and 0.5 and -0.2 of the half width 10 give 5 and -2.
    const plane = new Plane(v(0, 0, 1), height)
    const matrix = new Matrix4().makeTranslation(0, 0, height)
    const point = getPtInPlane(new Vector2(0.5, -0.2), plane, matrix, camera, new Raycaster())!
    expect(point.toArray()).toEqual([5, -2, 0].map((value) => expect.closeTo(value)))
  }
})

test('three different points of four', () => {
  const [a, b, c] = [v(), v(1), v(2, 1)]
  // The repeat may be in the middle or close the ring at the end; three different points stay as
  // they are.
  expect(getThreePointDifferent([a, b, b, c])).toEqual([a, b, c])
  expect(getThreePointDifferent([a, b, c, a])).toEqual([a, b, c])
  expect(getThreePointDifferent([a, b, c])).toEqual([a, b, c])
})
