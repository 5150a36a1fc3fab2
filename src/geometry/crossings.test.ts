import { describe, expect, test } from 'vitest'
import { GeoArc } from './arc.ts'
import { GeoCircle } from './circle.ts'
import type { GeoCurve } from './curve.ts'
import { GeoLine } from './line.ts'
import { Matrix } from './matrix.ts'
import { GeoRay } from './ray.ts'
import type { Point } from './types.ts'
import { add, distance, polar, samePoint, transform } from './vec.ts'
import { GeoXLine } from './xline.ts'

type Random = (low?: number, high?: number) => number

function randoms(seed: number): Random {
  return (low = 0, high = 1) => {
    seed = (seed * 16807) % 2147483647
    return low + (seed / 2147483647) * (high - low)
  }
}

const makers: Record<string, (r: Random, o: Point) => GeoCurve> = {
  line: (r, o) => new GeoLine(near(r, o), near(r, o)),
  ray: (r, o) => new GeoRay(near(r, o), polar({ x: 0, y: 0 }, 1, r(0, 7))),
  xline: (r, o) => new GeoXLine(near(r, o), polar({ x: 0, y: 0 }, 1, r(0, 7))),
  circle: (r, o) => {
    const { x, y } = near(r, o)
    return new GeoCircle(x, y, r(10, 1000))
  },
  arc: (r, o) => GeoArc.toGeo(GeoArc.getArcByThreePoint(near(r, o), near(r, o), near(r, o))),
}

const near = (r: Random, o: Point): Point => add(o, { x: r(-1000, 1000), y: r(-1000, 1000) })
const kinds = Object.keys(makers)
const pairs = kinds.flatMap((a) => kinds.map((b) => ({ a, b })))

/** How far a point is from a curve. */
const away = (curve: GeoCurve, p: Point) => curve.getNearest(p).minDist

describe.each([
  { where: 'at the origin', origin: { x: 0, y: 0 }, tol: 1e-6 },
  { where: '500 km away', origin: { x: 4.9e8, y: -5.1e8 }, tol: 2e-6 },
])('crossings $where', ({ origin, tol }) => {
  test.each(pairs)('$a and $b', ({ a, b }) => {
    const r = randoms(7 + kinds.indexOf(a) * 10 + kinds.indexOf(b))
    let found = 0
    for (let i = 0; i < 400; i++) {
      const first = makers[a](r, origin)
      const second = makers[b](r, origin)
      const points = first.intersectWith(second)
      found += points.length
      for (const p of points) {
        expect(away(first, p)).toBeLessThan(tol)
        expect(away(second, p)).toBeLessThan(tol)
      }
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
      const back = arc.getTangentAngleAtPoint(arc.start) + Math.PI
      const line = new GeoLine(arc.start, polar(arc.start, r(1, 1000), back))
      const { x, y } = polar(arc.start, r(1, 1000), arc.getTangentAngleAtPoint(arc.start) - Math.PI / 2)
      const next = GeoArc.toGeo(GeoArc.getArcBySED(arc.start, { x, y }, line.end))
      for (const other of [line, next]) {
        for (const points of [arc.intersectWith(other), other.intersectWith(arc)]) {
          const atEnd = points.filter((p) => distance(p, arc.start) < 1e-3)
          expect(atEnd, `${i} ${other === line}`).toHaveLength(1)
        }
      }
    }
  })
})
