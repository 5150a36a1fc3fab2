/*
 * Tests crossings on randomly drawn curves through properties that hold whatever the draw: a
 * crossing lies on both curves, swapping the curves gives the same points, and a transform carries
 * crossings along. Offsets are checked in the same way, by going out and back. The makers turn a
 * random source and an origin into a curve, and the whole suite runs both near zero and far out,
 * where rounding is coarser.
 */
import { describe, expect, test } from 'vitest'
import { type Random, randoms } from '#testing/randoms.ts'
import { GeoArc } from './arc/arc.ts'
import { GeoCircle } from './arc/circle.ts'
import type { GeoCurve } from './curve/curve.ts'
import { GeoEllipseArc } from './ellipse/ellipseArc.ts'
import { GeoLine } from './line/line.ts'
import { Matrix } from './base/matrix.ts'
import { GeoRay } from './line/ray.ts'
import { GeoSpline } from './spline/spline.ts'
import type { Point } from './base/types.ts'
import { add, distance, polar, samePoint, transform } from './base/vec.ts'
import { GeoXLine } from './line/xline.ts'

/**
 * The offset test runs through these kinds, so one added here needs `getOffsetCurves` and
 * `getOffsetPlusOrMinus`. The functions may use `near`, declared further down, because they are
 * called only inside tests.
 */
const makers: Record<string, (r: Random, o: Point) => GeoCurve> = {
  line: (r, o) => new GeoLine(near(r, o), near(r, o)),
  // Radius 1 about the zero point gives the unit length a direction needs. Angles up to 7 reach
  // past a full turn of about 6.283, so no direction is left out.
  ray: (r, o) => new GeoRay(near(r, o), polar({ x: 0, y: 0 }, 1, r(0, 7))),
  xline: (r, o) => new GeoXLine(near(r, o), polar({ x: 0, y: 0 }, 1, r(0, 7))),
  circle: (r, o) => {
    const { x, y } = near(r, o)
    return new GeoCircle(x, y, r(10, 1000))
  },
  arc: (r, o) => GeoArc.toGeo(GeoArc.getArcByThreePoint(near(r, o), near(r, o), near(r, o))),
}

const bent: Record<string, (r: Random, o: Point) => GeoCurve> = {
  // Two ends differ by at most 2000 on each axis, so they are at most about 2828 apart. Half of
  // that is 1414, so radii from 1500 up can always span them.
  ellipseArc: (r, o) =>
    new GeoEllipseArc(near(r, o), near(r, o), r(1500, 3000), r(1500, 3000), r() < 0.5, r() < 0.5, r()),
  spline: (r, o) => new GeoSpline('fitPoint', [near(r, o), near(r, o), near(r, o), near(r, o)]),
}

const near = (r: Random, o: Point): Point => add(o, { x: r(-1000, 1000), y: r(-1000, 1000) })
const kinds = Object.keys(makers)
const all = { ...makers, ...bent }
/** A construction line finds no splines, so both can't agree. */
const pairs = Object.keys(all)
  .flatMap((a) => Object.keys(all).map((b) => ({ a, b })))
  .filter(({ a, b }) => !(a === 'xline' && b === 'spline') && !(a === 'spline' && b === 'xline'))

/** How far a point is from a curve. */
const away = (curve: GeoCurve, p: Point) => curve.getNearest(p).minDist

// Near 5e8 neighbouring doubles are about 6e-8 apart, so the distant run is allowed twice the
// error.
describe.each([
  { where: 'at the origin', origin: { x: 0, y: 0 }, tol: 1e-6 },
  { where: '500 km away', origin: { x: 4.9e8, y: -5.1e8 }, tol: 2e-6 },
])('crossings $where', ({ origin, tol }) => {
  test.each(pairs)('$a and $b', ({ a, b }) => {
    const r = randoms(7 + pairs.findIndex((pair) => pair.a === a && pair.b === b))
    // The checks in the loop pass idly when curves don't meet; this count proves that enough
    // crossings were tested.
    let found = 0
    for (let i = 0; i < 400; i++) {
      const first = all[a](r, origin)
      const second = all[b](r, origin)
      const points = first.intersectWith(second)
      found += points.length
      for (const p of points) {
        expect(away(first, p)).toBeLessThan(tol)
        expect(away(second, p)).toBeLessThan(tol)
      }
      // The two lists may differ in order, so each point is looked up in the whole other list.
      const back = second.intersectWith(first)
      expect(back.length).toBe(points.length)
      expect(points.every((p) => back.some((q) => samePoint(p, q, 1e-3)))).toBe(true)
    }
    expect(found).toBeGreaterThan(20)
  })

  test('curves that go over into each other without a corner meet once, at their common end', () => {
    const r = randoms(3)
    for (let i = 0; i < 2000; i++) {
      const arc = makers.arc(r, origin) as GeoArc
      // Half a turn from the tangent leads backwards out of the arc, so the line continues it
      // without a corner.
      const back = arc.getTangentAngleAtPoint(arc.start) + Math.PI
      const line = new GeoLine(arc.start, polar(arc.start, r(1, 1000), back))
      const { x, y } = polar(arc.start, r(1, 1000), arc.getTangentAngleAtPoint(arc.start) - Math.PI / 2)
      const next = GeoArc.toGeo(GeoArc.getArcBySED(arc.start, { x, y }, line.end))
      for (const other of [line, next]) {
        for (const points of [arc.intersectWith(other), other.intersectWith(arc)]) {
          // The curves may cross again elsewhere; only hits at the shared end count, and there
          // must be neither none nor two.
          const atEnd = points.filter((p) => distance(p, arc.start) < 1e-3)
          expect(atEnd, `${i} ${other === line}`).toHaveLength(1)
        }
      }
    }
  })

  test('a transformed curve has transformed crossings', () => {
    const r = randoms(11)
    const movers: Record<string, (curve: any, m: Matrix) => GeoCurve> = {
      line: (curve, m) => GeoLine.toGeo(GeoLine.transformBy(curve, m, true)),
      circle: (curve, m) => {
        const { cx, cy, radius } = GeoCircle.transformBy(curve, m, true)
        return new GeoCircle(cx, cy, radius)
      },
      arc: (curve, m) => GeoArc.toGeo(GeoArc.transformBy(curve, m, true)),
    }
    for (let i = 0; i < 600; i++) {
      const [a, b] = [0, 1].map(() => Object.keys(movers)[Math.floor(r(0, 3))])
      const first = makers[a](r, { x: 0, y: 0 })
      const second = makers[b](r, { x: 0, y: 0 })
      const scale = r(0.5, 2)
      // Both factors have the same size, so circles stay round; a negative second one mirrors the
      // curves.
      const m = Matrix.fromScaleRotationTranslation(scale, r() < 0.5 ? scale : -scale, r(0, 360), origin.x, origin.y)
      // Worked out before the curves are handed to the movers.
      const expected = first.intersectWith(second).map((p) => transform(p, m))
      const got = movers[a](first, m).intersectWith(movers[b](second, m))
      expect(got).toHaveLength(expected.length)
      // Where curves nearly touch, rounding moves a crossing far along both of them.
      for (const p of expected) expect(got.some((q) => distance(p, q) < 0.01)).toBe(true)
    }
  })

  test('an offset back gives the curve again', () => {
    const r = randoms(5)
    for (const kind of kinds) {
      for (let i = 0; i < 100; i++) {
        const curve = makers[kind](r, origin) as GeoLine | GeoArc | GeoCircle | GeoRay | GeoXLine
        // Circles have a radius of at least 10, so an inward offset of 9 still leaves 1.
        const d = r(-9, 9)
        const moved = curve.getOffsetCurves(d)
        expect(moved === curve).toBe(false)
        // The nearest point lies on the curve itself, so its distance to the offset curve must be
        // the size of `d`.
        const probe = curve.getNearest(near(r, origin)).snapPos
        expect(Math.abs(away(moved, probe) - Math.abs(d))).toBeLessThan(tol)
        expect(away(moved.getOffsetCurves(-d), probe)).toBeLessThan(tol)
        // The point on the offset curve nearest to the probe lies on the side to which `d` led, so
        // the answer must match its sign.
        expect(curve.getOffsetPlusOrMinus(moved.getNearest(probe).snapPos)).toBe(d > 0)
      }
    }
  })
})
