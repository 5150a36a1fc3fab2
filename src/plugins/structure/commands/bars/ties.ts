import { itemsThrough } from '#geometry/polyline/items.ts'
import { isInsideItems } from '#geometry/polyline/area.ts'
import { itemFraction } from '#geometry/polyline/segments.ts'
import { pointInPolygon, polygonArea } from '#geometry/polygon/polygonMath.ts'
import { crossLines, distanceToLine } from '#geometry/line/lineMath.ts'
import type { Point, PolylineItem } from '#geometry/base/types.ts'
import { distance, lerp, midPoint, samePoint, side } from '#geometry/base/vec.ts'

/** Where the ties of a column run: the largest convex parts of its outline, which for an L or a T are its legs. */

type Ring = readonly Point[]

/** Units of the drawing: what stands in one line, and what lies in one place. */
const SAME = 1e-3
/** An outline with more of them is no column, and each doubles the work. */
const MOST_REFLEX_CORNERS = 12

/** Without doubled points and those in the middle of a side. */
export function corners(ring: Ring): Point[] {
  const points = ring.filter((point, i) => !samePoint(point, ring[(i + 1) % ring.length], SAME))
  return points.filter((point, i) => {
    const before = points.at(i - 1) as Point
    const after = points[(i + 1) % points.length]
    return samePoint(before, after, SAME) || distanceToLine(before, after, point) > SAME
  })
}

/** Where the sides on which the points lie would meet. */
export function _getInterPt(pt1: Point, pt2: Point, dataArray: readonly PolylineItem[]): Point | undefined {
  const sideWith = (point: Point) => dataArray.find((item) => itemFraction(item, point) !== undefined)
  const [a, b] = [sideWith(pt1), sideWith(pt2)]
  const crossing = a && b && crossLines(a.startPoint, a.endPoint, b.startPoint, b.endPoint)
  return crossing && lerp(a.startPoint, a.endPoint, crossing.t)
}

/** Lets the side from `from` to `to` run on through the column: where it comes out, and the side that it meets there. */
function runOn(from: Point, to: Point, ring: Ring): { point: Point; index: number } | undefined {
  const items = itemsThrough(ring, true)
  let nearest: { point: Point; index: number; t: number } | undefined
  ring.forEach((start, index) => {
    const end = ring[(index + 1) % ring.length]
    const crossing = crossLines(from, to, start, end)
    const [slack, least] = [SAME / distance(start, end), SAME / distance(from, to)]
    if (!crossing || crossing.t < 1 + least || crossing.u < -slack || crossing.u > 1 + slack) return
    if (nearest && crossing.t > nearest.t - least) return
    const point = _getInterPt(midPoint(from, to), midPoint(start, end), items) ?? lerp(from, to, crossing.t)
    nearest = { point, index, t: crossing.t }
  })
  return nearest
}

/** From one corner of the ring on to another. */
const stretch = (ring: Ring, first: number, last: number): Point[] =>
  Array.from({ length: ((last - first + ring.length) % ring.length) + 1 }, (_, i) => ring[(first + i) % ring.length])

function partsOf(ring: Ring): Point[][] {
  const count = ring.length
  const at = ring.findIndex((point, i) => side(ring[(i + count - 1) % count], point, ring[(i + 1) % count]) < 0)
  if (at < 0) return [[...ring]]
  const [before, after] = [(at + count - 1) % count, (at + 1) % count]
  // Of what either side cuts off when it runs on, the piece that has this side is wanted whole.
  const ahead = runOn(ring[before], ring[at], ring)
  const back = runOn(ring[after], ring[at], ring)
  const pieces = [
    ahead && [ahead.point, ...stretch(ring, (ahead.index + 1) % count, before)],
    back && [back.point, ...stretch(ring, after, back.index)],
  ]
  return pieces.flatMap((piece) => {
    const rest = piece ? corners(piece) : []
    return rest.length > 2 && rest.length <= count + 1 ? partsOf(rest) : []
  })
}

const holds = (outer: Ring, inner: Ring): boolean =>
  inner.every((point) =>
    outer.every((start, i) => {
      const end = outer[(i + 1) % outer.length]
      return side(start, end, point) > -SAME * distance(start, end)
    }),
  )

/** The outline runs counter-clockwise. */
export function convexParts(outline: Ring): Point[][] {
  const ring = corners(outline)
  const isReflex = (point: Point, i: number) => side(ring.at(i - 1) as Point, point, ring[(i + 1) % ring.length]) < 0
  if (ring.length < 3 || ring.filter(isReflex).length > MOST_REFLEX_CORNERS) return []
  const parts = partsOf(ring).sort((a, b) => polygonArea(b) - polygonArea(a))
  // The larger ones come first.
  return parts.filter((part, i) => !parts.slice(0, i).some((other) => holds(other, part)))
}

/** Whether a tie with these corners stays within the outline. */
export function canBuildTie(
  tiePoints: readonly (Point | undefined)[],
  outLine: { dataArray: readonly PolylineItem[] },
): boolean {
  return tiePoints.every((point, i) => {
    const next = tiePoints[(i + 1) % tiePoints.length]
    return point && next && isInsideItems(outLine.dataArray, midPoint(point, next))
  })
}

export interface LengthData {
  lines: [Point, Point][]
  maxLength: number
  minLength: number
}

export function getLengthData(points: Ring): LengthData {
  const lines =
    points.length > 1 ? points.map((point, i): [Point, Point] => [point, points[(i + 1) % points.length]]) : []
  const lengths = lines.map(([start, end]) => distance(start, end))
  return { lines, maxLength: Math.max(...lengths), minLength: Math.min(...lengths) }
}

/** A point close to the first side, within the outline or beside it. */
export function getPointAboutPolyline({ dataArray }: { dataArray: readonly PolylineItem[] }, outSide = false): Point {
  const ring = dataArray.map((item) => item.startPoint)
  const [start, end = dataArray[0].endPoint] = ring
  const middle = midPoint(start, end)
  const half = 0.5 / distance(start, end)
  const beside = { x: -(end.y - start.y) * half, y: (end.x - start.x) * half }
  const left = { x: middle.x + beside.x, y: middle.y + beside.y }
  const right = { x: middle.x - beside.x, y: middle.y - beside.y }
  return pointInPolygon(left, ring) === outSide ? right : left
}

/** Gaps are pairs of points in the order of the segment; a last one without a partner is none. */
export function breakLineByPoints([first, last]: readonly [Point, Point], points: Ring): [Point, Point][] {
  const pieces: [Point, Point][] = []
  if (points.length < 2) return pieces
  let start = first
  for (let i = 0; i + 1 < points.length; i += 2) {
    if (!samePoint(first, points[i])) pieces.push([start, points[i]])
    start = points[i + 1]
  }
  if (!samePoint(start, last)) pieces.push([start, last])
  return pieces
}

/** The places that divide a segment into equal gaps no longer than the spacing. Its ends are none of them. */
export function placesBySpace([first, last]: readonly [Point, Point], space: number): Point[] {
  const gaps = distance(first, last) / space
  // A segment as long as its spacing has one bar in the middle.
  const slack = SAME / space
  const isSingle = Math.abs(gaps - 1) < slack
  const count = space > 0 ? (isSingle ? 1 : Math.ceil(gaps - slack) - 1) : 0
  return Array.from({ length: Math.max(0, count) }, (_, k) => lerp(first, last, (k + 1) / (count + 1)))
}

export const doesRectangleContainPolygon = (A: Ring, B: Ring): boolean => {
  const [xs, ys] = [A.map(({ x }) => x), A.map(({ y }) => y)]
  const box = { minX: Math.min(...xs), maxX: Math.max(...xs), minY: Math.min(...ys), maxY: Math.max(...ys) }
  return B.every(({ x, y }) => x >= box.minX && x <= box.maxX && y >= box.minY && y <= box.maxY)
}
