/*
 * Checks the spline helpers through their numeric results, mostly on two shared inputs: a clamped
 * cubic knot list and a square of four corners. Results of the closing, splitting and fitting
 * helpers are turned into curves with toCurve and then compared by point, length or parameter
 * range. The low-level evaluators are instead compared with NurbsCurve as the reference. Some
 * helpers change the list they are given, so those tests check the input afterwards or hand in a
 * copy.
 */
import { describe, expect, test } from 'vitest'
import { NurbsCurve } from '#common/nurbs/curve.ts'
import {
  bezierCurveLength,
  bezierCurveTo,
  BSpline,
  Closed_FitPoint_to_ControlPoint,
  Closed_NUBS_to_Clamped_NUBS,
  Closed_NURBS_to_Clamped_NURBS,
  Deg3_NURBS_Subdivide,
  clampedCPKnots,
  cubicEquation,
  de_Door_Algorithm,
  Deg3_NUBS_Basic_Func,
  fixKnotsArray,
  fixWeightArray,
  getFitNurbsCurve,
  getKnotIndex,
  getNurbsViewByFitPoints,
  judgeMonotonicity,
  quadraticCurveLength,
  quadraticCurveTo,
  quadraticEquation,
  Spline,
  splitCurvePoints,
  toCurve,
} from './curveUtil.ts'
import type { Point } from '../base/types.ts'
import { distance } from '../base/vec.ts'

/**
 * Nine knots fit five control points of degree 3 (5 + 3 + 1); the parameter runs from 0 to 2, with
 * one inner knot at 1.
 */
const knots = [0, 0, 0, 0, 1, 2, 2, 2, 2]
const square = [
  [0, 0],
  [10, 0],
  [10, 10],
  [0, 10],
]

describe('stored lists', () => {
  test('knots that are missing begin and end at the outer control points', () => {
    expect(clampedCPKnots(4)).toEqual([0, 0, 0, 0, 1, 1, 1, 1])
    expect(clampedCPKnots(5)).toEqual(knots)
    // A complete list comes back as the same array, not as a copy, so toBe is used here.
    expect(clampedCPKnots(5, 3, knots)).toBe(knots)
  })

  test('end knots within a millionth become equal', () => {
    // The second knot is 5e-7 off and snaps to 0, while 1 - 2e-6 is two millionths off and has to
    // survive.
    const near = [0, 5e-7, 0, 0, 1, 1 - 2e-6, 1, 1]
    fixKnotsArray(near, 3)
    expect(near).toEqual([0, 0, 0, 0, 1, 1 - 2e-6, 1, 1])
  })

  test.each([
    { given: [1.004, 1, 0.995], expected: [1, 1, 0.995] },
    { given: [2, 2 + 1e-9, 2 + 2e-9], expected: [2, 2, 2] },
    { given: [1.004], expected: [1.004] },
  ])('weights $given', ({ given, expected }) => {
    // Works in place. Weights 0.004 apart are evened out, 0.005 apart stay different, and a lone
    // weight has no neighbour to follow.
    fixWeightArray(given)
    expect(given).toEqual(expected)
  })
})

describe('closed splines', () => {
  test.each([1, 2, 3, 4, 5, 6])('of degree %i run round once, with and without weights', (degree) => {
    const plain = toCurve(Closed_NUBS_to_Clamped_NUBS(square, degree))
    const weighted = toCurve(Closed_NURBS_to_Clamped_NURBS(square, [2, 2, 2, 2], degree))
    // Each of the four control points adds one knot span of length 1, so the range is 4 long and
    // starts at the degree.
    expect([plain.start, plain.end]).toEqual([degree, degree + 4])
    expect(plain.pointAt(plain.end)[0]).toBeCloseTo(plain.pointAt(plain.start)[0], 12)
    // The weighted one begins a control point later.
    const [x, y] = weighted.pointAt(weighted.start + 0.3)
    expect(plain.pointAt(plain.start + 1.3)).toEqual([expect.closeTo(x, 12), expect.closeTo(y, 12)])
    expect(weighted.length()).toBeCloseTo(plain.length(), 9)
  })

  test('are split with their weights into parts that go on where the other ends', () => {
    const whole = Closed_NURBS_to_Clamped_NURBS(square, [1, 2, 1, 2])
    // 4.5 lies inside a span rather than on a knot, so the split can't rely on an existing break.
    const [before, after] = Deg3_NURBS_Subdivide(whole, 4.5).map((part) => toCurve(part!))
    // Both parts keep the parameters of the whole, which is why the loop below can use the same u
    // on part and whole.
    expect([before.start, before.end, after.start, after.end]).toEqual([3, 4.5, 4.5, 7])
    for (const u of [3.7, 4.5, 5.2]) {
      const part = u < 4.5 ? before : after
      const [x, y] = toCurve(whole).pointAt(u)
      expect(part.pointAt(u)).toEqual([expect.closeTo(x, 12), expect.closeTo(y, 12)])
    }
  })

  test('through fit points lose a last point that repeats the first', () => {
    // A fresh list, because the call drops the repeated point from the very array it receives; the
    // shared square must keep its corners.
    const points = [...square, [0, 0]]
    const curve = toCurve(Closed_FitPoint_to_ControlPoint(points, 'Chord'))
    expect(points).toHaveLength(4)
    for (const point of square) expect(curve.nearest(point).distance).toBeLessThan(1e-9)
  })
})

describe('drawn points', () => {
  test('Bézier pieces run from the last point of the list to their end', () => {
    // The list needs a start point beforehand, as each piece takes its start from the last entry
    // and appends only what follows.
    const points: Point[] = [{ x: 0, y: 0 }]
    bezierCurveTo(10, 0, 20, 0, 30, 0, points)
    quadraticCurveTo(45, 0, 60, 0, points)
    expect(points.at(-1)).toEqual({ x: 60, y: 0 })
    // Strictly growing x also proves that the join at x = 30 is not stored twice.
    expect(points.every(({ y }, i) => y === 0 && (i === 0 || points[i - 1].x < points[i].x))).toBe(true)
    expect(bezierCurveLength(0, 0, 10, 0, 20, 0, 30, 0)).toBeCloseTo(30, 12)
    // The parabola y = x² / 2 from 0 to 1.
    expect(quadraticCurveLength(0, 0, 0.5, 0, 1, 0.5)).toBeCloseTo((Math.SQRT2 + Math.asinh(1)) / 2, 12)
  })

  test('a fitted curve is drawn through its fit points', () => {
    const fit = square.map(([x, y]) => ({ x, y }))
    const drawn = getNurbsViewByFitPoints(fit, 10, false, 'Chord')
    // Measured against the drawn points themselves, so a fit point that merely lies between two of
    // them would fail.
    for (const p of fit) expect(Math.min(...drawn.map((q) => distance(p, q)))).toBeLessThan(1e-9)
    // Two fit points are returned as they are, before any fitting.
    expect(getNurbsViewByFitPoints(fit.slice(0, 2))).toEqual(fit.slice(0, 2))
  })

  test('samples stand closer together the wider the fit points stand apart', () => {
    const fit = [0, 100, 200].map((x) => ({ x, y: 0 }))
    const points = splitCurvePoints(getFitNurbsCurve(fit), fit)
    // The mean spacing 200 / 3 gives 10 samples for each of the 3 fit points, so 30 steps and a
    // closing point. Adding up the step can end just below the end of the range, which yields one
    // sample more.
    expect(points.length - 31).toBeLessThanOrEqual(1)
    expect(points[1].x).toBeCloseTo(200 / 30, 9)
    // The closing point is taken DEFAULT_TOL before the end of the range, so it stops slightly
    // short of x = 200.
    expect(points.at(-1)!.x).toBeCloseTo(200 - 1e-4, 5)
  })
})

describe('numeric tools', () => {
  const points = [
    [0, 0],
    [1, 3],
    [4, 4],
    [6, 1],
    [9, 2],
  ]

  test('knot spans', () => {
    // Of the four knots equal to 2 the first one counts, at index 5. For 0.5 the answer is the
    // upper end of its span, index 4, and a value outside the knots gives -1.
    expect(getKnotIndex(2, knots)).toEqual({ flag: true, targetUIndex: 5 })
    expect(getKnotIndex(0.5, knots)).toEqual({ flag: false, targetUIndex: 4 })
    expect(getKnotIndex(-1, knots)).toEqual({ flag: false, targetUIndex: -1 })
    const holder = new BSpline({ controlPoints: points, knots, degree: 3 })
    // Every knot that matches lets the search run one further, so u = 2 passes all four end knots
    // and gives [8, 4]. At 1.5 nothing matches and the span starts at index 4.
    expect([Spline.findU(holder, 1), Spline.findU(holder, 2), Spline.findU(holder, 1.5)]).toEqual([
      [4, 1],
      [8, 4],
      [4, 0],
    ])
  })

  test('de Boor and the basis functions agree with the curve', () => {
    const curve = new NurbsCurve({ degree: 3, knots, controlPoints: points })
    for (const u of [0.2, 0.9, 1.4]) {
      const expected = curve.pointAt(u).map((c) => expect.closeTo(c, 12))
      expect(de_Door_Algorithm(points, knots, 3, u)!.at(-1)![0]).toEqual(expected)
      // The second argument, 5, is the index of the first end knot; it keeps the binary search out
      // of the empty spans behind it.
      const shares = points.map((_, i) => Deg3_NUBS_Basic_Func(knots, 5, u, i))
      expect([0, 1].map((axis) => shares.reduce((sum, share, i) => sum + share * points[i][axis], 0))).toEqual(expected)
    }
    expect(de_Door_Algorithm(points, knots, 3, -1)).toBeNull()
  })

  test.each([
    {
      steps: [
        [1, 1],
        [1, -1],
        [0, 1],
      ],
      expected: false,
    },
    {
      steps: [
        [1, 1],
        [1, -1],
        [1, 1],
      ],
      expected: true,
    },
    {
      steps: [
        [0, 1],
        [0, -1],
      ],
      expected: true,
    },
  ])('steps $steps run one way: $expected', ({ steps, expected }) => {
    const points = [{ x: 0, y: 0 }]
    for (const [x, y] of steps) points.push({ x: points.at(-1)!.x + x, y: points.at(-1)!.y + y })
    // One axis is enough, and a step of 0 counts as a direction of its own: x steps 1, 1, 0 fail,
    // while 0, 0 pass even though y turns back.
    expect(judgeMonotonicity(points)).toBe(expected)
  })

  test('equations', () => {
    expect([quadraticEquation(1, -3, 2), quadraticEquation(1, 2, 1), quadraticEquation(1, 0, 1)]).toEqual([
      [2, 1],
      [-1],
      [],
    ])
    // The polynomial is 2(x - 1)(x - 2)(x - 3). The cosine formula yields its roots as 3, 2, 1,
    // hence the sort.
    expect(cubicEquation(2, -12, 22, -12).sort()).toEqual([1, 2, 3].map((x) => expect.closeTo(x, 9)))
    // Here the discriminant is 25 + 1/27, above zero, so only the one real root is returned.
    expect(cubicEquation(1, 0, 1, -10)).toEqual([expect.closeTo(2, 12)])
  })
})
