/*
 * Checks the space geometry classes, from coordinates and matrices to rotations, frames and placed
 * shapes, against hand-worked numbers or a second way to the same result. Rotations are compared
 * as matrices where different angles or quaternions may stand for the same turn. Transformations
 * are judged by what they do to points, there and back. The directions and the origin defined at
 * the top are shared by all tests, so a test that changed one of them in place would disturb those
 * after it.
 */
import { describe, expect, test, vi } from 'vitest'
import { Ax1 } from './ax1.ts'
import { Ax2 } from './ax2.ts'
import { Ax3 } from './ax3.ts'
import { isInfinite } from './constants.ts'
import { Dir } from './dir.ts'
import { EulerSequence, translateEulerSequence } from './eulerSequence.ts'
import { Mat } from './mat.ts'
import { Parab } from './parab.ts'
import { Pnt } from './pnt.ts'
import { Quaternion } from './quaternion.ts'
import { Torus } from './torus.ts'
import { Trsf } from './trsf.ts'
import { Vec } from './vec.ts'
import { hasTriple, type HasTriple, type Triple, Xyz } from './xyz.ts'

/**
 * Takes bare numbers as well as anything that carries them in `coord`, and allows for rounding in
 * the ninth decimal.
 */
const near = (actual: Triple | HasTriple, ...expected: number[]) => {
  const { x, y, z } = hasTriple(actual) ? actual.coord : actual
  for (const [i, value] of [x, y, z].entries()) expect(value).toBeCloseTo(expected[i], 9)
}
const entries = (matrix: Mat) => matrix.M.flat()
const same = (actual: Mat, expected: Mat) => {
  for (const [i, value] of entries(actual).entries()) expect(value).toBeCloseTo(entries(expected)[i], 9)
}
/**
 * The plain rotation matrix that quaternions and powers are measured against; the axis need not
 * have length 1.
 */
const turned = (axis: Triple, angle: number) => {
  const matrix = new Mat()
  matrix.setRotation(axis, angle)
  return matrix
}
const X = new Dir(1, 0, 0)
const Y = new Dir(0, 1, 0)
const Z = new Dir()
const O = new Pnt()

describe('triples', () => {
  test('are reached by index, and copied when they are handed out', () => {
    const log = vi.spyOn(console, 'error').mockImplementation(() => {})
    const triple = new Xyz(1, 2)
    // The index counts from 0, so 2 is z. Index 3 must change nothing and -1 must give undefined,
    // each with one logged error, which the spy catches and keeps off the console.
    triple.setCoord(2, 5)
    triple.setCoord(3, 9)
    expect([triple.coord(), triple.coord(-1)]).toEqual([{ x: 1, y: 2, z: 5 }, undefined])
    expect(log.mock.calls).toEqual([['OutOfRange'], ['OutOfRange']])
    log.mockRestore()
    const point = new Pnt(triple)
    // The reversal happens on a copy, so the point must not notice it.
    point.xyz().reverse()
    near(point, 1, 2, 5)
  })

  test('directions keep length 1, whatever they are made from', () => {
    near(new Dir(3, 0, 4), 0.6, 0, 0.8)
    near(new Dir(new Vec(0, 5, 0)), 0, 1, 0)
    const direction = new Dir(X)
    // Setting coordinates scales them to length 1 again, and the direction this one was made from
    // must keep its own.
    direction.setCoord(0, -2, 0)
    near(direction, 0, -1, 0)
    near(X, 1, 0, 0)
    // The inner product (3, 3, 0) × X is (0, 0, -3), and X × that is (0, 3, 0), which has to come
    // back at length 1.
    near(X.crossCrossed(new Vec(3, 3, 0), X), 0, 1, 0)
  })

  test('vectors', () => {
    const way = new Vec(new Pnt(1, 2, 3), new Pnt(4, 6, 3))
    near(way, 3, 4, 0)
    way.setLinearForm(2, new Vec(1, 0, 0), new Vec(0, 1, 0))
    near(way, 2, 1, 0)
    way.setLinearForm(1, way, 1, way, 1, way, 1, way)
    near(way, 2, 1, 0)
    // A zero vector has no angle to compare, so the lengths alone decide, even with an angular
    // tolerance of 0.
    expect(new Vec().isEqual(new Vec(0, 0, 0.05), 0.1, 0)).toBe(true)
    expect(new Vec(10, 0, 0).isEqual(new Vec(10, 0.2, 0), 0.1, 0.01)).toBe(false)
  })
})

describe('matrices', () => {
  test('by rows, columns and entries', () => {
    const matrix = new Mat(1, 2, 3, 4, 5, 6, 7, 8, 9)
    // `value` counts rows and columns from 1, while `M21` and `M` count from 0: value(2, 3) is 6,
    // and M21 is 8 from the last row.
    expect([matrix.value(2, 3), matrix.M21, matrix.M[1]]).toEqual([6, 8, [4, 5, 6]])
    expect(entries(new Mat(new Xyz(1, 4, 7), new Xyz(2, 5, 8), new Xyz(3, 6, 9)))).toEqual(entries(matrix))
    matrix.setCol(2, new Xyz(7, 8, 9))
    // There is no column 4; the call must neither throw nor spoil the other entries, which the
    // product two lines on confirms with (4, 10, 16).
    matrix.setCol(4, new Xyz())
    near(matrix.column(2), 7, 8, 9)
    near(new Xyz(1, 0, 1).multiply(matrix), 4, 10, 16)
  })

  test('products, inverses and powers', () => {
    const a = new Mat(1, 2, 0, 0, 1, 0, 0, 0, 2)
    const b = turned(new Xyz(0, 0, 2), Math.PI / 2)
    same(b, new Mat(0, -1, 0, 1, 0, 0, 0, 0, 1))
    same(a.multiplied(b), new Mat(2, -1, 0, 1, 0, 0, 0, 0, 2))
    const left = new Mat(a)
    // The other factor goes on the left here, so the result is b times a and differs from the
    // product above.
    left.preMultiply(b)
    same(left, new Mat(0, -1, 0, 1, 2, 0, 0, 0, 2))
    same(a.multiplied(a.inverted()), new Mat())
    const axis = new Xyz(1, 1, 0)
    // A power of a turn by 30 degrees is a turn by as many times that angle: -2 gives 60 degrees
    // backwards, and 0 the identity.
    for (const n of [3, -2, 0, 1]) {
      const power = turned(axis, Math.PI / 6)
      power.power(n)
      same(power, turned(axis, (n * Math.PI) / 6))
    }
    expect(() => a.power(0.5)).toThrow(RangeError)
  })
})

describe('quaternions', () => {
  test('the shortest turn between two directions', () => {
    const half = Math.SQRT1_2
    expect(new Quaternion(new Vec(2, 0, 0), new Vec(0, 5, 0))).toMatchObject({ x: 0, y: 0 })
    // For opposite vectors the cross product is zero and names no axis. Without help, x is crossed
    // with z and gives the axis (0, -1, 0); with the y vector as help it is (0, 0, 1). The last
    // pair already points one way, so its unequal lengths must not cause a turn.
    for (const [from, to, help, parts] of [
      [new Vec(1, 0, 0), new Vec(0, 1, 0), undefined, [0, 0, half, half]],
      [new Vec(1, 0, 0), new Vec(-1, 0, 0), undefined, [0, -1, 0, 0]],
      [new Vec(1, 0, 0), new Vec(-1, 0, 0), new Vec(0, 1, 0), [0, 0, 1, 0]],
      [new Vec(0, 0, 2), new Vec(0, 0, 5), undefined, [0, 0, 0, 1]],
    ] as const) {
      const { x, y, z, w } = new Quaternion(from, to, help)
      for (const [i, value] of [x, y, z, w].entries()) expect(value).toBeCloseTo(parts[i])
    }
  })

  test('axis and angle, and turned vectors, are those of its matrix', () => {
    const axis = new Xyz()
    // This is a turn by 4 radians, more than half a circle. Its w is negative, so the angle comes
    // back as the shorter turn the other way, about -2.28, about the same axis.
    expect(new Quaternion(0, 0, Math.sin(2), Math.cos(2)).getVectorAndAngle(axis)).toBeCloseTo(4 - 2 * Math.PI)
    near(axis, 0, 0, 1)
    const turn = new Quaternion(new Vec(0, 0, 3), Math.PI / 2)
    // The matrix divides by the squared length, so a quaternion that is not of length 1 must still
    // turn vectors without stretching them.
    turn.scale(2)
    near(turn.multiply(new Vec(1, 0, 5)), 0, 1, 5)
    same(turn.getMatrix(), turned(new Xyz(0, 0, 1), Math.PI / 2))
    const x = new Quaternion(X, Math.PI / 2)
    // Changes x itself. The product has the order of matrices: the right factor turns a vector
    // first.
    x.multiply(new Quaternion(Y, Math.PI / 2))
    same(x.getMatrix(), turned(new Xyz(1, 0, 0), Math.PI / 2).multiplied(turned(new Xyz(0, 1, 0), Math.PI / 2)))
  })

  test('every half turn comes back from its matrix', () => {
    // At a half turn w is 0 and the diagonal adds up to -1, so the matrix is read through one of
    // the other three parts. These axes make each of x, y and z the largest at least once.
    for (const axis of [new Xyz(1, 0, 0), new Xyz(0, 1, 0), new Xyz(0, 0, 1), new Xyz(1, 2, 3), new Xyz(-3, 1, 1)]) {
      const matrix = turned(axis, Math.PI)
      same(new Quaternion(matrix).getMatrix(), matrix)
    }
  })

  // The letters say about which axis the first, second and third angle turn.
  test.each(Object.values(EulerSequence))('%s', (sequence) => {
    const angles = [0.3, 0.8, -1.1]
    // Two of the sequences carry no letters in their names and are looked up as the spelled-out
    // sequence they equal.
    const [kind, letters] =
      { EulerAngles: 'Intrinsic_ZXZ', YawPitchRoll: 'Intrinsic_ZYX' }[sequence as string]?.split('_') ??
      sequence.split('_')
    const expected = new Mat()
    for (const [i, letter] of [...letters].entries()) {
      const axis = new Xyz()
      axis.setCoord('XYZ'.indexOf(letter), 1)
      // Extrinsic turns go about fixed axes, so each later one is put on the left; intrinsic ones
      // go about axes that have already turned, so each is put on the right.
      if (kind === 'Extrinsic') expected.preMultiply(turned(axis, angles[i]))
      else expected.multiply(turned(axis, angles[i]))
    }
    const turn = new Quaternion()
    turn.setEulerAngles(sequence, angles[0], angles[1], angles[2])
    same(turn.getMatrix(), expected)
    // The middle angle at which the first and last axes fall into one line: 0 if they are the same
    // axis, as in ZXZ, and a quarter turn if all three differ.
    const aligned = translateEulerSequence(sequence).isTwoAxes ? 0 : Math.PI / 2
    // One ordinary angle, one exactly aligned and one just beside it, where a tiny error could
    // throw off the first angle. Other angles may come back there, so only the rotations are
    // compared.
    for (const beta of [0.8, aligned, aligned + 1e-14]) {
      turn.setEulerAngles(sequence, 0.3, beta, 0.5)
      const again = new Quaternion()
      again.setEulerAngles(sequence, ...turn.getEulerAngles(sequence))
      same(again.getMatrix(), turn.getMatrix())
    }
  })
})

describe('transformations', () => {
  const make = (set: (trsf: Trsf) => void) => {
    const trsf = new Trsf()
    set(trsf)
    return trsf
  }
  const slanted = new Ax2(new Pnt(1, 2, 3), new Dir(1, 2, 2), X)
  const upright = new Ax1(new Pnt(1, 0, 0), Z)

  test.each([
    { what: 'point mirror', set: (t: Trsf) => t.setMirror(new Pnt(1, 0, 0)), from: [0, 2, -1], to: [2, -2, 1] },
    { what: 'line mirror', set: (t: Trsf) => t.setMirror(new Ax1(O, Z)), from: [1, 2, 3], to: [-1, -2, 3] },
    {
      what: 'plane mirror',
      set: (t: Trsf) => t.setMirror(new Ax2(new Pnt(5, 5, 1), Z)),
      from: [1, 2, 3],
      to: [1, 2, -1],
    },
    { what: 'rotation', set: (t: Trsf) => t.setRotation(upright, Math.PI / 2), from: [2, 0, 0], to: [1, 1, 0] },
    {
      what: 'frame',
      set: (t: Trsf) => t.setTransformation(new Ax2(new Pnt(1, 2, 3), X)),
      from: [2, 2, 3],
      to: [0, 0, 1],
    },
    {
      what: 'two frames',
      set: (t: Trsf) => t.setTransformation(new Ax2(O, Z), new Ax2(new Pnt(4, 0, 0), Z)),
      from: [4, 1, 1],
      to: [0, 1, 1],
    },
    {
      what: 'displacement',
      // The point lies 3 along the main direction of the first frame, so it must lie 3 along that
      // of the second: (1, 2, 3) + (1, 2, 2) = (2, 4, 5).
      set: (t: Trsf) => t.setDisplacement(new Ax2(O, Z), slanted),
      from: [0, 0, 3],
      to: [2, 4, 5],
    },
    {
      what: 'translation',
      set: (t: Trsf) => t.setTranslation(new Pnt(1, 1, 1), new Pnt(4, 5, 6)),
      from: [1, 1, 1],
      to: [4, 5, 6],
    },
    {
      what: 'values',
      // Each group of four is a row with its shift last. Together they are a quarter turn about z,
      // scaled by 2, so (1, 0, 0) becomes (0, 2, 0) and then (1, 4, 3).
      set: (t: Trsf) => t.setValues(0, -2, 0, 1, 2, 0, 0, 2, 0, 0, 2, 3),
      from: [1, 0, 0],
      to: [1, 4, 3],
    },
  ])('$what, and back again', ({ set, from, to }) => {
    const trsf = make(set)
    const point = new Pnt(from[0], from[1], from[2])
    const other = new Pnt(7, -3, 2)
    // The vector is taken before its end points move. Transformed by itself, it must equal the way
    // between the moved points, which holds only if the shift leaves vectors alone.
    const way = new Vec(point, other)
    point.transform(trsf)
    near(point, ...to)
    other.transform(trsf)
    way.transform(trsf)
    near(way, ...Object.values(new Vec(point, other).coord))
    trsf.invert()
    point.transform(trsf)
    near(point, ...from)
  })

  // Whatever form it says it has: vectors and its inverse must follow what it does to points.
  test.each([1, -1, 2])('a new scale of %d leaves no form that is wrong', (scale) => {
    for (const trsf of [
      new Trsf(),
      make((t) => t.setMirror(new Pnt(1, 2, 3))),
      make((t) => t.setMirror(upright)),
      make((t) => t.setMirror(slanted)),
      make((t) => t.setRotation(upright, 1)),
      make((t) => t.setTranslation(new Vec(1, 2, 3))),
    ]) {
      // Replaces the scale rather than multiplying it, so on a point mirror a scale of 1 takes the
      // reversal away.
      trsf.setScaleFactor(scale)
      const [a, b] = [new Pnt(1, 2, 3), new Pnt(-2, 5, 4)]
      const way = new Vec(a, b)
      for (const part of [a, b, way]) part.transform(trsf)
      near(way, ...Object.values(new Vec(a, b).coord))
      trsf.invert()
      a.transform(trsf)
      near(a, 1, 2, 3)
    }
  })

  test('forms', () => {
    const trsf = make((t) => t.setMirror(new Pnt(1, 0, 0)))
    trsf.setScaleFactor(2)
    expect(trsf.form()).toBe('Scale')
    trsf.setScaleFactor(1)
    // The mirror in (1, 0, 0) has left a shift of (2, 0, 0), which remains when the scale goes
    // back to 1.
    expect(trsf.form()).toBe('Translation')
    trsf.setTranslationPart(new Vec())
    expect(trsf.form()).toBe('Identity')
    const line = make((t) => t.setMirror(upright))
    line.setScaleFactor(1)
    expect(line.form()).toBe('Ax1Mirror')
    const turn = make((t) => t.setRotation(new Ax1(O, Z), 1))
    turn.setTranslationPart(new Vec(1, 0, 0))
    expect(turn.form()).toBe('CompoundTrsf')
    // The added shift makes the form a compound one but must not affect the angle of the turn.
    expect(turn.getRotation(new Xyz())).toBeCloseTo(1)
  })
})

describe('placements', () => {
  const isFrame = ({ vxdir, vydir, axis }: Ax2) => {
    // This order of the product makes the frame right-handed; with the two side directions
    // exchanged the sign would be wrong.
    near(vxdir.crossed(vydir), ...Object.values(axis.dir.coord))
    expect(vxdir.dot(axis.dir)).toBeCloseTo(0)
  }

  test.each([X, Y, Z, new Dir(1, 1, 1), new Dir(-3, 2, 1)])(
    'a right-handed frame about %o, also when it is turned',
    (direction) => {
      const frame = new Ax2(O, direction)
      isFrame(frame)
      // The list is complete before the first turn, so its fourth entry points against the x
      // direction the frame started with. Turning the main direction onto the line of the current
      // x direction is the hard case, as that x direction cannot be kept.
      for (const next of [Z, X, new Dir(-1, 0, 0), new Dir(frame.vxdir).reversed(), new Dir(1, 2, 3)]) {
        frame.setDirection(next)
        isFrame(frame)
        near(frame.direction(), ...Object.values(next.coord))
      }
    },
  )

  test('known frames', () => {
    // The third argument is only a hint: its part along the main direction is dropped, so (1, 1,
    // 7) becomes (1, 1, 0) at length 1.
    near(new Ax2(O, Z, new Vec(1, 1, 7)).xDirection(), Math.SQRT1_2, Math.SQRT1_2, 0)
    near(new Ax2(O, X).xDirection(), 0, 0, 1)
    const frame = new Ax2(O, Z, X)
    // The new main direction runs against the old x direction. The old main direction takes over
    // as x and y stays, since z × y = -x.
    frame.setDirection(new Dir(-1, 0, 0))
    near(frame.xDirection(), 0, 0, 1)
    near(frame.yDirection(), 0, 1, 0)
  })

  test('copies share nothing with their original', () => {
    const frame = new Ax2(O, Z, X)
    const inPoint = new Trsf()
    inPoint.setMirror(new Pnt(1, 0, 0))
    const copies = [
      frame.translated(new Vec(1, 2, 3)),
      frame.translated(O, new Pnt(1, 2, 3)),
      frame.mirrored(new Pnt(1, 0, 0)),
      frame.transformed(inPoint),
    ]
    near(copies[1].location(), 1, 2, 3)
    for (const copy of copies.slice(2)) {
      near(copy.location(), 2, 0, 0)
      // A point mirror reverses x and y, but their product, the main direction, stays, so the copy
      // is still right-handed.
      near(copy.xDirection(), -1, 0, 0)
      near(copy.direction(), 0, 0, 1)
    }
    for (const copy of copies) {
      copy.location().setX(99)
      // Overwrites whatever the copies hand out; if any of it were shared, the original would show
      // it below.
      for (const direction of [copy.direction(), copy.xDirection(), copy.yDirection()]) direction.setCoord(1, 1, 1)
    }
    near(frame.location(), 0, 0, 0)
    near(frame.xDirection(), 1, 0, 0)
    near(frame.yDirection(), 0, 1, 0)
    near(frame.direction(), 0, 0, 1)
  })

  test('planes and lines in one plane', () => {
    const frame = new Ax2(O, Z)
    expect(frame.isCoplanar(new Ax2(new Pnt(5, 5, 1e-9), Z), 1e-6, 1e-6)).toBe(true)
    expect(frame.isCoplanar(new Ax2(O, Y), 1e-6, 1e-6)).toBe(false)
    expect(frame.isCoplanar(new Ax1(new Pnt(3, 0, 0), X), 1e-6, 1e-6)).toBe(true)
    // This line is parallel to the plane but 1 above it, so the matching direction is not enough.
    expect(frame.isCoplanar(new Ax1(new Pnt(3, 0, 1), X), 1e-6, 1e-6)).toBe(false)
  })

  test('a parabola lies between its directrix and its focus', () => {
    const { pos, focalLength } = new Parab(new Ax1(O, X), new Pnt(0, 4, 0))
    expect(focalLength).toBe(2)
    near(pos!.location(), 0, 2, 0)
    near(pos!.xDirection(), 0, 1, 0)
    near(pos!.direction(), 0, 0, -1)
  })

  test('a ring that is moved leaves its original where it was', () => {
    const ring = new Torus(new Ax3(O, Z, X, Y), 5, 1)
    const scaled = new Trsf()
    // The centre goes to (1, 2, 3), then (-1, -2, -3), then (2, 4, 6). The radii double without
    // taking on the minus sign.
    scaled.setScaleFactor(-2)
    const copy = ring
      .translated(new Vec(1, 2, 3))
      .mirrored(O)
      .transformed(scaled)
    near(copy.pos!.location(), 2, 4, 6)
    expect([copy.majorRadius, copy.minorRadius, ring.majorRadius]).toEqual([10, 2, 5])
    near(ring.pos!.location(), 0, 0, 0)
  })
})

test('what counts as infinite', () => {
  // The bound itself counts as infinite, and so do large negative numbers.
  expect([isInfinite(1e100), isInfinite(-3e100), isInfinite(9.9e99)]).toEqual([true, true, false])
})
