/*
 * Checks splines from construction through records, intersections, offsets and trimming to the
 * editing of their points. Most expectations can be worked out by hand, because `straight` maps
 * the parameter u to x = 10u and so ties places to parameters. The fixtures at the top are shared
 * by the groups and must stay unchanged, which is why tests that alter a record or list work on
 * copies or check the original afterwards. Curves are compared by sampling both at the same steps.
 */
import { describe, expect, test } from 'vitest'
import { GeoCircle } from '../arc/circle.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { GeoLine } from '../line/line.ts'
import { Matrix } from '../base/matrix.ts'
import { GeoSpline } from './spline.ts'
import { cleanSplineAttrs, type SplineRecord } from './splineFit.ts'
import type { Point } from '../base/types.ts'
import { distance, transform } from '../base/vec.ts'

const point = (x: number, y: number): Point => ({ x, y })
/**
 * Knots for degree 3: each end stands four times, which makes the curve start and end at its outer
 * control points. `ends(0, 2, 1)` gives nine knots, enough for five control points, so each inner
 * knot calls for one more point.
 */
const ends = (from: number, to: number, ...inner: number[]) => [from, from, from, from, ...inner, to, to, to, to]

const wave = [point(0, 0), point(10, 8), point(20, -8), point(30, 0)]
const fitted = new GeoSpline('fitPoint', wave)
/** The straight line from (0, 0) to (10, 0) over the parameters 0 to 1. */
const straight = new GeoSpline(
  'controlPoint',
  [0, 1, 2, 3].map((i) => point((10 * i) / 3, 0)),
  3,
  ends(0, 1),
)
/**
 * Closed and without knots of its own; the trimming tests refer to its parameters 4 and 6 and to a
 * pick at 3.5.
 */
const ring = new GeoSpline('controlPoint', [point(0, 0), point(10, 0), point(10, 10), point(0, 10)], 3, [], [], true)

/**
 * Hands over the stored control points beside the tessellation points, so that a record holding
 * both lists is rebuilt from both.
 */
const geoOf = (r: SplineRecord) =>
  new GeoSpline(
    r.type,
    GeoSpline.getTessellationPointsFromAttrs(r),
    r.degree,
    r.knots,
    r.weights,
    r.closed,
    r.knotParameterization as any,
    undefined,
    r.controlPoints,
  )
/**
 * Steps evenly in the parameter, not in length, and includes both ends: the default gives 21
 * points, with the last at index 20.
 */
const along = (spline: GeoSpline, count = 20) => {
  const { start, end } = spline.nurbsCurve
  return Array.from({ length: count + 1 }, (_, i) =>
    spline.nurbsCurve.pointAt(start + (i * (end - start)) / count),
  ).map(([x, y]) => point(x, y))
}

describe('the curve', () => {
  test('passes through fit points and is drawn, measured and snapped to alike', () => {
    for (const p of wave) expect(fitted.isPtOn(p)).toBe(true)
    const drawn = fitted.getLines().reduce((sum, line) => sum + line.getLength(), 0)
    expect(Math.abs(drawn - fitted.getLength())).toBeLessThan(0.1)
    expect(fitted.getNearest(point(10, 9)).minDist).toBeLessThan(1)
    expect(fitted.getBbox()).toMatchObject({ minX: 0, maxX: 30 })
    // The box has to follow the curve, which rises above its highest fit point at y = 8, and not
    // merely the points.
    expect(fitted.getBbox().maxY).toBeGreaterThan(8)
  })

  // Three points with the middle weight √½ make an exact quarter of the unit circle, so every
  // sample lies at distance 1 from the origin. With only two weights for three points the weights
  // are ignored: the middle is then (1 + 2·1 + 0) / 4 = 0.75 in both coordinates, about 1.06 from
  // the origin.
  test('weights of open splines count when each point has one', () => {
    const points = [point(1, 0), point(1, 1), point(0, 1)]
    const quarter = new GeoSpline('controlPoint', points, 2, [0, 0, 0, 1, 1, 1], [1, Math.SQRT1_2, 1])
    for (const p of [...along(quarter), ...quarter.getSamplePoints()])
      expect(distance(p, point(0, 0))).toBeCloseTo(1, 12)
    const plain = new GeoSpline('controlPoint', points, 2, [0, 0, 0, 1, 1, 1], [1, Math.SQRT1_2])
    expect(distance(along(plain, 2)[1], point(0.75, 0.75))).toBeLessThan(1e-12)
  })

  test.each([
    { of: 'nothing', points: [], same: true },
    { of: 'two points', points: wave.slice(0, 2), same: true },
    { of: '101 close points', points: Array.from({ length: 101 }, (_, i) => point(0.3 * i, 0)), same: true },
    { of: '100 close points', points: Array.from({ length: 100 }, (_, i) => point(0.3 * i, 0)), same: false },
  ])('$of are drawn as they are: $same', ({ points, same }) => {
    const drawn = new GeoSpline('fitPoint', points).getSamplePoints()
    // `toBe` asks for the same array, not an equal one, so these cases must return the input
    // untouched. The last two cases pin the limit between 100 and 101 points.
    if (same) expect(drawn).toBe(points)
    else expect(drawn.length).toBeGreaterThan(points.length)
  })
})

describe('records', () => {
  // A function, so that each use gets a fresh record, as cleaning changes the record it is given.
  // Its nine knots fit five control points of degree 3 (5 + 3 + 1).
  const custom = (): SplineRecord => ({
    type: 'fitPoint',
    knotParameterization: 'CustomParameterization',
    fitPoints: [...wave],
    controlPoints: [point(0, 0), point(4, 9), point(12, 9), point(20, -5), point(30, 0)],
    knots: ends(0, 2, 1),
    degree: 3,
  })
  test.each([
    { of: 'fit points', record: { type: 'fitPoint', fitPoints: wave } },
    { of: 'control points', record: { type: 'controlPoint', controlPoints: wave } },
    { of: 'both lists', record: custom() },
  ])('a spline of $of moves with its record', ({ record }) => {
    const tf = Matrix.identity().rotate(1).translate(5, 6).scale(2)
    // Sampled before the record is moved: transforming points of the curve must give the same as
    // building the curve from the transformed record.
    const before = along(geoOf(record)).map((p) => transform(p, tf))
    const moved = GeoSpline.transformBy(record, tf, true)
    along(geoOf(moved)).forEach((p, i) => {
      expect(distance(p, before[i])).toBeLessThan(1e-9)
    })
    // Mirrors in place about the x axis, so only the sign of y changes.
    GeoSpline.mirror(moved, point(0, 0), point(1, 0))
    expect(along(geoOf(moved))[20].y).toBeCloseTo(-before[20].y, 9)
    // Two of the records hold `wave` itself, so a transform that wrote into the given points would
    // show here and spoil later tests.
    expect(wave[1]).toEqual(point(10, 8))
  })

  test('lose knots that do not fit their points', () => {
    const clean = (record: SplineRecord) => {
      cleanSplineAttrs(record)
      return [record.knots!.length, record.knotParameterization]
    }
    expect(clean(custom())).toEqual([9, 'CustomParameterization'])
    // `ends(0, 1)` has eight knots where five control points need nine, so all of them are
    // dropped.
    expect(clean({ ...custom(), type: 'controlPoint', knots: ends(0, 1) })[0]).toBe(0)
    // Without control points the custom knots have nothing to belong to, and the parameterization
    // falls back to one that is computed from the fit points.
    expect(clean({ ...custom(), controlPoints: undefined })).toEqual([0, 'Chord'])
  })

  test('are equal forwards and backwards, whatever the knots', () => {
    const record = { type: 'fitPoint', fitPoints: wave, knots: [] }
    expect(GeoSpline.equal(record, { ...record, fitPoints: [...wave].reverse(), knots: [1] })).toBe(true)
    // The same points under another type describe another curve.
    expect(GeoSpline.equal(record, { type: 'controlPoint', controlPoints: wave })).toBe(false)
  })

  // One differing point of ten passes and two of ten do not, while two of eleven pass, which
  // agrees with a tenth rounded up: 1.1 becomes 2.
  test('curves overlap when at most a tenth of their points differ', () => {
    const curve = (count: number, ...others: number[]) => ({
      degree: 1,
      knots: [],
      controlPoints: Array.from({ length: count }, (_, i) => [others.includes(i) ? -5 : i + 1e-4, i]),
    })
    expect([
      GeoSpline.ifOverlaps(curve(10), curve(10, 3)),
      GeoSpline.ifOverlaps(curve(10), curve(10, 3, 4)),
      GeoSpline.ifOverlaps(curve(11), curve(11, 3, 4)),
    ]).toEqual([true, false, true])
  })

  test('reversing turns the points and mirrors the inner knots', () => {
    const points = Array.from({ length: 6 }, (_, i) => point(i, i * i))
    const spline = new GeoSpline('controlPoint', points, 3, ends(0, 5, 1, 2))
    const reversed = spline.reverse()
    // Over 0 to 5 the inner knots 1 and 2 turn into 5 - 2 = 3 and 5 - 1 = 4.
    expect(reversed.knots).toEqual(ends(0, 5, 3, 4))
    // The samples of the reversed curve are turned round again, so that equal indices stand for
    // the same place.
    const back = along(new GeoSpline('controlPoint', reversed.controlPoints, 3, reversed.knots)).reverse()
    along(spline).forEach((p, i) => {
      expect(distance(p, back[i])).toBeLessThan(1e-12)
    })
    // A fitted spline gives its fit points in the field `controlPoints`, with no knots.
    expect(fitted.reverse()).toEqual({ controlPoints: [...wave].reverse(), knots: [], degree: 3 })
  })
})

describe('meeting other curves', () => {
  test.each([
    { of: 'a segment', other: new GeoLine(point(5, -1), point(5, 1)), x: [5] },
    { of: 'a segment that ends on it', other: new GeoLine(point(5, 0), point(5, 1)), x: [5] },
    { of: 'a segment that ends before it', other: new GeoLine(point(5, 0.1), point(5, 1)), x: [] },
    { of: 'a circle', other: new GeoCircle(5, 0, 2), x: [3, 7] },
    { of: 'a circle that touches', other: new GeoCircle(5, 2, 2), x: [5] },
    { of: 'half an ellipse', other: new GeoEllipseArc(point(5, 1), point(5, -1), 2, 1, false, false), x: [3] },
    { of: 'another spline', other: new GeoSpline('fitPoint', [point(2, -2), point(4, 2), point(6, -2)]), x: [3, 5] },
  ])('$of', ({ other, x }) => {
    const points = straight.intersectWith(other) as (Point & { u: number })[]
    expect(points).toHaveLength(x.length)
    for (const [i, p] of points.entries()) {
      expect(Math.abs(p.y)).toBeLessThan(1e-6)
      // The control points of `straight` are evenly spaced, so u is exactly a tenth of x.
      expect(p.u).toBeCloseTo(p.x / 10, 6)
      if (other.geoType !== 11) expect(p.x).toBeCloseTo(x[i], 5)
    }
    // Asking from the other side must find as many points, whichever curve's method is called.
    expect(other.intersectWith(straight)).toHaveLength(x.length)
  })

  test('a polyline, the curve itself and a scan line', () => {
    expect(straight.isintersectWithPolyline([point(1, 5), point(2, 1), point(3, 5)])).toBe(false)
    expect(straight.isintersectWithPolyline([point(1, 5), point(2, -1), point(3, 5)])).toBe(true)
    // The control points are symmetric about x = 5, so the loop crosses itself there, at two
    // parameters that add up to 1.
    const loop = new GeoSpline('controlPoint', [point(0, 0), point(30, 20), point(-20, 20), point(10, 0)])
    const [first, second] = loop.getSplineSelfIntersection()
    expect([first.x, first.u + second.u]).toEqual([expect.closeTo(5, 9), expect.closeTo(1, 9)])
    const { points, nextPoints } = straight.getHatchXLineIntersect(new GeoLine(point(5, -1), point(5, 1)))
    // The line crosses once, yet two points are expected, one for each side: their next points lie
    // to the left and to the right of x = 5.
    expect(points).toHaveLength(2)
    expect(nextPoints.map((p) => Math.sign(p!.x - 5))).toEqual([-1, 1])
  })
})

describe('sides, offsets and distances', () => {
  test('left of the direction is the positive side', () => {
    // The last point lies beyond the end at x = 10 and still gets a side, as if the line went on.
    expect([point(5, 1), point(5, -1), point(12, 1)].map((p) => straight.getOffsetPlusOrMinus(p))).toEqual([
      true,
      false,
      true,
    ])
    // The point only chooses the side. The distance is the first argument, so the offset lies at y
    // = -2 and not at -1.
    const offset = straight.getOffsetCurves(2, point(5, -1))
    for (const p of along(offset)) expect(p.y).toBeCloseTo(-2, 9)
  })

  test('equal distances leave out the start and an end that is reached', () => {
    expect(straight.getEqualDistancePoints(2.5).map((p) => p.x)).toEqual([2.5, 5, 7.5].map((x) => expect.closeTo(x, 9)))
    // A step longer than the curve fits nowhere, so the list is empty.
    expect(straight.getEqualDistancePoints(11)).toEqual([])
    expect(straight.mid().x).toBeCloseTo(5, 9)
  })

  test('end directions', () => {
    const { startPoint, nextPoint } = straight.getCurvatureByPos('end')
    // Both points lie inside the curve, 0.1 and 0.2 before its end at x = 10, so going from
    // `nextPoint` to `startPoint` leads towards the end.
    expect([startPoint.x, nextPoint.x]).toEqual([expect.closeTo(9.9, 9), expect.closeTo(9.8, 9)])
  })
})

describe('trimming', () => {
  // A point on `straight` whose place and parameter agree.
  const at = (u: number) => ({ x: 10 * u, y: 0, u })
  const params = (points: { u: number }[]) => points.map(({ u }) => u)
  // The first and last knot are the range of parameters that a remaining piece covers.
  const spanOf = ({ attrs }: { attrs: any }) => [attrs.knots[0], attrs.knots.at(-1)]

  test('the piece around the pick', () => {
    expect(params(straight.getTrimTwoPoints(at(0.7), [at(0.5)]))).toEqual([0.5, 1])
    // The cut at 0.1 carries a `sourceId` and does not bound the piece, which therefore begins at
    // the start of the curve.
    expect(params(straight.getTrimTwoPoints(at(0.2), [at(0.5), { ...at(0.1), sourceId: '2' }]))).toEqual([0, 0.5])
    expect(params(straight.getTrimTwoPoints(at(0.2), [], true))).toEqual([0, 1])
    // Without cuts there is nothing to trim to, unless the flag in the call before asks for the
    // whole curve.
    expect(straight.getTrimTwoPoints(at(0.2), [])).toEqual([])
    // All of these share one place, so the parameters alone must decide.
    const seam = [4, 6].map((u) => ({ ...point(0, 0), u }))
    // The pick at 3.5 lies outside 4 to 6, so the piece runs from 6 across the seam to 4; the
    // order of the pair tells it from the piece between them. A single cut gives the whole round,
    // from 4 back to 4.
    expect(params(ring.getTrimTwoPoints({ ...point(0, 0), u: 3.5 }, seam))).toEqual([6, 4])
    expect(params(ring.getTrimTwoPoints({ ...point(0, 0), u: 3.5 }, [seam[0]]))).toEqual([4, 4])
  })

  test('what remains of an open spline', () => {
    expect(straight.getTrimResult([[at(0.2), at(0.5)]]).map(spanOf)).toEqual([
      [0, 0.2],
      [0.5, 1],
    ])
    // The removed ranges come in falling order and touch both ends of the curve. Only the gap
    // between them remains, with no empty pieces at 0 or 1.
    expect(
      straight
        .getTrimResult([
          [at(0.7), at(1)],
          [at(0), at(0.5)],
        ])
        .map(spanOf),
    ).toEqual([[0.5, 0.7]])
  })

  test('a closed spline keeps one piece across its seam', () => {
    const cuts = [4, 6].map((u) => ({ ...point(0, 0), u }))
    const [rest, ...others] = ring.getTrimResult([cuts])
    expect(others).toEqual([])
    const { controlPoints, knots, degree } = rest.attrs as any
    const piece = new GeoSpline('controlPoint', controlPoints, degree, knots)
    // Removing 4 to 6 must leave exactly the rest of the length, in one piece although it passes
    // the seam.
    expect(piece.getLength()).toBeCloseTo(ring.getLength() - ring.nurbsCurve.length(4, 6), 9)
    for (const p of along(piece)) expect(ring.isPtOn(p)).toBe(true)
    // With a single cut the trimmed piece is the whole round, so nothing remains.
    expect(ring.getTrimResult([ring.getTrimTwoPoints(cuts[0], [cuts[0]])])).toEqual([])
  })

  test('splitting a fitted spline gives the parts before and after', () => {
    const [before, after] = fitted.splitFitPointSpline(point(10, 8))
    expect(distance(before!.controlPoints.at(-1)!, point(10, 8))).toBeLessThan(1e-9)
    expect(distance(after!.controlPoints[0], point(10, 8))).toBeLessThan(1e-9)
    // For a point off the curve, beyond its start, there is no part before it.
    expect(fitted.splitFitPointSpline(point(-5, 0))[0]).toBeUndefined()
  })
})

describe('editing stored control points by the points at the knots', () => {
  // The curve of `fitted` is stored again as control points and knots, so that edits must work on
  // these instead of fitting anew.
  const { knots, controlPoints } = fitted.nurbsCurve
  const spline = new GeoSpline(
    'fitPoint',
    controlPoints.map(([x, y]) => point(x, y)),
    3,
    knots,
    [],
    false,
    'CustomParameterization',
    undefined,
    controlPoints.map(([x, y]) => point(x, y)),
  )
  // Rebuilds a curve from edited control points and reads its points at the knots, which are what
  // the edits are meant to control.
  const fitOf = (points: Point[], k = knots) => new GeoSpline('controlPoint', points, 3, k).convertToFitPoint()
  const expectNear = (got: Point[], expected: Point[]) => {
    expect(got).toHaveLength(expected.length)
    for (const [i, p] of expected.entries()) expect(distance(got[i], p)).toBeLessThan(1e-9)
  }

  test('moving one leaves the others', () => {
    expectNear(spline.convertToFitPoint(), wave)
    expectNear(fitOf(spline.getNewControlPointsByMove(1, point(11, 12))), [wave[0], point(11, 12), wave[2], wave[3]])
    // Moving a point to where it already lies must change nothing, at an end of the curve too.
    expectNear(fitOf(spline.getNewControlPointsByMove(0, wave[0])), wave)
  })

  test('deleting one drops the last inner knot', () => {
    const result = spline.getNewControlPointsByDelPoint(1)
    // Three points remain, and the knots have three distinct values, 0, 1 and 2, one for each.
    expect(result.knots).toEqual(ends(0, 2, 1))
    expectNear(fitOf(result.controlPoints, result.knots), [wave[0], wave[2], wave[3]])
  })

  // Covers a point between two others and one after the last, which makes the curve longer.
  test.each([1, 3])('adding one after point %i', (index) => {
    const added = point(34, 5)
    const result = spline.getNewControlPointsByAddPoint(index, added)
    // `toSpliced` returns a new list, so `wave` stays as it is for the other case.
    expectNear(fitOf(result.controlPoints, result.knots), wave.toSpliced(index + 1, 0, added))
  })
})
