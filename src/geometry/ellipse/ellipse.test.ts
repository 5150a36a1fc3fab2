/*
 * Checks full ellipses and elliptical arcs against hand-worked points, closed formulas and
 * properties that must hold for random shapes. Positions are mostly given by eccentric angle
 * through `ellipsePoint`, and `isSweep` true means clockwise throughout. Curves shared by a
 * describe block are only queried, while the transforming tests build fresh ones because
 * `transformBy` and `mirror` write into the record they get. The random block repeats its checks
 * far from the origin, where rounding is coarser, and compares methods with each other instead of
 * with fixed numbers.
 */
import { describe, expect, test } from 'vitest'
import { randoms } from '#testing/randoms.ts'
import { GeoEllipse } from './ellipse.ts'
import { GeoEllipseArc } from './ellipseArc.ts'
import { distanceFromEllipse, ellipsePoint, sameEllipse } from './ellipseMath.ts'
import { countEllipseArcLength } from './ellipseSteps.ts'
import { Matrix } from '../base/matrix.ts'
import type { Point } from '../base/types.ts'
import { distance, transform } from '../base/vec.ts'

const point = (x: number, y: number): Point => ({ x, y })
/**
 * With the defaults this is the short, counter-clockwise arc of an unturned ellipse, so a test
 * names only the flags it is about.
 */
const arc = (start: Point, end: Point, rx: number, ry: number, isLargeArc = false, isSweep = false, angle = 0) =>
  new GeoEllipseArc(start, end, rx, ry, isLargeArc, isSweep, angle)

/**
 * The length is compared first, so a missing point fails there and not as a distance from
 * undefined. Order counts: the points are compared pairwise.
 */
function expectPoints(got: readonly Point[], expected: readonly Point[], tol = 1e-6) {
  expect(got).toHaveLength(expected.length)
  for (const [i, p] of expected.entries()) expect(distance(got[i], p), `point ${i}`).toBeLessThan(tol)
}

// In the matrix rows the sign of `b` picks the half turn. With `b` = 0 the second branch runs, so
// the identity gives 2π - acos(1) = 2π and not 0.
describe('transforming', () => {
  test.each([
    { text: 'rotate(30)', expected: Math.PI / 6 },
    { text: 'matrix(1 0 0 1 0 0)', expected: 2 * Math.PI },
    { text: 'matrix(0, 1, -1, 0, 0, 0)', expected: Math.PI / 2 },
    { text: '', expected: 0 },
    { text: 'translate(5 5)', expected: undefined },
  ])('the rotation in "$text"', ({ text, expected }) => {
    const got = GeoEllipse.getAngle(text)
    if (expected === undefined) expect(got).toBeUndefined()
    else expect(got).toBeCloseTo(expected, 12)
  })
  test('a broken matrix text is refused', () => {
    expect(() => GeoEllipse.getAngle('matrix 1 0')).toThrow('invalid matrix:matrix 1 0')
  })

  // The unequal scale between two rotations leaves the images of the axes no longer perpendicular,
  // so the axes of the image have to be computed anew and cannot just be carried over.
  const sheared = Matrix.identity().rotate(0.7).scale(2, 0.6).rotate(-0.4).translate(30, -20)
  // The determinant is -1, which makes `transformBy` flip `isSweep` of an arc.
  const mirrored = Matrix.create([-1, 0, 0, 1, 5, 5])
  test.each([
    { by: 'a shear', tf: sheared },
    { by: 'a shear that mirrors', tf: sheared.clone().append(mirrored) },
    { by: 'a uniform scale', tf: Matrix.identity().scale(2).rotate(1) },
  ])('every point of the ellipse and the arc goes with $by', ({ tf }) => {
    for (const angle of [0, 0.3]) {
      const ellipse = new GeoEllipse(4, 7, 10, 5, angle)
      // The third argument asks for a copy. The original must stay as it was, because the arcs
      // below are cut from it.
      const image = GeoEllipse.transformBy(ellipse, tf, true)
      expect(ellipse.rx).toBe(10)
      for (let u = 0; u < 6; u += 0.5) {
        expect(distanceFromEllipse(image, transform(ellipsePoint(ellipse, u), tf))).toBeLessThan(1e-9)
      }
      for (const isSweep of [false, true]) {
        // From 1 to 5 the counter-clockwise way is 4 radians, more than π, and the clockwise way
        // 2π - 4, about 2.28. The large flag is therefore the opposite of `isSweep`.
        const part = arc(ellipsePoint(ellipse, 1), ellipsePoint(ellipse, 5), 10, 5, !isSweep, isSweep, angle)
        // Taken before the next line changes the arc in place. The midpoint tells the arc from its
        // complement, which the ends alone cannot do.
        const middle = transform(part.getMidPoints(), tf)
        GeoEllipseArc.transformBy(part, tf)
        expect(part.isPtOn(middle)).toBe(true)
      }
    }
  })

  test('mirroring keeps the sense of an arc and turns the angle', () => {
    const ellipse = new GeoEllipse(1, 2, 3, 2, 0.5)
    // The mirror line is the x axis written backwards, so its direction is π and the new angle 2π
    // - 0.5 instead of -0.5.
    GeoEllipse.mirror(ellipse, point(0, 0), point(-1, 0))
    expect(ellipse).toMatchObject({ cx: 1, cy: -2, rx: 3, ry: 2 })
    expect(ellipse.angle).toBeCloseTo(2 * Math.PI - 0.5, 12)
    const part = arc(point(2, 0), point(0, 1), 2, 1)
    GeoEllipseArc.mirror(part, point(0, 0), point(1, 0))
    // Mirroring alone would reverse the sense. Exchanging the ends makes up for it: the old end
    // (0, 1) becomes the start (0, -1), and the arc still runs counter-clockwise.
    expectPoints([part.start, part.end, part.center()], [point(0, -1), point(2, 0), point(0, 0)])
    expect(part.isSweep).toBe(false)
  })
})

describe('ellipses', () => {
  const flat = new GeoEllipse(0, 0, 2, 1)
  const large = new GeoEllipse(0, 0, 10000, 5000)
  const turned = new GeoEllipse(5, 5, 4, 2, Math.PI / 6)

  test('points, box and length', () => {
    expectPoints(flat.getTessellationPoints(4), [point(2, 0), point(0, 1), point(-2, 0), point(0, -1), point(2, 0)])
    expect(new GeoEllipse(1, 1, 2, 1, Math.PI / 2).getBbox().maxY).toBeCloseTo(3, 12)
    expect(countEllipseArcLength(2 * Math.PI, 0, 10, 10)).toBeCloseTo(20 * Math.PI, 9)
    expect(new GeoEllipse(0, 0, 10, 5).getLength()).toBeCloseTo(48.442241, 6)
    // The quarter turn puts the semi-axis of 2 upright, so the ray meets the ellipse at y = 2.
    // Only y is compared, since x may keep a rounding error.
    expect(GeoEllipse.getCrossPointWithEllipse(point(0, 0), 2, 1, Math.PI / 2, point(0, 9))).toEqual(
      expect.objectContaining({ y: expect.closeTo(2, 12) }),
    )
  })

  test.each([
    { from: point(10000, 0), to: point(10000, 0) },
    { from: point(20000, 0), to: point(10000, 0) },
    { from: point(0, 0), to: point(0, -5000) },
    { from: point(0, -9000), to: point(0, -5000) },
  ])('the nearest point from $from.x, $from.y', ({ from, to }) => {
    // From the centre both flat ends are equally near; the expected answer fixes the choice on the
    // one with negative y.
    const { snapPos, minDist } = large.getNearest(from)
    expect(distance(snapPos, to)).toBeLessThan(1e-6)
    expect(minDist).toBeCloseTo(distance(from, to), 6)
  })

  test('the longer semi-axis stays the longer one', () => {
    const ellipse = new GeoEllipse(0, 0, 5, 4)
    // Here `rx` is the longer one: it may shrink to 4, where both are equal, but not to 3. The
    // shorter one may grow to 5 but must stay above zero.
    const answers = [ellipse.checkAxis('rx', 3), ellipse.checkAxis('rx', 4), ellipse.checkAxis('ry', 0)]
    expect([...answers, ellipse.checkAxis('ry', 5), ellipse.checkAxis('cx', 5)]).toEqual([
      false,
      true,
      false,
      true,
      undefined,
    ])
  })

  test('a rectangle is met by its outline only', () => {
    const rect = (x: number, y: number, size: number) => ({ x, y, width: size, height: size })
    expect(turned.isIntersectedWith(rect(0, 10, 10))).toBe(false)
    // This tiny rectangle lies wholly inside the ellipse, so no edge meets the outline.
    expect(turned.isIntersectedWith(rect(5, 5, 0.1))).toBe(false)
    expect(turned.isIntersectedWith(rect(5, 5, 10))).toBe(true)
    // Without `rx` the ellipse collapses to the segment from (0, -3) to (0, 3), which crosses the
    // edge of the rectangle at y = 2.
    expect(new GeoEllipse(0, 0, 0, 3).isIntersectedWith(rect(-1, 2, 2))).toBe(true)
  })

  test('sides: the ellipse itself belongs to the outside', () => {
    expect([point(1.9, 0), point(2, 0), point(0, 1.1)].map((p) => flat.getOffsetPlusOrMinus(p))).toEqual([
      false,
      true,
      true,
    ])
    expect(flat.getTangentAngleAtPoint(point(0, 1))).toBeCloseTo(0, 9)
    // Half of π for the direction of the point plus a quarter turn gives π: the counter-clockwise
    // heading, opposite to the tangent angle of 0 above.
    expect(flat.getAngleInEllipsePoint(point(0, 1))).toBeCloseTo(Math.PI, 9)
  })

  test('steps have the wanted length in both directions', () => {
    const circle = new GeoEllipse(0, 0, 10, 10)
    // On radius 10 a length of 5 is a turn of 0.5 radians.
    const [ahead, back] = [true, false].map((ccw) => circle.getNextPointInEllipse(point(10, 0), 5, ccw))
    expectPoints([ahead, back], [ellipsePoint(circle, 0.5), ellipsePoint(circle, -0.5)])
    // A length of 100 exceeds the circumference of about 62.8. The search range ends 0.001 radians
    // short of a full turn, which is 0.01 at this radius.
    expect(distance(circle.getNextPointInEllipse(point(10, 0), 100, true), point(10, 0))).toBeLessThan(0.02)
  })

  test('the tangent search finds the points of the direct formula', () => {
    const from = point(7, 3)
    const expected = GeoEllipse.countPointCrossPointAndTangentEllipse(point(1, 1), 3, 2, from)
    const H = GeoEllipse.getPositiveDefiniteMatrix(3, 2, 0)
    const identity = [
      [1, 0],
      [0, 1],
    ]
    // Points go in and come out as 2×1 columns. Each half turn holds one of the two tangent
    // points, so each call has a single one to find.
    const cut = (a: number, b: number) =>
      GeoEllipse.findAccurateTangent(H, identity, a, b, [[1], [1]], [[from.x], [from.y]], 1e-9).tan_pt!
    const found = [cut(-Math.PI, 0), cut(0, Math.PI)].map(([[x], [y]]) => point(x, y))
    expectPoints(found, expected)
    expect(GeoEllipse.countPointCrossPointAndTangentEllipse(point(1, 1), 3, 2, point(1, 2))).toEqual([])
  })

  test('trimming leaves elliptical arcs', () => {
    const cuts = [point(2, 0), point(0, 1), point(-2, 0)]
    // The pick lies between the cuts at (2, 0) and (0, 1). The pair names the end of that piece
    // first, so the remaining arc can run on from it counter-clockwise to the start, three
    // quarters of the turn.
    const pair = flat.getTrimTwoPoints(point(1, 0.8), cuts)
    expectPoints(pair, [point(0, 1), point(2, 0)])
    const [rest, ...others] = flat.getTrimResult([pair])
    expect(others).toEqual([])
    expect(rest.attrs).toMatchObject({ start: point(0, 1), end: point(2, 0), isLargeArc: true, isSweep: false })
    expect(flat.getTrimTwoPoints(point(1, 0.8), [])).toEqual([])
  })
})

describe('elliptical arcs', () => {
  const upper = arc(point(1, 0), point(-1, 0), 1, 1)
  const lower = arc(point(1, 0), point(-1, 0), 1, 1, false, true)

  test.each([
    { isLargeArc: false, isSweep: false, center: point(0, 0) },
    { isLargeArc: false, isSweep: true, center: point(1, 1) },
    { isLargeArc: true, isSweep: false, center: point(1, 1) },
    { isLargeArc: true, isSweep: true, center: point(0, 0) },
  ])('centre for large $isLargeArc, clockwise $isSweep', ({ isLargeArc, isSweep, center }) => {
    // Two unit circles pass through both ends, centred at (0, 0) and (1, 1). Equal flags select
    // the first, different flags the second.
    expect(distance(arc(point(1, 0), point(0, 1), 1, 1, isLargeArc, isSweep).center(), center)).toBeLessThan(1e-12)
  })

  test('half an ellipse far from the origin has its centre on the chord', () => {
    const ellipse = new GeoEllipse(5e8, -5e8, 10000, 5000, 0.3)
    // The chord is a diameter here, where a root is most sensitive: an error of 6e-8 in half the
    // chord could shift a centre by about √(2 · 10000 · 6e-8), or 0.035.
    const half = arc(ellipsePoint(ellipse, 1), ellipsePoint(ellipse, 1 + Math.PI), 10000, 5000, false, false, 0.3)
    expect(distance(half.center(), ellipse.center())).toBeLessThan(1e-6)
  })

  test('membership, by the path and by the ends', () => {
    const quarter = arc(point(1, 0), point(0, 1), 1, 1)
    const at = (r: number, degrees: number) => ellipsePoint({ cx: 0, cy: 0, rx: r, ry: r }, (degrees * Math.PI) / 180)
    const points = [at(1.003, 45), at(1.01, 45), at(1, -0.005), at(1, -0.02)]
    // The equation is off by 0.006 at radius 1.003 and by 0.02 at 1.01, with 0.01 allowed. The
    // last two points probe the angular tolerance just before the start.
    expect(points.map((p) => quarter.isPointInEllipseArc(p))).toEqual([true, false, true, false])
    // Counter-clockwise from 350° to 10° passes 0°, clockwise goes the long way round without it.
    // Only `isSweep` is read from the arcs.
    const range = [350, 10, 0].map((d) => (d * Math.PI) / 180) as [number, number, number]
    expect([upper.isAngleInRange(...range), lower.isAngleInRange(...range)]).toEqual([true, false])
  })

  test('boxes reach the extreme points on the arc only', () => {
    expect(upper.getBbox()).toMatchObject({ minY: 0, maxY: 1 })
    expect(lower.getBbox()).toMatchObject({ minY: -1, maxY: 0 })
    // Both ends have x = 1; the box reaches 0 because the arc passes the leftmost point of its
    // circle.
    expect(arc(point(1, 1), point(1, -1), 1, 1).getBbox().minX).toBeCloseTo(0, 12)
  })

  test('directions, probes and points', () => {
    // Both directions point into the arc, so the one at the end is opposite to the direction of
    // travel.
    expect(upper.getEndPointsTanget()).toEqual({ startTanget: expect.closeTo(90, 9), endTanget: expect.closeTo(90, 9) })
    expect(lower.getEndPointsTanget()).toEqual({
      startTanget: expect.closeTo(270, 9),
      endTanget: expect.closeTo(270, 9),
    })
    expect(lower.getCurvatureByPos('start').nextPoint.y).toBeCloseTo(-Math.sin(2e-3), 9)
    expect(arc(point(0, 0), point(0, 0), 1, 1).getTessellationPoints()).toEqual([point(0, 0)])
    // The number is for a full turn: a quarter takes 9 of the 36 steps, hence 10 points.
    expect(arc(point(1, 0), point(0, 1), 1, 1).getTessellationPoints(36)).toHaveLength(10)
  })

  test('areas follow the eccentric angle', () => {
    expect([upper.getArea(), lower.getArea()]).toEqual([expect.closeTo(Math.PI / 2, 9), expect.closeTo(Math.PI / 2, 9)])
    // The end has eccentric angle 45°, though seen from the centre it lies at about 26.6°. The
    // area is (2 · 1 / 2) · (π/4 - sin(π/4)).
    const eighth = arc(point(2, 0), point(Math.SQRT2, Math.SQRT1_2), 2, 1)
    expect(eighth.getArea()).toBeCloseTo(Math.PI / 4 - Math.SQRT1_2, 9)
  })

  test('offsets move the ends along their rays', () => {
    const quarter = arc(point(2, 0), point(0, 2), 2, 2)
    const outer = quarter.getOffsetCurves(1)
    expectPoints([outer.start, outer.end, outer.center()], [point(3, 0), point(0, 3), point(0, 0)])
    // Semi-axes of zero leave nothing, so the same object comes back, not a copy.
    expect(quarter.getOffsetCurves(-2)).toBe(quarter)
  })

  test('the nearest point may be a second foot, else it is an end', () => {
    const top = arc(point(8, 3), point(-8, 3), 10, 5)
    // The nearest point of the whole ellipse, (0, -5), is not on the arc. The opposite foot (0, 5)
    // at distance 6 still beats the ends at about 8.9.
    expect(distance(top.getNearest(point(0, -1)).snapPos, point(0, 5))).toBeLessThan(1e-9)
    // The foot (0, 1) is 4 away, the ends only √10. They tie, and the start wins.
    expect(upper.getNearest(point(0, -3)).snapPos).toEqual(point(1, 0))
  })

  test('a scan line is listed with the points before and after the crossing', () => {
    const line = { x1: 0, y1: -5, x2: 0, y2: 5, start: point(0, -5) }
    const { points, nextPoints } = upper.getHatchXLineIntersect(line)
    expectPoints(points, [point(0, 1), point(0, 1)])
    // The single crossing is listed twice, first with a neighbour towards the start, then with one
    // towards the end.
    expect(nextPoints.map((p) => Math.sign(p!.x))).toEqual([1, -1])
  })

  test('trimming and extending', () => {
    const top = point(0, 1)
    const pair = upper.getTrimTwoPoints(point(0.7, 0.7), [top])
    const [rest] = upper.getTrimResult(pair)
    expect(rest.attrs).toMatchObject({ start: top, end: point(-1, 0), isSweep: false })
    // The second pick lies a rounding error behind the start.
    for (const pick of [point(0.9, 0.4), point(1, -1e-12)])
      expect(upper.get2PathPt(pick, [point(0, -1), point(0.6, -0.8)])).toEqual([point(0.6, -0.8), point(-1, 0)])
    expect(upper.get2PathPt(point(-0.9, 0.4), [])).toBeUndefined()
  })
})

describe.each([
  { shift: 0, tol: 1e-6 },
  { shift: 5e8, tol: 2e-6 },
])('random ellipses near $shift', ({ shift, tol }) => {
  // Both tests below draw from this one sequence, so an added draw in the first also changes the
  // cases of the second.
  const random = randoms(shift + 3)
  const near = () => point(shift + random(-900, 900), shift + random(-900, 900))
  const ellipse = () => {
    const { x, y } = near()
    return new GeoEllipse(x, y, random(100, 1500), random(100, 1500), random(0, 7))
  }
  const part = () => {
    const whole = ellipse()
    const [from, sweep, isSweep] = [random(0, 6), random(0.2, 6), random() < 0.5]
    // Clockwise means a falling eccentric angle, hence the negated sweep.
    const ends = [from, from + (isSweep ? -sweep : sweep)].map((u) => ellipsePoint(whole, u))
    return arc(ends[0], ends[1], whole.rx, whole.ry, sweep > Math.PI, isSweep, whole.angle)
  }

  test('cross other curves in points of both, alike from either side', () => {
    let found = 0
    for (let i = 0; i < 300; i++) {
      const [a, b] = [part(), i % 2 ? part() : ellipse()]
      const points = a.intersectWith(b)
      found += points.length
      expect(b.intersectWith(a)).toHaveLength(points.length)
      for (const p of points) expect(a.isPtOn(p, { tol }) && b.isPtOn(p, { tol })).toBe(true)
      const [p1, p2, circle] = [near(), near(), { ...near(), radius: random(100, 900) }]
      const line = { x1: p1.x, y1: p1.y, x2: p2.x, y2: p2.y }
      for (const p of a.lineIntersection(line)) expect(a.isPtOn(p, { tol })).toBe(true)
      for (const p of a.circleIntersection({ cx: circle.x, cy: circle.y, radius: circle.radius })) {
        expect(a.isPtOn(p, { tol })).toBe(true)
        expect(Math.abs(distance(p, circle) - circle.radius)).toBeLessThan(tol)
      }
    }
    // The loops above assert nothing for an empty list, so this makes sure that enough crossings
    // were really tested.
    expect(found).toBeGreaterThan(100)
  })

  test('have perpendicular feet and tangents that lie on them, none nearer than the nearest', () => {
    for (let i = 0; i < 300; i++) {
      const [curve, p] = [ellipse(), near()]
      const { snapPos, minDist } = curve.getNearest(p)
      expect(curve.isPtOn(snapPos, { tol })).toBe(true)
      const feet = curve.getPerpendicularPoints(p)
      // A point has four perpendicular feet near the centre, inside the evolute, and two outside
      // it; three occur only on the evolute itself.
      expect([2, 4]).toContain(feet.length)
      expect(Math.min(...feet.map((foot) => distance(foot, p)))).toBeCloseTo(minDist, 5)
      expect(curve.getTangentPoints(p)).toHaveLength(curve.isPointInEllipse(p) ? 0 : 2)
    }
  })
})

test('the same ellipse may be written with its axes exchanged', () => {
  const ellipse = new GeoEllipse(1, 2, 5, 3, 0.4)
  // Exchanging the semi-axes and turning by a quarter describes the same set of points.
  expect(sameEllipse(ellipse, new GeoEllipse(1, 2, 3, 5, 0.4 - Math.PI / 2))).toBe(true)
  expect(sameEllipse(ellipse, new GeoEllipse(1, 2, 5, 3, 0.5))).toBe(false)
})
