import type { Vector3 } from 'three'
import type { Ends } from '../../brep/model/curves.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { isVectorParall, VectorUtil } from '../../brep/space/vectors.ts'
import { outerEdges } from '../shared/edges.ts'
import { getFaceCenter } from '../shared/faces.ts'
import { sortEdgeByLength } from './walks.ts'

type PointPair = [Vector3, Vector3]

/** The ends of two edges in pairs of those that lie across from each other, whichever way the edges run. */
export function groupEdgeEndpoints(a: Ends, b: Ends): [PointPair, PointPair] {
  const straight = a.start.distanceTo(b.start) + a.end.distanceTo(b.end)
  const crossed = a.start.distanceTo(b.end) + a.end.distanceTo(b.start)
  const [first, second] = crossed < straight ? [b.end, b.start] : [b.start, b.end]
  return [
    [a.start, first],
    [a.end, second],
  ]
}

/** The first of those that lie nearest to a point. */
function nearest<T>(items: readonly T[], point: Vector3, placeOf: (item: T) => Vector3 | undefined): T | undefined {
  let best: { item: T; distance: number } | undefined
  for (const item of items) {
    const distance = placeOf(item)?.distanceTo(point) ?? Number.POSITIVE_INFINITY
    if (!best || distance < best.distance - 1e-6) best = { item, distance }
  }
  return best?.item
}

/** The ends of an edge, and those of the long side of the nearer of two faces that lies across from it. */
export function getPointsCalculatingSmallFaceStepThickness(
  pair: readonly TFace[],
  edge: TEdge,
): [PointPair, PointPair] | undefined {
  const [ends, middle] = [edge.startEnd(), edge.middle()]
  const face = middle && nearest(pair, middle, getFaceCenter)
  const sides = face ? sortEdgeByLength(outerEdges(face)).slice(0, 2) : []
  const side = middle && nearest(sides, middle, (other) => other.middle())?.startEnd()
  return ends && side && groupEdgeEndpoints(side, ends)
}

/** By how many degrees a face leans against the top, and how thick the step is beside the smaller face. */
export function getMatchingAngleAndSmallFaceStepThickness(
  face: TFace | undefined,
  topFace: TFace | undefined,
  sideFace: TFace,
  pair: readonly TFace[],
  edge: TEdge,
): { dataA: number; dataC: number; horizontalDirOfTopFace?: Vector3 } {
  if (!face || !topFace) return { dataA: 0, dataC: 0 }
  const along = sideFace.direction()
  const isAcross = isVectorParall(along, topFace.xDirection(), 1e-3)
  const horizontalDirOfTopFace = isAcross ? topFace.yDirection() : topFace.xDirection()
  const angle = face.direction().angleTo(horizontalDirOfTopFace)
  const points = getPointsCalculatingSmallFaceStepThickness(pair, edge) ?? []
  return {
    dataA: (Math.min(angle, Math.PI - angle) * 180) / Math.PI,
    dataC: Math.max(0, ...points.map(([from, to]) => Math.abs(VectorUtil.distanceAlong(from, to, along)))),
    horizontalDirOfTopFace,
  }
}

/** How far flat points lie above others of the same x, at most and at least; 0 when none do. */
export function getMaxAndMinDisOfProjectPoints(
  pointsA: readonly { x: number; y: number }[],
  pointsB: readonly { x: number; y: number }[],
): { maxProjectDistance: number; minProjectDistance: number } {
  const distances = pointsA.flatMap((a) =>
    pointsB.flatMap((b) => (Math.abs(a.x - b.x) <= 0.5 ? Math.abs(a.y - b.y) : [])),
  )
  if (!distances.length) return { maxProjectDistance: 0, minProjectDistance: 0 }
  return { maxProjectDistance: Math.max(...distances), minProjectDistance: Math.min(...distances) }
}
