import { Vector3 } from 'three'
import { BSplineCurve3d, Circle3d, type Ends } from '../../brep/model/curves.ts'
import type { TFace } from '../../brep/model/face.ts'
import { type EdgeInfo, merageCollinearEdge } from '../../brep/model/mergedEdges.ts'
import type { TEdge } from '../../brep/model/shapes.ts'
import { getPointToLineDistance } from '../../brep/space/lines.ts'
import { type PlaneInfo, projectPointToPlane } from '../../brep/space/planes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import { between, buildVector3, type Coords, isPointCoin, isVectorParall } from '../../brep/space/vectors.ts'
import { outerEdges } from './edges.ts'

/** How much longer the way over a crossing may be than the segment itself. */
const DETOUR = 0.1

/** Where two segments cross, or pass each other closely. */
export function calIntersection(a1: Coords, a2: Coords, b1: Coords, b2: Coords): Vector3 | undefined {
  const [u, v, w] = [between(a1, a2), between(b1, b2), between(b1, a1)]
  if (isVectorParall(u, v, 1e-6)) return undefined
  const [uu, uv, vv, uw, vw] = [u.dot(u), u.dot(v), v.dot(v), u.dot(w), v.dot(w)]
  const determinant = uu * vv - uv * uv
  if (!determinant) return undefined
  const point = buildVector3(a1).addScaledVector(u, (uv * vw - vv * uw) / determinant)
  const isWithin = (p: Coords, q: Coords) =>
    point.distanceTo(p as Vector3) + point.distanceTo(q as Vector3) - between(p, q).length() < DETOUR
  return isWithin(a1, a2) && isWithin(b1, b2) ? point : undefined
}

export function calContour(p0: Coords, p1: Coords, edges: readonly TEdge[] = []) {
  const crossings = edges.flatMap((edge) => {
    const ends = edge.startEnd()
    const point = ends && calIntersection(p0, p1, ends.start, ends.end)
    return point ? { point, edge } : []
  })
  return { interArr: crossings.map(({ point }) => point), interEdgeArr: crossings.map(({ edge }) => edge) }
}

export const pointToLine = (point: Coords, [a, b]: readonly [Coords, Coords]) => getPointToLineDistance(point, a, b)

/** A point in a frame of which `vDir` is the z axis. */
export function getPointOnAxis(point: Coords, origin: Coords, vDir: Vector3, vxDir: Vector3, vyDir: Vector3): Vector3 {
  const offset = between(origin, point)
  return new Vector3(offset.dot(vxDir), offset.dot(vyDir), offset.dot(vDir))
}

/** The outline of a face in a frame. */
export function getProjectPoints(
  face: TFace | undefined,
  origin: Coords | undefined,
  vDir: Vector3,
  vxDir: Vector3,
  vyDir: Vector3,
): Vector3[] {
  if (!face || !origin) return []
  return face.getBoundaryPoints().map((point) => getPointOnAxis(point, origin, vDir, vxDir, vyDir))
}

export function getFaceBBox2D(face: TFace, placement: PlaneInfo) {
  const points = face.getBoundaryPoints().map((point) => projectPointToPlane(point, placement))
  if (!points.length) return undefined
  const [x, y] = [points.map((point) => point.x), points.map((point) => point.y)]
  return { xMin: Math.min(...x), yMin: Math.min(...y), xMax: Math.max(...x), yMax: Math.max(...y) }
}

export function getTangent(edge: TEdge): Vector3[] | undefined {
  const { curve3d, min, max } = edge.get3DEdge() ?? {}
  if (curve3d instanceof Circle3d) return [curve3d.getStartTangent(min), curve3d.getStartTangent(max)]
  return curve3d instanceof BSplineCurve3d ? [curve3d.getStartTangent(), curve3d.getEndTangent()] : undefined
}

/** Whether edges follow one another round; one that is the wrong way round is turned in place. */
export function isEdgesClosed(edges: Ends[], tolerance = TOLERANCE): boolean {
  if (edges.length < 2) return false
  const spanOf = (p: Coords, q: Coords) => Math.max(Math.abs(p.x - q.x), Math.abs(p.y - q.y), Math.abs(p.z - q.z))
  for (let i = 1; i <= edges.length; i++) {
    const { end: last } = edges[i - 1]
    const edge = edges[i % edges.length]
    if (spanOf(edge.start, last) <= tolerance) continue
    if (i === edges.length || spanOf(edge.end, last) > tolerance) return false
    Object.assign(edge, { start: last, end: edge.start })
  }
  return edges.some(({ start, end }) => spanOf(start, end) > 1)
}

/** Places of the base in the list of a nail post's measures. */
const [LENGTH, WIDTH, DIAMETER] = [7, 8, 9]

/** Whether a base is round; if so, its diameter takes the place of length and width. */
export function isPlaneCircular(face: TFace, dimensions: number[], tolerance = 1): boolean {
  if (Math.abs(dimensions[WIDTH] - dimensions[LENGTH]) > tolerance) return false
  const curves = outerEdges(face).map((edge) => edge.get3DEdge()?.curve3d)
  const radii = curves.flatMap((curve) => (curve instanceof Circle3d ? curve.radius() : []))
  if (!radii.length || radii.length < curves.length) return false
  const largest = Math.max(...radii)
  if (largest - Math.min(...radii) > TOLERANCE) return false
  dimensions[DIAMETER] = 2 * largest
  dimensions[WIDTH] = 0
  dimensions[LENGTH] = 0
  return true
}

type Order = 'ascending' | 'descending'

/** The sides of a face by their length; edges that run on from one another are one side. */
export function getSides(face: TFace, order: Order): EdgeInfo[] {
  const sense = order === 'ascending' ? 1 : -1
  return merageCollinearEdge(outerEdges(face)).toSorted((a, b) => sense * (a.length - b.length))
}

/** Which of the first two sides of one face belongs to which of another one. */
export function groupSidesOfTwoFaces(
  faceA: TFace,
  faceB: TFace,
  order: Order,
  tolerance = 1e-4,
): [[EdgeInfo, EdgeInfo], [EdgeInfo, EdgeInfo]] | undefined {
  const [a1, a2] = getSides(faceA, order)
  const [b1, b2] = getSides(faceB, order)
  if (!a2 || !b2) return undefined
  const at = isPointCoin(a1.startEnd.start, a2.startEnd.start, 0.01) ? 'end' : 'start'
  const lineToLine = (a: EdgeInfo, b: EdgeInfo) => a.startEnd[at].distanceTo(b.startEnd[at])
  const pairs = [
    [a1, b1, a2, b2],
    [a1, b2, a2, b1],
    [a2, b1, a1, b2],
    [a2, b2, a1, b1],
  ]
  const distances = pairs.map(([a, b]) => lineToLine(a, b))
  const closest = Math.min(...distances)
  const [a, b, c, d] = pairs[distances.findIndex((distance) => distance - closest <= tolerance)]
  return [
    [a, b],
    [c, d],
  ]
}
