import type { Camera, Matrix4, Plane, Raycaster, Vector2 } from 'three'
import { Vector3 } from 'three'
import { footOnLine } from '../../brep/space/lines.ts'
import { type Coords, isPointCoin, midpoint } from '../../brep/space/vectors.ts'

/** What the tools for reference objects and handles ask of measuring. */

const TURN = 2 * Math.PI

/** The direction from one point to another in the xy plane, from 0 up to a full turn; what is nearly one is 0. */
export function angle(start: Coords, end: Coords): number {
  const found = (Math.atan2(end.y - start.y, end.x - start.x) + TURN) % TURN
  return found < 1e-4 || TURN - found < 1e-4 ? 0 : found
}

/** The point of a plane that lies under the pointer (from -1 to 1), in the coordinates that the matrix leads to. */
export function getPtInPlane(
  pointer: Vector2,
  plane: Plane,
  matrix: Matrix4,
  camera: Camera,
  raycaster: Raycaster,
): Vector3 | undefined {
  raycaster.setFromCamera(pointer, camera)
  const { origin, direction } = raycaster.ray
  const slope = direction.dot(plane.normal)
  // The plane may lie behind the camera as well.
  if (Math.abs(slope) < 1e-9) return undefined
  return origin
    .clone()
    .addScaledVector(direction, -plane.distanceToPoint(origin) / slope)
    .applyMatrix4(matrix)
}

/** Halfway between two flat faces: on their common line, or between the middles of parallel ones. */
export function getMidPlaneLoc(
  face1: { center: Coords; normal: Vector3 },
  face2: { center: Coords; normal: Vector3 },
): Vector3 {
  const common = face1.normal.clone().cross(face2.normal)
  if (common.length() < 1e-4) return midpoint(face1.center, face2.center)
  common.normalize()
  const onLine = new Vector3()
  const [d1, d2] = [face1, face2].map(({ center, normal }) => normal.dot(center as Vector3))
  const cosine = face1.normal.dot(face2.normal)
  const sine2 = 1 - cosine * cosine
  onLine.addScaledVector(face1.normal, (d1 - d2 * cosine) / sine2)
  onLine.addScaledVector(face2.normal, (d2 - d1 * cosine) / sine2)
  const feet = [face1, face2].map(({ center }) => footOnLine(center, onLine, onLine.clone().add(common)))
  return midpoint(feet[0], feet[1])
}

/** Three points of four, of which the last takes the place of the third unless it repeats one of the others. */
export function getThreePointDifferent<P extends Coords>([first, second, third, fourth]: readonly P[]): [P, P, P] {
  const isOther = fourth && !isPointCoin(fourth, first) && !isPointCoin(fourth, second)
  return [first, second, isOther ? fourth : third]
}
