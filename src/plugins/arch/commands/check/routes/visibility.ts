import { DEFAULT_TOL } from '#common/numbers/tolerance.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, lerp, midPoint, samePoint } from '#geometry/base/vec.ts'
import { areParallel, distanceToSegment, type TwoPoints } from '#geometry/line/lineMath.ts'
import { isPointInPoly } from '#geometry/polygon/polygonMath.ts'

/** Ways inside an area run straight from corner to corner. All lengths are millimetres. */

export interface AreaOutline {
  escapeDoors: readonly Point[]
  /** The corners in order, once round. */
  vertices: readonly Point[]
}
export type VisibilityGraph = Map<string, Map<string, number>>

/** An end of a leg so near to an edge stands at it. */
const AT_EDGE = 200
/** What runs so near to the outline runs along it. */
const ALONG_EDGE = 100

export const getPointId = ({ x, y }: Point): string => `${x},${y}`

const edgesOf = (ring: readonly Point[]): TwoPoints[] =>
  ring.flatMap((p1, i) => {
    const p2 = ring[(i + 1) % ring.length]
    return samePoint(p1, p2) ? [] : { p1, p2 }
  })

/** Touching ends cross; parallel lines never do. */
export function getLineIntersection({ p1, p2 }: TwoPoints, { p1: p3, p2: p4 }: TwoPoints): Point | undefined {
  const d = (p4.y - p3.y) * (p2.x - p1.x) - (p4.x - p3.x) * (p2.y - p1.y)
  if (d === 0) return undefined
  const ua = ((p4.x - p3.x) * (p1.y - p3.y) - (p4.y - p3.y) * (p1.x - p3.x)) / d
  const ub = ((p2.x - p1.x) * (p1.y - p3.y) - (p2.y - p1.y) * (p1.x - p3.x)) / d
  return ua >= 0 && ua <= 1 && ub >= 0 && ub <= 1 ? lerp(p1, p2, ua) : undefined
}

function crosses(leg: TwoPoints, edges: readonly TwoPoints[]): boolean {
  return edges.some((edge) => {
    const { p1, p2 } = edge
    // Most edges are done with at this.
    const crossing = getLineIntersection(edge, leg)
    if (!crossing || samePoint(crossing, leg.p1) || samePoint(crossing, leg.p2)) return false
    const isAtEdge = [leg.p1, leg.p2].some((end) => distanceToSegment(p1, p2, end) <= AT_EDGE)
    return !isAtEdge && !areParallel(edge, leg, DEFAULT_TOL)
  })
}

export const doesLineIntersectPolygon = (start: Point, end: Point, outline: readonly Point[]): boolean =>
  crosses({ p1: start, p2: end }, edgesOf(outline))

/** An outline for many questions about legs. */
class Room {
  private readonly edges: TwoPoints[]
  constructor(private readonly ring: readonly Point[]) {
    this.edges = edgesOf(ring)
  }
  private isAlong(point: Point, within: number): boolean {
    return this.edges.some(({ p1, p2 }) => distanceToSegment(p1, p2, point) < within)
  }
  /** Whether a leg stays inside. */
  holds(a: Point, b: Point): boolean {
    const middle = midPoint(a, b)
    return (
      (isPointInPoly(middle, this.ring) || this.isAlong(middle, ALONG_EDGE)) && !crosses({ p1: a, p2: b }, this.edges)
    )
  }
  /** Whether a leg runs through it, as through a core that people have to walk around. */
  bars(a: Point, b: Point): boolean {
    const middle = midPoint(a, b)
    return (
      (isPointInPoly(middle, this.ring) && !this.isAlong(middle, ALONG_EDGE)) || crosses({ p1: a, p2: b }, this.edges)
    )
  }
}

type CanWalk = (a: Point, b: Point) => boolean

function graphOf(nodes: readonly Point[], canWalk: CanWalk): VisibilityGraph {
  const ids = nodes.map(getPointId)
  const graph: VisibilityGraph = new Map(ids.map((id) => [id, new Map()]))
  nodes.forEach((a, i) => {
    for (let k = i + 1; k < nodes.length; k++)
      if (ids[i] !== ids[k] && canWalk(a, nodes[k])) {
        const length = distance(a, nodes[k])
        graph.get(ids[i])?.set(ids[k], length)
        graph.get(ids[k])?.set(ids[i], length)
      }
  })
  return graph
}

export function buildVisibilityGraph(
  { escapeDoors, vertices }: AreaOutline,
  points: readonly Point[] = [],
): VisibilityGraph {
  const room = new Room(vertices)
  return graphOf([...escapeDoors, ...vertices, ...points], (a, b) => room.holds(a, b))
}

/** From each node to the nearest of some others. */
function shortestWays(graph: VisibilityGraph, from: readonly string[]): Map<string, number> {
  const ways = new Map(from.map((id) => [id, 0]))
  const open = new Set(from)
  while (open.size) {
    let next = ''
    for (const id of open) if (!next || (ways.get(id) ?? 0) < (ways.get(next) ?? 0)) next = id
    open.delete(next)
    const way = ways.get(next) ?? 0
    for (const [id, length] of graph.get(next) ?? [])
      if (way + length < (ways.get(id) ?? Number.POSITIVE_INFINITY)) {
        ways.set(id, way + length)
        open.add(id)
      }
  }
  return ways
}

/** Between two doors, or behind a core, the farthest place is in no corner: places along the outline are tried as well. */
const PLACES = 100

function placesAlong(ring: readonly Point[]): Point[] {
  const edges = edgesOf(ring)
  const step = edges.reduce((sum, { p1, p2 }) => sum + distance(p1, p2), 0) / PLACES
  return edges.flatMap(({ p1, p2 }) => {
    // An even number, so that the middle is among them.
    const count = 2 * Math.ceil(distance(p1, p2) / step / 2)
    return Array.from({ length: count - 1 }, (_, i) => lerp(p1, p2, (i + 1) / count))
  })
}

/** The longest of the shortest ways to a door, around what stands in the area; nothing where no door is. */
export function longestWay(
  { escapeDoors, vertices }: AreaOutline,
  cores: readonly (readonly Point[])[] = [],
): number | undefined {
  if (!escapeDoors.length || vertices.length < 3) return undefined
  const room = new Room(vertices)
  const inside = cores.map((core) => new Room(core))
  const canWalk: CanWalk = (a, b) => room.holds(a, b) && !inside.some((core) => core.bars(a, b))
  const nodes = [...escapeDoors, ...vertices, ...cores.flat()]
  const ways = shortestWays(graphOf(nodes, canWalk), escapeDoors.map(getPointId))
  const known = nodes.flatMap((point) => {
    const way = ways.get(getPointId(point))
    return way === undefined ? [] : { point, way }
  })
  const corners = known.map(({ way }) => way)
  if (escapeDoors.length === 1 && !cores.length) return Math.max(...corners)
  const between = placesAlong(vertices).map((place) => {
    const seen = known.filter(({ point }) => canWalk(place, point))
    return seen.length ? Math.min(...seen.map(({ point, way }) => way + distance(place, point))) : 0
  })
  return Math.max(...corners, ...between)
}
