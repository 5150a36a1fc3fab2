import { type Plane, Ray as StraightRay, type Vector3 } from 'three'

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
