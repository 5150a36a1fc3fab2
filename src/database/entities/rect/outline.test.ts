/*
 * Checks rectangles, and polygons beside them, through the operations an editor calls: drawing,
 * snapping, measuring, transforming, dragging, offsetting, breaking and filleting. The helpers
 * build temporary entities in one shared drawing, and most expectations compare rounded plain
 * values. The standard rectangle spans (0, 0) to (20, 10) and is stored by its top left corner,
 * which explains the y of 10 in its attributes.
 */
import { expect, test } from 'vitest'
import { recordingRenderer, renderOptions } from '#testing/recordingRenderer.ts'
import { testDrawing } from '#testing/drawing.ts'
import type { Point } from '#geometry/base/types.ts'
import arcFeature from '../arc/feature.ts'
import lineFeature from '../line/feature.ts'
import polygonFeature from '../polygon/feature.ts'
import type { DbPolygon } from '../polygon/polygon.ts'
import polylineFeature from '../polyline/feature.ts'
import rectFeature from './feature.ts'
import type { DbRect } from './rect.ts'

/**
 * Operations on a rectangle can answer with lines, polylines or polygons, so those types are
 * registered along with it.
 */
const drawing = testDrawing([lineFeature, arcFeature, polylineFeature, rectFeature, polygonFeature])
const p = (x: number, y: number): Point => ({ x, y })
/** From (0, 0) up to (20, 10). */
const rect = (more = {}) => drawing.createTempEntity<DbRect>('rect', { x: 0, y: 10, width: 20, height: 10, ...more })
const polygon = (points: Point[], more = {}) => drawing.createTempEntity<DbPolygon>('polygon', { points, ...more })
const triangle = (more = {}) => polygon([p(0, 0), p(10, 10), p(10, 0)], more)
/**
 * Rounds numbers at any depth to six decimals; adding 0 turns -0 into 0, which toEqual tells
 * apart. Going through JSON also turns undefined inside an array into null.
 */
const round = (value: unknown) =>
  JSON.parse(JSON.stringify(value), (_, v) => (typeof v === 'number' ? Math.round(v * 1e6) / 1e6 + 0 : v))
const pick = ({ x, y, width, height, angle }: any) => round([x, y, width, height, angle ?? 0])

test('dashed outlines begin their dashes at every corner', () => {
  for (const [make, sides] of [
    [rect, 4],
    [triangle, 3],
  ] as const) {
    const renderer = recordingRenderer()
    make().draw(renderer, renderOptions)
    make({ lineType: 'DASHED' }).draw(renderer, renderOptions)
    // The solid outline is one drawPoints call; the dashed one takes a call for each side and then
    // joins them.
    expect(renderer.ops()).toEqual(['drawPoints', ...Array(sides).fill('drawPoints'), 'drawSubGeometries'])
    // One point more than there are sides, because the first corner is repeated to close the
    // outline.
    expect(renderer.calls[0].args[0]).toHaveLength(sides + 1)
  }
})

// Sides count clockwise from the top one, so minIndex 0 is the top and 3 the left side. The corner
// (20, 10) is 0.3 and 0.4 away from the pointer, hence the distance 0.5.
test.each([
  { of: 'a side', pos: p(5, 11), expected: { snapPos: p(5, 10), minDist: 1, minIndex: 0 } },
  {
    of: 'a corner, which is also the end of the last side',
    pos: p(0, 10),
    expected: { snapPos: p(0, 10), minDist: 0, minIndex: 3 },
  },
  {
    of: 'a corner from beyond both sides',
    pos: p(20.3, 10.4),
    expected: { snapPos: p(20, 10), minDist: 0.5, minIndex: 1 },
  },
  { of: 'nothing at the tolerance itself', pos: p(5, 12), expected: undefined },
])('the nearest place of a rectangle: $of', ({ pos, expected }) => {
  // The array lets round turn a missing result into null; undefined on its own could not be
  // parsed.
  expect(round([rect().getNearest(pos, 2)])).toEqual([expected ?? null])
})

// The centre is offered although it is 3 away with a tolerance of 1: for a rectangle it matters
// that the pointer is inside. The triangle answers even to a pointer above it, 10 from its
// centroid.
test('snaps to centres and perpendicular feet', () => {
  expect(rect().getOsnapPoints('geoCenter', p(10, 8), 1)).toEqual([{ snapPos: p(10, 5), minDist: 3, minIndex: 0 }])
  expect(rect().getOsnapPoints('geoCenter', p(10, 18), 1)).toEqual([])
  expect(round(triangle().getOsnapPoints('geoCenter', p(6.666667, 13.333333), 1)[0].minDist)).toBe(10)
  // The distance 3 runs along the top side, from (5, 10) next to the pointer to the foot (8, 10)
  // below (8, 30).
  expect(rect().getOsnapPoints('perpendicular', p(5, 10.5), 1, p(8, 30))).toEqual([{ snapPos: p(8, 10), minDist: 3 }])
  expect(rect().getPerpendicularPointAndExtendLine(p(25, 4))).toEqual({ point: p(20, 4) })
  // Seen from (25, 14) both feet lie beyond a corner, so the result also has the start of an
  // extension line.
  expect(rect().getPerpendicularPointAndExtendLine(p(25, 14)).start).toBeDefined()
})

// The whole part counts the sides and the fraction is the way along one: (10, 5) is halfway down
// the second side, so 1.5. The point (5, 1) is on no side.
test.each([
  { at: p(10, 5), param: 1.5 },
  { at: p(5, 5), param: 0.5 },
  { at: p(0, 0), param: 0 },
  { at: p(5, 1), param: undefined },
])('the parameter of ($at.x, $at.y) on a triangle is $param', ({ at, param }) => {
  expect(triangle().getParamAtPoint(at)).toBe(param)
})

// Parameters run counter-clockwise, down the left side first, unlike the clockwise side numbers of
// getNearest. Parameter 4 is the start again, and beyond it there is no point.
test('points along the outline', () => {
  expect([0, 0.5, 4, 4.1].map((t) => rect().getPointAtParam(t))).toEqual([p(0, 10), p(0, 5), p(0, 10), undefined])
  expect(triangle().getPointAtParam(3)).toEqual(p(0, 0))
  // The perimeter is 60. Going down 10 and right 20 makes 30 at (20, 0), and another 30 leads back
  // to the start.
  expect(round(rect().getEqualDistancePoints(30))).toEqual([p(20, 0), p(0, 10)])
  // A last point equal to the first is dropped, leaving three.
  expect(polygon([p(0, 0), p(1, 0), p(1, 1), p(0, 0)]).toGeo().dataArray).toHaveLength(3)
  expect(() => polygon([p(0, 0)]).toGeo()).toThrow('polygon point less than 2. [{"x":0,"y":0}]')
})

// The quarter turn maps (x, y) to (-y, x). Its result is expressed by swapped width and height,
// with the angle left at 0.
test.each([
  { of: 'a quarter turn', tf: { a: 0, b: 1, c: -1, d: 0, tx: 0, ty: 0 }, expected: [-10, 20, 10, 20, 0] },
  { of: 'uneven scaling', tf: { a: 2, b: 0, c: 0, d: 1, tx: 0, ty: 0 }, expected: [0, 10, 40, 10, 0] },
])('a rectangle after $of', ({ tf, expected }) => {
  const changed = rect()
  // No return value means that the rectangle itself was changed.
  expect(changed.transformBy(tf)).toBeUndefined()
  expect(pick(changed.attrs)).toEqual(expected)
})

test('a turned rectangle scaled unevenly becomes a polygon', () => {
  const turned = rect({ angle: Math.PI / 4, color: '2' })
  const replaced = turned.transformBy({ a: 2, b: 0, c: 0, d: 1, tx: 0, ty: 0 })
  expect(replaced).toMatchObject({ typeName: 'polygon', attrs: { color: '2' } })
  expect((replaced as DbPolygon).getArea()).toBeCloseTo(400)
  // The matrix doubles and turns by 90 degrees. The corner (0, 10) lands on (-20, 0) and the angle
  // grows from 45 to 135 degrees, but the size stays 20 by 10.
  turned.transformByWithoutResize({ a: 0, b: 2, c: -2, d: 0, tx: 0, ty: 0 })
  expect(pick(turned.attrs)).toEqual(round([-20, 0, 20, 10, (3 * Math.PI) / 4]))
})

// Moving the centre from (10, 5) to (11, 7) shifts by (1, 2). A side dragged past its opposite
// swaps places with it, while one dragged exactly onto it would leave no width, so nothing
// changes.
test.each([
  { of: 'the centre', grip: 0, pos: p(11, 7), expected: [1, 12, 20, 10, 0] },
  { of: 'the first corner', grip: 1, pos: p(-5, 20), expected: [-5, 20, 25, 20, 0] },
  { of: 'the bottom side', grip: 4, pos: p(3, -5), expected: [0, 10, 20, 15, 0] },
  { of: 'a side beyond the opposite one', grip: 6, pos: p(-4, 5), expected: [-4, 10, 4, 10, 0] },
  { of: 'a side onto the opposite one', grip: 6, pos: p(0, 5), expected: [0, 10, 20, 10, 0] },
])('dragging $of of a rectangle', ({ grip, pos, expected }) => {
  const dragged = rect()
  dragged.moveGripPointsAt(grip, pos)
  expect(pick(dragged.attrs)).toEqual(expected)
})

test('dragging a corner of a turned rectangle keeps its angle and the opposite corner', () => {
  const turned = rect({ angle: Math.PI / 2 })
  const [, , opposite] = turned.getEndPoints()
  turned.moveGripPointsAt(1, p(-5, 5))
  expect(turned.attrs.angle).toBeCloseTo(Math.PI / 2)
  expect(round(turned.getEndPoints()[2])).toEqual(round(opposite))
})

// The window reaches from (19, 11) down to (21, -1) and catches the two right corners. The
// rectangle takes just the 5 across its right side, while the polygon's vertices follow the full
// offset.
test('stretching a side of a rectangle, two vertices of a polygon', () => {
  const wide = rect()
  wide.updateStretchModel(wide.getSelectPoints({ x: 19, y: 11, width: 2, height: 12 }), p(5, 3))
  expect(pick(wide.attrs)).toEqual([0, 10, 25, 10, 0])
  const moved = triangle()
  moved.updateStretchModel(moved.getSelectPoints({ x: 9, y: 11, width: 2, height: 12 }), p(5, 3))
  expect(moved.attrs.points).toEqual([p(0, 0), p(15, 13), p(15, 3)])
})

// Grip 3 sits at (10, 5), so both ends of that side move by 2. The pinched polygon has two
// vertices at (5, 5), and they stay together.
test('dragging the middle of a polygon side moves both of its ends, and every grip at the same place', () => {
  const moved = triangle()
  moved.moveGripPointsAt(3, p(12, 5))
  expect(moved.attrs.points).toEqual([p(0, 0), p(12, 10), p(12, 0)])
  const pinched = polygon([p(0, 0), p(5, 5), p(10, 0), p(5, 5)])
  pinched.moveGripPointsAt(2, p(5, 6))
  expect(pinched.attrs.points).toEqual([p(0, 0), p(5, 6), p(10, 0), p(5, 6)])
})

// Without a point a positive distance grows the rectangle; a point inside makes the same 2 shrink
// it. At -5 the height of 10 would vanish, so the rectangle itself comes back.
test('offset', () => {
  expect(pick(rect().getOffsetCurves(2)[0].attrs)).toEqual([-2, 12, 24, 14, 0])
  expect(pick(rect().getOffsetCurves(2, p(10, 5))[0].attrs)).toEqual([2, 8, 16, 6, 0])
  const small = rect()
  expect(small.getOffsetCurves(-5)).toEqual([small])
  const [inner] = polygon([p(0, 0), p(10, 0), p(10, 10), p(0, 10)]).getOffsetCurves(1, p(5, 5)) as DbPolygon[]
  expect([inner.typeName, inner.getArea()]).toEqual(['polygon', 64])
})

test('pieces keep the style', () => {
  const red = rect({ color: '1' })
  expect(red.explode().map(({ attributes: { x2, y2 } }) => [x2, y2])).toEqual([
    [20, 10],
    [20, 0],
    [0, 0],
    [0, 10],
  ])
  expect(
    triangle({ color: '1' })
      .explodeModel()
      .map(({ attrs }) => attrs.color),
  ).toEqual(['1', '1', '1'])
  // Breaking out a stretch opens the outline into a polyline. The next case has a second point
  // that is not on the outline, and the rectangle comes back whole.
  const [open] = red.getBreakCurves(p(5, 10), p(15, 10))
  expect(open).toMatchObject({ typeName: 'polylinePlus', attrs: { color: '1', closed: false } })
  expect(red.getBreakCurves(p(5, 10), p(5, 5))).toEqual([red])
  const cut = red.createTrimPreviewEntity([p(15, 10), p(0, 5)])
  // The piece runs counter-clockwise from the first point to the second, by way of the corner (0,
  // 10).
  expect(round(cut?.getEndPoints())).toEqual([p(15, 10), p(0, 10), p(0, 5)])
})

// In the results 1 stands for the entity asked, 2 for the other one and -1 for a new one.
test.each([
  { of: 'two sides of a rectangle', other: undefined, destroyed: [1] },
  { of: 'a side and a line', other: { x1: 30, y1: 20, x2: 30, y2: 50 }, destroyed: [1, 2] },
])('a fillet between $of leaves one new polyline', ({ other, destroyed }) => {
  const outline = rect()
  const second = other ? drawing.createTempEntity<any>('line', other) : outline
  const result = outline.getCurveChamferResult(second, p(10, 10), other ? p(30, 40) : p(20, 5), 2, { trim: true })
  expect(result.updateEnts).toEqual([])
  expect(result.createEnts.map(({ index, ent }) => [index, ent.typeName])).toEqual([[-1, 'polylinePlus']])
  expect(result.destroyEnts.map(({ index }) => index)).toEqual(destroyed)
  if (!other) return
  // Asked the other way round the numbers swap: the line is now 1 and the rectangle 2.
  const asked = second.getCurveChamferResult(outline, p(30, 40), p(10, 10), 2, { trim: true })
  expect(asked.destroyEnts.map(({ index, ent }: any) => [index, ent.typeName])).toEqual([
    [2, 'rect'],
    [1, 'line'],
  ])
})

// Turned by 90 degrees about (0, 10) the rectangle covers x from 0 to 10 and y from 10 to 30.
// Unturned it would end at y = 10 and the line at y = 20 would miss it.
test('crossings with a turned rectangle lie on its sides', () => {
  const turned = rect({ angle: Math.PI / 2 })
  const line = drawing.createTempEntity('line', { x1: -50, y1: 20, x2: 50, y2: 20 })
  const xs = (points: Point[]) => round(points.map(({ x }) => x)).sort((a: number, b: number) => a - b)
  expect(xs(turned.intersectWith(line))).toEqual([0, 10])
  expect(xs(line.intersectWith(turned))).toEqual([0, 10])
})
