import { Plane, Raycaster, Ray as StraightRay, Vector3 } from 'three'
import type { FileView } from '../../viewer/fileView.ts'
import type { PointerPlace } from '../../viewer/picking/selectModelHelper.ts'

/** A ray that meets any plane: it turns round when the plane lies behind it. */
export class Ray extends StraightRay {
  ptIntersectPlane(plane: Plane, target: Vector3, maintainDirection = false): Vector3 {
    const slope = plane.normal.dot(this.direction)
    const distance = plane.distanceToPoint(this.origin)
    let t = slope === 0 ? distance : -distance / slope
    if (t < 0 && !maintainDirection) {
      this.direction.negate()
      t = -t
    }
    return target.copy(this.origin).addScaledVector(this.direction, t)
  }
}

/** From the pointer into the model. */
export function rayAt({ selectJig, sceneView }: FileView, place: PointerPlace): Ray {
  const raycaster = new Raycaster()
  raycaster.ray = new Ray()
  raycaster.setFromCamera(selectJig.getMousePos(place), sceneView.camera)
  return raycaster.ray as Ray
}

/** The point under the pointer that is as far away as another one. */
export function pointFacing(view: FileView, place: PointerPlace, other: Vector3): Vector3 {
  const ray = rayAt(view, place)
  return ray.ptIntersectPlane(new Plane().setFromNormalAndCoplanarPoint(ray.direction, other), new Vector3())
}
