/*
 * Pins down angle wrapping, tolerant comparison, matrices and vectors with values small enough to
 * work out by hand, then two contracts of the curves: empty results and the stored box. The y axis
 * points up throughout. The tests share only the origin `o` and the helper `at`, so they don't
 * depend on their order.
 */
import { describe, expect, test } from 'vitest'
import { directionAngle, normalizeDegrees, normalizeRadian } from './base/angle.ts'
import { GeoLine } from './line/line.ts'
import { Matrix } from './base/matrix.ts'
import { GeoPolygon } from './polygon/polygon.ts'
import { Testify } from './base/testify.ts'
import { areVectorsSameDirection, isPointInAngle, Vector } from './base/vector.ts'

const o = { x: 0, y: 0 }
const at = (degrees: number) => ({ x: Math.cos((degrees * Math.PI) / 180), y: Math.sin((degrees * Math.PI) / 180) })

// Just below the positive x axis the two functions differ: `Vector.angle` snaps to 0,
// `directionAngle` stays almost a full turn. Without any direction both give 0.
test.each([
  { to: { x: 1, y: -1e-5 }, snapped: 0, exact: 2 * Math.PI - 1e-5 },
  { to: { x: 0, y: -1 }, snapped: (3 * Math.PI) / 2, exact: (3 * Math.PI) / 2 },
  { to: { x: -1, y: 0 }, snapped: Math.PI, exact: Math.PI },
  { to: o, snapped: 0, exact: 0 },
])('direction to ($to.x, $to.y)', ({ to, snapped, exact }) => {
  expect(Vector.angle(o, to)).toBeCloseTo(snapped, 12)
  expect(directionAngle(o, to)).toBeCloseTo(exact, 12)
})

test('angles are wrapped by whole turns, also where rounding reaches the turn', () => {
  // Adding 360 to -1e-20 rounds to 360 itself, so a single addition would not stay below a full
  // turn.
  expect([-90, 720, -1e-20, 360].map(normalizeDegrees)).toEqual([270, 0, 0, 0])
  expect(normalizeRadian(-Math.PI)).toBe(Math.PI)
})

test('comparing within a tolerance', () => {
  // `map` also passes the index, which `dcmp` would take as its tolerance, hence the wrapper.
  expect([5e-7, -2e-6, 0, 3].map((x) => Testify.dcmp(x))).toEqual([0, -1, 0, 1])
  expect(Testify.dcmp(0, 0)).toBe(0)
  expect([-Infinity, Infinity, 1, Number.NaN].map(Testify.isInfinity)).toEqual([true, true, false, false])
  expect(Testify.dround(-0.2, 0.5)).toBe(Testify.dround(0.2, 0.5))
})

describe('matrices', () => {
  test('steps apply one after the other', () => {
    // Turns about (1, 0) by moving it to the origin and back: (2, 0) becomes (1, 0), then (0, 1),
    // then (1, 1).
    const aboutOne = Matrix.identity()
      .translate(-1, 0)
      .rotate(Math.PI / 2)
      .translate({ x: 1, y: 0 })
    const { x, y } = aboutOne.apply({ x: 2, y: 0 })
    expect([x, y]).toEqual([expect.closeTo(1), expect.closeTo(1)])
    const m = new Matrix(1, 2, 3, 5, 7, 11)
    const n = new Matrix(2, 1, -1, 3, 4, 6)
    const p = { x: 5, y: -2 }
    // Appending makes `n` act first, prepending makes it act last. Whole numbers keep both results
    // exact.
    expect(m.clone().append(n).apply(p)).toEqual(m.apply(n.apply(p)))
    expect(m.clone().prepend(n).apply(p)).toEqual(n.apply(m.apply(p)))
    expect(m.clone().inverse().apply(m.apply(p))).toEqual({ x: expect.closeTo(p.x), y: expect.closeTo(p.y) })
    expect(Matrix.create(m.toArray()).toArray()).toEqual([1, 2, 3, 5, 7, 11])
  })

  test.each([
    [2, 3, 30],
    [1, -1, 0],
    [-2, 2, 75],
    [-1, -4, -160],
  ])('the parts of a placement with factors %i and %i give it back', (sx, sy, rotation) => {
    const m = Matrix.fromScaleRotationTranslation(sx, sy, rotation, 7, -8)
    const parts = m.extract()
    const { scaleX, scaleY } = parts
    // The parts are not unique: factors -1 and -4 at -160 degrees equal 1 and 4 at 20. So only the
    // product and the rebuilt matrix are compared.
    expect(scaleX * scaleY).toBeCloseTo(sx * sy)
    const again = Matrix.fromScaleRotationTranslation(
      scaleX,
      scaleY,
      parts.rotation,
      parts.translateX,
      parts.translateY,
    )
    for (const [i, value] of again.toArray().entries()) expect(value).toBeCloseTo(m.toArray()[i], 9)
  })

  test('a distorting transform never reads as an even one', () => {
    // Turned by 45 degrees before uneven scaling both axes come out equally long.
    const { scaleX, scaleY } = Matrix.identity()
      .rotate(Math.PI / 4)
      .scale(1, 3)
      .extract()
    // Both axes are √5 long here, and their product 5 would miss the true area factor 3. Sorting
    // leaves open which axis gets which factor.
    expect([scaleX, scaleY].sort()).toEqual([expect.closeTo(1), expect.closeTo(3)])
  })
})

describe('vectors', () => {
  test('turns are positive clockwise', () => {
    expect(Vector.angleBetween({ x: 0, y: 1 }, { x: 1, y: 0 })).toBeCloseTo(Math.PI / 2)
    expect(Vector.angleBetween({ x: 1, y: 0 }, { x: 0, y: 1 })).toBeCloseTo(-Math.PI / 2)
    expect(Vector.angleBetween({ x: 1, y: 0 }, { x: -1, y: 0 })).toBe(Math.PI)
  })

  test('the cross product points up for a counter-clockwise turn', () => {
    const up = new Vector(1, 0).crossProduct(new Vector({ x: 0, y: 2 }))
    expect(up.dotProduct(Vector.zAxis())).toBe(2)
    expect(new Vector(3, 4).getPointCoordinateOnVector({ x: 5, y: 0 })).toBe(3)
  })

  test.each([
    { b: { x: 3, y: 0 }, same: true },
    { b: { x: -1, y: 0 }, same: false },
    { b: { x: 1, y: 5 }, same: false },
  ])('(1, 0) and ($b.x, $b.y) point the same way: $same', ({ b, same }) => {
    // (1, 5) also has a positive dot product with (1, 0), so that sign alone does not decide.
    expect(areVectorsSameDirection({ x: 1, y: 0 }, b)).toBe(same)
  })

  test.each([
    { arms: [10, 350], inside: [0], outside: [180] },
    { arms: [180, 0], inside: [0, 90, 200, 300], outside: [] },
    { arms: [0, 180], inside: [270, 0.05, 179.95], outside: [90] },
  ])('inside the smaller angle between $arms.0 and $arms.1 degrees', ({ arms, inside, outside }) => {
    // With arms 180 degrees apart their order matters: from 180 to 0 points of both halves count
    // as inside, from 0 to 180 the one at 90 does not, though 0.05 and 179.95 still do.
    const holds = (degrees: number) => isPointInAngle(at(arms[0]), at(arms[1]), o, at(degrees))
    expect(inside.map(holds)).toEqual(inside.map(() => true))
    expect(outside.map(holds)).toEqual(outside.map(() => false))
  })
})

test('curves that miss each other and kinds that a class does not handle give an empty list', () => {
  const line = new GeoLine(o, { x: 1, y: 0 })
  expect(line.intersectWith(new GeoLine({ x: 0, y: 1 }, { x: 1, y: 1 }))).toEqual([])
  // The line is a side of this polygon, so the empty list comes from the unhandled kind, not from
  // a miss.
  expect(line.intersectWith(new GeoPolygon([o, { x: 1, y: 0 }, { x: 0, y: 1 }]))).toEqual([])
})

test('the box of a curve is computed once until it is cleared', () => {
  const line = new GeoLine(o, { x: 1, y: 2 })
  const box = line.bbox()
  // Moving an end leaves the stored box as it was; whoever changes a line has to clear it before
  // asking again.
  line.end = { x: 5, y: 5 }
  expect(line.bbox()).toBe(box)
  line.clearBbox()
  expect(line.bbox()).toEqual({ minX: 0, minY: 0, maxX: 5, maxY: 5 })
})
