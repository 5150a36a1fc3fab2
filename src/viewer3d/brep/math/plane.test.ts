/*
 * Checks the plane geometry classes against values worked out by hand: vectors and matrices first,
 * then transformations, then conics and lines. Coordinates are compared through one helper that
 * tolerates rounding. Transformations are also carried into space and back, so the plane and space
 * versions must agree. Several tests keep changing one object, so the order of their steps
 * matters.
 */
import { describe, expect, test } from 'vitest'
import { Ax1 } from './ax1.ts'
import { Ax22d } from './ax22d.ts'
import { Ax2d } from './ax2d.ts'
import { Dir } from './dir.ts'
import { Dir2d } from './dir2d.ts'
import { Elips2d } from './elips2d.ts'
import { Hypr2d } from './hypr2d.ts'
import { Lin2d } from './lin2d.ts'
import { Mat2d } from './mat2d.ts'
import { Parab2d } from './parab2d.ts'
import { Pnt } from './pnt.ts'
import { Pnt2d } from './pnt2d.ts'
import { Trsf } from './trsf.ts'
import { Trsf2d } from './trsf2d.ts'
import { Vec2d } from './vec2d.ts'
import { Coordinates2d, type Pair } from './xy.ts'

const near = (actual: Pair | Coordinates2d, ...expected: [number, number]) => {
  const { x, y } = actual instanceof Coordinates2d ? actual.coord : actual
  expect(x).toBeCloseTo(expected[0], 9)
  expect(y).toBeCloseTo(expected[1], 9)
}
const O = new Pnt2d()
const X = new Dir2d(1, 0)

test('directions and vectors', () => {
  near(new Dir2d(), 0, 1)
  near(new Dir2d(3, 4), 0.6, 0.8)
  const from = new Vec2d(1, 0)
  // The angle is signed, counterclockwise positive, and the exactly opposite vector must give -π
  // and not π.
  for (const [x, y, angle] of [
    [0, 1, Math.PI / 2],
    [0, -1, -Math.PI / 2],
    [-1, 0, -Math.PI],
    [-1, 1, (3 * Math.PI) / 4],
  ]) {
    expect(from.angle(new Vec2d(x, y))).toBeCloseTo(angle)
  }
  // The lengths differ by only about 0.002, but the directions by about 0.02 radians, twice the
  // last argument.
  expect(new Vec2d(10, 0).isEqual(new Vec2d(10, -0.2), 0.1, 0.01)).toBe(false)
  const way = new Vec2d(O, new Pnt2d(1, 2))
  way.mirror(new Ax2d(O, X))
  near(way, 1, -2)
  way.mirror(new Vec2d(0, 3))
  near(way, -1, -2)
  // A vector of length 0 has no direction to mirror in, so the result of the step before must stay
  // as it is.
  way.mirror(new Vec2d())
  near(way, -1, -2)
})

test('matrices', () => {
  // The two pairs are columns, so the rows of this matrix are [1, 2] and [3, 4]. Multiplying by
  // the swap on the right exchanges columns, and on the left exchanges rows.
  const a = new Mat2d({ x: 1, y: 3 }, { x: 2, y: 4 })
  const swap = new Mat2d({ x: 0, y: 1 }, { x: 1, y: 0 })
  expect(a.multiplied(swap).M).toEqual([
    [2, 1],
    [4, 3],
  ])
  a.preMultiply(swap)
  expect(a.M).toEqual([
    [3, 4],
    [1, 2],
  ])
  near(new Pnt2d(1, 1).xy().multiply(a.inverted()), -1, 1)
})

describe('transformations', () => {
  const make = (set: (trsf: Trsf2d) => void) => {
    const trsf = new Trsf2d()
    set(trsf)
    return trsf
  }
  const axis = (x: number, y: number, dx: number, dy: number) => new Ax2d(new Pnt2d(x, y), new Dir2d(dx, dy))

  test.each([
    { what: 'point mirror', set: (t: Trsf2d) => t.setMirror(new Pnt2d(1, 2)), from: [0, 0], to: [2, 4] },
    { what: 'line mirror', set: (t: Trsf2d) => t.setMirror(axis(0, 1, 1, 0)), from: [3, 5], to: [3, -3] },
    { what: 'frame', set: (t: Trsf2d) => t.setTransformation(axis(1, 1, 0, 1)), from: [1, 3], to: [2, 0] },
    {
      what: 'two frames',
      // The point is given in the first frame: (1, -2) there is (1, 3) in the plane, which lies 2
      // along the direction of the second frame, hence (2, 0).
      set: (t: Trsf2d) => t.setTransformation(axis(0, 5, 1, 0), axis(1, 1, 0, 1)),
      from: [1, -2],
      to: [2, 0],
    },
    { what: 'translation', set: (t: Trsf2d) => t.setTranslation(new Vec2d(5, 7)), from: [1, 1], to: [6, 8] },
    { what: 'values', set: (t: Trsf2d) => t.setValues(0, 2, 5, 2, 0, 7), from: [1, 0], to: [5, 9] },
  ])('$what, back again, and the same in space', ({ set, from, to }) => {
    const trsf = make(set)
    const inSpace = new Trsf(trsf)
    near(trsf.transforms(from[0], from[1]), to[0], to[1])
    near(inSpace.transforms(from[0], from[1], 0), to[0], to[1])
    near(new Trsf2d(inSpace).transforms(from[0], from[1]), to[0], to[1])
    // Inverting changes the transformation itself, so it comes after the checks of the way there.
    trsf.invert()
    near(trsf.transforms(to[0], to[1]), from[0], from[1])
  })

  test('a line mirror is a half turn in space', () => {
    const point = new Pnt(1, 2, 3)
    // In space the mirror in the x axis must turn z over as well as y, or it would be a mirror in
    // a plane.
    point.transform(new Trsf(make((t) => t.setMirror(axis(0, 0, 1, 0)))))
    expect([point.x(), point.y(), point.z()]).toEqual([1, -2, -3])
    const other = new Pnt(1, 2, 3)
    other.mirror(new Ax1(new Pnt(), new Dir(1, 0, 0)))
    expect(other.coord).toEqual(point.coord)
  })

  test('forms', () => {
    const trsf = new Trsf2d()
    const forms = [-1, 1].map((scale) => {
      trsf.setScaleFactor(scale)
      return trsf.form()
    })
    // With scale 1 the form stays a translation even though nothing moves; only setting the
    // translation part to zero makes it the identity.
    trsf.setTranslationPart(new Vec2d())
    expect([...forms, trsf.form()]).toEqual(['PntMirror', 'Translation', 'Identity'])
  })
})

describe('conics', () => {
  const frame = new Ax22d(new Pnt2d(3, 1), new Dir2d(3, 4), new Vec2d(0, 1))

  test('the second direction only tells the side', () => {
    near(new Ax22d(O, X, new Vec2d(1, -1)).yDirection(), 0, -1)
    near(new Ax22d(new Ax2d(O, X), true).yDirection(), 0, 1)
  })

  test('an ellipse has its directrix on the far side, and keeps it when a copy moves', () => {
    const ellipse = new Elips2d(new Ax2d(O, X), 5, 3, true)
    const scaled = new Trsf2d()
    // The centre (1, 0) goes to (-2, 0), while the radii grow by 2 and stay positive.
    scaled.setScaleFactor(-2)
    const copy = ellipse.translated(new Vec2d(1, 0)).transformed(scaled)
    expect([copy.majorRadius, copy.minorRadius]).toEqual([10, 6])
    near(copy.pos!.location(), -2, 0)
    const directrix = ellipse.directrix2()!
    // The focus lies at 4, the root of 25 - 9, so the directrix is 25 / 4 = 6.25 from the centre.
    near(directrix.location(), -6.25, 0)
    near(directrix.direction(), 0, 1)
  })

  test.each([
    { conic: new Elips2d(frame, 5, 2), at: (t: number) => [5 * Math.cos(t), 2 * Math.sin(t)] },
    { conic: new Hypr2d(frame, 5, 2), at: (t: number) => [5 * Math.cosh(t), 2 * Math.sinh(t)] },
  ])('points satisfy the equation of their curve', ({ conic, at }) => {
    const [a, b, c, d, e, f] = conic.coefficients()!
    for (const t of [0, 0.7, 2]) {
      const [u, v] = at(t)
      // Takes the point from the conic's own axes into the plane: x axis (0.6, 0.8), y axis (-0.8,
      // 0.6), centre (3, 1).
      const x = 3 + 0.6 * u - 0.8 * v
      const y = 1 + 0.8 * u + 0.6 * v
      expect(a * x * x + b * y * y + 2 * (c * x * y + d * x + e * y) + f).toBeCloseTo(0)
    }
  })

  test('lines and parabolas', () => {
    // The numbers are those of 0x + 2y - 4 = 0, the line y = 2.
    const line = new Lin2d(0, 2, -4)
    near(line.pos.location(), 0, 2)
    near(line.pos.direction(), -1, 0)
    const { pos, focalLength } = new Parab2d(new Ax2d(O, X), new Pnt2d(0, 2))
    expect(focalLength).toBe(1)
    near(pos!.location(), 0, 1)
    near(pos!.xDirection(), 0, 1)
    near(pos!.yDirection(), 1, 0)
  })
})
