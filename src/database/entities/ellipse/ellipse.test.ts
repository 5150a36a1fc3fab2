/*
 * Checks ellipses and elliptical arcs through the entity interface: snapping, transforming, grip
 * drags, palette values, cutting, offsets and points at equal steps. Most tests start from two
 * builders that share one shape, 20 by 10 about the origin, so the expected points can be worked
 * out by hand. Results pass through a rounding helper before they are compared. Entities change in
 * place when they are dragged, rotated or mirrored, so the expectations within such a test build
 * on the steps before them.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import type { DbEllipseArc } from '../ellipseArc/ellipseArc.ts'
import ellipseArcFeature from '../ellipseArc/feature.ts'
import type { DbEllipse } from './ellipse.ts'
import ellipseFeature from './feature.ts'

/**
 * Both features are registered because breaking or trimming an ellipse creates elliptical arcs.
 */
const drawing = testDrawing([ellipseFeature, ellipseArcFeature])
const p = (x: number, y: number): Point => ({ x, y })
const UPRIGHT = Math.PI / 2
const ellipse = (more = {}) =>
  drawing.createTempEntity<DbEllipse>('ellipse', { cx: 0, cy: 0, rx: 20, ry: 10, angle: 0, ...more })
/** The upper half of the same ellipse, from right to left. */
const half = (more = {}) =>
  drawing.createTempEntity<DbEllipseArc>('ellipseArc', {
    start: p(20, 0),
    end: p(-20, 0),
    rx: 20,
    ry: 10,
    angle: 0,
    isLargeArc: false,
    isSweep: false,
    ...more,
  })
/**
 * Rounds numbers at any depth to six decimals, and the JSON round trip turns instances into plain
 * objects. Adding 0 turns a rounded -0 into 0, which `toEqual` would otherwise tell apart.
 */
const round = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, v) => (typeof v === 'number' ? Math.round(v * 1e6) / 1e6 + 0 : v))

test('quadrant points stand as the ellipse stands; an arc has those on it', () => {
  // The order is top, bottom, left, right of the unturned ellipse. A quarter turn takes the top
  // (0, 10) to (-10, 0) and the right end (20, 0) to (0, 20).
  expect(round(ellipse({ angle: UPRIGHT }).getQuadrantPoints())).toEqual([p(-10, 0), p(10, 0), p(0, -20), p(0, 20)])
  expect(round(half().getQuadrantPoints())).toEqual([p(0, 10), p(-20, 0), p(20, 0)])
  expect(half().getQuadrantPoints(true)).toHaveLength(4)
})

test('an arc without extent draws an empty group', () => {
  const renderer = recordingRenderer()
  // Start and end coincide here, so there is nothing to draw; the second call draws the normal
  // half for comparison.
  half({ end: p(20, 0) }).draw(renderer, renderOptions)
  half().draw(renderer, renderOptions)
  expect(renderer.ops()).toEqual(['drawSubGeometries', 'drawPoints'])
})

test('perpendicular and tangent feet under the pointer', () => {
  for (const curve of [ellipse(), half()]) {
    expect(round(curve.getPerpendicular(p(0, 30), p(0.3, 10), 1))).toEqual({ snapPos: p(0, 10), length: 0.3 })
    // The pointer is on the curve, but the foot (0, 10) is about 15 away, far beyond the tolerance
    // of 1.
    expect(curve.getPerpendicular(p(0, 30), p(15, 6.6), 1)).toBeUndefined()
    // The tangent from (20, 30) is the vertical line x = 20, which touches at (20, 0), half a unit
    // from the pointer.
    expect(round(curve.getTangent(p(20, 30), p(20, 0.5), 1))).toEqual({ snapPos: p(20, 0), minDist: 0.5 })
  }
})

test.each([
  { at: p(0, 9.9), outside: false },
  { at: p(0, 10.1), outside: true },
  { at: p(0, -9.9), outside: false },
])('($at.x, $at.y) lies outside: $outside', ({ at, outside }) => {
  expect(ellipse().isPointOutside(at)).toBe(outside)
  // The arc is judged by its whole ellipse, so (0, -9.9) is inside although the arc covers just
  // the upper half.
  expect(half().isPointOutside(at)).toBe(outside)
})

test('transformations: a turned ellipse keeps its radii, an unevenly scaled one gets the axes of its image', () => {
  const turned = ellipse()
  turned.rotate(UPRIGHT, p(20, 0))
  // The centre lies 20 to the left of the pivot, and a quarter turn puts it 20 below, at (20,
  // -20).
  expect(round(turned.attrs)).toMatchObject({ cx: 20, cy: -20, rx: 20, ry: 10, angle: round(UPRIGHT) })
  // The first axis now stands upright, so tripling y stretches rx from 20 to 60 and leaves ry
  // alone.
  turned.transformBy({ a: 1, b: 0, c: 0, d: 3, tx: 0, ty: 0 })
  expect(round(turned.attrs)).toMatchObject({ cx: 20, cy: -60, rx: 60, ry: 10 })
  const arc = half()
  arc.mirror(p(0, 0), p(0, 1))
  // Mirroring swaps the sides of the two ends and reverses the direction, so the arc still runs
  // over the top.
  expect(round(arc.attrs)).toMatchObject({ start: p(-20, 0), end: p(20, 0), isSweep: true })
  expect(round(arc.getMidPoints())).toEqual([])
  expect(round(arc.mid())).toEqual(p(0, 10))
})

test('dragging the axes of an arc takes its ends along', () => {
  const arc = half()
  arc.moveGripPointsAt(4, p(40, 0))
  expect(round(arc.attrs)).toMatchObject({ rx: 40, ry: 10, start: p(40, 0), end: p(-40, 0) })
  arc.moveGripPointsAt(1, p(0, 30))
  expect(round(arc.attrs)).toMatchObject({ rx: 40, ry: 30, start: p(40, 0) })

  // At 45 degrees of eccentric angle, an end of its own.
  const free = half({ start: p(20 * Math.SQRT1_2, 10 * Math.SQRT1_2) })
  expect(free.getGripPoints()).toHaveLength(6)
  free.moveGripPointsAt(4, p(40, 0))
  // The end keeps its eccentric angle of 45 degrees, so just its x grows with rx.
  expect(round(free.attrs.start)).toEqual(round(p(40 * Math.SQRT1_2, 10 * Math.SQRT1_2)))
  free.moveGripPointsAt(5, p(0, 99))
  // Grip 5 is the free start. The pointer at (0, 99) is brought back onto the ellipse at (0, 10),
  // leaving a quarter.
  expect(round(free.attrs)).toMatchObject({ start: p(0, 10), end: p(-40, 0), isLargeArc: false })
  const arrows = half({ start: p(12, 8), end: p(-12, 8) })
    .getGripPoints()
    .filter(({ type }) => type === 'vertexArrow')
  // (12, 8) is on the ellipse, since 0.36 + 0.64 = 1, and away from the axis ends, so both ends
  // are free.
  expect(round(arrows.map(({ x, y }) => p(x, y)))).toEqual([p(12, 8), p(-12, 8)])
  // Both ends are drawn out downwards; an arrow that isn't turned points up.
  for (const { rotate = 0 } of arrows) expect(Math.cos((rotate * Math.PI) / 180)).toBeLessThan(0)
})

test('an angle set in the palette reads back', () => {
  for (const angle of [0, 1, UPRIGHT, 2.5, 4]) {
    const arc = half({
      start: ellipse({ angle }).getPointAtParam(1),
      end: ellipse({ angle }).getPointAtParam(2),
      angle,
    })
    for (const degrees of [30, 200, 300]) {
      arc.setProperty('endAngle', degrees)
      expect(arc.getPropertyByKey('endAngle')).toBeCloseTo(degrees)
      // An end that is set must stay on the same ellipse, so the centre may not drift over
      // repeated edits.
      expect(round(arc.center())).toEqual(p(0, 0))
    }
  }
})

test('pieces', () => {
  const whole = ellipse({ color: '4' })
  expect(whole.getBreakCurves(p(20, 0), p(20, 0))).toEqual([])
  const [rest] = whole.getBreakCurves(p(0, 10), p(-20, 0))
  // Clockwise from the top to the left end passes the right and the bottom, three quarters, hence
  // the large arc.
  expect(round(rest.attrs)).toMatchObject({
    color: '4',
    start: p(0, 10),
    end: p(-20, 0),
    isSweep: true,
    isLargeArc: true,
  })
  const [first, second] = half().getSplitCurves(p(0, 10))
  expect(round([first.attrs.end, second.attrs.start, second.attrs.end])).toEqual([p(0, 10), p(0, 10), p(-20, 0)])
  expect(round(whole.createTrimPreviewEntity([p(0, 10), p(20, 0)])!.attrs)).toMatchObject({
    start: p(20, 0),
    end: p(0, 10),
    isSweep: false,
  })
  expect(half().getOffsetCurves(5)[0].attrs).toMatchObject({ rx: 25, ry: 15 })
  // Ten inwards would bring ry to 0, so the arc keeps its size.
  expect(half().getOffsetCurves(-10)[0].attrs).toMatchObject({ rx: 20, ry: 10 })
})

test('equal steps along the ellipse include its start where they close it', () => {
  const circle = { rx: 10, ry: 10 }
  const quarter = (Math.PI * 10) / 2
  const around = round(ellipse(circle).getEqualDistancePoints(quarter))
  // Four quarter steps fill the circumference, and the last one lands on the start.
  expect(around).toEqual([p(0, 10), p(-10, 0), p(0, -10), p(10, 0)])
  const arc = half({ ...circle, start: p(10, 0), end: p(-10, 0) })
  // The second step would fall on the end of the arc, which is left out.
  expect(round(arc.getEqualDistancePoints(quarter))).toEqual([p(0, 10)])
})

test('a selected arc shows the rest of its ellipse beside itself', () => {
  const quarter = half({ end: p(0, 10) })
  const [rest] = quarter.createAssistantEntityIfSelected() as DbEllipseArc[]
  expect(round([rest.start(), rest.end()])).toEqual([p(0, 10), p(20, 0)])
  // Arc and rest together make up the full ellipse without gap or overlap.
  expect(rest.getLength() + quarter.getLength()).toBeCloseTo(ellipse().getLength())
})
