/*
 * Checks points by the calls they make on a recording renderer, and by their boxes, snaps and icon
 * events. The point helper builds a temporary entity at (100, 50) in a drawing whose variables the
 * test chooses, because these decide the figure when the point has no type of its own. The view is
 * fixed, so sizes relative to it can be worked out by hand. The last two tests cover faces and the
 * empty entity.
 */
import { expect, test, vi } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { SystemVariable } from '#database/core/drawing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import emptyFeature from '../empty/feature.ts'
import { type DbFace, removeDupFace } from '../face/face.ts'
import faceFeature from '../face/feature.ts'
import pointFeature from './feature.ts'
import { DbPoint } from './point.ts'

const features = [pointFeature, faceFeature, emptyFeature]
const p = (x: number, y: number): Point => ({ x, y })
/**
 * The first argument sets up the drawing, `more` the point itself.
 */
const point = (systemVariable: SystemVariable, more = {}) =>
  testDrawing(features, { systemVariable }).createTempEntity<DbPoint>('point', { x: 100, y: 50, ...more })
/** A view of 1000 by 800 pixels at 2 pixels a unit: its shorter side shows 400 units. */
const view = { ...renderOptions, scale: 2 }

// The calls are listed in order: the parts come first and drawSubGeometries, which groups them,
// last. Blank and hidden points have no parts, which leaves the group alone.
test.each([
  { of: 'a plain point', variables: {}, more: { pointSize: 0 }, ops: ['drawPoint'] },
  {
    of: 'a point with a dot of its own',
    variables: { pointType: 4 },
    more: { pointType: 1, pointSize: 1.5 },
    ops: ['drawPoint'],
  },
  { of: 'a blank point', variables: { pointType: 2 }, ops: ['drawSubGeometries'] },
  { of: 'a circle with a dot', variables: { pointType: 6 }, ops: ['drawPoints', 'drawPoint', 'drawSubGeometries'] },
  { of: 'a filled circle', variables: { pointType: 21 }, ops: ['drawMeshPoints', 'drawSubGeometries'] },
  { of: 'a hidden point', variables: {}, more: { visibility: false }, ops: ['drawSubGeometries'] },
])('$of is drawn', ({ variables, more, ops }) => {
  const renderer = recordingRenderer()
  const drawn = point(variables, more)
  drawn.draw(renderer, view)
  expect(renderer.ops()).toEqual(ops)
  // The third argument of drawPoint is the size. The plain point has 0 and falls back to 3, the
  // other dot keeps its 1.5.
  if (ops[0] === 'drawPoint') expect(renderer.calls[0].args[2]).toBe(drawn.attrs.pointSize || 3)
})

test('on the layer of definition points every point is a dot', () => {
  const mark = point({ pointType: 4 })
  // Defines the layer directly on the entity, so the test drawing needs no layer of that name.
  Object.defineProperty(mark, 'layer', { value: { attrs: { name: 'DEFPOINTS' } } })
  const renderer = recordingRenderer()
  mark.draw(renderer, view)
  expect(renderer.ops()).toEqual(['drawPoint'])
})

test('a figure follows the size of the view', () => {
  const cross = point({ pointType: 4 })
  const renderer = recordingRenderer()
  cross.draw(renderer, view)
  // 5 percent of 400 units, and half of that to either side.
  expect(renderer.calls.at(-1)?.args[0]).toEqual({ scale: p(10, 10), rotate: 0, translate: p(100, 50) })
  // The box is read after drawing, since drawing is what sets the size of a figure that follows
  // the view.
  expect(cross.bbox()).toEqual({ minX: 90, minY: 40, maxX: 110, maxY: 60 })
  // At 4 pixels a unit the shorter side shows 200 units, so the figure is 10 units large and
  // reaches 5 to either side. The box kept from the first draw must not survive.
  cross.draw(renderer, { ...view, scale: 4 })
  expect(cross.bbox()).toEqual({ minX: 95, minY: 45, maxX: 105, maxY: 55 })
  expect(cross.drawScale).toBe(4)
})

test('a pointer on a line of the figure snaps to the point itself', () => {
  const plus = point({ pointType: 3, pointStyle: 'absolute', pointSize: 20 })
  // The pointer is more than 8 units from the point but 0.5 from the level stroke, which runs from
  // x = 90 to 110. The distance is that of the stroke, the position that of the point.
  expect(plus.getOsnapPoints('nearest', p(108, 50.5), 1)).toEqual([{ snapPos: p(100, 50), minDist: 0.5 }])
  // Here the level stroke is 5 units away and the upright one 8, both beyond the tolerance of 1.
  expect(plus.getOsnapPoints('nearest', p(108, 55), 1)).toEqual([])
  // The rectangle extends down from its y: 49 to 51 meets the stroke at y = 50, while 54 to 56 in
  // the next check misses it.
  expect(plus.isIntersectedWith({ x: 107, y: 51, width: 2, height: 2 })).toBe(true)
  expect(plus.isIntersectedWith({ x: 107, y: 56, width: 2, height: 2 })).toBe(false)
})

// A figure gives its icon the drawing's point size as scale. The dot is created without a scale
// and shows 1, and a blank point has no icon, so no event is sent.
test.each([
  {
    of: 'a figure',
    variables: { pointStyle: 'relative', pointType: 7, pointSize: 4 },
    icon: { type: 'circle', scaleX: 4 },
  },
  { of: 'a dot', variables: { pointStyle: 'absolute' }, icon: { type: 'point', scaleX: 1 } },
  { of: 'nothing', variables: { pointStyle: 'relative', pointType: 2 }, icon: undefined },
])('before it is erased, a point takes back the icon of $of', ({ variables, icon }) => {
  const erased = point(variables)
  const removed = vi.fn()
  // The listener has to be there before the call, because the event is sent during it.
  erased.drawing.events.onRemoveIcon.addEventListener(removed)
  erased.removePointIcon()
  if (icon) expect(removed).toHaveBeenCalledExactlyOnceWith([expect.objectContaining(icon)])
  else expect(removed).not.toHaveBeenCalled()
})

test('icons exist for the codes 3 to 20', () => {
  // The method is passed without its class, which works because it does not use `this` and ignores
  // the index that map adds.
  expect([2, 3, 20, 21].map(DbPoint.getPointStyle)).toEqual([
    undefined,
    'levelAndVerticalLine',
    'rectCircleVerticalLine',
    undefined,
  ])
})

test('faces show their outline, and repeated ones are dropped', () => {
  const drawing = testDrawing(features)
  const face = (...points: Point[]) => drawing.createTempEntity<DbFace>('face', { points, lineType: 'DASHED' })
  const corners = [p(0, 0), p(10, 0), p(0, 10)]
  const renderer = recordingRenderer()
  face(...corners).draw(renderer, view)
  face().draw(renderer, view)
  // Three sides and their group belong to the first face; the face without points gives just an
  // empty group.
  expect(renderer.ops()).toEqual(['drawPoints', 'drawPoints', 'drawPoints', 'drawSubGeometries', 'drawSubGeometries'])
  // The outline is drawn continuous although the face was created with the line type DASHED.
  expect(renderer.calls[0].args[1].lineType.name).toBe('Continuous')

  const [first, again, inside, apart] = [
    face(...corners),
    face(...corners),
    face(p(1, 1), p(2, 1), p(1, 2)),
    face(p(20, 0), p(21, 0), p(20, 1)),
  ]
  // `again` has the corners of `first` and is dropped, while `inside` is kept although it lies
  // within `first`. The result does not follow the input order: `apart` went in first and comes
  // out last.
  expect(removeDupFace([apart, first, inside, again])).toEqual([first, inside, apart])

  expect(apart.bbox().minX).toBe(20)
  apart.translate(p(100, 0))
  apart.rotate(Math.PI / 2, p(120, 0))
  apart.scale(p(120, 0), 10)
  // The corners (20, 0), (21, 0), (20, 1) move to (120, 0), (121, 0), (120, 1). The quarter turn
  // makes them (120, 0), (120, 1), (119, 0), and the scaling (120, 0), (120, 10), (110, 0).
  expect(apart.bbox()).toEqual({ minX: 110, minY: 0, maxX: 120, maxY: 10 })
})

test('an empty entity leaves a dot without size', () => {
  const renderer = recordingRenderer()
  const empty = testDrawing(features).createTempEntity('empty', {})
  empty.draw(renderer, view)
  // Created without attributes, the entity is still drawn, at the origin and with size 0.
  expect(renderer.calls[0].args).toEqual([p(0, 0), '7', 0])
  expect(empty.bbox()).toEqual({ minX: 0, minY: 0, maxX: 0, maxY: 0 })
})
