import RBush from 'rbush'
import { HATCH_TOL } from '#common/tolerance.ts'
import { expandBbox } from '../bboxMath.ts'
import { GeoCircle } from '../circle.ts'
import type { GeoCurve } from '../curve.ts'
import { GeoEllipse } from '../ellipse.ts'
import { GeoLine } from '../line.ts'
import { GeoSpline } from '../spline.ts'
import type { Bbox, Point } from '../types.ts'
import { distance } from '../vec.ts'
import { getAboutGeoLength, handleOverLapIntersection, isEntPathDup } from './coincident.ts'
import { type EdgeKind, kindOf, middleOf, simpleCurves, type SimpleCurve, type Track, trackOf } from './track.ts'

/** A curve that may bound a region, with the entity that it comes from. */
export interface CurveRecord<G extends GeoCurve = GeoCurve> {
  id: string
  geo: G
}

/** A place where curves end, meet or cross. */
export interface GraphPoint extends Point {
  id: number
  /** The edges that end here; one that begins and ends here is listed twice. */
  edges: number[]
}

/** The piece of a curve between two such places. */
export interface GraphEdge {
  id: number
  start: GraphPoint
  end: GraphPoint
  typeName: EdgeKind
  /** The whole curve. */
  geo: SimpleCurve
  /** The piece itself. */
  splitgeo: SimpleCurve
  modelId: string
}

export interface PointEdgeMap {
  points: GraphPoint[]
  edges: GraphEdge[]
  /** Open ends, where a boundary doesn't close. */
  unUsedPoints: GraphPoint[]
}

/** Every record in simple curves, without those that have no length. */
export const transSimplyGeometry = (records: readonly CurveRecord[]): CurveRecord<SimpleCurve>[] =>
  records.flatMap(({ id, geo }) =>
    simpleCurves(geo).flatMap((piece) => (hasExtent(piece.bbox()) ? [{ id, geo: piece }] : [])),
  )

const hasExtent = ({ minX, minY, maxX, maxY }: Bbox) => Math.max(maxX - minX, maxY - minY) > HATCH_TOL

interface Cut {
  at: number
  point: Point
}

/** A curve with the places where others end on it or cross it. */
interface Way extends CurveRecord<SimpleCurve> {
  track: Track
  cuts: Cut[]
}

/** The planar graph of the curves: every piece ends where it meets others, and none lies on another. */
export function getPointEdgeRelateShip(records: readonly CurveRecord[]): PointEdgeMap {
  const locations = new Locations()
  const edges: GraphEdge[] = []
  for (const way of findCuts(records)) for (const piece of piecesOf(way, locations)) addEdge(edges, piece)
  return removeUnuseEle({ points: locations.points, edges })
}

interface Place extends Bbox {
  rank: number
}

/** The curves without those that lie on another one. Longer ones come first, so that they are kept. */
function findCuts(records: readonly CurveRecord[]): Way[] {
  const lengths = new Map(transSimplyGeometry(records).map((record) => [record, getAboutGeoLength(record.geo)]))
  const curves = [...lengths.keys()].sort((a, b) => lengths.get(b)! - lengths.get(a)!)
  const places = curves.map(({ geo }, rank): Place => ({ ...expandBbox(geo.bbox(), HATCH_TOL / 2), rank }))
  const tree = new RBush<Place>().load([...places])
  const ways: (Way | undefined)[] = []
  places.forEach((place, rank) => {
    const { id, geo } = curves[rank]
    const near = tree.search(place).flatMap((other) => ways[other.rank] ?? [])
    const isCovered = near.some((other) => isEntPathDup(geo, other.geo))
    const way = isCovered ? undefined : { id, geo, track: trackOf(geo), cuts: [] }
    ways.push(way)
    if (!way) return
    for (const other of near) cutEachOther(way, other)
    if (geo instanceof GeoSpline) for (const crossing of geo.getSplineSelfIntersection()) cut(way, crossing)
  })
  return ways.filter((way) => way !== undefined)
}

function cutEachOther(a: Way, b: Way): void {
  if (a.geo instanceof GeoSpline && b.geo instanceof GeoSpline) {
    for (const { x, y, u, v } of a.geo.nurbsCurve.meetCurve(b.geo.nurbsCurve, HATCH_TOL)) {
      cut(a, { x, y }, u)
      cut(b, { x, y }, v)
    }
    return
  }
  const shared = handleOverLapIntersection(a.geo, b.geo)
  for (const point of shared.length ? shared : a.geo.intersectWith(b.geo, { tol: HATCH_TOL })) {
    cut(a, point)
    cut(b, point)
  }
}

function cut({ geo, track, cuts }: Way, point: Point & { u?: number }, u?: number): void {
  const at = u ?? (geo instanceof GeoSpline ? point.u : undefined) ?? track.paramOf(point)
  if (at > track.from && at < track.to) cuts.push({ at, point: { x: point.x, y: point.y } })
}

type Piece = Omit<GraphEdge, 'id'>

function piecesOf(way: Way, locations: Locations): Piece[] {
  const { geo, track, cuts } = way
  const { from, to } = track
  cuts.sort((a, b) => a.at - b.at)
  const first = { at: from, point: track.pointAt(from) }
  // A circle begins where it is met first.
  const [seam = first] = geo instanceof GeoCircle || geo instanceof GeoEllipse ? cuts : []
  const marks =
    seam === first
      ? [first, ...cuts, { at: to, point: track.pointAt(to) }]
      : [...cuts, { at: seam.at + to, point: seam.point }]
  const pieces: Piece[] = []
  for (let i = 1; i < marks.length; i++) {
    const [a, b] = [marks[i - 1], marks[i]]
    const [start, end] = [locations.at(a.point), locations.at(b.point)]
    const isLoop = start === end
    if (isLoop && distance(track.pointAt((a.at + b.at) / 2), start) <= 2 * HATCH_TOL) continue
    const splitgeo =
      geo instanceof GeoLine ? new GeoLine(start, end) : (isLoop && track.ring?.()) || track.part(a.at, b.at)
    pieces.push({ start, end, typeName: kindOf(splitgeo), geo, splitgeo, modelId: way.id })
  }
  return pieces
}

const farEnd = (edge: GraphEdge, point: GraphPoint): GraphPoint => (edge.start === point ? edge.end : edge.start)

/** Pieces of curves that partly overlap come twice. */
function addEdge(edges: GraphEdge[], piece: Piece): void {
  const { start, end, splitgeo } = piece
  const isKnown = start.edges.some((id) => {
    const other = edges[id]
    return farEnd(other, start) === end && other.splitgeo.getNearest(middleOf(splitgeo)).minDist <= HATCH_TOL
  })
  if (isKnown) return
  const id = edges.push({ ...piece, id: edges.length }) - 1
  start.edges.push(id)
  end.edges.push(id)
}

const CELL = 4 * HATCH_TOL
const cellOf = (value: number) => Math.floor(value / CELL)
/** Cells far apart may share a key; distances tell their points apart. */
const keyOf = (i: number, j: number) => Math.imul(i, 73856093) ^ Math.imul(j, 19349663)

/** The points of a graph by their place, so that ends within the tolerance of each other are one. */
class Locations {
  readonly points: GraphPoint[] = []
  private readonly cells = new Map<number, GraphPoint[]>()

  at({ x, y }: Point): GraphPoint {
    const known = this.getPointByLoc({ x, y })
    if (known) return known
    const point = { id: this.points.length, x, y, edges: [] }
    this.points.push(point)
    const key = keyOf(cellOf(x), cellOf(y))
    const cell = this.cells.get(key)
    if (cell) cell.push(point)
    else this.cells.set(key, [point])
    return point
  }

  private getPointByLoc(p: Point): GraphPoint | undefined {
    let nearest: GraphPoint | undefined
    let least = HATCH_TOL
    for (let i = cellOf(p.x - HATCH_TOL); i <= cellOf(p.x + HATCH_TOL); i++) {
      for (let j = cellOf(p.y - HATCH_TOL); j <= cellOf(p.y + HATCH_TOL); j++) {
        for (const known of this.cells.get(keyOf(i, j)) ?? []) {
          const d = distance(known, p)
          if (d > least) continue
          nearest = known
          least = d
        }
      }
    }
    return nearest
  }
}

/** Takes away the pieces that hang on one end only, since they belong to no closed region. */
export function removeUnuseEle({ points, edges }: Omit<PointEdgeMap, 'unUsedPoints'>): PointEdgeMap {
  const unUsedPoints = points.filter((p) => p.edges.length === 1)
  const isFree = new Set<GraphEdge>()
  for (const tip of unUsedPoints) {
    for (let at = tip; at.edges.length === 1; ) {
      const edge = edges[at.edges[0]]
      isFree.add(edge)
      for (const end of [edge.start, edge.end]) end.edges = end.edges.filter((id) => id !== edge.id)
      at = farEnd(edge, at)
    }
  }
  return { points: points.filter((p) => p.edges.length), edges: edges.filter((e) => !isFree.has(e)), unUsedPoints }
}
