/*
 * Checks arcs and circles against values that can be worked out by hand, chiefly on the unit
 * circle about the origin. Angles grow counterclockwise from the x axis with y pointing up, and
 * `isSweep` true means clockwise. Small helpers make points from degrees and arcs from two
 * directions; the tests then take these through making, measuring, snapping, changing, trimming
 * and tangents. Where the very same object has to come back, `toBe` is used, and computed points
 * largely go through `close` to allow for rounding.
 */
import { describe, expect, test } from 'vitest'
import { GeoArc } from './arc.ts'
import { GeoCircle } from './circle.ts'
import { GeoEllipse } from '../ellipse/ellipse.ts'
import { GeoLine } from '../line/line.ts'
import { Matrix } from '../base/matrix.ts'
import type { ArcRecord, Point } from '../base/types.ts'
import { distance } from '../base/vec.ts'

const p = (x: number, y: number): Point => ({ x, y })
const o = p(0, 0)
/**
 * Nine digits let a coordinate differ by less than 5e-10. An exact comparison would fail, since
 * `at(90)` has an x of about 6e-17 and not 0.
 */
const close = ({ x, y }: Point) => ({ x: expect.closeTo(x, 9), y: expect.closeTo(y, 9) })
const at = (degrees: number, r = 1) =>
  p(r * Math.cos((degrees * Math.PI) / 180), r * Math.sin((degrees * Math.PI) / 180))
/** About the origin. */
const arc = (from: number, to: number, isSweep = false, r = 1) =>
  GeoArc.toGeo(GeoArc.getArcBySCE(at(from, r), o, at(to, r), isSweep))
/**
 * Counterclockwise from (1, 0) to (0, 1). Several tests share it, so none of them may change it in
 * place.
 */
const quarter = arc(0, 90)

// Half the chord is 1, so with radius 2 the centre is √(4 - 1) = √3 away from the chord. A small
// counterclockwise arc has it on the left, here above. Changing one flag moves it to the other
// side, changing both brings it back. In the last row the radius is shorter than half the chord,
// and the centre falls on the middle of the chord.
describe('the centre follows from chord, radius and flags', () => {
  test.each([
    { radius: 2, isLargeArc: false, isSweep: false, center: p(1, Math.sqrt(3)) },
    { radius: 2, isLargeArc: false, isSweep: true, center: p(1, -Math.sqrt(3)) },
    { radius: 2, isLargeArc: true, isSweep: true, center: p(1, Math.sqrt(3)) },
    { radius: 0.5, isLargeArc: true, isSweep: true, center: p(1, 0) },
  ])('radius $radius, large $isLargeArc, clockwise $isSweep', ({ radius, isLargeArc, isSweep, center }) => {
    const geo = new GeoArc(o, p(2, 0), radius, isLargeArc, isSweep)
    // Has to come before the check of the radius: `center()` writes the corrected value back,
    // which turns 0.5 into 1.
    expect(geo.center()).toEqual(close(center))
    expect(geo.radius).toBe(Math.max(1, radius))
  })
})

describe('arcs from what is picked', () => {
  const start = p(1, 0)
  const far = p(3, 0)

  // The limits matter here: a point in the same direction as the start gives a whole turn, a chord
  // of 3 is cut to the diameter of 2, and -90 degrees is read as 270. A negative radius asks for
  // the large arc. Where no circle fits, the record still comes back, with a radius of Infinity or
  // NaN.
  test.each<{ by: string; arc: ArcRecord | null; expected: object }>([
    {
      by: 'centre and angle',
      arc: GeoArc.getArcBySCA(start, o, 90),
      expected: { end: close(p(0, 1)), radius: 1, isLargeArc: false, isSweep: false },
    },
    {
      by: 'centre and angle, reversed',
      arc: GeoArc.getArcBySCA(start, o, 90, true),
      expected: { end: close(p(0, 1)), isLargeArc: true, isSweep: true },
    },
    {
      by: 'centre and a whole turn',
      arc: GeoArc.getArcBySCA(start, o, 360),
      expected: { end: start, isLargeArc: true },
    },
    {
      by: 'centre and a point beyond the start',
      arc: GeoArc.getArcBySCE(start, o, far),
      expected: { end: start, isLargeArc: true },
    },
    {
      by: 'centre and a chord that is too long',
      arc: GeoArc.getArcBySCL(start, o, 3),
      expected: { end: close(p(-1, 0)), isLargeArc: false },
    },
    { by: 'end and angle', arc: GeoArc.getArcBySEA(start, far, 270), expected: { isLargeArc: true, isSweep: false } },
    { by: 'end and its negative rest', arc: GeoArc.getArcBySEA(start, far, -90), expected: { isLargeArc: true } },
    { by: 'end and no angle', arc: GeoArc.getArcBySEA(start, far, 360), expected: { radius: Infinity } },
    { by: 'a negative radius', arc: GeoArc.getArcBySER(start, far, -5), expected: { radius: 5, isLargeArc: true } },
    {
      by: 'a negative radius, reversed',
      arc: GeoArc.getArcBySER(start, far, -5, true),
      expected: { isLargeArc: false, isSweep: true },
    },
    { by: 'a tangent along the chord', arc: GeoArc.getArcBySED(start, far, p(9, 0)), expected: { radius: Infinity } },
    {
      by: 'a tangent at right angles',
      arc: GeoArc.getArcBySED(start, far, p(1, 5)),
      expected: { radius: 1, isLargeArc: false, isSweep: true },
    },
    {
      by: 'three points',
      arc: GeoArc.getArcByThreePoint(o, p(1, 1), p(2, 0)),
      expected: { radius: 1, isLargeArc: false, isSweep: true },
    },
    {
      by: 'three points in a line',
      arc: GeoArc.getArcByThreePoint(o, p(1, 1), p(2, 2)),
      expected: { radius: Number.NaN },
    },
  ])('by $by', ({ arc, expected }) => {
    // Compares just the fields that a row lists. NaN counts as equal to NaN here, which the row
    // with three points in a line relies on.
    expect(arc).toMatchObject(expected)
  })

  // Unlike 360 degrees, which makes a whole turn, 0 has no record at all, so callers have to
  // handle null.
  test('an angle of 0 gives no arc', () => {
    expect(GeoArc.getArcBySCA(start, o, 0)).toBeNull()
  })

  // The other part of the circle has the same centre, also for chords and angles that run the other way.
  test.each([false, true])('the picked centre stays the centre (reversed: %s)', (reverse) => {
    // The first five are built about the origin. The last has its centre at (-0.1, -0.1), which is
    // equally far from (1, 0) and (0, 1), as a centre between two given ends must be.
    const records = [
      GeoArc.getArcBySCL(start, o, -1.5, reverse),
      GeoArc.getArcBySCL(start, o, 1.5, reverse),
      GeoArc.getArcBySCA(start, o, -100, reverse)!,
      GeoArc.getArcBySCE(start, o, p(3, 4), reverse),
      GeoArc.getArcBySSC(start, p(3, -4), o, reverse),
      GeoArc.getArcBySEC(start, p(0, 1), p(-0.1, -0.1), reverse),
    ]
    for (const record of records.slice(0, 5)) expect(GeoArc.toGeo(record).center()).toEqual(close(o))
    expect(GeoArc.toGeo(records[5]).center()).toEqual(close(p(-0.1, -0.1)))
    for (const angle of [60, 300]) {
      const sar = GeoArc.getArcBySAR(start, angle, 2, p(9, 0), reverse)
      // Reversed, the arc covers the rest of the turn: 60 degrees become 300, and 300 become 60.
      expect(GeoArc.toGeo(sar).angle(true)).toBeCloseTo(reverse ? 360 - angle : angle)
    }
  })

  test('arc after arc, each going on in the direction of the last', () => {
    // The last two points (-1, 0) and (0, 0) head right. An arc that leaves the origin that way
    // and reaches (2, 2) has its centre at (0, 2), hence the radius of 2 and the counterclockwise
    // turn.
    const first = GeoArc.changeArcD(o, p(2, 2), [p(-1, 0), o])
    expect(first).toMatchObject({ type: 'arc', isClockwise: false, isBigCircle: false, radius: 2 })
    // The first quarter turn ends upwards, so straight on is up.
    expect(GeoArc.changeArcD(p(2, 2), p(2, 9), first.points)).toMatchObject({
      type: 'config',
      points: [p(2, 2), p(2, 9)],
    })
    // Leaving (2, 2) upwards and arriving at (4, 2) takes a clockwise half circle about (3, 2).
    expect(GeoArc.changeArcD(p(2, 2), p(4, 2), first.points)).toMatchObject({ isClockwise: true, radius: 1 })
    // With the last argument set, the same two ends are joined by the other three quarters of the
    // circle.
    expect(GeoArc.changeArcD(o, p(2, 2), [p(-1, 0), o], true)).toMatchObject({ isClockwise: true, isBigCircle: true })
  })
})

test('large is more than half a turn', () => {
  // Exactly half a turn isn't large in either direction, although rounding puts `at(180)` a hair
  // off the axis.
  expect([false, true].map((clockwise) => GeoArc.isLargeArc(at(0), o, at(180), clockwise))).toEqual([false, false])
  expect(GeoArc.isLargeArc(at(0), o, at(180.001))).toBe(true)
  // Clockwise, the same ends are 179.999 degrees apart.
  expect(GeoArc.isLargeArc(at(0), o, at(180.001), true)).toBe(false)
  expect(GeoArc.getIsLargeArcByThreePoint(at(0), at(90), at(270), o)).toBe(true)
})

// The area is the sector less the triangle at the centre: π/4 - 0.5 for a quarter. Past half a
// turn the triangle is added instead, which gives 3π/4 + 0.5 for 270 degrees. That arc runs
// clockwise from 0, so its middle is at -135, or 225 degrees.
describe('measuring', () => {
  test.each([
    { geo: quarter, mid: at(45), length: Math.PI / 2, area: Math.PI / 4 - 0.5 },
    { geo: arc(0, 90, true), mid: at(225), length: (3 * Math.PI) / 2, area: (3 * Math.PI) / 4 + 0.5 },
    { geo: arc(0, 180), mid: at(90), length: Math.PI, area: Math.PI / 2 },
  ])('length $length', ({ geo, mid, length, area }) => {
    expect(geo.mid()).toEqual(close(mid))
    expect(geo.getLength()).toBeCloseTo(length)
    expect(geo.getArea()).toBeCloseTo(area)
  })

  test('boxes reach to the quadrants on the arc', () => {
    expect(quarter.getQuadrantPoints()).toEqual([close(at(0)), close(at(90))])
    // The arc passes over 90 degrees, so its top is 1 and not the √½ of its ends. The other three
    // sides come from the ends.
    expect(arc(135, 45, true).getBbox()).toEqual({
      minX: expect.closeTo(-Math.SQRT1_2),
      maxX: expect.closeTo(Math.SQRT1_2),
      minY: expect.closeTo(Math.SQRT1_2),
      maxY: expect.closeTo(1),
    })
  })

  // The number asked for is meant for a whole circle, so a quarter gets a fourth of it: 36 gives
  // 9. A radius of 2000 gets more pieces than asked for, 4 instead of 2, while 1000 still gets 2.
  test.each([
    { of: 'a quarter', geo: quarter, num: 36, pieces: 9 },
    { of: 'a large quarter', geo: arc(0, 90, false, 2000), num: 8, pieces: 4 },
    { of: 'a quarter of radius 1000', geo: arc(0, 90, false, 1000), num: 8, pieces: 2 },
    { of: 'every quarter', geo: arc(77, 167, false, 3), num: 72, pieces: 18 },
  ])('$of is drawn with $pieces pieces', ({ geo, num, pieces }) => {
    const points = geo.getTessellationPoints(num)
    expect(points).toHaveLength(pieces + 1)
    // The first point is the start object itself; the last is computed and has to meet the end
    // within 1e-9.
    expect(points[0]).toBe(geo.start)
    expect(distance(points[pieces], geo.end)).toBeLessThan(1e-9)
  })

  test('directions', () => {
    // The probe point is 2e-3 radians, about 0.11 degrees, inside the arc. Both arcs have the end
    // in question at 90 degrees and lie below it, so both step down from there.
    expect(arc(90, 0, true).getCurvatureByPos('start').nextPoint).toEqual(close(at(90 - (2e-3 * 180) / Math.PI)))
    expect(quarter.getCurvatureByPos('end').nextPoint).toEqual(close(at(90 - (2e-3 * 180) / Math.PI)))
    expect(quarter.getTangentAngleAtPoint(at(0))).toBeCloseTo(Math.PI / 2)
    // At the same point the clockwise arc heads down where the counterclockwise one heads up.
    expect(arc(90, 0, true).getTangentAngleAtPoint(at(0))).toBeCloseTo((3 * Math.PI) / 2)
  })
})

test('nearest points and feet', () => {
  expect(quarter.getNearest(p(3, 3)).snapPos).toEqual(close(at(45)))
  // The direction of (-1, -1) misses the quarter and both ends are √5 away. On such a tie the end
  // wins over the start.
  expect(quarter.getNearest(p(-1, -1)).snapPos).toEqual(close(at(90)))
  expect(quarter.getNearest(p(1, -5)).snapPos).toEqual(close(at(0)))
  // From the centre there is no direction to go by and both ends are 1 away, so the tie again
  // gives the end.
  expect(quarter.getNearest(o)).toEqual({ snapPos: quarter.end, minDist: 1 })
  // The foot at 100 degrees is off the quarter, so the nearer end comes along as the start of an
  // extension line.
  expect(quarter.getPerpendicularPointAndExtendLine(at(100, 5))).toEqual({ point: close(at(100)), start: quarter.end })
})

test('lengths along the arc follow its direction', () => {
  expect(quarter.getSubArcLength(at(0), at(45))).toBeCloseTo(Math.PI / 4)
  // Going back from 45 to 0 degrees isn't allowed, so the length leads the long way round: 315
  // degrees.
  expect(quarter.getSubArcLength(at(45), at(0))).toBeCloseTo((7 * Math.PI) / 4)
  // A point at 100 degrees is off the arc, which is answered with 0.
  expect(quarter.getSubArcLength(at(0), at(100))).toBe(0)
  expect(quarter.getPointFromStartByDistance(Math.PI / 4)).toEqual(close(at(45)))
  // An overshoot of 5e-7 is within the tolerance and gives the end object itself; 2 is well past
  // π/2 and gives null.
  expect(quarter.getPointFromStartByDistance(Math.PI / 2 + 5e-7)).toBe(quarter.end)
  expect(quarter.getPointFromStartByDistance(2)).toBeNull()
})

test('offsets grow outwards; the arc itself where nothing would be left', () => {
  // Large and clockwise on purpose: the offset has to grow the radius whatever the direction of
  // the arc.
  const ten = arc(0, 90, true, 10)
  expect(ten.getOffsetCurves(0)).toBe(ten)
  // The radius would be 0, so the arc comes back unchanged.
  expect(ten.getOffsetCurves(-10)).toBe(ten)
  expect(ten.getOffsetCurves(5)).toMatchObject({ start: close(at(0, 15)), end: close(at(90, 15)), isLargeArc: true })
})

test('mirroring turns the direction round, copies leave the record alone', () => {
  const record: ArcRecord = { start: at(0), end: at(90), radius: 1, isLargeArc: false, isSweep: false }
  // x is multiplied by -2 and y by 2: the radius doubles, and the single negative sign flips the
  // direction. The last argument asks for a copy, so the record keeps its radius of 1.
  const mirrored = GeoArc.transformBy(record, new Matrix(-2, 0, 0, 2), true)
  expect(mirrored).toEqual({ start: close(p(-2, 0)), end: close(p(0, 2)), radius: 2, isLargeArc: false, isSweep: true })
  expect(record.radius).toBe(1)
  // Works in place. A negative factor amounts to half a turn as well, and the radius grows by its
  // absolute value.
  GeoArc.scale(record, o, -3)
  expect(record).toMatchObject({ radius: 3, start: close(p(-3, 0)) })
})

describe('arcs on one circle', () => {
  const wide = arc(0, 200)

  test.each([
    { name: 'itself', outer: quarter, covers: true },
    { name: 'a wider one', outer: wide, covers: true },
    { name: 'a wider one that runs the other way', outer: arc(200, 0, true), covers: true },
    { name: 'a narrower one', outer: arc(10, 80), covers: false },
    { name: 'the rest of the circle', outer: arc(0, 90, true), covers: false },
    { name: 'an arc of another circle', outer: arc(0, 200, false, 2), covers: false },
  ])('the quarter lies on $name: $covers', ({ outer, covers }) => {
    // The second argument is the one that has to cover the first. Direction makes no difference,
    // but sharing both ends isn't enough, as the rest of the circle shows.
    expect(GeoArc.isArcBOverlapArcA(quarter, outer)).toBe(covers)
  })

  test('ends on the outer arc are not enough when the inner one runs through its gap', () => {
    // 190 and 10 degrees both lie on the wide arc, but between them the inner arc crosses the gap
    // from 200 to 360.
    expect(GeoArc.isArcBOverlapArcA(arc(190, 10), wide)).toBe(false)
  })

  test('where overlapping arcs are split', () => {
    const other = arc(45, 135)
    // Neither covers the other, so the ends of both are listed, its own first. When one covers the
    // other, the ends of the covered one are enough.
    expect(quarter.overlapArcIntersect(other)).toEqual([quarter.start, quarter.end, other.start, other.end])
    expect(quarter.overlapArcIntersect(wide)).toEqual([quarter.start, quarter.end])
    expect(quarter.overlapArcIntersect(arc(0, 90, false, 2))).toEqual([])
  })
})

describe('trimming and extending', () => {
  const half = arc(0, 180)

  test('the piece around the pick', () => {
    // The pick at 80 degrees lies between the crossings at 60 and 120, which come back with the
    // greater angle first.
    expect(half.getTrimTwoPoints(at(80), [at(60), at(120)])).toEqual([close(at(120)), close(at(60))])
    expect(half.getTrimTwoPoints(at(80), [])).toEqual([])
    expect(half.getTrimTwoPoints(half.start, [at(60)])).toEqual([])
    // The last argument permits a trim without crossings, and then the whole arc is the piece.
    expect(half.getTrimTwoPoints(at(80), [], true)).toEqual([half.end, half.start])
  })

  test.each([false, true])('what remains keeps the direction (clockwise: %s)', (isSweep) => {
    const geo = isSweep ? arc(180, 0, true) : half
    const rest = geo.getTrimResult([[at(120), at(60)]]).map(({ attrs }) => attrs as ArcRecord)
    // The remains are listed in the direction of travel, so the clockwise arc gives the part near
    // 180 degrees first.
    const [low, high] = isSweep ? rest.toReversed() : rest
    expect(rest).toHaveLength(2)
    expect(rest.every((r) => r.isSweep === isSweep && !r.isLargeArc)).toBe(true)
    expect(GeoArc.toGeo(low).mid()).toEqual(close(at(30)))
    expect(GeoArc.toGeo(high).mid()).toEqual(close(at(150)))
  })

  test('a piece at an end leaves one arc', () => {
    // Two bare points are accepted as one piece, without an inner list.
    const [rest, ...others] = half.getTrimResult([half.end, at(60)])
    expect(others).toEqual([])
    expect(GeoArc.toGeo(rest.attrs as ArcRecord).mid()).toEqual(close(at(30)))
  })

  test('beyond either end', () => {
    expect(quarter.getExtendArc(at(100))).toMatchObject({ start: close(at(90)), end: close(at(100)), isSweep: false })
    // -10 degrees is nearer to the start. The extension begins there and runs against the quarter,
    // so it is clockwise.
    expect(quarter.getExtendArc(at(-10))).toMatchObject({ start: close(at(0)), end: close(at(-10)), isSweep: true })
    expect(quarter.getExtendArc(at(45))).toBeNull()
  })
})

test('meeting ellipses and the hatch test line', () => {
  const ellipse = new GeoEllipse(0, 0, 2, 0.5)
  // The ellipse has half axes 2 and 0.5 and crosses the unit circle four times, twice in the upper
  // half. Extended, the arc counts as its whole circle.
  expect(arc(0, 180).intersectWith(ellipse)).toHaveLength(2)
  expect(arc(0, 180).intersectWith(ellipse, { extended: true })).toHaveLength(4)
  const hits = quarter.getHatchXLineIntersect(new GeoLine(p(-3, 0.5), p(3, 0.5)))
  // The line also meets the circle at 150 degrees, which is off the quarter. The crossing at 30
  // appears twice, first with the point below it and then with the one above.
  expect(hits.points).toEqual([close(at(30)), close(at(30))])
  expect(hits.nextPoints.map((next) => next!.y > 0.5)).toEqual([false, true])
})

describe('circles', () => {
  const unit = new GeoCircle(0, 0, 1)

  // Arcs measure from their own start; a circle has none, so the top serves as one. The drawn
  // points still run counterclockwise from 0 degrees and repeat the first at the end.
  test('lengths run clockwise from the top', () => {
    expect(unit.getPointFromStartByDistance(0)).toEqual(p(0, 1))
    expect(unit.getPointFromStartByDistance(2 * Math.PI)).toEqual(p(0, 1))
    expect(unit.getPointFromStartByDistance(Math.PI / 2)).toEqual(close(p(1, 0)))
    expect(unit.getSubArcLength(p(0, 1), p(1, 0))).toBeCloseTo(Math.PI / 2)
    expect(unit.getSubArcLength(p(1, 0), p(0, 1))).toBeCloseTo((3 * Math.PI) / 2)
    expect(unit.getTessellationPoints(4)).toEqual([0, 90, 180, 270, 0].map((a) => close(at(a))))
  })

  test('nearest to its centre is the centre', () => {
    // Differs from an arc, which answers with one of its ends here.
    expect(unit.getNearest(o)).toEqual({ snapPos: o, minDist: 1 })
    expect(unit.isPointInCircle(p(1, 0))).toBe(false)
  })

  // Touching circles give their point once. A distance of 0 means the same circle twice, and no
  // crossings are listed for that.
  test.each([
    { cx: 1, expected: [p(0.5, -Math.sqrt(0.75)), p(0.5, Math.sqrt(0.75))] },
    { cx: 2, expected: [p(1, 0)] },
    { cx: 3, expected: [] },
    { cx: 0, expected: [] },
  ])('two unit circles $cx apart', ({ cx, expected }) => {
    expect(GeoCircle.getTwoCircleIntersectionPoints(unit, { cx, cy: 0, radius: 1 })).toEqual(expected.map(close))
  })

  test('crossings from squared radii, in their order', () => {
    // The last two arguments are squared radii, so 4 below stands for a radius of 2. Here a
    // touching point is listed twice.
    expect(GeoCircle.getTwoCircleFunDetail(o, p(0, 2), 1, 1)).toEqual([p(0, 1), p(0, 1)])
    expect(GeoCircle.getTwoCircleFunDetail(p(0, 2), o, 4, 4)).toEqual([
      close(p(-Math.sqrt(3), 1)),
      close(p(Math.sqrt(3), 1)),
    ])
    expect(GeoCircle.getTwoCircleFunDetail(p(2, 0), o, 4, 4)[0]).toEqual(close(p(1, Math.sqrt(3))))
  })

  test('sectors and chords', () => {
    const inSector = (a: number) => GeoCircle.isPointInSectorArea(o, at(350), at(10), at(a, 7))
    // The sector runs through 0 degrees. The points are 7 away, beyond the circle, because
    // direction alone decides, and 0.05 degrees outside a bound is still accepted.
    expect([0, 349.95, 10.05, 180].map(inSector)).toEqual([true, true, true, false])
    expect(GeoCircle.getAngleByCircle(at(0), o, 1)).toBeCloseTo(Math.PI / 3)
    expect(GeoCircle.getAngleByCircle(at(0), o, 1, true)).toBeCloseTo((5 * Math.PI) / 3)
    // No chord of the unit circle is longer than 2.
    expect(GeoCircle.getAngleByCircle(at(0), o, 3)).toBeNull()
  })

  test('trimming', () => {
    expect(unit.getTrimTwoPoints(at(80), [at(60), at(120)])).toEqual([at(120), at(60)])
    const [rest] = unit.getTrimResult([[at(120), at(60)]])
    expect(GeoArc.toGeo(rest.attrs as ArcRecord).mid()).toEqual(close(at(270)))
    // One crossing can't bound a piece of a circle, as there are no ends to stand in for the
    // other.
    expect(unit.getTrimTwoPoints(at(80), [at(60)])).toEqual([])
    // Without crossings the piece is the whole circle, and cutting it leaves nothing.
    expect(unit.getTrimResult([unit.getTrimTwoPoints(at(80), [], true)])).toEqual([])
  })

  test.each([
    { name: 'two halves', arcs: [arc(0, 180, true), arc(0, 180)], closed: true },
    { name: 'two quarters', arcs: [arc(0, 90), arc(90, 180)], from: 180, to: 0 },
    { name: 'quarters with a gap', arcs: [arc(90, 0, true), arc(180, 135, true)], from: 180, to: 0 },
    { name: 'a large arc and a small one', arcs: [arc(0, 270), arc(280, 300)], from: 300, to: 0 },
  ])('$name on one circle', ({ arcs, closed = false, from = 0, to = 0 }) => {
    // Filled in by the call below: when the arcs don't close the circle, it holds the ends of the
    // arc that joins them, clockwise from the first to the second.
    const report: Parameters<typeof GeoCircle.isCircleByPoints>[3] = {}
    const start = arcs[0].isSweep ? arcs[0].start : arcs[0].end
    const ends = arcs.flatMap((a) => [a.start, a.end])
    expect(GeoCircle.isCircleByPoints(ends, start, o, report)).toBe(closed)
    if (!closed) expect([report!.startPoint, report!.endPoint]).toEqual([close(at(from)), close(at(to))])
  })
})

describe('tangent circles', () => {
  test('of a circle and a line, in their order', () => {
    const centers = GeoCircle.getAllCircleWithOneCircleOneLineAndR(p(0, 3), 1, { p1: o, p2: p(1, 0) }, 2)
    // Centres lie 2 above the line, and 1 + 2 = 3 or 2 - 1 = 1 away from (0, 3). The distance 1
    // gives (0, 2) twice, the distance 3 gives x = ±√8.
    expect(centers).toEqual([p(0, 2), p(0, 2), p(-Math.sqrt(8), 2), p(Math.sqrt(8), 2)].map(close))
  })

  test('of a circle and a line that is a hair off the horizontal', () => {
    const line = { p1: p(10000, 20000), p2: p(20000, 20000.0001) }
    const centers = GeoCircle.getAllCircleWithOneCircleOneLineAndR(p(15000, 20300), 100, line, 200)
    // 100 below the circle's centre and 300 away from it, x is off by √80000, about 283. Touching
    // from inside gives 15000; the set drops repeated centres.
    expect(new Set(centers.map(({ x }) => Math.round(x)))).toEqual(new Set([14717, 15000, 15283]))
    expect(centers.every(({ y }) => y > 20000)).toBe(true)
  })

  test.each([
    {
      lines: [
        { a: 1, b: -1, c: 0 },
        { a: 1, b: 1, c: 0 },
        { a: 1, b: 0, c: -4 },
      ],
      picks: [p(2, 2), p(2, -2), p(4, 0)],
    },
    {
      lines: [
        { a: 0, b: 1, c: 0 },
        { a: 1, b: 0, c: 0 },
        { a: 3, b: 4, c: -12 },
      ],
      picks: [p(1, 0), p(0, 1), p(1.6, 1.8)],
    },
  ])('of three lines, fitting the picks', ({ lines: [l1, l2, l3], picks }) => {
    const center = GeoCircle.getCenterWidthThreeLineTangent(l1, l2, l3, picks[0], picks[1], picks[2])!
    const radii = [l1, l2, l3].map(({ a, b, c }) => Math.abs(a * center.x + b * center.y + c) / Math.hypot(a, b))
    expect(radii[1]).toBeCloseTo(radii[0])
    expect(radii[2]).toBeCloseTo(radii[0])
    // Keeps out the circles that touch the triangle from outside: the inscribed ones have radii of
    // about 1.66 and 1, those outside at least 2.
    expect(center.x > 0 && center.x < 4 && radii[0] < 2).toBe(true)
  })

  test('tangents touch at right angles to the radius', () => {
    const unit = new GeoCircle(0, 0, 1)
    // The cosine of the angle is radius over distance, 1/2, hence 60 degrees to either side. A
    // point inside the circle has no tangents.
    expect(unit.getLineAndCircleTangents(p(2, 0))).toEqual([close(at(60)), close(at(-60))])
    expect(unit.getLineAndCircleTangents(p(0.5, 0))).toEqual([])
    const { resPointsA, resPointsB } = GeoCircle.getCircleCirclePublicLines(unit, new GeoCircle(10, 3, 2))
    // Two circles that lie apart share four tangents. The two lists match by index, one touching
    // point on each circle.
    expect(resPointsB).toHaveLength(4)
    for (const [i, a] of resPointsA.entries()) {
      const tangent = new GeoLine(a, resPointsB[i])
      expect(tangent.ptLineDist(o)).toBeCloseTo(1)
      expect(tangent.ptLineDist(p(10, 3))).toBeCloseTo(2)
    }
  })
})

test('the centre of a half circle stays on its chord at building coordinates', () => {
  // At such coordinates neighbouring numbers are about 3e-8 apart. If half the chord came out that
  // much shorter than 1000, the root of the difference of squares would put the centre almost
  // 0.008 off the chord.
  for (const angle of [0.1, 0.7, 1.3, 2.2]) {
    const [x, y, r] = [5e8 / 3, 4e8 / 7, 1000]
    const [dx, dy] = [r * Math.cos(angle), r * Math.sin(angle)]
    const arc = new GeoArc({ x: x + dx, y: y + dy }, { x: x - dx, y: y - dy }, r, false, false)
    const { x: cx, y: cy } = arc.center()
    expect(Math.hypot(cx - x, cy - y)).toBeLessThan(1e-6)
  }
})
