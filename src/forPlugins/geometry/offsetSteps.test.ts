/*
 * Checks the single offset steps on shapes small enough to work out by hand. Helpers build records
 * directly from points, without running an offset first, and the tests feed these to one step at a
 * time. Several steps change the records they are given, so the tests look at the records as well
 * as at the results. The last group covers the graph: merging crossings, ordering them along a
 * piece and walking them into outlines.
 */
import { describe, expect, test } from 'vitest'
import { GeoArc } from '../../geometry/arc/arc.ts'
import { GeoPolyline } from '../../geometry/polyline/polyline.ts'
import type { Point, PolylineItem } from '../../geometry/base/types.ts'
import { polar } from '../../geometry/base/vec.ts'
import { itemsThrough } from '../../geometry/polyline/items.ts'
import * as steps from './offsetSteps.ts'

const p = (x: number, y: number): Point => ({ x, y })
const through = (...points: Point[]) => new GeoPolyline(itemsThrough(points))

function lineRecord(index: number, start: Point, end: Point): steps.OffsetRecord {
  const [item] = itemsThrough([start, end])
  const geoItem = GeoPolyline.polylineItemToGeo(item)
  return { index, item, parallelLine: { type: 'line', start, end }, geoItem }
}
/**
 * Only centre and radius count for a crossing, so the ends may lie off the circle and the item may
 * stay a line.
 */
function circleRecord(center: Point, radius: number): steps.OffsetRecord {
  const [start, end] = [polar(center, 1, 0), polar(center, 1, 1)]
  return { ...lineRecord(0, start, end), parallelLine: { type: 'arc', start, end, center, radius } }
}

test('a corner is the crossing nearest to the vertex, then to the pick point', () => {
  // The circles cross at (0, 4) and (0, -4). From (0, 1) these are 3 and 5 away, so the vertex
  // decides; from (0, 0) both are 4 away and the pick point breaks the tie.
  const [a, b] = [circleRecord(p(-3, 0), 5), circleRecord(p(3, 0), 5)]
  expect(steps.getPolylineItemIntersectionPoints(a, b, p(0, 1))).toEqual(p(0, 4))
  expect(steps.getPolylineItemIntersectionPoints(a, b, p(0, 0), p(0, -9))).toEqual(p(0, -4))
  // A radius of 0 makes a record unusable, while the circle about (50, 0) is simply out of reach.
  expect(steps.getPolylineItemIntersectionPoints(a, circleRecord(p(0, 0), 0), p(0, 0))).toBeUndefined()
  expect(steps.getPolylineItemIntersectionPoints(a, circleRecord(p(50, 0), 1), p(0, 0))).toBeUndefined()
})

describe('pieces beside a corner', () => {
  const source = through(p(0, 0), p(10, 0), p(10, 10))
  // Offsets by 1 on the outer side, leaving a gap from (10, -1) to (11, 0). Built anew for each
  // use because the steps write into the records.
  const pieces = () => [lineRecord(0, p(0, -1), p(10, -1)), lineRecord(1, p(11, 0), p(11, 10))]

  test('meet where they cross when extended', () => {
    const records = pieces()
    expect(steps.handleAfterTrimExtend(source, records, 0, 1, 1)).toEqual(p(11, -1))
    expect(records.map(({ item }) => [item.startPoint, item.endPoint])).toEqual([
      [p(0, -1), p(11, -1)],
      [p(11, -1), p(11, 10)],
    ])
    // The source is open, so the first piece has no predecessor and just the gap at the corner is
    // closed.
    const closed = steps.checkoutEndPoints(source, pieces(), 1)
    expect(closed[0].parallelLine.end).toEqual(p(11, -1))
    expect(closed[1].item.startPoint).toEqual(p(11, -1))
  })

  test('or are joined by an arc about the vertex', () => {
    // The arc is first tried with `isSweep` true, which is the three-quarter way through the
    // source at (9, 0) and (10, 1); it is turned round to the quarter.
    const join = steps.handleArcLineExtend(source, pieces(), 0, 1, p(10, 0))
    expect(join?.dataItem).toMatchObject({ radius: 1, isLargeArc: false, isSweep: false, startPoint: p(10, -1) })
  })

  test('start and end beside those of the source', () => {
    expect(steps.getPolylineEndPoint(source, pieces(), p(0, 0), true)).toEqual(p(0, -1))
    expect(steps.getPolylineEndPoint(source, pieces(), p(0, 0), false)).toEqual(p(11, 10))
  })

  test('that lie too near to the source are removed', () => {
    // The added piece is 0.5 from the source where 1 is required. The other two are exactly 1
    // away, which still passes.
    const records = [...pieces(), lineRecord(1, p(9.5, 0), p(9.5, 10))]
    steps.getCorrectPolylineParallelLines(source, records, [], [], 1)
    expect(records).toHaveLength(2)
  })
})

test('an arc away from the source takes the short way', () => {
  // So distant a source is neither crossed nor near, which leaves length alone to decide: 4.71 is
  // turned into 1.57, but a quarter arc is kept, being no longer than its alternative.
  const far = through(p(500, 0), p(510, 0))
  const large = steps.getCorrectGeoItem(new GeoArc(p(1, 0), p(0, -1), 1, true, false), far)
  expect(large).toMatchObject({ isLargeArc: false, isSweep: true })
  const small = steps.getCorrectGeoItem(new GeoArc(p(1, 0), p(0, 1), 1, false, false), far)
  expect(small).toMatchObject({ isLargeArc: false, isSweep: false })
})

test.each([
  { start: p(10, 1), end: p(0, 1), correct: false },
  { start: p(0, 1), end: p(10, 1.0001), correct: true },
  { start: p(0, 1), end: p(10, 0.9999), correct: true },
])('a piece from $start to $end runs the way of its source: $correct', ({ start, end, correct }) => {
  // The last two directions lean to either side of zero by about 0.00001 radians; comparing by
  // cosine accepts both, even if one is given as nearly a full turn.
  expect(steps.checkDataItemIsCorrect(through(p(0, 0), p(10, 0)), lineRecord(0, start, end))).toBe(correct)
})

describe('the graph of crossings', () => {
  test('points that agree in five decimals are one', () => {
    const points: steps.GraphPoint[] = []
    const places = new Map<string, number>()
    // Rounded to five decimals these are 0, -0 and 0.00001; the first two must share a key despite
    // the sign.
    const xs = [0.4e-5, -0.4e-5, 0.6e-5]
    for (const [i, x] of xs.entries()) steps.saveInterPtInfo(points, places, { point: p(x, 0), edgeIndexs: [i] })
    expect(points.map(({ edgeIndexs }) => edgeIndexs)).toEqual([[0, 1], [2]])
  })

  test('points are sorted along an arc', () => {
    const on = (angle: number) => polar(p(0, 0), 1, angle)
    const [line] = itemsThrough([on(0), on(5)])
    const arc: PolylineItem = { ...line, type: 'arc', radius: 1, isLargeArc: true, isSweep: false }
    // Each index repeats its angle in radians, so the order can be read off. Straight distance
    // from the start would put 5 (1.20) before 2 (1.68).
    const infos = [5, 2, 4, 0].map((angle) => ({ point: on(angle), edgeIndexs: [angle] }))
    expect(steps.sortInterPtInfo(infos, arc).map(({ edgeIndexs }) => edgeIndexs[0])).toEqual([0, 2, 4, 5])
  })

  test('a ring of three pieces is one closed walk', () => {
    const corners = [p(0, 0), p(10, 0), p(0, 10)]
    // Each point lists its outgoing piece, the incoming one and the outgoing one again; the repeat
    // is dropped before walking.
    const points = corners.map((point, i) => ({ point, edgeIndexs: [i, (i + 2) % 3, i] }))
    const edges = corners.map((_, i) => ({ index: i, pointsIndexs: [i, (i + 1) % 3] }))
    const [walk] = steps.getAllPolylines(points, edges)
    expect(walk.edgeArr.map(({ index }) => index)).toEqual([0, 1, 2])
    expect(walk.pointArr.map(({ point }) => point)).toEqual([...corners, corners[0]])
  })
})
