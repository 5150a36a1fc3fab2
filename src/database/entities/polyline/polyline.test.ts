/*
 * Checks the polyline entity through its public methods, in a test drawing that also knows lines,
 * arcs and circles. Most cases start from two small shapes, an open path of three segments and a
 * closed square with only three stored sides, so expected points can be worked out by hand. Both
 * are functions that build a new entity per call, because many of the tested methods change the
 * entity itself.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import arcFeature from '../arc/feature.ts'
import circleFeature from '../circle/feature.ts'
import lineFeature from '../line/feature.ts'
import polylineFeature from './feature.ts'
import type { DbPolyline } from './polyline.ts'

/**
 * Exploding makes lines and arcs, and the fillet test needs a line and a circle, so their features
 * are registered as well.
 */
const drawing = testDrawing([lineFeature, arcFeature, circleFeature, polylineFeature])
const p = (x: number, y: number): Point => ({ x, y })
/**
 * With one width given, the end takes the same width, so the band is even.
 */
const line = (a: Point, b: Point, startWidth = 0, endWidth = startWidth): PolylineItem => ({
  type: 'line',
  startPoint: a,
  endPoint: b,
  startWidth,
  endWidth,
})
/** A half circle, counter-clockwise. */
const half = (a: Point, b: Point): PolylineItem => ({
  ...line(a, b),
  type: 'arc',
  radius: Math.hypot(b.x - a.x, b.y - a.y) / 2,
  isLargeArc: false,
  isSweep: false,
})
const make = (dataArray: PolylineItem[], more = {}) =>
  drawing.createTempEntity<DbPolyline>('polylinePlus', { dataArray, ...more })
/** Along the x axis to 10 and 20, then up to (20, 10). */
const path = (more = {}) => make([line(p(0, 0), p(10, 0)), line(p(10, 0), p(20, 0)), line(p(20, 0), p(20, 10))], more)
/** A square whose last side is not stored. */
const square = (more = {}) =>
  make([line(p(0, 0), p(10, 0)), line(p(10, 0), p(10, 10)), line(p(10, 10), p(0, 10))], { closed: true, ...more })
/**
 * Rounds every number to six decimals, however deeply nested, so that arc arithmetic can be
 * compared exactly. Adding 0 turns -0 into 0, which `toEqual` would tell apart. The trip through
 * JSON also drops undefined fields.
 */
const round = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, v) => (typeof v === 'number' ? Math.round(v * 1e6) / 1e6 + 0 : v))
const verticesOf = (entity: unknown) => round((entity as DbPolyline).getEndPoints())

test('a closed polyline has its last side whether it was drawn or not', () => {
  const ring = square()
  // The fourth side, from (0, 10) back to (0, 0), is added on reading. Four items give 4 middles,
  // 4 ends and the first start, which makes nine grips.
  expect(ring.dataArray()).toHaveLength(4)
  expect(ring.getGripPoints()).toHaveLength(9)
  expect(ring.getLength()).toBe(40)
  expect(ring.explode()).toHaveLength(4)
  // So the palette has four vertices, and beyond them none.
  ring.setProperty('topIndex', 5)
  expect(ring.getPropertyByKey('topIndex')).toBe(4)
  ring.draw(recordingRenderer(), renderOptions)
  // Neither reading nor drawing writes the added side into the record.
  expect(ring.attrs.dataArray).toHaveLength(3)
})

// Closing stores the missing side, so three items become four, while opening the square leaves its
// three stored ones. A single segment gets no way back over itself.
test.each([
  { of: 'closing an open one', polyline: path, closed: true, count: 4 },
  { of: 'opening a closed one', polyline: square, closed: false, count: 3 },
  { of: 'closing a single segment', polyline: () => make([line(p(0, 0), p(1, 0))]), closed: true, count: 1 },
])('$of', ({ polyline, closed, count }) => {
  const record = polyline().getPolylineAttributes(closed)
  expect(record.closed).toBe(closed)
  expect(record.dataArray).toHaveLength(count)
})

// The messages say, in Chinese, that `dataArray` must be a non-empty array and that it holds an
// arc with a negative radius.
test('an invalid record says what is wrong', () => {
  expect(make([]).validAttrs()).toEqual(["字段 'dataArray' 需要是一个非空数组"])
  const broken = { ...half(p(0, 0), p(1, 0)), radius: -1 } as PolylineItem
  expect(make([broken]).validAttrs()).toEqual(["字段 'dataArray' 存在负半径的圆弧"])
})

// A width of exactly 0.1 still counts as thin. At width 0.2, a length of 10 is 50 widths and gets
// a band, but 1e6 is five million widths, beyond the limit of one million.
test.each([
  { width: 0.1, length: 10, wide: 0 },
  { width: 0.2, length: 10, wide: 1 },
  { width: 0.2, length: 1e6, wide: 0 },
])('width $width over a length of $length is drawn with $wide bands', ({ width, length, wide }) => {
  const renderer = recordingRenderer()
  make([line(p(0, 0), p(length, 0), width)]).draw(renderer, renderOptions)
  expect(renderer.ops()).toEqual(['drawPoints', ...Array(wide).fill('drawPolyline'), 'drawSubGeometries'])
})

test('the box holds the bulge of arcs and the width of bands', () => {
  // The half circle has its center at (10, 10) and radius 10, so it reaches x = 20 although both
  // of its ends lie at x = 10.
  expect(make([line(p(0, 0), p(10, 0)), half(p(10, 0), p(10, 20))]).bbox()).toEqual({
    minX: 0,
    minY: 0,
    maxX: 20,
    maxY: 20,
  })
  // Width 4 adds 2 on either side of the line and nothing beyond its ends.
  expect(make([line(p(0, 0), p(10, 0), 4)]).bbox()).toEqual({ minX: 0, minY: -2, maxX: 10, maxY: 2 })
})

test('matching properties takes over one width for all, not several', () => {
  const target = path()
  // The second item ends in width 7, so the source has no single width and the target keeps its
  // zeros.
  target.format(make([line(p(0, 0), p(1, 0), 5), line(p(1, 0), p(2, 0), 5, 7)]))
  expect(target.attrs.dataArray[0].startWidth).toBe(0)
  target.format(make([line(p(0, 0), p(1, 0), 5)]))
  expect(target.attrs.dataArray.map((item) => item.endWidth)).toEqual([5, 5, 5])
})

test('snaps to the segment under the pointer', () => {
  const polyline = make([line(p(0, 0), p(10, 0)), half(p(10, 0), p(10, 20)), half(p(10, 20), p(10, 60))])
  const snaps = (mode: any, pos: Point, from?: Point) => round(polyline.getOsnapPoints(mode, pos, 1, from))
  // The pointer is about 10.01 from the center, so it is within reach of the arc of radius 10. At
  // (14, 10) it is 6 away from the arc, and being near the center does not help.
  expect(snaps('center', p(20, 10.5))).toMatchObject([{ snapPos: p(10, 10) }])
  expect(snaps('center', p(14, 10))).toEqual([])
  // Middles are offered for all segments, wherever the pointer is.
  expect(snaps('mid', p(0, 0)).map((s: any) => s.snapPos)).toEqual([p(5, 0), p(20, 10), p(30, 40)])
  // The foot of the perpendicular from (7, 5) is (7, 0). The distance 3 fits the point (4, 0) on
  // the segment; from the pointer itself it would be about 3.04.
  expect(snaps('perpendicular', p(4, 0.5), p(7, 5))).toEqual([{ snapPos: p(7, 0), minDist: 3 }])
  // The vertical line x = 20 through (20, -30) touches the first arc at (20, 10).
  expect(snaps('tangentPoint', p(20, 10.2), p(20, -30))).toMatchObject([{ snapPos: p(20, 10) }])
  // The middle of the area is offered only with the pointer inside a closed shape; the next two
  // lines try a point outside and an open path.
  expect(square().getOsnapPoints('geoCenter', p(4, 5), 1)).toEqual([{ snapPos: p(5, 5), minDist: 1, minIndex: 0 }])
  expect(square().getOsnapPoints('geoCenter', p(14, 5), 1)).toEqual([])
  expect(path().getOsnapPoints('geoCenter', p(15, 5), 1)).toEqual([])
  // The pointer is half a unit beside the last segment's line, so the snap drops onto x = 20 and
  // names the end it extends from.
  expect(path().getExtensionWithStartPoints(p(20.5, 14), 1, [p(0, 5), p(20, 10)])).toMatchObject({
    snapPos: p(20, 14),
    startPos: p(20, 10),
    type: 'line',
  })
})

test('grips: the first vertex of a ring is one, a middle drags its segment', () => {
  const ring = square()
  ring.moveGripPointsAt(0, p(-5, -5))
  // The start of the first side and the end of the closing side move together, so the ring stays
  // closed.
  expect(verticesOf(ring)).toEqual([p(-5, -5), p(10, 0), p(10, 10), p(0, 10), p(-5, -5)])
  const open = path()
  // Grip 3 is the middle of the second segment, at (15, 0). Dragging it up by 5 moves both ends of
  // that segment, and its neighbours follow with the ends they share.
  open.moveGripPointsAt(3, p(15, 5))
  expect(verticesOf(open)).toEqual([p(0, 0), p(10, 5), p(20, 5), p(20, 10)])
})

test('the grip menu offers what the grip can do', () => {
  const names = (polyline: DbPolyline, grip: number) =>
    polyline.getVertexEditorInfo(grip).map(({ name }) => name.replace('noun.vertexEditor.', ''))
  // A lone segment can neither lose a vertex nor change its type.
  expect(names(make([line(p(0, 0), p(1, 0))]), 0)).toEqual(['stretch', 'add'])
  expect(names(path(), 2)).toEqual(['stretch', 'add', 'del'])
  expect(names(path(), 3)).toEqual(['stretch', 'add', 'toArc'])
  expect(names(make([line(p(0, 0), p(1, 0)), half(p(1, 0), p(1, 2))]), 3)).toEqual(['stretch', 'add', 'toLine'])
})

// Vertex grips are even, so grip 6 is vertex 3, the end of the path. In the square, removing the
// shared vertex joins the last side to the first, and the ring now starts and ends at (10, 0).
test.each([
  { of: 'the first', polyline: path, grip: 0, left: [p(10, 0), p(20, 0), p(20, 10)] },
  { of: 'an inner', polyline: path, grip: 2, left: [p(0, 0), p(20, 0), p(20, 10)] },
  { of: 'the last', polyline: path, grip: 6, left: [p(0, 0), p(10, 0), p(20, 0)] },
  { of: 'the shared first', polyline: square, grip: 0, left: [p(10, 0), p(10, 10), p(0, 10), p(10, 0)] },
])('deleting $of vertex', ({ polyline, grip, left }) => {
  const changed = polyline()
  changed.handleDelGripPoint(grip)
  expect(verticesOf(changed)).toEqual(left)
})

test('segments turn into arcs through the pointer and back, and take new vertices', () => {
  const polyline = make([line(p(0, 0), p(10, 0), 3), line(p(10, 0), p(20, 0))])
  // The arc through (0, 0), (5, -5) and (10, 0) has radius 5. The call returns 1 when the segment
  // has become an arc and 0 when it is a line again.
  expect(polyline.handleCustomGripPoint(1, polyline, p(5, -5))).toBe(1)
  expect(round(polyline.attrs.dataArray[0])).toMatchObject({ type: 'arc', radius: 5, isSweep: false, startWidth: 3 })
  expect(polyline.handleCustomGripPoint(1, polyline)).toBe(0)
  expect(polyline.attrs.dataArray[0]).toEqual(line(p(0, 0), p(10, 0), 3))
  polyline.handleAddGripPoint(3, p(15, 5))
  expect(verticesOf(polyline)).toEqual([p(0, 0), p(10, 0), p(15, 5), p(20, 0)])
  // The path has three items by now, so grip 6 is its end and the polyline grows instead of
  // splitting a segment.
  polyline.handleAddGripPoint(6, p(30, 0))
  expect(verticesOf(polyline).at(-1)).toEqual(p(30, 0))
})

test('stretching moves the vertices in the window; an arc moves with both of its ends', () => {
  const polyline = make([line(p(0, 0), p(10, 0)), half(p(10, 0), p(10, 20))])
  // The window runs down from y = 21 to -1 and covers x from 9 to 11, so it holds both ends of the
  // arc but not (0, 0).
  polyline.updateStretchModel(polyline.getSelectPoints({ x: 9, y: 21, width: 2, height: 22 }), p(5, 0))
  expect(verticesOf(polyline)).toEqual([p(0, 0), p(15, 0), p(15, 20)])
  expect(polyline.attrs.dataArray[1]).toMatchObject({ radius: 10 })
})

// The whole part of a parameter is the item's index and the rest is the fraction within it: (12.5,
// 0) is a quarter along item 1. A point off the line has none.
test.each([
  { at: p(0, 0), param: 0 },
  { at: p(12.5, 0), param: 1.25 },
  { at: p(20, 10), param: 2 },
  { at: p(5, 5), param: undefined },
])('the parameter of ($at.x, $at.y) is $param', ({ at, param }) => {
  expect(path().getParamAtPoint(at)).toBe(param)
})

test('points along the polyline', () => {
  // Three items span the parameters 0 to 3; values outside give undefined.
  expect([0, 1.25, 3, 3.1, -1].map((t) => path().getPointAtParam(t))).toEqual([
    p(0, 0),
    p(12.5, 0),
    p(20, 10),
    undefined,
    undefined,
  ])
  // The open path is 30 long and its end at 30 is left out, whereas the ring of 40 also gets its
  // closing point. A distance of 0 gives an empty list.
  expect(round(path().getEqualDistancePoints(10))).toEqual([p(10, 0), p(20, 0)])
  expect(round(square().getEqualDistancePoints(20))).toEqual([p(10, 10), p(0, 0)])
  expect(path().getEqualDistancePoints(0)).toEqual([])
  const arc = make([half(p(10, 0), p(10, 20))])
  expect(arc.getTangentAngleAtPoint(p(20, 10))).toBeCloseTo(Math.PI / 2)
})

test.each([
  {
    of: 'one segment',
    polyline: path,
    at: [p(12, 0), p(18, 0)],
    pieces: [
      [p(0, 0), p(10, 0), p(12, 0)],
      [p(18, 0), p(20, 0), p(20, 10)],
    ],
  },
  {
    of: 'the other way round',
    polyline: path,
    at: [p(20, 5), p(5, 0)],
    pieces: [
      [p(0, 0), p(5, 0)],
      [p(20, 5), p(20, 10)],
    ],
  },
  { of: 'vertices', polyline: path, at: [p(0, 0), p(10, 0)], pieces: [[p(10, 0), p(20, 0), p(20, 10)]] },
  {
    of: 'a ring',
    polyline: square,
    at: [p(5, 0), p(10, 5)],
    pieces: [[p(10, 5), p(10, 10), p(0, 10), p(0, 0), p(5, 0)]],
  },
  {
    of: 'a ring over its first vertex',
    polyline: square,
    at: [p(0, 5), p(5, 0)],
    pieces: [[p(5, 0), p(10, 0), p(10, 10), p(0, 10), p(0, 5)]],
  },
])('breaking $of', ({ polyline, at, pieces }) => {
  // Pieces come in the polyline's direction, whatever the order of the two points. Cutting from
  // the very start leaves no first piece, so one remains. A ring stays in one piece, which begins
  // at the second point and runs round to the first.
  const broken = polyline({ color: '5' }).getBreakCurves(at[0], at[1])
  expect(broken.map(verticesOf)).toEqual(pieces)
  expect(broken[0].attrs).toMatchObject({ color: '5', closed: false })
})

test('breaking beside the polyline gives the polyline itself', () => {
  const polyline = path()
  // (5, 5) lies off the path, so nothing is cut.
  expect(polyline.getBreakCurves(p(5, 0), p(5, 5))).toEqual([polyline])
})

test('extending one end or both', () => {
  const far = make([line(p(-5, -9), p(-5, 9)), line(p(-5, 20), p(90, 20))])
  // The meeting points are handed in ready-made under the boundary's `cid`. The one under `spline`
  // is nearer to the end, yet it must not be taken, as no given boundary has that key.
  const cache = { [far.cid]: [p(-5, 0), p(20, 20)], spline: [{ x: 20, y: 12, u: 0.5 }] }
  const one = path()
  one.getExtendCurve(one.getExtendTwoPoints([p(20, 9)], [far], cache))
  expect(verticesOf(one)).toEqual([p(0, 0), p(10, 0), p(20, 0), p(20, 20)])
  const both = path()
  const reached = both.getExtendTwoPoints([p(20, 9), p(1, 0)], [far], cache)
  // The points come back in the order of the picks, end first here. `getExtendCurve` has to find
  // out which end reaches which point.
  expect(reached).toEqual([p(20, 20), p(-5, 0)])
  both.getExtendCurve(reached)
  expect(verticesOf(both)).toEqual([p(-5, 0), p(10, 0), p(20, 0), p(20, 20)])

  // A quarter that goes on to three quarters of its circle.
  const quarter = { ...half(p(10, 0), p(0, 10)), radius: 10 } as PolylineItem
  const arc = make([line(p(10, -10), p(10, 0)), quarter])
  arc.getExtendCurve(arc.getExtendTwoPoints([p(0, 10)], [far], { [far.cid]: [p(0, -10)] }, true))
  // The arc goes on counter-clockwise from 90 to 270 degrees, so the flag for a large arc has to
  // change with the end point.
  expect(arc.attrs.dataArray[1]).toMatchObject({ endPoint: p(0, -10), isLargeArc: true })
})

test('offset, explosion and fragments', () => {
  // Moved inwards by 1, the square of side 10 has side 8 and area 64.
  expect(
    square()
      .getOffsetCurves(1, p(5, 5))
      .map((o) => [o.attrs.closed, (o as DbPolyline).getArea()]),
  ).toEqual([[true, 64]])
  const parts = make([line(p(0, 0), p(10, 0), 4), half(p(10, 0), p(10, 20))], { color: '6' }).explodeModel()
  expect(parts.map(({ typeName, attrs }) => [typeName, attrs.color])).toEqual([
    ['line', '6'],
    ['arc', '6'],
  ])
  // Only the segment under the point comes back, as a polyline of its own.
  expect(path().getPtOnFragment(p(20, 5))?.attrs.dataArray).toEqual([line(p(20, 0), p(20, 10))])
  expect(path().getPtOnFragment(p(0, 5))).toBeUndefined()
})

test('the trimmed stretch may run over corners and over the start of a ring', () => {
  expect(verticesOf(path().createTrimPreviewEntity([p(5, 0), p(20, 5)]))).toEqual([
    p(5, 0),
    p(10, 0),
    p(20, 0),
    p(20, 5),
  ])
  // The points lie at 3.5 and 0.5, so the stretch runs from 3.5 to 4.5 and passes (0, 0) on its
  // way.
  expect(verticesOf(square().createTrimPreviewEntity([p(0, 5), p(5, 0)]))).toEqual([p(0, 5), p(0, 0), p(5, 0)])
})

test('a fillet takes a line into the polyline, and leaves circles alone', () => {
  const polyline = path()
  const other = drawing.createTempEntity<any>('line', { x1: 30, y1: 30, x2: 60, y2: 30 })
  const result = polyline.getCurveChamferResult(other, p(20, 9), p(50, 30), 0)
  // With radius 0 both parts run on to their corner at (20, 30), and the polyline then ends at the
  // far end of the line. Index 1 stands for the entity the method is called on and 2 for its
  // argument, so in both directions it is the line that goes.
  expect(result.updateEnts.map(({ index, ent }) => [index, round(ent.dataArray.at(-1).endPoint)])).toEqual([
    [1, p(60, 30)],
  ])
  expect(result.destroyEnts.map(({ index }) => index)).toEqual([2])
  expect(other.getCurveChamferResult(polyline, p(50, 30), p(20, 9), 0).destroyEnts[0].index).toBe(1)
  const circle = drawing.createTempEntity<any>('circle', { cx: 0, cy: 0, radius: 1 })
  expect(polyline.getCurveChamferResult(circle, p(20, 9), p(1, 0), 5)).toEqual({
    updateEnts: [],
    createEnts: [],
    destroyEnts: [],
  })
})

test('scaled unevenly a half circle becomes half an ellipse', () => {
  const polyline = make([half(p(10, 0), p(-10, 0))])
  polyline.transformBy({ a: 3, b: 0, c: 0, d: 1, tx: 0, ty: 0 })
  // Stretched three times along x, the circle of radius 10 becomes an ellipse with half axes 30
  // and 10. One circular arc cannot follow that, so the result must have more than the two
  // original end points.
  for (const { x, y } of polyline.getTessellationPoints()) expect(Math.hypot(x / 30, y / 10)).toBeCloseTo(1, 2)
  expect(polyline.getEndPoints().length).toBeGreaterThan(2)
})
