import RBush from 'rbush'
import { HATCH_TOL } from '#common/numbers/tolerance.ts'
import { expandBbox } from '../base/bboxMath.ts'
import { GeoSpline } from '../spline/spline.ts'
import type { Bbox, Point } from '../base/types.ts'
import { distance } from '../base/vec.ts'
import { getAboutGeoLength, getAfterRemoveEntsByMap, handleOverLapIntersection } from './coincident.ts'
import { type GraphEdge, type GraphPoint, judgeEdges, shaped } from './edge.ts'
import { PositionMap, removeDuplicatePt } from './positions.ts'
import { type CurveRecord, isRing, kindOf, middleOf, simpleCurves, type SimpleCurve, trackOf } from './track.ts'

export type { GraphEdge, GraphPoint } from './edge.ts'
export type { CurveRecord } from './track.ts'

export interface PointEdgeMap {
  points: GraphPoint[]
  edges: GraphEdge[]
  /** Open ends, where a boundary doesn't close. */
  unUsedPoints: GraphPoint[]
}

type Graph = Omit<PointEdgeMap, 'unUsedPoints'>

/** Every record in simple curves, without those that have no length. */
export const transSimplyGeometry = (records: readonly CurveRecord[]): CurveRecord<SimpleCurve>[] =>
  records.flatMap(({ id, geo }) =>
    simpleCurves(geo).flatMap((piece) => (hasExtent(piece.bbox()) ? [{ id, geo: piece }] : [])),
  )

const hasExtent = ({ minX, minY, maxX, maxY }: Bbox) => Math.max(maxX - minX, maxY - minY) > HATCH_TOL

/** The planar graph of the curves: every piece ends where it meets others, and none lies on another. */
export function getPointEdgeRelateShip(records: readonly CurveRecord[]): PointEdgeMap {
  const curves = longestFirst(transSimplyGeometry(records))
  const geos = curves.map(({ geo }) => geo)
  const near = nearBefore(geos)
  const whole = initPtsAndEdges(curves, getAfterRemoveEntsByMap(geos, near))
  judgeEdges(whole.edges)
  const points = removeDuplicatePt(whole.points, whole.edges)
  const meetings = getIntersectionMap(points, whole.edges, near)
  for (const point of points) point.edges = []
  const edges: GraphEdge[] = []
  for (const edge of whole.edges) for (const piece of splitEdge(edge, meetings.get(edge))) addEdge(edges, piece)
  return removeUnuseEle({ points, edges })
}

/** So that of two curves that lie on each other the longer one is met first. */
function longestFirst(curves: readonly CurveRecord<SimpleCurve>[]): CurveRecord<SimpleCurve>[] {
  const lengths = new Map(curves.map((curve) => [curve, getAboutGeoLength(curve.geo)]))
  return [...curves].sort((a, b) => lengths.get(b)! - lengths.get(a)!)
}

/** For every curve the places of the earlier ones whose boxes touch its own. */
function nearBefore(curves: readonly SimpleCurve[]): number[][] {
  const boxes = curves.map((geo, place) => ({ ...expandBbox(geo.bbox(), HATCH_TOL / 2), place }))
  const tree = new RBush<Bbox & { place: number }>().load([...boxes])
  return boxes.map((box) => tree.search(box).flatMap(({ place }) => (place < box.place ? place : [])))
}

/** An edge, named by its place, for every curve that is kept, and a point for each of its ends. */
function initPtsAndEdges(curves: readonly CurveRecord<SimpleCurve>[], kept: readonly number[]): Graph {
  const points: GraphPoint[] = []
  const addPoint = ({ x, y }: Point, edge: number) => {
    const point = { id: points.length, x, y, edges: [edge] }
    points.push(point)
    return point
  }
  const edges = kept.map((id): GraphEdge => {
    const { id: modelId, geo } = curves[id]
    const track = trackOf(geo)
    const { from: startU, to: endU } = track
    const [start, end] = [addPoint(track.pointAt(startU), id), addPoint(track.pointAt(endU), id)]
    return { id, start, end, typeName: kindOf(geo), geo, splitgeo: geo, startU, endU, modelId }
  })
  return { points, edges }
}

interface Crossing extends Point {
  /** On the first curve, or on the only spline of the two. */
  u0?: number
  /** On the second one, when both are splines. */
  u1?: number
}

function crossingsOf(a: SimpleCurve, b: SimpleCurve): Crossing[] {
  if (a instanceof GeoSpline && b instanceof GeoSpline)
    return a.nurbsCurve.meetCurve(b.nurbsCurve, HATCH_TOL).map(({ x, y, u, v }) => ({ x, y, u0: u, u1: v }))
  const shared = handleOverLapIntersection(a, b)
  const points: (Point & { u?: number })[] = shared.length ? shared : a.intersectWith(b, { tol: HATCH_TOL })
  return points.map(({ x, y, u }) => ({ x, y, u0: u }))
}

type Meetings = Map<GraphEdge, Set<GraphPoint>>

/** The points at which every edge has to be split. New ones join the given points. */
function getIntersectionMap(
  points: GraphPoint[],
  edges: readonly GraphEdge[],
  near: readonly (readonly number[])[],
): Meetings {
  const meetings: Meetings = new Map()
  const positions = new PositionMap()
  for (const point of points) positions.save(point)
  const pointAt = (p: Point) => {
    const known = positions.getPointByLoc(p)
    if (known) return known
    const point = { id: (points.at(-1)?.id ?? -1) + 1, x: p.x, y: p.y, edges: [] }
    points.push(point)
    positions.save(point)
    return point
  }
  const note = (edge: GraphEdge, point: GraphPoint) => {
    const isEnd = (point === edge.start || point === edge.end) && !isRing(edge.geo) && !point.splineInfo?.has(edge.id)
    if (isEnd) return
    const known = meetings.get(edge)
    if (known) known.add(point)
    else meetings.set(edge, new Set([point]))
  }
  const meet = (a: GraphEdge, b: GraphEdge, crossing: Crossing) => {
    const point = pointAt(crossing)
    setSplineInfo(crossing, a, b, point)
    note(a, point)
    note(b, point)
  }
  const byId = new Map(edges.map((edge) => [edge.id, edge]))
  for (const edge of edges) {
    for (const id of near[edge.id]) {
      const other = byId.get(id)
      if (other) for (const crossing of crossingsOf(edge.geo, other.geo)) meet(edge, other, crossing)
    }
    if (edge.geo instanceof GeoSpline)
      for (const { x, y, u } of edge.geo.getSplineSelfIntersection()) meet(edge, edge, { x, y, u0: u })
  }
  return meetings
}

/** Notes on the point with which parameters splines pass it. */
export function setSplineInfo({ u0, u1 }: Crossing, a: GraphEdge, b: GraphEdge, point: GraphPoint): void {
  if (u0 !== undefined) addParam(point, a.geo instanceof GeoSpline ? a : b, u0)
  if (u1 !== undefined) addParam(point, b, u1)
}

function addParam(point: GraphPoint, { id }: GraphEdge, u: number): void {
  point.splineInfo ??= new Map()
  const known = point.splineInfo.get(id) ?? []
  if (!known.includes(u)) point.splineInfo.set(id, [...known, u])
}

type Piece = Omit<GraphEdge, 'id'>

function splitEdge(edge: GraphEdge, meetings: ReadonlySet<GraphPoint> = new Set()): Piece[] {
  const { geo, start, end, modelId } = edge
  if (!meetings.size && start !== end) return [edge]
  const track = trackOf(geo)
  const { from, to } = track
  const marks = [...meetings]
    .flatMap((point) => (point.splineInfo?.get(edge.id) ?? [track.paramOf(point)]).map((at) => ({ at, point })))
    .sort((a, b) => a.at - b.at)
  // A circle begins where it is met first.
  const [first] = marks
  const cuts =
    isRing(geo) && first
      ? [...marks, { at: first.at + to, point: first.point }]
      : [{ at: from, point: start }, ...marks.filter(({ at }) => at > from && at < to), { at: to, point: end }]
  return cuts.slice(1).flatMap((b, i) => {
    const a = cuts[i]
    const isTip = a.point === b.point && distance(track.pointAt((a.at + b.at) / 2), a.point) <= 2 * HATCH_TOL
    return isTip ? [] : shaped({ start: a.point, end: b.point, geo, startU: a.at, endU: b.at, modelId })
  })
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

/** Takes away the pieces that hang on one end only, since they belong to no closed region. */
export function removeUnuseEle({ points, edges }: Graph): PointEdgeMap {
  const unUsedPoints = points.filter((p) => p.edges.length === 1)
  const byId = new Map(edges.map((edge) => [edge.id, edge]))
  for (const tip of unUsedPoints) freeEle(tip, byId)
  return { points: points.filter((p) => p.edges.length), edges: edges.filter((e) => byId.has(e.id)), unUsedPoints }
}

/** Removes the edge at an open end, and those that then have one. */
function freeEle(tip: GraphPoint, edges: Map<number, GraphEdge>): void {
  for (let at = tip; at.edges.length === 1; ) {
    const edge = edges.get(at.edges[0])
    if (!edge) return
    edges.delete(edge.id)
    for (const end of [edge.start, edge.end]) end.edges = end.edges.filter((id) => id !== edge.id)
    at = farEnd(edge, at)
  }
}
