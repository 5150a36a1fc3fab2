/*
 * Checks NURBS curves against known geometry and against themselves. A unit circle, straight
 * polylines and a loop have answers that can be worked out by hand. Random curves are compared
 * with their own pieces, with sampled points and with the same search run another way, once near
 * the origin and once at coordinates of about 5e8. Fitted curves are checked last, by evaluating
 * them at the parameters of the points they were made from.
 */
import { describe, expect, test } from 'vitest'
import { randoms } from '#testing/randoms.ts'
import { NurbsCurve } from './curve.ts'
import { type CurveData, clampedKnots } from './data.ts'
import { closedFit, openFit, pulledThrough } from './fit.ts'
import { insertKnot, joined } from './refine.ts'

/** Curves of degree 1 to 5 with uneven knots, every second one rational, within 1000 of `shift`. */
function randomCurve(random: () => number, shift = 0): NurbsCurve {
  const degree = 1 + Math.floor(random() * 5)
  const count = degree + 1 + Math.floor(random() * 8)
  const knots = clampedKnots(count, degree)
  // Replaces the inner knots only; the first and last degree + 1 stay as they are, so the curve
  // still begins and ends at its outer control points.
  for (let i = degree + 1; i < count; i++) knots[i] = random() * (count - degree)
  // Also serves for the weights: with one coordinate per point, the flattened list is one number
  // from 0.3 to 3 for each control point.
  const points = (low: number, high: number, dim: number) =>
    Array.from({ length: count }, () => Array.from({ length: dim }, () => low + random() * (high - low)))
  return new NurbsCurve({
    degree,
    knots: knots.sort((a, b) => a - b),
    controlPoints: points(shift, shift + 1000, 2),
    ...(random() < 0.5 && { weights: points(0.3, 3, 1).flat() }),
  })
}

const distance = (p: number[], q: number[]) => Math.hypot(...p.map((c, k) => c - q[k]))
/**
 * Both ends are included, so the 41 samples also cover the first and last point of a curve.
 */
const shares = Array.from({ length: 41 }, (_, i) => i / 40)
const paramsOf = (curve: NurbsCurve) => shares.map((t) => curve.start + t * (curve.end - curve.start))
const straight = (...controlPoints: number[][]) =>
  new NurbsCurve({ degree: 1, knots: clampedKnots(controlPoints.length, 1), controlPoints })

const diagonal = Math.SQRT1_2
/**
 * Four quarter arcs of degree 2. The control points at the corners of the square weigh cos 45°,
 * which makes each arc exactly circular, and the doubled inner knots make the curve pass through
 * the points between the arcs. Nine points of degree 2 need 9 + 2 + 1 = 12 knots.
 */
const circle = new NurbsCurve({
  degree: 2,
  knots: [0, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4, 4],
  controlPoints: [
    [1, 0],
    [1, 1],
    [0, 1],
    [-1, 1],
    [-1, 0],
    [-1, -1],
    [0, -1],
    [1, -1],
    [1, 0],
  ],
  weights: [1, diagonal, 1, diagonal, 1, diagonal, 1, diagonal, 1],
})

test('a circle made of weighted points is one', () => {
  for (const u of paramsOf(circle)) {
    const [x, y] = circle.pointAt(u)
    expect(Math.hypot(x, y)).toBeCloseTo(1, 14)
    const { first, second } = circle.derivativesAt(u)
    // The tangent of a circle around the origin is perpendicular to the radius.
    expect(x * first[0] + y * first[1]).toBeCloseTo(0, 13)
    const bend = first[0] * second[1] - first[1] * second[0]
    // The curvature is 1 over the radius, and positive because the circle runs counter-clockwise.
    expect(bend / Math.hypot(...first) ** 3).toBeCloseTo(1, 10)
  }
  expect(circle.length()).toBeCloseTo(2 * Math.PI, 12)
  expect(circle.area()).toBeCloseTo(Math.PI, 12)
  const sixths = circle.divide(6).map((u) => circle.pointAt(u))
  // Six parts give seven parameters, and the chord of a sixth of a circle is as long as its
  // radius.
  for (let i = 0; i < 6; i++) expect(distance(sixths[i], sixths[i + 1])).toBeCloseTo(1, 12)
  // The circumference of about 6.28 holds four steps of 1.5, which makes five parameters with the
  // start. A step of 7 doesn't fit, so the start stands alone.
  expect(circle.divideByLength(1.5)).toHaveLength(5)
  expect(circle.divideByLength(7)).toEqual([0])
})

test('curves in space are measured and searched too', () => {
  const edge = straight([0, 0, 0], [0, 3, 4], [0, 3, 10])
  // The two edges are 5 and 6 long.
  expect(edge.length()).toBeCloseTo(11)
  expect(distance(edge.pointAt(edge.closestParam([7, 3, 8])), [0, 3, 8])).toBeLessThan(1e-12)
})

// Each row breaks one rule and keeps the others: the first, for instance, has the 3 + 3 + 1 = 7
// knots that its points call for, but degree 3 needs four points.
test.each([
  { fault: 'too few points', data: { degree: 3, knots: [0, 0, 0, 0, 1, 1, 1], controlPoints: [[0], [1], [2]] } },
  { fault: 'a knot too many', data: { degree: 1, knots: [0, 0, 1, 1, 1], controlPoints: [[0], [1]] } },
  { fault: 'falling knots', data: { degree: 1, knots: [0, 1, 0, 1], controlPoints: [[0], [1]] } },
  { fault: 'a weight of 0', data: { degree: 1, knots: [0, 0, 1, 1], controlPoints: [[0], [1]], weights: [1, 0] } },
])('a curve with $fault is refused', ({ data }) => {
  expect(() => new NurbsCurve(data)).toThrow()
})

describe.each([
  { shift: 0, tol: 1e-7 },
  { shift: 5e8, tol: 5e-7 },
])('random curves near $shift', ({ shift, tol }) => {
  // One generator supplies the curves and then the tests in turn, so what a test draws depends on
  // what was drawn before it.
  const random = randoms(shift + 11)
  const curves = Array.from({ length: 60 }, () => randomCurve(random, shift))

  test('keep their form when they are cut, joined or given a knot', () => {
    // Compares at equal parameters over the range of the other curve, so a piece must keep the
    // parameters of the original as well as its shape.
    const sameAs = (curve: NurbsCurve, data: CurveData) => {
      const other = new NurbsCurve(data)
      for (const u of paramsOf(other)) expect(distance(other.pointAt(u), curve.pointAt(u))).toBeLessThan(tol)
    }
    for (const curve of curves) {
      const u = curve.start + random() * (curve.end - curve.start)
      // Either half would be undefined at an end of the curve; the assertions below rely on `u`
      // lying inside.
      const [before, after] = curve.split(u)
      sameAs(curve, before!)
      sameAs(curve, after!)
      sameAs(curve, joined(before!, after!))
      sameAs(curve, insertKnot(curve, u))
      for (const piece of curve.bezierPieces()) sameAs(curve, piece)
      expect(before!.length() + after!.length()).toBeCloseTo(curve.length(), 6)
    }
  })

  test('have no point nearer than the nearest', () => {
    for (const curve of curves) {
      const points = paramsOf(curve).map((u) => curve.pointAt(u))
      for (let i = 0; i < 10; i++) {
        // Targets reach 300 beyond the square of the control points, so points well away from a
        // curve are tried too.
        const target = [shift - 300 + random() * 1600, shift - 300 + random() * 1600]
        const nearest = curve.nearest(target)
        expect(distance(curve.pointAt(nearest.u), target)).toBeCloseTo(nearest.distance, 6)
        // The sampled points bound the answer from above: the true nearest point can't be farther
        // away than the best of them.
        expect(nearest.distance).toBeLessThan(Math.min(...points.map((p) => distance(p, target))) + tol)
      }
    }
  })

  test('meet in points of both, found alike from either side and by the line search', () => {
    let met = 0
    curves.forEach((curve, i) => {
      // Each curve is paired with the next, and the last with the first.
      const other = curves[(i + 1) % curves.length]
      const meetings = curve.meetCurve(other, 1e-6)
      met += meetings.length
      expect(other.meetCurve(curve, 1e-6)).toHaveLength(meetings.length)
      for (const { x, y, u, v } of meetings) {
        expect(distance([x, y], curve.pointAt(u))).toBeLessThan(tol)
        expect(distance([x, y], other.pointAt(v))).toBeLessThan(tol)
      }
      // The two ends lie left and right of all control points. With positive weights a curve stays
      // within the hull of those points, so the finite segment meets it as often as the endless
      // line does.
      const [a, b] = [
        [shift - 100, shift + random() * 1000],
        [shift + 1100, shift + random() * 1000],
      ]
      const onLine = curve.meetLine(a, [b[0] - a[0], b[1] - a[1]], 1e-6)
      expect(curve.meetCurve(straight(a, b), 1e-6)).toHaveLength(onLine.length)
      for (const { x, y } of curve.meetItself(1e-6)) expect(curve.nearest([x, y]).distance).toBeLessThan(tol)
    })
    // Without meetings the loops above would pass without checking anything.
    expect(met).toBeGreaterThan(50)
  })
})

describe('meeting points', () => {
  // A zigzag through (0, 0), (1, 1), (2, 0) and so on, one parameter unit apart, so splitting at 2
  // leaves two curves that share the point (2, 0).
  const wave = new NurbsCurve(
    openFit(
      [0, 1, 2, 3, 4].map((x) => [x, x % 2]),
      [1, 1, 1, 1],
    ),
  )
  const [before, after] = wave.split(2)
  // The control points mirror each other about x = 5, so the loop crosses itself on that line. The
  // table takes the expected height from there.
  const loop = new NurbsCurve({
    degree: 3,
    knots: clampedKnots(4, 3),
    controlPoints: [
      [0, 0],
      [30, 20],
      [-20, 20],
      [10, 0],
    ],
  })
  const touching = [[0, 1]]
  const corner = straight([0, 0], [9, 0], [9, 9])
  const high = { cx: 0, cy: 3, rx: 2, ry: 2 }
  const flat = { cx: 0, cy: 0, rx: 2, ry: 0.5 }
  // Putting x² + y² = 1 into x²/4 + 4y² = 1 gives y² = 0.2 and x² = 0.8.
  const fourth = Math.sqrt(0.8)
  // Stretches that run along each other yield no meeting points, and neither does the joint of a
  // closed curve. The near miss is 1e-5 away, ten times the tolerance.
  test.each([
    { of: 'a line that touches the top', got: circle.meetLine([-5, 1], [1, 0], 1e-6), expected: touching },
    { of: 'a line that just misses it', got: circle.meetLine([-5, 1.00001], [1, 0], 1e-6), expected: [] },
    { of: 'a circle that touches from outside', got: circle.meetEllipse(high, 1e-6), expected: touching },
    {
      of: 'an ellipse that crosses four times',
      got: circle.meetEllipse(flat, 1e-6),
      expected: [1, -1, -1, 1].map((side, i) => [side * fourth, (i < 2 ? 1 : -1) * Math.sqrt(0.2)]),
    },
    { of: 'a straight curve that touches', got: circle.meetCurve(straight([-5, 1], [5, 1]), 1e-6), expected: touching },
    {
      of: 'a straight curve that ends there',
      got: circle.meetCurve(straight([0, 5], [0, 1]), 1e-6),
      expected: touching,
    },
    { of: 'a line along a straight part', got: corner.meetLine([-5, 0], [1, 0], 1e-6), expected: [] },
    { of: 'a curve and its continuation', got: before!.meetCurve(after!, 1e-6), expected: [[2, 0]] },
    { of: 'a curve and itself', got: wave.meetCurve(wave, 1e-6), expected: [] },
    { of: 'a loop', got: loop.meetItself(1e-6), expected: [[5, loop.meetLine([5, 0], [0, 1], 1e-6)[0].y]] },
    { of: 'a closed curve', got: circle.meetItself(1e-6), expected: [] },
  ])('of $of', ({ got, expected }) => {
    // The order counts as well: the four crossings of the ellipse are expected in the direction of
    // the circle, from its start.
    expect(got).toHaveLength(expected.length)
    for (const [i, point] of expected.entries()) expect(distance([got[i].x, got[i].y], point)).toBeLessThan(1e-6)
  })
})

describe('fitted curves', () => {
  const random = randoms(5)
  const points = Array.from({ length: 12 }, () => [5e8 + random() * 1000, random() * 1000])
  // One step for each point; the last leads from the last point back to the first and is used by
  // the closed curve alone.
  const steps = points.map(() => 0.2 + random() * 3)
  const params = [0]
  for (const step of steps) params.push(params[params.length - 1] + step)

  test('pass through their points, open and closed', () => {
    const open = new NurbsCurve(
      openFit(
        points,
        steps.slice(1).map((_, i) => steps[i]),
      ),
    )
    const closed = new NurbsCurve(closedFit(points, steps))
    points.forEach((point, i) => {
      expect(distance(open.pointAt(params[i]), point)).toBeLessThan(5e-7)
      expect(distance(closed.pointAt(params[i]), point)).toBeLessThan(5e-7)
    })
    expect(distance(closed.pointAt(closed.end), points[0])).toBeLessThan(5e-7)
    // Equal first and second derivatives at both ends mean that the closed curve has neither a
    // corner nor a jump in curvature at its joint.
    const [start, end] = [closed.start, closed.end].map((u) => closed.derivativesAt(u))
    expect(distance(start.first, end.first)).toBeLessThan(1e-3)
    expect(distance(start.second, end.second)).toBeLessThan(1e-2)
  })

  test('are pulled through new points without moving more than needed', () => {
    const fitted = openFit(points, steps.slice(0, -1))
    // Targets that the curve already passes through must leave its control points where they are.
    const same = pulledThrough(fitted, params.slice(0, -1), points)
    for (const [i, p] of same.entries()) expect(distance(p, fitted.controlPoints[i])).toBeLessThan(5e-7)
    // Moves just the seventh point, by 50 units; the pulled curve has to reach it and still pass
    // through the others.
    const targets = points.map((p, i) => (i === 6 ? [p[0] + 40, p[1] - 30] : p))
    const pulled = new NurbsCurve({ ...fitted, controlPoints: pulledThrough(fitted, params.slice(0, -1), targets) })
    for (const [i, p] of targets.entries()) expect(distance(pulled.pointAt(params[i]), p)).toBeLessThan(5e-7)
  })
})
