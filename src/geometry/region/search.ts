import { HATCH_TOL } from '#common/tolerance.ts'
import { directionAngle } from '../angle.ts'
import { GeoArc } from '../arc.ts'
import { arcCenter } from '../arcMath.ts'
import { countBboxMaxLength, mergeBboxArray } from '../bboxMath.ts'
import { GeoEllipseArc } from '../ellipseArc.ts'
import { GeoLine } from '../line.ts'
import { signedArea } from '../polygonMath.ts'
import { GeoSpline } from '../spline.ts'
import type { Bbox, Point } from '../types.ts'
import { distance, rotateAbout } from '../vec.ts'
import { connected } from './connected.ts'
import type { GraphEdge, GraphPoint } from './graph.ts'
import { reversed, trackOf } from './track.ts'

/** The edges of a closed outline, in the order and direction in which they follow each other. */
export type Contour = GraphEdge[]

export interface ContourRecord {
  graph: Contour
  bbox: Bbox
  /** The place in its list. */
  index: number
  /** What the outline encloses, holes included. */
  area: number
}

/** What is left over between curves that nearly coincide is narrower than the tolerance. */
const hasWidth = ({ area, bbox }: ContourRecord) => area > HATCH_TOL * countBboxMaxLength(bbox)

/** The regions formed by curves that hang together, with their common outer boundary. */
export class GeoHatchAreaBlock {
  readonly blockContour: ContourRecord[]
  private readonly outline: ContourRecord

  /** The walks along both sides of every edge: only the one round the outside runs clockwise. */
  constructor(contours: readonly Contour[]) {
    const areas = new Map(contours.map((graph) => [graph, enclosedArea(graph)]))
    const outer = contours.reduce((least, graph) => (areas.get(graph)! < areas.get(least)! ? graph : least))
    const record = (graph: Contour, index: number): ContourRecord => ({
      graph,
      bbox: mergeBboxArray(graph.map((e) => e.splitgeo.bbox())),
      index,
      area: Math.abs(areas.get(graph)!),
    })
    this.outline = record(outer, 0)
    this.blockContour = contours
      .filter((graph) => graph !== outer)
      .map(record)
      .filter(hasWidth)
  }

  get bbox(): Bbox {
    return this.outline.bbox
  }

  findLargestContour(): ContourRecord {
    return this.outline
  }
}

/**
 * The closed regions of a graph. Whoever turns left as far as possible at every point goes round the region on the left.
 * Doing so once along both sides of every edge gives every region once, counter-clockwise, and the outer boundary of
 * everything that hangs together, clockwise.
 */
export function findAreaBlocks(edges: readonly GraphEdge[]): GeoHatchAreaBlock[] {
  const loops = edges.filter((e) => e.start === e.end).map((loop) => [[loop], [changeEdgeStartAndEnd(loop)]])
  const walks = walksOf(edges.filter((e) => e.start !== e.end))
  const through = new Map<GraphPoint, Contour[]>()
  for (const walk of walks) for (const { start } of walk) through.set(start, [...(through.get(start) ?? []), walk])
  const chains = connected(walks, (walk) => walk.flatMap(({ start }) => through.get(start)!))
  return [...loops, ...chains]
    .map((contours) => new GeoHatchAreaBlock(contours))
    .filter((b) => b.blockContour.length > 0)
}

/** Positive when the outline runs counter-clockwise. */
function enclosedArea(graph: Contour): number {
  let area = signedArea(graph.map((e) => e.start))
  for (const { splitgeo: geo } of graph) {
    if (geo instanceof GeoLine) continue
    if (geo instanceof GeoSpline) area += geo.nurbsCurve.area()
    else area += (geo instanceof GeoArc || geo instanceof GeoEllipseArc) && geo.isSweep ? -geo.getArea() : geo.getArea()
  }
  return area
}

const changeEdgeStartAndEnd = (edge: GraphEdge): GraphEdge => ({
  ...edge,
  start: edge.end,
  end: edge.start,
  splitgeo: reversed(edge.splitgeo),
})

/** An edge with the same walk on both sides only joins two outlines; without it each is walked alone. */
function walksOf(edges: readonly GraphEdge[]): Contour[] {
  // The two ways along an edge stand at an even place and the odd one after it.
  const ways = edges.flatMap((edge) => [edge, changeEdgeStartAndEnd(edge)])
  const next = nextWays(ways)
  const walkOf = new Int32Array(ways.length).fill(-1)
  const walks: Contour[] = []
  for (let first = 0; first < ways.length; first++) {
    if (walkOf[first] >= 0) continue
    const walk: Contour = []
    for (let way = first; walkOf[way] < 0; way = next[way]) {
      walkOf[way] = walks.length
      walk.push(ways[way])
    }
    walks.push(walk)
  }
  const isBridge = (_: GraphEdge, i: number) => walkOf[2 * i] === walkOf[2 * i + 1]
  return edges.some(isBridge) ? walksOf(edges.filter((e, i) => !isBridge(e, i))) : walks
}

/** For every way the one that leaves its end farthest to the left. */
function nextWays(ways: readonly GraphEdge[]): Int32Array {
  const leaving = new Map<GraphPoint, number[]>()
  ways.forEach(({ start }, way) => {
    const list = leaving.get(start)
    if (list) list.push(way)
    else leaving.set(start, [way])
  })
  const next = new Int32Array(ways.length)
  for (const list of leaving.values()) {
    if (list.length > 2) sortAround(list, ways)
    list.forEach((way, i) => {
      next[way ^ 1] = list[(i || list.length) - 1]
    })
  }
  return next
}

/**
 * Counter-clockwise, by where the ways leave a small circle about their common point: curves that touch there set out
 * in the same direction.
 */
function sortAround(list: number[], ways: readonly GraphEdge[]): void {
  const radius = Math.min(...list.map((way) => distance(ways[way].start, ways[way].end))) / 2
  const bearings = new Map(list.map((way) => [way, bearing(ways[way], radius)]))
  list.sort((a, b) => bearings.get(a)! - bearings.get(b)!)
}

function bearing({ start, end, splitgeo: geo }: GraphEdge, radius: number): number {
  if (geo instanceof GeoLine) return directionAngle(start, end)
  if (geo instanceof GeoArc) {
    const turn = 2 * Math.asin(Math.min(1, radius / (2 * geo.radius)))
    return directionAngle(geo.start, rotateAbout(arcCenter(geo), geo.start, geo.isSweep ? -turn : turn))
  }
  const track = trackOf(geo)
  const { from, to } = track
  const origin = track.pointAt(from)
  const isOutside = (t: number) => distance(origin, track.pointAt(t)) >= radius
  let [low, high] = [from, from]
  while (high < to && !isOutside(high)) [low, high] = [high, high + (to - from) / 32]
  for (let i = 0; i < 30; i++) {
    const middle = (low + high) / 2
    if (isOutside(middle)) high = middle
    else low = middle
  }
  return directionAngle(origin, track.pointAt(high))
}

const known = new WeakMap<readonly GraphEdge[], GeoHatchAreaBlock[]>()

/** The same, found once for every list of edges. */
export function areaBlocksOf(edges: readonly GraphEdge[]): GeoHatchAreaBlock[] {
  let blocks = known.get(edges)
  if (!blocks) known.set(edges, (blocks = findAreaBlocks(edges)))
  return blocks
}

/** Every block of the map is around the point: one that doesn't hold it may be a hole of its region. */
export const getContoursMapWithPoint = (
  _points: readonly GraphPoint[],
  edges: readonly GraphEdge[],
  _point: Point,
): GeoHatchAreaBlock[] => areaBlocksOf(edges)
