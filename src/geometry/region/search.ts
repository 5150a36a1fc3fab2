import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { directionAngle } from '../base/angle.ts'
import { GeoArc } from '../arc/arc.ts'
import { arcCenter } from '../arc/arcMath.ts'
import { countBboxMaxLength, mergeBboxArray } from '../base/bboxMath.ts'
import { GeoEllipseArc } from '../ellipse/ellipseArc.ts'
import { GeoLine } from '../line/line.ts'
import { signedArea } from '../polygon/polygonMath.ts'
import { GeoSpline } from '../spline/spline.ts'
import type { Bbox, Point } from '../base/types.ts'
import { distance, rotateAbout } from '../base/vec.ts'
import { connected } from './connected.ts'
import { changeEdgeStartAndEnd, type GraphEdge, type GraphPoint } from './edge.ts'
import { trackOf } from './track.ts'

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

/** Smaller outlines enclose nothing that could be filled. */
const LEAST_AREA = 1e-4

/** Contour records; the area of an outline that runs clockwise is negative. */
export const getAllBBox = (contours: readonly Contour[]): ContourRecord[] =>
  contours.map((graph, index) => ({
    graph,
    bbox: mergeBboxArray(graph.map((e) => e.splitgeo.bbox())),
    index,
    area: enclosedArea(graph),
  }))

/**
 * The contours that enclose something. What is left over between curves that nearly coincide is narrower than the
 * tolerance.
 */
export const getConInfos = (contours: readonly ContourRecord[]): ContourRecord[] =>
  contours.filter(({ area, bbox }) => area > Math.max(LEAST_AREA, HATCH_TOL * countBboxMaxLength(bbox)))

/** The regions formed by curves that hang together, with their common outer boundary. */
export class GeoHatchAreaBlock {
  readonly blockContour: ContourRecord[]
  private readonly outline: ContourRecord

  /** The walks along both sides of every edge: only the one round the outside runs clockwise. */
  constructor(contours: readonly Contour[]) {
    const all = getAllBBox(contours)
    const outer = all.reduce((least, contour) => (contour.area < least.area ? contour : least))
    this.outline = { ...outer, index: 0, area: Math.abs(outer.area) }
    this.blockContour = getConInfos(all.filter((contour) => contour !== outer))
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
  const ways = waysAlong(edges.filter((e) => e.start !== e.end))
  const walks = sortPts([...ways.leaving.keys()]).flatMap((point) => getMinCons(ways, point))
  const outlines = getSingleContours(walks)
  const through = new Map<GraphPoint, Contour[]>()
  for (const outline of outlines)
    for (const { start } of outline) through.set(start, [...(through.get(start) ?? []), outline])
  const chains = connected(outlines, (outline) => outline.flatMap(({ start }) => through.get(start)!))
  return [...loops, ...chains]
    .map((contours) => new GeoHatchAreaBlock(contours))
    .filter((b) => b.blockContour.length > 0)
}

/** From left to right, those above each other from the top. */
export function sortPts<T extends Point>(points: readonly T[]): T[] {
  const sorted = [...points].sort((a, b) => a.x - b.x)
  const columns: T[][] = []
  for (const point of sorted) {
    const column = columns.at(-1)
    if (column && point.x - column[0].x <= HATCH_TOL) column.push(point)
    else columns.push([point])
  }
  return columns.flatMap((column) => column.sort((a, b) => b.y - a.y))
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

/** Both ways along every edge: one stands at an even place, the way back after it. */
interface Ways {
  all: readonly GraphEdge[]
  leaving: ReadonlyMap<GraphPoint, readonly number[]>
  /** For every way the one that leaves its end farthest to the left. */
  next: Int32Array
  isWalked: Uint8Array
}

function waysAlong(edges: readonly GraphEdge[]): Ways {
  const all = edges.flatMap((edge) => [edge, changeEdgeStartAndEnd(edge)])
  const leaving = new Map<GraphPoint, number[]>()
  all.forEach(({ start }, way) => {
    const list = leaving.get(start)
    if (list) list.push(way)
    else leaving.set(start, [way])
  })
  const next = new Int32Array(all.length)
  for (const list of leaving.values()) {
    if (list.length > 2) sortAround(list, all)
    list.forEach((way, i) => {
      next[way ^ 1] = list[(i || list.length) - 1]
    })
  }
  return { all, leaving, next, isWalked: new Uint8Array(all.length) }
}

/** Walks round the region to the left of a way. */
function getCon({ all, next, isWalked }: Ways, first: number): Contour {
  const walk: Contour = []
  for (let way = first; !isWalked[way]; way = next[way]) {
    isWalked[way] = 1
    walk.push(all[way])
  }
  return walk
}

/** The walks through a point that have not been made from another one. */
const getMinCons = (ways: Ways, point: GraphPoint): Contour[] =>
  ways.leaving.get(point)!.flatMap((way) => (ways.isWalked[way] ? [] : [getCon(ways, way)]))

const getSingleContours = (walks: readonly Contour[]): Contour[] => walks.flatMap(LinkByEdgeBlock)

/** The outlines that a walk consists of: an edge that it passes both ways only joins them. */
export function LinkByEdgeBlock(walk: Contour): Contour[] {
  const places = new Map<number, number>()
  const bridges: [number, number][] = []
  walk.forEach(({ id }, i) => {
    const first = places.get(id)
    if (first === undefined) places.set(id, i)
    else bridges.push([first, i])
  })
  const rest: (GraphEdge | undefined)[] = [...walk]
  // The innermost first, so that everything between both passes of a bridge is one outline.
  const inner = bridges
    .sort(([a, b], [c, d]) => b - a - (d - c))
    .map(([from, to]) => {
      const between = rest.slice(from + 1, to)
      rest.fill(undefined, from, to + 1)
      return between
    })
  return [rest, ...inner].map((part) => part.filter((edge) => edge !== undefined)).filter((part) => part.length > 0)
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
