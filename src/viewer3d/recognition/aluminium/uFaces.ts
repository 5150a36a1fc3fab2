import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TEdge, TSolid } from '../../brep/model/shapes.ts'
import { between, isVectorParall } from '../../brep/space/vectors.ts'
import { getProjectPoints } from '../shared/contours.ts'
import { facesAcross, outerEdges } from '../shared/edges.ts'
import { getClosestOrFurthestFacesInfo, isParallelPlane, isPlane } from '../shared/faces.ts'

/** A frame in which a face is measured; `vyDir` leads along its height. */
export interface FaceFrame {
  vDir: Vector3
  vxDir: Vector3
  vyDir: Vector3
}

/** The groove of a bracket, seen on one of its ends. */
export interface Groove {
  /** Between the arms where they are nearest to each other. */
  width: number
  /** From its bottom to where it is open. */
  up: Vector3
  /** A point of its bottom. */
  bottom: Vector3
}

export interface EdgePair {
  dir: Vector3
  length: number
  edgeGroup: [TEdge, TEdge]
}

/** Puts a face to those that it mirrors: parallel ones of the same size. */
export function groupParallelSymmetricFaces(groups: TFace[][], face: TFace, parallel: number, symmetric: number) {
  const group = groups.find(
    ([first]) =>
      isParallelPlane(first, face, parallel) && Math.abs(first.area() - face.area()) <= symmetric * first.area(),
  )
  if (group) group.push(face)
  else groups.push([face])
}

/** The two ends of a bracket. */
export function recognitionUFace(solid: TSolid): [TFace, TFace] | [] {
  const groups: TFace[][] = []
  for (const face of solid.getFaces().filter(isPlane)) groupParallelSymmetricFaces(groups, face, 0.1, 0.005)
  const pairs = getClosestOrFurthestFacesInfo(groups, 'Furthest', false, 0.15)
  // A short bracket is wider than long: only its ends show the groove.
  const found = pairs.find(({ face1 }) => getInstallationGroove(face1)) ?? pairs[0]
  return found ? [found.face1, found.face2] : []
}

/** Finds two sides of an end that face each other over open space, and what closes it below. */
export function getInstallationGroove(uFace: TFace): Groove | undefined {
  const sides = outerEdges(uFace).flatMap((edge) => {
    const [next] = facesAcross(edge, uFace)
    const middle = edge.middle()
    return next && middle && isPlane(next) ? [{ middle, out: next.direction() }] : []
  })
  let best: { width: number; arms: [Vector3, Vector3]; across: Vector3 } | undefined
  for (const [i, a] of sides.entries()) {
    for (const b of sides.slice(i + 1)) {
      const width = between(a.middle, b.middle).dot(a.out)
      if (width < 1e-3 || !isVectorParall(a.out, b.out) || a.out.dot(b.out) > 0) continue
      if (!best || width < best.width) best = { width, arms: [a.middle, b.middle], across: a.out }
    }
  }
  if (!best) return undefined
  const { width, across, arms } = best
  const floors = sides.flatMap(({ middle, out }) => {
    const aside = between(arms[0], middle).dot(across)
    const depth = between(middle, arms[0]).dot(out)
    const isFloor = Math.abs(out.dot(across)) < 0.1 && aside > 0 && aside < width && depth > 0
    return isFloor ? [{ middle, out, depth }] : []
  })
  const [floor] = floors.sort((a, b) => a.depth - b.depth)
  return floor && { width, up: floor.out, bottom: floor.middle }
}

export const getInstallationGrooveApertureWidth = (uFace: TFace) => {
  const dirInfo = getInstallationGroove(uFace)
  return { A: dirInfo?.width ?? 0, dirInfo }
}

/** The longest two sides of a face that run in one direction. */
export function getLongestEdgesInFace(face: TFace): EdgePair | undefined {
  const edges = outerEdges(face).filter((edge) => edge.startEnd())
  let best: EdgePair | undefined
  for (const edge of edges) {
    for (const other of edges) {
      if (other === edge || !isVectorParall(edge.direction(), other.direction(), 1e-5)) continue
      const length = edge.length() + other.length()
      if (!best || length > best.length + 1e-6) best = { dir: edge.direction(), length, edgeGroup: [edge, other] }
    }
  }
  return best
}

export function getBoxWidthAndHeight(points: readonly Vector3[]): { width: number; height: number } {
  const extent = (values: number[]) => (values.length ? Math.max(...values) - Math.min(...values) : 0)
  return { width: extent(points.map(({ x }) => x)), height: extent(points.map(({ y }) => y)) }
}

/** Its height leads along the groove; without one, along the longer side. */
export function getUFaceProjectDirection(face: TFace): FaceFrame {
  const vDir = face.direction()
  const groove = getInstallationGroove(face)
  if (groove) return { vDir, vxDir: groove.up.clone().cross(vDir), vyDir: groove.up }
  const along = getLongestEdgesInFace(face)?.dir ?? face.xDirection()
  const across = along.clone().cross(vDir)
  const { width, height } = getBoxWidthAndHeight(getProjectPoints(face, face.getCenterByPoints(), vDir, along, across))
  return height < width ? { vDir, vxDir: across, vyDir: along } : { vDir, vxDir: along, vyDir: across }
}
