import { createByCenterAndDistance, getBboxFromPoints, isIntersected } from '../bboxMath.ts'
import { itemPiece, meet, segment } from '../intersect/meet.ts'
import { besideLine } from '../lineMath.ts'
import type { Point, PolylineItem } from '../types.ts'
import { add, along, cross, distance, distanceSquared, dot, leftNormal, lerp, samePoint, sub } from '../vec.ts'
import { isInsideItems } from './area.ts'
import { overlappingPairs } from './intersect.ts'
import { arcItem, copyItem, isClosed, lineItem } from './items.ts'
import {
  arcShape,
  isLongWay,
  itemBox,
  itemCenter,
  itemDirection,
  itemFraction,
  itemPointAt,
  nearestOnItem,
  turnTo,
} from './segments.ts'
import { isLeftOfItems } from './side.ts'

/**
 * The offset of a polyline. Every item gets a parallel; neighbours are extended to their corner or, where they have
 * none, joined by an arc about the vertex. These tracks are cut wherever they meet each other or the far side's tracks,
 * so that every part lies either wholly at the distance or wholly nearer to the source. What is nearer goes, the rest is
 * joined.
 */

/** Corners farther from their vertex than this many distances are cut off by an arc. */
const LONGEST_CORNER = 100

/** Rounding of a distance, measured near the origin. */
const SLACK = 1e-8
/** Ends nearer to each other than this are one. */
const WELD = 1e-5

/** A curve that keeps the distance from the source items that own it. */
interface Track {
  item: PolylineItem
  owners: number[]
}

/** The part of a track between two fractions of its length. */
interface Part {
  track: Track
  from: number
  to: number
  start: Point
  end: Point
}

/** What lies between a vertex and the corner to which its tracks are extended. */
type Corner = PolylineItem[]

/** The offset at the distance `d` on the side of the pick point: a polyline for each separate piece of it. */
export function offsetTowards(items: readonly PolylineItem[], d: number, pick: Point): PolylineItem[][] {
  return items.length ? offsetItems(items, isLeftOfItems(items, pick) ? d : -d, pick) : []
}

/** The offset to the left for a positive distance. Of two corners equally far from their vertex `pick` chooses. */
export function offsetItems(items: readonly PolylineItem[], d: number, pick?: Point): PolylineItem[][] {
  const source = items.filter((item) => !samePoint(item.startPoint, item.endPoint))
  if (!source.length) return []
  if (d === 0) return [source.map(copyItem)]
  // Near the origin coordinates keep the digits by which distances are compared here.
  const origin = source[0].startPoint
  const local = source.map((item) => moved(item, { x: -origin.x, y: -origin.y }))
  const near = buildTracks(local, d, sub(pick ?? origin, origin))
  const far = buildTracks(local, -d)
  const parts = cutTracks(near.tracks, [...far.tracks.map(({ item }) => item), ...endCaps(local, Math.abs(d))])
  const kept = withoutDoubles(linked(parts)).filter((part) => isClear(part, local, near.corners, Math.abs(d)))
  return joinParts(kept).map((chain) => chain.map((item) => moved(item, origin)))
}

function moved(item: PolylineItem, by: Point): PolylineItem {
  const result = copyItem(item)
  result.startPoint = add(item.startPoint, by)
  result.endPoint = add(item.endPoint, by)
  return result
}

/** The item at the distance `d` to its left; nothing when an arc shrinks to nothing. */
export function parallelItem(item: PolylineItem, d: number): PolylineItem | undefined {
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

/** How a parallel goes on at its ends: to a corner beyond them, or only up to where its neighbour crosses it. */
interface Span {
  parallel: PolylineItem
  corner: { start?: Point; end?: Point }
  cut: { start?: Point; end?: Point }
}

/** Tracks at the distance `d` to the left; vertices are rounded unless `pick` is there to choose among corners. */
function buildTracks(source: PolylineItem[], d: number, pick?: Point): { tracks: Track[]; corners: Corner[] } {
  const count = source.length
  const spans = source.map((item): Span | undefined => {
    const parallel = parallelItem(item, d)
    return parallel && { parallel, corner: {}, cut: {} }
  })
  const arcs: Track[][] = source.map(() => [])
  const corners: Corner[] = []
  for (let i = 0; i < (isClosed(source) ? count : count - 1); i++) {
    const next = (i + 1) % count
    const [a, b] = [spans[i], spans[next]]
    const vertex = source[i].endPoint
    const before = itemDirection(source[i], true)
    const after = itemDirection(source[next], false)
    const end = along(vertex, leftNormal(before), d)
    const start = along(vertex, leftNormal(after), d)
    if (samePoint(end, start, SLACK)) continue
    const turn = cross(before, after)
    const isGap = turn * d < 0 || (dot(before, after) < 0 && Math.abs(turn) < SLACK)
    if (!isGap) {
      const crossings = a && b ? meet(itemPiece(a.parallel), itemPiece(b.parallel)) : []
      if (a && b && crossings.length === 1) a.cut.end = b.cut.start = crossings[0]
      continue
    }
    const corner = a && b && pick && findCorner(a.parallel, b.parallel, vertex, Math.abs(d), pick)
    if (a && b && corner && !source.some((item, k) => k !== i && k !== next && hides(item, vertex, corner))) {
      a.corner.end = b.corner.start = corner
      const sides = [between(a.parallel, end, corner), between(b.parallel, corner, start)]
      corners.push([lineItem(vertex, end), ...sides, lineItem(start, vertex)])
    } else {
      const [startWidth, endWidth] = [source[i].endWidth, source[next].startWidth]
      const item = arcItem(end, start, startWidth, endWidth, false, d > 0, Math.abs(d))
      arcs[i].push({ item, owners: [i, next] })
    }
  }
  return { tracks: source.flatMap((_, i) => [...trackOf(spans[i], i), ...arcs[i]]), corners }
}

function trackOf(span: Span | undefined, index: number): Track[] {
  if (!span) return []
  const { parallel, corner, cut } = span
  const item = between(parallel, corner.start ?? parallel.startPoint, corner.end ?? parallel.endPoint)
  const from = cut.start ? (itemFraction(item, cut.start) ?? 0) : 0
  const to = cut.end ? (itemFraction(item, cut.end) ?? 1) : 1
  if (to <= from) return []
  return [{ item: between(item, cut.start ?? item.startPoint, cut.end ?? item.endPoint), owners: [index] }]
}

/** The item from one point of its line or circle on to another, with its own widths. */
function between(item: PolylineItem, start: Point, end: Point): PolylineItem {
  const result = copyItem(item)
  result.startPoint = start
  result.endPoint = end
  if (item.type === 'arc' && result.type === 'arc') {
    result.isLargeArc = isLongWay(itemCenter(item), start, end, item.isSweep)
  }
  return result
}

/** Where two parallels meet beyond their ends at a vertex: as near to it as possible. */
function findCorner(a: PolylineItem, b: PolylineItem, vertex: Point, d: number, pick: Point): Point | undefined {
  const reachable = meet(itemPiece(a), itemPiece(b), { extended: true }).filter(
    (p) => distance(p, vertex) <= LONGEST_CORNER * d && isBeyond(a, p, true) && isBeyond(b, p, false),
  )
  const [first, second] = reachable
  if (!second) return first
  const difference = distance(first, vertex) - distance(second, vertex)
  if (Math.abs(difference) > SLACK) return difference < 0 ? first : second
  return distanceSquared(first, pick) <= distanceSquared(second, pick) ? first : second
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

const hides = (item: PolylineItem, vertex: Point, p: Point) =>
  isIntersected(itemBox(item), getBboxFromPoints([vertex, p])) && meet(itemPiece(item), segment(vertex, p)).length > 0

/** Where the distance from the ends of an open polyline bounds its offset. */
function endCaps(source: PolylineItem[], d: number): PolylineItem[] {
  if (isClosed(source)) return []
  return [source[0].startPoint, source[source.length - 1].endPoint].flatMap(({ x, y }) => {
    const [left, right] = [
      { x: x - d, y },
      { x: x + d, y },
    ]
    return [arcItem(left, right, 0, 0, false, false, d), arcItem(right, left, 0, 0, false, false, d)]
  })
}

/** Cuts the tracks wherever they meet each other or one of the cutters. */
function cutTracks(tracks: Track[], cutters: PolylineItem[]): Part[] {
  const curves = [...tracks.map(({ item }) => item), ...cutters]
  const cuts: Point[][] = curves.map(() => [])
  for (const [i, j] of overlappingPairs(curves.map(itemBox))) {
    if (i >= tracks.length) break
    const shared = meetingPoints(curves[i], curves[j])
    cuts[i].push(...shared)
    cuts[j].push(...shared)
  }
  return tracks.flatMap((track, i) => partsOf(track, cuts[i]))
}

/** Curves that lie on each other for a stretch meet at its ends. */
function meetingPoints(a: PolylineItem, b: PolylineItem): Point[] {
  const points = meet(itemPiece(a), itemPiece(b))
  if (points.length) return points
  const ends = (item: PolylineItem, other: PolylineItem) =>
    [item.startPoint, item.endPoint].filter((p) => itemFraction(other, p) !== undefined)
  return [...ends(a, b), ...ends(b, a)]
}

function partsOf(track: Track, points: Point[]): Part[] {
  const { item } = track
  const marks = points
    .map((point) => ({ at: itemFraction(item, point) ?? 0, point }))
    .filter(({ at, point }) => at > 0 && at < 1 && !samePoint(point, item.startPoint, WELD))
    .sort((a, b) => a.at - b.at)
  const parts: Part[] = []
  let start = { at: 0, point: item.startPoint }
  for (const end of [...marks, { at: 1, point: item.endPoint }]) {
    if (samePoint(start.point, end.point, WELD) && end.at - start.at < 0.5) continue
    parts.push({ track, from: start.at, to: end.at, start: start.point, end: end.point })
    start = end
  }
  return parts
}

/** Whether the part keeps the distance from the whole source and lies in no corner that others are extended to. */
function isClear({ track, from, to }: Part, source: PolylineItem[], corners: Corner[], d: number): boolean {
  const middle = itemPointAt(track.item, (from + to) / 2)
  const reach = createByCenterAndDistance(middle, d)
  const isNear = (item: PolylineItem, k: number) =>
    !track.owners.includes(k) && isIntersected(itemBox(item), reach) && nearestOnItem(item, middle).distance < d - SLACK
  if (source.some(isNear)) return false
  return !corners.some(
    (corner) => isInsideItems(corner, middle) && corner.every((edge) => nearestOnItem(edge, middle).distance > SLACK),
  )
}

interface Link extends Part {
  startNode: number
  endNode: number
}

function linked(parts: Part[]): Link[] {
  const nodeOf = createNodes()
  return parts.map((part) => ({ ...part, startNode: nodeOf(part.start), endNode: nodeOf(part.end) }))
}

function joinParts(links: Link[]): PolylineItem[][] {
  const unused = new Set(links)
  const leaving = groupBy(links, ({ startNode }) => startNode)
  const reached = new Set(links.map(({ endNode }) => endNode))
  const chains: PolylineItem[][] = []
  // Open chains first, from where nothing leads to them; what is left are rings.
  for (const first of [...links.filter(({ startNode }) => !reached.has(startNode)), ...links]) {
    if (!unused.has(first)) continue
    const chain: Link[] = []
    for (let link: Link | undefined = first; link; ) {
      unused.delete(link)
      chain.push(link)
      if (link.endNode === first.startNode) break
      const { track, endNode }: Link = link
      const options: Link[] = (leaving.get(endNode) ?? []).filter((other) => unused.has(other))
      link = options.find((other) => other.track === track) ?? options[0]
    }
    chains.push(chainItems(chain))
  }
  return chains
}

function groupBy<K, T>(list: T[], keyOf: (entry: T) => K): Map<K, T[]> {
  const groups = new Map<K, T[]>()
  for (const entry of list) {
    const group = groups.get(keyOf(entry))
    if (group) group.push(entry)
    else groups.set(keyOf(entry), [entry])
  }
  return groups
}

/** Numbers for points, the same for those that are one. */
function createNodes(): (p: Point) => number {
  const cells = new Map<string, { point: Point; node: number }[]>()
  let count = 0
  return (point) => {
    const column = Math.round(point.x / WELD)
    const row = Math.round(point.y / WELD)
    for (let x = column - 1; x <= column + 1; x++) {
      for (let y = row - 1; y <= row + 1; y++) {
        const known = cells.get(`${x}:${y}`)?.find((entry) => samePoint(entry.point, point, WELD))
        if (known) return known.node
      }
    }
    const key = `${column}:${row}`
    const entry = { point, node: count++ }
    cells.set(key, [...(cells.get(key) ?? []), entry])
    return entry.node
  }
}

/** Of parts that run along the same way one remains; none when one runs against it, for then there is no room between. */
function withoutDoubles(links: Link[]): Link[] {
  const middle = ({ track, from, to }: Link) => itemPointAt(track.item, (from + to) / 2)
  const byEnds = groupBy(links, ({ startNode: a, endNode: b }) => `${Math.min(a, b)}:${Math.max(a, b)}`)
  return links.filter((link) => {
    const group = byEnds.get(`${Math.min(link.startNode, link.endNode)}:${Math.max(link.startNode, link.endNode)}`)!
    if (group.length === 1) return true
    const same = group.filter((other) => samePoint(middle(link), middle(other), WELD))
    return same[0] === link && same.every(({ startNode }) => startNode === link.startNode)
  })
}

/** One item for each stretch of a track, however often it was cut. */
function chainItems(chain: Link[]): PolylineItem[] {
  const first = chain[0]
  const last = chain[chain.length - 1]
  const isRing = last.endNode === first.startNode
  if (isRing && chain.length > 1 && last.track === first.track && last.to === first.from) {
    chain = [{ ...last, to: first.to, end: first.end }, ...chain.slice(1, -1)]
  }
  const merged: Part[] = []
  for (const part of chain) {
    const before = merged[merged.length - 1]
    if (before?.track === part.track && before.to === part.from) {
      merged[merged.length - 1] = { ...before, to: part.to, end: part.end }
    } else merged.push(part)
  }
  return merged.map(({ track, start, end }, i) => {
    const joint = i + 1 < merged.length ? merged[i + 1].start : isRing ? merged[0].start : end
    return between(track.item, start, joint)
  })
}
