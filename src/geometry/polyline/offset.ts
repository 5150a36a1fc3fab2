import RBush from 'rbush'
import { createByCenterAndDistance, getBboxFromPoints } from '../base/bboxMath.ts'
import { itemPiece, meet } from '../intersect/meet.ts'
import type { Point, PolylineItem } from '../base/types.ts'
import { add, samePoint, sub } from '../base/vec.ts'
import { isInsideItems } from './area.ts'
import { overlappingPairs } from './intersect.ts'
import { copyItem } from './items.ts'
import { between, buildTracks, type Corner, endCaps, SLACK, type Source, sourceOf, type Track } from './offsetTracks.ts'
import { itemBox, itemFraction, itemLength, itemPointAt, nearestOnItem } from './segments.ts'
import { isLeftOfItems } from './side.ts'

/**
 * The offset of a polyline. Every item gets a parallel; neighbours are extended to their corner or, where they have
 * none, joined by an arc about the vertex. These tracks are cut wherever they meet each other or the far side's tracks,
 * so that every part lies either wholly at the distance or wholly nearer to the source. What is nearer goes, the rest is
 * joined.
 */

/** Ends nearer to each other than this are one. */
const WELD = 1e-5

/** The part of a track between two fractions of its length. */
interface Part {
  track: Track
  from: number
  to: number
  start: Point
  end: Point
}

/** The offset at the distance `d` on the side of the pick point: a polyline for each separate piece of it. */
export function offsetTowards(items: readonly PolylineItem[], d: number, pick: Point): PolylineItem[][] {
  if (!items.length) return []
  // Far from the origin the side of a point beside a curve is a matter of rounding.
  const origin = items[0].startPoint
  const local = items.map((item) => moved(item, { x: -origin.x, y: -origin.y }))
  const at = sub(pick, origin)
  const chains = offsetItems(local, isLeftOfItems(local, at) ? d : -d, at)
  return chains.map((chain) => chain.map((item) => moved(item, origin)))
}

/** The offset to the left for a positive distance. Of two corners equally far from their vertex `pick` chooses. */
export function offsetItems(items: readonly PolylineItem[], d: number, pick?: Point): PolylineItem[][] {
  const source = items.filter((item) => !samePoint(item.startPoint, item.endPoint))
  if (!source.length) return []
  if (d === 0) return [source.map(copyItem)]
  // Near the origin coordinates keep the digits by which distances are compared here.
  const origin = source[0].startPoint
  const local = source.map((item) => moved(item, { x: -origin.x, y: -origin.y }))
  const indexed = sourceOf(local)
  const near = buildTracks(indexed, d, sub(pick ?? origin, origin))
  const far = buildTracks(indexed, -d)
  const parts = cutTracks(near.tracks, [...far.tracks.map(({ item }) => item), ...endCaps(local, Math.abs(d))])
  const corners = new RBush<Corner>().load(near.corners)
  const kept = withoutDoubles(linked(parts)).filter((part) => isClear(part, indexed, corners, Math.abs(d)))
  const length = (chain: PolylineItem[]) => chain.reduce((sum, item) => sum + itemLength(item), 0)
  // Callers that want a single polyline take the first.
  const chains = joinParts(kept).sort((a, b) => length(b) - length(a))
  return chains.map((chain) => chain.map((item) => moved(item, origin)))
}

function moved(item: PolylineItem, by: Point): PolylineItem {
  const result = copyItem(item)
  result.startPoint = add(item.startPoint, by)
  result.endPoint = add(item.endPoint, by)
  return result
}

/** Cuts the tracks wherever they meet each other or one of the cutters. */
function cutTracks(tracks: Track[], cutters: PolylineItem[]): Part[] {
  const curves = [...tracks.map(({ item }) => item), ...cutters]
  const cuts: Point[][] = curves.map(() => [])
  for (const [i, j] of overlappingPairs(curves.map(itemBox), (i) => i < tracks.length)) {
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
function isClear({ track, from, to }: Part, { items, tree }: Source, corners: RBush<Corner>, d: number): boolean {
  const middle = itemPointAt(track.item, (from + to) / 2)
  const isOff = (item: PolylineItem, least: number) => nearestOnItem(item, middle).distance >= least
  const nearby = tree.search(createByCenterAndDistance(middle, d))
  if (!nearby.every(({ index }) => index === track.parallelTo || isOff(items[index], d - SLACK))) return false
  return !corners
    .search(getBboxFromPoints([middle]))
    .some(({ outline }) => isInsideItems(outline, middle) && outline.every((edge) => isOff(edge, SLACK)))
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
