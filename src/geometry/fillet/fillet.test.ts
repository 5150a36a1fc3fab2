/*
 * Checks fillets and chamfers of lines, arcs, circles, endless lines and polylines against corners
 * that can be worked out by hand. Most cases pass two curves, a pick point on each and a radius,
 * then look at which curves were created, updated or destroyed. The picks matter as much as the
 * curves, since they decide which side of a crossing survives. Later groups compare the
 * step-by-step helpers with the same geometry and run random pairs both near the origin and far
 * from it, where coordinates are coarser.
 */
import { describe, expect, test } from 'vitest'
import { directionAngle } from '../base/angle.ts'
import { GeoArc } from '../arc/arc.ts'
import { GeoCircle } from '../arc/circle.ts'
import type { FilletResult, GeoCurve } from '../curve/curve.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoLine } from '../line/line.ts'
import { GeoPolyline } from '../polyline/polyline.ts'
import { GeoRay } from '../line/ray.ts'
import type { Point } from '../base/types.ts'
import { add, distance, polar, samePoint } from '../base/vec.ts'
import { GeoXLine } from '../line/xline.ts'
import { randoms } from '#testing/randoms.ts'
import { getProperCenter, saveArcStartOrEnd } from '../../forPlugins/geometry/choices.ts'
import { geoChamferResultToEntChamferResult } from './entities.ts'

const p = (x: number, y: number): Point => ({ x, y })
const line = (x1: number, y1: number, x2: number, y2: number) => new GeoLine(p(x1, y1), p(x2, y2))
const right = line(0, 0, 100, 0)
const up = line(0, 0, 0, 100)

/**
 * Updated curves are keyed by 1 for the curve the method was called on and 2 for its argument. A
 * curve that was left alone has no key, so an empty object means nothing was trimmed.
 */
const geos = (result: FilletResult) => ({
  created: result.createGeos.map(({ geo }) => geo),
  updated: Object.fromEntries(result.updateGeos.map(({ index, geo }) => [index, geo])) as Record<number, any>,
  destroyed: result.destroyGeos.map(({ index }) => index),
})

describe('two lines', () => {
  test('a fillet touches both and cuts them there', () => {
    const { created, updated, destroyed } = geos(right.getCurveChamferResult(up, p(50, 0), p(0, 50), 10))
    expect(created).toHaveLength(1)
    const arc = created[0] as GeoArc
    expect(arc.center()).toEqual(p(10, 10))
    expect([arc.start, arc.end]).toEqual([p(10, 0), p(0, 10)])
    // The point at 45 degrees, about (2.93, 2.93), is the one nearest the old corner. The long way
    // round has the same centre and ends but misses it, so this settles which of the two arcs was
    // made.
    expect(arc.isPointInArc(p(10 - Math.SQRT1_2 * 10, 10 - Math.SQRT1_2 * 10))).toBe(true)
    expect([updated[1].start, updated[1].end]).toEqual([p(10, 0), p(100, 0)])
    expect([updated[2].start, updated[2].end]).toEqual([p(0, 10), p(0, 100)])
    expect(destroyed).toEqual([])
  })

  test.each([
    { picks: [p(5, 0), p(0, 5)], center: p(10, 10) },
    { picks: [p(-5, 0), p(0, 5)], center: p(-10, 10) },
    { picks: [p(-5, 0), p(0, -5)], center: p(-10, -10) },
    { picks: [p(5, 0), p(0, -5)], center: p(10, -10) },
  ])('crossing lines keep the picked sides ($center.x, $center.y)', ({ picks, center }) => {
    const result = line(-100, 0, 100, 0).getCurveChamferResult(line(0, 100, 0, -100), picks[0], picks[1], 10)
    const { created, updated } = geos(result)
    expect((created[0] as GeoArc).center()).toEqual(center)
    // With the centre at x = 10 the kept half must contain x = 50 and must have lost x = -10; a
    // negative centre mirrors both probes.
    expect(updated[1].isPtOn(p(center.x * 5, 0)) && !updated[1].isPtOn(p(-center.x, 0))).toBe(true)
    expect(updated[2].isPtOn(p(0, center.y * 5)) && !updated[2].isPtOn(p(0, -center.y))).toBe(true)
  })

  test('radius 0 extends them to a sharp corner', () => {
    // Neither line reaches the origin: one begins at x = 20, the other stops at y = 30. The second
    // runs towards the corner, so its end moves and its direction stays the same.
    const { created, updated } = geos(
      line(20, 0, 100, 0).getCurveChamferResult(line(0, 100, 0, 30), p(50, 0), p(0, 50), 0),
    )
    expect(created).toEqual([])
    expect([updated[1].start, updated[1].end]).toEqual([p(0, 0), p(100, 0)])
    expect([updated[2].start, updated[2].end]).toEqual([p(0, 100), p(0, 0)])
  })

  // By angle, the second distance follows from the first: the lines are perpendicular, so 20 *
  // tan(45°) gives 20. The tangent is subject to rounding, hence the tolerance on that end of the
  // chamfer.
  test.each([
    { method: 'distance', firstChamferDistance: 20, secondChamferDistance: 30, second: 30 },
    { method: 'angle', firstChamferAngleDistance: 20, firstChamferAngle: Math.PI / 4, second: 20 },
  ] as const)('a chamfer by $method', ({ second, ...options }) => {
    const { created, updated } = geos(right.getCurveChamferResult(up, p(50, 0), p(0, 50), 0, options))
    const chamfer = created[0] as GeoLine
    expect(chamfer.start).toEqual(p(20, 0))
    expect(distance(chamfer.end, p(0, second))).toBeLessThan(1e-9)
    expect(updated[1].start).toEqual(p(20, 0))
  })

  test('without trimming only the fillet is new', () => {
    const { created, updated } = geos(right.getCurveChamferResult(up, p(50, 0), p(0, 50), 10, { trim: false }))
    expect(created).toHaveLength(1)
    expect(updated).toEqual({})
  })

  test.each([
    { of: 'collinear lines', other: line(200, 0, 300, 0), radius: 5, flag: 'isColinear' },
    { of: 'parallel lines', other: line(0, 20, 100, 20), radius: 5, flag: 'isFilletRadiusInCorrect' },
    { of: 'a radius beyond the lines', other: up, radius: 101, flag: 'isFilletRadiusTooBig' },
  ] as const)('$of have no fillet', ({ other, radius, flag }) => {
    const result = right.getCurveChamferResult(other, p(50, 0), other.mid(), radius)
    // The lists stay empty and the one flag gives the reason, so any second flag set to true would
    // fail the comparison.
    expect(result).toEqual({ createGeos: [], updateGeos: [], destroyGeos: [], [flag]: true })
  })
})

/** The fillet touches both curves, and both go on from it without a corner. */
function expectSmooth(result: FilletResult, first: GeoCurve, second: GeoCurve, radius: number) {
  const arc = result.createGeos[0].geo as GeoArc
  const center = arc.center()
  // This pairing expects the arc to start on the first curve and end on the second, so callers
  // must pass the curves in that order.
  for (const [curve, end] of [
    [first, arc.start],
    [second, arc.end],
  ] as const) {
    // The curves are the untrimmed originals, and a fillet may touch one beyond its end, so the
    // check extends them.
    expect(curve.isPtOn(end, { extend: true, tol: 1e-6 })).toBe(true)
    // A circle a millionth smaller than the fillet stays clear of a curve that merely touches the
    // fillet, but is cut by one that crosses it at an angle.
    const points = curve.intersectWith(new GeoCircle(center.x, center.y, radius * (1 - 1e-6)), { extended: true })
    expect(points).toEqual([])
  }
}

describe('lines, arcs and circles', () => {
  // The half with positive y of the circle about the origin, running from (50, 0) over (0, 50) to
  // (-50, 0).
  const dome = new GeoArc(p(50, 0), p(-50, 0), 50, false, false)
  const circle = new GeoCircle(0, 0, 50)

  // The centre lies 10 above the line. Outside, it is 50 + 10 = 60 from the origin, so x = √(3600
  // - 100) ≈ 59.16; inside, it is 50 - 10 = 40 away, so x = √(1600 - 100) ≈ 38.73.
  test.each([
    { name: 'outside on the right', linePos: p(80, 0), arcPos: p(30, 40), center: p(Math.sqrt(60 ** 2 - 10 ** 2), 10) },
    { name: 'inside on the right', linePos: p(20, 0), arcPos: p(30, 40), center: p(Math.sqrt(40 ** 2 - 10 ** 2), 10) },
    {
      name: 'inside on the left',
      linePos: p(-20, 0),
      arcPos: p(-30, 40),
      center: p(-Math.sqrt(40 ** 2 - 10 ** 2), 10),
    },
  ])('a line and an arc, $name', ({ linePos, arcPos, center }) => {
    const base = line(-100, 0, 100, 0)
    const result = base.getCurveChamferResult(dome, linePos, arcPos, 10)
    expectSmooth(result, base, dome, 10)
    const { created, updated } = geos(result)
    expect(distance((created[0] as GeoArc).center(), center)).toBeLessThan(1e-9)
    expect(updated[1].isPtOn(linePos)).toBe(true)
    expect(updated[2].isPointInArc(arcPos)).toBe(true)

    // Asked from the arc's side, the fillet must come out identical, still starting on the line;
    // the updated curves just trade the indexes 1 and 2.
    const back = geos(dome.getCurveChamferResult(base, arcPos, linePos, 10))
    expect(back.created).toEqual(created)
    expect(back.updated).toEqual({ 1: updated[2], 2: updated[1] })
  })

  test('two circles stay whole', () => {
    const other = new GeoCircle(120, 0, 30)
    // The centre is 50 + 40 = 90 from one circle's centre and 30 + 40 = 70 from the other's, which
    // leaves two mirrored places near (73.3, ±52.2). Both picks have positive y, so the upper one
    // is expected.
    const result = circle.getCurveChamferResult(other, p(30, 40), p(120, 30), 40)
    expectSmooth(result, circle, other, 40)
    expect((result.createGeos[0].geo as GeoArc).center().y).toBeGreaterThan(0)
    expect(geos(result).updated).toEqual({})
  })

  test('two arcs are extended to a sharp corner', () => {
    // Quarters of circles about (-30, 0) and (30, 0), which cross at (0, 40).
    const left = GeoArc.toGeo(GeoArc.getArcBySCA(p(20, 0), p(-30, 0), 30)!)
    const other = GeoArc.toGeo(GeoArc.getArcBySCA(p(-20, 0), p(30, 0), -30, true)!)
    // Both circles have radius 50, and 30² + 40² = 50² puts their crossing at (0, 40). Radius 0
    // makes no arc, so the ends of the two arcs have to meet there while their starts stay put.
    const { updated } = geos(left.getCurveChamferResult(other, left.mid(), other.mid(), 0))
    expect(distance(updated[1].end, p(0, 40))).toBeLessThan(1e-9)
    expect(distance(updated[2].end, p(0, 40))).toBeLessThan(1e-9)
    expect([updated[1].start, updated[2].start]).toEqual([p(20, 0), p(-20, 0)])
  })

  test.each([
    { first: dome, second: new GeoEllipse(0, 0, 30, 20) },
    { first: circle, second: GeoPolyline.fromPoints([p(0, 0), p(100, 0)]) },
    { first: circle, second: new GeoXLine(p(0, 0), p(1, 0)) },
    { first: circle, second: new GeoRay(p(0, 0), p(1, 0)) },
  ])('nothing joins kinds $first.geoType and $second.geoType', ({ first, second }) => {
    const result = first.getCurveChamferResult(second, p(30, 40), p(10, 0), 5)
    // There is no reason flag here, which tells a pair of kinds that can't be joined from a radius
    // that doesn't fit.
    expect(result).toEqual({ createGeos: [], updateGeos: [], destroyGeos: [] })
  })
})

describe('endless lines', () => {
  const xline = new GeoXLine(p(0, 0), p(1, 0))

  test.each([0, 10])('a construction line becomes a ray from the corner (radius %i)', (radius) => {
    const { created, updated, destroyed } = geos(up.getCurveChamferResult(xline, p(0, 50), p(-30, 0), radius))
    // The fillet is created before the ray, and with radius 0 there is no fillet, so the last
    // entry is the ray in both runs.
    const ray = created.at(-1) as GeoRay
    // For radius 0 the expected value is -0, which a closeness check accepts and a strict
    // comparison with 0 would not.
    expect(ray.basePoint.x).toBeCloseTo(-radius, 9)
    expect(ray.unitDir.x).toBeCloseTo(-1, 9)
    expect(updated[1].isPtOn(p(0, 99))).toBe(true)
    // Cutting a construction line leaves a curve of another kind, so the old one is destroyed and
    // the ray created instead of an update.
    expect(destroyed).toEqual([2])
  })

  test('a ray stays one on its endless side and becomes a line on the other', () => {
    const ray = new GeoRay(p(-50, 0), p(1, 0))
    // Picked at x = 20, the part beyond the crossing is kept. It is still endless, so the ray is
    // updated and now begins where the fillet touches, at x = 10.
    const onward = geos(ray.getCurveChamferResult(line(0, -100, 0, 100), p(20, 0), p(0, 50), 10))
    expect(onward.updated[1].basePoint).toEqual(p(10, 0))
    // Picked at x = -20, what remains lies between the base point at x = -50 and the touching
    // point at x = -10. That is a line, created after the fillet, and the ray goes.
    const back = geos(ray.getCurveChamferResult(line(0, -100, 0, 100), p(-20, 0), p(0, 50), 10))
    expect((back.created[1] as GeoLine).getEndPoints()).toEqual([p(-50, 0), p(-10, 0)])
    expect(back.destroyed).toEqual([1])
  })
})

describe('polylines', () => {
  const corner = GeoPolyline.fromPoints([p(0, 100), p(0, 0), p(100, 0)])
  const square = GeoPolyline.fromPoints([p(0, 0), p(100, 0), p(100, 100), p(0, 100)], true)

  test('a line joined to a polyline becomes part of it', () => {
    const other = line(150, 50, 150, 200)
    // The last segment is extended to x = 150 and the line down to y = 0, where they meet. Radius
    // 20 then touches at (130, 0) and (150, 20), and the pick at y = 100 keeps the upper part of
    // the line.
    const { updated, destroyed } = geos(corner.getCurveChamferResult(other, p(90, 0), p(150, 100), 20))
    expect(updated[1].getPoints()).toEqual([p(0, 100), p(0, 0), p(130, 0), p(150, 20), p(150, 200)])
    // Items 0 and 1 are the two straight segments, so the new arc is item 2.
    expect(updated[1].dataArray[2]).toMatchObject({ type: 'arc', radius: 20, isSweep: false })
    // The line now lives on inside the polyline, and leaving it in place would double it.
    expect(destroyed).toEqual([2])
  })

  test('two segments of one polyline are joined within it', () => {
    // Passing the same polyline twice asks for a joint between two of its own segments, so nothing
    // is left over to destroy.
    const { updated, destroyed } = geos(corner.getCurveChamferResult(corner, p(0, 50), p(50, 0), 10))
    expect(updated[1].getPoints()).toEqual([p(0, 100), p(0, 10), p(10, 0), p(100, 0)])
    expect(destroyed).toEqual([])
    // These picks lie on the first and the last segment, whose shared corner is where the polyline
    // closes. The joint goes after the last segment, and the result must remain closed.
    const last = geos(square.getCurveChamferResult(square, p(50, 0), p(0, 50), 10)).updated[1] as GeoPolyline
    expect(last.closed).toBe(true)
    // Rounding one right angle with radius r removes r² - πr²/4, which for 10 is (4 - π) * 25 ≈
    // 21.46.
    expect(last.getArea()).toBeCloseTo(10000 - (4 - Math.PI) * 25, 6)
  })

  test('all corners of a polyline at once', () => {
    const [{ geo }] = square.getPolylineCurveChamferResult(10).updateGeos
    // Four rounded corners remove (4 - π) * 100 ≈ 85.84, and the four shortened sides alternate
    // with four arcs.
    expect((geo as GeoPolyline).getArea()).toBeCloseTo(10000 - (4 - Math.PI) * 100, 6)
    expect((geo as GeoPolyline).dataArray).toHaveLength(8)
    // Without trimming the square is not updated, and the arcs come as separate curves.
    const untrimmed = square.getPolylineCurveChamferResult(10, { trim: false })
    expect(untrimmed.updateGeos).toEqual([])
    expect(untrimmed.createGeos.map((created) => (created.geo as GeoArc).radius)).toEqual([10, 10, 10, 10])
  })
})

test('results become entity attributes with their type names', () => {
  const result = geoChamferResultToEntChamferResult(right.getCurveChamferResult(up, p(50, 0), p(0, 50), 10))
  // The type names are written out as strings, so a changed enum value fails here too.
  expect(result.createEnts[0]).toMatchObject({ index: -1, ent: { typeName: 'arc', radius: 10, start: p(10, 0) } })
  expect(result.updateEnts).toEqual([
    { index: 1, ent: { typeName: 'line', x1: 10, y1: 0, x2: 100, y2: 0 } },
    { index: 2, ent: { typeName: 'line', x1: 0, y1: 10, x2: 0, y2: 100 } },
  ])
})

test('arcs of one circle have no fillet, however their centres are rounded', () => {
  // Near 5e8 neighbouring doubles are about 6e-8 apart. An arc is built from its ends and radius,
  // so the centres worked out for two arcs of one circle can differ slightly and must still count
  // as the same.
  const center = p(4.9e8, -5e8)
  const arc = (from: number, to: number) => {
    const [start, end] = [from, to].map((angle) => polar(center, 1234.5, angle))
    return GeoArc.toGeo(GeoArc.getArcBySCE(start, center, end))
  }
  for (let i = 0; i < 50; i++) {
    // The arcs cover separate stretches of the circle, the first ending at angle 1 and the second
    // starting at 2. One end of each moves with i, which varies the rounding.
    const [first, second] = [arc(0.1 + i / 100, 1), arc(2, 2.5 + i / 50)]
    const result = first.getCurveChamferResult(second, first.mid(), second.mid(), 10)
    expect(result).toEqual({ createGeos: [], updateGeos: [], destroyGeos: [], isFilletRadiusInCorrect: true })
  }
})

describe('choosing a fillet step by step', () => {
  test('the centre agrees with the fillet of the curves', () => {
    const corner = p(50, 0)
    // Circle, line, radius and picks are those of the line and arc joined outside on the right, so
    // the same centre near (59.16, 10) is expected.
    const center = (vertical?: Point[]) =>
      getProperCenter(p(0, 0), 50, line(-100, 0, 100, 0), 10, p(30, 40), p(80, 0), vertical, p(-50, 0))
    expect(distance(center([p(50, 1), corner])!, p(Math.sqrt(60 ** 2 - 10 ** 2), 10))).toBeLessThan(1e-9)
    // With an empty list of points there is no centre to choose, and the answer is null.
    expect(center([])).toBeNull()
  })

  test('the end of an arc that changes', () => {
    const shallow = new GeoArc(p(0, 0), p(10, 5), 20, false, false)
    // The point given first is the arc's end here and its start in the next call; the end answers
    // true, the start false.
    expect(saveArcStartOrEnd(shallow, p(10, 5), 0, p(0, 0))).toBe(true)
    expect(saveArcStartOrEnd(shallow, p(0, 0), 0, p(0, 0))).toBe(false)
    const half = new GeoArc(p(50, 0), p(-50, 0), 50, false, false)
    // The deciding point (-30, 40) is nearer the arc's end at (-50, 0) and answers true; (30, -40)
    // is nearer the start and answers false.
    expect(saveArcStartOrEnd(half, p(0, 0), 5, p(-30, 40))).toBe(true)
    expect(saveArcStartOrEnd(half, p(0, 0), 5, p(30, -40))).toBe(false)
  })
})

describe.each([
  { where: 'at the origin', origin: p(0, 0) },
  { where: '500 km away', origin: p(4.9e8, -5e8) },
])('random lines and arcs $where', ({ origin }) => {
  const r = randoms(9)
  const place = () => add(origin, p(r(-1000, 1000), r(-1000, 1000)))
  const make = () => {
    if (r() < 0.5) return new GeoLine(place(), place())
    const center = place()
    const radius = r(50, 500)
    // Angles up to 7 go past a full turn of about 6.28, so arcs across the zero angle occur as
    // well.
    const [start, end] = [r(0, 7), r(0, 7)].map((angle) => polar(center, radius, angle))
    return GeoArc.toGeo(GeoArc.getArcBySCE(start, center, end, r() < 0.5))
  }
  const somewhereOn = (geo: GeoLine | GeoArc) =>
    geo instanceof GeoLine ? geo.paramPoint(r()) : geo.getPointFromStartByDistance(geo.getLength() * r())!
  /** The direction in which a curve leaves one of its ends. */
  const leaves = (geo: GeoLine | GeoArc, end: Point) => {
    const atStart = samePoint(geo.start, end)
    if (geo instanceof GeoLine) return directionAngle(end, atStart ? geo.end : geo.start)
    // The tangent follows the arc from start to end. Leaving from the end means going back along
    // it, hence the half turn.
    return geo.getTangentAngleAtPoint(end) + (atStart ? 0 : Math.PI)
  }

  test('go over into their fillet without gap or corner', () => {
    let joined = 0
    for (let i = 0; i < 3000; i++) {
      const [first, second] = [make(), make()]
      const result = first.getCurveChamferResult(second, somewhereOn(first), somewhereOn(second), r(1, 200))
      // Many random pairs have no fillet of the drawn radius; they are passed over here and the
      // count below makes up for it.
      if (!result.createGeos.length) continue
      joined++
      const fillet = result.createGeos[0].geo as GeoArc
      for (const { geo } of result.updateGeos) {
        const kept = geo as GeoLine | GeoArc
        // The kept curve must share an end with the fillet; without one there is no point to
        // measure at and the test fails.
        const end = fillet.getEndPoints().find((e) => samePoint(kept.start, e) || samePoint(kept.end, e))!
        const turn = leaves(kept, end) - leaves(fillet, end)
        // Two curves that continue each other leave their common point in opposite directions, so
        // the turn is π and its cosine -1, whatever full turns the angles contain. The cosine is
        // flat there: 1e-9 still allows about 4.5e-5 radians.
        expect(Math.cos(turn)).toBeLessThan(-1 + 1e-9)
      }
    }
    // Keeps the test from passing when nearly all pairs are refused and hardly anything was
    // compared.
    expect(joined).toBeGreaterThan(800)
  })
})
