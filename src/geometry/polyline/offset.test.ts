/*
 * Checks offsetting of item lists in two ways: by small outlines with hand-worked coordinates, and
 * by seeded random outlines measured against the distance itself. The fixed outlines are shared by
 * the first tests, where a pick point chooses the side on which the result lies. The random part
 * builds rings, leaves out those that cross themselves, and compares sample points and random
 * points with a brute-force nearest distance. A last test moves outlines far from the origin and
 * expects results of the same structure.
 */
import { describe, expect, test } from 'vitest'
import { type Random, randoms } from '#testing/randoms.ts'
import type { Point, PolylineItem } from '../base/types.ts'
import { add, polar, samePoint, sub } from '../base/vec.ts'
import { isInsideItems } from './area.ts'
import { selfIntersection } from './intersect.ts'
import { copyItem, isClosed, itemsFromVertices, itemsThrough, vertices } from './items.ts'
import { offsetItems, offsetTowards } from './offset.ts'
import { itemDirection, itemPointAt, nearestOnItem } from './segments.ts'

const p = (x: number, y: number): Point => ({ x, y })
const through = (xy: number[], closed = false) =>
  itemsThrough(
    Array.from({ length: xy.length / 2 }, (_, i) => p(xy[2 * i], xy[2 * i + 1])),
    closed,
  )
const square = through([0, 0, 10, 0, 10, 10, 0, 10], true)
/**
 * The notch is 2 wide, from x = 9 to x = 11, so any outward distance above 1 closes it. At 1.5 its
 * right wall moves to x = 9.5, which is why the expected top side still has a vertex there.
 */
const notched = through([0, 0, 20, 0, 20, 10, 11, 10, 11, 5, 9, 5, 9, 10, 0, 10], true)
/**
 * The bulge of a quarter circle: the tangent of 90° / 4 = 22.5°.
 */
const quarter = Math.SQRT2 - 1
/** A rectangle of 20 by 10 whose corners have the radius 2. */
const rounded = itemsFromVertices(
  [p(2, 0), p(18, 0), p(20, 2), p(20, 8), p(18, 10), p(2, 10), p(0, 8), p(0, 2)].map((point, i) => ({
    point,
    startWidth: 0,
    endWidth: 0,
    bulge: i % 2 ? quarter : 0,
  })),
  true,
)
/**
 * The waist between (4, 5) and (6, 5) is 2 wide, so an inward distance above 1 cuts the outline in
 * two.
 */
const hourglass = through([0, 0, 10, 0, 6, 5, 10, 10, 0, 10, 4, 5], true)

test.each([
  { of: 'a line', items: through([0, 0, 10, 0]), d: 5, pick: p(3, 1), expected: [[0, 5, 10, 5]] },
  {
    of: 'an outer corner',
    items: through([0, 0, 10, 0, 10, 10]),
    d: 1,
    pick: p(15, 5),
    expected: [[0, -1, 11, -1, 11, 10]],
  },
  {
    of: 'an inner corner',
    items: through([0, 0, 10, 0, 10, 10]),
    d: 1,
    pick: p(5, 5),
    expected: [[0, 1, 9, 1, 9, 10]],
  },
  { of: 'a square inwards', items: square, d: 1, pick: p(5, 5), expected: [[1, 1, 9, 1, 9, 9, 1, 9, 1, 1]] },
  {
    of: 'a square outwards',
    items: square,
    d: 1,
    pick: p(15, 5),
    expected: [[-1, -1, 11, -1, 11, 11, -1, 11, -1, -1]],
  },
  { of: 'a square to its centre', items: square, d: 5, pick: p(5, 5), expected: [] },
  { of: 'a square beyond its centre', items: square, d: 6, pick: p(5, 5), expected: [] },
  {
    of: 'a wall with a notch that closes',
    items: notched,
    d: 1.5,
    pick: p(5, 15),
    expected: [[-1.5, -1.5, 21.5, -1.5, 21.5, 11.5, 9.5, 11.5, -1.5, 11.5, -1.5, -1.5]],
  },
  {
    of: 'rounded corners that shrink to points',
    items: rounded,
    d: 2,
    pick: p(9, 5),
    expected: [[2, 2, 18, 2, 18, 8, 2, 8, 2, 2]],
  },
  {
    of: 'rounded corners beyond that',
    items: rounded,
    d: 3,
    pick: p(9, 5),
    expected: [[3, 3, 17, 3, 17, 7, 3, 7, 3, 3]],
  },
  {
    of: 'a corridor of twice the distance',
    items: through([0, 0, 10, 0, 10, 2, 0, 2], true),
    d: 1,
    pick: p(5, 1),
    expected: [],
  },
])('$of', ({ items, d, pick, expected }) => {
  const result = offsetTowards(items, d, pick).map((chain) => vertices(chain).flatMap(({ x, y }) => [x, y]))
  // Adding 0 turns a rounded -0 into 0, since toEqual tells the two apart.
  expect(result.map((chain) => chain.map((value) => Number(value.toFixed(6)) + 0))).toEqual(expected)
})

test('an outline that closes at its waist falls into two', () => {
  const parts = offsetTowards(hourglass, 1.2, p(5, 1))
  expect(parts).toHaveLength(2)
  expect(parts.every(isClosed)).toBe(true)
})

test('items keep type and widths, and an arc about a vertex takes those of its neighbours', () => {
  // The sides enclose about 0.00001 radians, so at distance 5 their extended offsets would meet
  // about a million units away. An arc about (100, 0) is expected instead.
  const spike = through([0, 0, 100, 0, 0, 0.001])
  spike[0].endWidth = 3
  spike[1].startWidth = 4
  const [[there, about, back]] = offsetTowards(spike, 5, p(50, -10))
  expect([there, about, back].map(({ type, startWidth, endWidth }) => [type, startWidth, endWidth])).toEqual([
    ['line', 0, 3],
    ['arc', 3, 4],
    ['line', 4, 0],
  ])
  expect(nearestOnItem(about, p(100, 0)).distance).toBeCloseTo(5)
})

describe('random outlines', () => {
  /** The same list seen from a point, with some corners on whole tens and some sides bent. */
  const star = (r: Random, grid: boolean, bent: boolean) => {
    const count = Math.floor(r(4, 16))
    const corners = Array.from({ length: count }, (_, i) => {
      // The random share stays below one step, so the corners keep their order around the origin.
      // Even with four corners the widest gap is 1.7 · 90° = 153°, which keeps the origin within
      // the straight-sided ring.
      const { x, y } = polar(p(0, 0), r(20, 100), (2 * Math.PI * (i + r(0, 0.7))) / count)
      return grid ? p(Math.round(x / 10) * 10, Math.round(y / 10) * 10) : p(x, y)
    })
    return itemsFromVertices(
      corners.map((point) => ({ point, startWidth: 0, endWidth: 0, bulge: bent && r(0, 1) < 0.4 ? r(-0.9, 0.9) : 0 })),
      true,
    )
  }
  /** Walls along the axes: many lines that lie on each other or leave no room. */
  const walls = (r: Random) => {
    // Each height is drawn once and used for both ends of its step, which keeps the step level.
    const steps = (height: () => number) =>
      Array.from({ length: 8 }, (_, i) => [i, height()]).flatMap(([i, y]) => [p(i * 15, y), p(i * 15 + 15, y)])
    const top = steps(() => 5 * Math.floor(r(1, 7)))
    const bottom = steps(() => -5 * Math.floor(r(0, 5)))
    return itemsThrough([...top, ...bottom.reverse()], true)
  }

  const isSimple = (items: PolylineItem[]) => {
    const crossings = selfIntersection(items)
    const corners = vertices(items)
    // Neighbours meet at their joints, so up to one point per item is normal. The count also
    // catches rings that touch themselves at a corner, where every single point would pass as a
    // vertex.
    return crossings.length <= items.length && crossings.every((c) => corners.some((v) => samePoint(v, c, 1e-5)))
  }

  const nearest = (items: PolylineItem[], q: Point) =>
    items.map((item) => nearestOnItem(item, q)).reduce((a, b) => (b.distance < a.distance ? b : a))

  /** Corners reach farther than the distance: there the point lies nearer than `d` to both extended neighbours. */
  const isInCorner = (items: PolylineItem[], q: Point, d: number) =>
    items.some((item, i) => {
      const next = items[(i + 1) % items.length]
      const fromVertex = sub(q, item.endPoint)
      const along = (direction: Point) => direction.x * fromVertex.x + direction.y * fromVertex.y
      // Past the end of this item and before the start of the next, as seen along their directions
      // at the shared vertex.
      const isBeyond = along(itemDirection(item, true)) > 0 && along(itemDirection(next, false)) < 0
      return isBeyond && [item, next].every((one) => nearestOnItem(one, q, true).distance < d)
    })

  test.each([
    { of: 'of lines', seed: 1, make: (r: Random) => star(r, false, false) },
    { of: 'of lines and arcs', seed: 2, make: (r: Random) => star(r, false, true) },
    { of: 'on a grid', seed: 3, make: (r: Random) => star(r, true, true) },
    { of: 'of walls', seed: 4, make: walls },
  ])('$of: the offset bounds what lies farther away than the distance', ({ seed, make }) => {
    const r = randoms(seed)
    const anywhere = () => p(r(-150, 150), r(-150, 150))
    let tested = 0
    for (let run = 0; run < 150; run++) {
      // Rounding to the grid can put successive corners on one spot, which gives items without
      // length.
      const items = make(r).filter((item) => !samePoint(item.startPoint, item.endPoint))
      // Every other run takes a multiple of 2.5, so that walls standing on multiples of 5 can end
      // up exactly twice the distance apart.
      const d = run % 2 ? r(1, 30) : 2.5 * Math.floor(r(1, 10))
      const pick = anywhere()
      if (!isSimple(items)) continue
      tested++
      const inwards = isInsideItems(items, pick)
      const result = offsetTowards(items, d, pick)
      const seen = `run ${run}, distance ${d}`
      expect(result.every(isClosed), seen).toBe(true)
      // The end of an item is left out because in a closed ring it is the start of the next.
      for (const q of result.flat().flatMap((item) => [0, 0.2, 0.5, 0.9].map((t) => itemPointAt(item, t)))) {
        expect(nearest(items, q).distance, seen).toBeGreaterThan(d - 1e-6)
      }
      for (let i = 0; i < 40; i++) {
        const q = anywhere()
        const { distance, point } = nearest(items, q)
        if (Math.abs(distance - d) < 1e-3 || isInsideItems(items, q) !== inwards) continue
        const atVertex = vertices(items).some((v) => samePoint(v, point, 1e-6))
        // Beyond the distance at a corner, the result may be an extended corner or an arc, so such
        // points prove nothing. Points nearer than the distance are still checked there.
        if (distance > d && (atVertex || isInCorner(items, q, d))) continue
        const rings = result.filter((ring) => isInsideItems(ring, q)).length
        // Inwards, a point farther than the distance must lie in an odd number of rings; outwards,
        // in an even number, such as none, or two when a ring bounds a pocket within another.
        expect((rings % 2 === 1) === inwards, `${seen}, ${q.x}, ${q.y}`).toBe(distance > d)
      }
    }
    // Guards against a filter that skips so many outlines that the test passes without checking
    // much.
    expect(tested).toBeGreaterThan(50)
  })

  test('far from the origin the offset is the same', () => {
    const r = randoms(9)
    const far = p(4.9e8, -5.1e8)
    for (let run = 0; run < 50; run++) {
      const items = star(r, false, true)
      const there = items.map((item) => {
        const copy = copyItem(item)
        copy.startPoint = add(item.startPoint, far)
        copy.endPoint = add(item.endPoint, far)
        return copy
      })
      // Only the number of chains and of items in each is compared: at about 5e8 doubles lie some
      // 6e-8 apart, so coordinates can't agree exactly.
      const sizes = (parts: PolylineItem[][]) => parts.map((chain) => chain.length)
      expect(sizes(offsetItems(there, 7))).toEqual(sizes(offsetItems(items, 7)))
    }
  })
})
