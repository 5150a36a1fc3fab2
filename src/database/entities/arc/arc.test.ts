/*
 * Checks arcs and circles through their public methods: drawing, snapping, grips, stretching,
 * transforming, cutting and palette values. The tests share one drawing, but dome and circle make
 * a fresh temporary entity at each call, so changes don't leak between tests. Most shapes have
 * radius 10 about the origin, which keeps the expected points easy to work out by hand. With y
 * upwards, isSweep false runs anticlockwise, so the dome goes from the right over the top to the
 * left.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbCircle } from '../circle/circle.ts'
import circleFeature from '../circle/feature.ts'
import ellipseArcFeature from '../ellipseArc/feature.ts'
import ellipseFeature from '../ellipse/feature.ts'
import type { DbArc } from './arc.ts'
import arcFeature from './feature.ts'

/**
 * The two elliptical features are needed because uneven scaling turns arcs and circles into those
 * types.
 */
const drawing = testDrawing([arcFeature, circleFeature, ellipseFeature, ellipseArcFeature])
const p = (x: number, y: number): Point => ({ x, y })
/** The upper half of a circle about the origin, from right to left. */
const dome = (more = {}) =>
  drawing.createTempEntity<DbArc>('arc', {
    start: p(10, 0),
    end: p(-10, 0),
    radius: 10,
    isLargeArc: false,
    isSweep: false,
    ...more,
  })
const circle = (cx = 0, cy = 0, radius = 10, more = {}) =>
  drawing.createTempEntity<DbCircle>('circle', { cx, cy, radius, ...more })
/**
 * Rounds each number to six decimals on a trip through JSON, which also drops undefined fields.
 * Adding 0 turns a -0 left by rounding into 0, since toEqual tells the two apart.
 */
const round = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, v) => (typeof v === 'number' ? Math.round(v * 1e6) / 1e6 + 0 : v))

test.each([
  { scale: 1, precisionLevel: 0, pieces: 180 },
  { scale: 1, precisionLevel: 4, pieces: 20 },
  // 10,000 pixels of radius: a chord that stays within a fifth of a pixel spans 0.0126 radians.
  { scale: 1000, precisionLevel: 4, pieces: 497 },
] as const)('a circle at scale $scale and level $precisionLevel has $pieces sides', ({ pieces, ...options }) => {
  const renderer = recordingRenderer()
  circle().draw(renderer, { ...renderOptions, ...options })
  // A run of n sides has n + 1 points. At the largest scale, a full turn of 6.2832 over 0.01265
  // gives 496.7, hence 497.
  expect(renderer.calls[0].args[0]).toHaveLength(pieces + 1)
  dome().draw(renderer, { ...renderOptions, ...options })
  // The dome is half a turn and gets half the sides, rounded down: 497 gives 248 sides and 249
  // points.
  expect(renderer.calls[1].args[0]).toHaveLength(Math.floor(pieces / 2) + 1)
})

test('snaps to the quadrants on the arc, to its middle, centre and perpendiculars', () => {
  const arc = dome()
  const snaps = (mode: any, pos: Point, from?: Point) => round(arc.getOsnapPoints(mode, pos, 1, from))
  // The fourth quadrant, (0, -10), is missing because the dome doesn't pass through it.
  expect(snaps('quadrant', p(0, 0)).map((s: any) => s.snapPos)).toEqual([p(0, 10), p(-10, 0), p(10, 0)])
  expect(snaps('mid', p(0, 12))).toEqual([{ snapPos: p(0, 10), minDist: 2 }])
  expect(snaps('center', p(3, 4))).toEqual([{ snapPos: p(0, 0), minDist: 5 }])
  expect(snaps('perpendicular', p(0, 10.5), p(0, 30))).toEqual([{ snapPos: p(0, 10), minDist: 0.5 }])
  // The foot is far from the pointer, which is on the arc.
  expect(snaps('perpendicular', p(-6.3, 8.4), p(0, 30))).toEqual([{ snapPos: p(0, 10), minDist: 10, length: 6.324555 }])
  // The foot at (0, 10) is 5 away and the pointer isn't on the arc either, so nothing is offered.
  expect(snaps('perpendicular', p(0, 5), p(0, 30))).toEqual([])
})

// From (0, 20) to a radius of 10 the cosine is 10 / 20, so the tangent touches 60 degrees from the
// top, at (10 sin 60°, 10 cos 60°) = (8.660254, 5). From inside the circle there is no tangent.
test.each([
  { of: 'outside', from: p(0, 20), pos: p(8.5, 5.2), expected: [p(8.660254, 5)] },
  { of: 'inside', from: p(0, 5), pos: p(8.5, 5.2), expected: [] },
  { of: 'outside, with the pointer off the arc', from: p(0, 20), pos: p(2, 2), expected: [] },
])('tangent from a point $of', ({ from, pos, expected }) => {
  for (const curve of [dome(), circle()]) {
    expect(round(curve.getOsnapPoints('tangentPoint', pos, 1, from).map((s) => s.snapPos))).toEqual(expected)
  }
})

test('a tangent that began at another circle is common to both', () => {
  // With equal radii the outer common tangent is the level line y = 10, which touches the second
  // circle at (100, 10).
  const [a, b] = [circle(0, 0, 10), circle(100, 0, 10)]
  const [snap] = b.getOsnapPoints('tangentPoint', p(100, 9.9), 1, p(0, 10), { modelA: a, modelB: b })
  expect(round(snap.snapPos)).toEqual(p(100, 10))
})

test('dragging grips bends the arc through three points', () => {
  const arc = dome()
  const origin = dome()
  // Grip 2 is the middle. The circle through (10, 0), (0, -10) and (-10, 0) is the same one, but
  // the arc now takes its lower half, so isSweep flips.
  arc.moveGripPointsAt(2, p(0, -10), undefined, origin)
  expect(round(arc.attrs)).toMatchObject({ start: p(10, 0), end: p(-10, 0), radius: 10, isSweep: true })
  arc.moveGripPointsAt(2, p(10, 0), undefined, origin)
  expect(arc.attrs).toMatchObject({ radius: 10, isSweep: false })
  const before = arc.attrs
  // The middle now lies on the chord. Three points in line have no circle, so the attributes stay
  // as they were.
  arc.moveGripPointsAt(2, p(0, 0), undefined, origin)
  expect(arc.attrs).toEqual(before)
  // Grip 0 is the centre and carries the whole arc along. The shift is measured from origin, so
  // the earlier drags don't add up.
  arc.moveGripPointsAt(0, p(1, 2), undefined, origin)
  expect(arc.attrs).toMatchObject({ start: p(11, 2), end: p(-9, 2) })
})

test('stretching one end keeps the height of the arc; its centre alone moves nothing', () => {
  const arc = dome()
  // Select points are numbered differently from grips: 0 is the centre, 1 the start, 2 the end.
  arc.updateStretchModel([{ index: 0 }], p(5, 5))
  expect(arc.attrs.start).toEqual(p(10, 0))
  // A chord of 40 under a height of 10: (20² + 10²) / 20.
  arc.updateStretchModel([{ index: 1 }], p(20, 0))
  expect(arc.attrs).toMatchObject({ start: p(30, 0), end: p(-10, 0), radius: 25, isLargeArc: false })
})

test('mirrored arcs run the other way, unevenly scaled ones become elliptical', () => {
  const arc = dome({ color: '2', parent_id: '3:d' })
  // Both ends lie on the mirror axis and stay put; only the direction turns round.
  arc.mirror(p(0, 0), p(1, 0))
  expect(round(arc.attrs)).toMatchObject({ start: p(10, 0), end: p(-10, 0), isSweep: true })
  // Factors that differ by rounding are equal.
  expect(arc.transformBy({ a: 0.1 * 3, b: 0, c: 0, d: 0.3, tx: 0, ty: 0 })).toBeUndefined()
  expect(arc.attrs.radius).toBeCloseTo(3)

  // Maps x to 2x + 5 and leaves y alone: the start goes from 10 to 25, and a centre at 1 goes to
  // 7.
  const wide = { a: 2, b: 0, c: 0, d: 1, tx: 5, ty: 0 }
  const replaced = dome({ color: '2' }).transformBy(wide)
  expect(replaced).toMatchObject({ typeName: 'ellipseArc', attrs: { color: '2', rx: 20, ry: 10, start: p(25, 0) } })
  expect(circle(1, 1).transformBy(wide)).toMatchObject({ typeName: 'ellipse', attrs: { cx: 7, cy: 1, rx: 20, ry: 10 } })
})

test('parameters of an arc follow its direction, those of a circle run clockwise from the top', () => {
  const arc = dome()
  expect(arc.getParamAtPoint(p(0, 10))).toBeCloseTo(0.5)
  expect(arc.getParamAtPoint(p(0, -10))).toBeUndefined()
  expect(round([0, 0.5, 1].map((t) => arc.getPointAtParam(t)))).toEqual([p(10, 0), p(0, 10), p(-10, 0)])
  expect(round(circle().getPointAtParam(0.25))).toEqual(p(10, 0))
  expect(circle().getParamAtPoint(p(-10, 0))).toBeCloseTo(0.75)
  // Start and end of a circle meet at the top, and the answer there is exactly 0, not 1.
  expect(circle().getParamAtPoint(p(0, 10))).toBe(0)
  expect(circle().getPointAtParam(1.1)).toBeUndefined()
})

test('breaking, trimming and extending', () => {
  const whole = circle(0, 0, 10, { color: '4' })
  expect(whole.getBreakCurves(p(0, 10), p(0, 10))).toEqual([])
  // The quarter from the top to the left is taken out. What is left runs clockwise from (0, 10)
  // through three quarters of a turn, hence both flags.
  const [piece] = whole.getBreakCurves(p(0, 10), p(-10, 0)) as DbArc[]
  expect(round(piece.attrs)).toMatchObject({
    color: '4',
    start: p(0, 10),
    end: p(-10, 0),
    isLargeArc: true,
    isSweep: true,
  })

  const [first, second] = dome().getBreakCurves(p(6, 8), p(-6, 8)) as DbArc[]
  expect(round([first.attrs.end, second.attrs.start])).toEqual([p(6, 8), p(-6, 8)])

  const arc = dome()
  const wall = circle(-10, -10, 1)
  // The small wall doesn't reach (0, -10); that point comes from the cache, looked up by the
  // wall's cid. The pick at (-9, 1) is near the end of the arc, so the end is what gets extended,
  // to 270 degrees in all.
  const cache = new Map([[wall.cid, [p(0, -10)]]])
  arc.getExtendCurve(arc.getExtendTwoPoints([p(-9, 1)], [wall], cache, true))
  expect(round(arc.attrs)).toMatchObject({ start: p(10, 0), end: p(0, -10), isLargeArc: true, isSweep: false })
})

test('offsets grow outwards and give nothing when no radius is left', () => {
  expect(dome().getOffsetCurves(5)[0].attrs).toMatchObject({ start: p(15, 0), end: p(-15, 0), radius: 15 })
  // The point lies inside the circle, so the offset goes inwards and leaves 10 - 5.
  expect(dome().getOffsetCurves(5, p(0, 1))[0].attrs.radius).toBe(5)
  expect(circle().getOffsetCurves(-10)).toEqual([])
})

test('palette values keep arc and circle what they are', () => {
  const arc = dome()
  expect(['startAngle', 'endAngle', 'totalAngle'].map((key) => arc.getPropertyByKey(key))).toEqual([0, 180, 180])
  arc.setProperty('endAngle', 270)
  // An end at 270 degrees is straight below the centre, and a turn of more than 180 degrees needs
  // isLargeArc.
  expect(round(arc.attrs)).toMatchObject({ end: p(0, -10), isLargeArc: true })
  arc.setProperty('radius', 20)
  expect(round([arc.center(), arc.attrs.start])).toEqual([p(0, 0), p(20, 0)])
  arc.setProperty('centerPointX', 3)
  expect(round(arc.center())).toEqual(p(3, 0))

  const ring = circle()
  // An area of πr² = 4π means a radius of 2. The text given as a diameter afterwards changes
  // nothing.
  ring.setProperty('area', 4 * Math.PI)
  expect(ring.attrs.radius).toBeCloseTo(2)
  ring.setProperty('diameter', 'x')
  expect(ring.attrs.radius).toBeCloseTo(2)
})
