/*
 * Offsets four splines by 20 and checks that each gives a single spline of the same type, degree
 * and closedness, about 20 away from its source. All of them follow a circle of radius 100 about
 * the origin, so the distance from the origin tells the side.
 */
import { expect, test } from 'vitest'
import { GeoSpline } from './spline.ts'
import { getSplineOffsetResult } from './splineOffset.ts'
import type { Point } from '../base/types.ts'
import { distance, polar } from '../base/vec.ts'

const origin: Point = { x: 0, y: 0 }
/**
 * Dividing by the count leaves out the end of the turn: 12 points over a full turn stop at 330°,
 * so a closed curve never gets its start twice.
 */
const round = (points: number, turn: number) =>
  Array.from({ length: points }, (_, i) => polar(origin, 100, (turn * i) / points))

test.each([
  { of: 'an open curve', spline: new GeoSpline('fitPoint', round(12, Math.PI)) },
  { of: 'a closed curve', spline: new GeoSpline('fitPoint', round(12, 2 * Math.PI), 3, [], [], true) },
  { of: 'an open curve of control points', spline: new GeoSpline('controlPoint', round(5, Math.PI)) },
  {
    of: 'a curve of control points',
    spline: new GeoSpline('controlPoint', round(24, 2 * Math.PI), 3, [], [], true),
  },
])('the offset of $of runs beside it on the side of the pick', ({ spline }) => {
  for (const [pick, sign] of [
    [origin, -1],
    [{ x: 500, y: 500 }, 1],
  ] as const) {
    const [result, ...others] = getSplineOffsetResult(spline, 20, pick)
    expect(others).toEqual([])
    expect(result).toMatchObject({ type: spline.type, degree: 3, closed: spline.closed })
    const { start, end } = result.nurbsCurve
    for (const t of [0.05, 0.3, 0.5, 0.77, 0.95]) {
      const [x, y] = result.nurbsCurve.pointAt(start + (end - start) * t)
      const p = { x, y }
      // A fiftieth of the circle bulges 0.2 over its chord.
      expect(Math.abs(spline.getNearest(p).minDist - 20)).toBeLessThan(0.4)
      // Curves of control points run inside their circle, the closed one at about 98.9, hence 99
      // as the divide.
      expect(Math.sign(distance(p, origin) - 99)).toBe(sign)
    }
  }
})
