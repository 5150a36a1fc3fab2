import RBush from 'rbush'
import { mergeBboxArray, getBboxFromPoints } from '../base/bboxMath.ts'
import { itemPiece, meet, segment } from '../intersect/meet.ts'
import { besideLine } from '../line/lineMath.ts'
import type { Bbox, Point, PolylineItem } from '../base/types.ts'
import { along, cross, distance, distanceSquared, dot, leftNormal, lerp, samePoint, sub } from '../base/vec.ts'
import { arcItem, copyItem, isClosed, lineItem } from './items.ts'
import { arcShape, isLongWay, itemBox, itemCenter, itemDirection, itemFraction, turnTo } from './segments.ts'

/** The parallels of a polyline's items, extended to their corners, or joined by arcs about the vertices. */

/** Corners farther from their vertex than this many distances are cut off by an arc. */
const LONGEST_CORNER = 100
/** Rounding of a distance, measured near the origin. */
export const SLACK = 1e-8

export interface Track {
  item: PolylineItem
  /** The source item that it is parallel to, and so keeps its distance from; none for an arc about a vertex. */
  parallelTo?: number
}

/** The outline of what lies between a vertex and the corner to which its tracks are extended. */
export interface Corner extends Bbox {
  outline: PolylineItem[]
}

/** The source, with a search tree of its boxes: most items lie too far away to be looked at closer. */
export interface Source {
  items: PolylineItem[]
  tree: RBush<Bbox & { index: number }>
}

export function sourceOf(items: PolylineItem[]): Source {
  const tree = new RBush<Bbox & { index: number }>()
  tree.load(items.map((item, index) => ({ ...itemBox(item), index })))
  return { items, tree }
}

/** The item at the distance `d` to its left; nothing when an arc shrinks to nothing. */
function parallelItem(item: PolylineItem, d: number): PolylineItem | undefined {
  const result = copyItem(item)
  if (result.type !== 'arc') {
    result.startPoint = besideLine(item.startPoint, item.endPoint, item.startPoint, d)[0]
    result.endPoint = besideLine(item.startPoint, item.endPoint, item.endPoint, d)[0]
    return result
  }
  const { center, radius } = arcShape(result)
  result.radius = result.isSweep ? radius + d : radius - d
  if (result.radius <= 1e-9 * radius) return undefined
  result.startPoint = lerp(center, item.startPoint, result.radius / radius)
  result.endPoint = lerp(center, item.endPoint, result.radius / radius)
  return result
}

/** Where two items meet, and the ends of their parallels there. */
interface Joint {
  before: number
  after: number
  vertex: Point
  end: Point
  start: Point
  /** The parallels leave a gap between them; else they cross. */
  isGap: boolean
}

/** The joints at which the direction changes. */
function jointsOf(items: PolylineItem[], d: number): Joint[] {
  const joints: Joint[] = []
  for (let before = 0; before < (isClosed(items) ? items.length : items.length - 1); before++) {
    const after = (before + 1) % items.length
    const vertex = items[before].endPoint
    const [u, v] = [itemDirection(items[before], true), itemDirection(items[after], false)]
    const end = along(vertex, leftNormal(u), d)
    const start = along(vertex, leftNormal(v), d)
    if (samePoint(end, start, SLACK)) continue
    const turn = cross(u, v)
    const isGap = turn * d < 0 || (dot(u, v) < 0 && Math.abs(turn) < SLACK)
    joints.push({ before, after, vertex, end, start, isGap })
  }
  return joints
}

/** How a parallel goes on at its ends: to a corner beyond them, or only up to where its neighbour crosses it. */
interface Span {
  parallel: PolylineItem
  corner: { start?: Point; end?: Point }
  cut: { start?: Point; end?: Point }
}

/** Tracks at the distance `d` to the left; vertices are rounded unless `pick` is there to choose among corners. */
export function buildTracks(source: Source, d: number, pick?: Point): { tracks: Track[]; corners: Corner[] } {
  const { items } = source
  const spans = items.map((item): Span | undefined => {
    const parallel = parallelItem(item, d)
    return parallel && { parallel, corner: {}, cut: {} }
  })
  const arcs: Track[][] = items.map(() => [])
  const corners: Corner[] = []
  for (const joint of jointsOf(items, d)) {
    const [a, b] = [spans[joint.before], spans[joint.after]]
    const corner = a && b && pick && joint.isGap && findCorner(a.parallel, b.parallel, joint, source, pick)
    if (corner) {
      a.corner.end = b.corner.start = corner
      corners.push(cornerArea(a.parallel, b.parallel, joint, corner))
    } else if (joint.isGap) {
      const [startWidth, endWidth] = [items[joint.before].endWidth, items[joint.after].startWidth]
      const item = arcItem(joint.end, joint.start, startWidth, endWidth, false, d > 0, Math.abs(d))
      arcs[joint.before].push({ item })
    } else if (a && b) {
      const crossings = meet(itemPiece(a.parallel), itemPiece(b.parallel))
      if (crossings.length === 1) a.cut.end = b.cut.start = crossings[0]
    }
  }
  return { tracks: items.flatMap((_, i) => [...trackOf(spans[i], i), ...arcs[i]]), corners }
}

function cornerArea(a: PolylineItem, b: PolylineItem, { vertex, end, start }: Joint, corner: Point): Corner {
  const sides = [between(a, end, corner), between(b, corner, start)]
  const outline = [lineItem(vertex, end), ...sides, lineItem(start, vertex)]
  return { outline, ...mergeBboxArray(outline.map(itemBox)) }
}

function trackOf(span: Span | undefined, index: number): Track[] {
  if (!span) return []
  const { parallel, corner, cut } = span
  const item = between(parallel, corner.start ?? parallel.startPoint, corner.end ?? parallel.endPoint)
  const from = cut.start ? (itemFraction(item, cut.start) ?? 0) : 0
  const to = cut.end ? (itemFraction(item, cut.end) ?? 1) : 1
  if (to <= from) return []
  return [{ item: between(item, cut.start ?? item.startPoint, cut.end ?? item.endPoint), parallelTo: index }]
}

/** The item from one point of its line or circle on to another, with its own widths. */
export function between(item: PolylineItem, start: Point, end: Point): PolylineItem {
  const result = copyItem(item)
  result.startPoint = start
  result.endPoint = end
  if (item.type === 'arc' && result.type === 'arc') {
    result.isLargeArc = isLongWay(itemCenter(item), start, end, item.isSweep)
  }
  return result
}

/** Where two parallels meet beyond their ends at a joint: as near to the vertex as possible, and in sight of it. */
function findCorner(a: PolylineItem, b: PolylineItem, joint: Joint, source: Source, pick: Point): Point | undefined {
  const { vertex, end } = joint
  const farthest = LONGEST_CORNER * distance(vertex, end)
  const [first, second] = meet(itemPiece(a), itemPiece(b), { extended: true }).filter(
    (p) => distance(p, vertex) <= farthest && isBeyond(a, p, true) && isBeyond(b, p, false),
  )
  const corner = second ? nearerTo(vertex, pick, first, second) : first
  return corner && !isHidden(corner, joint, source) ? corner : undefined
}

/** Of two points that are equally near to the vertex the one nearer to the pick point. */
function nearerTo(vertex: Point, pick: Point, a: Point, b: Point): Point {
  const difference = distance(a, vertex) - distance(b, vertex)
  if (Math.abs(difference) > SLACK) return difference < 0 ? a : b
  return distanceSquared(a, pick) <= distanceSquared(b, pick) ? a : b
}

/** Whether a point of the item's line or circle lies beyond its end (or start) and nearer to it than to the other. */
function isBeyond(item: PolylineItem, p: Point, atEnd: boolean): boolean {
  const end = atEnd ? item.endPoint : item.startPoint
  if (item.type !== 'arc') return dot(sub(p, end), itemDirection(item, atEnd)) * (atEnd ? 1 : -1) >= 0
  const arc = arcShape(item)
  const rest = 2 * Math.PI - Math.abs(arc.sweep)
  const turned = turnTo(arc, p) - Math.abs(arc.sweep)
  return turned >= 0 && (atEnd ? turned < rest / 2 : turned > rest / 2)
}

/** Whether another part of the source passes between the vertex and the corner. */
function isHidden(corner: Point, { vertex, before, after }: Joint, { items, tree }: Source): boolean {
  const sight = segment(vertex, corner)
  return tree
    .search(getBboxFromPoints([vertex, corner]))
    .some(({ index }) => index !== before && index !== after && meet(itemPiece(items[index]), sight).length > 0)
}

/** Where the distance from the ends of an open polyline bounds its offset. */
export function endCaps(source: PolylineItem[], d: number): PolylineItem[] {
  if (isClosed(source)) return []
  return [source[0].startPoint, source[source.length - 1].endPoint].flatMap(({ x, y }) => {
    const [left, right] = [
      { x: x - d, y },
      { x: x + d, y },
    ]
    return [arcItem(left, right, 0, 0, false, false, d), arcItem(right, left, 0, 0, false, false, d)]
  })
}
