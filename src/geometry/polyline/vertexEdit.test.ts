/*
 * Checks the measuring and grip editing of polyline items on small figures whose results can be
 * worked out by hand. Single items go through the static functions of PolylineUtil, while whole
 * outlines go through moveGripPointsAt, which changes a target and reads the state before the drag
 * from a separate origin. The arcs mostly lie on the unit circle about (0, 0), so angles, radii
 * and flags follow directly from the chosen points.
 */
import { describe, expect, test } from 'vitest'
import type { Point, PolylineArcItem, PolylineItem } from '../base/types.ts'
import { distance, polar } from '../base/vec.ts'
import { copyItems, gripPoints, itemsThrough, type PolylineRecord } from './items.ts'
import { nearestOnItem } from './segments.ts'
import { moveGripPointsAt, PolylineUtil } from './vertexEdit.ts'

const p = (x: number, y: number): Point => ({ x, y })
/**
 * Runs counterclockwise about (0, 0). It is built anew on each call because moveArcVertex writes
 * into the item it is given.
 */
const quarter = (): PolylineArcItem => ({
  type: 'arc',
  startPoint: p(1, 0),
  endPoint: p(0, 1),
  startWidth: 0,
  endWidth: 0,
  radius: 1,
  isLargeArc: false,
  isSweep: false,
})
const on = (radians: number) => polar(p(0, 0), 1, radians)

/**
 * The coordinates come from roots and trigonometry, so they are compared to within 0.005, the
 * default of toBeCloseTo.
 */
function expectPoint(actual: Point, x: number, y: number) {
  expect(actual.x).toBeCloseTo(x)
  expect(actual.y).toBeCloseTo(y)
}

// The first four rows share their ends and radius, so the flags alone choose among four arcs. In
// the last the chord is a diameter: the centre is fixed and isSweep picks the lower half.
test.each([
  { isSweep: false, isLargeArc: false, end: p(0, 1), center: [0, 0], middle: [Math.SQRT1_2, Math.SQRT1_2] },
  { isSweep: true, isLargeArc: false, end: p(0, 1), center: [1, 1], middle: [1 - Math.SQRT1_2, 1 - Math.SQRT1_2] },
  { isSweep: true, isLargeArc: true, end: p(0, 1), center: [0, 0], middle: [-Math.SQRT1_2, -Math.SQRT1_2] },
  { isSweep: false, isLargeArc: true, end: p(0, 1), center: [1, 1], middle: [1 + Math.SQRT1_2, 1 + Math.SQRT1_2] },
  { isSweep: true, isLargeArc: false, end: p(-1, 0), center: [0, 0], middle: [0, -1] },
])('centre and middle of an arc (clockwise $isSweep, large $isLargeArc) to $end', (arc) => {
  const args = [p(1, 0), arc.end, arc.isSweep, arc.isLargeArc, 1] as const
  expectPoint(PolylineUtil.getArcCenter(...args), arc.center[0], arc.center[1])
  expectPoint(PolylineUtil.getArcMid(...args), arc.middle[0], arc.middle[1])
})

test('a chord longer than the diameter holds the centre', () => {
  // The chord of 3 exceeds the diameter of 2, so the centre lies one radius from the start along
  // the chord.
  expectPoint(PolylineUtil.getArcCenter(p(0, 0), p(3, 0), false, false, 1), 1, 0)
})

test('circle through three points', () => {
  expectPoint(PolylineUtil.getCircleCenterByThreePoint(p(1, 0), p(0, 1), p(-1, 0))!, 0, 0)
  expect(PolylineUtil.getCircleCenterByThreePoint(p(0, 0), p(1, 0), p(2, 0))).toBeUndefined()
})

test('angles and widths along items', () => {
  const three = { ...quarter(), endPoint: p(0, -1), isLargeArc: true, startWidth: 0, endWidth: 6 }
  expect(PolylineUtil.getArcTwoPointAngle(three, p(1, 0), p(0, -1))).toBeCloseTo(1.5 * Math.PI)
  expect(PolylineUtil.getArcTwoPointAngle(three, p(1, 0), p(0, 1))).toBeCloseTo(0.5 * Math.PI)
  // A quarter turn out of three quarters is a third of the way, so the width is 6 / 3 = 2.
  expect(PolylineUtil.getArcPointWidth(three, p(0, 1))).toBeCloseTo(2)
  const [line] = itemsThrough([p(0, 0), p(8, 0)])
  expect(PolylineUtil.getLinePointWidth({ ...line, startWidth: 4, endWidth: 0 }, p(2, 0))).toBe(3)
})

describe('moving one item', () => {
  test('an arc keeps its other two grips', () => {
    const arc = PolylineUtil.moveArcVertex(quarter(), 2, on(2), on(Math.PI / 4))
    expect(arc).toMatchObject({ isLargeArc: false, isSweep: false })
    expect(arc.radius).toBeCloseTo(1)
    // From angle 0 through -1 to a quarter turn the arc must go clockwise by three quarters, which
    // flips both flags.
    expect(PolylineUtil.moveArcVertex(quarter(), 1, on(-1), on(0.5))).toMatchObject({ isLargeArc: true, isSweep: true })
  })

  test('an arc never ends where it starts, and dragged flat it keeps a circle', () => {
    expect(PolylineUtil.moveArcVertex(quarter(), 2, p(1, 0), on(0.5))).toEqual(quarter())
    expect(PolylineUtil.moveArcVertex(quarter(), 0, p(0, 1), on(0.5))).toEqual(quarter())
    // (0.5, 0.5) lies on the chord, so no circle fits and the radius is capped at 1e5 chords,
    // about 141421.
    const { radius } = PolylineUtil.moveArcVertex(quarter(), 1, p(0.5, 0.5), on(0.5))
    expect(Number.isFinite(radius) && radius > 1000).toBe(true)
  })

  test('the middle of a line takes the line along', () => {
    const [line] = itemsThrough([p(0, 0), p(2, 0)])
    expect(PolylineUtil.moveLineVertex(line, 1, p(2, 1))).toMatchObject({ startPoint: p(1, 1), endPoint: p(3, 1) })
  })
})

describe('moving a grip of a polyline', () => {
  const isJoined = (items: PolylineItem[], closed = false) =>
    items.every((item, i) => {
      const next = items[closed ? (i + 1) % items.length : i + 1]
      return !next || distance(item.endPoint, next.startPoint) < 1e-9
    })
  const origin: PolylineRecord = {
    dataArray: [...itemsThrough([p(5, 0), p(1, 0)]), quarter(), ...itemsThrough([p(0, 1), p(0, 5), p(5, 0)])],
    closed: true,
  }

  // The first and last vertex are the same place on the ring, reached once from item 0 and once
  // from item 3.
  test.each([
    { grip: 'an inner vertex', item: 0, block: 2 },
    { grip: 'the middle of a line', item: 2, block: 1 },
    { grip: 'the middle of an arc', item: 1, block: 1 },
    { grip: 'the first vertex', item: 0, block: 0 },
    { grip: 'the last vertex', item: 3, block: 2 },
  ])('$grip lands on the new position and the outline stays joined', ({ item, block }) => {
    const target = { ...origin, dataArray: copyItems(origin.dataArray) }
    // Two steps of one drag: what the first one did must not stay behind.
    for (const to of [p(0.6, 3.1), p(0.7, 0.9)]) {
      moveGripPointsAt(target, origin, item, block, to)
      // An arc is bent through the position; halfway along it is another place.
      const bent = nearestOnItem(target.dataArray[item], to).point
      // Neighbours share a grip, so each item adds two: index 2 is both the end of item 0 and the
      // start of item 1.
      const grip = gripPoints(target.dataArray)[2 * item + block]
      expectPoint(item === 1 ? bent : grip, to.x, to.y)
      expect(isJoined(target.dataArray, true)).toBe(true)
    }
  })

  test('a vertex dragged onto the other end of an arc waits', () => {
    const target = { ...origin, dataArray: copyItems(origin.dataArray) }
    // The whole move is refused, the line's end included; otherwise the line would follow while
    // the arc stayed, and the joint would open.
    moveGripPointsAt(target, origin, 0, 2, p(0, 1))
    expect(target.dataArray).toEqual(origin.dataArray)
  })
})
