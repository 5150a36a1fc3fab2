/*
 * Checks splines through the entity's own methods, in a drawing set up with the spline feature
 * alone. Two factories build the same five points either as fit points or as control points, and
 * cases that should hold for both forms run over `kinds`. Results are mostly judged by distances
 * to the curve, since a cut or offset spline may be described by other points than the one it came
 * from.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { GeoSelect } from '#database/core/objects/geoSelect.ts'
import splineFeature from './feature.ts'
import type { DbSpline } from './spline.ts'

const drawing = testDrawing([splineFeature])
const p = (x: number, y: number): Point => ({ x, y })
/**
 * Five points at degree 3 need 5 + 3 + 1 = 9 knots, which the cases with knots rely on.
 */
const wave = [p(0, 0), p(10, 10), p(20, 0), p(30, 10), p(40, 0)]
const make = (attrs: object) => drawing.createTempEntity<DbSpline>('spline', { degree: 3, ...attrs })
/**
 * With `Chord` the curve depends on the distances between its points, which the uneven scaling
 * below needs.
 */
const fitted = (more = {}) => make({ type: 'fitPoint', fitPoints: wave, knotParameterization: 'Chord', ...more })
const controlled = (more = {}) => make({ type: 'controlPoint', controlPoints: wave, ...more })
/**
 * Factories rather than entities, so that each case starts from a spline of its own.
 */
const kinds = [
  { of: 'fit points', spline: fitted },
  { of: 'control points', spline: controlled },
]
const near = (a: Point, b: Point) => expect(distance(a, b)).toBeLessThan(1e-6)

// Without a type only the type is reported, as the checks of the lists depend on it. The last case
// passes because a fitted curve with its own parameterization lives by its control points.
test.each([
  { of: 'no type', attrs: {}, errors: 1, text: 'Type' },
  { of: 'no fit points', attrs: { type: 'fitPoint' }, errors: 1, text: 'fitPoints' },
  { of: 'no control points', attrs: { type: 'controlPoint' }, errors: 1, text: 'controlPoints' },
  {
    of: 'control points of its own for a fitted curve',
    attrs: { type: 'fitPoint', knotParameterization: 'CustomParameterization', controlPoints: wave },
    errors: 0,
  },
])('a record with $of', ({ attrs, errors, text }) => {
  const found = make(attrs).validAttrs()
  expect(found).toHaveLength(errors)
  if (text) expect(found[0]).toContain(text)
})

test('lists that do not fit each other are made to', () => {
  const knots = [0, 0, 0, 0, 1, 2, 2, 2, 2]
  expect(controlled({ knots }).attrs.knots).toEqual(knots)
  // Eight knots are one too few for five points, and the whole list is dropped.
  expect(controlled({ knots: knots.slice(1) }).attrs.knots).toEqual([])
  // There are no control points to keep, so the record goes back to being fitted through its
  // points.
  expect(fitted({ knotParameterization: 'CustomParameterization' }).attrs.knotParameterization).toBe('Chord')
})

test('a closed spline of straight sides returns to its first point', () => {
  const ring = controlled({ controlPoints: wave.slice(0, 3), degree: 1, closed: true })
  // Three points give three sides, the last one ending at the first point again.
  expect(ring.toPolylineItem().map(({ endPoint }) => endPoint)).toEqual([p(10, 10), p(20, 0), p(0, 0)])
})

test.each(kinds)('a spline by $of is drawn finely enough for the view', ({ spline }) => {
  const renderer = recordingRenderer()
  const drawn = spline()
  drawn.draw(renderer, { ...renderOptions, precisionLevel: 4 })
  drawn.draw(renderer, { ...renderOptions, precisionLevel: 4, scale: 400 })
  const [coarse, fine] = renderer.calls.map(({ args }) => args[0] as Point[])
  // The steps grow with the square root of the scale, so 400 times the scale can ask for up to 20
  // times the points. The least number per stretch raises the coarse count, hence the lower bound
  // of 5.
  expect(fine.length).toBeGreaterThan(5 * coarse.length)
  const { nurbsCurve } = drawn.toGeo()
  for (let i = 1; i < fine.length; i++) {
    const middle = p((fine[i - 1].x + fine[i].x) / 2, (fine[i - 1].y + fine[i].y) / 2)
    // The middle of a chord is tested because it lies well away from the two ends that are on the
    // curve. Multiplying by 400 measures the gap as the view shows it.
    expect(nurbsCurve.nearest([middle.x, middle.y]).distance * 400).toBeLessThan(0.25)
  }
})

test('a record that makes no curve shows the chain of its points', () => {
  const renderer = recordingRenderer()
  make({ type: 'controlPoint' }).draw(renderer, renderOptions)
  // Degree 9 is too high for five points, and the weights include zero and a negative one; drawing
  // must still not throw.
  controlled({ degree: 9, closed: true, weights: [1, -1, 0, 1, 1] }).draw(renderer, renderOptions)
  expect(renderer.calls.length).toBeGreaterThan(0)
})

test('dragging a grip moves the curve there', () => {
  const spline = fitted()
  spline.moveGripPointsAt(2, p(20, 30))
  expect(spline.getNearest(p(20, 30), 1e-6)?.minDist).toBeCloseTo(0)
  const before = spline.attrs
  // There are only five grips, so index 9 must leave the very same attributes object in place.
  spline.moveGripPointsAt(9, p(0, 0))
  expect(spline.attrs).toBe(before)
  // The window's `y` is its upper edge: it spans 39 to 41 and -1 to 1, and so holds just the last
  // point, (40, 0).
  spline.updateStretchModel(spline.getSelectPoints({ x: 39, y: 1, width: 2, height: 2 }), p(5, 5))
  expect(spline.getFitOrControlPoints().slice(3)).toEqual([p(30, 10), p(45, 5)])
})

test.each(kinds)('a spline by $of is cut and broken where it is picked', ({ spline }) => {
  const whole = spline({ color: '3' })
  const { nurbsCurve } = whole.toGeo()
  const { start, end } = nurbsCurve
  // The points carry their parameter `u`, which spares a search for the nearest place on the
  // curve.
  const [a, b] = [0.3, 0.7].map((t) => {
    const u = start + (end - start) * t
    const [x, y] = nurbsCurve.pointAt(u)
    return { x, y, u }
  })
  const halves = whole.getSplitCurves(a)
  expect(halves).toHaveLength(2)
  near(halves[0].getEndPoints()[1], a)
  near(halves[1].getEndPoints()[0], a)
  expect(halves[0].getLength() + halves[1].getLength()).toBeCloseTo(whole.getLength())
  expect(whole.getSplitSpline([b, a])).toHaveLength(3)

  // The order in which the two points are picked must not matter.
  for (const [first, second] of [
    [a, b],
    [b, a],
  ]) {
    const pieces = whole.getBreakCurves(first, second) as DbSpline[]
    expect(pieces.map(({ attrs }) => attrs.color)).toEqual(['3', '3'])
    near(pieces[0].getEndPoints()[1], a)
    near(pieces[1].getEndPoints()[0], b)
  }
  // Nothing lies before the start of the curve, so one piece remains.
  const [rest, ...others] = whole.getBreakCurves({ ...wave[0], u: start }, b) as DbSpline[]
  expect(others).toEqual([])
  near(rest.getEndPoints()[0], b)
  // The span from `a` to the last point is removed, leaving the part up to `a`. The result is a
  // description, from which an entity is made first.
  const [trimmed] = whole.getTrimResult([[a, wave[4]]])
  near((make(trimmed.attrs) as DbSpline).getEndPoints()[1], a)
})

test('the pieces of a fitted spline are edited by points on the curve', () => {
  const [piece] = fitted().getSplitCurves(p(20, 0))
  expect(piece.attrs).toMatchObject({ type: 'fitPoint', knotParameterization: 'CustomParameterization', fitPoints: [] })
  // The piece has no fit points; its grips come from its knots, which lie where the curve passed
  // the old fit points.
  const grips = piece.getGripPoints()
  near(grips[0], p(0, 0))
  near(grips[1], p(10, 10))
  piece.moveGripPointsAt(1, p(10, 14))
  expect(piece.getNearest(p(10, 14), 1e-3)).toBeDefined()
})

test('points are added and deleted, but not twice and not below two', () => {
  const spline = fitted()
  // The point (10, 10) is already there, so the count stays at five.
  spline.handleAddGripPoint(0, p(10, 10))
  expect(spline.getGripPoints()).toHaveLength(5)
  spline.handleAddGripPoint(0, p(5, 2))
  expect(spline.getGripPoints()[1]).toEqual(p(5, 2))
  // Six points shrink to two after four deletions, and the last two calls do nothing.
  for (let i = 0; i < 6; i++) spline.handleDelGripPoint(0)
  expect(spline.getGripPoints()).toEqual([p(30, 10), p(40, 0)])
  expect(spline.getVertexEditorInfo(0).map(({ type }) => type)).toEqual(['MV', 'ADD'])
})

test('offset keeps its distance; none gives the spline itself', () => {
  const spline = fitted()
  expect(spline.getOffsetCurves(0)).toEqual([spline])
  const [beside] = spline.getOffsetCurves(1, p(20, -50)) as DbSpline[]
  expect(spline.getNearest(beside.getEndPoints()[0], 2)?.minDist).toBeCloseTo(1)
  expect(beside.attrs).toMatchObject({ type: 'fitPoint', knots: [] })

  for (const closed of [false, true]) {
    const bent = controlled({ closed })
    const [parallel] = bent.getOffsetCurves(1, p(20, -50)) as DbSpline[]
    expect(parallel.attrs).toMatchObject({ type: 'controlPoint', closed })
    // One digit of precision allows a deviation of 0.05 from the distance.
    for (const at of parallel.getTessellationPoints()) expect(bent.toGeo().getNearest(at).minDist).toBeCloseTo(1, 1)
  }
})

test('closing in the palette drops the knots', () => {
  const spline = controlled({ knots: [0, 0, 0, 0, 1, 2, 2, 2, 2] })
  spline.setProperty('closed', true)
  expect(spline.attrs).toMatchObject({ closed: true, knots: [] })
  // Counted from 1, so this is the point (10, 10), whose `x` must survive the change of `y`.
  spline.setProperty('currentControlPoint', 2)
  spline.setProperty('y', 25)
  expect([spline.getPropertyByKey('x'), spline.getPropertyByKey('y')]).toEqual([10, 25])
})

test.each([{ closed: false }, { closed: true }])(
  'scaled unevenly a fitted curve keeps its course: %o',
  ({ closed }) => {
    // Stretching 3 times across and 0.5 times up changes the ratios between the points' distances,
    // so fitting the moved points again would give another curve.
    const stretch = { a: 3, b: 0, c: 0, d: 0.5, tx: 7, ty: 0 }
    const before = fitted({ closed })
    const after = fitted({ closed })
    after.transformBy(stretch)
    expect(after.closed()).toBe(closed)
    for (const { x, y } of before.getTessellationPoints())
      expect(after.getNearest(p(3 * x + 7, y / 2), 1e-6)).toBeDefined()
  },
)

test('a turned window holds the drawn curve, though control points lie outside', () => {
  // The top of the arch is halfway up to the middle point.
  const arch = controlled({ degree: 2, controlPoints: [p(0, 0), p(50, 100), p(100, 0)] })
  // The window reaches from 60 down to -20 and the arch rises to 0.5 * 100 = 50, so it fits. With
  // the upper edge at 45 it does not.
  const window = { x: -10, y: 60, width: 120, height: 80 }
  expect(GeoSelect.contain(arch, { ...window, angle: 0.01 })).toBe(true)
  expect(GeoSelect.contain(arch, { ...window, y: 45, angle: 0.01 })).toBe(false)
})
