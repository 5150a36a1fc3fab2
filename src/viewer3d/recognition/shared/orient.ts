import type { Vector3 } from 'three'
import type { TFace } from '../../brep/model/face.ts'
import { between, type Coords } from '../../brep/space/vectors.ts'

/** A direction, turned round if it leads away from where the second point lies. */
export function retrieveValidDirectionByPoints(from: Coords, to: Coords, direction: Vector3): Vector3 {
  const way = between(from, to)
  // What lies square to the direction doesn't decide; it would be a matter of rounding.
  return way.dot(direction) < -1e-6 * (1 + way.length()) ? direction.clone().negate() : direction.clone()
}

/** A direction, turned so that it leads from one face to another. */
export const retrieveValidDirectionVector = (from: TFace, to: TFace, direction: Vector3): Vector3 =>
  retrieveValidDirectionByPoints(
    from.getCenterByPoints() ?? from.location(),
    to.getCenterByPoints() ?? to.location(),
    direction,
  )
