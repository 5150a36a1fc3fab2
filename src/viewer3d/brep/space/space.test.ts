/*
 * Checks the geometry helpers with small cases that can be worked out by hand, and repeats several
 * of them far from the origin with coordinates rounded to single precision. The repeats show that
 * tolerances absorb rounding without accepting points that are really off. Shared helpers build
 * points, move them to the far place and compare results by coordinate. The spline cases go
 * through plain records that stand for a model's curve, and look at knots, weights and points of
 * the curve that is built.
 */
import { Matrix4, Vector3 } from 'three'
import { describe, expect, test, vi } from 'vitest'
import { getAxisByLineAndPoint, getCirclePlane, getQuadrantPoints } from './circles.ts'
import { mul } from './matrices.ts'
import {
  getInfiniteLinePlaneIntersection,
  getLineLineIntersection2D,
  getLinePlaneIntersection,
  isPointInPolygon,
  isPointInSegment,
} from './meets.ts'
import {
  getAx2ByPoints,
  getAx2ByPtAndNormal,
  getAx2ByTwoEdge,
  getAx2ByTwoPlanes,
  getMatrix,
  getMatrixByPlaneInfo,
  getNormal,
  getPtProjectOnPlane,
  getPtProjectOnPlaneBy3P,
  isPointOnLine,
  projectPointToPlane,
} from './planes.ts'
import { buildNurbsSpline3D, type SplineRecord } from './splines.ts'
import { type Coords, isPointCoin, isVectorParall, isVectorVertical, VectorUtil } from './vectors.ts'

const p = (x: number, y: number, z: number) => new Vector3(x, y, z)
/**
 * One instance serves all tests, so a helper that changed its argument in place would upset later
 * cases.
 */
const O = p(0, 0, 0)

/**
 * The check for null comes first, so that a missing result fails as such. With n digits, each
 * coordinate may be off by less than half of 10 to the power -n.
 */
function near(actual: Coords | null | undefined, expected: Coords, digits = 9) {
  expect(actual).toBeTruthy()
  for (const axis of ['x', 'y', 'z'] as const) expect(actual![axis]).toBeCloseTo(expected[axis], digits)
}

/** A place far away and turned out of all axes, as the corners of a mesh come: rounded to single precision. */
const away = new Matrix4().makeRotationAxis(p(1, 2, 3).normalize(), 0.7).setPosition(2000, -3000, 1500)
/**
 * Near 2000 neighbouring single-precision numbers are about 0.0001 apart, so moved points are
 * slightly off their line or plane. Results computed from them need fewer digits than the default
 * of near.
 */
const moved = (x: number, y: number, z: number) => {
  const point = p(x, y, z).applyMatrix4(away)
  return p(Math.fround(point.x), Math.fround(point.y), Math.fround(point.z))
}
/**
 * Applies only the rotation and gives a unit vector, without rounding: the exact direction to hold
 * against results from moved points.
 */
const turned = (x: number, y: number, z: number) => p(x, y, z).transformDirection(away)

describe('planes', () => {
  test('through three points', () => {
    const plane = getAx2ByPoints(O, p(2, 0, 0), p(0, 3, 0))
    near(plane.vDir, p(0, 0, 1))
    near(plane.vxDir, p(1, 0, 0))
    near(plane.vyDir, p(0, 1, 0))
    // Rounding leaves a small cross product here, which getNormal must turn into the null vector
    // rather than stretch to length 1.
    near(getNormal(moved(0, 0, 0), moved(30, 0, 0), moved(70, 0, 0)), O)
  })

  // A null normal means that no plane may come out. In the fifth row the near end is 0.0015 off
  // the first line, so the far end must settle the plane; at a reach of 20 the near end may then
  // be 0.002 off it. In the last row an offset of 0.002 over 2000 is too small a sine to give a
  // normal.
  test.each([
    { what: 'side by side', edges: [p(0, 0, 0), p(1, 0, 0), p(0, 1, 0), p(1, 1, 0)], normal: p(0, 0, 1) },
    { what: 'the second begins on the first', edges: [O, p(1, 0, 0), p(2, 0, 0), p(2, 1, 0)], normal: p(0, 0, 1) },
    { what: 'skew', edges: [p(0, 0, 0), p(1, 0, 0), p(0, 1, 0), p(0, 1, 1)], normal: null },
    { what: 'on one line', edges: [p(0, 0, 0), p(1, 0, 0), p(2, 0, 0), p(5, 0, 0)], normal: null },
    {
      what: 'the second begins on the first but for rounding',
      edges: [O, p(1, 0, 0), p(20, 0, 0.0015), p(20, 30, 0)],
      normal: p(0, 0, 1),
    },
    { what: 'on one line but for rounding', edges: [O, p(1e3, 0, 0), p(2e3, 0.002, 0), p(3e3, 0, 0)], normal: null },
  ])('of two edges, $what, here and far away', ({ edges, normal }) => {
    const [a, b, c, d] = edges
    const here = getAx2ByTwoEdge(a, b, c, d)
    // The factor 60 makes the edges long against the rounding of their ends, so that the direction
    // of the plane survives.
    const [fa, fb, fc, fd] = edges.map(({ x, y, z }) => moved(60 * x, 60 * y, 60 * z))
    const there = getAx2ByTwoEdge(fa, fb, fc, fd)
    if (normal) {
      near(here?.vDir, normal)
      near(there?.vDir, turned(normal.x, normal.y, normal.z), 4)
      // The origin is the first point copied, not computed, so the full number of digits holds
      // even far away.
      near(there?.loc, fa)
    } else expect([here, there]).toEqual([null, null])
  })

  test('between two planes', () => {
    // Opposite normals count as parallel too, so the given directions come back unchanged, with
    // the origin halfway between the points.
    const parallel = getAx2ByTwoPlanes(O, p(0, 0, 1), p(0, 0, 4), p(0, 0, -1), p(0, 1, 0), p(-1, 0, 0))
    near(parallel.loc, p(0, 0, 2))
    near(parallel.vxDir, p(0, 1, 0))
    // The first normal is turned by half the angle, 45° here, away from the second, hence the
    // negative x. The null directions play no part because the planes aren't parallel.
    near(getAx2ByTwoPlanes(O, p(0, 0, 1), O, p(1, 0, 0), O, O).vDir, p(-Math.SQRT1_2, 0, Math.SQRT1_2))
  })

  // The last two normals are a hair off an axis, where a cross product nearly vanishes. The half
  // turn to (0, 0, -1) has no axis of its own and takes the fallback in getMatrix.
  test.each([
    p(0, 0, 1),
    p(0, 0, -1),
    p(1, 0, 0),
    p(0, -1, 0),
    p(1, 2, 3).normalize(),
    p(1, 1e-9, 0).normalize(),
    p(1e-9, 0, -1).normalize(),
  ])('no frame for the normal %o is mirrored', (normal) => {
    const across = getAx2ByPtAndNormal(O, normal)
    // Covers each way to complete a frame: from the normal alone, with x given, with y given, and
    // with both.
    const matrices = [
      new Matrix4().fromArray(getMatrix(normal)),
      getMatrixByPlaneInfo({ vDir: normal }),
      getMatrixByPlaneInfo({ vDir: normal, vxDir: across.vxDir }),
      getMatrixByPlaneInfo({ vDir: normal, vyDir: across.vyDir }),
      getMatrixByPlaneInfo(across),
    ]
    for (const matrix of matrices) {
      // A rotation has determinant 1; a mirrored frame would give -1 even though its z axis still
      // matched the normal.
      expect(matrix.determinant()).toBeCloseTo(1)
      near(p(0, 0, 1).transformDirection(matrix), normal, 6)
    }
  })

  test('completed frames have the directions that they are known for', () => {
    near(getAx2ByPtAndNormal(O, p(0, 0, 2)).vxDir, p(1, 0, 0))
    // For the same normal (1, 0, 0) this helper chooses x = (0, 1, 0), while getMatrixByPlaneInfo
    // below chooses (0, 0, -1). Coordinates measured in one frame don't fit the other.
    near(getAx2ByPtAndNormal(O, p(1, 0, 0)).vxDir, p(0, 1, 0))
    const matrix = getMatrixByPlaneInfo({ vDir: p(1, 0, 0), loc: p(7, 8, 9) })
    near(p(1, 0, 0).applyMatrix4(matrix), p(7, 8, 8))
    near(p(0, 1, 0).applyMatrix4(matrix), p(7, 9, 9))
    const quarterTurn = getMatrix(p(1, 0, 0))
    for (const [i, n] of [0, 0, -1, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0, 0, 0, 1].entries())
      expect(quarterTurn[i]).toBeCloseTo(n)
  })

  test('points are laid onto planes', () => {
    expect(getPtProjectOnPlane(p(1, 2, 3), p(0, 0, 2), p(0, 0, 5))).toEqual({ x: 1, y: 2, z: 5 })
    const point = p(4, 5, 6)
    // The same object must come back, since the point is moved in place.
    expect(getPtProjectOnPlaneBy3P(p(0, 0, 1), p(1, 0, 1), p(0, 1, 1), point)).toBe(point)
    near(point, p(4, 5, 1))
    // With normal y and x direction z, the completed y direction is (1, 0, 0). The offset (2, 9,
    // 4) thus gives 4 and 2, and the height 9 is dropped.
    const flat = projectPointToPlane(p(3, 9, 5), { vDir: p(0, 1, 0), vxDir: p(0, 0, 1), loc: p(1, 0, 1) })
    expect([flat.x, flat.y]).toEqual([4, 2])
  })
})

describe('circles', () => {
  test('quarters lie on the circle, also on a slanted one', () => {
    const flat = getQuadrantPoints(O, p(1, 0, 0), p(0, 1, 0))
    for (const [i, q] of [p(1, 0, 0), p(0, 1, 0), p(-1, 0, 0), p(0, -1, 0)].entries()) near(flat[i], q)
    const center = moved(0, 0, 0)
    const slanted = getQuadrantPoints(center, moved(9, 0, 0), moved(0, 9, 0))
    expect(slanted).toHaveLength(4)
    for (const q of slanted) {
      expect(q.distanceTo(center)).toBeCloseTo(9, 2)
      // A dot product of 0 with the turned normal means that the quarter point stays in the
      // slanted plane; distance alone wouldn't show that.
      expect(
        q
          .clone()
          .sub(center)
          .dot(turned(0, 0, 1)),
      ).toBeCloseTo(0, 2)
    }
  })

  test('points that tell no plane give no quarters', () => {
    expect(getQuadrantPoints(O, p(1, 0, 0), p(1, 0, 0))).toEqual([])
    // Opposite points are on one line with the centre, and rounding must not make a plane of them.
    expect(getQuadrantPoints(moved(0, 0, 0), moved(5, 5, 0), moved(-5, -5, 0))).toEqual([])
  })

  test('arcs as lists of coordinates end where they should', () => {
    const quarter = getCirclePlane(2, 0, Math.PI / 2, 1, 1, 3)
    // 45 numbers are 15 points of three coordinates; the half turn below, which passes angle 0,
    // has twice as many.
    expect(quarter).toHaveLength(45)
    near(p(...(quarter.slice(-3) as [number, number, number])), p(3, 1, 3))
    expect(getCirclePlane(2, 1, 1)).toEqual([])
    expect(getCirclePlane(1, 1.5 * Math.PI, 0.5 * Math.PI)).toHaveLength(90)
  })

  test('an axis through a point is parallel to the line', () => {
    const axis = getAxisByLineAndPoint(O, p(2, 0, 0), p(5, 5, 5))
    near(axis.direction, p(-1, 0, 0))
    near(axis.pt2, p(-95, 5, 5))
  })
})

describe('crossings', () => {
  const up = p(0, 0, 1)

  test('segments and lines with a plane', () => {
    const plane = p(0, 0, 5)
    near(getLinePlaneIntersection(plane, up, O, p(0, 0, 10)), plane)
    expect(getLinePlaneIntersection(plane, up, O, p(0, 0, 4))).toBeNull()
    // The segment lies wholly in the plane, so there is no single point to return.
    expect(getLinePlaneIntersection(plane, up, plane, p(10, 0, 5))).toBeNull()
    // The two points reach only from z = 0 to 1, yet the line through them is followed up to 5.
    near(getInfiniteLinePlaneIntersection(O, up, plane, up), plane)
    expect(getInfiniteLinePlaneIntersection(O, p(1, 0, 0), plane, up)).toBeNull()
  })

  test('a segment that ends on the plane meets it, also where its end is rounded', () => {
    const end = moved(3, 4, 5)
    // The rounded end may fall just short of the plane, so both orders of the ends are tried.
    near(getLinePlaneIntersection(moved(0, 0, 5), turned(0, 0, 1), end, moved(20, 9, 40)), end, 2)
    near(getLinePlaneIntersection(moved(0, 0, 5), turned(0, 0, 1), moved(20, 9, 40), end), end, 2)
  })

  test.each([
    { point: p(5, 0, 0), inside: true },
    { point: p(10, 0, 0), inside: true },
    { point: p(1e-9, 1e-9, 0), inside: true },
    { point: p(5, 0.1, 0), inside: false },
    { point: p(10.1, 0, 0), inside: false },
  ])('$point on a segment: $inside', ({ point, inside }) => {
    expect(isPointInSegment(O, p(10, 0, 0), point)).toBe(inside)
  })

  test('segments in the plane', () => {
    const meet = (a: number[], b: number[]) =>
      getLineLineIntersection2D(
        { start: { x: a[0], y: a[1] }, end: { x: a[2], y: a[3] } },
        { start: { x: b[0], y: b[1] }, end: { x: b[2], y: b[3] } },
      )
    expect(meet([0, 0, 2, 2], [0, 2, 2, 0])).toEqual({ x: 1, y: 1 })
    // Ends count as part of a segment: the shares are exactly 1 and 0.
    expect(meet([0, 0, 1, 0], [1, 0, 1, 1])).toEqual({ x: 1, y: 0 })
    expect(meet([0, 0, 1, 0], [2, -1, 2, 1])).toBeNull()
    expect(meet([0, 0, 1, 0], [0, 1, 1, 1])).toBeNull()
  })

  test.each([up, p(1, 0, 0), p(0, 1, 0), p(1, -2, 3).normalize()])('points in a polygon across %o', (normal) => {
    const frame = getMatrixByPlaneInfo({ vDir: normal, loc: p(10, 20, 30) })
    const at = (x: number, y: number) => p(x, y, 0).applyMatrix4(frame)
    // An L whose inner corner lies at (2, 2).
    const corners = [at(0, 0), at(6, 0), at(6, 2), at(2, 2), at(2, 6), at(0, 6)]
    // Both directions of travel must agree, as only a sum of turns other than 0 matters.
    for (const polygon of [corners, corners.toReversed()]) {
      const inside = (x: number, y: number) => isPointInPolygon(at(x, y), polygon, normal)
      expect([inside(1, 1), inside(5, 1), inside(0, 3), inside(2, 2), inside(4, 2)]).toEqual([
        true,
        true,
        true,
        true,
        true,
      ])
      // (3, 3) lies in the notch of the L, and (7, 0) in line with the bottom edge but beyond its
      // end.
      expect([inside(3, 3), inside(-1, 1), inside(7, 0)]).toEqual([false, false, false])
    }
  })
})

test('comparing directions and points', () => {
  // The sine is 0.01 / 20 = 0.0005, within the 0.001 allowed, and the opposite sense doesn't
  // matter.
  expect(isVectorParall(p(0, 0, 50), p(0, 0.01, -20))).toBe(true)
  expect(isVectorParall(p(0, 0, 1), O)).toBe(false)
  expect(isVectorVertical(p(0, 0, 50), p(300, 0, 0.1))).toBe(true)
  expect(VectorUtil.isSimilarDirection(p(1, 0, 0), p(-1, 0, 0))).toBe(false)
  expect(VectorUtil.distanceAlong(p(1, 1, 1), p(4, 9, 9), p(-2, 0, 0))).toBe(-3)
  expect(VectorUtil.areAllVectorsClose([O, p(0, 0, 1e-4), p(0, 0, 1)])).toBe(false)
  expect(isPointCoin(O, p(0, 0, 0.5), 0.6)).toBe(true)
  expect([isPointOnLine(O, p(1, 0, 0), p(2, 1e-8, 0)), isPointOnLine(O, p(1, 0, 0), p(2, 1e-6, 0))]).toEqual([
    true,
    false,
  ])
})

test('products of matrices', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(
    mul(
      [
        [1, 2],
        [3, 4],
      ],
      [[5], [6]],
    ),
  ).toEqual([[17], [39]])
  // The order of these calls fixes the order of the messages expected in the log.
  expect([mul([[1, 2]], [[1]]), mul(undefined, [[1]])]).toEqual([false, false])
  expect(log.mock.calls.flat()).toEqual(['error mul xlen2 ylen1', 'mul has no x'])
  log.mockRestore()
})

describe('splines', () => {
  const record = (
    degree: number,
    knots: number[],
    mults: number[],
    poles: Coords[],
    periodic = false,
  ): SplineRecord => ({
    // Without weights of its own a record gets 1 for each pole.
    degree: () => degree,
    knots: () => knots,
    mults: () => mults,
    poles: () => poles,
    weights: () => [],
    get: () => periodic,
  })

  test('with two ends', () => {
    const poles = [O, p(1, 0, 0), p(2, 1, 0), p(3, 3, 3)]
    const data = record(3, [0, 1], [4, 4], poles)
    const curve = buildNurbsSpline3D(data)
    expect(curve.knots).toEqual([0, 0, 0, 0, 1, 1, 1, 1])
    expect(curve.weights).toEqual([1, 1, 1, 1])
    expect(curve.pointAt(1)).toEqual([3, 3, 3])
    // The curve is kept on the record, so a second call returns the same object.
    expect(buildNurbsSpline3D(data)).toBe(curve)
  })

  // The knots of one round are even, so the curve must look alike from every pole of an even polygon.
  test.each([
    { degree: 2, mults: [1, 1, 1, 1, 1, 1, 1] },
    { degree: 3, mults: [1, 1, 1, 1, 1, 1, 1] },
  ])('closed, degree $degree: smooth where it closes', ({ degree, mults }) => {
    const poles = Array.from({ length: 6 }, (_, i) =>
      p(10 * Math.cos((i * Math.PI) / 3), 10 * Math.sin((i * Math.PI) / 3), 4),
    )
    // Six knots make a round, and the unrolled curve of degree 2 has 8 poles and the knots -2 to
    // 8, so it still runs from 0 to 6.
    const curve = buildNurbsSpline3D(record(degree, [0, 1, 2, 3, 4, 5, 6], mults, poles, true))
    expect([curve.start, curve.end]).toEqual([0, 6])
    const radii = [0, 1, 2, 3, 4, 5, 6].map((u) => Math.hypot(...curve.pointAt(u).slice(0, 2)))
    for (const radius of radii) expect(radius).toBeCloseTo(radii[0])
    const first = curve.derivativesAt(0).first
    // Just before the end the last span is measured, whose slope must agree with that of the first
    // span at 0.
    const last = curve.derivativesAt(6 - 1e-9).first
    for (const [i, value] of first.entries()) expect(value).toBeCloseTo(last[i], 5)
  })

  test('closed in one point of full multiplicity: a circle of arcs', () => {
    const w = Math.SQRT1_2
    const poles = [p(1, 0, 0), p(1, 1, 0), p(0, 1, 0), p(-1, 1, 0), p(-1, 0, 0), p(-1, -1, 0), p(0, -1, 0), p(1, -1, 0)]
    const data = record(2, [0, 1, 2, 3, 4], [2, 2, 2, 2, 2], poles, true)
    // A quarter arc needs the weight cos 45° at its corner pole. With weights of 1 the middle of
    // the first arc would be (0.75, 0.75), about 1.06 from the centre.
    data.weights = () => [1, w, 1, w, 1, w, 1, w]
    const curve = buildNurbsSpline3D(data)
    for (const u of [0, 0.3, 1, 2.5, 3.9, 4]) expect(Math.hypot(...curve.pointAt(u))).toBeCloseTo(1)
    near(p(...(curve.pointAt(4) as [number, number, number])), p(1, 0, 0))
  })
})
