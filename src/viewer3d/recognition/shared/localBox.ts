import { Box3, Matrix4, Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import type { TSolid } from '../../brep/model/shapes.ts'
import { buildVector3 } from '../../brep/space/vectors.ts'
import type { LocalCS } from './ax2.ts'
import { outlinePoints } from './faces.ts'

/** A point's coordinates along the axes of a part. */
export const toLocal = (point: Vector3, { x, y, z }: LocalCS) => new Vector3(point.dot(x), point.dot(y), point.dot(z))

export const fromLocal = (point: Vector3, { x, y, z }: LocalCS) =>
  point.clone().applyMatrix4(new Matrix4().makeBasis(x, y, z))

export function boxAlong(points: readonly Vector3[], localCS: LocalCS): Box3 {
  const box = new Box3()
  for (const point of points) box.expandByPoint(toLocal(point, localCS))
  return box
}

/** The points of a face: its triangles also tell how far a round one bulges. */
export const getFacePoints = (face: TFace): Vector3[] => {
  const corners = face.get<Vector3[]>('points', [])
  return corners.length ? corners : outlinePoints(face)
}

/** A box along the axes of the part: one along those of the model changes when the part is turned. */
export const solidBoxAlong = (solid: TSolid, localCS: LocalCS) =>
  boxAlong(solid.getFaces().flatMap(getFacePoints), localCS)

export const solidCenterAlong = (solid: TSolid, localCS: LocalCS) =>
  fromLocal(solidBoxAlong(solid, localCS).getCenter(new Vector3()), localCS)

/** Axes in the plane of a flat face, x along its longest edge; of a round one those across its axis. */
export function ownAxes(face: TFace): LocalCS {
  const z = face.direction()
  let longest = { length: 0, along: face.xDirection() }
  for (const edge of face.getEdge().boundarys) {
    const ends = edge.startEnd()
    const along = ends && buildVector3(ends.end).sub(ends.start).projectOnPlane(z)
    // Equal edges of a turned part differ by their rounding.
    if (along && along.length() > longest.length + 1e-6) longest = { length: along.length(), along }
  }
  const x = longest.along.normalize()
  return { x, y: z.clone().cross(x), z }
}
