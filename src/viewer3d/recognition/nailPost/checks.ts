import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import { getPointToPlaneFootPoint } from '../../brep/space/planes.ts'
import { between } from '../../brep/space/vectors.ts'
import { groupSidesOfTwoFaces } from '../shared/contours.ts'
import { getFaceCenter, isParallelPlane, isPerpendicularPlanes, isPlane } from '../shared/faces.ts'
import { type MountingFaces, takesPin } from './mounting.ts'
import { edgeOfSide, isSymmetryFaces, traverseFacesBySymmetryEdges } from './walks.ts'

/** What is known once the surroundings of a head have been checked. */
export interface NearbySurfaces {
  mountingFaces: MountingFaces
  /** One of two different faces that mirror each other beside the mounting faces. */
  commonPlane?: TFace
}

export function _isInclinedPlaneValid(face: TFace, faceA: TFace, faceB: TFace): boolean {
  const pair = [faceA, faceB]
  if (faceA === faceB || pair.some((plane) => !isPlane(plane) || plane.area() < 1)) return false
  return !isPerpendicularPlanes(face, faceA, 0.05) && pair.some(takesPin)
}

type Pair = readonly [TFace, TFace]

/** Which of four faces around a head lean, and which mirror each other. */
function splitPairs(face: TFace, pair1: Pair, pair2: Pair): [inclined: Pair, symmetric: Pair] {
  const all = [...pair1, ...pair2]
  const flat = all.filter(isPlane)
  if (flat.length === 2) {
    const [a, b] = all.filter((other) => !isPlane(other))
    return [
      [flat[0], flat[1]],
      [a, b],
    ]
  }
  if (pair1[0] === pair1[1]) return [pair2, pair1]
  if (pair2[0] === pair2[1]) return [pair1, pair2]
  const fromSquare = ([first]: Pair) => Math.abs(face.direction().angleTo(first.direction()) - Math.PI / 2)
  return fromSquare(pair1) <= fromSquare(pair2) ? [pair2, pair1] : [pair1, pair2]
}

export function _checkNearbySurfaceValid(face: TFace, pair1: Pair, pair2: Pair): NearbySurfaces | undefined {
  if (pair1[0] === pair1[1] && pair2[0] === pair2[1]) return undefined
  const [inclined, [first, second]] = splitPairs(face, pair1, pair2)
  const isValid =
    !isParallelPlane(inclined[0], first, 1e-3) &&
    isPerpendicularPlanes(face, first, 0.062) &&
    (first === second || isSymmetryFaces(first, second)) &&
    _isInclinedPlaneValid(face, ...inclined)
  return isValid ? { mountingFaces: inclined, commonPlane: first === second ? undefined : first } : undefined
}

/** Finds the mounting faces around two faces that belong together, such as the ends of a head. */
export function checkNearbySurfaceValid(face1: TFace, face2: TFace): NearbySurfaces | undefined {
  const groups = groupSidesOfTwoFaces(face1, face2, 'descending', 1e-8)
  if (!groups) return undefined
  const [pair1, pair2] = groups.map(([a, b]): Pair => {
    const [edge1, edge2] = [edgeOfSide(face1, a), edgeOfSide(face2, b)]
    const { paramFace1, paramFace2 } = traverseFacesBySymmetryEdges(face1, face2, edge1, edge2)
    return [paramFace1, paramFace2]
  })
  return _checkNearbySurfaceValid(face1, pair1, pair2)
}

/** Whether a face lies beyond both bottom faces, to the same side. */
export function isInBottomPlane(face: TFace, bottom1?: TFace, bottom2?: TFace): boolean {
  if (!bottom1 || !bottom2) return false
  const center = getFaceCenter(face)
  const normal: Vector3 = (isPlane(bottom1) ? bottom1 : bottom2).direction()
  const [a, b] = [bottom1, bottom2].map((bottom) =>
    between(center, getPointToPlaneFootPoint(center, bottom.location(), normal)),
  )
  return a.angleTo(b) < 0.1
}
