import { type Box3, Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { getPointToLineDistance } from '../../brep/space/lines.ts'
import { getNormal, getPointToPlaneDistance } from '../../brep/space/planes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import { between, isVectorParall, isVectorVertical } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { combination } from '../shared/combination.ts'
import { isParallLine } from '../shared/edges.ts'
import { outlinePoints } from '../shared/faces.ts'
import { boxAlong, ownAxes } from '../shared/localBox.ts'
import { getTwoPlaneDistance, pointsAlong } from '../shared/twoPlanes.ts'

/** Sine of the angle by which sides may lean and still count as upright. */
export const LEAN = 0.17

export const facesOf = (solids: readonly TSolid[]): TFace[] => solids.flatMap((solid) => solid.getFaces())

export const firstVertex = (face: TFace): Vector3 => face.vertices().boundarys[0] ?? face.location()

/** The normal of a face, or that of four of its corners that lie in one plane. */
export function getDirection(face: TFace): Vector3 {
  if (face.surfaceType() === 'plane') return face.direction()
  const vertices = face.vertices().boundarys
  for (const [p, q, r, s] of combination(vertices, 4)) {
    const normal = getNormal(p, q, r)
    if (normal.lengthSq() && getPointToPlaneDistance(s, normal, p) <= TOLERANCE) return normal
  }
  const [p, q, r] = vertices
  return r ? getNormal(p, q, r) : face.direction()
}

/** The direction, turned towards the body. */
export function justifyVDir(point: Vector3, normal: Vector3, solids: readonly TSolid[]): Vector3 {
  for (const vertex of solids.flatMap((solid) => solid.getEdges()).flatMap((edge) => edge.vertices())) {
    const offset = between(point, vertex.point())
    const height = offset.dot(normal)
    if (Math.abs(height) > TOLERANCE) return normal.clone().multiplyScalar(height < 0 ? -1 : 1)
  }
  throw new Error('all point is on base face')
}

/** The extents over a base face, and axes of which x is the longer side. */
export function getSolidWLH(solids: readonly TSolid[], baseFace: TFace) {
  const z = justifyVDir(firstVertex(baseFace), getDirection(baseFace).normalize(), solids.slice(0, 1))
  const { x } = ownAxes(baseFace)
  const frame = { x, y: z.clone().cross(x).normalize(), z }
  const axes = Object.values(frame)
  // The top of a round face need not be one of the points along its edges.
  const points = facesOf(solids).flatMap((face) => axes.flatMap((axis) => pointsAlong(face, axis)))
  const size = boxAlong(points, frame).getSize(new Vector3())
  const [longer, shorter] = size.x > size.y + TOLERANCE ? [frame.x, frame.y] : [frame.y, frame.x]
  return {
    height: size.z,
    length: Math.max(size.x, size.y),
    width: Math.min(size.x, size.y),
    local: { x: longer, y: shorter, z: longer.clone().cross(shorter).normalize() },
  }
}

const lineDistance = (a: TEdge, b: TEdge): number => {
  const [line, other] = [a.startEnd(), b.startEnd()]
  return line && other ? getPointToLineDistance(other.start, line.start, line.end) : 0
}

/** The two smallest distances between parallel sides of a face. */
export function getWidthLength(face: TFace): { width: number; length: number } {
  const sides: TEdge[] = []
  for (const edge of face.getSubEdges()) {
    if (!sides.some((side) => isParallLine(side, edge) && lineDistance(side, edge) < 0.1)) sides.push(edge)
  }
  const distances = [...combination(sides)]
    .flatMap(([a, b]) => (isParallLine(a, b) ? lineDistance(a, b) : []))
    .toSorted((a, b) => a - b)
  return { width: distances[0] ?? 0, length: distances[1] ?? 0 }
}

/** From the plane of a side to the farthest point of all faces: then a slanted opposite side does no harm. */
export function getMaxDistance(faces: readonly TFace[], side: TFace): number {
  const [normal, place] = [getDirection(side), firstVertex(side)]
  return faces
    .flatMap(outlinePoints)
    .reduce((most, point) => Math.max(most, getPointToPlaneDistance(point, normal, place)), 0)
}

/** The extents by the faces that stand upright on a base face. */
export function getWLH(solids: readonly TSolid[], baseFace: TFace) {
  const faces = facesOf(solids)
  const base = getDirection(baseFace)
  const level = faces.filter((face) => isVectorParall(getDirection(face), base))
  let height = 0
  for (const pair of combination(level)) height = Math.max(height, getTwoPlaneDistance(pair, base))
  const isUpright = (face: TFace) => isVectorVertical(getDirection(face), base, LEAN)
  const first = faces.find(isUpright)
  const second =
    first && faces.find((face) => isUpright(face) && isVectorVertical(getDirection(face), getDirection(first), LEAN))
  if (!second) throw new Error('side panel1 not found')
  const distances = [first, second].map((side) => getMaxDistance(faces, side))
  return { height, length: Math.max(...distances), width: Math.min(...distances) }
}

const shareVertex = (a: TFace, b: TFace) => a.getBoundaryPts().some((id) => b.getBoundaryPts().includes(id))

/** The area of the largest side of a box; equal ones of a turned part differ by their rounding, which is left out. */
export function boxMaxFace(box: Box3): number {
  const { x, y, z } = box.getSize(new Vector3())
  return Math.round(Math.max(x * y, y * z, z * x) * 100) / 100
}

/**
 * The faces of a body are grouped by the sides on which they lie; the fourth smallest side answers. Where that is an end
 * that leans, the next smaller one does that has an opposite.
 */
export function getMaxAreaFace(faces: readonly TFace[]): TFace | undefined {
  const groups: { direction: Vector3; faces: TFace[]; axes: LocalCS; box: Box3 }[] = []
  for (const face of faces) {
    const direction = getDirection(face)
    const group = groups.find(
      (other) =>
        isVectorParall(other.direction, direction, LEAN) && other.faces.some((near) => shareVertex(near, face)),
    )
    const axes = group?.axes ?? ownAxes(face)
    const box = boxAlong(outlinePoints(face), axes)
    if (group) {
      group.faces.push(face)
      group.box.union(box)
    } else groups.push({ direction, faces: [face], axes, box })
  }
  const smallest = groups.toSorted((a, b) => boxMaxFace(a.box) - boxMaxFace(b.box)).slice(0, 4)
  const hasOpposite = ({ direction }: (typeof groups)[0]) =>
    groups.filter((other) => isVectorParall(other.direction, direction)).length > 1
  return smallest[3] && (smallest.findLast(hasOpposite) ?? smallest[3]).faces[0]
}
