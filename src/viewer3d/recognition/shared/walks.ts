import { Circle3d } from '../../brep/model/curves.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { isEqual } from '../../brep/space/tolerance.ts'
import { isPointCoin, isVectorParall } from '../../brep/space/vectors.ts'
import { facesAcross, neighboursOf, outerEdges, pointToLineDistance } from './edges.ts'

const circleOf = (edge: TEdge) => {
  const curve = edge.get3DEdge()?.curve3d.getBasicCurve()
  return curve instanceof Circle3d ? curve : undefined
}

/** Whether two round edges have one axis; strictly, whether they are parts of one circle. */
export function isSameCenter(edgeA: TEdge, edgeB: TEdge, strictly: boolean): boolean {
  const [a, b] = [circleOf(edgeA), circleOf(edgeB)]
  if (!a || !b || !isVectorParall(a.vDir(), b.vDir())) return false
  if (strictly) return isPointCoin(a.center(), b.center()) && isEqual(a.radius(), b.radius())
  const offset = b.center().sub(a.center())
  return isPointCoin(a.center(), b.center()) || isVectorParall(offset, a.vDir())
}

/** Of a face, the edge that lies across from another one, to judge by its length. */
export function findClosestEdgeByLengthInFace(
  face: TFace,
  edge: TEdge,
  excluded: readonly TEdge[] = [],
): TEdge | undefined {
  const edges = outerEdges(face)
  if (circleOf(edge)) {
    const opposite = edges.find(
      (other) => other !== edge && isSameCenter(other, edge, false) && !isSameCenter(other, edge, true),
    )
    if (opposite) return opposite
  }
  let best: { edge: TEdge; difference: number } | undefined
  for (const other of edges) {
    if (other === edge || excluded.includes(other) || isSameCenter(other, edge, true)) continue
    const difference = Math.abs(other.length() - edge.length())
    if (!best || difference < best.difference) best = { edge: other, difference }
  }
  return best?.edge ?? edges[0]
}

export interface FaceStep {
  /** Infinite when there is nothing to step onto. */
  distance: number
  area: number
  nextFace: TFace | null
  nextEdge?: TEdge
}

const NOWHERE: Readonly<FaceStep> = { distance: Number.POSITIVE_INFINITY, area: 0, nextFace: null }

/** Steps over an edge onto the next face, and finds the edge by which to go on. */
export function findAdjacentFaceAlongEdge(face: TFace, edge: TEdge, widened = false): FaceStep {
  const [nextFace] = facesAcross(edge, face)
  if (!nextFace) return NOWHERE
  const around = widened ? neighboursOf(face).filter((near) => near !== nextFace) : []
  const nextEdge = findClosestEdgeByLengthInFace(nextFace, edge, [face, ...around].flatMap(outerEdges))
  if (!nextEdge) return NOWHERE
  const start = edge.ends()?.start
  return { distance: start ? pointToLineDistance(start, nextEdge) : 0, area: nextFace.area(), nextFace, nextEdge }
}

/** Where two walks meet that set out from two faces. */
export function getCommonFaceFromAdjacentFaces(
  faceA: TFace,
  faceB: TFace,
  edgeA: TEdge,
  edgeB: TEdge,
  limit = 10,
): TFace {
  const step = (face: TFace, edge: TEdge): [TFace, TEdge] => {
    const { nextFace, nextEdge } = findAdjacentFaceAlongEdge(face, edge, true)
    return nextFace && nextEdge ? [nextFace, nextEdge] : [face, edge]
  }
  let a: [TFace, TEdge] = [faceA, edgeA]
  let b: [TFace, TEdge] = [faceB, edgeB]
  for (let round = 0; round < limit && a[0] !== b[0]; round++) {
    const left = [a[0], b[0]]
    a = step(...a)
    b = step(...b)
    if (a[0] === left[1] || b[0] === left[0]) break
  }
  return a[0]
}
