/*
 * Pins down the behaviour of GeoPolyline with hand-checkable figures, chiefly a square of side 10
 * and arcs of radius 10 about the origin. Small builders turn flat coordinate lists and angles in
 * degrees into points, items and polylines, and expectPoints compares results with such a flat
 * list again. The groups go from the item list itself to parameters along it, then cutting and
 * trimming, crossings, and finally bands with width. Trimming is tested as callers chain it: a
 * pick and its crossings give a span, and that span is handed to getTrimResult of an equal
 * polyline. Builders return new objects, which matters because some of the tested helpers change
 * their input.
 */
import { describe, expect, test } from 'vitest'
import { GeoCircle } from '../arc/circle.ts'
import { GeoLine } from '../line/line.ts'
import { GeoPolyline, isLargeArcAfterTrim } from './polyline.ts'
import type { Point, PolylineArcItem, PolylineItem, PolylineLineItem } from '../base/types.ts'
import { distance, polar } from '../base/vec.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Pairs up a flat list, so 0, 0, 10, 0 becomes two points. An odd number left over at the end is
 * dropped, because Array.from cuts a fractional length down to a whole one.
 */
const points = (...xy: number[]) => Array.from({ length: xy.length / 2 }, (_, i) => p(xy[2 * i], xy[2 * i + 1]))
const through = (...xy: number[]) => GeoPolyline.fromPoints(points(...xy))
const square = () => GeoPolyline.fromPoints(points(0, 0, 10, 0, 10, 10, 0, 10), true)

/**
 * A width given once holds for the whole item, since the end width falls back to the start width.
 */
const line = (a: Point, b: Point, startWidth = 0, endWidth = startWidth): PolylineLineItem => ({
  type: 'line',
  startPoint: a,
  endPoint: b,
  startWidth,
  endWidth,
})
/** An arc about the origin between two directions in degrees, counter-clockwise when `to` is the larger. */
function arc(from: number, to: number, radius = 10, startWidth = 0, endWidth = startWidth): PolylineArcItem {
  // Takes degrees for readable cases and converts them to the radians that polar is given.
  const at = (degrees: number) => polar(p(0, 0), radius, (degrees * Math.PI) / 180)
  // The ends come from the line builder and the type is then overridden, so the order of the
  // spread matters. A half turn does not count as large: arc(0, 180) has isLargeArc false, arc(0,
  // 270) has it true. isSweep is true for clockwise arcs, as in arc(90, 0).
  return {
    ...line(at(from), at(to), startWidth, endWidth),
    type: 'arc',
    radius,
    isLargeArc: Math.abs(to - from) > 180,
    isSweep: to < from,
  }
}

function expectPoints(actual: readonly Point[], ...expected: number[]) {
  const flat = actual.flatMap(({ x, y }) => [x, y])
  // The count is checked first, so missing or extra points fail rather than slip through the loop.
  // Called without any numbers, the helper asserts that there are no points at all.
  expect(flat).toHaveLength(expected.length)
  flat.forEach((value, i) => {
    expect(value, `coordinate ${i} of ${flat}`).toBeCloseTo(expected[i], 6)
  })
}

describe('items', () => {
  test('from points, repeated ones left out', () => {
    expect(() => GeoPolyline.fromPoints([])).toThrow('Point number less than 1.')
    // One point still makes an item, a line of zero length that counts as closed, whereas the same
    // point given twice leaves no items.
    expect(through(1, 2)).toMatchObject({ closed: true, dataArray: [line(p(1, 2), p(1, 2))] })
    expectPoints(through(0, 0, 1, 0, 1, 0, 2, 2).getPoints(), 0, 0, 1, 0, 2, 2)
    expect(through(0, 0, 0, 0).dataArray).toEqual([])
    expect(GeoPolyline.fromPoints(points(0, 0, 1, 0, 1, 1), true).dataArray).toHaveLength(3)
    // Four points give four items here, so a last point that repeats the first does not stop the
    // closing item from being added.
    expect(GeoPolyline.fromPoints(points(0, 0, 1, 0, 1, 1, 0, 0), true).dataArray).toHaveLength(4)
  })

  // A bulge is the tangent of a quarter of the arc's angle, positive for counter-clockwise. A
  // quarter circle gives tan 22.5° = √2 − 1, three quarters give tan 67.5° = √2 + 1, and a half
  // circle gives 1. A line has 0.
  test.each([
    { item: arc(0, 90), bulge: Math.SQRT2 - 1 },
    { item: arc(90, 0), bulge: 1 - Math.SQRT2 },
    { item: arc(0, 270), bulge: Math.SQRT2 + 1 },
    { item: arc(0, 180), bulge: 1 },
    { item: line(p(0, 0), p(1, 1)), bulge: 0 },
  ])('bulge $bulge and back', ({ item, bulge }) => {
    expect(GeoPolyline.getPolylineItemBulge(item)).toBeCloseTo(bulge)
    // One item becomes two vertices, and the item rebuilt from the first of them must equal the
    // one that went in, including its flags.
    const [back] = GeoPolyline.polylineVerticesToDataArray(GeoPolyline.polylineDataArrayToVertices([item]))
    expect(GeoPolyline.equal({ dataArray: [back] }, { dataArray: [item] })).toBe(true)
  })

  test('the last vertex repeats the start width', () => {
    const item = line(p(0, 0), p(5, 0), 2, 4)
    expect(GeoPolyline.polylineDataArrayToVertices([item])).toEqual([
      { point: p(0, 0), startWidth: 2, endWidth: 4, bulge: 0 },
      { point: p(5, 0), startWidth: 2, endWidth: 2, bulge: 0 },
    ])
  })

  test('a closed record equals itself with its closing item, and arcs differ by their flags', () => {
    const open = through(0, 0, 10, 0, 10, 10, 0, 10).dataArray
    // The left record has three items and a closed flag, the right one four items with the closing
    // line written out. Without the flag the same three items are a different, open polyline.
    expect(GeoPolyline.equal({ dataArray: open, closed: true }, { dataArray: square().dataArray })).toBe(true)
    expect(GeoPolyline.equal({ dataArray: open }, { dataArray: square().dataArray })).toBe(false)
    // Both arcs share ends and radius, so only the sweep flag tells the quarter from its mirror
    // image across the chord.
    expect(GeoPolyline.equal({ dataArray: [arc(0, 90)] }, { dataArray: [{ ...arc(0, 90), isSweep: true }] })).toBe(
      false,
    )
  })

  test('grips, length, area and nearest point', () => {
    const items = [line(p(0, 0), p(10, 0)), arc(0, 90)]
    const middle = 10 * Math.SQRT1_2
    // Each item adds its middle and its end to the first start point. The middle of the arc lies
    // on the curve at 45°, about 7.07, 7.07, and not on the chord. Passing false leaves the
    // middles out.
    expectPoints(GeoPolyline.getGripPoints(items), 0, 0, 5, 0, 10, 0, middle, middle, 0, 10)
    expectPoints(GeoPolyline.getGripPoints(items, false), 0, 0, 10, 0, 0, 10)
    const quarter = new GeoPolyline([...items, line(p(0, 10), p(0, 0))])
    expect(quarter.getLength()).toBeCloseTo(20 + 5 * Math.PI)
    // A quarter of a disc of radius 10 has the area 100π / 4 = 25π. Running round it the other way
    // must not turn the sign.
    expect(quarter.getArea()).toBeCloseTo(25 * Math.PI)
    expect(new GeoPolyline(quarter.reverse()).getArea()).toBeCloseTo(25 * Math.PI)
    // The corner 10, 0 is equally near to the line and to the arc, and the earlier item wins the
    // tie. With no items the distance stays Infinity and the point stays at the origin.
    expect(quarter.getNearest(p(12, 0))).toMatchObject({ minDist: 2, snapPos: p(10, 0), minIndex: 0 })
    expect(new GeoPolyline([]).getNearest(p(1, 1))).toEqual({ minDist: Infinity, snapPos: p(0, 0), minIndex: 0 })
  })

  test('rectangles', () => {
    // The outline starts at the first corner, goes up before it goes across, and returns to its
    // start, so four items give five points.
    expectPoints(
      new GeoPolyline(GeoPolyline.getRectPolyline(p(0, 0), p(2, 1))).getPoints(),
      0,
      0,
      0,
      1,
      2,
      1,
      2,
      0,
      0,
      0,
    )
    // The y of the rectangle is the larger of the two, so x and y name its upper left corner with
    // y pointing up.
    expect(GeoPolyline.getRectByPoints(p(2, 0), p(0, 1))).toEqual({ x: 0, y: 1, width: 2, height: 1 })
    const diagonal = [p(1, 1), p(-1, 1)].map(({ x, y }) => p(x / Math.SQRT2, y / Math.SQRT2))
    // The two extra arguments are the unit directions of the sides. The diagonal from 0, 0 to 0, 2
    // is split along them into sides of √2, which puts the other corners at 1, 1 and −1, 1.
    const turned = new GeoPolyline(GeoPolyline.getRectPolyline(p(0, 0), p(0, 2), diagonal[0], diagonal[1]))
    expectPoints(turned.getPoints(), 0, 0, 1, 1, 0, 2, -1, 1, 0, 0)
  })

  test('a single run reads forward', () => {
    const forward = through(0, 0, 5, 0).dataArray
    // A run from left to right comes back as the same array, without a copy. One from right to
    // left is turned round, and so is an upright one drawn from bottom to top, which then reads
    // downwards.
    expect(GeoPolyline.reversePolylineLineType(forward)).toBe(forward)
    expectPoints(
      new GeoPolyline(GeoPolyline.reversePolylineLineType(through(5, 0, 0, 0).dataArray)).getPoints(),
      0,
      0,
      5,
      0,
    )
    expectPoints(
      new GeoPolyline(GeoPolyline.reversePolylineLineType(through(0, 0, 0, 5).dataArray)).getPoints(),
      0,
      5,
      0,
      0,
    )
  })

  test('reversing turns arcs and swaps widths', () => {
    // The arc runs clockwise from 10, 0 to 0, −10. Reversed it comes first, turns
    // counter-clockwise and ends at 10, 0, where the line now starts. The widths 3 and 4 swap with
    // the ends, or the taper would point the wrong way.
    const [first, second] = GeoPolyline.reversePolylineItem([line(p(5, 5), p(10, 0), 1, 2), arc(0, -90, 10, 3, 4)])
    expect(first).toMatchObject({ type: 'arc', isSweep: false, startWidth: 4, endWidth: 3, endPoint: p(10, 0) })
    expect(second).toEqual(line(p(10, 0), p(5, 5), 2, 1))
  })

  test('scaling and mirroring keep arcs on their circle', () => {
    const items = [arc(0, 90, 1, 0.5)]
    // Scaling changes the given items in place, radius and widths along with the points: the width
    // 0.5 becomes 1.
    GeoPolyline.scale(items, p(0, 0), 2)
    expect(items[0]).toMatchObject({ radius: 2, startWidth: 1, endWidth: 1, startPoint: p(2, 0) })
    // The matrix mirrors across the y axis and enlarges by 3. The arc covered 0° to 270°, so its
    // image covers −90° to 180° on radius 30 and its gap lies between 180° and 270°. The point at
    // 90° is therefore on it, the one at about 220° is not. A sweep flag left unturned would swap
    // the gap to another place.
    const mirrored = GeoPolyline.transformBy(
      { dataArray: [arc(0, 270)] },
      { a: -3, b: 0, c: 0, d: 3, tx: 0, ty: 0 },
      true,
    )
    expect(new GeoPolyline(mirrored.dataArray).isPtOn(p(0, 30))).toBe(true)
    expect(new GeoPolyline(mirrored.dataArray).isPtOn(polar(p(0, 0), 30, Math.PI + 0.7))).toBe(false)
  })

  test('an unknown type is named', () => {
    expect(() => GeoPolyline.polylineItemToGeo({ ...line(p(0, 0), p(1, 1)), type: 'config' } as any)).toThrow(
      'polyline item type is not support, only "line" and "arc" and your type is "config"',
    )
  })
})

describe('places along a polyline', () => {
  test('parameters of vertices', () => {
    const outline = square()
    // A parameter is the item's index plus the fraction travelled within it. The seam of the ring
    // has both 0 and 4, and passing 0.5 as the second argument yields the later one. The point 10,
    // 2.5 is a quarter along item 1, hence 1.25.
    expect(outline.pointParam(p(0, 0))).toBe(0)
    expect(outline.pointParam(p(0, 0), 0.5)).toBe(4)
    expect(outline.pointParam(p(10, 2.5))).toBeCloseTo(1.25)
    expect(outline.pointParam(p(5, 5))).toBeUndefined()
    // An offset of 0.05 is beyond the default tolerance but within the 0.1 passed on the next
    // line.
    expect(outline.pointParam(p(5, 0.05))).toBeUndefined()
    expect(outline.pointParam(p(5, 0.05), undefined, 0.1)).toBeCloseTo(0.5)
    // The very point object of the last item is returned, not a recalculated copy that rounding
    // could shift.
    expect(outline.paramPoint(4)).toBe(outline.dataArray[3].endPoint)
    expect(outline.paramPoint(5)).toEqual(p(0, 0))
    expect(() => outline.paramPoint(-0.1)).toThrow('param is out of range!')
    expect(() => outline.paramPoint(4.1)).toThrow('param is out of range!')
  })

  test('an arc is followed, not its chord', () => {
    const half = new GeoPolyline([arc(0, 180)])
    expectPoints([half.paramPoint(0.5)], 0, 10)
    expect(half.pointParam(p(0, 10))).toBeCloseTo(0.5)
    // The centre of the half circle lies on the chord between its ends but not on the arc, so it
    // has no parameter.
    expect(half.pointParam(p(0, 0))).toBeUndefined()
  })

  test('the nearest point may lie on an extension', () => {
    // The foot of the perpendicular from 20, 5 is 20, 0, beyond the end. Without extend the answer
    // stops at the end 10, 0.
    expectPoints([through(0, 0, 10, 0).nearestPointContaineExtend(p(20, 5))!], 10, 0)
    expectPoints([through(0, 0, 10, 0).nearestPointContaineExtend(p(20, 5), { extend: true })!], 20, 0)
    expect(new GeoPolyline([]).nearestPointContaineExtend(p(0, 0))).toBeUndefined()
  })

  test('an item between new ends', () => {
    const quarter = arc(0, 90)
    // With the last argument true the new end is moved onto the arc's circle: 30, 30 lies in the
    // direction of 45° and becomes about 7.07, 7.07. Without it the end is taken as given and the
    // radius stays 10, even though 3, 3 is not on that circle.
    const onCircle = GeoPolyline.modifyPolylineItem(quarter, quarter.startPoint, p(30, 30), true)
    expectPoints([onCircle.endPoint], 10 * Math.SQRT1_2, 10 * Math.SQRT1_2)
    expect(GeoPolyline.modifyPolylineItem(quarter, quarter.startPoint, p(3, 3))).toMatchObject({
      endPoint: p(3, 3),
      radius: 10,
    })
    // The large flag has to be worked out again for the shorter piece: 180° of the original 270°
    // is not large, 200° still is.
    expect(GeoPolyline.modifyPolylineItem(arc(0, 270), p(10, 0), p(-10, 0), true).isLargeArc).toBe(false)
    expect(GeoPolyline.getPolylinePartBetweenTwoPoints(arc(0, 270), p(10, 0), arc(0, 200).endPoint).isLargeArc).toBe(
      true,
    )
  })

  test('what is left behind a cut ends with the last item, whatever rounding does', () => {
    // The cut runs from parameter 1.5 to 2.06, so what follows is the remaining 0.94 of the last
    // item. It must be a single item, with no sliver added by rounding.
    const [, rest] = through(0, 0, 10, 0, 20, 0, 30, 0).getTrimResult([points(15, 0, 20.6, 0)])
    expect(rest.attrs.dataArray).toHaveLength(1)
  })

  test('trimming within an item', () => {
    const { dataArray } = square()
    expectPoints(new GeoPolyline(GeoPolyline.trimPreview(dataArray, points(2, 0, 7, 0))!).getPoints(), 2, 0, 7, 0)
    // A preview needs both points on one item. These two lie on the bottom and on the right side,
    // so there is none.
    expect(GeoPolyline.trimPreview(dataArray, points(2, 0, 10, 5))).toBeUndefined()
    // A vertex belongs to both items that meet there: it is 10 along item 1, which is its end, and
    // 0 along item 2.
    expect(square().getTrimPtInfos(points(10, 10))).toEqual([
      { index: 1, lengthWithStart: 10 },
      { index: 2, lengthWithStart: 0 },
    ])
  })

  // The angle is measured from the start in the arc's own direction. From 270° clockwise to 180°
  // leaves 90°, so the third piece is small, just like the first.
  test.each([
    { from: 0, to: 270, trimmedTo: 90, large: false },
    { from: 0, to: 270, trimmedTo: 200, large: true },
    { from: 270, to: 0, trimmedTo: 180, large: false },
  ])('an arc from $from° to $to° trimmed at $trimmedTo°', ({ from, to, trimmedTo, large }) => {
    const item = arc(from, to)
    expect(isLargeArcAfterTrim(item, item.startPoint, arc(0, trimmedTo).endPoint)).toBe(large)
  })

  // Growth at either end adds to the 100° already there. Moving the start to −90° gives 100 + 90 =
  // 190°, which is large, and moving it to −70° gives 170°, which is not.
  test.each([
    { at: 'end', moved: 190, large: true },
    { at: 'end', moved: 170, large: false },
    { at: 'start', moved: -90, large: true },
    { at: 'start', moved: -70, large: false },
  ])('an arc from 0° to 100° whose $at moves to $moved°', ({ at, moved, large }) => {
    const item = arc(0, 100)
    const target = arc(0, moved).endPoint
    // The end that stays is passed first and the moved one second, whichever end of the arc that
    // is.
    const fixed = at === 'end' ? item.startPoint : item.endPoint
    const polyline = new GeoPolyline([item])
    expect(polyline.isLargeArcAfterExtend(item, fixed, target)).toBe(large)
    const angle = polyline.checkTwoArcCenter(item, fixed, target, at === 'start' ? 'isStart' : '', p(0, 0))
    expect(angle).toBeCloseTo(((at === 'end' ? moved : 100 - moved) * Math.PI) / 180)
    // The point 50, 50 is off the circle of radius 10 about the given centre, so there is no
    // extended arc and no angle.
    expect(polyline.checkTwoArcCenter(item, fixed, p(50, 50), at === 'start' ? 'isStart' : '', p(0, 0))).toBeUndefined()
  })
})

describe('cutting', () => {
  test('a ring cut twice falls into two pieces across its seam', () => {
    // The cuts are given against the direction of the ring but are used in order along it, at 0.5
    // and 2.5. The second piece runs from 2.5 over the seam at 0, 0 to 0.5, so the old start
    // becomes an ordinary vertex inside it.
    const [first, second] = square().splitByPoints(points(5, 10, 5, 0))
    expectPoints(first.getPoints(), 5, 0, 10, 0, 10, 10, 5, 10)
    expectPoints(second.getPoints(), 5, 10, 0, 10, 0, 0, 5, 0)
  })

  test('a seam among the cuts stays one', () => {
    // The seam 0, 0 has the parameters 0 and 4. Counting both as cuts would give a third piece,
    // but only two halves of length 20 may come out.
    const parts = square().splitByPoints(points(0, 0, 10, 10))
    expect(parts.map((part) => part.getLength())).toEqual([20, 20])
  })

  test('at a vertex, at the start and beside', () => {
    const open = through(0, 0, 10, 0, 10, 10)
    expect(open.splitByPoint(p(10, 0)).map((part) => part.getLength())).toEqual([10, 10])
    // A cut at the very start, or at a point off the polyline, leaves nothing to separate, and the
    // polyline itself comes back.
    expect(open.splitByPoint(p(0, 0))).toEqual([open])
    expect(open.splitByPoints([p(5, 5)])[0]).toBe(open)
  })

  // A line, a half circle over the top through 0, 10, and another line. The first line widens from
  // 0 to 4, so a cut inside it shows whether widths are interpolated.
  const wavy = () => new GeoPolyline([line(p(-20, 0), p(-10, 0), 0, 4), arc(180, 0, 10, 4), line(p(10, 0), p(20, 0))])

  test('the stretch between two crossings goes, vertices and all', () => {
    const crossings = points(-15, 0, 15, 0)
    // The pick is on the arc while both crossings are on the lines. The removed stretch therefore
    // takes in the whole arc and half of each line.
    const span = wavy().getTrimTwoPoints(p(0, 10), crossings)
    expectPoints(span, -15, 0, 15, 0)
    const rest = wavy().getTrimResult([span])
    expect(rest.map(({ type }) => type)).toEqual(['polylinePlus', 'polylinePlus'])
    // The cut is halfway along the first line, so its width there is halfway from 0 to 4, which is
    // 2.
    expect(rest[0].attrs.dataArray).toEqual([line(p(-20, 0), p(-15, 0), 0, 2)])
    expect(rest[1].attrs.dataArray).toEqual([line(p(15, 0), p(20, 0))])
  })

  test('an end piece goes up to the crossing, and nothing without one', () => {
    const span = wavy().getTrimTwoPoints(p(-19, 0), [p(0, 10)])
    // Between the start and the pick there is no crossing, so the span begins at the polyline's
    // own end. What is left is a quarter circle, 5π, and the last line, 10.
    expectPoints(span, -20, 0, 0, 10)
    const [{ attrs }] = wavy().getTrimResult([span])
    expect(new GeoPolyline(attrs.dataArray).getLength()).toBeCloseTo(10 + 5 * Math.PI)
    expect(wavy().getTrimTwoPoints(p(-19, 0), [])).toEqual([])
    // With true as the third argument, no crossing means that the whole polyline goes, so nothing
    // remains. Without it the span is empty.
    expect(wavy().getTrimResult([wavy().getTrimTwoPoints(p(-19, 0), [], true)])).toEqual([])
  })

  test('a ring keeps the rest in one piece', () => {
    // The pick at 8, 10 selects the right-hand part, from 5, 0 round to 5, 10. The left-hand part
    // passes the seam and must stay one piece. A single crossing does not bound a stretch of a
    // ring, so it gives an empty span.
    const span = square().getTrimTwoPoints(p(8, 10), points(5, 10, 5, 0))
    const [rest, ...others] = square().getTrimResult([span])
    expect(others).toEqual([])
    expectPoints(new GeoPolyline(rest.attrs.dataArray).getPoints(), 5, 10, 0, 10, 0, 0, 5, 0)
    expect(square().getTrimTwoPoints(p(8, 10), points(5, 10))).toEqual([])
  })

  test('either loop of a figure eight', () => {
    // The two diagonals cross at the origin. The right loop is a triangle with area 40 · 20 / 2 =
    // 400, the left one has 20 · 10 / 2 = 100. Removing the picked loop leaves the area of the
    // other one.
    const eight = GeoPolyline.fromPoints(points(-10, -10, 20, 20, 20, -20, -10, 10), true)
    const area = (pick: Point) => {
      const [rest] = eight.getTrimResult([eight.getTrimTwoPoints(pick, [p(0, 0)])])
      return new GeoPolyline(rest.attrs.dataArray).getArea()
    }
    expect(area(p(20, 0))).toBeCloseTo(100)
    expect(area(p(-10, 0))).toBeCloseTo(400)
  })
})

describe('crossings', () => {
  test('with itself: joints that turn and true crossings', () => {
    expectPoints(GeoPolyline.fromPoints(points(0, 0, 10, 0, 0, 10), true).selfIntersection(), 10, 0, 0, 0, 0, 10)
    // The joint at 5, 0 runs straight on and is left out, while the turn at 10, 0 counts.
    expectPoints(through(0, 0, 5, 0, 10, 0, 10, 5).selfIntersection(), 10, 0)
    // The last line falls from 10, 5 to 5, −5 and crosses the first one at 7.5, 0. That true
    // crossing is listed between the two joints, following the order of the item pairs.
    expectPoints(through(0, 0, 10, 0, 10, 5, 5, -5).getSelfIntersection(), 10, 0, 7.5, 0, 10, 5)
  })

  test('of vertex chains, with places on both', () => {
    const [crossing] = through(0, 0, 10, 0, 10, 10).intersect(through(5, 2, 15, 2))
    // 10, 2 is a fifth of the way along the second chord, so p1 is 1.2, and half way along the
    // other polyline, so p2 is 0.5.
    expect(crossing).toMatchObject({ point: p(10, 2), p1: 1.2, p2: 0.5 })
    expect(square().selfIntersect()).toMatchObject([{ point: p(0, 0), p1: 0, p2: 4 }])
  })

  test('with other curves', () => {
    const outline = new GeoPolyline([line(p(-20, 0), p(-10, 0)), arc(180, 0), line(p(10, 0), p(20, 0))])
    expectPoints(outline.intersectWith(new GeoCircle(-20, 0, 5)), -15, 0)
    expectPoints(outline.intersectWith(new GeoLine(p(-15, -5), p(-15, 5))), -15, 0)
    expectPoints(outline.intersectWith(new GeoLine(p(0, 0), p(0, 5))))
    // Every item is extended by itself: each line passes through 0, 0, and the arc becomes a full
    // circle that is hit at 0, −10 and 0, 10. The point 0, 0 is listed twice because two items
    // yield it.
    expectPoints(outline.intersectWith(new GeoLine(p(0, 0), p(0, 5)), { extended: true }), 0, 0, 0, -10, 0, 10, 0, 0)
    expectPoints(outline.intersectWith(through(-15, 5, -15, -5, 15, -5, 15, 5)), -15, 0, 15, 0)
    // Equal items lie on top of each other throughout, so the answer is where the polyline meets
    // itself.
    expect(outline.intersectWith(new GeoPolyline([...outline.dataArray]))).toEqual(outline.getSelfIntersection())
  })

  test('with the test line of the hatch search', () => {
    // This line runs almost along the right side, where the number of hits depends on tolerance.
    // The test only asks that both lists have the same length.
    const hits = square().getHatchXLineIntersect(new GeoLine(p(10, 0), p(10.000001, 30)))
    expect(hits.points).toHaveLength(hits.nextPoints.length)
    // The test line starts on the bottom side at 5, 0. That start is not reported, only the far
    // side is.
    expectPoints(square().getHatchXLineIntersect(new GeoLine(p(5, 0), p(5, 30))).points, 5, 10)
    expect(square().getHatchXLineIntersect(new GeoLine(p(0, -5), p(10, 5))).points).toHaveLength(2)
  })

  test.each([
    { y: 0.5, expected: [-Math.sqrt(0.75), 0.5, Math.sqrt(0.75), 0.5] },
    { y: 1, expected: [0, 1] },
  ])('circle and line at $y', ({ y, expected }) => {
    expectPoints(GeoPolyline.countCircleAndLineIntersect(p(0, 0), 1, p(-2, y), p(2, y))!, ...expected)
    expect(GeoPolyline.countCircleAndLineIntersect(p(0, 0), 1, p(-2, 2), p(2, 2))).toBeUndefined()
  })

  test('chords that share a stretch', () => {
    expect(GeoPolyline.hasOverlap(square(), through(5, 0, 15, 0))).toBe(true)
    // Meeting at the single point 10, 0 is not an overlap, although both chords lie on one line.
    expect(GeoPolyline.hasOverlap(square(), through(10, 0, 15, 0))).toBe(false)
  })
})

describe('widths', () => {
  // Returns the lower and the upper corner as points, so that a box can be checked with four
  // numbers.
  const box = (items: PolylineItem[], closed = false, offset = 0) => {
    const { minX, minY, maxX, maxY } = GeoPolyline.getBboxByDataArray(items, closed, offset)
    return points(minX, minY, maxX, maxY)
  }
  const wide = (width: number, ...xy: number[]) =>
    through(...xy).dataArray.map((item) => ({ ...item, startWidth: width, endWidth: width }))

  test('the box holds the bands and their corners', () => {
    // The band is 2 wide at the start and 4 at the end, so it reaches 2 to either side at most.
    // With 6 as the last argument it reaches 3.
    expectPoints(box([line(p(0, 0), p(10, 0), 2, 4)]), 0, -2, 10, 2)
    expectPoints(box([line(p(0, 0), p(10, 0), 2, 4)], false, 6), 0, -3, 10, 3)
    // The outer corner of the right turn is at 11, 1, so the box grows beyond both axes there. The
    // ends of the bands are cut off square and add nothing.
    expectPoints(box(wide(2, 0, 0, 10, 0, 10, -10)), 0, -10, 11, 1)
    expectPoints(box(wide(2, 0, 0, 10, 0, 10, 10)), 0, -1, 11, 10)
    // The sharper the corner, the further its tip reaches. The lines meet at about 38.66°, and
    // with half the width 1 the tip lies 1 / tan 19.33° ≈ 2.8508 beyond x = 10.
    expect(box(wide(2, 0, 0, 10, 0, 0, 8))[1].x).toBeCloseTo(12.8508, 4)
    expectPoints(box([arc(0, 180, 10, 2)]), -11, 0, 11, 11)
  })

  test('the tip of a corner', () => {
    // The same corner seen from both sides: the outer edges of the bands meet at 11, −1 and the
    // inner ones at 9, 1.
    expectPoints([GeoPolyline.countObtuseAngleFixPoint(p(0, 0), p(10, 0), p(10, 10), 1)!], 11, -1)
    expectPoints([GeoPolyline.countTwoLineFixPoint(p(0, 0), p(10, 0), p(10, 10), 1)], 9, 1)
    // These lines enclose only about 6°, where the tip would run far out, so there is none.
    expect(GeoPolyline.countObtuseAngleFixPoint(p(0, 0), p(10, 0), p(1, 1), 1)).toBeUndefined()
  })

  // Only the first case gets a patch. 30° is just enough, while atan(5 / 10) ≈ 26.6° is not.
  // Unequal widths or an item shorter than the band is wide also rule it out.
  test.each([
    { of: '30 degrees', next: line(p(10, 0), p(0, 10 / Math.sqrt(3)), 2), patch: true },
    { of: 'less', next: line(p(10, 0), p(0, 5), 2), patch: false },
    { of: '90 degrees, another width', next: line(p(10, 0), p(10, 9), 2.1), patch: false },
    { of: '90 degrees, a short item', next: line(p(10, 0), p(10, 1), 2), patch: false },
  ])('a corner of $of', ({ next, patch }) => {
    expect(GeoPolyline.noNeedFix(line(p(0, 0), p(10, 0), 2), next)).toBe(!patch)
  })

  test('half the width along an arc', () => {
    const item = arc(0, 270, 10, 0, 6)
    const at = (degrees: number) =>
      GeoPolyline.getArcRealWidth(GeoPolyline.tranArcModel(item), item, arc(0, degrees).endPoint)
    // The width grows evenly with the angle: a third of the way it is 2, so half of it is 1, and
    // at the end it is 6 / 2 = 3. Rounding to nine digits allows an exact comparison.
    expect([0, 90, 270].map(at).map((w) => Number(w.toFixed(9)))).toEqual([0, 1, 3])
  })

  test.each([
    { of: 'in the band', x: 5, y: 1.5, hit: true },
    { of: 'beside the band', x: 5, y: 2.5, hit: false },
    { of: 'beyond the end', x: -1, y: 0.5, hit: false },
    { of: 'across the axis', x: 5, y: 0.05, hit: true },
    { of: 'in the corner patch', x: 11.8, y: -1.5, hit: true },
    { of: 'beside the corner patch', x: 12.2, y: -1.5, hit: false },
    { of: 'in the arc', x: 1.5, y: 20, hit: true },
    { of: 'inside the arc', x: 3, y: 20, hit: false },
  ])('a pick $of', ({ x, y, hit }) => {
    const items = wide(4, 0, 0, 10, 0, 10, 10)
    // The arc is moved to run from 10, 10 clockwise to 10, 30, which puts its centre at 10, 20. At
    // y = 20 its band then covers x from −2 to 2, so 1.5 is a hit and 3 is not.
    const round = { ...arc(0, 180, 10, 4), startPoint: p(10, 10), endPoint: p(10, 30), radius: 10, isSweep: true }
    const polyline = new GeoPolyline([...items, round])
    expect(polyline.isIntersectedWith({ x, y, width: 0.1, height: 0.1 })).toBe(hit)
  })

  test.each([
    { of: 'a line', items: wide(40, 0, 0, 100, 0), inside: 19, outside: 26, x: 50 },
    { of: 'an arc', items: [{ ...arc(0, 180, 50, 40) }], inside: 69, outside: 76, x: 0 },
  ])('the band of $of is picked to its edges, on both sides', ({ items, inside, outside, x }) => {
    // The y of a pick rectangle is its upper edge, so adding 5 centres the square of side 10 on
    // the height y. The line's band ends at 20: centred on 19 the square reaches in, centred on 26
    // it starts at 21.
    const pick = (y: number) => new GeoPolyline(items).isIntersectedWith({ x: x - 5, y: y + 5, width: 10, height: 10 })
    // Mirrors the pick to the other side of the centre line, which is y = 0 for the line and y =
    // 50 for the arc. The arc's band covers radii 30 to 70, so 69 turns into 31 and 76 into 24.
    const other = items.length && items[0].type === 'arc' ? (y: number) => 100 - y : (y: number) => -y
    expect([inside, other(inside)].map(pick)).toEqual([true, true])
    expect([outside, other(outside)].map(pick)).toEqual([false, false])
  })

  test('a join arc is tangent to the line and centred on the radius', () => {
    const item = new GeoPolyline([]).getFixArcWithLine_arc(line(p(-5, 5), p(-5, 12)), arc(90, 0))
    // The centre lies on the perpendicular to the line at its end, y = 12, and on the arc's radius
    // through its start, x = 0. That is 0, 12, and the radius is 5.
    expect(item.radius).toBeCloseTo(distance(p(-5, 12), p(0, 12)))
  })
})
