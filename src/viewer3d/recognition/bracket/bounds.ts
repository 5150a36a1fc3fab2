/*
 * Splits the faces of a solid by where they lie from its centre and takes from them those that
 * close a bracket at the top, the bottom and both ends; measures a plate too. The search goes
 * along x and y of the given axes, so y has to lead out of the opening and x along the groove.
 * Both lists come farthest first, and the picks rely on that order. The thickness goes its own
 * way: it walks from a narrow face to its neighbours, groups the parallel ones and compares their
 * distances.
 */
import { Vector3 } from 'three'
import { getTFaceNormal } from '../../brep/model/directions.ts'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { getPlaneEquationByAx2 } from '../../brep/space/planes.ts'
import { TOLERANCE } from '../../brep/space/tolerance.ts'
import { between, type Coords, isVectorParall, isVectorVertical } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { combination } from '../shared/combination.ts'
import { neighboursOf } from '../shared/edges.ts'
import { getFaceCenter } from '../shared/faces.ts'
import { boxAlong, getFacePoints, ownAxes, solidCenterAlong } from '../shared/localBox.ts'

export interface BoundaryInfo {
  topFaces: TFace[]
  /**
   * The farthest face behind the centre, whatever its size or shape.
   */
  bottomFace?: TFace
  /** None, or two: that towards x comes first. */
  sideFaces: TFace[]
}

interface FaceSide {
  face: TFace
  /** How far its middle lies along the direction. */
  distance: number
  faceCenter: Vector3
  occId: string
}

/** Faces before and behind a point, the farthest first. */
export function getPositiveNegativeFaces(faces: readonly TFace[], point: Coords, direction: Vector3) {
  const sides = faces.map((face): FaceSide => {
    const faceCenter = getFaceCenter(face)
    const distance = between(point, faceCenter).dot(direction)
    return { face, distance, faceCenter, occId: face.occId() ?? face.id }
  })
  // Faces at one distance keep their order, whatever the rounding of a turned part.
  const rounded = ({ distance }: FaceSide) => Math.round(Math.abs(distance) * 1e4)
  // Distances count in steps of 1e-4: 20.00001 and 20.00003 both become 200000, and the stable
  // sort leaves them as they came.
  const farthest = (list: FaceSide[]) => list.toSorted((a, b) => rounded(b) - rounded(a))
  // Both filters meet at -1e-6, so a face level with the point counts as positive and none gets
  // into both lists.
  return {
    positiveFaces: farthest(sides.filter(({ distance }) => distance > -1e-6)),
    negativeFaces: farthest(sides.filter(({ distance }) => distance <= -1e-6)),
  }
}

/** Of a round face where it looks at its highest place. */
function getTopFaceNormal(face: TFace, y: Vector3): Vector3 | undefined {
  const highest = face.getOutermostPointOnVDir(y)
  return getTFaceNormal(face) ?? (highest && face.normalAt(highest))
}

export function getTopFaces(positiveFaces: readonly FaceSide[], { y, z }: LocalCS): TFace[] {
  // The first face larger than 5 sets the height, so the list has to come farthest first.
  const [first, ...others] = positiveFaces.filter(({ face }) => face.area() > 5)
  if (!first) return []
  const normal = getTopFaceNormal(first.face, y)
  const tops = others.filter(({ face, faceCenter }) => {
    const other = getTopFaceNormal(face, y)
    if (!normal || !other || !isVectorParall(normal, other)) return false
    // Arms that end at one height are offset square to y and pass. A groove bottom at 24 under
    // arms that end at 44 is parallel too, but its offset leans along y.
    const offset = between(first.faceCenter, faceCenter)
    return isVectorParall(offset, z) || isVectorVertical(offset, y)
  })
  return [first, ...tops].map(({ face }) => face)
}

/** The faces that end a bracket along its axes. */
export function recognizeBoundingFaceByAxis(localCS: LocalCS, solid: TSolid): BoundaryInfo {
  const center = solidCenterAlong(solid, localCS)
  const along = getPositiveNegativeFaces(solid.getFaces(), center, localCS.x)
  const up = getPositiveNegativeFaces(solid.getFaces(), center, localCS.y)
  const topFaces = getTopFaces(up.positiveFaces, localCS)
  if (topFaces.length < 2)
    console.error(
      '顶部面数量有误===>',
      topFaces.map(({ id }) => id),
    )
  // A plain U has eight edges, so a rectangular face that lies as far out is passed over.
  const [right, left] = [along.positiveFaces, along.negativeFaces].map(
    (side) => side.find(({ face }) => face.area() > 10 && face.getSubEdges().length >= 8)?.face,
  )
  return { topFaces, bottomFace: up.negativeFaces[0]?.face, sideFaces: right && left ? [right, left] : [] }
}

/** The faces around a face, those around them, and so on. */
export function gatherAdjacentFaces(face: TFace, levels = 1): TFace[] {
  // The start face isn't entered here, so from the second level on it can come back as a neighbour
  // of its neighbours.
  const found = new Set<TFace>()
  let level = [face]
  for (let i = 0; i < levels; i++) {
    level = level.flatMap((near) => neighboursOf(near)).filter((near) => !found.has(near))
    for (const near of level) found.add(near)
  }
  return [...found]
}

export function organizeParallelFaces(faces: readonly TFace[]): TFace[][] {
  const groups: { normal: Vector3; faces: TFace[] }[] = []
  for (const face of faces) {
    const normal = getTFaceNormal(face) ?? new Vector3()
    // Opposite normals count as parallel, which brings both sides of a plate into one group.
    const group = groups.find((other) => isVectorParall(other.normal, normal))
    if (group) group.faces.push(face)
    else groups.push({ normal, faces: [face] })
  }
  return groups.map((group) => group.faces)
}

export function getDistanceFromPointToPlane(point: Coords, A: number, B: number, C: number, D: number) {
  // A, B and C must form a unit vector, as nothing is divided by its length. For 0, 0, 1, -5 and a
  // point at z = 8 the height is 3 and the direction leads down to the plane.
  const height = A * point.x + B * point.y + C * point.z + D
  return { distance: Math.abs(height), direction: new Vector3(A, B, C).multiplyScalar(height > 0 ? -1 : 1) }
}

export function pointToFacePlane(point: Coords, face: TFace) {
  const normal = getTFaceNormal(face)
  // The distance 0 makes recognizeBracketThickness skip the pair.
  if (!normal) return { distance: 0, direction: new Vector3() }
  const { A, B, C, D } = getPlaneEquationByAx2(normal, getFaceCenter(face))
  return getDistanceFromPointToPlane(point, A, B, C, D)
}

/** How thick the plate is that ends in a narrow face. */
export function recognizeBracketThickness(face: TFace): number | undefined {
  const around = gatherAdjacentFaces(face, getTFaceNormal(face) ? 2 : 3)
  const sizes = boxAlong(getFacePoints(face), ownAxes(face)).getSize(new Vector3()).toArray()
  // The size across a flat face is about 0 and must not count. An arm end of 5 by 60 gives 5, so
  // of the distances 5 and 60 the first wins.
  const narrow = Math.min(...sizes.filter((size) => size > 1))
  let best: number | undefined
  for (const group of organizeParallelFaces(around)) {
    for (const [first, second] of combination(group)) {
      const { distance } = pointToFacePlane(getFaceCenter(first), second)
      if (distance <= TOLERANCE) continue
      if (best === undefined || Math.abs(distance - narrow) < Math.abs(best - narrow)) best = distance
    }
  }
  return best
}
