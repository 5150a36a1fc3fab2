import type { TFace } from '../../brep/model/face.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { footOnLine, getPointToLineDistance } from '../../brep/space/lines.ts'
import { getNormal } from '../../brep/space/planes.ts'
import { between, type Coords, isPointCoin, isVectorVertical } from '../../brep/space/vectors.ts'
import type { Vector3 } from 'three'

/** How far lengths and places may differ that are drawn as the same. */
const SAME = 0.01
const PARALLEL = 0.05

export const outerEdges = (face: TFace): TEdge[] => face.getEdge().boundarys

/** The faces at an edge, without the given one. */
export const facesAcross = (edge: TEdge, face?: TFace): TFace[] =>
  edge.store.adjoin.getEdge(edge).flatMap((id) => (id && id !== face?.id && edge.store.get<TFace>(id)) || [])

/** The faces around the outer outline of a face, or around all of its outlines. */
export const neighboursOf = (face: TFace, all = false): TFace[] => {
  const loops = face.store.adjoin.getAdjoinFaces(face) ?? []
  return [...new Set(all ? loops.flat() : loops[0])].flatMap((id) => face.store.get<TFace>(id) ?? [])
}

export function isParallLine(edgeA: TEdge, edgeB: TEdge): boolean {
  const [a, b] = [edgeA.startEnd(), edgeB.startEnd()]
  if (!a || !b) return false
  const angle = between(a.start, a.end).angleTo(between(b.start, b.end))
  return angle < PARALLEL || Math.PI - angle < PARALLEL
}

/** From a point to the whole line of an edge; 0 when the edge has no ends. */
export function pointToLineDistance(point: Coords, edge: TEdge): number {
  const ends = edge.startEnd()
  return ends ? getPointToLineDistance(point, ends.start, ends.end) : 0
}

export function hasIntersectionPonit(edgeA: TEdge, edgeB: TEdge): boolean {
  const [a, b] = [edgeA.ends(), edgeB.ends()]
  if (!a || !b) return false
  return [a.start, a.end].some((p) => [b.start, b.end].some((q) => isPointCoin(p, q, SAME)))
}

/** Whether two edges lie on either side of a point's foot on their common line, and how far the point is from it. */
export function isCollinear(edgeA: TEdge, edgeB: TEdge, point: Coords): { isCollinear: boolean; distance: number } {
  const [a, b] = [edgeA, edgeB].map((edge) => {
    const ends = edge.startEnd()
    const center = edge.curveCenter()
    if (!ends || !center) return undefined
    const foot = footOnLine(point, ends.start, ends.end)
    return { aside: between(center, foot), distance: foot.distanceTo(point as Vector3) }
  })
  if (!a || !b || Math.abs(a.distance - b.distance) > SAME) return { isCollinear: false, distance: 0 }
  return { isCollinear: a.aside.dot(b.aside) < 0, distance: a.distance }
}

export interface ParallelEdge {
  parallelEdge?: TEdge
  /** 0 when there is none. */
  distance: number
}

/** The parallel edge whose start lies farthest from the line of the given one. */
export function findParallelEdge(edge: TEdge, candidates: readonly (TEdge | undefined)[]): ParallelEdge {
  let best: ParallelEdge = { distance: 0 }
  for (const other of candidates) {
    const start = other?.startEnd()?.start
    if (!other || !start || other.id === edge.id || !isParallLine(edge, other)) continue
    const distance = pointToLineDistance(start, edge)
    if (!best.parallelEdge || distance > best.distance) best = { parallelEdge: other, distance }
  }
  return best
}

/** The two opposite sides of a face that both have a length, those farthest apart if there are several pairs. */
export function hasEqualLengthParallelEdge(
  face: TFace,
  length: number,
): { hasFound: boolean; side_edges?: [TEdge, TEdge] } {
  const edges = outerEdges(face)
  const hasLength = (edge: TEdge) => Math.abs(edge.length() - length) <= SAME
  let best: { distance: number; side_edges?: [TEdge, TEdge] } = { distance: 0 }
  for (const edge of edges.filter(hasLength)) {
    const { parallelEdge, distance } = findParallelEdge(edge, edges)
    if (parallelEdge && hasLength(parallelEdge) && distance > best.distance) {
      best = { distance, side_edges: [edge, parallelEdge] }
    }
  }
  return { hasFound: best.distance !== 0, side_edges: best.side_edges }
}

/** The normal of a flat face, the axis of a cylinder, else the normal of the plane through the first corners. */
export function findNormalVector(face: TFace): Vector3 {
  const [p, q, r] = face.vertices().boundarys
  const isPlain = ['plane', 'cylindricalSurface'].includes(face.surfaceType() ?? '')
  return isPlain || !r ? face.direction() : getNormal(p, q, r)
}

/** Walks away from a face across one of its edges to the first flat face that is perpendicular to it. */
export function findNextVerticalPlane(face: TFace, edge: TEdge): TFace | undefined {
  const normal = findNormalVector(face)
  const visited = new Set([face])
  const [first] = facesAcross(edge, face)
  let next: TFace | undefined = first
  let crossed = edge
  while (next && !visited.has(next)) {
    visited.add(next)
    const isRound = next.surfaceType() === 'cylindricalSurface'
    if (!isRound && isVectorVertical(findNormalVector(next), normal)) return next
    const { parallelEdge } = findParallelEdge(crossed, outerEdges(next))
    if (!parallelEdge) break
    crossed = parallelEdge
    next = facesAcross(parallelEdge).find((other) => !visited.has(other))
  }
  return first
}
