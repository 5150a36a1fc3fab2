import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { isVectorParall, isVectorVertical, VectorUtil } from '../../brep/space/vectors.ts'
import type { LocalCS } from '../shared/ax2.ts'
import { isPlane } from '../shared/faces.ts'
import { isSymmetryFaces } from './walks.ts'

/** The two faces by which a post is mounted. */
export type MountingFaces = readonly [TFace, TFace]

/** Pins go into the mounting faces: each has an edge that isn't straight. */
export const takesPin = (face: TFace) =>
  face.getSubEdges().some((edge) => edge.get3DEdge()?.type !== 'line' && edge.length() >= 0.01)

/** Whether two flat faces mirror each other and lean towards each other. */
export function isInclinedPair(faceA: TFace, faceB: TFace): boolean {
  const [a, b] = [faceA.direction(), faceB.direction()]
  return a.dot(b) < 0 && !isVectorParall(a, b) && !isVectorVertical(a, b, 0.05) && isSymmetryFaces(faceA, faceB)
}

export function findMountingFaces(solid: TSolid): MountingFaces | undefined {
  const faces = solid.getFaces().filter((face) => isPlane(face) && face.area() >= 1 && takesPin(face))
  const pairs = faces.flatMap((face, i) =>
    faces.slice(i + 1).flatMap((other) => (isInclinedPair(face, other) ? [[face, other] as const] : [])),
  )
  return pairs.toSorted(([a], [b]) => b.area() - a.area())[0]
}

/** x leads from one mounting face to the other, z from the base to the head. */
export function getMountingCS([first, second]: MountingFaces): LocalCS {
  const [a, b] = [first.direction(), second.direction()]
  const z = a.clone().add(b).normalize()
  const x = a.clone().sub(b).normalize()
  return { x, y: z.clone().cross(x), z }
}

/** By how many degrees a mounting face leans. */
export const getMatchingAngle = ([face]: MountingFaces, { x }: LocalCS) => (face.direction().angleTo(x) * 180) / Math.PI

/** How far the mounting faces are apart at their lower and at their upper ends. */
export function getMountingWidthOfLargeAndSmallEnd(pair: MountingFaces, { x, z }: LocalCS) {
  const [first, second] = pair.map((face) => {
    const corners = face.vertices().boundarys
    const at = (direction: Vector3) => {
      const reach = Math.max(...corners.map((corner) => corner.dot(direction)))
      return corners.find((corner) => reach - corner.dot(direction) < 1e-3)
    }
    return { low: at(z.clone().negate()), high: at(z) }
  })
  const width = (a?: Vector3, b?: Vector3) => (a && b ? Math.abs(VectorUtil.distanceAlong(a, b, x)) : 0)
  return { dataD: width(first.low, second.low), dataE: width(first.high, second.high) }
}
